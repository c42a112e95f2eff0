#pragma once

#include <string>
#include <vector>

#include "client/content/story/story_step.h"
#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

class QuestLineConfiguration;

struct QuestlineClientData {
    SpriteRef Image;
    Color MissionBarColor{1, 1, 1, 1};
    std::string FeaturedEntity;  // a hero or a weapon; may be empty
    Vector2 ImageScale;          // the picture's size on its slot; 0,0 for the slot's own
    std::vector<StoryStep> StartStory, EndStory;

    SpriteRef GetImage() const;  // the placeholder when it has none

    FIELD_STRUCT(QuestlineClientData)
};

// "Configuration/QuestsConfig": how quest lines look, what they tell, and where they stand on the quest map.
class QuestsClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<QuestlineClientData> QuestlinesClientData;  // by a line's id, or by an event's in lower case
    std::vector<Vector2> MapSpawnPoints;
    Vector2 ClassQuestSpawnPoint;

    // That of its event comes before its own. Empty data for a line that has neither.
    const QuestlineClientData& GetQuestLineClientData(const QuestLineConfiguration& questLineConfig) const;

protected:
    void OnLoaded() override;

    DATA_FILE(QuestsClientConfiguration)
};

}  // namespace morvik
