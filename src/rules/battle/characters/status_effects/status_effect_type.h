/*
 * Sorts status effects along two axes and tells which of them a removal may take. StatusEffectType
 * names the kind of effect, BuffType its category, and BuffRemovalType the set of categories that
 * a removal aims at. BuffHelper links the last two without any state of its own: BuffTypesToRemove
 * expands a removal into categories, and Removes tests one category against that expansion. Code
 * that strips effects filters by category this way and may narrow the choice further by
 * StatusEffectType, where None means no narrowing.
 */
#pragma once

#include <cstdint>
#include <span>

#include "core/json/enum_names.h"

namespace morvik {

// The order matters: the stacking modifiers are asked for as a range. A new type goes to the end.
MORVIK_ENUM(StatusEffectType, None = -1, AttackModifier, FixedAttackModifier, FixedDefenseModifier, DefenseModifier,
            FixedPoison, FixedBleeding, FixedHealthRecovery, FixedArmorRecovery, AccuracyModifier, DodgeModifier,
            Paralyze, FixedBurn, SoulConnection, DamageDeflection, Gamble, Berserk, ManaFreeze, CrushedDefense,
            CriticalChanceModifier, ManaGenerationModifier, SpecialSkillDefenseModifier, SpecialSkillDamageModifier,
            Silence, CurseOfDoom, HealMultiplier, Lifesteal, FixedManaRecovery, RedDefenseModifier,
            YellowDefenseModifier, PurpleDefenseModifier, BlueDefenseModifier, GreenDefenseModifier, UnnaturalPact,
            Possession, DebuffShield, ElementLink, ElementLinkHeal, SpellSlay, SandCurse, WarAttackModifier,
            NormalAttackModifier, Ethereal, ManaOnCounterAttack, ResistManaEffects, ResistSpecialBlocking,
            ElementMirror, LuckyNine, BloodPoisoning, HealSteal, TalentBleed, DamageOnLastTurn, DelayedAction, Charge,
            SpecialSupportAttack, SpecialSupportRevenge, DamageReceivedModifier, CriticalDamageReceivedModifier,
            ReviveOnDeath, OpposingElementDamageModifier, ManaRecoveryOnHit, OpposingElementAttackModifier, Taunt,
            PassiveManaGenerationModifier, DebuffReflect, Shock, SpecialSkillCurse, GrowingArmorRecovery, ScalingPoison,
            ScalingBurn, ScalingBleeding, Blaze, WeaponStatsModifier, TalentDefenseModifier, ManaDrainOnBuff,
            SummonMinionOnSpecial, Stealth, PassiveDefenseModifier, DodgeNegation, StoredDamageEffectOnLastTurn,
            ArmorReceivedMultiplier, MaxHealthBasedBurn, AllyManaBoostOnSpecial, HealOnSpecial, ThickSkin,
            TurnBasedEffect, HealthDecay, StatusDamageReceivedModifier, PassiveAttackModifier, FixedWaveDamage,
            DeathMark, Toxic, BuffShield, ManaDrainOnGain, Track, MinionStoredDamageEffect, RedAttackModifier,
            YellowAttackModifier, PurpleAttackModifier, BlueAttackModifier, GreenAttackModifier, Earthquake,
            DebuffTypeImmunity, ResistNegation, DebuffShieldOnGain, SpecialSkillDefenseModifierOnGain, ReverseDotDamage,
            Haemorrhage, StackingDefenseModifier, StackingSpecialSkillDefenseModifier, StackingCriticalChanceModifier,
            StackingDebuffsResistModifier, StackingManaGenerationModifier, StackingAccuracyModifier,
            SoulConnectionReflector, SoulConnectionReflectorReceiver, ItemDamageModifier, WeakElementDefenseModifier,
            ReceivedSpecialDamageModifier, DelayedDamageAndManaReduction, StackingHealingModifier, StackingDebuffMiss,
            StackingAttackModifier)

// Stacks and delayed actions are neither buffs nor debuffs: no shield stops them and no removal takes them.
MORVIK_ENUM(BuffType, None, MinorDebuff, MajorDebuff, MinorBuff, MajorBuff, PassiveBuff, PassiveDebuff, DelayedAction,
            StackDebuff, StackBuff)
MORVIK_ENUM(BuffRemovalType, None, MinorDebuff, MinorBuff, MinorAll, MajorDebuff, MajorBuff, MajorAll, All)

class BuffHelper {
public:
    // Minor 1, major 2, passive 3; fails for the categories that have no weight.
    static int32_t GetBuffTypeWeight(BuffType type);

    // The span points into a fixed table, so callers may keep it without owning anything. MajorAll
    // yields MajorBuff and MajorDebuff, for example, and None yields an empty span. PassiveBuff
    // and PassiveDebuff are in no result, so passives have to be removed by some other route, as
    // happens on death.
    static std::span<const BuffType> BuffTypesToRemove(BuffRemovalType removal);
    // MinorAll with MinorDebuff gives true, MinorAll with MajorDebuff false. None gives false for
    // whatever type is asked, so a caller needs no separate test for it.
    static bool Removes(BuffRemovalType removal, BuffType type);
};

}  // namespace morvik
