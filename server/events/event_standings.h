#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/events/event_definition.h"
#include "rules/events/event_scoring.h"

namespace morvik {

class QuestLineConfiguration;
class ServerPlayer;
class World;

// What one real player has scored on one line.
class EventEntry {
public:
    std::string PlayerId;
    std::string QuestLineId;
    int32_t AllianceId = 0;       // at his first battle: the points stay there when he leaves
    std::vector<int32_t> Scores;  // the best of each level

    MODEL(EventEntry)
};

// One occurrence in which a real player has fought.
class EventRun {
public:
    std::string EventId;
    int64_t StartTime = 0;
    bool Concluded = false;  // its results were sent
    std::vector<EventEntry> Entries;

    MODEL(EventRun)
};

class EventLedger {
public:
    std::vector<EventRun> Runs;

    EventRun* Find(const GenericEventDefinition& event);

    MODEL(EventLedger)
};

// Who stands where in one occurrence, now. Real players stand by their battles. Made-up ones fight none: they clear
// the levels that their team is strong enough for, one after the other as the event goes on, and the scoring table
// prices those.
class EventStandings {
public:
    struct Standing {
        ServerPlayer* Player = nullptr;  // none in the list of alliances
        int32_t AllianceId = 0;
        int32_t Score = 0;
    };
    using Standings = std::vector<Standing>;  // the best first, and only those who have scored

    EventStandings(World& world, const GenericEventDefinition& event);

    const std::vector<const QuestLineConfiguration*>& Lines() const { return _lines; }
    Standings OfLine(const QuestLineConfiguration& line) const;
    Standings OfAllLines() const;  // of an alliance event
    static Standings OfAlliances(const Standings& players);

    static Ranking RankingOf(const Standings& players, const ServerPlayer& player);
    static Ranking RankingOf(const Standings& alliances, int32_t allianceId);

private:
    void AddScores(Standings& standings, const QuestLineConfiguration& line) const;
    int32_t MadeUpScore(ServerPlayer& player, int32_t seed, const QuestLineConfiguration& line) const;

    World& _world;
    const GenericEventDefinition& _event;
    std::vector<const QuestLineConfiguration*> _lines;
};

}  // namespace morvik
