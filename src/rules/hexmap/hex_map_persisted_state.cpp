/*
 * Builds a new event and decides what the fog hides. The constructor sets times and difficulty,
 * reveals the start area and passes the remaining land to GenerateCellContents, which repeats
 * whole random tries until one fits, or throws. A try is a Placement that puts down titans,
 * hordes, treasure chests and relic chests in that order, drawing from shrinking Candidates lists
 * and writing straight into CellContents. Later, CollectKeyIfNeeded takes a key out of those
 * contents and adds it to ChestKeys.
 */
#include "rules/hexmap/hex_map_persisted_state.h"

#include "core/support/logging.h"
#include "rules/battle/characters/blessings/blessing_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/hexmap/hex_map_configuration.h"

namespace morvik {

MODEL_MEMBERS(HexMapPersistedState) = {
    MEMBER(HordeCellsToRespawn),
    MEMBER(CellContents, MappedBy("index")),
    MEMBER(EventId, Optional),
};

namespace {

constexpr int32_t MaxGenerationTries = 1000;
constexpr int32_t CopiesOfEachBlessing = 3;

// Within so many steps of the first there is none of the second.
constexpr int32_t TitanToTitan = 10;
// The limit itself is still too near: with 3, the closest horde is 4 steps from a titan.
constexpr int32_t TitanToHorde = 3;
constexpr int32_t HordeToHorde = 5;
constexpr int32_t ChestToChest = 4;

// Cells that are still free for one kind of thing.
class Candidates {
public:
    Candidates(std::vector<int32_t> cells, const HexMapConfiguration& map) : _cells(std::move(cells)), _map(map) {}

    bool Empty() const { return _cells.empty(); }
    // Needs at least one cell left, so Hide asks Empty first.
    int32_t Pick(IRandom& random) const { return At(_cells, random.NextInt(static_cast<int32_t>(_cells.size()))); }
    void RemoveAround(int32_t centre, int32_t distance) {
        std::erase_if(_cells, [&](int32_t cell) { return _map.HexCoordinatesDistance(centre, cell) <= distance; });
    }

private:
    std::vector<int32_t> _cells;
    const HexMapConfiguration& _map;
};

// Goes round the list: with three ids, turns 0 to 4 give the entries 0, 1, 2, 0, 1.
const std::string& InTurn(const std::vector<std::string>& ids, int32_t turn) {
    return At(ids, Mod(turn, static_cast<int32_t>(ids.size())));
}

// Of all blessings that summon minions there is only one.
std::vector<std::string> BlessingPool(const HexMapConfiguration& mapConfig, const BattleConfiguration& battleConfig) {
    // For ids A, M, N, where M and N summon minions, the passes give A, M, then A, then A. N never
    // gets in, because hasMinion outlasts the passes.
    std::vector<std::string> pool;
    bool hasMinion = false;
    for (int32_t pass = 0; pass < CopiesOfEachBlessing; pass++) {
        for (const std::string& id : mapConfig.BlessingIds) {
            const bool isMinion = GLH::Resolve(id, battleConfig.Blessings)->Blessing() == BlessingType::MinionOverTime;
            if (!(isMinion && hasMinion)) pool.push_back(id);
            hasMinion |= isMinion;
        }
    }
    return pool;
}

// One try at hiding everything. Each step answers false when it runs out of room.
struct Placement {
    const HexMapConfiguration& Map;
    IRandom& Random;
    IndexedDictionary<int32_t, HexMapCellContents>& Contents;
    Candidates ForTitans, ForHordes, ForChests;

    // Takes a random free cell, strikes out its surroundings for the same kind of thing and
    // returns the stored entry for the caller to fill in. Null means that no cell was left.
    // Callers finish with the pointer before they hide the next thing.
    HexMapCellContents* Hide(Candidates& candidates, int32_t keptClear) {
        if (candidates.Empty()) return nullptr;
        HexMapCellContents contents;
        contents.Index = candidates.Pick(Random);
        candidates.RemoveAround(contents.Index, keptClear);
        // Distance 0 strikes out just this cell, so a chest may stand next to an enemy but not on
        // its cell.
        ForChests.RemoveAround(contents.Index, 0);
        return &Contents.Add(contents.Index, contents);
    }

    bool HideTitans() {
        for (int32_t i = 0; i < Map.TitanEnemiesCount; i++) {
            HexMapCellContents* const titan = Hide(ForTitans, TitanToTitan);
            if (!titan) return false;
            titan->EnemyId = InTurn(Map.TitanEnemyIds, i);
            titan->HasKey = true;
            // Hordes draw from a list of their own, which Hide leaves alone here. This has to
            // happen before HideHordes, or a horde could land on a titan or beside it.
            ForHordes.RemoveAround(titan->Index, TitanToHorde);
        }
        return true;
    }

    // With the titans' keys, there is one for each chest.
    bool HideHordes(int32_t difficulty) {
        // With 6 treasure chests, 4 relic chests and 3 titans, 7 keys are left for hordes, and the
        // first 7 hordes get them. With only 5 hordes, all 5 carry one, and HideTreasures makes up
        // for the difference.
        const int32_t keys = Map.TreasureChestsCount + Map.RelicChestsCount - Map.TitanEnemiesCount;
        for (int32_t i = 0; i < Map.HordeEnemiesCount; i++) {
            HexMapCellContents* const horde = Hide(ForHordes, HordeToHorde);
            if (!horde) return false;
            horde->LevelId = LevelId(InTurn(Map.HordeLevelIds, i), difficulty);
            horde->HasKey = i < keys;
        }
        return true;
    }

