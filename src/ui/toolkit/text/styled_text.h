#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/layout/layout.h"
#include "rules/common/text_key.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

class FreetypeFont;
class FreetypeText;
class IGameTimer;
class TextBuilder;

// Every label of the game: a text with a named size, colour and effect. It takes calls before it is first shown.
//
//     : StyledText key=shop.title size=Size60 color=DialogTitle fittingMode=SingleLineBestFit
//
// Further fields: alignment, effectType, horizontalWrap, verticalWrap, lineSpacing, font, forceUpperCase,
// detectAlignment, ignoreEmoji. The template's key holds until code sets a text.
class StyledText : public engine::Component, public engine::LayoutElement, public engine::LayoutController {
public:
    void SetKey(const TextKey& key, bool ignoreSizeTags = false);
    void SetKey(std::string id, TextKey slotKey) { SetKey({std::move(id), std::move(slotKey)}); }
    void SetKey(std::string id, std::string param) { SetKey({std::move(id), std::move(param)}); }
    void SetKey(std::string id, const char* param) { SetKey({std::move(id), param}); }
    void SetKey(std::string id, int32_t quantity) { SetKey({std::move(id), quantity}); }
    // Counts down until another text is set. A timer that is a member is shared with its owner: {owner, &owner->Timer}.
    void SetKey(std::shared_ptr<const IGameTimer> gameTimer, int32_t maxUnits);
    template <class... Values>
    void SetFormatKey(std::string id, Values&&... values) {
        SetKey(TextKey::Format(std::move(id), std::forward<Values>(values)...));
    }
    void SetText(std::string_view text);  // not localised; markup is read
    void SetFriendlyTime(int64_t totalSeconds, int32_t maxUnits);
    void SetFriendlyTimeWithText(std::string textKeyId, int64_t totalSeconds, int32_t maxUnits);
    std::string ShownText();  // without markup

    TextSize Size() const { return _size; }
    void SetSize(TextSize size) { Set(_size, size); }
    TextColor Color() const { return _color; }
    void SetColor(TextColor color) { Set(_color, color); }
    morvik::EffectType EffectType() const { return _effectType; }
    void SetEffectType(morvik::EffectType effect) { Set(_effectType, effect); }
    engine::Alignment Alignment() const { return _alignment; }
    void SetAlignment(engine::Alignment alignment) { Set(_alignment, alignment); }
    TextFittingMode FittingMode() const { return _fittingMode; }
    void SetFittingMode(TextFittingMode mode) { Set(_fittingMode, mode); }
    HorizontalWrapMode HorizontalWrap() const { return _horizontalWrap; }
    void SetHorizontalWrap(HorizontalWrapMode mode) { Set(_horizontalWrap, mode); }
    VerticalWrapMode VerticalWrap() const { return _verticalWrap; }
    void SetVerticalWrap(VerticalWrapMode mode) { Set(_verticalWrap, mode); }
    LineSpacingSize LineSpacing() const { return _lineSpacing; }
    void SetLineSpacing(LineSpacingSize spacing) { Set(_lineSpacing, spacing); }
    const std::shared_ptr<FreetypeFont>& Font() const { return _font; }  // none: the default font
    void SetFont(std::shared_ptr<FreetypeFont> font) { Set(_font, std::move(font)); }
    void SetForceUpperCase(bool upperCase) { Set(_forceUpperCase, upperCase); }
    void SetDetectAlignment(bool detect) { Set(_detectAlignment, detect); }
    void SetIgnoreEmoji(bool ignore) { Set(_ignoreEmoji, ignore); }
    // A new fitting mode alone waits for the next refresh.
    void SetValues(TextSize size, TextColor color, morvik::EffectType effect, LineSpacingSize lineSpacing,
                   TextFittingMode fittingMode, HorizontalWrapMode horizontalWrap);
    void SetEmojiScale(float scale);

    void Refresh(bool onlyIfDirty = false);  // applies the whole style
    FreetypeText& InnerText();               // for flashes and fades; a refresh takes its colour back

    float PreferredWidth() const { return GetSize(engine::Axis::Horizontal).Preferred; }
    float PreferredHeight() const { return GetSize(engine::Axis::Vertical).Preferred; }
    float GetPreferredHeight(const TextBuilder& textBuilder);
    Vector3 GetLineEndPosition(int32_t line);
    void WarmUp();

    static void ApplyEffect(FreetypeText& text, morvik::EffectType effect);  // after its font size

    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void SetLayout(engine::Axis) override {}  // as a controller it passes the inner text's changes on to groups above
    void OnFrame() override;

protected:
    void OnEnabled() override { Refresh(); }
    void OnFieldsChanged() override { Refresh(); }

private:
    template <class T>
    void Set(T& field, T value) {
        field = std::move(value);
        Refresh();
    }
    FreetypeText& TakeOver(bool localized);

    std::string _staticTextKey;
    bool _forceUpperCase = false;
    morvik::EffectType _effectType = morvik::EffectType::Outline;
    engine::Alignment _alignment = engine::Alignment::MiddleCenter;
    TextFittingMode _fittingMode = TextFittingMode::NormalWrapped;
    HorizontalWrapMode _horizontalWrap = HorizontalWrapMode::Overflow;
    VerticalWrapMode _verticalWrap = VerticalWrapMode::Overflow;
    std::shared_ptr<FreetypeFont> _font;
    TextSize _size = TextSize::Size40;
    LineSpacingSize _lineSpacing = LineSpacingSize::Small;
    TextColor _color = TextColor::Default;
    bool _detectAlignment = false;
    bool _ignoreEmoji = false;

    bool _dirty = true;
    std::shared_ptr<const IGameTimer> _timer;
    int32_t _maxTimerUnits = 0;
    bool _passes = false;  // its key goes on with the time
    int64_t _shownSecond = 0;
    engine::Handle<FreetypeText> _text;

    COMPONENT(StyledText, engine::Component)
};

}  // namespace morvik
