/*
 * Keeps one label's source of text and its style fields, and hands both to an inner FreetypeText
 * that is made from a template on first need. Methods that set a text go through TakeOver, which
 * ends the previous source; the style goes through Refresh, which sends the whole set at once.
 * While a timer or a key that changes with time is set, OnFrame renews the text.
 */
#include "ui/toolkit/text/styled_text.h"

#include <tuple>

#include "core/time/game_time.h"
#include "core/time/game_timer_interface.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(StyledText) = {
    KEY_FIELD(_staticTextKey), FIELD(_forceUpperCase), FIELD(_effectType),
    FIELD(_alignment),         FIELD(_fittingMode),    FIELD(_horizontalWrap),
    FIELD(_verticalWrap),      FIELD(_font),           FIELD(_size),
    FIELD(_lineSpacing),       FIELD(_color),          FIELD(_detectAlignment),
    FIELD(_ignoreEmoji),
};

namespace {

// Opacity of the black shadow that serves as outline. Effects without a case of their own get 0.7;
// None does not reach this, as ApplyEffect returns before.
float ShadowAlphaOf(EffectType effect) {
    switch (effect) {
        case EffectType::OutlineStronger: return 0.9f;
        case EffectType::OutlineLighter:
        case EffectType::ButtonDefault: return 0.5f;
        case EffectType::OutlineLightest: return 0.3f;
        default: return 0.7f;
    }
}

}  // namespace

FreetypeText& StyledText::InnerText() {
    if (!_text)
        _text = UiTemplateTools::EnsureTemplate(Owner(), UiStyles::Instance().StyledTextTemplate).Get<FreetypeText>();
    return *_text;
}

// Drops the timer, the passing flag and the template's key before the new text arrives, so that
// neither OnFrame nor a later Refresh brings the former text back. InnerText() fills _text, so the
// handle can be read directly afterwards.
FreetypeText& StyledText::TakeOver(bool localized) {
    _timer.reset();
    _passes = false;
    _staticTextKey.clear();
    InnerText().SetLocalized(localized);
    return *_text;
}

void StyledText::SetKey(const TextKey& key, bool ignoreSizeTags) {
    TakeOver(true).SetKey(key, ignoreSizeTags);
    // Has to follow TakeOver, which resets the flag.
    _passes = key.Passes();
}

void StyledText::SetKey(std::shared_ptr<const IGameTimer> gameTimer, int32_t maxUnits) {
    TakeOver(true);
    _timer = std::move(gameTimer);
    _maxTimerUnits = maxUnits;
    // Shows the time left at once, not only from the next frame on.
    OnFrame();
}

void StyledText::SetText(std::string_view text) { TakeOver(false).SetText(text); }

void StyledText::SetFriendlyTime(int64_t totalSeconds, int32_t maxUnits) {
    TakeOver(true).SetFriendlyTime(totalSeconds, maxUnits);
}

void StyledText::SetFriendlyTimeWithText(std::string textKeyId, int64_t totalSeconds, int32_t maxUnits) {
    TakeOver(true).SetFriendlyTimeWithText(std::move(textKeyId), totalSeconds, maxUnits);
}

void StyledText::OnFrame() {
    if (_timer) InnerText().SetFriendlyTime(_timer->SecondsLeft(), _maxTimerUnits);
    if (!_passes) return;
    const int64_t now = GameTime::ServerTimeSeconds();
    // Remembers the second last seen, so the codes are rebuilt once when server time moves on to
    // another second, not on every frame.
    if (std::exchange(_shownSecond, now) != now) InnerText().RebuildCodes();
}

std::string StyledText::ShownText() {
    Refresh(true);
    return InnerText().ShownText();
}

void StyledText::SetValues(TextSize size, TextColor color, morvik::EffectType effect, LineSpacingSize lineSpacing,
                           TextFittingMode fittingMode, HorizontalWrapMode horizontalWrap) {
    _fittingMode = fittingMode;
    auto fields = std::tie(_size, _color, _effectType, _lineSpacing, _horizontalWrap);
    const auto values = std::tuple(size, color, effect, lineSpacing, horizontalWrap);
    // The five tied fields are compared and assigned as one, so a change of several costs a single
    // Refresh and a call with the same values costs none.
    if (fields == values) return;
    fields = values;
    Refresh();
}

