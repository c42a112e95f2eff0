#pragma once

#include <cstdint>

#include "rules/common/entity.h"

// What an entry of a reward is worth. All fail for an id that is not configured.

namespace morvik {

class CostumeItemConfiguration;
class LogicConfiguration;

// In gems; 0 for what has no price. An item counts once unless `getTotalValue`; all else counts with its amount.
int32_t GetGoldValue(const EntityIdWithAmount& entity, const LogicConfiguration& config, bool getTotalValue);

// 1 to 5; 0 for what has none.
int32_t GetRarity(const EntityIdWithAmount& entity, const LogicConfiguration& config);

// Null for anything but a costume item.
const CostumeItemConfiguration* TryResolveAsCostumeItem(const EntityIdWithAmount& entity,
                                                        const LogicConfiguration& config);

}  // namespace morvik
