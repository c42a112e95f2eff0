/*
 * Turns a literal, a key or a duration into the codes of _textBuilder, measures those codes for
 * the layout and builds the mesh from them. Content passes through RebuildCodes, which marks
 * something only when the codes differ; setters of looks mark the measures, the mesh or the
 * material. Preferred sizes are kept until marked and worked out on the next request. The element
 * is registered with Language from OnEnabled to OnDisabled.
 */
#include "ui/toolkit/text/freetype_text.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/content/localisation/language.h"
#include "client/content/localisation/text_table.h"
#include "client/runtime/task.h"
#include "core/support/text.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

// The field gets the bare name, such as FontSize, while the offset reaches into _look.
#define LOOK_FIELD(Name) engine::MakeField<decltype(TextLook::Name)>(#Name, offsetof(FieldSelf, _look.Name))

COMPONENT_FIELDS(FreetypeText) = {
    FIELD(_text),
    FIELD(_localized),
    FIELD(_font),
    FIELD(_ignoreEmoji),
    FIELD(_forceUpperCase),
    FIELD(_detectAlignment),
    FIELD(_highlightColor),
    FIELD(_useGradient),
    FIELD(_gradientTopColor),
    LOOK_FIELD(FontSize),
    LOOK_FIELD(Alignment),
    LOOK_FIELD(EnforceAlignment),
    LOOK_FIELD(FittingMode),
    LOOK_FIELD(HorizontalWrap),
    LOOK_FIELD(VerticalWrap),
    LOOK_FIELD(LineSpacing),
    LOOK_FIELD(CharacterSpacing),
    LOOK_FIELD(OutlineColor),
    LOOK_FIELD(OutlineWidth),
    LOOK_FIELD(OutlineSlope),
    LOOK_FIELD(UseShadow),
    LOOK_FIELD(ShadowColor),
    LOOK_FIELD(ShadowWidth),
    LOOK_FIELD(ShadowSlope),
    LOOK_FIELD(ShadowOffset),
    LOOK_FIELD(EmojiScale),
    LOOK_FIELD(Flash),
};

#undef LOOK_FIELD

namespace {

// Keys with more than plain values count as different: their texts are compared instead.
bool IsSamePlainKey(const TextKey& a, const TextKey& b) {
    const auto plain = [](const TextKey& key) {
        return !key.SlotKey && !key.Arguments && !key.GetArgument && !key.Now;
    };
    return plain(a) && plain(b) && a.Id == b.Id && a.Param == b.Param && a.Quantity == b.Quantity &&
           a.UseShortNumbers == b.UseShortNumbers;
}

}  // namespace

FreetypeText::FreetypeText() { SetPointerTarget(false); }

void FreetypeText::OnCreated() {
    if (_localized && _key.Id.empty()) _key.Id = Text();  // a template writes the key as the text
}

void FreetypeText::OnEnabled() {
    Language::RegisterTextElement(*this);
    if (!_font) _font = UiStyles::Instance().DefaultFont;
    RebuildCodes();
    // RebuildCodes drops these only when the codes change, yet the font may just have been set.
    _preferredWidth = _preferredHeight = std::nullopt;
    Graphic::OnEnabled();
}

void FreetypeText::OnDisabled() {
    Graphic::OnDisabled();
    Language::UnregisterTextElement(*this);
    _atlas.reset();
    _look.Flash = 0;  // its routine ends here
}

void FreetypeText::OnRectResized() {
    // The width is measured without wrapping, so only the height hangs on the rectangle.
    _preferredHeight.reset();
    Graphic::OnRectResized();
}

void FreetypeText::OnCanvasChanged() {
    Graphic::OnCanvasChanged();
    MarkMeasuresDirty();
}

void FreetypeText::OnFieldsChanged() {
    Graphic::OnFieldsChanged();
    RebuildCodes();
    MarkMeasuresDirty();
}

void FreetypeText::MarkMeasuresDirty() {
    _preferredWidth = _preferredHeight = std::nullopt;
    MarkMeshDirty();
    if (IsActive()) MarkLayoutDirty();
}

// ---- what it shows ----

