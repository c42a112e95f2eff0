#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/configuration/schedules.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/offers/rotation_configuration.h"

namespace morvik {

MORVIK_ENUM(ChallengeSeasonRewardType, Free, Premium)

// A reward of the type ValorChest is opened when it is claimed.
class ChallengeSeasonMilestoneConfiguration {
public:
    int32_t RequiredPoints = 0;
    EntityIdWithAmount PremiumReward;
    std::optional<EntityIdWithAmount> FreeReward;

    const EntityIdWithAmount* GetRewardByType(ChallengeSeasonRewardType rewardType) const;

    MODEL(ChallengeSeasonMilestoneConfiguration)
};

class ChallengeSeasonPathDefinition {
public:
    std::string Id;
    IndexedDictionary<int32_t, ChallengeSeasonMilestoneConfiguration> Milestones;  // by their points, ascending

    int32_t LastMilestonePoints() const;
    // That of the last milestone with one, as far as these points reach. None only on a path without any.
    const EntityIdWithAmount* GetRewardReachedWith(int32_t points, ChallengeSeasonRewardType rewardType) const;

    MODEL(ChallengeSeasonPathDefinition)
};

class ChallengeSeasonFixedMissionsConfiguration {
public:
    std::string Id;
    std::vector<std::string> Missions;  // tracks

    MODEL(ChallengeSeasonFixedMissionsConfiguration)
};

class ChallengeSeasonDefinition {
public:
    std::string Id;
    std::string Path;
    std::string FixedMissions;

    MODEL(ChallengeSeasonDefinition)
};

// One occurrence of a season.
class ChallengeSeasonsEntry : public ScheduleEntry {
public:
    std::string OccurrenceId;
    std::string ChallengeSeasonId;

    std::string Identifier() const override { return ChallengeSeasonId + "/" + OccurrenceId; }
    int64_t StartTime() const override { return _startTime; }
    int64_t EndTime() const override { return _endTime; }
    void SetPeriod(int64_t start, int64_t end) {
        _startTime = start;
        _endTime = end;
    }

private:
    int64_t _startTime = 0;
    int64_t _endTime = 0;

    POLYMORPHIC_MODEL(ChallengeSeasonsEntry)
};

// Which pass or bundle is sold in which occurrence.
class ScheduledSeasonPassEntry : public ScheduleEntry {
public:
    std::string Id;
    std::string ProductId;
    int64_t StartDate = 0;
    int64_t EndDate = 0;
    std::vector<std::string> ScheduledAvatars;

    std::string Identifier() const override { return Id; }
    int64_t StartTime() const override { return StartDate; }
    int64_t EndTime() const override { return EndDate; }

    POLYMORPHIC_MODEL(ScheduledSeasonPassEntry)
};

class RecurringChallengeSeasonsConfiguration {
public:
    std::vector<ChallengeSeasonsEntry> ChallengeSeasonsEntries;  // by their start
    IndexedDictionary<std::string, ScheduledSeasonPassEntry> SeasonPassEntries;

    const ChallengeSeasonsEntry* GetLastActiveChallengeSeason(int64_t gameTime) const;  // it may be over
    const ChallengeSeasonsEntry* GetActiveOrUpcomingChallengeSeason(int64_t gameTime) const;
    // Wherever it was moved. One that was taken out goes on as long as others do, or until the next; there is none only
    // when all are gone.
    std::optional<ChallengeSeasonsEntry> GetSeasonBegunAt(int64_t start) const;

    MODEL(RecurringChallengeSeasonsConfiguration)
};

// A season is a path of milestones, walked with the points of its missions. Each has a reward for everybody and one for
// owners of the pass.
class ChallengeSeasonsConfiguration {
public:
    bool Enabled = false;
    int32_t ButtonShownAtLevel = 0;
    int32_t RequiredLevelToPlay = 0;
    int32_t RequiredPointsForAdditionalValorChest = 0;  // beyond the last milestone
    int32_t MidPathPassAdShownAfterMilestone = 0;
    IndexedDictionary<std::string, ChallengeSeasonFixedMissionsConfiguration> ChallengeSeasonFixedMissions;
    IndexedDictionary<std::string, ChallengeSeasonPathDefinition> ChallengeSeasonPaths;
    IndexedDictionary<std::string, ChallengeSeasonDefinition> UniqueChallengeSeasons;
    RecurringChallengeSeasonsConfiguration RecurringChallengeSeasons;
    LootConfiguration ValorChestLoot;
    LootConfiguration MegaValorChestLoot;
    bool SeasonBundleEnabled = false;
    bool ValorChestEnabled = false;
    bool PreviousSeasonRewardingEnabled = false;

    void Init();  // puts seasons and milestones in order
    const std::vector<std::string>& GetChallengeSeasonFixedMissionTracks(std::string_view challengeSeasonId) const;
    const LootConfiguration& ChestLoot(ChallengeSeasonRewardType type) const {
        return type == ChallengeSeasonRewardType::Free ? ValorChestLoot : MegaValorChestLoot;
    }

    MODEL(ChallengeSeasonsConfiguration)
};

}  // namespace morvik
