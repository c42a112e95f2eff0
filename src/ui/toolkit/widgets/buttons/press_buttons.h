#pragma once

#include <functional>

#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

// Makes any picture a button; it may shrink and light up while it is held.
class SimpleButton : public CustomButton,
                     public engine::PointerDownHandler,
                     public engine::PointerUpHandler,
                     public engine::PointerExitHandler {
public:
    PreciseButton* Button() override { return _button.Get(); }
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override { ShowHeld(false); }
    void OnPointerExit(engine::PointerEvent&) override { ShowHeld(false); }
    void OnFrame() override;

protected:
    void OnDisabled() override;

private:
    void ShowHeld(bool held);

    engine::Handle<PreciseButton> _button;
    bool _animated = false;
    bool _highlightAnimation = false;
    float _buttonPressedScale = 1;
    bool _held = false;

    COMPONENT(SimpleButton, CustomButton)
};

// Makes no sound when it is pressed.
class SilentButton : public CustomButton {
public:
    PreciseButton* Button() override { return _button.Get(); }

protected:
    std::string ClickDownSound() const override { return ""; }

private:
    engine::Handle<PreciseButton> _button;

    COMPONENT(SilentButton, CustomButton)
};

// Repeats its action while it is held, faster and faster, without sound or throttle.
class ContinuousClickButton : public CustomButton,
                              public engine::PointerDownHandler,
                              public engine::PointerClickHandler,
                              public engine::PointerExitHandler {
public:
    PreciseButton* Button() override { return _button.Get(); }
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent&) override { _isPointerDown = false; }
    void OnPointerExit(engine::PointerEvent&) override { _isPointerDown = false; }
    void OnFrame() override;

protected:
    void OnDisabled() override;

private:
    engine::Handle<PreciseButton> _button;
    bool _isPointerDown = false;
    bool _isLongPress = false;
    double _pointerDownTime = 0;
    double _lastClickTime = 0;

    COMPONENT(ContinuousClickButton, CustomButton)
};

// Tells a click from a long press. Without OnLongClick every release is a click.
class LongClickButton : public engine::Component,
                        public engine::PointerDownHandler,
                        public engine::PointerClickHandler,
                        public engine::PointerExitHandler {
public:
    std::function<void()> OnClick;
    std::function<void()> OnLongClick;
    bool Interactable = true;

    void BlockLongPress() { _isLongPressBlocked = true; }  // for this touch: it has become a drag

    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent&) override;
    void OnPointerExit(engine::PointerEvent&) override { _isPointerDown = false; }
    void OnFrame() override;

protected:
    void OnDisabled() override { _isPointerDown = false; }

private:
    bool _isPointerDown = false;
    bool _isLongPress = false;
    bool _isClickDiscarded = false;
    bool _isLongPressBlocked = false;
    double _pointerDownTime = 0;

    COMPONENT(LongClickButton, engine::Component)
};

// Tells where it was tapped, in shares of a rectangle's size from its pivot.
class NormalizedCoordinatesButton : public ZorBehaviour, public engine::PointerClickHandler {
public:
    std::function<void(Vector2)> OnClick;

    void OnPointerClick(engine::PointerEvent& event) override;

private:
    engine::Handle<engine::Object> _rectTransform;

    COMPONENT(NormalizedCoordinatesButton, ZorBehaviour)
};

}  // namespace morvik
