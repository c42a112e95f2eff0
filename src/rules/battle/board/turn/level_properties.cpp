/*
 * Applies the special rules of a level to its battle. InitLevelProperties files the configurations
 * by type, and the other methods look up the type they need and do nothing when it is missing.
 * Some rules act on new tiles, some on the turn count of a wave, and some on characters of one
 * family. Effects on characters are collected in SpecialActions lists that the caller passes on or
 * the handler receives.
 */
#include "rules/map/level_properties.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// With Turns at 3, turns 3 and 6 are due, and so is turn 0.
bool IsDue(const TurnBasedLevelPropertyConfiguration& property, int32_t turnOfWave) {
    return ModOrSelf(turnOfWave, property.Turns()) == 0;
}

// Takes the result of a lookup as it is: null means no boost. After a true answer the callers may
// use boost without a test of their own.
bool IsBoostedBy(const BaseFamilyBoostPropertyConfiguration* boost, const CharacterInstance& character) {
    return boost && GLH::ArrayContains(character.Families(), boost->FamilyId);
}

}  // namespace

void BattleLogic::InitLevelProperties(const std::vector<std::string>& ids) {
    for (const std::string& id : ids) {
        const LevelPropertyConfiguration& property = Present(_battleConfig.LevelProperties.Item(id));
        // Keeps the address, not a copy, so the configurations have to outlive the battle.
        LevelProperties.Add(property.PropertyType(), &property);
    }
}

bool BattleLogic::LevelHasNoHealOrRevive() const {
    return LevelProperties.ContainsKey(LevelPropertyType::NoHealOrRevive);
}

// ---- on new tiles: each property draws, and the last one that wins has the tile ----

void BattleLogic::ApplyLevelProperties(ElementData& element) {
    // Matching properties draw even when the tile is special already, so a frozen tile can still
    // turn into a bomb. The order of the entries decides both the outcome and the sequence of
    // random draws.
    for (const auto& [kind, property] : LevelProperties.Entries()) {
        if (kind == LevelPropertyType::FrozenElements) {
            const auto& frost = static_cast<const FrozenElementsPropertyConfiguration&>(*property);
            if (Random.NextBool(frost.SpawnChancePerMil)) element.Special = SpecialElementType::Frozen;
        } else if (kind == LevelPropertyType::EventSpecial) {
            const auto& event = static_cast<const EventSpecialPropertyConfiguration&>(*property);
            if (Random.NextBool(event.SpawnChancePerMil)) element.Special = SpecialElementType::EventSpecial;
        } else if (kind == LevelPropertyType::Bombs || kind == LevelPropertyType::CodeElements) {
            const auto& bombs = static_cast<const BombsPropertyConfiguration&>(*property);
            // A failed draw leaves whatever an earlier property has put on the tile.
            if (!Random.NextBool(bombs.SpawnChancePerMil)) continue;
            element.Special = SpecialElementType::Bomb;
            element.TurnsToExplosion = bombs.TurnsDuration;
        }
    }
}

// ---- every few turns of a wave ----

void BattleLogic::ApplyTurnBasedLevelProperties() {
    // One list serves all properties that are due, and it goes to the handler once, even if it is
    // empty.
    const SpecialActions records;
    for (const auto& [kind, property] : LevelProperties.Entries()) {
        if (kind == LevelPropertyType::Poison && EnemiesAliveAnywhere()) {
            const auto& poison = static_cast<const PoisonPropertyConfiguration&>(*property);
            // A property that is not due is skipped alone; the others still get their turn.
            if (!IsDue(poison, TurnCountForCurrentWave)) continue;
            for (HeroInstance* hero : HeroInstances) {
                ApplyDamageFromLevelProperty(StagePropertyType::Poison, *hero, poison.MaxHealthFractionAsDamagePerMil,
                                             poison.FixedDamage, records);
            }
        } else if (kind == LevelPropertyType::StatusEffectOverTime && EnemiesAliveAnywhere()) {
            ApplyStatusEffectOverTimeLevelProperty(
                static_cast<const StatusEffectOverTimeLevelPropertyConfiguration&>(*property), records);
        }
    }
    Handler->ApplyTurnBasedLevelProperties(records);
}

void BattleLogic::ApplyDamageFromLevelProperty(StagePropertyType stagePropertyType, HeroInstance& hero,
                                               int32_t maxHealthFractionAsDamagePerMil, int32_t fixedDamage,
                                               const SpecialActions& specialActions) {
    if (!hero.IsAlive()) return;
    const SpecialActions sideEffects;
    // Tells which level property the damage comes from. It is entered before the damage is dealt,
    // so it stands first among the side effects.
    sideEffects.Add<StagePropertyActionInfo>(GetNewSpecialActionIndex(), hero, stagePropertyType);
    // The share is rounded down and added to the fixed part: 10 fixed and 50 per mil of 810 health
    // make 10 + 40 = 50. Unlike for bombs, nothing here holds the damage below the health that is
    // left.
    const int32_t damage = fixedDamage + maxHealthFractionAsDamagePerMil * hero.MaxHealth / 1000;
    ApplyHealthDamageToTarget(hero, damage, specialActions, sideEffects, false);
}

