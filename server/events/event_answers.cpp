/*
 * Carries the scores of event battles from the operations of the players to the rewards.
 * RecordDecision and RecordBattle write them into the entries of the shared EventLedger, one run
 * for each time that an event takes place. The answers to requests work out their boards from
 * EventStandings whenever they are asked. At each tick ConcludeEndedEvents goes through the runs
 * whose quarantine is over and pushes the results to their players as pending operations. A run
 * stays in the ledger after that for those who come late, and is dropped when its aftermath has
 * passed and nobody fights in it.
 */
#include <algorithm>
#include <set>

#include "net/messages/leaderboard_messages.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "server/alliance/alliances.h"
#include "server/battle/battle_answers.h"
#include "server/each_apart.h"
#include "server/events/boards.h"
#include "server/events/event_standings.h"
#include "server/server_tables.h"

// Events from the first score to the final results.
namespace morvik {

namespace {

using EventBoard = EventStandings::Standings;

const GenericEventDefinition* OngoingEvent(World& world, const std::string& eventId) {
    return world.Rules()->Events->GetMostRecentOngoingEvent([&](const auto& event) { return event.Id == eventId; },
                                                            world.Now());
}

const GenericEventDefinition* OngoingAllianceEvent(World& world) {
    return world.Rules()->Events->GetOngoingEvent(EventType::AllianceOps, world.Now());
}

// 0 stands for no alliance, here and in the entries of the ledger.
int32_t AllianceIdOf(World& world, const ServerPlayer& player) {
    const AllianceRecord* alliance = Alliances(world).Of(player);
    return alliance ? alliance->Id : 0;
}

// A player has an entry for each line that he has played, so the same id may come up several
// times; the set gives it once.
std::set<std::string> PlayersOf(const EventRun& run) {
    std::set<std::string> ids;
    for (const EventEntry& entry : run.Entries) ids.insert(entry.PlayerId);
    return ids;
}

// ---- scores ----

// The event for which a battle of that line counts now: one that was begun in time does until the quarantine is over.
// By the player's time, when he has fought it without a line: it may come days later.
const GenericEventDefinition* EventScoring(const OperationCall& call, int32_t activeQuestLineId) {
    const GenericEventDefinition* event =
        call.State.Quests->GetEventRun(activeQuestLineId, *call.World.Rules()->Events);
    const int64_t time = call.Player.Clock.IsBattleOfSession() ? call.World.Now() : call.State.Time;
    // None as well when the line belongs to no run of an event.
    return event && !event->IsQuarantineOver(time) ? event : nullptr;
}

// None when the battle counts for no event any more.
EventEntry* EntryFor(OperationCall& call, int32_t activeQuestLineId) {
    const GenericEventDefinition* event = EventScoring(call, activeQuestLineId);
    if (!event) return nullptr;
    const QuestLineProgress* progress = call.State.Quests->GetProgress(activeQuestLineId);
    EventLedger& ledger = call.World.Shared<EventLedger>();
    const EventRun* const run = ledger.Find(*event);
    // This must be asked before EntryOf, which gives an entry in any case: afterwards he would be
    // found in the run, and SendResults would not learn that he came after the results had gone
    // out.
    const bool isLate = run && run->Concluded && !PlayersOf(*run).contains(call.Player.PlayerId);
    EventEntry& entry =
        ledger.EntryOf(*event, call.Player.PlayerId, *progress->ConfigId, AllianceIdOf(call.World, call.Player));
    entry.Difficulty = progress->Difficulty;
    // A mark that is already there stays. At his second late battle he is in the run, so isLate is
    // false, but his results may still have to be sent.
    entry.IsLate |= isLate;
    return &entry;
}

// What the open battle was worth each time that it was decided. A revive makes it undecided again, and takes nothing.
class DecisionScores {
public:
    // In the order of the decisions. RecordBattle counts on the last one being the decision with
    // which the battle ended.
    std::vector<EventBattleScore> Scores;

