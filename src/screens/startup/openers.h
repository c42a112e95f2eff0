#pragma once

#include <functional>

namespace morvik {

class ActivityManager;

// False, and `onFinished` at once, when there is nothing to wait for.
bool StartDownloadingAssetsActivityIfNeeded(ActivityManager& screens, std::function<void()> onFinished = {});
void ShowLanguagePickerDialog(ActivityManager& screens);
void ShowTermsOfServiceDialog(ActivityManager& screens, bool firstPrompt);

}  // namespace morvik
