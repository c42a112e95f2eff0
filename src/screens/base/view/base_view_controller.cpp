/*
 * Builds the island's views and keeps them in step with the game's state, moves the camera and
 * runs the relocate mode. The views are made once and then found by slot id in _buildingViews,
 * which most of the refreshes walk through. Prepare() has to come before the component can do
 * anything when enabled, because OnEnabled() returns at once without an activity. Camera moves
 * close the building's menu first and set the scroll mode afterwards, and that order matters.
 * Entering and leaving the relocate mode animate the same frame under one task tag, so that each
 * can stop the other.
 */
#include "screens/base/view/base_view_controller.h"

#include <algorithm>

#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/adverts/mystic_vision.h"
#include "screens/base/base_activity.h"
#include "screens/base/view/ambience.h"
#include "screens/base/view/base_building_view.h"
#include "screens/hud/overlay_controller.h"
#include "screens/shop/piggy_bank/piggy_bank_button.h"
#include "screens/shop/vip/vip_buttons.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(BaseViewController) = {
    FIELD(_buildingViewTemplate), FIELD(_zoomGestureHandler), FIELD(_scrollRect),
    FIELD(_buildingsContainer),   FIELD(_dropDownSafeArea),   FIELD(_relocateObjects),
    FIELD(_littlePeople),         FIELD(_dropDownMenu),       FIELD(_fog),
    FIELD(_cancelRelocateButton), FIELD(_nextUnlockText),     FIELD(_mysticVisionBuilding),
    FIELD(_vipCollectButton),     FIELD(_piggyBankButton),
};

void BaseViewController::Prepare(BaseActivity& activity) {
    _activity = &activity;
    // Prepare() runs at every entry, but the views outlive it; without this test each entry would
    // add a second set to the container.
    if (_buildingViews.empty()) CreateBuildingViews();
    _mysticVisionBuilding->Prepare(activity);
    // The HUD's side columns make room while the menu is open and come back when it closes.
    _dropDownMenu->OnShown = [this](bool shown) {
        _activity->Manager().OverlayController().SetSideColumnsAside(shown);
    };
    RefreshPiggyBankButton(!activity.PiggyBankStartTutorialCompleted());
}

void BaseViewController::CreateBuildingViews() {
    for (const BuildingSlotClientData& slot : _activity->Looks().BuildingSlotsClientData) {
        auto& view = _buildingViewTemplate->Instantiate<BaseBuildingView>(_buildingsContainer.Get());
        view.Owner().SetName(slot.Id);
        // Init() comes before activation, so the view already knows its slot and activity when it
        // is enabled.
        view.Init(*this, *_activity, slot.Id);
        view.Owner().SetActive(true);
        _buildingViews[slot.Id] = &view;
    }
    for (LittlePeople* walker : _littlePeople->GetAllInDescendants<LittlePeople>()) walker->Init(_activity->Looks());
}

void BaseViewController::OnEnabled() {
    if (!_activity) return;
    _pressed = _zoomGestureHandler->OnPotentialDragInitialized.Subscribe([this] { UnselectCurrentSlot(); });
    _cancelRelocateButton->OnClick = [this] { _activity->ExitRelocateMode(true); };
    // True only for the first enabling that has an activity. Later ones leave the camera where the
    // player left it.
    if (std::exchange(_newSession, false)) {
        const bool onboarding = _activity->Progress().Tutorials->CurrentTutorialType == TutorialType::Onboarding;
        // Onboarding starts at a fixed slot without the extra offset; otherwise the camera opens
        // on the stronghold with it. Speed 0 places it without a scroll.
        RepositionToSlot(onboarding ? "area1_a3" : BaseConfiguration::StrongholdSlot, 0, {}, !onboarding);
    }
    _vipCollectButton->Owner().SetActive(_activity->OnboardingCompleted());
    UpdateIsland();
    // The order of the views is settled only once this delayed action has run, not when
    // OnEnabled() returns.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { SortBuildingsVertically(); });
}

