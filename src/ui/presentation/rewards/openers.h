/*
 * Declares the call that opens the dialog of collected rewards and returns it by reference, so
 * that a caller can go on to adjust it, as the pending outcomes do with ComeFrom. The types are
 * declared ahead, so callers that just open it need not include the dialog's header.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/common/text_key.h"

namespace morvik {

enum class CollectItemsDialogStyle : int32_t;
class ActivityManager;
class CollectBundleItemsDialog;
class EntityIdWithAmount;

CollectBundleItemsDialog& ShowCollectBundleItemsDialog(ActivityManager& screens, const std::string& titleKey,
                                                       const std::vector<EntityIdWithAmount>& entities,
                                                       std::function<void()> buttonAction = {},
                                                       const TextKey& descriptionKey = {}, bool animated = true,
                                                       CollectItemsDialogStyle dialogStyle = {},
                                                       bool isWarChestRewards = false, bool showDescription = false);

}  // namespace morvik
