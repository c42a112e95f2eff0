/*
 * Works out and deals the damage that status effects do to their bearers turn by turn. For most
 * kinds the shared ApplyEffect asks the virtual DamagePerTurn for the amount and passes it to
 * DealStatusDamage, which lets the character take it and appends the record. Kinds that grow keep
 * their amount in the instance and carry it over from the previous instance on a renewal, or from
 * the original when an effect is returned. Shares are per mil in whole numbers, multiplied before
 * the division by 1000, so fractions are cut off.
 */
#include "rules/battle/characters/status_effects/over_time/damage_over_time.h"

#include <algorithm>
#include <utility>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"

namespace morvik {

MODEL_MEMBERS(FixedDamageOverTimeStatusConfiguration) = {MEMBER(DamagePerTurn), MEMBER(DamageIncrementPerLevel)};
// The same two fields as above, but in a class of its own, because its base brings the MaxLevelCap
// that the instance's constructor applies.
MODEL_MEMBERS(FixedBleedingStatusConfiguration) = {MEMBER(DamagePerTurn), MEMBER(DamageIncrementPerLevel)};
MODEL_MEMBERS(ScalingDamageOverTimeStatusConfiguration) = {MEMBER(DamageMultiplierPerMil),
                                                           MEMBER(DamageMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(MaxHealthBasedBurnStatusConfiguration) = {MEMBER(DamagePerTurn), MEMBER(MaxHealthFractionAsDamagePerMil)};
// The basic damage and its step per level are inherited from
// FixedDamageOverTimeStatusConfiguration, whose own table lists them. The same goes for
// UnnaturalPact below.
MODEL_MEMBERS(BloodPoisoningStatusConfiguration) = {MEMBER(ExtraDamagePerTurn), MEMBER(MaxExtraDamagePerTurn)};
MODEL_MEMBERS(TalentBleedStatusConfiguration) = {MEMBER(NormalDamagePercentagePerMil)};
MODEL_MEMBERS(HealthDecayStatusConfiguration) = {MEMBER(MaxHealthDecayPerMil), MEMBER(MaxHealthDecayPerTurnPerMil)};
MODEL_MEMBERS(HaemorrhageStatusConfiguration) = {MEMBER(DamagePerTurn), MEMBER(DamagePerTurnPerLevel),
                                                 MEMBER(DamageOnExistingBleedPerMil),
                                                 MEMBER(DamageOnExistingBleedPerLevelPerMil)};
MODEL_MEMBERS(UnnaturalPactStatusEffectConfiguration) = {MEMBER(DamageIncrementPerDeadAlly),
                                                         MEMBER(DamageIncrementPerDeadAllyPerLevel)};

// Types that share both classes differ in nothing but their type, so a change to such a class
// reaches them all.
void AddDamageOverTimeKinds() {
    using enum StatusEffectType;
    for (const auto type : {FixedPoison, Toxic}) {
        AddKind<FixedDamageOverTimeStatusConfiguration, FixedPoisonStatusInstance>(type);
    }
    for (const auto type : {ScalingPoison, ScalingBurn, ScalingBleeding, SandCurse}) {
        AddKind<ScalingDamageOverTimeStatusConfiguration, ScalingDamageOverTimeStatusInstance>(type);
    }
    AddKind<FixedDamageOverTimeStatusConfiguration, FixedDamageOverTimeStatusInstance>(FixedBurn);
    // Blaze loads the same data as FixedBurn; only the instance class makes it spread.
    AddKind<FixedDamageOverTimeStatusConfiguration, BlazeStatusInstance>(Blaze);
    AddKind<FixedBleedingStatusConfiguration, FixedBleedingStatusInstance>(FixedBleeding);
    AddKind<MaxHealthBasedBurnStatusConfiguration, MaxHealthBasedBurnStatusInstance>(MaxHealthBasedBurn);
    AddKind<BloodPoisoningStatusConfiguration, BloodPoisoningStatusInstance>(BloodPoisoning);
    AddKind<TalentBleedStatusConfiguration, TalentBleedStatusInstance>(TalentBleed);
    AddKind<HealthDecayStatusConfiguration, HealthDecayStatusInstance>(HealthDecay);
    AddKind<HaemorrhageStatusConfiguration, HaemorrhageStatusInstance>(Haemorrhage);
    AddKind<UnnaturalPactStatusEffectConfiguration, UnnaturalPactStatusInstance>(UnnaturalPact);
    AddMarkerKind(ReverseDotDamage);
}

// Returns the record it has just appended, so that a caller can go on from what was really taken
// instead of what was asked for, as UnnaturalPactStatusInstance does. The reference is to the
// record itself, not a copy, and should be read at once rather than kept.
SpecialActionInfo& DealStatusDamage(const StatusEffectInstance& effect, BattleLogic& battleLogic,
                                    CharacterInstance& character, int32_t damage, const SpecialActions& actions,
                                    int32_t armorDamageIncrementPerMil) {
    const SpecialAction record = character.ApplyInvulnerabilitiesAndDamageFromStatusEffect(
        battleLogic, damage,
        {.ArmorDamageIncrementPerMil = armorDamageIncrementPerMil,
         .IsItemEffect = effect.IsItemEffect && effect.StatusEffect() == StatusEffectType::FixedBurn});
    record->StatusEffectConfigId = effect.Id();
    actions.Append(record);
    return *record;
}

void DamageOverTimeStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                               const SpecialActions& actions) {
    DealStatusDamage(*this, battleLogic, character, DamagePerTurn(), actions);
}

// "damage" covers the whole duration, not what is left: at 30 a turn for 4 turns it stays 120,
// while Strength with 2 turns left is 60.
DescribedValue DamageOverTimeStatusInstance::Describe(std::string_view name) const {
    if (name == "damage") return DescribedValue::Integer(TotalDamage());
    if (name == "damageperturn") return DescribedValue::Integer(DamagePerTurn());
    return {};
}

// ---- a fixed amount ----

DescribedValue FixedPoisonStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    // With keep conditions the product of turn damage and duration would mean nothing, so this
    // case has to be caught before the base class answers.
    if (name == "damage" && HasKeepConditions()) return DescribedValue::Integer(DamagePerTurn());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// Only reads the flag and leaves it set. DecreaseTurnsLeft clears it, so within a phase it has to
// run after this, or the copy would burn in the phase it should sit out.
void BlazeStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                      const SpecialActions& actions) {
    if (!_waitsForNextPhase) DamageOverTimeStatusInstance::ApplyEffect(battleLogic, character, actions);
}

// Reads and clears the flag in one step. The first call on a waiting copy therefore uses up the
// wait and no turn, so the skipped phase does not shorten the burn; later calls count down as
// usual.
void BlazeStatusInstance::DecreaseTurnsLeft() {
    if (!std::exchange(_waitsForNextPhase, false)) StatusEffectInstance::DecreaseTurnsLeft();
}

void BlazeStatusInstance::OnRemoveStatusEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                               const StatusEffectInstance*, const SpecialActions& sideEffects) {
    // Removal from a living bearer, such as when the turns run out, spreads nothing.
    if (character.IsAlive()) return;
    const CharacterList neighbours = battleLogic.GetTargets(
        TargetType::NearToTarget, character.IsEnemy(), character.Index,
        BattleLogic::ActualSideAffected(character, SideAffectedType::Heroes), SpecialEffectType::Heal, &character);
    // Gathers the spread in a list of its own, so that the Blaze notification comes before
    // whatever adding the copies reports.
    const SpecialActions records;
    records.Add(battleLogic.GetNewSpecialActionIndex(), character, AttackNotificationType::Blaze);
    for (CharacterInstance* neighbour : neighbours) {
        // Each neighbour gets a separate instance, with the full TurnsDuration rather than the
        // turns the fallen bearer had left. No BaseAttack is passed on, as the damage is a fixed
        // amount by level.
        auto copy = std::make_shared<BlazeStatusInstance>(Config(), StatusEffectArguments{
                                                                        .Level = Level,
                                                                        .TurnsDuration = TurnsDuration,
                                                                        .CastedByAlly = CastedByAlly,
                                                                        .MissChancePerMil = MissChancePerMil,
                                                                        .Caster = Caster,
                                                                        .Target = Target,
                                                                    });
        // Has to be set before the copy is moved away in the next statement. Without it, a
        // neighbour whose effects are still to act would burn in the very phase in which the
        // bearer fell.
        copy->_waitsForNextPhase = character.IsApplyingEffects;
        neighbour->AddStatusEffect(std::move(copy), battleLogic, records, {.IsMainTarget = true});
    }
    // Without a list from the caller the records are dropped, but the neighbours burn all the
    // same.
    if (sideEffects) sideEffects.Append(records);
}

