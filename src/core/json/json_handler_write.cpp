#include <cstddef>
#include <utility>
#include <vector>

#include "core/json/model_values.h"

namespace morvik {

namespace {

// Whether the tree that was written from the same data earlier still says what the value holds now: the question that
// most of a state answers with yes after an operation. A "no" may be wrong; the writer looks closer then.
bool IsWritten(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode& node);

bool AreItemsWritten(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, const JsonNode& node) {
    const std::span<const JsonNode> nodes = node.Items();
    if (!node.IsArray() || nodes.size() != items.Count) return false;
    const char* item = items.First + offset;
    for (const JsonNode& each : nodes) {
        if (!IsWritten(type, item, {}, each)) return false;
        item += items.Stride;
    }
    return true;
}

bool IsDictionaryWritten(const TypeInfo& type, const void* dictionary, const JsonNode& node) {
    const TypeInfo::Span pairs = type.Elements(dictionary);
    const std::span<const JsonNode::Field> fields = node.Fields();
    if (!node.IsObject() || fields.size() != pairs.Count) return false;
    const char* pair = pairs.First;
    for (const JsonNode::Field& field : fields) {
        if (field.Key.Str() != As<std::string>(pair)) return false;
        if (!IsWritten(*type.Item, pair + type.ValueOffset, {}, field.Value)) return false;
        pair += pairs.Stride;
    }
    return true;
}

[[gnu::noinline]] bool IsObjectWritten(const ModelInfo& model, const void* object, const JsonNode& node) {
    const std::span<const JsonNode::Field> fields = node.Fields();
    const JsonNode::Field* field = fields.data();
    const JsonNode::Field* const end = field + fields.size();
    for (const ModelInfo::Member& member : model.Members()) {
        const void* const value = static_cast<const char*>(object) + member.Offset;
        if (!member.Tag && member.CanBeLeftOut && IsLeftOut(*member.Type, value)) continue;
        if (field == end || !field->Key.IsSame(member.Key)) return false;
        const bool isWritten =
            member.Type->Kind == TypeKind::Int32  // half of all
                ? field->Value.IsSame(JsonNode(As<int32_t>(value)))
                : member.Tag ? UseTag(member, object,
                                      [&](const void* tag) { return IsWritten(*member.Type, tag, {}, field->Value); })
                             : IsWritten(*member.Type, value, member.ItemKey, field->Value);
        if (!isWritten) return false;
        field++;
    }
    return node.IsObject() && field == end;
}

bool IsWritten(const TypeInfo& declared, const void* value, std::string_view keyField, const JsonNode& node) {
    const TypeInfo* type = &declared;
    for (; type->Kind >= TypeKind::Optional; type = type->Item) {
        value = TargetOf(*type, value);
        if (!value) return node.IsNull();
    }
    switch (type->Kind) {
        case TypeKind::Int64: return node.IsSame(JsonNode(As<int64_t>(value)));
        case TypeKind::Int32: return node.IsSame(JsonNode(As<int32_t>(value)));
        case TypeKind::Bool: return node.IsSame(JsonNode(As<bool>(value)));
        case TypeKind::Float: return node.IsSame(JsonNode(As<float>(value)));
        case TypeKind::String: return node.IsString() && node.Str() == As<std::string>(value);
        case TypeKind::Enum: return node.IsSame(type->Names().Node(As<int32_t>(value)));
        case TypeKind::Json: return node.IsSame(As<JsonNode>(value));
        case TypeKind::List:
        case TypeKind::Set: return AreItemsWritten(*type->Item, type->Elements(value), 0, node);
        case TypeKind::Dictionary:
            return keyField.empty() ? IsDictionaryWritten(*type, value, node)
                                    : AreItemsWritten(*type->Item, type->Elements(value), type->ValueOffset, node);
        case TypeKind::BoundedQueue: {
            const std::span<const JsonNode::Field> fields = node.Fields();
            return fields.size() == 2 && fields[0].Value.IsSame(JsonNode(type->OldestIndex(value))) &&
                   AreItemsWritten(*type->Item, type->Elements(value), 0, fields[1].Value);
        }
        case TypeKind::Object: return IsObjectWritten(ActualModel(*type, value), value, node);
        default: return false;
    }
}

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
    template <class Key>
    void WriteField(Children& children, size_t& next, const Key& key, const TypeInfo& type, const void* value,
                    std::string_view keyField);
    static bool IsKey(const JsonNode& node, const JsonNode& key) { return node.HasText(key); }
    static bool IsKey(const JsonNode& node, std::string_view key) { return node.Str() == key; }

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
        bool changed = false;
        try {
            changed = Write(type, item, {}, earlier(i - moved), made);
            if (changed && moved != added && !children.Before.empty()) {
                moved = added;
                changed = !earlier(i - moved) || Write(type, item, {}, earlier(i - moved), made);
            }
        } catch (...) {
            PassOn(i);
        }
        if (changed) {
            Add(children, std::move(made));
        } else {
            Keep(children, i - moved);
        }
    }
    return End(children, JsonKind::Array, node);
}

template <class Key>
void TreeWriter::WriteField(Children& children, size_t& next, const Key& key, const TypeInfo& type, const void* value,
                            std::string_view keyField) {
    size_t at = next;
    while (at < children.Before.size() && !IsKey(children.Before[at], key)) at += 2;
    const bool isNew = at >= children.Before.size();
    JsonNode made;
    if (Write(type, value, keyField, isNew ? nullptr : &children.Before[at + 1], made)) {
        Add(children, JsonNode(key));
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
        const std::string_view key = As<std::string>(pair);
        try {
            WriteField(children, next, key, *type.Item, pair + type.ValueOffset, {});
        } catch (...) {
            PassOn(key);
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
            UseTag(member, object,
                   [&](const void* tag) { WriteField(children, next, member.Key, *member.Type, tag, {}); });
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
        case TypeKind::Object: {
            const ModelInfo& model = ActualModel(type, value);
            if (before && before->ModelHash() != 0 && IsObjectWritten(model, value, *before)) return false;
            changed = WriteObject(model, value, before, node);
            break;
        }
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
