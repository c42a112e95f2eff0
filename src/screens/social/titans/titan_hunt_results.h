/*
 * Declares the screen for a finished titan hunt, split into an activity that handles its life on
 * the stack and a view that fills the widgets. The two work together both ways: the activity
 * passes on Prepare, Enter and Leave, and the view calls back for Continue and for the managers.
 * Prepare has to come before Enter, as it makes the view.
 */
#pragma once

#include <string>

#include "client/runtime/task.h"
#include "screens/social/titans/titan_widgets.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceManager;
class TitanHuntResultsActivity;
class TitanResultPendingOperation;

class TitanHuntResultsViewController : public TitanView {
public:
    void Prepare(TitanHuntResultsActivity& activity, const TitanResultPendingOperation& result);
    void Enter();
    void Leave();

private:
    void ShowTitan(const TitanResultPendingOperation& result);
    void ShowTopPlayers(const TitanResultPendingOperation& result);
    void ShowLoot(const TitanResultPendingOperation& result);

    std::string _winSound;
    SpriteRef _victoryRibbon, _escapeRibbon;
    engine::Handle<TitanHuntResultsActivity> _activity;
    int32_t _showings = 0;  // a name may come after the next one
    // Marks the loading of the titan's art, so that Leave can stop it.
    TaskTag _loadTag{"load_hunted_titan"};

    COMPONENT(TitanHuntResultsViewController, TitanView)
};

// How a hunt has ended, the player's part in it, and the loot, which he has already.
class TitanHuntResultsActivity : public Activity {
public:
    std::string Name() const override { return "TitanHuntResults"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const TitanResultPendingOperation& operation);
    void Enter() override;
    void Leave() override;
    bool HandleBackAction() override;
    void Continue();
    // For the view, which looks up the names of the top players there.
    AllianceManager& Alliances() const;

private:
    engine::Handle<TitanHuntResultsViewController> _view;
    engine::Handle<AllianceManager> _allianceManager;

    COMPONENT(TitanHuntResultsActivity, Activity)
};

}  // namespace morvik
