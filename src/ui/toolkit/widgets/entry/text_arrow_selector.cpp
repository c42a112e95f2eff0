/*
 * Steps through numbered choices with two arrow buttons. Both buttons lead to Step, which moves
 * the index, wraps it and hands it to the owner's callback. The view comes from a template that is
 * filled in by whichever method needs it first, so labels and icons can be set before the selector
 * is enabled.
 */
#include "ui/toolkit/widgets/entry/text_arrow_selector.h"

#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

const UiTemplateReference TextArrowSelectorTemplate("TextArrowSelectorTemplate");

COMPONENT_FIELDS(TextArrowSelector) = {};

void TextArrowSelector::EnsureTemplate() {
    if (_text) return;
    const engine::Object& contents = UiTemplateTools::EnsureTemplate(Owner(), TextArrowSelectorTemplate);
    _text = contents.Find("Value/Text")->Get<StyledText>();
    _icon = contents.Find("Value/Icon")->Get<engine::Image>();
    contents.Find("DecreaseButton")->Get<CustomButton>()->OnClick = [this] { DecreaseIndex(); };
    contents.Find("IncreaseButton")->Get<CustomButton>()->OnClick = [this] { IncreaseIndex(); };
}

void TextArrowSelector::OnEnabled() {
    EnsureTemplate();
    engine::Layout::MarkForRebuild(Transform());
}

void TextArrowSelector::Configure(int32_t stepCount, int32_t initialIndex, std::function<void(int32_t)> onIndexUpdated,
                                  bool hasIcon) {
    EnsureInjection();
    EnsureTemplate();
    _onIndexUpdated = std::move(onIndexUpdated);
    SelectedIndex = initialIndex;
    _stepCount = stepCount;
    // The text is switched before the callback runs and the icon after it: a callback that calls
    // SetText shows the text again, and one that calls SetIcon decides _showingIcon, which is read
    // below.
    _text->Owner().SetActive(!hasIcon);  // an icon alone stands in the middle
    Fire(_onIndexUpdated, initialIndex);
    _icon->Owner().SetActive(hasIcon && _showingIcon);
    if (IsActive()) engine::Layout::MarkForRebuild(Transform());
}

void TextArrowSelector::SetText(std::string_view text) {
    EnsureTemplate();
    _text->Owner().SetActive(true);
    _text->SetText(text);
}

void TextArrowSelector::SetKey(const TextKey& key) {
    EnsureTemplate();
    _text->Owner().SetActive(true);
    _text->SetKey(key);
}

void TextArrowSelector::SetIcon(std::shared_ptr<engine::Sprite> sprite, bool showIcon) {
    EnsureTemplate();
    _icon->SetSprite(std::move(sprite));
    _icon->Owner().SetActive(_showingIcon = showIcon);
}

void TextArrowSelector::Step(int32_t direction) {
    SelectedIndex += direction;
    // The remainder of a negative number is negative in C++, hence the added step count: with 5
    // steps, going back from 0 gives -1, then 4. Without a step count the index runs on unbounded.
    if (_stepCount > 0) SelectedIndex = (SelectedIndex % _stepCount + _stepCount) % _stepCount;
    Fire(_onIndexUpdated, SelectedIndex);
}

}  // namespace morvik
