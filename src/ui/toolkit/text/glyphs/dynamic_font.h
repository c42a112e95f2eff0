#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "core/support/event.h"
#include "engine/drawing/texture.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"

namespace morvik {

// The glyphs of one font, rendered into a texture when they are first asked for.
//
// An atlas that grows or is flushed becomes a new texture, and the old one stays as it was: a mesh keeps the texture it
// was built on, and never shows wrong letters. Growing changes the texture coordinates of all entries, so a text asks
// for all its characters before it reads any.
class DynamicFont {
public:
    struct AtlasCharacter {
        Rect UVs;
        Rect Vertices;  // pixels from the pen on the baseline: y is the top, the height negative
        int32_t Padding = 0;
        int32_t Advance = 0;
    };

    explicit DynamicFont(std::shared_ptr<FreetypeFont> font);

    // None when no font has the character or the atlas is full. Valid until Flush().
    const AtlasCharacter* GetCharacterInfo(int32_t characterCode, int32_t size) {
        const AtlasCharacter* known = _characterDatabase.Find(characterCode, size);
        return known ? known : AddCharacter(characterCode, size);
    }
    // At its largest size, with no room for a character that was asked for; it takes no more until Flush().
    bool IsFull() const { return _full; }
    void Flush();

    const std::shared_ptr<FreetypeFont>& OriginalFont() const { return _originalFont; }
    const std::shared_ptr<engine::Texture>& Atlas() const { return _atlas; }
    static int32_t MaxAtlasSize();

    static Event<FreetypeFont*> TextureRebuilt;

private:
    struct IntRect {
        int32_t X, Y, Width, Height;
    };

    const AtlasCharacter* AddCharacter(int32_t characterCode, int32_t size);
    std::optional<IntRect> Insert(int32_t width, int32_t height);
    bool Grow();
    void MakeAtlas(int32_t width, int32_t height);

    std::shared_ptr<FreetypeFont> _originalFont;
    std::shared_ptr<engine::Texture> _atlas;
    std::vector<IntRect> _freeCells;
    GlyphTable<AtlasCharacter> _characterDatabase;
    bool _full = false;
};

// Owns the one dynamic font of each font, for the life of the process.
class FontManager {
public:
    static DynamicFont* GetDynamicFont(const std::shared_ptr<FreetypeFont>& originalFont);  // none for no font
    static std::vector<FreetypeFont*> MappedFonts();
    static void Flush();  // before a change of language: the next one may draw the same characters otherwise
};

}  // namespace morvik
