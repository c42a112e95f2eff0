/*
 * Tells a run that was cut off from one that was paused, by a flag in a file. The flag is "False"
 * while the app is in front and "True" after a pause, a loss of focus or a quit. A run that dies
 * in front leaves "False" for the next Initialize to find.
 */
#include "client/services/crash_detection.h"

#include "core/support/logging.h"
#include "engine/device/device.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(CrashDetection) = {};

namespace {
std::string PauseFile() { return engine::Folders::Private() + "/pauseSuccessful"; }
}  // namespace

bool CrashDetection::PauseSuccessful() {
    std::string text;
    return !engine::ReadFile(PauseFile(), text) || text == "True";
}

void CrashDetection::SetPauseSuccessful(bool paused) { engine::WriteFile(PauseFile(), paused ? "True" : "False"); }

void CrashDetection::Initialize() {
    // The old flag must be read before RecordPause overwrites it.
    _crashedLastSession = !PauseSuccessful();
    RecordPause(false);
    if (_crashedLastSession) Logging::LogWarning("Crash detected. Game resumed without pausing...");
    ZorSingletonBehavior::Initialize();
}

void CrashDetection::RecordPause(bool paused) {
    // Empty at first, so the first call writes; a pause that follows a loss of focus does not
    // write again.
    if (std::exchange(_lastPaused, paused) != paused) SetPauseSuccessful(paused);
}

void CrashDetection::OnAppPaused(bool paused) {
    Logging::LogInfo(paused ? "Application pausing" : "Application resuming");
    RecordPause(paused);
}

void CrashDetection::OnAppFocused(bool hasFocus) {
    Logging::LogInfo(hasFocus ? "Application gaining focus" : "Application losing focus");
    RecordPause(!hasFocus);
}

}  // namespace morvik
