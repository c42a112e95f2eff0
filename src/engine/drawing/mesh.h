#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/support/vectors.h"

namespace morvik::engine {

// Texts and effects use nearly all of it as data for their shaders.
struct Vertex {
    Vector3 Position;
    Vector3 Normal{0, 0, -1};
    Vector4 Tangent{1, 0, 0, -1};
    Color32 Tint{255, 255, 255};
    std::array<Vector4, 4> Uv{};
};

// Triangles that a graphic fills: positions in the space of its rectangle.
class Mesh {
public:
    void Clear();
    void AddVertex(const Vertex& vertex) { _vertices.push_back(vertex); }
    void AddVertex(Vector3 position, Color32 color, Vector2 uv);
    void AddTriangle(int32_t a, int32_t b, int32_t c);
    // Four corners: top left, top right, bottom left, bottom right.
    void AddQuad(const morvik::Rect& place, const morvik::Rect& uv, Color32 color);

    int32_t VertexCount() const { return static_cast<int32_t>(_vertices.size()); }
    std::vector<Vertex>& Vertices() { return _vertices; }
    const std::vector<Vertex>& Vertices() const { return _vertices; }
    const std::vector<uint16_t>& Triangles() const { return _triangles; }
    void SetTriangles(std::span<const uint16_t> triangles);

private:
    std::vector<Vertex> _vertices;
    std::vector<uint16_t> _triangles;
};

}  // namespace morvik::engine
