#pragma once

#include <cstdint>
#include <string>

namespace morvik {

class PvpShieldState;

// The battle in progress, the opponents that wait for one, and the shield against raids.
class BattlingState {
public:
    const PvpShieldState& PvpShield() const;
    void ActivateOrExtendPvpShield(const std::string& id, int32_t duration);
    void DisablePvpShield();
};

}  // namespace morvik
