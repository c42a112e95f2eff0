/*
 * Builds the text keys for status effects, passive skills, level properties, event reward tiers
 * and season missions. In battle texts the key string is assembled from a prefix and dotted
 * suffixes, and the placeholders are filled by callbacks that hold the skill or configuration they
 * read from. Passive skills that give status effects are described through those effects, one line
 * for each. The reward tier overloads all end in the one that takes a tier, which words it by its
 * place among its neighbours in the list.
 */
#include "client/content/localisation/descriptions/composite_texts.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "rules/battle/characters/status_effects/control/protections.h"
#include "rules/battle/characters/status_effects/delayed/delayed_damage.h"
#include "rules/battle/characters/status_effects/delayed/stored_damage.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_scoring.h"
#include "rules/map/level_properties.h"

namespace morvik::Language {

namespace {

// The caller must name the class that belongs to the effect type it has just switched on.
template <class Instance>
const Instance& EffectAs(const StatusEffectInstance& effect) {
    return *CheckedCast<const Instance>(&effect);
}

// The result is either empty or starts with a dot, so it can be appended to a key as it is. A new
// case here changes the key of that effect, and a text must exist under the new key.
std::string DescriptionVariantOf(const StatusEffectInstance& effect) {
    using enum StatusEffectType;
    switch (effect.StatusEffect()) {
        case ElementMirror: return "." + Lower(EffectAs<ElementMirrorStatusInstance>(effect).Element());
        case SummonMinionOnSpecial: return "." + EffectAs<SummonMinionOnSpecialStatusInstance>(effect).MinionId();
        // The sign of a single stack decides, not the total: -50 gives ".debuff", while 0 counts
        // as ".buff".
        case PassiveDefenseModifier:
        case PassiveAttackModifier:
            return EffectAs<PassiveStacksStatusInstance>(effect).OneStack() < 0 ? ".debuff" : ".buff";
        case StatusDamageReceivedModifier: return effect.Id() == "passive_increased_dot_damage" ? ".mutant" : "";
        case DebuffTypeImmunity:
            return "." + Lower(EffectAs<DebuffTypeImmunityStatusInstance>(effect).Config().Immunity);
        case ReviveOnDeath: {
            const auto& config = EffectAs<ReviveOnDeathStatusInstance>(effect).Config();
            return config.HasAlternativeForm() ? "." + *config.AlternativeFormIdAfterDeath : "";
        }
        case StoredDamageEffectOnLastTurn: {
            const auto& stored = EffectAs<StoredDamageEffectStatusInstance>(effect);
            return ".to." + Lower(stored.TargetType()) + "." + Lower(stored.SideAffected());
        }
        case TurnBasedEffect: {
            const auto& turns = EffectAs<TurnBasedEffectStatusInstance>(effect);
            return "." + Lower(turns.SpecialEffect()) + "." + Lower(turns.TargetType()) + "." +
                   Lower(turns.SideAffected());
        }
        case Earthquake: {
            constexpr std::array Ages = {".first_turn", ".second_turn", ".third_turn", ".finished"};
            const int32_t age = EffectAs<EarthquakeStatusInstance>(effect).AgeInTurns;
            // An age of 1 gives ".second_turn"; from 3 on it stays ".finished", so the index
            // cannot run past the array. A negative age adds no suffix.
            return age < 0 ? "" : At(Ages, std::min(age, 3));
        }
        default: return {};
    }
}

TextKey FilledBySkill(const std::string& key, const std::shared_ptr<const PassiveSkillInstance>& skill) {
    return TextKey::NamedFormat(key, [skill](const std::string& name) { return skill->GetTextParameter(name); });
}

// Returns the first match. Without one the assertion fails, because the end position is no index
// into the list.
template <class Predicate>
int32_t IndexOfTier(const std::vector<DynamicEventRewards>& tiers, const Predicate& isIt) {
    const auto found = std::ranges::find_if(tiers, isIt);
    GLH::Assert(found != tiers.end());
    return static_cast<int32_t>(found - tiers.begin());
}

}  // namespace

// ---- in a battle ----

std::string GetStatusEffectDescription(const StatusEffectInstance& instance) {
    // The order is part of the key: effect type, then keep conditions, then variant. An effect
    // with neither of the last two ends with its type.
    return "statuseffects.description." + Lower(instance.StatusEffect()) +
           GetKeepConditionInformationForStatusEffectKey(instance.Configuration) + DescriptionVariantOf(instance);
}

std::string GetKeepConditionInformationForStatusEffectKey(const StatusEffectConfiguration& config) {
    if (!config.KeepConditions) return {};
    std::string suffix;
    // The suffixes follow the order of the configuration, so reordering the conditions of an
    // effect gives it another key.
    for (const StatusEffectKeepCondition& condition : *config.KeepConditions) {
        suffix += ".while." + Lower(condition.ConditionType);
        // Only this condition also names what it depends on; the others add just their type.
        if (condition.ConditionType == EffectCondition::MinionAlive && condition.MinionIds)
            suffix += StringUtils::GetTextKeySuffixForValues(*condition.MinionIds);
    }
    return suffix;
}

TextKey GetPassiveSkillDescriptionKey(const std::shared_ptr<const PassiveSkillInstance>& skill,
                                      const BattleConfiguration& battle) {
    // The cast gives null for a skill that gives no status effects; such a skill has a text of its
    // own, found by its key suffix.
    const auto* giving = dynamic_cast<const EffectPassiveSkillInstance*>(&Present(skill));
    if (!giving) return FilledBySkill("herocard.passive_skill.description" + skill->GetLanguageKeySuffix(false), skill);
    const TextKey effects = GetStatusEffectKeyForPassiveSkill(giving->StatusEffects(), skill, battle);
    const auto* overTime = dynamic_cast<const EffectOverTimePassiveSkillInstance*>(giving);
    // The line with the turns left needs an owner and an interval of at least one turn. Without
    // them the effects stand alone.
    if (!skill->Owner || !overTime || overTime->TurnsBetweenEffects < 1) return effects;
    return TextKey::Format(CombinedTexts, effects, FilledBySkill("passiveskill.effectovertime.turnsleft", skill));
}

TextKey GetStatusEffectKeyForPassiveSkill(std::span<const StatusEffectDefinition> effects,
                                          const std::shared_ptr<const PassiveSkillInstance>& skill,
                                          const BattleConfiguration& battle) {
    // The prefix carries the type of the passive skill, so the same status effect can read
    // differently under different kinds of skill.
    const std::string prefix = "passiveskill.statuseffect." + Lower(Present(skill).PassiveSkillType());
    std::vector<TextKey> lines;
    for (const StatusEffectDefinition& definition : effects) {
        const auto effect = GLH::Resolve(definition.Id, battle.StatusEffects);
        lines.push_back(TextKey::NamedFormat(
            SpecialDescriptionHelper::GetStatusEffectKey(definition, *effect, {.OverridePrefix = prefix}),
            [skill, effect](const std::string& name) { return skill->GetStatusEffectTextParameter(name, *effect); }));
    }
    return TextKey::Intersperse(CombinedTextBulletPoint, lines);
}

TextKey GetLevelPropertyDescription(std::shared_ptr<const LogicConfiguration> config,
                                    const std::string& levelPropertyId) {
    const auto property = GLH::Resolve(levelPropertyId, Present(config).Battle->LevelProperties);
    // The callback holds the configuration as well as the property, because GetTextParameter reads
    // the battle configuration when a placeholder is filled.
    return TextKey::NamedFormat(
        GetLevelPropertyDescriptionKey(levelPropertyId), [config, property](const std::string& name) {
            // For a change of mana speed every placeholder gets the text of the speed, whatever
            // its name.
            const auto* speed = dynamic_cast<const ManaSpeedChangerLevelPropertyEffectConfiguration*>(property.get());
            return speed ? GetManaSpeedKey(speed->ManaSpeed, true) : property->GetTextParameter(name, *config->Battle);
        });
}

TextKey GetPvpEventSpecialRule(std::shared_ptr<const LogicConfiguration> config, const std::string& id) {
    // The test comes first so that an empty id is never looked up among the level properties.
    return id.empty() ? "raids.tournament.description.no_rule" : GetLevelPropertyDescription(std::move(config), id);
}

// ---- events and seasons ----

TextKey GetDynamicEventLootTierTextKey(const DynamicEventRewards& currentRewardTier,
                                       const std::vector<DynamicEventRewards>& rewardTiers) {
    const DynamicEventRewards& tier = currentRewardTier;
    // Compared by both limits and not by address, so the caller may pass a copy of the tier.
    const int32_t index = IndexOfTier(rewardTiers, [&](const DynamicEventRewards& other) {
        return other.MinRank == tier.MinRank && other.MinRankPerMil == tier.MinRankPerMil;
    });
    const DynamicEventRewards* previous = index > 0 ? &At(rewardTiers, index - 1) : nullptr;
    // A fixed tier starts one rank after the previous one ends: 5 before 10 gives "6 - 10". The
    // first tier shows only its own rank.
    if (tier.IsFixedRank()) {
        const std::string from = previous ? std::to_string(previous->MinRank + 1) + " - " : "";
        return TextKey::Format("event.loot_tier.top_rank", L(from + std::to_string(tier.MinRank)));
    }
    // A percentage tier is a top share unless it is the last of several. A lone tier also returns
    // here, so previous is set from here on.
    if (!previous || index + 1 < std::ssize(rewardTiers))
        return TextKey::Format("event.loot_tier.top_percentage",
                               L(StringUtils::FormatPerMilAsPercent(tier.MinRankPerMil)));
    // The last tier is worded by what the one before leaves over. After a fixed rank of 100 it
    // starts at 101; after 750 per mil it is the bottom 250 per mil, or 25 percent.
    if (previous->IsFixedRank()) return TextKey::Format("event.loot_tier.bottom_rank", previous->MinRank + 1);
    return TextKey::Format("event.loot_tier.bottom_percentage",
                           L(StringUtils::FormatPerMilAsPercent(1000 - previous->MinRankPerMil)));
}

TextKey GetDynamicEventLootTierTextKey(int32_t lootTier, const std::vector<DynamicEventRewards>& rewardTiers) {
    return GetDynamicEventLootTierTextKey(At(rewardTiers, lootTier), rewardTiers);
}

TextKey GetDynamicEventLootTierTextKeyBasedOnMinRankOrMinPerMil(int32_t lootTierMinRankOrMinPerMil,
                                                                const std::vector<DynamicEventRewards>& rewardTiers) {
    // The number is tried as a rank and as a per mil value at once, and the first tier that fits
    // either wins. With 100, a tier of rank 100 and one of 100 per mil both fit, so the order of
    // the list decides.
    const auto hasIt = [&](const DynamicEventRewards& tier) {
        return tier.MinRank == lootTierMinRankOrMinPerMil || tier.MinRankPerMil == lootTierMinRankOrMinPerMil;
    };
    return GetDynamicEventLootTierTextKey(IndexOfTier(rewardTiers, hasIt), rewardTiers);
}

TextKey GetSeasonMissionNameTextKey(const std::string& missionId) {
    // The last underscore counts, so "a_b_3" is the name of "a_b" and "III".
    const size_t underscore = missionId.rfind('_');
    if (underscore == std::string::npos) return GetMissionNameKey(missionId);
    const char* const end = missionId.data() + missionId.size();
    int32_t level = 0;
    const auto parsed = std::from_chars(missionId.data() + underscore + 1, end, level);
    // The whole rest must be a number that fits. For "x_3b" parsing stops at the b, and for "x_"
    // it finds no digit; both keep the full id as the name.
    if (parsed.ec != std::errc() || parsed.ptr != end) return GetMissionNameKey(missionId);
    return TextKey::Format(NoSpacing() ? AppendedTexts : CombinedUnbreakableTexts,
                           TextKey(GetMissionNameKey(missionId.substr(0, underscore))), L(GetRoman(level)));
}

}  // namespace morvik::Language
