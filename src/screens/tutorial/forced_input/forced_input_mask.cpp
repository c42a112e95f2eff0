/*
 * Limits the player's touches to what a tutorial step asks for, and shows where that is. A request
 * goes through Init, which wipes the former one, and then adds its message, arrow or hand. Touches
 * reach the mask first and are forwarded to the targets under them, while a late frame step
 * follows targets that move and redraws the holes. The same step watches whether the player can
 * still go on; if not, it has the tutorial ask again and in the end lets the player go. Targets
 * are held by handles and may vanish at any time, so they are tested before use.
 */
#include "screens/tutorial/forced_input/forced_input_mask.h"

#include <algorithm>

#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/time_provider.h"
#include "core/support/clock.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/drawing/render_target.h"
#include "engine/layout/canvas.h"
#include "screens/battle/battle_activity.h"
#include "screens/tutorial/forced_input/forced_input_message_box.h"
#include "screens/tutorial/forced_input/pointers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(ForcedInputMask) = {
    FIELD(_canvasGroup), FIELD(_dimmer), FIELD(_contentArea),      FIELD(_messageBox),
    FIELD(_arrow),       FIELD(_hand),   INJECT(_activityManager),
};

namespace {

using EventKind = engine::Input::Kind;

// Seconds in which a request fades in from invisible to full.
constexpr float RevealDuration = 0.4f;
// How long the targets may be missing or the mask hidden before the step is asked for again. A
// block gets the longer time below.
constexpr float LostTargetSeconds = 2;
// Serves twice: as the patience of WatchTargets with a block, and as the age from which a click on
// blocked input is logged.
constexpr int64_t LongBlockMillis = 15'000;
// The first two rounds ask the tutorial again; the third gives up.
constexpr int32_t MostVainRounds = 3;

engine::Button* FirstShownButton(engine::Object& target) {
    for (engine::Button* button : target.GetAllInDescendants<engine::Button>()) {
        if (button->IsActive()) return button;
    }
    return nullptr;
}

// A target without an active button does not refuse: it may take the touch in some other way, as a
// tile does.
bool RefusesTaps(engine::Object& target) {
    const engine::Button* const button = FirstShownButton(target);
    return button && !button->IsInteractable();
}

// World x and y are used as screen pixels here, which is how the callers compare the result with
// screen points.
Vector2 MiddleOnScreen(const engine::Transform& rect) { return rect.ToWorld(rect.Rect().Center()).XY(); }

}  // namespace

// The mask lies beside the overlay object, under the same parent, and has to exist there: the
// result of the search is used unchecked.
ForcedInputMask& ForcedInputMask::Of(const ActivityManager& manager) {
    return *manager.OverlayObject().Parent()->Find("ForcedInputMask")->Get<ForcedInputMask>();
}

// A request belongs to the screen it was made on. A change of screen makes it invisible but leaves
// it in force, so WatchTargets notices the hidden mask and has the step asked for again unless a
// new request comes first.
void ForcedInputMask::PostAwake() {
    _screenChanges = _activityManager->ActivityChanged.Subscribe([this](Activity*) {
        _revealing = false;
        _canvasGroup->SetAlpha(0);
    });
}

void ForcedInputMask::SetScreenSizeDependantElements() {
    // The content area is 160 units less high on such displays than on others.
    const bool inset = DeviceInfo::HasNotch() || DeviceInfo::IsTallDisplay();
    _contentArea->Transform().SetSizeDelta({0, inset ? -160.0f : 0});
}

// Clearing the selected target keeps a later release from reaching a button of an ended request.
// The dimmer may already be gone when the whole tree is torn down, hence the test.
void ForcedInputMask::OnDisabled() {
    _vainRounds = 0;
    _selectedTarget = nullptr;
    _holeMask.Release();
    if (_dimmer) _dimmer->SetTexture(nullptr);
}

void ForcedInputMask::OnAppPaused(bool paused) {
    // Set on pausing and on resuming alike, so time spent in the background does not count as
    // blocked time for the log.
    _blockedSinceMillis = TimeProvider::Instance().TimeMillis();
    // The contents of a render target can be lost while the app is in the background, so the holes
    // are drawn again.
    if (!paused && IsActive()) RedrawHoles();
}

// ---- requests ----

