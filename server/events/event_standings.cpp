#include "server/events/event_standings.h"

#include <algorithm>
#include <numeric>

#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "server/alliance/alliances.h"
#include "server/world.h"

namespace morvik {

MODEL_MEMBERS(EventEntry) = {MEMBER(PlayerId), MEMBER(QuestLineId), MEMBER(AllianceId), MEMBER(Scores)};
MODEL_MEMBERS(EventRun) = {MEMBER(EventId), MEMBER(StartTime), MEMBER(Concluded), MEMBER(Entries)};
MODEL_MEMBERS(EventLedger) = {MEMBER(Runs)};

EventRun* EventLedger::Find(const GenericEventDefinition& event) {
    const auto found = std::ranges::find_if(
        Runs, [&](const EventRun& run) { return run.EventId == event.Id && run.StartTime == event.StartTime(); });
    return found == Runs.end() ? nullptr : &*found;
}

namespace {

using Standing = EventStandings::Standing;
using Standings = EventStandings::Standings;

constexpr int32_t TakingPartPerMil = 700;
constexpr int32_t CommonEnemiesOfALevel = 8;  // beside one boss

// The bonuses grow with how much stronger than needed the team is.
int32_t ScoreOfMadeUpVictory(const EventsScoringConfiguration& scoring, const QuestLineConfiguration& line,
                             int32_t level, int32_t strengthPerMil, IRandom& random) {
    const auto bonus = [&](int32_t most) {
        return most * (std::clamp(strengthPerMil - 650, 200, 750) + random.NextInt(-150, 150)) / 1000;
    };
    const int32_t points = CommonEnemiesOfALevel * scoring.CommonEnemyKillPoints + scoring.BossEnemyKillPoints;
    EventBattleScore score;
    score.KillScore = scoring.GetDifficultyBaseScoreMultiplierPerMil(
                          line.Difficulty, level * 1000 / static_cast<int32_t>(line.Quests.size())) *
                      points / 1000;
    score.TimeBonusIncrementPerMil = bonus(scoring.TimeBonusMaxIncrementPerMil) / 2;
    score.HealthRemainingBonusIncrementPerMil = bonus(scoring.HealthBonusMaxIncrementPerMil);
    score.MatchBonusIncrementPerMil = bonus(scoring.MatchBonusMaxIncrementPerMil);
    return score.TotalScore();
}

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

Ranking RankingAt(const Standings& standings, Standings::const_iterator place) {
    return place == standings.end() ? Ranking::Unranked()
                                    : Ranking{static_cast<int32_t>(place - standings.begin()) + 1, place->Score};
}

}  // namespace

EventStandings::EventStandings(World& world, const GenericEventDefinition& event) : _world(world), _event(event) {
    Alliances(world).All();
    for (const auto& line : world.Rules()->Quests->QuestLines.Values()) {
        if (line->EventOrigin == event.Id) _lines.push_back(line.get());
    }
}

// The same at every asking, and it only grows.
int32_t EventStandings::MadeUpScore(ServerPlayer& player, int32_t seed, const QuestLineConfiguration& line) const {
    DeterministicRandom random = DeterministicRandom::WithSeed(seed * 1'000'003);
    if (!random.NextBool(TakingPartPerMil)) return 0;
    const int64_t duration = _event.EndTime() - _event.StartTime();
    const int64_t secondsForAll = std::max<int64_t>(duration * random.NextInt(150, 900) / 1000, 1);
    const int64_t played = std::clamp<int64_t>(_world.Now() - _event.StartTime(), 0, duration);
    const int64_t levels =
        std::min<int64_t>(1 + played * std::ssize(line.Quests) / secondsForAll, std::ssize(line.Quests));
    const auto& heroes = *_world.StateOf(player).Heroes;
    const int32_t power = heroes.GetTeamPower(heroes.GetMainDefenseTeam());

    int32_t total = 0;
    for (int32_t level = 0; level < levels; level++) {
        const int32_t strengthPerMil = power * 1000 / std::max(line.Quests[level].RecommendedTeamPower, 1);
        if (strengthPerMil < 750) break;
        total += ScoreOfMadeUpVictory(_world.Rules()->Events->EventsScoring, line, level, strengthPerMil, random);
    }
    return total;
}

void EventStandings::AddScores(Standings& standings, const QuestLineConfiguration& line) const {
    const Alliances alliances(_world);
    auto seed = static_cast<int32_t>(_event.StartTime() / 3600 + 100 * static_cast<int32_t>(line.Difficulty));
    for (ServerPlayer* player : _world.MadeUpPlayers()) {
        const AllianceRecord* alliance = alliances.Of(*player);
        seed++;
        if (_event.IsPlayerEligible(alliance))
            AddTo(standings, {player, alliance ? alliance->Id : 0, MadeUpScore(*player, seed, line)});
    }
    const EventRun* run = _world.Shared<EventLedger>().Find(_event);
    if (!run) return;
    for (const EventEntry& entry : run->Entries) {
        ServerPlayer* player = _world.FindPlayer(entry.PlayerId);
        if (player && entry.QuestLineId == line.Id)
            AddTo(standings, {player, entry.AllianceId, std::accumulate(entry.Scores.begin(), entry.Scores.end(), 0)});
    }
}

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
