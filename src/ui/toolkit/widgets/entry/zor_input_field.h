#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/support/event.h"
#include "engine/layout/layout.h"
#include "rules/common/text_key.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

class StyledText;
namespace engine {
class Keyboard;
}

// Where the player writes. A tap opens the keyboard, whose text it shows; closing that ends the edit. One field edits
// at a time. Lengths count UTF-16 units.
//
//     : ZorInputField placeholderTextKey=chat.placeholder characterLimit=200 submitOnClose=true
class ZorInputField : public engine::Component, public engine::LayoutController {
public:
    static constexpr TextColor PlaceholderTextColor = TextColor::Placeholder;
    static Event<> OnNewEditStarted;

    std::function<void(const std::string&)> OnSubmit;
    std::function<void()> OnEditStart;
    std::function<void()> OnKeyboardClosed;  // without a submit
    std::function<void()> OnInputModified;   // by the keyboard only
    bool AutoCorrectEnabled = true;
    bool ClearTextOnStartEdit = false;  // acts once

    const std::string& Text() const;  // a text of spaces only is empty
    void SetText(std::string text);   // during an edit it closes the keyboard, and what was typed comes back
    void Reset();

    void StartEdit(std::string initialText = {});
    void StopEdit();
    void Submit();
    void SetEditingEnabled(bool editingEnabled);
    bool EditingEnabled() const { return _editingEnabled; }
    bool KeyboardOpen() const;
    float GetKeyboardHeight() const;  // in units of the canvas

    int32_t CharacterLimit() const { return _characterLimit; }
    void SetCharacterLimit(int32_t limit);  // 0: none
    void SetPlaceholderKeyOverride(std::optional<TextKey> key);
    std::string PlaceholderText() const;
    void SetIgnoreEmoji(bool ignore);
    void SetCustomization();  // applies all settings

    void SetLayout(engine::Axis) override { ResizeIfNeeded(); }
    void OnRectResized() override { ResizeIfNeeded(); }
    void OnFrame() override;
    void OnLateFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void EnsureTemplate();
    void ResizeIfNeeded();
    void KeepInSight();
    void TakeText(std::string newValue);
    void UpdateCharacterLimitText();
    void ShowPlaceholderAsNeeded();

    std::string _placeholderTextKey;
    bool _tapToEdit = true;
    engine::Alignment _alignment = engine::Alignment::MiddleLeft;
    int32_t _characterLimit = 0;
    bool _limitTextPermanentlyShown = false;
    bool _limitTextNeverShown = false;
    bool _multiline = false;
    bool _submitOnClose = false;

    engine::Handle<engine::Object> _contents, _caret;
    engine::Handle<StyledText> _inputText, _placeholderText, _characterLimitText;
    std::optional<TextKey> _placeholderKeyOverride;
    std::shared_ptr<engine::Keyboard> _touchScreenKeyboard;
    std::string _currentValue;
    bool _editing = false;
    bool _editingEnabled = true;
    bool _ignoreEmoji = false;
    Subscription _otherEdits;

    COMPONENT(ZorInputField, engine::Component)
};

}  // namespace morvik
