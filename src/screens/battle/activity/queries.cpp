/*
 * Answers what the screen, the tutorials and the other parts of the activity ask about the current
 * battle. Nothing is stored here: each answer is worked out anew from the rules, the battle's
 * data, the configuration and the player's progress. The kind of battle decides most of them, and
 * the clocks set the time spent in battle against the limit for that kind.
 */
#include <algorithm>

#include "client/battle/battle_state_manager.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/tutorial/tutorial_tracker.h"

namespace morvik {

// The state manager is created by the Prepare methods, so this and whatever builds on it can be
// asked only after one of them has run.
const BattleLogic& BattleActivity::Logic() const { return Present(_stateManager.get()).Logic(); }
const BattleData& BattleActivity::BattleData() const { return Present(_stateManager.get()).BattleData(); }
BattleViewController& BattleActivity::BattleView() const { return *_view; }
ConfigurationManager& BattleActivity::ConfigurationManager() const { return *_configurationManager; }
const GameProgress& BattleActivity::CurrentProgress() const { return _gameProgressManager->CurrentProgress(); }

// ---- what kind of battle ----

BattleType BattleActivity::TypeOfBattle() const { return BattleData().BattleType(); }
// Not every battle has a level. Callers that use value() must have made sure of the kind of battle
// first.
std::optional<LevelId> BattleActivity::CurrentLevelId() const { return BattleData().BattleLevelId(); }

// Plain quests are left out, even those whose data mark them as part of a seasonal event;
// LeaveByFlight looks at that mark itself. Code that casts to QuestBattleData relies on this
// check.
bool BattleActivity::IsEventBattle() const {
    return TypeOfBattle() == BattleType::EventQuest || TypeOfBattle() == BattleType::MusicEvent;
}

// Wars count here and so share the PvP time limit, while CurrentTurn() leaves them out.
bool BattleActivity::IsPvPBattle() const {
    const BattleType type = TypeOfBattle();
    return type == BattleType::PvP || type == BattleType::PvpEvent || type == BattleType::AllianceWar;
}

bool BattleActivity::HasLoot() const {
    return TypeOfBattle() == BattleType::PvE || TypeOfBattle() == BattleType::Quest || IsEventBattle();
}

bool BattleActivity::IsSeason2Level() const {
    const std::optional<LevelId> level = CurrentLevelId();
    return level && level->GetSeason() == MapSeasons::Season2;
}

const OpponentData* BattleActivity::CurrentPvpOpponent() const { return BattleData().OpponentData(); }

std::optional<BattleActivity::AllianceLink::WarOpponent> BattleActivity::WarOpponent() const {
    // The lookup is supplied from outside and may not be set, in which case there is no opponent
    // to show.
    return Alliance.FindWarOpponent ? Alliance.FindWarOpponent(_warOpponentId) : std::nullopt;
}

WarEnemySupportType BattleActivity::EnemySupportType() const {
    // A cast to a reference throws when the type doesn't fit, so this may be asked only in an
    // alliance war.
    return dynamic_cast<const AllianceWarBattleLogic&>(Logic()).EnemySupportType();
}

std::string BattleActivity::BackgroundId() const {
    const BattleConfiguration& battle = Logic().BattleConfig();
    switch (TypeOfBattle()) {
        case BattleType::PvP: return Logic().Config().Raids->TierOf(CurrentProgress().SeenTrophies).BattleBackgroundId;
        case BattleType::PvpEvent: return battle.PvpEventBackgroundId;
        case BattleType::AllianceWar: return battle.AllianceWarBackgroundId;
        case BattleType::HexMap:
            // One type covers two kinds of hex map battle. The presence of horde enemies tells
            // them apart, here as in BattleSecondsLeft().
            return TotalHordeEnemiesCount() > 0 ? battle.HexMapHordeBackgroundId : battle.HexMapTitanBackgroundId;
        case BattleType::Titan:
            // The wave can be empty, and front() may not be called then, so that test stands
            // first. A titan without a background of its own gets the general one.
            if (CurrentWaveEnemies().empty() ||
                CurrentWaveEnemies().front()->Configuration().CustomBackgroundId.empty())
                return battle.TitanBackgroundId;
            return CurrentWaveEnemies().front()->Configuration().CustomBackgroundId;
        case BattleType::OnBoardingTutorial:
            return Logic().Config().Map->GetLevelConfiguration(CurrentLevelId().value()).BattlegroundId;
        default: return Logic().GetLevelConfiguration(CurrentLevelId().value()).BattlegroundId;
    }
}

std::shared_ptr<BattleBackgroundData> BattleActivity::GetCurrentBackgroundData() const {
    return ConfigurationManager().BattleClientConfiguration().GetBackground(BackgroundId());
}

// ---- how it stands ----

int32_t BattleActivity::CurrentTurn() const {
    // Turns are shown only in raids and only once the tie-breaker has begun; -1 means that there
    // is nothing to show. If it starts after 30 turns, turn 30 still gives -1 and turn 31 gives
    // 31.
    const bool isRaid = TypeOfBattle() == BattleType::PvP || TypeOfBattle() == BattleType::PvpEvent;
    return isRaid && Logic().CurrentTurn > Logic().BattleConfig().PvpTieBreakerStartTurns ? Logic().CurrentTurn : -1;
}

bool BattleActivity::HasPlayerWon() const {
    // The onboarding battle counts as won however it ends, and its result isn't even asked for.
    return TypeOfBattle() == BattleType::OnBoardingTutorial || Logic().GetBattleResult()->IsVictory;
}
// In the tutorial level with index 2 no wave ever counts as the last, whatever the numbers say.
bool BattleActivity::CurrentWaveIsLast() const { return CurrentWave() >= TotalWaves() && TutorialLevelIndex() != 2; }

// ---- clocks ----

int64_t BattleActivity::BattleTimeMillis() const { return _stateManager->UptimeMillis(); }
// Stops at zero: with a limit of 300 seconds, 310 seconds in battle give 0 and not -10.
int32_t BattleActivity::PvpSecondsLeft() const {
    return std::max(0, Logic().BattleConfig().PvpBattleSecondsLimit - SecondsInBattle());
}
int32_t BattleActivity::HexMapHordeSecondsLeft() const {
    return std::max(0, Logic().Config().Events->HexMap->HordeBattleSecondsLimit - SecondsInBattle());
}

int32_t BattleActivity::TitanSecondsLeft() const {
    const int32_t limit = IsHexMapBattle() ? Logic().Config().Events->HexMap->TitanBattleSecondsLimit
                                           : Logic().BattleConfig().TitanBattleSecondsLimit;
    // Two ends compete, the battle's limit and the titan's escape. With a limit of 90, 30 seconds
    // spent and an escape in 20, the first leaves 60 and the second 20, so 20 is the answer. An
    // escape already past would be negative and becomes 0.
    const int64_t left = std::min<int64_t>(limit - SecondsInBattle(), _titanEscapeTime - GLH::ServerTimeSeconds());
    return static_cast<int32_t>(std::max<int64_t>(left, 0));
}

// The order decides. A horde battle has to be caught before the titan clock, since both are hex
// map battles with different limits.
int32_t BattleActivity::BattleSecondsLeft() const {
    if (IsPvPBattle()) return PvpSecondsLeft();
    if (IsHexMapBattle() && TotalHordeEnemiesCount() > 0) return HexMapHordeSecondsLeft();
    return IsTimedBattle() ? TitanSecondsLeft() : Untimed;
}

bool BattleActivity::ShowTimer() const {
    // A PvP battle shows its clock only for the second half: with a limit of 300 it appears at 150
    // seconds left.
    return IsPvPBattle() ? PvpSecondsLeft() <= Logic().BattleConfig().PvpBattleSecondsLimit / 2 : IsTimedBattle();
}

// ---- tutorials ----

std::string BattleActivity::ActiveTutorialStepId() const { return std::string(TutorialTracker::Get().ActiveStepId()); }
// Outside the onboarding battles this is -1, which ShowElementsHelper reads as no tutorial level
// at all.
int32_t BattleActivity::TutorialLevelIndex() const {
    return TypeOfBattle() == BattleType::OnBoardingTutorial ? CurrentLevelId()->Index : -1;
}

bool BattleActivity::IsOnboardingTutorialActive() const {
    return !ActiveTutorialStepId().empty() &&
           !CurrentProgress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}

// Hidden in the tutorial levels 0 to 3, shown from 4 on and in all other battles.
bool BattleActivity::ShowElementsHelper() const { return TutorialLevelIndex() < 0 || TutorialLevelIndex() > 3; }
bool BattleActivity::IsEarlyTutorialBattle() const { return IsOnboardingTutorialActive() && !ShowElementsHelper(); }

bool BattleActivity::IsForceInputTutorialBattleActive() const {
    const auto& battles = TutorialFlowConfiguration::ForceInputOnboardingBattles;
    return std::find(battles.begin(), battles.end(), ActiveTutorialStepId()) != battles.end();
}

bool BattleActivity::BattleButtonsHidden() const {
    const TutorialsState& tutorials = *CurrentProgress().Tutorials;
    // Hidden while a tutorial step is active and at least one of the two tutorials is still open.
    // With onboarding done but the battle items not, an active step still hides them.
    return !ActiveTutorialStepId().empty() && !(tutorials.IsTutorialCompleted(TutorialType::Onboarding) &&
                                                tutorials.IsTutorialCompleted(TutorialType::BattleItems));
}

}  // namespace morvik
