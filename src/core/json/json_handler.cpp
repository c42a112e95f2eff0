#include "core/json/json_handler.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <utility>

#include "core/json/hasher.h"

namespace morvik {

namespace {

template <class T>
const T& As(const void* value) {
    return *static_cast<const T*>(value);
}

const ModelInfo& ActualModel(const TypeInfo& type, const void* object) {
    return type.ActualModel ? type.ActualModel(object) : type.Model();
}

// What an optional or a pointer holds, or none.
const void* TargetOf(const TypeInfo& type, const void* value) {
    return type.Kind == TypeKind::Pointer ? As<std::shared_ptr<void>>(value).get() : type.Target(value);
}

inline bool IsLeftOut(const TypeInfo& type, const void* value) {
    if (type.Kind >= TypeKind::Optional) return !TargetOf(type, value);
    switch (type.Kind) {
        case TypeKind::Int64: return As<int64_t>(value) == 0;
        case TypeKind::Int32:
        case TypeKind::Enum: return As<int32_t>(value) == 0;
        case TypeKind::Bool: return !As<bool>(value);
        case TypeKind::Float: return As<float>(value) == 0;
        case TypeKind::Json: return As<JsonNode>(value).IsNull();
        default: return false;
    }
}

void CheckKeys(const TypeInfo& dictionary, std::string_view keyField) {
    if (keyField.empty() && dictionary.KeyType->Kind != TypeKind::String) {
        throw JsonException("Only strings can be used as keys without MappedBy attribute");
    }
}

// Calls use(value, type) with the tag of an object.
template <class Use>
auto UseTag(const ModelInfo::Member& member, const void* object, const Use& use) {
    if (member.Type->Kind == TypeKind::Enum) {
        int32_t value = 0;
        member.Tag(object, &value);
        return use(&value);
    }
    std::string value;
    member.Tag(object, &value);
    return use(&value);
}

// Inside a handler: passes the error on as the mapper's own, one step farther from where it arose.
template <class Step>
[[noreturn]] void PassOn(const Step& step) {
    try {
        throw;
    } catch (JsonException& error) {
        error.AddStep(step);
        throw;
    } catch (const Exception& error) {
        JsonException own(error.Message(), std::current_exception());
        own.AddStep(step);
        throw own;
    }
}

}  // namespace

void JsonException::AddStep(std::string_view key) {
    if (!_path.empty() && _path.front() != '[') _path.insert(0, 1, '.');
    _path.insert(0, key);
}

void JsonException::AddStep(size_t index) {
    if (!_path.empty() && _path.front() != '[') _path.insert(0, 1, '.');
    _path.insert(0, '[' + std::to_string(index) + ']');
}

std::string JsonHandler::GetJsonFieldName(std::string_view memberName) {
    memberName.remove_prefix(std::min(memberName.find_first_not_of('_'), memberName.size()));
    std::string key(memberName);
    if (!key.empty() && key[0] >= 'A' && key[0] <= 'Z') key[0] += 'a' - 'A';
    return key;
}

// ---- reading ----

namespace {

// For every member of a class the value that an object has for it.
class FoundValues {
public:
    FoundValues(const std::vector<ModelInfo::Member>& members, std::span<const JsonNode::Field> fields) {
        if (members.size() <= _few.size()) {
            std::fill_n(_few.begin(), members.size(), nullptr);
        } else {
            _many.resize(members.size());
            _values = _many.data();
        }
        // Fields mostly come in the order of the members.
        size_t next = 0;
        for (const JsonNode::Field& field : fields) {
            for (size_t i = 0; i < members.size(); i++) {
                const size_t at = next + i < members.size() ? next + i : next + i - members.size();
                if (!members[at].Key.HasText(field.Key)) continue;
                if (!_values[at]) _values[at] = &field.Value;
                next = at + 1;
                break;
            }
        }
    }
    FoundValues(const FoundValues&) = delete;

