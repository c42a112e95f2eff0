/*
 * Runs the player's challenge season: which entry of the schedule counts as current, the points
 * and the pass, the claims on milestones and chests, and the debts of seasons gone by. Nearly all
 * questions go through CurrentChallengeSeasonEntry, which weighs the season already started
 * against the latest one in the schedule. Starting a new season first turns what is unclaimed into
 * a debt and only then clears the counters. Claims that draw loot run twice: without a seed they
 * check and answer NeedRandom, with one they open the chests. HouseRules selects the more lenient
 * behaviour in many places, so a change usually has two branches to keep right.
 */
#include "rules/missions/season/challenge_season_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// CollectedRewardTypes has two meanings. In CollectedRewards it lists what has been claimed, but
// in the uncollected rewards of an earlier season it lists what is still owed.
MODEL_MEMBERS(MilestoneState) = {MEMBER(RequiredPoints), MEMBER(CollectedRewardTypes)};
MODEL_MEMBERS(UnclaimedSeason) = {
    MEMBER(Path),
    MEMBER(UncollectedRewards, MappedBy("requiredPoints")),
    MEMBER(ChestsToCollect),
};
MODEL_MEMBERS(ChallengeSeasonState) = {
    MEMBER(CurrentChallengeSeasonStartTime),
    MEMBER(PointsEarned),
    MEMBER(PointsPending, Optional),
    MEMBER(SeasonPassPurchased),
    MEMBER(SeasonBundlePurchased, Optional),
    MEMBER(CollectedRewards, MappedBy("requiredPoints")),
    MEMBER(_claimedAdditionalValorChestsCount, Optional),
    MEMBER(_pendingChestsToCollect, Optional),
    MEMBER(_chestsToOpen, Optional, IgnoreInHash),
    MEMBER(_previousSeasonUncollectedRewards, MappedBy("requiredPoints"), Optional),
    MEMBER(_previousSeasonPath, Optional),
    MEMBER(_previousSeasonChestsToCollect, Optional),
    MEMBER(_earlierSeasons, Optional, IgnoreInHash),
    MEMBER(SeasonPassTransactionId, Optional, IgnoreInHash),
    MEMBER(SeasonBundleTransactionId, Optional, IgnoreInHash),
};

namespace {

constexpr auto FreeTrack = ChallengeSeasonRewardType::Free;
constexpr auto PremiumTrack = ChallengeSeasonRewardType::Premium;

}  // namespace

void GameProgress::AddChallengeSeasonPoints(int32_t amount) {
    if (amount != 0) ChallengeSeason->AddPoints(amount);
}

bool GameProgress::ValorFrameEnabledAndShown() const {
    return ChallengeSeason->SeasonBundlePurchased && Profile->AvatarValorFrameShown;
}

// The pointer has to be set before FindStartedSeason, which reads the configuration through it.
// The started entry is not among the written members, so it is looked up again after each load,
// not only the first time.
void ChallengeSeasonState::Init(GameProgress& gameProgress, bool firstTime) {
    _gameProgress = &gameProgress;
    if (firstTime) {
        ResetSeason();
        CurrentChallengeSeasonStartTime = 0;
    }
    FindStartedSeason();
}

// By the common rules a season is known by its start alone: one that was moved is another.
void ChallengeSeasonState::FindStartedSeason() {
    // Cleared first, so that without HouseRules, or with a start of 0, no entry is held and the
    // schedule alone decides which season is current.
    _started.reset();
    if (CurrentChallengeSeasonStartTime != 0 && _gameProgress->Config->HouseRules)
        _started = Seasons().RecurringChallengeSeasons.GetSeasonBegunAt(CurrentChallengeSeasonStartTime);
}

