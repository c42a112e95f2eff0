/*
 * Renders characters into an atlas texture as they are asked for and remembers where each lies.
 * AddCharacter has the font draw the picture, Insert finds a free cell for it, and Grow doubles
 * one side when none fits. Once the atlas can't grow any more, _full turns new characters away
 * until Flush starts an empty one. FontManager keeps one such atlas for each font and tells fonts
 * apart by pointer.
 */
#include "ui/toolkit/text/glyphs/dynamic_font.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/runtime/device_info.h"
#include "engine/scene/world.h"

namespace morvik {

Event<FreetypeFont*> DynamicFont::TextureRebuilt;

DynamicFont::DynamicFont(std::shared_ptr<FreetypeFont> font) : _originalFont(std::move(font)) {
    const int32_t side = _originalFont->InitialAtlasSize / (DeviceInfo::HighResolution() ? 1 : 2);
    MakeAtlas(side, side);
    // A border of one pixel stays empty: a side of 512 gives a cell over the pixels 1 to 510.
    _freeCells = {{1, 1, side - 2, side - 2}};
}

int32_t DynamicFont::MaxAtlasSize() { return DeviceInfo::HighResolution() ? 2048 : 1024; }

void DynamicFont::MakeAtlas(int32_t width, int32_t height) {
    _atlas = std::make_shared<engine::Texture>(
        engine::Picture{width, height, std::vector(static_cast<size_t>(width * height), Color32(0, 0, 0, 0))});
    _atlas->SetName(_originalFont->Name());
}

// The atlas keeps the size it has grown to. The event comes last, so that listeners already find
// the empty table and the free space.
void DynamicFont::Flush() {
    MakeAtlas(_atlas->Width(), _atlas->Height());
    _freeCells = {{1, 1, _atlas->Width() - 2, _atlas->Height() - 2}};
    _characterDatabase.Clear();
    _full = false;
    TextureRebuilt.Fire(_originalFont.get());
}

// Doubles the width of a square, else the height.
bool DynamicFont::Grow() {
    const std::shared_ptr<engine::Texture> old = _atlas;
    const int32_t width = old->Width(), height = old->Height();
    // The width doubles first, so the height is the last to reach the limit: 512x512, 1024x512,
    // 1024x1024.
    if (height >= MaxAtlasSize()) return false;
    const bool widen = width == height;
    MakeAtlas(widen ? 2 * width : width, widen ? height : 2 * height);
    // The old pixels keep their position, so the free cells from before stay valid and only the
    // new half has to be added.
    _atlas->Write(0, 0, width, height, old->Pixels().Pixels);
    _freeCells.push_back(widen ? IntRect{width, 1, width - 1, height - 2} : IntRect{1, height, width - 2, height - 1});
    // Widening from 512 to 1024 gives a share of (0.5, 1): the same pixels now span half as much
    // of the width.
    const Vector2 share = old->Size() / _atlas->Size();
    _characterDatabase.ForEach([share](AtlasCharacter& character) {
        character.UVs = Rect::FromMinMax(character.UVs.Min() * share, character.UVs.Max() * share);
    });
    TextureRebuilt.Fire(_originalFont.get());
    // Until then the texts hold the old texture, and are not drawn together with the new ones.
    engine::World::Post([] { Language::RefreshTextElements(true); });
    return true;
}

// Takes the corner of the first free cell that is large enough, and cuts the rest in two along its shorter leftover.
std::optional<DynamicFont::IntRect> DynamicFont::Insert(int32_t width, int32_t height) {
    const auto place = std::ranges::find_if(
        _freeCells, [&](const IntRect& cell) { return cell.Width >= width && cell.Height >= height; });
    if (place == _freeCells.end()) return std::nullopt;
    const IntRect cell = *place;
    IntRect beside{cell.X + width, cell.Y, cell.Width - width, height};
    IntRect above{cell.X, cell.Y + height, cell.Width, cell.Height - height};
    // A 20x30 picture in a 100x50 cell leaves 80 beside it and 20 above. As 20 is less, the pieces
    // become 80x50 and 20x20 instead of 80x30 and 100x20.
    if (above.Height < beside.Width) {
        above.Width = width;
        beside.Height = cell.Height;
        std::swap(beside, above);  // the smaller piece is tried first
    }
    *place = above;
    // The insertion invalidates `place`, so the cell has to be overwritten before it.
    _freeCells.insert(place, beside);
    std::erase_if(_freeCells, [](const IntRect& rest) { return rest.Width < 4 || rest.Height < 4; });
    return IntRect{cell.X, cell.Y, width, height};
}

const DynamicFont::AtlasCharacter* DynamicFont::AddCharacter(int32_t characterCode, int32_t size) {
    if (_full || characterCode < 32 || characterCode > 0x10FFFF) return nullptr;
    const FreetypeFont::RenderedCharacter rendered = _originalFont->RenderCharacter(characterCode, size);
    const engine::Picture& image = rendered.Texture;
    if (rendered.IsBlank()) return nullptr;
    std::optional<IntRect> cell;
    // The extra pixel keeps neighbours apart. A large picture may need more than one doubling.
    while (!(cell = Insert(image.Width + 1, image.Height + 1))) {
        _full = !Grow();
        if (_full) return nullptr;
    }
    _atlas->Write(cell->X, cell->Y, image.Width, image.Height, image.Pixels);
    // Read after the loop, since growing changes the size that the UVs are shares of.
    const Vector2 side = _atlas->Size();
    const Rect uvs{cell->X / side.x, cell->Y / side.y, image.Width / side.x, image.Height / side.y};
    return &_characterDatabase.Add(characterCode, size, {uvs, rendered.Rectangle, rendered.Padding, rendered.Advance});
}

namespace {

// Never destroyed: at the end of the process the device may be gone before the textures.
std::vector<std::unique_ptr<DynamicFont>>& DynamicFonts() {
    static auto* fonts = new std::vector<std::unique_ptr<DynamicFont>>;
    return *fonts;
}

}  // namespace

DynamicFont* FontManager::GetDynamicFont(const std::shared_ptr<FreetypeFont>& originalFont) {
    if (!originalFont) return nullptr;
    for (const auto& font : DynamicFonts()) {
        if (font->OriginalFont() == originalFont) return font.get();
    }
    return DynamicFonts().emplace_back(std::make_unique<DynamicFont>(originalFont)).get();
}

std::vector<FreetypeFont*> FontManager::MappedFonts() {
    std::vector<FreetypeFont*> fonts;
    for (const auto& font : DynamicFonts()) fonts.push_back(font->OriginalFont().get());
    return fonts;
}

void FontManager::Flush() {
    for (const auto& font : DynamicFonts()) {
        // Comes before the atlas is flushed: that fires TextureRebuilt, and a listener that asks
        // for characters would otherwise get the remembered choice of font and advance.
        font->OriginalFont()->ForgetCharacters();
        font->Flush();
    }
}

}  // namespace morvik
