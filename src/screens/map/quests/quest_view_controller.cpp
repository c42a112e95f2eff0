/*
 * Switches the quest screen between two layers, the map and the levels of the open line, and runs
 * what moves on the map each frame. Prepare has to come before a line is opened, since that reads
 * the activity. ShowMap and OpenActiveQuestLine both go through SetUiMode, which either swaps the
 * layers at once or starts a task that fades one out and then the other in. They then unlock the
 * zoom handler's view, or lock it and zoom to the line's slot.
 */
#include "screens/map/quests/quest_view_controller.h"

#include <cmath>

#include "client/quests/quest_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/time_provider.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/canvas.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/hud/overlay_controller.h"
#include "screens/map/quests/quest_activity.h"
#include "screens/map/quests/quest_mission_progress_bar.h"
#include "screens/map/quests/quest_slot.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

constexpr Vector2 OpenLineBounds{650, 850};
constexpr double PlanesRoundSeconds = 60;

}  // namespace

COMPONENT_FIELDS(QuestViewController) = {FIELD(_zoomGestureHandler),
                                         FIELD(_mapGroup),
                                         FIELD(_cloudObjectsCanvas),
                                         FIELD(_provinceObjectsCanvas),
                                         FIELD(_questSlots),
                                         FIELD(_classQuestSlot),
                                         FIELD(_majorEventQuestSlot),
                                         FIELD(_secondaryMajorEventQuestSlot),
                                         FIELD(_eventAftermathButton),
                                         FIELD(_eventCountdown),
                                         FIELD(_secondEventCountdown),
                                         FIELD(_expeditionPlace),
                                         FIELD(_mapGrid),
                                         FIELD(_mapGridParameters),
                                         FIELD(_planeAnimation),
                                         FIELD(_levelsScrollView),
                                         FIELD(_questLevelTemplate),
                                         FIELD(_provinceName),
                                         FIELD(_selectedQuestType),
                                         FIELD(_timer),
                                         FIELD(_specialRuleText),
                                         FIELD(_missionProgressBar),
                                         FIELD(_featuredEntityItem),
                                         FIELD(_featuredEntityObjects),
                                         FIELD(_specialRuleContents),
                                         FIELD(_questNameObject),
                                         FIELD(_oddsInfoButton),
                                         FIELD(_rulesInfoButton),
                                         FIELD(_chestRow),
                                         FIELD(_chestTemplate)};

void QuestViewController::Prepare(QuestActivity& activity, QuestManager& questManager) {
    _activity = &activity;
    _questManager = &questManager;
}

void QuestViewController::SetScreenSizeDependantElements() {
    const float notch = DeviceInfo::HasNotch() ? 60 : 0;
    // Shrinks the box by the notch and shifts it by half as much, 60 and 30, so that with a
    // centred pivot only one edge moves.
    _questNameObject->Transform().SetSizeDelta({0, -notch});
    _questNameObject->Transform().SetAnchoredPosition({0, -notch / 2});
}

void QuestViewController::OnEnabled() {
    _mapMaterialRising = false;
    _mapMaterialValue = _mapGridParameters.y;
    // Taking the phase from the time since startup makes the planes seem to have flown on while
    // the map was off: after 150 seconds 2.5 rounds are done, and the animation starts at 0.5.
    const double rounds = TimeProvider::Instance().ScaledTimeSinceStartup() / PlanesRoundSeconds;
    _planeAnimation->Play("Planes", static_cast<float>(rounds - std::floor(rounds)));
}

void QuestViewController::OnFrame() {
    if (_levelsPooledScroll && _provinceObjectsCanvas->Owner().ActiveInTree()) _levelsPooledScroll->Update();
    BreatheGrid();
    if (_activity) _activity->Manager().OverlayController().PlaceExpedition(_expeditionPlace->Transform());
}

// Moves the grid's alpha back and forth between x and y of the parameters. The direction turns
// only in the frame after a limit was passed, so the alpha can overshoot by one frame's step.
void QuestViewController::BreatheGrid() {
    if (_mapMaterialValue > _mapGridParameters.y) _mapMaterialRising = false;
    if (_mapMaterialValue < _mapGridParameters.x) _mapMaterialRising = true;
    _mapMaterialValue += Clock::Current().DeltaTime() * _mapGridParameters.z * (_mapMaterialRising ? 1 : -1);
    _mapGrid->SetAlpha(_mapMaterialValue);
}

