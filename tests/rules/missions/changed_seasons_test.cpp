/*
 * Lets a player join a season with bundle and points, replaces the rules while it runs, and checks
 * how long it goes on, what begins after it and what is still paid. Days are counted from the
 * start of the joined season, which the constructor finds. The passing of time alone only ends a
 * season; a new one needs the start operation, which BeginWhatIsDue sends when it is allowed.
 * Standing sums up activity, bundle and points in a short text to compare.
 */
#include "rules/missions/mission_events.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_state.h"
#include "tests/rules/player_test.h"

// The calendar of the seasons changes while one runs, three days after it has begun.

namespace morvik {
namespace {

constexpr int64_t DayOfSeason = 86'400;

struct SeasonDays {  // counted from the start of the running one
    int32_t Start, End;
};

class ChangedSeasonsTest : public PlayerTest {
protected:
    ChangedSeasonsTest() {
        Do<CompleteTutorialOperation>(R"("tutorial": "Onboarding")");
        State().AddXp(100'000);
        // Waiting out the time left lands on the first moment of the next season, so the start
        // read after it is day 0. It has to be read before WaitUntilDay, which counts from it.
        Wait(Season().ChallengeTimeLeft());
        _start = Season().CurrentChallengeSeasonEntry()->StartTime();
        WaitUntilDay(3);
        Do<StartNewChallengeSeasonOperation>();
        Season().ActivateSeasonBundle({});
        State().Profile->AvatarValorFrameShown = true;
        State().AddChallengeSeasonPoints(100);
    }

    ChallengeSeasonState& Season() { return *State().ChallengeSeason; }
    void WaitUntilDay(int32_t day) { Wait(_start + day * DayOfSeason - State().Time); }

    void ChangeSeasons(const std::vector<SeasonDays>& seasons, bool houseRules = true) {
        std::string entries;
        for (const auto& [start, end] : seasons) {
            entries += (entries.empty() ? "" : ", ") +
                       std::string(R"({"occurrenceId": "x", "challengeSeasonId": "regular")") + R"(, "startTime": )" +
                       std::to_string(_start + start * DayOfSeason) + R"(, "endTime": )" +
                       std::to_string(_start + end * DayOfSeason) + "}";
        }
        const auto rules =
            ConfigurationWith((R"({"challengeSeasons": {"recurringChallengeSeasons": {"challengeSeasonsEntries": [[)" +
                               entries + R"(]]}}, "houseRules": [)" + (houseRules ? "true]}" : "false]}"))
                                  .c_str());
        // Init fits the live state to the new rules. A Reload under the same rules must then
        // change nothing, so each change of the calendar is also checked for giving the same state
        // both ways.
        State().Init(rules, false);
        const JsonNode live = JsonHandler::Write(State());
        Reload(rules);
        EXPECT_TRUE(JsonHandler::Write(State()) == live);
    }
    // As the base does whenever it is seen.
    void BeginWhatIsDue() {
        if (Season().CanStartNewChallengeSeason()) Do<StartNewChallengeSeasonOperation>();
    }
    std::string Standing() {
        const std::string activity = Season().IsChallengeSeasonActive() ? "on" : "over";
        return activity + (Season().SeasonBundlePurchased ? ", bundle, " : ", ") +
               std::to_string(Season().PointsEarned);
    }

private:
    int64_t _start = 0;
};

struct SeasonChange {
    // Becomes part of the test's name, where GoogleTest takes only letters, digits and
    // underscores.
    const char* Name;
    std::vector<SeasonDays> Seasons;
    int32_t End;  // the day on which the running one is over by now
};

class RunningSeasonTest : public ChangedSeasonsTest, public testing::WithParamInterface<SeasonChange> {};

// Each row holds the new calendar and the day on which the joined season is over. In
// AllLaterThanNow it is moved to days 7 to 35, and though the player stands on day 3 he keeps it
// until 35. In OverAtOnce its new end, day 2, has already passed, so it is over on day 3. In
// TakenOut no entry is left for it, and it still runs until 28.
INSTANTIATE_TEST_SUITE_P(All, RunningSeasonTest,
                         testing::ValuesIn<SeasonChange>({
                             {"Unchanged", {{-28, 0}, {0, 28}, {28, 56}}, 28},
                             {"OutOfOrder", {{0, 28}, {-28, 0}, {28, 56}}, 28},
                             {"AllADayLater", {{-27, 1}, {1, 29}, {29, 57}}, 29},
                             {"AllLaterThanNow", {{-21, 7}, {7, 35}, {35, 63}}, 35},
                             {"AllEarlier", {{-30, -2}, {-2, 26}, {26, 54}}, 26},
                             {"OnlyThisOneLaterThanNow", {{-28, 0}, {20, 28}, {28, 56}}, 28},
                             {"Longer", {{-28, 0}, {0, 40}, {40, 68}}, 40},
                             {"OverAtOnce", {{-28, 0}, {0, 2}, {28, 56}}, 3},
                             {"TakenOut", {{-28, 0}, {28, 56}}, 28},
                             {"TheNextBeginsWhileItRuns", {{-28, 0}, {0, 28}, {10, 38}}, 10},
                         }),
                         [](const auto& change) { return change.param.Name; });

TEST_P(RunningSeasonTest, GoesOnWithItsPassUntilItEndsOrTheNextBegins) {
    ChangeSeasons(GetParam().Seasons);
    for (int32_t day = 3; day < GetParam().End; day++) {
        WaitUntilDay(day);
        ASSERT_EQ(Standing(), "on, bundle, 100") << "before day " << day;
        EXPECT_TRUE(Season().FindCurrentSeasonPassEntry(ShopLogic::SeasonPassProductId));
        // Called on each day although nothing is due yet: it must not start another season, which
        // would reset the points and take the bundle away.
        BeginWhatIsDue();
        ASSERT_EQ(Standing(), "on, bundle, 100") << "on day " << day;
        EXPECT_TRUE(State().ValorFrameEnabledAndShown());
    }
    WaitUntilDay(GetParam().End);
    EXPECT_EQ(Standing(), "over, bundle, 100") << "its prizes can be claimed until the next begins";
    // The last entry of each row has to be the season that follows, whatever the order of the
    // others. In OverAtOnce that leaves a gap from day 3 to day 28.
    WaitUntilDay(GetParam().Seasons.back().Start);
    BeginWhatIsDue();
    EXPECT_EQ(Standing(), "on, 0");
    EXPECT_FALSE(DoWithSeed<ClaimPreviousChallengeSeasonRewardsOperation>(R"("seasonPassPurchased": true)")
                     .PremiumEntitiesReceived.empty());
}

TEST_F(ChangedSeasonsTest, ItComesBackWithTheCalendar) {
    ChangeSeasons({});
    EXPECT_FALSE(Season().IsChallengeSeasonAvailable());
    WaitUntilDay(5);
    // Points and bundle are back although the calendar was empty in between, so the state has to
    // keep them meanwhile.
    ChangeSeasons({{-28, 0}, {0, 28}});
    BeginWhatIsDue();
    EXPECT_EQ(Standing(), "on, bundle, 100");
}

TEST_F(ChangedSeasonsTest, ItRunsOutAndPaysThoughNobodyMayJoinAnyMore) {
    Reload(ConfigurationWith(R"({"challengeSeasons": {"requiredLevelToPlay": [100], "buttonShownAtLevel": [100]}})"));
    WaitUntilDay(10);
    EXPECT_EQ(Standing(), "on, bundle, 100");
    EXPECT_TRUE(Season().IsLevelEnoughToPlay() && Season().IsLevelEnoughToSeeButton());
    Reload(ConfigurationWith(R"({"challengeSeasons": {"enabled": [false]}})"));
    WaitUntilDay(27);
    EXPECT_EQ(Standing(), "on, bundle, 100");
    WaitUntilDay(30);
    BeginWhatIsDue();
    EXPECT_EQ(Standing(), "over, bundle, 100");
    EXPECT_GT(Season().UnclaimedMilestoneRewards(), 0);
}

TEST_F(ChangedSeasonsTest, WhoeverWasAwayForTwoSeasonsHasLeftHisOwn) {
    ChangeSeasons({{-27, 1}, {1, 29}, {29, 57}, {57, 85}});
    // His own season ended on day 29 and the one up to day 57 went by without him. On day 60 he
    // joins the third, and the earlier rewards can still be claimed.
    WaitUntilDay(60);
    BeginWhatIsDue();
    EXPECT_EQ(Standing(), "on, 0");
    EXPECT_TRUE(Season().CanClaimPreviousSeasonRewards());
}

TEST_F(ChangedSeasonsTest, ASeasonThatBeginsInTheMiddleOfADayHasMissionsOfThatDay) {
    // The dailies brought on day 3 would last until day 5, past the start of the next season on
    // day 4. Bringing the same track there must give one track again.
    const auto bringDailies = [&] {
        Do<UpdateChallengeSeasonDailyMissionsOperation>(
            R"("activeDailyMissionTracks": ["daily_battles"], "endTime": )" +
            std::to_string(State().Time + 2 * DayOfSeason));
        return State().Missions->ChallengeSeasonDailyMissions.Count();
    };
    ChangeSeasons({{0, 4}, {4, 32}});
    EXPECT_EQ(bringDailies(), 1);
    WaitUntilDay(4);
    BeginWhatIsDue();
    EXPECT_EQ(bringDailies(), 1);
}

// What was reached is paid by what stands in its place now.
TEST_F(ChangedSeasonsTest, AnotherPathPaysWhatTheFormerOwes) {
    State().AddChallengeSeasonPoints(400);  // 500 reach the first five milestones
    WaitUntilDay(28);
    BeginWhatIsDue();
    // Has no opening brace, so that it can follow either the houseRules field or a bare brace.
    const std::string path = R"("challengeSeasons": {
        "uniqueChallengeSeasons": [[{"id": "regular", "path": "short", "fixedMissions": "regular"}]],
        "challengeSeasonPaths": [[{"id": "short", "milestones": [
            {"requiredPoints": 100, "freeReward": {"type": "Gold", "amount": 1}, "premiumReward": {"type": "Gold", "amount": 10}},
            {"requiredPoints": 320, "premiumReward": {"type": "Gold", "amount": 100}}]}]]}})";
    Reload(ConfigurationWith((R"({"houseRules": [false], )" + path).c_str()));
    EXPECT_FALSE(Season().CanClaimPreviousSeasonRewards()) << "other servers would refuse it";
    Reload(ConfigurationWith(("{" + path).c_str()));
    const int32_t gems = State().Gold;
    const auto claim = DoWithSeed<ClaimPreviousChallengeSeasonRewardsOperation>(R"("seasonPassPurchased": true)");
    // All five milestones reached are paid by the two that are there now. The one at 320 has no
    // free reward, so the free gold is 5 times 1; the premium gold is 3 times 10 and 2 times 100,
    // which makes 235 in all.
    EXPECT_EQ(State().Gold, gems + 5 * 1 + 3 * 10 + 2 * 100);
}

