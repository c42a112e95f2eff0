/*
 * Turns the properties of a special into the text keys of its description lines. AppendProperties
 * walks the properties that match the delayed flag; for each one GetSpecialPropertyKey picks a
 * base key, AppendProperty appends what that kind of property has to tell, and AppendPropertyExtra
 * adds extra text after it. Keys are joined from ids and lower-cased enum names, so renaming an
 * enum value or an id changes which text is found. An empty key stands for nothing to tell, or for
 * a key that AppendProperty builds itself.
 */
#include "client/content/localisation/descriptions/special_lines.h"
#include "client/content/localisation/language_keys.h"
#include "rules/battle/characters/status_effects/control/protections.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/properties/chains/volleys.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/battle/skills/properties/counts/counted_effects.h"
#include "rules/battle/skills/properties/damage/damage_terms.h"
#include "rules/battle/skills/properties/effects/afterlife.h"
#include "rules/battle/skills/properties/effects/extra_effects.h"
#include "rules/battle/skills/properties/effects/health_effects.h"
#include "rules/battle/skills/properties/statuses/status_properties.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// The caller names the configuration type and nothing at compile time ties it to the property, so
// each switch case has to name a type that the property's configuration really is or derives from.
// The result refers to the property's own configuration and must not outlive it.
template <class Configuration>
const Configuration& ConfigOf(const CharacterSpecialPropertyInstance& property) {
    return *CheckedCast<const Configuration>(&property.Config);
}

// Built from the type and not from the id, so all properties of one type share this key.
std::string KindKeyOf(const CharacterSpecialPropertyInstance& property) {
    return "specials.property." + Language::Lower(property.PropertyType());
}

// Works for configurations that call these fields TargetType and SideAffected. Those with other
// names, such as Target or TypeOfTarget, have to call GetSubject directly.
template <class Configuration>
std::string SubjectOf(const Configuration& config) {
    return SpecialDescriptionHelper::GetSubject(config.TargetType, config.SideAffected);
}

// Empty for a property without an effect.
template <class Configuration>
std::string SecondaryEffectKeyOf(const CharacterSpecialPropertyInstance& property) {
    const auto& config = ConfigOf<Configuration>(property);
    if (config.EffectType == SpecialEffectType::None) return {};
    // No dot is added before the subject, because GetSubject starts with one.
    return KindKeyOf(property) + "." + Language::Lower(config.EffectType) + SubjectOf(config);
}

// The specific key wins unless only the common one has a text. When neither has, the specific key
// is returned, so a later lookup reports the missing text under the more telling id.
std::string TextOr(const std::string& key, const std::string& common) {
    return !Language::HasText(key) && Language::HasText(common) ? common : key;
}

// A property whose id has no text of its own is told by that of its kind.
std::string CommonKeyOf(const CharacterSpecialPropertyInstance& property) {
    using enum SpecialProperty;
    const std::string kind = KindKeyOf(property);
    switch (property.PropertyType()) {
        case EffectPerClearedStatusEffect:
            return SecondaryEffectKeyOf<EffectPerClearedStatusEffectSpecialPropertyConfiguration>(property);
        case ClearStatusEffectsByType: {
            const auto& config = ConfigOf<ClearStatusEffectsByTypePropertyConfiguration>(property);
            return kind + SpecialDescriptionHelper::GetSubject(config.Target, config.SideAffected);
        }
        case CustomSupportAttack: return kind + SubjectOf(ConfigOf<TargetedPropertyConfiguration>(property));
        case DamageIncreasedByTargetStatusEffect: {
            const auto& config = ConfigOf<DamageIncreasedByTargetStatusEffectPropertyConfiguration>(property);
            // The buff flag is asked first and wins if both are set. With neither, the bare kind
            // key is used.
            return kind + (config.ApplyOnAnyBuff ? ".buff" : config.ApplyOnAnyDebuff ? ".debuff" : "");
        }
        case TargetSelectedByCurrentHealth: {
            const auto& config = ConfigOf<TargetSelectedByCurrentHealthSpecialPropertyConfiguration>(property);
            return kind + "." + Language::Lower(config.EffectType) +
                   SpecialDescriptionHelper::GetSubject(config.TypeOfTarget, config.SideAffected);
        }
        default: return kind;
    }
}

