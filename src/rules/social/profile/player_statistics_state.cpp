/*
 * Keeps a player's lifetime records by watching operations after they have been applied. PostApply
 * gets each operation with the events that it recorded and sorts them into battles, titan results
 * and new heroes. The figures of raid seasons come in through separate calls and are held as a
 * pair, current and last, from which the getters choose by the phase of the season. Those getters
 * need the progress that Init sets.
 */
#include "rules/social/profile/player_statistics_state.h"

#include <algorithm>

#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/root_pending_operations.h"

namespace morvik {

MODEL_MEMBERS(TitanInfo) = {MEMBER(EnemyId), MEMBER(Stars), MEMBER(MaxHealth)};

MODEL_MEMBERS(PlayerStatisticsState) = {
    MEMBER(_currentSeasonTrophies, Optional),
    MEMBER(_currentSeasonRank, Optional),
    MEMBER(_lastSeasonTrophies, Optional),
    MEMBER(_lastSeasonRank, Optional),
    MEMBER(PvpWins),
    MEMBER(PvpLosses),
    MEMBER(CurrentPvpWinStreak),
    MEMBER(LongestPvpWinStreak),
    MEMBER(HighestTrophies),
    MEMBER(HighestSeasonRank, Optional),
    MEMBER(HighestCombo),
    MEMBER(TitansDefeated),
    MEMBER(FinalStrikesAgainstTitan),
    MEMBER(HighestTitanBattleDamage),
    MEMBER(StrongestTitanDefeated, Optional),
    MEMBER(UniqueHeroesCollected),
    MEMBER(UniqueCollectedHeroDefinitions),
};

namespace {

// Its result is like that of a raid; only its record tells them apart.
bool IsTournamentBattle(const std::unique_ptr<const GameProgressEvent>& event) {
    // The type must be tested first, as the cast holds only for a BattleFinishedEvent.
    return event->Type() == GameProgressEventType::BattleFinished &&
           static_cast<const BattleFinishedEvent&>(*event).BattleData->BattleType() == BattleType::PvpEvent;
}

}  // namespace

void PlayerStatisticsState::Init(GameProgress& progress, bool) { _progress = &progress; }

void PlayerStatisticsState::PostApply(const Operation& operation,
                                      std::span<const std::unique_ptr<const GameProgressEvent>> events) {
    // One such operation can carry several pending ones, and each is looked at by itself.
    if (operation.OperationType() == OperationType::ApplyPendingOperations) {
        for (const auto& pending : static_cast<const ApplyPendingOperationsOperation&>(operation).Operations) {
            PostApplyPendingOperation(*pending);
        }
    } else if (operation.OperationType() == OperationType::FinishBattle) {
        // A battle may finish without a result; then no battle figure changes. For a tournament
        // battle the raid figures are left alone, but the highest combo still counts.
        if (const auto& result = static_cast<const FinishBattleOperation&>(operation).BattleResult)
            CountBattle(*result, !GLH::Any(events, IsTournamentBattle));
    }
    // Runs for every kind of operation, since heroes are found by events and not by what brought
    // them.
    CountHeroes(events);
}

void PlayerStatisticsState::CountHeroes(std::span<const std::unique_ptr<const GameProgressEvent>> events) {
    for (const auto& event : events) {
        if (event->Type() == GameProgressEventType::HeroAdded) {
            const HeroDefinition& hero = static_cast<const HeroAddedEvent&>(*event).HeroDefinition;
            UpdateUniqueCollectedHeroDefinition(hero);
            UniqueHeroesCollected.Add(hero.Id);
        } else if (event->Type() == GameProgressEventType::HeroCostumeAdded) {
            // A costume can raise the best definition but is not added to UniqueHeroesCollected,
            // which takes ids from added heroes only.
            UpdateUniqueCollectedHeroDefinition(static_cast<const HeroCostumeAddedEvent&>(*event).CostumeDefinition);
        }
    }
}

// Keeps one definition for each id and replaces it only by one that compares as greater; an equal
// one leaves the stored one in place.
void PlayerStatisticsState::UpdateUniqueCollectedHeroDefinition(const HeroDefinition& hero) {
    const auto* best = UniqueCollectedHeroDefinitions.TryGetValue(hero.Id);
    if (best && hero.Compare(**best) <= 0) return;
    // Stores a copy of its own, so the entry does not depend on how long the event's hero lives.
    UniqueCollectedHeroDefinitions.SetItem(hero.Id, std::make_shared<HeroDefinition>(hero));
}

void PlayerStatisticsState::CountBattle(const BattleResult& result, bool countsAsRaid) {
    // Taken before the kinds of battle are told apart, so any battle with a result can set it.
    HighestCombo = std::max(HighestCombo, result.HighestCombo);
    if (result.TypeOfBattle() == BattleType::Titan) {
        const int32_t damage = static_cast<const TitanBattleResult&>(result).TotalDamage();
        HighestTitanBattleDamage = std::max(HighestTitanBattleDamage, damage);
        // A victory in a titan battle is counted as the final strike. The defeat of the titan
        // itself is counted from the pending result, so the two numbers can differ.
        if (result.IsVictory) FinalStrikesAgainstTitan++;
    } else if (result.TypeOfBattle() == BattleType::PvP && countsAsRaid) {
        (result.IsVictory ? PvpWins : PvpLosses)++;
        // Must come before the longest streak is compared, so that the win just counted is
        // included. With a streak of 5 and a record of 5, a win makes both 6; a loss then sets the
        // streak to 0 and leaves the record at 6.
        CurrentPvpWinStreak = result.IsVictory ? CurrentPvpWinStreak + 1 : 0;
        LongestPvpWinStreak = std::max(LongestPvpWinStreak, CurrentPvpWinStreak);
    }
}

void PlayerStatisticsState::PostApplyPendingOperation(const PendingOperation& operation) {
    if (operation.OperationType() != PendingOperationType::TitanResult) return;
    const auto& titan = static_cast<const TitanResultPendingOperation&>(operation);
    // Damage equal to the maximum health is a defeat: 1000 of 1000 counts, 999 does not.
    if (titan.DamageReceived < titan.MaxHealth) return;  // it has escaped
    TitansDefeated++;
    // Strength is measured by maximum health, not by stars. At equal health the earlier titan
    // stays.
    if (StrongestTitanDefeated && StrongestTitanDefeated->MaxHealth >= titan.MaxHealth) return;
    StrongestTitanDefeated = TitanInfo{titan.EnemyConfigId, titan.Stars, titan.MaxHealth};
}

// ---- raid seasons ----

void PlayerStatisticsState::UpdateHighestTrophies(int32_t seasonTrophies) {
    HighestTrophies = std::max(HighestTrophies, seasonTrophies);
}

// A rank below 1 is stored for the season but cannot become a record. A smaller number is the
// better rank: with a record of 12, rank 7 replaces it and rank 20 does not. The test for 0 lets
// the first real rank in.
void PlayerStatisticsState::UpdateSeasonStatistics(int32_t rank, int32_t trophies) {
    _currentSeasonTrophies = trophies;
    _currentSeasonRank = rank;
    if (rank >= 1 && (HighestSeasonRank == 0 || rank < HighestSeasonRank)) HighestSeasonRank = rank;
}

// Copies and does not clear the current figures. It must run before UpdateSeasonStatistics
// overwrites them, or the older season is lost.
void PlayerStatisticsState::ApplyCurrentSeasonStatisticsAsLast() {
    _lastSeasonTrophies = _currentSeasonTrophies;
    _lastSeasonRank = _currentSeasonRank;
}

// While a season is being fought, the latest finished one is the last. Outside that phase the
// finished season is still the one on show, so the last is the one before it.
int32_t PlayerStatisticsState::LastSeasonTrophies() const {
    return _progress->RaidSeasonState->InBattlingPhase() ? _currentSeasonTrophies : _lastSeasonTrophies;
}

int32_t PlayerStatisticsState::LastSeasonRank() const {
    return _progress->RaidSeasonState->InBattlingPhase() ? _currentSeasonRank : _lastSeasonRank;
}

}  // namespace morvik
