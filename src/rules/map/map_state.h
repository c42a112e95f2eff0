#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/json/model.h"
#include "rules/map/level_id.h"

namespace morvik {

class CollectProvinceCompletionRewardsOperation;
class CompleteCurrentLevelStoryOperation;
class GameProgress;
class MapConfiguration;

// How far the player has come on each of the four maps: two seasons, each normal and hard. A map's current level is
// the next one to win, or the after-last marker of a province; it only moves forward.
class MapState {
public:
    void Init(GameProgress& progress, bool firstTime);
    void CatchUp();

    int32_t OwnedOutpostsCount = 0;  // follows from the completed levels; not written

    const LevelId& GetCurrentLevelId(MapSeasons season, LevelDifficultyMode difficulty) const;
    bool IsLevelCompleted(const LevelId& levelId) const;
    bool IsLevelUnlocked(const LevelId& levelId) const;
    bool IsProvinceUnlocked(std::string_view provinceId) const;
    bool Season2Started() const;
    bool StaysOpenOnceBegun() const;  // by the common rules a map's gate asks everybody anew
    int32_t GetNumberOfLevelsInProvince(std::string_view provinceId, bool countOnlyCompleted,
                                        LevelDifficultyMode difficulty) const;

    // Only the current level has stories left to tell: true for every other one.
    bool IsCurrentLevelStoryCompleted(const LevelId& levelId, SeasonStoryTrigger trigger) const;
    const OrderedSet<SeasonStoryTrigger>& GetCompletedCurrentLevelStories(MapSeasons season,
                                                                          LevelDifficultyMode difficulty) const;

    bool ProvinceCompletionRewardsClaimed(std::string_view provinceId) const;
    bool CanClaimProvinceCompletionRewards(std::string_view provinceId) const;

    // ---- for the rules ----

    // Moves on when the level is the current one of its map. A donated level is not announced.
    void CompleteLevel(const LevelId& levelId, bool donated);
    void ConquerOutpost(const LevelId& levelId);
    void OnDeed() { _hasGoneOn = false; }

    void CompleteCurrentLevelStory(const CompleteCurrentLevelStoryOperation& operation);
    void CollectProvinceCompletionRewards(const CollectProvinceCompletionRewardsOperation& operation);

    // For donations.
    void UnlockAllLevels();
    void CompleteNextLevel(MapSeasons season, LevelDifficultyMode difficulty);
    void CompleteNextProvince(MapSeasons season, LevelDifficultyMode difficulty);

private:
    const MapConfiguration& Config() const;
    void BeginNewSeasons();
    void LeaveLostProvinces();
    bool IsCurrent(const LevelId& levelId) const;
    const std::optional<LevelId>& StoredLevelId(MapSeasons season, LevelDifficultyMode difficulty) const;
    OrderedSet<SeasonStoryTrigger>& Stories(MapSeasons season, LevelDifficultyMode difficulty);
    void UpdateCurrentLevelId(MapSeasons season, LevelDifficultyMode difficulty, std::string_view provinceId,
                              int32_t index);
    void ClearCurrentLevelStory(MapSeasons season, LevelDifficultyMode difficulty);
    bool ProgressToNextProvinces(MapSeasons season);
    bool ProgressToNextProvinceIfNeeded(MapSeasons season, LevelDifficultyMode difficulty);
    void UnlockSeason(MapSeasons season);
    void UpdateOwnedOutpostsCount();

    GameProgress* _progress = nullptr;
    bool _hasGoneOn = false;                        // since the last deed, on other servers
    std::optional<LevelId> _currentLevelIdSeason1;  // a map without levels has none
    std::optional<LevelId> _currentLevelIdSeason1Hard;
    std::optional<LevelId> _currentLevelIdSeason2;
    std::optional<LevelId> _currentLevelIdSeason2Hard;
    OrderedSet<SeasonStoryTrigger> _completedCurrentLevelStoriesSeason1;
    OrderedSet<SeasonStoryTrigger> _completedCurrentLevelStoriesSeason2;
    OrderedSet<SeasonStoryTrigger> _completedCurrentLevelStoriesSeason1Hard;
    OrderedSet<SeasonStoryTrigger> _completedCurrentLevelStoriesSeason2Hard;
    std::optional<IndexedDictionary<std::string, bool>> _provinceIdToRewardsClaimed;

    MODEL(MapState)
};

}  // namespace morvik
