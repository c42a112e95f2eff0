/*
 * Lets screens open small boxes that explain a stat, star rating, special or family, placed
 * against the transform they pass in. The shorter functions need only the ActivityManager that
 * shows the box; the longer ones also take the rules and the hero, titan or alliance data from
 * which the text is made. GetLevelPropertyDescriptionKey stands apart: it returns a text key and
 * takes no transform. The types are only forward-declared, so a caller includes the full headers
 * of what it passes.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace morvik {

namespace engine {
class Transform;
}

// The fixed underlying type lets ShowStatInfo take the enum by value without its definition, and
// it must stay the same as in that definition.
enum class CharacterStat : int32_t;
class ActivityManager;
class AllianceData;
class BlessingInstance;
class CostumeBonuses;
class EnemyConfiguration;
class HeroConfiguration;
class HeroDefinition;
class LevelPropertyConfiguration;
class LogicConfiguration;
class SpriteAndTextComponent;
class TextKey;
class WeaponConfiguration;
class WeaponDefinition;

void ShowLevelTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowStarsTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowElementTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowTitanStarsTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowTeamCostTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowPowerTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowClassLevelTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowXpTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowSpecialLevelTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowTrainerHeroTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowTrainerWeaponTooltip(ActivityManager& screens, engine::Transform& rect);
void ShowHeroStarsWithPromotionTooltip(ActivityManager& screens, engine::Transform& rect, int32_t currentPromotion,
                                       int32_t maxPromotion);
void ShowWeaponStarsWithPromotionTooltip(ActivityManager& screens, engine::Transform& rect, int32_t currentUpgrade,
                                         int32_t maxUpgrade);
// The bonuses are in per mil, and a costumeCount above 1 adds a paragraph on further costumes.
void ShowCostumeBonusTooltip(ActivityManager& screens, const CostumeBonuses& costumeBonuses, int32_t costumeCount,
                             engine::Transform& rect);
void ShowClassTooltip(ActivityManager& screens, const LogicConfiguration& logicConfig,
                      const HeroDefinition& heroDefinition, engine::Transform& rect);
// heroConfig has to belong to heroDefinition: the special's name and the rarity behind its level
// cap come from the first, its current level from the second.
void ShowSpecialTooltip(ActivityManager& screens, engine::Transform& rect, const LogicConfiguration& config,
                        const HeroDefinition& heroDefinition, const HeroConfiguration& heroConfig);
// enemyConfig needs at least one special, of which the first is shown.
void ShowTitanSpecialTooltip(ActivityManager& screens, engine::Transform& rect, const LogicConfiguration& config,
                             const EnemyConfiguration& enemyConfig, int32_t titanLevel);
// Without a definition: at its best.
void ShowHeroFamilyTooltip(ActivityManager& screens, const std::string& family, const HeroConfiguration& heroConfig,
                           const HeroDefinition* definition, const LogicConfiguration& logicConfig,
                           engine::Transform& rect);
void ShowWeaponFamilyTooltip(ActivityManager& screens, const std::string& family,
                             const WeaponConfiguration& weaponConfig, const WeaponDefinition* definition,
                             const LogicConfiguration& logicConfig, engine::Transform& rect);
void ShowStatInfo(ActivityManager& screens, CharacterStat stat, engine::Transform& rect,
                  bool optionalBonusProperty = false);
void ShowStagePropertyInformationBox(ActivityManager& screens, engine::Transform& rect,
                                     const LevelPropertyConfiguration& property);
void ShowStagePropertyInformationBox(ActivityManager& screens, engine::Transform& rect,
                                     const std::vector<const LevelPropertyConfiguration*>& properties);
// TextKey is incomplete here, so a caller needs its header to use the returned value.
TextKey GetLevelPropertyDescriptionKey(ActivityManager& screens, const LevelPropertyConfiguration& property,
                                       const std::string& levelPropertyId);
void ShowAllianceScoreInfo(ActivityManager& screens, const AllianceData& allianceData, engine::Transform& rect);
// The default list is a temporary that ends with the calling expression, so the reference must not
// be kept.
void ShowBlessingsInformation(ActivityManager& screens, bool showTurnsToTrigger,
                              const SpriteAndTextComponent& rowTemplate, engine::Transform& rect,
                              const std::vector<const BlessingInstance*>& activeBlessings = {});

}  // namespace morvik
