/*
 * Writes the description of one special as a list of text keys, which Write joins at the end. The
 * Append methods look at the configuration, build a key from its values and add a line or extend
 * the last one; nothing is written for what the special lacks. Numbers come through a Values
 * function, which Filled binds to the special and its comparison, to be asked when the text is
 * read. Additional texts go by a line's index in _lines, so they have to be appended before
 * further lines follow, and the order of the calls in Write matters.
 */
#include "client/content/localisation/descriptions/special_lines.h"

#include <array>

#include "client/content/localisation/language_keys.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/characters/status_effects/control/protections.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/properties/damage/damage_terms.h"
#include "rules/battle/skills/properties/effects/armor_dependent_status_effects.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// Only says that a type may have an additional text. ExtraKeyOf can still refuse one, and
// AppendStatusEffect handles a revival before it gets here. A type added to the list needs a text
// under "statuseffects.extra." and its name in lower case.
bool HasExtraDescription(StatusEffectType type) {
    using enum StatusEffectType;
    constexpr std::array StatusEffectsWithExtraDescription = {Berserk,
                                                              PassiveManaGenerationModifier,
                                                              PassiveDefenseModifier,
                                                              PassiveAttackModifier,
                                                              AccuracyModifier,
                                                              Gamble,
                                                              Silence,
                                                              SoulConnection,
                                                              Stealth,
                                                              StoredDamageEffectOnLastTurn,
                                                              SpecialSupportAttack,
                                                              SpecialSupportRevenge,
                                                              ThickSkin,
                                                              ReviveOnDeath,
                                                              TurnBasedEffect,
                                                              CrushedDefense,
                                                              Possession,
                                                              MinionStoredDamageEffect,
                                                              Earthquake,
                                                              DebuffTypeImmunity,
                                                              SoulConnectionReflector,
                                                              SoulConnectionReflectorReceiver,
                                                              StackingDebuffMiss};
    return GLH::ArrayContains(StatusEffectsWithExtraDescription, type);
}

// Equal values show no change. Otherwise the present value and the difference are formatted apart,
// since a difference may need another format than the value: for a Percent of 300 against 350 per
// mil, 300 goes through the value's format and 50 through FormatPerMilAsPercent, as 5 percent. For
// formats not named here the difference is written like the value.
std::string WithChange(const DescribedValue& now, const DescribedValue& next) {
    if (next.Value == now.Value) return now.Text();
    const Language::NumberFormat format = [&](int32_t value) { return next.TextFor(value); };
    Language::NumberFormat change = format;
    if (next.Format == ValueFormat::Percent || next.Format == ValueFormat::Change)
        change = StringUtils::FormatPerMilAsPercent;
    if (next.Format == ValueFormat::Increment) change = StringUtils::FormatPerMilAsPercentIncrementChange;
    return Language::GetFormattedValueAndIncrementDelta(now.Value, next.Value - now.Value, format, change);
}

}  // namespace

// The two references are taken from _special and not from the parameter, which is empty once it
// has been moved from.
SpecialLines::SpecialLines(Special special, Special comparison, SpecialDescriptionHelper::ExtraDescriptions* extras)
    : _special(std::move(special)),
      _comparison(std::move(comparison)),
      _extras(extras),
      _config(Present(_special).Configuration),
      _battle(_special->BattleConfig) {}

// Lines are appended in the order in which they are shown. Call it once for each object: _lines is
// not cleared, so a second call would add everything again.
TextKey SpecialLines::Write(bool withoutEarthquakeExtra) {
    // The removal of buffs is told either here or after the immediate status effects, never in
    // both places, to match when it happens.
    if (_config.RemoveBuffsFirst) AppendBuffRemoval();
    AppendDirectEffects();
    AppendProperties(false);
    AppendManaAndAbsorption();
    if (_special->SummonedMinion) AppendMinion();
    AppendStrongAttack();
    if (_config.ImmuneElement != ElementType::None)
        AppendKey("specials.immuneelement." + Language::Lower(_config.ImmuneElement));
    if (_special->MinionFromStatusEffect) AppendKey("specials.minions." + _special->MinionFromStatusEffect->Id);
    AppendMissChance();
    AppendOwnStatusEffects(false, withoutEarthquakeExtra);
    if (!_config.RemoveBuffsFirst) AppendBuffRemoval();
    // What is delayed comes last, after everything that happens at once.
    AppendProperties(true);
    AppendOwnStatusEffects(true, withoutEarthquakeExtra);
    return TextKey::Lines(_lines);
}

