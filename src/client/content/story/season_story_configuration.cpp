#include "client/content/story/season_story_configuration.h"

#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"

namespace morvik {

FIELD_STRUCT_FIELDS(SeasonStorySteps) = {FIELD(LevelId), FIELD(Trigger), FIELD(Steps)};
DATA_FILE_FIELDS(SeasonStoryConfiguration) = {FIELD(SeasonStories)};

std::shared_ptr<const SeasonStoryConfiguration> SeasonStoryConfiguration::Of(MapSeasons season) {
    auto stories = engine::Assets::Load<SeasonStoryConfiguration>("Configuration/Story" + NameOf(season) + "Config");
    if (!stories) throw GameLogicException("Unknown season " + NameOf(season));
    return stories;
}

const SeasonStorySteps* SeasonStoryConfiguration::GetStory(const LevelId& levelId, SeasonStoryTrigger trigger) const {
    const SeasonStorySteps* found = nullptr;
    for (const SeasonStorySteps& story : SeasonStories) {
        if (story.LevelId != levelId || story.Trigger != trigger) continue;
        if (found) throw InvalidOperationException("More than one story for " + levelId.ToString() + " at " + NameOf(trigger));
        found = &story;
    }
    return found;
}

}  // namespace morvik
