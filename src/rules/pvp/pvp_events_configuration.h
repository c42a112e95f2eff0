#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/events/event_definition.h"
#include "rules/events/event_scoring.h"
#include "rules/state/costs.h"

namespace morvik {

class OpponentData;
class PvpBattleResult;

// Durations are seconds.
class PvpEventScheduleConfig {
public:
    int32_t RegistrationDuration = 0;
    int32_t BattleDays = 0;
    int32_t BattleDayDuration = 0;
    int32_t QuarantineDuration = 0;
    int32_t AftermathDuration = 0;

    MODEL(PvpEventScheduleConfig)
};

// One tournament: the registration, then the battle days. Its rule and requirements are the battle configuration's.
class PvpEventDefinition : public CompetitionEventDefinition {
public:
    std::string SpecialRuleId;  // a level property
    std::string RarityRequirementsId;
    std::string ElementRequirementsId;
    std::optional<std::string> TournamentOfferId;
    bool Skipped = false;
    bool TournamentOfferDisabled = false;
    int64_t RegistrationEndTime = 0;  // not stored

    void Init(const PvpEventScheduleConfig& schedule);

    std::string Identifier() const override;
    bool IsRegistrationPhase(int64_t gameTime) const {
        return _startTime <= gameTime && gameTime < RegistrationEndTime;
    }
    bool IsBattlePhase(int64_t gameTime) const { return RegistrationEndTime <= gameTime && gameTime < _endTime; }
    int32_t GetBattleDay(int64_t gameTime, const PvpEventScheduleConfig& schedule) const;  // from 0 to BattleDays
    int64_t GetBattleDayStartTime(int64_t gameTime, const PvpEventScheduleConfig& schedule) const;
    int64_t TimeToNextBattleDay(int64_t gameTime, const PvpEventScheduleConfig& schedule) const;

    POLYMORPHIC_MODEL(PvpEventDefinition)
};

// A grade of the defence team.
class PvpEventDefenseScoring {
public:
    int32_t ScoreThreshold = 0;  // defences won, per mil
    int32_t Score = 0;

    MODEL(PvpEventDefenseScoring)
};

class PvpEventScoringConfig {
public:
    int32_t BaseWinPoints = 0;
    int32_t BaseLossPoints = 0;
    int32_t BaseBounty = 0;
    std::vector<PvpEventDefenseScoring> DefenseScoringThresholds;  // the best first
    int32_t DefenseScoringStartIndex = 0;                          // before the first defence

    // Bounty and base points, by the share of the opponent's heroes that fell.
    int32_t GetScore(int32_t bounty, int32_t enemiesKilled, int32_t totalEnemies, bool isVictory) const;
    int32_t CalculatePublicScoreDelta(const OpponentData& opponent, const PvpBattleResult& battleResult) const;

    MODEL(PvpEventScoringConfig)
};

class PvpEventsConfiguration {
public:
    bool PvpEventsEnabled = false;
    int32_t PvpEventsXpLevelRequirement = 0;
    int32_t PvpEventsXpLevelTabsShownRequirement = 0;
    SimpleCost RegistrationCost;
    SimpleCost ContinueCost;  // for new lives
    int32_t Lives = 0;
    int32_t AllowedDailyAttacks = 0;
    std::vector<PvpEventDefinition> PvpEventEntries;  // by their start
    PvpEventScheduleConfig PvpEventSchedule;
    PvpEventScoringConfig PvpEventScoring;
    std::vector<DynamicEventRewards> Rewards;  // the best first
    OrderedSet<std::string> SpecialRuleIds;    // of the entries; not stored

    void Init();
    void Validate() const;

    // None of these answers a skipped tournament.
    const PvpEventDefinition* GetLastStartedEvent(int64_t gameTime) const;  // it may be over
    const PvpEventDefinition* GetLastEndedEvent(int64_t gameTime) const;
    const PvpEventDefinition* GetLastStartedBattlePhase(int64_t gameTime) const;
    const PvpEventDefinition* GetNextEvent(int64_t gameTime) const;
    const PvpEventDefinition* GetEventBegunAt(int64_t start) const;  // wherever it was moved; none for one taken out
    int64_t StartNow(int64_t formerStart) const;                     // of a tournament that may have been moved

    static int32_t GetDefenseWinPermil(int32_t victories, int32_t defeats);
    int32_t GetDefenseScoringIndex(int32_t victories, int32_t defeats) const;
    int32_t GetLootTier(int32_t rank, int32_t totalPlayers) const;  // an index into Rewards
    int32_t GetLootTierThreshold(int32_t rank, int32_t totalPlayers) const;

private:
    void InitLootTiers();

    MODEL(PvpEventsConfiguration)
};

}  // namespace morvik
