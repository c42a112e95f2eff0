/*
 * Works out the phases of each tournament, finds the tournament that matters at a given time, and
 * turns battles and ranks into scores, grades and loot tiers. Init has to run before the lookups,
 * because it sorts the entries by start and fills in the phase ends that battle days are counted
 * from. The lookups by time return pointers into PvpEventEntries, so that list must not be sorted
 * or resized while one is held. Grades and loot tiers are found by walking a list from its best
 * entry to the first that fits.
 */
#include "rules/pvp/pvp_events_configuration.h"

#include <algorithm>

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(PvpEventScheduleConfig) = {
    MEMBER(RegistrationDuration), MEMBER(BattleDays),        MEMBER(BattleDayDuration),
    MEMBER(QuarantineDuration),   MEMBER(AftermathDuration),
};
MODEL_MEMBERS(PvpEventDefinition) = {
    MEMBER(SpecialRuleId),
    MEMBER(RarityRequirementsId),
    MEMBER(ElementRequirementsId),
    MEMBER(TournamentOfferId, Optional),
    MEMBER(_startTime),
    MEMBER(_endTime),
    MEMBER(Skipped, Optional),
    MEMBER(TournamentOfferDisabled, Optional),
};
MODEL_MEMBERS(PvpEventDefenseScoring) = {MEMBER(ScoreThreshold), MEMBER(Score)};
MODEL_MEMBERS(PvpEventScoringConfig) = {
    MEMBER(BaseWinPoints),
    MEMBER(BaseLossPoints),
    MEMBER(BaseBounty),
    MEMBER(DefenseScoringThresholds),
    MEMBER(DefenseScoringStartIndex),
};
MODEL_MEMBERS(PvpEventsConfiguration) = {
    MEMBER(PvpEventsEnabled),
    MEMBER(PvpEventsXpLevelRequirement),
    MEMBER(PvpEventsXpLevelTabsShownRequirement),
    MEMBER(RegistrationCost),
    MEMBER(ContinueCost),
    MEMBER(Lives),
    MEMBER(AllowedDailyAttacks),
    MEMBER(PvpEventEntries),
    MEMBER(PvpEventSchedule),
    MEMBER(PvpEventScoring),
    MEMBER(Rewards),
    AFTER_READ(InitLootTiers),
};

namespace {

// Searches from the back, so in a list sorted by start the first hit is the latest one. Null when
// nothing fits.
const PvpEventDefinition* LastTournament(const std::vector<PvpEventDefinition>& entries, const auto& predicate) {
    const auto found = std::find_if(entries.rbegin(), entries.rend(), [&](const PvpEventDefinition& entry) {
        return !entry.Skipped && predicate(entry);
    });
    return found == entries.rend() ? nullptr : &*found;
}

}  // namespace

// Quarantine and aftermath both count from the end of the tournament, not from each other. With a
// start at 1000 and a RegistrationDuration of 600 the battles begin at 1600.
void PvpEventDefinition::Init(const PvpEventScheduleConfig& schedule) {
    RegistrationEndTime = _startTime + schedule.RegistrationDuration;
    QuarantineEndTime = _endTime + schedule.QuarantineDuration;
    AftermathEndTime = _endTime + schedule.AftermathDuration;
}

std::string PvpEventDefinition::Identifier() const {
    return SpecialRuleId + "/" + RarityRequirementsId + "/" + ElementRequirementsId;
}

int32_t PvpEventDefinition::GetBattleDay(int64_t gameTime, const PvpEventScheduleConfig& schedule) const {
    // Counts from 0: with days of 86400 seconds, 90000 seconds after the registration gives 1.
    // Times before the registration ends are held at 0, and times after the last day at
    // BattleDays.
    const int64_t day = (gameTime - RegistrationEndTime) / schedule.BattleDayDuration;
    return static_cast<int32_t>(std::max<int64_t>(std::min<int64_t>(day, schedule.BattleDays), 0));
}

int64_t PvpEventDefinition::GetBattleDayStartTime(int64_t gameTime, const PvpEventScheduleConfig& schedule) const {
    // Since the day is clamped, a time within the registration gives the start of the first battle
    // day, and a late one the end of the last. The product is taken in 64 bits.
    return RegistrationEndTime + int64_t{GetBattleDay(gameTime, schedule)} * schedule.BattleDayDuration;
}

int64_t PvpEventDefinition::TimeToNextBattleDay(int64_t gameTime, const PvpEventScheduleConfig& schedule) const {
    // From the end of registration on this lies between 1 and a full day; exactly at a day's start
    // it is the full day. BattleDays does not limit it.
    return schedule.BattleDayDuration - (gameTime - RegistrationEndTime) % schedule.BattleDayDuration;
}

int32_t PvpEventScoringConfig::GetScore(int32_t bounty, int32_t enemiesKilled, int32_t totalEnemies,
                                        bool isVictory) const {
    if (totalEnemies == 0) return 0;
    // The share is cut to whole per mil before it is applied. A bounty of 30 and 20 base points
    // with 2 of 3 enemies killed give 50 * 666 / 1000 = 33.
    return (bounty + (isVictory ? BaseWinPoints : BaseLossPoints)) * (enemiesKilled * 1000 / totalEnemies) / 1000;
}

