/*
 * Shifts a rectangle down by 100 units while the device has a notch, and back once it has none.
 */
#include "ui/toolkit/layout/below_notch.h"

#include <utility>

#include "client/runtime/device_info.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(BelowNotch) = {};

void BelowNotch::SetScreenSizeDependantElements() {
    constexpr float NotchHeight = 100;
    const float wanted = DeviceInfo::HasNotch() ? NotchHeight : 0;
    // Only the change since the last call is applied, so a repeated call moves nothing.
    const float down = wanted - std::exchange(_lowered, wanted);
    if (down == 0) return;
    engine::Transform& rect = Transform();
    // An edge moves in proportion to its anchor: by all of `down` at the parent's top (1), not at
    // all at its bottom (0).
    rect.SetOffsetMin(rect.OffsetMin() - Vector2{0, down * rect.AnchorMin().y});
    rect.SetOffsetMax(rect.OffsetMax() - Vector2{0, down * rect.AnchorMax().y});
}

}  // namespace morvik
