/*
 * Carries out two specials that consist of several separate strikes. The first rolls for each hit
 * whether to revive a fallen ally or use a secondary effect on someone else. The second lets the
 * caster attack a main target and then each supporter a random opponent. Within a volley the state
 * moves on from strike to strike: the fallen are gathered anew, killed opponents leave the shared
 * list, and taunters are handed from one attack to the next through the cast.
 */
#include "rules/battle/skills/properties/chains/volleys.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(ChainReviveWithSecondaryEffectPropertyConfiguration) = {
    MEMBER(MaxHits),
    MEMBER(ReviveChancePerMil),
    BY_LEVEL(HealthReturnedPerMil, "healthReturnedPerLevelPerMil"),
    BY_LEVEL(SecondaryEffectPowerMultiplierPerMil, "secondaryEffectPowerMultiplierPerLevelPerMil"),
    MEMBER(SecondaryEffectType),
    MEMBER(SecondaryEffectTargetType),
    MEMBER(SecondaryEffectSideAffected)};
MODEL_MEMBERS(CustomSupportAttackPropertyConfiguration) = {
    BY_LEVEL(DamageMultiplierPerMil, "damageMultiplierIncrementPerLevelPerMil"), MEMBER(BuffToRemove),
    MEMBER(IsDelayed), MEMBER(IsCasterAttackRandom)};

void AddVolleyKinds() {
    AddKind<ChainReviveWithSecondaryEffectPropertyConfiguration, ChainReviveWithSecondaryEffectPropertyInstance>(
        SpecialProperty::ChainReviveWithSecondaryEffect);
    AddKind<CustomSupportAttackPropertyConfiguration, CustomSupportAttackPropertyInstance>(
        SpecialProperty::CustomSupportAttack);
}

namespace {

void KeepTaunters(const UseSpecialInfo& from, UseSpecialInfo& to) {
    to.TauntHeroTargets = from.TauntHeroTargets;
    to.TauntEnemyTargets = from.TauntEnemyTargets;
}

// One attack of a cast that has an attacker and misses of its own.
UseSpecialInfo AttackWithin(const UseSpecialInfo& cast, CharacterInstance& attacker) {
    // Starts from a fresh info with the attacker as its caster and copies only what the attack
    // must share with the cast. Misses noted on it therefore do not count against the cast or the
    // other attackers.
    UseSpecialInfo attack(Present(cast.Special), attacker);
    KeepTaunters(cast, attack);
    attack.IsCursed = cast.IsCursed;
    attack.DirectEffectTargets = cast.DirectEffectTargets;
    attack.MainTargetIndex = cast.MainTargetIndex;
    attack.MainTargetIsEnemy = cast.MainTargetIsEnemy;
    return attack;
}

}  // namespace

void ChainReviveWithSecondaryEffectPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&,
                                                           BattleLogic& battle, const SpecialActions& actions) {
    const auto& config = Configured();
    const CharacterInstance& caster = Present(cast.Caster);
    const auto possible = [&](SideAffectedType side, SpecialEffectType effect) {
        return battle.GetPossibleTargets(BattleLogic::ActualSideAffected(caster, side), effect,
                                         {.FilterBySpecialMainEffectType = true});
    };
    // Gathered once, before the first hit, and narrowed by taunt. The fallen are looked up within
    // the loop instead, because each hit can change who is there to revive.
    const CharacterList others = BattleLogic::FilterTargetsByTaunt(
        possible(config.SecondaryEffectSideAffected, config.SecondaryEffectType), &caster, config.SecondaryEffectType);
    CharacterList damaged;
    // An effect may cost the caster its life, and then the remaining hits are dropped.
    for (int32_t hit = 0; hit < config.MaxHits && caster.IsAlive(); hit++) {
        const CharacterList fallen = possible(SideAffectedType::Heroes, SpecialEffectType::Revival);
        // The order of the tests decides when a random number is drawn: with nobody fallen, or in
        // a level without revival, there is no roll and the hit turns to the secondary effect.
        const bool revives =
            !fallen.empty() && !battle.LevelHasNoHealOrRevive() && battle.Random.NextBool(config.ReviveChancePerMil);
        // The hit is used up without effect; it is not made good later.
        if (!revives && others.empty()) continue;
        CharacterInstance& target = battle.SelectRandomTarget(revives ? fallen : others);
        const SpecialEffectType effect = revives ? SpecialEffectType::Revival : config.SecondaryEffectType;
        ApplySecondaryDirectSpecialEffect(
            {&target}, cast, effect,
            AtLevel(revives ? config.HealthReturnedPerMil : config.SecondaryEffectPowerMultiplierPerMil),
            config.SecondaryEffectTargetType, actions, battle);
        // Holds one entry for each damaging hit, so a target struck twice appears twice.
        if (effect == SpecialEffectType::Damage) damaged.push_back(&target);
    }
    // Runs once for the whole volley, after the last hit, with the damaged targets of all hits
    // together.
    battle.ApplyWeaponPassiveStatusEffectsIfNeeded(cast, *cast.Caster, cast.MainTargetIndex, damaged, actions, true);
}

