#pragma once

#include <functional>
#include <memory>

#include "engine/input/button.h"

namespace morvik {

// The material of buttons and icons reads a colour's red as saturation and its blue as brightness; this leaves the
// picture as it is.
inline constexpr Color NeutralButtonColor{0.5f, 0.5f, 0.5f, 1};

// Lights an image of that material up while it is held.
void SetBrightened(engine::Image& image, bool brightened);

// The colours of a styled button in its present state.
struct ButtonHighlightConfig {
    bool IsInteractable = true;
    bool IsHighlighted = false;  // held down

    Color BackgroundColor() const;
    Color NormalTextColor() const;
};

// Beside a styled button's inner button: darkens its image while it is held and lets it sink onto its shadow.
class ButtonHighlight : public engine::Component,
                        public engine::PointerDownHandler,
                        public engine::PointerUpHandler,
                        public engine::PointerExitHandler {
public:
    ButtonHighlightConfig Config;
    std::function<void(bool highlighted)> OnHighlightChange;

    static ButtonHighlight& Of(engine::Button& button);  // added when there is none
    void SetHighlighted(bool highlighted);
    // Turns a picture with a lit top upside down, so that it looks pushed in. One with a symbol is not sliced, and
    // stays.
    static void SetPushedIn(engine::Image& image, bool pushed);

    void OnPointerDown(engine::PointerEvent&) override { SetHighlighted(true); }
    void OnPointerUp(engine::PointerEvent&) override { SetHighlighted(false); }
    void OnPointerExit(engine::PointerEvent&) override { Release(); }
    void Release();

protected:
    void OnDisabled() override { Release(); }

    COMPONENT(ButtonHighlight, engine::Component)
};

}  // namespace morvik
