/*
 * Moves a scroll view's content in two ways, by pages and by buttons. For pages, drags, wheel
 * turns and SelectItem choose a target position, and OnFrame glides there unless SelectItem jumps
 * at once; starting a drag suspends the glide. Initialize has to supply the page count before the
 * nearest page can be found. For buttons, each press starts a short tween of the normalised
 * position, and the buttons are recoloured or hidden as that position changes.
 */
#include "ui/toolkit/lists/scroll_helpers.h"

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(HorizontalScrollSnap) = {FIELD(_speed), FIELD(_spacing)};
COMPONENT_FIELDS(ScrollButtons) = {
    FIELD(_specialScrollDown), FIELD(_specialScrollUp), FIELD(_inactiveColor),
    FIELD(_activeColor),       FIELD(_extraHeight),     FIELD(_defaultsToBottom),
};

namespace {

constexpr float FastestForTapsOnPages = 200;  // units a second; less than for a list, since no press stops them

Vector2 ViewportSize(const engine::ScrollView& scroll) {
    return (scroll.Viewport ? scroll.Viewport->Transform() : scroll.Transform()).Size();
}

}  // namespace

// ---- pages ----

void HorizontalScrollSnap::Initialize(int32_t itemCount, int32_t spacing) {
    _itemsCount = itemCount;
    _spacing = spacing;
}

// Cut to whole units for both the page width and the snap positions: a width of 800.6 and a
// spacing of 20 make pages 820 apart, at -400, -1220 and -2040.
float HorizontalScrollSnap::ScrollRectWidth() const { return std::trunc(ViewportSize(ScrollRect()).x); }

// Walks on while the next page is at least as near, so a tie goes to the later page. Positions
// beyond either end yield the first or last page, which lets callers add a whole page without
// checking the range.
float HorizontalScrollSnap::ClosestSnapPosition(float x) const {
    int32_t page = 0;
    while (page + 1 < _itemsCount && std::abs(x - SnapPosition(page + 1)) <= std::abs(x - SnapPosition(page))) page++;
    return SnapPosition(page);
}

void HorizontalScrollSnap::PlaceContent(float x) {
    ScrollRect().StopMovement();
    Content().SetLocalPosition({x, Content().LocalPosition().y, 0});
}

// The index is not limited to the page count here. The target is stored even for a jump, because
// OnScroll counts the next page from it.
void HorizontalScrollSnap::SelectItem(int32_t index, bool animated) {
    _xPositionTarget = SnapPosition(index);
    _movingToTarget = animated;
    if (!animated) PlaceContent(_xPositionTarget);
}

// The pages glide on under a finger that does not move them: it taps nothing on its way.
void HorizontalScrollSnap::OnPotentialDrag(engine::PointerEvent& event) {
    _swipe.Press(event);
    // The speed at which OnFrame is gliding: with _speed at 10, taps are refused while more than
    // 20 units remain.
    const float speed = _speed * std::abs(_xPositionTarget - Content().LocalPosition().x);
    if (_movingToTarget && speed > FastestForTapsOnPages) event.EligibleForClick = false;
}

void HorizontalScrollSnap::OnBeginDrag(engine::PointerEvent& event) {
    _swipe.Begin(event);
    OnDragStarted.Fire();
    _movingToTarget = false;
    _dragStartX = Content().LocalPosition().x;
    _dragStartTime = Clock::Current().UnscaledTime();
}

void HorizontalScrollSnap::OnEndDrag(engine::PointerEvent& event) {
    const bool pinched = !_swipe.Follow(event);
    const float x = Content().LocalPosition().x, moved = x - _dragStartX;
    const bool swiped =
        Clock::Current().UnscaledTime() - _dragStartTime <= FastSwipeMaxTime && std::abs(moved) > FastSwipeThreshold;
    // A swipe counts one page from where the drag began, however short it was: from -400, a quick
    // move of -100 aims at -1220, though -500 is nearer to the first page. A pinch returns to the
    // page of the start.
    _xPositionTarget = ClosestSnapPosition(pinched  ? _dragStartX
                                           : swiped ? _dragStartX + std::copysign(PageWidth(), moved)
                                                    : x);
    _movingToTarget = true;
}

