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

std::vector<std::shared_ptr<const ItemData>> GetItems(const GameProgress& progress,
                                                      TabType page);  // in the order shown

int32_t SummonsPaidFor(const ItemData& item);  // 0 but for the tokens that are used from the inventory
bool ShowsUseButton(const ItemData& item);
bool CanBeUsed(const ItemData& item, const GameProgress& progress);
int32_t Stars(const ItemData& item);

}  // namespace InventoryPages

}  // namespace morvik