// ---- numbers ----

DescribedValue SpecialLines::OwnValues(const CharacterSpecialInstance& special, const std::string& name) {
    return special.GetParameterFormat(name);
}

// For numbers that belong to the battle's rules and not to the special. Other names get an empty
// value.
DescribedValue SpecialLines::BattleValues(const CharacterSpecialInstance& special, const std::string& name) {
    if (name != "strongelementspecialdamage") return {};
    return DescribedValue::Percent(special.BattleConfig.StrongElementSpecialDamageMultiplierIncrementPerMil);
}

// The effect and its turns are those of the described special, even when the comparison is asked;
// the two answers differ through what each special brings along. The effect is captured by
// reference and relies on the special in the finished key to keep the configuration alive.
SpecialLines::Values SpecialLines::ValuesOf(const StatusEffectConfiguration& effect, int32_t turns) {
    return [&effect, turns](const CharacterSpecialInstance& special, const std::string& name) {
        return special.GetStatusEffectValueFormat(effect, name, turns);
    };
}

TextKey SpecialLines::Filled(const std::string& key, const Values& values) const {
    // Captures copies and never `this`, because the key is read after this object is gone. Each
    // reading asks again, so a special that has changed meanwhile shows its new numbers.
    return TextKey::NamedFormat(key, [special = _special, comparison = _comparison, values](const std::string& name) {
        const DescribedValue now = values(*special, name);
        return comparison ? WithChange(now, values(*comparison, name)) : now.Text();
    });
}

// ---- lines ----

void SpecialLines::AppendKey(const std::string& key, const char* separator, const Values& values,
                             const std::string& startingKey) {
    // An empty key stands for "nothing to say", so callers can pass one on without a check.
    if (key.empty()) return;
    TextKey piece = Filled(key, values);
    // The starting text shares the values of the piece and goes before it on the same line.
    if (!startingKey.empty()) piece = TextKey::Format(Language::CombinedTexts, Filled(startingKey, values), piece);
    // Compared as text, since two char pointers would be compared by address. With no lines yet
    // the index is -1, and Join begins a bullet instead.
    if (separator == std::string_view(Language::CombinedTexts))
        return Join(static_cast<int32_t>(_lines.size()) - 1, std::move(piece));
    _lines.emplace_back(separator, std::move(piece));
}

// Without such a line the piece becomes one.
void SpecialLines::Join(int32_t line, TextKey piece) {
    if (line < 0) {
        _lines.emplace_back(Language::BulletPoint, std::move(piece));
    } else {
        // The old line becomes an argument of the new one. Its placeholders are already bound to
        // their own values, so a piece with different values can follow it.
        At(_lines, line) = TextKey::Format(Language::CombinedTexts, At(_lines, line), std::move(piece));
    }
}

// Counts back from the last line: with five lines, 0 means index 4 and 1 means index 3. Without a
// table the text is joined onto that line; with one it is stored under the index and the line
// stays short.
void SpecialLines::AppendExtra(const std::string& key, const Values& values, int32_t linesAbove) {
    const int32_t line = static_cast<int32_t>(_lines.size()) - 1 - linesAbove;
    if (!_extras) return Join(line, Filled(key, values));
    StoreExtra(line, {Language::BulletPoint, Filled(key, values)});
}

// The special of a form is only told behind a button, at the end of the last line's last bullet.
void SpecialLines::AppendFormExtra(const std::string& alternativeFormId) {
    // Without a table there is no button to put it behind, so it is left out and not joined on as
    // in AppendExtra.
    if (!_extras || _lines.empty()) return;
    // One entry of _lines can hold several bullets, so the text is read now to count them. The
    // search starts at 1 to pass over a marker that opens the line: with four entries and a last
    // text of "[*]a[*]b", the index goes from 3 to 4.
    const std::string text = Language::GetText(_lines.back());
    int32_t line = static_cast<int32_t>(_lines.size()) - 1;
    for (size_t at = text.find("[*]", 1); at != std::string::npos; at = text.find("[*]", at + 1)) line++;

    const std::string& specialId = GLH::Resolve(alternativeFormId, _battle.AlternativeForms)->SpecialId;
    // The form's special is described at level 1 with no attack. Its deleter holds the present
    // special, and through it the configuration both are built on.
    const Special ofForm(new CharacterSpecialInstance(*_battle.CharacterSpecials.Item(specialId), _battle, 1, 0),
                         [holdsConfiguration = _special](const CharacterSpecialInstance* special) { delete special; });
    // No table is passed, so the form's own additional texts join its lines. This also ends the
    // recursion: a form inside this form returns at the first check above.
    StoreExtra(line, SpecialDescriptionHelper::GetKey(ofForm));
}