void FreetypeText::RebuildCodes() {
    const bool fromKey = _localized && !_key.Id.empty();
    // With nothing set the old codes stay; a text of "" gets past here and clears them. The
    // duration goes before the key, and the key before the text.
    if (!_duration && !fromKey && !_text) return;
    std::string source = _duration ? Language::FriendlyTimeText(_duration->Seconds, _duration->MaxUnits)
                         : fromKey ? Language::GetShownText(_key)
                                   : *_text;
    if (_forceUpperCase && !_duration) source = Language::ToUpper(source);
    UiStyles::Instance();  // gives the markup its names

    // One buffer for all elements, kept between calls. Its content must be copied before another
    // RebuildCodes starts, so two threads cannot run this at once.
    static TextBuilder fresh;
    fresh.Clear();
    fresh.Append(source, _highlightColor, _ignoreSizeTags, _ignoreEmoji);
    fresh.FinaliseForDisplay();
    if (fresh.Codes() == _textBuilder.Codes()) return;
    _textBuilder = fresh;
    MarkMeasuresDirty();
}

void FreetypeText::SetText(std::string_view text) {
    if (_text == text) return;
    _text = text;
    _duration.reset();
    RebuildCodes();
}

void FreetypeText::SetLocalized(bool localized) {
    if (std::exchange(_localized, localized) != localized) RebuildCodes();
}

void FreetypeText::SetKey(const TextKey& key, bool ignoreSizeTags) {
    // An empty id passes even when unchanged, since it also has to clear a duration or a text.
    if (!key.Id.empty() && IsSamePlainKey(key, _key) && ignoreSizeTags == _ignoreSizeTags) return;
    _key = key;
    _ignoreSizeTags = ignoreSizeTags;
    _duration.reset();
    // RebuildCodes would leave the old codes standing if the text were unset.
    if (_localized && key.Id.empty()) _text = "";
    RebuildCodes();
}

bool FreetypeText::CanSetKeyId(const std::string& id) const { return !IsSamePlainKey(id, _key); }

void FreetypeText::SetKeyId(const std::string& id, bool refreshText) {
    if (!CanSetKeyId(id)) return;
    if (refreshText) return SetKey(id);
    _key = id;
    _ignoreSizeTags = false;
    _duration.reset();
}

void FreetypeText::SetRefreshableValues(const std::string& staticTextKey, bool forceUpperCase,
                                        morvik::Color highlightColor) {
    // An empty key means that the held one stays. A new one is stored without refreshing, so that
    // the single RebuildCodes below covers all three values.
    const bool newKey = !staticTextKey.empty() && CanSetKeyId(staticTextKey);
    if (!newKey && forceUpperCase == _forceUpperCase && highlightColor == _highlightColor) return;
    if (newKey) SetKeyId(staticTextKey, false);
    _forceUpperCase = forceUpperCase;
    _highlightColor = highlightColor;
    RebuildCodes();
}

void FreetypeText::SetFriendlyTime(int64_t totalSeconds, int32_t maxUnits) {
    if (_duration == Duration{totalSeconds, maxUnits}) return;
    // Both are forgotten, or setting the same text or key again later would pass for unchanged and
    // leave the duration up.
    _text.reset();
    _key = {};
    _duration = {totalSeconds, maxUnits};
    RebuildCodes();
}

void FreetypeText::SetFriendlyTimeWithText(std::string textKeyId, int64_t totalSeconds, int32_t maxUnits) {
    // Two units and 90 seconds give the parameter "[~2:90]"; a negative time counts as 0.
    const int64_t seconds = std::clamp<int64_t>(totalSeconds, 0, INT32_MAX);
    SetKey(std::move(textKeyId), "[~" + std::to_string(maxUnits) + ":" + std::to_string(seconds) + "]");
}