void ForcedInputMask::Init(const std::vector<engine::Transform*>& targets, bool passing, bool dimmed, bool reveal) {
    // Resets all that a former request may have left, so callers set their own flags, action and
    // arrow after Init, not before. The count of vain rounds is left alone on purpose: the request
    // may be the answer to such a round.
    _targets.clear();
    for (engine::Transform* target : targets) {
        // Null targets are dropped, so there may be fewer targets than were passed in.
        if (target) _targets.emplace_back(target->Owner());
    }
    _passingInputEvents = passing;
    _dragRequested = _logNextBlockedClick = false;
    _onClick = {};
    _secondsOutOfReach = 0;
    _revealing = reveal;
    _canvasGroup->SetAlpha(reveal ? 0 : 1);
    _dimmer->SetAlpha(dimmed ? DefaultOpacity : 0);
    _dimmer->Owner().SetActive(dimmed);
    _messageBox->Owner().SetActive(false);
    _hand->Owner().SetActive(false);
    // The rectangles come first, because both the arrow and the holes are worked out from them.
    _targetRects = PaddedTargetRects();
    PointAtTargets(ArrowPosition::None);
    RedrawHoles();
}

void ForcedInputMask::Describe(const TextKey& key, engine::Alignment anchor, MessageBoxAnchors boxAnchors,
                               const Sprite& sprite, Action buttonAction) {
    _messageBox->Place(boxAnchors);
    // Without a text the box stays hidden, as Init left it.
    if (!key.Id.empty())
        _messageBox->Configure(key, anchor, sprite, engine::Alignment::MiddleCenter, std::move(buttonAction));
}

// The action has two possible places. If the target may take input, a click on it runs the action;
// if not, the target is just pointed at and the action goes to the button of the message box.
void ForcedInputMask::ForceInput(engine::Transform& target, Action onClick, ArrowPosition arrowPosition,
                                 const TextKey& descriptionKey, engine::Alignment descriptionAnchor,
                                 bool allowTargetInput, bool dimmed, Sprite sprite) {
    Init({&target}, allowTargetInput, dimmed);
    _onClick = onClick;
    Describe(descriptionKey, descriptionAnchor, MessageBoxAnchors::Default, sprite,
             allowTargetInput ? Action() : onClick);
    PointAtTargets(arrowPosition);
}

void ForcedInputMask::ForceInput(Action onClick, ArrowPosition arrowPosition, bool, const TextKey& descriptionKey,
                                 engine::Alignment descriptionAnchor, bool dimmed, MessageBoxAnchors boxAnchors,
                                 const std::vector<engine::Transform*>& targets) {
    Init(targets, true, dimmed);
    _onClick = std::move(onClick);
    Describe(descriptionKey, descriptionAnchor, boxAnchors);
    PointAtTargets(arrowPosition);
}

// The order of the targets matters: the hand moves from the first rectangle to the second. A
// target that has vanished yields no rectangle, so the number is tested before indexing. The drag
// flag also makes OnDrag forward movement and OnPointerUp report the true place of release.
void ForcedInputMask::ForceDrag(HandOrientation handOrientation, const TextKey& descriptionKey,
                                engine::Alignment descriptionAnchor, bool dimmed, MessageBoxAnchors boxAnchors,
                                engine::Transform& origin, engine::Transform& target) {
    Init({&origin, &target}, true, dimmed);
    _dragRequested = true;
    Describe(descriptionKey, descriptionAnchor, boxAnchors);
    if (_targetRects.size() == 2)
        _hand->StartAnimation(_targetRects[0].Center(), _targetRects[1].Center(), handOrientation);
}

void ForcedInputMask::ShowMessage(Action onClick, const TextKey& textKey, engine::Alignment textAlignment,
                                  Sprite sprite, engine::Alignment anchor, bool dimmed, bool revealAnimation,
                                  const std::vector<std::pair<TextKey, Sprite>>& middleDescriptionsToSprites,
                                  bool smallMiddleSprites) {
    // With no targets and nothing passed on, the button of the message box is the way forward.
    Init({}, false, dimmed, revealAnimation);
    // In a battle most messages speak of the enemies, whose numbers and bars lie in the middle of a tall screen.
    const bool inBattle = _activityManager->CurrentActivity() == &_activityManager->Screen<BattleActivity>();
    _messageBox->Place(inBattle ? MessageBoxAnchors::BattleOverGrid : MessageBoxAnchors::Default);
    _messageBox->Configure(textKey, anchor, sprite, textAlignment, std::move(onClick), middleDescriptionsToSprites,
                           smallMiddleSprites);
}

// Blocks without showing anything: no dimming, no fade, no message. The time stamp and the flag
// let a click be logged once the block has lasted too long, and WatchTargets counts this state as
// blocked.
void ForcedInputMask::StopAllInput() {
    Init({}, false, false, false);
    _logNextBlockedClick = true;
    _blockedSinceMillis = TimeProvider::Instance().TimeMillis();
}

