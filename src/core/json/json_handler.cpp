#include "core/json/json_handler.h"

#include <cstring>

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

const void* MemberOf(const void* object, const MemberInfo& member) {
    return static_cast<const char*>(object) + member.Offset;
}

// What an optional or a pointer holds, or none.
const void* TargetOf(const TypeInfo& type, const void* value) {
    return type.Kind == TypeKind::Pointer ? As<std::shared_ptr<void>>(value).get() : type.Target(value);
}

bool IsAbsent(const TypeInfo& type, const void* value) {
    if (type.Kind == TypeKind::Json) return As<JsonNode>(value).IsNull();
    return type.Kind >= TypeKind::Optional && !TargetOf(type, value);
}

// The class that a node asks for where `declared` is expected.
const ModelInfo& ModelFor(const ModelInfo& declared, const JsonNode& node) {
    if (!declared.Family()) return declared;
    return declared.Family()->Find(node.GetField(declared.TypeTag()->Key.Str()).Str());
}

void* MakeObject(std::shared_ptr<void>& pointer, const ModelInfo& declared, const JsonNode& node) {
    const ModelInfo& model = ModelFor(declared, node);
    if (!model.Make()) {
        throw JsonException("Missing empty constructor for type " + model.TypeName() + " / " + declared.TypeName());
    }
    pointer = model.Make()();
    return pointer.get();
}

// An optional number, flag or enumeration at 0 does not travel.
bool IsZero(const TypeInfo& type, const void* value) {
    switch (type.Kind) {
        case TypeKind::Int64: return As<int64_t>(value) == 0;
        case TypeKind::Int32:
        case TypeKind::Enum: return As<int32_t>(value) == 0;
        case TypeKind::Bool: return !As<bool>(value);
        case TypeKind::Float: return As<float>(value) == 0;
        default: return false;
    }
}

std::string_view View(const char* text) {
    return text ? std::string_view(text) : std::string_view();
}

}  // namespace

JsonNode JsonHandler::WriteItems(const TypeInfo& type, const void* container) {
    const TypeInfo::Span items = type.Elements(container);
    JsonNode array = JsonNode::Array(items.Count);
    for (size_t i = 0; i < items.Count; i++) array.Add(WriteValue(*type.Item, items.First + i * items.Stride, {}));
    return array;
}

JsonNode JsonHandler::WriteValue(const TypeInfo& type, const void* value, std::string_view keyField) {
    switch (type.Kind) {
        case TypeKind::Int64: return JsonNode(As<int64_t>(value));
        case TypeKind::Int32: return JsonNode(As<int32_t>(value));
        case TypeKind::Bool: return JsonNode(As<bool>(value));
        case TypeKind::Float: return JsonNode(As<float>(value));
        case TypeKind::String: return JsonNode(As<std::string>(value));
        case TypeKind::Enum: return JsonNode(type.Names().Name(As<int32_t>(value)));
        case TypeKind::List:
        case TypeKind::Set: return WriteItems(type, value);
        case TypeKind::Dictionary: {
            const TypeInfo::Span pairs = type.Elements(value);
            if (keyField.empty() && type.KeyType->Kind != TypeKind::String) FailUnmappedKeys();
            JsonNode node = keyField.empty() ? JsonNode::Object(pairs.Count) : JsonNode::Array(pairs.Count);
            for (size_t i = 0; i < pairs.Count; i++) {
                const char* pair = pairs.First + i * pairs.Stride;
                JsonNode item = WriteValue(*type.Item, pair + type.ValueOffset, {});
                if (keyField.empty()) {
                    node.AddField(As<std::string>(pair), std::move(item));
                } else {
                    node.Add(std::move(item));
                }
            }
            return node;
        }
        case TypeKind::BoundedQueue: {
            JsonNode node = JsonNode::Object(2);
            node.AddField("oldestIndex", JsonNode(type.OldestIndex(value)));
            node.AddField("items", WriteItems(type, value));
            return node;
        }
        case TypeKind::Optional:
        case TypeKind::Pointer: {
            const void* target = TargetOf(type, value);
            return target ? WriteValue(*type.Item, target, keyField) : JsonNode();
        }
        case TypeKind::Json: return As<JsonNode>(value);
        case TypeKind::Object: break;
    }

    const ModelInfo& model = ActualModel(type, value);
    JsonNode object = JsonNode::Object(model.Members().size());
    for (const ModelInfo::Member& member : model.Members()) {
        const MemberInfo& info = *member.Info;
        if (info.Tag) {
            object.AddField(member.Key, JsonNode(info.Tag(value)));
            continue;
        }
        const void* field = MemberOf(value, info);
        if (IsAbsent(*info.Type, field)) {
            if (info.Is(MemberFlag::Optional)) continue;
            throw JsonException("Cannot write null for mandatory field " + std::string(member.Key.Str()));
        }
        if (info.Is(MemberFlag::Optional) && IsZero(*info.Type, field)) continue;
        object.AddField(member.Key, WriteValue(*info.Type, field, View(info.ItemKey)));
    }
    return object;
}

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
        case TypeKind::List:
        case TypeKind::Set:
        case TypeKind::Dictionary:
        case TypeKind::BoundedQueue: type.Read(type, value, node, keyField); return;
        case TypeKind::Optional:
            if (!node.IsNull()) ReadValue(*type.Item, type.Emplace(value), node, keyField);
            return;
        case TypeKind::Pointer: {
            if (node.IsNull()) return;
            std::shared_ptr<void> made = type.Make ? type.Make() : nullptr;
            ReadValue(*type.Item, made ? made.get() : MakeObject(made, type.Item->Model(), node), node, keyField);
            *static_cast<std::shared_ptr<void>*>(value) = std::move(made);
            return;
        }
        case TypeKind::Json: *static_cast<JsonNode*>(value) = node; return;
        case TypeKind::Object: break;
    }

    const ModelInfo& model = ActualModel(type, value);
    const std::span<const JsonNode::Field> fields = node.Fields();
    size_t next = 0;  // members mostly come in the order in which they were written
    for (const ModelInfo::Member& member : model.Members()) {
        const MemberInfo& info = *member.Info;
        const JsonNode* found = nullptr;
        for (size_t i = 0; i < fields.size(); i++) {
            const size_t at = next + i < fields.size() ? next + i : next + i - fields.size();
            if (fields[at].Key.Str() == member.Key.Str()) {
                found = &fields[at].Value;
                next = at + 1;
                break;
            }
        }
        if (info.Tag) continue;
        if (!found || found->IsNull()) {
            if (info.Is(MemberFlag::Optional)) continue;
            throw JsonException("No value for mandatory field " + std::string(member.Key.Str()));
        }
        ReadValue(*info.Type, static_cast<char*>(value) + info.Offset, *found, View(info.ItemKey));
    }
    if (model.AfterRead()) model.AfterRead()(value);
}

