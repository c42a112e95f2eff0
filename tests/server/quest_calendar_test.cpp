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
    for (int64_t time = 900'000'000; time < 900'000'000 + 190 * 86'400; time += 20'000) {
        const GetActiveQuestsResponse offer = ActiveQuestsAt(*rules, time);
        EXPECT_GE(offer.ActiveQuestLines.size(), 3u);
        EXPECT_TRUE(!offer.SpecialQuestLinePreview || offer.SpecialQuestLinePreview->StartTime > time);
        std::set<std::pair<std::string, QuestLineDifficulty>> difficulties;
        for (const ActiveQuestLine& line : offer.ActiveQuestLines) {
            const QuestLineConfiguration& shipped = *rules->Quests->GetQuestLineConfiguration(line.QuestLineId);
            EXPECT_TRUE(!shipped.EventQuestLine() ||
                        difficulties.emplace(shipped.EventOrigin, shipped.Difficulty).second)
                << line.QuestLineId << " is on beside another one of its difficulty";
            EXPECT_GT(line.ExpirationTime, time);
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
        for (const auto& [id, line] : *table) EXPECT_TRUE(line->IsMonsterIsland() || lines.Contains(id)) << id;
    }
    EXPECT_EQ(dailies.Count(), rules->Missions->ChallengeSeasonDailyMissionTracks.Count());
}

TEST(QuestCalendar, WhatAPlayerHasBegunStaysHisWhenNewRulesMoveTheLines) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    const auto& shipped = record.QuestsConfig.GetField("questLines").Items();
    JsonNode lines = JsonNode::Array();
    for (size_t i = 1; i < shipped.size(); i++) lines.Add(shipped[i]);
    record.QuestsConfig.SetField("questLines", lines);
    const std::shared_ptr<const ClientConfig> newRules = record.Apply();

    const std::shared_ptr<GameProgress> player = PlayerAfterOnboarding();
    StartQuestLineOperation begin;
    for (const ActiveQuestLine& line : ActiveQuestsAt(*player->Config, player->Time).ActiveQuestLines)
        begin.ActiveQuestLineInfos.push_back({line.Id, line.QuestLineId, line.ExpirationTime});
    begin.ActiveQuestLineInfos.pop_back();
    player->Apply(begin);

    OrderedSet<int32_t> ids;
    int32_t begun = 0;
    for (const ActiveQuestLine& line :
         ActiveQuestsOf(*player->Quests, newRules->Logic, player->Time).ActiveQuestLines) {
        EXPECT_TRUE(ids.Add(line.Id));
        const auto isIt = [&](const auto& info) { return info.ConfigId == line.QuestLineId; };
        const bool wasBegun = std::ranges::any_of(begin.ActiveQuestLineInfos, isIt);
        const QuestLineProgress* progress = player->Quests->GetProgress(line.Id);
        EXPECT_EQ(progress != nullptr, wasBegun) << line.QuestLineId;
        if (progress) {
            EXPECT_EQ(progress->ConfigId, line.QuestLineId);
        }
        begun += wasBegun;
    }
    EXPECT_GT(begun, 3);
}

}  // namespace
}  // namespace morvik
