/*
 * Implements effects whose harm is spread over turns or held back until the end. The curse of doom
 * splits its damage into a list at construction and looks up the current turn's share. Damage on
 * the last turn strikes when the effect is removed, while delayed damage with mana reduction
 * strikes in its final turn. The earthquake keeps an age that picks the reach, accuracy and damage
 * of its next tremor and moves on after it. Results go to the caller as action records.
 */
#include "rules/battle/characters/status_effects/delayed/delayed_damage.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/common/math_utils.h"

namespace morvik {

MODEL_MEMBERS(CurseOfDoomStatusConfiguration) = {MEMBER(DamageIncrementFactorPerMil)};
MODEL_MEMBERS(DamageOnLastTurnStatusConfiguration) = {MEMBER(DamageOnLastTurn), MEMBER(DamageIncrementPerLevel),
                                                      MEMBER(ArmorDamageIncrementPerMil)};
MODEL_MEMBERS(EarthquakeStatusConfiguration) = {
    MEMBER(Damage),
    MEMBER(DamagePerLevel),
    MEMBER(FirstTurnTargetType),
    MEMBER(FirstTurnAccuracy),
    MEMBER(FirstTurnAccuracyPerLevel),
    MEMBER(SecondTurnDamageModifier),
    MEMBER(SecondTurnDamageModifierPerLevel),
    MEMBER(SecondTurnTargetType),
    MEMBER(SecondTurnAccuracy),
    MEMBER(SecondTurnAccuracyPerLevel),
    MEMBER(ThirdTurnDamageModifier),
    MEMBER(ThirdTurnDamageModifierPerLevel),
    MEMBER(ThirdTurnTargetType),
    MEMBER(ThirdTurnAccuracy),
    MEMBER(ThirdTurnAccuracyPerLevel),
};
MODEL_MEMBERS(DelayedDamageAndManaReductionStatusConfiguration) = {
    MEMBER(Damage), MEMBER(DamagePerLevel), MEMBER(ManaModifierPerMil), MEMBER(ManaModifierPerLevelPerMil)};

void AddDelayedDamageKinds() {
    using enum StatusEffectType;
    AddKind<CurseOfDoomStatusConfiguration, CurseOfDoomStatusInstance>(CurseOfDoom);
    AddKind<DamageOnLastTurnStatusConfiguration, DamageOnLastTurnStatusInstance>(DamageOnLastTurn);
    AddKind<FixedDamageOverTimeStatusConfiguration, FixedWaveDamageStatusInstance>(FixedWaveDamage);
    AddKind<EarthquakeStatusConfiguration, EarthquakeStatusInstance>(Earthquake);
    AddKind<DelayedDamageAndManaReductionStatusConfiguration, DelayedDamageAndManaReductionStatusInstance>(
        DelayedDamageAndManaReduction);
}

// ---- the curse of doom ----

// A turn's damage is weight * (attack * multiplier) / 1000 / the sum of the weights; only the bracket has 32 bits.
CurseOfDoomStatusInstance::CurseOfDoomStatusInstance(const CurseOfDoomStatusConfiguration& configuration,
                                                     const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments) {
    std::vector<int64_t> weights;
    int64_t sum = 0;
    // Every weight after the first is the one before it times the factor. Three turns at 1500 per
    // mil give 1000, 1500 and 2250, with a sum of 4750. A duration of zero leaves both lists
    // empty.
    for (int32_t turn = 0; turn < TurnsDuration; turn++) {
        weights.push_back(turn == 0 ? 1000 : weights.back() * configuration.DamageIncrementFactorPerMil / 1000);
        sum += weights.back();
    }
    const int32_t power = BaseAttack * DamageMultiplierPerMil();
    for (const int64_t weight : weights) {
        // With those weights, an attack of 200 and a multiplier of 3000, the power is 600000 and
        // the shares are 126, 189 and 284. Truncation makes them add up to 599, not 600. The zero
        // test keeps the division valid should a negative factor cancel the sum.
        _distributedDamage.push_back(sum == 0 ? 0 : static_cast<int32_t>(weight * power / 1000 / sum));
    }
}

int32_t CurseOfDoomStatusInstance::CurrentTurnDamage() const {
    // Counts up from 0 as TurnsLeft falls: with a duration of 3, TurnsLeft 3 reads entry 0 and
    // TurnsLeft 1 reads entry 2. Anything outside the list, such as TurnsLeft 0 or more turns left
    // than the duration, deals 0.
    const int32_t turn = TurnsDuration - TurnsLeft;
    return turn >= 0 && turn < std::ssize(_distributedDamage) ? At(_distributedDamage, turn) : 0;
}

void CurseOfDoomStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                            const SpecialActions& actions) {
    DealStatusDamage(*this, battleLogic, character, CurrentTurnDamage(), actions);
}

