#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/board/records/tiles.h"
#include "rules/battle/board/records/weapon_attack_info.h"

namespace morvik {

class WarRuleConfiguration;

// Told every visible step of a battle, in order, while the action is being applied: a whole turn arrives before any of
// it can be shown. The rules neither wait for the handler nor read anything back. It copies what it wants to keep; the
// characters that records point to live as long as the battle.
//
// Every applied player action ends with exactly one of OnUserTurnStarts and OnBattleFinished.
class IBattleTransitionHandler {
public:
    virtual ~IBattleTransitionHandler() = default;

    virtual void ShowEnemyWave(const EnemyList& enemies) = 0;
    virtual void SpawnNewEnemy(const EnemyInstance& enemy) = 0;

    // ---- the board ----

    // Row 0 first, column 0 first.
    virtual void InitializeGrid(const std::vector<ElementData>& elements, const std::vector<Position>& positions) = 0;
    // A refused switch is told twice: out, and back.
    virtual void SwitchElements(Position p1, Position p2, bool isReturnMove) = 0;
    // Each round of matching is these three calls, with those of its bombs and event tiles after the first.
    virtual void MatchElements(const std::vector<Combo>& combos, int32_t currentMatchRound, int32_t currentMatchCombo,
                               int32_t currentBlastCombo, int32_t extraElementalDamagePerMil) = 0;
    virtual void FireWeapons(const std::vector<WeaponAttackInfo>& attacks) = 0;
    // New special tiles are named by the cell where they were made; they march from there like the others.
    virtual void CreateNewElementsAndAdvance(const std::vector<Position>& marchFromPositions,
                                             const std::vector<Position>& marchToPositions,
                                             const std::vector<ElementData>& newElements,
                                             const std::vector<Position>& newPositions,
                                             const std::vector<ElementData>& newSpecialElements,
                                             const std::vector<Position>& newSpecialElementsPositions) = 0;
    // The n-th cell of one list was exchanged with the n-th of the other.
    virtual void ShuffleElements(const std::vector<Position>& origPositions,
                                 const std::vector<Position>& destPositions) = 0;

    // ---- the characters ----

    virtual void PerformEnemiesTurn(const EnemyList& enemies, const std::vector<EnemyAttackInfo>& enemyAttacks,
                                    const HeroList& heroes) = 0;
    virtual void UseItem(const std::string& itemId, int32_t currentAmount, const SpecialActions& specialActions) = 0;
    virtual void CastHeroSpecial(const CharacterSpecialInstance& special, const CharacterInstance& casterHero,
                                 const SpecialActions& specialActions, bool isFamilySpecial, bool isEventSpecial) = 0;
    virtual void CastEnemySpecial(const CharacterSpecialInstance& special, const EnemyInstance& casterEnemy,
                                  const SpecialActions& specialActions, bool isFamilySpecial) = 0;
    virtual void ReviveHeroes(const SpecialActions& specialActions) = 0;
    // After each side's upkeep, and when a spell slay strikes.
    virtual void UpdateStatusEffects(const SpecialActions& statusEffectActions,
                                     const std::vector<StatusEffectInfo>& statusEffectsToRemove, bool heroesTurn,
                                     const SpecialActions& sideEffects) = 0;
    virtual void ApplyBlessings(const SpecialActions& specialActions) = 0;
    // The number is the minion's instance id.
    virtual void ExecuteMinionAction(const CharacterInstance& character, int32_t minionInstanceIndex,
                                     const SpecialAction& specialActionInfo) = 0;
    // Talents at the end of a side's turn, and ghosts that rise.
    virtual void ApplyTalents(const SpecialActions& specialActions) = 0;
    virtual void UpdateAllianceWarRevengeAttack(int32_t currentRevengeAttackMana, const SpecialActions& specialActions,
                                                const WarRuleConfiguration& warRules) = 0;

    // ---- the level's properties ----

