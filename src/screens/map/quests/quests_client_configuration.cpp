/*
 * Supplies the pictures, stories and positions that the quest map uses for its quest lines. Once
 * the data is loaded, OnLoaded gives unnamed story steps their ids, and GetQuestLineClientData
 * then finds the entry for a line.
 */
#include "screens/map/quests/quests_client_configuration.h"

#include "core/support/string_utils.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "rules/map/quests/quests_configuration.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// A step's text is found by its id: "ghost_town.start.0".
void NameStorySteps(std::vector<StoryStep>& story, const std::string& prefix) {
    for (size_t i = 0; i < story.size(); i++) {
        story[i].Type = StoryStepType::QuestStory;
        // An id from the data is kept. The number is the step's place in the whole story, so an
        // unnamed step after a named first one still ends in 1.
        if (story[i].Id.empty()) story[i].Id = prefix + std::to_string(i);
    }
}

}  // namespace

FIELD_STRUCT_FIELDS(QuestlineClientData) = {FIELD(Image),      FIELD(MissionBarColor), FIELD(FeaturedEntity),
                                            FIELD(ImageScale), FIELD(StartStory),      FIELD(EndStory)};

SpriteRef QuestlineClientData::GetImage() const { return CommonIcons::OrPlaceholder(Image); }

DATA_FILE_FIELDS(QuestsClientConfiguration) = {FIELD(QuestlinesClientData), FIELD(MapSpawnPoints),
                                               FIELD(ClassQuestSpawnPoint)};

void QuestsClientConfiguration::OnLoaded() {
    for (auto& [id, data] : QuestlinesClientData) {
        NameStorySteps(data.StartStory, id + ".start.");
        NameStorySteps(data.EndStory, id + ".end.");
    }
}

const QuestlineClientData& QuestsClientConfiguration::GetQuestLineClientData(
    const QuestLineConfiguration& questLineConfig) const {
    // Static, so that the reference returned for a line without data stays valid.
    static const QuestlineClientData None;
    // Keys for events are in lower case, so the origin is lowered first; the line's own id is
    // looked up unchanged.
    const QuestlineClientData* data =
        FindClientData(QuestlinesClientData, StringUtils::ToLowerInvariant(questLineConfig.EventOrigin));
    if (!data) data = FindClientData(QuestlinesClientData, questLineConfig.Id);
    return data ? *data : None;
}

}  // namespace morvik
