/*
 * Chooses the description key of a talent node by the class of the node and fills in its numbers.
 * A skill node is passed on to TalentSkillDescriptionKey, a stat node shows its points, and other
 * nodes show a percentage, followed by the gain in points where GetMultiplierGain finds one. All
 * bonuses are looked up by node id together with the hero's class, so the same id can mean
 * different bonuses for two classes.
 */
#include "client/content/localisation/descriptions/hero_talent_description_helper.h"

#include "client/content/localisation/language_keys.h"
#include "core/support/string_utils.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/talents/talent_skill_configuration.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"

namespace morvik {

namespace {

// A type listed here needs a text under "hero.talentskill.extra." for each of its skills; for
// other types that key is never built.
bool HasExtraDescription(TalentSkillType type) {
    using enum TalentSkillType;
    return type == GiveInstantBuffWhenDamaged || type == Bleed || type == SummonMinionWhenDamaged ||
           type == ResistDeath;
}

}  // namespace

TextKey HeroTalentDescriptionHelper::GetTalentDescriptionKey(int32_t nodeId, const Config& config,
                                                             const HeroConfiguration& heroConfig,
                                                             const HeroDefinition& heroDefinition) {
    const HeroClassConfiguration& classes = *config->HeroClass;
    const TalentBonusConfiguration& bonus = classes.GetNodeTalentBonus(nodeId, heroConfig.ClassType);
    // Comes first because a skill node is described by the talent of the class, not by its bonus
    // type.
    if (bonus.NodeClass() == TalentNodeClass::TalentSkill) {
        return TalentSkillDescriptionKey(
            config, heroConfig.ClassType,
            classes.ClassTalents.Item(heroConfig.ClassType)->TalentSkillActivationPerMilPerNode);
    }
    const std::string key = Language::GetHeroTalentDescriptionKey(bonus.BonusType, {});
    if (bonus.NodeClass() == TalentNodeClass::Stat) return TextKey::Format(key, bonus.Points());
    // A multiplier shows both numbers: 50 per mil is passed as 5, followed by the points gained.
    // Nodes without a gain fall through to the percentage alone.
    if (const auto gain = GetMultiplierGain(nodeId, *config, heroConfig, heroDefinition))
        return TextKey::Format(key, bonus.PerMil() / 10, *gain);
    return TextKey::Format(key, L(StringUtils::FormatPerMilAsPercent(bonus.PerMil())));
}

std::optional<int32_t> HeroTalentDescriptionHelper::GetMultiplierGain(int32_t nodeId, const LogicConfiguration& config,
                                                                      const HeroConfiguration& heroConfig,
                                                                      const HeroDefinition& heroDefinition) {
    const TalentBonusConfiguration& bonus = config.HeroClass->GetNodeTalentBonus(nodeId, heroConfig.ClassType);
    const CharacterStats stats = heroConfig.GetStats(config, heroDefinition, true, nodeId);
    switch (bonus.BonusType) {
        // Multiplying comes before dividing, as a per mil value below 1000 would otherwise become
        // 0. With 50 per mil, 915 health gives 45750 / 1000, so 45; the fraction is dropped.
        case TalentBonusType::HealthMultiplier: return bonus.PerMil() * stats.Health / 1000;
        case TalentBonusType::AttackMultiplier: return bonus.PerMil() * stats.Attack / 1000;
        case TalentBonusType::DefenseMultiplier: return bonus.PerMil() * stats.Defense / 1000;
        // No value here is what sends GetTalentDescriptionKey on to the plain percentage.
        default: return std::nullopt;
    }
}

TextKey HeroTalentDescriptionHelper::TalentSkillDescriptionKey(
    const Config& config, HeroClassType classType, int32_t activationPerMil,
    SpecialDescriptionHelper::ExtraDescriptions* extraDescriptionIndicesToKeys) {
    const std::string& skillId = config->HeroClass->ClassTalents.Item(classType)->TalentSkillId;
    // The instance is made just to describe the skill: it supplies the type and the values of the
    // placeholders, with the activation chance taken from the caller.
    const auto skill =
        config->Battle->TalentSkills.Item(skillId)->CreateInstance(nullptr, *config->Battle, activationPerMil, nullptr);
    // The skill points into the configuration, so the key holds both.
    const TextKey description =
        TextKey::NamedFormat("hero.talentskill.description." + skillId,
                             [config, skill](const std::string& name) { return skill->GetTextParameter(name); });
    if (!HasExtraDescription(skill->TalentSkillType())) return description;

    const TextKey extra = "hero.talentskill.extra." + skillId;
    // Without a table both texts go into one key, so a caller that passes none still shows the
    // additional line.
    if (!extraDescriptionIndicesToKeys) return TextKey::Format("$$$$", description, extra);
    extraDescriptionIndicesToKeys->Add(0, extra);
    return description;
}

}  // namespace morvik
