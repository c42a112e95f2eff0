/*
 * Loads the stories of a season and finds them by level and trigger. On loading, OnLoaded writes a
 * description into the stories, and type and id into their steps, whatever the file says. GetStory
 * filters the result of GetAllStories and accepts one match at most. Both return pointers into
 * SeasonStories, which last no longer than the configuration.
 */
#include "client/content/story/season_story_configuration.h"

#include <algorithm>
#include <utility>

#include "core/support/string_utils.h"
#include "engine/assets/assets.h"
#include "engine/device/engine_log.h"
#include "engine/scene/field_types.h"

namespace morvik {

// Description is not read from the file, since OnLoaded makes it.
FIELD_STRUCT_FIELDS(SeasonStorySteps) = {FIELD(LevelId), FIELD(Trigger), FIELD(Steps)};
DATA_FILE_FIELDS(SeasonStoryConfiguration) = {FIELD(SeasonStories)};

std::shared_ptr<const SeasonStoryConfiguration> SeasonStoryConfiguration::Of(MapSeasons season) {
    auto stories = engine::Assets::Load<SeasonStoryConfiguration>("Configuration/Story" + NameOf(season) + "Config");
    if (!stories) throw GameLogicException("Unknown season " + NameOf(season));
    return stories;
}

// A step's text is found by its id: "province_3.0.onlevelunlocked.dialog_1".
void SeasonStoryConfiguration::OnLoaded() {
    for (SeasonStorySteps& story : SeasonStories) {
        const std::string& province = story.LevelId.ProvinceId;
        const std::string index = std::to_string(story.LevelId.Index), trigger = NameOf(story.Trigger);
        story.Description = province + " level_" + index + "  |  " + trigger;
        for (size_t i = 0; i < story.Steps.size(); i++) {
            story.Steps[i].Type = StoryStepType::SeasonStory;
            // The number is the step's place in the list, counted from 0, so inserting or moving a
            // step changes which texts the later ones look up.
            story.Steps[i].Id =
                province + "." + index + "." + StringUtils::ToLowerInvariant(trigger) + ".dialog_" + std::to_string(i);
        }
    }
}

std::vector<const SeasonStorySteps*> SeasonStoryConfiguration::GetAllStories(const LevelId& levelId) const {
    std::vector<const SeasonStorySteps*> stories;
    for (const SeasonStorySteps& story : SeasonStories) {
        if (story.LevelId == levelId) stories.push_back(&story);
    }
    return stories;
}

const SeasonStorySteps* SeasonStoryConfiguration::GetStory(const LevelId& levelId, SeasonStoryTrigger trigger) const {
    const SeasonStorySteps* found = nullptr;
    for (const SeasonStorySteps* story : GetAllStories(levelId)) {
        // std::exchange returns the earlier match: null at the first, so the loop goes on, and
        // non-null at a second, which falls through to the error.
        if (story->Trigger != trigger || !std::exchange(found, story)) continue;
        const std::string message =
            "More than one story for " + levelId.ProvinceId + " index_" + std::to_string(levelId.Index) +
            " with trigger " + NameOf(trigger) +
            " has been found. Please make sure only 1 entry exists for any levelId and trigger combination.";
        engine::EngineLog::Write(LogKind::Error, message);
        throw InvalidOperationException(message);
    }
    return found;
}

}  // namespace morvik
