/*
 * Plays a turn from the end of the player's move until he may move again.
 * MatchAndPerformEnemiesTurn and SkipTurn are the two ways in, and both go through the heroes'
 * upkeep, the enemies' side and StartUserTurn, which ends the battle, opens the next wave or
 * returns control. Steps gather what happened in SpecialActions and report it to Handler. Some
 * steps draw from Random, so changing their order also changes the course of a replayed battle.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/characters/status_effects/control/control_effects.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"

namespace morvik {

namespace {

constexpr int32_t TurnsBetweenWeakPoints = 3;

}  // namespace

// ---- the order of a turn ----

void BattleLogic::MatchAndPerformEnemiesTurn(const std::vector<Combo>& combos) {
    // The player's own matches are resolved before the bombs are looked at, so the bombs meet the
    // board those matches leave behind.
    ActivateCombosAndContinueMatching(combos, false);
    MakeSureThereAreValidMatches(false);
    PlayBombs();

    PlayUpkeep(true);
    // Asked anew, because the upkeep just before may have felled the last enemy.
    if (EnemiesAliveAnywhere()) ApplyBlessingsIfNeeded();
    ApplyTalentsForTurn(true);
    ReviveGhosts(true);

    PlayEnemiesSide();

    ApplyTurnBasedLevelProperties();
    UpdateFamilyBonuses();
    SpawnNewHordeEnemiesIfNeeded();
    if (EnemiesAliveAnywhere()) ApplySpellSlayEffectsIfNeeded(true);
    StartUserTurn(false);
}

// Not the same order as after a match: bombs go off after the heroes' upkeep here, family bonuses
// are updated before the level properties, and neither blessings nor horde newcomers take part.
void BattleLogic::SkipTurn() {
    PlayUpkeep(true);
    ApplyTalentsForTurn(true);
    ReviveGhosts(true);
    PlayBombs();

    PlayEnemiesSide();

    UpdateFamilyBonuses();
    ApplyTurnBasedLevelProperties();
    ApplySpellSlayEffectsIfNeeded(true);
    StartUserTurn(false);
}

void BattleLogic::PlayBombs() {
    if (!IsBattleFinished()) UpdateBombGridElementsTurns(false);
    ActivateCombosAndContinueMatching(GetReadyToDetonateBombCombos(), false);
    MakeSureThereAreValidMatches(false);
    // The check is repeated because the detonations in between can finish the battle.
    if (!IsBattleFinished()) UpdateBombGridElementsTurns(true);
}

// What follows a side's move, as long as the other side still stands.
void BattleLogic::PlayUpkeep(bool heroesTurn) {
    // A lambda and not a stored value, since each step below may fell the last opponent and the
    // next must then be left out. When the enemies play, a hero's ghost still counts as an
    // opponent.
    const auto hasOpponents = [&] { return heroesTurn ? EnemiesAliveAnywhere() : AreHeroesAlive(); };
    if (hasOpponents()) ExecuteMinionActions(heroesTurn);
    if (hasOpponents()) ApplyAndUpdateStatusEffects(heroesTurn);
    if (hasOpponents()) ApplyAndUpdateOverTimePassiveSkills(heroesTurn);
}

void BattleLogic::PlayEnemiesSide() {
    PerformEnemiesTurn();
    PlayUpkeep(false);
    // Follows the upkeep so that enemies felled by it are removed and paid for in the same turn.
    RemoveEnemiesWithoutHealthPoints();
    ApplyTalentsForTurn(false);
    ReviveGhosts(false);
}

void BattleLogic::StartUserTurn(bool canTriggerLevelProperty) {
    // Whatever has felled them, before their wave or the battle is over.
    if (HouseRules()) RemoveEnemiesWithoutHealthPoints();
    // The end of the battle is tested before the wave, otherwise a won battle would try to open a
    // wave beyond the last one.
    if (IsBattleFinished()) return Handler->OnBattleFinished();
    if (!EnemiesAliveInCurrentWave()) StartNextWave(canTriggerLevelProperty);
    Handler->OnUserTurnStarts(false);
}

// The wave number goes up first, because everything after it works on the current wave. The family
// bonuses must come before the starting effects: they begin a fresh list of start actions, and
// effects recorded earlier would be lost from what the handler is shown.
void BattleLogic::StartNextWave(bool canTriggerLevelProperty) {
    TurnCountForCurrentWave = 0;
    CurrentWave++;
    if (canTriggerLevelProperty) ApplyTurnBasedLevelProperties();
    ApplyBattleOrWaveStartFamilyBonuses(true, true);
    SetupMultipleStartingStatusEffects(CurrentWaveEnemies());
    Handler->ShowEnemyWave(CurrentEnemies());
    Handler->ApplyBattleOrWaveStartEffects(_currentWaveStartSpecialActions.Copy());
}

// ---- the enemies' turn: all their specials, then all their attacks ----

void BattleLogic::PerformEnemiesTurn() {
    CurrentTurn++;
    TurnCountForCurrentWave++;
    // Strikes enemies with full mana before the loop below lets them use their specials.
    ApplySpellSlayEffectsIfNeeded(false);
    OnEnemyTurnStarts();

    EnemyList actors;  // one who changes his form later in this turn is not followed by the new form
    actors.reserve(CurrentWaveEnemies().size());
    for (EnemyInstance* enemy : CurrentWaveEnemies()) {
        // The turn was counted just above, so weak points move in turns 3, 6, 9 and so on.
        if (CurrentTurn % TurnsBetweenWeakPoints == 0) enemy->UpdateWeakPoint(Random);
        UseEnemySpecial(*enemy);
        actors.push_back(enemy);
    }

    std::vector<EnemyAttackInfo> attacks;
    for (EnemyInstance* enemy : actors) {
        // This call also advances the enemy's own turn count, so it must be made once for each
        // actor in a turn.
        if (enemy->UpdateTurnAndCheckCanAttack()) {
            // Fetched again for each attacker, as the one before may have felled a hero. With
            // nobody left the loop ends, and the remaining enemies neither attack nor gain mana.
            const CharacterList heroes = GetLivingCharacters(true);
            if (heroes.empty()) break;
            attacks.push_back(PerformNormalAttack(*enemy, heroes));
        }
        enemy->AddManaPerTurn(_battleConfig, *this);
    }
    Handler->PerformEnemiesTurn(CurrentEnemies(), attacks, CurrentHeroes());
}

// ---- upkeep ----

// An effect counts down at the end of the turn of the side that did not cast it.
void BattleLogic::ApplyAndUpdateStatusEffects(bool heroesTurn) {
    const SpecialActions actions;
    // Effects act on the side whose turn it is, and only afterwards does the countdown go over
    // both sides. An effect in its last turn thus still acts before it is removed.
    for (CharacterInstance* character : GetCurrentCharacters(heroesTurn)) {
        character->ApplyStatusEffectActions(actions, *this);
    }
    ApplyPossessionIfNeeded(heroesTurn);

    std::vector<StatusEffectInfo> removed;
    const SpecialActions sideEffects;
    // The two sides get opposite flags: in the heroes' turn the heroes pass false and the enemies
    // true.
    for (HeroInstance* hero : HeroInstances) hero->UpdateStatusEffects(removed, !heroesTurn, *this, sideEffects);
    for (EnemyInstance* enemy : CurrentWaveEnemies())
        enemy->UpdateStatusEffects(removed, heroesTurn, *this, sideEffects);
    Handler->UpdateStatusEffects(actions, removed, heroesTurn, sideEffects);
}

void BattleLogic::ApplyAndUpdateOverTimePassiveSkills(bool heroesTurn) {
    const SpecialActions records;
    for (CharacterInstance* character : GetCurrentCharacters(heroesTurn)) {
        if (character->IsAlive()) character->UpdateAndApplyEffectOverTimePassiveSkillsIfNeeded(records);
    }
    Handler->ApplyOverTimePassiveSkills(records);
}

void BattleLogic::ApplyBlessingsIfNeeded() {
    if (TypeOfBattle() != BattleType::HexMap) return;
    const SpecialActions records;
    for (HeroInstance* hero : HeroInstances) hero->ApplyBlessingActions(records);
    Handler->ApplyBlessings(records);
}

// The side that was attacked answers the damage of the turn; both sides then count anew.
void BattleLogic::ApplyTalentsForTurn(bool heroesTurn) {
    // With classes disabled the damage counters are not reset either.
    if (!Config().HeroClass->Enabled) return;
    const SpecialActions sideEffects;
    const auto endTurnOf = [&](CharacterInstance& character) {
        // In the heroes' turn heroesTurn is true, so IsEnemy() matches for enemies: they answer,
        // while heroes only have their damage reset. The reset comes last because the answer
        // depends on that damage.
        if (character.IsEnemy() == heroesTurn) character.ApplyTalentsForCurrentTurnDamageReceived(*this, sideEffects);
        character.ResetCurrentTurnDamage();
    };
    for (EnemyInstance* enemy : CurrentWaveEnemies()) endTurnOf(*enemy);
    for (HeroInstance* hero : HeroInstances) endTurnOf(*hero);
    if (!sideEffects.empty()) Handler->ApplyTalents(sideEffects);
}

// Those of the side that was attacked.
void BattleLogic::ReviveGhosts(bool heroesTurn) {
    if (LevelHasNoHealOrRevive()) return;
    const SpecialActions sideEffects;
    for (CharacterInstance* character : GetCurrentCharacters(!heroesTurn)) {
        // Everybody who is not alive is asked, and ReviveIfNeeded decides who really rises.
        if (!character->IsAlive()) character->ReviveIfNeeded(*this, sideEffects);
    }
    if (!sideEffects.empty()) Handler->ApplyTalents(sideEffects);
}

void BattleLogic::UpdateFamilyBonuses() {
    for (HeroInstance* hero : HeroInstances) hero->UpdateFamilyBonuses();
    for (EnemyInstance* enemy : CurrentWaveEnemies()) enemy->UpdateFamilyBonuses();
}

void BattleLogic::ApplySpellSlayEffectsIfNeeded(bool heroSide) {
    const SpecialActions records;
    for (CharacterInstance* target : GetCurrentCharacters(heroSide)) {
        auto* spellSlay = target->GetFirstStatusEffect<SpellSlayStatusInstance>(StatusEffectType::SpellSlay);
        // The effect strikes only at full mana and only someone who has a special. At 99 of 100
        // mana it stays in place and waits.
        if (spellSlay && target->CurrentMana >= target->MaxMana && target->HasSpecialPower()) {
            spellSlay->ApplySpellSlay(GetNewSpecialActionIndex(), *target, records, *this);
        }
    }
    // Nothing has expired here, so the list of removed effects is empty.
    if (!records.empty()) Handler->UpdateStatusEffects(records, {}, false, SpecialActions());
}

}  // namespace morvik
