#pragma once

#include <memory>
#include <vector>

#include "client/content/story/story_step.h"
#include "engine/assets/data_file.h"

namespace morvik {

struct SeasonStorySteps {
    std::string Description;  // for logs; made on loading, like the steps' types and ids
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

    const SeasonStorySteps* GetStory(const LevelId& levelId,
                                     SeasonStoryTrigger trigger) const;  // or none; fails for two
    std::vector<const SeasonStorySteps*> GetAllStories(const LevelId& levelId) const;

protected:
    void OnLoaded() override;

    DATA_FILE(SeasonStoryConfiguration)
};

}  // namespace morvik
