#include "screens/map/quests/event_quest_level_info_dialog.h"


#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/stack/activity_manager.h"
#include "screens/map/level/enemy_row.h"

namespace morvik {

COMPONENT_FIELDS(EventQuestLevelInfoDialog) = {FIELD(_enemiesParent), FIELD(_enemyTemplate)};

void EventQuestLevelInfoDialog::ConfigureContents(const LevelConfiguration& levelConfiguration,
                                                  ConfigurationManager& configurationManager) {
    ShowEnemyRow(*_enemiesParent, MaximumAllowedWidth, *_enemyTemplate, levelConfiguration, configurationManager);
}

void ActivityManager::ShowEventQuestLevelInfoDialog(const LevelConfiguration& levelConfiguration) {
    EventQuestLevelInfoDialog& dialog = MakeDialog<EventQuestLevelInfoDialog>();
    dialog.ConfigureContents(levelConfiguration, Configurations());
    ShowDialog("levelinfo.enemies", dialog, DialogType::Normal);
}

}  // namespace morvik
