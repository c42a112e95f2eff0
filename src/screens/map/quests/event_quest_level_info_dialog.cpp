#include "screens/map/quests/event_quest_level_info_dialog.h"

#include <algorithm>
#include <set>

#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/map/level_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "ui/presentation/portraits/enemy_portrait.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(EventQuestLevelInfoDialog) = {FIELD(_enemiesParent), FIELD(_enemyTemplate)};

void EventQuestLevelInfoDialog::ConfigureContents(const LevelConfiguration& levelConfiguration,
                                                  ConfigurationManager& configurationManager) {
    _enemiesParent->DestroyChildren();
    std::set<std::string> shown;
    const auto show = [&](const std::string& id, int32_t level, int32_t count) {
        if (!shown.insert(id).second) return;
        _enemyTemplate->Instantiate<EnemyPortrait>(_enemiesParent.Get())
            .Configure(id, configurationManager, level > 0 ? level : levelConfiguration.CommonEnemiesLevel,
                       levelConfiguration.EnemyAttackMultiplierPerMil, count);
    };
    for (const std::string& id : levelConfiguration.CommonEnemyIds) show(id, levelConfiguration.CommonEnemiesLevel, 1);
    const auto bosses = levelConfiguration.BossEnemyDefinitions();
    for (const auto& boss : bosses) {
        show(boss->Id, boss->Level, static_cast<int32_t>(std::ranges::count(bosses, boss->Id, &EnemyDefinition::Id)));
    }
    FitPortraits();
}

// Five or more share what they are too wide, or too narrow.
void EventQuestLevelInfoDialog::FitPortraits() {
    const auto portraits = _enemiesParent->Children();
    if (portraits.size() < 5) return;
    const auto preferred = [](engine::Object* portrait, engine::Axis axis) {
        return portrait->Get<EnemyPortrait>()->GetSize(axis).Preferred;
    };
    float width = 0;
    for (engine::Object* portrait : portraits) width += preferred(portrait, engine::Axis::Horizontal);
    const float excess = (width - MaximumAllowedWidth) / static_cast<float>(portraits.size());
    for (engine::Object* portrait : portraits) {
        const Vector2 size{preferred(portrait, engine::Axis::Horizontal) - excess,
                           preferred(portrait, engine::Axis::Vertical) - excess};
        auto& layout = portrait->Add<engine::FixedLayout>();
        layout.Minimum = layout.Preferred = size;
        layout.Priority = 2;
        layout.MarkChanged();
    }
}

void ActivityManager::ShowEventQuestLevelInfoDialog(const LevelConfiguration& levelConfiguration) {
    EventQuestLevelInfoDialog& dialog = MakeDialog<EventQuestLevelInfoDialog>();
    dialog.ConfigureContents(levelConfiguration, Configurations());
    ShowDialog("levelinfo.enemies", dialog, DialogType::Normal);
}

}  // namespace morvik
