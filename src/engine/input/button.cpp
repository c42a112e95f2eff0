/*
 * Turns pointer events into a pressed state and a click, and shows that state on an image. The
 * handlers for down, up, enter and exit set two flags and call ShowState, which works out the look
 * afresh from them and from whether the button may be used. A click is passed on to OnClick under
 * the same condition.
 */
#include "engine/input/button.h"

#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"

namespace morvik::engine {

COMPONENT_FIELDS(Button) = {
    FIELD(_interactable), OPTIONAL_FIELD(_image), FIELD(_look),          FIELD(_normalColor),
    FIELD(_pressedColor), FIELD(_disabledColor),  FIELD(_pressedSprite), FIELD(_disabledSprite),
};

void Button::SetInteractable(bool interactable) {
    _interactable = interactable;
    ShowState();
}

bool Button::IsInteractable() const { return _interactable && CanvasGroup::IsInteractable(Owner()); }

Found<Image> Button::Image() const { return _image ? Found<engine::Image>(_image.Get()) : Get<engine::Image>(); }

void Button::OnPointerDown(PointerEvent&) {
    // Input::Send can bring a down without an enter before it, so both flags are set.
    _held = _fingerOver = true;
    ShowState();
}

void Button::OnPointerUp(PointerEvent&) {
    _held = false;
    ShowState();
}

void Button::OnPointerEnter(PointerEvent&) {
    _fingerOver = true;
    ShowState();
}

void Button::OnPointerExit(PointerEvent&) {
    _fingerOver = false;
    ShowState();
}

void Button::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) OnClick.Fire();
}

void Button::OnEnabled() {
    ShowState();
    // Canvas groups tell nobody when their flag changes.
    if (_look != ButtonLook::None) _groupWatch = World::Current().Motion.Subscribe([this] { ShowState(); });
}

void Button::OnDisabled() {
    _groupWatch.Cancel();
    // Otherwise a button disabled under a finger would come back looking pressed.
    _held = _fingerOver = false;
    ShowState();
}

void Button::ShowState() {
    if (_look == ButtonLook::None) return;
    engine::Image* image = Image();
    if (!image) return;
    // Disabled goes before pressed, also while a finger is held on it.
    const bool disabled = !IsInteractable();
    if (_look == ButtonLook::Colors) {
        image->SetColor(disabled ? _disabledColor : IsPressed() ? _pressedColor : _normalColor);
    } else {
        image->SetOverrideSprite(disabled ? _disabledSprite : IsPressed() ? _pressedSprite : nullptr);
    }
}

}  // namespace morvik::engine