    MODEL(DecisionScores)
};
MODEL_MEMBERS(DecisionScores) = {MEMBER(Scores)};

// The list must not be empty, as there is no best one to point to then. RecordDecision has just
// added to it, and RecordBattle returns before when there is none. Of equal scores the first is
// taken.
const EventBattleScore& BestOf(const std::vector<EventBattleScore>& scores) {
    return *std::ranges::max_element(scores, {}, &EventBattleScore::TotalScore);
}

// The cast needs the battle of an event quest; both callers have made sure of that. The ending
// operation goes into the time that the battle took, which counts for the score.
EventBattleScore ScoreOf(const OperationCall& call, const BattleData& battle, const Operation& ending) {
    const std::shared_ptr<BattleResult> result = Present(battle.Logic).GetBattleResult();
    return call.State.Battling->GetEventBattleScore(static_cast<const QuestBattleResult&>(*result),
                                                    MillisInBattle(call.World, call.Player, battle, ending));
}

void RecordDecision(OperationCall& call, const PerformBattleActionOperation& action) {
    const BattleData& battle = Present(call.State.Battling->BattleData);
    // Most actions leave the battle undecided and end here.
    if (!dynamic_cast<const EventQuestBattleData*>(&battle) || !Present(battle.Logic).IsBattleFinished()) return;
    const EventBattleScore score = ScoreOf(call, battle, action);
    EventEntry* const entry = EntryFor(call, score.ActiveQuestLineId);
    // Without an entry the decision is not noted either, so RecordBattle finds nothing of it.
    if (!entry) return;
    // A copy, which SetNote has to put back below.
    auto decisions = call.World.NoteOf<DecisionScores>(call.Player);
    decisions.Scores.push_back(score);
    // Kept apart from the recorded scores, because the battle can still go on. Should the event be
    // concluded meanwhile, SendResults records it. After decisions worth 300 and then 250 it is
    // still 300.
    entry->OfOpenBattle = std::make_shared<EventBattleScore>(BestOf(decisions.Scores));
    call.World.SetNote(call.Player, decisions);
}

// However the battle ends, also when it is dropped. One that was never decided scores only when its player gives it up.
void RecordBattle(OperationCall& call, const Operation& ending) {
    const BattleFinishedEvent* const finished = FinishedBattleOf(call);
    // An operation that ended no battle stops here, except for the reset, which may drop a battle
    // that had been decided before.
    if (!finished && ending.OperationType() != OperationType::ResetBattleData) return;
    std::vector<EventBattleScore> scores = call.World.NoteOf<DecisionScores>(call.Player).Scores;
    // The next battle must not inherit these. They have been copied above, so nothing is lost by
    // emptying the note.
    if (!scores.empty()) call.World.SetNote(call.Player, DecisionScores());
    if (finished && dynamic_cast<const EventQuestBattleData*>(finished->BattleData.get())) {
        const auto* finish = dynamic_cast<const FinishBattleOperation*>(&ending);
        const bool isDecided = Present(finished->BattleData->Logic).IsBattleFinished();
        // With 300 and 250 noted and the battle ended as decided, the 250 gives way to the score
        // worked out below, say 240, and the 300 is still the best.
        if (isDecided && !scores.empty()) scores.pop_back();  // the same one, and now it is known how long it took
        // An undecided battle counts when a finish that is not marked as interrupted has ended it.
        // Otherwise it adds nothing, but earlier decisions still count.
        if (isDecided || (finish && !finish->Interrupted))
            scores.push_back(ScoreOf(call, *finished->BattleData, ending));
    }
    if (scores.empty()) return;

    const auto pending = std::make_shared<ApplyEventQuestBattleScoreOperation>();
    pending->Score = std::make_shared<EventBattleScore>(BestOf(scores));
    EventEntry* const entry = EntryFor(call, pending->Score->ActiveQuestLineId);
    // The operation goes to the player also when the event takes no more scores; he is told so by
    // this.
    pending->EventIsOver = !entry;
    if (entry) {
        entry->Record(*pending->Score);
        // The score of this battle has just been recorded. If it stayed here too, SendResults
        // would record it a second time.
        entry->OfOpenBattle.reset();
    }
    call.World.Push(call.Player, pending);
}

// ---- boards ----

std::vector<EventLeaderboardPlayerData> RowsOf(World& world, const EventBoard& players) {
    // The board is sorted already, so its first rows are the best, and a shorter one gives fewer
    // than BoardLength.
    std::vector<EventLeaderboardPlayerData> rows(std::min(players.size(), BoardLength));
    for (size_t i = 0; i < rows.size(); i++) {
        DescribeOnBoard(rows[i], world, *players[i].Player);
        rows[i].Score = players[i].Score;
    }
    return rows;
}

void AnswerEventBoard(RequestCall& call, const GetEventLeaderboardRequest& request) {
    EventLeaderboardResponse response;
    response.CacheExpirationTimestamp = call.World.Now() + BoardLifetimeSeconds;
    // An event that is not running gets an answer without rows.
    if (const GenericEventDefinition* event = OngoingEvent(call.World, request.EventId)) {
        const EventStandings standings(call.World, *event);
        for (const QuestLineConfiguration* line : standings.Lines()) {
            if (line->Difficulty != request.Difficulty) continue;
            const EventBoard board = standings.OfLine(*line);
            // Two of one difficulty: the rules have changed.
            if (response.TopPlayers.empty() || EventStandings::RankingOf(board, call.Player).Rank > 0)
                response.TopPlayers = RowsOf(call.World, board);
        }
    }
    call.Answer(response);
}

void AnswerEventRanking(RequestCall& call, const GetEventRankingRequest& request) {
    EventRankingResponse response;
    if (const GenericEventDefinition* event = OngoingEvent(call.World, request.EventId)) {
        const EventStandings standings(call.World, *event);
        for (const QuestLineConfiguration* line : standings.Lines()) {
            const Ranking own = EventStandings::RankingOf(standings.OfLine(*line), call.Player);
            // The first line of a difficulty enters the player even without a rank. A later one of
            // the same difficulty takes its place only if he is ranked there.
            if (own.Rank > 0 || !response.DifficultyToMyRanking.ContainsKey(line->Difficulty))
                response.DifficultyToMyRanking.SetItem(line->Difficulty, {line->Difficulty, own.Rank, own.Score});
        }
    }
    call.Answer(response);
}

std::vector<EventLeaderboardAllianceData> AllianceRowsOf(World& world, const EventBoard& players) {
    const Alliances alliances(world);
    std::vector<EventLeaderboardAllianceData> rows;
    for (const auto& standing : EventStandings::OfAlliances(players)) {
        const AllianceRecord* alliance = alliances.Find(standing.AllianceId);
        // An alliance that is no longer found takes no row, and the next one moves up.
        if (!alliance || rows.size() == BoardLength) continue;
        // Assigns the AllianceData part of the new row and leaves the rest of it alone; the score
        // of the event follows below.
        static_cast<AllianceData&>(rows.emplace_back()) = alliances.DataOf(*alliance);
        rows.back().CombinedScore = standing.Score;
    }
    return rows;
}

std::vector<EventLeaderboardAllianceMember> MemberRowsOf(World& world, const EventBoard& players,
                                                         const AllianceRecord& alliance) {
    std::vector<EventLeaderboardAllianceMember> rows;
    for (const auto& standing : players) {
        if (standing.AllianceId != alliance.Id) continue;
        // Whoever scored for this alliance stays on its list after leaving it, as a former member.
        // For a present member the assignment replaces just the AllianceMember part of the row,
        // and what the event row adds to it is kept.
        AllianceMember& row = rows.emplace_back(EventLeaderboardAllianceMember::AsExMember(standing.Score));
        if (alliance.FindMember(standing.Player->PlayerId)) row = Alliances(world).MemberOf(alliance, *standing.Player);
    }
    return rows;
}

// An empty board stands for no running event, so the two callers need no case of their own for it.
EventBoard AllianceEventPlayers(World& world) {
    const GenericEventDefinition* event = OngoingAllianceEvent(world);
    return event ? EventStandings(world, *event).OfAllLines() : EventBoard();
}

void AnswerAllianceEventBoard(RequestCall& call, const GetAllianceEventLeaderboardRequest&) {
    const EventBoard players = AllianceEventPlayers(call.World);
    AllianceEventLeaderboardResponse response;
    response.CacheExpirationTimestamp = call.World.Now() + BoardLifetimeSeconds;
    response.TopPlayers = RowsOf(call.World, players);
    response.TopAlliances = AllianceRowsOf(call.World, players);
    if (const AllianceRecord* own = Alliances(call.World).Of(call.Player))
        response.TopMembers = MemberRowsOf(call.World, players, *own);
    call.Answer(response);
}

void AnswerAllianceEventRanking(RequestCall& call, const GetAllianceEventRankingRequest&) {
    const EventBoard players = AllianceEventPlayers(call.World);
    const Ranking own = EventStandings::RankingOf(players, call.Player);
    // By the alliance that he is in now. The final results go by the one in his standing instead.
    const Ranking together =
        EventStandings::RankingOf(EventStandings::OfAlliances(players), AllianceIdOf(call.World, call.Player));
    AllianceEventRankingResponse response;
    response.PlayerRank = own.Rank;
    response.PersonalScore = own.Score;
    response.Rank = together.Rank;
    response.CombinedScore = together.Score;
    call.Answer(response);
}

// ---- the end ----

std::vector<EntityIdWithAmount> RewardsFor(const EventsConfiguration::RewardTable& table, const std::string& id,
                                           int32_t rank) {
    const RankRewards* rewards = EntryOrLast(table, id);
    // A rank below 1 means that he is not ranked, which earns nothing, as does a table without a
    // fitting entry.
    return rewards && rank > 0 ? rewards->GetRewards(rank) : std::vector<EntityIdWithAmount>();
}

void NoteWhoLeaves(World& world, const AllianceChange& change) {
    using enum AllianceChange::Kind;
    const GenericEventDefinition* event = OngoingAllianceEvent(world);
    // After the end nobody loses his rewards by leaving, even while the event is still in
    // quarantine.
    if (!event || world.Now() >= event->EndTime() || (change.What != Joined && change.What != Left)) return;
    EventRun* const run = world.Shared<EventLedger>().Find(*event);
    if (!run) return;
    for (EventEntry& entry : run->Entries) {
        // Joining takes the mark away again: who leaves alliance 7 and is back in it before the
        // end counts as having stayed. Entries for another alliance are not touched.
        if (entry.PlayerId == change.Player->PlayerId && entry.AllianceId == change.Alliance.Id)
            entry.HasLeft = change.What == Left;
    }
}

// One result for each difficulty in which he is ranked. Without any the operation is still sent,
// since his state waits for the results of this run.
std::shared_ptr<PendingOperation> FinalResultsOf(World& world, const GenericEventDefinition& event,
                                                 const EventStandings& standings, const ServerPlayer& player) {
    const auto results = std::make_shared<ApplyEventFinalResultsPendingOperation>();
    results->EventId = event.Id;
    results->EventStartTime = event.StartTime();
    for (const QuestLineConfiguration* line : standings.Lines()) {
        const Ranking own = EventStandings::RankingOf(standings.OfLine(*line), player);
        if (own.Rank < 1) continue;
        const EventResult* other = results->DifficultyToResult.TryGetValue(line->Difficulty);
        // The better rank stays, which is the lower number: a 3 replaces an earlier 5, and a 5
        // after a 3 is passed over.
        if (other && other->FinalRank <= own.Rank) continue;  // two lines of one difficulty: the rules have changed
        results->DifficultyToResult.SetItem(
            line->Difficulty, {line->Difficulty, own.Score, own.Rank,
                               RewardsFor(world.Rules()->Events->EventQuestLineToFinalRewards, line->Id, own.Rank)});
    }
    return results;
}

// The alliance's rewards go to those who have scored for it and have stayed to the end.
std::shared_ptr<PendingOperation> AllianceResultsOf(World& world, const GenericEventDefinition& event,
                                                    const EventStandings& standings, const ServerPlayer& player) {
    const EventBoard players = standings.OfAllLines();
    const Ranking own = EventStandings::RankingOf(players, player);
    const EventRun* const run = world.Shared<EventLedger>().Find(event);
    // One marked entry is enough, whichever line it belongs to.
    const bool hasLeft = run && std::ranges::any_of(run->Entries, [&](const EventEntry& entry) {
                             return entry.PlayerId == player.PlayerId && entry.HasLeft;
                         });
    // Ranks count from 1, so rank 1 is row 0; this needs a rank to be the place of the row on the
    // board. The alliance is the one he has scored for, not the one he may be in today. With 0 the
    // alliance's part stays unranked, while his own rank and rewards remain.
    const int32_t allianceId = own.Rank > 0 && !hasLeft ? players[own.Rank - 1].AllianceId : 0;
    const Ranking together = allianceId != 0
                                 ? EventStandings::RankingOf(EventStandings::OfAlliances(players), allianceId)
                                 : Ranking::Unranked();

    const auto results = std::make_shared<ApplyAllianceEventFinalResultsPendingOperation>();
    results->EventId = event.Id;
    results->EventStartTime = event.StartTime();
    results->PersonalScore = own.Score;
    results->GlobalRank = own.Rank;
    results->AllianceScore = together.Score;
    results->AllianceRank = together.Rank;
    results->PlayerRankRewards = RewardsFor(world.Rules()->Events->AllianceEventPlayerRankRewards, event.Id, own.Rank);
    results->AllianceRankRewards =
        RewardsFor(world.Rules()->Events->AllianceEventAllianceRankRewards, event.Id, together.Rank);
    return results;
}

// The calendar's, wherever new rules have moved it, and also while that event is switched off. One that it no longer
// has was over when it began.
GenericEventDefinition RunOf(const World& world, const std::string& eventId, int64_t startTime) {
    // Derived so that it can set the times of the base. It adds no fields, so nothing is lost when
    // it is returned as its base.
    struct PastEvent : GenericEventDefinition {
        PastEvent(const std::string& eventId, EventType type, int64_t startTime) {
            Id = eventId;
            Type = type;
            _startTime = _endTime = startTime;
        }
    };
    const EventsConfiguration& calendar = *world.Rules()->Events;
    // The caller gets a copy, which does not depend on how long these rules are in use.
    if (const GenericEventDefinition* run = calendar.GetRunBegunAt(eventId, startTime)) return *run;
    return PastEvent(eventId, calendar.GetEventType(eventId), startTime);
}

// What he has done in it without a line may still be on its way, and also a lost one can be fought on.
bool IsInFight(World& world, ServerPlayer& player, const GenericEventDefinition& event) {
    const BattleData* battle = FightOf(world, player, {BattleType::EventQuest, BattleType::MusicEvent});
    if (!battle) return false;
    // FightOf was asked for these two types of battle alone, and the cast relies on it.
    const int32_t line = static_cast<const EventQuestBattleData&>(*battle).ActiveQuestLineId;
    const GenericEventDefinition* run = world.StateOf(player).Quests->GetEventRun(line, *world.Rules()->Events);
    // The same event at another start is another run, and does not hold up the results of this
    // one.
    return run && run->Id == event.Id && run->StartTime() == event.StartTime();
}

// The key under which EventLedger::Sent remembers that results went out. The ConfigId belongs to
// it: when his state has gone over to another configuration the key is a new one, and results that
// he still lacks can be sent again.
auto SendingOf(World& world, ServerPlayer& player, const GenericEventDefinition& event) {
    return std::tuple(player.PlayerId, event.Id, event.StartTime(), world.StateOf(player).ConfigId);
}

bool AreResultsOnTheWay(World& world, const ServerPlayer& player, const GenericEventDefinition& event) {
    const auto isOfEvent = [&](const auto* results) {
        // The results carry the start that was valid when they were sent. New rules may have moved
        // the run since, so that start is translated before the comparison. A pending operation of
        // another type arrives here as null.
        return results && results->EventId == event.Id &&
               world.Rules()->Events->StartNow(event.Id, results->EventStartTime) == event.StartTime();
    };
    return GLH::Any(player.PendingOperations, [&](const std::shared_ptr<PendingOperation>& pending) {
        return isOfEvent(dynamic_cast<const ApplyEventFinalResultsPendingOperation*>(pending.get())) ||
               isOfEvent(dynamic_cast<const ApplyAllianceEventFinalResultsPendingOperation*>(pending.get()));
    });
}

// Until they come, no other event of the kind begins for him.
bool AwaitsResults(World& world, ServerPlayer& player, const GenericEventDefinition& event) {
    const auto played = GLH::Lookup(world.StateOf(player).Events->CurrentEvents(), event.Id);
    // All of this must hold: his state waits for a reward, it is for this very run, no results are
    // among his pending operations, and none were sent under his present configuration. Without
    // the last test, results that are no longer pending would go out again at each tick while his
    // state still asks for them.
    return played && played->NeedsReward() &&
           world.Rules()->Events->StartNow(event.Id, played->EventStartTime) == event.StartTime() &&
           !AreResultsOnTheWay(world, player, event) &&
           !world.Shared<EventLedger>().Sent.contains(SendingOf(world, player, event));
}

// With the scores that his state has.
void EnterAnew(World& world, ServerPlayer& player, const GenericEventDefinition& event) {
    const auto enter = [&](const std::string& lineId) -> EventEntry& {
        return world.Shared<EventLedger>().EntryOf(event, player.PlayerId, lineId, AllianceIdOf(world, player));
    };
    // It also makes PlayersOf find him, so that he is not entered anew at the next tick and
    // SendResults comes to him.
    enter("");  // for whoever has no line left
    const QuestsState& quests = *world.StateOf(player).Quests;
    for (const auto& line : quests.QuestProgresses.Values()) {
        const std::string origin = quests.GetEventOrigin(line->ActiveQuestLineId).value_or(line->EventOrigin);
        // A line that ran out by the start of this run is left from an earlier one: with a start
        // at 1000, an expiration at 1000 is skipped and one at 1001 counts.
        if (origin != event.Id || line->ExpirationTime <= event.StartTime()) continue;
        EventEntry& entry = enter(*line->ConfigId);
        entry.Difficulty = line->Difficulty;
        // Replaces the scores of the entry and does not add to them.
        entry.Scores = line->Scores.value_or(std::vector<int32_t>());
    }
}

// A player may know of a run that the ledger has lost, or has forgotten before he came back.
void RecallPlayedRuns(World& world) {
    EachApart(world.Players(), [&](const auto& player) {
        if (player->IsMadeUp()) return;
        for (const auto& played : world.StateOf(*player).Events->CurrentEvents().Values()) {
            if (!played->NeedsReward()) continue;
            const GenericEventDefinition event = RunOf(world, played->EventId, played->EventStartTime);
            const EventRun* known = world.Shared<EventLedger>().Find(event);
            const bool isEntered = known && PlayersOf(*known).contains(player->PlayerId);
            // Whoever is in the run already keeps what the ledger has of him, since EnterAnew
            // would overwrite it with the scores of his state.
            if (!isEntered && AwaitsResults(world, *player, event)) EnterAnew(world, *player, event);
        }
    });
}

// To all who have fought, also without a point, and to whoever has not got his. Who is still at it gets them later.
void SendResults(World& world, const GenericEventDefinition& event, EventRun& run) {
    std::set<std::string> late;
    for (EventEntry& entry : run.Entries) {
        // A battle still open when the results are due counts with its best decision so far.
        // Taking the score out of the entry keeps it from being recorded again at the next tick.
        if (const auto left = std::exchange(entry.OfOpenBattle, nullptr)) entry.Record(*left);
        // The mark is used up here. Whoever is still fighting gets it back below.
        if (std::exchange(entry.IsLate, false)) late.insert(entry.PlayerId);
    }
    std::vector<ServerPlayer*> waiting;
    for (const std::string& id : PlayersOf(run)) {
        ServerPlayer* player = world.FindPlayer(id);
        if (!player || player->IsMadeUp()) continue;
        // The first time everybody is served. Once the run is concluded, only latecomers and those
        // whose state still waits are.
        if (run.Concluded && !late.contains(id) && !AwaitsResults(world, *player, event)) continue;
        if (IsInFight(world, *player, event)) {
            // One of his entries is enough, as the next tick collects the ids of all that are
            // marked. There is one to find, because the id comes from these entries.
            std::ranges::find(run.Entries, id, &EventEntry::PlayerId)->IsLate = true;
        } else if (!AreResultsOnTheWay(world, *player, event)) {  // else a server that was killed has sent them
            waiting.push_back(player);
        }
    }
    // The standings are worked out once for all who wait, and not at all at the later ticks when
    // nobody does.
    if (!waiting.empty() || !run.Concluded) {  // the made-up players fight theirs to the end now
        const EventStandings standings(world, event);
        for (ServerPlayer* player : waiting) {
            world.Shared<EventLedger>().Sent.insert(SendingOf(world, *player, event));
            world.Push(*player, event.RequiresAlliance() ? AllianceResultsOf(world, event, standings, *player)
                                                         : FinalResultsOf(world, event, standings, *player));
        }
    }
    // Set last: if something above throws, EachApart logs it and the next tick takes the run as
    // not concluded. Whoever has his results pending by then is passed over.
    run.Concluded = true;
}

void ConcludeEndedEvents(World& world) {
    // Comes first, so that a run or an entry it brings back is served in the same tick, and so
    // that Runs does not grow while the loop below holds references into it.
    RecallPlayedRuns(world);
    std::vector<EventRun>& runs = world.Shared<EventLedger>().Runs;
    EachApart(runs, [&](EventRun& run) {
        const GenericEventDefinition event = RunOf(world, run.EventId, run.StartTime);
        if (event.IsQuarantineOver(world.Now())) SendResults(world, event, run);
    });
    std::erase_if(runs, [&](const EventRun& run) {
        const GenericEventDefinition event = RunOf(world, run.EventId, run.StartTime);
        const auto isInFight = [&](const auto& player) { return IsInFight(world, *player, event); };
        // A run is forgotten when its results are out, its aftermath has passed and nobody is
        // fighting in it. Until then an open battle still needs its entry.
        return run.Concluded && world.Now() > event.AftermathEndTime && !GLH::Any(world.Players(), isInFight);
    });
}

// ---- commands ----

std::string ListEvents(World& world) {
    std::string list;
    for (const auto* event :
         world.Rules()->Events->GetRecentActiveEvents([](const auto&) { return true; }, world.Now())) {
        list += event->Id + ", " + NameOf(event->Type) + ", ends in " + std::to_string(event->EndTime() - world.Now()) +
                " s\n";
    }
    return list;
}

// The calendar is the same for all, so it is the clock that moves.
std::string RunEventCommand(World& world, const std::vector<std::string>& words) {
    if (words.empty()) return ListEvents(world);
    if (words.size() != 2 || (words[0] != "begin" && words[0] != "end")) throw ArgumentException("See help");
    const EventsConfiguration& calendar = *world.Rules()->Events;
    const auto isMeant = [&](const GenericEventDefinition& event) {
        // A run in quarantine still matches, so its end can be brought on too.
        return event.Id == words[1] && !event.IsQuarantineOver(world.Now());
    };
    const GenericEventDefinition* event = words[0] == "begin"
                                              ? calendar.GetFirstMatchingEvent(isMeant, world.Now())
                                              : calendar.GetMostRecentOngoingEvent(isMeant, world.Now());
    if (!event)
        throw ArgumentException(words[0] == "begin" ? "The calendar has no such event" : "No such event is running");
    // The difference is added to the offset that is already there: at 1000, a start at 1600 adds
    // 600. The end means that of the quarantine, because ConcludeEndedEvents sends no results
    // before it.
    world.ClockOffset += (words[0] == "begin" ? event->StartTime() : event->QuarantineEndTime) - world.Now();
    return ListEvents(world);
}

}  // namespace

void AddEventAnswers(ServerTables& tables) {
    AddBoardAnswers(tables);
    tables.OnOperation<PerformBattleActionOperation>(RecordDecision);
    // Called after operations of whatever type, so RecordBattle sorts out by itself those that
    // ended a battle.
    tables.AfterOperation.push_back(RecordBattle);
    tables.OnRequest<GetEventLeaderboardRequest>(AnswerEventBoard);
    tables.OnRequest<GetEventRankingRequest>(AnswerEventRanking);
    tables.OnRequest<GetAllianceEventLeaderboardRequest>(AnswerAllianceEventBoard);
    tables.OnRequest<GetAllianceEventRankingRequest>(AnswerAllianceEventRanking);
    // The new rules are in force when this is called, so StartNow asks the new calendar. The
    // ledger's runs have to move along with it, because a run is looked up by its id and its
    // start.
    tables.OnNewRules.push_back([](World& world) {
        for (EventRun& run : world.Shared<EventLedger>().Runs)
            run.StartTime = world.Rules()->Events->StartNow(run.EventId, run.StartTime);
    });
    tables.OnTick.push_back(ConcludeEndedEvents);
    tables.OnAllianceChange.push_back(NoteWhoLeaves);
    tables.Commands.push_back({"event", "[begin|end ID]",
                               "lists the running ones; moves the clock to its next start, or to its results",
                               RunEventCommand});
}

}  // namespace morvik
