/*
 * Opens the battle screen, either for a battle that is just being started or for one found again
 * in the player's progress. Most fresh starts go through the progress manager, whose callback then
 * opens the screen. Where art has to be loaded first, a warm-up task runs in between, and
 * SwitchIfStillDue decides at its end whether that battle may still open. The paths meet in
 * SwitchToBattle, which hands the screen one Prepare function for its kind of battle.
 * ResumeBattleIfNeeded chooses among them by the type of the stored battle.
 */
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/device/engine_log.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/state/game_progress.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/openers.h"
#include "screens/social/titans/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

using Prepare = std::function<void(BattleActivity&)>;

// A battle stands alone on the stack.
void SwitchToBattle(ActivityManager& manager, const Prepare& prepare) {
    BattleActivity& battle = manager.Screen<BattleActivity>();
    // The callback borrows `prepare`, and some callers' lambdas borrow their own arguments in
    // turn, so this relies on SwitchToActivity running it before it returns.
    manager.SwitchToActivity(battle, [&] { prepare(battle); });
}

int64_t StartOfBattle(ActivityManager& manager) {
    const BattleData* const battle = manager.ProgressManager().CurrentProgress().Battling->CurrentBattle();
    // 0 stands for no battle, which SwitchIfStillDue never lets through.
    return battle ? battle->StartTimeSeconds : 0;
}

// What a warm-up ends with. The session may have begun anew meanwhile: without the battle, with another one whose seed
// is still on its way, or with its screen open.
std::function<void()> SwitchIfStillDue(ActivityManager& manager, Prepare prepare) {
    // The start time serves as the battle's identity and is read now, not when the warm-up ends.
    // If it was 1000 then and is 1060 at the end, another battle has taken its place and nothing
    // opens. Called before the battle is in the state, this notes 0, and the function it returns
    // never switches.
    return [&manager, prepare = std::move(prepare), start = StartOfBattle(manager)] {
        const bool due = start != 0 && start == StartOfBattle(manager) &&
                         manager.CurrentActivity() != &manager.Screen<BattleActivity>();
        if (due) SwitchToBattle(manager, prepare);
    };
}

void PrepareForHexMap(BattleActivity& battle) {
    battle.PrepareForHexMapBattle(battle.Alliance.HexMapEndTime ? battle.Alliance.HexMapEndTime() : 0);
}

// Of the battle that the state holds: a level of the campaign or of a quest.
void OpenLevel(ActivityManager& manager) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    const BattleData& battle = Present(progress.Battling->CurrentBattle());
    // Quest, EventQuest and MusicEvent battles all take the second way and are looked up among the
    // quests.
    const bool ofCampaign = battle.BattleType() == BattleType::PvE;
    const LevelId levelId = battle.BattleLevelId().value();
    const LevelConfiguration& level = ofCampaign ? progress.Config->Map->GetLevelConfiguration(levelId)
                                                 : progress.Config->Quests->GetQuestConfiguration(levelId).Level;

    // Made before the task starts, so it remembers this battle and not one that replaces it during
    // the loading.
    const auto open = SwitchIfStillDue(
        manager, ofCampaign ? &BattleActivity::PrepareForPveBattle : &BattleActivity::PrepareForQuestBattle);
    BehaviourExtension::StartTask(
        manager,
        BattleWarmUp::WarmUpPveBattle(manager, battle.OwnTeam, BattleWarmUp::GetEnemiesForNextBattle(&level, ""),
                                      level.BattlegroundId, open, level.PropertyIds()));
}

// Takes both teams from the stored battle, so one with opponent data must be there. Only a resumed
// raid comes this way; StartPvpBattleActivity switches without a warm-up.
void ResumeRaid(ActivityManager& manager, const std::string& backgroundId, const Prepare& prepare) {
    const BattleData& battle = *manager.ProgressManager().CurrentProgress().Battling->CurrentBattle();
    const auto open = SwitchIfStillDue(manager, prepare);
    BehaviourExtension::StartTask(
        manager, BattleWarmUp::WarmUpPvpBattle(manager, battle.OwnTeam, Present(battle.OpponentData()).Team,
                                               backgroundId, open));
}

void OpenTitanBattle(ActivityManager& manager, int64_t escapeTime) {
    SwitchToBattle(manager, [escapeTime](BattleActivity& battle) { battle.PrepareForTitanBattle(escapeTime); });
}

}  // namespace

// What the screen before has warmed up is found in the caches.
void StartPveBattleActivity(ActivityManager& screens, const LevelId& levelId, int32_t mainTeamIndex) {
    // OpenLevel reads the battle out of the state, so it waits for the callback instead of running
    // right after this call.
    screens.ProgressManager().StartPveBattle(levelId, mainTeamIndex, [&screens] { OpenLevel(screens); });
}

void StartQuestBattleActivity(ActivityManager& screens, const LevelId& levelId, int32_t activeQuestLineId,
                              int32_t mainTeamIndex, std::shared_ptr<const TeamDefinition> legendsQuestTeam) {
    // The team is lent as a raw pointer, null if there is none, and this function's share in it
    // ends on return.
    screens.ProgressManager().StartQuestBattle(
        levelId, activeQuestLineId, mainTeamIndex, [&screens] { OpenLevel(screens); }, legendsQuestTeam.get());
}

