/*
 * Asks for an image's bundled sprite when the component is enabled, and leaves the mesh unfilled
 * as long as there is no sprite to show.
 */
#include "ui/toolkit/graphics/bundled_canvas_sprite.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(BundledCanvasSprite) = {
    FIELD(_info),
};

void BundledCanvasSprite::OnEnabled() {
    FieldBase::OnEnabled();
    // A sprite that has lost its texture is asked for again as well.
    if ((!Sprite() || !Sprite()->Texture()) && !BundleName().empty())
        AssetBundlesManager::SetBundledSpriteAsync(_info, this);
}

void BundledCanvasSprite::FillMesh(engine::Mesh& mesh) {
    if (ShownSprite()) FieldBase::FillMesh(mesh);
}

}  // namespace morvik
