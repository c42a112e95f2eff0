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
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

using Prepare = std::function<void(BattleActivity&)>;

// On a slow line a level can be started again before it has opened. Only the last start counts: an earlier one would
// open its battle before the server's seed is there.
int32_t LevelStarts = 0;

// A battle stands alone on the stack.
void SwitchToBattle(ActivityManager& manager, const Prepare& prepare) {
    BattleActivity& battle = manager.Screen<BattleActivity>();
    manager.SwitchToActivity(battle, [&] { prepare(battle); });
}

// What a warm-up ends with. The session may have begun anew meanwhile, without the battle or with its screen open.
std::function<void()> SwitchIfStillDue(ActivityManager& manager, Prepare prepare) {
    return [&manager, prepare = std::move(prepare), start = LevelStarts] {
        const bool due = start == LevelStarts && manager.ProgressManager().CurrentProgress().Battling->BattleData &&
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
    const bool ofCampaign = battle.BattleType() == BattleType::PvE;
    const LevelId levelId = battle.BattleLevelId().value();
    const LevelConfiguration& level = ofCampaign ? progress.Config->Map->GetLevelConfiguration(levelId)
                                                 : progress.Config->Quests->GetQuestConfiguration(levelId).Level;

    const auto open = SwitchIfStillDue(
        manager, ofCampaign ? &BattleActivity::PrepareForPveBattle : &BattleActivity::PrepareForQuestBattle);
    BehaviourExtension::StartTask(
        manager,
        BattleWarmUp::WarmUpPveBattle(manager, battle.OwnTeam, BattleWarmUp::GetEnemiesForNextBattle(&level, ""),
                                      level.BattlegroundId, open, level.LevelPropertyIds));
}

std::function<void()> OpenLevelOnceSeeded(ActivityManager& manager) {
    return [&manager, start = ++LevelStarts] {
        if (start == LevelStarts) OpenLevel(manager);
    };
}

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
void ActivityManager::StartPveBattleActivity(const LevelId& levelId, int32_t mainTeamIndex) {
    ProgressManager().StartPveBattle(levelId, mainTeamIndex, OpenLevelOnceSeeded(*this));
}

void ActivityManager::StartQuestBattleActivity(const LevelId& levelId, int32_t activeQuestLineId, int32_t mainTeamIndex,
                                               Shared<TeamDefinition> legendsQuestTeam) {
    ProgressManager().StartQuestBattle(levelId, activeQuestLineId, mainTeamIndex, OpenLevelOnceSeeded(*this),
                                       legendsQuestTeam.get());
}

void ActivityManager::StartPvpBattleActivity(const std::optional<LevelId>& levelId, int32_t mainTeamIndex,
                                             bool isRevenge) {
    ProgressManager().StartPvpBattle(levelId, mainTeamIndex, [this, isRevenge] {
        SwitchToBattle(*this, [isRevenge](BattleActivity& battle) { battle.PrepareForPvpBattle(isRevenge); });
    });
}

void ActivityManager::StartPvpEventBattleActivity() {
    ProgressManager().StartPvpBattleForEvent(
        [this] { SwitchToBattle(*this, &BattleActivity::PrepareForPvpEventBattle); });
}

void ActivityManager::StartTitanBattleActivity(Id titanId, int32_t mainTeamIndex) {
    const auto start = [&](const TitanState& titan) {
        ProgressManager().StartTitanBattle(
            titan, mainTeamIndex, [this, escapeTime = titan.EscapeTime] { OpenTitanBattle(*this, escapeTime); });
    };
    GetTitan(titanId, true, start, true);
}

void ActivityManager::StartHexMapBattleActivity(const TeamData& team, const LevelConfiguration& levelConfig,
                                                Id backgroundId, OptionalId titanId, Action onFinished) {
    const auto open = [onFinished, enter = SwitchIfStillDue(*this, PrepareForHexMap)] {
        enter();
        Fire(onFinished);
    };
    const std::vector<std::string> enemies = BattleWarmUp::GetEnemiesForNextBattle(&levelConfig, titanId.value_or(""));
    BehaviourExtension::StartTask(*this, BattleWarmUp::WarmUpPveBattle(*this, team, enemies, backgroundId, open));
}

void ActivityManager::StartAllianceWarBattleActivity(Shared<AllianceWarBattleData> battleData) {
    SwitchToBattle(*this, [&](BattleActivity& battle) { battle.PrepareForAllianceWarBattle(Present(battleData)); });
}

void ActivityManager::StartTutorialBattleActivity(Action onBattleFinished, const LevelId& levelId) {
    SwitchToBattle(*this, [&](BattleActivity& battle) { battle.PrepareForTutorialBattle(onBattleFinished, levelId); });
}

Routine ActivityManager::LoadAudioBundlesRoutine() { return BattleActivity::LoadBattleAudioBundles(Configurations()); }
void ActivityManager::ReviveHeroes(Action onSuccess) { Screen<BattleActivity>().ReviveHeroes(std::move(onSuccess)); }
void ActivityManager::ResumeBattleAfterReviveHeroes() { Screen<BattleActivity>().OnReviveHeroes(); }

bool ActivityManager::ResumeBattleIfNeeded() {
    const GameProgress& progress = ProgressManager().CurrentProgress();
    const std::shared_ptr<const BattleData> open = progress.Battling->BattleData;
    if (!open || progress.Battling->BattleReplayFailed()) return false;

    switch (open->BattleType()) {
        case BattleType::PvE:
        case BattleType::Quest:
        case BattleType::EventQuest:
        case BattleType::MusicEvent: OpenLevel(*this); return true;
        case BattleType::PvP:
            ResumeRaid(*this, progress.Config->Raids->TierOf(progress.SeenTrophies).BattleBackgroundId,
                       [](BattleActivity& battle) { battle.PrepareForPvpBattle(false); });
            return true;
        case BattleType::PvpEvent:
            ResumeRaid(*this, progress.Config->Battle->PvpEventBackgroundId, &BattleActivity::PrepareForPvpEventBattle);
            return true;
        case BattleType::Titan:  // one that is gone leaves the first screen to the base
            return GetTitan(
                open->TitanId().value_or(""), true,
                [this](const TitanState& titan) { OpenTitanBattle(*this, titan.EscapeTime); }, false);
        case BattleType::AllianceWar:
            StartAllianceWarBattleActivity(std::dynamic_pointer_cast<const AllianceWarBattleData>(open));
            return true;
        case BattleType::HexMap: SwitchToBattle(*this, PrepareForHexMap); return true;
        default:
            engine::EngineLog::Write(LogKind::Error, "Missing battle type: " + morvik::NameOf(open->BattleType()));
            return false;
    }
}

}  // namespace morvik
