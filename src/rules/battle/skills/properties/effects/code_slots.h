#pragma once

#include <cstdint>
#include <vector>

#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

// The event special of a level with code elements: the colour collected most often decides how hard it strikes every
// enemy, and which status effect it places.
class CodeSlotsPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::vector<StatusEffectDefinition> StatusEffects;  // red, green, blue, yellow, purple
    int32_t BaseMaxHealthDamagePerMil = 0;
    int32_t MaxHealthDamageIncrementPerElementPerMil = 0;
    int32_t MinStatusEffectTurns = 0;
    int32_t MaxStatusEffectTurns = 0;  // when all the elements have one colour

    POLYMORPHIC_MODEL(CodeSlotsPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class CodeSlotsPropertyInstance : public SpecialPropertyOf<CodeSlotsPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;

    // The battle tells it how many elements its level collects.
    void Init(int32_t maxSlotCount) { _maxSlotCount = maxSlotCount; }

private:
    int32_t _maxSlotCount = 1;
};

}  // namespace morvik
