/*
 * Carries out the effects that accompany a special: summoning a minion, giving mana to allies,
 * healing the caster, and a special effect that strikes later. The first three run through Apply
 * with the caster and append their results to the action list of that special. The delayed one
 * runs through ApplyEffect and waits for its last turn. Bonuses for family members are computed by
 * the same methods for battle and for texts, so the two agree for the same count.
 */
#include "rules/battle/characters/status_effects/specials/cast_effects.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"

namespace morvik {

MODEL_MEMBERS(SpecialSupportAttackStatusConfiguration) = {MEMBER(SupportChancePerMil),
                                                          MEMBER(SupportChancePerLevelPerMil)};
MODEL_MEMBERS(SummonMinionOnSpecialStatusConfiguration) = {MEMBER(MinionId),
                                                           MEMBER(MinionHealthIncrementPerFamilyMemberPerMil),
                                                           MEMBER(MinionPowerIncrementPerFamilyMemberPerMil)};
MODEL_MEMBERS(AllyManaBoostOnSpecialStatusConfiguration) = {MEMBER(ManaIncrementPerMil),
                                                            MEMBER(ManaIncrementPerFamilyMemberPerMil)};
MODEL_MEMBERS(HealOnSpecialStatusConfiguration) = {MEMBER(HealingPerMil), MEMBER(HealingPerLevelPerMil)};
MODEL_MEMBERS(DelayedActionStatusConfiguration) = {
    MEMBER(PowerMultiplierPerMil), MEMBER(PowerMultiplierIncrementPerLevelPerMil), MEMBER(SpecialEffect)};

void AddCastEffectKinds() {
    AddKind<SpecialSupportAttackStatusConfiguration, SpecialSupportAttackStatusInstance>(
        StatusEffectType::SpecialSupportAttack);
    // Attack and revenge share their classes and stored members; nothing but the status type tells
    // them apart here.
    AddKind<SpecialSupportAttackStatusConfiguration, SpecialSupportAttackStatusInstance>(
        StatusEffectType::SpecialSupportRevenge);
    AddKind<SummonMinionOnSpecialStatusConfiguration, SummonMinionOnSpecialStatusInstance>(
        StatusEffectType::SummonMinionOnSpecial);
    AddKind<AllyManaBoostOnSpecialStatusConfiguration, AllyManaBoostOnSpecialStatusInstance>(
        StatusEffectType::AllyManaBoostOnSpecial);
    AddKind<HealOnSpecialStatusConfiguration, HealOnSpecialStatusInstance>(StatusEffectType::HealOnSpecial);
    AddKind<DelayedActionStatusConfiguration, DelayedActionStatusInstance>(StatusEffectType::DelayedAction);
}

DescribedValue SpecialSupportAttackStatusInstance::Describe(std::string_view name) const {
    if (name == "supportchance") return DescribedValue::Increment(SupportChancePerMil());
    return {};
}

// Adds up the bonuses of the caster's families before summoning: with families of 3 and 2 members,
// the increments for 3 and for 2 are summed. A character who shares two families with the caster
// therefore counts in both.
void SummonMinionOnSpecialStatusInstance::Apply(CharacterInstance& caster, const SpecialActions& specialActions,
                                                BattleLogic& battleLogic) const {
    // The result is dereferenced at once, so MinionId must name an entry of the configured
    // minions.
    const MinionConfiguration& minion = *GLH::Resolve(MinionId(), battleLogic.BattleConfig().Minions);
    SummonOptions options;
    for (const std::string& family : caster.Families()) {
        const int32_t members = caster.GetFamilyMemberCount(family);
        options.BonusHealthIncrementPerMil += GetMinionHealthIncrement(members);
        options.BonusPowerIncrementPerMil += GetMinionPowerIncrement(members);
    }
    battleLogic.SummonMinion(caster, caster, minion, specialActions, options);
}

// Takes one member count from the caller, where Apply goes through the caster's families. The
// battle configuration is needed because the minion's own base values are part of the shown
// totals.
std::string SummonMinionOnSpecialStatusInstance::GetTextParameter(std::string_view name, int32_t familyMembers,
                                                                  const BattleConfiguration& battleConfig) const {
    const MinionConfiguration& minion = *GLH::Resolve(MinionId(), battleConfig.Minions);
    const auto percent = [](int32_t perMil) { return FormatValue(ValueFormat::Percent, perMil); };
    if (name == "minionhealth") return percent(minion.HealthPercentPerMil + GetMinionHealthIncrement(familyMembers));
    // Asks for the increment at a count of two instead of reading the stored field, so the text
    // follows the same rule as the summoning.
    if (name == "minionhealthpermember") return percent(GetMinionHealthIncrement(2));
    if (name == "minionattack") {
        const auto* damage = minion.GetFirstEffectOfType<DamageMinionEffectConfiguration>(battleConfig);
        // A minion without a damage effect counts with a base of 0, so the text then shows the
        // increment alone.
        return percent((damage ? damage->AttackPerMil : 0) + GetMinionPowerIncrement(familyMembers));
    }
    if (name == "minionattackpermember") return percent(GetMinionPowerIncrement(2));
    return GetTextParameter(name);
}

void AllyManaBoostOnSpecialStatusInstance::Apply(CharacterInstance& caster, const SpecialActions& specialActions,
                                                 BattleLogic& battleLogic) const {
    // Counted once before the loop, since it depends on the caster and not on the ally; families
    // of 3 and 2 members give 5.
    const int32_t members =
        GLH::Sum(caster.Families(), [&](const std::string& family) { return caster.GetFamilyMemberCount(family); });
    for (CharacterInstance* ally : battleLogic.GetAllies(caster)) {
        // The dead, ghosts and the caster himself get no mana.
        if (!ally->IsAlive() || ally->IsGhost() || ally == &caster) continue;
        // Based on the maximum of the ally who receives it and rounded up: 75 per mil of 130 is
        // 9.75, so he gets 10.
        const int32_t mana = MathUtils::IntegerCeilDivision(ally->MaxMana * GetTotalManaIncrementPerMil(members), 1000);
        SpecialAction record = ally->AddMana(mana, battleLogic);
        // Must be set before the record is moved into the list.
        record->ShouldAvoidEffectAnimation = true;
        specialActions.Append(std::move(record));
    }
}

std::string AllyManaBoostOnSpecialStatusInstance::GetTextParameter(std::string_view name, int32_t familyMembers) const {
    if (name == "mana") return FormatValue(ValueFormat::Percent, GetTotalManaIncrementPerMil(familyMembers));
    if (name == "manaperfamilymember") {
        return FormatValue(ValueFormat::Percent, Config().ManaIncrementPerFamilyMemberPerMil);
    }
    return GetTextParameter(name);
}

DescribedValue HealOnSpecialStatusInstance::Describe(std::string_view name) const {
    if (name == "health") return DescribedValue::Percent(HealingPerMil());
    return {};
}

void HealOnSpecialStatusInstance::Apply(CharacterInstance& caster, const SpecialActions& specialActions,
                                        BattleLogic& battleLogic) const {
    // Multiplies before dividing, so that small shares are not lost, and rounds down: 150 per mil
    // of 1234 is 185.
    specialActions.Append(caster.Heal(caster.MaxHealth * HealingPerMil() / 1000, battleLogic));
}

// Strikes the stored targets with the bearer's power, not with that of some other caster.
void DelayedActionStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                              const SpecialActions& actions) {
    // With 3 or 2 turns left the call does nothing; with 1 it strikes. A longer duration therefore
    // means a longer delay, not more strikes.
    if (TurnsLeft > 1) return;
    for (CharacterInstance* target : _targets) {
        // The cast needs a special to refer to; if the bearer has none, the loop ends without
        // striking the remaining targets.
        CharacterSpecialInstance* special = character.GetSpecial();
        if (!special) return;
        // Built anew for each target, so nothing kept in the cast carries over from one to the
        // next.
        UseSpecialInfo cast(*special, character);
        // Const does not keep it empty: entries can be added through a const SpecialActions, as is
        // done with actions below.
        const SpecialActions sideEffects;
        auto notification = AttackNotificationType::None;
        // Has to run before the record is made, which takes its damage from hit. Each target is
        // struck as a main target.
        const HitResult hit =
            character.ApplySpecialEffect(cast, SpecialEffect(), PowerMultiplierPerMil(), *target, sideEffects,
                                         battleLogic, notification, {.IsMainTarget = true});
        auto& record = actions.Add(battleLogic.GetNewSpecialActionIndex(), *target, SpecialEffect(), hit.HealthDamage,
                                   hit.ArmorDamage, 0, true);
        // Keeps what the strike set off under its own record, apart from the strikes on other
        // targets.
        record.SideEffects = sideEffects;
        record.AttackNotification = notification;
        record.StatusEffectConfigId = Id();
    }
}

}  // namespace morvik
