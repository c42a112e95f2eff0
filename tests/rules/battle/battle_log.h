/*
 * Listens to a battle as its transition handler and draws nothing: every callback leaves its name
 * in Calls, and the special actions it carries go to Records in the order of their arrival. Shots,
 * enemy attacks and bomb hits are records of another kind and have their own lists. A test lets
 * the battle act, then compares the names, the lists or the text from Steps, and calls Clear
 * before the next act to look at that one alone.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/battle/board/records/battle_transition_handler.h"

namespace morvik {

// "hero2", "enemy0".
std::string NameOf(const CharacterInstance& character);
// The target, then whatever is not 0: "enemy1 Damage 50 armor 10 Countered", "hero0 AddMana mana 10", "hero3 +poison".
std::string Describe(const AttackInfo& record);
std::string Describe(const SpecialActionInfo& record);
// One line for each record in the same order, so a line and its record share their index.
std::vector<std::string> Describe(const SpecialActions& records);

// Keeps what a battle tells its screen.
class BattleLog : public IBattleTransitionHandler {
public:
    // One call of MatchElements. Both counts are kept as the battle gave them, not counted from
    // Combos.
    struct Round {
        std::vector<Combo> Combos;
        int32_t MatchCombos;
        int32_t BlastCombos;
    };

    // In the order of the calls and without the class, as in "CastHeroSpecial".
    std::vector<std::string> Calls;  // the names of the callbacks
    std::vector<Round> Rounds;
    std::vector<std::string> Marches;  // "(0, 1)>(0, 2)"
    // A shot that hits nobody is here too, with no targets.
    std::vector<WeaponAttackInfo> Shots;
    std::vector<EnemyAttackInfo> EnemyAttacks;
    // These are not in Records, so Steps does not tell them.
    std::vector<AttackInfo> BombHits;
    std::vector<int32_t> BombTurns;
    SpecialActions Records;  // of all other callbacks, without their side effects
    std::vector<StatusEffectInfo> RemovedStatusEffects;
    // Runs at the end of CreateNewElementsAndAdvance; may stay empty.
    std::function<void()> AfterRefill;
    // Runs at the start of every callback, before its name is in Calls; may stay empty.
    std::function<void()> BeforeCall;

    // Builds the text anew at each call: the amounts come from the records, but the names from the
    // characters they point to.
    std::vector<std::string> Steps() const { return Describe(Records); }
    // Empties all the lists but keeps both hooks, so a test sets them just once.
    void Clear();

    void ShowEnemyWave(const EnemyList&) override { Note(__func__); }
    void SpawnNewEnemy(const EnemyInstance&) override { Note(__func__); }
    void InitializeGrid(const std::vector<ElementData>&, const std::vector<Position>&) override { Note(__func__); }
    void SwitchElements(Position, Position, bool) override { Note(__func__); }
    void MatchElements(const std::vector<Combo>& combos, int32_t, int32_t matches, int32_t blasts, int32_t) override;
    void FireWeapons(const std::vector<WeaponAttackInfo>& attacks) override;
    void CreateNewElementsAndAdvance(const std::vector<Position>& from, const std::vector<Position>& to,
                                     const std::vector<ElementData>&, const std::vector<Position>&,
                                     const std::vector<ElementData>&, const std::vector<Position>&) override;
    void ShuffleElements(const std::vector<Position>&, const std::vector<Position>&) override { Note(__func__); }
    void PerformEnemiesTurn(const EnemyList&, const std::vector<EnemyAttackInfo>& attacks, const HeroList&) override;
    void UseItem(const std::string&, int32_t, const SpecialActions& records) override { Note(__func__, records); }
    void CastHeroSpecial(const CharacterSpecialInstance&, const CharacterInstance&, const SpecialActions& records, bool,
                         bool) override {
        Note(__func__, records);
    }
    void CastEnemySpecial(const CharacterSpecialInstance&, const EnemyInstance&, const SpecialActions& records,
                          bool) override {
        Note(__func__, records);
    }
    void ReviveHeroes(const SpecialActions& records) override { Note(__func__, records); }
    void UpdateStatusEffects(const SpecialActions& records, const std::vector<StatusEffectInfo>& removed, bool,
                             const SpecialActions& sideEffects) override;
    void ApplyBlessings(const SpecialActions& records) override { Note(__func__, records); }
    void ExecuteMinionAction(const CharacterInstance&, int32_t, const SpecialAction& record) override;
    void ApplyTalents(const SpecialActions& records) override { Note(__func__, records); }
    void UpdateAllianceWarRevengeAttack(int32_t, const SpecialActions& records, const WarRuleConfiguration&) override {
        Note(__func__, records);
    }
    void UpdateBombElementsTurns(const std::vector<Position>&, const std::vector<int32_t>& turns) override;
    void ApplyBombDefuseEffects(Position, const SpecialActions& records) override { Note(__func__, records); }
    void ApplyBombExplosionEffects(Position, const std::vector<AttackInfo>& hits) override;
    void UpdateEventSpecialMana(int32_t) override { Note(__func__); }
    void AddCodeElement(ElementType) override { Note(__func__); }
    void ClearCodeElements() override { Note(__func__); }
    void ApplyTurnBasedLevelProperties(const SpecialActions& records) override { Note(__func__, records); }
    void ApplyOverTimePassiveSkills(const SpecialActions& records) override { Note(__func__, records); }
    void ApplyBattleOrWaveStartEffects(const SpecialActions& records) override { Note(__func__, records); }
    void OnUserTurnStarts(bool) override { Note(__func__); }
    void OnBattleFinished() override { Note(__func__); }

private:
    // The default lets a callback without special actions pass only its name. The name comes from
    // __func__, so the call has to stand in the callback itself; from a shared helper it would log
    // the helper's name.
    void Note(const char* call, const SpecialActions& records = SpecialActions::None());
};

}  // namespace morvik