// Clears only what belongs to the running season. The debts of earlier ones stay, and so does the
// start time, which the caller sets itself. Whatever the old season still owes must have been
// saved before this runs.
void ChallengeSeasonState::ResetSeason() {
    _claimedAdditionalValorChestsCount = PointsEarned = PointsPending = 0;
    SeasonPassPurchased = SeasonBundlePurchased = false;
    CollectedRewards.Clear();
}

// ---- the season ----

const ChallengeSeasonsConfiguration& ChallengeSeasonState::Seasons() const {
    return *_gameProgress->Config->ChallengeSeasons;
}

bool ChallengeSeasonState::IsOffered() const {
    return Seasons().Enabled && _gameProgress->Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}

bool ChallengeSeasonState::CanJoin() const {
    return IsOffered() && _gameProgress->Progression->XpLevel >= Seasons().RequiredLevelToPlay;
}

// A season that was started stays enabled even if the configuration has since switched seasons
// off.
bool ChallengeSeasonState::IsChallengeSeasonEnabled() const { return _started || IsOffered(); }

bool ChallengeSeasonState::IsLevelEnoughToPlay() const {
    return _started || _gameProgress->Progression->XpLevel >= Seasons().RequiredLevelToPlay;
}

bool ChallengeSeasonState::IsLevelEnoughToSeeButton() const {
    return _started || _gameProgress->Progression->XpLevel >= Seasons().ButtonShownAtLevel;
}

// Prefers the latest entry of the schedule unless it starts before the season already started.
// With one started at 200, a latest of 100 leaves the started one current, while 200 or 300
// replaces it. A player who may not join gets no latest entry, but keeps a started one. The
// pointer may lead into _started, so it must not be used after FindStartedSeason has run.
const ChallengeSeasonsEntry* ChallengeSeasonState::CurrentChallengeSeasonEntry() const {
    const auto* const latest =
        CanJoin() ? Seasons().RecurringChallengeSeasons.GetLastActiveChallengeSeason(_gameProgress->Time) : nullptr;
    const bool hasNextBegun = latest && (!_started || latest->StartTime() >= _started->StartTime());
    return hasNextBegun || !_started ? latest : &*_started;
}

const ChallengeSeasonDefinition* ChallengeSeasonState::CurrentChallengeSeason() const {
    const ChallengeSeasonsEntry* const entry = CurrentChallengeSeasonEntry();
    return entry ? &Seasons().UniqueChallengeSeasons.Item(entry->ChallengeSeasonId) : nullptr;
}

const ChallengeSeasonPathDefinition* ChallengeSeasonState::CurrentChallengeSeasonPath() const {
    const ChallengeSeasonDefinition* const season = CurrentChallengeSeason();
    return season ? &Seasons().ChallengeSeasonPaths.Item(season->Path) : nullptr;
}

// The end itself is outside the season: with an end of 500, time 499 is active and 500 is not. A
// season that the player has not started is not active either.
bool ChallengeSeasonState::IsChallengeSeasonActive() const {
    const ChallengeSeasonsEntry* const entry = CurrentChallengeSeasonEntry();
    return entry && _gameProgress->Time < entry->EndTime() && IsStarted(*entry);
}

bool ChallengeSeasonState::CanPurchaseSeasonBundle() const {
    if (SeasonPassPurchased && !Seasons().SeasonBundleEnabled) return false;
    return !SeasonBundlePurchased && IsChallengeSeasonActive();
}

// A time of 0 stands for now. Otherwise the window opens at the earlier of the recorded and the
// scheduled start, so that moving a started season does not shut out times already played. With a
// recorded start of 100, an entry moved to 150 and an end of 300, time 120 counts and 300 does
// not.
bool ChallengeSeasonState::WasActive(int64_t atTime) const {
    if (atTime == 0) return IsChallengeSeasonActive();
    const ChallengeSeasonsEntry* const entry = CurrentChallengeSeasonEntry();
    if (!entry) return false;
    const int64_t start = IsStarted(*entry) ? CurrentChallengeSeasonStartTime : entry->StartTime();
    return std::min(start, entry->StartTime()) <= atTime && atTime < entry->EndTime();
}

