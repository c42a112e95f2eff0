/*
 * Checks the scores that the server makes up for its invented players in scored events, and the
 * pay of an alliance event. A small helper owns a server and one event, moves the time to a share
 * of that event's length and collects the standings as they are then. Two servers, or two looks at
 * one, can thus be compared. The later tests read the EventLedger or write to it directly.
 */
#include "server/events/event_standings.h"

#include <gtest/gtest.h>

#include <map>

#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "server/alliance/alliances.h"
#include "server/game_server.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class EventServer {
public:
    // Uses World() and Now while the object is still being built, which works because Event is
    // declared after both of them.
    explicit EventServer(const std::string& eventId)
        : Event(*World().Rules()->Events->GetFirstMatchingEvent([&](const auto& one) { return one.Id == eventId; },
                                                                Now)) {}

    morvik::World& World() { return Server.World(); }

    std::map<std::string, int32_t> ScoresAfter(int32_t percentOfEvent) {
        // Multiplies before it divides, since whole numbers would turn a share below 100 percent
        // into 0. At 150 the time lies half an event's length past the end.
        Now = Event.StartTime() + (Event.EndTime() - Event.StartTime()) * percentOfEvent / 100;
        std::map<std::string, int32_t> scores;
        for (const auto& standing : EventStandings(World(), Event).OfAllLines())
            scores[standing.Player->PlayerId] = standing.Score;
        return scores;
    }

    const ScratchFolder Folder;
    int64_t Now = 830'000'000;
    GameServer Server{{Folder.Path, "assets/rules", [this] { return Now; }}};
    const GenericEventDefinition Event;
};

TEST(MadeUpContestants, TheirScoresGrowAndDoNotDependOnWhenAnybodyLooks) {
    EventServer watched("heist"), unwatched("heist");
    const auto early = watched.ScoresAfter(10);
    // The result is dropped: what matters is that somebody looked in the middle, which must not
    // change the final scores.
    watched.ScoresAfter(40);
    const auto last = watched.ScoresAfter(100);

    ASSERT_GT(early.size(), 20u);
    for (const auto& [id, score] : early) EXPECT_GE(last.at(id), score);
    EXPECT_NE(early, last);
    // Comparing the maps needs the same player ids on both servers, so the invented players must
    // come out alike too.
    EXPECT_EQ(unwatched.ScoresAfter(100), last);
    // Nothing is added once the event has ended.
    EXPECT_EQ(watched.ScoresAfter(150), last);
}

TEST(MadeUpContestants, EveryScoredEventIsFoughtWithWinsAndDefeats) {
    for (const char* id : {"heist", "mercenary", "masterwork", "allops", "zombie", "music"}) {
        EventServer server(id);
        // Called for its effect: it moves time to the end and works out the standings before the
        // ledger is read.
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

TEST(MadeUpContestants, WhoeverAPlayerJoinsFightsBesideHim) {
    EventServer server("allops");
    World& world = server.World();
    Alliances alliances(world);
    const int32_t distant = alliances.All().back()->Id;
    const auto scoreOfAlliance = [&] {
        const EventStandings standings(world, server.Event);
        return EventStandings::RankingOf(EventStandings::OfAlliances(standings.OfAllLines()), distant).Score;
    };
    // The time stays here for both looks, so the points that appear after the player joins cannot
    // come from time passing.
    server.Now = (server.Event.StartTime() + server.Event.EndTime()) / 2;
    EXPECT_LE(scoreOfAlliance(), 0);

    const TestPlayer client(server.Server, server.Now);
    alliances.Admit(*alliances.All().back(),
                    **std::ranges::find(world.Players(), client.DeviceId, &ServerPlayer::DeviceId));
    EXPECT_GT(scoreOfAlliance(), 0);
}

// Its battles give a real player no points either.
TEST(MadeUpContestants, NobodyScoresInTheCostumeEvent) {
    EXPECT_TRUE(EventServer("RecurringCostume").ScoresAfter(50).empty());
}

TEST(AllianceEvent, PaysWhoeverHasStayedToTheEndThoughHeLeavesBeforeThePay) {
    EventServer server("allops");
    World& world = server.World();
    const GenericEventDefinition& event = server.Event;
    int64_t& now = server.Now;
    const TestPlayer loyal(server.Server, now), fickle(server.Server, now);
    now = event.StartTime() + 1;
    const std::string line = EventStandings(world, event).Lines().front()->Id;
    Alliances alliances(world);
    AllianceRecord& alliance = *alliances.All().front();
    const auto find = [&](const TestPlayer& client) -> ServerPlayer& {
        return **std::ranges::find(world.Players(), client.DeviceId, &ServerPlayer::DeviceId);
    };
    for (const TestPlayer* client : {&loyal, &fickle}) {
        alliances.Admit(alliance, find(*client));
        // Both get the same 50,000 points straight in the ledger, so the difference in pay can
        // come from the time of leaving alone.
        world.Shared<EventLedger>().EntryOf(event, find(*client).PlayerId, line, alliance.Id).Scores = {50'000};
    }

    // One leaves a second before the end, the other at the very second of it, and that already
    // counts as having stayed.
    now = event.EndTime() - 1;
    alliances.Dismiss(alliance, find(fickle));
    now = event.EndTime();
    alliances.Dismiss(alliance, find(loyal));
    now = event.QuarantineEndTime;
    server.Server.Tick();
    for (const auto& [client, isPaid] : {std::pair(&loyal, true), {&fickle, false}}) {
        // The cast to a reference throws if the last thing sent is something else.
        const auto& results = dynamic_cast<const ApplyAllianceEventFinalResultsPendingOperation&>(
            *find(*client).PendingOperations.back());
        EXPECT_EQ(results.AllianceRank > 0, isPaid);
        // The one who left early loses the alliance's rank but keeps a global one.
        EXPECT_GT(results.GlobalRank, 0);
    }
}

}  // namespace
}  // namespace morvik
