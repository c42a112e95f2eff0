#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/events/event_definition.h"
#include "rules/events/event_scoring.h"

namespace morvik {

class RaidsConfiguration;

class RaidTierConfiguration {
public:
    std::string Id;
    int32_t MinTrophies = 0;
    std::string BattleBackgroundId;
    int32_t RecruitsRewardMin = 0;  // for a won raid
    int32_t RecruitsRewardMax = 0;
    LootConfiguration SeasonLootTier;

    MODEL(RaidTierConfiguration)
};

class RaidSeasonRankRewards {
public:
    std::string Id;
    RankRewards Rewards;

    MODEL(RaidSeasonRankRewards)
};

class RaidSeasonDefinition : public CompetitionEventDefinition {
public:
    std::string RewardsIndex;  // into RaidSeasonRankingRewards

    void Init(const RaidsConfiguration& configuration);
    std::string Identifier() const override { return RewardsIndex + "/" + std::to_string(_startTime); }

    POLYMORPHIC_MODEL(RaidSeasonDefinition)
};

// Trophy tiers, and the seasons in which trophies are counted. Periods are seconds.
class RaidsConfiguration {
public:
    IndexedDictionary<std::string, RaidTierConfiguration> RaidTiers;  // ascending
    std::vector<LootConfiguration> WantedMissionLootTiers;            // one for each tier
    bool SeasonResetEnabled = false;
    bool LocalLeaderboardsEnabled = false;
    std::string RaidSeasonResetTier;
    std::string MinimumTopTier;
    int64_t RaidSeasonDuration = 0;
    int64_t RaidSeasonCooldownPeriod = 0;  // the last part of a season, in which raids do not count
    int64_t RaidSeasonRewardProcessingPeriod = 0;
    IndexedDictionary<std::string, RaidSeasonRankRewards> RaidSeasonRankingRewards;
    bool ShieldsEnabled = false;
    int32_t ShieldCooldownMultiplierPerMil = 0;
    std::vector<RaidSeasonDefinition> SeasonEntries;

    void InitLootTiers();
    void Validate() const;

    int32_t RaidSeasonResetTierTrophies() const;
    const RaidTierConfiguration& TierOf(int32_t trophies) const;
    const std::string& GetRaidTier(int32_t trophies) const { return TierOf(trophies).Id; }
    int32_t GetRaidTierMinTrophies(int32_t trophies) const { return TierOf(trophies).MinTrophies; }
    int32_t CompareTiers(std::string_view tier1, std::string_view tier2) const;  // negative: the first is lower
    const RaidSeasonDefinition* GetCurrentSeason(int64_t gameTime) const;
    int64_t SeasonStartNow(int64_t formerStart) const;  // of a season that may have been moved
    int32_t GetRaidRecruitsReward(int32_t playerTrophies, int32_t trophyDelta, int32_t maxTrophyChange) const;

private:
    void Init();

    MODEL(RaidsConfiguration)
};

}  // namespace morvik
