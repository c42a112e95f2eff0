#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager_core.h"
#include "client/session/server_connector_core.h"
#include "core/json/json_handler.h"
#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "engine/device/engine_log.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/state/root_operations.h"

// The start, the frame, and what follows a new state or configuration.

namespace morvik {

namespace {

// Under the rules that have just come, and by which it has not been played yet.
bool CanGoOn(const std::shared_ptr<BattleData>& battle, ConfigurationManager& newRules) {
    const bool isLost = battle->RevivalAllowed() && battle->Logic->AliveHeroCount() == 0;  // it offers to fight on
    if (battle->Logic->IsBattleFinished() && !isLost) return false;
    if (battle->BattleConfigId != newRules.ActiveConfigAndId().BattleConfigId) return false;
    try {
        Clone(battle)->ReplayIfNeeded(newRules.LogicConfiguration());
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

}  // namespace

GameProgressManagerCore::GameProgressManagerCore() = default;
GameProgressManagerCore::~GameProgressManagerCore() = default;

void GameProgressManagerCore::Start(ProgressSurroundings surroundings) {
    ServerConnectorCore& server = *surroundings.Server;
    server.HandleMainServiceMessage<PendingOperationsNotification>(
        [this](const PendingOperationsNotification& notification) { AddPendingOperations(notification); });
    // The server sends all that is open after every login.
    _connectionChanged = server.OnMainServiceConnectionChanged.Subscribe([this](bool) { _pendingOperations.clear(); });
    _configurationUpdated =
        surroundings.Configuration->OnConfigurationUpdated.Subscribe([this] { OnConfigurationUpdated(); });
    // Before the saved state is loaded nobody knows what it holds. The configuration may outlive the manager.
    surroundings.Configuration->RulesInUse = [this, alive = std::weak_ptr(_alive)] {
        if (alive.expired()) return false;
        return LiveProgress() ? LiveProgress()->Battling->CurrentBattle() != nullptr
                              : CurrentState() == SynchronizerState::NotInitialized;
    };
    // After the start nobody plays yet: an open battle meets the new rules before it is resumed.
    OnProgressSet.SubscribeForever(
        [configuration = surroundings.Configuration, isFirst = true](const auto&...) mutable {
            if (std::exchange(isFirst, false) && configuration->CanApplyPendingConfigUpdate())
                configuration->ActivatePendingConfig();
        });
    StartSynchronizing(std::move(surroundings));
}

void GameProgressManagerCore::Update(bool tapped) {
    Synchronize();
    if (_continuationHasEnded && !WaitsForContinuation()) {
        _continuationHasEnded = false;
        OnContinuationEnded.Fire();
    }
    if (!HasValidGameProgress()) return;
    if (tapped) KeepAlive();
    if (!Surroundings().Screens || !Surroundings().Screens->PauseGameTime()) UpdateGameProgress();
}

bool GameProgressManagerCore::IsConfigAndProgressReady() const {
    const ConfigurationManager& configuration = *Surroundings().Configuration;
    return Surroundings().Server->MainServiceConnected() && configuration.Loaded() &&
           !configuration.HasPendingConfig() && HasValidGameProgress();
}

void GameProgressManagerCore::UpdateGameProgress() {
    if (_currentlyAppliedOperation) {
        engine::EngineLog::Write(LogKind::Error, "Attempted CatchUp while applying operation " +
                                                     _currentlyAppliedOperation->ToString() + "/" +
                                                     std::to_string(_currentlyAppliedOperation->Hash) + ".");
        return;
    }
    UpdateConfiguration();
    if (CurrentProgress().Battling->BattleReplayFailed()) CountInterruptedBattle();
    const int64_t serverTime = GameTime::ServerTimeSeconds();
    const int64_t delta = serverTime - CurrentProgress().Time;
    if (delta < MinTimeDeltaAllowed) {
        Logging::LogWarning("ServerTime is way too much in the past (" + std::to_string(delta) + "), resyncing");
        Confuse();
    }
    if (delta <= 0) return;

    ApplyContinuationIfNeeded();
    ChangeProgress([serverTime](GameProgress& state) { state.CatchUp(serverTime); });
    if (HasPendingOperations() && PlayerActivelyPlaying()) {
        if (Surroundings().Screens && _pendingOperations.front()->TriggersUI()) {
            Surroundings().Screens->QueuePendingOperationPopup([this] { ApplyNextPendingOperations(); });
        } else {
            ApplyNextPendingOperations();
        }
    }
    ProcessPendingEvents();
    OnTick.Fire();
}

void GameProgressManagerCore::TriggerFullRefresh() {
    _versionOfBattleStart = 0;
    ResetContinuation();
    ProgressSynchronizer::TriggerFullRefresh();
}

void GameProgressManagerCore::PostProgressSet(UpdateProgressReason reason) {
    _progressBroken = false;  // a server may replace it and say that nothing has changed
    if (reason != UpdateProgressReason::NotChanged) {
        _pendingOperations.clear();
        _versionOfBattleStart = 0;
        ResetContinuation();
    }
    UpdateConfiguration();
    FinishPendingBattleIfNeeded(false);
    AutoUpdateProgressIfNeeded();
    OnProgressSet.Fire(CurrentProgress(), reason);
    OnRenewed.Fire();
}

void GameProgressManagerCore::OnConfigurationUpdated() {
    if (!LiveProgress() || _progressBroken) return;
    const std::shared_ptr<BattleData>& battle = CurrentProgress().Battling->BattleData;
    if (HasValidGameProgress() && battle && battle->Initialized() && !CanGoOn(battle, *Surroundings().Configuration)) {
        CountInterruptedBattle();  // by the rules that it was fought under
    }
    UpdateConfiguration();
    AutoUpdateProgressIfNeeded();
}

// The rules stay while a battle is being played. The log names new ones before the first operation that was computed
// with them, or the server would compute another result.
void GameProgressManagerCore::UpdateConfiguration() {
    ConfigurationManager& configuration = *Surroundings().Configuration;
    const bool inUse = configuration.RulesInUse && configuration.RulesInUse();
    if (!inUse && configuration.CanApplyPendingConfigUpdate()) configuration.ActivatePendingConfig();
    std::shared_ptr<const LogicConfiguration> rules = configuration.LogicConfiguration();
    if (rules != CurrentProgress().Config)
        ChangeProgress([&](GameProgress& state) { state.Init(std::move(rules), false); });
    const int32_t configId = configuration.ActiveConfigAndId().ConfigId();
    if (configId != CurrentProgress().ConfigId) Apply(std::make_shared<ConfigUpdatedOperation>(configId));
}

}  // namespace morvik
