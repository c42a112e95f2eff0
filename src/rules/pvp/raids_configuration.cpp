/*
 * Answers which trophy tier a player is in, which season runs at a given time, and how many
 * recruits a raid brings. The tiers must stand in ascending order, because both finding a tier and
 * comparing two rely on their position. The season phases are derived once after reading, from the
 * periods common to all seasons.
 */
#include "rules/pvp/raids_configuration.h"

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(RaidTierConfiguration) = {
    MEMBER(Id),
    MEMBER(MinTrophies),
    MEMBER(BattleBackgroundId),
    MEMBER(RecruitsRewardMin),
    MEMBER(RecruitsRewardMax),
    MEMBER(SeasonLootTier),
};
MODEL_MEMBERS(RaidSeasonRankRewards) = {MEMBER(Id), MEMBER(Rewards)};
MODEL_MEMBERS(RaidSeasonDefinition) = {
    MEMBER(_startTime),
    MEMBER(_endTime),
    MEMBER(RewardsIndex),
};
MODEL_MEMBERS(RaidsConfiguration) = {
    MEMBER(RaidTiers, MappedBy("id")),
    MEMBER(WantedMissionLootTiers),
    MEMBER(SeasonResetEnabled),
    MEMBER(LocalLeaderboardsEnabled),
    MEMBER(RaidSeasonResetTier),
    MEMBER(MinimumTopTier),
    MEMBER(RaidSeasonDuration),
    MEMBER(RaidSeasonCooldownPeriod),
    MEMBER(RaidSeasonRewardProcessingPeriod),
    MEMBER(RaidSeasonRankingRewards, MappedBy("id")),
    MEMBER(ShieldsEnabled),
    MEMBER(ShieldCooldownMultiplierPerMil),
    MEMBER(SeasonEntries),
    AFTER_READ(Init),
};

void RaidSeasonDefinition::Init(const RaidsConfiguration& configuration) {
    // The quarantine is counted back from the aftermath, so this comes first. An end at 10000, 900
    // for processing and a cooldown of 600 give 10900 and 10300.
    AftermathEndTime = _endTime + configuration.RaidSeasonRewardProcessingPeriod;
    QuarantineEndTime = AftermathEndTime - configuration.RaidSeasonCooldownPeriod;
}

void RaidsConfiguration::Init() {
    for (RaidSeasonDefinition& season : SeasonEntries) season.Init(*this);
}

void RaidsConfiguration::InitLootTiers() {
    for (LootConfiguration& loot : WantedMissionLootTiers) loot.Init();
    for (const std::string& id : RaidTiers.Keys()) RaidTiers.Item(id).SeasonLootTier.Init();
}

void RaidsConfiguration::Validate() const {
    // Otherwise the break would fill the whole season and leave no time for battles.
    GLH::AssertWithContext(RaidSeasonCooldownPeriod < RaidSeasonDuration,
                           "Cooldown period " + std::to_string(RaidSeasonCooldownPeriod) +
                               " is larger than raid season duration " + std::to_string(RaidSeasonDuration));
}

int32_t RaidsConfiguration::RaidSeasonResetTierTrophies() const {
    return GLH::Resolve(RaidSeasonResetTier, RaidTiers).MinTrophies;
}

const RaidTierConfiguration& RaidsConfiguration::TierOf(int32_t trophies) const {
    const RaidTierConfiguration* reached = nullptr;
    for (const RaidTierConfiguration& tier : RaidTiers.Values()) {
        // Runs on to the highest tier reached. With tiers at 100, 400 and 800, 500 trophies give
        // the one at 400, and 50 still give the first.
        if (!reached || tier.MinTrophies <= trophies) reached = &tier;
    }
    return Present(reached);
}

// Whichever id is met first is the lower one. An unknown id therefore ranks above a known one, and
// two different unknown ids compare as equal.
int32_t RaidsConfiguration::CompareTiers(std::string_view tier1, std::string_view tier2) const {
    if (tier1 == tier2) return 0;
    for (const std::string& id : RaidTiers.Keys()) {
        if (id == tier1) return -1;
        if (id == tier2) return 1;
    }
    return 0;
}

const RaidSeasonDefinition* RaidsConfiguration::GetCurrentSeason(int64_t gameTime) const {
    for (const RaidSeasonDefinition& season : SeasonEntries) {
        if (season.IsActive(gameTime)) return &season;
    }
    return nullptr;
}

int64_t RaidsConfiguration::SeasonStartNow(int64_t formerStart) const {
    const RaidSeasonDefinition* const season = FindBegunAt(formerStart, SeasonEntries, GLH::Every());
    // Keeps the stored start when no season is found for it.
    return season ? season->StartTime() : formerStart;
}

// From the tier's least to its most as the trophies won near their maximum; halves round up.
int32_t RaidsConfiguration::GetRaidRecruitsReward(int32_t playerTrophies, int32_t trophyDelta,
                                                  int32_t maxTrophyChange) const {
    const RaidTierConfiguration& tier = TierOf(playerTrophies);
    // A raid that wins no trophies brings the least, and needs no maximum to divide by.
    if (trophyDelta < 1) return tier.RecruitsRewardMin;
    GLH::Assert(maxTrophyChange > 0);
    // Multiplies before dividing to keep the fraction. From 2 to 5 recruits, 15 of 30 trophies
    // give 1500, so 2 + 1 and one more for the half make 4.
    const int32_t perMil = trophyDelta * (tier.RecruitsRewardMax - tier.RecruitsRewardMin) * 1000 / maxTrophyChange;
    return tier.RecruitsRewardMin + perMil / 1000 + (perMil % 1000 > 499 ? 1 : 0);
}

}  // namespace morvik