TEST_F(ChangedSeasonsTest, FinishedMissionsArePaidThoughTheirTrackIsShorterOrGone) {
    for (const char* const track : {"season_battles", "season_battles", "season_raids"})
        State().Missions->ChallengeSeasonFixedMissions.Item(track)->AdvanceMissionTrackIfNeeded(true, true);
    State().Missions->ChallengeSeasonFixedMissions.Item("season_battles")->ActiveMission->SetCurrentAmount(1);
    Reload(ConfigurationWith(R"({"missions": {"challengeSeasonMissionTracks": [[
        {"id": "season_battles", "missions": [{"id": "1", "icon": "", "goal": "GainXp", "goalAmount": 1, "entities": [],
                                               "challengeSeasonPointsReward": 7}]}]]}})"));
    State().Missions->ProcessEvent(OpenWantedMissionChestEvent());
    EXPECT_EQ(Season().UnclaimedChallenges(), 2);
    for (const std::string track : {"season_battles", "season_battles", "season_raids"}) {
        Do<CollectChallengeSeasonMissionPointsOperation>(R"("type": "Fixed", "invokedByPlayer": true, "trackId": ")" +
                                                         track + '"');
    }
    // Each of the three finished missions pays the 7 points of the one mission that is left, even
    // the one from season_raids, whose track has gone: 100 + 21 = 121.
    EXPECT_EQ(Season().PointsEarned, 100 + 3 * 7);
    EXPECT_EQ(Season().UnclaimedChallenges(), 0);
}

