#pragma once

#include <array>

#include "engine/drawing/graphic.h"

namespace morvik {

namespace engine {
class Image;
}

// A panel whose material (shaders/corners) mirrors one picture of an upper left corner into all four.
class BackgroundWithCorners : public engine::Graphic {
public:
    std::shared_ptr<engine::Material> DrawingMaterial() const override;
    std::shared_ptr<engine::Texture> DrawingTexture() const override;
    void OnRectResized() override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    std::shared_ptr<engine::Sprite> _cornerImage;
    float _cornerScale = 1;
    mutable std::shared_ptr<engine::Material> _copied, _copy;

    COMPONENT(BackgroundWithCorners, engine::Graphic)
};

// Base of graphics made of quads with bowed edges: the battle's sky, horizon, ground and fog.
class CurvedGraphic : public engine::Graphic {
public:
    float CurveAmplitude = -100;  // a bowed edge's ends move up by a quarter of it
    int32_t CurveSubdivisions = 6;

protected:
    using Corners = std::array<Vector2, 4>;
    using CornerColors = std::array<morvik::Color, 4>;
    using VertexOrder = std::array<int32_t, 6>;
    struct SubdivisionEdge {
        int32_t From, To;  // corners
        bool Curved;
    };

    static void AddQuad(engine::Mesh& mesh, const Corners& coords, const Corners& uv, const VertexOrder& vertexOrder,
                        const CornerColors& colors);
    static void AddQuad(engine::Mesh& mesh, const Corners& coords, const Corners& uv, const VertexOrder& vertexOrder,
                        morvik::Color color) {
        AddQuad(mesh, coords, uv, vertexOrder, CornerColors{color, color, color, color});
    }
    // In strips along two opposite edges.
    void AddCurvedQuad(engine::Mesh& mesh, const Corners& coords, const Corners& uv, const VertexOrder& vertexOrder,
                       const CornerColors& colors, SubdivisionEdge edge1, SubdivisionEdge edge2) const;
    void AddCurvedQuad(engine::Mesh& mesh, const Corners& coords, const Corners& uv, const VertexOrder& vertexOrder,
                       morvik::Color color, SubdivisionEdge edge1, SubdivisionEdge edge2) const {
        AddCurvedQuad(mesh, coords, uv, vertexOrder, CornerColors{color, color, color, color}, edge1, edge2);
    }

    COMPONENT(CurvedGraphic, engine::Graphic)
};

// Points up and fills its rectangle.
class TriangleGraphic : public engine::Graphic {
public:
    bool BottomGradient = false;
    morvik::Color BottomGradientColor;

protected:
    void FillMesh(engine::Mesh& mesh) override;

    COMPONENT(TriangleGraphic, engine::Graphic)
};

MORVIK_ENUM(TilingMode, Vertical, Horizontal)

// Repeats its object's image along one axis, so that the picture keeps its shape. Its material is shaders/tiling.
class TilingHelper : public engine::Component {
public:
    void OnRectResized() override { Refresh(); }

protected:
    void OnEnabled() override { Refresh(); }

private:
    void Refresh();

    TilingMode _tilingMode = TilingMode::Vertical;
    std::shared_ptr<engine::Material> _tilingMaterial;
    bool _flip = false;  // across the axis
    std::shared_ptr<engine::Material> _material;

    COMPONENT(TilingHelper, engine::Component)
};

// Stretches and turns its object into a line from one element to another; its scale across is the line's width.
class ConnectTwoPoints : public engine::Component {
public:
    void OnFrame() override;

private:
    engine::Handle<engine::Object> _source, _target;

    COMPONENT(ConnectTwoPoints, engine::Component)
};

}  // namespace morvik
