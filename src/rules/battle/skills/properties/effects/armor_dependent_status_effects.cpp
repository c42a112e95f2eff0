/*
 * Decides whether a special's status effect may land, by comparing whether armour was present
 * among the direct-effect targets with what the configuration asks for.
 */
#include "rules/battle/skills/properties/effects/armor_dependent_status_effects.h"

#include <algorithm>

namespace morvik {

MODEL_MEMBERS(ArmorDependentStatusEffectsPropertyConfiguration) = {
    MEMBER(ApplyStatusEffectsIfTargetHasArmor),
    MEMBER(CheckStatusEffectTargetsIndividually, Optional),
};

bool ArmorDependentStatusEffectsPropertyInstance::CanApplyStatusEffect(
    const CharacterInstance& statusEffectTarget, const CharacterList& directEffectTargetsWithArmor) const {
    // The individual check looks for this very character by address; otherwise a single armoured
    // target is enough for everyone.
    const bool hadArmor = Configured().CheckStatusEffectTargetsIndividually
                              ? std::ranges::count(directEffectTargetsWithArmor, &statusEffectTarget) > 0
                              : !directEffectTargetsWithArmor.empty();
    // Equality covers both modes: with the flag false, the effect lands only where armour was
    // absent, so an empty list then lets it through.
    return hadArmor == ApplyStatusEffectsIfTargetHasArmor();
}

}  // namespace morvik
