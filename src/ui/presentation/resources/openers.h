#pragma once

#include <functional>

namespace morvik {

class ActivityManager;
class RefillItemConfiguration;

void ShowRefillItemDialog(ActivityManager& screens, const RefillItemConfiguration& itemConfig);
void ShowRefillItemDialogWarning(ActivityManager& screens, const RefillItemConfiguration& itemConfig,
                                 std::function<void()> onConfirm);

}  // namespace morvik