DescribedValue ChainReviveWithSecondaryEffectPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "maxhits") return DescribedValue::Integer(Configured().MaxHits);
    // The first hit is not an extra one: MaxHits 5 is quoted as 4.
    if (name == "extrahits") return DescribedValue::Integer(Configured().MaxHits - 1);
    if (name == "accuracy") return DescribedValue::Percent(Configured().ReviveChancePerMil);
    if (name == "damageeffect")
        return DescribedValue::Percent(AtLevel(Configured().SecondaryEffectPowerMultiplierPerMil));
    if (name == "revivehealth") return DescribedValue::Percent(AtLevel(Configured().HealthReturnedPerMil));
    return {};
}

void CustomSupportAttackPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                                const SpecialActions& actions) {
    // One list serves all attacks of the volley, and ApplyAttack takes the killed out of it.
    CharacterList opponents = GetCustomSupportAttackTargets(cast, battle);
    if (opponents.empty()) return;
    CharacterInstance* mainTarget = GetCustomSupportAttackMainTarget(cast, battle);
    if (!mainTarget) return;
    ApplyAttack(cast, battle, *cast.Caster, *mainTarget, true, opponents, actions);
    // Here the property's targets are the attackers, not the victims. The caster has struck
    // already and is passed over, so it attacks just once whether or not it is among them. A
    // supporter that happens to draw the main target has its attack marked accordingly.
    for (CharacterInstance* attacker : targets) {
        if (attacker == cast.Caster) continue;
        CharacterInstance& target = battle.SelectRandomTarget(opponents);
        ApplyAttack(cast, battle, *attacker, target, &target == mainTarget, opponents, actions);
    }
}

// A curse does not turn these.
CharacterList CustomSupportAttackPropertyInstance::GetCustomSupportAttackTargets(const UseSpecialInfo& cast,
                                                                                 const BattleLogic& battle) const {
    const SpecialEffectType effect = Configured().EffectType;
    const SideAffectedType side = BattleLogic::ActualSideAffected(Present(cast.Caster), SideAffectedType::Enemies);
    const CharacterList reachable =
        BattleLogic::FilterTargetsByTaunt(battle.GetPossibleTargets(side, effect), cast.Caster, effect);
    const CharacterList living = BattleLogic::FilterTargetsByGhost(reachable, false);
    // If the ghost filter leaves nobody, the unfiltered list is used, so the attack still finds a
    // target among ghosts.
    return living.empty() ? reachable : living;
}

