/*
 * The names of shipped content are checked against the language tables. One test gathers the text
 * keys for the ids in the sample configuration and then looks each of them up in English; the
 * other goes through the languages and compares the names that a quest line and its event get.
 * Both need the engine before they load anything, and the loaded language is shared by the
 * process.
 */
#include <gtest/gtest.h>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "engine/engine.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

TEST(ShippedNames, ProvincesQuestsMissionsAndAvatarsHaveThem) {
    using namespace Language;
    engine::InitializeEngine();
    Load(LanguageType::English);
    const auto rules = SampleConfiguration();
    // Keys are gathered first and checked in one loop, so that a run reports every absent name and
    // not just the first.
    std::vector<std::string> keys;

    for (const auto& [id, province] : rules->Map->AllProvinces) keys.push_back(GetProvinceNameKey(id));
    const QuestsConfiguration& quests = *rules->Quests;
    for (const auto* table : {&quests.QuestLines, &quests.ClassQuestLines, &quests.LegendsQuestLines}) {
        for (const auto& [id, line] : *table) keys.push_back(GetQuestNameKey(id));
    }
    const MissionsConfiguration& missions = *rules->Missions;
    for (const auto& [id, track] : missions.MissionTracks) {
        for (const MissionDefinition& mission : track->Missions) keys.push_back(GetMissionNameKey(mission.Id));
    }
    for (const auto* table : {&missions.MissionTracks, &missions.ChallengeSeasonMissionTracks}) {
        // The goal is looked up for the first mission alone, so a track must not be empty.
        for (const auto& [id, track] : *table) keys.push_back(GetMissionGoalKey(track->Missions.front()));
    }
    for (const auto& [id, wanted] : missions.WantedMissions) keys.push_back(GetMissionNameKey(wanted->Mission.Id));
    for (const auto& [id, mission] : missions.QuestMissions) keys.push_back(GetQuestMissionNameKey(id));
    for (const auto& [id, avatar] : rules->Profile->Avatars) keys.push_back(GetAvatarNameKey(id));
    for (const auto& [id, ground] : rules->Profile->AvatarBackgrounds) keys.push_back(GetAvatarBackgroundNameKey(id));
    for (const auto& [id, pin] : rules->Profile->AvatarPins) keys.push_back(GetAvatarPinNameKey(id));

    // A name that depends on a quantity has no text under the bare key, only under its plural
    // forms, hence the look at #1.
    for (const std::string& key : keys) EXPECT_TRUE(HasText(key) || HasText(key + "#1")) << key;
}

// The map shows its line, and every other screen the event. Hordes have names of their own.
TEST(ShippedNames, AnEventHasOneNameWhereverItStands) {
    using namespace Language;
    engine::InitializeEngine();
    const auto rules = SampleConfiguration();
    for (const LocaleMapping& language : OrderedLanguageLocaleMapping()) {
        Load(language.Type);
        for (const auto* table : {&rules->Quests->QuestLines, &rules->Quests->LegendsQuestLines}) {
            for (const auto& [id, line] : *table) {
                // Lines without an event have no second name to agree with.
                if (!line->EventQuestLine() || line->IsMonsterIsland()) continue;
                EXPECT_EQ(GetText(GetQuestNameKey(id)), GetText(GetEventNameKey(line->EventOrigin)))
                    << id << " in " << language.Name;
            }
        }
    }
    // Later tests in this process would otherwise start in the last language of the list.
    Load(LanguageType::English);
}

}  // namespace
}  // namespace morvik
