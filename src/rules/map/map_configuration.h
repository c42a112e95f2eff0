#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/map/level_configuration.h"
#include "rules/map/province_configuration.h"

namespace morvik {

class BattleConfiguration;
class MapState;

// From its start time on, that many more provinces of the second season are open.
class ProvincesUnlockScheduleEntry {
public:
    std::vector<std::string> Provinces;  // only their number counts
    int64_t StartTime = 0;

    bool IsActive(int64_t gameTime) const { return gameTime >= StartTime; }

    MODEL(ProvincesUnlockScheduleEntry)
};

class ScheduledSeasonUnlocksConfig {
public:
    std::vector<ProvincesUnlockScheduleEntry> ScheduledUnlocksEntries;  // the earliest first

    MODEL(ScheduledSeasonUnlocksConfig)
};

// The campaign: the provinces and levels of two seasons, each with a hard twin, and when each part of it opens.
class MapConfiguration {
public:
    using ProvinceTable = IndexedDictionary<std::string, std::shared_ptr<ProvinceConfiguration>>;
    using LevelList = std::vector<std::shared_ptr<LevelConfiguration>>;

    bool Season2Enabled = false;
    bool HardModeEnabled = false;

    // Provinces that the player must have reached. One that is not set is reached from the start.
    std::string Season2UnlockAtProvince;
    std::string HardModeUnlockAtProvince;
    std::string Season2HardModeUnlockAtProvince;
    std::vector<std::string> Season2VisibilityStages;
    std::string Season2FirstHiddenProvince;
    std::string Season2ButtonVisibleAt;
    std::string HardModeButtonVisibleAt;
    std::string WeaponsUnlockAtProvince;
    std::string HeroSpecialLevelUpUnlockAtProvince;

    int32_t HardLootStartingProvinceIndex = 0;  // a hard province drops the items of one that lies this much further
    bool ProvinceCompletionRewardsEnabled = false;
    ScheduledSeasonUnlocksConfig ScheduledUnlocksSeason;
    ScheduledSeasonUnlocksConfig ScheduledUnlocksSeasonHardMode;

    // Of the maps that are enabled; filled by Init.
    IndexedDictionary<LevelId, std::shared_ptr<LevelConfiguration>> AllLevels;
    ProvinceTable AllProvinces;

    // Without a root, as for the tutorial's battles, the provinces get no reward pools.
    void Init(const LogicConfiguration* root);
    void Validate() const;

    // ---- look-ups ----

    // In the order of play; empty for a map that is not configured.
    const ProvinceTable& Provinces(MapSeasons season, LevelDifficultyMode difficulty) const;
    const LevelList& Levels(MapSeasons season, LevelDifficultyMode difficulty) const;

    // These fail for an unknown id.
    const ProvinceConfiguration& GetProvinceConfiguration(std::string_view provinceId) const;
    const LevelConfiguration& GetLevelConfiguration(const LevelId& levelId) const;
    MapSeasons GetSeasonFromProvinceId(std::string_view provinceId) const;
    MapSeasons GetSeasonFromLevelId(const LevelId& levelId) const;

    // Within its season, from 0, the same for both twins; -1 for an unknown id.
    int32_t GetProvinceIndex(std::string_view provinceId) const;

    // Positions from 1; none when the item drops more often nowhere on that map.
    const OrderedSet<int32_t>* GetProbableItemProvinceIndexes(std::string_view itemId, MapSeasons season,
                                                              LevelDifficultyMode difficulty) const;
    bool HasHardMode(const LevelId& levelId) const;
    bool HasHeroBoss(const LevelId& levelId, const BattleConfiguration& battleConfiguration) const;

    // ---- what the player's progress on the normal maps has opened ----

    // Whether he may play there now: it is also switched on, and released.
    bool IsSeason2Open(const MapState& state, int64_t gameTime) const;
    bool IsHardModeOpen(const MapState& state, MapSeasons season) const;
    bool IsProgressEnoughToAccessSeason2(const MapState& state) const;
    bool IsProgressEnoughToAccessHardMode(const MapState& state, MapSeasons season) const;
    bool IsProgressEnoughToShowSeason2Button(const MapState& state) const;
    bool IsProgressEnoughToShowHardModeButton(const MapState& state, MapSeasons season) const;
    bool IsProgressEnoughToShowHiddenProvinces(const MapState& state, MapSeasons season) const;
    int32_t GetHiddenMapFeaturesStage(const MapState& state, MapSeasons season) const;  // from 1; 0 for none
    int32_t GetCurrentlyVisibleProvinces(const MapState& state, MapSeasons season,
                                         LevelDifficultyMode difficulty) const;

    // ---- what the calendar has released; the first season is there whole ----

    int32_t AmountOfUnlockableProvinces(MapSeasons season, int64_t gameTime, LevelDifficultyMode difficulty) const;
    int32_t AmountOfUnlockableLevels(MapSeasons season, LevelDifficultyMode difficulty, int64_t gameTime) const;
    bool IsSeason2EnabledAndProvincesUnlockable(int64_t gameTime, LevelDifficultyMode difficulty) const;
    const ProvincesUnlockScheduleEntry* GetNextScheduledUnlockEntry(int64_t gameTime,
                                                                    LevelDifficultyMode difficulty) const;
    int64_t TimeUntilSeason2Starts(int64_t gameTime) const;  // negative once it has
    int64_t TimeUntilSeason2HardModeStarts(int64_t gameTime) const;

private:
    bool IsEnabled(MapSeasons season, LevelDifficultyMode difficulty) const;
    void CalculateLevelIds(const LevelList& levels, LevelDifficultyMode difficulty);
    void SetProbableItemsToProvinces(const LogicConfiguration& root, MapSeasons season, LevelDifficultyMode difficulty);
    const std::vector<ProvincesUnlockScheduleEntry>& Schedule(LevelDifficultyMode difficulty) const;
    bool HasReached(const MapState& state, MapSeasons season, std::string_view provinceId) const;
    bool HasBegun(const MapState& state, MapSeasons season, LevelDifficultyMode difficulty) const;
    bool StandsAtTheGateOf(const MapState& state, std::string_view season2ProvinceId) const;

    ProvinceTable _provincesSeason1;
    ProvinceTable _provincesSeason1HardMode;
    ProvinceTable _provincesSeason2;
    ProvinceTable _provincesSeason2HardMode;
    LevelList _levelsSeason1;
    LevelList _levelsSeason1HardMode;
    LevelList _levelsSeason2;
    LevelList _levelsSeason2HardMode;
    ProbableItemProvinces _probableItemsToProvinceIndices[2][2];  // by season and difficulty

    MODEL(MapConfiguration)
};

}  // namespace morvik