    // No more than there are keys for.
    bool HideTreasures() {
        // Relic chests have first claim on the keys. With 3 titans, 5 hordes and 4 relic chests, 3
        // + 5 - 4 = 4 treasure chests are hidden, even if the map asks for 6.
        const int32_t keys = Map.TitanEnemiesCount + Map.HordeEnemiesCount - Map.RelicChestsCount;
        for (int32_t i = 0; i < std::min(Map.TreasureChestsCount, keys); i++) {
            HexMapCellContents* const chest = Hide(ForChests, ChestToChest);
            if (!chest) return false;
            chest->HasTreasureChest = true;
        }
        return true;
    }

    // Both parameters are copies, so a try can use them up. The blessings are drawn from order and
    // the cells from Random; so the same seed and pool give the same sequence of blessings,
    // however many tries the placing took.
    bool HideRelics(std::vector<std::string> pool, DeterministicRandom order) {
        for (int32_t i = 0; i < Map.RelicChestsCount; i++) {
            HexMapCellContents* const chest = pool.empty() ? nullptr : Hide(ForChests, ChestToChest);
            if (!chest) return false;
            const auto blessing = pool.begin() + order.NextInt(static_cast<int32_t>(pool.size()));
            chest->HasRelicChest = true;
            chest->BlessingId = *blessing;
            // Drawing without putting back keeps a blessing to its number of copies in the pool.
            // The id has to be copied out first, as erasing invalidates the iterator.
            pool.erase(blessing);
        }
        return true;
    }
};

}  // namespace

HexMapPersistedState::HexMapPersistedState(const HexMapConfiguration& mapConfig,
                                           const BattleConfiguration& battleConfig, int64_t startTime, int64_t duration,
                                           int32_t allianceTitanLevel, IRandom& random,
                                           int32_t randomSeedForAllAlliances, int64_t rewardingStartTime,
                                           std::string eventId)
    : EventId(std::move(eventId)) {
    StartTime = LastEnergyUpdateTime = startTime;
    Duration = duration;
    // Has to be set before the contents are generated, because the level ids of the hordes are
    // built from it.
    Difficulty = mapConfig.GetEventDifficulty(allianceTitanLevel);
    RewardingStartTime = rewardingStartTime;
    GenerateCellContents(RevealStart(mapConfig), mapConfig, battleConfig, random, randomSeedForAllAlliances);
}

// Shows the start cells, their neighbours and the water behind those. Answers the cells that may hide something: firm
// land more than two steps away.
std::vector<int32_t> HexMapPersistedState::RevealStart(const HexMapConfiguration& mapConfig) {
    std::vector<int32_t> cells;
    for (int32_t cell = 0; cell < mapConfig.TotalCellCount(); cell++) {
        const int32_t type = At(mapConfig.CellTypes, cell);
        // Water stones can be walked on, but nothing is hidden there.
        if (HexMapConfiguration::IsWalkableCellType(type) && !HexMapConfiguration::IsWaterStones(type)) {
            cells.push_back(cell);
        }
    }
    for (const int32_t start : mapConfig.StartCellIds) {
        for (const int32_t cell : mapConfig.GetNeighbors(start, 2)) {
            std::erase(cells, cell);
            // Walkable cells at distance 2 stay in the fog although they were struck from the
            // list, so they turn out empty when explored.
            if (mapConfig.HexCoordinatesDistance(start, cell) <= 1 || !mapConfig.IsWalkable(cell)) RevealCell(cell);
        }
    }
    return cells;
}

void HexMapPersistedState::GenerateCellContents(const std::vector<int32_t>& cells, const HexMapConfiguration& mapConfig,
                                                const BattleConfiguration& battleConfig, IRandom& random,
                                                int32_t randomSeedForAllAlliances) {
    for (int32_t tries = 1; tries <= MaxGenerationTries; tries++) {
        // A failed try leaves behind what it had placed. The random generator runs on, so the next
        // try picks other cells.
        CellContents.Clear();
        if (TryGenerateCellContents(cells, mapConfig, battleConfig, random, randomSeedForAllAlliances)) return;
        if (tries % 100 == 0) Logging::LogWarning("Failed to generate map enemies in 100 tries.");
    }
    throw GameLogicException("The hex map has no room for its enemies and chests, or too few blessings");
}

bool HexMapPersistedState::TryGenerateCellContents(const std::vector<int32_t>& cells,
                                                   const HexMapConfiguration& mapConfig,
                                                   const BattleConfiguration& battleConfig, IRandom& random,
                                                   int32_t randomSeedForAllAlliances) {
    // Each kind of thing gets its own copy of the list, because each has its own distances to
    // keep. The chain below stops at the first step that fails.
    const Candidates all(cells, mapConfig);
    Placement placement{mapConfig, random, CellContents, all, all, all};
    return placement.HideTitans() && placement.HideHordes(Difficulty) && placement.HideTreasures() &&
           placement.HideRelics(BlessingPool(mapConfig, battleConfig),
                                DeterministicRandom::WithSeed(randomSeedForAllAlliances));
}

void HexMapPersistedState::ClearOnlinePlayers() {
    for (const auto& player : Players.Values()) player->IsOnline = false;
}

// Looks in the hidden contents, not in the cell passed in, which only supplies the index. Clearing
// HasKey makes a second call for the same cell answer false, so a key counts once.
bool HexMapPersistedState::CollectKeyIfNeeded(const HexCellState& cell) {
    HexMapCellContents* const contents = CellContents.TryGetValue(cell.Index);
    if (!contents || !contents->HasKey) return false;
    contents->HasKey = false;
    ChestKeys++;
    return true;
}

}  // namespace morvik
