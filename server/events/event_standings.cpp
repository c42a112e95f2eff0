/*
 * Keeps the scores of event battles by occurrence, player and line, and turns them into sorted
 * standings. Making the standings first settles which lines count: those of the rules, then
 * substitutes for lines that nothing stands in for. In challenge events made-up players then fight
 * on these lines, which writes into the same ledger. The lists are not cached: each call sums the
 * entries again, so a score recorded later shows in the next list.
 */
#include "server/events/event_standings.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "server/alliance/alliances.h"
#include "server/each_apart.h"
#include "server/events/made_up_contestants.h"
#include "server/quests/quest_calendar.h"
#include "server/world.h"

namespace morvik {

MODEL_MEMBERS(EventEntry) = {MEMBER(PlayerId),
                             MEMBER(QuestLineId),
                             MEMBER(Difficulty, Optional),
                             MEMBER(AllianceId),
                             MEMBER(Scores),
                             MEMBER(OfOpenBattle, Optional),
                             MEMBER(Wins, Optional),
                             MEMBER(Defeats, Optional),
                             MEMBER(HasLeft, Optional),
                             MEMBER(IsLate, Optional)};
MODEL_MEMBERS(EventRun) = {MEMBER(EventId), MEMBER(StartTime), MEMBER(Concluded), MEMBER(Entries)};
MODEL_MEMBERS(EventLedger) = {MEMBER(Runs)};

// Levels that were skipped are filled with zeros, and the list never shrinks. With Scores at
// {500}, a 300 for QuestIndex 2 gives {500, 0, 300}; a later 200 for the same level changes
// nothing. QuestIndex must not be negative.
void EventEntry::Record(const EventBattleScore& score) {
    Scores.resize(std::max<size_t>(Scores.size(), score.QuestIndex + 1));
    Scores[score.QuestIndex] = std::max(Scores[score.QuestIndex], score.TotalScore());
}

EventRun* EventLedger::Find(const GenericEventDefinition& event) {
    const auto found = std::ranges::find_if(
        Runs, [&](const EventRun& run) { return run.EventId == event.Id && run.StartTime == event.StartTime(); });
    return found == Runs.end() ? nullptr : &*found;
}

const EventEntry* EventLedger::Find(const GenericEventDefinition& event, const std::string& playerId,
                                    const std::string& questLineId) {
    const EventRun* run = Find(event);
    if (!run) return nullptr;
    const auto found = std::ranges::find_if(run->Entries, [&](const EventEntry& entry) {
        return entry.PlayerId == playerId && entry.QuestLineId == questLineId;
    });
    return found == run->Entries.end() ? nullptr : &*found;
}

EventEntry& EventLedger::EntryOf(const GenericEventDefinition& event, const std::string& playerId,
                                 const std::string& questLineId, int32_t allianceId) {
    if (!Find(event)) Runs.push_back({.EventId = event.Id, .StartTime = event.StartTime()});
    std::vector<EventEntry>& entries = Find(event)->Entries;
    // A player's later lines take over the alliance of his earlier entry, whatever the caller
    // passes: if he began with 7 and has moved to 9, his second line is entered for 7. The search
    // goes on after that, since the entry asked for may come further down.
    for (EventEntry& entry : entries) {
        if (entry.PlayerId != playerId) continue;
        if (entry.QuestLineId == questLineId) return entry;
        allianceId = entry.AllianceId;
    }
    return entries.emplace_back(EventEntry{.PlayerId = playerId, .QuestLineId = questLineId, .AllianceId = allianceId});
}

namespace {

using Standing = EventStandings::Standing;
using Standings = EventStandings::Standings;

// Standings with a player are matched by player, those without by alliance, so one list must hold
// only one kind. Another 200 for somebody at 300 makes 500 in the same standing.
void AddTo(Standings& standings, const Standing& more) {
    if (more.Score <= 0) return;
    const auto same = std::ranges::find_if(standings, [&](const Standing& other) {
        return more.Player ? other.Player == more.Player : other.AllianceId == more.AllianceId;
    });
    if (same == standings.end()) return standings.push_back(more);
    same->Score += more.Score;
}

Standings BestFirst(Standings standings) {
    std::ranges::stable_sort(standings, std::greater(), &Standing::Score);
    return standings;
}

// Places count from 1, and equal scores do not share one: 500, 500 and 300 are places 1, 2 and 3.
// The iterator must come from this very list.
Ranking RankingAt(const Standings& standings, Standings::const_iterator place) {
    return place == standings.end() ? Ranking::Unranked()
                                    : Ranking{static_cast<int32_t>(place - standings.begin()) + 1, place->Score};
}

}  // namespace

EventStandings::EventStandings(World& world, const GenericEventDefinition& event) : _world(world), _event(event) {
    Alliances(world).All();
    std::set<const QuestLineConfiguration*> played;
    if (const EventRun* run = world.Shared<EventLedger>().Find(event)) {
        for (const EventEntry& entry : run->Entries) played.insert(PlayedLine(entry));
    }
    for (const auto& line : world.Rules()->Quests->QuestLines.Values()) {
        if (played.contains(line.get()) || IsLineOfEvent(*world.Rules(), *line, event)) _lines.push_back(line.get());
    }
    // After the lines of the rules, since only entries that none of those can take need a
    // substitute, and before the catching up, which goes through all lines.
    KeepBoardsOfLostLines();
    if (EventTypeUtils::IsChallengeEvent(event.Type)) LetMadeUpPlayersCatchUp();
}

// What was scored on a line that nothing stands in for is ranked and paid all the same.
void EventStandings::KeepBoardsOfLostLines() {
    const EventRun* run = _world.Shared<EventLedger>().Find(_event);
    if (!run) return;
    for (const EventEntry& entry : run->Entries) {
        // A substitute goes into _lines at once, so the next entry of that difficulty finds it
        // through ScoredLine and no second one is made. Entries without scores have nothing to
        // rank.
        if (entry.Scores.empty() || ScoredLine(entry)) continue;
        const auto line = std::make_shared<QuestLineConfiguration>();
        line->Id = entry.QuestLineId;
        line->Difficulty = entry.Difficulty;
        line->EventOrigin = _event.Id;
        _lostLines.push_back(line);
        _lines.push_back(line.get());
    }
}

// Line by line, because what an alliance scores on one opens the next. Whoever has begun a line stays with it when new
// rules bring another of its difficulty.
void EventStandings::LetMadeUpPlayersCatchUp() {
    if (const EventRun* run = _world.Shared<EventLedger>().Find(_event); run && run->Concluded) return;
    Alliances alliances(_world);
    std::vector<ServerPlayer*> players = _world.MadeUpPlayers();
    // Others are met in wars only, until a real player joins them: then they play along.
    for (const auto& alliance : alliances.All()) {
        const std::vector<ServerPlayer*> members = alliances.PlayersOf(*alliance);
        if (std::ranges::all_of(members, &ServerPlayer::IsMadeUp)) continue;
        std::ranges::copy_if(members, std::back_inserter(players), [&](ServerPlayer* member) {
            return member->IsMadeUp() && std::ranges::find(players, member) == players.end();
        });
    }
    for (const QuestLineConfiguration* line : _lines) {
        // Taken anew for each line, with the battles just fought on the ones before, but before
        // anybody fights on this one, so all are measured against the same totals.
        const Standings together = OfAlliances(OfAllLines());
        EachApart(players, [&](ServerPlayer* player) {
            const AllianceRecord* alliance = alliances.Of(*player);
            const int32_t allianceId = alliance ? alliance->Id : 0;
            // Looked up again for each player, because the first entry of an occurrence creates
            // its run, and new runs can move the old ones.
            const EventRun* const run = _world.Shared<EventLedger>().Find(_event);
            const bool hasAnother = run && std::ranges::any_of(run->Entries, [&](const EventEntry& entry) {
                                        const QuestLineConfiguration* other = ScoredLine(entry);
                                        return entry.PlayerId == player->PlayerId && entry.QuestLineId != line->Id &&
                                               other && other->Difficulty == line->Difficulty;
                                    });
            // Without an alliance the id is 0, which OfAlliances leaves out, so he counts as
            // unranked here. With a minimum of 1000, members of an alliance at 800 have to wait.
            if (!hasAnother && _event.IsPlayerEligible(alliance) &&
                RankingOf(together, allianceId).Score >= line->MinimumAllianceScore)
                FightDueEventBattles(_world, _event, *line, *player, allianceId);
        });
    }
}

// Another when it has left the rules, and none when nothing can stand in.
const QuestLineConfiguration* EventStandings::PlayedLine(const EventEntry& entry) const {
    return _world.Rules()->Quests->LineOf(entry.QuestLineId, entry.Difficulty, _event.Id);
}

// What was scored counts where its player fights on, or else for a line of the same difficulty. None when all are gone.
const QuestLineConfiguration* EventStandings::ScoredLine(const EventEntry& entry) const {
    auto line = std::ranges::find(_lines, PlayedLine(entry));
    if (line == _lines.end()) line = std::ranges::find(_lines, entry.Difficulty, &QuestLineConfiguration::Difficulty);
    return line != _lines.end() ? *line : nullptr;
}

void EventStandings::AddScores(Standings& standings, const QuestLineConfiguration& line) const {
    const EventRun* run = _world.Shared<EventLedger>().Find(_event);
    if (!run) return;
    // An entry goes to one line at most, so summing over all lines counts nothing twice. Best
    // scores of 500, 0 and 300 add up to 800. Players whom the world does not find are left out,
    // and their points are then missing from their alliance as well.
    for (const EventEntry& entry : run->Entries) {
        ServerPlayer* player = _world.FindPlayer(entry.PlayerId);
        if (player && ScoredLine(entry) == &line)
            AddTo(standings, {player, entry.AllianceId, std::accumulate(entry.Scores.begin(), entry.Scores.end(), 0)});
    }
}

// The line must be one from Lines(), because AddScores compares addresses: a copy with the same id
// gives an empty list.
Standings EventStandings::OfLine(const QuestLineConfiguration& line) const {
    Standings standings;
    AddScores(standings, line);
    return BestFirst(std::move(standings));
}

Standings EventStandings::OfAllLines() const {
    Standings standings;
    for (const QuestLineConfiguration* line : _lines) AddScores(standings, *line);
    return BestFirst(std::move(standings));
}

Standings EventStandings::OfAlliances(const Standings& players) {
    Standings standings;
    // Giving a player's whole sum to one alliance works because EntryOf enters all his lines of an
    // occurrence for the same one.
    for (const Standing& member : players) {
        if (member.AllianceId != 0) AddTo(standings, {nullptr, member.AllianceId, member.Score});
    }
    return BestFirst(std::move(standings));
}

Ranking EventStandings::RankingOf(const Standings& players, const ServerPlayer& player) {
    return RankingAt(players, std::ranges::find(players, &player, &Standing::Player));
}

Ranking EventStandings::RankingOf(const Standings& alliances, int32_t allianceId) {
    return RankingAt(alliances, std::ranges::find(alliances, allianceId, &Standing::AllianceId));
}

}  // namespace morvik