void StyledText::SetEmojiScale(float scale) { InnerText().SetEmojiScale(scale); }

void StyledText::Refresh(bool onlyIfDirty) {
    // _dirty starts true and is only ever cleared, so Refresh(true) does its work just when no
    // refresh has run yet. Setters need no flag: they refresh at once.
    if (onlyIfDirty && !_dirty) return;
    _dirty = false;
    FreetypeText& text = InnerText();
    text.SetAlignment(_alignment);
    text.SetDetectAlignment(_detectAlignment);
    text.SetIgnoreEmoji(_ignoreEmoji);
    text.SetFittingMode(_fittingMode);
    text.SetHorizontalWrap(_horizontalWrap);
    text.SetVerticalWrap(_verticalWrap);
    text.SetFont(_font ? _font : UiStyles::Instance().DefaultFont);
    text.SetColor(UiStyles::GetTextColor(_color));
    // Must precede ApplyEffect, which derives the shadow's width from this size.
    text.SetFontSize(UiStyles::GetTextSize(_size));
    text.SetRefreshableValues(_staticTextKey, _forceUpperCase, UiStyles::GetHighlightedTextColor(_color));
    ApplyEffect(text, _effectType);
    constexpr int32_t Spacings[] = {12, 5, 2, -2, -6, 16};
    // The enum's number is the index: 0 gives 12, 5 gives 16. A number outside the table leaves
    // the spacing as it was; a negative one becomes huge in the cast and is caught too.
    if (const auto index = static_cast<size_t>(_lineSpacing); index < std::size(Spacings)) {
        text.SetLineSpacing(Spacings[index]);
    }
}

// The outline is a wide shadow: all of it lies behind all letters.
void StyledText::ApplyEffect(FreetypeText& text, morvik::EffectType effect) {
    using enum morvik::EffectType;
    const bool outlined = effect != None;
    text.SetCharacterSpacing(0);
    text.SetUseShadow(outlined);
    text.SetShadowSlope(outlined ? 3 : 0.5f);
    text.SetOutlineSlope(outlined ? 3 : 2);
    text.SetOutlineColor(effect == StunnedGrey ? morvik::Color{0.2f, 0.2f, 0.2f, 1} : morvik::Color::Clear);
    text.SetUseGradient(effect == TitleHot);
    if (effect == TitleHot) text.SetGradientTopColor(Color32(255, 235, 4));
    // Without an effect the shadow is off, so its colour, width and offset may keep their former
    // values.
    if (!outlined) return;
    text.SetShadowColor(morvik::Color::Black.WithAlpha(ShadowAlphaOf(effect)));
    text.SetOutlineWidth(0);
    // Larger letters get a relatively thinner shadow: size 30 gives 0.6, size 55 gives 0.525 and
    // size 80 gives 0.45.
    text.SetShadowWidth(Lerp(0.6f, 0.45f, static_cast<float>(text.FontSize() - 30) / 50));
    text.SetShadowOffset({0, -1});
}

engine::LayoutSize StyledText::GetSize(engine::Axis axis) const {
    auto& self = const_cast<StyledText&>(*this);  // one that was never shown has no inner text yet
    // Layout may ask before any refresh has run, and the size depends on the font and font size
    // that Refresh sets.
    self.Refresh(true);
    return self.InnerText().GetSize(axis);
}

float StyledText::GetPreferredHeight(const TextBuilder& textBuilder) {
    Refresh(true);
    return InnerText().GetPreferredHeight(textBuilder);
}

Vector3 StyledText::GetLineEndPosition(int32_t line) { return InnerText().GetLineEndPosition(line); }

void StyledText::WarmUp() {
    Refresh(true);
    InnerText().WarmUpCurrentText();
}

}  // namespace morvik
