// The menu that drops from a tapped building.
#include "screens/base/view/base_view_controller.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "engine/layout/canvas.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/production_state.h"
#include "rules/tutorial/tutorial_types.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/base/view/base_building_view.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// The way into a building with a screen of its own.
struct Entrance {
    BuildingType Type;
    const char* Key;
    IconType Icon;
};

// Looked up by type, so the order has no effect on the menu. A building missing here gets no
// button to enter it.
constexpr Entrance Entrances[] = {
    {BuildingType::Watchtower, "base.enter", IconType::Watchtower},
    {BuildingType::Forge, "forge.craft.button", IconType::Forge},
    {BuildingType::TrainingCamp, "button.train", IconType::TrainingCamp},
    {BuildingType::Casino, "base.enter", IconType::CasinoEntranceIcon},
    {BuildingType::Bank, "base.enter", IconType::BankEntranceIcon},
    {BuildingType::Weaponsmith, "button.assemble", IconType::WeaponsmithIcon},
};

}  // namespace

// The slot is taken by value on purpose: RefreshDropDownIfNeeded() passes _selectedSlot, which
// HideDropdownMenu() empties while the slot is still needed.
void BaseViewController::ClickSlot(std::string slot, bool refresh) {
    // In the relocate mode a tap chooses the target, so it must not open a menu.
    if (_activity->RelocatingBuilding()) return _activity->FinalizeBuildingRelocation(slot);
    ResetHighlights();
    if (!_activity->TryGetBuildingState(slot)) {
        HideDropdownMenu();
        // An empty, unlocked slot leads to the choice of a building, but only after a real tap. A
        // refresh just closes the menu, and so does a tap on a locked slot.
        if (!refresh && _activity->CurrentBase().IsSlotUnlocked(slot))
            StartConstructBuildingActivity(_activity->Manager(), slot);
        return;
    }
    HighlightSlot(slot);
    refresh ? ShowDropDown(slot) : RepositionAndShowDropDown(slot);
}

// The order of the pushes is the order of the list. RepositionAndShowDropDown() also calls this
// merely to count the buttons, so building the list must not change anything.
std::vector<BaseButtonInfo> BaseViewController::ListButtons(const BuildingState& state) {
    const std::string slot = state.Slot;
    const BuildingType type = state.TypeOfBuilding();
    // Looks the state up again at the tap instead of capturing the reference, so the action works
    // with the building as it is then.
    const auto building = [this, slot]() -> const BuildingState& {
        return _activity->CurrentBase().GetBuildingState(slot);
    };
    const Action skipped = [this, slot] { OnTimerSkipped(slot); };
    const SpriteRef gem = CommonIcons::GetIcon(IconType::Gold);
    const bool constructing = state.ConstructionOngoing();
    const auto skipPrice = Storefront::Live([this, slot] { return _activity->SkipPrice(slot); }).Value;
    std::vector<BaseButtonInfo> buttons;

    if (!constructing && state.GetProducedAmount() > 0) {
        buttons.push_back({"base.collect",
                           [this, slot] {
                               AnimateCollect(slot);
                               // The menu closes after each of its actions.
                               BehaviourExtension::ExecuteDelayedAction(*this, [this] { RefreshDropDownIfNeeded(); });
                           },
                           CommonIcons::GetResourceIcon(state.Config->ProductionType)});
    }
    // Yields the end of the table for a type without an entrance; the test below checks that
    // before the entry is read.
    const Entrance* const entrance = std::ranges::find(Entrances, type, &Entrance::Type);
    // The watchtower can be entered while it is being upgraded, say from level 2 to 3, and is
    // closed only at level 0. Other buildings are closed during any construction.
    const bool open = type == BuildingType::Watchtower ? state.Level > 0 : !constructing;
    if (entrance != std::end(Entrances) && open && _activity->HasScreenFor(type)) {
        buttons.push_back(
            {entrance->Key, [=, this] { _activity->OpenBuilding(building()); }, CommonIcons::GetIcon(entrance->Icon)});
    }
    if (constructing) {
        // There is at most one skip button: a running construction comes before a workshop's own
        // timer, which is considered only in the other branch.
        buttons.push_back(
            {"button.skipwait", [=, this] { _activity->SkipBuildingTimer(slot, skipped); }, gem, skipPrice});
    } else if (const auto* workshop = state.As<ProductionState>(); workshop && workshop->ActionTimer().Ticking()) {
        buttons.push_back(
            {"button.skipwait", [=, this] { _activity->SkipActionTimer(slot, skipped); }, gem, skipPrice});
    }
    if (!state.IsBusy() && state.CanShowUpgradeButton() && !_activity->CurrentBase().IsBuildingDisabled(type)) {
        buttons.push_back(
            {"base.upgrade", [this, slot] { TryUpgrade(slot); }, CommonIcons::GetIcon(IconType::Upgrade)});
    }
    if (!state.IsBusy() && ShouldShowConvertButton(state)) {
        buttons.push_back({"base.convert",
                           [this, slot] {
                               // Closes the menu before the conversion screen opens.
                               HideDropdownMenu();
                               StartConvertBuildingActivity(_activity->Manager(), slot);
                           },
                           CommonIcons::GetIcon(state.Config->IsAdvanced() ? IconType::ConvertBuilding
                                                                           : IconType::ConvertBuildingAdvanced)});
    }
    // Added without a condition, so the menu always has at least this button.
    buttons.push_back(
        {"base.info", [=, this] { _activity->ShowInfoDialog(building()); }, CommonIcons::GetIcon(IconType::Info)});
    return buttons;
}