// ---- between the map and a line ----

void QuestViewController::ShowMap(bool animateZoom) {
    SetUiMode(false, animateZoom);
    _zoomGestureHandler->UnlockView(animateZoom, true);
}

void QuestViewController::OpenActiveQuestLine(bool animateZoom) {
    // Refreshing first fills the panel with current data before it is shown. It may also close the
    // line, hence the test that follows.
    RefreshQuests(false);
    if (_activity->ActiveQuestLineId() == QuestActivity::NoLine) return;  // it has just expired
    SetUiMode(true, animateZoom);
    _levelsScrollView->StopMovement();
    _zoomGestureHandler->LockView();
    _zoomGestureHandler->ShowBounds(GetBounds(_activity->ActiveQuestLineId()), true, 1, animateZoom);
}

Rect QuestViewController::GetBounds(int32_t activeQuestLineId) const {
    const auto found = _activeQuestLineIdToSlot.find(activeQuestLineId);
    const QuestSlot& slot = found != _activeQuestLineIdToSlot.end() ? *found->second : *_classQuestSlot;
    // Takes the slot's position in the content's space, adds half the content's size and centres
    // the bounds on the result. A slot at (100, -50) in content of 2000 by 1600 gives a corner of
    // (775, 325).
    const Vector2 corner = _zoomGestureHandler->Content().ToLocal(slot.Transform().Position()).XY() +
                           _zoomGestureHandler->Content().Size() / 2 - OpenLineBounds / 2;
    return {corner.x, corner.y, OpenLineBounds.x, OpenLineBounds.y};
}

void QuestViewController::SetUiMode(bool isProvince, bool animated) {
    // A swap still running must be stopped first, or two tasks would write the same alphas.
    TaskManager::KillAllWithTag(_swapTag);
    if (!animated || !Owner().ActiveInTree()) return SetUiModeAtOnce(isProvince);
    const float duration = UiAnimations::Instance().ProvinceZoomAnimation.Duration;
    TaskManager::Run("AnimateUiSwap", this, AnimateUiSwap(isProvince, duration), {_swapTag});
}

void QuestViewController::SetUiModeAtOnce(bool isProvince) {
    SetActiveObjects(isProvince);
    SetLayerAlpha(isProvince, 1);
}

void QuestViewController::SetActiveObjects(bool isProvince) {
    _mapGroup->Owner().SetActive(!isProvince);
    _cloudObjectsCanvas->Owner().SetActive(!isProvince);
    _provinceObjectsCanvas->Owner().SetActive(isProvince);
    // Lifts the block that AnimateUiSwap puts on taps while a layer fades out.
    _mapGroup->BlocksPointers = _provinceObjectsCanvas->BlocksPointers = true;
}

void QuestViewController::SetLayerAlpha(bool ofProvince, float alpha) {
    _mapGroup->SetAlpha(ofProvince ? 0 : alpha);
    _cloudObjectsCanvas->SetAlpha(ofProvince ? 0 : alpha);
    _provinceObjectsCanvas->SetAlpha(ofProvince ? alpha : 0);
}

Routine QuestViewController::AnimateUiSwap(bool isProvince, float duration) {
    // The finalizer sets the end state, whatever the tweens reached. It holds a handle rather than
    // a bare this, because the controller may be gone when it runs.
    Task::Current().AddFinalizer([self = engine::Handle<QuestViewController>(this), isProvince] {
        if (self) self->SetUiModeAtOnce(isProvince);
    });
    _mapGroup->BlocksPointers = _provinceObjectsCanvas->BlocksPointers = false;  // what fades out takes no taps
    // Opening a line spends 60 percent on fading out the map, going back 40 percent on fading out
    // the province. With a duration of 0.5 seconds, opening fades out for 0.3 and in for 0.2.
    const float share = isProvince ? 0.6f : 0.4f;
    co_yield Task::GenericTween(duration * share,
                                [this, isProvince](float phase) { SetLayerAlpha(!isProvince, 1 - phase); });
    // The layers change places while both are at alpha 0, so the switch itself isn't seen.
    SetActiveObjects(isProvince);
    co_yield Task::GenericTween(duration * (1 - share),
                                [this, isProvince](float phase) { SetLayerAlpha(isProvince, phase); });
}

}  // namespace morvik
