/*
 * Answers questions about an alliance's event and applies the changes to it. Players and cells
 * with contents are held by shared pointers, so what a getter returns is the live object and not a
 * snapshot. A HexMapClientState begins as a deep copy of those objects and is then kept up to
 * date, for example cell by cell through UpdateCell. Points are stored apart from the players,
 * which matters wherever the two are combined.
 */
#include "rules/hexmap/hex_map_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/common/seconds_until.h"
#include "rules/hexmap/hex_map_configuration.h"

namespace morvik {

MODEL_MEMBERS(HexMapCurrentBattleInfo) = {MEMBER(AttackerId), MEMBER(CellIndex), MEMBER(StartTime)};
MODEL_MEMBERS(HexMapState) = {
    TYPE_TAG(StateType),
    MEMBER(RevealedCellIds),
    MEMBER(RevealedCellsWithContents, MappedBy("index")),
    MEMBER(Players, MappedBy("id")),
    MEMBER(Difficulty),
    MEMBER(StartTime),
    MEMBER(Duration),
    MEMBER(Started),
    MEMBER(Finished),
    MEMBER(RewardingStartTime),
    MEMBER(Rewarded),
    MEMBER(PlayerIdToPoints),
    MEMBER(CurrentBattles, MappedBy("attackerId"), OrEmpty),
    MEMBER(TreasureChestsCollected),
    MEMBER(LastEnergyUpdateTime),
    MEMBER(BlessingsToAmounts),
    MEMBER(ChestKeys),
    MEMBER(EventsHistory),
};
MODEL_MEMBERS(HexMapClientState) = {};

// ---- reading ----

int32_t HexMapState::TimeToStart() const { return SecondsUntil(StartTime); }
int32_t HexMapState::TimeToFinish() const { return SecondsUntil(EndTime()); }

std::shared_ptr<HexMapPlayerState> HexMapState::GetPlayer(const std::string& playerId) const {
    return GLH::Lookup(Players, playerId);
}

std::shared_ptr<HexCellState> HexMapState::GetRevealedCellWithContents(int32_t cellIndex) const {
    return GLH::Lookup(RevealedCellsWithContents, cellIndex);
}

int32_t HexMapState::GetPlayerPoints(const std::string& playerId) const {
    return GLH::Lookup(PlayerIdToPoints, playerId);
}

int32_t HexMapState::GetBlessingStackCount(const std::string& blessingId) const {
    return GLH::Lookup(BlessingsToAmounts, blessingId);
}

int32_t HexMapState::GetPlayerAttackCount(const std::string& playerId, const HexCellState& cell) {
    // A cell without a table of attack times counts as never attacked.
    return cell.PlayerIdToAttackTimes ? GLH::Lookup(*cell.PlayerIdToAttackTimes, playerId) : 0;
}

int32_t HexMapState::GetTotalPoints() const {
    return GLH::Sum(PlayerIdToPoints, [](const Amounts::Pair& points) { return points.Value; });
}

int32_t HexMapState::GetActivePlayerCount() const {
    // Counts entries in the points table, so someone who has left with points is still included.
    return GLH::Count(PlayerIdToPoints, [](const Amounts::Pair& points) { return points.Value > 0; });
}

int32_t HexMapState::GetRelicChestsCollected() const {
    // AddBlessing adds one to a stack at a time, so stacks of 2 and 1 mean 3 chests.
    return GLH::Sum(BlessingsToAmounts, [](const Amounts::Pair& blessing) { return blessing.Value; });
}

int32_t HexMapState::GetRevealedCellsCount(const HexMapConfiguration& config) const {
    // Leaves out water and what was open from the beginning: 30 walkable cells revealed, 7 of them
    // at the start, give 23.
    return GLH::Count(RevealedCellIds, [&](int32_t cell) { return config.IsWalkable(cell); }) -
           config.GetStartingRevealedCells();
}

std::vector<PointsByPlayer> HexMapState::GetPointsByPlayer() const {
    std::vector<PointsByPlayer> rows;
    // Goes by the current players, so the rows can add up to less than GetTotalPoints once
    // somebody has left.
    for (const auto& [id, player] : Players) rows.push_back({player, GetPlayerPoints(id)});
    return rows;
}

// ---- changing ----

void HexMapState::AddPlayer(const HexMapPlayerState& player) {
    // Stores a new object. A pointer fetched earlier for the same id goes on showing the old one.
    Players.SetItem(player.Id, std::make_shared<HexMapPlayerState>(player));
}

bool HexMapState::RemovePlayer(const std::string& playerId) {
    // A battle is filed under its attacker and would otherwise outlive the player. The points
    // stay.
    CurrentBattles.Remove(playerId);
    return Players.Remove(playerId);
}

bool HexMapState::MarkPlayerAsOnline(const std::string& playerId, bool online) {
    const auto player = GetPlayer(playerId);
    if (player) player->IsOnline = online;
    return player != nullptr;
}

bool HexMapState::AddEnergy(int32_t energy, const std::string& playerId) {
    const auto player = GetPlayer(playerId);
    if (player) player->EnergyLeft += energy;
    return player != nullptr;
}

// The reference stays good while the dictionary keeps the entry, since the record itself lives
// behind a shared pointer.
HexCellState& HexMapState::RecordOfCell(int32_t index) {
    if (const auto cell = GetRevealedCellWithContents(index)) return *cell;
    return *RevealedCellsWithContents.Add(index, std::make_shared<HexCellState>(index));
}

HexCellState& HexMapState::RevealCellContents(const HexMapCellContents& contents) {
    RevealCell(contents.Index);
    HexCellState& cell = RecordOfCell(contents.Index);
    cell.SetContents(contents);
    return cell;
}

void HexMapState::AddPoints(const std::string& playerId, int32_t points) {
    // Zero points make no entry in the table, and a finished event keeps its score.
    if (points != 0 && !Finished) PlayerIdToPoints.SetItem(playerId, GetPlayerPoints(playerId) + points);
}

void HexMapState::AddBlessing(const std::string& blessingId) {
    BlessingsToAmounts.SetItem(blessingId, GetBlessingStackCount(blessingId) + 1);
}

// ---- a client's copy ----

HexMapClientState::HexMapClientState(const HexMapState& state) : HexMapState(state) {
    CurrentBattles.Clear();
    RewardingStartTime = 0;
    for (const auto& player : state.Players.Values()) AddPlayer(*player);
    for (const auto& [index, cell] : state.RevealedCellsWithContents) {
        RevealedCellsWithContents.SetItem(index, std::make_shared<HexCellState>(*cell));
    }
}

void HexMapClientState::UpdateCell(const HexCellState& cellState) {
    RevealCell(cellState.Index);
    // A cell without contents is only revealed, and a record already kept for it is left as it is.
    if (cellState.HasContents()) RecordOfCell(cellState.Index).UpdateFrom(cellState);
}

std::vector<PointsByPlayer> HexMapClientState::GetLeaderboard() const {
    std::vector<PointsByPlayer> rows = GetPointsByPlayer();
    // The stable sort leaves ties in the order of Players: 5, 9, 5 becomes 9, then the first 5,
    // then the second.
    std::stable_sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.Points > b.Points; });
    return rows;
}

}  // namespace morvik