void StartPvpBattleActivity(ActivityManager& screens, const std::optional<LevelId>& levelId, int32_t mainTeamIndex,
                            bool isRevenge) {
    screens.ProgressManager().StartPvpBattle(levelId, mainTeamIndex, [&screens, isRevenge] {
        SwitchToBattle(screens, [isRevenge](BattleActivity& battle) { battle.PrepareForPvpBattle(isRevenge); });
    });
}

void StartPvpEventBattleActivity(ActivityManager& screens) {
    screens.ProgressManager().StartPvpBattleForEvent(
        [&screens] { SwitchToBattle(screens, &BattleActivity::PrepareForPvpEventBattle); });
}

void StartTitanBattleActivity(ActivityManager& screens, const std::string& titanId, int32_t mainTeamIndex) {
    // The escape time is copied out of the titan, so that the inner callback does not depend on a
    // reference that may be gone by then.
    const auto start = [&](const TitanState& titan) {
        screens.ProgressManager().StartTitanBattle(
            titan, mainTeamIndex, [&screens, escapeTime = titan.EscapeTime] { OpenTitanBattle(screens, escapeTime); });
    };
    GetTitan(screens, titanId, true, start, true);
}

void StartHexMapBattleActivity(ActivityManager& screens, const TeamData& team, const LevelConfiguration& levelConfig,
                               const std::string& backgroundId, const std::optional<std::string>& titanId,
                               std::function<void()> onFinished) {
    // The battle must already be in the state here, since SwitchIfStillDue notes its start at
    // once. `onFinished` fires after the attempt to enter, even if the battle was no longer due
    // and no screen opened, but not if the warm-up misses an enemy's art.
    const auto open = [onFinished, enter = SwitchIfStillDue(screens, PrepareForHexMap)] {
        enter();
        Fire(onFinished);
    };
    const std::vector<std::string> enemies = BattleWarmUp::GetEnemiesForNextBattle(&levelConfig, titanId.value_or(""));
    BehaviourExtension::StartTask(screens, BattleWarmUp::WarmUpPveBattle(screens, team, enemies, backgroundId, open));
}

void StartAllianceWarBattleActivity(ActivityManager& screens, std::shared_ptr<const AllianceWarBattleData> battleData) {
    SwitchToBattle(screens, [&](BattleActivity& battle) { battle.PrepareForAllianceWarBattle(Present(battleData)); });
}

void StartTutorialBattleActivity(ActivityManager& screens, std::function<void()> onBattleFinished,
                                 const LevelId& levelId) {
    SwitchToBattle(screens,
                   [&](BattleActivity& battle) { battle.PrepareForTutorialBattle(onBattleFinished, levelId); });
}

void ReviveHeroes(ActivityManager& screens, std::function<void()> onSuccess) {
    screens.Screen<BattleActivity>().ReviveHeroes(std::move(onSuccess));
}
void ResumeBattleAfterReviveHeroes(ActivityManager& screens) { screens.Screen<BattleActivity>().OnReviveHeroes(); }

// True does not mean that the screen is up: the level and raid cases have only started a warm-up
// task by then. False comes back when no battle is stored, its replay has failed, its type is not
// handled, or GetTitan returns false.
bool ResumeBattleIfNeeded(ActivityManager& screens) {
    screens.ProgressManager().FinishPendingBattleIfNeeded(false);  // its time may have run out during the start
    const GameProgress& progress = screens.ProgressManager().CurrentProgress();
    const std::shared_ptr<const BattleData> open = progress.Battling->BattleData;
    if (!open || progress.Battling->BattleReplayFailed()) return false;

    switch (open->BattleType()) {
        case BattleType::PvE:
        case BattleType::Quest:
        case BattleType::EventQuest:
        case BattleType::MusicEvent: OpenLevel(screens); return true;
        case BattleType::PvP:
            // The battle is prepared as no revenge, whatever it was begun as, and the background
            // follows from the trophies seen by now.
            ResumeRaid(screens, progress.Config->Raids->TierOf(progress.SeenTrophies).BattleBackgroundId,
                       [](BattleActivity& battle) { battle.PrepareForPvpBattle(false); });
            return true;
        case BattleType::PvpEvent:
            ResumeRaid(screens, progress.Config->Battle->PvpEventBackgroundId,
                       &BattleActivity::PrepareForPvpEventBattle);
            return true;
        case BattleType::Titan:
            return GetTitan(
                screens, open->TitanId().value_or(""), true,
                [&screens](const TitanState& titan) { OpenTitanBattle(screens, titan.EscapeTime); }, false);
        case BattleType::AllianceWar:
            StartAllianceWarBattleActivity(screens, std::dynamic_pointer_cast<const AllianceWarBattleData>(open));
            return true;
        // Goes straight to the screen, without the warm-up that StartHexMapBattleActivity runs.
        case BattleType::HexMap: SwitchToBattle(screens, PrepareForHexMap); return true;
        default:
            engine::EngineLog::Write(LogKind::Error, "Missing battle type: " + morvik::NameOf(open->BattleType()));
            return false;
    }
}

}  // namespace morvik
