#include "ui/toolkit/layout/below_notch.h"

#include "client/runtime/device_info.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(BelowNotch) = {};

void BelowNotch::SetScreenSizeDependantElements() {
    constexpr float NotchHeight = 100;
    if (!DeviceInfo::HasNotch()) return;
    engine::Transform& rect = Transform();
    rect.SetOffsetMin(rect.OffsetMin() - Vector2{0, NotchHeight * rect.AnchorMin().y});
    rect.SetOffsetMax(rect.OffsetMax() - Vector2{0, NotchHeight * rect.AnchorMax().y});
}

}  // namespace morvik
