#pragma once

#include <functional>

namespace morvik {

class ActivityManager;
class RefillItemConfiguration;

void ShowRefillItemDialog(ActivityManager& screens, const RefillItemConfiguration& itemConfig);
void TellFull(ActivityManager& screens, const RefillItemConfiguration& refill);  // there is no room for any of it
void ShowRefillItemDialogWarning(ActivityManager& screens, const RefillItemConfiguration& itemConfig,
                                 std::function<void()> onConfirm);

}  // namespace morvik