    const JsonNode* operator[](size_t member) const { return _values[member]; }

private:
    std::array<const JsonNode*, 48> _few;
    std::vector<const JsonNode*> _many;
    const JsonNode** _values = _few.data();
};

void ReadObject(const ModelInfo& model, void* object, const JsonNode& node) {
    const std::vector<ModelInfo::Member>& members = model.Members();
    const FoundValues values(members, node.Fields());
    for (size_t i = 0; i < members.size(); i++) {
        const ModelInfo::Member& member = members[i];
        if (member.Tag) continue;
        if (!values[i] || values[i]->IsNull()) {
            if (member.Optional) continue;
            throw JsonException("No value for mandatory field " + std::string(member.Key.Str()));
        }
        void* const value = static_cast<char*>(object) + member.Offset;
        if (member.Type->Kind < TypeKind::Enum) {
            ReadValue(*member.Type, value, *values[i], {});
            continue;
        }
        try {
            ReadValue(*member.Type, value, *values[i], member.ItemKey);
        } catch (...) {
            PassOn(member.Key.Str());
        }
    }
    if (!model.AfterRead()) return;
    try {
        model.AfterRead()(object);
    } catch (const std::exception& error) {
        throw JsonException("Failed to invoke after read: " + InnermostMessage(error), std::current_exception());
    }
}

std::shared_ptr<void> MakeObject(const ModelInfo& declared, const JsonNode& node) {
    if (const ModelFamily* family = declared.Family()) {
        return family->Make(node.GetField(declared.TypeTag()->Key.Str()).Str());
    }
    if (!declared.Make()) {
        throw JsonException("Missing empty constructor for type " + declared.TypeName() + " / " + declared.TypeName());
    }
    return declared.Make()();
}

}  // namespace

void ReadValue(const TypeInfo& type, void* value, const JsonNode& node, std::string_view keyField) {
    switch (type.Kind) {
        case TypeKind::Int64: *static_cast<int64_t*>(value) = node.Long(); return;
        case TypeKind::Int32: *static_cast<int32_t*>(value) = static_cast<int32_t>(node.Long()); return;
        case TypeKind::Bool: *static_cast<bool*>(value) = node.Bool(); return;
        case TypeKind::Float: *static_cast<float*>(value) = node.Number(); return;
        case TypeKind::String: static_cast<std::string*>(value)->assign(node.Str()); return;
        case TypeKind::Enum: {
            const std::optional<int32_t> parsed = type.Names().Parse(node.Str());
            if (!parsed) FailUnknownEnumName(type.Names(), node.Str());
            *static_cast<int32_t*>(value) = *parsed;
            return;
        }
        case TypeKind::Dictionary:
            CheckKeys(type, keyField);
            // Without a key field only an object has keys.
            type.Read(type, value, keyField.empty() && !node.IsObject() ? JsonNode() : node, keyField);
            return;
        case TypeKind::List:
        case TypeKind::Set:
        case TypeKind::BoundedQueue: type.Read(type, value, node, {}); return;
        case TypeKind::Optional:
            if (!node.IsNull()) ReadValue(*type.Item, type.Emplace(value), node, keyField);
            return;
        case TypeKind::Pointer: {
            std::shared_ptr<void> made = type.Make ? type.Make() : MakeObject(type.Item->Model(), node);
            ReadValue(*type.Item, made.get(), node, keyField);
            *static_cast<std::shared_ptr<void>*>(value) = std::move(made);
            return;
        }
        case TypeKind::Json: *static_cast<JsonNode*>(value) = node; return;
        case TypeKind::Object: ReadObject(ActualModel(type, value), value, node); return;
    }
}

void ReadChild(const TypeInfo& type, void* value, const JsonNode& parent, size_t index) {
    if (parent.IsObject()) {
        const JsonNode::Field& field = parent.Fields()[index];
        try {
            ReadValue(type, value, field.Value, {});
        } catch (...) {
            PassOn(field.Key.Str());
        }
    } else {
        try {
            ReadValue(type, value, parent.Items()[index], {});
        } catch (...) {
            PassOn(index);
        }
    }
}

void ReadChildKey(const TypeInfo& type, void* key, const JsonNode& parent, size_t index, std::string_view keyField) {
    if (keyField.empty()) {
        static_cast<std::string*>(key)->assign(parent.Fields()[index].Key.Str());
        return;
    }
    const JsonNode& child = parent.IsObject() ? parent.Fields()[index].Value : parent.Items()[index];
    const JsonNode& found = child.GetField(keyField);
    try {
        if (found.IsNull()) throw JsonException("No value for mandatory field " + std::string(keyField));
        ReadValue(type, key, found, {});
    } catch (...) {
        PassOn(index);
    }
}

// ---- hashing ----

namespace {

// `written`, if given, is what TreeWriter made of the value: its arrays and objects mostly know their hashes.
uint32_t HashValue(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* written);

[[gnu::noinline]] uint32_t HashItems(const TypeInfo& type, const void* container, const JsonNode* written) {
    const TypeInfo::Span items = type.Elements(container);
    const TypeInfo& itemType = *type.Item;
    const JsonNode* const nodes = written ? written->Items().data() : nullptr;
    Hasher hasher(type.Kind != TypeKind::Set);
    for (size_t i = 0; i < items.Count; i++) {
        const void* const item = items.First + i * items.Stride;
        hasher.MixValue(itemType.Kind == TypeKind::Int32
                            ? Hasher::FloatHash(static_cast<float>(As<int32_t>(item)))
                            : HashValue(itemType, item, {}, nodes ? &nodes[i] : nullptr));
    }
    return hasher.GetHash();
}

[[gnu::noinline]] uint32_t HashDictionary(const TypeInfo& type, const void* dictionary, std::string_view keyField,
                        const JsonNode* written) {
    CheckKeys(type, keyField);
    const TypeInfo::Span pairs = type.Elements(dictionary);
    Hasher hasher(false);
    for (size_t i = 0; i < pairs.Count; i++) {
        const char* const pair = pairs.First + i * pairs.Stride;
        const void* const value = pair + type.ValueOffset;
        if (keyField.empty()) {
            const JsonNode* const item = written ? &written->Fields()[i].Value : nullptr;
            hasher.MixField(As<std::string>(pair), HashValue(*type.Item, value, {}, item));
        } else {
            hasher.MixValue(HashValue(*type.Item, value, {}, written ? &written->Items()[i] : nullptr));
        }
    }
    return hasher.GetHash();
}

[[gnu::noinline]] uint32_t HashQueue(const TypeInfo& type, const void* queue) {
    static const uint32_t oldestIndex = Hasher::StringHash("oldestIndex"), items = Hasher::StringHash("items");
    Hasher hasher(false);
    hasher.MixField(oldestIndex, Hasher::FloatHash(static_cast<float>(type.OldestIndex(queue))));
    hasher.MixField(items, HashItems(type, queue, nullptr));
    return hasher.GetHash();
}

uint32_t HashTag(const ModelInfo::Member& member, const void* object) {
    return UseTag(member, object, [&](const void* tag) { return HashValue(*member.Type, tag, {}, nullptr); });
}

// The hottest loops of the client: the whole state is hashed after every operation.
[[gnu::noinline]] uint32_t HashObject(const ModelInfo& model, const void* object) {
    const ModelInfo::HashPlan& plan = model.Hashed();
    const char* const start = static_cast<const char*>(object);
    Hasher hasher(false);
    for (const auto& [keyHash, offset] : plan.Int32) {
        hasher.MixField(keyHash, Hasher::FloatHash(static_cast<float>(As<int32_t>(start + offset))));
    }
    for (const auto& [keyHash, offset] : plan.OptionalInt32) {
        const auto number = As<int32_t>(start + offset);
        if (number != 0) hasher.MixField(keyHash, Hasher::FloatHash(static_cast<float>(number)));
    }
    for (const auto& [keyHash, offset] : plan.Text) {
        hasher.MixField(keyHash, Hasher::StringHash(As<std::string>(start + offset)));
    }
    for (const ModelInfo::Member* member : plan.Others) {
        const void* const value = start + member->Offset;
        if (member->Tag) {
            hasher.MixField(member->KeyHash, HashTag(*member, object));
        } else if (!member->CanBeLeftOut || !IsLeftOut(*member->Type, value)) {
            hasher.MixField(member->KeyHash, HashValue(*member->Type, value, member->ItemKey, nullptr));
        }
    }
    return hasher.GetHash();
}

uint32_t HashWrittenObject(const ModelInfo& model, const void* object, const JsonNode& written) {
    const JsonNode::Field* field = written.Fields().data();
    Hasher hasher(false);
    for (const ModelInfo::Member& member : model.Members()) {
        const void* const value = static_cast<const char*>(object) + member.Offset;
        if (member.Tag) {
            hasher.MixField(member.KeyHash, HashTag(member, object));
        } else if (member.CanBeLeftOut && IsLeftOut(*member.Type, value)) {
            continue;
        } else if (!member.IgnoreInHash) {
            hasher.MixField(member.KeyHash, HashValue(*member.Type, value, member.ItemKey, &field->Value));
        }
        field++;
    }
    return hasher.GetHash();
}

uint32_t HashValue(const TypeInfo& declared, const void* value, std::string_view keyField, const JsonNode* written) {
    const TypeInfo* type = &declared;
    for (; type->Kind >= TypeKind::Optional; type = type->Item) {
        value = TargetOf(*type, value);
        if (!value) return Hasher::NullHash;
    }
    switch (type->Kind) {
        case TypeKind::Int64: return Hasher::FloatHash(static_cast<float>(As<int64_t>(value)));
        case TypeKind::Int32: return Hasher::FloatHash(static_cast<float>(As<int32_t>(value)));
        case TypeKind::Bool: return Hasher::BoolHash(As<bool>(value));
        case TypeKind::Float: return Hasher::FloatHash(As<float>(value));
        case TypeKind::String: return Hasher::StringHash(As<std::string>(value));
        case TypeKind::Enum: return type->Names().NameHash(As<int32_t>(value));
        case TypeKind::Json: throw JsonException("A JSON tree has no model hash");
        default: break;
    }
    if (const uint32_t known = written ? written->ModelHash() : 0) return known;
    switch (type->Kind) {
        case TypeKind::Object: {
            const ModelInfo& model = ActualModel(*type, value);
            return written ? HashWrittenObject(model, value, *written) : HashObject(model, value);
        }
        case TypeKind::Dictionary: return HashDictionary(*type, value, keyField, written);
        case TypeKind::BoundedQueue: return HashQueue(*type, value);
        default: return HashItems(*type, value, written);
    }
}

}  // namespace

uint32_t JsonHandler::HashTree(const TypeInfo& type, const void* value, std::string_view keyField) {
    return HashValue(type, value, keyField, nullptr);
}

// ---- writing ----

namespace {

// Writes data beside an earlier tree of the same data, if there is one, and shares with it what is still the same.
class TreeWriter {
public:
    explicit TreeWriter(bool notesHashes) : _notesHashes(notesHashes) {}