bool BaseViewController::ShouldShowConvertButton(const BuildingState& state) const {
    const BaseState& base = _activity->CurrentBase();
    if (!_activity->Manager().IsTutorialCompleted(SimpleTutorialType::AdvancedBuildings) ||
        !base.StrongholdLevelHighEnoughForAdvancedBuildings())
        return false;
    // An advanced building can always be converted once both conditions above hold; a plain one
    // only if some advanced building can be made from it.
    return state.Config->IsAdvanced() || !base.GetAdvancedBuildingSpecsConvertableFrom(state).empty();
}

void BaseViewController::ShowDropDown(Slot slot) {
    const BuildingState* const state = _activity->TryGetBuildingState(slot);
    // The building may have gone while the camera was scrolling here; then no menu opens.
    if (!state) return;
    // A filled _selectedSlot is what makes the menu count as showing, and OnLateFrame() then keeps
    // it at the building.
    _selectedSlot = slot;
    _dropDownMenu->ShowDropDown(GetBuildingView(slot).Transform().Position(), BaseActivity::GetTitle(*state),
                                BaseActivity::GetLevelText(state->Level), !_activity->TutorialInProgress(),
                                ListButtons(*state));
}

// Moves the building just so far that its whole menu is on the screen.
void BaseViewController::RepositionAndShowDropDown(Slot slot) {
    constexpr float Speed = 1300;
    // The state is read without a test, so the slot must hold a building; ClickSlot() has checked
    // that.
    const auto buttons = static_cast<float>(ListButtons(*_activity->TryGetBuildingState(slot)).size());
    const engine::Transform& view = _scrollRect->Transform();
    const float widerThanPhone = std::max(0.0f, view.Size().x - engine::Canvas::ReferenceSize.x);
    engine::Transform& area = _dropDownSafeArea->Transform();
    // The area in which the building may stand shrinks as the menu grows. Two buttons give (3 - 2)
    // * 200 + 60 = 260 by 620, four give 0 by 440, each widened by what the view has beyond the
    // reference width.
    area.SetSize({std::max(0.0f, (3 - buttons) * 200 + 60) + widerThanPhone, buttons > 3 ? 440.0f : 620.0f});
    const auto corners = area.WorldCorners();
    const Vector2 place = GetBuildingView(slot).Transform().Position().XY();
    // The closest point of the area, with corners 0 and 2 as lower and upper bounds. A building
    // inside is its own nearest point, so the camera stays still.
    const Vector2 nearest{std::clamp(place.x, corners[0].x, corners[2].x),
                          std::clamp(place.y, corners[0].y, corners[2].y)};
    if (Distance(place, nearest) < 1) return ShowDropDown(slot);

    // The view's centre moves against the wanted shift. A building at x 900 that belongs at 800
    // needs -100, so the centre goes 100 to the right.
    const Vector2 target =
        _zoomGestureHandler->ContentPoint(view.ToWorld(view.Rect().Center()).XY() - (nearest - place));
    HideDropdownMenu();
    _zoomGestureHandler->StopAutoScrolling();
    // These two settings must follow HideDropdownMenu(), which resets both. Elastic movement or
    // leftover inertia would work against the scroll to a building near the edge.
    _scrollRect->Movement = engine::ScrollMovement::Unrestricted;
    _scrollRect->Inertia = false;
    // An inactive component skips the animated scroll: the camera is placed at once and the menu
    // opens directly. The callback holds its own copy of the slot, since the caller's string is
    // gone when the scroll ends.
    if (IsActive()) return _zoomGestureHandler->RepositionToPoint(target, Speed, [this, slot] { ShowDropDown(slot); });
    _zoomGestureHandler->RepositionToPointImmediately(target);
    ShowDropDown(slot);
}

