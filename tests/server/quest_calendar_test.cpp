/*
 * Steps a clock through months of game time and checks which quest lines the calendar offers.
 * ActiveQuestsAt answers from the rules and a time alone, while ActiveQuestsOf also takes a
 * player's quest state. The tests begin what is on offer through BeginAll and then compare the two
 * answers, first under the same rules and then under changed ones. What has to stay stable is a
 * run: its id, quest line and end, even when the rules around it are replaced.
 */
#include "server/quests/quest_calendar.h"

#include <gtest/gtest.h>

#include <set>

#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/missions_configuration.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

TEST(QuestCalendar, AlwaysHasQuestsAndARunKeepsItsIdPlaceAndEnd) {
    const auto rules = SampleConfiguration();
    IndexedDictionary<int32_t, ActiveQuestLine> runs;
    OrderedSet<std::string> lines, dailies;
    // 190 days in steps of 20,000 seconds make 821 samples. As a step is shorter than a day, each
    // day is sampled at least four times, at shifting hours.
    for (int64_t time = 900'000'000; time < 900'000'000 + 190 * 86'400; time += 20'000) {
        const GetActiveQuestsResponse offer = ActiveQuestsAt(*rules, time);
        EXPECT_GE(offer.ActiveQuestLines.size(), 3u);
        EXPECT_TRUE(!offer.SpecialQuestLinePreview || offer.SpecialQuestLinePreview->StartTime > time);
        std::set<std::pair<std::string, QuestLineDifficulty>> difficulties;
        for (const ActiveQuestLine& line : offer.ActiveQuestLines) {
            const QuestLineConfiguration& shipped = *rules->Quests->GetQuestLineConfiguration(line.QuestLineId);
            // The first condition short-circuits, so lines without an event never enter the set.
            // For event lines, emplace reports false when the same pair of origin and difficulty
            // is already on at this moment.
            EXPECT_TRUE(!shipped.EventQuestLine() ||
                        difficulties.emplace(shipped.EventOrigin, shipped.Difficulty).second)
                << line.QuestLineId << " is on beside another one of its difficulty";
            EXPECT_GT(line.ExpirationTime, time);
            // The first sighting of a run is kept as the reference. Later samples with the same id
            // must agree with it, so an id may not be reused for another line, end or place on the
            // map.
            if (!runs.ContainsKey(line.Id)) runs.Add(line.Id, line);
            const ActiveQuestLine& first = runs.Item(line.Id);
            EXPECT_EQ(std::tie(line.QuestLineId, line.ExpirationTime, line.MapPositionIndex),
                      std::tie(first.QuestLineId, first.ExpirationTime, first.MapPositionIndex));
            lines.Add(line.QuestLineId);
        }
        for (const std::string& track : DailyMissionsAt(*rules, time).ActiveDailyMissionTracks) dailies.Add(track);
    }
    for (const auto* table :
         {&rules->Quests->QuestLines, &rules->Quests->ClassQuestLines, &rules->Quests->LegendsQuestLines}) {
        // The 190 days must be long enough for each line of the three tables to have had a turn,
        // monster islands excepted. A new line that comes round more rarely than that fails here.
        for (const auto& [id, line] : *table) EXPECT_TRUE(line->IsMonsterIsland() || lines.Contains(id)) << id;
    }
    EXPECT_EQ(dailies.Count(), rules->Missions->ChallengeSeasonDailyMissionTracks.Count());
}

// Skips lines the player already has progress in, so it can be called again with an overlapping
// offer. The new ones go into a single operation, which is handed straight to the quest state.
void BeginAll(QuestsState& player, const std::vector<ActiveQuestLine>& lines) {
    StartQuestLineOperation begin;
    for (const ActiveQuestLine& line : lines) {
        if (!player.HasProgress(line.Id))
            begin.ActiveQuestLineInfos.push_back({line.Id, line.QuestLineId, line.ExpirationTime});
    }
    player.StartQuestLine(begin);
}

TEST(QuestCalendar, IsTheSameForWhoeverHasBegunEverything) {
    const std::shared_ptr<GameProgress> player = PlayerAfterOnboarding();
    for (int64_t time = 900'000'000; time < 900'000'000 + 60 * 86'400; time += 20'000) {
        const GetActiveQuestsResponse offer = ActiveQuestsAt(*player->Config, time);
        // The comparison comes before BeginAll. At the first sample the player has begun nothing,
        // and from the second on he has begun all that was offered earlier. Comparing the written
        // JSON covers the whole answer, including the order of the lines.
        EXPECT_EQ(JsonHandler::Write(ActiveQuestsOf(*player->Quests, *player->Config, time)),
                  JsonHandler::Write(offer));
        BeginAll(*player->Quests, offer.ActiveQuestLines);
    }
}

