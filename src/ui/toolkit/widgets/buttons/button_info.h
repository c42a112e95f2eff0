#pragma once

#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "core/support/vectors.h"
#include "core/time/game_timer_interface.h"
#include "rules/common/text_key.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

namespace engine {
class Sprite;
}

// A price that can change while the button is shown: it always tells what a tap takes.
struct LivePrice {
    std::function<int32_t()> Value;
};

// One item in the row of a GenericButton:
//   a string or a TextKey   a text of the table          a sprite                  an icon
//   an L                    a literal; 25000 is "25K"    a Color or a TextColor    for the next text or icon
//   a timer                 "skip", a gem and what skipping costs at the moment
//   a LivePrice             a number that is asked for in every frame
struct ButtonContent {
    ButtonContent(const char* key) : Value(TextKey(key)) {}
    ButtonContent(std::string key) : Value(TextKey(std::move(key))) {}
    ButtonContent(TextKey key) : Value(std::move(key)) {}
    ButtonContent(L literal) : Value(std::move(literal)) {}
    ButtonContent(std::shared_ptr<engine::Sprite> sprite) : Value(std::move(sprite)) {}
    ButtonContent(LivePrice price) : Value(std::move(price)) {}
    ButtonContent(TextColor color) : Value(color) {}
    ButtonContent(Color color) : Value(color) {}
    template <std::derived_from<IGameTimer> Timer>
    ButtonContent(std::shared_ptr<Timer> timer) : Value(std::shared_ptr<const IGameTimer>(std::move(timer))) {}

    std::variant<TextKey, L, std::shared_ptr<engine::Sprite>, TextColor, Color, std::shared_ptr<const IGameTimer>,
                 LivePrice>
        Value;
};

// Describes a button of a dialog. Without an action it closes the dialog.
struct ButtonInfo {
    using Action = std::function<void()>;

    explicit ButtonInfo(ButtonContent content) : Contents{std::move(content)} {}
    ButtonInfo(ButtonContent content, Action onClick, morvik::ButtonStyle style = morvik::ButtonStyle::Normal,
               bool lowercase = false, bool disabled = false, Action disabledAction = {})
        : Contents{std::move(content)},
          OnClick(std::move(onClick)),
          ButtonStyle(style),
          Lowercase(lowercase),
          Disabled(disabled),
          DisabledAction(std::move(disabledAction)) {}
    ButtonInfo(ButtonContent first, ButtonContent second, Action onClick,
               morvik::ButtonStyle style = morvik::ButtonStyle::Normal)
        : Contents{first, second}, OnClick(std::move(onClick)), ButtonStyle(style) {}
    ButtonInfo(ButtonContent first, ButtonContent second, ButtonContent third, Action onClick,
               morvik::ButtonStyle style = morvik::ButtonStyle::Normal)
        : Contents{first, second, third}, OnClick(std::move(onClick)), ButtonStyle(style) {}
    ButtonInfo(ButtonContent first, ButtonContent second, ButtonContent third, ButtonContent fourth, Action onClick,
               morvik::ButtonStyle style = morvik::ButtonStyle::Normal)
        : Contents{first, second, third, fourth}, OnClick(std::move(onClick)), ButtonStyle(style) {}

    std::vector<ButtonContent> Contents;
    Action OnClick;
    morvik::ButtonStyle ButtonStyle = morvik::ButtonStyle::Normal;
    bool Lowercase = false;  // keeps the case of its texts
    bool Disabled = false;
    Action DisabledAction;  // in place of OnClick while it is disabled
};

}  // namespace morvik