CharacterInstance* CustomSupportAttackPropertyInstance::GetCustomSupportAttackMainTarget(const UseSpecialInfo& cast,
                                                                                         BattleLogic& battle) const {
    // Here a curse does turn the side. An enemy caster aims at heroes and a hero at enemies;
    // cursed, each aims at its own side. The main target of a cursed caster therefore need not be
    // among the opponents that the supporters draw from.
    const bool amongHeroes = cast.Caster->IsEnemy() != cast.IsCursed;
    const CharacterList living = GLH::Where(battle.GetCurrentCharacters(amongHeroes),
                                            [](const CharacterInstance* character) { return character->IsAlive(); });
    // A random main target comes from all the living on that side, without regard to taunt or
    // ghosts. Otherwise the chosen index must belong to someone still alive, or the whole volley
    // is called off.
    if (Configured().IsCasterAttackRandom) return living.empty() ? nullptr : &battle.SelectRandomTarget(living);
    return GLH::RandomFirst(
        living, [&](const CharacterInstance* character) { return character->Index == cast.MainTargetIndex; });
}

void CustomSupportAttackPropertyInstance::ApplyAttack(UseSpecialInfo& cast, BattleLogic& battle,
                                                      CharacterInstance& attacker, CharacterInstance& target,
                                                      bool isMainTarget, CharacterList& possibleTargets,
                                                      const SpecialActions& actions) const {
    constexpr auto Damage = SpecialEffectType::Damage;
    // Shared by hit and miss, so a miss is also recorded, with its attacker and animation but no
    // damage. The returned reference lets a hit fill in the rest.
    const auto report = [&](HitResult hit) -> SpecialActionInfo& {
        auto& record = actions.Add(battle.GetNewSpecialActionIndex(), target, Damage, hit.HealthDamage, hit.ArmorDamage,
                                   0, isMainTarget);
        record.Source = &attacker;
        record.CustomAnimationId = Special.Id();
        return record;
    };
    UseSpecialInfo attack = AttackWithin(cast, attacker);
    const bool missed = battle.EffectTargetIsMissed(attack, target, actions, Damage, true);
    // Copied back before the early return, so that what the miss check did to the taunters reaches
    // the next attack even after a miss.
    KeepTaunters(attack, cast);
    if (missed) {
        report(HitResult::NoDamage());
        return;
    }

    // A list of its own, so that what the hit sets off can be placed under its record, which is
    // made only after the damage is known.
    const SpecialActions sideEffects;
    auto notification = AttackNotificationType::CustomAttack;
    const HitResult hit =
        attacker.ApplySpecialEffect(cast, Damage, AtLevel(Configured().DamageMultiplierPerMil), target, sideEffects,
                                    battle, notification, {.IsMainTarget = isMainTarget});
    // A killed opponent leaves the list so that later supporters choose others, but the last one
    // stays: with A and B, A's death leaves B, and B remains even when killed. The next random
    // choice thus never meets an empty list.
    if (!target.IsAlive() && possibleTargets.size() > 1) std::erase(possibleTargets, &target);
    for (const SpecialAction& sideEffect : sideEffects) {
        if (sideEffect->DamageSource == DamageSourceType::Reflect) sideEffect->CustomAnimationId = Special.Id();
    }
    SpecialActionInfo& record = report(hit);
    record.AttackNotification = AttackNotificationType::CustomAttack;
    record.SideEffects = sideEffects;

    // Comes after the attack's record, so the removal is listed behind the hit that caused it.
    if (battle.CanApplyEffectFromSpecial(cast, target, actions, Damage)) {
        if (SpecialAction removal = target.RemoveBuff(battle, Configured().BuffToRemove))
            actions.Append(std::move(removal));
    }
    // Runs for each attack, with the attacker's own info and the one target struck; a miss has
    // returned before this point.
    battle.ApplyWeaponPassiveStatusEffectsIfNeeded(attack, attacker, target.Index, {&target}, actions, true);
}

DescribedValue CustomSupportAttackPropertyInstance::GetParameterFormat(std::string_view name) const {
    // Caster and supporters strike with the same multiplier, so both names give one value.
    if (name == "maindamage" || name == "supportdamage")
        return DescribedValue::Percent(AtLevel(Configured().DamageMultiplierPerMil));
    return {};
}

}  // namespace morvik
