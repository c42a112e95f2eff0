/*
 * Sorts status effects by type and decides whether a keep condition still holds. The sorting needs
 * nothing but the configuration, while the keep condition also looks at the bearer's minions and
 * at the effect itself. StatusEffectInstance passes its own questions on to these methods.
 */
#include "rules/battle/characters/status_effects/status_effect_configuration.h"

#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(StatusEffectKeepCondition) = {MEMBER(ConditionType), MEMBER(MinionIds, Optional)};
MODEL_MEMBERS(StatusEffectsSet) = {MEMBER(Types)};
MODEL_MEMBERS(StatusEffectConfiguration) = {
    TYPE_TAG(StatusEffect),
    MEMBER(Id),
    MEMBER(Buff),
    MEMBER(CanStack, Optional),
    MEMBER(KeepConditions, Optional),
    MEMBER(ExtraStackCount, Optional),
    MEMBER(BossExtraStackCount, Optional),
    MEMBER(MaxStackCount, Optional),
    MEMBER(BossMaxStackCount, Optional),
};
MODEL_MEMBERS(StatusEffectWithMaxLevelCapConfiguration) = {MEMBER(MaxLevelCap, Optional)};

bool StatusEffectKeepCondition::IsConditionMet(const CharacterInstance& owner,
                                               const StatusEffectInstance& statusEffectInstance) const {
    if (ConditionType != EffectCondition::MinionAlive) return ConditionType == EffectCondition::None;
    // Without a list it is enough that the bearer has a minion at all. A list that is present but
    // empty matches no minion, so the condition fails.
    if (!MinionIds) return !owner.Minions.empty();
    // Of effects that stand side by side, each hangs on the minion that brought it.
    return GLH::Any(owner.Minions, [&](const MinionInstance* minion) {
        return minion->IsAlive() && GLH::ArrayContains(*MinionIds, minion->Id()) &&
               (!statusEffectInstance.CanStack() || minion->SummonStatusEffect == &statusEffectInstance);
    });
}

bool StatusEffectConfiguration::IsManaEffect() const {
    using enum StatusEffectType;
    // The list is kept by hand: a new type counts as having nothing to do with mana until it is
    // added here.
    switch (StatusEffect()) {
        case FixedManaRecovery:
        case ManaFreeze:
        case ManaGenerationModifier:
        case Silence:
        case Possession:
        case SpellSlay:
        case ManaOnCounterAttack:
        case ResistManaEffects:
        case ManaRecoveryOnHit:
        case PassiveManaGenerationModifier:
        case ManaDrainOnBuff:
        case ManaDrainOnGain:
        case StackingManaGenerationModifier:
        case DelayedDamageAndManaReduction: return true;
        default: return false;
    }
}

bool StatusEffectConfiguration::HasDelayedStatusEffect() const {
    using enum StatusEffectType;
    // Relies on the order of the enum. A type placed between these two is included without further
    // change, and DescribesBossStacks tests the same range.
    return StatusEffect() == Earthquake ||
           (StatusEffect() >= StackingDefenseModifier && StatusEffect() <= StackingAccuracyModifier);
}

// Either count is enough, so the key does not depend on whether a boss casts the effect.
std::string StatusEffectConfiguration::GetLanguageKeySuffix() const {
    return ExtraStackCount > 0 || BossExtraStackCount > 0 ? ".withbasestackcount" : "";
}

std::string StatusEffectConfiguration::GetTextParameterForTalentOrProperty(std::string_view, bool) const { return {}; }

}  // namespace morvik
