/*
 * Maps the season configuration to its stored members and answers which occurrence of a season
 * applies at a given time and which reward of a path a score reaches. The lookups walk their lists
 * front to back or take the last entry, so they depend on Init() having sorted occurrences by
 * start and milestones by points. Init() therefore has to run after loading and before the first
 * lookup, and again if either list is changed.
 */
#include "rules/missions/season/challenge_seasons_configuration.h"

#include <algorithm>

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(ChallengeSeasonMilestoneConfiguration) = {MEMBER(RequiredPoints), MEMBER(PremiumReward),
                                                        MEMBER(FreeReward, Optional)};
MODEL_MEMBERS(ChallengeSeasonPathDefinition) = {MEMBER(Id), MEMBER(Milestones, MappedBy("requiredPoints"))};
MODEL_MEMBERS(ChallengeSeasonFixedMissionsConfiguration) = {MEMBER(Id), MEMBER(Missions)};
MODEL_MEMBERS(ChallengeSeasonDefinition) = {MEMBER(Id), MEMBER(Path), MEMBER(FixedMissions)};
MODEL_MEMBERS(ChallengeSeasonsEntry) = {
    MEMBER(OccurrenceId),
    MEMBER(ChallengeSeasonId),
    MEMBER(_startTime),
    MEMBER(_endTime),
};
MODEL_MEMBERS(ScheduledSeasonPassEntry) = {
    MEMBER(Id), MEMBER(ProductId), MEMBER(StartDate), MEMBER(EndDate), MEMBER(ScheduledAvatars),
};
MODEL_MEMBERS(RecurringChallengeSeasonsConfiguration) = {
    MEMBER(ChallengeSeasonsEntries),
    MEMBER(SeasonPassEntries, MappedBy("id")),
};
MODEL_MEMBERS(ChallengeSeasonsConfiguration) = {
    MEMBER(Enabled),
    MEMBER(ButtonShownAtLevel),
    MEMBER(RequiredLevelToPlay),
    MEMBER(RequiredPointsForAdditionalValorChest),
    MEMBER(MidPathPassAdShownAfterMilestone),
    MEMBER(ChallengeSeasonFixedMissions, MappedBy("id")),
    MEMBER(ChallengeSeasonPaths, MappedBy("id")),
    MEMBER(UniqueChallengeSeasons, MappedBy("id")),
    MEMBER(RecurringChallengeSeasons),
    MEMBER(ValorChestLoot),
    MEMBER(MegaValorChestLoot),
    MEMBER(SeasonBundleEnabled),
    MEMBER(ValorChestEnabled),
    MEMBER(PreviousSeasonRewardingEnabled),
};

const EntityIdWithAmount* ChallengeSeasonMilestoneConfiguration::GetRewardByType(
    ChallengeSeasonRewardType rewardType) const {
    // The pointer leads into this configuration object. Null is an ordinary answer for Free, where
    // a milestone has no such reward; Premium always has an entry.
    if (rewardType == ChallengeSeasonRewardType::Premium) return &PremiumReward;
    if (rewardType == ChallengeSeasonRewardType::Free) return FreeReward ? &*FreeReward : nullptr;
    throw GameLogicException("Unknown challenge season reward type " + NameOf(rewardType));
}

int32_t ChallengeSeasonPathDefinition::LastMilestonePoints() const {
    // The last entry has the highest points only because Init() has sorted them.
    return Milestones.Empty() ? 0 : Milestones.Entries().back().Key;
}

const EntityIdWithAmount* ChallengeSeasonPathDefinition::GetRewardReachedWith(
    int32_t points, ChallengeSeasonRewardType rewardType) const {
    const EntityIdWithAmount* last = nullptr;
    for (const ChallengeSeasonMilestoneConfiguration& milestone : Milestones.Values()) {
        // The walk stops only once a reward is found, so points short of the first reward still
        // yield that one. With rewards at 10 and 30, 5 points give the one at 10, 20 give the
        // same, and 30 give the second.
        if (last && milestone.RequiredPoints > points) break;
        if (const EntityIdWithAmount* reward = milestone.GetRewardByType(rewardType)) last = reward;
    }
    return last;
}

const ChallengeSeasonsEntry* RecurringChallengeSeasonsConfiguration::GetLastActiveChallengeSeason(
    int64_t gameTime) const {
    const ChallengeSeasonsEntry* last = nullptr;
    for (const ChallengeSeasonsEntry& entry : ChallengeSeasonsEntries) {
        // Later matches overwrite earlier ones, so the latest start wins, and among equal starts
        // the one listed last.
        if (entry.StartTime() <= gameTime) last = &entry;
    }
    return last;
}

const ChallengeSeasonsEntry* RecurringChallengeSeasonsConfiguration::GetActiveOrUpcomingChallengeSeason(
    int64_t gameTime) const {
    for (const ChallengeSeasonsEntry& entry : ChallengeSeasonsEntries) {
        // As the entries are sorted by start, the first one that is not over is either running or
        // the next to come.
        if (gameTime < entry.StartTime() || gameTime < entry.EndTime()) return &entry;
    }
    return nullptr;
}

std::optional<ChallengeSeasonsEntry> RecurringChallengeSeasonsConfiguration::GetSeasonBegunAt(int64_t start) const {
    if (ChallengeSeasonsEntries.empty()) return std::nullopt;
    if (const auto* season = FindBegunAt(start, ChallengeSeasonsEntries, GLH::Every())) return *season;
    const ChallengeSeasonsEntry* const before = GetLastActiveChallengeSeason(start);
    ChallengeSeasonsEntry season = before ? *before : ChallengeSeasonsEntries.front();
    int64_t end = start + season.EndTime() - season.StartTime();
    for (const ChallengeSeasonsEntry& next : ChallengeSeasonsEntries) {
        if (next.StartTime() > start) end = std::min(end, next.StartTime());
    }
    season.SetPeriod(start, end);
    return season;
}

void ChallengeSeasonsConfiguration::Init() {
    // A stable sort keeps entries with equal starts in their configured order, which decides
    // between them in GetLastActiveChallengeSeason().
    std::ranges::stable_sort(RecurringChallengeSeasons.ChallengeSeasonsEntries, {}, &ChallengeSeasonsEntry::StartTime);
    for (const std::string& id : ChallengeSeasonPaths.Keys()) {
        ChallengeSeasonPaths.Item(id).Milestones.Sort(
            [](const auto& a, const auto& b) { return a.RequiredPoints - b.RequiredPoints; });
    }
}

const std::vector<std::string>& ChallengeSeasonsConfiguration::GetChallengeSeasonFixedMissionTracks(
    std::string_view challengeSeasonId) const {
    return ChallengeSeasonFixedMissions.Item(UniqueChallengeSeasons.Item(challengeSeasonId).FixedMissions).Missions;
}

}  // namespace morvik
