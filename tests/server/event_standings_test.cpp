#include "server/events/event_standings.h"

#include <gtest/gtest.h>

#include <map>

#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "server/game_server.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class EventServer {
public:
    explicit EventServer(const std::string& eventId)
        : Event(*World().Rules()->Events->GetFirstMatchingEvent([&](const auto& one) { return one.Id == eventId; },
                                                                _now)) {}

    morvik::World& World() { return _server.World(); }

    std::map<std::string, int32_t> ScoresAfter(int32_t percentOfEvent) {
        _now = Event.StartTime() + (Event.EndTime() - Event.StartTime()) * percentOfEvent / 100;
        std::map<std::string, int32_t> scores;
        for (const auto& standing : EventStandings(World(), Event).OfAllLines())
            scores[standing.Player->PlayerId] = standing.Score;
        return scores;
    }

private:
    ScratchFolder _folder;
    int64_t _now = 830'000'000;
    GameServer _server{{_folder.Path, "assets/rules", [this] { return _now; }}};

public:
    const GenericEventDefinition Event;
};

TEST(MadeUpContestants, TheirScoresGrowAndDoNotDependOnWhenAnybodyLooks) {
    EventServer watched("heist"), unwatched("heist");
    const auto early = watched.ScoresAfter(10);
    watched.ScoresAfter(40);
    const auto last = watched.ScoresAfter(100);

    ASSERT_GT(early.size(), 20u);
    for (const auto& [id, score] : early) EXPECT_GE(last.at(id), score);
    EXPECT_NE(early, last);
    EXPECT_EQ(unwatched.ScoresAfter(100), last);
    EXPECT_EQ(watched.ScoresAfter(150), last);
}

TEST(MadeUpContestants, EveryScoredEventIsFoughtWithWinsAndDefeats) {
    for (const char* id : {"heist", "mercenary", "masterwork", "allops", "zombie", "music"}) {
        EventServer server(id);
        server.ScoresAfter(100);
        int32_t wins = 0, defeats = 0;
        for (const EventEntry& entry : Present(server.World().Shared<EventLedger>().Find(server.Event)).Entries) {
            wins += entry.Wins;
            defeats += entry.Defeats;
        }
        EXPECT_GT(wins, 30) << id;
        EXPECT_GT(defeats, 0) << id;
    }
}

// Its battles give a real player no points either.
TEST(MadeUpContestants, NobodyScoresInTheCostumeEvent) {
    EXPECT_TRUE(EventServer("RecurringCostume").ScoresAfter(50).empty());
}

}  // namespace
}  // namespace morvik
