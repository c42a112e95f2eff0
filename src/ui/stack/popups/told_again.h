#pragma once

#include <functional>

namespace morvik {

// A dialog or screen that lists what the player has got. When it is closed by a switch to another screen, such as a
// battle whose start was still on its way, it comes again as a popup.
class ToldAgain {
public:
    virtual ~ToldAgain() = default;
    virtual std::function<void()> ShowAgain() const = 0;  // none while there is nothing to tell
};

}  // namespace morvik