// A cap of 0 means no cap. Otherwise the level itself is lowered: level 12 under a cap of 10
// becomes 10.
FixedBleedingStatusInstance::FixedBleedingStatusInstance(const FixedBleedingStatusConfiguration& configuration,
                                                         const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments) {
    if (configuration.MaxLevelCap > 0) Level = std::min(Level, configuration.MaxLevelCap);
}

// Takes the caster's maximum health once, so the damage stays the same if that changes later or
// the caster falls. With 20 a turn, a share of 50 per mil and 1500 health it is 20 + 75 = 95;
// without a caster just 20.
MaxHealthBasedBurnStatusInstance::MaxHealthBasedBurnStatusInstance(
    const MaxHealthBasedBurnStatusConfiguration& configuration, const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments), _characterMaxHealth(Caster ? Caster->MaxHealth : 0) {}

// ---- growing ----

BloodPoisoningStatusInstance::BloodPoisoningStatusInstance(const BloodPoisoningStatusConfiguration& configuration,
                                                           const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments), _totalDamagePerTurn(BasicDamagePerTurn()) {
    if (const auto* previous = CheckedCast<const BloodPoisoningStatusInstance>(arguments.PreviousInstance)) {
        // With a basic damage of 40, 10 extra and at most 25 extra, renewals give 50, 60 and then
        // 65, not 70. The limit starts from the new instance's basic damage, so a renewal at a
        // lower level can also bring the total down.
        _totalDamagePerTurn = std::min(BasicDamagePerTurn() + configuration.MaxExtraDamagePerTurn,
                                       previous->_totalDamagePerTurn + configuration.ExtraDamagePerTurn);
    }
}

