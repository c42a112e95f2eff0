/*
 * Declares the calls that open the inventory, one of them at a given tab.
 */
#pragma once

#include <cstdint>

namespace morvik {

enum class TabType : int32_t;
class ActivityManager;

void StartInventoryActivity(ActivityManager& screens);
void StartInventoryActivityFromTab(ActivityManager& screens, TabType tabType);

}  // namespace morvik