    virtual void UpdateBombElementsTurns(const std::vector<Position>& bombPositions,
                                         const std::vector<int32_t>& turns) = 0;
    virtual void ApplyBombDefuseEffects(Position bombPosition, const SpecialActions& bombEffects) = 0;
    virtual void ApplyBombExplosionEffects(Position bombPosition, const std::vector<AttackInfo>& bombEffects) = 0;
    virtual void UpdateEventSpecialMana(int32_t currentEventSpecialMana) = 0;
    virtual void AddCodeElement(ElementType codeElement) = 0;
    virtual void ClearCodeElements() = 0;
    virtual void ApplyTurnBasedLevelProperties(const SpecialActions& effects) = 0;

    // ---- the turn ----

    virtual void ApplyOverTimePassiveSkills(const SpecialActions& specialActions) = 0;
    virtual void ApplyBattleOrWaveStartEffects(const SpecialActions& specialActions) = 0;
    virtual void OnUserTurnStarts(bool battleStart) = 0;
    virtual void OnBattleFinished() = 0;
};

// Hears nothing: for replays, and as the base of a handler that wants only a few steps.
class DummyBattleTransitionHandler : public IBattleTransitionHandler {
public:
    void ShowEnemyWave(const EnemyList&) override {}
    void SpawnNewEnemy(const EnemyInstance&) override {}
    void InitializeGrid(const std::vector<ElementData>&, const std::vector<Position>&) override {}
    void SwitchElements(Position, Position, bool) override {}
    void MatchElements(const std::vector<Combo>&, int32_t, int32_t, int32_t, int32_t) override {}
    void FireWeapons(const std::vector<WeaponAttackInfo>&) override {}
    void CreateNewElementsAndAdvance(const std::vector<Position>&, const std::vector<Position>&,
                                     const std::vector<ElementData>&, const std::vector<Position>&,
                                     const std::vector<ElementData>&, const std::vector<Position>&) override {}
    void ShuffleElements(const std::vector<Position>&, const std::vector<Position>&) override {}
    void PerformEnemiesTurn(const EnemyList&, const std::vector<EnemyAttackInfo>&, const HeroList&) override {}
    void UseItem(const std::string&, int32_t, const SpecialActions&) override {}
    void CastHeroSpecial(const CharacterSpecialInstance&, const CharacterInstance&, const SpecialActions&, bool,
                         bool) override {}
    void CastEnemySpecial(const CharacterSpecialInstance&, const EnemyInstance&, const SpecialActions&, bool) override {
    }
    void ReviveHeroes(const SpecialActions&) override {}
    void UpdateStatusEffects(const SpecialActions&, const std::vector<StatusEffectInfo>&, bool,
                             const SpecialActions&) override {}
    void ApplyBlessings(const SpecialActions&) override {}
    void ExecuteMinionAction(const CharacterInstance&, int32_t, const SpecialAction&) override {}
    void ApplyTalents(const SpecialActions&) override {}
    void UpdateAllianceWarRevengeAttack(int32_t, const SpecialActions&, const WarRuleConfiguration&) override {}
    void UpdateBombElementsTurns(const std::vector<Position>&, const std::vector<int32_t>&) override {}
    void ApplyBombDefuseEffects(Position, const SpecialActions&) override {}
    void ApplyBombExplosionEffects(Position, const std::vector<AttackInfo>&) override {}
    void UpdateEventSpecialMana(int32_t) override {}
    void AddCodeElement(ElementType) override {}
    void ClearCodeElements() override {}
    void ApplyTurnBasedLevelProperties(const SpecialActions&) override {}
    void ApplyOverTimePassiveSkills(const SpecialActions&) override {}
    void ApplyBattleOrWaveStartEffects(const SpecialActions&) override {}
    void OnUserTurnStarts(bool) override {}
    void OnBattleFinished() override {}
};

}  // namespace morvik