// Its button tells what the special clears.
bool HasImmunityWithButton(const CharacterSpecialInstance& special) {
    // The cast gives null for a status of another type, so such entries simply do not match.
    return GLH::Any(special.StatusEffectsConfig, [](const auto& entry) {
        const auto* immunity = dynamic_cast<const DebuffTypeImmunityStatusConfiguration*>(entry.Value);
        return immunity && immunity->HasClearStatusEffectInfoButton;
    });
}

}  // namespace

void SpecialLines::AppendProperties(bool delayed) {
    // Looked up in the whole special, whatever the delayed flag, so a dependence also affects
    // lines of properties in the other group.
    const auto* dependence =
        _special->GetSpecialProperty<MinionDependentPropertyInstance>(SpecialProperty::MinionDependentProperty);
    for (const auto& property : _special->Properties) {
        if (property->IsDelayedProperty() != delayed) continue;
        const std::string baseKey = GetSpecialPropertyKey(*property);
        // Three outcomes: without a dependence or a base key the plain line is used; a text
        // written for this very minion replaces the plain line; otherwise the plain line is
        // followed by the general note on the dependence.
        if (!dependence || baseKey.empty()) {
            AppendProperty(*property, baseKey);
        } else if (const std::string key = baseKey + ".minion." + dependence->Configured().MinionId;
                   Language::HasText(key)) {
            AppendProperty(*property, key);
        } else if (property.get() != dependence) {
            // The dependence itself is left out here, or its general note would also be appended
            // for the property that causes it.
            AppendProperty(*property, baseKey);
            AppendKey(KindKeyOf(*dependence), Language::CombinedTexts);
        }
        // Runs for each property of the group, even when no main line was appended for it.
        AppendPropertyExtra(*property);
    }
}

// By default the id's own text is preferred and that of the kind is the fallback. The cases above
// the default need other parts of the configuration in the key, and some of them leave out the id
// altogether.
std::string SpecialLines::GetSpecialPropertyKey(const CharacterSpecialPropertyInstance& property) const {
    using enum SpecialProperty;
    using Language::Lower;
    const std::string kind = KindKeyOf(property);
    const std::string own = "specials.property." + property.Id();
    const std::string common = CommonKeyOf(property);
    // Minor and major buff removal both give ".buff"; any other value, None included, gives
    // ".debuff".
    const bool clearsBuffs =
        _config.BuffToRemove == BuffRemovalType::MinorBuff || _config.BuffToRemove == BuffRemovalType::MajorBuff;
    const char* const cleared = clearsBuffs ? ".buff" : ".debuff";
    switch (property.PropertyType()) {
        // Empty on purpose: AppendProperty builds this line from the status effect. It also keeps
        // AppendProperties from looking for a minion variant.
        case ApplyStatusEffectOnBuffedTarget: return {};
        case IncreasedHealForLowHealthTarget:
        case IncreasedArmorForLowHealthTarget: return kind;
        // The suffix goes on both keys before they are compared, so an id that has a text only for
        // ".debuff" still falls back to the common text for ".buff".
        case EffectPerClearedStatusEffect: return TextOr(own + cleared, common + cleared);
        case DamageIncreasedByClearedStatusEffects: return kind + cleared;
        // Empty when the property has no effect.
        case ApplyEffectOnArmor: return SecondaryEffectKeyOf<TargetedPropertyConfiguration>(property);
        // Only the target type goes into the key; the side is left out.
        case ArmorSteal: return kind + "." + Lower(ConfigOf<TargetedPropertyConfiguration>(property).TargetType);
        case DamageIncreasedByDeadCharacters: {
            const auto& config = ConfigOf<DamageIncreasedByDeadCharactersPropertyConfiguration>(property);
            return kind + "." + SpecialDescriptionHelper::GetSideAffectedKey(config.DeadCharactersSideAffected);
        }
        case EffectPerTile: {
            const auto& config = ConfigOf<EffectPerTileSpecialPropertyConfiguration>(property);
            return kind + "." + Lower(config.EffectType) + "." + Lower(config.Element);
        }
        case ReduceMaxHealth:
        case RandomStatusEffects:
        case CurrentHealthBasedDamage: {
            const auto& config = ConfigOf<TargetedPropertyConfiguration>(property);
            // The side is the lower-cased enum name here, not the "allies", "enemies" or "both" of
            // GetSideAffectedKey, so these texts need other endings than those built with
            // SubjectOf.
            return kind + "." + Lower(config.TargetType) + "." + Lower(config.SideAffected);
        }
        case SummonMinionPerKill: {
            const auto& config = ConfigOf<SummonMinionPerKillSpecialPropertyConfiguration>(property);
            const std::string reach = "." + Lower(config.TargetType);
            // A text for this minion is preferred, with one for any minion as the fallback. Both
            // end in the target type.
            return TextOr(kind + "." + config.MinionId + reach, kind + reach);
        }
        case Reincarnation: {
            const auto& config = ConfigOf<ReincarnationSpecialPropertyConfiguration>(property);
            return kind + "." + config.AlternativeFormId + "." + Lower(config.TargetType);
        }
        case StatusEffectSteal: {
            const auto& config = ConfigOf<StatusEffectStealPropertyConfiguration>(property);
            const StatusEffectType only = config.SpecificStealStatusEffectType;
            // A steal from a single enemy for all allies gives
            // ".from.single.enemies.to.all.allies" after the kind. The type of the stolen effect
            // follows only when the steal is limited to one type.
            return kind + ".from" + SubjectOf(config) + ".to" +
                   SpecialDescriptionHelper::GetSubject(config.StealToTargetType, config.StealToSideAffected) +
                   (only == StatusEffectType::None ? "" : "." + Lower(only));
        }
        default: return TextOr(own, common);
    }
}