// Two for one line stand one below the other.
void SpecialLines::StoreExtra(int32_t line, TextKey extra) {
    if (const TextKey* first = _extras->TryGetValue(line)) extra = TextKey::Lines({*first, extra});
    _extras->SetItem(line, std::move(extra));
}

// ---- the special itself ----

void SpecialLines::AppendBuffRemoval() {
    if (_config.BuffToRemove == BuffRemovalType::None) return;
    // A chain strike has its own wording, which takes the place of the configured target type.
    const std::string reach = _special->HasSpecialProperty(SpecialProperty::ChainStrike)
                                  ? "chainstrike"
                                  : Language::Lower(_config.BuffToRemoveTargetType);
    AppendKey("specials.clearbuffs." + Language::Lower(_config.BuffToRemove) + "." + reach + "." +
              SpecialDescriptionHelper::GetSideAffectedKey(_config.BuffToRemoveSideAffected));
}

void SpecialLines::AppendDirectEffects() {
    using enum SpecialEffectType;
    std::string subject = SpecialDescriptionHelper::GetSubject(_config.TypeOfTarget, _config.SideAffected);
    // A chain that picks its targets wholly at random changes the wording of each direct effect
    // below, as in "specials.directeffect.damage.all.enemies.random".
    for (const auto& property : _special->Properties) {
        const auto* chain = property->Config.WithAdditionalTargets();
        if (chain && chain->GetIsFullyRandom()) subject += ".random";
    }
    // Only these six kinds have a line here; others are passed over.
    for (const DirectEffect& effect : _config.DirectEffects) {
        if (!GLH::ArrayContains(std::array{Heal, Damage, Revival, AddMana, Armor, EatMinions}, effect.EffectType))
            continue;
        AppendKey("specials.directeffect." + Language::Lower(effect.EffectType) + subject);
    }
    // Continues the last line, so it has to come after the direct effects. The sign picks the
    // wording, and zero writes nothing.
    if (const int32_t increment = _config.ArmorDamageIncrementPerMil; increment != 0) {
        AppendKey(increment < 0 ? "specials.armordamage.decrement" : "specials.armordamage.increment",
                  Language::CombinedTexts);
    }
}

void SpecialLines::AppendManaAndAbsorption() {
    // Absorbing mana takes precedence: a change to the targets' mana is then not told. Absorbing
    // for family members and sharing it out gives "specials.manaabsorb.family.all".
    if (_config.AbsorbMana) {
        AppendKey(std::string("specials.manaabsorb.") +
                  (_config.TargetManaIncrementPerFamilyMemberPerMil != 0 ? "family." : "") +
                  (_config.DistributeAbsorbedMana ? "all" : "single"));
    } else if (_config.TargetManaIncrementPerMil != 0) {
        // With -200, enemies as a group and a chance to miss, this becomes
        // "specials.manamod.decrement.all.enemies.misschance".
        AppendKey(
            (_config.TargetManaIncrementPerMil < 0 ? "specials.manamod.decrement" : "specials.manamod.increment") +
            SpecialDescriptionHelper::GetSubject(_config.TypeOfTarget, _config.SideAffected) +
            (_config.TargetManaIncrementMissChancePerMil > 0 ? ".misschance" : ""));
    }
    if (_config.AbsorbDamagePerMil != 0) {
        AppendKey("specials.damageabsorb." + Language::Lower(_config.AbsorbTargetType) +
                  (_config.AbsorbDamageAsArmor ? ".armor" : "") +
                  (_config.DistributeAbsorbedDamage ? ".distributed" : ""));
    }
}

