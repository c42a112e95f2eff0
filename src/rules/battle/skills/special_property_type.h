/*
 * Lists the values that tell the kinds of special property apart, for registrations such as
 * AddStatusPropertyKinds to tie to their classes.
 */
#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// A value has no behaviour by itself: an AddKind call has to name its configuration and instance
// classes. AddStatusPropertyKinds does so for ApplyStatusEffectOnBuffedTarget,
// ClearStatusEffectsByType, StatusEffectSteal, ModifyStatusEffectDuration, ExtraStatusEffect and
// RandomStatusEffects.
MORVIK_ENUM(SpecialProperty, None, DamageIncreasedByTargetMana, DamageIncreasedByDeadCharacters, RandomSpecial,
            ChainStrike, IncreasedDamageForHealthyTarget, ArmorDependentStatusEffects, EffectPerKill,
            IncreasedDamageForLowHealthTarget, EatMinionsWithEffectPerEatenMinion, BuffChainStrike,
            ApplyStatusEffectOnBuffedTarget, CustomSupportAttack, EffectPerTile, ReduceMaxHealth, DamageOnStatusEffect,
            SummonMinionPerKill, Reincarnation, RandomStatusEffects, CurrentHealthBasedDamage, StatusEffectSteal,
            EffectPerClearedStatusEffect, DamageIncreasedByClearedStatusEffects, CriticalStrike, ApplyEffectOnArmor,
            AdaptiveSpecial, ChainReviveWithSecondaryEffect, TargetSelectedByCurrentHealth,
            DamageIncreasedByTargetStatusEffect, ExtraStatusEffect, RotatingSpecial, DefenseBasedDamage,
            DamageIncreasedByCasterStatusEffect, ClearGhosts, MinionDependentProperty, ModifyStatusEffectDuration,
            MaxHealthBasedHeal, CodeSlots, IncreasedHealForLowHealthTarget, ArmorSteal,
            IncreasedArmorForLowHealthTarget, IncreasingDamageChainStrike, SpreadToxic, AdditionalDirectEffect,
            DebuffHealthAndChargeSteal, HasBuffChainStrike, IncreasedHealForLowestHealthTarget, BypassDefensiveBuffs,
            ClearStatusEffectsByType, IncreasedDamageForLessHealthThanTarget, FixedEffectPerMinionKilled)

}  // namespace morvik
