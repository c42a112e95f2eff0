#pragma once

#include "rules/map/level_id.h"
#include "ui/stack/activity.h"

namespace morvik {

class ActivityLayout;
class GenericButton;
class OpponentDataResponse;
class OutpostActivity;
class StyledText;

class OutpostViewController : public ZorBehaviour {
public:
    void Prepare(OutpostActivity& activity, bool playerIsOwner);  // for another's outpost: in the searching state
    void ShowOwner(const TextKey& name);

private:
    void ShowSearchingForOpponentView(bool show);

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<GenericButton> _continueButton;
    engine::Handle<StyledText> _ownerName;
    engine::Handle<engine::Object> _watchtowerDescription, _attackDescription, _searchingIndicator;

    COMPONENT(OutpostViewController, ZorBehaviour)
};

// Who holds an outpost: the player, or somebody whom the server finds.
class OutpostActivity : public Activity {
public:
    std::string Name() const override { return "Outpost"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const LevelId& levelId);
    void Enter() override;
    void Leave() override;
    void Continue();

private:
    void OnOpponentFound(const OpponentDataResponse& response);
    void Attack();

    engine::Handle<OutpostViewController> _view;
    LevelId _levelId;
    bool _playerIsOwner = false;
    int32_t _visit = 0;  // an answer for an earlier one is dropped

    COMPONENT(OutpostActivity, Activity)
};

}  // namespace morvik