void SpecialLines::AppendMinion() {
    const MinionConfiguration& minion = *_special->SummonedMinion;
    // Always asks the minion of the described special, but with the level, boss flag and battle
    // configuration of the special at hand. A comparison at a higher level thus shows how the same
    // minion grows.
    const Values values = [&minion](const CharacterSpecialInstance& special, const std::string& name) {
        return minion.GetParameterFormat(name, special.Level, special.IsBoss, special.BattleConfig);
    };
    const std::string summonKey = "specials.minions." + minion.Id + "." +
                                  Language::Lower(_config.SummonedMinionTargetType) + "." +
                                  Language::Lower(_config.SummonedMinionSideAffected);
    AppendKey(summonKey);
    if (minion.PassiveHealStealMultiplierPerMil > 0) AppendKey(summonKey + ".healsteal", Language::BulletPoint, values);
    if (minion.MinionType() == MinionType::Fiends) AppendKey("specials.fiends." + minion.Id);
    // Only the first effect of each of the two types is described. The giving effect goes along so
    // that the key can be chosen for a minion.
    const auto* giving = minion.GetFirstEffectOfType<AddStatusEffectsMinionEffectConfiguration>(_battle);
    if (giving && giving->StatusEffects) AppendStatusEffects(*giving->StatusEffects, {.MinionEffect = giving});
    const auto* damage = minion.GetFirstEffectOfType<DamageMinionEffectConfiguration>(_battle);
    if (damage && damage->AbsorbDamagePerMil > 0) {
        AppendKey("specials.minions." + minion.Id + "." + damage->Id + ".absorbdamage" +
                      (damage->DistributeAbsorbedDamage ? ".distributed" : ""),
                  Language::BulletPoint, values);
    }
}

void SpecialLines::AppendStrongAttack() {
    ElementType element = _config.StrongAttackElement;
    const auto* adaptive =
        _special->GetSpecialProperty<AdaptiveSpecialPropertyInstance>(SpecialProperty::AdaptiveSpecial);
    // A configured element wins, and the adaptive one only fills the gap. It is read now and
    // becomes part of the key, so unlike the numbers it does not change in a key already made.
    if (element == ElementType::None && adaptive) element = adaptive->CurrentStrongElement;
    if (element == ElementType::None) return;
    AppendKey("specials.strongattack." + Language::Lower(element));
    AppendExtra("specials.strongattack.extra", BattleValues);
}

void SpecialLines::AppendMissChance() {
    const int32_t chance = _config.DirectSpecialEffectMissChancePerMil;
    // The sign carries the meaning: 300 is a chance to miss, a negative number means the special
    // cannot miss and brings an explanation, and 0 says nothing. A revival never gets this line.
    if (chance == 0 || _config.MainSpecialEffectType() == SpecialEffectType::Revival) return;
    AppendKey(chance < 0 ? "specials.cantmiss" : "specials.misschance");
    if (chance < 0) AppendExtra("specials.cantmiss.extra");
}

// ---- status effects ----

// Effects that depend on armour go on with the line before them.
SpecialLines::StatusLine SpecialLines::OwnStatusLine() const {
    StatusLine line;
    for (const auto& property : _special->Properties) {
        line.StartingKey.clear();
        const auto* condition =
            dynamic_cast<const ArmorDependentStatusEffectsPropertyConfiguration*>(&property->Config);
        if (!condition) continue;
        const std::string ifArmor = condition->ApplyStatusEffectsIfTargetHasArmor ? ".if_armor" : ".if_no_armor";
        line = {.Separator = Language::CombinedTexts};
        // Checked for each target, the condition belongs to the wording of each effect and becomes
        // a suffix. Checked once for the whole special, it is a text in front, such as
        // "specials.property.armordependentstatuseffects.if_armor.all"; targets other than Single
        // and NearToTarget share the wording for all.
        if (condition->CheckStatusEffectTargetsIndividually) {
            line.Suffix = ifArmor;
        } else {
            const bool isNamed =
                _config.TypeOfTarget == TargetType::Single || _config.TypeOfTarget == TargetType::NearToTarget;
            line.StartingKey = "specials.property.armordependentstatuseffects" + ifArmor + "." +
                               Language::Lower(isNamed ? _config.TypeOfTarget : TargetType::All);
        }
    }
    return line;
}