// Without an entry the time left is 0, so a missing season does not count as ended.
bool ChallengeSeasonState::HasCurrentSeasonEnded() const { return ChallengeTimeLeft() < 0; }

// True also for a season already being played whose start has moved, because only the start times
// are compared. StartNewChallengeSeason tells the two cases apart.
bool ChallengeSeasonState::CanStartNewChallengeSeason() const {
    const ChallengeSeasonsEntry* const entry = CurrentChallengeSeasonEntry();
    return entry && entry->StartTime() != CurrentChallengeSeasonStartTime && entry->StartTime() <= _gameProgress->Time;
}

int32_t ChallengeSeasonState::ChallengeTimeLeft() const {
    const ChallengeSeasonsEntry* const entry = CurrentChallengeSeasonEntry();
    return entry ? static_cast<int32_t>(entry->EndTime() - _gameProgress->Time) : 0;
}

void ChallengeSeasonState::StartNewChallengeSeason() {
    GLH::Assert(CanStartNewChallengeSeason());
    // A copy, because the entry may be the one held in _started, which FindStartedSeason resets
    // further down while the copy is still needed.
    const ChallengeSeasonsEntry season = *CurrentChallengeSeasonEntry();
    // If the entry already counts as started, the season was merely moved: the new start is
    // recorded, while points, pass and missions are kept.
    const bool isNew = !IsStarted(season);
    if (isNew) {
        // This comes before all the clearing. It reads the points, claims and purchases that
        // ResetSeason wipes, collects from the daily tracks that are dropped next, and finds the
        // old season by the start time that is replaced below.
        SavePreviousSeason();
        SeasonPassTransactionId.reset();
        ResetSeason();
        _gameProgress->Missions->ClearChallengeSeasonMissions(ChallengeSeasonMissionType::Daily);
        // It need not begin with a day. On other servers the one that has begun ends first.
        int64_t& endOfDay = _gameProgress->Missions->ChallengeSeasonDailyMissionsEndTime;
        if (_gameProgress->Time < endOfDay && _gameProgress->Config->HouseRules) endOfDay = 0;
    }
    CurrentChallengeSeasonStartTime = season.StartTime();
    // Looks up the entry by the start recorded just above, so these two lines cannot change
    // places.
    FindStartedSeason();
    if (isNew) _gameProgress->Missions->StartNewChallengeSeasonFixedMissionTracks(season.ChallengeSeasonId);
    _gameProgress->RecordChange(NewChallengeSeasonStartedEvent());
}

