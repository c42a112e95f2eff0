/*
 * Turns the status effects of specials into instances on a character, and the damage of effects
 * into hits and records. A special's effect is first checked with CanApply, then built from its
 * configuration; it may act at once, be sent back by the target's DebuffReturn bonus, or be handed
 * to AddStatusEffect, in that order. Results travel as action records, and what happens along the
 * way is gathered in a separate SpecialActions list that is attached as side effects. That list is
 * filled through const references, so const on it does not mean that it stays empty.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/delayed/delayed_damage.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/over_time/damage_over_time.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/common/glh.h"

namespace morvik {

// Mana effects are refused where MaxMana is 0, and Possession where there is no special power. It
// is asked of the character that will hold the effect: the target for a special, the caster itself
// for a delayed action.
bool CharacterInstance::CanApply(const StatusEffectConfiguration& statusEffectConfig) const {
    if (statusEffectConfig.IsManaEffect() && MaxMana == 0) return false;
    return statusEffectConfig.StatusEffect() != StatusEffectType::Possession || HasSpecialPower();
}

void CharacterInstance::AddSpecialStatusEffect(UseSpecialInfo& useSpecialInfo, const std::string& statusEffectId,
                                               CharacterInstance& target, BattleLogic& battleLogic,
                                               const SpecialActions& specialActions,
                                               const SpecialStatusEffectOptions& options) {
    const CharacterSpecialInstance& special = Present(useSpecialInfo.Special);
    AddSpecialStatusEffect(useSpecialInfo, *special.StatusEffectsDefinitions.Item(statusEffectId),
                           *special.StatusEffectsConfig.Item(statusEffectId), target, battleLogic, specialActions,
                           options);
}

void CharacterInstance::AddSpecialStatusEffect(UseSpecialInfo& useSpecialInfo,
                                               const StatusEffectDefinition& statusEffectDefinition,
                                               const StatusEffectConfiguration& statusEffectConfiguration,
                                               CharacterInstance& target, BattleLogic& battleLogic,
                                               const SpecialActions& specialActions,
                                               const SpecialStatusEffectOptions& options) {
    if (!target.CanApply(statusEffectConfiguration)) return;
    const CharacterSpecialInstance& special = Present(useSpecialInfo.Special);
    const StatusEffectType type = statusEffectConfiguration.StatusEffect();
    // A reflected effect counts this character as its caster, otherwise the caster named in
    // useSpecialInfo does. BaseAttack comes from this character in both cases.
    CharacterInstance* const caster = options.IsReflected ? this : useSpecialInfo.Caster;
    const auto isDead = [](const CharacterInstance* ally) { return !ally->IsAlive(); };
    // CastedByAlly is true when both stand on the same side; UpdateStatusEffects later uses it to
    // pick the pass in which the turns count down. Dead allies are counted for UnnaturalPact
    // alone, and other types get 0.
    auto effect = statusEffectConfiguration.CreateInstance({
        .Level = special.Level,
        .BaseAttack = GetAttack(true, true),
        .TurnsDuration = statusEffectDefinition.Turns,
        .CastedByAlly = IsEnemy() == target.IsEnemy(),
        .Caster = caster,
        .MaxMana = target.MaxMana,
        .Target = &target,
        .PreviousInstance = target.GetFirstStatusEffect(type),
        .SpecialId = special.Id(),
        .DeadAlliesCount =
            type == StatusEffectType::UnnaturalPact ? GLH::Count(battleLogic.GetAllies(*this), isDead) : 0,
    });

    // Three types may act at once, or not at all, instead of staying.
    if (type == StatusEffectType::FixedWaveDamage && options.TargetHadArmor) {
        // Against a target that had armor the wave deals its damage here, and the instance is
        // dropped on return without entering the target's table.
        return CheckedCast<FixedWaveDamageStatusInstance>(effect.get())
            ->ApplyDamage(battleLogic, target, effect->TurnsDuration, specialActions);
    }
    if (type == StatusEffectType::Haemorrhage && target.HasBleedStatusEffect()) {
        return target.BurstExistingBleeds(*effect, specialActions, options.IsMainTarget);
    }
    if (type == StatusEffectType::DeathMark) {
        auto& mark = *CheckedCast<DeathMarkStatusInstance>(effect.get());
        if (!mark.ActivateIfNeeded(options.IsReflected ? *this : target, target)) return;
    }

    // This has to come before the move below, because the bonus still reads the instance. A
    // returned debuff is aimed at this character, and the call ends without adding it to the
    // target.
    if (target.ReturnStatusEffectToCasterIfNeeded(useSpecialInfo, *effect, *this, battleLogic)) return;
    target.AddStatusEffect(
        std::move(effect), battleLogic, specialActions,
        {.IsMainTarget = options.IsMainTarget,
         .Caster = caster,
         .IsReflected = options.IsReflected,
         .CanBypassDefensiveBuffs = special.HasSpecialProperty(SpecialProperty::BypassDefensiveBuffs)});
}

void CharacterInstance::BurstExistingBleeds(StatusEffectInstance& haemorrhage, const SpecialActions& specialActions,
                                            bool isMainTarget) {
    // Damage is worked out first, while the bleeds are still in the table; after the removal there
    // would be nothing left to burst.
    CheckedCast<HaemorrhageStatusInstance>(&haemorrhage)
        ->ApplyDamageOnExistingBleed(_battleLogic, *this, specialActions);
    const SpecialActions sideEffects;
    std::vector<int32_t> keys;
    // Two passes are needed, since no single removal kind means both debuff categories without
    // buffs. The keys of both end up in one record.
    for (const auto removal : {BuffRemovalType::MinorDebuff, BuffRemovalType::MajorDebuff}) {
        for (const int32_t key : RemoveStatusEffectsOfTypes(
                 removal, _battleLogic, HaemorrhageStatusInstance::BleedEffectsToRemove, sideEffects)) {
            keys.push_back(key);
        }
    }
    // An ethereal target loses nothing, and passive bleeds are out of reach of both passes, so the
    // list can be empty even though a bleed was found.
    if (keys.empty()) return;
    SpecialActionInfo& record = Notify(specialActions, AttackNotificationType::None, isMainTarget);
    record.StatusEffectsToRemove = std::move(keys);
    record.SideEffects = sideEffects;
}

// The action waits on the caster itself, hence Target is this and CastedByAlly is true, while the
// targets are stored inside the instance.
void CharacterInstance::AddDelayedAction(const CharacterSpecialInstance& special, const std::string& statusEffectId,
                                         const CharacterList& targets, BattleLogic& battleLogic,
                                         const SpecialActions& specialActions) {
    const StatusEffectConfiguration& configuration = *special.StatusEffectsConfig.Item(statusEffectId);
    if (!CanApply(configuration)) return;
    auto effect = configuration.CreateInstance({
        .Level = special.Level,
        .BaseAttack = GetAttack(true, true),
        .TurnsDuration = special.StatusEffectsDefinitions.Item(statusEffectId)->Turns,
        .CastedByAlly = true,
        .Caster = this,
        .MaxMana = MaxMana,
        .Target = this,
    });
    // The targets must be set before the instance is moved away on the next line. CheckedCast
    // throws if the configuration built another class.
    CheckedCast<DelayedActionStatusInstance>(effect.get())->UpdateTargets(targets);
    AddStatusEffect(std::move(effect), battleLogic, specialActions, {.IsMainTarget = true});
}

bool CharacterInstance::ReturnStatusEffectToCasterIfNeeded(UseSpecialInfo& useSpecialInfo,
                                                           const StatusEffectInstance& statusEffect,
                                                           CharacterInstance& returnTarget, BattleLogic& battleLogic) {
    auto* bonus = GetFamilyBonus<DebuffReturnFamilyBonusInstance>(FamilyBonusType::DebuffReturn);
    return bonus && statusEffect.IsDebuff() &&
           bonus->TryReturnReceivedDebuff(useSpecialInfo, *this, returnTarget, statusEffect, battleLogic);
}

// The variant without a UseSpecialInfo hands the bonus no effect, only the two characters, so the
// type has to pass IsReturnableStatusEffect here first.
bool CharacterInstance::ReturnStatusEffectToCasterIfNeeded(const StatusEffectInstance& statusEffect,
                                                           CharacterInstance& returnTarget, BattleLogic& battleLogic,
                                                           const SpecialActions& sideEffects) {
    const auto* bonus = GetFamilyBonus<DebuffReturnFamilyBonusInstance>(FamilyBonusType::DebuffReturn);
    return bonus && statusEffect.IsDebuff() &&
           DebuffReturnFamilyBonusInstance::IsReturnableStatusEffect(statusEffect.StatusEffect()) &&
           bonus->TryReturnReceivedDebuff(*this, returnTarget, battleLogic, sideEffects);
}

SpecialAction CharacterInstance::RemoveBuff(BattleLogic& battleLogic, BuffRemovalType buffType) {
    const SpecialActions sideEffects;
    std::vector<int32_t> keys = RemoveStatusEffects(buffType, battleLogic, sideEffects);
    // Null tells the caller that nothing was removed; in that case no removal ran, so no side
    // effects are lost.
    if (keys.empty()) return nullptr;
    SpecialAction record = NewRecord();
    record->StatusEffectsToRemove = std::move(keys);
    record->SideEffects = sideEffects;
    return record;
}

// Adjusts the raw damage in a fixed order, invulnerabilities, then modifiers, then the item
// modifier, and only then hits or heals.
SpecialAction CharacterInstance::ApplyInvulnerabilitiesAndDamageFromStatusEffect(BattleLogic& battleLogic,
                                                                                 int32_t healthDamage,
                                                                                 const StatusDamageOptions& options) {
    const SpecialActions sideEffects;
    auto notification = AttackNotificationType::None;
    int32_t points = BattleLogic::ApplyDamageInvulnerabilitiesIfNeeded(*this, healthDamage, notification);
    if (!options.ShouldAvoidDamageModifier) {
        for (auto* effect : GetStatusEffects<NumberStatusInstance>(StatusEffectType::StatusDamageReceivedModifier)) {
            // Per mil with integer division, and several effects multiply: 333 points with a
            // Number of 1500 become 499, and a second effect of 500 makes that 249.
            points = points * effect->Number() / 1000;
        }
    }
    if (options.IsItemEffect) points = BattleLogic::ApplyItemDamageModifierIfNeeded(*this, points);
    if (HasStatusEffect(StatusEffectType::SoulConnectionReflector)) {
        PassStatusDamageToReceiver(healthDamage, notification, sideEffects);
    }
    // Healing takes the place of the hit: the adjusted points go to Heal, and its record is the
    // result.
    if (HasStatusEffect(StatusEffectType::ReverseDotDamage)) return Heal(points, battleLogic);

    const HitResult hit =
        Hit(battleLogic, points, sideEffects, {.ArmorDamageIncrementPerMil = options.ArmorDamageIncrementPerMil});
    SpecialAction record = NewRecord(SpecialEffectType::Damage, hit.HealthDamage, hit.ArmorDamage);
    record->SideEffects = sideEffects;
    record->AttackNotification = notification;
    record->StatusEffectConfigId = options.StatusEffectId;
    return record;
}

// Only the first receiver counts, even a dead one.
void CharacterInstance::PassStatusDamageToReceiver(int32_t healthDamage, AttackNotificationType notification,
                                                   const SpecialActions& sideEffects) {
    CharacterInstance* receiver =
        GLH::RandomFirst(_battleLogic.GetEnemies(*this), [](const CharacterInstance* opponent) {
            return opponent->HasStatusEffect(StatusEffectType::SoulConnectionReflectorReceiver);
        });
    if (!receiver) return;
    const int32_t share =
        _battleLogic.ApplyReflectedSoulConnectionIfNeeded(*receiver, healthDamage, sideEffects, false);
    // A dead or ghost receiver takes no hit, and no other holder of the effect is tried instead.
    if (!receiver->IsAlive() || receiver->IsGhost()) return;
    const HitResult hit = receiver->Hit(_battleLogic, share, sideEffects);
    auto& record = sideEffects.Add(_battleLogic.GetNewSpecialActionIndex(), *receiver, SpecialEffectType::Damage,
                                   hit.HealthDamage, hit.ArmorDamage);
    record.DamageSource = DamageSourceType::Reflect;
    record.AttackNotification = notification;
}

}  // namespace morvik