DescribedValue CurseOfDoomStatusInstance::Describe(std::string_view name) const {
    // The total before it is split, so it can be slightly more than the sum of the truncated
    // shares.
    if (name == "damage") return DescribedValue::Integer(BaseAttack * DamageMultiplierPerMil() / 1000);
    if (name == "damageperturn") return DescribedValue::Integer(CurrentTurnDamage());
    return {};
}

// ---- in the last turn ----

void DamageOnLastTurnStatusInstance::OnRemoveStatusEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                          const StatusEffectInstance*,
                                                          const SpecialActions& sideEffects) {
    // An effect taken away early, with turns still left, does no damage, and neither does one
    // whose bearer is already dead.
    if (TurnsLeft > 0 || !character.IsAlive()) return;
    // When sideEffects tests false, a temporary list is passed in its place. It lives until the
    // end of the statement, so the flag can still be set on the returned record.
    DealStatusDamage(*this, battleLogic, character, DamageOnLastTurn(), sideEffects ? sideEffects : SpecialActions(),
                     Config().ArmorDamageIncrementPerMil)
        .ApplyRemovedStatusEffectsSideEffects = true;
}

DescribedValue DamageOnLastTurnStatusInstance::Describe(std::string_view name) const {
    if (name == "damage") return DescribedValue::Integer(DamageOnLastTurn());
    if (name == "armordamage") {
        // Rounds up, so 25 damage at 150 per mil shows 4, not 3.
        return DescribedValue::Integer(
            MathUtils::IntegerCeilDivision(DamageOnLastTurn() * Config().ArmorDamageIncrementPerMil, 1000));
    }
    return {};
}

void DelayedDamageAndManaReductionStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                              const SpecialActions& actions) {
    // Waits through the earlier turns and acts once TurnsLeft is 1 or lower.
    if (TurnsLeft > 1) return;
    if (character.CurrentMana > 0) {
        // The drain is a share of the maximum mana, not of what is left, and is worked out now,
        // not at construction. The quotient is truncated before it is negated: 10 at 250 per mil
        // takes 2.
        actions.Append(character.AddMana(-(character.MaxMana * ManaModifierPerMil() / 1000), battleLogic, true));
    }
    // Outside the mana test, so a bearer with no mana is still hurt.
    actions.Append(
        character.ApplyInvulnerabilitiesAndDamageFromStatusEffect(battleLogic, Damage(), {.StatusEffectId = Id()}));
}

DescribedValue DelayedDamageAndManaReductionStatusInstance::Describe(std::string_view name) const {
    if (name == "damage") return DescribedValue::Integer(Damage());
    if (name == "manamodifier") return DescribedValue::Percent(ManaModifierPerMil());
    return {};
}

// ---- the earthquake ----

EarthquakeStatusInstance::EarthquakeStatusInstance(const EarthquakeStatusConfiguration& configuration,
                                                   const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments), _specialId(arguments.SpecialId) {
    // The cast gives null both when there was no previous instance and when it was of another
    // class; the age then keeps its initial value.
    const auto* previous = dynamic_cast<const EarthquakeStatusInstance*>(arguments.PreviousInstance);
    if (previous && previous->Caster != Caster) AgeInTurns = previous->AgeInTurns;
}

