/*
 * Closes the stored battle and hands out what follows from it. FinishBattle brings the actions up
 * to date, takes the result from the logic and passes it to the method for the kind of battle.
 * These methods donate rewards where the kind has them, tell the missions, and record a
 * BattleFinishedEvent with the battle and its result. Since they still read BattleData, it is
 * cleared only after they return.
 */
#include "core/support/logging.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// The end of a battle. Its result is whatever the stored actions have led to.

namespace morvik {

namespace {

// A result can list rewards for a lost battle too; the missions are told of them only after a
// victory.
std::vector<EntityIdWithAmount> RewardsWon(const BattleResult& result) {
    return result.IsVictory ? result.Rewards : std::vector<EntityIdWithAmount>();
}

// Under new rules a fight may be decided sooner, or take another way: it ends before the first action that they refuse.
void ReplayUntilRefused(BattleData& battle, const std::shared_ptr<const LogicConfiguration>& config) {
    // Outside the try on purpose: if the logic cannot even be set up, there is no fight to end,
    // and the exception goes on to the caller.
    battle.InitLogicIfNeeded(config);
    try {
        // Actions go straight to the logic one by one. The first that throws ends the loop, and
        // whatever the earlier ones led to stays in Logic for the result.
        for (const auto& action : battle.BattleActions) battle.Logic->ReplayAction(Present(action));
    } catch (const std::exception& refusal) {
        Logging::LogWarning(std::string("A battle ends where it cannot be replayed any further: ") + refusal.what());
    }
}

}  // namespace

void GameProgress::BattleFinished(std::shared_ptr<const BattleData> battleData,
                                  std::shared_ptr<const BattleResult> battleResult) {
    RecordChange(BattleFinishedEvent(std::move(battleData), std::move(battleResult)));
}

OperationResult BattlingState::FinishBattle(FinishBattleOperation& operation) {
    // By the common rules a battle that cannot be replayed has no result, and can only be dropped.
    if (Config().HouseRules && std::exchange(_replayFailure, nullptr)) {
        ReplayUntilRefused(Present(BattleData), _progress->Config);
    }
    const morvik::BattleData& battle = ReplayCurrentBattleActionsIfNeeded();
    // The operation and the finishing methods share this one result object, so the caller can read
    // it from the operation afterwards.
    const std::shared_ptr<BattleResult> result = operation.BattleResult = Present(battle.Logic).GetBattleResult();
    switch (battle.BattleType()) {
        case BattleType::PvE: FinishPveBattle(result); break;
        case BattleType::PvP: FinishPvpBattle(result); break;
        case BattleType::PvpEvent: FinishPvpEventBattle(result); break;
        case BattleType::Titan: FinishTitanBattle(result); break;
        case BattleType::Quest:
        case BattleType::EventQuest:
        case BattleType::MusicEvent: FinishQuestBattle(result); break;
        case BattleType::AllianceWar: FinishWarBattle(result); break;
        case BattleType::HexMap: _progress->BattleFinished(BattleData, result); break;
        default: throw GameLogicException("Unknown battle type" + NameOf(battle.BattleType()));
    }
    // Skipped if a finishing method throws, which leaves the battle stored. The reference battle
    // must not be used after this line; result has its own share in its object and remains valid.
    BattleData.reset();
    return result->IsVictory ? OperationResult::BattleVictory : OperationResult::BattleDefeat;
}

// The open battle is finished in full, with its rewards, missions and event, and not merely
// dropped. Without one this does nothing.
void BattlingState::FinishPendingBattleAndLogErrorIfNeeded() {
    if (!BattleData) return;
    Logging::LogInfo("The battle that was open ends with the start of the next (build version " +
                     BattleData->BuildVersion + ", config hash " + TextForm(BattleData->BattleConfigId) + ")");
    FinishBattleOperation finish;
    // No time was measured for a battle that ends this way, so -1 stands in its place.
    finish.BattleTimeMillis = -1;
    FinishBattle(finish);
}

void BattlingState::FinishPveBattle(const std::shared_ptr<BattleResult>& result) {
    const LevelId& levelId = Present(result->LevelId);
    if (result->IsVictory) {
        // Only a victory completes the level and pays out; the missions and the event below hear
        // of a defeat as well.
        _progress->CompleteLevel(levelId);
        _progress->Shop->DonateEntities(result->Rewards);
    }
    _progress->Missions->ProcessEvent(
        PveBattleFinishedMissionEvent(result->IsVictory, RewardsWon(*result), result->ItemsCollected(),
                                      Config().Map->GetLevelConfiguration(levelId).PropertyIds(), result->EnemiesKilled,
                                      CheckedCast<PveBattleResult>(result.get())->BossEnemiesKilled));
    _progress->BattleFinished(BattleData, result);
}

// Loot and trophies follow from the server.
void BattlingState::FinishPvpBattle(const std::shared_ptr<BattleResult>& result) {
    // A result without a level is a raid on another player, one with a level is a fight for an
    // outpost. After a lost raid the opponent moves to _lastRaidOpponent, where RematchPvpRaid
    // looks first, so the copy has to come before the reset. After a lost outpost the opponent
    // stays in place for another try.
    if (!result->LevelId) {
        if (!result->IsVictory) _lastRaidOpponent = RaidOpponent;
        RaidOpponent.reset();
    } else if (result->IsVictory) {
        SetOpponentForOutpost(*result->LevelId, nullptr);
        _progress->ConquerOutpost(*result->LevelId);
    }
    _progress->Missions->ProcessEvent(
        PvpBattleFinishedMissionEvent(result->IsVictory, RewardsWon(*result), result->EnemiesKilled));
    _progress->BattleFinished(BattleData, result);
}

// The opponent is the record's: a battle day that begins meanwhile takes away the one who waits.
void BattlingState::FinishPvpEventBattle(const std::shared_ptr<BattleResult>& result) {
    _progress->Missions->ProcessEvent(
        PvpEventBattleFinishedMissionEvent(result->IsVictory, RewardsWon(*result), result->EnemiesKilled));
    _progress->BattleFinished(BattleData, result);
    _progress->PvpEvents->UpdateLives(result->IsVictory);

    // The cast gives access to the opponent that the result carries. Score and opponent of the
    // history entry are both taken from there, not from RaidEventOpponent, which is only cleared
    // at the end.
    const PvpBattleResult& fight = *CheckedCast<PvpBattleResult>(result.get());
    PvpEventRaidResult entry;
    entry.Victory = fight.IsVictory;
    entry.Score = Config().PvpEvents->PvpEventScoring.CalculatePublicScoreDelta(fight.OpponentData, fight);
    entry.Opponent = fight.OpponentData.AsPlayerData();
    entry.Time = _progress->Time;
    ApplyPvpEventResult(entry);
    RaidEventOpponent.reset();
}

void BattlingState::FinishTitanBattle(const std::shared_ptr<BattleResult>& result) {
    // Victory plays no part here: the missions count the total damage, and nothing is donated.
    const int32_t damage = CheckedCast<TitanBattleResult>(result.get())->TotalDamage();
    _progress->Missions->ProcessEvent(TitanBattleFinishedMissionEvent(damage));
    _progress->BattleFinished(BattleData, result);
}

void BattlingState::FinishQuestBattle(const std::shared_ptr<BattleResult>& result) {
    const QuestBattleResult& quest = *CheckedCast<QuestBattleResult>(result.get());
    const LevelId& levelId = Present(quest.LevelId);
    if (quest.IsVictory) _progress->Shop->DonateEntities(quest.Rewards);
    _progress->Missions->ProcessEvent(
        QuestBattleFinishedMissionEvent(levelId.ProvinceId, quest.IsVictory, RewardsWon(quest), quest.ItemsCollected(),
                                        quest.EnemiesKilled, quest.CommonEnemiesKilled, quest.BossEnemiesKilled));
    _progress->BattleFinished(BattleData, result);

    const QuestLineProgress* line = _progress->Quests->GetProgress(quest.ActiveQuestLineId);
    // Winning a quest again must not move the line. With NextQuestIndex 4, a victory at index 2
    // changes nothing and one at index 4 advances it. The line may also be missing, and then there
    // is nothing to advance.
    if (quest.IsVictory && line && line->NextQuestIndex == levelId.Index) {
        _progress->Quests->AdvanceQuestLine(quest.ActiveQuestLineId);
    }
}

void BattlingState::FinishWarBattle(const std::shared_ptr<BattleResult>& result) {
    _progress->Missions->ProcessEvent(AllianceWarBattleFinishedMissionEvent(result->IsVictory, result->EnemiesKilled));
    _progress->BattleFinished(BattleData, result);
    // Cleared after a victory and a defeat alike, so the next war battle needs an opponent set
    // anew.
    WarOpponent.reset();
}

}  // namespace morvik
