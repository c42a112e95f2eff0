#include <algorithm>

#include "core/support/errors.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"

// A season's rewards go out in its break, and the made-up players join the next.

namespace morvik {

class RaidSeasonsRecord {
public:
    int64_t NextLookTime = 0;  // nothing is to be done before
    MODEL(RaidSeasonsRecord)
};

MODEL_MEMBERS(RaidSeasonsRecord) = {MEMBER(NextLookTime)};

namespace {

constexpr size_t TopPlayersOfSeason = 100;
constexpr int64_t SecondsBetweenLooksAtRaid = 5;
constexpr int32_t RaidsAtSeasonStart = 40;  // or the made-up players would all stand at the feet of their tiers

bool AwaitsSeasonRewards(World& world, ServerPlayer& player) {
    return !world.StateOf(player).RaidSeasonState->RewardsCollected &&
           std::ranges::all_of(player.PendingOperations, [](const auto& pending) {
               return pending->OperationType() != PendingOperationType::ApplyPvpSeasonRewards;
           });
}

// What he has decided without a line may still be on its way, and count for the season.
bool IsInRaid(World& world, ServerPlayer& player) {
    const BattleData* const battle = world.StateOf(player).Battling->BattleData.get();
    return !player.IsMadeUp() && battle && battle->BattleType() == BattleType::PvP;
}

// Equal trophies share a rank.
void RewardSeason(World& world, int64_t seasonStart) {
    std::vector<LeaderboardPlayerData> board;
    std::vector<ServerPlayer*> waiting;
    for (const auto& player : world.Players()) {
        if (world.StateOf(*player).RaidSeasonState->SeasonStartTime != seasonStart) continue;
        DescribePlayer(board.emplace_back(), world, *player);
        board.back().Alliance = AllianceSummaryOf(world, *player);
        if (AwaitsSeasonRewards(world, *player) && !IsInRaid(world, *player)) waiting.push_back(player.get());
    }
    std::ranges::stable_sort(board, std::greater(), &LeaderboardPlayerData::Trophies);
    for (ServerPlayer* player : waiting) {
        auto rewards = std::make_shared<ApplyRaidSeasonRewardsPendingOperation>();
        rewards->RandomSeed = world.NewSeed();
        rewards->PlayerTrophies = TrophiesOf(world, *player);
        rewards->Ranking = 1 + static_cast<int32_t>(std::ranges::count_if(
                                   board, [&](const auto& other) { return other.Trophies > rewards->PlayerTrophies; }));
        if (!player->IsMadeUp())
            rewards->SeasonTopPlayers.assign(board.begin(), board.begin() + std::min(board.size(), TopPlayersOfSeason));
        world.Push(*player, std::move(rewards));
    }
}

void JoinWithMadeUpPlayers(World& world, const RaidSeasonDefinition& season) {
    bool joined = false;
    for (const auto& player : world.Players()) {
        if (!player->IsMadeUp() || world.StateOf(*player).RaidSeasonState->SeasonStartTime == season.StartTime())
            continue;
        CatchUpMadeUpPlayer(world, *player);
        if (!world.StateOf(*player).RaidSeasonState->AllowedToParticipate()) continue;
        world.Play(*player, std::make_shared<StartRaidSeasonOperation>());
        joined = true;
    }
    if (joined) LetMadeUpPlayersRaid(world, RaidsAtSeasonStart);
}

void RunSeasons(World& world) {
    if (world.Now() < world.Shared<RaidSeasonsRecord>().NextLookTime) return;
    const RaidSeasonDefinition* running = world.Rules()->Raids->GetCurrentSeason(world.Now());
    const bool undecided = running && !running->IsQuarantineOver(world.Now());
    bool waitsForRaid = false;
    for (const auto& player : world.Players()) {
        const int64_t joined = world.StateOf(*player).RaidSeasonState->SeasonStartTime;
        const bool isOver = joined <= world.Now() && !(undecided && joined == running->StartTime());
        if (!isOver || !AwaitsSeasonRewards(world, *player)) continue;
        if (IsInRaid(world, *player)) {
            waitsForRaid = true;
        } else {
            RewardSeason(world, joined);
        }
    }
    if (undecided) JoinWithMadeUpPlayers(world, *running);
    world.Shared<RaidSeasonsRecord>().NextLookTime = waitsForRaid ? world.Now() + SecondsBetweenLooksAtRaid
                                                     : undecided  ? running->QuarantineEndTime
                                                     : running    ? running->EndTime()
                                                                  : world.Now() + 3600;
}

std::string RunSeasonCommand(World& world, const std::vector<std::string>& words) {
    const RaidsConfiguration& raids = *world.Rules()->Raids;
    const RaidSeasonDefinition* season = raids.GetCurrentSeason(world.Now());
    const std::string what = words.empty() ? "" : words[0];
    if (!season) throw ArgumentException("No season is running");
    if (what != "break" && what != "end" && what != "begin") throw ArgumentException("Break, end, or begin?");
    const int64_t time = what == "break" ? season->EndTime() - raids.RaidSeasonCooldownPeriod
                         : what == "end" ? season->QuarantineEndTime
                                         : season->EndTime();
    MoveClockTo(world, time);
    return "";
}

}  // namespace

void AddRaidSeasons(ServerTables& tables) {
    tables.OnTick.push_back(RunSeasons);
    // Both may tell of a season that is over by now; the second brings a player whom the server had lost.
    tables.OnOperation<StartRaidSeasonOperation>(
        [](OperationCall& call, const auto&) { call.World.Shared<RaidSeasonsRecord>().NextLookTime = 0; });
    tables.OnOnline.push_back([](World& world, ServerPlayer&) { world.Shared<RaidSeasonsRecord>().NextLookTime = 0; });
    tables.Commands.push_back({"raid-season", "break|end|begin",
                               "moves time on: to the season's break, to its rewards, to the next season",
                               RunSeasonCommand});
}

}  // namespace morvik
