/*
 * Declares a function that shows an entity's tooltip, with forward declarations in place of the
 * headers that define its parameter types.
 */
#pragma once

#include <cstdint>
#include <string>

namespace morvik {

namespace engine {
class Transform;
}

enum class EntityType : int32_t;
class ActivityManager;

void ShowEntityTooltip(ActivityManager& screens, EntityType entityType, const std::string& entityId, int32_t amount,
                       bool fullyUpgradedHeroesAndWeapons, engine::Transform& target, bool offerItem);

}  // namespace morvik
