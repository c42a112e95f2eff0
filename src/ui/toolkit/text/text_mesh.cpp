/*
 * Turns marked-up text into a mesh of quads and tells how well it fits its box. TextMesh::Fill
 * first lets TextFitter find a scale and break the lines, then GlyphPlacer puts those lines in
 * display order and gives each glyph a pen position, and finally AddTextLayer writes the same
 * glyphs once per layer. TextFit::Of runs the same TextFitter but stops before any glyph is
 * placed. The scale and the lines belong together: BlockHeight reads the lines of the last layout,
 * so nothing may wrap them again in between.
 */
#include "ui/toolkit/text/text_mesh.h"

#include <algorithm>

#include "client/content/localisation/arabic_support.h"
#include "client/content/localisation/language.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/text/text_direction.h"
#include "ui/toolkit/text/text_fit.h"

namespace morvik {

namespace {

// Indices are uint16_t and a quad has four corners: 16384 quads end at index 4 * 16383 + 3 =
// 65535, the highest it can hold.
constexpr size_t MaxTextQuads = 65536 / 4;

// Finds the scale at which a text fits, and its lines at that scale.
class TextFitter {
public:
    TextFitter(const TextMesh& text, WrappedText& lines) : _text(text), _look(text.Look), _lines(lines) {
        const TextFittingMode mode = _look.FittingMode;
        _settings = {.Font = text.Font.OriginalFont().get(),
                     .FontSize = _look.FontSize,
                     .LineSpacing = _look.LineSpacing,
                     .CharacterSpacing = static_cast<int32_t>(std::lrint(text.ScaleFactor * _look.CharacterSpacing)),
                     .ScaleFactor = text.ScaleFactor};
        if (mode != TextFittingMode::SingleLineBestFit) _settings.HorizontalWrap = _look.HorizontalWrap;
        // The best fits leave this unset, so that lines are not dropped before shrinking has been
        // tried; Fit() turns truncation on afterwards.
        if (mode == TextFittingMode::NormalWrapped) _settings.VerticalWrap = _look.VerticalWrap;
    }

    // Answers the scale and leaves the lines laid out for it. A scale of 0 means there is no room,
    // and then nothing has been laid out.
    float Fit() {
        const bool multiline = _look.FittingMode == TextFittingMode::MultilineBestFit;
        float scale = 1;
        if (multiline && !Language::NoSpacing()) {
            // Starts no larger than the longest word allows, as a word cannot be broken at a
            // space. With a box of 300 and a longest word of 399 the search starts at 300 / 400 =
            // 0.75.
            scale = std::min(_text.Box.Width / (LineBreaker::GetLongestWordWidth(_text.Text, _settings) + 1), 1.0f);
        }
        // Written as a negation so that NaN ends here too, before LayOut() divides by the scale.
        if (!(scale > 0)) return 0;
        if (!LayOut(scale) && multiline) scale = SearchFit(scale);
        scale = LineBreaker::ShrinkLonelyLastLine(_text.Text, _settings, _lines, scale);
        // At the smallest scale there is no shrinking left, so the lines are broken once more with
        // truncation, if the look asks for it.
        if (scale <= LineBreaker::SmallestScale && _look.VerticalWrap == VerticalWrapMode::Truncate) {
            _settings.VerticalWrap = VerticalWrapMode::Truncate;
            LayOut(scale);
        }
        return scale;
    }

    float BlockHeight(float scale) const {
        // The last line has no spacing below it: size 70, spacing 20 and three lines at scale 0.5
        // give 0.5 * (70 + 2 * 90) = 125. The count is signed, so that no lines cannot wrap around
        // to a huge height.
        return scale * (_look.FontSize + (_look.FontSize + _look.LineSpacing) * (std::ssize(_lines.LineEnds) - 1));
    }

private:
    bool LayOut(float scale) {  // true when it is low enough
        // The text keeps its font size and the box grows instead: at scale 0.5 a box 400 wide
        // offers 800 units to the line breaker.
        _settings.Bounds = _text.Box.Size() / scale;
        LineBreaker::Wrap(_text.Text, _settings, _lines);
        return BlockHeight(scale) <= _text.Box.Height;
    }

    // Halves the step five times and keeps the largest trial that fits. From 1 it tries 0.5; if
    // that fits 0.75, if that does not 0.625, and so on, down to steps of 1/32 of the start.
    float SearchFit(float scale) {
        float step = scale / 2, trial = step;
        for (int32_t i = 0; i < 5; i++) {
            const bool fits = LayOut(trial);
            if (fits) scale = trial;
            step /= 2;
            trial += fits ? step : -step;
        }
        // The last trial may have been one that did not fit, and the lines are still broken for
        // it.
        LayOut(scale);
        return scale;
    }

