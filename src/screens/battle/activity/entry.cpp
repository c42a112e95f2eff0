/*
 * Brings the battle's screen up and takes it down again. One of the Prepare methods comes first:
 * it clears what the last battle left and creates the state manager, either for the battle in the
 * player's progress or for one handed in. Enter then starts the clock, prepares the view and lets
 * the rules begin, so it can't run without a preparation. Leave undoes this and gives the battle's
 * resources back.
 */
#include <algorithm>

#include "client/battle/battle_state_manager.h"
#include "client/content/bundles/bundled_audio_data.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/resource_values.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/device/device.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_configuration.h"
#include "screens/battle/activity/transition_handler.h"
#include "screens/battle/tutorial/battle_tutorials.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(BattleActivity) = {
    INJECT(_configurationManager),
    INJECT(_gameProgressManager),
};

// Both helpers receive the activity while it is still being built. The transition handler only
// keeps the reference and asks for the view later, when a step is reported.
BattleActivity::BattleActivity()
    : _transitionHandler(std::make_unique<TransitionHandler>(*this)),
      _tutorials(std::make_unique<BattleTutorials>(*this)) {}
// Defined here, where TransitionHandler is a complete type, because the unique_ptr that owns it
// needs that to delete it.
BattleActivity::~BattleActivity() = default;

bool BattleActivity::PauseGameTime() const {
    // The progress is looked at only once it is known to be valid. What counts is a battle in the
    // player's progress, not a custom one.
    return _gameProgressManager->HasValidGameProgress() && CurrentProgress().Battling->CurrentBattle();
}

// The field works as a switch. None is returned unchanged, while with any other value the music
// follows from the kind of battle.
PlaylistType BattleActivity::Playlist() const {
    if (PlaylistType == PlaylistType::None) return PlaylistType;  // it is over
    if (IsHexMapBattle()) return PlaylistType::MonsterIslandBattle;
    return TypeOfBattle() == BattleType::MusicEvent ? PlaylistType::MusicEventBattle : PlaylistType::Battle;
}

// The common start of all preparations. The view has to be instantiated first, because Clean(true)
// calls it.
void BattleActivity::BeginPreparation() {
    InstantiateView(_view);
    Clean(true);
    PlaylistType = PlaylistType::SameAsPrevious;
    _tutorials->Reset();
}

// An assignment alone would build the new manager before destroying the old one, and for a moment
// both would exist. The reset rules that out.
void BattleActivity::DriveCurrentBattle() {
    BeginPreparation();
    _stateManager.reset();  // first, for it may drive the same battle and takes its handler with it
    _stateManager = std::make_unique<BattleStateManager>(*_gameProgressManager);
}

void BattleActivity::PrepareForCustomBattle(std::shared_ptr<morvik::BattleData> battle, Action onBattleFinished) {
    BeginPreparation();
    _stateManager = std::make_unique<BattleStateManager>(std::move(battle));
    // TitanSecondsLeft takes the smaller of the battle's limit and the time until the escape. With
    // the escape 3600 seconds ahead, a shorter limit is the one that counts.
    _titanEscapeTime = GLH::ServerTimeSeconds() + 3600;  // never before the battle has had its time
    _onTutorialBattleFinished = std::move(onBattleFinished);
}

void BattleActivity::PrepareForTutorialBattle(Action onBattleFinished, const LevelId& levelId) {
    const TutorialConfiguration& tutorial = ConfigurationManager().TutorialConfiguration();
    const auto battle =
        TutorialBattleData::Create(levelId, tutorial.ParametersOf(levelId), tutorial.Logic, *_transitionHandler,
                                   CurrentProgress().Time, ConfigurationManager().ActiveConfigAndId().BattleConfigId);
    PrepareForCustomBattle(battle, std::move(onBattleFinished));
}

bool BattleActivity::CheckTutorials() {
    const bool hasBegun = _tutorials->CheckTutorials();
    // A forced step of a tutorial must not cost battle time. OnFrame lets the timer go again once
    // the input is no longer forced.
    if (hasBegun && Manager().IsForcedInputActive()) _stateManager->HoldTimer(true);
    return hasBegun;
}

void BattleActivity::PrepareForPveBattle() { DriveCurrentBattle(); }
void BattleActivity::PrepareForPvpEventBattle() { DriveCurrentBattle(); }

