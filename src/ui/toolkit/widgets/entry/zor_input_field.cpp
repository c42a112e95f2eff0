/*
 * Keeps a text in step with the keyboard that edits it. StartEdit opens the keyboard; during the
 * edit OnFrame copies its text into the field and, once it has closed, submits or reports the
 * closing and ends the edit. Changes of the text go through TakeText, which holds it to the limit
 * and redraws it, while OnLateFrame places the text and the caret. Enabled fields share one event,
 * through which a new edit stops the others.
 */
#include "ui/toolkit/widgets/entry/zor_input_field.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "core/support/text.h"
#include "core/support/white_space.h"
#include "engine/input/keyboard.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "ui/toolkit/layout/sizers.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(ZorInputField) = {
    FIELD(_placeholderTextKey),        FIELD(_tapToEdit),           FIELD(_alignment), FIELD(_characterLimit),
    FIELD(_limitTextPermanentlyShown), FIELD(_limitTextNeverShown), FIELD(_multiline), FIELD(_submitOnClose),
};

Event<> ZorInputField::OnNewEditStarted;

namespace {

// A last character that would be cut in half is left out: an emoji takes two units.
std::string CutToLimit(const std::string& text, size_t units) {
    // A cut through the middle of a character no longer matches the start of the text, and one
    // unit less is taken. With a limit of 3, "ab" and an emoji make 4 units: the cut at 3 splits
    // the emoji, so "ab" remains.
    const std::string cut = Utf16Cut(text, units);
    return text.starts_with(cut) ? cut : Utf16Cut(text, units - 1);
}

// Made to show as it stands. The renderer draws a space only between two words: any other one becomes a letter.
std::string AsTyped(const std::string& text, bool editing) {
    constexpr const char* NonBreakingSpace = "\u00A0";
    std::string typed;
    for (size_t i = 0; i < text.size(); i++) {
        // Compared as an unsigned byte, since the bytes of letters beyond ASCII could be negative
        // as char and would pass for white space. Of two spaces in a row the first stays and the
        // second is replaced, as is a space at the start or after a line break.
        const bool betweenWords = i > 0 && static_cast<uint8_t>(text[i - 1]) > ' ';
        text[i] == ' ' && !betweenWords ? typed += NonBreakingSpace : typed += text[i];
    }
    return DisableMarkup(typed).append(editing ? EmojiBreaker : "");  // something unseen, where the caret stands
}

}  // namespace

// ---- looks ----

void ZorInputField::EnsureTemplate() {
    if (_contents) return;
    _contents = UiTemplateTools::EnsureTemplate(Owner(), UiTemplateReference("InputFieldTemplate"));
    _inputText = _contents->Find("Mask/Resizer/Text")->Get<StyledText>();
    _caret = _inputText->Owner().Find("Caret");
    _placeholderText = _contents->Find("PlaceholderText")->Get<StyledText>();
    _characterLimitText = _contents->Find("CharacterLimit")->Get<StyledText>();
}

void ZorInputField::SetCustomization() {
    EnsureTemplate();
    _placeholderText->SetText(PlaceholderText());
    _placeholderText->SetColor(PlaceholderTextColor);
    _placeholderText->SetAlignment(_alignment);
    _inputText->SetDetectAlignment(true);
    _inputText->SetAlignment(_alignment);
    _inputText->SetHorizontalWrap(_multiline ? HorizontalWrapMode::Wrap : HorizontalWrapMode::Overflow);
    _inputText->Get<ParentSizer>()->SetEnabled(!_multiline);
    ResizeIfNeeded();
    // Puts the present text under the settings above. The value is unchanged, so OnInputModified
    // stays silent.
    TakeText(_currentValue);
    if (!_tapToEdit) return;
    _contents->Find("Button")->Get<CustomButton>()->OnClick = [this] {
        if (!KeyboardOpen() && _editingEnabled) StartEdit(_currentValue);
    };
}

void ZorInputField::ResizeIfNeeded() {
    if (!_contents) return;
    Vector2 size = Transform().Size();
    const engine::FixedLayout* wishes = Get<engine::FixedLayout>();
    if (wishes && !wishes->IgnoreLayout) {
        // A negative preferred size leaves that axis at the size the field already has.
        if (wishes->Preferred.x >= 0) size.x = wishes->Preferred.x;
        if (wishes->Preferred.y >= 0) size.y = wishes->Preferred.y;
    }
    _contents->Transform().SetSize(size);
    const float width = _contents->Find("Mask")->Transform().Size().x;
    _inputText->Get<ParentSizer>()->MinimumWidth = static_cast<int32_t>(width);
    if (_multiline) _inputText->Owner().Parent()->Transform().SetSize(engine::Axis::Horizontal, width);
}

