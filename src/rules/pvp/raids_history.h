#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/json/model.h"
#include "rules/state/player_data.h"

namespace morvik {

// One raid by the player or on the player, as the server has settled it.
class RaidResult {
public:
    int64_t ServerTime = 0;
    PlayerData Opponent;
    bool Victory = false;  // the attack succeeded, or the defence held
    int32_t TrophyDelta = 0;
    bool IsDuringCooldown = false;
    int32_t FoodDelta = 0;
    int32_t IronDelta = 0;
    int32_t RecruitsReward = 0;
    bool Revenged = false;
    bool IsDefense = false;
    int32_t RetriesLeft = 0;  // for revenge
    bool IsRevengeAttempt = false;
    int32_t AttackerTeamPower = 0;

    bool CanRevenge() const { return IsDefense && !Victory && !IsRevengeAttempt; }

    MODEL(RaidResult)
};

// One battle of a tournament.
class PvpEventRaidResult {
public:
    bool Victory = false;
    int32_t Score = 0;
    PlayerData Opponent;
    int64_t Time = 0;
    bool IsDefense = false;

    MODEL(PvpEventRaidResult)
};

// The player's latest raids.
class RaidsHistory {
public:
    void Init(bool firstTime, int32_t maximumResults);
    void AddResult(const RaidResult& result);

    std::vector<std::shared_ptr<const RaidResult>> GetAllResults() const;  // the oldest first
    // The newest first, by their place in GetAllResults().
    IndexedDictionary<int32_t, std::shared_ptr<const RaidResult>> GetUnseenDefenseResults() const;
    // What was seen is neither stored nor hashed, so screens may tell it.
    void MarkAllResultsSeen() const { _unseenCount = 0; }

    const RaidResult* FindRaidToRevenge(std::string_view opponentId) const;
    RaidResult* FindRaidToRevenge(std::string_view opponentId);
    // The length of the latest run of attacks on this opponent.
    int32_t GetOpponentRetryCount(std::string_view opponentId) const;

private:
    BoundedQueue<std::shared_ptr<RaidResult>> _results;
    mutable int32_t _unseenCount = 0;

    MODEL(RaidsHistory)
};

}  // namespace morvik
