/*
 * Registers textures and sprites as asset kinds, each of which can come from a picture file of its
 * own or from packed pages. A JSON index lists the pages and, by name, the sprites on them; the
 * listing functions turn it into names, and the makers look such a name up again. A packed sprite
 * loads its page through the same source, then takes a rectangle of it and, where the index has
 * limbs or an outline, a mesh. The index counts y from the top, meshes and textures from the
 * bottom, so y is turned over on the way.
 */
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "engine/assets/assets.h"
#include "engine/drawing/figure.h"
#include "engine/drawing/texture.h"

namespace morvik::engine {

namespace {

std::shared_ptr<Asset> MakeTexture(const std::string&, std::string bytes) {
    return std::make_shared<Texture>(Picture::Decode(bytes), TextureFilter::Mipmapped);
}

// A file of its own is one sprite.
std::shared_ptr<Asset> MakeSprite(const std::string& path, std::string bytes) {
    auto texture = std::static_pointer_cast<Texture>(MakeTexture(path, std::move(bytes)));
    const Vector2 size = texture->Size();
    return std::make_shared<Sprite>(std::move(texture), Rect{0, 0, size.x, size.y});
}

// Tells where the packed pictures of the app, or of a bundle, lie; its format stands in tools/art/pack_atlas.cpp.
struct ArtIndex : Asset {
    JsonNode Json;

