#pragma once

#include <string>

namespace morvik {

// Where a second start of the game leaves its link for the one that runs, in the player's own folder.
class LinkInbox {
public:
    static void Leave(const std::string& link);
    static bool HasLink();
    static std::string Take();  // empty when there is none
};

}  // namespace morvik