void PvpEventsConfiguration::Init() {
    // GetDefenseScoringIndex stops at the first threshold that is not above the player's, which
    // needs them descending.
    std::ranges::stable_sort(PvpEventScoring.DefenseScoringThresholds, std::greater(),
                             &PvpEventDefenseScoring::ScoreThreshold);
    // Ascending starts are what both the backward search of LastTournament and the forward one of
    // GetNextEvent rely on.
    std::ranges::stable_sort(PvpEventEntries, {}, &PvpEventDefinition::StartTime);
    for (PvpEventDefinition& entry : PvpEventEntries) {
        entry.Init(PvpEventSchedule);
        SpecialRuleIds.Add(entry.SpecialRuleId);
    }
}

void PvpEventsConfiguration::InitLootTiers() {
    for (DynamicEventRewards& reward : Rewards) reward.Loot.Init();
}

void PvpEventsConfiguration::Validate() const {
    const int32_t start = PvpEventScoring.DefenseScoringStartIndex;
    // The start index is used as it is before the first defence. The check also makes sure that
    // there is at least one grade.
    GLH::Assert(0 <= start && start < std::ssize(PvpEventScoring.DefenseScoringThresholds));
    // GetBattleDay and TimeToNextBattleDay divide by this length.
    GLH::AssertWithContext(PvpEventSchedule.BattleDayDuration > 0, "A battle day has no length");
}

const PvpEventDefinition* PvpEventsConfiguration::GetLastStartedEvent(int64_t gameTime) const {
    return LastTournament(PvpEventEntries, [&](const auto& entry) { return entry.StartTime() <= gameTime; });
}

const PvpEventDefinition* PvpEventsConfiguration::GetLastEndedEvent(int64_t gameTime) const {
    return LastTournament(PvpEventEntries, [&](const auto& entry) { return entry.EndTime() < gameTime; });
}

const PvpEventDefinition* PvpEventsConfiguration::GetLastStartedBattlePhase(int64_t gameTime) const {
    return LastTournament(PvpEventEntries, [&](const auto& entry) {
        // During its registration an entry's day is clamped to 0, so its day start is still ahead
        // and it drops out. A finished tournament can still be the answer.
        return entry.GetBattleDayStartTime(gameTime, PvpEventSchedule) < gameTime;
    });
}

const PvpEventDefinition* PvpEventsConfiguration::GetNextEvent(int64_t gameTime) const {
    for (const PvpEventDefinition& entry : PvpEventEntries) {
        // The entries ascend, so the first one that lies ahead is also the nearest.
        if (!entry.Skipped && entry.StartTime() > gameTime) return &entry;
    }
    return nullptr;
}

const PvpEventDefinition* PvpEventsConfiguration::GetEventBegunAt(int64_t start) const {
    return FindBegunAt(start, PvpEventEntries, [](const PvpEventDefinition& entry) { return !entry.Skipped; });
}

int64_t PvpEventsConfiguration::StartNow(int64_t formerStart) const {
    const PvpEventDefinition* const event = GetEventBegunAt(formerStart);
    // A start that matches no tournament is handed back unchanged.
    return event ? event->StartTime() : formerStart;
}

int32_t PvpEventsConfiguration::GetDefenseWinPermil(int32_t victories, int32_t defeats) {
    return victories + defeats <= 0 ? 0 : victories * 1000 / (victories + defeats);
}

// With thresholds of 700, 400 and 0, three victories and two defeats make 600 per mil: 700 is
// above that, 400 is not, so the index is 1. The last grade takes whoever reaches no threshold.
int32_t PvpEventsConfiguration::GetDefenseScoringIndex(int32_t victories, int32_t defeats) const {
    if (victories + defeats == 0) return PvpEventScoring.DefenseScoringStartIndex;
    const auto& grades = PvpEventScoring.DefenseScoringThresholds;
    const int32_t won = GetDefenseWinPermil(victories, defeats);
    int32_t index = 0;
    while (index + 1 < std::ssize(grades) && grades[index].ScoreThreshold > won) index++;
    return index;
}

int32_t PvpEventsConfiguration::GetLootTier(int32_t rank, int32_t totalPlayers) const {
    const auto last = static_cast<int32_t>(Rewards.size()) - 1;
    // The unranked get the last tier, as does everyone when there are no players to compare with.
    if (rank <= 0 || totalPlayers == 0) return last;
    // Rank 30 of 200 is 150 per mil, which fits a percentile tier whose MinRankPerMil is 150 or
    // more. The 64 bits keep a large rank from overflowing.
    const int64_t rankPerMil = int64_t{rank} * 1000 / totalPlayers;
    for (int32_t i = 0; i < last; i++) {
        const DynamicEventRewards& tier = Rewards[i];
        if (tier.MinRank >= rank || (tier.IsPercentileRank() && tier.MinRankPerMil >= rankPerMil)) return i;
    }
    return last;
}

int32_t PvpEventsConfiguration::GetLootTierThreshold(int32_t rank, int32_t totalPlayers) const {
    const DynamicEventRewards& tier = At(Rewards, GetLootTier(rank, totalPlayers));
    // The unit depends on the tier: a rank for a fixed one, per mil for the others.
    return tier.IsFixedRank() ? tier.MinRank : tier.MinRankPerMil;
}

}  // namespace morvik
