#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation_result.h"

namespace morvik {

class ClaimChallengeSeasonAdditionalValorChestsOperation;
class ClaimChallengeSeasonMilestoneRewardOperation;
class ClaimChallengeSeasonMilestoneValorChestOperation;
class ClaimPreviousChallengeSeasonRewardsOperation;
class GameProgress;
class IRandom;
class ShopConfiguration;
enum class ChallengeSeasonMissionType : int32_t;

class MilestoneState {
public:
    int32_t RequiredPoints = 0;
    std::vector<ChallengeSeasonRewardType> CollectedRewardTypes;  // of the previous season: those still to be granted

    MODEL(MilestoneState)
};

// What a season that is over still owes.
class UnclaimedSeason {
public:
    std::string Path;
    IndexedDictionary<int32_t, MilestoneState> UncollectedRewards;
    int32_t ChestsToCollect = 0;

    MODEL(UnclaimedSeason)
};

// The player's way along the path of the season that they have started last, and what they left unclaimed in those
// before. A season stays the current one after its end, until the next begins. One that runs goes on, with its pass,
// whatever new rules have done to its entry; CurrentChallengeSeasonEntry() tells when it ends by now.
class ChallengeSeasonState {
public:
    using Milestones = IndexedDictionary<int32_t, MilestoneState>;

    int64_t CurrentChallengeSeasonStartTime = 0;
    int32_t PointsEarned = 0;
    int32_t PointsPending = 0;  // of those, not yet shown
    bool SeasonPassPurchased = false;
    bool SeasonBundlePurchased = false;
    Milestones CollectedRewards;
    std::optional<std::string> SeasonPassTransactionId;
    std::optional<std::string> SeasonBundleTransactionId;

    void Init(GameProgress& gameProgress, bool firstTime);

    // ---- the season ----

    // Switch and levels count for who has yet to begin: what is begun runs out and pays.
    bool IsChallengeSeasonEnabled() const;
    bool IsLevelEnoughToPlay() const;
    bool IsLevelEnoughToSeeButton() const;
    // None unless a season is available to this player.
    const ChallengeSeasonsEntry* CurrentChallengeSeasonEntry() const;
    const ChallengeSeasonDefinition* CurrentChallengeSeason() const;
    const ChallengeSeasonPathDefinition* CurrentChallengeSeasonPath() const;
    bool IsChallengeSeasonAvailable() const { return CurrentChallengeSeasonEntry() != nullptr; }
    bool IsChallengeSeasonActive() const;  // started and not over
    bool WasActive(int64_t atTime) const;  // started or not; 0 is now
    bool HasCurrentSeasonEnded() const;
    bool CanStartNewChallengeSeason() const;  // also when the running one was moved: then it goes on from its new start
    int32_t ChallengeTimeLeft() const;

    // ---- the pass ----

    bool PremiumRewardsUnlocked() const { return SeasonPassPurchased || SeasonBundlePurchased; }
    bool CanPurchaseSeasonPass() const { return !PremiumRewardsUnlocked() && IsChallengeSeasonActive(); }
    bool CanPurchaseSeasonBundle() const;  // whole, or on top of the pass
    const ScheduledSeasonPassEntry* FindCurrentSeasonPassEntry(std::string_view productId) const;
    // Fails for a product that no season sells.
    std::vector<EntityIdWithAmount> GetAllContentsForCurrentSeasonPass(const ShopConfiguration& shopConfiguration,
                                                                       std::string_view productId) const;

    // ---- what there is to claim ----

    bool CanClaimPendingPoints() const { return PointsPending > 0; }
    bool IsRewardClaimed(ChallengeSeasonRewardType rewardType, int32_t requiredPoints) const;
    bool CanClaimMilestoneReward(ChallengeSeasonRewardType rewardType, int32_t requiredPoints) const;
    int32_t UnclaimedMilestoneRewards() const;
    bool LastMilestoneReached() const;  // by the points that are shown
    int32_t OverflowPoints() const;     // towards the next chests beyond the path
    int32_t UnclaimedAdditionalValorChests() const;
    bool CanClaimAdditionalValorChests() const { return UnclaimedAdditionalValorChests() > 0; }
    std::vector<std::string> GetUnclaimedMissionTrackIds(ChallengeSeasonMissionType missionType) const;
    int32_t UnclaimedChallenges() const;
    bool CanClaimPreviousSeasonRewards() const;

