/*
 * Stands between the rules, which work out a turn at once, and the view, which needs time to show
 * it. Each reported step becomes a routine in the activity's queue, in the order of the reports.
 * Playback starts when the rules report the player's next turn or the end of the battle. What a
 * routine shows may thus be older than the state of the rules, which is why lists of records are
 * copied on the way.
 */
#pragma once

#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/modes/tutorial_battle.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"

namespace morvik {

// Queues the view's routine for each step that the rules report. The names of the entries go into logs that the server
// receives, so they keep their spelling.
class BattleActivity::TransitionHandler : public IBattleTransitionHandler, public ITutorialBattleListener {
public:
    using Positions = std::vector<Position>;
    using Tiles = std::vector<ElementData>;

    // Runs inside the activity's own constructor, so it must do no more than keep the reference.
    explicit TransitionHandler(BattleActivity& activity) : _activity(activity) {}

    void ShowEnemyWave(const EnemyList& enemies) override { Queue("ShowEnemyWave", View().ShowEnemyWave(enemies)); }
    // The view gets the address of the enemy itself and no copy. The enemy has to live until the
    // routine has played, and by then its state may have moved on.
    void SpawnNewEnemy(const EnemyInstance& enemy) override { Queue("AddEnemy", View().SpawnNewEnemy(&enemy)); }

    void InitializeGrid(const Tiles& elements, const Positions& positions) override {
        // Called directly and not queued. The tiles are thus in place before a queued step that
        // moves them is played.
        View().InitializeGrid(elements, positions);
    }
    void SwitchElements(Position p1, Position p2, bool isReturnMove) override {
        Queue("SwitchElements", View().SwitchElements(p1, p2, isReturnMove));
    }
    void MatchElements(const std::vector<Combo>& combos, int32_t round, int32_t matchCombo, int32_t blastCombo,
                       int32_t extraDamagePerMil) override {
        Queue("MatchElements", View().MatchElements(combos, round, matchCombo, blastCombo, extraDamagePerMil));
    }
    void FireWeapons(const std::vector<WeaponAttackInfo>& attacks) override {
        Queue("FireWeapons", View().FireWeapons(attacks));
    }
    void CreateNewElementsAndAdvance(const Positions& from, const Positions& to, const Tiles& tiles,
                                     const Positions& cells, const Tiles& specials,
                                     const Positions& specialCells) override {
        // Falling tiles, new ones and specials travel in one entry, so the view shows them
        // together and no other step comes between them.
        Queue("CreateElements", View().CreateNewElementsAndAdvance(from, to, tiles, cells, specials, specialCells));
    }
    void ShuffleElements(const Positions& from, const Positions& to) override {
        Queue("ShuffleElements", View().ShuffleElements(from, to));
    }

    void PerformEnemiesTurn(const EnemyList& enemies, const std::vector<EnemyAttackInfo>& attacks,
                            const HeroList& heroes) override {
        Queue("Perform Enemy Turn", View().PerformEnemiesTurn(enemies, attacks, heroes));
    }
    void UseItem(const std::string& itemId, int32_t amount, const SpecialActions& records) override {
        // The copy is made at the moment of the report. The routine plays after this call has
        // returned, when the rules may already have gone on with their own records. The other
        // methods that take SpecialActions do the same.
        Queue("Use Item", View().UseItem(itemId, amount, records.Copy()));
    }
    void CastHeroSpecial(const CharacterSpecialInstance& special, const CharacterInstance& caster,
                         const SpecialActions& records, bool isFamilySpecial, bool isEventSpecial) override {
        // Only the records are copied. The special and its caster go as pointers to the objects of
        // the rules and must still exist at playback.
        Queue("CastHeroSpecial",
              View().CastHeroSpecial(&special, &caster, records.Copy(), isFamilySpecial, isEventSpecial));
    }
    void CastEnemySpecial(const CharacterSpecialInstance& special, const EnemyInstance& caster,
                          const SpecialActions& records, bool isFamilySpecial) override {
        Queue("CastEnemySpecial", View().CastEnemySpecial(&special, &caster, records.Copy(), isFamilySpecial));
    }
    void ReviveHeroes(const SpecialActions& records) override {
        Queue("ReviveHeroes", View().ReviveHeroes(records.Copy()));
    }
    void UpdateStatusEffects(const SpecialActions& records, const std::vector<StatusEffectInfo>& toRemove,
                             bool heroesTurn, const SpecialActions& sideEffects) override {
        // Both lists of records are copied, the side effects too, since the one routine shows them
        // all.
        Queue("UpdateStatusEffects",
              View().UpdateStatusEffects(records.Copy(), toRemove, heroesTurn, sideEffects.Copy()));
    }
    void ApplyBlessings(const SpecialActions& records) override {
        Queue("ApplyBlessings", View().ApplyBlessings(records.Copy()));
    }
    void ExecuteMinionAction(const CharacterInstance& master, int32_t minionId, const SpecialAction& record) override {
        // A single record is handed on as it is, without the Copy() that the lists need.
        Queue("ExecuteMinionAction", View().ExecuteMinionAction(&master, minionId, record));
    }
    void ApplyTalents(const SpecialActions& records) override {
        Queue("ApplyTalents", View().ApplyTalents(records.Copy()));
    }
    void UpdateAllianceWarRevengeAttack(int32_t mana, const SpecialActions& records,
                                        const WarRuleConfiguration& rules) override {
        // The address of the rules goes into the routine, so the object behind the reference must
        // outlast its playback.
        Queue("UpdateAllianceWarRevengeAttack", View().UpdateAllianceWarRevengeAttack(mana, records.Copy(), &rules));
    }

