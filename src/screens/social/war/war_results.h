/*
 * Declares the screen with the result of a war, split into an activity and its view. The activity
 * passes the view a callback for Continue, so the view can end the screen without knowing the
 * activity. Prepare must run before Enter, which uses the view created there.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class AllianceWarResultPendingOperation;
class PlayerData;

class AllianceWarResultsViewController : public CompositeView {
public:
    void Prepare(const AllianceWarResultPendingOperation& result, std::function<void()> onContinue);
    void Enter();

private:
    // The side is a path prefix with its closing slash, such as TopAlly/, because part names are
    // appended to it directly.
    void ShowTopPlayer(const std::string& side, const std::optional<PlayerData>& player, int32_t points);

    std::string _winSound;
    SpriteRef _victoryRibbon, _plainRibbon;

    COMPONENT(AllianceWarResultsViewController, CompositeView)
};

// How a war has ended, its best attackers and the loot, which the player has already.
class AllianceWarResultsActivity : public Activity {
public:
    std::string Name() const override { return "AllianceWarResults"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const AllianceWarResultPendingOperation& operation);
    void Enter() override;
    bool HandleBackAction() override;
    void Continue();

private:
    engine::Handle<AllianceWarResultsViewController> _view;

    COMPONENT(AllianceWarResultsActivity, Activity)
};

}  // namespace morvik