// The base key may already carry a minion suffix from AppendProperties. Several cases build their
// key from the configuration instead and do not read it, so a change to GetSpecialPropertyKey does
// not reach them.
void SpecialLines::AppendProperty(const CharacterSpecialPropertyInstance& property, const std::string& baseKey) {
    using enum SpecialProperty;
    using Language::Lower;
    const std::string kind = KindKeyOf(property);
    // Marks status effect lines that come from this property, so their text can differ from that
    // of the special's ordinary effects.
    const std::string kindSuffix = "." + Lower(property.PropertyType());
    switch (property.PropertyType()) {
        case ArmorDependentStatusEffects:
        // Has no line of its own: AppendProperties adds its note to the lines of the other
        // properties.
        case MinionDependentProperty: return;
        case IncreasedDamageForLowHealthTarget:
        case ApplyEffectOnArmor:
        case IncreasedHealForLowHealthTarget:
        case IncreasedArmorForLowHealthTarget:
        case DebuffHealthAndChargeSteal: return AppendKey(baseKey, Language::CombinedTexts);
        case CodeSlots: return AppendKey(baseKey, Language::LiteralKey);
        case ClearStatusEffectsByType: return AppendKey(HasImmunityWithButton(*_special) ? "" : baseKey);
        case MaxHealthBasedHeal: return AppendKey(kind + SubjectOf(ConfigOf<TargetedPropertyConfiguration>(property)));
        case EffectPerKill:
            // This key is empty when a kill has no direct effect; the status effects are still
            // listed.
            AppendKey(SecondaryEffectKeyOf<TargetedPropertyConfiguration>(property));
            return AppendStatusEffects(ConfigOf<EffectPerKillSpecialPropertyConfiguration>(property).StatusEffects,
                                       {.Suffix = kindSuffix});
        case CriticalStrike:
            AppendKey(kind);
            return AppendStatusEffects(ConfigOf<CriticalStrikePropertyConfiguration>(property).StatusEffects,
                                       {.Suffix = kindSuffix});
        case EatMinionsWithEffectPerEatenMinion: {
            const std::string key = SecondaryEffectKeyOf<EatMinionsWithEffectPerEatenMinionConfiguration>(property);
            // Without a secondary effect only the eating itself is told, by the base key.
            return AppendKey(key.empty() ? baseKey : key);
        }
        case AdditionalDirectEffect: {
            const std::string key = SecondaryEffectKeyOf<AdditionalDirectEffectPropertyConfiguration>(property);
            // The empty check comes first, or a property without an effect would get the bare key
            // ".extraarmordamage".
            const bool onArmor =
                !key.empty() && ConfigOf<AdditionalDirectEffectPropertyConfiguration>(property).DoExtraArmorDamage;
            return AppendKey(onArmor ? key + ".extraarmordamage" : key);
        }
        case ApplyStatusEffectOnBuffedTarget: {
            const auto& config = ConfigOf<ApplyStatusEffectOnBuffedTargetPropertyConfiguration>(property);
            // The item is dereferenced at once, so the configured id has to exist in the battle
            // configuration.
            const StatusEffectConfiguration& effect = *_battle.StatusEffects.Item(config.StatusEffectId);
            // Side and target type come from the special, while the effect and its turns come from
            // the property.
            return AppendKey(SpecialDescriptionHelper::GetStatusEffectKey(effect, _config.SideAffected),
                             Language::BulletPoint, ValuesOf(effect, config.Turns),
                             kind + "." + Lower(_config.TypeOfTarget));
        }
        case CustomSupportAttack: {
            AppendKey(baseKey);
            const BuffRemovalType removal = ConfigOf<CustomSupportAttackPropertyConfiguration>(property).BuffToRemove;
            // A second line, only for an attack that also removes buffs.
            if (removal != BuffRemovalType::None)
                AppendKey("specials.clearbuffs." + Lower(removal) + kindSuffix + ".enemies");
            return;
        }
        case TargetSelectedByCurrentHealth: {
            AppendKey(baseKey);
            const auto& config = ConfigOf<TargetSelectedByCurrentHealthSpecialPropertyConfiguration>(property);
            const std::string suffix = kindSuffix + (config.SelectHighestHealthTarget ? ".highest" : ".lowest");
            for (const StatusEffectDefinition& effect : config.StatusEffects) {
                // Only effects on the side of the selected target are told as hitting the one with
                // the highest or lowest health. Effects on the other side, or of a property that
                // targets all, keep their plain text.
                const bool isOnSelected =
                    effect.SideAffected == config.SideAffected && config.TypeOfTarget != TargetType::All;
                AppendStatusEffect(effect, {.Suffix = isOnSelected ? suffix : ""});
            }
            return;
        }
        case RotatingSpecial: {
            const auto& rotation = *CheckedCast<const RotatingSpecialPropertyInstance>(&property);
            // In a comparison the rotation writes its own text, which is passed on as a literal
            // and not looked up as a key.
            if (_comparison) return _lines.push_back(TextKey::Literal(rotation.GetSpecialString(_comparison.get())));
            // A looping rotation keeps the base key. One that does not loop ignores the id and has
            // a separate text during battle.
            return AppendKey(rotation.LoopSpecials() ? baseKey : kind + (rotation.IsInBattle() ? ".battle" : ""));
        }
        case ModifyStatusEffectDuration: {
            const auto& config = ConfigOf<ModifyStatusEffectDurationPropertyConfiguration>(property);
            return AppendKey(kind + "." + Lower(config.ApplyToBuffs) + SubjectOf(config));
        }
        case ArmorSteal: {
            AppendKey(baseKey);
            const auto& config = ConfigOf<ArmorStealPropertyConfiguration>(property);
            // The override makes these lines name the target type of the steal in place of the one
            // in each effect's definition.
            return AppendStatusEffects(config.ArmorlessTargetStatusEffects,
                                       {.Suffix = ".if_no_armor", .TargetTypeOverride = config.TargetType});
        }
        default: return AppendKey(baseKey);
    }
}

