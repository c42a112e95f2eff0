#include "server/quests/quest_calendar.h"

#include <gtest/gtest.h>

#include <set>

#include "rules/map/quests/quests_configuration.h"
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

}  // namespace
}  // namespace morvik
