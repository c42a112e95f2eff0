/*
 * Keeps one shared record per tournament, with an entry for each participant, and works on it from
 * three sides. Operations of real players register them, hand them opponents and note their
 * battles. The tick plays the days of the made-up players, then pushes the rewards, while requests
 * read boards and ranks. Scores and ranks are not stored but computed from the counters in the
 * entries when somebody needs them. Records are matched by their start under the newest rules, so
 * a start goes through StartNow before it is compared. They lie in plain vectors: a reference into
 * one holds only until that vector grows or shrinks.
 */
#include <algorithm>

#include "core/support/errors.h"
#include "net/messages/leaderboard_messages.h"
#include "net/messages/operation_response.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/battle/battle_answers.h"
#include "server/each_apart.h"
#include "server/player_store.h"
#include "server/population/line_ups.h"
#include "server/public_data.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"

// Who takes part in a tournament, his points and defences, and the rewards at its end. The made-up players sign up
// with the first real one, or when somebody who came too late looks at the board, and make their attacks as each battle
// day begins.

namespace morvik {

// One participant's tally. It holds raw counts of the defence and no points for it: ScoreOf grades
// them afresh, so changed thresholds count at once.
class TournamentEntry {
public:
    std::string PlayerId;
    int32_t AttackScore = 0;
    int32_t AttackDefeats = 0;
    int32_t DefenseVictories = 0;
    int32_t DefenseDefeats = 0;
    std::vector<PvpEventRaidResult> LatestDefenses;  // of a real player, the oldest first
    bool AwaitsRewards = false;                      // the others have had theirs

    MODEL(TournamentEntry)
};

// One tournament, recognised by StartTime. Entries stay in the order of entry, and PlayMadeUpDay
// relies on it: a made-up player's index decides how many attacks he makes a day.
class TournamentRecord {
public:
    int64_t StartTime = 0;
    std::vector<TournamentEntry> Entries;
    int32_t DaysPlayed = 0;  // by the made-up players
    bool Rewarded = false;