    // Answers false, and leaves `node` alone, when the value is what `before` says already.
    bool Write(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* before,
               JsonNode& node);

private:
    // The children of an array or object that is being written; those of an object are keys and values in turn. Nothing
    // is copied while they are those of the earlier one.
    struct Children {
        std::span<const JsonNode> Before;
        size_t Kept = 0;  // so many of the earlier ones, from the first on, while nothing has changed
        size_t Start;     // of the new ones, when something has changed
        bool Changed;
    };
    Children Begin(const JsonNode* before, JsonKind kind) const;
    void Keep(Children& children, size_t position);
    void Add(Children& children, JsonNode node);
    void Part(Children& children);
    bool End(Children& children, JsonKind kind, JsonNode& node);

    bool WriteItems(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, const JsonNode* before,
                    JsonNode& node);
    bool WriteDictionary(const TypeInfo& type, const void* dictionary, const JsonNode* before, JsonNode& node);
    bool WriteQueue(const TypeInfo& type, const void* queue, const JsonNode* before, JsonNode& node);
    bool WriteObject(const ModelInfo& model, const void* object, const JsonNode* before, JsonNode& node);

    // Writes one field. `next` is the place behind the last field that was found in the earlier object.
    void WriteField(Children& children, size_t& next, const JsonNode& key, const TypeInfo& type, const void* value,
                    std::string_view keyField);

