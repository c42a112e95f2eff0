#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/common/text_key.h"

namespace morvik {

class BattleConfiguration;
class DynamicEventRewards;
class ItemConfiguration;
class LevelPropertyConfiguration;
class LogicConfiguration;
class LootConfiguration;
class PassiveSkillInstance;
class StatusEffectConfiguration;
class StatusEffectDefinition;
class StatusEffectInstance;
enum class LevelPropertyType : int32_t;

// Texts that are put together from the configuration. A key holds what it is given by shared pointer.
namespace Language {

// ---- where an item comes from ----

// The weaponsmith is named only to a player who has completed the tutorial of the advanced buildings.
std::vector<TextKey> GetItemAvailability(const LogicConfiguration& config, bool knowsAdvancedBuildings,
                                         const ItemConfiguration& item, bool hideHardModeInfo);
std::optional<TextKey> GetItemAvailabilityFromSpecificSourcesTexts(const LogicConfiguration& config,
                                                                   bool knowsAdvancedBuildings,
                                                                   const ItemConfiguration& item);
// A heading and its lines, or nothing.
std::vector<TextKey> GetPossibleIncreasedItemAvailabilityFromProvincesTexts(const LogicConfiguration& config,
                                                                            const ItemConfiguration& item,
                                                                            bool hideHardModeInfo);
bool IsItemOfEvent(const ItemConfiguration& item, const std::string& shortEventId);
bool CheckLootTier(const LootConfiguration& reward,
                   const ItemConfiguration& itemConfig);  // whether it can give the item

// ---- in a battle ----

// A key whose placeholders the effect's GetTextParameter fills.
std::string GetStatusEffectDescription(const StatusEffectInstance& instance);
std::string GetKeepConditionInformationForStatusEffectKey(const StatusEffectConfiguration& config);

// The owner of the skill, if it has one, must outlive the key.
TextKey GetPassiveSkillDescriptionKey(const std::shared_ptr<const PassiveSkillInstance>& skill,
                                      const BattleConfiguration& battle);
TextKey GetStatusEffectKeyForPassiveSkill(std::span<const StatusEffectDefinition> effects,
                                          const std::shared_ptr<const PassiveSkillInstance>& skill,
                                          const BattleConfiguration& battle);

TextKey GetLevelPropertyDescription(std::shared_ptr<const LogicConfiguration> config,
                                    const std::string& levelPropertyId);
TextKey GetPvpEventSpecialRule(std::shared_ptr<const LogicConfiguration> config,
                               const std::string& id);  // empty: no rule

// ---- events and seasons ----

// "Rank 11 - 20", "Top 25%". A tier that is not in the list is a failure.
TextKey GetDynamicEventLootTierTextKey(int32_t lootTier, const std::vector<DynamicEventRewards>& rewardTiers);
TextKey GetDynamicEventLootTierTextKey(const DynamicEventRewards& currentRewardTier,
                                       const std::vector<DynamicEventRewards>& rewardTiers);
TextKey GetDynamicEventLootTierTextKeyBasedOnMinRankOrMinPerMil(int32_t lootTierMinRankOrMinPerMil,
                                                                const std::vector<DynamicEventRewards>& rewardTiers);

TextKey GetSeasonMissionNameTextKey(const std::string& missionId);  // "x_3" is the name of "x" and "III"

}  // namespace Language
}  // namespace morvik
