/*
 * Shows which enemies a quest level holds. The opener makes the dialog, fills it and then shows
 * it, and ShowEnemyRow does the drawing.
 */
#include "screens/map/quests/event_quest_level_info_dialog.h"

#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/map/level/enemy_row.h"
#include "screens/map/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(EventQuestLevelInfoDialog) = {FIELD(_enemiesParent), FIELD(_enemyTemplate)};

void EventQuestLevelInfoDialog::ConfigureContents(const LevelConfiguration& levelConfiguration,
                                                  ConfigurationManager& configurationManager) {
    ShowEnemyRow(*_enemiesParent, MaximumAllowedWidth, *_enemyTemplate, levelConfiguration, configurationManager);
}

void ShowEventQuestLevelInfoDialog(ActivityManager& screens, const LevelConfiguration& levelConfiguration) {
    EventQuestLevelInfoDialog& dialog = screens.MakeDialog<EventQuestLevelInfoDialog>();
    // Runs before ShowDialog, so ConfigureContents must not count on the dialog being on screen.
    // The configurations come from the same ActivityManager that shows it.
    dialog.ConfigureContents(levelConfiguration, screens.Configurations());
    screens.ShowDialog("levelinfo.enemies", dialog, DialogType::Normal);
}

}  // namespace morvik