    static bool Put(JsonNode made, const JsonNode* before, JsonNode& node) {
        if (before && before->IsSame(made)) return false;
        node = std::move(made);
        return true;
    }

    bool _notesHashes;
    std::vector<JsonNode> _nodes;
};

TreeWriter::Children TreeWriter::Begin(const JsonNode* before, JsonKind kind) const {
    Children children{.Start = _nodes.size(), .Changed = true};
    if (before && before->Kind() == kind) {
        if (kind == JsonKind::Array) {
            children.Before = before->Items();
        } else {
            const std::span<const JsonNode::Field> fields = before->Fields();
            children.Before = {reinterpret_cast<const JsonNode*>(fields.data()), fields.size() * 2};
        }
        children.Changed = _notesHashes && before->ModelHash() == 0;
    }
    return children;
}

void TreeWriter::Part(Children& children) {
    if (std::exchange(children.Changed, true)) return;
    _nodes.insert(_nodes.end(), children.Before.begin(),
                  children.Before.begin() + static_cast<ptrdiff_t>(children.Kept));
}

void TreeWriter::Keep(Children& children, size_t position) {
    if (!children.Changed && position == children.Kept) {
        children.Kept++;
        return;
    }
    Part(children);
    _nodes.push_back(children.Before[position]);
}

void TreeWriter::Add(Children& children, JsonNode node) {
    Part(children);
    _nodes.push_back(std::move(node));
}

bool TreeWriter::End(Children& children, JsonKind kind, JsonNode& node) {
    if (!children.Changed && children.Kept == children.Before.size()) return false;
    Part(children);
    const std::span<JsonNode> made(_nodes.begin() + static_cast<ptrdiff_t>(children.Start), _nodes.end());
    node = kind == JsonKind::Array
               ? JsonNode::ArrayOf(made)
               : JsonNode::ObjectOf({reinterpret_cast<JsonNode::Field*>(made.data()), made.size() / 2});
    _nodes.resize(children.Start);
    return true;
}

bool TreeWriter::WriteItems(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, const JsonNode* before,
                            JsonNode& node) {
    Children children = Begin(before, JsonKind::Array);
    // Where the first difference comes of items that were added or removed, the others stand that many places farther.
    const size_t added = items.Count - children.Before.size();
    size_t moved = 0;
    const auto earlier = [&](size_t i) { return i < children.Before.size() ? &children.Before[i] : nullptr; };
    for (size_t i = 0; i < items.Count; i++) {
        const void* const item = items.First + i * items.Stride + offset;
        JsonNode made;
        bool changed = Write(type, item, {}, earlier(i - moved), made);
        if (changed && moved != added && !children.Before.empty()) {
            moved = added;
            changed = !earlier(i - moved) || Write(type, item, {}, earlier(i - moved), made);
        }
        if (changed) {
            Add(children, std::move(made));
        } else {
            Keep(children, i - moved);
        }
    }
    return End(children, JsonKind::Array, node);
}

void TreeWriter::WriteField(Children& children, size_t& next, const JsonNode& key, const TypeInfo& type,
                            const void* value, std::string_view keyField) {
    size_t at = next;
    while (at < children.Before.size() && !children.Before[at].HasText(key)) at += 2;
    const bool isNew = at >= children.Before.size();
    JsonNode made;
    if (Write(type, value, keyField, isNew ? nullptr : &children.Before[at + 1], made)) {
        Add(children, key);
        Add(children, std::move(made));
    } else {
        Keep(children, at);
        Keep(children, at + 1);
    }
    if (!isNew) next = at + 2;
}

bool TreeWriter::WriteDictionary(const TypeInfo& type, const void* dictionary, const JsonNode* before, JsonNode& node) {
    const TypeInfo::Span pairs = type.Elements(dictionary);
    Children children = Begin(before, JsonKind::Object);
    size_t next = 0;
    for (size_t i = 0; i < pairs.Count; i++) {
        const char* const pair = pairs.First + i * pairs.Stride;
        const JsonNode key(As<std::string>(pair));
        try {
            WriteField(children, next, key, *type.Item, pair + type.ValueOffset, {});
        } catch (...) {
            PassOn(key.Str());
        }
    }
    return End(children, JsonKind::Object, node);
}

bool TreeWriter::WriteQueue(const TypeInfo& type, const void* queue, const JsonNode* before, JsonNode& node) {
    static const JsonNode oldestIndexKey("oldestIndex"), itemsKey("items");
    TypeInfo items = type;
    items.Kind = TypeKind::List;
    const int32_t oldestIndex = type.OldestIndex(queue);
    Children children = Begin(before, JsonKind::Object);
    size_t next = 0;
    WriteField(children, next, oldestIndexKey, TypeInfoOf<int32_t>::Value, &oldestIndex, {});
    WriteField(children, next, itemsKey, items, queue, {});
    return End(children, JsonKind::Object, node);
}

bool TreeWriter::WriteObject(const ModelInfo& model, const void* object, const JsonNode* before, JsonNode& node) {
    Children children = Begin(before, JsonKind::Object);
    size_t next = 0;
    for (const ModelInfo::Member& member : model.Members()) {
        const void* const value = static_cast<const char*>(object) + member.Offset;
        if (member.Tag) {
            UseTag(member, object, [&](const void* tag) {
                WriteField(children, next, member.Key, *member.Type, tag, {});
            });
            continue;
        }
        if (member.CanBeLeftOut && IsLeftOut(*member.Type, value)) {
            if (member.Optional) continue;
            throw JsonException("Cannot write null for mandatory field " + std::string(member.Key.Str()));
        }
        try {
            WriteField(children, next, member.Key, *member.Type, value, member.ItemKey);
        } catch (...) {
            PassOn(member.Key.Str());
        }
    }
    return End(children, JsonKind::Object, node);
}

bool TreeWriter::Write(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* before,
                       JsonNode& node) {
    bool changed = false;
    switch (type.Kind) {
        case TypeKind::Int64: return Put(JsonNode(As<int64_t>(value)), before, node);
        case TypeKind::Int32: return Put(JsonNode(As<int32_t>(value)), before, node);
        case TypeKind::Bool: return Put(JsonNode(As<bool>(value)), before, node);
        case TypeKind::Float: return Put(JsonNode(As<float>(value)), before, node);
        case TypeKind::Enum: return Put(type.Names().Node(As<int32_t>(value)), before, node);
        case TypeKind::Json: return Put(As<JsonNode>(value), before, node);
        case TypeKind::String: {
            const auto& text = As<std::string>(value);
            if (before && before->IsString() && before->Str() == text) return false;
            node = JsonNode(text);
            return true;
        }
        case TypeKind::Optional:
        case TypeKind::Pointer: {
            const void* const target = TargetOf(type, value);
            if (target) return Write(*type.Item, target, keyField, before, node);
            if (before && before->IsNull()) return false;
            node = JsonNode();
            return true;
        }
        case TypeKind::List:
        case TypeKind::Set: changed = WriteItems(*type.Item, type.Elements(value), 0, before, node); break;
        case TypeKind::Dictionary:
            CheckKeys(type, keyField);
            changed = keyField.empty() ? WriteDictionary(type, value, before, node)
                                       : WriteItems(*type.Item, type.Elements(value), type.ValueOffset, before, node);
            break;
        case TypeKind::BoundedQueue: changed = WriteQueue(type, value, before, node); break;
        case TypeKind::Object: changed = WriteObject(ActualModel(type, value), value, before, node); break;
    }
    if (changed && _notesHashes) node.SetModelHash(HashValue(type, value, keyField, &node));
    return changed;
}

}  // namespace

JsonNode JsonHandler::WriteTree(const TypeInfo& type, const void* value, std::string_view keyField) {
    JsonNode node;
    TreeWriter(false).Write(type, value, keyField, nullptr, node);
    return node;
}

JsonNode JsonHandler::WriteTreeSharing(const TypeInfo& type, const void* value, const JsonNode& previous,
                                       uint32_t* hash) {
    JsonNode node;
    if (!TreeWriter(true).Write(type, value, {}, &previous, node)) node = previous;
    if (hash) *hash = HashValue(type, value, {}, &node);
    return node;
}

}  // namespace morvik