    const TextMesh& _text;
    const TextLook& _look;
    WrappedText& _lines;
    WrapSettings _settings;
};

// A letter or an emoji at its place.
struct PlacedGlyph {
    const DynamicFont::AtlasCharacter* Character;  // of an emoji: the letter that measures it
    int32_t Code;
    int32_t Color;  // a colour command
    // In pixels. For an emoji this is the size of the text around it, not the scaled one its
    // measuring letter was asked for.
    int32_t Size;
    // Pixels from the line's start until AlignLine() turns it into canvas units; only then is
    // UnitsPerPixel set as well.
    Vector2 Pen;
    float UnitsPerPixel;
};

// Puts the lines in display order, aligns them, and asks the atlas for their glyphs.
class GlyphPlacer {
public:
    GlyphPlacer(const TextMesh& text, float scale, float blockHeight, std::vector<PlacedGlyph>& glyphs)
        : _text(text), _look(text.Look), _glyphs(glyphs), _scale(scale), _unitsPerPixel(scale / text.ScaleFactor) {
        const auto alignment = static_cast<int32_t>(_look.Alignment);
        // The column is the remainder and the row the quotient, each turned into 0, 0.5 or 1. A
        // value of 5 gives 2 / 2 = 1 from the left and 1 / 2 = 0.5 from the top; the row needs its
        // integer division first.
        _shareFromLeft = alignment % 3 / 2.0f;
        _shareFromTop = alignment / 3 / 2.0f;
        if (text.RightToLeft && !_look.EnforceAlignment) _shareFromLeft = 1 - _shareFromLeft;
        // Rounded the same way as in TextFitter, so that lines come out as wide here as they were
        // measured there.
        _spacing = std::nearbyint(text.ScaleFactor * _look.CharacterSpacing);
        _ascent = scale * (1 - text.Font.OriginalFont()->VerticalOffset()) * _look.FontSize;
        // The first baseline, one ascent below the block's top. Y grows upwards; a block of 250
        // centred in a box of 300 starts 25 below the top edge.
        _baseline = text.Box.YMax() - _ascent - _shareFromTop * (text.Box.Height - blockHeight);
    }

    // Moves the baseline down as it goes, so a placer is good for one call.
    void Place(const WrappedText& lines, std::vector<Vector3>& lineEnds) {
        static std::vector<DisplayCode> line;
        _glyphs.clear();
        lineEnds.clear();
        // One order serves all lines in sequence, because it holds a colour and a size from one
        // call to the next.
        DisplayOrder order(_text.RightToLeft);
        for (size_t i = 0; i < lines.LineCount(); i++) {
            line.clear();
            order.AppendLine(lines.Line(i), line);
            // An index and not a pointer, since SetLine() may make the vector move its glyphs.
            const size_t first = _glyphs.size();
            const float pixels = SetLine(line);
            const float left = AlignLine(std::span(_glyphs).subspan(first), pixels);
            const int32_t paragraphEnd = TextBuilder::GetCommandCode(TextBuilder::CommandLineEnd);
            // Looks at the last code in reading order, since reordering can put the command
            // elsewhere in the display line. The offset is scaled after AlignLine(), so that it
            // takes part in any squeeze.
            if (!line.empty() && lines.Line(i).back() == paragraphEnd)
                lineEnds.emplace_back(left + _paragraphEnd * _unitsPerPixel, _baseline, _look.Flash);
            _baseline -= _scale * (_look.FontSize + _look.LineSpacing);
        }
    }

private:
    // Pens are pixels from the line's start for now. Answers the line's width.
    float SetLine(std::span<const DisplayCode> line) {
        float pen = 0;
        int32_t sizeCommand = 0, size = 0;
        for (const DisplayCode& item : line) {
            if (item.Size != sizeCommand) {
                TextBuilder::ApplyFontSizeCommand(sizeCommand = item.Size, _text.ScaleFactor * _look.FontSize, size);
            }
            const TextBuilder::Command command = TextBuilder::CommandOf(item.Code);
            if (command == TextBuilder::CommandLineEnd) _paragraphEnd = pen;
            const DynamicFont::AtlasCharacter* character = command == TextBuilder::Character
                                                               ? _text.Font.GetCharacterInfo(item.Code, size)
                                                               : Measurer(command, size);
            // Codes without a letter to measure them, such as colour commands, take neither width
            // nor spacing.
            if (!character) continue;
            // Spaces and bullet indents move the pen but need no quad.
            if (item.Code != TextBuilder::Space && command != TextBuilder::CommandBulletPointIndent) {
                _glyphs.push_back({character, item.Code, item.Color, size, {pen, 0}, 0});
            }
            pen += static_cast<float>(character->Advance) + _spacing;
        }
        // Spacing stands between letters only: three letters of 10 with spacing 2 reach a pen of
        // 36 and make a line of 34. An empty line stays 0 instead of going negative.
        return pen > 0 ? pen - _spacing : 0;
    }

