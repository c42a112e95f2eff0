/*
 * Finds where in a configuration a given value lies and spells out the way to it. The constructor
 * searches the four rule sections and then the whole configuration, while Find goes down depth
 * first through the members that the models list. Once the target is found, each level on the way
 * back puts its step in front, so both texts grow from the end.
 */
#include "rules/configuration/configured_values.h"

#include "rules/configuration/client_config.h"

namespace morvik {

namespace {

std::string NameOfElement(const TypeInfo* type, const void* element, size_t index) {
    element = Held(type, element);
    const ModelInfo::Member* const id =
        element && type->Kind == TypeKind::Object ? FindMember(ActualModel(*type, element), "id") : nullptr;
    const bool hasText = id && id->Type->Kind == TypeKind::String;
    return hasText ? As<std::string>(ValueOf(*id, element)) : std::to_string(index);
}

}  // namespace

WayToValue::WayToValue(const ClientConfig& configuration, const ConfiguredValue& target) {
    const LogicConfiguration& rules = configuration.Logic;
    // Tried before the whole, so that a value in them is told from "battle" and not from
    // "other.logic.battle".
    for (const char* part : {"battle", "shop", "map", "quests"}) {
        const ModelInfo::Member& section = Present(FindMember(LogicConfiguration::Model(), part));
        if (!Find(*section.Type, ValueOf(section, &rules), {}, target)) continue;
        AddStep(part, part);
        return;
    }
    if (Find(TypeInfoOf<ClientConfig>::Value, &configuration, {}, target)) AddStep("other", "other");
}

bool WayToValue::Find(const TypeInfo& type, const void* value, std::string_view itemKey,
                      const ConfiguredValue& target) {
    // The type goes along with the address, as an object and its first member can share one.
    if (ConfiguredValue(type, value) == target) return true;
    switch (type.Kind) {
        case TypeKind::Optional:
        case TypeKind::Pointer: {
            const void* const held = TargetOf(type, value);
            return held && Find(*type.Item, held, itemKey, target);
        }
        case TypeKind::Object:
            for (const ModelInfo::Member& member : ActualModel(type, value).Members()) {
                if (member.Tag || !Find(*member.Type, ValueOf(member, value), member.ItemKey, target)) continue;
                const std::string step = "." + std::string(member.Key.Str());
                AddStep(step, step);
                return true;
            }
            return false;
        case TypeKind::List:
        case TypeKind::Set:
        case TypeKind::Dictionary:
            return AnyElement(type, value, [&](const void* element, size_t i, const std::string* key) {
                // The wrong value may be the key itself, so its address is tried too.
                if (key != target.Address && !Find(*type.Item, element, {}, target)) return false;
                // An itemKey marks a dictionary that is a list in the JSON, so its step is a
                // position.
                if (key && itemKey.empty()) {
                    AddStep("." + *key, "." + *key);
                } else {
                    AddStep("[" + std::to_string(i) + "]", "[" + NameOfElement(type.Item, element, i) + "]");
                }
                return true;
            });
        default: return false;
    }
}

}  // namespace morvik