// False means that no touch can lead anywhere, which WatchTargets treats as a block.
bool ForcedInputMask::InputAllowed() const { return _passingInputEvents || _messageBox->ButtonShown(); }

bool ForcedInputMask::DismissMessage() {
    if (!_messageBox->ButtonShown()) return false;
    Fire(Action(_messageBox->Button().OnClick));  // a copy: it may show the next message
    return true;
}

// ---- what is seen ----

float ForcedInputMask::ScaledPadding() const { return Transform().Size().y * Padding / 1920; }

// The rectangles are in the mask's own coordinates, and half the padding is added on each side. On
// a canvas 1920 high that is 45, so a target of 200 by 100 gives 290 by 190; on one 960 high it is
// 22.5. Vanished targets are skipped, so indices need not match those of _targets.
std::vector<Rect> ForcedInputMask::PaddedTargetRects() const {
    const Vector2 margin{ScaledPadding() / 2, ScaledPadding() / 2};
    std::vector<Rect> rects;
    for (const engine::Handle<engine::Object>& target : _targets) {
        if (!target) continue;
        const std::array<Vector3, 4> corners = target->Transform().WorldCorners();
        const Vector2 a = Transform().ToLocal(corners[0]).XY(), b = Transform().ToLocal(corners[2]).XY();
        const Rect rect = HoleMask::Union({a.x, a.y}, {b.x, b.y});  // a target may be mirrored
        rects.push_back(Rect::FromMinMax(rect.Min() - margin, rect.Max() + margin));
    }
    return rects;
}

// The arrow points at the box around all targets together. For targets from (0, 0) to (100, 50)
// and from (200, 0) to (300, 50) the box ends at (300, 50), so Left gives (0, 25) and Up gives
// (150, 50). Without targets it is the origin.
Vector2 ForcedInputMask::ArrowPoint() const {
    if (_targetRects.empty()) return {};
    Rect box = _targetRects[0];
    for (const Rect& rect : _targetRects) box = HoleMask::Union(box, rect);
    switch (_arrowPosition) {
        case ArrowPosition::Left: return {box.XMin(), box.Center().y};
        case ArrowPosition::Right: return {box.XMax(), box.Center().y};
        case ArrowPosition::Up: return {box.Center().x, box.YMax()};
        case ArrowPosition::Down: return {box.Center().x, box.YMin()};
        default: return box.Max();
    }
}

// Tested for the sides alone. If the canvas ends at x = 540, an arrow to the right of an edge at
// 300 fits, since it needs 490, while one at 400 would need 590.
bool ForcedInputMask::HasRoomForArrow() const {
    constexpr float ArrowLength = 190;  // with its bounce
    if (_arrowPosition == ArrowPosition::Right) return ArrowPoint().x + ArrowLength <= Transform().Rect().XMax();
    if (_arrowPosition == ArrowPosition::Left) return ArrowPoint().x - ArrowLength >= Transform().Rect().XMin();
    return true;
}

// Beside a wide button there may be too little of the screen left.
void ForcedInputMask::PointAtTargets(ArrowPosition arrowPosition) {
    // Stored before the test, since HasRoomForArrow and ArrowPoint both read the field. Once it
    // has fallen back to Down it stays so for this request, as later calls pass the stored
    // position in again.
    _arrowPosition = arrowPosition;
    if (!HasRoomForArrow()) _arrowPosition = ArrowPosition::Down;
    _arrow->SetArrowTarget(ArrowPoint(), _arrowPosition);
}

void ForcedInputMask::RedrawHoles() {
    // Noted even when there is no dimming to draw; otherwise OnLateFrame would take the area for
    // changed in every frame.
    _drawnArea = Transform().Rect();
    if (!_dimmer->Owner().Active()) return;
    const Vector2 screenSize = Transform().VectorToWorld(Transform().Size()).XY();
    _dimmer->SetTexture(_holeMask.Draw(HoleMask::Merge(_targetRects), Transform().Rect(), ScaledPadding(), screenSize));
}

