#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/json/model.h"

namespace morvik {

class InventoryConfiguration;
class ItemConfiguration;

// A stack of one item: in the inventory, or copied into a battle.
class ItemData {
public:
    ItemData() = default;  // to be filled from JSON; Init must follow
    ItemData(std::shared_ptr<const ItemConfiguration> config, int32_t amount);

    std::string Id;
    int32_t Amount = 0;
    std::shared_ptr<const ItemConfiguration> Config;  // not stored

    void Init(const InventoryConfiguration& inventory);

    MODEL(ItemData)
};

}  // namespace morvik