void BattleLogic::ApplyStatusEffectOverTimeLevelProperty(const StatusEffectOverTimeLevelPropertyConfiguration& property,
                                                         const SpecialActions& specialActions) {
    // Turn 0 would pass IsDue, so there ApplyAtStartOfBattle decides alone. From turn 1 on only
    // the interval counts.
    if (TurnCountForCurrentWave == 0 ? !property.ApplyAtStartOfBattle : !IsDue(property, TurnCountForCurrentWave))
        return;
    // The targets are chosen from the view of a living hero, so at least one has to be left.
    HeroInstance& viewpoint = GetFirstAliveHero();
    for (const StatusEffectDefinition& definition : property.StatusEffects) {
        for (CharacterInstance* target : GetTargetsBySide(definition.SideAffected, definition.StatusTargetType,
                                                          SpecialEffectType::None, viewpoint, false)) {
            // The family that resists is spared only under the house rules.
            if (HouseRules() && GLH::ArrayContains(target->Families(), property.ResistedFamilyId)) continue;
            // No character casts this effect, so the target stands in as its own caster and the
            // strength follows from its own attack.
            const StatusEffectArguments arguments{.BaseAttack = target->GetAttack(false, true),
                                                  .TurnsDuration = definition.Turns,
                                                  .CastedByAlly = true,
                                                  .Caster = target,
                                                  .MaxMana = target->MaxMana,
                                                  .Target = target};
            target->AddStatusEffect(GLH::Resolve(definition.Id, _battleConfig.StatusEffects)->CreateInstance(arguments),
                                    *this, specialActions, {.IsMainTarget = true});
        }
    }
}

// ---- for one family ----

void BattleLogic::ApplyStatsFamilyBoostIfNeeded(CharacterInstance& character) const {
    // Each type has a lookup of its own: this boost changes attack and defense, while the one
    // below acts when a special is used.
    const auto* boost = FindLevelProperty<StatsFamilyBoostPropertyConfiguration>();
    if (!IsBoostedBy(boost, character)) return;
    const int32_t members = character.GetFamilyMemberCount(boost->FamilyId);
    // The multipliers depend on how many members of the family there are, so that number has to be
    // settled before this runs.
    character.ApplyAttackAndDefenseMultipliers(boost->GetAttackMultiplierPerMil(members),
                                               boost->GetDefenseMultiplierPerMil(members));
}

void BattleLogic::ApplyLevelPropertyFamilyBonusIfNeeded(CharacterInstance& caster, int32_t mainTargetIndex,
                                                        const SpecialActions& specialActions) {
    const auto* boost = FindLevelProperty<EffectsOnSpecialFamilyBoostPropertyConfiguration>();
    if (!IsBoostedBy(boost, caster)) return;
    // The chance is drawn only for a caster of the boosted family. Others return earlier and use
    // up no random number.
    if (!Random.NextBool(boost->GetActivationChancePerMil(caster.GetFamilyMemberCount(boost->FamilyId)))) return;

    const SideAffectedType side = ActualSideAffected(caster, boost->SideAffected);
    for (CharacterInstance* target : GetTargets(boost->TypeOfTarget, side == SideAffectedType::Enemies, mainTargetIndex,
                                                side, SpecialEffectType::None, &caster)) {
        if (!target->IsAlive()) continue;
        // A fresh list for this target, so that its record does not carry the effects of the one
        // before.
        const SpecialActions sideEffects;
        const StatusEffectConfiguration& effect = *GLH::Resolve(boost->StatusEffectId, _battleConfig.StatusEffects);
        // A target that cannot take the effect misses only the effect: the delay and the record
        // below still follow.
        if (target->CanApply(effect)) {
            const StatusEffectArguments arguments{
                .BaseAttack = caster.CurrentAttackPowerForNormalAttacks({.EnemyElement = caster.Element()}),
                .TurnsDuration = boost->Turns,
                .Caster = &caster,
                .MaxMana = target->MaxMana,
                .Target = target};
            target->AddStatusEffect(effect.CreateInstance(arguments), *this, sideEffects, {.IsMainTarget = true});
        }
        // Heroes have no turns to wait for.
        const bool isDelayed = boost->ResetAttackTurnsDelay > 0 && target->IsEnemy();
        // The cast is sound only because isDelayed includes IsEnemy.
        if (isDelayed) static_cast<EnemyInstance*>(target)->DelayTurnsToAttack(boost->ResetAttackTurnsDelay);

        auto& record = specialActions.Add(GetNewSpecialActionIndex(), *target, AttackNotificationType::HunterStun);
        record.SideEffects = sideEffects;
        // Tells whether a delay was applied, so it stays false for heroes and for a boost without
        // one.
        record.TurnsToAttackChanged = isDelayed;
    }
}

}  // namespace morvik