// With twice as many lines the calendar draws others, and with one less it numbers them anew.
TEST(QuestCalendar, WhatAPlayerHasBegunStaysHisUnderNewRules) {
    const std::shared_ptr<GameProgress> player = PlayerAfterOnboarding();
    const std::vector<ActiveQuestLine> begun = ActiveQuestsAt(*player->Config, player->Time).ActiveQuestLines;
    BeginAll(*player->Quests, begun);
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    const JsonNode shipped = record.QuestsConfig.GetField("questLines");
    // Picks a line the player has not begun, so that dropping it leaves his own runs in the rules.
    // It is a reference into shipped, which the address comparison below relies on.
    const auto& goes = *std::ranges::find_if(shipped.Items(), [&](const JsonNode& line) {
        return std::ranges::count(begun, line.GetField("id").Str(), &ActiveQuestLine::QuestLineId) == 0;
    });
    // With N shipped lines the first pass yields 2N and the second N - 1. Both build from shipped
    // and not from the record, so the second pass does not inherit the doubled list.
    for (const bool isMore : {true, false}) {
        JsonNode lines = JsonNode::Array();
        for (const JsonNode& line : shipped.Items()) {
            if (isMore || &line != &goes) lines.Add(line);
            JsonNode another = line;
            another.SetField("id", JsonNode(std::string(line.GetField("id").Str()) + "_new"));
            if (isMore) lines.Add(another);
        }
        record.QuestsConfig.SetField("questLines", lines);
        const std::shared_ptr<const ClientConfig> newRules = record.Apply();
        const auto onOffer = ActiveQuestsOf(*player->Quests, newRules->Logic, player->Time).ActiveQuestLines;
        for (const ActiveQuestLine& line : begun) {
            const auto isIt = [&](const ActiveQuestLine& other) {
                return std::tie(other.Id, other.QuestLineId, other.ExpirationTime) ==
                       std::tie(line.Id, line.QuestLineId, line.ExpirationTime);
            };
            // Exactly one match: a begun run may neither vanish nor appear a second time beside
            // the calendar's own choice.
            EXPECT_EQ(std::ranges::count_if(onOffer, isIt), 1) << line.QuestLineId;
        }
        EXPECT_EQ(onOffer.size(), begun.size()) << "each took the place of another";
        // A day later something he has not begun must be on offer. Without this check, an answer
        // that merely repeated his begun runs for good would pass.
        const auto tomorrow = ActiveQuestsOf(*player->Quests, newRules->Logic, player->Time + 86'400).ActiveQuestLines;
        EXPECT_TRUE(
            std::ranges::any_of(tomorrow, [&](const auto& line) { return !player->Quests->HasProgress(line.Id); }));
    }
}

// Events, weapons and all: each goes on, with its place on the map, as another of its kind.
TEST(QuestCalendar, WhatAPlayerHasBegunGoesOnWhenItHasLeftTheRules) {
    const std::shared_ptr<GameProgress> player = PlayerAfterOnboarding(830'000'000);
    const std::vector<ActiveQuestLine> begun = ActiveQuestsAt(*player->Config, player->Time).ActiveQuestLines;
    BeginAll(*player->Quests, begun);
    for (const ActiveQuestLine& line : begun) {
        SCOPED_TRACE(line.QuestLineId);
        const QuestLineConfiguration& own = *player->Config->Quests->GetQuestLineConfiguration(line.QuestLineId);
        // Takes away one line at a time, always from the player's own rules, so the other begun
        // lines still exist in each round.
        const auto newRules = RulesWithoutQuestLines({line.QuestLineId});
        const auto* const another = newRules->Quests->LineOf(*player->Quests->GetProgress(line.Id));
        // No replacement is accepted for one difficulty alone. For that line there is nothing
        // further to compare, and another must not be dereferenced below.
        if (!another) {
            EXPECT_EQ(own.Difficulty, QuestLineDifficulty::RecurringRare) << "the only kind with a single line";
            continue;
        }
        EXPECT_EQ(std::tie(another->Difficulty, another->EventOrigin), std::tie(own.Difficulty, own.EventOrigin));
        const auto onOffer = ActiveQuestsOf(*player->Quests, *newRules, player->Time).ActiveQuestLines;
        // The search goes by the id of the run, which survives, and not by the quest line id,
        // which is now that of the replacement. The end must still be the one from the day he
        // began.
        const auto found = std::ranges::find(onOffer, line.Id, &ActiveQuestLine::Id);
        ASSERT_NE(found, onOffer.end());
        EXPECT_EQ(std::tie(found->QuestLineId, found->ExpirationTime), std::tie(another->Id, line.ExpirationTime));
        EXPECT_EQ(onOffer.size(), begun.size());
    }
}

}  // namespace
}  // namespace morvik
