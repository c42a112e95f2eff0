/*
 * Turns a battler's special, weapon, talent, costume bonus, armour property and passive skills
 * into InfoLines for the sheet. Each Describe function reads the InfoSubject, returns nothing when
 * the battler lacks the thing, and otherwise pairs an icon with a title and description. They
 * share no state and may be called in any order. Longer descriptions pass through SettledText,
 * which fixes their wording while the instances they are made from still exist.
 */
#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/hero_talent_description_helper.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_instance.h"
#include "screens/battle/info/info_lines.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// Dereferences the configuration unchecked, so the rules must be loaded before anything is
// described.
const LogicConfiguration& RulesOf(const InfoSubject& subject) { return *subject.Configurations.LogicConfiguration(); }

// "+68 attack, +5% dodge"
TextKey DescribeWeaponStats(const WeaponInstance& weapon, const LogicConfiguration& rules) {
    std::vector<TextKey> texts;
    // Walks the enum's own table, so the stats are told in its order and a new one is picked up
    // without a change here. It does need a "battle.info.weapon." text.
    for (const auto& entry : EnumTableOf(CharacterStat()).Entries()) {
        const auto stat = static_cast<CharacterStat>(entry.Value);
        // Stats come per mil. Percentages stay so until they are formatted, 50 giving 5%, while
        // absolute ones are cut to whole points, 68000 giving 68.
        int32_t value = stat == CharacterStat::None ? 0 : weapon.GetStatValuePerMil(stat);
        const bool isPercentage = CharacterStats::IsPercentage(stat);
        if (!isPercentage) value /= 1000;
        // Must follow the division, since the conversion takes mana points and not thousandths of
        // them.
        if (stat == CharacterStat::Mana) value = rules.Battle->ManaPointsToManaSpeedBonus(value);
        // Also drops None, which was set to 0 above, and absolute values under 1000, which the
        // division has cut to 0.
        if (value == 0) continue;
        texts.emplace_back(
            "battle.info.weapon." + Language::Lower(stat),
            isPercentage ? Language::PerMilToPercentage(value, true) : Language::GetAbsoluteIncrement(value));
    }
    return TextKey::Intersperse(Language::Comma, texts);
}

}  // namespace

// Looks the text up now and keeps only the result. A later change of language does not reach it.
TextKey SettledText(const TextKey& key) { return TextKey::Literal(Language::GetShownText(key)); }

InfoLines DescribeSpecial(const InfoSubject& subject) {
    const CharacterInstance& character = subject.Character;
    const CharacterSpecialInstance* special = character.GetCurrentSpecial(true);
    // In the hero layout a special is told whenever there is one. Any other battler must also have
    // special power.
    if (!special || (!subject.AsHero && !character.HasSpecialPower())) return {};

    // The description helper has to be told separately whether an earthquake is among the
    // special's effects.
    const bool quakes = GLH::Any(
        special->StatusEffectsConfig.Values().ToList(),
        [](const StatusEffectConfiguration* effect) { return effect->StatusEffect() == StatusEffectType::Earthquake; });
    const SpriteRef icon = subject.Configurations.BattleClientConfiguration().GetSpecialIcon(special->Id());
    const TextKey name = Language::GetSpecialNameKey(special->Id());
    // The empty shared_ptr<void> makes a pointer that refers to the special without owning it, so
    // nothing is deleted when it goes. The battler keeps the special, and the text is settled
    // before this returns.
    const TextKey description =
        SettledText(SpecialDescriptionHelper::GetKey({std::shared_ptr<void>(), special}, nullptr, nullptr, quakes));
    // The enemy's line wraps the name in a text of its own and leaves Level at 0, so no badge
    // appears.
    if (!subject.AsHero) return {{icon, {"battle.enemy.special", name}, description}};
    return {{icon, name, description, character.SpecialLevel()}};
}

// Gives the weapon with its stats first, then its passive if it has one. AddWeapon relies on this
// order to put the stars on the first row.
InfoLines DescribeWeapon(const InfoSubject& subject) {
    const WeaponInstance* weapon = subject.Character.Weapon();
    if (!weapon) return {};
    const WeaponConfiguration& config = weapon->Configuration();
    InfoLines lines{{LowResWeaponData::GetLowResSprite(weapon->Id()), Language::GetWeaponNameKey(weapon->Id()),
                     DescribeWeaponStats(*weapon, RulesOf(subject))}};
    if (!config.PassiveProperty) return lines;

    const int32_t level = config.PassiveProperty->GetStatusEffectLevel(weapon->Definition());
    // Only the first of the passive's status effects is asked for an icon, even if it has several.
    const auto* look = FindClientData(subject.Configurations.BattleClientConfiguration().WeaponPassiveClientData(),
                                      At(config.PassiveProperty->StatusEffectIds, 0));
    const TextKey passive = SpecialDescriptionHelper::GetWeaponPassiveDescriptionKey(config, RulesOf(subject), level);
    // The passive has no title, as it belongs to the weapon named above it. Without client data
    // the icon stays empty, and AddRow puts the info icon in its place.
    lines.push_back({look ? look->Icon : nullptr, {}, SettledText(passive), level});
    return lines;
}

