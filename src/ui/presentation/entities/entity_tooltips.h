#pragma once

#include <cstdint>
#include <string>

#include "rules/common/entity.h"

namespace morvik {

class ActivityManager;
class ConfigurationManager;
class HeroDefinition;
class LogicConfiguration;
class WeaponDefinition;
namespace engine {
class Transform;
}

// What a tap on a reward or a price shows. All fail for an id that is not configured: ask EntityExists() about ids that
// may stem from an older configuration.
namespace CommonUtils {

// Heroes and weapons open their screens. An `inventoryAmount` of -1 is not shown; `extraText` is a key.
void ShowEntityTooltip(const EntityIdWithAmount& entity, ConfigurationManager& configurationManager,
                       ActivityManager& activityManager, engine::Transform& target, bool canAccessHardMode = false,
                       int32_t inventoryAmount = -1, const std::string& extraText = {});
void ShowItemTooltip(const std::string& itemId, ConfigurationManager& configurationManager,
                     ActivityManager& activityManager, bool canAccessHardMode, engine::Transform& target);

void ShowHeroInfoMaxStats(const std::string& heroId, ConfigurationManager& configurationManager,
                          ActivityManager& activityManager, bool isCostumeInSummonPreview = false);
void ShowWeaponInfoMaxStats(const std::string& weaponId, ConfigurationManager& configurationManager,
                            ActivityManager& activityManager);
HeroDefinition MaxStatsHeroDefinition(const std::string& heroId, const LogicConfiguration& config, bool addTalents);
WeaponDefinition MaxStatsWeaponDefinition(const std::string& weaponId, const LogicConfiguration& config);

bool EntityExists(const LogicConfiguration& config, const EntityIdWithAmount& entity);

}  // namespace CommonUtils
}  // namespace morvik
