/*
 * Draws the map's background and swaps its pictures when the season or difficulty changes.
 * SetSeason picks the bundle and starts LoadSeasonMap, which hides the change behind a black
 * cover, puts both sprites into the material and then removes the cover. Loads can overlap, so
 * _newestLoad decides which of them may change the material. Pictures and cloud mask share one
 * material copy, made by MapMaterial on first use, and FillMesh provides the geometry.
 */
#include "screens/map/view/map_background.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/bundle_operations.h"
#include "client/runtime/task.h"
#include "client/services/user_settings.h"
#include "engine/drawing/image.h"
#include "engine/drawing/material.h"
#include "engine/drawing/mesh.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/graphics/cloud_grid.h"

namespace morvik {

namespace {

constexpr float CoverFadeSeconds = 0.3f;

// "_NameTex" and "_NameRect": a sprite may be a part of its texture.
void SetPicture(engine::Material& material, const std::string& name, const engine::Sprite& sprite) {
    const Rect part = sprite.UvRect();
    material.SetTexture(name + "Tex", sprite.Texture());
    material.SetVector(name + "Rect", {part.X, part.Y, part.Width, part.Height});
}

// One small transparent texture, shared wherever there is no mask, so that the material has a mask
// from the start.
const std::shared_ptr<engine::Texture>& EmptyMask() {
    static const auto mask =
        std::make_shared<engine::Texture>(engine::Picture{4, 4, std::vector<Color32>(16, Color32{0, 0, 0, 0})});
    return mask;
}

}  // namespace

struct MapBackground::Pictures {
    std::string Bundle, Background, Edges;
};

COMPONENT_FIELDS(MapBackground) = {FIELD(_innerSize), FIELD(_padding)};

void MapBackground::SetSeason(MapSeasons season) {
    // The difficulty is part of the key, so changing it alone also leads to a new load.
    const std::pair wanted(season, UserSettings::Settings().ActiveLevelDifficultyMode);
    if (_shown == wanted) return;
    // Set before the load ends, so that asking again meanwhile does not start a second one.
    _shown = wanted;
    Pictures pictures{"misc_s1map", "s1_map_background", "s1_map_edges"};
    // Season 2 is tested first and has the same pictures in both difficulties.
    if (season == MapSeasons::Season2) {
        pictures = {"misc_s2map", "s2_map_background", "s2_map_edges"};
    } else if (wanted.second == LevelDifficultyMode::Hard) {
        pictures = {"misc_s1hardmap", "s1_hard_map_background", "s1_hard_map_edges"};
    }
    AssetBundlesManager::RunLoadRoutine(LoadSeasonMap(this, pictures, ++_newestLoad));
}

// Static and working through a handle, because the background may be destroyed while the routine
// waits.
Routine MapBackground::LoadSeasonMap(engine::Handle<MapBackground> self, Pictures pictures, int32_t load) {
    const engine::Handle<engine::Image> cover = self->MakeCover().Get<engine::Image>();
    const bool wasSeen = self->Owner().ActiveInTree();
    // Both loads are started before either is waited for, so that neither holds up the other's
    // start.
    const auto backgroundLoad = AssetBundlesManager::LoadAssetAsync(pictures.Bundle, pictures.Background);
    const auto edgesLoad = AssetBundlesManager::LoadAssetAsync(pictures.Bundle, pictures.Edges);
    co_yield backgroundLoad;
    co_yield edgesLoad;

    // If a second call raised _newestLoad to 2 while load 1 was waiting, load 1 skips the material
    // and only clears away its own cover.
    if (self && self->_newestLoad == load) {
        const auto background = backgroundLoad->GetAsset<engine::Sprite>(),
                   edges = edgesLoad->GetAsset<engine::Sprite>();
        // Both or neither, so that the edges match the background.
        if (background && edges) {
            SetPicture(self->MapMaterial(), "_Main", *background);
            SetPicture(self->MapMaterial(), "_Edge", *edges);
            self->MarkMaterialDirty();
        } else {
            self->_shown.reset();  // the next showing tries again
        }
    }
    // The cover is checked through its own handle, as it may disappear during the fade.
    const std::function<void(float)> fade = [cover](float phase) {
        if (cover) cover->SetAlpha(1 - phase);
    };
    if (wasSeen) co_yield Task::GenericTween(CoverFadeSeconds, fade);  // else the map itself is on its way in
    if (cover) cover->Owner().Destroy();
}

engine::Object& MapBackground::MakeCover() {
    engine::Object& cover = engine::Object::Create("BlackFade", &Owner());
    cover.Transform().StretchToParent();
    // Widens the cover by the padding on both sides, 6150 in all with the default of 3075.
    cover.Transform().SetSizeDelta({2.0f * _padding, 2.0f * _padding});
    cover.Add<engine::Image>().SetColor(morvik::Color::Black);
    return cover;
}

engine::Material& MapBackground::MapMaterial() {
    if (!_mapMaterial) {
        // A copy, so that changes here do not reach others that use the original material.
        _mapMaterial = Material()->Copy();
        // The painted width relative to the inner square: 16150 / 10000 = 1.615 with the defaults.
        _mapMaterial->SetFloat("BgScale", static_cast<float>(_innerSize + 2 * _padding) / _innerSize);
        _mapMaterial->SetTexture("_MaskTex", EmptyMask());
        MarkMaterialDirty();
    }
    return *_mapMaterial;
}

std::shared_ptr<engine::Material> MapBackground::DrawingMaterial() const {
    return _mapMaterial ? _mapMaterial : Graphic::DrawingMaterial();
}

void MapBackground::UpdateMask(std::shared_ptr<engine::Texture> mask, morvik::Color glowColor) {
    MapMaterial().SetTexture("_MaskTex", mask ? std::move(mask) : EmptyMask());
    MapMaterial().SetColor("_GlowColor", glowColor);
}

// Texture coordinates run from 0 to 1 across the padded square, so with the defaults the inner
// square starts at 3075 / 16150, about 0.19. The outer strips reach one more width to either side,
// where x runs from -1 to 2.
void MapBackground::FillMesh(engine::Mesh& mesh) {
    constexpr float Beyond = 1;  // the sea goes on by so many widths to either side, for the widest of windows
    constexpr int32_t Cells = 27;
    const float low = -_padding, inner = _innerSize, high = inner + _padding, whole = high - low;
    const auto add = [&](Vector2 min, Vector2 max, int32_t cells) {
        const Vector2 uv = (min - Vector2{low, low}) / whole, uvSize = (max - min) / whole;
        AddCloudGrid(mesh, Rect::FromMinMax(min, max), {uv.x, uv.y, uvSize.x, uvSize.y}, cells, cells);
    };
    // Only the inner square gets the fine grid; the strips around it are one cell each.
    add({0, 0}, {inner, inner}, Cells);
    // Around it are no clouds.
    add({low - Beyond * whole, low}, {0, high}, 1);
    add({inner, low}, {high + Beyond * whole, high}, 1);
    // The side strips already cover the full height, so these two fill just the gaps below and
    // above the square, without overlap.
    add({0, low}, {inner, 0}, 1);
    add({0, inner}, {inner, high}, 1);
}

}  // namespace morvik
