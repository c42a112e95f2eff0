/*
 * Closes raid seasons and opens them for made-up players, from a look at the calendar in the
 * server's tick. RunSeasons finds players whose season is over, RewardSeason ranks them and pushes
 * their rewards as pending operations, and JoinWithMadeUpPlayers then enters the made-up ones in
 * the running season. NextLookTime keeps the tick cheap; new rules, a player coming online or one
 * starting a season set it to 0 to force a look. The standings in RaidSeasonsRecord outlast the
 * season, so that a latecomer is still ranked against those who have moved on.
 */
#include <algorithm>

#include "core/support/errors.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "server/battle/battle_answers.h"
#include "server/each_apart.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"

// A season's rewards go out in its break, and the made-up players join the next.

namespace morvik {

// How a season ended, for whoever has not had its rewards. The others have trophies of the next one by then.
class SeasonStandings {
public:
    int64_t SeasonStartTime = 0;
    std::vector<LeaderboardPlayerData> Players;
    MODEL(SeasonStandings)
};

class RaidSeasonsRecord {
public:
    int64_t NextLookTime = 0;  // nothing is to be done before; not stored
    // One entry for each season start: StandingsOf adds it at first use, RunSeasons drops it.
    std::vector<SeasonStandings> Awaited;
    MODEL(RaidSeasonsRecord)
};

MODEL_MEMBERS(SeasonStandings) = {MEMBER(SeasonStartTime), MEMBER(Players)};
MODEL_MEMBERS(RaidSeasonsRecord) = {MEMBER(Awaited, OrEmpty)};

namespace {

constexpr size_t TopPlayersOfSeason = 100;
constexpr int64_t SecondsToJoinWithoutALine = 90 * 86'400;  // the server may hear of it in the next season, or later
constexpr int64_t SecondsBetweenLooksAtRaid = 5;
constexpr int64_t SecondsBetweenLooksAtCalendar = 3600;
constexpr int32_t RaidsAtSeasonStart = 40;  // or the made-up players would all stand at the feet of their tiers

// The reference points into a vector that may grow: do not hold it across a call that could add
// another season.
SeasonStandings& StandingsOf(World& world, int64_t seasonStart) {
    std::vector<SeasonStandings>& all = world.Shared<RaidSeasonsRecord>().Awaited;
    const auto known = std::ranges::find(all, seasonStart, &SeasonStandings::SeasonStartTime);
    return known != all.end() ? *known : all.emplace_back(SeasonStandings{.SeasonStartTime = seasonStart});
}

// Equal trophies share a rank.
void RewardSeason(World& world, int64_t seasonStart) {
    // Rows from earlier calls stay. Players still in the season get a fresh row below, those who
    // have left it keep their last one.
    std::vector<LeaderboardPlayerData>& board = StandingsOf(world, seasonStart).Players;
    std::vector<ServerPlayer*> waiting;
    for (const auto& player : world.Players()) {
        if (RaidSeasonOf(world, *player) != seasonStart) continue;
        // His old row goes first, or he would stand on the board twice and push others down a
        // rank.
        std::erase_if(board, [&](const LeaderboardPlayerData& row) { return row.Id == player->PlayerId; });
        DescribePlayer(board.emplace_back(), world, *player);
        board.back().Alliance = AllianceSummaryOf(world, *player);
        // He is on the board with his present trophies, but gets no rewards yet; RunSeasons comes
        // back for him.
        const bool isInRaid = FightOf(world, *player, {BattleType::PvP});  // it may still count for the season
        if (AwaitsSeasonRewards(world, *player) && !isInRaid) waiting.push_back(player.get());
    }
    std::ranges::stable_sort(board, std::greater(), &LeaderboardPlayerData::Trophies);
    for (ServerPlayer* player : waiting) {
        auto rewards = std::make_shared<ApplyRaidSeasonRewardsPendingOperation>();
        rewards->RandomSeed = world.NewSeed();
        rewards->PlayerTrophies = TrophiesOf(world, *player);
        // Counts who has strictly more, so trophies of 500, 400, 400 and 300 give ranks 1, 2, 2
        // and 4.
        rewards->Ranking = 1 + static_cast<int32_t>(std::ranges::count_if(
                                   board, [&](const auto& other) { return other.Trophies > rewards->PlayerTrophies; }));
        // Made-up players get their rewards without the list of the best, which is cut to the
        // first 100 rows.
        if (!player->IsMadeUp())
            rewards->SeasonTopPlayers.assign(board.begin(), board.begin() + std::min(board.size(), TopPlayersOfSeason));
        world.Push(*player, std::move(rewards));
    }
}

void JoinWithMadeUpPlayers(World& world, const RaidSeasonDefinition& season) {
    bool joined = false;
    EachApart(world.Players(), [&](const auto& player) {
        if (!player->IsMadeUp() || RaidSeasonOf(world, *player) == season.StartTime()) return;
        // Must come before the next check: rewards of the last season may still be pending, and
        // AllowedToParticipate reads only the state.
        CatchUpMadeUpPlayer(world, *player);
        if (!world.StateOf(*player).RaidSeasonState->AllowedToParticipate()) return;
        world.Play(*player, std::make_shared<StartRaidSeasonOperation>());
        joined = true;
    });
    // After the loop, when those who could join have done so: a raid by someone outside the season
    // moves his trophies only below the tier where seasons begin.
    if (joined) LetMadeUpPlayersRaid(world, RaidsAtSeasonStart);
}

void RunSeasons(World& world) {
    if (world.Now() < world.Shared<RaidSeasonsRecord>().NextLookTime) return;
    const RaidSeasonDefinition* running = world.Rules()->Raids->GetCurrentSeason(world.Now());
    // True from the start of the running season until its quarantine ends; up to then its ranking
    // can still change.
    const bool undecided = running && !running->IsQuarantineOver(world.Now());
    bool waitsForRaid = false;
    EachApart(world.Players(), [&](const auto& player) {
        const int64_t joined = RaidSeasonOf(world, *player);
        // An earlier season is over at once, the running one only when it is no longer undecided.
        // A start that still lies ahead is not over either.
        const bool isOver = joined <= world.Now() && !(undecided && joined == running->StartTime());
        if (!isOver || !AwaitsSeasonRewards(world, *player)) return;
        // Rewards everyone who waits in that season, not just this player, so the next ones of the
        // same season mostly drop out at the check above.
        RewardSeason(world, joined);
        // Still true after the call only for somebody in the middle of a raid; it makes the next
        // look come after seconds.
        waitsForRaid |= AwaitsSeasonRewards(world, *player);
    });
    // Standings stay at least 90 days from the season's start even if nobody waits, and longer
    // while a known player still awaits his rewards.
    std::erase_if(world.Shared<RaidSeasonsRecord>().Awaited, [&](const SeasonStandings& season) {
        if (world.Now() < season.SeasonStartTime + SecondsToJoinWithoutALine) return false;
        return std::ranges::none_of(world.Players(), [&](const auto& player) {
            return RaidSeasonOf(world, *player) == season.SeasonStartTime && AwaitsSeasonRewards(world, *player);
        });
    });
    // After the rewards have been pushed, so that the made-up players take those of the old season
    // before they start the new one.
    if (undecided) JoinWithMadeUpPlayers(world, *running);
    // The first case that holds decides: a raid to wait for, then the end of the quarantine, then
    // the end of the season. Without a season it looks again in an hour.
    world.Shared<RaidSeasonsRecord>().NextLookTime = waitsForRaid ? world.Now() + SecondsBetweenLooksAtRaid
                                                     : undecided  ? running->QuarantineEndTime
                                                     : running    ? running->EndTime()
                                                                  : world.Now() + SecondsBetweenLooksAtCalendar;
}

std::string RunSeasonCommand(World& world, const std::vector<std::string>& words) {
    const RaidsConfiguration& raids = *world.Rules()->Raids;
    const RaidSeasonDefinition* season = raids.GetCurrentSeason(world.Now());
    const std::string what = words.empty() ? "" : words[0];
    if (!season) throw ArgumentException("No season is running");
    if (what != "break" && what != "end" && what != "begin") throw ArgumentException("Break, end, or begin?");
    // The three moments follow each other within one season. MoveClockTo only goes forward, so a
    // moment that has passed leaves the clock alone.
    const int64_t time = what == "break" ? season->EndTime() - raids.RaidSeasonCooldownPeriod
                         : what == "end" ? season->QuarantineEndTime
                                         : season->EndTime();
    MoveClockTo(world, time);
    return "";
}

}  // namespace

// False as soon as the rewards are pending, not only once collected. This keeps RunSeasons from
// pushing them twice, and MovesTrophies from counting raids after the ranking.
bool AwaitsSeasonRewards(World& world, ServerPlayer& player) {
    return !world.StateOf(player).RaidSeasonState->RewardsCollected &&
           std::ranges::all_of(player.PendingOperations, [](const auto& pending) {
               return pending->OperationType() != PendingOperationType::ApplyPvpSeasonRewards;
           });
}

void AddRaidSeasons(ServerTables& tables) {
    tables.OnNewRules.push_back([](World& world) {
        // New rules may shift the calendar. The stored starts are mapped just as RaidSeasonOf maps
        // those of the players, or the two would no longer match.
        auto& record = world.Shared<RaidSeasonsRecord>();
        record.NextLookTime = 0;
        for (SeasonStandings& season : record.Awaited)
            season.SeasonStartTime = world.Rules()->Raids->SeasonStartNow(season.SeasonStartTime);
    });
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