// Replaces what the constructor worked out with the growth the original had reached. The original
// has to be of this class, as the cast is used unchecked.
void BloodPoisoningStatusInstance::OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect) {
    _totalDamagePerTurn = CheckedCast<const BloodPoisoningStatusInstance>(&originalStatusEffect)->_totalDamagePerTurn;
}

// All but "damageperturn" are for the whole duration: basic 40, extra 10 and a maximum extra of 25
// over 3 turns read 120, 30 and 195. "damageperturn" is the amount grown so far.
DescribedValue BloodPoisoningStatusInstance::Describe(std::string_view name) const {
    const auto inAllTurns = [this](int32_t perTurn) { return DescribedValue::Integer(perTurn * TurnsDuration); };
    if (name == "basicdamage") return inAllTurns(BasicDamagePerTurn());
    if (name == "extradamage") return inAllTurns(Config().ExtraDamagePerTurn);
    if (name == "maxdamage") return inAllTurns(BasicDamagePerTurn() + Config().MaxExtraDamagePerTurn);
    if (name == "damageperturn") return DescribedValue::Integer(DamagePerTurn());
    return {};
}

std::string TalentBleedStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name, bool) const {
    return name == "damagepercent" ? FormatValue(ValueFormat::Percent, NormalDamagePercentagePerMil) : "";
}

// The total is at least one point per turn, or a weak hit would bleed for nothing: an attack of 8
// at 200 per mil gives 1, raised to 3 for 3 turns. DamagePerTurn divides the total by the
// duration, so 100 over 3 turns deals 33 each time and the last point is lost.
TalentBleedStatusInstance::TalentBleedStatusInstance(const TalentBleedStatusConfiguration& configuration,
                                                     const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments),
      _totalDamage(std::max(BaseAttack * configuration.NormalDamagePercentagePerMil / 1000, TurnsDuration)) {
    if (const auto* previous = CheckedCast<const TalentBleedStatusInstance>(arguments.PreviousInstance)) {
        // Spreads the old rest over the new duration: 2 turns left at 15 add 30 to a new 60, which
        // makes 30 a turn for 3 turns.
        _totalDamage += previous->DamageRemaining();
    }
}

