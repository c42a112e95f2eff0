// Which bundle a file below assets/bundles/ belongs to; assets/bundles/README.md tells the rules.
#pragma once

#include <algorithm>
#include <cctype>
#include <string>

namespace morvik {

struct BundlePlace {
    std::string Kind;    // "heroes"
    std::string Id;      // "Medic"
    std::string Bundle;  // "heroes_medic"
    std::string File;    // its name in the bundle
};

// "heroes/Medic.svg" is a bundle by itself, "heroes/Medic/hat.svg" a part of one.
inline BundlePlace PlaceInBundle(const std::string& path) {
    const size_t id = path.find('/') + 1, end = path.find_first_of("/.", id);
    BundlePlace place{path.substr(0, id - 1), path.substr(id, end - id)};
    place.File = end != path.npos && path[end] == '/' ? path.substr(end + 1) : path.substr(id);
    place.Bundle = place.Kind + "_" + place.Id;
    std::ranges::transform(place.Bundle, place.Bundle.begin(), [](unsigned char c) { return std::tolower(c); });
    return place;
}

// The app ships the pictures of these kinds at half their density, in a bundle whose name begins with "lowres".
inline bool HasLowResolutionTwin(const std::string& kind) {
    return kind == "heroes" || kind == "weapons" || kind == "cardbackgrounds" || kind == "summonbackgrounds";
}

}  // namespace morvik