// Turns what the ending season still owes into the debt of the previous season: its path, the
// unclaimed milestones it reached and the chests from its surplus points. If the season or its
// path has left the configuration, it returns before it touches anything, and an older debt stays
// as it was.
void ChallengeSeasonState::SavePreviousSeason() {
    const ChallengeSeasonsEntry* const previous =
        _started ? &*_started
                 : Seasons().RecurringChallengeSeasons.GetLastActiveChallengeSeason(CurrentChallengeSeasonStartTime);
    const auto* season = previous ? Seasons().UniqueChallengeSeasons.TryGetValue(previous->ChallengeSeasonId) : nullptr;
    const auto* path = season ? Seasons().ChallengeSeasonPaths.TryGetValue(season->Path) : nullptr;
    if (!path) return;

    const bool keepsAll = _gameProgress->Config->HouseRules;
    MissionsState& missions = *_gameProgress->Missions;
    for (const auto type : {ChallengeSeasonMissionType::Daily, ChallengeSeasonMissionType::Fixed}) {
        const auto waits = [](const auto* track) { return track->CanCollect(); };
        // Each call collects at most one mission of a track, so with HouseRules it is repeated
        // until no track has one waiting: a track with three takes three rounds. Other servers do
        // a single round. It comes first because everything below depends on PointsEarned.
        do missions.CollectAllSeasonMissionPointsIfNeeded(type);
        while (keepsAll && GLH::Any(missions.GetChallengeSeasonMissionTracks(type), waits));
    }
    // Pending points are held back from the chests, so they are released before the surplus is
    // reckoned. With 1230 earned, 50 of them pending, a last milestone at 1000 and a price of 100,
    // the surplus is 230 and gives two chests instead of one.
    PointsPending = 0;

    // Moves the older debt aside before the lines below overwrite its fields.
    if (keepsAll) KeepUnclaimed(PreviousSeason());
    _previousSeasonPath = path->Id;
    Milestones& uncollected = _previousSeasonUncollectedRewards.emplace();
    for (const auto& [points, milestone] : path->Milestones) {
        // Stopping here relies on the milestones being listed by rising points.
        if (points > PointsEarned) break;
        std::vector<ChallengeSeasonRewardType> due;
        if (milestone.FreeReward && !IsRewardClaimed(FreeTrack, points)) due.push_back(FreeTrack);
        if (PremiumRewardsUnlocked() && !IsRewardClaimed(PremiumTrack, points)) due.push_back(PremiumTrack);
        // A milestone is stored only when something on it is due, so that an empty table means
        // that no milestone reward is owed.
        if (!due.empty()) uncollected.Add(points, {points, std::move(due)});
    }
    _previousSeasonChestsToCollect = ChestsFor(GetOverflowPoints(*path));
}

// ---- the pass ----

// Season and pass may have been moved one without the other.
const ScheduledSeasonPassEntry* ChallengeSeasonState::FindCurrentSeasonPassEntry(std::string_view productId) const {
    const ChallengeSeasonsEntry* const season = CurrentChallengeSeasonEntry();
    if (!season) return nullptr;
    // With HouseRules the product alone has to match and FindBegunAt chooses by the start of the
    // season. Otherwise the pass must also start at the same moment as the season.
    return FindBegunAt(season->StartTime(), Seasons().RecurringChallengeSeasons.SeasonPassEntries.Values(),
                       [&](const ScheduledSeasonPassEntry& pass) {
                           return pass.ProductId == productId &&
                                  (_gameProgress->Config->HouseRules || pass.StartTime() == season->StartTime());
                       });
}

std::vector<EntityIdWithAmount> ChallengeSeasonState::GetAllContentsForCurrentSeasonPass(
    const ShopConfiguration& shopConfiguration, std::string_view productId) const {
    const ScheduledSeasonPassEntry* pass = FindCurrentSeasonPassEntry(productId);
    if (!pass && _gameProgress->Config->HouseRules) {  // new rules may have taken it out while it was being paid
        for (const auto& sold : Seasons().RecurringChallengeSeasons.SeasonPassEntries.Values()) {
            // There is no break, so of several entries for the product the last one listed is
            // taken.
            if (sold.ProductId == productId) pass = &sold;
        }
    }
    GLH::AssertNotNull(pass);
    const auto product = std::dynamic_pointer_cast<const SeasonPassProductDefinition>(
        GLH::Resolve(productId, shopConfiguration.Products));
    // A copy, so that the avatars of this one season are not added to the shared product
    // definition.
    std::vector<EntityIdWithAmount> contents = Present(product).InstantContents;
    for (const std::string& avatar : pass->ScheduledAvatars) contents.push_back({EntityType::Avatar, avatar, 1});
    return contents;
}

void ChallengeSeasonState::ActivateSeasonPass(const std::optional<std::string>& transactionId) {
    GLH::Assert(!SeasonPassPurchased);
    SeasonPassTransactionId = transactionId;
    SeasonPassPurchased = true;
}

// Takes back the pass alone. Premium rewards already claimed stay marked in CollectedRewards, so
// buying the pass again does not pay them twice.
void ChallengeSeasonState::RemoveSeasonPass() {
    GLH::Assert(SeasonPassPurchased);
    SeasonPassTransactionId.reset();
    SeasonPassPurchased = false;
}

