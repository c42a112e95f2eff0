#pragma once

#include <string>
#include <string_view>

namespace morvik {

// This build of the game, as the server, support and the player get to know it.
struct BuildInfo {
    static constexpr const char* ProductIdentifier = "morvik";
    static constexpr const char* ProductName = "Morvik";
    static constexpr const char* Version = "51.1.0";
    static constexpr const char* Build = "916";
    static constexpr bool IsBeta = std::string_view(ProductIdentifier).find("Beta") != std::string_view::npos;

    static std::string FullVersion() { return std::string(Version) + " b" + Build; }
    static std::string StandardizedFullVersion() { return std::string(Version) + "." + Build; }
    static const char* ReleaseStage() { return IsBeta ? "beta" : "production"; }
};

}  // namespace morvik