DescribedValue TalentBleedStatusInstance::Describe(std::string_view name) const {
    if (name == "damageremaining") return DescribedValue::Integer(DamageRemaining());
    if (name == "damageperturn") return DescribedValue::Integer(DamagePerTurn());
    return {};
}

// Deals first and grows afterwards, so the first turn uses the configured share. With 2000 maximum
// health, 50 per mil and a growth of 25, the turns cost 100, 150 and 200. The maximum is read anew
// each time.
void HealthDecayStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                            const SpecialActions& actions) {
    DealStatusDamage(*this, battleLogic, character, character.MaxHealth * _currentMaxHealthDecayPerMil / 1000, actions);
    _currentMaxHealthDecayPerMil += Config().MaxHealthDecayPerTurnPerMil;
}

// As the share grows right after the damage, this is what the next turn will take, not what the
// last one took.
DescribedValue HealthDecayStatusInstance::Describe(std::string_view name) const {
    if (name == "healthdamageperturn") return DescribedValue::Percent(_currentMaxHealthDecayPerMil);
    return {};
}

// ---- the others ----

void HaemorrhageStatusInstance::ApplyDamageOnExistingBleed(BattleLogic& battleLogic, CharacterInstance& target,
                                                           const SpecialActions& actions) const {
    // Counts all turns of this effect, whether or not it ever ran: 50 a turn for 4 turns at 1500
    // per mil bursts for 300. It only deals the damage; taking the old bleeds away is left to the
    // caller.
    DealStatusDamage(*this, battleLogic, target, TotalDamage() * DamageOnExistingBleedPerMil() / 1000, actions);
}

DescribedValue HaemorrhageStatusInstance::Describe(std::string_view name) const {
    if (name == "totaldamage") return DescribedValue::Integer(TotalDamage());
    if (name == "damageperturn") return DescribedValue::Integer(DamagePerTurn());
    return {};
}

DescribedValue HaemorrhageStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    if (name == "damageonexistingbleed") return DescribedValue::Percent(DamageOnExistingBleedPerMil());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// Quotes the same share as "damageonexistingbleed" above, under another name and already formatted
// as text.
std::string HaemorrhageStatusInstance::GetTextParameter(std::string_view name) const {
    if (name == "damageonlaststack") return FormatValue(ValueFormat::Percent, DamageOnExistingBleedPerMil());
    return StatusEffectInstance::GetTextParameter(name);
}

void UnnaturalPactStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                              const SpecialActions& actions) {
    // Ends the effect by setting its turns to zero, with no damage and no record for this turn.
    if (!HasLivingCaster()) {
        TurnsLeft = 0;
        return;
    }
    const SpecialActionInfo& taken = DealStatusDamage(*this, battleLogic, character, DamagePerTurn(), actions);
    // The heal follows what the record says was lost, health and armor together: if 80 was due but
    // only 50 health and 20 armor went, the caster gets 70. The damage therefore has to be dealt
    // first.
    SpecialAction given = Caster->Heal(taken.HealthPoints + taken.ArmorPoints, battleLogic);
    given->StatusEffectConfigId = Id();
    actions.Append(std::move(given));
}

// Keeps the count of dead allies from the original cast, so the damage does not change with the
// losses of the new caster's side.
void UnnaturalPactStatusInstance::OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect) {
    _deadAlliesCount = CheckedCast<const UnnaturalPactStatusInstance>(&originalStatusEffect)->_deadAlliesCount;
}

// The addition for a single dead ally, at this level. With 60 basic damage, an increment of 15 and
// 2 dead allies, a turn costs 90.
DescribedValue UnnaturalPactStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    if (name == "increment") return DescribedValue::Integer(DamageIncrementPerDeadAlly());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

}  // namespace morvik