uint32_t JsonHandler::HashItems(const TypeInfo& type, const void* container) {
    const TypeInfo::Span items = type.Elements(container);
    Hasher hasher(type.Kind != TypeKind::Set);
    for (size_t i = 0; i < items.Count; i++) hasher.MixValue(HashValue(*type.Item, items.First + i * items.Stride, {}));
    return hasher.GetHash();
}

uint32_t JsonHandler::HashValue(const TypeInfo& type, const void* value, std::string_view keyField) {
    switch (type.Kind) {
        case TypeKind::Int64: return Hasher::FloatHash(static_cast<float>(As<int64_t>(value)));
        case TypeKind::Int32: return Hasher::FloatHash(static_cast<float>(As<int32_t>(value)));
        case TypeKind::Bool: return Hasher::BoolHash(As<bool>(value));
        case TypeKind::Float: return Hasher::FloatHash(As<float>(value));
        case TypeKind::String: return Hasher::StringHash(As<std::string>(value));
        case TypeKind::Enum: return type.Names().NameHash(As<int32_t>(value));
        case TypeKind::List:
        case TypeKind::Set: return HashItems(type, value);
        case TypeKind::Dictionary: {
            const TypeInfo::Span pairs = type.Elements(value);
            if (keyField.empty() && type.KeyType->Kind != TypeKind::String) FailUnmappedKeys();
            Hasher hasher(false);
            for (size_t i = 0; i < pairs.Count; i++) {
                const char* pair = pairs.First + i * pairs.Stride;
                const uint32_t hash = HashValue(*type.Item, pair + type.ValueOffset, {});
                if (keyField.empty()) {
                    hasher.MixField(As<std::string>(pair), hash);
                } else {
                    hasher.MixValue(hash);
                }
            }
            return hasher.GetHash();
        }
        case TypeKind::BoundedQueue: {
            static const uint32_t oldestIndex = Hasher::StringHash("oldestIndex");
            static const uint32_t items = Hasher::StringHash("items");
            Hasher hasher(false);
            hasher.MixField(oldestIndex, Hasher::FloatHash(static_cast<float>(type.OldestIndex(value))));
            hasher.MixField(items, HashItems(type, value));
            return hasher.GetHash();
        }
        case TypeKind::Optional:
        case TypeKind::Pointer: {
            const void* target = TargetOf(type, value);
            return target ? HashValue(*type.Item, target, keyField) : Hasher::NullHash;
        }
        case TypeKind::Json: throw JsonException("A JSON tree has no model hash");
        case TypeKind::Object: break;
    }

    Hasher hasher(false);
    for (const ModelInfo::Member& member : ActualModel(type, value).Members()) {
        const MemberInfo& info = *member.Info;
        if (info.Is(MemberFlag::IgnoreInHash)) continue;
        if (info.Tag) {
            hasher.MixField(member.KeyHash, Hasher::StringHash(info.Tag(value)));
            continue;
        }
        const void* field = MemberOf(value, info);
        if (IsAbsent(*info.Type, field)) continue;
        if (info.Is(MemberFlag::Optional) && IsZero(*info.Type, field)) continue;
        hasher.MixField(member.KeyHash, HashValue(*info.Type, field, View(info.ItemKey)));
    }
    return hasher.GetHash();
}

std::string JsonHandler::GetJsonFieldName(std::string_view memberName) {
    memberName.remove_prefix(std::min(memberName.find_first_not_of('_'), memberName.size()));
    std::string key(memberName);
    if (!key.empty() && key[0] >= 'A' && key[0] <= 'Z') key[0] += 'a' - 'A';
    return key;
}

void FailUnmappedKeys() {
    throw JsonException("Only strings can be used as keys without MappedBy attribute");
}

}  // namespace morvik