    // ---- for the rules ----

    void AddPoints(int32_t amount);
    void AddPointsToPending(int32_t amount);
    void ActivateSeasonPass(const std::optional<std::string>& transactionId);
    void ActivateSeasonBundle(const std::optional<std::string>& transactionId);
    void RemoveSeasonPass();
    void RemoveSeasonBundle();

    void StartNewChallengeSeason();
    void ClaimPendingPoints();
    void ClaimMilestoneReward(const ClaimChallengeSeasonMilestoneRewardOperation& operation);
    OperationResult ClaimMilestoneValorChest(ClaimChallengeSeasonMilestoneValorChestOperation& operation);
    OperationResult ClaimAdditionalValorChests(ClaimChallengeSeasonAdditionalValorChestsOperation& operation);
    OperationResult ClaimPreviousChallengeSeasonRewards(ClaimPreviousChallengeSeasonRewardsOperation& operation);

private:
    const ChallengeSeasonsConfiguration& Seasons() const;
    bool IsOffered() const;
    bool CanJoin() const;
    int32_t GetOverflowPoints(const ChallengeSeasonPathDefinition& path) const;
    int32_t ChestsFor(int32_t overflowPoints) const;
    void ResetSeason();
    bool IsStarted(const ChallengeSeasonsEntry& season) const {
        return season.StartTime() == (_started ? _started->StartTime() : CurrentChallengeSeasonStartTime);
    }
    void FindStartedSeason();
    void SavePreviousSeason();
    std::optional<UnclaimedSeason> PreviousSeason() const;
    void KeepUnclaimed(const std::optional<UnclaimedSeason>& season);
    bool CanClaim(const UnclaimedSeason& season) const;
    void GrantSeason(const UnclaimedSeason& season, IRandom& random,
                     ClaimPreviousChallengeSeasonRewardsOperation& operation);
    const EntityIdWithAmount& MarkClaimed(ChallengeSeasonRewardType rewardType, int32_t requiredPoints);
    void OpenChest(ChallengeSeasonRewardType type, IRandom& random, std::vector<EntityIdWithAmount>& received);

    int32_t _claimedAdditionalValorChestsCount = 0;
    int32_t _pendingChestsToCollect = 0;   // that were due at the first pass of the last claim
    std::optional<int32_t> _chestsToOpen;  // those of them that it has claimed, until they are open
    std::optional<Milestones> _previousSeasonUncollectedRewards;
    std::optional<std::string> _previousSeasonPath;
    int32_t _previousSeasonChestsToCollect = 0;
    std::optional<std::vector<UnclaimedSeason>> _earlierSeasons;  // the oldest first; only those that owe something
    GameProgress* _gameProgress = nullptr;
    // The season, as the present rules have it; not stored. Other servers know it by its start alone.
    std::optional<ChallengeSeasonsEntry> _started;

    MODEL(ChallengeSeasonState)
};

class ChallengeSeasonPendingPointsClaimedEvent
    : public GameProgressEventOf<GameProgressEventType::ChallengeSeasonPendingPointsClaimed> {
public:
    explicit ChallengeSeasonPendingPointsClaimedEvent(int32_t points) : Points(points) {}
    int32_t Points;
};

class ChallengeSeasonRewardClaimedEvent
    : public GameProgressEventOf<GameProgressEventType::ChallengeSeasonRewardClaimed> {
public:
    std::vector<EntityIdWithAmount> FreeItemsReceived;
    std::vector<EntityIdWithAmount> PremiumItemsReceived;
};

class NewChallengeSeasonStartedEvent : public GameProgressEventOf<GameProgressEventType::NewChallengeSeasonStarted> {};

}  // namespace morvik
