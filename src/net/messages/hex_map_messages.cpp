/*
 * Applies the server's news about the hex map to the client's copy of it, a HexMapClientState.
 * Each ApplyTo changes that state in place and returns false when it finds that a player or a cell
 * which it needs is unknown. Players and cells arrive as complete newer states, but points, energy
 * and keys as changes, so a notification must be applied exactly once and in the order of arrival.
 * AddHexMapMessages makes the types known to the family of the server's messages.
 */
#include "net/messages/hex_map_messages.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"

namespace morvik {

// The base has no fields of its own and is not added to the family; only the concrete
// notifications are.
MODEL_MEMBERS(HexMapServerToClientMessage) = {};
MODEL_MEMBERS(HexMapPushNotification) = {MEMBER(HexMapState, Optional), MEMBER(LastBattle, Optional)};
MODEL_MEMBERS(StartHexMapNotification) = {};
MODEL_MEMBERS(FinishHexMapNotification) = {};
MODEL_MEMBERS(HexMapPlayerOnlineNotification) = {MEMBER(PlayerId), MEMBER(Online)};
MODEL_MEMBERS(HexMapPlayerUpdatedNotification) = {MEMBER(Player)};
MODEL_MEMBERS(HexMapPlayerAddedNotification) = {MEMBER(Player)};
MODEL_MEMBERS(HexMapPlayerRemovedNotification) = {MEMBER(MemberId)};
MODEL_MEMBERS(HexMapPlayerEnergyAddedNotification) = {MEMBER(PlayerId), MEMBER(EnergyAdded),
                                                      MEMBER(LastEnergyUpdateTime)};
// Everything after the path is optional, so ApplyTo tests the cells and the events before using
// them.
MODEL_MEMBERS(HexMapPlayerMovedNotification) = {
    MEMBER(Player),
    MEMBER(Path),
    MEMBER(PointsWon, Optional),
    MEMBER(UpdatedCells, Optional),
    MEMBER(EventsData, Optional),
};
MODEL_MEMBERS(StartHexMapBattleNotification) = {MEMBER(CellState), MEMBER(Player)};
MODEL_MEMBERS(FinishHexMapBattleNotification) = {
    MEMBER(Player),
    MEMBER(PointsWon),
    MEMBER(CellState),
    MEMBER(ReducedPoints, Optional),
    MEMBER(KeyCollected, Optional),
    MEMBER(DamageDone, Optional),
    MEMBER(EnemiesKilled, Optional),
    MEMBER(TimedOut, Optional),
    MEMBER(BattleStartTime, Optional),
    MEMBER(EventData, Optional),
};
MODEL_MEMBERS(HexMapChestCollectedNotification) = {
    MEMBER(CellIndex),
    MEMBER(PlayerId),
    MEMBER(TreasureChestsCollected),
    MEMBER(PointsWon),
    MEMBER(BlessingId, Optional),
    MEMBER(EventData, Optional),
};
MODEL_MEMBERS(HexMapEnemyRespawnNotification) = {MEMBER(CellState), MEMBER(EventData, Optional)};
MODEL_MEMBERS(DebugRevealHexMapNotification) = {MEMBER(UpdatedCells, Optional)};
MODEL_MEMBERS(DebugDonateHexMapRelicsNotification) = {MEMBER(BlessingIds, Optional)};

void AddHexMapMessages() {
    ModelFamilyOf<ServerToClientMessage>()
        .Add<HexMapPushNotification>()
        .Add<StartHexMapNotification>()
        .Add<FinishHexMapNotification>()
        .Add<HexMapPlayerOnlineNotification>()
        .Add<HexMapPlayerUpdatedNotification>()
        .Add<HexMapPlayerAddedNotification>()
        .Add<HexMapPlayerRemovedNotification>()
        .Add<HexMapPlayerEnergyAddedNotification>()
        .Add<HexMapPlayerMovedNotification>()
        .Add<StartHexMapBattleNotification>()
        .Add<FinishHexMapBattleNotification>()
        .Add<HexMapChestCollectedNotification>()
        .Add<HexMapEnemyRespawnNotification>()
        .Add<DebugRevealHexMapNotification>()
        .Add<DebugDonateHexMapRelicsNotification>();
}

namespace {

// Never adds a player: an unknown id changes nothing and gives false. Joining the map is left to
// HexMapPlayerAddedNotification.
bool UpdateKnownPlayer(HexMapClientState& map, const HexMapPlayerState& newer) {
    const auto player = map.GetPlayer(newer.Id);
    if (player) player->Update(newer);
    return player != nullptr;
}

}  // namespace

// A campsite has refilled something of which the player could have brought more.
bool HexMapPlayerMovedNotification::RefillsItems(const HexMapPlayerState& before, const GameProgress& progress) const {
    // Needs the player's state from before ApplyTo, which hands the new one to the map. An empty
    // list of amounts left is the sign of a refill; without it the answer is false, whatever was
    // used up before.
    return Player.ItemIdToAmountLeft.Empty() &&
           GLH::Any(before.ItemIdToAmountLeft, [&](const HexMapState::Amounts::Pair& left) {
               // The cast gives null for an item of another kind, and such an entry is passed
               // over.
               const auto* item = progress.Config->Inventory->GetItem(left.Key).As<BattleItemConfiguration>();
               // What could have been brought is bounded by the inventory and by the limit for one
               // battle. With 2 left, 10 owned and a limit of 5, 2 is less than 5 and the refill
               // matters; with only 2 owned it does not, as 2 is not less than 2.
               return item &&
                      left.Value < std::min(progress.Inventory->GetItemAmount(left.Key), item->AmountLimitPerBattle);
           });
}

bool StartHexMapNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    map.StartEvent();
    return true;
}

