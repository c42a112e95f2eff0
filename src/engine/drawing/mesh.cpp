/*
 * Collects vertices and the 16-bit indices that join them into triangles. Indices count from the
 * start of the whole mesh, so whoever appends has to add the current vertex count, as AddQuad
 * does.
 */
#include "engine/drawing/mesh.h"

#include "core/support/errors.h"

namespace morvik::engine {

void Mesh::Clear() {
    _vertices.clear();
    _triangles.clear();
}

void Mesh::AddVertex(Vector3 position, Color32 color, Vector2 uv) {
    Vertex& vertex = _vertices.emplace_back();
    vertex.Position = position;
    vertex.Tint = color;
    vertex.Uv[0] = {uv.x, uv.y, 0, 0};
}

void Mesh::AddTriangle(int32_t a, int32_t b, int32_t c) {
    for (const int32_t corner : {a, b, c}) {
        // Checks that the index fits 16 bits, not that such a vertex exists.
        if (corner < 0 || corner > UINT16_MAX) throw OutOfRangeException("A mesh holds 65536 vertices");
        _triangles.push_back(static_cast<uint16_t>(corner));
    }
}

void Mesh::AddQuad(const morvik::Rect& place, const morvik::Rect& uv, Color32 color) {
    // Taken before the vertices are added: a second quad starts at 4 and gets the triangles 4, 5,
    // 6 and 6, 5, 7.
    const int32_t first = VertexCount();
    AddVertex({place.XMin(), place.YMax()}, color, {uv.XMin(), uv.YMax()});
    AddVertex(place.Max(), color, uv.Max());
    AddVertex(place.Min(), color, uv.Min());
    AddVertex({place.XMax(), place.YMin()}, color, {uv.XMax(), uv.YMin()});
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 1, first + 3);
}

void Mesh::SetTriangles(std::span<const uint16_t> triangles) { _triangles.assign(triangles.begin(), triangles.end()); }

}  // namespace morvik::engine
