/*
 * Turns a request to explain a stat into a title key and a message key and hands both to the
 * ActivityManager as an information box. The plain openers pass fixed keys to Explain(); those for
 * promotions, costumes, classes and specials first build the message from numbers in the rules and
 * the given hero or titan. Longer messages are lists of keys joined by TextKey::Paragraphs, so an
 * optional remark is one more entry. No state is kept between calls.
 */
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
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// Gives the boxes opened through it one look: rarity 0 and a centred description. ShowStatInfo
// calls the manager itself and takes the defaults there instead.
void Explain(ActivityManager& screens, const TextKey& title, const TextKey& message, engine::Transform& rect) {
    screens.ShowInformationBox(title, message, rect, 0, engine::Alignment::MiddleCenter);
}

// Heroes and weapons share the stars title and first paragraph here; only the label in the second
// paragraph differs. The counts are shown as given, so current 2 and maximum 4 are formatted as
// that pair, without clamping.
void ExplainPromotion(ActivityManager& screens, const TextKey& label, int32_t current, int32_t maximum,
                      engine::Transform& rect) {
    const TextKey count = TextKey::Format("common.value_and_max", current, maximum);
    Explain(screens, "stats.title.stars",
            TextKey::Paragraphs({"stats.description.stars", TextKey::Format(Language::CombinedTexts, label, count)}),
            rect);
}

// The special is built from the manager's own rules, not from a configuration handed to the
// opener. An opener that also reads its own config, as ShowSpecialTooltip does for the level cap,
// therefore relies on both being the same rules.
TextKey DescribeSpecial(ActivityManager& manager, const std::string& specialId, int32_t level, int32_t attack) {
    return SpecialDescriptionHelper::GetKey(
        SpecialDescriptionHelper::MakeSpecial(manager.Configurations().LogicConfiguration(), specialId, level, attack));
}

}  // namespace

void ShowLevelTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.level", "stats.description.level", rect);
}
void ShowStarsTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.stars", "stats.description.stars", rect);
}
void ShowElementTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.elements", "stats.description.elements", rect);
}
void ShowTitanStarsTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.stars", "stats.description.titan_stars", rect);
}
void ShowTeamCostTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "teamedit.cost", "teamcost.description", rect);
}
void ShowPowerTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.heropower", "stats.description.heropower", rect);
}
void ShowClassLevelTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.class_level", "stats.description.class_level", rect);
}
void ShowXpTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.xp", "stats.description.xp", rect);
}
void ShowSpecialLevelTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "stats.title.special_level", "stats.description.special_level", rect);
}
void ShowTrainerHeroTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "heroes.name.trainer", "herocard.trainer_description", rect);
}
void ShowTrainerWeaponTooltip(ActivityManager& screens, engine::Transform& rect) {
    Explain(screens, "weapon.name.trainer", "weaponcard.trainer_description", rect);
}

void ShowHeroStarsWithPromotionTooltip(ActivityManager& screens, engine::Transform& rect, int32_t currentPromotion,
                                       int32_t maxPromotion) {
    ExplainPromotion(screens, "heroascension.label", currentPromotion, maxPromotion, rect);
}

void ShowWeaponStarsWithPromotionTooltip(ActivityManager& screens, engine::Transform& rect, int32_t currentUpgrade,
                                         int32_t maxUpgrade) {
    ExplainPromotion(screens, "weapon.ascension.label", currentUpgrade, maxUpgrade, rect);
}

void ShowCostumeBonusTooltip(ActivityManager& screens, const CostumeBonuses& costumeBonuses, int32_t costumeCount,
                             engine::Transform& rect) {
    // Per mil are tenths of a percent, so a bonus of 50 reads as 5 percent.
    const auto percent = StringUtils::FormatPerMilAsPercent;
    std::vector<TextKey> paragraphs;
    paragraphs.emplace_back("herocard.permanent_bonus.description_secondary");
    // With a count of 0 or 1 the box has two paragraphs; from 2 on, this one goes between them.
    if (costumeCount > 1) paragraphs.emplace_back("herocard.permanent_bonus.description_additional_costumes");
    // The values fill the text's placeholders by position, so the order attack, defense, health,
    // mana must match the localised text.
    paragraphs.push_back(TextKey::Format("herocard.permanent_bonus.stats", percent(costumeBonuses.AttackBonusPerMil),
                                         percent(costumeBonuses.DefenseBonusPerMil),
                                         percent(costumeBonuses.HealthBonusPerMil),
                                         percent(costumeBonuses.ManaBonusPerMil)));
    Explain(screens, "herocard.permanent_bonus.title", TextKey::Paragraphs(paragraphs), rect);
}