// All that follows the stronghold's level.
void BaseViewController::UpdateIsland() {
    const BaseSectionData& section = _activity->GetLastUnlockedSection();
    // The exchange stores the new id and yields the old one, so the fog gets new points only when
    // the section has changed.
    if (std::exchange(_lastUnlockedSectionId, section.Id) != section.Id) _fog->SetPoints(section);
    for (LittlePeople* walker : _littlePeople->GetAllInDescendants<LittlePeople>())
        walker->UpdateVisibility(_activity->CurrentBase().Stronghold().Level);
    UpdateUnlockText();
}

void BaseViewController::UpdateUnlockText() {
    const BaseSectionData* const next = _activity->GetNextLockedSection();
    engine::Object& plate = *_nextUnlockText->Owner().Parent();
    // Before onboarding is completed the plate needs a stronghold of level 2 or more. With no
    // section left to unlock it is switched off, and the return below keeps the null pointer from
    // being read.
    plate.SetActive(next && (_activity->CurrentBase().Stronghold().Level >= 2 || _activity->OnboardingCompleted()));
    if (!plate.Active()) return;
    _nextUnlockText->SetKey("base.nextunlock", next->StrongholdLevelRequirement);
    plate.Transform().SetAnchoredPosition(next->NextUnlockPosition);
}

void BaseViewController::SortBuildingsVertically() {
    // Works on a copy, because SetAsLastSibling() reorders the container's own children during the
    // loop below.
    std::vector<engine::Object*> views(_buildingsContainer->Children().begin(), _buildingsContainer->Children().end());
    std::ranges::stable_sort(views, std::greater(),
                             [](engine::Object* view) { return view->Transform().LocalPosition().y; });
    // Views go last one by one in falling order of y, so the lowest ends up as the last sibling.
    // Heights 300, 100 and 200 give the order 300, 200, 100; equal heights keep their present
    // order.
    for (engine::Object* view : views) view->SetAsLastSibling();
}

void BaseViewController::BringAnimationToFrontLayer(engine::Object& target) {
    // Keeps the world placement, so the object stays where it is on the screen although its parent
    // changes.
    target.SetParent(&_zoomGestureHandler->Owner(), engine::Object::Keep::WorldPlacement);
}

// ---- selection ----

void BaseViewController::HighlightSlot(Slot slot) {
    // Adds to the slots already highlighted. Whoever wants a single one calls ResetHighlights()
    // first, as ClickSlot() does.
    _hasHighlightedSlots = true;
    GetBuildingView(slot).SetHighlighted(true);
}

void BaseViewController::ResetHighlights() {
    _hasHighlightedSlots = false;
    for (const auto& [slot, view] : _buildingViews) view->SetHighlighted(false);
}

void BaseViewController::SelectBuilding(Slot slot, bool isClick) {
    // An empty slot is ignored, but an unknown one throws, since GetBuildingView() looks it up
    // with at().
    if (slot.empty()) return;
    isClick ? GetBuildingView(slot).OnClick() : GetBuildingView(slot).Select();
}

void BaseViewController::UnselectCurrentSlot() {
    // Every press on the island ends up here. During an automatic scroll it is ignored, and during
    // a relocation it must not wipe the highlights of that mode.
    if (_zoomGestureHandler->AutoScrolling || _activity->RelocatingBuilding()) return;
    HideDropdownMenu();
    ResetHighlights();
}

// ---- camera ----

void BaseViewController::RepositionToSlot(Slot slot, float speed, Action onFinish, bool initial) {
    constexpr Vector2 RepositionOffset{0, 200}, InitialOffset{-70, 240};
    HideDropdownMenu();
    _scrollRect->StopMovement();
    _zoomGestureHandler->SetDefaultZoom();
    // Has to come after HideDropdownMenu(), which puts the movement back to Elastic. Unrestricted
    // lets the camera reach slots near the edge, and it stays so until the menu is next hidden.
    _scrollRect->Movement = engine::ScrollMovement::Unrestricted;
    // The two offsets add up: the initial view aims at the slot's position plus {-70, 440}, any
    // other at plus {0, 200}.
    const Vector2 point =
        _activity->GetVisualSlotData(slot).Position + RepositionOffset + (initial ? InitialOffset : Vector2());
    _zoomGestureHandler->RepositionToPoint(point, speed, std::move(onFinish));
}