    // Stays until the source releases it.
    static const JsonNode& Of(AssetSource& source) {
        static const AssetKind kind{"index of pictures", {".json"}, [](const std::string&, std::string text) {
                                        auto index = std::make_shared<ArtIndex>();
                                        index->Json = ParseJson(text);
                                        return std::shared_ptr<Asset>(index);
                                    }};
        static const JsonNode none;
        const auto index = source.Load(kind, "art/index");
        return index ? static_cast<const ArtIndex&>(*index).Json : none;
    }
};

// Drops the ending and puts the folder in front: "fog.png" becomes "art/fog". A name without a dot
// stays whole, since rfind then gives npos.
std::string PagePath(const JsonNode& page) {
    const std::string_view file = page.GetField("file").Str();
    return "art/" + std::string(file.substr(0, file.rfind('.')));
}

std::vector<std::string> PackedPages(AssetSource& source) {
    std::vector<std::string> paths;
    for (const JsonNode& page : ArtIndex::Of(source).GetField("pages").Items()) paths.push_back(PagePath(page));
    return paths;
}

// The path has to be one that PackedPages lists, as the page is found by forming the same paths
// again.
std::shared_ptr<Asset> MakePage(AssetSource& source, const std::string& path) {
    const std::span<const JsonNode> pages = ArtIndex::Of(source).GetField("pages").Items();
    const bool repeats = std::ranges::find(pages, path, PagePath)->GetField("repeats").Bool();
    std::string png;
    if (!source.Read(path + ".png", png)) return nullptr;
    return std::make_shared<Texture>(std::move(png), TextureFilter::Mipmapped,
                                     repeats ? TextureWrap::Repeat : TextureWrap::Clamp);
}

std::vector<std::string> PackedSprites(AssetSource& source) {
    std::vector<std::string> names;
    for (const auto& field : ArtIndex::Of(source).GetField("sprites").Fields()) names.emplace_back(field.Key.Str());
    return names;
}

// Rows from the top as y, left, right in the sprite's pixels: a trapezoid between each two.
Sprite::Geometry MeshOfOutline(const Sprite& sprite, std::span<const JsonNode> rows) {
    Sprite::Geometry mesh;
    // A row takes three numbers and gives two vertices, so n rows make 2n vertices and n - 1
    // trapezoids; an incomplete row at the end is left out.
    for (size_t i = 0; i + 2 < rows.size(); i += 3) {
        for (const size_t side : {1, 2}) {
            // In a sprite of 100 by 100 pixels, a row at 30 from the top lies at 70 from the
            // bottom. With the pivot in the middle and 100 pixels per unit, pixel (20, 70) becomes
            // the vertex (-0.3, 0.2).
            const Vector2 pixel{rows[i + side].Number(), sprite.Size().y - rows[i].Number()};
            mesh.Vertices.push_back((pixel - sprite.Pivot() * sprite.Size()) / sprite.PixelsPerUnit());
            mesh.Uv.push_back((sprite.Pixels().Min() + pixel) / sprite.Texture()->Size());
        }
        if (i == 0) continue;
        // The last four vertices are upper left, upper right, lower left, lower right. After the
        // third row there are 6, so its trapezoid starts at 2 and shares the second row's
        // vertices.
        for (const size_t corner : {0, 1, 2, 2, 1, 3}) {
            mesh.Triangles.push_back(static_cast<uint16_t>(mesh.Vertices.size() - 4 + corner));
        }
    }
    return mesh;
}

Vector2 PointOf(const JsonNode& about, const char* key) {
    const std::span<const JsonNode> numbers = about.GetField(key).Items();
    return {numbers[0].Number(), numbers[1].Number()};
}

// Puts the limbs together as they were drawn.
void ReadLimbs(Figure& sprite, const JsonNode& about) {
    const std::span<const JsonNode> limbs = about.GetField("limbs").Items();
    const Vector2 texture = sprite.Texture()->Size();
    const auto place = [&](Vector2 pixel) {  // counted from the top
        return (Vector2{pixel.x, sprite.Size().y - pixel.y} - sprite.Pivot() * sprite.Size()) / sprite.PixelsPerUnit();
    };
    sprite.Moves = about.GetField("moves").Str();
    sprite.Unit = about.GetField("grid").Number() / sprite.PixelsPerUnit();
    sprite.Ground = place({sprite.Size().x / 2, sprite.Size().y});
    Sprite::Geometry mesh;
    for (const JsonNode& limb : limbs) {
        // The whole list is searched, so a limb may name one that comes after it. A name that no
        // limb bears gives -1.
        const auto on = std::ranges::find(limbs, limb.GetField("on").Str(),
                                          [](const JsonNode& other) { return other.GetField("name").Str(); });
        sprite.Limbs.push_back({std::string(limb.GetField("name").Str()),
                                on == limbs.end() ? -1 : static_cast<int32_t>(on - limbs.begin()),
                                place(PointOf(limb, "joint"))});
        const std::span<const JsonNode> rect = limb.GetField("rect").Items();
        const Vector2 from{rect[0].Number(), rect[1].Number()}, size{rect[2].Number(), rect[3].Number()};
        // Limbs share no vertices: each adds four, so the third begins at 8.
        const auto first = static_cast<uint16_t>(mesh.Vertices.size());
        for (const Vector2 corner : {Vector2{0, 0}, Vector2{1, 0}, Vector2{0, 1}, Vector2{1, 1}}) {
            const Vector2 pixel = from + corner * size;
            // The corner is placed twice: from "at" in the sprite for the vertex, and from "rect"
            // in the texture for its coordinates. There, 128 from the top of 512 becomes 1 - 0.25
            // = 0.75.
            mesh.Vertices.push_back(place(PointOf(limb, "at") + corner * size));
            mesh.Uv.push_back({pixel.x / texture.x, 1 - pixel.y / texture.y});
        }
        for (const int corner : {0, 1, 2, 2, 1, 3}) mesh.Triangles.push_back(static_cast<uint16_t>(first + corner));
    }
    sprite.SetMesh(std::move(mesh));
}

std::shared_ptr<Asset> MakePackedSprite(AssetSource& source, const std::string& name) {
    const JsonNode& index = ArtIndex::Of(source);
    const JsonNode& about = index.GetField("sprites").GetField(name);
    const std::span<const JsonNode> pages = index.GetField("pages").Items();
    // A negative number becomes a huge one here, so the one comparison turns down both ends.
    const auto page = static_cast<size_t>(about.GetField("page").Long());
    if (page >= pages.size()) throw FormatException("There is no such page");
    auto texture = std::static_pointer_cast<Texture>(source.Load(Assets::KindOf<Texture>(), PagePath(pages[page])));
    if (!texture) return nullptr;
    const auto numbers = [&about](const char* key) {
        Vector4 value;
        const std::span<const JsonNode> items = about.GetField(key).Items();
        float* const parts[] = {&value.x, &value.y, &value.z, &value.w};
        for (size_t i = 0; i < items.size() && i < 4; i++) *parts[i] = items[i].Number();
        return value;
    };
    const Vector4 rect = numbers("rect"), pivot = numbers("pivot");  // counted from the top
    // On a page 1024 high, a rectangle 50 high at 100 from the top begins at 1024 - 100 - 50 = 874
    // from the bottom.
    const Rect pixels{rect.x, texture->Size().y - rect.y - rect.w, rect.z, rect.w};
    const float pixelsPerUnit = about.GetField("pixelsPerUnit").Number();
    // Limbs go before the rest: such an entry becomes a Figure without a border, and an outline in
    // it is not looked at.
    if (!about.GetField("limbs").Items().empty()) {
        const auto figure =
            std::make_shared<Figure>(std::move(texture), pixels, Vector2{pivot.x, pivot.y}, Vector4(), pixelsPerUnit);
        ReadLimbs(*figure, about);
        return figure;
    }
    const auto sprite = std::make_shared<Sprite>(std::move(texture), pixels, Vector2{pivot.x, pivot.y},
                                                 numbers("border"), pixelsPerUnit);
    const std::span<const JsonNode> outline = about.GetField("outline").Items();
    // Only now, because MeshOfOutline asks the finished sprite for its size, pivot and texture.
    if (!outline.empty()) sprite->SetMesh(MeshOfOutline(*sprite, outline));
    return sprite;
}

void PreparePage(const std::shared_ptr<Asset>& page, std::function<void()> done) {
    Texture::Decode(std::static_pointer_cast<Texture>(page), std::move(done));
}

// The pixels belong to the texture, so that is what gets decoded and is handed the callback.
void PrepareSprite(const std::shared_ptr<Asset>& sprite, std::function<void()> done) {
    Texture::Decode(static_cast<const Sprite&>(*sprite).Texture(), std::move(done));
}

}  // namespace

void RegisterPictureKinds() {
    Assets::Register<Texture>({"picture", {".png", ".jpg"}, MakeTexture, true, PackedPages, MakePage, PreparePage});
    Assets::Register<Sprite>(
        {"sprite", {".png", ".jpg"}, MakeSprite, true, PackedSprites, MakePackedSprite, PrepareSprite});
}

}  // namespace morvik::engine
