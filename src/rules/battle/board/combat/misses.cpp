/*
 * Decides whether a blow or an effect of a cast reaches its target, and records the reason when it
 * does not. An effect enters through CanApplyEffectFromSpecial, which looks for a verdict already
 * in the cast's TargetMisses, then tests taunt, element immunity, ghosts and accuracy against
 * dodge, and finally reflection. The effects of one cast share that table, so a target once rolled
 * for keeps its verdict, apart from chain strikes and revivals. The cast's lists of taunters are
 * shared likewise, which makes the order of the checks matter. A plain blow has no such memory and
 * needs just RollMiss.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"
#include "rules/map/level_properties.h"

namespace morvik {

namespace {

// The first verdict stands: a target already in the table keeps its value. EffectTargetIsMissed
// overwrites instead, through SetItem, because a new link of a chain may end differently from the
// last.
void EnterIfAbsent(TargetMissTable& misses, CharacterInstance& target, bool isMissed) {
    if (!misses.ContainsKey(&target)) misses.Add(&target, isMissed);
}

bool HasMissedAnybody(const UseSpecialInfo& cast) {
    return GLH::Any(cast.TargetMisses.Entries(), [](const auto& entry) { return entry.Value; });
}

}  // namespace

// ---- a plain blow ----

bool BattleLogic::IsAttackMissed(int32_t accuracyPerMil, int32_t dodgePerMil) {
    // Accuracy 900 against dodge 150 leaves 750, so a miss is drawn with 250 per mil. From 1000 up
    // the blow lands and from 0 down it misses, both without a draw; drawing there too would shift
    // the random numbers that later rolls receive.
    const int32_t chance = accuracyPerMil - dodgePerMil;
    return chance < 1000 && (chance <= 0 || Random.NextBool(1000 - chance));
}

// None for a blow that lands.
AttackNotificationType BattleLogic::RollMiss(int32_t accuracyPerMil, const CharacterInstance& target) {
    const int32_t dodge = target.CurrentDodgePerMil();
    if (!IsAttackMissed(accuracyPerMil, dodge)) return AttackNotificationType::None;
    // The label follows the dodge value and not the cause: accuracy 0 against dodge 50 counts as
    // dodged, though it would have missed without any dodge.
    return dodge < 1 ? AttackNotificationType::Missed : AttackNotificationType::Dodged;
}

// Track on the target itself cancels its Stealth.
bool BattleLogic::IsHiddenByStealth(const CharacterInstance& target) {
    return target.HasStatusEffect(StatusEffectType::Stealth) && !target.HasStatusEffect(StatusEffectType::Track);
}

// ---- the effects of a cast ----

bool BattleLogic::CanApplyEffectFromSpecial(UseSpecialInfo& cast, CharacterInstance& target,
                                            const SpecialActions& specialActions, SpecialEffectType effectType,
                                            const EffectCheck& check) {
    // The order matters. A fallen target is turned away before a verdict or notification is
    // written for it, unless it is to be revived, and reflection is asked about only once the
    // effect has landed, so a miss cannot be reflected as well.
    return (target.IsAlive() || effectType == SpecialEffectType::Revival) &&
           !EffectTargetIsMissed(cast, target, specialActions, effectType, check.IsDirectTarget,
                                 check.CustomEffectAccuracyPerMil) &&
           !ReflectedSpecial(cast, target, specialActions, check);
}

bool BattleLogic::EffectTargetIsMissed(UseSpecialInfo& cast, CharacterInstance& target,
                                       const SpecialActions& specialActions, SpecialEffectType effectType,
                                       bool isDirectTarget, std::optional<int32_t> customEffectAccuracyPerMil) {
    // An event special cannot miss, and it leaves no entry in the table.
    if (cast.IsEventSpecial) return false;
    const CharacterSpecialInstance& special = Present(cast.Special);
    // Each link of a chain and each revival has a chance of its own.
    const bool isChainStrike = isDirectTarget && special.HasChainStrikeProperty();
    // Outside those two cases the first verdict binds the later effects of the cast, so a target
    // that dodged the damage also escapes the status effect that comes with it.
    if (!isChainStrike && special.MainSpecialEffectType() != SpecialEffectType::Revival) {
        if (const bool* decided = cast.TargetMisses.TryGetValue(&target)) return *decided;
    }
    // This way out enters no verdict, so the next effect of the same cast still has its own roll.
    if (effectType == SpecialEffectType::None && special.HasSpecialProperty(SpecialProperty::CustomSupportAttack) &&
        special.BuffToRemove() != BuffRemovalType::None) {
        return false;
    }

    const MissRoll roll{isDirectTarget, target.Index == cast.MainTargetIndex, customEffectAccuracyPerMil,
                        isChainStrike};
    // The first reason that holds ends the test, so a target gets one notification: a protected
    // one is not also shown as immune, and neither of them uses up a roll. The taunt test must run
    // first for another reason too, as it enters the taunters it meets in the cast.
    const bool isMissed =
        TargetIsProtectedByTaunt(cast, target, specialActions, effectType) ||
        ElementImmuneToSpecialEffect(special, target, specialActions) ||
        SpecialEffectMissed(cast, cast.TargetMisses, Present(cast.Caster), target, effectType, specialActions, roll);
    cast.TargetMisses.SetItem(&target, isMissed);
    return isMissed;
}

bool BattleLogic::SpecialEffectMissed(UseSpecialInfo& cast, TargetMissTable& misses, CharacterInstance& caster,
                                      CharacterInstance& target, SpecialEffectType effectType,
                                      const SpecialActions& specialActions, const MissRoll& roll) {
    // A link of a chain strike ignores the earlier verdict, so it rolls again below and a ghost
    // gets a fresh record for it.
    const bool* decided = roll.IsChainStrike ? nullptr : misses.TryGetValue(&target);
    if (target.IsGhost()) {
        // A ghost is missed even if the table says it was hit, and the Ethereal record is written
        // just the first time.
        if (decided) return true;
        EnterIfAbsent(misses, target, true);
        auto& record = specialActions.Add(GetNewSpecialActionIndex(), target, AttackNotificationType::Ethereal);
        record.IsMainTarget = target.Index == cast.MainTargetIndex;
        return true;
    }

    // The chance of a reviving special is that of the revival alone.
    const CharacterSpecialInstance& special = Present(cast.Special);
    const bool isRevival = effectType == SpecialEffectType::Revival;
    // A miss chance of 150 gives an accuracy of 850, unless the effect brings its own. The other
    // effects of a reviving special start from 1000.
    const int32_t accuracy =
        special.MainSpecialEffectType() == SpecialEffectType::Revival && !isRevival
            ? 1000
            : roll.CustomEffectAccuracyPerMil.value_or(1000 - special.DirectSpecialEffectMissChancePerMil());
    // An effect on a friend skips dodge, stealth, the caster's accuracy and fog. Just a revival
    // can fail here, and it does so without a notification. A cursed cast gets no such favour and
    // is rolled like a hostile one.
    if (!cast.IsCursed && IsFriendlyEffect(&caster, target, effectType))
        return isRevival && IsAttackMissed(accuracy, 0);

    // Such a chain ends at its first miss.
    if (special.HasSpecialProperty(SpecialProperty::BuffChainStrike) && HasMissedAnybody(cast)) {
        // The target is entered as missed without a roll or a notification.
        EnterIfAbsent(cast.TargetMisses, target, true);
        return true;
    }
    return decided ? *decided : RollAgainstDodge(cast, misses, caster, target, accuracy, specialActions, roll);
}

bool BattleLogic::RollAgainstDodge(UseSpecialInfo& cast, TargetMissTable& misses, CharacterInstance& caster,
                                   CharacterInstance& target, int32_t accuracyPerMil,
                                   const SpecialActions& specialActions, const MissRoll& roll) {
    // Both steps cut off fractions. Accuracy 850 with a caster at 1200 gives 1020, and a fog
    // multiplier of 700 brings a hero down to 714; enemies aim through fog unhindered.
    int32_t aim = accuracyPerMil * caster.CurrentAccuracyPerMil() / 1000;
    const auto* fog = FindLevelProperty<FogPropertyConfiguration>();
    if (fog && !caster.IsEnemy()) aim = aim * fog->AccuracyMultiplierPerMil / 1000;

    const bool isHidden = IsHiddenByStealth(target);
    const int32_t dodge = target.DodgePerMilForSpecials();
    // A hidden target is rolled for all the same; a special of more than full accuracy is not.
    const bool failsRoll = (accuracyPerMil <= 1000 || isHidden) && IsAttackMissed(aim, dodge);
    // Stealth makes it a miss whatever the roll gave.
    const bool isMissed = failsRoll || isHidden;
    // A hit is entered as well as a miss, which is what spares the target a second roll for the
    // next effect.
    EnterIfAbsent(misses, target, isMissed);
    if (!isMissed) return false;

    // A hidden target counts as having dodged even with no dodge value. A plain miss on a fallen
    // target is not recorded unless it belongs to a chain strike, yet it is still returned as a
    // miss.
    if (isHidden || dodge > 0) {
        specialActions.Append(
            SpecialActionInfo::Dodged(target, &caster, roll.IsDirectTarget, roll.IsMainTarget, roll.CustomAnimationId));
        ApplyLuckyNineEffectIfNeeded(*cast.Special, target, specialActions);
    } else if (target.IsAlive() || roll.IsChainStrike) {
        specialActions.Append(SpecialActionInfo::Missed(target, &caster, roll.IsDirectTarget, roll.IsMainTarget,
                                                        roll.CustomAnimationId, roll.IsChainStrike));
    }
    return true;
}

void BattleLogic::ApplyLuckyNineEffectIfNeeded(const CharacterSpecialInstance& special, CharacterInstance& target,
                                               const SpecialActions& specialActions) {
    const auto* luck = target.GetFirstStatusEffect<LuckyNineStatusInstance>(StatusEffectType::LuckyNine);
    // The minion comes from the dodger's own status effect, and a dodger of the element the
    // special cannot harm gets none.
    if (!luck || target.Element() == special.ImmuneElement()) return;
    SummonMinion(target, target, *_battleConfig.Minions.Item(luck->SummonedMinionId()), specialActions,
                 {.FromBuff = true});
}

// A taunter whom the cast has met protects his side to the cast's end, even when it kills him.
bool BattleLogic::TargetIsProtectedByTaunt(UseSpecialInfo& cast, CharacterInstance& target,
                                           const SpecialActions& specialActions, SpecialEffectType effectType) const {
    if (IsFriendlyEffect(cast.Caster, target, effectType)) return false;
    // The list belongs to the target's side, so a taunter among the heroes does not shield enemies
    // hit by the same cast.
    CharacterList& taunters = target.IsEnemy() ? cast.TauntEnemyTargets : cast.TauntHeroTargets;
    if (GLH::ArrayContains(taunters, &target)) return false;
    // The taunter is announced once, entered, and left open to the effect; on later effects the
    // test above lets him through without a second notification.
    if (target.HasTaunt()) {
        specialActions.Add(0, target, AttackNotificationType::Taunt);
        taunters.push_back(&target);
        return false;
    }
    // The list keeps the shield up after the taunter has fallen. The search among the allies
    // covers a target that is checked before its taunter has been met.
    if (taunters.empty() && GetTauntCharacters(GetAllies(target)).empty()) return false;
    specialActions.Add(0, target, AttackNotificationType::Protected);
    return true;
}

bool BattleLogic::ElementImmuneToSpecialEffect(const CharacterSpecialInstance& special, CharacterInstance& target,
                                               const SpecialActions& specialActions) {
    if (special.ImmuneElement() != target.Element()) return false;
    specialActions.Add(0, target, AttackNotificationType::Immune).IsDirectTarget = !special.SpecialEffects().empty();
    return true;
}

bool BattleLogic::ReflectedSpecial(UseSpecialInfo& cast, CharacterInstance& target,
                                   const SpecialActions& specialActions, const EffectCheck& check) {
    CharacterInstance& caster = Present(cast.Caster);
    // Reflection works between opposing sides only.
    if (caster.IsEnemy() == target.IsEnemy() || !DefenderReflectsDamage(target, caster, false)) return false;

    const StatusEffectDefinition* effect = check.StatusEffectForReflect;
    // The status effect goes back just if it was meant for enemies and the caster still lives to
    // bear it. The first on the target list sends none back, though the reflection is still
    // recorded.
    if (effect && effect->SideAffected == SideAffectedType::Enemies && caster.IsAlive() && !check.IsFirstOnTargetList) {
        // The roles are swapped here: the reflecting target applies the effect and the caster
        // receives it, so the armour that counts is the caster's.
        const SpecialStatusEffectOptions options{.TargetHadArmor = caster.CurrentArmor > 0, .IsReflected = true};
        if (check.ConfigurationForReflect) {
            target.AddSpecialStatusEffect(cast, *effect, *check.ConfigurationForReflect, caster, *this, specialActions,
                                          options);
        } else {
            target.AddSpecialStatusEffect(cast, effect->Id, caster, *this, specialActions, options);
        }
    }
    specialActions.Add(GetNewSpecialActionIndex(), target, AttackNotificationType::Reflected);
    // With the bypass set, the reflection has been carried out and recorded, but the caller is
    // told to apply the effect to the target all the same.
    return !check.ShouldByPassCheck;
}

}  // namespace morvik