    void UpdateBombElementsTurns(const Positions& bombs, const std::vector<int32_t>& turns) override {
        Queue("UpdateBombElements", View().UpdateBombGridElements(bombs, turns));
    }
    void ApplyBombDefuseEffects(Position bomb, const SpecialActions& records) override {
        // The id is spelled differently from the method and must stay that way for the logs.
        Queue("ApplyBombDifuseEffects", View().ApplyBombDefuseEffects(bomb, records.Copy()));
    }
    void ApplyBombExplosionEffects(Position bomb, const std::vector<AttackInfo>& hits) override {
        Queue("ApplyBombExplosionEffect", View().ApplyBombExplosionEffects(bomb, hits));
    }
    void UpdateEventSpecialMana(int32_t mana) override {
        Queue("UpdateEventSpecialMana", View().UpdateEventSpecialMana(mana));
    }
    void AddCodeElement(ElementType element) override { Queue("AddCodeElement", View().AddCodeElement(element)); }
    // Clearing is queued like adding, so it can't overtake an element that has been reported but
    // not yet shown.
    void ClearCodeElements() override { Queue("ClearCodeElements", View().ClearCodeElements()); }
    void ApplyTurnBasedLevelProperties(const SpecialActions& records) override {
        Queue("ApplyTurnBasedLevelPropertyEffect", View().ApplyTurnBasedLevelPropertyEffects(records.Copy()));
    }

    void ApplyOverTimePassiveSkills(const SpecialActions& records) override {
        Queue("ApplyOverTimePassiveSkills", View().ApplyOverTimePassiveSkills(records.Copy()));
    }
    void ApplyBattleOrWaveStartEffects(const SpecialActions& records) override {
        Queue("ApplyBattleOrWaveStartEffects", View().ApplyBattleOrWaveStartEffects(records.Copy()));
    }
    // The last report of a turn. Its own routine is added before the queue is started, so the
    // player gets his turn only after everything reported earlier has been shown.
    void OnUserTurnStarts(bool battleStart) override {
        Queue("StartPlayerTurn", View().OnUserTurnStarts(battleStart));
        _activity._routineQueue.ExecutePendingRoutines(_activity);
    }
    // QueueEnding chooses the closing routine and starts the queue itself, so nothing is queued
    // here.
    void OnBattleFinished() override { _activity.QueueEnding(); }
    void DarkLordKilledParty() override {
        Queue("DarkLordKilledParty", View().OnTutorialDarkLordKilledParty());
        // Clearing is itself a routine and does its work only when its turn comes. What was queued
        // before it still plays, the party's death included, and what stands behind it at that
        // moment is dropped. A direct call would have thrown away the steps that lead up to the
        // scene.
        Queue("ClearRoutines", _activity._routineQueue.ClearRestOfRoutines());
    }

private:
    // Fetched anew each time, because the handler is built before the view: BeginPreparation
    // instantiates that later.
    BattleViewController& View() const { return _activity.BattleView(); }
    // The routine is moved into the queue, which holds it from then on until it is played or
    // cleared.
    void Queue(const char* id, Routine routine) { _activity._routineQueue.AddRoutine(id, std::move(routine)); }

    // A plain reference is enough, as the activity owns this handler and so outlives it.
    BattleActivity& _activity;
};

}  // namespace morvik
