/*
 * Answers questions about the alliance's hex map event, passes the player's own moves and battles
 * to the progress manager, and turns server pushes into changes of HexMapState and events for
 * listeners. HexMapEventCreated is the gate for nearly all of it: without a map that counts,
 * queries fall back to false, null or 0 and incremental pushes are ignored. A full push replaces
 * the map, while the others are applied to it before their event fires.
 */
#include "client/alliance/alliance_handlers.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/cached_pref.h"
#include "net/messages/hex_map_messages.h"

namespace morvik {

// ---- how the event stands ----

bool AllianceManager::HexMapEventCreated() const {
    // A map that has timed out stops counting only while it is still the one held in _beforeLogin.
    // A different map that times out still counts as created, so HexMapEventFinished can report it
    // as finished.
    return CurrentAlliance && HexMapState && !(HexMapState == _beforeLogin.HexMap && HexMapState->TimeOut());
}

std::shared_ptr<HexMapPlayerState> AllianceManager::HexMapPlayer() const {
    // Null both when no map counts and when the own player is not on it.
    return HexMapEventCreated() ? HexMapState->GetPlayer(OwnId()) : nullptr;
}

bool AllianceManager::HexMapEventStarted() const { return HexMapEventCreated() && HexMapState->Started; }

bool AllianceManager::HexMapEventFinished() const {
    // Running out of time is enough; the Finished flag need not have arrived.
    return HexMapEventCreated() && (HexMapState->Finished || HexMapState->TimeOut());
}

int32_t AllianceManager::HexMapEventTimeLeft() const {
    // Relies on TimeOfHexMapEventActive being true only when there is a HexMapState to read.
    return TimeOfHexMapEventActive() ? HexMapState->TimeToFinish() : 0;
}

int32_t AllianceManager::HexMapEnergyLeft() const {
    const std::shared_ptr<HexMapPlayerState> player = HexMapEventStarted() ? HexMapPlayer() : nullptr;
    return player ? player->EnergyLeft : 0;
}

bool AllianceManager::HexMapEventUnseen() const {
    // Compares the stored time with the start of this event: with 1000 stored and a start at 2000
    // it is unseen, and once 2000 is stored it is seen. Nothing is stored here.
    return TimeOfHexMapEventActive() && CachedPrefLong(LastSeenHexMapKey).Value() < HexMapState->StartTime;
}

// ---- the player's own deeds ----

void AllianceManager::HexMapMovePlayer(std::vector<int32_t> path, OnError onError) {
    // HexMapState is not touched here; a move shows on the map when its notification reaches
    // OnHexMapMove.
    _progressManager->HexMapMovePlayer(std::move(path), std::move(onError));
}

void AllianceManager::StartHexMapAttack(const HexCellState& hexCell, const std::vector<HexMapTeamMember>& teamMembers,
                                        const Amounts& battleItemIds, const Amounts& blessings, Action onSuccess,
                                        OnError onError) {
    _progressManager->StartHexMapBattle(hexCell, teamMembers, battleItemIds, blessings, std::move(onSuccess),
                                        std::move(onError));
}

void AllianceManager::FinishHexMapAttack(int64_t battleTimeMillis) {
    _progressManager->FinishBattle({}, battleTimeMillis, false);
}

void AllianceManager::CollectHexMapChest(OnError onError) { _progressManager->CollectHexMapChest(std::move(onError)); }

// ---- what the server tells ----

// Applies the message while there is a map, and announces it unless it is about somebody or something unknown.
template <class Message, class Handler>
void AllianceManager::OnHexMapPush(Handler announce) {
    // The gate is tested first, so ApplyTo always has a map to work on. The message is applied
    // before announce runs, so listeners read the new state; if ApplyTo returns false there is no
    // event.
    OnPush<Message>([this, announce](const Message& push) {
        if (HexMapEventCreated() && push.ApplyTo(*HexMapState, OwnId())) announce(push);
    });
}

void AllianceManager::HandleHexMapMessages() {
    // Registered without the gate, because this push may bring the very first map. It may also
    // bring none, which clears the old one, and OnHexMapChanged fires either way.
    OnPush<HexMapPushNotification>([this](const auto& push) {
        if (!CurrentAlliance) return;
        HexMapState = push.HexMapState;
        // LastBattle travels beside the map in the message, so it has to be copied into the new
        // state before listeners look at it.
        if (HexMapState) HexMapState->PendingAttackFinishedNotification = push.LastBattle;
        OnHexMapChanged.Fire();
    });
    OnHexMapPush<StartHexMapNotification>([this](const auto&) { OnHexMapStarted.Fire(); });
    OnHexMapPush<FinishHexMapNotification>([this](const auto&) {
        // Marked before the event, so listeners run with the member data already known to be
        // stale.
        MarkAllianceMembersAsDirty();
        OnHexMapFinished.Fire();
    });
    OnHexMapPush<HexMapPlayerOnlineNotification>(
        [this](const auto& push) { OnHexMapPlayerOnlineStatusChanged.Fire(push.PlayerId, push.Online); });
    OnHexMapPush<HexMapPlayerUpdatedNotification>(
        [this](const auto& push) { OnHexMapPlayerUpdated.Fire(push.Player.Id); });
    OnHexMapPush<HexMapPlayerRemovedNotification>(
        [this](const auto& push) { OnHexMapPlayerRemoved.Fire(push.MemberId); });
    // The empty handlers still matter: OnHexMapPush applies the message to the map, and only the
    // event is left out.
    OnHexMapPush<HexMapPlayerAddedNotification>([](const auto&) {});
    OnHexMapPush<DebugRevealHexMapNotification>([](const auto&) {});
    OnHexMapPush<DebugDonateHexMapRelicsNotification>([](const auto&) {});
    OnHexMapPush<HexMapPlayerEnergyAddedNotification>(
        [this](const auto& push) { OnHexMapPlayerEnergyChanged.Fire(push.PlayerId); });
    // Not registered through OnHexMapPush, which would apply the move before its cost could be
    // worked out.
    OnPush<HexMapPlayerMovedNotification>([this](const auto& push) { OnHexMapMove(push); });
    OnHexMapPush<StartHexMapBattleNotification>(
        [this](const auto& push) { OnHexMapPlayerAttackStarts.Fire(push.CellState.Index, push.Player.Id); });
    OnHexMapPush<FinishHexMapBattleNotification>([this](const auto& push) {
        OnHexMapPlayerAttackFinishes.Fire(push.CellState.Index, push.Player.Id, push.KeyCollected);
    });
    OnHexMapPush<HexMapChestCollectedNotification>([this](const auto& push) {
        // A chest without a blessing is announced with an empty blessing id.
        OnHexMapChestCollected.Fire(push.CellIndex, push.PlayerId, push.BlessingId.value_or(""));
    });
    OnHexMapPush<HexMapEnemyRespawnNotification>(
        [this](const auto& push) { OnHexMapEnemyRespawn.Fire(push.CellState); });
}

void AllianceManager::OnHexMapMove(const HexMapPlayerMovedNotification& move) {
    const std::shared_ptr<HexMapPlayerState> walker =
        HexMapEventCreated() ? HexMapState->GetPlayer(move.Player.Id) : nullptr;
    if (!walker) return;
    // Both this and the path cost compare the move with the walker as it stood before, so they
    // must be worked out ahead of ApplyTo. Without valid game progress itemsRefilled is false and
    // CurrentProgress is not read.
    const bool itemsRefilled =
        _progressManager->HasValidGameProgress() && move.RefillsItems(*walker, _progressManager->CurrentProgress());
    const int32_t pathCost = move.EnergySpent(*walker);
    move.ApplyTo(*HexMapState, OwnId());
    OnHexMapPlayerMoved.Fire(move.Player.Id, move.Path, pathCost,
                             move.UpdatedCells.value_or(std::vector<HexCellState>()), itemsRefilled);
}

}  // namespace morvik
