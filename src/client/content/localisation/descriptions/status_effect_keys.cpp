/*
 * Builds the text key for one status effect. GetStatusEffectKey joins the prefix, an optional
 * minion trigger, the buff strength, the effect with its variant, the target and side, a chance
 * mark, further details and the configuration's own suffix, in that order. The language table has
 * to use the same order, so moving a part loses the texts. GetWordsOf takes a finished key and
 * falls back to the effect's general description when the key has no text.
 */
#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/characters/status_effects/control/protections.h"
#include "rules/battle/characters/status_effects/delayed/stored_damage.h"
#include "rules/battle/characters/status_effects/over_time/recovery_over_time.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/characters/status_effects/status_effect_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// The dot is at the end because this part stands before the effect's name. Buffs and debuffs of
// one strength share a part; other types add nothing.
const char* GetBuffTypeKey(BuffType buff) {
    if (buff == BuffType::MinorBuff || buff == BuffType::MinorDebuff) return "minor.";
    return buff == BuffType::MajorBuff || buff == BuffType::MajorDebuff ? "major." : "";
}

// Tells apart effects of one type whose wording differs. The first matching type decides, and an
// effect without variants gets an empty string.
std::string VariantOf(const StatusEffectConfiguration& effect) {
    // The limit itself is still small: 80 gives ".small" and 81 gives ".moderate".
    const auto amount = [](int32_t mana) { return mana > 80 ? ".moderate" : ".small"; };
    if (auto* recovery = dynamic_cast<const FixedManaRecoveryStatusConfiguration*>(&effect))
        return amount(recovery->ManaPerTurn);
    if (auto* counter = dynamic_cast<const ManaOnCounterAttackStatusConfiguration*>(&effect))
        return amount(counter->ManaPerCounterattack);
    if (auto* mirror = dynamic_cast<const ElementMirrorStatusConfiguration*>(&effect))
        return "." + Language::Lower(mirror->Element);
    auto* revival = dynamic_cast<const ReviveOnDeathStatusConfiguration*>(&effect);
    // The form id is optional and is read only once HasAlternativeForm has confirmed it.
    return revival && revival->HasAlternativeForm() ? "." + *revival->AlternativeFormIdAfterDeath : "";
}

// The first case that fits returns, so the stack and spread marks at the end are never added to
// stored damage, turn-based effects or immunities.
std::string GetAdditionalStatusTargetKeyIfNeeded(const StatusEffectConfiguration& effect,
                                                 const CharacterSpecialInstance* special) {
    using Language::Lower;
    if (effect.StatusEffect() == StatusEffectType::StoredDamageEffectOnLastTurn) {
        const auto& stored = *CheckedCast<const StoredDamageEffectStatusConfiguration>(&effect);
        return ".to." + Lower(stored.EffectTargetType) + "." + Lower(stored.SideAffected);
    }
    if (auto* turns = dynamic_cast<const TurnBasedEffectStatusConfiguration*>(&effect)) {
        return "." + Lower(turns->SpecialEffect) + "." + Lower(turns->EffectTargetType) + "." +
               Lower(turns->SideAffected);
    }
    if (auto* immunity = dynamic_cast<const DebuffTypeImmunityStatusConfiguration*>(&effect))
        return "." + Lower(immunity->Immunity);
    // The remaining marks depend on the special, so an effect described on its own gets none, and
    // neither does one whose special has no properties.
    if (!special || special->Properties.empty()) return "";
    const bool stacks = effect.StatusEffect() == StatusEffectType::FixedBurn && effect.CanStack;
    const bool spreads = GLH::Any(
        special->Properties, [](const auto& property) { return property->Config.AppliesStatusEffectsOnAllTargets(); });
    // Both marks may apply, giving ".stack.apply_all_status_effects" in this order.
    return std::string(stacks ? ".stack" : "") + (spreads ? ".apply_all_status_effects" : "");
}

}  // namespace

std::string SpecialDescriptionHelper::GetSideAffectedKey(SideAffectedType side) {
    if (side == SideAffectedType::Both) return "both";
    // Any side other than Both and Heroes counts as enemies.
    return side == SideAffectedType::Heroes ? "allies" : "enemies";
}

std::string SpecialDescriptionHelper::GetSubject(TargetType targetType, SideAffectedType sideAffected) {
    // Starts with a dot so that callers can append it directly to a key.
    return "." + Language::Lower(targetType) + "." + GetSideAffectedKey(sideAffected);
}

// A stacking major FixedBurn on all enemies that can miss, in a special with properties, none of
// which spreads effects, gives "specials.statuseffect.major.fixedburn.all.enemies.chance.stack",
// plus the suffix of the configuration.
std::string SpecialDescriptionHelper::GetStatusEffectKey(const StatusEffectDefinition& definition,
                                                         const StatusEffectConfiguration& statusEffectConfig,
                                                         const StatusEffectKeyOptions& options) {
    std::string key = (options.OverridePrefix.empty() ? "specials.statuseffect" : options.OverridePrefix) + ".";
    if (options.MinionEffect) key += "minion." + Language::Lower(options.MinionEffect->EffectTrigger) + ".";
    key += GetBuffTypeKey(statusEffectConfig.Buff) + Language::Lower(statusEffectConfig.StatusEffect()) +
           VariantOf(statusEffectConfig);
    // An override replaces the target type only; the side still comes from the definition.
    key += GetSubject(options.TargetTypeOverride.value_or(definition.StatusTargetType), definition.SideAffected);
    if (definition.MissChancePerMil > 0) key += ".chance";
    return key + GetAdditionalStatusTargetKeyIfNeeded(statusEffectConfig, options.PropertiesOf) +
           statusEffectConfig.GetLanguageKeySuffix();
}

std::string SpecialDescriptionHelper::GetWordsOf(const StatusEffectConfiguration& statusEffectConfig,
                                                 const std::string& key) {
    // Tries the given key, then the general description. If neither has a text the given key is
    // returned, so the specific id is the one that shows up as missing.
    if (Language::HasText(key)) return key;
    // The description is asked of an instance, so a temporary one is made just for this call.
    const std::string words = Language::GetStatusEffectDescription(*statusEffectConfig.CreateInstance({}));
    return Language::HasText(words) ? words : key;
}

std::string SpecialDescriptionHelper::GetStatusEffectKey(const StatusEffectConfiguration& statusEffectConfig,
                                                         SideAffectedType sideAffected) {
    // For an effect without a definition of its own: it counts as single target, and the default
    // options name no special, so no stack or spread marks are added.
    return GetStatusEffectKey({statusEffectConfig.Id, sideAffected, TargetType::Single}, statusEffectConfig, {});
}

}  // namespace morvik
