#pragma once

namespace morvik {

// Smooth noise over the plane, 0 to 1 with a mean of 0.5; it is 0.5 wherever both coordinates are whole numbers. The
// same everywhere and at every time.
float PerlinNoise(float x, float y);

}  // namespace morvik
