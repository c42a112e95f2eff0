#pragma once

#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

// The special's own status effects need armour on its direct-effect targets, or the lack of it.
class ArmorDependentStatusEffectsPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    bool ApplyStatusEffectsIfTargetHasArmor = false;
    bool CheckStatusEffectTargetsIndividually = false;  // otherwise one armoured target decides for all

    POLYMORPHIC_MODEL(ArmorDependentStatusEffectsPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class ArmorDependentStatusEffectsPropertyInstance
    : public SpecialPropertyOf<ArmorDependentStatusEffectsPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;

    bool ApplyStatusEffectsIfTargetHasArmor() const { return Configured().ApplyStatusEffectsIfTargetHasArmor; }
    bool CanApplyStatusEffect(const CharacterInstance& statusEffectTarget,
                              const CharacterList& directEffectTargetsWithArmor) const;
};

}  // namespace morvik
