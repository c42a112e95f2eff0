/*
 * Keeps what a text shows apart from how it looks, and lets each setter mark no more than its
 * change needs. Content goes through RebuildCodes; SetMeasure serves fields that alter the size
 * and so the layout, SetPaint those that alter the mesh alone, and the gradient setters touch the
 * material. _duration, _key and _text are rival sources, of which one is shown at a time. The
 * measures are filled in when asked for.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/content/localisation/language.h"
#include "engine/drawing/graphic.h"
#include "ui/toolkit/text/text_mesh.h"

namespace morvik {

class FreetypeFont;

// Draws marked-up text (text_builder.h): a literal, or a key that follows the language. Screens use StyledText, which
// owns one; numbers that fly about in battle use it directly. Setting an unchanged value marks nothing. Never hit.
class FreetypeText : public engine::Graphic, public engine::LayoutElement, public ITextElement {
public:
    FreetypeText();

    // ---- what it shows: the key while it is localized and has one, else the text ----
    std::string Text() const { return _text.value_or(""); }
    // Ends a duration but leaves the key, which a localized element goes on showing.
    void SetText(std::string_view text);
    bool Localized() const override { return _localized; }
    void SetLocalized(bool localized);

    // The choice about size tags stays with the element and holds for later rebuilds until a new
    // key is set.
    void SetKey(const TextKey& key, bool ignoreSizeTags = false);
    void SetKey(std::string id, TextKey slotKey) { SetKey({std::move(id), std::move(slotKey)}); }
    void SetKey(std::string id, std::string param) { SetKey({std::move(id), std::move(param)}); }
    // A literal turns into bool more readily than into std::string; without this overload it could
    // land on ignoreSizeTags above.
    void SetKey(std::string id, const char* param) { SetKey({std::move(id), param}); }
    void SetKey(std::string id, int32_t quantity) { SetKey({std::move(id), quantity}); }
    // The text travels as the parameter of a key, so a localized element can show it too.
    void SetLiteralKey(std::string text) { SetKey(Language::LiteralKey, std::move(text)); }
    // With refreshText false the key is only stored and shows at the next RebuildCodes.
    void SetKeyId(const std::string& id, bool refreshText = true);
    bool CanSetKeyId(const std::string& id) const;
    void SetRefreshableValues(const std::string& staticTextKey, bool forceUpperCase, morvik::Color highlightColor);

    // These stay until another text or key is set.
    void SetFriendlyTime(int64_t totalSeconds, int32_t maxUnits);
    void SetFriendlyTimeWithText(std::string textKeyId, int64_t totalSeconds, int32_t maxUnits);
    void SetBattleTimer(int64_t totalTimeMillis);  // "01:35.4"

    std::string ShownText() const override;  // its characters, without markup
    const TextBuilder& Builder() const { return _textBuilder; }
    void RefreshLanguage() override;
    void RebuildCodes();  // reads its key anew

    // ---- how ----
    const std::shared_ptr<FreetypeFont>& Font() const { return _font; }
    void SetFont(std::shared_ptr<FreetypeFont> font);
    const TextLook& Look() const { return _look; }
    int32_t FontSize() const { return _look.FontSize; }
    int32_t LineSpacing() const { return _look.LineSpacing; }
    engine::Alignment Alignment() const { return _look.Alignment; }
    void SetFontSize(int32_t size) { SetMeasure(_look.FontSize, size); }
    void SetAlignment(engine::Alignment alignment) { SetMeasure(_look.Alignment, alignment); }
    void SetFittingMode(TextFittingMode mode) { SetMeasure(_look.FittingMode, mode); }
    void SetHorizontalWrap(HorizontalWrapMode mode) { SetMeasure(_look.HorizontalWrap, mode); }
    void SetVerticalWrap(VerticalWrapMode mode) { SetMeasure(_look.VerticalWrap, mode); }
    void SetLineSpacing(int32_t spacing) { SetMeasure(_look.LineSpacing, spacing); }
    void SetCharacterSpacing(int32_t spacing) { SetMeasure(_look.CharacterSpacing, spacing); }
    void SetOutlineColor(morvik::Color color) { SetPaint(_look.OutlineColor, color); }
    void SetOutlineWidth(float width) { SetPaint(_look.OutlineWidth, width); }
    void SetOutlineSlope(float slope) { SetPaint(_look.OutlineSlope, slope); }
    void SetUseShadow(bool use) { SetPaint(_look.UseShadow, use); }
    void SetShadowColor(morvik::Color color) { SetPaint(_look.ShadowColor, color); }
    void SetShadowWidth(float width) { SetPaint(_look.ShadowWidth, width); }
    void SetShadowSlope(float slope) { SetPaint(_look.ShadowSlope, slope); }
    void SetShadowOffset(Vector2 offset) { SetPaint(_look.ShadowOffset, offset); }
    void SetEmojiScale(float scale) { SetPaint(_look.EmojiScale, scale); }
    float Flash() const { return _look.Flash; }
    // Clamped before it is compared, so 1.4 after 1 marks nothing.
    void SetFlash(float flash) { SetPaint(_look.Flash, std::clamp(flash, 0.0f, 1.0f)); }

    void SetUseGradient(bool use);
    morvik::Color GradientTopColor() const { return _gradientTopColor; }
    void SetGradientTopColor(morvik::Color color);
    void SetForceUpperCase(bool upperCase) { SetRefreshableValues("", upperCase, _highlightColor); }
    morvik::Color HighlightColor() const { return _highlightColor; }  // of "[#!]"
    void SetHighlightColor(morvik::Color color) { SetRefreshableValues("", _forceUpperCase, color); }
    void SetIgnoreEmoji(bool ignore);
    // Marks the mesh alone: the direction is read when the mesh is filled, and no measure uses it.
    void SetDetectAlignment(bool detect) { SetPaint(_detectAlignment, detect); }
    bool RightToLeft() const;

    // ---- measures: 0 below no canvas ----
    float PreferredWidth() const;
    float PreferredHeight() const;
    // Uses this element's font, look and size but keeps nothing, so each call wraps the text anew.
    float GetPreferredHeight(const TextBuilder& textBuilder) const;  // of another text in this rectangle
    engine::LayoutSize GetSize(engine::Axis axis) const override;
    Vector3 GetLineEndPosition(int32_t line) const;  // of that paragraph in the last mesh; zero when unknown

    void FlashFor(float duration);  // white at once, and back in so many seconds

    // Render glyphs ahead of their first showing.
    void WarmUpCurrentText() { WarmUp(_textBuilder); }
    void WarmUpText(std::string_view text);

    // ---- for what players write ----
    static std::string RemoveEmojiBreakers(std::string text);
    static std::string RemoveInvisibleCharacters(std::string_view text);  // and those that no font in use has

    std::shared_ptr<engine::Material> DrawingMaterial() const override;
    // Null until the first mesh is filled, and again after OnDisabled.
    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _atlas; }
    bool HitTest(Vector2) const override { return false; }
    void OnRectResized() override;
    // The canvas scale can change with the screen, and glyph sizes are rounded to whole pixels at
    // that scale.
    void OnScreenSizeChanged() override { MarkMeasuresDirty(); }

protected:
    void FillMesh(engine::Mesh& mesh) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnCanvasChanged() override;
    void OnFieldsChanged() override;

private:
    struct Duration {
        int64_t Seconds;
        int32_t MaxUnits;
        // Both parts count: 90 seconds in one unit and in two may read differently.
        bool operator==(const Duration&) const = default;
    };

    // The value is stored first, and the measures are marked only if it differs. T is deduced from
    // both arguments, so they must have the same type.
    template <class T>
    void SetMeasure(T& field, T value) {
        if (std::exchange(field, value) != value) MarkMeasuresDirty();
    }
    // The layout is left alone, so a field that alters advances or line counts belongs in
    // SetMeasure.
    template <class T>
    void SetPaint(T& field, T value) {
        if (std::exchange(field, value) != value) MarkMeshDirty();
    }
    void MarkMeasuresDirty();
    void WarmUp(const TextBuilder& text);
    float CanvasScale() const;
    const WrappedText& Measure(const TextBuilder& text, HorizontalWrapMode wrap) const;

    // Unset is not the same as "": unset leaves the shown codes as they are, while "" clears them.
    std::optional<std::string> _text;
    bool _localized = false;
    TextKey _key;
    // Goes before key and text while it is set, so whatever sets one of those has to reset it.
    std::optional<Duration> _duration;
    bool _ignoreSizeTags = false;
    bool _ignoreEmoji = false;
    bool _forceUpperCase = false;
    bool _detectAlignment = false;
    morvik::Color _highlightColor = morvik::Color::White;
    bool _useGradient = false;
    morvik::Color _gradientTopColor = morvik::Color::Black;
    std::shared_ptr<FreetypeFont> _font;
    TextLook _look;

    TextBuilder _textBuilder;
    std::shared_ptr<engine::Texture> _atlas;  // that the mesh was built on
    std::vector<Vector3> _unwrappedLineEndPositions;
    // Filled by const getters, hence mutable; unset means measure again. A new rectangle size
    // drops the height alone.
    mutable std::optional<float> _preferredWidth;
    mutable std::optional<float> _preferredHeight;

    COMPONENT(FreetypeText, engine::Graphic)
};

}  // namespace morvik
