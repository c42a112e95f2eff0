#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "screens/base/base_client_configuration.h"
#include "screens/base/view/base_building_view.h"
#include "ui/toolkit/widgets/entry/drop_down_menu.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class BaseActivity;
class BaseBuildingView;
class BaseFog;
class BuildingState;
class CustomButton;
class MysticVisionBuilding;
class PiggyBankButton;
class VipCollectButton;
class ZoomGestureHandler;

// The island as it is drawn: a view for each slot, the fog, the walkers, the menu of a building and the camera. It
// decides nothing: questions and actions go to the screen.
class BaseViewController : public engine::Component {
public:
    using Action = std::function<void()>;
    using Slot = const std::string&;

    void Prepare(BaseActivity& activity);  // at every entry

    BaseBuildingView& GetBuildingView(Slot slot) const { return *_buildingViews.at(slot); }
    void UpdateBuildingStatus(Slot slot);
    void BringAnimationToFrontLayer(engine::Object& target);

    // ---- selection ----

    bool HasHighlightedSlots() const { return _hasHighlightedSlots; }
    void HighlightSlot(Slot slot);
    void ResetHighlights();
    void SelectBuilding(Slot slot, bool isClick);
    void UnselectCurrentSlot();

    // ---- camera; a speed of 0 moves at once ----

    void RepositionToSlot(Slot slot, float speed, Action onFinish = {}, bool initial = false);
    void RepositionAndSelectBuilding(BuildingType buildingType);
    void SetScrollEnabled(bool enabled);
    bool IsMoving() const;

    // ---- the members' corner and the airship ----

    void RefreshVipButton();
    void RefreshPiggyBankButton(bool hideBeforeTutorial);
    void FadePiggyBankButton();
    engine::Transform& PiggyBankButton() const;
    void RepositionToPiggyBank(float speed, Action onFinish = {});

    // ---- a building's menu ----

    bool DropdownMenuShowing() const { return !_selectedSlot.empty(); }
    void OnLateFrame() override;
    void ClickSlot(std::string slot, bool refresh);  // a refresh leaves the camera where it is
    void HideDropdownMenu();
    void RefreshDropDownIfNeeded();
    void RefreshDropDownOf(Slot slot);  // whoever taps another building's menu keeps his buttons
    engine::Found<DropDownButton> GetDropDownButton(int32_t index) const { return _dropDownMenu->GetButton(index); }

    void EnterRelocateMode(Slot sourceSlot, const std::vector<std::string>& validTargets);
    void ExitRelocateMode(bool animated);

    // ---- changes of the state ----

    void OnConstructionStarted(Slot slot);  // of an upgrade or a conversion
    void OnConstructionFinished(Slot slot);
    void OnBuildingUpdated(Slot slot, bool relocated);
    void OnProgressReplaced();
    void UpdateAllUpgradeIndicators();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _pressed.Cancel(); }

private:
    void CreateBuildingViews();
    void UpdateBuildingView(Slot slot);
    void UpdateIsland();
    void UpdateUnlockText();
    void SortBuildingsVertically();

    std::vector<BaseButtonInfo> ListButtons(const BuildingState& state);
    bool ShouldShowConvertButton(const BuildingState& state) const;
    void ShowDropDown(Slot slot);
    void RepositionAndShowDropDown(Slot slot);
    void AnimateCollect(Slot slot);
    void OnTimerSkipped(Slot slot);
    void TryUpgrade(Slot slot);
    void StartUpgrade(Slot slot, bool gemsConfirmed);
    void ShowRelocateFrame(float closed);

    TemplateRef _buildingViewTemplate;
    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::Object> _buildingsContainer, _dropDownSafeArea, _relocateObjects, _littlePeople;
    engine::Handle<DropDownMenu> _dropDownMenu;
    engine::Handle<BaseFog> _fog;
    engine::Handle<MysticVisionBuilding> _mysticVisionBuilding;
    engine::Handle<VipCollectButton> _vipCollectButton;
    engine::Handle<morvik::PiggyBankButton> _piggyBankButton;
    engine::Handle<CustomButton> _cancelRelocateButton;
    engine::Handle<StyledText> _nextUnlockText;  // its parent is the plate

    engine::Handle<BaseActivity> _activity;
    std::map<std::string, engine::Handle<BaseBuildingView>> _buildingViews;
    bool _newSession = true;
    bool _hasHighlightedSlots = false;
    std::string _selectedSlot;
    std::string _lastUnlockedSectionId;
    Subscription _pressed;
    const TaskTag _relocateTag{"base_relocate_frame"};

    COMPONENT(BaseViewController, engine::Component)
};

}  // namespace morvik
