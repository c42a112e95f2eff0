#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/hex_map_messages.h"
#include "rules/hexmap/hex_map_persisted_state.h"

namespace morvik {

class HexMapBattleResult;
class LogicConfiguration;

// Whoever runs an alliance's event: stores it, and reaches its members.
class IHexMapControllerContext {
public:
    virtual ~IHexMapControllerContext() = default;

    virtual void SendMessage(const std::string& playerId, const HexMapServerToClientMessage& message) = 0;
    virtual void SendMessageToAll(const HexMapServerToClientMessage& message) = 0;
    virtual void SendAllianceEvent(const std::string& eventType, const std::string& text) = 0;
    virtual void RequestImmediateSave() = 0;
    virtual void LogDebug(const std::string& message) = 0;
    virtual void LogWarning(const std::string& message) = 0;
};

// The rules of one alliance's event on the hex map, by the server's clock. Every change that members must see is sent
// when it happens. The rewards at the end are its host's. One thread at a time.
class HexMapController {
public:
    static constexpr int64_t BattleTimeOutSafetyMarginSeconds = 30;

    // Everybody is offline at first. The context must outlive the controller.
    HexMapController(IHexMapControllerContext& context, std::shared_ptr<HexMapPersistedState> state,
                     std::shared_ptr<const LogicConfiguration> logicConfiguration);

    const HexMapPersistedState& State() const { return *_state; }

    bool Tick();  // true once the event is over

    // ---- members ----

    void AddPlayer(const HexMapPlayerState& player);
    void RemoveHexMapPlayer(const std::string& memberId);
    void UpdatePlayerData(const PlayerData& playerData);
    void UpdateMemberRank(const std::string& playerId, AllianceRank rank);
    HexMapPushNotification PlayerConnected(const std::string& playerId);
    void PlayerDisconnected(const std::string& playerId) { SetOnline(playerId, false); }

    // ---- their deeds; a text is the key of a refusal, or empty ----

    std::string MovePlayer(const std::string& playerId, const std::vector<int32_t>& path);
    std::string StartBattle(const std::string& playerId, const HexMapState::Team& attackingTeamMembers,
                            const HexMapState::Amounts& items, const HexMapState::Amounts& blessings);
    // A negative time earns no bonus. What the battle had brought before counts once.
    void HandleFinishBattle(const std::string& playerId, const HexMapBattleResult& battleResult,
                            int64_t battleTimeMillis, const FinishHexMapBattleNotification& before = {});
    std::string CollectChest(const std::string& playerId);

    // For development; the host decides who may.
    void DebugRevealHexMap();
    void DebugDonateHexMapRelics();

private:
    const HexMapConfiguration& Rules() const;

    void RefillEnergies(int64_t now);
    void RespawnHordes(int64_t now);
    void ExpireBattles(int64_t now);
    void FinishEvent();

    std::shared_ptr<HexMapPlayerState> FindForUpdate(const std::string& playerId, const char* what);
    void SendPlayerUpdated(const HexMapPlayerState& player);
    void SetOnline(const std::string& playerId, bool online);

    void Explore(int32_t cellIndex, const std::string& playerId, HexMapPlayerMovedNotification& move);
    void Discover(int32_t cellIndex, const std::string& playerId, HexMapPlayerMovedNotification& move);
    void RevealWaterAround(int32_t cellIndex, HexMapPlayerMovedNotification& move);
    std::optional<HexMapEventType> RevealCellContents(int32_t cellIndex);
    HexCellState CellAsShown(int32_t cellIndex) const;
    HexMapEventData Record(const std::string& playerId, int32_t cellIndex, HexMapEventType type);

    void DamageTitan(HexCellState& cell, FinishHexMapBattleNotification& outcome) const;
    int32_t ThinHorde(HexCellState& cell, FinishHexMapBattleNotification& outcome);
    int32_t TimeBonusPerMil(int32_t killed, int64_t battleTimeMillis) const;

    IHexMapControllerContext& _context;
    std::shared_ptr<HexMapPersistedState> _state;
    std::shared_ptr<const LogicConfiguration> _logicConfiguration;
};

}  // namespace morvik
