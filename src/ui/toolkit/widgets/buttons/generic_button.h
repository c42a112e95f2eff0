#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/layout/layout.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class ButtonHighlight;
class FreetypeText;

// The styled button of nearly every command: a row of texts and icons on one of the named looks. It sizes itself, and
// takes calls before it is first shown.
//
//     : GenericButton key=button.ok style=Green customMinimumWidth=480 customHeight=130
//
// Further fields: customMaximumWidth, customPadding, customHitArea, textSize, forceUppercase, glowEnabled,
// dropShadowEnabled, ignoreHighlight, inScrollableList. The key comes back with every refresh, so a button that code
// fills needs key="".
class GenericButton : public CustomButton, public engine::LayoutElement, public engine::LayoutController {
public:
    static constexpr int32_t DefaultPadding = 40, DefaultHeight = 110, DefaultMinWidth = 360;

    // SetContents({"button.buy", CommonIcons::GetIcon(IconType::Gold), L(price)})
    void SetContents(const std::vector<ButtonContent>& contents);
    const std::shared_ptr<const IGameTimer>& CurrentTimer() const { return _timer; }

    ButtonStyle Style() const { return _style; }
    void SetStyle(ButtonStyle style);
    // A button that is not active looks disabled, but works.
    bool Active() const { return _looksActive && IsInteractable(); }
    void SetActive(bool active);
    void SetInteractable(bool interactable) override;

    // These two hold for the contents that are set from now on.
    TextSize Size() const { return _textSize; }
    void SetSize(TextSize size);
    void SetForceUppercase(bool upperCase) { _forceUppercase = upperCase; }
    void SetIgnoreHighlight(bool ignore) { _ignoreHighlight = ignore; }  // the first text keeps its colour
    void SetTextColor(TextColor color);

    // A value below 1 sets the default.
    int32_t MinimumWidth() const { return _customMinimumWidth < 1 ? DefaultMinWidth : _customMinimumWidth; }
    int32_t MaximumWidth() const { return _customMaximumWidth < 1 ? INT32_MAX : _customMaximumWidth; }
    int32_t Height() const { return _customHeight < 1 ? DefaultHeight : _customHeight; }
    int32_t Padding() const { return _customPadding < 1 ? DefaultPadding : _customPadding; }
    void SetMinimumWidth(int32_t width) { SetMeasure(_customMinimumWidth, width); }
    void SetMaximumWidth(int32_t width) { SetMeasure(_customMaximumWidth, width); }
    void SetHeight(int32_t height) { SetMeasure(_customHeight, height); }
    void SetPadding(int32_t padding) { SetMeasure(_customPadding, padding); }

    void SetGlowEnabled(bool enabled);
    void SetDropShadowEnabled(bool enabled);

    void RefreshContents();
    void MarkLayoutDirty();
    PreciseButton* Button() override;

    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void SetLayout(engine::Axis axis) override;
    bool SizesItself() const override { return true; }
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    engine::Object& Row();
    ButtonHighlight& Highlight();
    FreetypeText& AddText(const TextKey& key, std::optional<Color> color);
    void AddImage(const std::shared_ptr<engine::Sprite>& sprite, std::optional<Color> color);
    void AddSkipCost(std::shared_ptr<const IGameTimer> timer);
    void ShowStaticCaption();
    void ShowPressed(bool pressed);
    void SetMeasure(int32_t& field, int32_t value);
    void ApplyMeasures();
    void ResizeHitArea();

    std::string _staticTextKey = "common.cancel";
    int32_t _customMinimumWidth = 0;
    int32_t _customMaximumWidth = 0;
    int32_t _customHeight = 0;
    int32_t _customPadding = 0;
    int32_t _customHitArea = 0;  // how much larger than the button
    ButtonStyle _style = ButtonStyle::Normal;
    TextSize _textSize = TextSize::Size50;
    bool _glowEnabled = false;
    bool _dropShadowEnabled = true;
    bool _forceUppercase = true;
    bool _ignoreHighlight = false;
    bool _looksActive = true;

    engine::Handle<PreciseButton> _button;
    engine::Handle<FreetypeText> _staticCaption;
    engine::Handle<FreetypeText> _firstText;
    engine::Handle<FreetypeText> _skipCostText;
    engine::Handle<FreetypeText> _priceText;
    LivePrice _price;
    std::shared_ptr<const IGameTimer> _timer;
    float _resetTimer = 0;

    COMPONENT(GenericButton, CustomButton)
};

// One with a check mark.
class ToggleButton : public GenericButton {
public:
    void SetToggle(bool toggled) { _checkmark->SetActive(toggled); }

private:
    engine::Handle<engine::Object> _checkmark;

    COMPONENT(ToggleButton, GenericButton)
};

}  // namespace morvik
