#include "core/json/hasher.h"
#include "core/json/model_values.h"

namespace morvik {

namespace {

[[gnu::noinline]] uint32_t HashObject(const ModelInfo& model, const void* object);

uint32_t HashItems(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, bool isOrdered,
                   const JsonNode* written) {
    Hasher hasher(isOrdered);
    const char* item = items.First + offset;
    const char* const end = item + items.Count * items.Stride;
    const TypeInfo& target = type.Kind == TypeKind::Pointer ? *type.Item : type;
    if (type.Kind == TypeKind::Int32) {
        for (; item != end; item += items.Stride) {
            hasher.MixValue(Hasher::FloatHash(static_cast<float>(As<int32_t>(item))));
        }
    } else if (written) {
        for (const JsonNode& node : written->Items()) {
            hasher.MixValue(HashValue(type, item, {}, &node));
            item += items.Stride;
        }
    } else if (target.Kind == TypeKind::Object && !target.ActualModel) {  // most of a state: many objects of one class
        const ModelInfo& model = target.Model();
        for (; item != end; item += items.Stride) {
            const void* const object = &target == &type ? item : As<std::shared_ptr<void>>(item).get();
            hasher.MixValue(object ? HashObject(model, object) : Hasher::NullHash);
        }
    } else {
        for (; item != end; item += items.Stride) hasher.MixValue(HashValue(type, item, {}, nullptr));
    }
    return hasher.GetHash();
}

uint32_t HashDictionary(const TypeInfo& type, const void* dictionary, const JsonNode* written) {
    const TypeInfo::Span pairs = type.Elements(dictionary);
    Hasher hasher(false);
    for (size_t i = 0; i < pairs.Count; i++) {
        const char* const pair = pairs.First + i * pairs.Stride;
        const JsonNode* const node = written ? &written->Fields()[i].Value : nullptr;
        hasher.MixField(As<std::string>(pair), HashValue(*type.Item, pair + type.ValueOffset, {}, node));
    }
    return hasher.GetHash();
}

uint32_t HashQueue(const TypeInfo& type, const void* queue) {
    static const uint32_t oldestIndex = Hasher::StringHash("oldestIndex"), items = Hasher::StringHash("items");
    Hasher hasher(false);
    hasher.MixField(oldestIndex, Hasher::FloatHash(static_cast<float>(type.OldestIndex(queue))));
    hasher.MixField(items, HashItems(*type.Item, type.Elements(queue), 0, true, nullptr));
    return hasher.GetHash();
}

uint32_t HashTag(const ModelInfo::Member& member, const void* object) {
    return UseTag(member, object, [&](const void* tag) { return HashValue(*member.Type, tag, {}, nullptr); });
}

// The hottest loops of the client: the whole state is hashed after every operation.
uint32_t HashObject(const ModelInfo& model, const void* object) {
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

}  // namespace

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
        case TypeKind::Dictionary:
            CheckKeys(*type, keyField);
            return keyField.empty() ? HashDictionary(*type, value, written)
                                    : HashItems(*type->Item, type->Elements(value), type->ValueOffset, false, written);
        case TypeKind::BoundedQueue: return HashQueue(*type, value);
        default: return HashItems(*type->Item, type->Elements(value), 0, type->Kind == TypeKind::List, written);
    }
}

uint32_t JsonHandler::HashTree(const TypeInfo& type, const void* value, std::string_view keyField) {
    return HashValue(type, value, keyField, nullptr);
}

}  // namespace morvik
