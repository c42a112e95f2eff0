#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/random/deterministic_random.h"
#include "rules/hexmap/hex_map_state.h"

namespace morvik {

class BattleConfiguration;

// The event as the server keeps it, with all that the fog hides.
class HexMapPersistedState : public HexMapState {
public:
    HexMapPersistedState() = default;
    // A new event, without players. The generator places things; the seed orders the blessings alike for all alliances.
    // Fails with a GameLogicException when the map has no room for what it should hide.
    HexMapPersistedState(const HexMapConfiguration& mapConfig, const BattleConfiguration& battleConfig,
                         int64_t startTime, int64_t duration, int32_t allianceTitanLevel, IRandom& random,
                         int32_t randomSeedForAllAlliances, int64_t rewardingStartTime, std::string eventId);

    HexMapStateType StateType() const override { return HexMapStateType::Server; }

    std::vector<HexCellState> HordeCellsToRespawn;  // as they were when defeated
    IndexedDictionary<int32_t, HexMapCellContents> CellContents;
    std::optional<std::string> EventId;

    void ClearOnlinePlayers();
    bool CollectKeyIfNeeded(const HexCellState& cell);
    bool ReplaceWhatHasGone(const LogicConfiguration& rules) override;

private:
    std::vector<int32_t> RevealStart(const HexMapConfiguration& mapConfig);
    void GenerateCellContents(const std::vector<int32_t>& cells, const HexMapConfiguration& mapConfig,
                              const BattleConfiguration& battleConfig, IRandom& random,
                              int32_t randomSeedForAllAlliances);
    bool TryGenerateCellContents(const std::vector<int32_t>& cells, const HexMapConfiguration& mapConfig,
                                 const BattleConfiguration& battleConfig, IRandom& random,
                                 int32_t randomSeedForAllAlliances);

    POLYMORPHIC_MODEL(HexMapPersistedState, HexMapState)
};

}  // namespace morvik
