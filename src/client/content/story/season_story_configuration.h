#pragma once

#include <memory>
#include <vector>

#include "client/content/story/story_step.h"
#include "engine/assets/data_file.h"

namespace morvik {

struct SeasonStorySteps {
    morvik::LevelId LevelId;
    SeasonStoryTrigger Trigger = SeasonStoryTrigger::OnLevelButtonClick;
    std::vector<StoryStep> Steps;

    FIELD_STRUCT(SeasonStorySteps)
};

// The stories of one season's levels.
class SeasonStoryConfiguration : public engine::DataFile {
public:
    static std::shared_ptr<const SeasonStoryConfiguration> Of(MapSeasons season);

    std::vector<SeasonStorySteps> SeasonStories;

    bool HasStory(const LevelId& levelId, SeasonStoryTrigger trigger) const { return GetStory(levelId, trigger); }
    const SeasonStorySteps* GetStory(const LevelId& levelId, SeasonStoryTrigger trigger) const;  // or none; fails for two

    DATA_FILE(SeasonStoryConfiguration)
};

}  // namespace morvik