void ZorInputField::SetCharacterLimit(int32_t limit) {
    _characterLimit = limit;
    SetCustomization();
}

void ZorInputField::SetPlaceholderKeyOverride(std::optional<TextKey> key) {
    _placeholderKeyOverride = std::move(key);
    SetCustomization();
}

std::string ZorInputField::PlaceholderText() const {
    if (_placeholderKeyOverride) return Language::GetText(*_placeholderKeyOverride);
    return _placeholderTextKey.empty() ? "" : Language::GetText(_placeholderTextKey);
}

void ZorInputField::SetIgnoreEmoji(bool ignore) {
    EnsureTemplate();
    _inputText->SetIgnoreEmoji(_ignoreEmoji = ignore);
}

void ZorInputField::UpdateCharacterLimitText() {
    constexpr int32_t WarnBelow = 4;
    // Counted in UTF-16 units and never below 0. With a limit of 200, a text of 196 units leaves 4
    // and shows no warning; 197 leave 3 and do, unless the settings decide otherwise.
    const int32_t left = std::max(_characterLimit - static_cast<int32_t>(Utf16Length(_currentValue)), 0);
    const bool shown = !_limitTextNeverShown && _characterLimit > 0 && (_limitTextPermanentlyShown || left < WarnBelow);
    _characterLimitText->Owner().SetActive(shown);
    if (shown) _characterLimitText->SetKey("common.charactersleft", std::to_string(left));
}

void ZorInputField::ShowPlaceholderAsNeeded() { _placeholderText->Owner().SetActive(Text().empty() && !_editing); }

// Of a text that has no room a writer sees the end, and a reader of several lines their beginning.
void ZorInputField::KeepInSight() {
    engine::Transform& paper = _inputText->Owner().Parent()->Transform();
    if (!_multiline) {
        // A single line hangs on the edge where its writing ends, left for right-to-left text and
        // right otherwise, so that what overflows is the beginning.
        const float end = _inputText->InnerText().RightToLeft() ? 0 : 1;
        if (paper.Pivot().x == end) return;
        paper.SetAnchors({end, 0}, {end, 1});
        paper.SetPivot({end, 0.5f});
        return paper.SetAnchoredPosition({});
    }
    const bool fits = _inputText->PreferredHeight() <= paper.Size().y;
    const auto row = fits ? _alignment : _editing ? engine::Alignment::LowerLeft : engine::Alignment::UpperLeft;
    // Takes the row of one alignment and the column of the other, which relies on the values
    // running row by row in threes: 7 and 5 give 6 + 2 = 8.
    const auto alignment =
        static_cast<engine::Alignment>(static_cast<int32_t>(row) / 3 * 3 + static_cast<int32_t>(_alignment) % 3);
    if (_inputText->Alignment() != alignment) _inputText->SetAlignment(alignment);
    constexpr float BelowTheBaseLine = 10;
    engine::Transform& text = _inputText->Transform();
    text.SetOffsetMin({text.OffsetMin().x, _editing && !fits ? BelowTheBaseLine : 0});
}

// A desktop has no keyboard on the screen that would show where the letters go.
void ZorInputField::OnLateFrame() {
    // Comes before the caret, whose place is read from the text that this may move.
    KeepInSight();
    _caret->SetActive(_editing && std::fmod(Clock::Current().UnscaledTime(), 1.0) < 0.6);
    if (!_editing) return;
    constexpr float Gap = 4, MiddleOfLetters = 14;  // above their base line
    const auto lastLine = static_cast<int32_t>(std::ranges::count(_currentValue, '\n'));
    const float gap = _inputText->InnerText().RightToLeft() ? -Gap : Gap;
    engine::Transform& caret = _caret->Transform();
    caret.SetLocalPosition(_inputText->GetLineEndPosition(lastLine).XY() + Vector2{gap, MiddleOfLetters});
    const auto corners = caret.WorldCorners();
    if (KeyboardOpen()) _touchScreenKeyboard->SetCaret(Rect::FromMinMax(corners[0].XY(), corners[2].XY()));
}

// ---- the text ----

const std::string& ZorInputField::Text() const {
    static const std::string Nothing;
    // The static empty string lets a reference be returned here too. The stored value keeps its
    // spaces.
    return WithoutOuterWhiteSpace(_currentValue).empty() ? Nothing : _currentValue;
}

void ZorInputField::SetText(std::string text) {
    // Stored before TakeText, which then finds no difference and does not report a change made by
    // code as typing.
    _currentValue = FreetypeText::RemoveEmojiBreakers(std::move(text));
    EnsureTemplate();
    TakeText(_currentValue);
    if (KeyboardOpen()) _touchScreenKeyboard->Close();
}