void BaseViewController::HideDropdownMenu() {
    // Also undoes the scroll settings of the camera moves, which is why those call this before
    // choosing their own. Highlights are left as they are.
    _scrollRect->Movement = engine::ScrollMovement::Elastic;
    _scrollRect->Inertia = true;
    _dropDownMenu->Reset();
    _selectedSlot.clear();
}

// The island may still spring back from its edge or from a pinch.
void BaseViewController::OnLateFrame() {
    if (DropdownMenuShowing())
        _dropDownMenu->Transform().SetPosition(GetBuildingView(_selectedSlot).Transform().Position());
}

void BaseViewController::RefreshDropDownIfNeeded() {
    // Goes through ClickSlot() so that the buttons are listed anew; if the building has gone, the
    // menu closes instead.
    if (DropdownMenuShowing()) ClickSlot(_selectedSlot, true);
}

// ---- what its buttons do ----

void BaseViewController::AnimateCollect(Slot slot) { GetBuildingView(slot).CollectResources(); }

void BaseViewController::OnTimerSkipped(Slot slot) {
    // The view gets its new status before the building is selected again, which brings back a menu
    // with the buttons that now apply.
    UpdateBuildingStatus(slot);
    if (_activity->TryGetBuildingState(slot)) SelectBuilding(slot, true);
}

void BaseViewController::TryUpgrade(Slot slot) {
    _activity->ShowDialogUpgrade(slot, [this, slot] { StartUpgrade(slot, false); });
}

// May run twice for one upgrade: a price in gold first asks for confirmation, whose answer calls
// it again with true. All checks are then repeated, as the state can change while the dialog is
// open.
void BaseViewController::StartUpgrade(Slot slot, bool gemsConfirmed) {
    const BuildingState* const state = _activity->TryGetBuildingState(slot);
    if (!state) return;
    if (const OperationResult verdict = state->CanBeUpgraded(); verdict != OperationResult::Ok) {
        // The handler receives a way to retry, which starts again from the upgrade dialog.
        return _activity->HandleUpgradeFail(*state, verdict, [this, slot] { TryUpgrade(slot); });
    }
    // Read only after the verdict is Ok, because the price is dereferenced without a test.
    const SimpleCost& price = *state->Config->GetUpgradePrice(state->Level);
    if (price.Resource == ResourceType::Gold && !gemsConfirmed) {
        return ShowConsumeGoldConfirmationDialog(_activity->Manager(), price.Amount,
                                                 [this, slot] { StartUpgrade(slot, true); });
    }
    // Collected before the upgrade starts, since ListButtons() offers no collecting during
    // construction.
    if (state->GetProducedAmount() > 0) AnimateCollect(slot);
    _activity->Upgrade(*state);
    SelectBuilding(slot, true);
}

}  // namespace morvik
