/*
 * Lays a grid of separate quads over a rectangle, row by row from the bottom, and spreads the
 * texture area over the whole grid. Vertices are added after those already in the mesh, and a grid
 * without rows or columns adds none.
 */
#include "ui/toolkit/graphics/cloud_grid.h"

#include "engine/drawing/mesh.h"

namespace morvik {

void AddCloudGrid(engine::Mesh& mesh, const Rect& place, const Rect& uv, int32_t columns, int32_t rows) {
    const Vector2 count{static_cast<float>(columns), static_cast<float>(rows)};
    for (int32_t row = 0; row < rows; row++) {
        for (int32_t column = 0; column < columns; column++) {
            const Vector2 cell{static_cast<float>(column), static_cast<float>(row)};
            const int32_t first = mesh.VertexCount();
            for (const Vector2 corner : {Vector2{0, 1}, Vector2{1, 1}, Vector2{0, 0}, Vector2{1, 0}}) {
                const Vector2 share = (cell + corner) / count;  // alike for neighbours, so that no gap is between them
                mesh.AddVertex(place.Min() + place.Size() * share, {255, 255, 255}, uv.Min() + uv.Size() * share);
                // The four corners carry the same numbers, so these stay constant across the quad.
                // That is why neighbouring cells can't share vertices.
                mesh.Vertices().back().Uv[1] = {cell.x, cell.y, count.x, count.y};
            }
            // Corners run upper left, upper right, lower left, lower right; both triangles go
            // round clockwise.
            mesh.AddTriangle(first, first + 1, first + 2);
            mesh.AddTriangle(first + 2, first + 1, first + 3);
        }
    }
}

}  // namespace morvik
