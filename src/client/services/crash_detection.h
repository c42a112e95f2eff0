#pragma once

#include <optional>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

// Notices that the last run ended without having been paused, so that the next login can report a crash.
class CrashDetection : public ZorSingletonBehavior {
public:
    bool CrashedLastSession() const { return _crashedLastSession; }
    void ResetCrashedLastSession() { _crashedLastSession = false; }

    // Kept in a file of its own; true on a new device.
    static bool PauseSuccessful();
    static void SetPauseSuccessful(bool paused);

    void OnAppPaused(bool paused) override;
    void OnAppFocused(bool hasFocus) override;
    void OnAppQuit() override { RecordPause(true); }  // a window is closed without a pause

protected:
    void Initialize() override;

private:
    void RecordPause(bool paused);

    std::optional<bool> _lastPaused;
    bool _crashedLastSession = false;

    COMPONENT(CrashDetection, ZorSingletonBehavior)
};

}  // namespace morvik