    // The letter that is as wide as a command.
    const DynamicFont::AtlasCharacter* Measurer(TextBuilder::Command command, int32_t size) const {
        if (command == TextBuilder::CommandBulletPointIndent) {
            return _text.Font.GetCharacterInfo(TextBuilder::BulletPoint, size);
        }
        if (command != TextBuilder::CommandEmoji) return nullptr;
        // The vocabulary's scale and the look's scale multiply, and the result is cut to whole
        // pixels.
        const float emojiSize = TextBuilder::Names().EmojiScale * static_cast<float>(size) * _look.EmojiScale;
        return _text.Font.GetCharacterInfo(TextBuilder::EmojiPlaceholder, static_cast<int32_t>(emojiSize));
    }

    // Answers where the line begins on its left.
    float AlignLine(std::span<PlacedGlyph> line, float pixels) {
        const float room = _text.Box.Width;
        if (_look.FittingMode == TextFittingMode::SingleLineBestFit && room > 0 && pixels * _unitsPerPixel > room) {
            const float squeeze = room / (pixels * _unitsPerPixel);
            // Keeps the squeezed line where its alignment wants it. With an ascent of 60 and a
            // squeeze of 0.5, the baseline rises by 30 when aligned to the top, by 15 in the
            // middle and not at all at the bottom.
            _baseline += (1 - _shareFromTop) * _ascent * (1 - squeeze);
            _unitsPerPixel *= squeeze;
        }
        // The spare room may be negative: a centred line of 140 in a room of 100 begins 20 left of
        // the box.
        const float left = _text.Box.XMin() + _shareFromLeft * (room - pixels * _unitsPerPixel);
        for (PlacedGlyph& glyph : line) {
            glyph.Pen = {left + glyph.Pen.x * _unitsPerPixel, _baseline};
            glyph.UnitsPerPixel = _unitsPerPixel;
        }
        return left;
    }