    // Null for whoever has not entered. The pointer is into Entries, so it must not be kept across
    // an Enter that may add somebody.
    TournamentEntry* Find(const std::string& playerId) {
        const auto found = std::ranges::find(Entries, playerId, &TournamentEntry::PlayerId);
        return found == Entries.end() ? nullptr : &*found;
    }
    // Entering twice is harmless: a known player gets his old entry back with its points. A new
    // one starts from zero and may move the others in memory.
    TournamentEntry& Enter(const std::string& playerId) {
        if (!Find(playerId)) Entries.emplace_back().PlayerId = playerId;
        return *Find(playerId);
    }
    MODEL(TournamentRecord)
};

class TournamentsRecord {
public:
    std::vector<TournamentRecord> Tournaments;
    MODEL(TournamentsRecord)
};

MODEL_MEMBERS(TournamentEntry) = {
    MEMBER(PlayerId),       MEMBER(AttackScore),    MEMBER(AttackDefeats),          MEMBER(DefenseVictories),
    MEMBER(DefenseDefeats), MEMBER(LatestDefenses), MEMBER(AwaitsRewards, Optional)};
MODEL_MEMBERS(TournamentRecord) = {MEMBER(StartTime), MEMBER(Entries), MEMBER(DaysPlayed), MEMBER(Rewarded)};
MODEL_MEMBERS(TournamentsRecord) = {MEMBER(Tournaments)};

namespace {

// Beyond this the oldest result is dropped when a new one comes, so a popular defender's entry
// cannot grow without end.
constexpr size_t DefensesKept = 30;
constexpr size_t TopPlayersOfTournament = 100;
constexpr int64_t SecondsOfTournamentBoard = 60;

const PvpEventsConfiguration& TournamentRules(World& world) { return *world.Rules()->PvpEvents; }

// Takes a start by older or newer rules, since StartNow translates it first. The stored starts
// need no translation here, because the OnNewRules handler has already moved them. Null when there
// is no record.
TournamentRecord* FindTournament(World& world, int64_t start) {
    auto& all = world.Shared<TournamentsRecord>().Tournaments;
    const auto found = std::ranges::find(all, TournamentRules(world).StartNow(start), &TournamentRecord::StartTime);
    return found == all.end() ? nullptr : &*found;
}

// Whoever still plays by older rules may have it at another time.
TournamentRecord& RecordOf(World& world, const PvpEventDefinition& event) {
    // Never fails, as it adds an empty record when there is none. Adding may move the other
    // records, so references to them must be fetched again afterwards.
    const int64_t start = TournamentRules(world).StartNow(event.StartTime());
    if (!FindTournament(world, start)) world.Shared<TournamentsRecord>().Tournaments.emplace_back().StartTime = start;
    return *FindTournament(world, start);
}

// ---- points ----

// Until then nobody has points or a rank.
bool HaveBattlesBegun(World& world, const TournamentRecord& tournament) {
    // The battles begin when registration closes, counted from the recorded start and not from the
    // calendar, so it also works for an event that has left the calendar.
    return world.Now() >= tournament.StartTime + TournamentRules(world).PvpEventSchedule.RegistrationDuration;
}

// The attacks' points and those of the defence's grade.
int32_t ScoreOf(World& world, const TournamentRecord& tournament, const TournamentEntry& entry) {
    const PvpEventsConfiguration& rules = TournamentRules(world);
    // Without this check the grade of a defence with no fights could already show points during
    // registration.
    if (!HaveBattlesBegun(world, tournament)) return 0;
    return entry.AttackScore + At(rules.PvpEventScoring.DefenseScoringThresholds,
                                  rules.GetDefenseScoringIndex(entry.DefenseVictories, entry.DefenseDefeats))
                                   .Score;
}

Ranking RankingOf(World& world, const TournamentRecord& tournament, const TournamentEntry& entry) {
    if (!HaveBattlesBegun(world, tournament)) return Ranking::Unranked();
    Ranking ranking;
    ranking.Score = ScoreOf(world, tournament, entry);
    // Counts those with strictly more points, so equal scores share a rank and the next one is
    // skipped: 50, 40, 40 and 30 points give ranks 1, 2, 2 and 4.
    ranking.Rank = 1 + static_cast<int32_t>(std::ranges::count_if(tournament.Entries, [&](const auto& other) {
                       return ScoreOf(world, tournament, other) > ranking.Score;
                   }));
    return ranking;
}

// Books one fight on both sides, for real and made-up attackers alike. The attacker gains points
// and perhaps a defeat, while the defender only has his victories or defeats counted, from which
// ScoreOf takes his grade.
void NoteTournamentBattle(World& world, TournamentRecord& tournament, ServerPlayer& attacker,
                          const PvpBattleResult& fight, int64_t time) {
    TournamentEntry& attack = tournament.Enter(attacker.PlayerId);
    attack.AttackScore += TournamentRules(world).PvpEventScoring.CalculatePublicScoreDelta(fight.OpponentData, fight);
    attack.AttackDefeats += fight.IsVictory ? 0 : 1;

    // Must come after Enter above, which may move the entries and would leave this pointer
    // dangling. The attack counts even when the defender has no entry or no longer exists.
    TournamentEntry* defense = tournament.Find(fight.OpponentData.Id);
    const ServerPlayer* defender = world.FindPlayer(fight.OpponentData.Id);
    if (!defense || !defender) return;
    (fight.IsVictory ? defense->DefenseDefeats : defense->DefenseVictories)++;
    // The counters matter for everybody's score, but the list of results is only kept for real
    // players.
    if (defender->IsMadeUp()) return;
    if (defense->LatestDefenses.size() == DefensesKept) defense->LatestDefenses.erase(defense->LatestDefenses.begin());
    PvpEventRaidResult& result = defense->LatestDefenses.emplace_back();
    // The fight is told from the attacker's side, so its outcome is turned round for the defender.
    result.Victory = !fight.IsVictory;
    result.Opponent = PlayerDataOf(world, attacker);
    result.Time = time;
    result.IsDefense = true;
}

// ---- opponents ----

TeamDefinition DefenseTeamOf(World& world, ServerPlayer& player, const PvpEventDefinition& event) {
    // The made-up player falls back on his main defence when he has no team for this event. A real
    // player's stays empty, and ChooseTournamentOpponent then passes him over.
    const Heroes& heroes = *world.StateOf(player).Heroes;
    const TeamDefinition team = heroes.GetPvpEventDefenseTeam(event.RarityRequirementsId, event.ElementRequirementsId);
    return team.IsEmpty() && player.IsMadeUp() ? heroes.GetMainDefenseTeam() : team;
}

// Of about the attacker's strength; one whom he has fought today only when there is nobody else.
ServerPlayer* ChooseTournamentOpponent(World& world, const PvpEventDefinition& event, ServerPlayer& attacker,
                                       const std::vector<std::string>& foughtToday) {
    TournamentRecord& tournament = RecordOf(world, event);
    const int32_t wanted = world.StateOf(attacker).PvpEvents->MatchmakingScore;
    // Two rounds: the first admits only those not in foughtToday, the second only those in it. So
    // a repeated opponent turns up only when the first round finds nobody, and null means that
    // neither did.
    for (const bool again : {false, true}) {
        const auto fits = [&](ServerPlayer& player) {
            return &player != &attacker && tournament.Find(player.PlayerId) &&
                   again == GLH::ArrayContains(foughtToday, player.PlayerId) &&
                   !DefenseTeamOf(world, player, event).IsEmpty();
        };
        ServerPlayer* found = ChooseClosePlayer(world, fits, [&](ServerPlayer& player) {
            // The distance is how far the power of the defence team lies from the attacker's
            // matchmaking score, in either direction: with 2000 wanted, teams of 1900 and 2100 are
            // equally close.
            return std::abs(world.StateOf(player).Heroes->GetTeamPower(DefenseTeamOf(world, player, event)) - wanted);
        });
        if (found) return found;
    }
    return nullptr;
}

// A team that has held often has a higher bounty.
std::shared_ptr<OpponentData> FindTournamentOpponent(World& world, const PvpEventDefinition& event,
                                                     ServerPlayer& attacker,
                                                     const std::vector<std::string>& foughtToday) {
    ServerPlayer* const found = ChooseTournamentOpponent(world, event, attacker, foughtToday);
    if (!found) return nullptr;
    TournamentRecord& tournament = RecordOf(world, event);
    // Safe to dereference, because only players with an entry in this record fit as opponents.
    const TournamentEntry& entry = *tournament.Find(found->PlayerId);
    const Ranking ranking = RankingOf(world, tournament, entry);
    const int32_t heldPerMil =
        PvpEventsConfiguration::GetDefenseWinPermil(entry.DefenseVictories, entry.DefenseDefeats);
    const auto opponent = DefenderOf(world, *found, DefenseTeamOf(world, *found, event));
    opponent->RankingPosition = ranking.Rank;
    opponent->PvpEventPublicScore = ranking.Score;
    // The share of defences held is added on top of the base, in thousandths. With a base of 40
    // and 500 per mil the bounty is 40 * 1500 / 1000 = 60. Multiplying before dividing keeps the
    // fraction from being lost.
    opponent->PvpEventBounty = TournamentRules(world).PvpEventScoring.BaseBounty * (1000 + heldPerMil) / 1000;
    opponent->PvpEventMatchmakingScore = world.StateOf(*found).PvpEvents->MatchmakingScore;
    opponent->PvpEventDefenseVictories = entry.DefenseVictories;
    opponent->PvpEventDefenseDefeats = entry.DefenseDefeats;
    return opponent;
}

// The opponent found is kept in the player's own state, so asking again returns the same one as
// long as he stands there, and nobody can ask until he gets an easier one.
void AnswerTournamentOpponent(OperationCall& call, const RequestPvpEventOpponentOperation&) {
    const PvpEventState& own = *call.State.PvpEvents;
    std::shared_ptr<OpponentData>& waiting = call.State.Battling->RaidEventOpponent;
    // CanBattle is asked before ActiveEvent is dereferenced. If it says no, or nobody fits, the
    // response carries Error and no data.
    if (!waiting && own.CanBattle())
        waiting = FindTournamentOpponent(call.World, *own.ActiveEvent(), call.Player, own.PreviousOpponentIds);
    const auto response = std::make_shared<OpponentDataResponse>();
    response->Status = waiting ? OpponentStatus::Ok : OpponentStatus::Error;
    response->Data = waiting;
    call.Response = response;
}

// ---- the made-up players ----

// No operation can do it: the server may hear of the first real one days after he has signed up.
void SignUpMadeUpPlayers(World& world, const PvpEventDefinition& event) {
    // Can be repeated at will, since whoever has an entry is skipped. RecordOf is called anew
    // before and after the work on each player, so that no reference has to outlast the calls in
    // between.
    for (ServerPlayer* player : world.MadeUpPlayers()) {
        if (RecordOf(world, event).Find(player->PlayerId)) continue;
        // Comes before the state is read, so that the line-up is chosen from what he has now.
        CatchUpMadeUpPlayer(world, *player);
        const GameProgress& state = world.StateOf(*player);
        const TeamDefinition team = BestLineUp(state, {event.RarityRequirementsId, event.ElementRequirementsId});
        // Whoever lacks a full team under the event's rarity and element rules stays out, and so
        // does whoever cannot see tournaments yet. He is tried again at the next sign-up.
        if (!team.IsFull() || !state.PvpEvents->CanSeeTournament()) continue;
        world.Remake(*player, [&](GameProgress& own) {
            PvpEventState& tournament = *own.PvpEvents;
            const bool isLatest = tournament.ActiveEventStartTime() == event.StartTime();
            // The defence team is only written when his state is at this very event and he is not
            // yet registered for it. Otherwise his teams are left alone, and only the registration
            // and the matchmaking score are set.
            if (isLatest && !tournament.IsRegisteredForCurrentEvent()) own.Heroes->UpdatePvpEventDefenseTeam(team);
            tournament.RegisteredEventStartTime = event.StartTime();
            tournament.MatchmakingScore = own.Heroes->GetTeamPower(team);
        });
        RecordOf(world, event).Enter(player->PlayerId);
    }
}

// Some use one attack a day and some all of them; none buys new lives.
void PlayMadeUpDay(World& world, const PvpEventDefinition& event, TournamentRecord& tournament, int64_t time) {
    // Plays one battle day for each made-up entry in turn. Fights are noted at once, so later
    // attackers meet opponents whose rank and bounty already reflect the earlier ones.
    const PvpEventsConfiguration& rules = TournamentRules(world);
    for (size_t index = 0; index < tournament.Entries.size(); index++) {
        ServerPlayer* player = world.FindPlayer(tournament.Entries[index].PlayerId);
        if (!player || !player->IsMadeUp()) continue;
        // He attacks with the same team that defends for him, fetched once for the whole day.
        const TeamData team = world.StateOf(*player).Heroes->GetTeamData(DefenseTeamOf(world, *player, event));
        // Spreads the attacks by index: with 5 allowed, indices 0 to 4 make 1 to 5 attacks and
        // index 5 makes 1 again. The max keeps the remainder from dividing by zero.
        const size_t attacks = 1 + index % std::max(1, rules.AllowedDailyAttacks);
        std::vector<std::string> fought;
        // Defeats are counted over the whole tournament and not per day, and NoteTournamentBattle
        // raises them within this loop. Whoever has used up his lives makes no more attacks on
        // later days.
        while (fought.size() < attacks && tournament.Entries[index].AttackDefeats < rules.Lives) {
            const auto opponent = FindTournamentOpponent(world, event, *player, fought);
            if (!opponent) break;
            fought.push_back(opponent->Id);
            // The fight bears the time at which the day began, even if it is played later because
            // the server was catching up.
            NoteTournamentBattle(world, tournament, *player,
                                 *FightByItself(world, team, *opponent, event.SpecialRuleId), time);
        }
    }
}

// ---- the course of a tournament ----

bool HasRewardsOf(World& world, int64_t tournamentStart, const ServerPlayer& player) {
    // Looks through what still waits to be applied to the player. The start is translated because
    // a reward may have been pushed under older rules, while tournamentStart is already by the
    // newest.
    return GLH::Any(player.PendingOperations, [&](const std::shared_ptr<PendingOperation>& pending) {
        const auto* rewards = dynamic_cast<const ApplyPvpEventRewardsPendingOperation*>(pending.get());
        return rewards && TournamentRules(world).StartNow(rewards->EventStartTime) == tournamentStart;
    });
}

// Later, when he is in a battle: what he has decided without a line may still be on its way. Not again, when a server
// that was killed has paid him.
void Reward(World& world, const TournamentRecord& tournament, TournamentEntry& entry) {
    ServerPlayer* player = world.FindPlayer(entry.PlayerId);
    // Set again on each call, so it clears itself once the battle is over. For a player who no
    // longer exists it becomes false, or the record would be held for him for good.
    entry.AwaitsRewards = player && FightOf(world, *player, {BattleType::PvpEvent});
    if (entry.AwaitsRewards || !player || player->IsMadeUp() || HasRewardsOf(world, tournament.StartTime, *player))
        return;
    auto rewards = std::make_shared<ApplyPvpEventRewardsPendingOperation>();
    rewards->RandomSeed = world.NewSeed();
    rewards->EventStartTime = tournament.StartTime;
    rewards->Rank = RankingOf(world, tournament, entry);
    // The tier depends on the rank and on the number of entries, made-up players included.
    rewards->LootTier =
        TournamentRules(world).GetLootTier(rewards->Rank.Rank, static_cast<int32_t>(tournament.Entries.size()));
    world.Push(*player, std::move(rewards));
}

// Whoever was in a battle when the others had their rewards; and whoever waits for a tournament of which the server has
// lost the record. His state has his attacks.
void RewardLatecomers(World& world) {
    // Works in two passes: first the entries marked as waiting, then the real players whose own
    // state says that they are registered and unpaid but who are missing from the records.
    auto& all = world.Shared<TournamentsRecord>().Tournaments;
    for (TournamentRecord& tournament : all) {
        for (TournamentEntry& entry : tournament.Entries) {
            if (entry.AwaitsRewards) Reward(world, tournament, entry);  // he may have signed up for the next one by now
        }
    }
    // Runs over a copy of the list, so it does not matter if the calls below change the original.
    for (const auto& player : std::vector(world.Players())) {
        if (player->IsMadeUp()) continue;
        const PvpEventState& own = *world.StateOf(*player).PvpEvents;
        if (own.RegisteredEventStartTime == 0 || own.RewardsCollected) continue;
        const int64_t start = TournamentRules(world).StartNow(own.RegisteredEventStartTime);
        // Nothing is rebuilt while rewards are already on their way or he is still fighting; a
        // later tick tries again.
        if (HasRewardsOf(world, start, *player) || FightOf(world, *player, {BattleType::PvpEvent})) continue;
        auto known = std::ranges::find(all, start, &TournamentRecord::StartTime);
        if (known != all.end() && known->Find(player->PlayerId)) continue;
        // Adding may move the records, so the iterator is taken from what insert returns.
        if (known == all.end()) known = all.insert(all.end(), TournamentRecord{.StartTime = start});
        TournamentEntry& entry = known->Enter(player->PlayerId);
        // The entry is new here, so adding up his history from zero counts nothing twice. His
        // defences are not in what is added and stay at zero.
        for (const PvpEventRaidResult& attack : own.RaidHistory) {
            entry.AttackScore += attack.Score;
            entry.AttackDefeats += attack.Victory ? 0 : 1;
        }
        // If the others have been paid, he is paid now; otherwise RunTournaments does it with the
        // rest. This must precede the sign-up below, which may add entries and leave this
        // reference dangling.
        if (known->Rewarded) Reward(world, *known, entry);
        const PvpEventDefinition* event = TournamentRules(world).GetEventBegunAt(start);
        if (event) SignUpMadeUpPlayers(world, *event);
    }
}

// Makes up for as many days as have passed since the last call, in order, and stops at the first
// that has not begun.
void PlayDaysThatHaveBegun(World& world, const PvpEventDefinition& event, TournamentRecord& tournament) {
    const auto& schedule = TournamentRules(world).PvpEventSchedule;
    while (tournament.DaysPlayed < schedule.BattleDays) {
        // If registration ends at 1000 and a day lasts 100, then with two days played the next one
        // begins at 1200.
        const int64_t dawn = event.RegistrationEndTime + int64_t{tournament.DaysPlayed} * schedule.BattleDayDuration;
        if (dawn > world.Now()) return;
        // Counted before it is played, so a day that is broken off by an error is not played a
        // second time.
        tournament.DaysPlayed++;
        PlayMadeUpDay(world, event, tournament, dawn);
    }
}

void RunTournaments(World& world) {
    // Goes first, because it may add records, which are then played and paid in this same tick.
    RewardLatecomers(world);
    auto& all = world.Shared<TournamentsRecord>().Tournaments;
    EachApart(all, [&](TournamentRecord& tournament) {
        if (tournament.Rewarded) return;
        const PvpEventDefinition* event = TournamentRules(world).GetEventBegunAt(tournament.StartTime);
        if (event) {  // else it has left the calendar, and is over
            // The days come before the check for the end, so that after a long pause the missing
            // battles still count towards the ranks that are rewarded.
            PlayDaysThatHaveBegun(world, *event, tournament);
            if (!event->IsQuarantineOver(world.Now())) return;
        }
        // Set before the rewards go out: a later tick will not start the round again, and whoever
        // is in a battle is left to RewardLatecomers.
        tournament.Rewarded = true;
        EachApart(tournament.Entries, [&](TournamentEntry& entry) { Reward(world, tournament, entry); });
    });
    // The last one is still shown. Others go, but for whom somebody waits in.
    const auto isAwaited = [](const TournamentRecord& tournament) {
        return std::ranges::any_of(tournament.Entries, &TournamentEntry::AwaitsRewards);
    };
    const auto oldest = std::ranges::find_if_not(all, isAwaited);
    // Keeps two records besides the awaited ones and drops at most one per tick: with three of
    // them, the first goes if it has been rewarded. More than two also means that one was found,
    // so oldest may be dereferenced.
    if (std::ssize(all) - std::ranges::count_if(all, isAwaited) > 2 && oldest->Rewarded) all.erase(oldest);
}

void OnTournamentRegistration(OperationCall& call, const RegisterToPvpEventOperation&) {
    const PvpEventDefinition& event = *call.State.PvpEvents->ActiveEvent();
    TournamentRecord& tournament = RecordOf(call.World, event);
    TournamentEntry& entry = tournament.Enter(call.Player.PlayerId);
    // When the rewards are already out, this mark lets the next tick pay him as a latecomer.
    entry.AwaitsRewards = tournament.Rewarded;  // the line has kept it back until now
    const PvpEventDefinition* const newest = TournamentRules(call.World).GetEventBegunAt(event.StartTime());
    // The event is looked up by the newest rules, since the player's own may be older. The sign-up
    // comes last because it may move the entries, and entry is not used after it.
    if (newest && !tournament.Rewarded && !call.Player.IsMadeUp()) SignUpMadeUpPlayers(call.World, *newest);
}

void OnTournamentBattleFinished(OperationCall& call, const BattleFinishedEvent& battle) {
    if (battle.BattleData->BattleType() != BattleType::PvpEvent) return;
    // Without a record the battle is not noted here. RewardLatecomers later rebuilds the entry
    // from the player's own history.
    TournamentRecord* tournament = FindTournament(call.World, call.State.PvpEvents->RegisteredEventStartTime);
    if (!tournament) return;
    const auto& fight = static_cast<const PvpBattleResult&>(*battle.BattleResult);
    NoteTournamentBattle(call.World, *tournament, call.Player, fight, call.World.Now());
    // Whoever wins meets stronger opponents next.
    PvpEventState& own = *call.State.PvpEvents;
    // The step is a twentieth of the present score: from 2000 it is 100 up after a victory and 100
    // down after a defeat.
    own.UpdateMatchmakingScore((fight.IsVictory ? 1 : -1) * own.MatchmakingScore / 20);
}

// ---- requests and commands ----

// The reader stands first among those with as many points: his client takes the number of his row for the rank that he
// shares with them.
std::vector<EventLeaderboardPlayerData> BoardOf(World& world, const PvpEventDefinition* event,
                                                const ServerPlayer& reader) {
    std::vector<EventLeaderboardPlayerData> board;
    const TournamentRecord* tournament = event ? FindTournament(world, event->StartTime()) : nullptr;
    // The board stays empty during registration, as it does when there is no event or no record of
    // it.
    if (!tournament || !HaveBattlesBegun(world, *tournament)) return board;
    for (const TournamentEntry& entry : tournament->Entries) {
        ServerPlayer* player = world.FindPlayer(entry.PlayerId);
        // Players who no longer exist get no row, though they still count for the ranks of others.
        if (!player) continue;
        DescribePlayer(board.emplace_back(), world, *player);
        board.back().Alliance = AllianceSummaryOf(world, *player);
        board.back().Score = ScoreOf(world, *tournament, entry);
    }
    // Sorts by points, then puts the reader first: with 90, 70 and 70 points, a reader with 70
    // stands in the second row, which matches his rank of 2.
    std::ranges::stable_sort(board, std::greater(),
                             [&](const auto& row) { return std::pair(row.Score, row.Id == reader.PlayerId); });
    // Cut only after sorting, or the best could be lost. A reader who is not among the first
    // hundred does not see himself.
    board.resize(std::min(board.size(), TopPlayersOfTournament));
    return board;
}

void AnswerTournamentBoards(RequestCall& call, const GetPvpEventLeaderboardRequest&) {
    World& world = call.World;
    const PvpEventDefinition* const event = TournamentRules(world).GetLastStartedEvent(world.Now());
    // Nobody has registered, so there is no record after registration has closed. One is made here
    // and the days that have begun are played at once, so that the board is not empty.
    if (event && !event->IsRegistrationPhase(world.Now()) && !FindTournament(world, event->StartTime())) {
        SignUpMadeUpPlayers(world, *event);
        PlayDaysThatHaveBegun(world, *event, RecordOf(world, *event));
    }
    PvpEventLeaderboardResponse boards;
    boards.CurrentTopPlayers = BoardOf(world, event, call.Player);
    boards.PreviousTopPlayers = BoardOf(world, TournamentRules(world).GetLastEndedEvent(world.Now() + 1), call.Player);
    // A client may keep the board for a minute, but not past the next change of phase: at 1000 it
    // would expire at 1060, and with a change at 1030 it expires at 1029. A missing event gives 0,
    // which is never ahead and is ignored.
    boards.CacheExpirationTimestamp = world.Now() + SecondsOfTournamentBoard;
    for (const int64_t change : {event ? event->RegistrationEndTime : 0, event ? event->EndTime() : 0}) {
        if (change > world.Now())
            boards.CacheExpirationTimestamp = std::min(boards.CacheExpirationTimestamp, change - 1);
    }
    call.Answer(boards);
}

// Whoever has no entry gets the response with its defaults. Unlike the boards, this request
// creates no record.
void AnswerTournamentRanking(RequestCall& call, const GetPvpEventRankingRequest&) {
    PvpEventRankingResponse own;
    const PvpEventDefinition* event = TournamentRules(call.World).GetLastStartedEvent(call.World.Now());
    TournamentRecord* tournament = event ? FindTournament(call.World, event->StartTime()) : nullptr;
    if (const TournamentEntry* entry = tournament ? tournament->Find(call.Player.PlayerId) : nullptr) {
        own.Ranking = RankingOf(call.World, *tournament, *entry);
        own.PlayerCount = static_cast<int32_t>(tournament->Entries.size());
        own.LatestDefenseResults = entry->LatestDefenses;
        own.DefenseVictories = entry->DefenseVictories;
        own.DefenseDefeats = entry->DefenseDefeats;
    }
    call.Answer(own);
}

// Only works out a time and moves the clock there; the battles and rewards follow from the tick. A
// wrong word or a missing tournament throws before anything has changed.
std::string RunTournamentCommand(World& world, const std::vector<std::string>& words) {
    const PvpEventsConfiguration& rules = TournamentRules(world);
    const std::string what = words.empty() ? "" : words[0];
    if (what != "begin" && what != "day" && what != "end") throw ArgumentException("Begin, day, or end?");
    const int64_t now = world.Now();
    const PvpEventDefinition* event = what == "begin" ? rules.GetNextEvent(now) : rules.GetLastStartedEvent(now);
    if (!event) throw ArgumentException("There is no such tournament");

    int64_t time = what == "begin" ? event->StartTime() : event->QuarantineEndTime;
    // During registration the next day is the first battle day, which begins when registration
    // ends. After that the schedule tells how long it is until the next.
    if (what == "day")
        time = event->IsRegistrationPhase(now) ? event->RegistrationEndTime
                                               : now + event->TimeToNextBattleDay(now, rules.PvpEventSchedule);
    MoveClockTo(world, time);
    return "";
}

}  // namespace

void AddTournaments(ServerTables& tables) {
    tables.OnOperation<RegisterToPvpEventOperation>(OnTournamentRegistration);
    tables.OnOperation<RequestPvpEventOpponentOperation>(AnswerTournamentOpponent);
    OnBattleFinished(tables, OnTournamentBattleFinished);
    tables.OnRequest<GetPvpEventLeaderboardRequest>(AnswerTournamentBoards);
    tables.OnRequest<GetPvpEventRankingRequest>(AnswerTournamentRanking);
    // Moves the recorded starts along with the calendar. FindTournament compares them with
    // translated starts, so without this a moved tournament would no longer be found and would get
    // a second, empty record.
    tables.OnNewRules.push_back([](World& world) {
        for (TournamentRecord& tournament : world.Shared<TournamentsRecord>().Tournaments)
            tournament.StartTime = TournamentRules(world).StartNow(tournament.StartTime);
    });
    tables.OnTick.push_back(RunTournaments);
    tables.Commands.push_back({"tournament", "begin|day|end",
                               "moves time on: to the next registration, the next battle day, the rewards",
                               RunTournamentCommand});
}

}  // namespace morvik
