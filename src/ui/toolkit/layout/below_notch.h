#pragma once

#include "client/runtime/zor_behaviour.h"

namespace morvik {

// For what lies beside an ActivityLayout and not in it: gives way to a notch as the layout's contents do.
class BelowNotch : public ZorBehaviour {
protected:
    void SetScreenSizeDependantElements() override;

private:
    float _lowered = 0;  // so far

    COMPONENT(BelowNotch, ZorBehaviour)
};

}  // namespace morvik
