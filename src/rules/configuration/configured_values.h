#pragma once

#include "core/json/model_values.h"
#include "rules/common/contradiction.h"

// A walk through all that a configuration holds, by what its classes say of their members.

namespace morvik {

class ClientConfig;

// Calls use(element, index, key) with each element until it answers true, and then answers that. The key is that of a
// dictionary by texts, or none.
template <class Use>
bool AnyElement(const TypeInfo& type, const void* container, const Use& use) {
    const bool hasTexts = type.KeyType && type.KeyType->Kind == TypeKind::String;
    const TypeInfo::Span elements = type.Elements(container);
    for (size_t i = 0; i < elements.Count; i++) {
        const char* const element = elements.First + i * elements.Stride;
        if (use(element + type.ValueOffset, i, hasTexts ? &As<std::string>(element) : nullptr)) return true;
    }
    return false;
}

inline const ModelInfo::Member* FindMember(const ModelInfo& model, std::string_view key) {
    for (const ModelInfo::Member& member : model.Members()) {
        if (!member.Tag && member.Key.Str() == key) return &member;
    }
    return nullptr;
}

inline const void* ValueOf(const ModelInfo::Member& member, const void* object) {
    return static_cast<const char*>(object) + member.Offset;
}

// Optional values and pointers lead on to what they hold; none when that is nothing.
inline const void* Held(const TypeInfo*& type, const void* value) {
    while (value && type->Kind >= TypeKind::Optional) {
        value = TargetOf(*type, value);
        type = type->Item;
    }
    return value;
}

// As the mapper tells it, "battle.heroes[3].specialId", and for people, "battle.heroes[cat_burglar].specialId". It
// begins with the part in which the value was written.
struct WayToValue {
    std::string Path, Shown;

    WayToValue(const ClientConfig& configuration, const ConfiguredValue& target);

private:
    bool Find(const TypeInfo& type, const void* value, std::string_view itemKey, const ConfiguredValue& target);
    void AddStep(const std::string& step, const std::string& shown) {
        Path.insert(0, step);
        Shown.insert(0, shown);
    }
};

}  // namespace morvik
