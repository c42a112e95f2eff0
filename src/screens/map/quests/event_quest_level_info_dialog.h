#pragma once

#include <memory>
#include <string>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ConfigurationManager;
class LevelConfiguration;

// Whom a level of a quest holds: one portrait for each kind of enemy, the common ones first.
class EventQuestLevelInfoDialog : public AbstractDialog {
public:
    static constexpr float MaximumAllowedWidth = 760;

    std::string TrackingId() const override { return "EventQuestLevelInfo"; }
    void ConfigureContents(const LevelConfiguration& levelConfiguration, ConfigurationManager& configurationManager);

private:
    engine::Handle<engine::Object> _enemiesParent;
    TemplateRef _enemyTemplate;

    COMPONENT(EventQuestLevelInfoDialog, AbstractDialog)
};

}  // namespace morvik
