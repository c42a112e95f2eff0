#pragma once

#include <cstdint>

namespace morvik {

// Inviting friends.
class ViralityConfiguration {
public:
    int32_t TutorialCooldown = 0;  // seconds until the invitation's tutorial may run again
};

}  // namespace morvik
