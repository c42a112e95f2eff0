/*
 * Summons minions and runs what they do, both on summoning and on a side's turn. The two paths
 * meet in ApplyMinionEffects, which finds a target per effect and hands it to ApplyMinionEffect; a
 * false answer there ends the whole action. One MinionAction is shared by the effects of a
 * trigger, so their order matters: a blow stores its notification and its victim, which later
 * gifts and status effects then use. Blows and gifts go to Handler one by one, while by-products
 * gather in the action's side effects.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// Runs before ApplyMinionEffects in the same turn, so CanApplyEffect is asked with the turn
// already taken off.
void UpdateMinionTurnCountersIfNeeded(MinionInstance& minion) {
    for (const auto& effect : minion.Effects) {
        if (effect->IsDelayedEffect()) effect->DecrementTurns();
    }
}

// Answers the instance id of the minion that had to go, -1 for none.
int32_t MakeRoomForMinion(CharacterInstance& receiver, int32_t maxMinions) {
    const int32_t living = receiver.AliveMinions();
    if (living != maxMinions) return -1;
    MinionInstance* leaving = At(receiver.Minions, living - 1);
    leaving->Kill();
    // The list holds plain pointers, so this drops the entry without destroying the minion, and
    // its id can still be read.
    std::erase(receiver.Minions, leaving);
    return leaving->InstanceId;
}

// Conditions are compared by address, not by content: an effect counts when it shares the very
// object the configuration holds, or when neither has conditions.
int32_t CountEffectsKeptLike(const StatusEffectConfiguration& config, const CharacterInstance& bearer) {
    return GLH::Count(bearer.GetStatusEffects(), [&](const StatusEffectInstance* effect) {
        return effect->StatusEffect() == config.StatusEffect() &&
               effect->KeepConditions() == config.KeepConditions.get();
    });
}

}  // namespace

// All that one minion does on one trigger.
struct BattleLogic::MinionAction {
    MinionInstance& Minion;
    CharacterInstance& Owner;
    const SpecialActions& SideEffects;
    MinionEffectTrigger Trigger;
    const std::string& SpecialId;
    AttackNotificationType Notification = AttackNotificationType::None;  // a blow's shows on later gifts too
    CharacterInstance* LastTarget = nullptr;                             // of a blow

    // A fiend sits on an opponent and acts for whoever sent it.
    CharacterInstance& Master() const { return Minion.Type() == MinionType::Fiends ? Minion.Summoner : Owner; }
};

// Works in a fixed order: build the newcomer, make room, add it, run its summon effects, then
// write the record. The record comes last because it carries the side effects of that first action
// and the health the minion has after it.
void BattleLogic::SummonMinion(CharacterInstance& caster, CharacterInstance& receiver,
                               const MinionConfiguration& configuration, const SpecialActions& specialActions,
                               const SummonOptions& options) {
    auto newcomer = configuration.CreateInstance(
        _battleConfig, GetNewMinionInstanceId(), caster, receiver, options.BonusHealthIncrementPerMil,
        HouseRules() ? options.BonusPowerIncrementPerMil : 0, options.LevelOverride);
    // Room is made before the newcomer joins, so it is neither counted against the limit nor
    // picked to leave.
    const int32_t replacedId = MakeRoomForMinion(receiver, _battleConfig.MaxSummonedMinions);
    RemoveKeepConditionStatusEffectsIfNeeded(specialActions);
    MinionInstance& minion = receiver.AddMinion(std::move(newcomer));
    // Const does not freeze this list, since Add and Append work through a const reference.
    const SpecialActions sideEffects;
    ApplyMinionEffects(minion, receiver, sideEffects, MinionEffectTrigger::Summon, options.SpecialId);

    auto& record =
        specialActions.Add(GetNewSpecialActionIndex(), receiver, SpecialEffectType::SummonMinion, minion.CurrentHealth);
    record.SummonedMinionId = configuration.Id;
    record.MinionInstanceId = minion.InstanceId;
    record.MinionToReplace = replacedId;
    record.MinionFromBuff = options.FromBuff;
    record.SideEffects = sideEffects;
}

// Minions found dead are collected and taken off after the loop. One that dies during its own
// action is not among them and waits for a later pass.
void BattleLogic::ExecuteMinionActions(bool heroesTurn) {
    for (CharacterInstance* owner : GetLivingCharacters(heroesTurn)) {
        std::vector<MinionInstance*> dead;
        // A copy is walked because acting can change owner->Minions, which would upset a loop over
        // the list itself.
        for (MinionInstance* minion : std::vector(owner->Minions)) {
            if (!minion->IsAlive()) {
                dead.push_back(minion);
                continue;
            }
            UpdateMinionTurnCountersIfNeeded(*minion);
            ApplyMinionEffects(*minion, *owner, SpecialActions(), MinionEffectTrigger::Turn);
        }
        for (MinionInstance* minion : dead) std::erase(owner->Minions, minion);
    }
}

// The opponents are listed once for the whole action, from the side facing minion.Owner. An effect
// that fails its own check is skipped and the next is tried, but a missing target or a false
// answer ends the loop.
void BattleLogic::ApplyMinionEffects(MinionInstance& minion, CharacterInstance& owner,
                                     const SpecialActions& sideEffects, MinionEffectTrigger effectTrigger,
                                     const std::string& specialId) {
    if (minion.Effects.empty()) return;
    const CharacterList opponents = GetLivingCharacters(minion.Owner.IsEnemy());
    MinionAction action{minion, owner, sideEffects, effectTrigger, specialId};
    for (const auto& effect : minion.Effects) {
        if (!effect->CanApplyEffect(minion, effectTrigger)) continue;
        CharacterInstance* target = opponents.empty() ? nullptr : Pick(opponents);  // drawn even when not needed
        // Effects not aimed at enemies go to the minion's owner, so they still work when no
        // opponent lives and the target is null.
        if (effect->SideAffected() != SideAffectedType::Enemies) target = &minion.Owner;
        if (!target || !ApplyMinionEffect(action, *effect, *target)) return;
    }
}

// False when the minion does nothing more this time.
bool BattleLogic::ApplyMinionEffect(MinionAction& action, MinionEffectInstance& effect, CharacterInstance& target) {
    switch (effect.EffectType()) {
        case MinionEffectType::Damage:
            ApplyMinionDamageEffect(action, *CheckedCast<DamageMinionEffectInstance>(&effect), target);
            return true;
        case MinionEffectType::DelayedDamage: {
            if (!action.Owner.IsAlive()) return false;
            const auto& blow = *CheckedCast<DelayedDamageMinionEffectInstance>(&effect);
            // The kill is recorded before the blow, because ApplyMinionDamageEffect puts the side
            // effects into the record it sends to Handler. The minion object stays in use
            // afterwards for its element and id.
            if (blow.KillMinion()) {
                action.Minion.Kill();
                action.SideEffects.Add<KillMinionsActionInfo>(GetNewSpecialActionIndex(), target,
                                                              std::vector{action.Minion.InstanceId});
            }
            ApplyMinionDamageEffect(action, blow, target);
            return true;
        }
        case MinionEffectType::Heal:
        case MinionEffectType::AddMana:
        case MinionEffectType::Armor: {
            if (!action.Owner.IsAlive()) return false;
            const SpecialAction record = GiveToMinionOwner(action, effect, target);
            // Set after the gift, since GiveToMinionOwner may have turned the notification to
            // Ethereal; otherwise that of an earlier blow shows.
            record->AttackNotification = action.Notification;
            Handler->ExecuteMinionAction(action.Owner, action.Minion.InstanceId, record);
            return true;
        }
        case MinionEffectType::AddStatusEffects:
            for (const auto& definition : CheckedCast<AddStatusEffectsMinionEffectInstance>(&effect)->StatusEffects()) {
                // The first definition that fails drops those after it as well as the minion's
                // remaining effects.
                if (!AddMinionStatusEffect(action, definition, target)) return false;
            }
            return true;
        default: return true;
    }
}

// An ethereal owner gains armour, but neither health nor mana.
SpecialAction BattleLogic::GiveToMinionOwner(MinionAction& action, MinionEffectInstance& effect,
                                             const CharacterInstance& target) {
    CharacterInstance& owner = action.Owner;
    if (effect.EffectType() == MinionEffectType::Armor) {
        return owner.AddArmor(CheckedCast<ArmorMinionEffectInstance>(&effect)->ArmorPower(), *this);
    }
    if (effect.EffectType() == MinionEffectType::Heal) {
        const int32_t health = CheckedCast<HealMinionEffectInstance>(&effect)->HealPower();
        // For an ethereal owner the amount becomes 0 and the notification changes, yet Heal is
        // still called and its record returned.
        return owner.Heal(ApplyRegenerationInvulnerabilitiesIfNeeded(owner, health, action.Notification), *this);
    }
    const int32_t mana = CheckedCast<AddManaMinionEffectInstance>(&effect)->GetManaToAdd(target);
    const int32_t gained =
        owner.AddMana(ApplyRegenerationInvulnerabilitiesIfNeeded(owner, mana, action.Notification), *this)->ManaPoints;
    return std::make_shared<SpecialActionInfo>(GetNewSpecialActionIndex(), owner, SpecialEffectType::AddMana, 0, 0,
                                               gained);
}

// It follows the minion's blow, if there was one. False when the minion does nothing more this time.
bool BattleLogic::AddMinionStatusEffect(MinionAction& action, const StatusEffectDefinition& definition,
                                        CharacterInstance& effectTarget) {
    MinionInstance& minion = action.Minion;
    CharacterInstance& caster = minion.Summoner;
    // The victim of an earlier blow comes first, so a minion that hits and then weakens does both
    // to one character, although another may have been drawn for the second effect.
    CharacterInstance& target = action.LastTarget                                     ? *action.LastTarget
                                : definition.SideAffected == SideAffectedType::Heroes ? minion.Owner
                                                                                      : effectTarget;
    const StatusEffectConfiguration& config = *GLH::Resolve(definition.Id, _battleConfig.StatusEffects);
    // With a limit of 3, a target already bearing three alike effects gets no fourth, and the
    // minion stops acting.
    if (CountEffectsKeptLike(config, target) >= _battleConfig.MaxSummonedMinions) return false;

    // What a dying minion leaves behind never counts as cast by an ally, whichever side the target
    // is on.
    const bool isByAlly = action.Trigger != MinionEffectTrigger::Death && action.Owner.IsEnemy() == target.IsEnemy();
    const auto effect = config.CreateInstance({.Level = caster.SpecialLevel(),
                                               .BaseAttack = caster.GetAttack(false, true),
                                               .TurnsDuration = definition.Turns,
                                               .CastedByAlly = isByAlly,
                                               .Caster = &caster,
                                               .MaxMana = caster.OriginalMaxMana(),
                                               .Target = &target,
                                               .SpecialId = action.SpecialId,
                                               .Minion = &minion});
    Present(effect).IsMinionEffect = true;
    caster.CanBypassDefensiveBuffs(*this, action.SideEffects);  // rolls the talent anew
    if (target.ReturnStatusEffectToCasterIfNeeded(*effect, caster, *this, action.SideEffects)) return false;
    target.AddStatusEffect(effect, *this, action.SideEffects, {.IsMainTarget = true, .Caster = &action.Master()});
    // Asked after AddStatusEffect, so the minion is tied to its effect only where the target bears
    // that kind afterwards.
    if (effect->HasKeepConditions() && config.CanStack && target.HasStatusEffect(config.StatusEffect())) {
        minion.SetSummonStatusEffect(Own(effect));
    }
    return true;
}

// The owner supplies the critical chance, the element for strength and weakness, and the bypass
// roll. The minion's own element goes into the defence, and Master stands as the attacker for
// modifiers and for hitting back.
void BattleLogic::ApplyMinionDamageEffect(MinionAction& action, const DamageMinionEffectInstance& effect,
                                          CharacterInstance& target) {
    CharacterInstance& owner = action.Owner;
    const SpecialActions& sideEffects = action.SideEffects;
    DamageTerms terms;
    terms.IsCritical = Random.NextBool(owner.CurrentCriticalChancePerMil());
    terms.IsStrongElementAttack = ElementTypeHelper::IsStrongAgainst(owner.Element(), target.Element());
    terms.IsWeakElementAttack = ElementTypeHelper::IsWeakAgainst(owner.Element(), target.Element());
    // Rolled once and used for both defence and modifiers, so one blow cannot bypass buffs in one
    // place and meet them in the other.
    const bool bypass = owner.CanBypassDefensiveBuffs(*this, sideEffects);
    const int32_t defense =
        target.CurrentDefense({.BypassDefensiveBuffs = bypass, .AttackElement = action.Minion.Element()});
    const int32_t rolled = GetDamage(effect.AttackPower(), defense, terms);

    ModifiedDamage blow = ApplyDamageModifiers(target, action.Master(), rolled,
                                               {terms.IsCritical, terms.IsStrongElementAttack, bypass}, sideEffects);
    const int32_t damage = ApplyDamageInvulnerabilitiesIfNeeded(target, blow.Damage, blow.Notification);
    // Must be taken before Hit, which can lower the health and armour that absorbing and
    // counter-attacks work from.
    const DefenderBeforeHit before(target);
    const HitResult hit = target.Hit(*this, damage, sideEffects);
    AbsorbDamageIfNeeded(action, effect, damage, before.Health);
    // A blow cut down by an ethereal target is not hit back. A reflected one has damage 0, passes
    // the ethereal check unchanged and so is still answered here.
    if (blow.Notification != AttackNotificationType::Ethereal) {
        HitAttackersBackIfNeeded(target, action.Master(), blow, before, sideEffects);
    }
    // Copied after hitting back, which can change the notification to Countered.
    action.Notification = blow.Notification;
    action.LastTarget = &target;

    const auto record = std::make_shared<SpecialActionInfo>(
        GetNewSpecialActionIndex(), target, SpecialEffectType::Damage, hit.HealthDamage, hit.ArmorDamage);
    record->SideEffects = sideEffects;
    record->IsStrongElementAttack = terms.IsStrongElementAttack;
    record->IsWeakElementAttack = terms.IsWeakElementAttack;
    record->AttackNotification = blow.Notification;
    Handler->ExecuteMinionAction(owner, action.Minion.InstanceId, record);
}

// A share of the damage heals around the summoner.
void BattleLogic::AbsorbDamageIfNeeded(MinionAction& action, const DamageMinionEffectInstance& effect, int32_t damage,
                                       int32_t defendersHealthBeforeAttack) {
    if (damage < 1 || effect.AbsorbPower() < 1) return;
    CharacterInstance& summoner = action.Minion.Summoner;
    const CharacterList targets =
        GetTargets(effect.AbsorbTargetType(), action.Minion.IsEnemy(), summoner.Index,
                   ActualSideAffected(summoner, SideAffectedType::Heroes), SpecialEffectType::Heal, &summoner);
    // Absorbing 300 per mil of a 500 blow on a target with 200 health gives 300 * 200 / 1000 = 60,
    // so overkill heals nobody. Distributed among four that is 15 each, otherwise each gets the
    // full 60.
    int32_t health = std::max(1, effect.AbsorbPower() * std::min(damage, defendersHealthBeforeAttack) / 1000);
    if (effect.DistributeAbsorbedDamage()) health = DivOrZero(health, static_cast<int32_t>(targets.size()));
    for (CharacterInstance* target : targets) action.SideEffects.Append(target->Heal(health, *this));
}

}  // namespace morvik