InfoLines DescribeTalent(const InfoSubject& subject) {
    const CharacterInstance& hero = subject.Character;
    if (!hero.TalentsActive()) return {};
    const LogicConfiguration& rules = RulesOf(subject);
    // Adds up the nodes this hero has unlocked, because the chance that his talent skill activates
    // grows with them and is part of the description.
    const CharacterStats bonuses = rules.Battle->GetHeroConfig(hero.IdConfig())
                                       .GetTalentTreeBonuses({}, &hero.UnlockedTalentNodes(), *rules.HeroClass);
    const TextKey description = HeroTalentDescriptionHelper::TalentSkillDescriptionKey(
        subject.Configurations.LogicConfiguration(), hero.HeroClass(), bonuses.TalentSkillActivationPerMil);
    return {{CommonIcons::GetHeroClassIcon(hero.HeroClass()), Language::GetHeroTalentSkillNameKey(hero.HeroClass()),
             SettledText(description)}};
}

InfoLines DescribeCostumeBonus(const InfoSubject& subject) {
    const CharacterInstance& hero = subject.Character;
    if (!hero.HasCostumeBonus()) return {};
    const CostumeConfiguration& costumes = *RulesOf(subject).Costumes;
    const int32_t level = hero.GetCostumeBonusLevel();
    const std::string id = hero.CostumeBonusesId(), maxId = hero.MaxLevelCostumeBonusId();
    const CostumeBonuses bonuses = costumes.GetCostumeBonuses(level, hero.Rarity(), id, maxId);
    // Asked with the same level, rarity and ids as the bonuses themselves, so that the icon for
    // the highest level agrees with the numbers beside it.
    const bool isMax = costumes.HasMaxLevelCostumeBonus(level, hero.Rarity(), id, maxId);
    const auto percent = [](int32_t perMil) { return StringUtils::FormatPerMilAsPercent(perMil); };
    // Needs no SettledText: the percentages are already finished strings, 50 per mil being 5%, and
    // nothing of the hero is read later.
    return {{CommonIcons::GetIcon(isMax ? IconType::CostumeBonusMax : IconType::CostumeBonus),
             {},
             TextKey::Format("battle.costume_bonus.stats", percent(bonuses.AttackBonusPerMil),
                             percent(bonuses.DefenseBonusPerMil), percent(bonuses.HealthBonusPerMil),
                             percent(bonuses.ManaBonusPerMil))}};
}

InfoLines DescribeCharacterProperty(const InfoSubject& subject) {
    const CharacterPropertyType property = subject.Character.CharacterProperty();
    if (property == CharacterPropertyType::None) return {};
    const ElementType element = subject.Character.Element();
    const std::string name = Language::Lower(property);
    // One value from the battle rules, the same for every battler, and handed to the text
    // whichever property he has.
    const std::string reflected =
        Language::PerMilToPercentage(RulesOf(subject).Battle->ElementShieldReflectionMultiplierPerMil);
    // The title's key depends on both property and element, the description's on the property
    // alone. A new property therefore needs a title for each element it can occur with.
    return {{subject.Configurations.BattleClientConfiguration().GetElementHerald(element),
             "character.property.title." + name + "." + Language::Lower(element),
             TextKey::Format("character.property.description." + name, reflected)}};
}

// Keeps the order in which the battler holds his skills, one line for each. With none, the list
// stays empty and adds no rows.
InfoLines DescribePassiveSkills(const InfoSubject& subject) {
    InfoLines lines;
    for (const auto& skill : subject.Character.PassiveSkills()) {
        // Settled at once because the description is made from the skill instance, which belongs
        // to the battler and not to the line.
        lines.push_back({subject.Configurations.BattleClientConfiguration().GetHeroPassiveSkillIcon(skill->Id()),
                         Language::GetPassiveSkillLongTitle(*skill),
                         SettledText(Language::GetPassiveSkillDescriptionKey(skill, *RulesOf(subject).Battle))});
    }
    return lines;
}

}  // namespace morvik