void ForcedInputMask::OnLateFrame() {
    // Unscaled time lets the fade go on while the game's time stands still. A frame of 0.02
    // seconds adds 0.05, so the fade takes 20 such frames.
    if (_revealing)
        _canvasGroup->SetAlpha(
            std::min(1.0f, _canvasGroup->Alpha() + Clock::Current().UnscaledDeltaTime() / RevealDuration));
    // Comes before the targets are read, because it may lead to a new request that replaces them.
    WatchTargets();
    if (_targets.empty()) return;
    KeepMessageOffTarget();
    std::vector<Rect> rects = PaddedTargetRects();
    // Drawing the holes is costly next to this comparison, so it happens when a target or the
    // canvas has really changed.
    if (rects == _targetRects && Transform().Rect() == _drawnArea) return;
    _targetRects = std::move(rects);
    // As long as the arrow fits it is merely moved; if the target has come too near the edge, it
    // is pointed anew and turns to Down.
    HasRoomForArrow() ? _arrow->MoveTo(ArrowPoint()) : PointAtTargets(_arrowPosition);
    if (_targetRects.size() == 2) _hand->MoveTo(_targetRects[0].Center(), _targetRects[1].Center());
    RedrawHoles();
}

// Where a button lies depends on the screen's shape, so the place that a step asks for may be the button's own.
void ForcedInputMask::KeepMessageOffTarget() {
    // Applies to a single target that takes taps. A drag has two and is left out. The rectangle is
    // given unpadded and in world coordinates, unlike those in _targetRects.
    if (!_passingInputEvents || _targets.size() != 1 || !_targets[0]) return;
    const std::array<Vector3, 4> corners = _targets[0]->Transform().WorldCorners();
    const Vector2 a = corners[0].XY(), b = corners[2].XY();
    _messageBox->KeepClearOf(HoleMask::Union({a.x, a.y}, {b.x, b.y}));
}

// A list that was made anew has taken the target with it, it lies off the screen, its button has gone grey, another
// screen has hidden the request, or nobody goes on after a block: the screen on top is asked again. When that leads
// nowhere, the player is let go: no lesson is worth the game.
void ForcedInputMask::WatchTargets() {
    if (!Owner().GetInAncestors<engine::Canvas>()->Enabled()) return;  // a minigame has the screen
    // The middle decides: a target partly off the screen still counts while its centre can be
    // seen.
    const auto isThere = [this](const auto& target) {
        return target && target->ActiveInTree() && Transform().ContainsScreenPoint(MiddleOnScreen(target->Transform()));
    };
    const auto isUsable = [&](const auto& target) { return isThere(target) && !RefusesTaps(*target); };
    const bool hasTarget = std::ranges::any_of(_targets, isThere);
    const bool shown = _revealing || _canvasGroup->Alpha() > 0;
    // Blocked means that nothing can be tapped: there is neither a passing target nor a message
    // button, or targets are in view but all of those refuse taps. A missing target is not a block
    // and has the shorter patience.
    const bool blocked =
        !InputAllowed() || (_passingInputEvents && hasTarget && std::ranges::none_of(_targets, isUsable));
    // All is well, which also ends a series of vain rounds. A plain message has no targets and
    // gets here through its button and not passing input.
    if (!blocked && shown && (hasTarget || !_passingInputEvents)) {
        _secondsOutOfReach = 0;
        _vainRounds = 0;
        return;
    }
    _secondsOutOfReach += Clock::Current().UnscaledDeltaTime();
    if (_secondsOutOfReach < (blocked ? LongBlockMillis / 1000 : LostTargetSeconds)) return;
    _secondsOutOfReach = 0;
    TutorialTracker& tutorial = TutorialTracker::Get();
    // Kept in a local because asking again can disable the mask, and OnDisabled sets the count to
    // 0; without restoring it the third round would never come. A target that stays lost is thus
    // asked for after about 2 and 4 seconds and given up after 6, a lasting block after about 45.
    const int32_t rounds = ++_vainRounds;
    if (rounds >= MostVainRounds) return tutorial.LetPlayerGo();
    tutorial.BroadcastActiveStep();
    _vainRounds = rounds;  // a tip is asked for again by way of closing this mask
}

std::vector<Vector2> ForcedInputMask::ShownPoints() const {
    // Nothing is reported during the fade, so a point is given once the request is fully visible.
    if (!IsActive() || _canvasGroup->Alpha() < 1) return {};
    // A message button goes before the targets, as it has to be dealt with first.
    if (_messageBox->ButtonShown()) return {MiddleOnScreen(_messageBox->Button().Transform())};
    std::vector<Vector2> points;
    for (const engine::Handle<engine::Object>& target : _targets) {
        if (_passingInputEvents && target && target->ActiveInTree())
            points.push_back(MiddleOnScreen(target->Transform()));
    }
    // A place that the message covers or that lies off the screen cannot be tapped. For a drag
    // this can leave fewer than two points, so callers should not count on both.
    std::erase_if(points, [this](Vector2 point) {
        return _messageBox->Covers(point) || !Transform().ContainsScreenPoint(point);
    });
    return points;
}

