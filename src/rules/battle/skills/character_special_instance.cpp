/*
 * Binds the configuration of a special to one caster, with level and attack, and answers what its
 * powers, chances and described values are there. The constructor resolves ids to configuration
 * objects once; the numbers are worked out from the configuration whenever they are asked for.
 * Named parameters for descriptions are sought in the special itself, then in its minions, then in
 * its properties, and the first answer wins. The object holds plain pointers to configuration
 * objects it does not own, so these have to outlive it.
 */
#include "rules/battle/skills/character_special_instance.h"

#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// The minion that a status effect brings, or none.
const std::string* MinionIdOf(const StatusEffectConfiguration& effect) {
    // The type of the effect tells its concrete class, which makes the casts valid. Another effect
    // that brings a minion needs its own case here, or its minion will be missing from the
    // descriptions. The pointer leads into the configuration and is no copy.
    switch (effect.StatusEffect()) {
        case StatusEffectType::LuckyNine:
            return &CheckedCast<const LuckyNineStatusConfiguration>(&effect)->SummonedMinionPerDodgedSpecial;
        case StatusEffectType::SummonMinionOnSpecial:
            return &CheckedCast<const SummonMinionOnSpecialStatusConfiguration>(&effect)->MinionId;
        default: return nullptr;
    }
}

}  // namespace

CharacterSpecialInstance::CharacterSpecialInstance(const CharacterSpecialConfiguration& configuration,
                                                   const BattleConfiguration& battleConfiguration, int32_t level,
                                                   int32_t characterAttack, bool isBoss, bool isMindlessSpecial)
    : Configuration(configuration),
      BattleConfig(battleConfiguration),
      Level(level),
      IsBoss(isBoss),
      IsMindlessSpecial(isMindlessSpecial),
      CharacterAttack(characterAttack) {
    // The three checks guard optionals that the steps dereference. Properties come last because
    // CreateInstance is handed this very object, which by then has its status effects and its
    // minion.
    if (configuration.HasStatusEffect()) ResolveStatusEffects();
    if (configuration.HasMinion()) SummonedMinion = BattleConfig.Minions.Item(*configuration.SummonedMinionId).get();
    if (configuration.HasProperty()) CreateProperties();
}

void CharacterSpecialInstance::ResolveStatusEffects() {
    for (const StatusEffectDefinition& definition : *Configuration.StatusEffects) {
        const StatusEffectConfiguration& effect = *BattleConfig.StatusEffects.Item(definition.Id);
        // Both maps have the same keys: one leads to the shared configuration of the effect, the
        // other to what this special sets for it, such as turns and miss chance. Lookups take an
        // id from one and use it in the other.
        StatusEffectsConfig.Add(definition.Id, &effect);
        StatusEffectsDefinitions.Add(definition.Id, &definition);
        const std::string* minionId = MinionIdOf(effect);
        // The first status effect with a minion wins; later ones do not replace it.
        if (minionId && !MinionFromStatusEffect) MinionFromStatusEffect = BattleConfig.Minions.Item(*minionId).get();
    }
}

void CharacterSpecialInstance::CreateProperties() {
    for (const std::string& id : *Configuration.PropertyIds) {
        Properties.push_back(GLH::Resolve(id, BattleConfig.SpecialProperties)->CreateInstance(*this));
    }
    for (const auto& property : Properties) {
        const std::string_view minionId = property->DescribedMinionId();
        // Here a later property replaces the minion of an earlier one, unlike with status effects.
        if (!minionId.empty()) MinionFromProperty = BattleConfig.Minions.Item(minionId).get();
        // SummonMinionPerKill ends the search, so its minion stands whatever follows. If the
        // properties name minions a, b and c and the second is of this kind, b is kept; without
        // such a kind it would be c.
        if (property->PropertyType() == SpecialProperty::SummonMinionPerKill) break;
    }
}

// Base and increment are combined at each call and nothing is cached. The next getters work the
// same way, each with its own pair of values.
int32_t CharacterSpecialInstance::DirectSpecialEffectMissChancePerMil() const {
    return ValueAtLevel(Configuration.DirectSpecialEffectMissChancePerMil,
                        Configuration.DirectSpecialEffectMissChancePerLevelPerMil, Level);
}

int32_t CharacterSpecialInstance::TargetManaIncrementPerMil() const {
    return ValueAtLevel(Configuration.TargetManaIncrementPerMil, Configuration.TargetManaIncrementPerLevelPerMil,
                        Level);
}

int32_t CharacterSpecialInstance::TargetManaIncrementMissChancePerMil() const {
    return ValueAtLevel(Configuration.TargetManaIncrementMissChancePerMil,
                        Configuration.TargetManaIncrementMissChancePerLevelPerMil, Level);
}

int32_t CharacterSpecialInstance::AbsorbDamagePerMil() const {
    return ValueAtLevel(Configuration.AbsorbDamagePerMil, Configuration.AbsorbDamagePerLevelPerMil, Level);
}

int32_t CharacterSpecialInstance::ArmorDamageIncrementPerMil() const {
    return ValueAtLevel(Configuration.ArmorDamageIncrementPerMil, Configuration.ArmorDamageIncrementPerLevelPerMil,
                        Level);
}

int32_t CharacterSpecialInstance::GetSpecialEffectPowerMultiplierPerMil(SpecialEffectType effectType) const {
    return Configuration.GetEffectPowerMultiplierPerMil(effectType, Level);
}