// On the way to a page it only hastens, until it would pass that one.
void HorizontalScrollSnap::OnScroll(engine::PointerEvent& event) {
    const float moved = event.ScrollDelta.y - event.ScrollDelta.x;  // as the scroll view has moved the content
    const float way = _xPositionTarget - Content().LocalPosition().x;
    if (moved == 0 || ScrollRect().Dragging() || (_movingToTarget && way * moved > 0)) return;
    // Counts from the target, not from the present place, so a turn against a running glide leads
    // back one page from where it was heading.
    _xPositionTarget = ClosestSnapPosition(_xPositionTarget + std::copysign(PageWidth(), moved));
    _movingToTarget = true;
}

void HorizontalScrollSnap::OnFrame() {
    constexpr float ShortestStep = 2;
    if (!_movingToTarget) return;
    const float x = Content().LocalPosition().x;
    // Covers a share of what remains: 500 units at a speed of 10 and a frame of 0.016 s give 80.
    // The clamp keeps a long frame from overshooting, and the shortest step lets the glide end
    // instead of slowing down forever.
    const float step = std::abs(_xPositionTarget - x) * UiMath::Clamp01(_speed * Clock::Current().UnscaledDeltaTime());
    const float next = UiMath::MoveTowards(x, _xPositionTarget, std::max(step, ShortestStep));
    _movingToTarget = std::abs(_xPositionTarget - next) >= 1;
    PlaceContent(_movingToTarget ? next : _xPositionTarget);
}

void HorizontalScrollSnap::OnDisabled() {
    const engine::ScrollView* scroll = Get<engine::ScrollView>();
    // No more frames will finish the glide, so it ends on its page now. The flag is cleared even
    // if the scroll view or its content is gone.
    if (std::exchange(_movingToTarget, false) && scroll && scroll->Content) PlaceContent(_xPositionTarget);
}

// ---- buttons ----

float ScrollButtons::ViewportHeight() const { return ViewportSize(ScrollRect()).y; }

void ScrollButtons::OnStart() {
    _specialScrollDown->OnClick = [this] { Page(-1); };
    _specialScrollUp->OnClick = [this] { Page(1); };
}

void ScrollButtons::OnEnabled() {
    _scrolled = ScrollRect().Changed.Subscribe([this](Vector2 position) { UpdateButtons(position); });
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { Scroll({0, _defaultsToBottom ? 0.0f : 1}); });
}

void ScrollButtons::Page(float direction) {
    const float content = ScrollRect().Content->Transform().Size().y;
    // Long content moves by one viewport, 600 of 3000 being 0.2; shorter content moves by half its
    // range. Counting from the last target lets quick presses add up while a tween is still
    // running.
    const float step = content > std::max(ViewportHeight(), 1000.0f) ? ViewportHeight() / content : 0.5f;
    Scroll({0, UiMath::Clamp01(_currentYPosition + direction * step)});
}

void ScrollButtons::Scroll(Vector2 position) {
    _currentYPosition = position.y;
    // An earlier tween would go on setting its own position against the new one.
    if (_scrollTask) _scrollTask->Kill();
    const auto move = [this, from = ScrollRect().NormalizedPosition(), position](float phase) {
        ScrollRect().SetNormalizedPosition(Lerp(from, position, phase));
    };
    _scrollTask = BehaviourExtension::StartTask(*this, Task::GenericTween(0.2f, move));
    UpdateButtons(position);
}

void ScrollButtons::UpdateButtons(Vector2 position) {
    // Extra height counts as content: a viewport of 600 with content of 580 and 40 extra still
    // shows the buttons.
    const bool scrolls = ViewportHeight() < ScrollRect().Content->Transform().Size().y + _extraHeight;
    _specialScrollUp->Owner().SetActive(scrolls);
    _specialScrollDown->Owner().SetActive(scrolls);
    if (!scrolls) return;
    // The small tolerance at each end lets a button go inactive although the position is not
    // exactly 1 or 0.
    _specialScrollUp->ButtonImage()->SetColor(position.y < 0.99f ? _activeColor : _inactiveColor);
    _specialScrollDown->ButtonImage()->SetColor(position.y > 0.01f ? _activeColor : _inactiveColor);
}

}  // namespace morvik