void ZorInputField::Reset() {
    EnsureTemplate();
    _currentValue.clear();
    if (_touchScreenKeyboard) _touchScreenKeyboard->SetText("");
    TakeText("");
}

// Takes its argument by value because callers pass _currentValue, which is overwritten in here.
void ZorInputField::TakeText(std::string newValue) {
    if (_characterLimit > 0 && Utf16Length(newValue) > static_cast<size_t>(_characterLimit)) {
        _currentValue = CutToLimit(newValue, _characterLimit);
        // The keyboard must get the cut text as well, or the next frame would read the long one
        // from it again.
        if (KeyboardOpen()) _touchScreenKeyboard->SetText(_currentValue);
    } else if (std::exchange(_currentValue, newValue) != newValue) {
        Fire(OnInputModified);
    }
    // An inactive field only keeps the value. It is drawn by SetCustomization when the field is
    // enabled.
    if (!IsActive()) return;
    UpdateCharacterLimitText();
    // Drawn from _currentValue and not from newValue, which may have been cut or replaced by a
    // handler of OnInputModified.
    _inputText->SetText(AsTyped(_currentValue, _editing));
    ShowPlaceholderAsNeeded();
}

// Hands over a copy, so that a handler can reset the field and still read what was submitted.
void ZorInputField::Submit() { Fire(OnSubmit, std::string(Text())); }

// ---- editing ----

bool ZorInputField::KeyboardOpen() const { return _touchScreenKeyboard && _touchScreenKeyboard->Active(); }

void ZorInputField::StartEdit(std::string initialText) {
    // Must come before _editing is set and the keyboard opens: this field listens to the event
    // too, and would stop its own edit.
    OnNewEditStarted.Fire();
    Fire(OnEditStart);
    _editing = true;
    // The flag is used up here and wins over initialText. With neither, the edit goes on from the
    // present value.
    if (std::exchange(ClearTextOnStartEdit, false)) {
        Reset();
    } else if (!initialText.empty()) {
        _currentValue = std::move(initialText);
        TakeText(_currentValue);
    }
    _touchScreenKeyboard = engine::Keyboard::Open(_currentValue, {.Autocorrect = AutoCorrectEnabled});
}

void ZorInputField::StopEdit() {
    // Cleared before the text is redrawn below, so that the mark at the caret goes and the
    // placeholder can come back.
    _editing = false;
    if (!IsActive()) return;
    if (const auto keyboard = std::exchange(_touchScreenKeyboard, nullptr)) {
        _currentValue = keyboard->Text();
        keyboard->Close();
    }
    TakeText(_currentValue);
}

void ZorInputField::SetEditingEnabled(bool editingEnabled) {
    _editingEnabled = editingEnabled;
    if (!editingEnabled) StopEdit();
}

void ZorInputField::OnFrame() {
    if (!_editing) return;
    // This copy keeps the keyboard alive while handlers run, and tells at the end whether one of
    // them has opened another.
    const std::shared_ptr<engine::Keyboard> keyboard = _touchScreenKeyboard;
    // Also what was typed in the keyboard's last frame is held to the limit.
    if (keyboard) TakeText(keyboard->Text());
    // The edit is checked again because a handler of OnInputModified may have ended it.
    if (!_editing || KeyboardOpen()) return;
    if (_submitOnClose && keyboard && !keyboard->Cancelled()) {
        Submit();
    } else {
        Fire(OnKeyboardClosed);
    }
    if (_touchScreenKeyboard == keyboard) StopEdit();  // unless a handler has begun the next edit
}

void ZorInputField::OnEnabled() {
    SetCustomization();
    _otherEdits = OnNewEditStarted.Subscribe([this] { StopEdit(); });
}

void ZorInputField::OnDisabled() {
    _otherEdits.Cancel();
    // Unlike StopEdit this does not read the keyboard once more: the value stays as the last
    // OnFrame took it.
    _editing = false;
    if (const auto keyboard = std::exchange(_touchScreenKeyboard, nullptr)) keyboard->Close();
}

float ZorInputField::GetKeyboardHeight() const {
    constexpr float InputBarPixels = 190;  // the phone's own line above its keys
    const engine::Canvas* canvas = engine::Canvas::Of(Owner());
    if (!KeyboardOpen() || !canvas || engine::Keyboard::Height() <= 0) return 0;
    // Pixels become canvas units: a keyboard of 810 pixels at a scale of 2 gives (810 + 190) / 2 =
    // 500.
    return (engine::Keyboard::Height() + InputBarPixels) / canvas->ScaleFactor();
}

}  // namespace morvik
