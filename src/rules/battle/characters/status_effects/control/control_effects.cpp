/*
 * Registers the control status effects and carries out the two that act on their bearer here,
 * shock and spell slay. Both deal damage through the character, then put a record stamped with the
 * effect's id into the caller's action list. Spell slay works from amounts fixed when it was
 * built, while shock asks for its damage at the moment it is applied. The Describe overrides look
 * up a value by name, with the numbers taken from the same level functions the effects use.
 */
#include "rules/battle/characters/status_effects/control/control_effects.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"

namespace morvik {

MODEL_MEMBERS(ShockStatusConfiguration) = {MEMBER(Damage), MEMBER(DamageIncrementPerLevel)};
MODEL_MEMBERS(BerserkStatusConfiguration) = {MEMBER(AttackMultiplierPerMil),
                                             MEMBER(AttackMultiplierIncrementPerHitPerMil), MEMBER(MaxNumberOfHits),
                                             MEMBER(AttackMultiplierPerLevelPerMil)};
MODEL_MEMBERS(SpellSlayStatusConfiguration) = {MEMBER(ManaReductionPerMil), MEMBER(ManaReductionPerLevelPerMil),
                                               MEMBER(DamageMultiplierPerMil), MEMBER(DamageMultiplierPerLevelPerMil)};

void AddControlKinds() {
    AddMarkerKind(StatusEffectType::Paralyze);
    AddMarkerKind(StatusEffectType::Silence);
    AddMarkerKind(StatusEffectType::Taunt);
    AddMarkerKind(StatusEffectType::Possession);
    AddMarkerKind(StatusEffectType::ManaFreeze);
    AddMarkerKind(StatusEffectType::Charge);
    // Track needs an instance class for its block list but has no numbers of its own, so it takes
    // the base configuration.
    AddKind<StatusEffectConfiguration, TrackStatusInstance>(StatusEffectType::Track);
    AddKind<ShockStatusConfiguration, ShockStatusInstance>(StatusEffectType::Shock);
    AddKind<BerserkStatusConfiguration, BerserkStatusInstance>(StatusEffectType::Berserk);
    AddKind<SpellSlayStatusConfiguration, SpellSlayStatusInstance>(StatusEffectType::SpellSlay);
}

DescribedValue ShockStatusInstance::Describe(std::string_view name) const {
    if (name == "damage") return DescribedValue::Integer(Damage());
    // An unknown name gives an empty value; the comparison is exact, so names must be lower case.
    return {};
}

void ShockStatusInstance::Apply(CharacterInstance& character, const SpecialActions& specialActions,
                                BattleLogic& battleLogic) const {
    SpecialAction record = character.ApplyInvulnerabilitiesAndDamageFromStatusEffect(battleLogic, Damage());
    // The id has to be written before the record is moved into the list, as it must not be used
    // afterwards.
    record->StatusEffectConfigId = Id();
    specialActions.Append(std::move(record));
}

DescribedValue BerserkStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Change(AttackMultiplierPerMil());
    if (name == "change") return DescribedValue::Percent(Config().AttackMultiplierIncrementPerHitPerMil);
    if (name == "maxattack") return DescribedValue::Change(MaxAttackMultiplierPerMil());
    return {};
}

DescribedValue SpellSlayStatusInstance::Describe(std::string_view name) const {
    if (name == "manareduction") return DescribedValue::Percent(ManaReductionPerMil());
    if (name == "damage") return DescribedValue::Percent(DamageMultiplierPerMil());
    return {};
}

// The base is built before the members, so the level functions can already be used here. Division
// truncates: 10 maximum mana at 250 per mil gives a drain of 2, and an attack of 400 at 1500 per
// mil gives 600 damage.
SpellSlayStatusInstance::SpellSlayStatusInstance(const SpellSlayStatusConfiguration& configuration,
                                                 const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments),
      _manaReduction(arguments.MaxMana * ManaReductionPerMil() / 1000),
      _damage(BaseAttack * DamageMultiplierPerMil() / 1000) {}

void SpellSlayStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                          const SpecialActions& actions) {
    // The index is requested before any check, so one is taken even when the bearer's mana is not
    // full.
    ApplySpellSlay(battleLogic.GetNewSpecialActionIndex(), character, actions, battleLogic);
}

void SpellSlayStatusInstance::ApplySpellSlay(int32_t index, CharacterInstance& character,
                                             const SpecialActions& specialActions, BattleLogic& battleLogic) const {
    if (!character.HasSpecialPower() || character.CurrentMana < character.MaxMana) return;
    // Resistance spares the bearer the drain alone; the damage below still follows.
    if (!character.HasMinionThatCanResistManaDrain() &&
        !character.HasStatusEffect(StatusEffectType::ResistManaEffects)) {
        // The record shows the change that AddMana reports, not the amount asked for.
        const int32_t mana = character.AddMana(-_manaReduction, battleLogic)->ManaPoints;
        specialActions.Add(index, character, SpecialEffectType::AddMana, 0, 0, mana).StatusEffectConfigId = Id();
    }
    const SpecialActions sideEffects;
    auto notification = AttackNotificationType::None;
    const int32_t damage = BattleLogic::ApplyDamageInvulnerabilitiesIfNeeded(character, _damage, notification);
    // The hit gets a list of its own, which is then hung on the damage record instead of going
    // straight into the caller's list.
    const HitResult hit = character.Hit(battleLogic, damage, sideEffects);
    // Shares its index with the mana record above.
    auto& record = specialActions.Add(index, character, SpecialEffectType::Damage, hit.HealthDamage, hit.ArmorDamage);
    record.StatusEffectConfigId = Id();
    record.SideEffects = sideEffects;
}

}  // namespace morvik
