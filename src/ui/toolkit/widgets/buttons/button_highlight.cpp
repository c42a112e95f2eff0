/*
 * Derives a button's colours from two flags and passes changes of the held state to one listener.
 * Pointer down and up set that state directly, while leaving the button or disabling it goes
 * through Release().
 */
#include "ui/toolkit/widgets/buttons/button_highlight.h"

#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(ButtonHighlight) = {};

void SetBrightened(engine::Image& image, bool brightened) {
    const Color color = image.Color();
    // Only red and blue are replaced, and always by fixed values, so repeated calls do not add up.
    image.SetColor({brightened ? 0.4f : 0.5f, color.g, brightened ? 0.8f : 0.5f, color.a});
}

Color ButtonHighlightConfig::BackgroundColor() const {
    if (!IsInteractable) return {0, 1, 0.3f, 1};
    return IsHighlighted ? Color{0.55f, 1, 0.3f, 1} : Color{0.5f, 1, 0.5f, 1};
}

Color ButtonHighlightConfig::NormalTextColor() const {
    // Not being interactable wins over being held, as it does for the background.
    const float grey = !IsInteractable ? 0.65f : IsHighlighted ? 0.75f : 1;
    return {grey, grey, grey, 1};
}

ButtonHighlight& ButtonHighlight::Of(engine::Button& button) {
    ButtonHighlight* highlight = button.Get<ButtonHighlight>();
    return highlight ? *highlight : button.Owner().Add<ButtonHighlight>();
}

void ButtonHighlight::SetHighlighted(bool highlighted) {
    // Must come before BackgroundColor(), which reads the flag.
    Config.IsHighlighted = highlighted;
    const engine::Button* button = Get<engine::Button>();
    engine::Image* image = button ? button->Image() : nullptr;
    if (!image) return;  // being destroyed
    image->SetColor(Config.BackgroundColor());
    if (engine::Shadow* shadow = image->Get<engine::Shadow>()) shadow->SetDistance({0, highlighted ? 0.0f : -8});
    Fire(OnHighlightChange, highlighted);
}

void ButtonHighlight::SetPushedIn(engine::Image& image, bool pushed) {
    // Letting go restores the scale of 1 whatever the image mode is by then.
    image.Transform().SetLocalScale({1, pushed && image.Mode() == engine::ImageMode::Sliced ? -1.0f : 1, 1});
}

void ButtonHighlight::Release() {
    // A pointer that merely passes over, or a disabling while nothing is held, does not reach the
    // listener.
    if (Config.IsHighlighted) SetHighlighted(false);
}

}  // namespace morvik
