#pragma once

namespace morvik {

// This build of the game, as the server, support and the player get to know it.
struct BuildInfo {
    static constexpr const char* Version = "51.1.0";
    static constexpr const char* Build = "916";
};

}  // namespace morvik