void FreetypeText::SetBattleTimer(int64_t totalTimeMillis) {
    // 95437 ms are 954 tenths: 954 / 600 = 1 minute, 95 % 60 = 35 seconds and 4 tenths, so
    // "01:35.4". Further calls within the same tenth end in SetText as unchanged.
    const int64_t tenths = std::max<int64_t>(totalTimeMillis, 0) / 100;
    std::string text;
    Language::AppendInteger(text, tenths / 600, 2);
    Language::AppendInteger(text += ':', tenths / 10 % 60, 2);
    Language::AppendInteger(text += '.', tenths % 10, 1);
    // The key has to go, as a localized element would show it before the text. While it was shown,
    // _text may already have equalled the new text; unset, it makes SetText rebuild.
    const bool hadKey = !std::exchange(_key, {}).Id.empty();
    if (hadKey) _text.reset();
    SetText(text);
}

std::string FreetypeText::ShownText() const {
    std::string text;
    for (const int32_t code : _textBuilder.Codes()) {
        if (TextBuilder::CommandOf(code) == TextBuilder::Character) AppendCharacter(text, static_cast<char32_t>(code));
    }
    return text;
}

void FreetypeText::RefreshLanguage() {
    RebuildCodes();
    // Marked even if the codes are the same, because RightToLeft may answer otherwise in the new
    // language.
    MarkMeasuresDirty();
}

// ---- how ----

void FreetypeText::SetFont(std::shared_ptr<FreetypeFont> font) { SetMeasure(_font, std::move(font)); }

void FreetypeText::SetUseGradient(bool use) {
    if (std::exchange(_useGradient, use) != use) MarkMaterialDirty();
}

void FreetypeText::SetGradientTopColor(morvik::Color color) {
    if (std::exchange(_gradientTopColor, color) != color && _useGradient) MarkMaterialDirty();
}

void FreetypeText::SetIgnoreEmoji(bool ignore) {
    if (std::exchange(_ignoreEmoji, ignore) != ignore) RebuildCodes();
}

void FreetypeText::FlashFor(float duration) {
    if (IsActive()) StartRoutine(Task::GenericTween(duration, [this](float phase) { SetFlash(1 - phase); }));
}

bool FreetypeText::RightToLeft() const {
    // With detection the characters decide; without it, a text that is not localized runs left to
    // right in any language.
    return _detectAlignment ? _textBuilder.RightToLeft() : _localized && Language::RightToLeft();
}

std::shared_ptr<engine::Material> FreetypeText::DrawingMaterial() const {
    if (Material()) return Material();
    UiStyles& styles = UiStyles::Instance();
    return _useGradient ? styles.GetGradientMaterial(_gradientTopColor) : styles.FontMaterial;
}

void FreetypeText::FillMesh(engine::Mesh& mesh) {
    DynamicFont* font = FontManager::GetDynamicFont(_font);
    if (!font) return;
    // On a card that is shown several times as large, letters of the usual size would be blurred.
    const float canvasScale = CanvasScale();
    // Rounded to whole steps and then held from 1 to 3: a canvas scale of 2 and a world scale of
    // 4.2 give 2, so glyphs at scale 4. Without a canvas it is 1, which avoids a division by 0.
    const float enlarged = canvasScale > 0 ? std::round(Transform().WorldScale().y / canvasScale) : 1;
    const float scale = canvasScale * std::clamp(enlarged, 1.0f, 3.0f);
    const TextMesh text{_textBuilder, *font, _look, Transform().Rect(), scale, Color(), RightToLeft()};
    text.Fill(mesh, _unwrappedLineEndPositions);
    // Asked for after Fill, so _atlas is the one that the letters just laid out lie on; a changed
    // one needs the material renewed.
    if (std::exchange(_atlas, font->Atlas()) != font->Atlas()) MarkMaterialDirty();
}

// ---- measures ----

float FreetypeText::CanvasScale() const {
    const engine::Canvas* canvas = engine::Canvas::Of(Owner());
    return canvas ? canvas->ScaleFactor() : 0;
}

const WrappedText& FreetypeText::Measure(const TextBuilder& text, HorizontalWrapMode wrap) const {
    // Shared by all elements: the result holds only until the next Measure, so callers read it at
    // once and keep no reference.
    static WrappedText lines;
    WrapSettings settings{_font.get(),       _look.FontSize,         wrap,          VerticalWrapMode::Overflow,
                          _look.LineSpacing, _look.CharacterSpacing, CanvasScale(), Transform().Size()};
    LineBreaker::Wrap(text, settings, lines);
    LineBreaker::ShrinkLonelyLastLine(text, settings, lines);  // as it will be drawn
    return lines;
}

