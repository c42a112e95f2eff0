#pragma once

#include <memory>

#include "core/support/event.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"

namespace morvik::engine {

class Image;
class Sprite;

// How a button shows that it is pressed or disabled: not at all (its owner does), by its image's colour, or by sprites
// in place of the image's.
MORVIK_ENUM(ButtonLook, None, Colors, Sprites)

// Takes the clicks on the graphics of its object and below. One that is not interactable swallows them.
class Button : public Component,
               public PointerDownHandler,
               public PointerUpHandler,
               public PointerClickHandler,
               public PointerEnterHandler,
               public PointerExitHandler {
public:
    Event<> OnClick;
    float SecondsToLookLonger = 0;  // than Input::Deafen() gives the player for all else

    bool Interactable() const { return _interactable; }  // its own flag
    void SetInteractable(bool interactable);
    bool IsInteractable() const;  // and no canvas group above says no
    bool IsPressed() const { return _held && _fingerOver; }

    // The one that the template names, or else that of its own object.
    Found<engine::Image> Image() const;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFieldsChanged() override { ShowState(); }

private:
    void ShowState();

    bool _interactable = true;
    Handle<engine::Image> _image;
    ButtonLook _look = ButtonLook::None;
    Color _normalColor = Color::White;
    Color _pressedColor{0.78f, 0.78f, 0.78f, 1};
    Color _disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    std::shared_ptr<Sprite> _pressedSprite;
    std::shared_ptr<Sprite> _disabledSprite;

    bool _held = false;
    bool _fingerOver = false;
    Subscription _groupWatch;

    COMPONENT(Button, Component)
};

}  // namespace morvik::engine