// ---- touches ----

ForcedInputMask::Targets ForcedInputMask::TargetsAt(Vector2 screenPoint) const {
    // Tests the target's own area, without the padding of its hole: a touch in the bright margin
    // hits nothing. Targets may overlap, so several can be returned.
    Targets hit;
    if (!_passingInputEvents) return hit;
    for (const engine::Handle<engine::Object>& target : _targets) {
        if (target && target->ActiveInTree() && target->Transform().ContainsScreenPoint(screenPoint))
            hit.push_back(target);
    }
    return hit;
}

void ForcedInputMask::Forward(engine::Object& target, EventKind kind, engine::PointerEvent event) {
    _targetHit = target;
    // The target may be a container, in which case the event goes to its first active button. The
    // event was taken by value, so the receiver cannot change it for the caller.
    engine::Button* const button = FirstShownButton(target);
    engine::Input::Current().Send(button ? button->Owner() : target, kind, event);
}

void ForcedInputMask::OnPointerDown(engine::PointerEvent& event) {
    _targetHit = nullptr;
    // With two targets A and B under the finger, A gets Down and Enter, then Up, before B gets
    // Down and Enter; B stays selected. The handle is tested again before each event, since the
    // one before may have destroyed the target.
    for (const engine::Handle<engine::Object>& target : TargetsAt(event.Position)) {
        if (_selectedTarget) Forward(*_selectedTarget, EventKind::Up, event);  // no button stays pressed
        _selectedTarget = target;
        if (target) Forward(*target, EventKind::Down, event);
        if (target) Forward(*target, EventKind::Enter, event);
    }
}

void ForcedInputMask::OnPointerUp(engine::PointerEvent& event) {
    _targetHit = nullptr;
    // Cleared before forwarding, so that whatever the release sets off does not find an old
    // selection.
    const engine::Handle<engine::Object> target = std::exchange(_selectedTarget, nullptr);
    if (!target) return;
    // A tile that is to be tapped must not take a sliding finger for a swipe.
    engine::PointerEvent release = event;
    if (!_dragRequested) release.Position = event.PressPosition;
    Forward(*target, EventKind::Up, release);
}

void ForcedInputMask::OnDrag(engine::PointerEvent& event) {
    _targetHit = nullptr;
    // A drag is reported to the target where it began, but only while the finger is over one of
    // the targets; movement between them is not passed on.
    if (_dragRequested && _selectedTarget && !TargetsAt(event.Position).empty())
        Forward(*_selectedTarget, EventKind::Drag, event);
}

void ForcedInputMask::OnPointerClick(engine::PointerEvent& event) {
    _targetHit = nullptr;
    if (!_passingInputEvents) return LogBlockedClickIfNeeded();
    const int32_t frame = Clock::Current().FrameNumber();
    // The press must have begun on a target, and the loop below also wants the release on one, so
    // a finger that slides in from elsewhere does not count.
    if (frame < _nextClickFrame || TargetsAt(event.PressPosition).empty()) return;

    const Action onClick = _onClick;  // the target's own action may make the next request
    bool taken = false;
    for (const engine::Handle<engine::Object>& target : TargetsAt(event.Position)) {
        if (!target) continue;
        // The flow must not move on past a button that did nothing.
        if (RefusesTaps(*target)) continue;
        Forward(*target, EventKind::Click, event);
        taken = true;
    }
    // The action runs once however many targets took the click, and not at all if all of them
    // refused.
    if (!taken || !onClick) return;
    // A click in frame 100 shuts out others in frames 100 and 101, so a quick second tap cannot
    // run the action twice before it has taken effect.
    _nextClickFrame = frame + 2;
    // Run through the activity manager and not the mask, which the target's own action may have
    // closed by then.
    BehaviourExtension::ExecuteDelayedAction(*_activityManager, onClick);
}

void ForcedInputMask::LogBlockedClickIfNeeded() {
    // A click within the time limit leaves the flag set, so a later one can still be logged; after
    // that the log stays quiet until input is stopped again.
    if (!_logNextBlockedClick || TimeProvider::Instance().TimeMillis() - _blockedSinceMillis <= LongBlockMillis) return;
    _logNextBlockedClick = false;
    engine::EngineLog::Write(LogKind::Error, "Registered click in activity " +
                                                 ActivityManager::NameOf(_activityManager->CurrentActivity()) +
                                                 " while input has been blocked for too long.");
}

}  // namespace morvik
