#pragma once

#include <functional>
#include <string>

#include "engine/layout/layout.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

MORVIK_ENUM(TextDistance, Closer, Further, MuchCloser, Overlapping, MuchOverlapping)
MORVIK_ENUM(ButtonSize, Small, Big, Tiny, Medium)
MORVIK_ENUM(IndicatorPosition, TopRight, SummonPosition)

// The button of the HUD and of menus: a large icon over a short label, with a count in its corner. It sizes itself,
// and its clicks pass the throttle by.
//
//     : IconButton iconType=ButtonShop key=hud.shop buttonSize=Big
class IconButton : public CustomButton,
                   public engine::LayoutElement,
                   public engine::LayoutController,
                   public engine::PointerDownHandler,
                   public engine::PointerUpHandler,
                   public engine::PointerExitHandler,
                   public engine::PointerClickHandler {
public:
    bool HighlightDisabled = false;

    void SetContents(IconType iconType, std::string textKey, std::function<void()> buttonAction);
    void SetIndicatorCount(int32_t count);

    IconType Icon() const { return _iconType; }
    void SetIcon(IconType icon) { Set(_iconType, icon); }
    TextSize Size() const { return _textSize; }
    void SetSize(TextSize size) { Set(_textSize, size); }
    TextFittingMode FittingMode() const { return _textFittingMode; }
    void SetFittingMode(TextFittingMode mode) { Set(_textFittingMode, mode); }
    bool IsVisible() const { return _visible; }  // an invisible one keeps its place
    void SetVisible(bool visible) { Set(_visible, visible); }
    bool GreyedOut() const { return _greyedOut; }  // it works all the same
    void SetGreyedOut(bool greyedOut) { Set(_greyedOut, greyedOut); }
    bool Darker() const { return _darker; }  // while it is greyed out
    void SetDarker(bool darker) { Set(_darker, darker); }
    void SetSize(ButtonSize size) { Set(_buttonSize, size); }

    void SetCustomization();
    void SetHighlighted(bool highlighted);
    void MarkLayoutDirty();

    PreciseButton* Button() override { return nullptr; }
    void AttachAction(bool down, std::function<void()> action) override;  // one of each; they stay

    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override;
    void OnPointerExit(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent&) override;
    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void SetLayout(engine::Axis axis) override { Transform().SetSize(axis, GetSize(axis).Preferred); }
    bool SizesItself() const override { return true; }

protected:
    void OnEnabled() override;
    bool TakesClicks() const { return _visible && IsInteractable(); }

private:
    template <class T>
    void Set(T& field, T value) {
        if (std::exchange(field, value) != value) SetCustomization();
    }
    engine::Object& Part(std::string_view name);
    Vector2 SizeOfClass() const;
    void ShowIcon();
    void ShowLabel();
    void PlaceIndicator();

    IconType _iconType = IconType::MissingGraphics;
    std::string _staticTextKey;
    TextSize _textSize = TextSize::Size40;
    TextDistance _textDistance = TextDistance::Closer;
    TextColor _textColor = TextColor::Default;
    TextFittingMode _textFittingMode = TextFittingMode::MultilineBestFit;
    HorizontalWrapMode _textHorizontalWrap = HorizontalWrapMode::Wrap;
    ButtonSize _buttonSize = ButtonSize::Medium;
    EffectType _effectType = EffectType::OutlineStronger;
    IndicatorPosition _indicatorPosition = IndicatorPosition::TopRight;
    bool _visible = true;
    Vector2 _textBackgroundPosition;  // width and height above the bottom of a plate behind the label; zero: none
    bool _shadow = false;
    Vector2 _tinySize{100, 140}, _smallSize{140, 180}, _mediumSize{160, 195}, _bigSize{178, 210};

    bool _greyedOut = false;
    bool _darker = false;
    bool _highlighted = false;
    std::function<void()> _downAction;
    std::function<void()> _upAction;

    COMPONENT(IconButton, CustomButton)
};

// Flips between two icons with each click, and shows the other one while it is held.
class MenuSwapButton : public IconButton {
public:
    void RefreshIcon() { SetIcon(_isSwapped ? _swappedIcon : _defaultIcon); }
    void SetSwapped(bool swapped) {  // without a click
        _isSwapped = swapped;
        RefreshIcon();
    }

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerExit(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;

private:
    IconType _defaultIcon = IconType::ButtonMenu;
    IconType _swappedIcon = IconType::ButtonMenuSwapped;
    bool _isSwapped = false;

    COMPONENT(MenuSwapButton, IconButton)
};

}  // namespace morvik
