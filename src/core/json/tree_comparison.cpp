/*
 * Walks live data and the JSON tree written from it side by side and stops at the first place
 * where they part. Holds is the entry; ValueHolds picks the comparison by kind, and the object,
 * list and dictionary walks call each other down the tree. On a difference each container or
 * object on the path records itself through Differs as the calls return, innermost first, so the
 * outermost step ends up at the back of _way. Holds then takes these steps off one at a time, as
 * it is asked again further in.
 */
#include "core/json/tree_comparison.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "core/json/model_values.h"

// The hottest loops of client and server: the whole state goes through them after every operation. Each is flattened,
// and calls nothing but the others.

namespace morvik {

namespace {

bool IsInteger(const JsonNode& node, int64_t value) { return node.Kind() == JsonKind::Integer && node.Long() == value; }

bool IsFlag(const JsonNode& node, bool value) { return node.Kind() == JsonKind::Bool && node.Bool() == value; }

// Ids are short: a call of memcmp would take longer than comparing them.
bool IsText(const JsonNode& node, std::string_view text) {
    const std::string_view own = node.Str();
    const size_t size = text.size();
    if (!node.IsString() || own.size() != size) return false;
    // Takes the length as a type, so that memcmp gets a constant size and the compiler can turn it
    // into plain loads.
    const auto endsAgree = [&](auto bytes) {
        return std::memcmp(own.data(), text.data(), bytes) == 0 &&
               std::memcmp(own.data() + size - bytes, text.data() + size - bytes, bytes) == 0;
    };
    if (size > 32) return own == text;
    // The first and last 16 bytes overlap and so cover the whole text: at size 20 they are bytes 0
    // to 15 and 4 to 19. The shorter cases work alike.
    if (size >= 16) return endsAgree(std::integral_constant<size_t, 16>());
    if (size >= 8) return endsAgree(std::integral_constant<size_t, 8>());
    if (size >= 4) return endsAgree(std::integral_constant<size_t, 4>());
    // First, middle and last cover sizes 1 to 3: size 3 looks at 0, 1 and 2, size 2 at 0, 1 and 1.
    // An empty text must be answered before any index is used.
    return size == 0 || (own[0] == text[0] && own[size / 2] == text[size / 2] && own[size - 1] == text[size - 1]);
}

bool IsName(const JsonNode& node, const EnumTable& names, int32_t value) {
    const EnumTable::Entry* const entry = names.Find(value);
    // A value that has no entry in the table counts as a difference.
    return entry && node.IsSame(entry->Node);
}

[[gnu::noinline, gnu::flatten]] bool IsTag(const JsonNode& node, const ModelInfo::Member& member, const void* object) {
    // The tag lives in a local variable of UseTag, so it has to be compared within this call. Its
    // pointer type tells an enumeration from a text.
    return UseTag(member, object, [&]<class Tag>(const Tag* tag) {
        if constexpr (std::is_same_v<Tag, int32_t>) {
            return IsName(node, member.Type->Names(), *tag);
        } else {
            return IsText(node, *tag);
        }
    });
}

}  // namespace

bool TreeComparison::Holds(const TypeInfo& type, const void* value, std::string_view keyField, Agreement& earlier) {
    // The address alone would not do: a bounded queue records two steps with the same address, one
    // for its object and one for the array in it. The node tells them apart.
    const bool isOnTheWay = !_way.empty() && _way.back().Value == value && _way.back().Earlier.Node == earlier.Node;
    if (!isOnTheWay && ValueHolds(type, value, keyField, *earlier.Node)) return true;
    // The comparison that failed last pushed the step for this very value, so it is at the back.
    // Popping it uncovers the next step inwards. A plain number that differs pushes nothing, which
    // is why only containers and objects may be asked about.
    earlier = _way.back().Earlier;
    _way.pop_back();
    return false;
}

[[gnu::noinline]] bool TreeComparison::Differs(const void* value, const JsonNode& node, size_t agreeing,
                                               size_t agreeingMembers) {
    _way.push_back({value, {&node, agreeing, agreeingMembers}});
    return false;
}

[[gnu::noinline, gnu::flatten]] bool TreeComparison::ValueHolds(const TypeInfo& declared, const void* value,
                                                                std::string_view keyField, const JsonNode& node) {
    const TypeInfo* type = &declared;
    // Peels off nested optionals and pointers until the value itself is reached; an absent one at
    // any level agrees only with a JSON null.
    for (; type->Kind >= TypeKind::Optional; type = type->Item) {
        value = TargetOf(*type, value);
        if (!value) return node.IsNull();
    }
    switch (type->Kind) {
        case TypeKind::Int64: return IsInteger(node, As<int64_t>(value));
        case TypeKind::Int32: return IsInteger(node, As<int32_t>(value));
        case TypeKind::Bool: return IsFlag(node, As<bool>(value));
        case TypeKind::Float: return node.IsSame(JsonNode(As<float>(value)));
        case TypeKind::String: return IsText(node, As<std::string>(value));
        case TypeKind::Enum: return IsName(node, type->Names(), As<int32_t>(value));
        case TypeKind::Json: return node.IsSame(As<JsonNode>(value));
        case TypeKind::Object: return ObjectHolds(ActualModel(*type, value), value, node);
        default: return ContainerHolds(*type, value, keyField, node);
    }
}

[[gnu::noinline, gnu::flatten]] bool TreeComparison::ObjectHolds(const ModelInfo& model, const void* object,
                                                                 const JsonNode& node) {
    using Shape = ModelInfo::Shape;
    if (!node.IsObject()) return Differs(object, node);
    const JsonNode::Field* field = node.Fields().data();
    const JsonNode::Field* const end = field + node.Fields().size();
    // Members and fields advance together, but a member that is left out takes no field. Take
    // members a, b, c with b optional. If b went from 0 to 5, fields a and c give a difference at
    // b, with 1 field and 1 member agreeing. If b went from 5 to 0, b is skipped and c meets field
    // b: 1 field agrees, but 2 members.
    for (const ModelInfo::Member& member : model.Members()) {
        const void* const value = static_cast<const char*>(object) + member.Offset;
        const auto isNext = [&] { return field != end && field->Key.IsSame(member.Key); };
        bool holds = false;
        switch (member.Form) {
            case Shape::OptionalInt32:
                if (As<int32_t>(value) == 0) continue;
                [[fallthrough]];
            case Shape::Int32: holds = isNext() && IsInteger(field->Value, As<int32_t>(value)); break;
            case Shape::Int64: holds = isNext() && IsInteger(field->Value, As<int64_t>(value)); break;
            case Shape::Bool: holds = isNext() && IsFlag(field->Value, As<bool>(value)); break;
            case Shape::OptionalBool:
                if (!As<bool>(value)) continue;
                holds = isNext() && IsFlag(field->Value, true);
                break;
            case Shape::Text: holds = isNext() && IsText(field->Value, As<std::string>(value)); break;
            case Shape::OptionalText: {
                const auto& text = As<std::optional<std::string>>(value);
                if (!text) continue;
                holds = isNext() && IsText(field->Value, *text);
                break;
            }
            // The object lies inside its owner, so its class is the declared one and the actual
            // model need not be asked for.
            case Shape::Object: holds = isNext() && ObjectHolds(member.Type->Model(), value, field->Value); break;
            // A tag is computed by a method, so it needs the object and not an address inside it.
            case Shape::Tag: holds = isNext() && IsTag(field->Value, member, object); break;
            case Shape::Other:
                if (member.CanBeLeftOut && IsLeftOut(*member.Type, value)) {
                    if (member.Optional) continue;
                    break;  // the writer refuses it
                }
                holds = isNext() && ValueHolds(*member.Type, value, member.ItemKey, field->Value);
                break;
        }
        if (!holds)
            return Differs(object, node, static_cast<size_t>(field - node.Fields().data()),
                           static_cast<size_t>(&member - model.Members().data()));
        field++;
    }
    // Fields that remain belong to no member written now, such as a last optional one that has
    // gone back to 0.
    return field == end ||
           Differs(object, node, static_cast<size_t>(field - node.Fields().data()), model.Members().size());
}

[[gnu::noinline]] bool TreeComparison::ContainerHolds(const TypeInfo& type, const void* container,
                                                      std::string_view keyField, const JsonNode& node) {
    // A dictionary with a key field is compared as an array of its values, one without as an
    // object.
    if (type.Kind == TypeKind::Dictionary && keyField.empty()) return DictionaryHolds(type, container, node);
    if (type.Kind != TypeKind::BoundedQueue) return ItemsHold(type, container, node);
    // A bounded queue is an object of two fields: the index of its oldest item, then the array of
    // items. The fields are known by position, not by key.
    const std::span<const JsonNode::Field> fields = node.Fields();
    return (fields.size() == 2 && IsInteger(fields[0].Value, type.OldestIndex(container)) &&
            ItemsHold(type, container, fields[1].Value)) ||
           Differs(container, node);
}

[[gnu::noinline, gnu::flatten]] bool TreeComparison::ItemsHold(const TypeInfo& type, const void* container,
                                                               const JsonNode& node) {
    const TypeInfo::Span items = type.Elements(container);
    const std::span<const JsonNode> nodes = node.Items();
    const size_t count = std::min(items.Count, nodes.size());
    // In a dictionary the value stands behind its key in each pair, hence the offset.
    const char* item = items.First + type.ValueOffset;
    size_t agreeing = 0;
    const bool isPointer = type.Item->Kind == TypeKind::Pointer;
    const TypeInfo& target = isPointer ? *type.Item->Item : *type.Item;
    const bool areObjects = target.Kind == TypeKind::Object;  // in most lists
    const std::optional<size_t> formOffset = areObjects ? target.Model().WrittenFormOffset() : std::nullopt;
    const auto itemHolds = [&](const JsonNode& earlier) {
        const char* const object = isPointer ? static_cast<const char*>(As<std::shared_ptr<void>>(item).get()) : item;
        // An empty pointer has no object to look into; ValueHolds compares it with null.
        if (!areObjects || !object) return ValueHolds(*type.Item, item, {}, earlier);
        JsonNode* const known = formOffset ? &As<WrittenForm>(object + *formOffset).Node : nullptr;
        // The object still carries the node that was found or written for it, so sharing it proves
        // agreement without a look at the members.
        if (known && known->SharesWith(earlier)) return true;
        if (!ObjectHolds(ActualModel(target, object), object, earlier)) return false;
        // Remembers the node, so that the next comparison with it ends at the line above. The node
        // is mutable, which allows this on constant data.
        if (known) *known = earlier;
        return true;
    };
    while (agreeing < count && itemHolds(nodes[agreeing])) {
        agreeing++;
        item += items.Stride;
    }
    // Both lengths must be used up: with 5 items against 4 nodes that all hold, this is a
    // difference with 4 agreeing. The check for an array keeps an empty list from matching another
    // kind of node.
    return (node.IsArray() && agreeing == items.Count && agreeing == nodes.size()) ||
           Differs(container, node, agreeing);
}

[[gnu::noinline, gnu::flatten]] bool TreeComparison::DictionaryHolds(const TypeInfo& type, const void* dictionary,
                                                                     const JsonNode& node) {
    const TypeInfo::Span pairs = type.Elements(dictionary);
    const std::span<const JsonNode::Field> fields = node.Fields();
    // With other than text keys nothing is compared, so such a dictionary holds only when it and
    // the object are both empty.
    const size_t count = type.KeyType->Kind == TypeKind::String ? std::min(pairs.Count, fields.size()) : 0;
    const char* pair = pairs.First;
    size_t agreeing = 0;
    // Pairs are matched by position, so the same pairs in another order count as a difference from
    // the first one that moved.
    while (agreeing < count && IsText(fields[agreeing].Key, As<std::string>(pair)) &&
           ValueHolds(*type.Item, pair + type.ValueOffset, {}, fields[agreeing].Value)) {
        agreeing++;
        pair += pairs.Stride;
    }
    return (node.IsObject() && agreeing == pairs.Count && agreeing == fields.size()) ||
           Differs(dictionary, node, agreeing);
}

}  // namespace morvik
