#pragma once

#include <cstdint>
#include <memory>

#include "core/json/enum_names.h"
#include "engine/drawing/graphic.h"

namespace morvik::engine {

MORVIK_ENUM(ImageMode, Simple, Sliced, Tiled, Filled)
MORVIK_ENUM(FillMethod, Horizontal, Vertical, Radial90, Radial180, Radial360)

// Draws a sprite into its rectangle; without one, its colour.
class Image : public Graphic, public LayoutElement {
public:
    const std::shared_ptr<engine::Sprite>& Sprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<engine::Sprite> sprite);
    // Shown in place of the sprite while it is set.
    void SetOverrideSprite(std::shared_ptr<engine::Sprite> sprite);
    const std::shared_ptr<engine::Sprite>& ShownSprite() const { return _overrideSprite ? _overrideSprite : _sprite; }

    ImageMode Mode() const { return _mode; }
    void SetMode(ImageMode mode);
    bool PreserveAspect() const { return _preserveAspect; }
    void SetPreserveAspect(bool preserve);
    void SetFillCenter(bool fill);
    float FillAmount() const { return _fillAmount; }  // filled: 0 to 1
    void SetFillAmount(float amount);
    void SetFill(FillMethod method, int32_t origin, bool clockwise);

    // The rectangle gets the sprite's own size, in units of the canvas.
    void SetNativeSize();

    std::shared_ptr<engine::Texture> DrawingTexture() const override;
    LayoutSize GetSize(Axis axis) const override;

    // Hits only where the sprite's mesh is.
    bool HitsMeshOnly = false;
    bool HitTest(Vector2 screenPoint) const override;

    // Where the sprite is drawn: its rectangle, or less to preserve the aspect.
    morvik::Rect DrawingRect() const;

protected:
    void FillMesh(Mesh& mesh) override;

private:
    void FillSlices(Mesh& mesh, const engine::Sprite& sprite) const;  // sliced and tiled
    void FillPart(Mesh& mesh) const;
    void SpriteChanged(const engine::Sprite* before);

    std::shared_ptr<engine::Sprite> _sprite;
    std::shared_ptr<engine::Sprite> _overrideSprite;
    ImageMode _mode = ImageMode::Simple;
    bool _preserveAspect = false;
    bool _fillCenter = true;
    float _fillAmount = 1;
    engine::FillMethod _fillMethod = engine::FillMethod::Radial360;
    int32_t _fillOrigin = 0;
    bool _fillClockwise = true;

    COMPONENT(Image, Graphic)
};

// Draws a whole texture.
class TextureImage : public Graphic {
public:
    const std::shared_ptr<engine::Texture>& Texture() const { return _texture; }
    void SetTexture(std::shared_ptr<engine::Texture> texture);
    morvik::Rect UvRect() const { return _uvRect; }
    void SetUvRect(morvik::Rect rect);

    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _texture; }

protected:
    void FillMesh(Mesh& mesh) override;

private:
    std::shared_ptr<engine::Texture> _texture;
    morvik::Rect _uvRect{0, 0, 1, 1};

    COMPONENT(TextureImage, Graphic)
};

// Draws any mesh as it is, in the space of its rectangle.
class MeshImage : public Graphic {
public:
    void SetMesh(engine::Mesh mesh);
    void SetTexture(std::shared_ptr<engine::Texture> texture);
    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _texture; }

protected:
    void FillMesh(engine::Mesh& mesh) override { mesh = _mesh; }

private:
    engine::Mesh _mesh;
    std::shared_ptr<engine::Texture> _texture;

    COMPONENT(MeshImage, Graphic)
};

// Clips everything below that is maskable to its own rectangle; hits outside it do not count.
class RectMask : public Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(RectMask, Component)
};

// Shows what is below only where the object's own image is opaque, with its soft edges. Of several, one in the other,
// the inner one counts, within the rectangle of the outer.
class SpriteMask : public Component {
public:
    bool ShowMaskGraphic = true;  // set it before it is enabled

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(SpriteMask, Component)
};

}  // namespace morvik::engine
