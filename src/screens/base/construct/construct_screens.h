#pragma once

#include "rules/model/base/building_type.h"
#include "screens/base/construct/building_card.h"
#include "ui/stack/activity.h"

namespace morvik {

class ActivityLayout;
class BaseActivity;

// The list of cards of both screens.
class ConstructBuildingViewController : public engine::Component {
public:
    void Prepare(Activity& activity, const std::vector<BuildingViewConfig>& offers);
    void Refresh();
    ConstructBuildingButton* FirstCard();  // none before the list is laid out
    void ShowPlot(BuildingSlotType type);
    void OnFrame() override;

protected:
    engine::Handle<StyledText> _title, _description;

private:
    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::ScrollView> _scrollRect;
    TemplateRef _cardTemplate;
    std::shared_ptr<PooledScroll<BuildingViewConfig, ConstructBuildingButton>> _pooledScroll;

    COMPONENT(ConstructBuildingViewController, engine::Component)
};

// With the building that stands there now above it.
class ConvertBuildingViewController : public ConstructBuildingViewController {
public:
    void ShowCurrentBuilding(const BaseActivity& base, const std::string& slot);

private:
    engine::Handle<engine::Image> _previewImage;
    engine::Handle<StyledText> _currentLevel;

    COMPONENT(ConvertBuildingViewController, ConstructBuildingViewController)
};

// What may be built on an empty slot.
class ConstructBuildingActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "ConstructBuildingMenu"; }
    bool IsFullScreen() const override { return true; }
    void Prepare(const std::string& slot, BaseActivity& baseActivity);
    void Resume() override { _view->Refresh(); }  // what was missing may have been bought
    void TakeNewRules() override { ListOffers({}); }
    void CheckTutorials() override;

private:
    void ListOffers(std::optional<BuildingType> first);
    void TryConstructNewBuilding(BuildingType type);

    engine::Handle<ConstructBuildingViewController> _view;
    engine::Handle<BaseActivity> _base;
    std::string _slot;

    COMPONENT(ConstructBuildingActivity, Activity)
};

// The advanced buildings that a building may become, or the way back from one.
class ConvertBuildingActivity : public Activity {
public:
    std::string Name() const override { return "ConvertBuildingMenu"; }
    bool IsFullScreen() const override { return true; }
    void Prepare(const std::string& slot, BaseActivity& baseActivity);
    void Resume() override { _view->Refresh(); }
    void TakeNewRules() override { Prepare(std::string(_slot), *_base); }

private:
    std::vector<BuildingViewConfig> ListAdvancedOffers();
    void TryConvertToAdvancedBuilding(BuildingType type, int32_t level);
    void TryConvertFromAdvancedBuilding();

    engine::Handle<ConvertBuildingViewController> _view;
    engine::Handle<BaseActivity> _base;
    std::string _slot;

    COMPONENT(ConvertBuildingActivity, Activity)
};

}  // namespace morvik
