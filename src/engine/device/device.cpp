/*
 * Fills a Device with what the desktop can tell about itself, and gives its replaceable functions
 * desktop answers, such as a log line for a toast. Current() builds one on first use and hands out
 * that same object afterwards, so changes to it are seen by later callers. The helpers above it
 * fall back to a plain value when the system does not answer.
 */
#include "engine/device/device.h"

#include <sys/utsname.h>

#include <algorithm>
#include <fstream>
#include <random>

#include <SDL.h>

#include "core/support/files.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

namespace {

// Sixteen digits, as the phone's own id has them.
std::string FindUniqueId() {
    // The reading version that throws is used here: a file that is there but cannot be read must
    // not pass for a missing one, or a new id would replace it.
    const std::string path = Folders::Private() + "/device_id";
    std::string id = morvik::ReadFile(path).value_or("");
    if (!id.empty()) return id;
    std::random_device random;
    for (int i = 0; i < 16; i++) id += "0123456789abcdef"[random() % 16];
    WriteFile(path, id, Keep::AfterPowerCut);
    return id;
}

// Looks at the first preferred locale only. Chinese gets its script from the country: "zh" with
// "HK" gives "zh-Hant", with "CN" "zh-Hans", and without a country it stays "zh". Names under two
// letters, such as "C", become "en".
std::string FindLanguage() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::string language = locales && locales->language ? locales->language : "";
    const std::string country = locales && locales->country ? locales->country : "";
    SDL_free(locales);
    if (language.size() < 2 || language == "POSIX") return "en";
    if (language == "zh" && !country.empty()) {
        const bool traditional = country == "TW" || country == "HK" || country == "MO";
        language += traditional ? "-Hant" : "-Hans";
    }
    return language;
}

// The system's file counts in kilohertz: 2800000 gives 2800. Where it is missing, the 0 stays and
// means unknown.
int32_t MaximumMegahertz() {
    int32_t kilohertz = 0;
    std::ifstream("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq") >> kilohertz;
    return kilohertz / 1000;
}

// SDL leaves a negative percentage when it knows of no battery; that counts as full.
float ReadBattery() {
    int percent = -1;
    SDL_GetPowerInfo(nullptr, &percent);
    return percent < 0 ? 1 : static_cast<float>(percent) / 100;
}

// No browser finds a site of this ending; it is kept for examples.
bool IsMadeUp(std::string_view url) {
    const size_t site = url.find("//");
    // The search for the end of the host starts after the slashes, since the scheme's own colon
    // would end it at once. "shop.example:80/a" is cut before ":80". Without "//", as in a mail
    // address, the answer is false.
    return site != url.npos && url.substr(0, url.find_first_of("/?#:", site + 2)).ends_with(".example");
}

// Web pages and mails; never a program or a file of this machine, though a server has named it.
void OpenAddress(const std::string& url) {
    constexpr const char* Allowed[] = {"https:", "http:", "mailto:"};
    const bool valid = std::ranges::any_of(
        Allowed, [&](const char* scheme) { return SDL_strncasecmp(url.c_str(), scheme, SDL_strlen(scheme)) == 0; });
    if (!valid) {
        EngineLog::Write(LogKind::Warning, "Not an address that can be opened: " + url);
    } else if (IsMadeUp(url)) {
        EngineLog::Write(LogKind::Log, "A phone would open " + url);
    } else if (SDL_OpenURL(url.c_str()) != 0) {
        EngineLog::Write(LogKind::Warning, "Cannot open " + url + ": " + SDL_GetError());
    }
}

}  // namespace

Device Device::OfThisMachine() {
    Device device;
    utsname system{};
    uname(&system);
    device.OperatingSystem = std::string(system.sysname) + " " + system.release + " " + system.machine;
    device.UniqueId = FindUniqueId();
    device.SystemLanguage = FindLanguage();
    device.MemoryMegabytes = SDL_GetSystemRAM();
    device.GraphicsMemoryMegabytes = device.MemoryMegabytes / 4;  // phones share their memory with the graphics
    device.Cores = SDL_GetCPUCount();
    device.ProcessorMegahertz = MaximumMegahertz();
    device.Battery = ReadBattery;
    device.ShowToast = [](std::string_view text, int32_t) {
        EngineLog::Write(LogKind::Log, "Toast: " + std::string(text));
    };
    device.CopyToClipboard = [](std::string_view text) { SDL_SetClipboardText(std::string(text).c_str()); };
    device.OpenUrl = OpenAddress;
    // Goes through Current(), as the local device here is gone once it has been returned.
    device.Quit = [] { Device::Current().Quitting = true; };
    return device;
}

Device& Device::Current() {
    static Device device = OfThisMachine();
    return device;
}

void Device::SetNotch(bool notch) {
    // A width of 1080 gives 120 at the top and 60 at the bottom; of a height of 1920, 1740 remain,
    // starting at 60.
    const float top = notch ? ScreenSize.x / 9 : 0, bottom = top / 2;
    SafeArea = {0, bottom, ScreenSize.x, ScreenSize.y - top - bottom};
}

void Device::SetSleepTimeout(int32_t secondsOrConstant) {
    _sleepTimeout = secondsOrConstant;
    // SDL can only switch the screen saver on or off, so a number of seconds is remembered but
    // acts like the system's setting.
    if (secondsOrConstant == NeverSleep) {
        SDL_DisableScreenSaver();
    } else {
        SDL_EnableScreenSaver();
    }
}

}  // namespace morvik::engine