// Its rewards are kept as those of the last that the calendar still has from before it. The day that has begun ends
// first.
TEST_F(ChangedSeasonsTest, OnOtherServersASeasonThatWasMovedIsAnother) {
    const int64_t endOfDay = State().Missions->ChallengeSeasonDailyMissionsEndTime = State().Time + 3600;
    // The season that is running when a round begins started on day 0, then 1, then 2. Round one
    // has no entry from before 0, round two has {0, 1} from before 1, and in round three {-1, 27}
    // itself begins before 2. So only the last two have rewards to claim.
    for (const auto& [seasons, hasEarlier] : {std::pair(std::vector<SeasonDays>{{1, 29}}, false),
                                              {std::vector<SeasonDays>{{0, 1}, {2, 30}}, true},
                                              {std::vector<SeasonDays>{{-1, 27}}, true}}) {
        ChangeSeasons(seasons, false);
        EXPECT_FALSE(Season().IsChallengeSeasonActive());
        BeginWhatIsDue();
        EXPECT_EQ(Standing(), "on, 0");
        EXPECT_EQ(Season().CanClaimPreviousSeasonRewards(), hasEarlier);
        EXPECT_EQ(State().Missions->ChallengeSeasonDailyMissionsEndTime, endOfDay);
        State().AddChallengeSeasonPoints(100);
    }
}

TEST_F(ChangedSeasonsTest, AMissionThatAsksForLessThanWasDoneIsFinished) {
    const auto battles = [&]() -> const ChallengeSeasonMissionTrackState& {
        return *State().Missions->ChallengeSeasonFixedMissions.Item("season_battles");
    };
    battles().ActiveMission->SetCurrentAmount(battles().ActiveMission->GoalAmount() - 1);
    Reload(ConfigurationWith(R"({"missions": {"challengeSeasonMissionTracks": [[
        {"id": "season_battles", "missions": [{"id": "1", "icon": "", "goal": "PlayPveBattles", "goalAmount": 1, "entities": [],
                                               "challengeSeasonPointsReward": 7}]}]]}})"));
    Wait(1);
    // The order matters: the other rules first leave the mission unfinished, then the house rules
    // finish it in the same state. The other way round it would be complete already.
    for (const bool keeps : {false, true}) {
        std::const_pointer_cast<LogicConfiguration>(State().Config)->HouseRules = keeps;
        State().Missions->ProcessEvent(OpenWantedMissionChestEvent());
        EXPECT_EQ(battles().CanCollect(), keeps) << "other servers leave it as it is";
    }
}

}  // namespace
}  // namespace morvik
