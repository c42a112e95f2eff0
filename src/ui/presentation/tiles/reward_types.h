#pragma once

namespace morvik {

// Tiles, the layer of notices and fly-ins, decorations, and the looks of avatars and products.
void RegisterRewardTypes();

}  // namespace morvik
