#pragma once

#include <cstdint>
#include <string>

#include "rules/state/resource_type.h"

namespace morvik {

class CompositeCost;
class GameProgress;

// What the player can pay for.
namespace CommonUtils {

int32_t MaxItemPurchase(const CompositeCost& cost, const GameProgress& progress);        // INT32_MAX for what is free
int32_t MaxBattleItemPurchase(const std::string& itemId, const GameProgress& progress);  // 1 for what has no price
// True for what cannot be spent: trophies, experience.
bool HasEnough(ResourceType resourceType, int32_t amount, const GameProgress& progress);

}  // namespace CommonUtils
}  // namespace morvik