void BaseViewController::RepositionAndSelectBuilding(BuildingType buildingType) {
    for (const BuildingSlotClientData& slot : _activity->Looks().BuildingSlotsClientData) {
        const BuildingState* const state = _activity->TryGetBuildingState(slot.Id);
        // Takes the first match in the order of the slot data and skips buildings under
        // construction. If none is left, nothing moves and nothing is selected.
        if (!state || state->TypeOfBuilding() != buildingType || state->ConstructionOngoing()) continue;
        // The id is copied into the callback, so it does not depend on the loop's reference.
        return RepositionToSlot(slot.Id, 0, [this, id = slot.Id] { SelectBuilding(id, true); });
    }
}

void BaseViewController::SetScrollEnabled(bool enabled) { _scrollRect->SetEnabled(enabled); }
bool BaseViewController::IsMoving() const { return _scrollRect->Dragging() || _scrollRect->Velocity() != Vector2(); }

// ---- the members' corner and the airship ----

void BaseViewController::RefreshVipButton() {
    _vipCollectButton->Refresh();
    for (const auto& [slot, view] : _buildingViews) view->UpdateBuildersInfo();  // members have one more
}
void BaseViewController::RefreshPiggyBankButton(bool hideBeforeTutorial) {
    _piggyBankButton->Refresh(hideBeforeTutorial);
}
void BaseViewController::FadePiggyBankButton() { _piggyBankButton->Fade(); }
engine::Transform& BaseViewController::PiggyBankButton() const { return _piggyBankButton->Transform(); }

void BaseViewController::RepositionToPiggyBank(float speed, Action onFinish) {
    constexpr float Above = 200;
    HideDropdownMenu();
    _scrollRect->StopMovement();
    _zoomGestureHandler->SetDefaultZoom();
    // Set after HideDropdownMenu() for the same reason as in RepositionToSlot(), but Clamped here.
    _scrollRect->Movement = engine::ScrollMovement::Clamped;
    // The button has no slot data to take a position from, so its world position is turned into a
    // point of the scrolled content.
    const Vector2 place = _zoomGestureHandler->ContentPoint(PiggyBankButton().Position());
    _zoomGestureHandler->RepositionToPoint({place.x, place.y + Above}, speed, std::move(onFinish));
}

// ---- relocate mode ----

// The frame closes in from beyond the screen's edges.
void BaseViewController::ShowRelocateFrame(float closed) {
    constexpr Vector2 Open{800, 1000};
    const bool notch = DeviceInfo::HasNotch();
    // At 0 the frame is 800 by 1000 larger than its anchors, at 1 it fits. Half closed gives {400,
    // 500}, or {400, 420} with a notch, where the height ends at -160. The clamp stops a curve
    // that overshoots.
    _relocateObjects->Transform().SetSizeDelta(
        Lerp(Open, Vector2{0, notch ? -160.0f : 0}, std::clamp(closed, 0.0f, 1.0f)));
    _relocateObjects->Transform().SetAnchoredPosition({0, notch ? -20.0f : 0});
}

