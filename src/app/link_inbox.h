#pragma once

#include <optional>
#include <string>

namespace morvik {

// Where a second start of the game asks the one that runs to come to the front, with its link or an empty text. It lies
// in the player's own folder.
class LinkInbox {
public:
    static void Leave(const std::string& link);
    static bool HasLink();
    static std::optional<std::string> Take();
};

}  // namespace morvik
