/*
 * Carries the player through a raid season: joining it, counting the trophies of raids, and paying
 * the rewards. SeasonStartTime says which season was joined, and comparing it with the start of
 * the season at some time tells whether the player takes part or a raid belongs to it. Joining
 * needs the former rewards collected, and paying them sets that flag again. The trophies
 * themselves are kept by GameProgress, while the highest count here decides the reward tier.
 */
#include "rules/pvp/raid_season_state.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/model/base/base_state.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/player_statistics_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(SeasonTrophies) = {MEMBER(_trophies, IgnoreInHash), MEMBER(LastUpdated, IgnoreInHash)};
MODEL_MEMBERS(RaidSeasonState) = {
    MEMBER(SeasonStartTime),
    MEMBER(RewardsCollected),
    MEMBER(SeasonRewardId),
    MEMBER(HighestTrophyCount, IgnoreInHash),
};
MODEL_MEMBERS(StartRaidSeasonOperation) = {};
MODEL_MEMBERS(ApplyPvpBattleResultOperation) = {MEMBER(Trophies), MEMBER(Result, Optional),
                                                MEMBER(CountedSeason, Optional)};
MODEL_MEMBERS(ApplyRaidSeasonRewardsPendingOperation) = {MEMBER(PlayerTrophies), MEMBER(Ranking),
                                                         MEMBER(SeasonTopPlayers)};

void AddRaidSeasonOperations(OperationRules& rules) {
    rules.Add<StartRaidSeasonOperation>([](GameProgress& state, auto&) { state.RaidSeasonState->OnSeasonStarted(); });
    ModelFamilyOf<PendingOperation>()
        .Add<ApplyPvpBattleResultOperation>()
        .Add<ApplyRaidSeasonRewardsPendingOperation>();
}

// A count from before the season began would take it back.
int32_t ApplyPvpBattleResultOperation::TrophiesAfter(int32_t trophies, int64_t joinedSeason) const {
    // When both sides mean the same season, or no season was told, the server's total is taken as
    // it stands.
    if (!Result || !CountedSeason || *CountedSeason == joinedSeason) return Trophies;
    // Otherwise only the change is carried over. If the server counted 1500 in the old season and
    // the player was since reset to 1200, a raid of +30 in the new one gives 1230. A loss stops at
    // 0.
    return Result->ServerTime < joinedSeason ? trophies : std::max(0, trophies + Result->TrophyDelta);
}

void ApplyPvpBattleResultOperation::Apply(GameProgress& state) const {
    if (!Result) return;
    const morvik::RaidSeasonState& season = *state.RaidSeasonState;
    // Another server does not tell the season. It writes the result down as it is, and only a season closes its count.
    const bool isPlain = !CountedSeason;
    // A plain result passes here for whoever is in no active season, but AddTrophies still decides
    // whether the count moves.
    const bool counts = season.CountsTrophiesOf(*Result) || (isPlain && !season.ParticipatingInActiveSeason());
    RaidResult told = *Result;
    // The raid is still written down, but without trophies that the player never gets or loses.
    if (!counts && !isPlain) told.TrophyDelta = 0;
    state.Battling->ApplyRaidResult(told);
    if (!counts) return;
    const int32_t trophies = TrophiesAfter(state.SeasonTrophies(), season.SeasonStartTime);
    // AddTrophies takes a difference, so the new total is turned into one. A raid from the joined
    // season is forced, since its result may arrive when that season is no longer active.
    state.AddTrophies(trophies - state.SeasonTrophies(), !isPlain && season.WasJoinedAt(Result->ServerTime));
    state.SetSeenTrophies(trophies);
}

void ApplyRaidSeasonRewardsPendingOperation::Apply(GameProgress& state) const {
    state.RaidSeasonState->ApplyRaidSeasonRewards(*this);
}

// ---- the trophies ----

int32_t GameProgress::SeasonTrophies() const { return RaidSeasonTrophies->Amount(); }

