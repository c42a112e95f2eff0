#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "rules/model/items/item_data.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class GameProgress;

// What the inventory lists where. A page is a tab without tabs below it.
namespace InventoryPages {

std::vector<std::shared_ptr<IItemData>> GetItems(const GameProgress& progress, TabType page);  // in the order shown

int32_t SummonsPaidFor(IItemData& item);  // 0 but for the tokens that are used from the inventory
bool ShowsUseButton(IItemData& item);
bool CanBeUsed(IItemData& item, const GameProgress& progress);
int32_t Stars(IItemData& item);

}  // namespace InventoryPages

}  // namespace morvik
