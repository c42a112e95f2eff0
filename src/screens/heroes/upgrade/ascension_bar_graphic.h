#pragma once

#include "engine/drawing/graphic.h"
#include "engine/layout/layout.h"

namespace morvik {

// A row of framed chevrons, of which the first are filled. The empty ones have the graphic's own colour.
class AscensionBarGraphic : public engine::Graphic, public engine::LayoutElement {
public:
    AscensionBarGraphic() { SetPointerTarget(false); }

    void SetVisibleElements(int32_t count);  // 0 draws all
    void SetFill(float share);               // of the visible ones

    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void FillMesh(engine::Mesh& mesh) override;

private:
    void AddSegment(engine::Mesh& mesh, Vector2 bottom, Vector2 size, bool filled) const;

    morvik::Color _filledColor, _frameColor, _frameColorEmpty;
    int32_t _numberOfElements = 10;  // that fit its width
    int32_t _visibleElements = 10;
    float _slantOffset = 0;  // of a segment's middle, to the right
    bool _alignToRight = false;
    float _spacing = 0.2f;  // the share of a cell that stays empty
    float _fill = 0.5f;
    float _gradientFactor = 0;  // how much darker the bottom is
    float _frameSize = 0;

    COMPONENT(AscensionBarGraphic, engine::Graphic)
};

}  // namespace morvik