void ChallengeSeasonState::ActivateSeasonBundle(const std::optional<std::string>& transactionId) {
    GLH::Assert(!SeasonBundlePurchased);
    SeasonBundleTransactionId = transactionId;
    SeasonBundlePurchased = true;
}

void ChallengeSeasonState::RemoveSeasonBundle() {
    GLH::Assert(SeasonBundlePurchased);
    SeasonBundleTransactionId.reset();
    SeasonBundlePurchased = false;
}

// ---- points ----

void ChallengeSeasonState::AddPoints(int32_t amount) {
    // The amount may be negative, as long as the total does not fall below zero.
    GLH::Assert(PointsEarned + amount >= 0);
    if (amount == 0) return;
    PointsEarned += amount;
    _gameProgress->RecordChange(ChallengeSeasonPointsChangedEvent(amount, PointsEarned));
}

void ChallengeSeasonState::AddPointsToPending(int32_t amount) {
    GLH::Assert(PointsPending + amount >= 0);
    PointsPending += amount;
}

void ChallengeSeasonState::ClaimPendingPoints() {
    GLH::Assert(CanClaimPendingPoints());
    // Only the part held back is cleared, and PointsEarned stays the same. From here on these
    // points count towards the last milestone and the additional chests. The exchange hands the
    // old amount to the event while it sets the field to zero.
    _gameProgress->RecordChange(ChallengeSeasonPendingPointsClaimedEvent(std::exchange(PointsPending, 0)));
}

std::vector<std::string> ChallengeSeasonState::GetUnclaimedMissionTrackIds(
    ChallengeSeasonMissionType missionType) const {
    std::vector<std::string> ids;
    for (const auto& [id, track] : _gameProgress->Missions->GetChallengeSeasonMissionTracksOfType(missionType)) {
        // The track has moved on past a mission that was not collected: with Index 3 and
        // ToBeCollectedIndex 1 its id is listed. It is listed once however many wait, so
        // UnclaimedChallenges counts tracks and not missions.
        if (!track->Completed() && track->ToBeCollectedIndex < track->Index) ids.push_back(id);
    }
    return ids;
}

int32_t ChallengeSeasonState::UnclaimedChallenges() const {
    return static_cast<int32_t>(GetUnclaimedMissionTrackIds(ChallengeSeasonMissionType::Daily).size() +
                                GetUnclaimedMissionTrackIds(ChallengeSeasonMissionType::Fixed).size());
}

// ---- milestones ----

bool ChallengeSeasonState::IsRewardClaimed(ChallengeSeasonRewardType rewardType, int32_t requiredPoints) const {
    const MilestoneState* const claimed = CollectedRewards.TryGetValue(requiredPoints);
    return claimed && GLH::ArrayContains(claimed->CollectedRewardTypes, rewardType);
}

// The path must have a milestone at exactly these points, with a reward on the track asked for. It
// must have been reached and not yet claimed, and the premium track must be unlocked. Pending
// points already count here. Without a current path nothing can be claimed.
bool ChallengeSeasonState::CanClaimMilestoneReward(ChallengeSeasonRewardType rewardType, int32_t requiredPoints) const {
    const ChallengeSeasonPathDefinition* const path = CurrentChallengeSeasonPath();
    const auto* const milestone = path ? path->Milestones.TryGetValue(requiredPoints) : nullptr;
    return milestone && milestone->GetRewardByType(rewardType) &&
           (rewardType == FreeTrack || PremiumRewardsUnlocked()) && !IsRewardClaimed(rewardType, requiredPoints) &&
           PointsEarned >= requiredPoints;
}