bool FinishHexMapNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    map.Finish();
    return true;
}

bool HexMapPlayerOnlineNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    // Serves both directions: Online also says when the player has gone.
    map.MarkPlayerAsOnline(PlayerId, Online);
    return true;
}

bool HexMapPlayerUpdatedNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    return UpdateKnownPlayer(map, Player);
}

bool HexMapPlayerAddedNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    map.AddPlayer(Player);
    return true;
}

bool HexMapPlayerRemovedNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    map.RemovePlayer(MemberId);
    return true;
}

bool HexMapPlayerEnergyAddedNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    // The time belongs to the map and is taken over even if AddEnergy then returns false for the
    // player.
    map.LastEnergyUpdateTime = LastEnergyUpdateTime;
    return map.AddEnergy(EnergyAdded, PlayerId);
}

bool HexMapPlayerMovedNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    // Stops before anything else is touched, so a move by an unknown player leaves cells, history
    // and points as they were.
    if (!UpdateKnownPlayer(map, Player)) return false;
    if (UpdatedCells) {
        for (const HexCellState& cell : *UpdatedCells) map.UpdateCell(cell);
    }
    // Appended behind the known events and in the order of the message, so the history keeps its
    // sequence.
    if (EventsData) map.EventsHistory.insert(map.EventsHistory.end(), EventsData->begin(), EventsData->end());
    // An amount to add, not a new total: 30 points won on top of 100 make 130.
    map.AddPoints(Player.Id, PointsWon);
    return true;
}

bool StartHexMapBattleNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    // As with a move, the cell stays untouched if the player is unknown.
    if (!UpdateKnownPlayer(map, Player)) return false;
    map.UpdateCell(CellState);
    return true;
}

bool FinishHexMapBattleNotification::ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const {
    // The result is ignored on purpose of the flow below: the cell, the points and the events are
    // handled even for an unknown player, and the answer is true.
    UpdateKnownPlayer(map, Player);
    map.UpdateCell(CellState);
    map.AddPoints(Player.Id, PointsWon);
    // Only the player's own battle is kept for later. The map gets a copy, so it does not depend
    // on how long this notification lives, and the copy also holds values that are not applied
    // here, such as the damage done.
    if (Player.Id == ownPlayerId)
        map.PendingAttackFinishedNotification = std::make_shared<FinishHexMapBattleNotification>(*this);
    if (EventData) map.EventsHistory.push_back(*EventData);
    if (KeyCollected) {
        map.ChestKeys++;
        // The key gets an event of its own, made here from the player and the cell. It follows the
        // battle's event, which has to be appended first.
        map.EventsHistory.push_back({Player.Id, CellState.Index, HexMapEventType::TreasureKeyCollected});
    }
    return true;
}

bool HexMapChestCollectedNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    // May find nothing when the cell is not revealed on this client. The counts, points and
    // blessing are still applied, and only the result tells of it.
    const auto cell = map.GetRevealedCellWithContents(CellIndex);
    if (cell) cell->ClaimChest();
    // Opening a chest costs one key. The keys are counted down here, while the number of collected
    // chests is replaced by the server's total: with 3 keys and a total of 5, the map then has 2
    // keys and 5 chests.
    map.ChestKeys--;
    map.TreasureChestsCollected = TreasureChestsCollected;
    map.AddPoints(PlayerId, PointsWon);
    // An absent id and an empty one both mean that the chest held no blessing.
    if (!IsNullOrEmpty(BlessingId)) map.AddBlessing(*BlessingId);
    if (EventData) map.EventsHistory.push_back(*EventData);
    return cell != nullptr;
}

bool HexMapEnemyRespawnNotification::ApplyTo(HexMapClientState& map, const std::string&) const {
    // The enemy returns as part of the cell's new state, so no player has to be known and the
    // result is true.
    map.UpdateCell(CellState);
    if (EventData) map.EventsHistory.push_back(*EventData);
    return true;
}

}  // namespace morvik
