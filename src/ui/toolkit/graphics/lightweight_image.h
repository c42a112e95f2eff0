#pragma once

#include "engine/drawing/graphic.h"

namespace morvik {

// The least that shows a sprite: its own mesh, fitted into the rectangle with its shape kept. It takes no taps and no
// part in layout.
class LightweightImage : public engine::Graphic {
public:
    LightweightImage() { SetPointerTarget(false); }

    const std::shared_ptr<engine::Sprite>& Sprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<engine::Sprite> sprite);

    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _sprite ? _sprite->Texture() : nullptr; }

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    std::shared_ptr<engine::Sprite> _sprite;

    COMPONENT(LightweightImage, engine::Graphic)
};

}  // namespace morvik
