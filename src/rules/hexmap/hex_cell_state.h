#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "rules/common/glh.h"
#include "rules/map/level_id.h"

namespace morvik {

// What a cell hides: a titan, a horde or a chest. Only the server knows it.
class HexMapCellContents {
public:
    int32_t Index = 0;
    std::optional<std::string> EnemyId;      // of a titan
    std::optional<morvik::LevelId> LevelId;  // of a horde
    bool HasKey = false;                     // for whoever defeats the enemy first
    bool HasTreasureChest = false;
    bool HasRelicChest = false;
    std::optional<std::string> BlessingId;  // in the relic chest

    bool HasTitan() const { return !IsNullOrEmpty(EnemyId); }
    bool HasHorde() const { return LevelId.has_value(); }
    bool HasEnemy() const { return HasTitan() || HasHorde(); }

    MODEL(HexMapCellContents)
};

// A revealed cell.
class HexCellState {
public:
    HexCellState() = default;
    explicit HexCellState(int32_t index) : Index(index) {}

    int32_t Index = 0;
    bool ChestClaimed = false;
    std::optional<std::string> EnemyId;  // of a titan
    int32_t TitanLevel = 0;
    int32_t TitanMaxHealth = 0;
    int32_t TitanDamageReceived = 0;
    std::optional<morvik::LevelId> LevelId;  // of a horde
    int32_t HordeEnemiesLeft = 0;
    bool HasTreasureChest = false;
    bool HasRelicChest = false;
    std::optional<IndexedDictionary<std::string, int32_t>> PlayerIdToAttackTimes;
    int64_t HordeRespawnTime = 0;  // 0 while none is due

    bool HasChest() const { return HasTreasureChest || HasRelicChest; }
    bool HasTitan() const { return !IsNullOrEmpty(EnemyId); }
    bool HasHorde() const { return LevelId.has_value(); }
    bool HasEnemy() const { return HasTitan() || HasHorde(); }
    bool HasContents() const { return HasEnemy() || HasChest(); }
    bool HasValidChest() const { return HasChest() && !ChestClaimed; }
    bool HasAliveEnemy() const { return HasEnemy() && !EnemyDefeated(); }
    int32_t TitanCurrentHealth() const { return TitanMaxHealth - TitanDamageReceived; }
    bool EnemyDefeated() const {
        return (HasTitan() && TitanCurrentHealth() < 1) || (HasHorde() && HordeEnemiesLeft < 1);
    }

    void SetContents(const HexMapCellContents& contents);
    void ClaimChest() { ChestClaimed = true; }
    void UpdateFrom(const HexCellState& cell);  // all but the index

    MODEL(HexCellState)
};

MORVIK_ENUM(HexMapEventType, TitanFound, TitanDefeated, HordeDefeated, HordeFound, TreasureChestFound, RelicChestFound,
            TreasureChestOpened, RelicChestOpened, TreasureKeyCollected, HordeSpawned)

// A line of the map's history.
class HexMapEventData {
public:
    std::string PlayerId;  // empty for what the map does by itself
    int32_t CellIndex = 0;
    HexMapEventType EventType = HexMapEventType::TitanFound;

    MODEL(HexMapEventData)
};

}  // namespace morvik
