#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/events/event_definition.h"
#include "rules/pvp/raids_history.h"

namespace morvik {

class ApplyPvpEventRewardsPendingOperation;
class GameProgress;
class PvpEventDefinition;
class PvpEventsConfiguration;
class RegisterToPvpEventOperation;
enum class OfferRequirement : int32_t;

// The player's part in the tournaments: each battle costs one of the day's attacks, each defeat a life.
class PvpEventState {
public:
    int64_t AttacksLastRefilledTime = 0;
    int64_t RegisteredEventStartTime = 0;  // 0: for none
    bool RewardsCollected = false;
    int32_t AvailableAttacks = 0;
    int32_t LivesLeft = 0;
    std::vector<std::string> PreviousOpponentIds;  // of this day
    std::vector<PvpEventRaidResult> RaidHistory;   // the own attacks, the oldest first
    int32_t MatchmakingScore = 0;

    void Init(GameProgress& progress, bool firstTime);
    void CatchUp();

    // The one that has started last; it may be over.
    const PvpEventDefinition* ActiveEvent() const;
    int64_t ActiveEventStartTime() const;
    std::string ActiveEventSpecialRuleId() const;  // these three are empty without one
    std::string RarityRequirementsId() const;
    std::string ElementRequirementsId() const;

    bool IsRegistrationPhase() const;
    bool IsBattlePhase() const;
    bool CanChangeDefense() const;  // it stands still while others attack it
    bool IsFinished() const { return !IsRegistrationPhase() && !IsBattlePhase(); }
    int32_t BattleDay() const;  // from 1

    bool IsRegisteredForCurrentEvent() const;
    // Whoever takes part goes on to the end, though new rules would not let him in any more.
    bool IsEnabled() const;
    bool CanSeeTournament() const;
    bool CanRegister() const;
    bool CanBattle() const;
    bool CanSeeTournamentOffer(OfferRequirement requirement) const;
    bool IsHeroInActiveTournamentDefenseTeam(const std::string& ownedHeroId) const;
    bool NeedsReward() const { return RegisteredEventStartTime > 0; }

    // ---- for the rules ----

    void AddAvailableAttacks(int32_t amount);
    void UpdateLives(bool isVictory) { LivesLeft -= isVictory ? 0 : 1; }
    void UpdateMatchmakingScore(int32_t scoreDelta) { MatchmakingScore += scoreDelta; }
    void Register(const RegisterToPvpEventOperation& operation);
    void ContinueEvent();
    void ApplyRewards(const ApplyPvpEventRewardsPendingOperation& operation);

private:
    const PvpEventsConfiguration& Tournaments() const;
    int64_t StartNow(int64_t formerStart) const;  // of a tournament that may have been moved

    GameProgress* _progress = nullptr;

    MODEL(PvpEventState)
};

}  // namespace morvik