int32_t ChallengeSeasonState::UnclaimedMilestoneRewards() const {
    const ChallengeSeasonPathDefinition* const path = CurrentChallengeSeasonPath();
    if (!path) return 0;
    return GLH::Sum(path->Milestones.Keys(), [this](int32_t points) {
        // Each answer adds 0 or 1, so a milestone with both rewards open counts as two.
        return CanClaimMilestoneReward(FreeTrack, points) + CanClaimMilestoneReward(PremiumTrack, points);
    });
}

bool ChallengeSeasonState::LastMilestoneReached() const {
    const ChallengeSeasonPathDefinition* const path = CurrentChallengeSeasonPath();
    return path && PointsEarned - PointsPending >= path->LastMilestonePoints();
}

// Checks the claim and records it in one step, which makes a second claim of the same reward fail
// the assertion. The reward that it returns belongs to the path in the configuration.
const EntityIdWithAmount& ChallengeSeasonState::MarkClaimed(ChallengeSeasonRewardType rewardType,
                                                            int32_t requiredPoints) {
    GLH::Assert(CanClaimMilestoneReward(rewardType, requiredPoints));
    if (!CollectedRewards.ContainsKey(requiredPoints)) CollectedRewards.Add(requiredPoints, {requiredPoints, {}});
    CollectedRewards.Item(requiredPoints).CollectedRewardTypes.push_back(rewardType);
    return *CurrentChallengeSeasonPath()->Milestones.Item(requiredPoints).GetRewardByType(rewardType);
}

void ChallengeSeasonState::ClaimMilestoneReward(const ClaimChallengeSeasonMilestoneRewardOperation& operation) {
    const auto claim = [&](ChallengeSeasonRewardType type) {
        std::vector<EntityIdWithAmount> reward = {MarkClaimed(type, operation.RequiredPoints)};
        _gameProgress->Shop->DonateEntities(reward);
        return reward;
    };
    ChallengeSeasonRewardClaimedEvent event;
    if (operation.ClaimFreeReward) event.FreeItemsReceived = claim(FreeTrack);
    if (operation.ClaimPremiumReward) event.PremiumItemsReceived = claim(PremiumTrack);
    _gameProgress->RecordChange(std::move(event));
}

// ---- chests ----

void ChallengeSeasonState::OpenChest(ChallengeSeasonRewardType type, IRandom& random,
                                     std::vector<EntityIdWithAmount>& received) {
    // Adds to the list without clearing it, since several chests may share one. The callers empty
    // their lists before the first chest.
    for (EntityIdWithAmount& entity : _gameProgress->Shop->ApplyLoot(Seasons().ChestLoot(type), random)) {
        received.push_back(std::move(entity));
    }
}