void ShowClassTooltip(ActivityManager& screens, const LogicConfiguration& logicConfig,
                      const HeroDefinition& heroDefinition, engine::Transform& rect) {
    TextKey message = "stats.description.heroclass";
    // The locked notice is added below the class description rather than replacing it. The old
    // message is copied into the list before the assignment overwrites it.
    if (!heroDefinition.CanLearnTalents(logicConfig))
        message = TextKey::Paragraphs({message, "herocard.class.description.locked"});
    // The result of the lookup is used directly, so the hero's id has to be among the heroes in
    // these battle rules.
    Explain(screens, Language::GetHeroClassTitleKey(logicConfig.Battle->Heroes.Item(heroDefinition.Id)->ClassType),
            message, rect);
}

void ShowSpecialTooltip(ActivityManager& screens, engine::Transform& rect, const LogicConfiguration& config,
                        const HeroDefinition& heroDefinition, const HeroConfiguration& heroConfig) {
    // The cap is the one at the rarity's highest ascension, not at the hero's present one. A hero
    // with special level 3 whose rarity allows 8 shows 3 against 8, even if it must ascend before
    // getting there.
    const TextKey level = TextKey::Format("common.value_and_max.highlighted", heroDefinition.SpecialLevel,
                                          config.CharacterLevelUp->MaxSpecialLevelAtMaxAscension(heroConfig.Rarity));
    // The attack comes from this hero's own stats, so two heroes with the same special and special
    // level can get different descriptions.
    const int32_t attack = heroConfig.GetStats(config, heroDefinition, true).Attack;
    Explain(screens,
            TextKey::Format(Language::CombinedTexts, TextKey(Language::GetSpecialNameKey(heroConfig.SpecialId)), level),
            DescribeSpecial(screens, heroConfig.SpecialId, heroDefinition.SpecialLevel, attack), rect);
}

void ShowTitanSpecialTooltip(ActivityManager& screens, engine::Transform& rect, const LogicConfiguration& config,
                             const EnemyConfiguration& enemyConfig, int32_t titanLevel) {
    const BattleConfiguration& battle = *config.Battle;
    // The level is capped before the attack is worked out. With a cap of 20, a titan of level 25
    // gets the attack of level 20, while one of level 12 keeps its own.
    const int32_t attack = enemyConfig.GetStatValueAtLevel(CharacterStat::Attack,
                                                           std::min(titanLevel, battle.TitanAttackMultiplierLevelCap),
                                                           battle.TitanAttackMultiplierPerLevelPerMil);
    // Only the first special is described, so the list must not be empty.
    const std::string& specialId = enemyConfig.SpecialIds.at(0);
    // The special's level is fixed at 1 for titans; titanLevel affects the text through the attack
    // alone.
    Explain(screens, Language::GetSpecialNameKey(specialId), DescribeSpecial(screens, specialId, 1, attack), rect);
}

// Both keys are made from the same lowercased stat name: if that is "attack", they are
// "stats.title.attack" and "stats.description.attack". A new stat passed here needs both texts.
void ShowStatInfo(ActivityManager& screens, CharacterStat stat, engine::Transform& rect, bool optionalBonusProperty) {
    const std::string name = Language::Lower(stat);
    TextKey message = "stats.description." + name;
    if (optionalBonusProperty) message = TextKey::Paragraphs({message, "stats.bonus.description"});
    screens.ShowInformationBox("stats.title." + name, message, rect);
}

}  // namespace morvik
