#pragma once

#include <memory>

#include "engine/input/scroll_view.h"
#include "ui/toolkit/lists/swipe.h"

namespace morvik {

class CustomButton;
class Task;

// Beside a scroll view of pages, each as wide as its viewport: after a drag it glides to the nearest page, after a
// swipe or a turn of the wheel to the next. The content's pivot is at its left, the viewport's in its middle.
class HorizontalScrollSnap : public engine::Component,
                             public engine::PotentialDragHandler,
                             public engine::DragHandler,
                             public engine::ScrollHandler {
public:
    static constexpr double FastSwipeMaxTime = 0.4;
    static constexpr float FastSwipeThreshold = 80;

    Event<> OnDragStarted;

    void Initialize(int32_t itemCount, int32_t spacing);
    void SelectItem(int32_t index, bool animated);
    bool MovingToTarget() const { return _movingToTarget; }
    engine::ScrollView& ScrollRect() const { return *Get<engine::ScrollView>(); }
    engine::Transform& Content() const { return ScrollRect().Content->Transform(); }

    void OnPotentialDrag(engine::PointerEvent& event) override;
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override { _swipe.Follow(event); }
    void OnEndDrag(engine::PointerEvent& event) override;
    void OnScroll(engine::PointerEvent& event) override;
    void OnFrame() override;

protected:
    void OnDisabled() override;

private:
    float ScrollRectWidth() const;
    float PageWidth() const { return static_cast<float>(_spacing) + ScrollRectWidth(); }
    float SnapPosition(int32_t page) const { return static_cast<float>(-page) * PageWidth() - ScrollRectWidth() / 2; }
    float ClosestSnapPosition(float x) const;
    void PlaceContent(float x);

    float _speed = 10;  // share of the remaining way, a second
    int32_t _spacing = 0;
    int32_t _itemsCount = 0;
    bool _movingToTarget = false;
    float _xPositionTarget = 0;
    double _dragStartTime = 0;
    float _dragStartX = 0;
    Swipe _swipe;

    COMPONENT(HorizontalScrollSnap, engine::Component)
};

// Beside a vertical scroll view: two buttons that page it, and tell by their colour whether there is more to see.
class ScrollButtons : public engine::Component {
public:
    void Scroll(Vector2 position);  // normalised: y is 1 at the top
    void UpdateButtons(Vector2 position);

protected:
    void OnEnabled() override;
    void OnDisabled() override { _scrolled.Cancel(); }
    void OnStart() override;

private:
    engine::ScrollView& ScrollRect() const { return *Get<engine::ScrollView>(); }
    float ViewportHeight() const;
    void Page(float direction);

    engine::Handle<CustomButton> _specialScrollDown, _specialScrollUp;
    Color _inactiveColor{1, 1, 1, 0.3f};
    Color _activeColor = Color::White;
    float _extraHeight = 0;
    bool _defaultsToBottom = false;

    float _currentYPosition = 0;  // as the buttons last set it
    std::shared_ptr<Task> _scrollTask;
    Subscription _scrolled;

    COMPONENT(ScrollButtons, engine::Component)
};

}  // namespace morvik
