#pragma once

#include <functional>
#include <memory>
#include <string>

#include "ui/presentation/client_data/client_data_types.h"

// What the alliance screen asks of its titan and war tabs. It looks for each interface among the components of that
// tab's place in "Prefabs/Activities/AllianceView", and hides a tab that has none.

namespace morvik {

namespace engine {
class Transform;
}
class AllianceActivity;
class TitanState;

// On "Titans".
class ITitansList {
public:
    struct Actions {
        std::function<void(const TitanState&)> Attack;
        std::function<void(const std::string& titanId)> ShowTopDamage;
        std::function<void(engine::Transform&)> ShowStarsInfo, ShowArmorInfo;
    };

    virtual ~ITitansList() = default;
    virtual void SetTitan(std::shared_ptr<const TitanState> titan, TemplateRef art, Actions actions) = 0;  // or none
    virtual void UpdateEntries() = 0;  // every second
};

// On "War", which leaves 140 units above itself for the war chest's bar. The marks on the tab are the screen's.
class IAllianceWarPanel {
public:
    virtual ~IAllianceWarPanel() = default;
    // At every opening in an alliance, before all below: sets up the chest's bar and the participation toggles.
    virtual void Prepare(AllianceActivity& activity) = 0;
    virtual void UpdateWarTab() = 0;    // only while wars are enabled
    virtual void UpdateWarInfo() = 0;   // every second while the tab is current
    virtual void UpdateWarChest() = 0;  // from the current alliance
    virtual void OnTickUpdate(bool canCollectChest) = 0;
    virtual engine::Transform& WarButton() = 0;  // for the tutorials
    virtual engine::Transform& WarRuleInfoButton() = 0;
};

}  // namespace morvik
