#pragma once

#include <cstdint>

#include "core/support/vectors.h"

namespace morvik {

namespace engine {
class Mesh;
}

// The mesh of the shaders that draw clouds, "fog" and "map": a quad for each cell of a grid, so that they find only
// once what all pixels of a cell share. uv1 is the cell's column and row from the lower left, and the number of both.
void AddCloudGrid(engine::Mesh& mesh, const Rect& place, const Rect& uv, int32_t columns, int32_t rows);

}  // namespace morvik