void BattleActivity::PrepareForPvpBattle(bool isRevenge) {
    DriveCurrentBattle();
    _isRevenge = isRevenge;
}

// The escape time is in seconds of server time, the clock that TitanSecondsLeft compares it with.
void BattleActivity::PrepareForTitanBattle(int64_t titanEscapeTime) {
    DriveCurrentBattle();
    _titanEscapeTime = titanEscapeTime;
}

void BattleActivity::PrepareForHexMapBattle(int64_t titanEscapeTime) { PrepareForTitanBattle(titanEscapeTime); }

void BattleActivity::PrepareForQuestBattle() {
    DriveCurrentBattle();
    // Cleared because a lost quest never sets it, and its results would otherwise show the
    // level-up of an earlier battle.
    _questLevelUp = nullptr;
    _levelRulesShown = false;
}

void BattleActivity::PrepareForAllianceWarBattle(const AllianceWarBattleData& battleData) {
    DriveCurrentBattle();
    // WarOpponent() looks the opponent up by this id each time it is asked.
    _warOpponentId = battleData.OpponentId;
}

// The handle is taken by value, so the routine has its own copy across the pauses between loads.
Routine BattleActivity::LoadBattleAudioBundles(engine::Handle<morvik::ConfigurationManager> configManager) {
    for (const std::string& group : configManager->BattleClientConfiguration().Sounds.All()) {
        co_yield BundledAudioData::Load(group, BundledAudioType::SoundEffect);
    }
}

// The queue is emptied and the running routines are stopped before the view is cleaned, or they
// could go on working with tiles that the view has given back.
void BattleActivity::Clean(bool cleanView) {
    _routineQueue.Clear();
    StopAllRoutines();
    if (cleanView) _view->Clean();
}

void BattleActivity::Enter() {
    // First, so that the display begins with the time that is really left.
    StartBattleTime();
    _view->Prepare(*this);
    Activity::Enter();
    _view->Owner().SetActive(true);
    _view->UpdateHeroLowHealthIfNeeded();
    // A flag left over from the last battle would block switches or give the input back at the
    // wrong time.
    _waitingForForcedElementsSwitch = _waitingForForcedClick = _showingElementsInfo = false;
    // Taken before this battle is booked, so that the results can set the new values against the
    // old.
    _previousResourceValues = std::make_shared<ResourceValues>(_gameProgressManager->GetCurrentResourceValues());
    // The rules get their handler only in a delayed action, when the view is ready for the steps
    // they report.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _stateManager->Initialize(*_transitionHandler); });
}

// A resumed battle keeps the time that it has spent. One without a move has just opened: what the player has waited for
// the server is not taken from his time.
void BattleActivity::StartBattleTime() {
    const bool isNew = _stateManager->BattleActions().empty();
    // Never negative, even if the server's clock reads earlier than the recorded start. Say the
    // battle started 12 seconds ago, so sinceStart is 12000. A new battle also counts 12000 as
    // held and starts with nothing spent; a resumed one with 5000 held has spent 7000.
    const int64_t sinceStart = std::max<int64_t>(GLH::ServerTimeSeconds() - BattleData().StartTimeSeconds, 0) * 1000;
    _stateManager->InitializeTimers(-sinceStart, isNew ? sinceStart : BattleData().MillisHeld());
}

void BattleActivity::Suspend(bool isVisible) {
    engine::Device::Current().SetSleepTimeout(engine::Device::SystemSleep);
    Activity::Suspend(isVisible);
    _view->OnSuspend();
}

void BattleActivity::Leave() {
    engine::Device::Current().SetSleepTimeout(engine::Device::SystemSleep);
    // An open box has stopped the input. It is given back here, since the box itself may no longer
    // get to do so.
    HideElementsInfo();
    Activity::Leave();
    _view->Owner().SetActive(false);
    BundledHeroData::RemoveCachePins();
    Clean(true);
    // Last: cleaning gives the tiles back to the pools of its templates.
    ConfigurationManager().BattleClientConfiguration().UnloadBattleOnlyConfig();
}

bool BattleActivity::HandleBackAction() {
    // Going back asks about flight. The answer is true even when Flee does nothing because the
    // battle is over.
    Flee();
    return true;
}

}  // namespace morvik