    const TextMesh& _text;
    const TextLook& _look;
    std::vector<PlacedGlyph>& _glyphs;
    float _scale;
    float _unitsPerPixel;
    float _shareFromLeft, _shareFromTop, _spacing, _ascent, _baseline;
    float _paragraphEnd = 0;  // pixels from the line's left: where one writes on, also from right to left
};

// One quad for each glyph.
struct TextLayer {
    Vector2 Offset;
    Color Fill;
    Color Outline;
    // Share of the glyph's padding that the outline fills; at 1 the quad keeps all of it.
    float Width;
    float Slope;
    bool IsShadow = false;  // of one colour, whatever the markup says
    // A layer without it leaves emojis out.
    std::optional<Color> EmojiTint;
};

// Top left, top right, bottom right, bottom left.
inline void AddTextQuad(std::vector<engine::Vertex>& vertices, const engine::Vertex& shared, Vector2 min, Vector2 max,
                        Vector2 uvMin, Vector2 uvMax, Vector2 gradient) {
    const auto add = [&](float x, float y, float u, float v, float height) {
        engine::Vertex& vertex = vertices.emplace_back(shared);
        vertex.Position.x = x;
        vertex.Position.y = y;
        vertex.Uv[0].x = u;
        vertex.Uv[0].y = v;
        vertex.Uv[1].y = height;
    };
    // QuadTriangles() relies on this order of corners. The gradient's x belongs to the bottom
    // edge, its y to the top.
    add(min.x, max.y, uvMin.x, uvMax.y, gradient.y);
    add(max.x, max.y, uvMax.x, uvMax.y, gradient.y);
    add(max.x, min.y, uvMax.x, uvMin.y, gradient.x);
    add(min.x, min.y, uvMin.x, uvMin.y, gradient.x);
}

void AddEmojiQuad(std::vector<engine::Vertex>& vertices, const PlacedGlyph& glyph, const TextLayer& layer,
                  float flash) {
    const float side = static_cast<float>(glyph.Character->Advance) * glyph.UnitsPerPixel;
    // The square hangs a little below the baseline: 7 units for a side of 100.
    const Vector2 min = glyph.Pen + layer.Offset - Vector2{0, 0.07f * side};
    const Rect& uv = TextBuilder::GetEmojiRect(glyph.Code);
    const engine::Vertex shared{.Position = {0, 0, flash}, .Tangent = {}, .Tint = *layer.EmojiTint};
    AddTextQuad(vertices, shared, min, min + Vector2{side, side}, uv.Min(), uv.Max(), {});
}

// The quad takes of the glyph's padding what the outline needs, and a pixel for a soft edge.
inline void AddGlyphQuad(std::vector<engine::Vertex>& vertices, const PlacedGlyph& glyph, const TextLayer& layer,
                         const engine::Vertex& shared, Vector2 texel) {
    const DynamicFont::AtlasCharacter& character = *glyph.Character;
    // With padding 8 and width 0.25 this cuts 0.75 * 8 - 1 = 5 pixels from each side. At width 1
    // the result would be -1, and the quad must not outgrow the glyph's place in the atlas.
    const float inset = std::max((1 - layer.Width) * static_cast<float>(character.Padding) - 1, 0.0f);
    const Rect& box = character.Vertices;
    // YMax is the lower edge of a character's box, so the inset is added there and taken from
    // YMin.
    const Vector2 min{box.XMin() + inset, box.YMax() + inset}, max{box.XMax() - inset, box.YMin() - inset};
    const Vector2 pen = glyph.Pen + layer.Offset;
    // Turns a height above the baseline into a share of the size: 48 pixels at size 72 give 48 *
    // 1.5 / 72 = 1.
    const float gradient = layer.IsShadow ? 0 : 1.5f / static_cast<float>(glyph.Size);
    // Position and texture are cut by the same number of pixels, or the glyph would be stretched.
    AddTextQuad(vertices, shared, pen + min * glyph.UnitsPerPixel, pen + max * glyph.UnitsPerPixel,
                character.UVs.Min() + texel * inset, character.UVs.Max() - texel * inset,
                Vector2{min.y, max.y} * gradient);
}

engine::Vertex SharedVertex(const TextLayer& layer, int32_t colorCommand, float flash) {
    Color32 fill = layer.Fill;
    if (!layer.IsShadow && TextBuilder::CommandOf(colorCommand) == TextBuilder::CommandSetColor) {
        // Markup sets red, green and blue; alpha stays the layer's, so that coloured spans fade
        // with the rest.
        fill = Color32(colorCommand >> 16 & 0xFF, colorCommand >> 8 & 0xFF, colorCommand & 0xFF, fill.a);
    }
    // An invisible outline takes the letter's own colour at alpha 0, including one set by markup.
    const Color outline = layer.Outline.a > 0 ? layer.Outline : static_cast<Color>(fill).WithAlpha(0);
    return {.Position = {0, 0, flash},
            .Normal = {0, 0, layer.Slope / 5},
            .Tangent = {outline.r, outline.g, outline.b, outline.a},
            .Tint = fill,
            .Uv = {Vector4{}, Vector4{layer.Width, 0, layer.IsShadow ? 1.0f : 0.0f, 0}}};
}

void AddTextLayer(std::vector<engine::Vertex>& vertices, std::span<const PlacedGlyph> glyphs, const TextLayer& layer,
                  const TextMesh& text) {
    const Vector2 texel = Vector2{1, 1} / text.Font.Atlas()->Size();
    engine::Vertex shared;
    int32_t color = 0;
    for (const PlacedGlyph& glyph : glyphs) {
        // Rebuilt only where the colour command changes, as everything else in it is the same for
        // the whole layer.
        if (glyph.Color != color) shared = SharedVertex(layer, color = glyph.Color, text.Look.Flash);
        if (TextBuilder::CommandOf(glyph.Code) != TextBuilder::CommandEmoji) {
            AddGlyphQuad(vertices, glyph, layer, shared, texel);
        } else if (layer.EmojiTint) {
            AddEmojiQuad(vertices, glyph, layer, text.Look.Flash);
        }
    }
}

// Layers are listed from back to front, and there is always at least the one with the letters.
std::vector<TextLayer> LayersOf(const TextMesh& text, bool arabic) {
    const TextLook& look = text.Look;
    const float alpha = text.Tint.a;
    std::vector<TextLayer> layers;
    if (look.UseShadow) {
        const Color shadow = look.ShadowColor.WithAlpha(look.ShadowColor.a * alpha);
        layers.push_back({look.ShadowOffset, shadow, shadow.WithAlpha(1), look.ShadowWidth, look.ShadowSlope, true,
                          shadow.WithAlpha(shadow.a * 0.5f)});
    }
    TextLayer letters{{}, text.Tint, look.OutlineColor, look.OutlineWidth, look.OutlineSlope};
    if (arabic) {  // joined letters must not paint their outlines over each other
        // This copy is made before the emoji tint is set, so emojis are drawn once, with the
        // letters on top.
        layers.push_back(letters);
        letters.Outline = Color::Clear;
        letters.Width = 0;
    }
    // Emojis fade half as far as the text: at a text alpha of 0.2 they still have 0.6.
    letters.EmojiTint = Color::White.WithAlpha(alpha * 0.5f + 0.5f);
    layers.push_back(letters);
    return layers;
}

// The list grows to the largest text so far and each caller gets its beginning. The span holds
// until a later call makes the list grow.
std::span<const uint16_t> QuadTriangles(size_t quads) {
    static std::vector<uint16_t> corners;
    for (size_t quad = corners.size() / 6; quad < quads; quad++) {
        for (const size_t corner : {0, 1, 2, 2, 3, 0}) corners.push_back(static_cast<uint16_t>(4 * quad + corner));
    }
    return std::span(corners).first(6 * quads);
}

}  // namespace

void TextMesh::Fill(engine::Mesh& mesh, std::vector<Vector3>& lineEnds) const {
    // Both buffers are kept between calls to spare allocations, so two calls must not run at the
    // same time.
    static WrappedText lines;
    static std::vector<PlacedGlyph> glyphs;
    mesh.Clear();
    if (!(Tint.a > 0) || !(ScaleFactor > 0)) return;
    TextFitter fitter(*this, lines);
    const float scale = fitter.Fit();
    if (scale == 0) return;

    // Makes a new placer each time, because placing uses up its baseline.
    const auto place = [&] { GlyphPlacer(*this, scale, fitter.BlockHeight(scale), glyphs).Place(lines, lineEnds); };
    place();
    if (Font.IsFull()) {  // what does not fit an empty atlas either is left out
        Font.Flush();
        place();
    }

    const std::vector<TextLayer> layers = LayersOf(*this, std::ranges::any_of(lines.Codes, ArabicSupport::IsArabic));
    // Each layer is cut to the same glyphs, so that no shadow lacks its letter: three layers leave
    // 16384 / 3 = 5461 glyphs.
    const auto drawn = std::span(glyphs).first(std::min(glyphs.size(), MaxTextQuads / layers.size()));
    for (const TextLayer& layer : layers) AddTextLayer(mesh.Vertices(), drawn, layer, *this);
    // Counted from the vertices, since a layer may have skipped its emojis.
    mesh.SetTriangles(QuadTriangles(mesh.Vertices().size() / 4));
}

namespace {

// Commands, spaces and control codes are passed over: "on..." followed by a line end counts,
// "no.." meets the o after two dots and does not.
bool EndsInDots(std::span<const int32_t> codes) {
    int32_t dots = 0;
    for (size_t i = codes.size(); i-- > 0 && dots < 3;) {
        if (TextBuilder::CommandOf(codes[i]) != TextBuilder::Character || codes[i] <= TextBuilder::Space) continue;
        if (codes[i] != '.') return false;
        dots++;
    }
    return dots == 3;
}

}  // namespace

TextFit TextFit::Of(const TextMesh& text, float width) {
    static WrappedText lines;
    const Rect box = text.Box;
    TextFitter fitter(text, lines);
    TextFit fit{.Scale = fitter.Fit()};
    // Dots that the text itself ends in are no sign of a cut; only those that came with the layout
    // are.
    fit.IsCutOff = lines.LineCount() == 0 || (EndsInDots(lines.Codes) && !EndsInDots(text.Text.Codes()));
    fit.SticksOut = fitter.BlockHeight(fit.Scale) > box.Height + 0.5f * static_cast<float>(text.Look.FontSize);
    if (text.Look.FittingMode == TextFittingMode::SingleLineBestFit) {
        // The same squeeze that GlyphPlacer gives a line too wide: a width of 400 in a box of 300
        // makes 0.75.
        if (width > box.Width) fit.Scale *= std::max(box.Width, 0.0f) / width;
    } else if (text.Look.HorizontalWrap == HorizontalWrapMode::Overflow) {
        constexpr float Edge = 3;  // units that nobody sees
        fit.SticksOut = fit.SticksOut || width * fit.Scale > box.Width + Edge;
    }
    return fit;
}

}  // namespace morvik