// Goes by the trophies last shown to the player, which can differ from the current count.
std::string GameProgress::RaidTier() const { return Config->Raids->GetRaidTier(SeenTrophies); }

// Outside a season a player climbs only as far as where seasons begin.
void GameProgress::AddTrophies(int32_t seasonTrophies, bool forceSeasonTrophies) {
    const bool counts =
        forceSeasonTrophies || RaidSeasonState->ParticipatingInActiveSeason() || !RaidSeasonState->HasMinimumTrophies();
    if (counts) RaidSeasonTrophies->SetAmount(SeasonTrophies() + seasonTrophies, Time);
    RaidSeasonState->HighestTrophyCount = std::max(RaidSeasonState->HighestTrophyCount, SeasonTrophies());
    // A count not yet begun reads as 0 and normally lies below the minimum, so the line above has
    // set it by now. This fails only if it was left out, as with a reset tier that begins at 0.
    GLH::Assert(RaidSeasonTrophies->IsInitialized());
    // Listeners get a change of 0 when the trophies did not count.
    RecordChange(TrophiesChangedEvent(counts ? seasonTrophies : 0, SeasonTrophies()));
    PlayerStatistics->UpdateHighestTrophies(SeasonTrophies());
}

void GameProgress::ResetTrophiesForRaidSeasonStart() {
    const RaidsConfiguration& raids = *Config->Raids;
    if (!raids.SeasonResetEnabled) return;
    const int32_t least = raids.RaidSeasonResetTierTrophies();
    // With a reset tier at 1000 and further tiers at 1400 and 1800, a player with 300 is lifted to
    // 1000 and one with 1650 falls to 1400.
    SeenTrophies = SeasonTrophies() <= least ? least : raids.GetRaidTierMinTrophies(SeasonTrophies());
    AddTrophies(SeenTrophies - SeasonTrophies(), true);
}

// ---- the season ----

void RaidSeasonState::Init(GameProgress& progress, bool firstTime) {
    // Has to come first, since Raids() reads the configuration through it.
    _progress = &progress;
    // Follows a moved season; otherwise its start would no longer match and the player would seem
    // not to take part.
    if (progress.Config->HouseRules) SeasonStartTime = Raids().SeasonStartNow(SeasonStartTime);
    if (!firstTime) return;
    // A new player is owed nothing, so nothing stands in the way of the first season.
    RewardsCollected = true;
    SeasonRewardId.clear();
    HighestTrophyCount = progress.SeasonTrophies();
}

const RaidsConfiguration& RaidSeasonState::Raids() const { return *_progress->Config->Raids; }

const RaidSeasonDefinition* RaidSeasonState::ActiveSeason() const { return Raids().GetCurrentSeason(_progress->Time); }

int64_t RaidSeasonState::ActiveSeasonEndTime() const { return ActiveSeason() ? ActiveSeason()->EndTime() : 0; }

bool RaidSeasonState::InBattlingPhase() const {
    // With an end at 10000 and a cooldown of 600, the last second for battles is 9399.
    return ActiveSeason() && _progress->Time < ActiveSeasonEndTime() - Raids().RaidSeasonCooldownPeriod;
}

bool RaidSeasonState::InRewardPhase() const {
    // Those who have not joined the active season are in this phase at once; participants wait for
    // the quarantine to pass.
    return ActiveSeason() && (!ParticipatingInActiveSeason() || ActiveSeason()->IsQuarantineOver(_progress->Time));
}

bool RaidSeasonState::ParticipatingInActiveSeason() const {
    return ActiveSeason() && ActiveSeason()->StartTime() == SeasonStartTime;
}

bool RaidSeasonState::AllowedToParticipate() const {
    return ActiveSeason() && _progress->Base->HasWatchtower() && !ParticipatingInActiveSeason() &&
           (RewardsCollected || SeasonStartTime == 0);
}