// Ages 1 and 2 select the second and third turn; any other age, including 3 and above, falls
// through to the first turn's values.
EarthquakeStatusInstance::Tremor EarthquakeStatusInstance::TremorAt(int32_t age) const {
    const EarthquakeStatusConfiguration& quake = Config();
    const int32_t damage = AtLevel(quake.Damage, quake.DamagePerLevel);
    const auto modified = [&](int32_t modifier, int32_t perLevel) {
        // Later tremors scale the level's base damage and round up: 101 at 500 per mil gives 51.
        return MathUtils::IntegerCeilDivision(damage * AtLevel(modifier, perLevel), 1000);
    };
    if (age == 1) {
        return {quake.SecondTurnTargetType, AtLevel(quake.SecondTurnAccuracy, quake.SecondTurnAccuracyPerLevel),
                modified(quake.SecondTurnDamageModifier, quake.SecondTurnDamageModifierPerLevel)};
    }
    if (age == 2) {
        return {quake.ThirdTurnTargetType, AtLevel(quake.ThirdTurnAccuracy, quake.ThirdTurnAccuracyPerLevel),
                modified(quake.ThirdTurnDamageModifier, quake.ThirdTurnDamageModifierPerLevel)};
    }
    return {quake.FirstTurnTargetType, AtLevel(quake.FirstTurnAccuracy, quake.FirstTurnAccuracyPerLevel), damage};
}

// One draw decides for all targets.
void EarthquakeStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                           const SpecialActions& actions) {
    // Read before the age moves on at the end, so a new quake with age 0 starts with the first
    // turn's values.
    const Tremor tremor = TremorAt(AgeInTurns);
    const bool hits = battleLogic.Random.NextBool(tremor.AccuracyPerMil);
    // Looked up even on a miss, because the miss is reported for each target.
    const CharacterList targets =
        battleLogic.GetTargets(tremor.Reach, character.IsEnemy(), character.Index,
                               BattleLogic::ActualSideAffected(character, SideAffectedType::Heroes),
                               SpecialEffectType::Damage, Caster, {.FilterBySpecialMainEffectType = true});
    if (hits) {
        Shake(battleLogic, targets, tremor.Damage, actions);
    } else {
        for (CharacterInstance* target : targets) {
            actions.Add(battleLogic.GetNewSpecialActionIndex(), *target, AttackNotificationType::Missed)
                .StatusEffectConfigId = Id();
        }
    }
    // Advances after a miss as well, so a failed first tremor is still followed by the second
    // turn's values.
    AgeInTurns++;
}

void EarthquakeStatusInstance::Shake(BattleLogic& battleLogic, const CharacterList& targets, int32_t damage,
                                     const SpecialActions& actions) const {
    // Collected before anyone is hit, so that every record carries the full list, including
    // targets whose turn is still to come.
    std::vector<int32_t> indexes;
    for (const CharacterInstance* target : targets) indexes.push_back(target->Index);
    for (CharacterInstance* target : targets) {
        // This call deals the damage. Its own record is not appended; the results are copied into
        // one that also names all the targets.
        const SpecialAction hit = target->ApplyInvulnerabilitiesAndDamageFromStatusEffect(
            battleLogic, damage, {.ShouldAvoidDamageModifier = true});
        auto& record = actions.Add<StatusEffectWithMultipleTargetsSpecialActionInfo>(
            battleLogic.GetNewSpecialActionIndex(), *target, SpecialEffectType::Damage, indexes);
        record.HealthPoints = hit->HealthPoints;
        record.ArmorPoints = hit->ArmorPoints;
        record.SideEffects = hit->SideEffects;
        // The id, animation and source are filled in here because the new record is built from
        // scratch.
        record.StatusEffectConfigId = Id();
        record.AttackNotification = AttackNotificationType::CustomAttack;
        record.CustomAnimationId = _specialId;
        record.Source = Caster;
    }
}

DescribedValue EarthquakeStatusInstance::Describe(std::string_view name) const {
    int32_t age = 0;
    // Must be std::string, as two string literals cannot be joined with +. The position in the
    // list is the age, so "secondturndamage" reads TremorAt(1), whatever age the quake has
    // reached.
    for (const std::string turn : {"firstturn", "secondturn", "thirdturn"}) {
        if (name == turn + "damage") return DescribedValue::Integer(TremorAt(age).Damage);
        if (name == turn + "accuracy") return DescribedValue::Change(TremorAt(age).AccuracyPerMil);
        age++;
    }
    return {};
}

}  // namespace morvik
