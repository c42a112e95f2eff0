#pragma once

#include <string>
#include <string_view>

#include "engine/scene/object.h"

namespace morvik {

// What layouts and requests ask about the device. The screen's values are those of the present orientation.
class DeviceInfo {
public:
    static const std::string& UniqueId();  // 32 upper-case hexadecimal digits, the same in every session

    static bool IsAnyIpad();
    static bool HasAppleBottomBar() { return false; }
    static bool HasNotch();
    static bool IsTallDisplay();       // height / width above 1.98
    static bool IsWideDisplay();       // below 1.35
    static bool IsWiderThanDefault();  // below 1.75
    static float PixelDensityComparedToFullHd();
    static float TallnessComparedToFullHd();  // 1 on a tablet too
    static bool HighResolution();
    static bool IsTablet();
    static bool IsEmulator();

    // The object tagged "MainCanvas"; none while no scene has one.
    static engine::Object* MainCanvas();
};

class ToastHelper {
public:
    static void MakeToast(std::string_view message, int32_t durationMs);
};

}  // namespace morvik
