#pragma once

#include <optional>
#include <string>
#include <vector>

#include "rules/common/text_key.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class CountIndicator;
class StyledText;
class Tabs;

// Implemented by the components below a strip.
class ITabButton {
public:
    virtual ~ITabButton() = default;
    virtual TabType TargetTabType() const = 0;
    virtual engine::Transform& RectTransform() = 0;
    virtual void Init(Tabs& tabs, TabType targetTab) = 0;
    virtual void OnTabSwitched(TabType tabType) = 0;
    virtual void SetIsEnabled(bool enabled) = 0;
};

// A strip of tab buttons. A screen prepares it, listens, and switches to its first tab.
class Tabs : public engine::Component {
public:
    Event<TabType> OnTabSwitched;  // also when the tab stays the same
    TabType CurrentTab{};

    // One tab for each button below, hidden ones included; with another number it logs an error and binds none.
    void Prepare(const std::vector<TabType>& tabs, const std::optional<std::vector<TabType>>& enabledTabs = {});
    void SwitchTab(TabType tabType);

    engine::Transform& GetTabRectTransform(TabType tabType) const;  // fails when no button has it

private:
    std::vector<ITabButton*> TabButtons() const { return Owner().GetAllInDescendants<ITabButton>(); }

    bool _bound = false;

    COMPONENT(Tabs, engine::Component)
};

//     : TabButton key=shop.tab.gems style=TabPurple
class TabButton : public CustomButton, public ITabButton {
public:
    bool Disabled = false;  // grey; it takes taps and switches nothing
    std::optional<TextKey> TextKeyOverride;

    bool Active() const { return _looksActive; }
    void SetActive(bool active);
    ButtonStyle Style() const { return _style; }
    void SetStyle(ButtonStyle style);
    bool IsEnabled() const { return _isEnabled; }  // grey and not hit otherwise
    void SetIsEnabled(bool enabled) override;
    void SetTextKey(const TextKey& textKey);

    StyledText& Text();
    CountIndicator& Indicator();
    void Refresh();

    TabType TargetTabType() const override { return _targetTabType; }
    engine::Transform& RectTransform() override { return Transform(); }
    void Init(Tabs& tabs, TabType targetTab) override;
    void OnTabSwitched(TabType tabType) override;
    PreciseButton* Button() override;

protected:
    void OnEnabled() override;

private:
    std::string _textKey = "common.cancel";
    ButtonStyle _style = ButtonStyle::Tab;

    engine::Handle<PreciseButton> _button;
    engine::Handle<Tabs> _tabs;
    TabType _targetTabType{};
    bool _isEnabled = true;
    bool _selected = false;
    bool _looksActive = true;

    COMPONENT(TabButton, CustomButton)
};

}  // namespace morvik
