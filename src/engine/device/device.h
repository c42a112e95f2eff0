#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "core/support/vectors.h"

namespace morvik::engine {

// The phone, or what the desktop build answers in its place. Tests change the values.
struct Device {
    std::string Model = "Desktop";
    std::string OperatingSystem;
    std::string UniqueId;        // stable for this installation; stands for the platform's own id
    std::string SystemLanguage;  // "en"; Chinese says its script when it is known: "zh-Hans", "zh-Hant"
    int32_t MemoryMegabytes = 0;
    int32_t GraphicsMemoryMegabytes = 0;
    std::string GraphicsName;  // the renderer's, once it is open
    std::string GraphicsVendor;
    int32_t Cores = 1;
    int32_t ProcessorMegahertz = 0;  // 0 when unknown
    float DotsPerInch = 0;           // 0 when unknown

    Vector2 ScreenSize{1080, 1920};           // pixels
    morvik::Rect SafeArea{0, 0, 1080, 1920};  // without notch and bars

    int32_t TargetFrameRate = 60;
    bool Quitting = false;  // the app ends after this frame

    void SetNotch(bool notch);  // takes a phone's notch and bar off the safe area

    static Device& Current();
    static Device OfThisMachine();  // as it is found; tests put it back

    static constexpr int32_t NeverSleep = -1;
    static constexpr int32_t SystemSleep = -2;
    int32_t SleepTimeout() const { return _sleepTimeout; }
    void SetSleepTimeout(int32_t secondsOrConstant);

    // What the device does when it is asked; replaceable, so that tests see the calls.
    std::function<float()> Battery;  // 0 to 1
    std::function<void(std::string_view text, int32_t milliseconds)> ShowToast;
    std::function<void(std::string_view text)> CopyToClipboard;
    std::function<void(const std::string& url)> OpenUrl;
    std::function<void()> Quit;
    std::function<void()> ComeToFront = [] {};              // out of the background
    std::function<bool()> IsWanted = [] { return false; };  // asked in the background, where no frame runs: to wake up

private:
    int32_t _sleepTimeout = SystemSleep;
};

// Where files lie. Both end without a slash.
class Folders {
public:
    static const std::string& Packaged();                            // read only: what ships with the app
    static const std::string& Private();                             // the app's own data; no other account can read it
    static void Use(std::string packaged, std::string privateData);  // an empty one is looked for again

    // Fails with an InputOutputException when a file of the private folder is there but cannot be read, as after a run
    // under another account: the game would go on from something else, and replace it.
    static void RequireReadable();
};

// What core/support/files.h does, with a line in the log and false in place of an exception. Reading a file that is not
// there is no error.
bool ReadFile(const std::string& path, std::string& content);
enum class Keep { AfterKill, AfterPowerCut };
bool WriteFile(const std::string& path, std::string_view content, Keep keep = Keep::AfterKill);

}  // namespace morvik::engine
