/*
 * Answers questions about the device from its model name, screen size, safe area and density. The
 * shape tests share one height-to-width ratio, and the screen is read anew at each call; only the
 * unique id and the main canvas are kept between calls.
 */
#include "client/runtime/device_info.h"

#include <algorithm>
#include <cmath>
#include <fstream>

#include "client/runtime/md5_core.h"
#include "engine/device/device.h"
#include "engine/scene/world.h"

namespace morvik {

using engine::Device;

namespace {

float HeightToWidth() {
    const Vector2 screen = Device::Current().ScreenSize;
    return screen.y / screen.x;
}

bool ModelContains(std::string_view part) { return Device::Current().Model.find(part) != std::string::npos; }

}  // namespace

const std::string& DeviceInfo::UniqueId() {
    static std::string uniqueId;
    if (uniqueId.empty()) {
        std::string source = Device::Current().UniqueId;
        if (source.empty()) {
            // On Linux systems this file holds the hardware address of the wireless interface. If
            // it cannot be read, source stays empty and a fixed text is hashed instead.
            std::ifstream address("/sys/class/net/wlan0/address");
            std::getline(address, source);
            std::erase(source, ':');
        }
        uniqueId = MD5Core::GetHashString(source.empty() ? "00000000000000000000000000000000" : source);
    }
    return uniqueId;
}

bool DeviceInfo::IsAnyIpad() { return ModelContains("iPad"); }

bool DeviceInfo::HasNotch() {
    return Device::Current().SafeArea.Height < Device::Current().ScreenSize.y && !IsAnyIpad();
}

bool DeviceInfo::IsTallDisplay() { return HeightToWidth() > 1.98f; }

bool DeviceInfo::IsWideDisplay() { return HeightToWidth() < 1.35f; }

bool DeviceInfo::IsWiderThanDefault() { return HeightToWidth() < 1.75f; }

float DeviceInfo::PixelDensityComparedToFullHd() {
    const Vector2 screen = Device::Current().ScreenSize;
    // The side that limits a 9:16 layout sets the scale: 1440 x 3200 gives 1440 / 1080 = 1.33,
    // while 1536 x 2048 gives 2048 / 1920 = 1.07.
    return HeightToWidth() >= 1.7777778f ? screen.x / 1080 : screen.y / 1920;
}

float DeviceInfo::TallnessComparedToFullHd() {
    // For 1440 x 3200 this is 3200 / (1920 * 1.33) = 1.25. On wider screens the height cancels out
    // and leaves 1.
    return Device::Current().ScreenSize.y / (1920 * PixelDensityComparedToFullHd());
}

bool DeviceInfo::HighResolution() {
    const Vector2 screen = Device::Current().ScreenSize;
    return screen.x > 1200 || screen.y > 1200;
}

bool DeviceInfo::IsTablet() {
    const Vector2 screen = Device::Current().ScreenSize;
    // A density of 0 would divide by zero below, so 96 takes its place.
    const float dotsPerInch = Device::Current().DotsPerInch == 0 ? 96 : Device::Current().DotsPerInch;
    // The diagonal in inches decides first, then the shape: 1600 x 2560 at 320 dots per inch
    // measures 9.4 inches at a ratio of 1.6 and is a tablet.
    if (Length(screen) / dotsPerInch < 6.5f) return false;
    return std::max(screen.x, screen.y) < 2 * std::min(screen.x, screen.y);
}

// Nothing here tells a real phone from an imitated one; the desktop build passes as a phone.
bool DeviceInfo::IsEmulator() { return false; }

engine::Object* DeviceInfo::MainCanvas() {
    static engine::Handle<engine::Object> canvas;
    // Searches again once the handle is empty, as after the canvas has gone with its scene.
    if (!canvas) canvas = engine::World::Current().FindByTag("MainCanvas");
    return canvas.Get();
}

void ToastHelper::MakeToast(std::string_view message, int32_t durationMs) {
    // Where the platform sets no ShowToast, the message is dropped.
    if (const auto& show = Device::Current().ShowToast) show(message, durationMs);
}

}  // namespace morvik
