#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/events/event_definition.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class ApplyRaidSeasonRewardsPendingOperation;
class GameProgress;
class RaidSeasonDefinition;
class RaidsConfiguration;

// The trophies of this season. A player has none before the first search for an opponent.
class SeasonTrophies {
public:
    int64_t LastUpdated = 0;

    bool IsInitialized() const { return _trophies >= 0; }
    int32_t Amount() const { return IsInitialized() ? _trophies : 0; }
    void SetAmount(int32_t amount, int64_t time) {
        _trophies = amount;
        LastUpdated = time;
    }

private:
    int32_t _trophies = -1;

    MODEL(SeasonTrophies)
};

// The raid season that the player has joined last. The next can be joined once its rewards have come.
class RaidSeasonState {
public:
    int64_t SeasonStartTime = 0;    // 0: none yet
    bool RewardsCollected = false;  // or none are due
    std::string SeasonRewardId;
    int32_t HighestTrophyCount = 0;

    void Init(GameProgress& progress, bool firstTime);

    const RaidSeasonDefinition* ActiveSeason() const;
    int64_t ActiveSeasonEndTime() const;
    bool InBattlingPhase() const;
    bool InRewardPhase() const;
    bool ParticipatingInActiveSeason() const;
    bool AllowedToParticipate() const;
    bool HasMinimumTrophies() const;
    const std::string& CurrentRewardTier() const;
    bool NeedsReward() const { return SeasonStartTime > 0; }

    // Whether a raid that begins now moves the trophies: not in the break, nor, for those who have what a season begins
    // with, outside it.
    bool TrophiesAreAtStake() const;
    bool CountsTrophiesOf(const RaidResult& result) const;
    bool WasJoinedAt(int64_t time) const;  // the season of that time is the one that the player has joined last

    void OnSeasonStarted();
    void ApplyRaidSeasonRewards(const ApplyRaidSeasonRewardsPendingOperation& operation);

private:
    const RaidsConfiguration& Raids() const;

    GameProgress* _progress = nullptr;

    MODEL(RaidSeasonState)
};

class TrophiesChangedEvent : public GameProgressEventOf<GameProgressEventType::TrophiesChanged> {
public:
    TrophiesChangedEvent(int32_t seasonDelta, int32_t newSeasonValue)
        : NewSeasonValue(newSeasonValue), SeasonDelta(seasonDelta) {}
    int32_t NewSeasonValue;
    int32_t SeasonDelta;
};

}  // namespace morvik
