/*
 * Connects the alliance manager to code that asks through static hooks instead of holding the
 * manager. GiveAnswers, called near the end of Initialize, installs the answering functions and
 * passes the manager's many events on as a few shared signals. OnDestroyed takes back those hooks
 * that hold a bare pointer to the manager.
 */
#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/alliance_battle_status.h"
#include "client/services/feature_status.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/common/glh.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

void AllianceManager::GiveAnswers() {
    FeatureStatus::Alliance.Answer = [this] { return Status(); };
    AllianceBattleStatus::Current.Answer = [this] {
        // The pointers own nothing: a later push may replace the titan or the war, so they are for
        // use at once and not for keeping.
        return AllianceBattleStatus{CurrentTitan().get(), WarPlayer().get(), WarStarted()};
    };
    AllianceBattleStatus::WorthOf = [this](const AllianceWarPlayer& enemy) {
        // False stands for isAlly: the defender is on the enemy's side.
        return WarEnemyWorth{GetAllianceWarBattlePoints(enemy.Id, false),
                             GetAllianceWarVictoryBonusPoints(enemy.Id, false)};
    };
    // OnDestroyed leaves this hook in place, so it holds a handle and answers false once the
    // manager is gone.
    _progressManager->IsAllianceBattleOpen = [self = engine::Handle(*this)](const BattleData& battle) {
        return self && self->IsBattleOpen(battle);
    };

    // These callbacks capture nothing of the manager, so there is no subscription to keep or end.
    OnCurrentAllianceChange.SubscribeForever(
        [](bool isDifferent) { FeatureStatus::AllianceChanged.Fire(isDifferent); });
    OnAllianceDisconnected.SubscribeForever([] { FeatureStatus::AllianceDisconnected.Fire(); });
    // Four events become one signal; its listeners learn that something changed, not what.
    for (Event<>* change : {&OnWarChanged, &OnWarStarted, &OnWarFinished, &OnWarLivesChanged}) {
        change->SubscribeForever([] { FeatureStatus::WarChanged.Fire(); });
    }
    for (Event<>* change : {&OnHexMapChanged, &OnHexMapStarted, &OnHexMapFinished}) {
        change->SubscribeForever([] { FeatureStatus::HexMapChanged.Fire(); });
    }
}

// Each hook emptied here captured this directly and would otherwise call into a dead object.
void AllianceManager::OnDestroyed() {
    FeatureStatus::Alliance.Answer = {};
    AllianceBattleStatus::Current.Answer = {};
    AllianceBattleStatus::WorthOf = {};
    _subscriptions.clear();
}

// Puts the state together anew on each question. HexMap is a borrowed pointer, and AllianceId is
// empty without an alliance.
AllianceStatus AllianceManager::Status() const {
    return {.AllianceId = CurrentAlliance ? std::optional(CurrentAlliance->Id) : std::nullopt,
            .TemporarilyDisabled = AllianceTemporarilyDisabled,
            .ShowWarIndicator = ShouldShowWarIndicator(),
            .WarRunning = WarStarted() && !WarFinished(),
            .WarOn = WarCreatedButNotEnded(),
            .WarSpectator = IsWarSpectator(),
            .WarEnergy = WarEnergyLeft(),
            .HexMapCreated = HexMapEventCreated(),
            .HexMapRunning = TimeOfHexMapEventActive(),
            .HexMapUnseen = HexMapEventUnseen(),
            .EligibleForHexMap = AllianceJoined(),
            .HexMapSpectator = IsHexMapEventSpectator(),
            .HexMapEnergy = HexMapEnergyLeft(),
            .HexMapTimeLeft = HexMapEventTimeLeft(),
            .HexMap = HexMapState.get()};
}

bool AllianceManager::IsBattleOpen(const BattleData& battle) const {
    if (battle.BattleType() == BattleType::AllianceWar) return TimeOfWarActive();
    if (battle.BattleType() == BattleType::HexMap) return TimeOfHexMapEventActive();
    // Every other type of battle is judged as a titan battle: it is open only while the same titan
    // is still the current one and is hunted by the server's clock.
    const std::shared_ptr<TitanState> titan = CurrentTitan();
    return titan && titan->Id == battle.TitanId() && titan->IsHunted(GLH::ServerTimeSeconds());
}

}  // namespace morvik