OperationResult ChallengeSeasonState::ClaimMilestoneValorChest(
    ClaimChallengeSeasonMilestoneValorChestOperation& operation) {
    // The first run checks and records the claims, then asks for a seed. The second must not call
    // MarkClaimed again, as the rewards are already marked and the assertion would fail.
    if (!operation.HasRandom()) {
        if (operation.ClaimFreeReward) MarkClaimed(FreeTrack, operation.RequiredPoints);
        if (operation.ClaimPremiumReward) MarkClaimed(PremiumTrack, operation.RequiredPoints);
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    operation.FreeEntitiesReceived = operation.PremiumEntitiesReceived = {};
    // Both chests draw from the same generator, so swapping these lines would change the loot that
    // a given seed yields.
    if (operation.ClaimFreeReward) OpenChest(FreeTrack, random, operation.FreeEntitiesReceived);
    if (operation.ClaimPremiumReward) OpenChest(PremiumTrack, random, operation.PremiumEntitiesReceived);
    return OperationResult::Ok;
}

// Points past the last milestone that have not yet paid for a chest. With 1450 earned, 50 pending,
// the last milestone at 1000, a price of 100 and two chests claimed, 1450 - 50 - 1000 - 200 leaves
// 200. Before the last milestone is passed the result is held at 0.
int32_t ChallengeSeasonState::GetOverflowPoints(const ChallengeSeasonPathDefinition& path) const {
    const int32_t spent = Seasons().RequiredPointsForAdditionalValorChest * _claimedAdditionalValorChestsCount;
    return std::max(0, PointsEarned - PointsPending - path.LastMilestonePoints() - spent);
}

int32_t ChallengeSeasonState::OverflowPoints() const {
    const ChallengeSeasonPathDefinition* const path = CurrentChallengeSeasonPath();
    return path ? GetOverflowPoints(*path) : 0;
}

int32_t ChallengeSeasonState::ChestsFor(int32_t overflowPoints) const {
    const int32_t price = Seasons().RequiredPointsForAdditionalValorChest;
    // A price of 0 means no chests and avoids a division by zero. Points short of a full price buy
    // nothing: 250 at a price of 100 gives two.
    return price == 0 ? 0 : overflowPoints / price;
}

int32_t ChallengeSeasonState::UnclaimedAdditionalValorChests() const {
    return Seasons().ValorChestEnabled ? ChestsFor(OverflowPoints()) : 0;
}

// One by one while the season runs, all at once after it.
OperationResult ChallengeSeasonState::ClaimAdditionalValorChests(
    ClaimChallengeSeasonAdditionalValorChestsOperation& operation) {
    if (!operation.HasRandom()) {
        GLH::Assert(CanClaimAdditionalValorChests());
        // Must be read before the claimed count goes up, since that count lowers it. With three
        // unclaimed, a running season opens one and leaves two, while an ended one opens all
        // three.
        _pendingChestsToCollect = UnclaimedAdditionalValorChests();
        _chestsToOpen = IsChallengeSeasonActive() ? 1 : _pendingChestsToCollect;
        _claimedAdditionalValorChestsCount += *_chestsToOpen;
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    operation.EntitiesReceived.clear();
    // The season may have ended before the seed came, and the next begun. Other servers count anew then.
    const int32_t claimed = std::exchange(_chestsToOpen, {}).value_or(_pendingChestsToCollect);
    const int32_t counted = IsChallengeSeasonActive() ? 1 : _pendingChestsToCollect;
    const int32_t chests = _gameProgress->Config->HouseRules ? claimed : counted;
    for (int32_t i = 0; i < chests; i++) OpenChest(FreeTrack, random, operation.EntitiesReceived);
    return OperationResult::Ok;
}

// ---- the seasons before ----

// None when it owes nothing.
std::optional<UnclaimedSeason> ChallengeSeasonState::PreviousSeason() const {
    // A season may owe only chests, only milestones or both. An empty table of rewards counts the
    // same as none.
    const bool hasRewards = _previousSeasonUncollectedRewards && !_previousSeasonUncollectedRewards->Empty();
    if (!_previousSeasonPath || (!hasRewards && _previousSeasonChestsToCollect < 1)) return std::nullopt;
    return UnclaimedSeason{*_previousSeasonPath, _previousSeasonUncollectedRewards.value_or(Milestones()),
                           _previousSeasonChestsToCollect};
}

void ChallengeSeasonState::KeepUnclaimed(const std::optional<UnclaimedSeason>& season) {
    if (!season) return;
    if (!_earlierSeasons) _earlierSeasons.emplace();
    _earlierSeasons->push_back(*season);
}

// With the rewarding of previous seasons switched off, only a season that still owes chests can be
// claimed, and then its milestones are paid as well. With HouseRules any path will do, because
// GrantSeason falls back on the last one, so there only has to be one at all.
bool ChallengeSeasonState::CanClaim(const UnclaimedSeason& season) const {
    const auto& paths = Seasons().ChallengeSeasonPaths;
    if (!Seasons().PreviousSeasonRewardingEnabled && season.ChestsToCollect < 1) return false;
    if (_gameProgress->Config->HouseRules) return !paths.Empty();
    // Other servers pay as long as all that is owed is still there, and let nothing stand in for it.
    const auto* const path = paths.TryGetValue(season.Path);
    return path && !GLH::Any(season.UncollectedRewards.Keys(),
                             [&](int32_t points) { return !path->Milestones.ContainsKey(points); });
}

bool ChallengeSeasonState::CanClaimPreviousSeasonRewards() const {
    const std::optional<UnclaimedSeason> previous = PreviousSeason();
    return (previous && CanClaim(*previous)) ||
           (_earlierSeasons && GLH::Any(*_earlierSeasons, [this](const auto& season) { return CanClaim(season); }));
}

OperationResult ChallengeSeasonState::ClaimPreviousChallengeSeasonRewards(
    ClaimPreviousChallengeSeasonRewardsOperation& operation) {
    // Another season may have ended before the seed came. Other servers refuse it then if that one owes nothing.
    if (!operation.HasRandom() || !_gameProgress->Config->HouseRules) GLH::Assert(CanClaimPreviousSeasonRewards());
    if (!operation.HasRandom()) return OperationResult::NeedRandom;
    DeterministicRandom random = operation.GetServerRandom();
    operation.FreeEntitiesReceived = operation.PremiumEntitiesReceived = operation.ChestRewards = {};
    // Puts the latest debt behind the older ones, so that a single loop pays them all, in the
    // order in which they were kept.
    KeepUnclaimed(PreviousSeason());
    const std::vector<UnclaimedSeason> seasons =
        std::exchange(_earlierSeasons, {}).value_or(std::vector<UnclaimedSeason>());
    _previousSeasonPath.reset();
    _previousSeasonUncollectedRewards.reset();
    _previousSeasonChestsToCollect = 0;
    for (const UnclaimedSeason& season : seasons) {
        if (CanClaim(season)) {
            GrantSeason(season, random, operation);
        } else {
            // What cannot be paid under the present configuration is kept for a later claim.
            KeepUnclaimed(season);
        }
    }
    return OperationResult::Ok;
}

void ChallengeSeasonState::GrantSeason(const UnclaimedSeason& season, IRandom& random,
                                       ClaimPreviousChallengeSeasonRewardsOperation& operation) {
    const ChallengeSeasonPathDefinition& path = Present(EntryOrLast(Seasons().ChallengeSeasonPaths, season.Path));
    ShopLogic::Entities unopened;  // what is in a chest is granted as it is drawn
    for (const auto& [points, due] : season.UncollectedRewards) {
        for (const ChallengeSeasonRewardType type : {FreeTrack, PremiumTrack}) {
            // New rules may have taken it out. Other servers pay nothing in its place.
            const EntityIdWithAmount* const reward = _gameProgress->Config->HouseRules
                                                         ? path.GetRewardReachedWith(points, type)
                                                         : path.Milestones.Item(points).GetRewardByType(type);
            // Here the list holds the types still owed, so a reward missing from it was claimed
            // during the season and is passed over.
            if (!reward || !GLH::ArrayContains(due.CollectedRewardTypes, type)) continue;
            auto& received = type == FreeTrack ? operation.FreeEntitiesReceived : operation.PremiumEntitiesReceived;
            if (reward->Type == EntityType::ValorChest) {
                OpenChest(type, random, received);
            } else {
                unopened.push_back(*reward);
                received.push_back(*reward);
            }
        }
    }
    // Chests from surplus points use the loot of the free track, whether or not the pass was
    // bought.
    for (int32_t i = 0; i < season.ChestsToCollect; i++) OpenChest(FreeTrack, random, operation.ChestRewards);
    ShopLogic& shop = *_gameProgress->Shop;
    if (_gameProgress->Config->HouseRules) return shop.DonateEntities(unopened);
    // The common rules grant all that they list, the loot of the chests once more.
    shop.DonateEntities(operation.FreeEntitiesReceived);
    shop.DonateEntities(operation.PremiumEntitiesReceived);
    shop.DonateEntities(operation.ChestRewards);
}

}  // namespace morvik
