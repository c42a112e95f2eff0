#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "engine/drawing/texture.h"
#include "rules/state/language_type.h"
#include "ui/toolkit/text/glyphs/glyph_table.h"

struct FT_GlyphRec_;

namespace morvik {

// An outline font, "assets/Fonts/NAME.data", with the fonts that stand in for what it lacks. The only code that calls
// FreeType. Sizes are pixels; at size 0 and above MaxSize no font has any character.
class FreetypeFont : public engine::DataFile {
public:
    static constexpr int32_t MaxSize = GlyphTable<int32_t>::MaxSize;

    std::shared_ptr<engine::TextAsset> TtfAsset;
    Vector2 Scale{1, 1};
    float BaselineOffset = 0;
    float Weight = 0;  // a round pen of this radius, in shares of the size, goes around every letter
    int32_t InitialAtlasSize = 512;
    std::vector<std::string> Fallbacks;  // tried in order; their own fallbacks are not
    // The one language whose texts it stands in for: what is one character has other shapes in China than in Japan.
    LanguageType OnlyFor = LanguageType::Undefined;

    struct RenderedCharacter {
        // Red is the coverage; green falls from 255 on the glyph to 0 beyond the padding.
        engine::Picture Texture;
        Rect Rectangle;  // from the pen on the baseline: y is the top, the height negative
        int32_t Padding = 0;
        int32_t Advance = 0;
        bool IsBlank() const { return Texture.Pixels.empty(); }
    };

    FreetypeFont();
    ~FreetypeFont() override;

    float VerticalOffset();  // of the baseline above the bottom of a line, in shares of the size
    bool HasCharacter(int32_t characterCode);
    int32_t GetCharacterAdvance(int32_t characterCode, int32_t size) {  // 0 when no font has it
        const int32_t* known = _advances.Find(characterCode, size);
        return known ? *known : MeasureCharacter(characterCode, size);
    }
    RenderedCharacter RenderCharacter(int32_t characterCode, int32_t size);
    void ForgetCharacters();

    static std::shared_ptr<FreetypeFont> GetFallbackFont(const std::string& fontName);
    static uint8_t MapPadding(float value, float padding);

private:
    class OpenFace;
    using Glyph = std::unique_ptr<FT_GlyphRec_, void (*)(FT_GlyphRec_*)>;

    OpenFace& Face();
    FreetypeFont* FontWith(int32_t characterCode);
    Glyph TryGetGlyph(int32_t characterCode, int32_t size);  // of this face alone
    int32_t AdvanceOf(const Glyph& glyph, int32_t size) const;
    int32_t MeasureCharacter(int32_t characterCode, int32_t size);

    std::unique_ptr<OpenFace> _face;
    GlyphTable<int32_t> _advances;
    std::unordered_map<int32_t, FreetypeFont*> _included;
    std::vector<std::shared_ptr<FreetypeFont>> _loadedFallbacks;

    DATA_FILE(FreetypeFont)
};

}  // namespace morvik
