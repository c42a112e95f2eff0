/*
 * Works out what other characters do because of a special: opponents reap part of its healing and
 * armour, the caster's weapon adds its effects, allies join the attack and opponents answer it.
 * Most steps walk one side, test a bonus or status and, where there is a chance, draw from Random.
 * The results go into the SpecialActions passed in, which are filled through const references. A
 * record may be given its SideEffects list before that list is complete, because both go on
 * sharing the same entries.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/common/glh.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

// What a cast sets off in others: reaps, weapons, supporters, avengers and drains.

namespace {

// What the special's last direct effect of that type gives.
int32_t PointsGivenBy(const CharacterSpecialInstance& special, SpecialEffectType type) {
    int32_t points = 0;
    for (const DirectEffect& effect : special.SpecialEffects()) {
        // A later effect of the same type overwrites an earlier one instead of adding to it. The
        // division drops fractions: 2500 per mil gives 2, and 900 gives 0, which the caller takes
        // as no such effect.
        if (effect.EffectType == type) points = effect.GetPowerMultiplierPerMil(special.Level) / 1000;
    }
    return points;
}

// Being alive is not enough for a support attack: a ghost neither joins one nor is struck by one.
bool IsInTheFlesh(const CharacterInstance& character) { return character.IsAlive() && !character.IsGhost(); }

}  // namespace

void BattleLogic::ApplyHealArmorReapIfNeeded(const UseSpecialInfo& cast, const SpecialActions& records) {
    const int32_t heal = PointsGivenBy(*cast.Special, SpecialEffectType::Heal);
    const int32_t armor = PointsGivenBy(*cast.Special, SpecialEffectType::Armor);
    // A special that gives neither healing nor armour has nothing to reap, so nobody is asked and
    // no random number is drawn.
    if (heal == 0 && armor == 0) return;
    for (CharacterInstance* reaper : GetOppositeSideCharacters(*cast.Caster)) {
        const auto* bonus =
            reaper->GetFamilyBonus<HealAndArmorReapFamilyBonusInstance>(FamilyBonusType::HealAndArmorReap);
        // The draw comes last, so only a living opponent with the bonus uses up a random number.
        if (!bonus || !reaper->IsAlive() || !Random.NextBool(bonus->HealAndArmorReapChanceIncrementPerMil())) continue;
        const SpecialActions gains;
        // The list is attached while still empty, and what the reaper gains is added to it
        // afterwards. This relies on gains and SideEffects sharing their entries.
        records.Add(GetNewSpecialActionIndex(), *cast.Caster).SideEffects = gains;
        gains.Add(GetNewSpecialActionIndex(), *reaper, AttackNotificationType::HealArmorReap);
        // Each reaper gets his share of the full amount, and one reaper takes nothing from the
        // next. Healing of 300 at a multiplier of 500 per mil gives 150. Multiplying before
        // dividing matters, since 500 / 1000 alone would be 0.
        if (heal > 0) gains.Append(reaper->Heal(heal * bonus->ReapMultiplierPerMil() / 1000, *this));
        if (armor > 0) gains.Append(reaper->AddArmor(armor * bonus->ReapMultiplierPerMil() / 1000, *this));
    }
}

void BattleLogic::ApplyWeaponPassiveStatusEffectsIfNeeded(UseSpecialInfo& cast, CharacterInstance& caster,
                                                          int32_t mainTargetIndex,
                                                          const CharacterList& directEffectTargets,
                                                          const SpecialActions& specialActions, bool isDamageEffect) {
    const WeaponInstance* weapon = caster.Weapon();
    const CharacterSpecialInstance& special = Present(cast.Special);
    if (!weapon || !weapon->HasPassive(WeaponPassiveType::StatusEffectOnSpecialAttack)) return;
    // The weapon joins in only when damage is the special's main effect or the caller says that
    // this effect does damage.
    if (special.MainSpecialEffectType() != SpecialEffectType::Damage && !isDamageEffect) return;

    const bool bypass = special.HasSpecialProperty(SpecialProperty::BypassDefensiveBuffs);
    OrderedSet<int32_t> served;  // positions: a chain may come back to a target
    for (CharacterInstance* target : directEffectTargets) {
        // A cursed cast or a mindless special makes its targets hostile whichever side they are
        // on, so the weapon can then affect the caster's own side too.
        const bool isHostile = target->IsEnemy() != caster.IsEnemy() || cast.IsCursed || special.IsMindlessSpecial;
        // The side is tested before the position is noted, so a friend at position 2 does not use
        // up that position for a foe at 2.
        if (!isHostile || !served.Add(target->Index)) continue;
        // The position is already noted by now, so a target that refuses the effect is not asked
        // again when a chain returns to it.
        if (!CanApplyEffectFromSpecial(cast, *target, specialActions, SpecialEffectType::None)) continue;
        // Asked for inside the loop on purpose: a single list fetched before it would hand the
        // same effect objects to every target.
        const auto effects = weapon->GetPassiveStatusEffects(_battleConfig);
        for (const auto& effect : Present(effects)) {
            if (HouseRules()) effect->Caster = &caster;
            target->AddStatusEffect(effect, *this, specialActions,
                                    {.IsMainTarget = target->Index == mainTargetIndex,
                                     .Caster = &caster,
                                     .IsWeaponEffect = true,
                                     .CanBypassDefensiveBuffs = bypass});
        }
    }
}

void BattleLogic::ApplyStatusEffectsFromSpecialProperty(UseSpecialInfo& cast, CharacterInstance& caster,
                                                        bool mainTargetIsEnemy, int32_t mainTargetIndex,
                                                        const std::vector<StatusEffectDefinition>& statusEffects,
                                                        const SpecialActions& specialActions) {
    // Read once before the loop, so an effect that changes the caster's attack does not alter the
    // strength of those that come after it.
    const int32_t baseAttack = caster.GetAttack(true, true);
    for (const StatusEffectDefinition& definition : statusEffects) {
        // An effect for Heroes spreads from the caster, any other from the main target. With the
        // caster at 2 and the main target at 4, the first is centred on 2 and the second on 4.
        const int32_t centre = definition.SideAffected == SideAffectedType::Heroes ? caster.Index : mainTargetIndex;
        const StatusEffectConfiguration& config = *GLH::Resolve(definition.Id, _battleConfig.StatusEffects);
        const EffectCheck check{.StatusEffectForReflect = &definition, .ConfigurationForReflect = &config};
        for (CharacterInstance* target : GetSpecialStatusEffectTargets(definition, Present(cast.Caster), centre)) {
            if (!CanApplyEffectFromSpecial(cast, *target, specialActions, SpecialEffectType::None, check)) continue;
            // Each target needs an instance of its own, because its mana limit and whether it is
            // the caster's ally go into the effect.
            const auto effect = config.CreateInstance({.Level = Present(cast.Special).Level,
                                                       .BaseAttack = baseAttack,
                                                       .TurnsDuration = definition.Turns,
                                                       .CastedByAlly = caster.IsEnemy() == target->IsEnemy(),
                                                       .MissChancePerMil = definition.MissChancePerMil,
                                                       .Caster = &caster,
                                                       .MaxMana = target->MaxMana,
                                                       .Target = target});
            // An effect that is sent back must not land here as well, so this target is passed
            // over.
            if (target->ReturnStatusEffectToCasterIfNeeded(cast, Present(effect), caster, *this)) continue;
            // The index alone is not enough, since a hero and an enemy can both stand at 2. The
            // side has to match too.
            const bool isMain = target->IsEnemy() == mainTargetIsEnemy && target->Index == centre;
            target->AddStatusEffect(effect, *this, specialActions, {.IsMainTarget = isMain, .Caster = &caster});
        }
    }
}

// ---- attacks that join or answer a hostile special ----

void BattleLogic::ApplySpecialSupportAttacksIfNeeded(CharacterInstance& caster, CharacterInstance& target,
                                                     const SpecialActions& specialActions) {
    for (CharacterInstance* ally : GetAllies(caster)) {
        // The target is tested again for each ally, because the blow of the one before may have
        // killed it. The caster does not support himself.
        if (ally->Index == caster.Index || !IsInTheFlesh(*ally) || !IsInTheFlesh(target)) continue;
        if (ally->CanApplySpecialSupportAttack() && Random.NextBool(ally->GetSpecialSupportChancePerMil())) {
            PerformSupportAttack(*ally, target, specialActions, ally->GetSpecialSupportCustomAnimationId());
        }
    }
}

void BattleLogic::ApplySpecialSupportRevengeIfNeeded(CharacterInstance& caster, const SpecialActions& specialActions) {
    for (CharacterInstance* opponent : GetEnemies(caster)) {
        // The caster may fall to an earlier avenger, which ends the revenge for the rest. Only
        // life is asked for here, so being a ghost does not by itself keep an opponent from
        // answering, as it does in a support attack.
        if (!opponent->IsAlive() || !caster.IsAlive()) continue;
        const auto* revenge =
            opponent->GetFirstStatusEffect<SpecialSupportAttackStatusInstance>(StatusEffectType::SpecialSupportRevenge);
        if (revenge && Random.NextBool(revenge->SupportChancePerMil())) {
            PerformSupportAttack(*opponent, caster, specialActions, revenge->CustomAnimationId);
        }
    }
}

// It can be reflected, but not countered.
void BattleLogic::PerformSupportAttack(CharacterInstance& attacker, CharacterInstance& defender,
                                       const SpecialActions& specialActions, const std::string& customAnimationId) {
    const SpecialActions sideEffects;
    int32_t damage = GetDamage(attacker.GetAttack(false, true), defender.GetDefense(true));
    // Stealth brings the damage to 0 but does not end the attack. The remaining steps still run,
    // and the blow is still recorded.
    if (IsHiddenByStealth(defender)) {
        sideEffects.Add(GetNewSpecialActionIndex(), defender, AttackNotificationType::Stealth);
        damage = 0;
    }
    // The modifiers yield two figures: Damage, which goes on through the invulnerabilities to the
    // hit, and a separate one for reflection. What an invulnerability takes off Damage therefore
    // does not change the figure that is reflected.
    ModifiedDamage blow = ApplyDamageModifiers(defender, attacker, damage, {}, sideEffects);
    damage = ApplyDamageInvulnerabilitiesIfNeeded(defender, blow.Damage, blow.Notification);
    const HitResult hit = defender.Hit(*this, damage, sideEffects,
                                       {.ArmorDamageIncrementPerMil = attacker.CurrentArmorBonusDamagePerMil(),
                                        .ArmorPiercingPerMil = attacker.CurrentArmorPiercingPerMil(),
                                        .Attacker = &attacker});

    // The record needs the split between health and armour, which is known only after the hit.
    auto& record = specialActions.Add(GetNewSpecialActionIndex(), defender, SpecialEffectType::Damage, hit.HealthDamage,
                                      hit.ArmorDamage);
    record.AttackNotification = AttackNotificationType::SupportAttack;
    record.Source = &attacker;
    record.SideEffects = sideEffects;
    record.CustomAnimationId = customAnimationId;
    // Reflection writes to sideEffects after the record has received it. The entries still reach
    // the record because the two share them.
    ReflectDamageIfNeeded(defender, attacker, blow.DamageForCounterAttackAndReflect, sideEffects, false);
    SoulConnectReflectDamageIfNeeded(defender, blow.DamageForCounterAttackAndReflect, sideEffects, false);
}

void BattleLogic::ApplyManaDrainIfNeeded(const SpecialActions& specialActions) {
    // The drains are handed the records of what has already happened, so this belongs after the
    // effects that they are to react to. Both sides are asked, heroes first.
    for (const bool heroSide : {true, false}) {
        for (CharacterInstance* character : GetLivingCharacters(heroSide)) {
            auto* drain =
                character->GetFirstStatusEffect<ManaDrainOnBuffStatusInstance>(StatusEffectType::ManaDrainOnBuff);
            if (drain) drain->ApplyIfNeeded(*character, specialActions, *this);
        }
    }
}

}  // namespace morvik
