#include <algorithm>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

void Explain(Activity& screen, const TextKey& title, const TextKey& message, engine::Transform& rect) {
    screen.ShowInformationBox(title, message, rect, 0, engine::Alignment::MiddleCenter);
}

void ExplainPromotion(Activity& screen, const TextKey& label, int32_t current, int32_t maximum,
                      engine::Transform& rect) {
    const TextKey count = TextKey::Format("common.value_and_max", current, maximum);
    Explain(screen, "stats.title.stars",
            TextKey::Paragraphs({"stats.description.stars", TextKey::Format(Language::CombinedTexts, label, count)}),
            rect);
}

TextKey DescribeSpecial(ActivityManager& manager, const std::string& specialId, int32_t level, int32_t attack) {
    return SpecialDescriptionHelper::GetKey(
        SpecialDescriptionHelper::MakeSpecial(manager.Configurations().LogicConfiguration(), specialId, level, attack));
}

}  // namespace

void Activity::ShowLevelTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.level", "stats.description.level", rect);
}
void Activity::ShowAttackTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.attack", "stats.description.attack", rect);
}
void Activity::ShowDefenseTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.defense", "stats.description.defense", rect);
}
void Activity::ShowHealthTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.health", "stats.description.health", rect);
}
void Activity::ShowStarsTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.stars", "stats.description.stars", rect);
}
void Activity::ShowElementTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.elements", "stats.description.elements", rect);
}
void Activity::ShowTitanStarsTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.stars", "stats.description.titan_stars", rect);
}
void Activity::ShowTeamCostTooltip(engine::Transform& rect) {
    Explain(*this, "teamedit.cost", "teamcost.description", rect);
}
void Activity::ShowPowerTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.heropower", "stats.description.heropower", rect);
}
void Activity::ShowClassLevelTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.class_level", "stats.description.class_level", rect);
}
void Activity::ShowXpTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.xp", "stats.description.xp", rect);
}
void Activity::ShowSpecialLevelTooltip(engine::Transform& rect) {
    Explain(*this, "stats.title.special_level", "stats.description.special_level", rect);
}
void Activity::ShowTrainerHeroTooltip(engine::Transform& rect) {
    Explain(*this, "heroes.name.trainer", "herocard.trainer_description", rect);
}
void Activity::ShowTrainerWeaponTooltip(engine::Transform& rect) {
    Explain(*this, "weapon.name.trainer", "weaponcard.trainer_description", rect);
}

void Activity::ShowHeroStarsWithPromotionTooltip(engine::Transform& rect, int32_t currentPromotion,
                                                 int32_t maxPromotion) {
    ExplainPromotion(*this, "heroascension.label", currentPromotion, maxPromotion, rect);
}

void Activity::ShowWeaponStarsWithPromotionTooltip(engine::Transform& rect, int32_t currentUpgrade,
                                                   int32_t maxUpgrade) {
    ExplainPromotion(*this, "weapon.ascension.label", currentUpgrade, maxUpgrade, rect);
}

void Activity::ShowCostumeBonusTooltip(const CostumeBonuses& costumeBonuses, int32_t costumeCount,
                                       engine::Transform& rect) {
    const auto percent = StringUtils::FormatPerMilAsPercent;
    std::vector<TextKey> paragraphs = {"herocard.permanent_bonus.description_secondary"};
    if (costumeCount > 1) paragraphs.emplace_back("herocard.permanent_bonus.description_additional_costumes");
    paragraphs.push_back(TextKey::Format("herocard.permanent_bonus.stats", percent(costumeBonuses.AttackBonusPerMil),
                                         percent(costumeBonuses.DefenseBonusPerMil),
                                         percent(costumeBonuses.HealthBonusPerMil),
                                         percent(costumeBonuses.ManaBonusPerMil)));
    Explain(*this, "herocard.permanent_bonus.title", TextKey::Paragraphs(paragraphs), rect);
}

void Activity::ShowClassTooltip(const LogicConfiguration& logicConfig, const HeroDefinition& heroDefinition,
                                engine::Transform& rect) {
    TextKey message = "stats.description.heroclass";
    if (!heroDefinition.IsFullyLeveledUp(logicConfig))
        message = TextKey::Paragraphs({message, "herocard.class.description.locked"});
    Explain(*this, Language::GetHeroClassTitleKey(logicConfig.Battle->Heroes.Item(heroDefinition.Id)->ClassType),
            message, rect);
}

void Activity::ShowSpecialTooltip(engine::Transform& rect, const LogicConfiguration& config,
                                  const HeroDefinition& heroDefinition, const HeroConfiguration& heroConfig) {
    const TextKey level = TextKey::Format("common.value_and_max.highlighted", heroDefinition.SpecialLevel,
                                          config.CharacterLevelUp->MaxSpecialLevelAtMaxAscension(heroConfig.Rarity));
    const int32_t attack = heroConfig.GetStats(config, heroDefinition, true).Attack;
    Explain(*this,
            TextKey::Format(Language::CombinedTexts, TextKey(Language::GetSpecialNameKey(heroConfig.SpecialId)), level),
            DescribeSpecial(Manager(), heroConfig.SpecialId, heroDefinition.SpecialLevel, attack), rect);
}

void Activity::ShowTitanSpecialTooltip(engine::Transform& rect, const LogicConfiguration& config,
                                       const EnemyConfiguration& enemyConfig, int32_t titanLevel) {
    const BattleConfiguration& battle = *config.Battle;
    const int32_t attack = enemyConfig.GetStatValueAtLevel(CharacterStat::Attack,
                                                           std::min(titanLevel, battle.TitanAttackMultiplierLevelCap),
                                                           battle.TitanAttackMultiplierPerLevelPerMil);
    const std::string& specialId = enemyConfig.SpecialIds.at(0);
    Explain(*this, Language::GetSpecialNameKey(specialId), DescribeSpecial(Manager(), specialId, 1, attack), rect);
}

void ActivityManager::ShowStatInfo(CharacterStat stat, Target rect, bool optionalBonusProperty) {
    const std::string name = Language::Lower(stat);
    TextKey message = "stats.description." + name;
    if (optionalBonusProperty) message = TextKey::Paragraphs({message, "stats.bonus.description"});
    ShowInformationBox("stats.title." + name, message, rect);
}

}  // namespace morvik
