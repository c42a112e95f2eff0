#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "rules/events/event_definition.h"
#include "rules/events/event_scoring.h"
#include "rules/map/quests/quest_line_difficulty.h"

namespace morvik {

class QuestLineConfiguration;
class ServerPlayer;
class World;

// What one player has scored on one line.
class EventEntry {
public:
    std::string PlayerId;
    std::string QuestLineId;
    QuestLineDifficulty Difficulty = QuestLineDifficulty::None;
    int32_t AllianceId = 0;                          // at his first battle: the points stay there when he leaves
    std::vector<int32_t> Scores;                     // the best of each level
    std::shared_ptr<EventBattleScore> OfOpenBattle;  // one that is decided: it counts also if nobody comes back to it
    int32_t Wins = 0;                                // these two are counted for made-up players only
    int32_t Defeats = 0;
    bool HasLeft = false;  // that alliance, while the event ran
    bool IsLate = false;   // he gets his results after the others

    void Record(const EventBattleScore& score);  // only the best counts, so one that is seen twice does no harm

    MODEL(EventEntry)
};

// One occurrence in which somebody has fought.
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
    // By player, run and the rules he goes by. Not stored. Whoever still waits for those results has had to drop them,
    // and would again.
    std::set<std::tuple<std::string, std::string, int64_t, int32_t>> Sent;

    EventRun* Find(const GenericEventDefinition& event);
    const EventEntry* Find(const GenericEventDefinition& event, const std::string& playerId,
                           const std::string& questLineId);
    // A new one when he has none. Valid until the next is made.
    EventEntry& EntryOf(const GenericEventDefinition& event, const std::string& playerId,
                        const std::string& questLineId, int32_t allianceId);

    MODEL(EventLedger)
};

// Who stands where in one occurrence, now. Making one lets the made-up players fight the battles that they are behind.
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
    void KeepBoardsOfLostLines();
    void LetMadeUpPlayersCatchUp();
    const QuestLineConfiguration* PlayedLine(const EventEntry& entry) const;
    const QuestLineConfiguration* ScoredLine(const EventEntry& entry) const;
    void AddScores(Standings& standings, const QuestLineConfiguration& line) const;

    World& _world;
    const GenericEventDefinition& _event;
    std::vector<const QuestLineConfiguration*> _lines;
    std::vector<std::shared_ptr<const QuestLineConfiguration>> _lostLines;  // these are among them
};

}  // namespace morvik
