#pragma once

#include <cstdint>

#include "engine/drawing/graphic.h"

namespace morvik {

namespace engine {
class Image;
}

MORVIK_ENUM(ParentSizerMode, Vertical, Horizontal)

// Makes a bubble or a plate grow with the text on this object. A maximum of 0 is none.
class ParentSizer : public engine::Component {
public:
    int32_t MinimumWidth = 0;
    int32_t MaximumWidth = 0;
    int32_t MinimumHeight = 0;
    int32_t MaximumHeight = 0;
    int32_t Margin = 120;  // on each side

    float PreferredWidth() const { return Preferred(engine::Axis::Horizontal, MinimumWidth, MaximumWidth); }
    float PreferredHeight() const { return Preferred(engine::Axis::Vertical, MinimumHeight, MaximumHeight); }

    void OnLateFrame() override;

private:
    float Preferred(engine::Axis axis, int32_t minimum, int32_t maximum) const;

    ParentSizerMode _mode = ParentSizerMode::Horizontal;

    COMPONENT(ParentSizer, engine::Component)
};

// At the start, keeps the image's size along that axis and gives it the shape of its sprite.
class ImageSizeFitter : public engine::Component {
protected:
    void OnStart() override;

private:
    engine::Axis _fitType = engine::Axis::Horizontal;
    engine::Handle<engine::Image> _image;

    COMPONENT(ImageSizeFitter, engine::Component)
};

// Is hit, but not seen.
class HitArea : public engine::Graphic {
public:
    bool Elliptic = false;

    bool HitTest(Vector2 screenPoint) const override;

protected:
    void FillMesh(engine::Mesh&) override {}

    COMPONENT(HitArea, engine::Graphic)
};

}  // namespace morvik