float FreetypeText::PreferredWidth() const {
    if (_preferredWidth) return *_preferredWidth;
    const float scale = CanvasScale();
    if (scale <= 0 || !_font) return 0;
    const WrappedText& lines = Measure(_textBuilder, HorizontalWrapMode::Overflow);
    const auto size = static_cast<int32_t>(std::lrint(scale * static_cast<float>(_look.FontSize)));
    int32_t widest = 0;
    for (size_t i = 0; i < lines.LineCount(); i++) {
        // Starts with one spare pixel, and codes without an advance get no spacing. Three letters
        // of 15 pixels with a spacing of 2 make 1 + 3 * 17 = 52, which at a canvas scale of 1.5 is
        // about 34.7 units.
        int32_t width = 1;
        for (const int32_t code : lines.Line(i)) {
            const int32_t advance = LineBreaker::GetAdvance(*_font, code, size);
            if (advance > 0) width += advance + _look.CharacterSpacing;
        }
        widest = std::max(widest, width);
    }
    return _preferredWidth.emplace(static_cast<float>(widest) / scale);
}

float FreetypeText::GetPreferredHeight(const TextBuilder& textBuilder) const {
    if (CanvasScale() <= 0 || !_font) return 0;
    const auto lines = static_cast<int32_t>(Measure(textBuilder, _look.HorizontalWrap).LineCount());
    // Size 20, spacing 4 and 3 lines make 20 + 24 * 2 = 68. No lines would make -4, hence the
    // floor of 0.
    return static_cast<float>(std::max(_look.FontSize + (_look.FontSize + _look.LineSpacing) * (lines - 1), 0));
}

float FreetypeText::PreferredHeight() const {
    if (!_preferredHeight && CanvasScale() > 0) _preferredHeight = GetPreferredHeight(_textBuilder);
    return _preferredHeight.value_or(0);
}

engine::LayoutSize FreetypeText::GetSize(engine::Axis axis) const {
    return {0, axis == engine::Axis::Horizontal ? PreferredWidth() : PreferredHeight(), -1};
}

Vector3 FreetypeText::GetLineEndPosition(int32_t line) const {
    return line >= 0 && line < std::ssize(_unwrappedLineEndPositions) ? _unwrappedLineEndPositions[line] : Vector3();
}

void FreetypeText::WarmUp(const TextBuilder& text) {
    DynamicFont* font = FontManager::GetDynamicFont(_font);
    if (!font) return;
    const auto size = static_cast<int32_t>(std::lrint(CanvasScale() * static_cast<float>(_look.FontSize)));
    for (const int32_t code : text.Codes()) font->GetCharacterInfo(code, size);
}

void FreetypeText::WarmUpText(std::string_view text) {
    TextBuilder characters;
    characters.Append(text);
    WarmUp(characters);
}

// ---- for what players write ----

std::string FreetypeText::RemoveEmojiBreakers(std::string text) {
    return ReplaceAll(std::move(text), EmojiBreaker, "");
}

std::string FreetypeText::RemoveInvisibleCharacters(std::string_view text) {
    // The result is not used: the call comes before the mapped fonts are listed, so that the
    // default font can be among them.
    FontManager::GetDynamicFont(UiStyles::Instance().DefaultFont);
    const std::vector<FreetypeFont*> fonts = FontManager::MappedFonts();
    const auto isDrawn = [&](int32_t code) {
        return code != 0xFFFD && !GLH::IsInvisibleCharacter(code) &&
               std::ranges::any_of(fonts, [code](FreetypeFont* font) { return font->HasCharacter(code); });
    };
    std::string visible;
    for (size_t position = 0; position < text.size();) {
        // Moves position on by itself, which is why the loop has no step.
        const char32_t character = NextCharacter(text, position);
        if (character == '\n' || character == 0x200B || isDrawn(character)) AppendCharacter(visible, character);
    }
    return visible;
}

}  // namespace morvik