// These kinds count as chain strikes alike. A new kind that behaves so must be added here, since
// nothing in the property itself is asked.
bool CharacterSpecialInstance::HasChainStrikeProperty() const {
    return HasSpecialProperty(SpecialProperty::ChainStrike) ||
           HasSpecialProperty(SpecialProperty::ChainReviveWithSecondaryEffect) ||
           HasSpecialProperty(SpecialProperty::IncreasingDamageChainStrike) ||
           HasSpecialProperty(SpecialProperty::SpreadToxic);
}

// One source is enough: the special's own element or any of its properties.
bool CharacterSpecialInstance::IsStrongAgainstElement(ElementType element) const {
    return element == StrongAttackElement() ||
           GLH::Any(Properties, [&](const auto& property) { return property->IsStrongAgainstElement(element); });
}

const StatusEffectDefinition* CharacterSpecialInstance::GetStatusEffectDefinitionOfType(StatusEffectType type) const {
    // Searches by type, though the maps are keyed by id. If two effects share the type, the first
    // in the order of the map is returned; null means there is none.
    for (const auto& [id, effect] : StatusEffectsConfig) {
        if (effect->StatusEffect() == type) return StatusEffectsDefinitions.Item(id);
    }
    return nullptr;
}

// An empty value means that the name is not the special's own, and GetParameterFormat then asks
// the minions and properties.
DescribedValue CharacterSpecialInstance::OwnParameter(std::string_view name) const {
    const auto power = [this](SpecialEffectType type) { return GetSpecialEffectPowerMultiplierPerMil(type); };
    const int32_t mana = TargetManaIncrementPerMil();
    const int32_t missChance = DirectSpecialEffectMissChancePerMil();
    if (name == "damage") return DescribedValue::Percent(power(SpecialEffectType::Damage));
    if (name == "revivalhealth") return DescribedValue::Percent(power(SpecialEffectType::Revival));
    // Healing and armor are shown as whole numbers, and the integer division drops the rest: a
    // power of 2500 becomes 2.
    if (name == "health") return DescribedValue::Integer(power(SpecialEffectType::Heal) / 1000);
    if (name == "armor") return DescribedValue::Integer(power(SpecialEffectType::Armor) / 1000);
    // The sign is turned because a drain is stored as a negative increment: -200 is described as
    // 200. The next name, for specials that give mana, keeps the sign.
    if (name == "mana") return DescribedValue::Percent(-mana);
    if (name == "manaincrement") return DescribedValue::Percent(mana);
    for (int32_t members = 2; members <= 5; members++) {
        if (name != std::to_string(members) + "membersmana") continue;
        // The first member is covered by the plain increment. For "3membersmana" with -100 and -50
        // per member this is -(-100 + 2 * -50) = 200. Names for other counts than 2 to 5 fall
        // through.
        return DescribedValue::Percent(-(mana + (members - 1) * TargetManaIncrementPerFamilyMemberPerMil()));
    }
    if (name == "manachance") return DescribedValue::Percent(1000 - TargetManaIncrementMissChancePerMil());
    if (name == "misschance") return DescribedValue::Percent(missChance);
    // Without a miss chance the name is left unanswered, so that a minion or a property can supply
    // its own accuracy. Lifesteal does the same when the special absorbs no damage.
    if (name == "accuracy" && missChance != 0) return DescribedValue::Percent(1000 - missChance);
    if (name == "lifesteal" && AbsorbDamagePerMil() > 0) return DescribedValue::Percent(AbsorbDamagePerMil());
    if (name == "armordamage") return DescribedValue::Percent(ArmorDamageIncrementPerMil());
    return {};
}

DescribedValue CharacterSpecialInstance::GetParameterFormat(std::string_view name) const {
    if (DescribedValue own = OwnParameter(name)) return own;
    // The order sets the priority: the special's own minion, then that of a status effect, then
    // that of a property. Any of them may be null.
    for (const MinionConfiguration* minion : {SummonedMinion, MinionFromStatusEffect, MinionFromProperty}) {
        if (!minion) continue;
        if (DescribedValue value = minion->GetParameterFormat(name, Level, IsBoss, BattleConfig)) return value;
    }
    for (const auto& property : Properties) {
        DescribedValue value = property->GetParameterFormat(name);
        // Either a number or a text counts as an answer, so a property that returns just a text,
        // with a Value of 0, is not passed over.
        if (value.Value != 0 || !value.Text().empty()) return value;
    }
    return {};
}

DescribedValue CharacterSpecialInstance::GetStatusEffectValueFormat(const std::string& statusEffectId,
                                                                    std::string_view name) const {
    // The id must be one that ResolveStatusEffects has stored, as both lookups are dereferenced at
    // once.
    const StatusEffectDefinition& definition = *StatusEffectsDefinitions.Item(statusEffectId);
    return GetStatusEffectValueFormat(*StatusEffectsConfig.Item(statusEffectId), name, definition.Turns,
                                      definition.MissChancePerMil);
}

DescribedValue CharacterSpecialInstance::GetStatusEffectValueFormat(const StatusEffectConfiguration& statusEffectConfig,
                                                                    std::string_view name, int32_t turns,
                                                                    int32_t missChancePerMil) const {
    // A temporary instance, made to format its values and never added to a character, which is why
    // it has no target. It carries the level, attack and boss flag of this caster, so the
    // description shows the numbers this caster would get.
    const auto effect = statusEffectConfig.CreateInstance({
        .Level = Level,
        .BaseAttack = CharacterAttack,
        .TurnsDuration = turns,
        .CastedByAlly = true,
        .MissChancePerMil = missChancePerMil,
        .MaxMana = -1,
        .BattleConfig = &BattleConfig,
        .IsBoss = IsBoss,
    });
    return Present(effect).GetStatusEffectValueFormat(name, IsBoss);
}

}  // namespace morvik
