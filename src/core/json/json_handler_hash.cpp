/*
 * Computes the hash of objects straight from memory, guided by their type descriptions, and takes
 * over hashes noted in a JSON tree of the same data where one is given. HashTree and HashValue
 * enter through HashOf, which unwraps optionals and pointers, hashes scalars itself and sends
 * objects and containers to the other functions; these come back to it for what lies inside. The
 * way with a tree and the way without must mix the same names and values, or equal data would hash
 * differently. No state is kept between calls but two constant hashes of names.
 */
#include <array>

#include "core/json/hasher.h"
#include "core/json/model_values.h"

namespace morvik {

namespace {

// The number is hashed as a float, so whole numbers that round to the same float hash alike:
// 16777217 becomes 16777216.0. The optional numbers in HashObjects are converted there on their
// own, so a change of this rule concerns both places.
uint32_t HashOfInt32(const void* value) { return Hasher::FloatHash(static_cast<float>(As<int32_t>(value))); }

// A hash is a long chain of steps that each wait for the one before. So objects of one class are hashed side by side,
// member by member, which keeps the processor busy.
constexpr size_t SideBySide = 8;
template <size_t Count>
using Objects = std::array<const char*, Count>;
template <size_t Count>
using Hashes = std::array<uint32_t, Count>;

template <size_t Count>
[[gnu::noinline, gnu::flatten]] Hashes<Count> HashObjects(const ModelInfo& model, const Objects<Count>& objects);

uint32_t HashObject(const ModelInfo& model, const void* object) {
    return HashObjects<1>(model, {static_cast<const char*>(object)})[0];
}

// The objects in these places, where the type says that they are all of one class, and none is absent.
template <size_t Count>
const ModelInfo* FindObjects(const TypeInfo& type, Objects<Count>& places) {
    const bool isPointer = type.Kind == TypeKind::Pointer;
    const TypeInfo& target = isPointer ? *type.Item : type;
    // With ActualModel set, the class has to be found for each object separately, so the group
    // cannot share one model.
    if (target.Kind != TypeKind::Object || target.ActualModel) return nullptr;
    // The places are overwritten with what the pointers lead to, some of them even when the answer
    // is null in the end. A caller that then hashes one by one must work out the places again, as
    // HashEach and MixOtherMember do.
    for (size_t i = 0; isPointer && i < Count; i++) {
        places[i] = static_cast<const char*>(As<std::shared_ptr<void>>(places[i]).get());
        if (!places[i]) return nullptr;
    }
    return &target.Model();
}

[[gnu::noinline]] uint32_t HashContainer(const TypeInfo& type, const void* value, std::string_view keyField,
                                         const JsonNode* written);

// HashValue, as a part of the loops below.
[[gnu::always_inline]] inline uint32_t HashOf(const TypeInfo& declared, const void* value, std::string_view keyField,
                                              const JsonNode* written) {
    // Zero stands for no noted hash, and the value is hashed afresh. A Json member is kept out of
    // this shortcut, so that it reaches HashContainer and is refused there whatever its node has
    // noted.
    if (const uint32_t known = written ? written->ModelHash() : 0; known != 0 && declared.Kind != TypeKind::Json)
        return known;
    const TypeInfo* type = &declared;
    // Every kind from Optional on is taken for a wrapper with a target, so a new kind of another
    // sort must stand before it in the enumeration. A missing target at any layer makes the whole
    // value null.
    for (; type->Kind >= TypeKind::Optional; type = type->Item) {
        value = TargetOf(*type, value);
        if (!value) return Hasher::NullHash;
    }
    switch (type->Kind) {
        case TypeKind::Int64: return Hasher::FloatHash(static_cast<float>(As<int64_t>(value)));
        case TypeKind::Int32: return HashOfInt32(value);
        case TypeKind::Bool: return Hasher::BoolHash(As<bool>(value));
        case TypeKind::Float: return Hasher::FloatHash(As<float>(value));
        case TypeKind::String: return Hasher::StringHash(As<std::string>(value));
        case TypeKind::Enum: return type->Names().NameHash(As<int32_t>(value));
        case TypeKind::Object: {
            const ModelInfo& model = ActualModel(*type, value);
            return written ? HashWrittenObject(model, value, *written) : HashObject(model, value);
        }
        default: return HashContainer(*type, value, keyField, written);
    }
}

// Calls use(hash) for each of the values that lie at this offset in the items, in their order.
template <class Use>
void HashEach(const TypeInfo& type, const TypeInfo::Span& items, size_t offset, const Use& use) {
    const auto valueAt = [&](size_t i) { return items.First + i * items.Stride + offset; };
    size_t done = 0;
    // Of 20 items, 16 go in two groups and the last 4 one by one. If item 10 is a null pointer,
    // the second group is given up, and items 8 to 19 are all hashed by the loop below.
    for (; done + SideBySide <= items.Count; done += SideBySide) {
        Objects<SideBySide> objects;
        for (size_t i = 0; i < SideBySide; i++) objects[i] = valueAt(done + i);
        const ModelInfo* const model = FindObjects(type, objects);
        if (!model) break;
        for (const uint32_t hash : HashObjects(*model, objects)) use(hash);
    }
    for (; done < items.Count; done++) use(HashOf(type, valueAt(done), {}, nullptr));
}

[[gnu::noinline, gnu::flatten]] uint32_t HashItems(const TypeInfo& type, const TypeInfo::Span& items, size_t offset,
                                                   bool isOrdered, const JsonNode* written) {
    Hasher hasher(isOrdered);
    // The count comes from the tree here, and its nodes are taken in step with the items in
    // memory. The nth node must therefore have been written from the nth item.
    if (written) {
        const char* item = items.First;
        for (const JsonNode& node : written->Items()) {
            hasher.MixValue(HashOf(type, item + offset, {}, &node));
            item += items.Stride;
        }
    } else if (type.Kind == TypeKind::Int32) {
        for (size_t i = 0; i < items.Count; i++) {
            hasher.MixValue(HashOfInt32(items.First + i * items.Stride + offset));
        }
    } else {
        HashEach(type, items, offset, [&](uint32_t hash) { hasher.MixValue(hash); });
    }
    return hasher.GetHash();
}

[[gnu::noinline, gnu::flatten]] uint32_t HashDictionary(const TypeInfo& type, const void* dictionary,
                                                        const JsonNode* written) {
    const TypeInfo::Span pairs = type.Elements(dictionary);
    const char* pair = pairs.First;
    Hasher::Unordered hasher;
    // Moves to the next pair only after mixing the key. The hash it is given was worked out while
    // `pair` still stood on that value, so hashes must come in the order of the pairs, one for
    // each.
    const auto mixNext = [&](uint32_t hash) {
        hasher.MixField(Hasher::StringHash(As<std::string>(pair)), hash);
        pair += pairs.Stride;
    };
    if (written) {
        for (const JsonNode::Field& field : written->Fields())
            mixNext(HashOf(*type.Item, pair + type.ValueOffset, {}, &field.Value));
    } else {
        HashEach(*type.Item, pairs, type.ValueOffset, mixNext);
    }
    return hasher.GetHash();
}

// Uses the two names that WriteQueue gives its fields, so they have to change together. The items
// are hashed from memory, in order, even when there is a tree.
uint32_t HashQueue(const TypeInfo& type, const void* queue) {
    static const uint32_t oldestIndex = Hasher::StringHash("oldestIndex"), items = Hasher::StringHash("items");
    Hasher::Unordered hasher;
    hasher.MixField(oldestIndex, Hasher::FloatHash(static_cast<float>(type.OldestIndex(queue))));
    hasher.MixField(items, HashItems(*type.Item, type.Elements(queue), 0, true, nullptr));
    return hasher.GetHash();
}

[[gnu::noinline]] uint32_t HashTag(const ModelInfo::Member& member, const void* object) {
    return UseTag(member, object, [&](const void* tag) { return HashValue(*member.Type, tag, {}, nullptr); });
}

template <size_t Count>
void MixOtherMember(std::array<Hasher::Unordered, Count>& hashers, const ModelInfo::Member& member,
                    const Objects<Count>& objects) {
    Objects<Count> values;
    for (size_t i = 0; i < Count; i++) values[i] = objects[i] + member.Offset;
    // Nested objects stay side by side as long as each owner has one of the same class. A single
    // absent pointer sends the whole group through the loop below.
    if (const ModelInfo* const model = FindObjects(*member.Type, values)) {
        const Hashes<Count> hashes = HashObjects(*model, values);
        for (size_t i = 0; i < Count; i++) hashers[i].MixField(member.KeyHash, hashes[i]);
        return;
    }
    for (size_t i = 0; i < Count; i++) {
        const void* const value = objects[i] + member.Offset;
        // A tag is mixed without asking whether it is left out. Another member that is left out
        // mixes nothing at all, not even a null, since the written object has no field for it
        // either.
        if (member.Tag) {
            hashers[i].MixField(member.KeyHash, HashTag(member, objects[i]));
        } else if (member.Form == ModelInfo::Shape::OptionalText
                       ? As<std::optional<std::string>>(value).has_value()
                       : !member.CanBeLeftOut || !IsLeftOut(*member.Type, value)) {
            hashers[i].MixField(member.KeyHash, HashValue(*member.Type, value, member.ItemKey, nullptr));
        }
    }
}

template <size_t Count>
Hashes<Count> HashObjects(const ModelInfo& model, const Objects<Count>& objects) {
    const ModelInfo::HashPlan& plan = model.Hashed();
    // Fields are mixed kind by kind, while HashWrittenObject takes them in the order of the
    // members. Both can agree only with a hasher for which the order does not matter.
    std::array<Hasher::Unordered, Count> hashers;
    for (const auto [keyHash, offset] : plan.Int32) {
        for (size_t i = 0; i < Count; i++) {
            hashers[i].MixField(keyHash, HashOfInt32(objects[i] + offset));
        }
    }
    for (const auto [keyHash, offset] : plan.OptionalInt32) {
        for (size_t i = 0; i < Count; i++) {
            const auto number = As<int32_t>(objects[i] + offset);
            // Zero counts as left out for these members: 0 mixes nothing, 7 mixes the hash of 7.0.
            if (number != 0) hashers[i].MixField(keyHash, Hasher::FloatHash(static_cast<float>(number)));
        }
    }
    for (const auto [keyHash, offset] : plan.Text) {
        for (size_t i = 0; i < Count; i++)
            hashers[i].MixField(keyHash, Hasher::StringHash(As<std::string>(objects[i] + offset)));
    }
    for (const ModelInfo::Member* member : plan.Others) MixOtherMember(hashers, *member, objects);
    Hashes<Count> hashes;
    for (size_t i = 0; i < Count; i++) hashes[i] = hashers[i].GetHash();
    return hashes;
}

uint32_t HashContainer(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* written) {
    switch (type.Kind) {
        case TypeKind::Json: throw JsonException("A JSON tree has no model hash");
        case TypeKind::Dictionary:
            CheckKeys(type, keyField);
            // With a key field the key is found inside each value, so the values alone are hashed,
            // as a collection without order. Otherwise each value is mixed under its key.
            return keyField.empty() ? HashDictionary(type, value, written)
                                    : HashItems(*type.Item, type.Elements(value), type.ValueOffset, false, written);
        case TypeKind::BoundedQueue: return HashQueue(type, value);
        default: return HashItems(*type.Item, type.Elements(value), 0, type.Kind == TypeKind::List, written);
    }
}

}  // namespace

// Walks members and fields together, so `written` must come from this very object, with its fields
// in the order of the members. A left-out member has no field and does not move `field`; with
// members A, B, C and B left out, C is paired with the second field. A member ignored in the hash
// is still written, so it moves `field` without mixing.
[[gnu::noinline, gnu::flatten]] uint32_t HashWrittenObject(const ModelInfo& model, const void* object,
                                                           const JsonNode& written) {
    const JsonNode::Field* field = written.Fields().data();
    Hasher::Unordered hasher;
    for (const ModelInfo::Member& member : model.Members()) {
        const void* const value = static_cast<const char*>(object) + member.Offset;
        if (member.Tag) {
            hasher.MixField(member.KeyHash, HashTag(member, object));
        } else if (member.CanBeLeftOut && IsLeftOut(*member.Type, value)) {
            continue;
        } else if (!member.IgnoreInHash) {
            hasher.MixField(member.KeyHash, HashOf(*member.Type, value, member.ItemKey, &field->Value));
        }
        field++;
    }
    return hasher.GetHash();
}

// The one out-of-line copy of HashOf. The recursion needs it, because HashOf is inlined wherever
// it is called and cannot be inlined into itself.
[[gnu::noinline, gnu::flatten]] uint32_t HashValue(const TypeInfo& type, const void* value, std::string_view keyField,
                                                   const JsonNode* written) {
    return HashOf(type, value, keyField, written);
}

uint32_t JsonHandler::HashTree(const TypeInfo& type, const void* value, std::string_view keyField) {
    return HashValue(type, value, keyField, nullptr);
}

}  // namespace morvik