void BaseViewController::EnterRelocateMode(Slot sourceSlot, const std::vector<std::string>& validTargets) {
    const AnimationData& motion = UiAnimations::Instance().BaseRelocateUiAnimation;
    // A frame still opening has a finalizer that switches the object off, so that task must be
    // gone before the frame is switched on.
    TaskManager::KillAllWithTag(_relocateTag);
    _relocateObjects->SetActive(true);
    const auto close = [this, &motion](float phase) { ShowRelocateFrame(motion.AnimationCurve.Evaluate(phase)); };
    BehaviourExtension::StartTask(*this, Task::GenericTween(motion.Duration, close), {_relocateTag});

    HideDropdownMenu();
    HighlightSlot(sourceSlot);
    // The source slot gets the steady highlight, the possible targets only the animated one.
    for (const std::string& slot : validTargets) GetBuildingView(slot).SetHighlightAnimation(true);
    for (const auto& [slot, view] : _buildingViews) view->HideCollectButton();
    _mysticVisionBuilding->SetVisibility(false);
}

void BaseViewController::ExitRelocateMode(bool animated) {
    constexpr float Duration = 0.3f;
    TaskManager::KillAllWithTag(_relocateTag);
    if (animated) {
        // Runs the closing backwards and evenly, without the curve: after 0.15 of the 0.3 seconds
        // the frame is half closed.
        const auto open = [this](float phase) { ShowRelocateFrame(1 - phase); };
        // The frame is switched off only when the task ends. The finalizer holds a handle to the
        // frame and tests it, as the frame may have been destroyed by then.
        BehaviourExtension::StartTask(*this, Task::GenericTween(Duration, open), {_relocateTag})
            ->AddFinalizer([frame = _relocateObjects] {
                if (frame) frame->SetActive(false);
            });
    } else {
        _relocateObjects->SetActive(false);
    }
    for (const auto& [slot, view] : _buildingViews) view->SetHighlightAnimation(false);
    _mysticVisionBuilding->SetVisibility(true);
    ResetHighlights();
}

// ---- changes of the state ----

void BaseViewController::UpdateBuildingStatus(Slot slot) { GetBuildingView(slot).UpdateStatus(false); }

void BaseViewController::UpdateBuildingView(Slot slot) {
    UpdateBuildingStatus(slot);
    // A change in one building can alter what the others may do, so the indicators and builders
    // are refreshed on every view, not just on this one.
    UpdateAllUpgradeIndicators();
    for (const auto& [id, view] : _buildingViews) view->UpdateBuildersInfo();
}

void BaseViewController::UpdateAllUpgradeIndicators() {
    for (const auto& [slot, view] : _buildingViews) view->UpdateLevelInfo();
}

void BaseViewController::OnConstructionStarted(Slot slot) {
    // A construction can start while targets are still marked, so the animated and the steady
    // highlights are both cleared before the redraw.
    for (const auto& [id, view] : _buildingViews) view->SetHighlightAnimation(false);
    ResetHighlights();
    UpdateBuildingView(slot);
}

void BaseViewController::OnConstructionFinished(Slot slot) {
    // The stronghold's level decides which sections and slots are open, so its completion
    // refreshes the whole island; any other building needs only the steps below.
    if (slot == BaseConfiguration::StrongholdSlot) {
        UpdateIsland();
        for (const auto& [id, view] : _buildingViews) view->UpdateStatus(false);
    }
    UpdateBuildingView(slot);
    RefreshDropDownOf(slot);
}

void BaseViewController::RefreshDropDownOf(Slot slot) {
    // Changes elsewhere leave an open menu alone. With no menu open _selectedSlot is empty and
    // matches no real slot.
    if (slot == _selectedSlot) RefreshDropDownIfNeeded();
}

void BaseViewController::OnBuildingUpdated(Slot slot, bool relocated) {
    GetBuildingView(slot).UpdateStatus(relocated);
    RefreshDropDownOf(slot);
    // Only a move changes a building's height on the island, so other updates can keep the present
    // order.
    if (relocated) SortBuildingsVertically();
}

// Any building may have come, gone or moved.
void BaseViewController::OnProgressReplaced() {
    UnselectCurrentSlot();
    UpdateIsland();
    for (const auto& [slot, view] : _buildingViews) view->UpdateStatus(false);
    SortBuildingsVertically();
}

}  // namespace morvik