bool RaidSeasonState::HasMinimumTrophies() const {
    return _progress->SeasonTrophies() >= Raids().RaidSeasonResetTierTrophies();
}

// Taken from the highest count, so later defeats do not lower the reward.
const std::string& RaidSeasonState::CurrentRewardTier() const { return Raids().GetRaidTier(HighestTrophyCount); }

bool RaidSeasonState::TrophiesAreAtStake() const {
    return ParticipatingInActiveSeason() ? InBattlingPhase() : !HasMinimumTrophies();
}

bool RaidSeasonState::WasJoinedAt(int64_t time) const {
    const RaidSeasonDefinition* const season = Raids().GetCurrentSeason(time);
    return season && season->StartTime() == SeasonStartTime;
}

// The result may come after the season. A battle that began in the last second of the battle phase may take its time.
bool RaidSeasonState::CountsTrophiesOf(const RaidResult& result) const {
    // A raid from any other time counts only for a player outside the active season who is still
    // below the minimum.
    if (!WasJoinedAt(result.ServerTime)) return !ParticipatingInActiveSeason() && TrophiesAreAtStake();
    // Not null here, because WasJoinedAt has just found a season at this time.
    const int64_t battlesEnd =
        Raids().GetCurrentSeason(result.ServerTime)->EndTime() - Raids().RaidSeasonCooldownPeriod;
    // With an end at 10000, a cooldown of 600 and a battle limit of 180, results up to 9580 count.
    return result.ServerTime <= battlesEnd + _progress->Config->Battle->PvpBattleSecondsLimit;
}

void RaidSeasonState::OnSeasonStarted() {
    GLH::Assert(AllowedToParticipate());
    RewardsCollected = !InBattlingPhase();  // who comes so late gets none
    SeasonStartTime = ActiveSeason()->StartTime();
    // Kept for the payout, which looks up the ranking rewards by it without asking for the active
    // season.
    SeasonRewardId = ActiveSeason()->RewardsIndex;
    _progress->ResetTrophiesForRaidSeasonStart();
    _progress->PlayerStatistics->ApplyCurrentSeasonStatisticsAsLast();
    // Must follow the reset: AddTrophies only ever raises this value, so the best of the former
    // season would otherwise set the new reward tier.
    HighestTrophyCount = _progress->SeasonTrophies();
}

void RaidSeasonState::ApplyRaidSeasonRewards(const ApplyRaidSeasonRewardsPendingOperation& operation) {
    GLH::Assert(!RewardsCollected);
    const RaidsConfiguration& raids = Raids();
    const RaidTierConfiguration& tier = GLH::Resolve(CurrentRewardTier(), raids.RaidTiers);
    // The lists belong to the operation and are refilled on each application, so old contents must
    // go first.
    operation.RankingRewardsReceived.clear();
    if (operation.Ranking >= 1) {
        const auto* const byRank = OwedEntry(*_progress->Config, raids.RaidSeasonRankingRewards, SeasonRewardId);
        // Without an entry for the season the ranking list stays empty.
        if (byRank) operation.RankingRewardsReceived = byRank->Rewards.GetRewards(operation.Ranking);
    }

    RewardsCollected = true;
    operation.TierRewardsReceived.clear();
    // While seasons reset trophies, a tier below the reset tier earns no tier loot; ranking
    // rewards do not depend on this.
    if (!raids.SeasonResetEnabled || raids.CompareTiers(tier.Id, raids.RaidSeasonResetTier) >= 0) {
        // The seed comes with the operation, so applying it again draws from the same sequence.
        DeterministicRandom random = DeterministicRandom::WithSeed(operation.RandomSeed);
        operation.TierRewardsReceived = _progress->Shop->ApplyLoot(tier.SeasonLootTier, random);
    }
    _progress->Shop->DonateEntities(operation.RankingRewardsReceived);
    _progress->PlayerStatistics->UpdateSeasonStatistics(operation.Ranking, HighestTrophyCount);
}

}  // namespace morvik
