#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

class TextKey;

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

    int32_t TotalEffectCount() const { return static_cast<int32_t>(Configured().StatusEffects.size()); }
    // Both are -1 without a colour.
    static int32_t GetEffectIndex(const BattleLogic& battle, ElementType& elementType, int32_t& maxElementCount);
    static int32_t GetParameterEffectIndex(std::string_view name);
    // The short text of that colour's status effect.
    TextKey GetEffectKey(int32_t effectIndex, const BattleConfiguration& battleConfig) const;

    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    int32_t MaxHealthDamagePerMil(int32_t elementCount) const;
    static void GiveStatusEffect(const StatusEffectDefinition& definition, int32_t turns, CharacterInstance& caster,
                                 BattleLogic& battle, const SpecialActions& actions);

    int32_t _maxSlotCount = 1;
};

}  // namespace morvik