void SpecialLines::AppendPropertyExtra(const CharacterSpecialPropertyInstance& property) {
    using enum SpecialProperty;
    // An extra text for the id wins over that of the kind. Only some of the cases below use this
    // key.
    const std::string own = TextOr("specials.property." + property.Id() + ".extra", KindKeyOf(property) + ".extra");
    switch (property.PropertyType()) {
        case BuffChainStrike:
        case HasBuffChainStrike:
        case ChainReviveWithSecondaryEffect:
        case DebuffHealthAndChargeSteal: return AppendExtra(own);
        case AdaptiveSpecial: return AppendExtra(own, BattleValues);
        case Reincarnation:
            return AppendFormExtra(ConfigOf<ReincarnationSpecialPropertyConfiguration>(property).AlternativeFormId);
        case StatusEffectSteal:
            // Told only when the configuration asks for it, and always with the text of the kind.
            if (ConfigOf<StatusEffectStealPropertyConfiguration>(property).ShouldHaveExtraDescription)
                AppendExtra(KindKeyOf(property) + ".extra");
            return;
        case CriticalStrike: {
            // The number of status effects is handed on as well, because AppendProperty has listed
            // them just before this extra text.
            const size_t effectLines = ConfigOf<CriticalStrikePropertyConfiguration>(property).StatusEffects.size();
            return AppendExtra(KindKeyOf(property) + ".extra", OwnValues, static_cast<int32_t>(effectLines));
        }
        default: return;
    }
}

}  // namespace morvik
