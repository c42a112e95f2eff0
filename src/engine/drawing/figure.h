#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/drawing/texture.h"

namespace morvik::engine {

// A sprite that can move. It lies in pieces on its texture: its mesh puts them together, and each turns around a joint.
// All places are in the units of the mesh.
class Figure : public Sprite {
public:
    using Sprite::Sprite;

    struct Limb {
        std::string Name;
        int32_t On = -1;  // the limb that it moves with
        Vector2 Joint;
    };
    std::vector<Limb> Limbs;  // in the order of drawing; each is four vertices of the mesh
    std::string Moves;        // its set of clips
    Vector2 Ground;           // where it stands
    float Unit = 1;           // of the drawing's grid
};

}  // namespace morvik::engine
