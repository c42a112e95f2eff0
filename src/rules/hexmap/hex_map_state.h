#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/hexmap/hex_cell_state.h"
#include "rules/hexmap/hex_map_player_state.h"

namespace morvik {

class FinishHexMapBattleNotification;
class HexMapConfiguration;
class LogicConfiguration;

MORVIK_ENUM(HexMapStateType, Client, Server)

class HexMapCurrentBattleInfo {
public:
    std::string AttackerId;
    int32_t CellIndex = 0;
    int64_t StartTime = 0;

    MODEL(HexMapCurrentBattleInfo)
};

struct PointsByPlayer {
    std::shared_ptr<HexMapPlayerState> Player;
    int32_t Points = 0;
};

// What a check says of an action. A refusal has the key of its text, and only what was found out before it.
struct HexMapAction {
    std::string Error;
    std::shared_ptr<HexMapPlayerState> Player;
    std::shared_ptr<HexCellState> Cell;  // of a battle or a chest
    int32_t EnergyCost = 0;

    explicit operator bool() const { return Error.empty(); }
};

// One alliance's event on the hex map. The server has the true one (hex_map_persisted_state.h); a client gets a copy
// when it connects, which only the server's pushes change. Times are by the server's clock.
class HexMapState {
public:
    using Amounts = IndexedDictionary<std::string, int32_t>;
    using Team = std::vector<HexMapTeamMember>;

    virtual ~HexMapState() = default;
    virtual HexMapStateType StateType() const = 0;

    OrderedSet<int32_t> RevealedCellIds;
    IndexedDictionary<int32_t, std::shared_ptr<HexCellState>> RevealedCellsWithContents;
    IndexedDictionary<std::string, std::shared_ptr<HexMapPlayerState>> Players;
    int32_t Difficulty = 0;
    int64_t StartTime = 0;
    int64_t Duration = 0;
    bool Started = false;
    bool Finished = false;
    int64_t RewardingStartTime = 0;
    bool Rewarded = false;                                                   // the results screen has shown them
    Amounts PlayerIdToPoints;                                                // who leaves, leaves the points
    IndexedDictionary<std::string, HexMapCurrentBattleInfo> CurrentBattles;  // by attacker; only on the server
    int32_t TreasureChestsCollected = 0;
    int64_t LastEnergyUpdateTime = 0;
    Amounts BlessingsToAmounts;
    int32_t ChestKeys = 0;
    std::vector<HexMapEventData> EventsHistory;  // the oldest first

    int64_t EndTime() const { return StartTime + Duration; }
    int32_t TimeToStart() const;  // this and the next never below 0
    int32_t TimeToFinish() const;
    bool TimeOut() const { return TimeToFinish() < 1; }
    bool HasBlessings() const { return !BlessingsToAmounts.Empty(); }

    // Null or 0 for what is not there.
    std::shared_ptr<HexMapPlayerState> GetPlayer(const std::string& playerId) const;
    std::shared_ptr<HexCellState> GetRevealedCellWithContents(int32_t cellIndex) const;
    int32_t GetPlayerPoints(const std::string& playerId) const;
    int32_t GetBlessingStackCount(const std::string& blessingId) const;
    static int32_t GetPlayerAttackCount(const std::string& playerId, const HexCellState& cell);

    int32_t GetTotalPoints() const;
    int32_t GetActivePlayerCount() const;  // who have points
    int32_t GetRelicChestsCollected() const;
    int32_t GetRevealedCellsCount(const HexMapConfiguration& config) const;  // land that the alliance has explored
    std::vector<PointsByPlayer> GetPointsByPlayer() const;

    // ---- where one may walk ----

    bool IsCellRevealed(int32_t index) const { return RevealedCellIds.Contains(index); }
    bool IsCellUnlocked(int32_t cellIndex, const HexMapConfiguration& config) const;
    bool IsCellReachable(int32_t cellIndex, const HexMapConfiguration& config) const;
    bool BlockedByNearbyEnemy(int32_t cellIndex, const HexMapConfiguration& mapConfig) const;
    int32_t GetMoveCost(const HexMapConfiguration& config, const std::vector<int32_t>& path) const;

    // ---- the checks that client and server both make; a path begins with the player's own cell ----

    HexMapAction CanMove(const HexMapConfiguration& config, const std::string& playerId,
                         const std::vector<int32_t>& path) const;
    HexMapAction CanStartAttack(const HexMapConfiguration& config, const std::string& playerId) const;  // any team
    HexMapAction CanStartAttack(const HexMapConfiguration& config, const std::string& playerId, const Team& team,
                                const Amounts& items, const Amounts& blessings) const;
    HexMapAction CanCollectChest(const std::string& playerId) const;
    static int32_t GetAttackEnergyCost(const HexMapConfiguration& config, const std::string& playerId,
                                       const HexCellState& cell);
    bool IsTeamValid(const HexMapPlayerState& attacker, const Team& team, const Amounts& items,
                     const Amounts& blessings) const;
    static bool IsTeamAlive(const HexMapPlayerState& attacker, const Team& team);

    // ---- changes; those that answer false know no such player ----

    void StartEvent() { Started = true; }
    void Finish() { Finished = true; }
    void AddPlayer(const HexMapPlayerState& player);  // replaces one of that id
    bool RemovePlayer(const std::string& playerId);
    bool MarkPlayerAsOnline(const std::string& playerId, bool online);
    bool AddEnergy(int32_t energy, const std::string& playerId);
    void RevealCell(int32_t index) { RevealedCellIds.Add(index); }
    HexCellState& RevealCellContents(const HexMapCellContents& contents);
    void AddPoints(const std::string& playerId, int32_t points);  // not after the end
    void AddBlessing(const std::string& blessingId);
    // Enemies and blessings that new rules do not know give way to others. True if that shows.
    virtual bool ReplaceWhatHasGone(const LogicConfiguration& rules);

protected:
    HexCellState& RecordOfCell(int32_t index);  // made when there is none

private:
    HexMapAction BeginAction(const std::string& playerId) const;
    bool IsPathWalkable(const HexMapConfiguration& config, const std::vector<int32_t>& path) const;

    POLYMORPHIC_MODEL(HexMapState)
};

class HexMapClientState : public HexMapState {
public:
    HexMapClientState() = default;
    explicit HexMapClientState(const HexMapState& state);  // a copy of its own, of all that a member may know

    HexMapStateType StateType() const override { return HexMapStateType::Client; }

    // The end of the player's own last battle, until the screen has shown it. Does not travel.
    std::shared_ptr<const FinishHexMapBattleNotification> PendingAttackFinishedNotification;

    void UpdateCell(const HexCellState& cellState);
    std::vector<PointsByPlayer> GetLeaderboard() const;

    // A shortest walk over revealed land, with both ends; only its last step may go into the fog.
    std::optional<std::vector<int32_t>> FindPath(int32_t fromCellIndex, int32_t toCellIndex,
                                                 const HexMapConfiguration& hexMapConfig) const;

    POLYMORPHIC_MODEL(HexMapClientState, HexMapState)
};

}  // namespace morvik
