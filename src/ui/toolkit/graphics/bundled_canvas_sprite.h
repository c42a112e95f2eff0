#pragma once

#include "client/content/bundles/bundle_operations.h"
#include "ui/toolkit/graphics/canvas_sprite.h"

namespace morvik {

// An image whose template names a sprite in a bundle: info={bundleName=misc_s2map assetName=map spriteName=map_sea}.
// It draws nothing until that is there. A texture goes with the last image that shows it.
class BundledCanvasSprite : public CanvasSprite {
public:
    const std::string& BundleName() const { return _info.BundleName; }
    const std::string& AssetName() const { return _info.AssetName; }
    const std::string& SpriteName() const { return _info.SpriteName; }

protected:
    void OnEnabled() override;
    void FillMesh(engine::Mesh& mesh) override;

private:
    BundledSpriteInfo _info;

    COMPONENT(BundledCanvasSprite, CanvasSprite)
};

}  // namespace morvik
