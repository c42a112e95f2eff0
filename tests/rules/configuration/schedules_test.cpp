/*
 * Feeds a table of made-up schedule kinds to the global schedules and checks the order, end times
 * and enabled switch that come out. The table's functions read two vectors at namespace scope, so
 * whoever changes one has to call Init again. The last two tests need no fixture: they ask an
 * entry, or a plain list of entries, what is in view or has begun at a given second.
 */
#include "rules/configuration/schedules.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "rules/configuration/logic_configuration.h"

namespace morvik {
namespace {

using Type = RecurringScheduleType;

class Entry : public ScheduleEntry {
public:
    Entry(const char* identifier, int64_t start, int64_t end) : _identifier(identifier), _start(start), _end(end) {}
    std::string Identifier() const override { return _identifier; }
    int64_t StartTime() const override { return _start; }
    int64_t EndTime() const override { return _end; }

private:
    std::string _identifier;
    int64_t _start;
    int64_t _end;
};

// The functions in Kinds capture nothing, so what they gather has to live out here. The fixture's
// constructor refills both before each test.
std::vector<Entry> Raids, Offers;

// SeasonalEvents is a kind that is switched off, and Offer one that depends on the rules. Costume
// has no row, so asking for it throws.
constexpr ScheduleKind Kinds[] = {
    {Type::RaidSeason,
     [](auto&, auto& add) {
         for (Entry& entry : Raids) add(entry);
     },
     [](auto&) { return true; }},
    {Type::SeasonalEvents, [](auto&, auto&) {}, [](auto&) { return false; }},
    {Type::Offer,
     [](auto&, auto& add) {
         for (Entry& entry : Offers) add(entry);
     },
     [](auto& rules) { return rules.InitialGemAmount > 0; }},
};

class SchedulesTest : public testing::Test {
protected:
    SchedulesTest() {
        Raids = {{"raid 2", 200, 300}, {"raid 1", 100, 200}};
        Offers = {{"offer", 100, 150}, {"b", 200, 300}, {"a", 200, 300}};
        _rules.InitialGemAmount = 1;
        _schedules.Init(_rules, Kinds);
    }
    std::vector<std::string> Order() const {
        std::vector<std::string> order;
        for (const ScheduleEntry* entry : _schedules.GetAllRecurringSchedules()) order.push_back(entry->Identifier());
        return order;
    }

    LogicConfiguration _rules;
    SchedulesGlobalConfiguration _schedules;
};

TEST_F(SchedulesTest, GathersAnewInOrderOfTime) {
    // Entries are added out of order and come back sorted by start. The offers at 200 also share
    // their end, yet "a" precedes "b", which was added first.
    EXPECT_THAT(Order(), testing::ElementsAre("offer", "raid 1", "a", "b", "raid 2"));
    Raids.clear();
    _schedules.Init(_rules, Kinds);
    EXPECT_THAT(Order(), testing::ElementsAre("offer", "a", "b"));
    EXPECT_EQ(_schedules.GetLastEndTime(Type::RaidSeason), 0);
}

TEST_F(SchedulesTest, TellsWhenTheEnabledKindsEnd) {
    Raids.pop_back();
    Raids[0] = {"raid", 1, 250};
    _schedules.Init(_rules, Kinds);
    const auto endTimes = _schedules.GetSchedulesEndTimes();
    // RaidSeason ends at 250 and Offer at 300, the latest of its three ends; SeasonalEvents is
    // switched off and left out.
    EXPECT_EQ(endTimes.Count(), 2);
    const auto first = [&](const std::vector<Type>& excluded) {
        const auto found = SchedulesGlobalConfiguration::GetFirstExpiringSchedule(endTimes, excluded);
        return found ? NameOf(found->Key) + " " + std::to_string(found->Value) : "none";
    };
    EXPECT_EQ(first({}), "RaidSeason 250");
    EXPECT_EQ(first({Type::RaidSeason}), "Offer 300");
    EXPECT_EQ(first({Type::RaidSeason, Type::Offer}), "none");
    // No Init follows: the switch is asked of the rules at each call, so they have to outlive the
    // schedules.
    _rules.InitialGemAmount = 0;
    EXPECT_FALSE(_schedules.IsScheduleEnabled(Type::Offer));
    EXPECT_THROW(_schedules.IsScheduleEnabled(Type::Costume), ArgumentException);
}

TEST(ScheduleEntry, StaysInViewForSomeDays) {
    constexpr int64_t Day = 86400;
    const Entry entry("event", 10 * Day, 12 * Day);
    // The start itself is not yet in view, but the end plus the given days still is: 12 and 1 make
    // 13, and a second later it is over.
    EXPECT_FALSE(entry.EndedRecentlyOrInProgress(10 * Day, 1));
    EXPECT_TRUE(entry.EndedRecentlyOrInProgress(11 * Day, 0));
    EXPECT_TRUE(entry.EndedRecentlyOrInProgress(13 * Day, 1));
    EXPECT_FALSE(entry.EndedRecentlyOrInProgress(13 * Day + 1, 1));
}

// Seasons of 100 seconds follow each other, and new rules change the calendar while the second one runs.
TEST(ScheduleEntry, IsFoundAgainWhereverItWasMoved) {
    const Entry last("1", 0, 100), next("3", 200, 300);
    for (const auto& [calendar, found] : {
             std::pair(std::vector{last, Entry("2", 100, 200), next}, "2"),
             {{last, Entry("2", 101, 201), next}, "2"},
             {{last, Entry("2", 185, 200), next}, "2"},  // late, and shorter
             {{last, Entry("2", 60, 160), next}, "2"},
             {{Entry("1", 30, 130), Entry("2", 130, 230), Entry("3", 230, 330)}, "2"},
             {{Entry("1", -30, 70), Entry("2", 70, 170), Entry("3", 170, 270)}, "2"},
             {{Entry("3", 170, 270), Entry("2", 70, 170), Entry("1", -30, 70)}, "2"},
             {{Entry("2", 130, 230)}, "2"},
             {{last, next}, "none"},                                  // it was taken out, and the next one is another
             {{Entry("3", 200, 310), Entry("4", 310, 420)}, "none"},  // nor is the past remembered, and months differ
             {{last}, "none"},
             {{}, "none"},
         }) {
        // Entry "2" began at 100 in the old calendar. Only that second is passed on, not its name
        // or its place in the list.
        const Entry* entry = FindBegunAt(100, calendar, [](const Entry&) { return true; });
        EXPECT_EQ(entry ? entry->Identifier() : "none", found) << calendar.size();
    }
}

}  // namespace
}  // namespace morvik