void SpecialLines::AppendOwnStatusEffects(bool delayed, bool withoutEarthquakeExtra) {
    for (const auto& [id, definition] : _special->StatusEffectsDefinitions) {
        const StatusEffectConfiguration& effect = *_special->StatusEffectsConfig.Item(id);
        // Write calls this once for each value of `delayed`, so an effect is told in exactly one
        // of the two passes. An ElementLink is told in neither.
        if (effect.StatusEffect() == StatusEffectType::ElementLink || effect.HasDelayedStatusEffect() != delayed)
            continue;
        StatusLine line = OwnStatusLine();
        line.SkipsExtra = delayed;
        AppendStatusEffect(*definition, line);
        if (effect.StatusEffect() != StatusEffectType::Earthquake) continue;
        // The empty entry sets the description of an earthquake apart from its effect. It counts
        // as a line, so it shifts the indices of additional texts that follow.
        _lines.emplace_back();
        AppendStatusEffect(*definition, {.Separator = Language::LiteralKey,
                                         .Suffix = line.Suffix + ".description",
                                         .StartingKey = line.StartingKey,
                                         .SkipsExtra = withoutEarthquakeExtra});
    }
}

void SpecialLines::AppendStatusEffects(const std::vector<StatusEffectDefinition>& definitions, const StatusLine& line) {
    for (const StatusEffectDefinition& definition : definitions) AppendStatusEffect(definition, line);
}

void SpecialLines::AppendStatusEffect(const StatusEffectDefinition& definition, const StatusLine& line) {
    const StatusEffectConfiguration& effect = *GLH::Resolve(definition.Id, _battle.StatusEffects);
    const Values values = ValuesOf(effect, definition.Turns);
    std::string key = SpecialDescriptionHelper::GetStatusEffectKey(
        definition, effect, {line.MinionEffect, line.TargetTypeOverride, _special.get()});
    std::string start = line.StartingKey;
    // The wording is looked for from the most exact to the most general. If "K.if_armor" has no
    // text but K has, K is used, with "specials.condition.if_armor" in front where that is
    // written.
    if (Language::HasText(key + line.Suffix)) {
        key += line.Suffix;
    } else {
        // Nobody has written this one: who gets it, or on what condition, stands before what it does to anybody.
        const std::string words = SpecialDescriptionHelper::GetWordsOf(effect, key);
        // The general words do not say who is affected, so the subject is put before them, as in
        // "specials.statuseffect.all.enemies".
        if (words != key) {
            start = "specials.statuseffect" +
                    SpecialDescriptionHelper::GetSubject(line.TargetTypeOverride.value_or(definition.StatusTargetType),
                                                         definition.SideAffected);
        }
        const std::string condition = "specials.condition" + line.Suffix;
        // A condition that has a text replaces the subject chosen above, since there is room for
        // only one starting text.
        if (Language::HasText(condition)) start = condition;
        // With no text at all the full key is kept, so that it is the exact one that turns up as
        // lacking.
        key = Language::HasText(words) ? words : key + line.Suffix;
    }
    AppendKey(key, line.Separator, values, start);
    if (line.SkipsExtra) return;
    // For a revival the addition is the special of the form it returns in. Without such a form
    // there is none, and ExtraKeyOf is not asked.
    if (const auto* revival = dynamic_cast<const ReviveOnDeathStatusConfiguration*>(&effect)) {
        if (revival->HasAlternativeForm()) AppendFormExtra(*revival->AlternativeFormIdAfterDeath);
    } else if (const std::string extraKey = ExtraKeyOf(effect); !extraKey.empty()) {
        AppendExtra(extraKey, values);
    }
}

// Gives an empty string where the effect has no additional text, which the caller takes as a sign
// to add nothing.
std::string SpecialLines::ExtraKeyOf(const StatusEffectConfiguration& effect) const {
    if (!HasExtraDescription(effect.StatusEffect())) return {};
    const std::string key = "statuseffects.extra." + Language::Lower(effect.StatusEffect());
    if (effect.StatusEffect() == StatusEffectType::AccuracyModifier) {
        const int32_t increment = CheckedCast<const NumberStatusConfiguration>(&effect)->Number;
        // Only explained where accuracy is not raised: -300 gets the text, 300 does not. Specials
        // whose id starts with "mutant_" do without it either way.
        return _config.Id.starts_with("mutant_") || increment > 0 ? "" : key;
    }
    if (const auto* immunity = dynamic_cast<const DebuffTypeImmunityStatusConfiguration*>(&effect)) {
        // The configuration decides for each immunity, and the kind of immunity is part of the
        // key, so each kind that sets the flag needs its own text.
        return immunity->HasClearStatusEffectInfoButton ? key + "." + Language::Lower(immunity->Immunity) : "";
    }
    return key;
}

}  // namespace morvik
