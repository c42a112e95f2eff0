#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/message.h"
#include "rules/hexmap/hex_map_state.h"

// What the server tells an alliance of its hex map. The members' own deeds travel as operations.

namespace morvik {

class GameProgress;

class HexMapServerToClientMessage : public ServerToClientMessage {
public:
    // Brings a client's copy up to date. False when screens need not be told: it is about a player or a cell that the
    // copy does not have.
    virtual bool ApplyTo(HexMapClientState& /*map*/, const std::string& /*ownPlayerId*/) const { return false; }

    POLYMORPHIC_MODEL(HexMapServerToClientMessage, ServerToClientMessage)
};

// Takes the place of the client's whole copy.
class HexMapPushNotification : public HexMapServerToClientMessage {
public:
    std::shared_ptr<HexMapClientState> HexMapState;  // none: there is no event
    // The player's own, until his next deed: whatever came between, he may not have heard of it.
    std::shared_ptr<FinishHexMapBattleNotification> LastBattle;

    POLYMORPHIC_MODEL(HexMapPushNotification, HexMapServerToClientMessage)
};

class StartHexMapNotification : public HexMapServerToClientMessage {
public:
    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(StartHexMapNotification, HexMapServerToClientMessage)
};

class FinishHexMapNotification : public HexMapServerToClientMessage {
public:
    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(FinishHexMapNotification, HexMapServerToClientMessage)
};

class HexMapPlayerOnlineNotification : public HexMapServerToClientMessage {
public:
    std::string PlayerId;
    bool Online = false;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapPlayerOnlineNotification, HexMapServerToClientMessage)
};

class HexMapPlayerUpdatedNotification : public HexMapServerToClientMessage {
public:
    HexMapPlayerState Player;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapPlayerUpdatedNotification, HexMapServerToClientMessage)
};

class HexMapPlayerAddedNotification : public HexMapServerToClientMessage {
public:
    HexMapPlayerState Player;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapPlayerAddedNotification, HexMapServerToClientMessage)
};

class HexMapPlayerRemovedNotification : public HexMapServerToClientMessage {
public:
    std::string MemberId;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapPlayerRemovedNotification, HexMapServerToClientMessage)
};

// For that player alone.
class HexMapPlayerEnergyAddedNotification : public HexMapServerToClientMessage {
public:
    std::string PlayerId;
    int32_t EnergyAdded = 0;
    int64_t LastEnergyUpdateTime = 0;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapPlayerEnergyAddedNotification, HexMapServerToClientMessage)
};

class HexMapPlayerMovedNotification : public HexMapServerToClientMessage {
public:
    HexMapPlayerState Player;
    std::vector<int32_t> Path;
    int32_t PointsWon = 0;
    std::optional<std::vector<HexCellState>> UpdatedCells;  // these two only for a step into the fog
    std::optional<std::vector<HexMapEventData>> EventsData;

    // Ask these with the walker's record before it is applied.
    int32_t EnergySpent(const HexMapPlayerState& before) const { return before.EnergyLeft - Player.EnergyLeft; }
    bool RefillsItems(const HexMapPlayerState& before, const GameProgress& progress) const;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapPlayerMovedNotification, HexMapServerToClientMessage)
};

class StartHexMapBattleNotification : public HexMapServerToClientMessage {
public:
    HexCellState CellState;
    HexMapPlayerState Player;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(StartHexMapBattleNotification, HexMapServerToClientMessage)
};

// Also for a battle that has timed out.
class FinishHexMapBattleNotification : public HexMapServerToClientMessage {
public:
    HexMapPlayerState Player;
    int32_t PointsWon = 0;
    HexCellState CellState;
    bool ReducedPoints = false;  // others had left less of the enemy than this battle took
    bool KeyCollected = false;
    int32_t DamageDone = 0;
    int32_t EnemiesKilled = 0;
    bool TimedOut = false;        // it was given up, or took too long, and counts for nothing
    int64_t BattleStartTime = 0;  // tells a player's battles apart
    std::optional<HexMapEventData> EventData;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(FinishHexMapBattleNotification, HexMapServerToClientMessage)
};

class HexMapChestCollectedNotification : public HexMapServerToClientMessage {
public:
    int32_t CellIndex = 0;
    std::string PlayerId;
    int32_t TreasureChestsCollected = 0;
    int32_t PointsWon = 0;
    std::optional<std::string> BlessingId;
    std::optional<HexMapEventData> EventData;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapChestCollectedNotification, HexMapServerToClientMessage)
};

class HexMapEnemyRespawnNotification : public HexMapServerToClientMessage {
public:
    HexCellState CellState;
    std::optional<HexMapEventData> EventData;

    bool ApplyTo(HexMapClientState& map, const std::string& ownPlayerId) const override;

    POLYMORPHIC_MODEL(HexMapEnemyRespawnNotification, HexMapServerToClientMessage)
};

// The game takes no notice of this and the next.
class DebugRevealHexMapNotification : public HexMapServerToClientMessage {
public:
    std::optional<std::vector<HexCellState>> UpdatedCells;

    POLYMORPHIC_MODEL(DebugRevealHexMapNotification, HexMapServerToClientMessage)
};

class DebugDonateHexMapRelicsNotification : public HexMapServerToClientMessage {
public:
    std::optional<std::vector<std::string>> BlessingIds;

    POLYMORPHIC_MODEL(DebugDonateHexMapRelicsNotification, HexMapServerToClientMessage)
};

void AddHexMapMessages();

}  // namespace morvik
