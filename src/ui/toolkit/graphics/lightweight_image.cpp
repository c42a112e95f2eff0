/*
 * Shows one sprite by its own mesh, scaled evenly into the rectangle and centred there whatever
 * the pivot. Changing the sprite marks just what has to be redone, and without a sprite no mesh is
 * made.
 */
#include "ui/toolkit/graphics/lightweight_image.h"

#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(LightweightImage) = {FIELD(_sprite)};

void LightweightImage::SetSprite(std::shared_ptr<engine::Sprite> sprite) {
    if (_sprite == sprite) return;
    // Sprites on the same texture need only a new mesh. DrawingTexture reads the current sprite,
    // so this has to come before the new one is stored.
    if (!sprite || sprite->Texture() != DrawingTexture()) MarkMaterialDirty();
    _sprite = std::move(sprite);
    MarkMeshDirty();
}

void LightweightImage::FillMesh(engine::Mesh& mesh) {
    if (!_sprite) return;
    const Vector2 units = _sprite->Size() / _sprite->PixelsPerUnit();
    const Vector2 room = Transform().Size() / units, pivot = Transform().Pivot();
    // 2 by 1 units in 100 by 100 leave room for 50 and 100; the smaller one fits both ways.
    const float scale = std::min(room.x, room.y);
    const Vector2 offset = units * scale * Vector2{0.5f - UiMath::Clamp01(pivot.x), 0.5f - UiMath::Clamp01(pivot.y)};

    const engine::Sprite::Geometry& geometry = _sprite->Mesh();
    for (size_t i = 0; i < geometry.Vertices.size(); i++) {
        mesh.AddVertex(offset + geometry.Vertices[i] * scale, Color(), geometry.Uv[i]);
    }
    mesh.SetTriangles(geometry.Triangles);
}

}  // namespace morvik
