/*
 * Registers the reactive status effects, lists their stored members and carries out what they do
 * in battle. AddReactiveKinds ties a status type to its configuration and instance classes; after
 * that, battle events reach the instances through calls such as Activate, ApplyIfNeeded,
 * ApplyEffect and DecreaseTurnsLeft. Shares are integers in thousandths, multiplied before they
 * are divided. State that belongs to one turn is cleared in DecreaseTurnsLeft. The Describe
 * methods supply values for texts by lower-case name and give an empty value for a name they do
 * not know.
 */
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/common/math_utils.h"

namespace morvik {

namespace {

// The single source for the keys of the mirror's number: the member list below reads Key and
// PerLevelKey from here, so changing them changes which stored fields are read.
constexpr NumberKind ElementMirrorKind = {{StatusEffectType::ElementMirror},
                                          "damageDeflectionPerMil",
                                          "damageDeflectionPerLevelPerMil",
                                          "deflection",
                                          ValueFormat::Percent,
                                          {},
                                          NumberKind::Incomparable};

}  // namespace

const NumberKind& ElementMirrorStatusConfiguration::OfKind() const { return ElementMirrorKind; }

// Number and PerLevel are general members of the base class, so they get their stored keys from
// the kind; Element needs no key of its own.
MODEL_MEMBERS(ElementMirrorStatusConfiguration) = {MEMBER(Number, JsonKey(ElementMirrorKind.Key)),
                                                   MEMBER(PerLevel, JsonKey(ElementMirrorKind.PerLevelKey)),
                                                   MEMBER(Element)};
MODEL_MEMBERS(ManaOnCounterAttackStatusConfiguration) = {MEMBER(ManaPerCounterattack),
                                                         MEMBER(ReductionPerActivationPerMil)};
MODEL_MEMBERS(ManaRecoveryOnHitStatusConfiguration) = {MEMBER(ManaRecoveryPerDamage), MEMBER(MaxManaRecoveryPerMil)};
// Serves both CrushedDefense and ThickSkin, so a change to these members touches the stored data
// of both.
MODEL_MEMBERS(CrushedDefenseStatusConfiguration) = {MEMBER(DefenseMultiplierPerMil),
                                                    MEMBER(DefenseMultiplierIncrementPerHitPerMil),
                                                    MEMBER(MaxNumberOfHits), MEMBER(DefenseMultiplierPerLevelPerMil)};
MODEL_MEMBERS(LuckyNineStatusConfiguration) = {MEMBER(DodgeIncrementForSpecialsPerMil),
                                               MEMBER(DodgeIncrementForSpecialsPerLevelPerMil),
                                               MEMBER(SummonedMinionPerDodgedSpecial)};
MODEL_MEMBERS(HealStealStatusConfiguration) = {MEMBER(StolenHealingMultiplierPerMil),
                                               MEMBER(StolenHealingMultiplierPerLevelPerMil)};
MODEL_MEMBERS(ManaDrainOnGainStatusConfiguration) = {MEMBER(ManaDrainPerMil), MEMBER(ManaDrainPerLevelPerMil)};
MODEL_MEMBERS(ManaDrainOnBuffStatusConfiguration) = {MEMBER(ManaDrainPerBuffPerMil),
                                                     MEMBER(ManaDrainPerBuffPerLevelPerMil)};
MODEL_MEMBERS(GambleStatusConfiguration) = {MEMBER(AccuracyMultiplierPerMil), MEMBER(AccuracyMultiplierPerLevelPerMil),
                                            MEMBER(AttackMultiplierPerMil), MEMBER(AttackMultiplierPerLevelPerMil)};
MODEL_MEMBERS(ElementLinkStatusConfiguration) = {MEMBER(AttackMultiplierPerMil), MEMBER(DefenseMultiplierPerMil)};
MODEL_MEMBERS(ElementLinkHealStatusConfiguration) = {MEMBER(HealthPercentRecoveryPerMil)};

void AddReactiveKinds() {
    // Markers are registered by type alone, with no configuration or instance class named for
    // them.
    AddMarkerKind(StatusEffectType::SoulConnection);
    AddMarkerKind(StatusEffectType::SoulConnectionReflector);
    AddMarkerKind(StatusEffectType::SoulConnectionReflectorReceiver);
    AddKind<ElementMirrorStatusConfiguration, ElementMirrorStatusInstance>(StatusEffectType::ElementMirror);
    AddKind<ManaOnCounterAttackStatusConfiguration, ManaOnCounterAttackStatusInstance>(
        StatusEffectType::ManaOnCounterAttack);
    AddKind<ManaRecoveryOnHitStatusConfiguration, ManaRecoveryOnHitStatusInstance>(StatusEffectType::ManaRecoveryOnHit);
    AddKind<CrushedDefenseStatusConfiguration, CrushedDefenseStatusInstance>(StatusEffectType::CrushedDefense);
    // Shares its classes with CrushedDefense. The sign of the configured numbers decides whether
    // further hits lower or raise the multiplier.
    AddKind<CrushedDefenseStatusConfiguration, CrushedDefenseStatusInstance>(StatusEffectType::ThickSkin);
    AddKind<LuckyNineStatusConfiguration, LuckyNineStatusInstance>(StatusEffectType::LuckyNine);
    AddKind<HealStealStatusConfiguration, HealStealStatusInstance>(StatusEffectType::HealSteal);
    AddKind<ManaDrainOnGainStatusConfiguration, ManaDrainOnGainStatusInstance>(StatusEffectType::ManaDrainOnGain);
    AddKind<ManaDrainOnBuffStatusConfiguration, ManaDrainOnBuffStatusInstance>(StatusEffectType::ManaDrainOnBuff);
    AddKind<GambleStatusConfiguration, GambleStatusInstance>(StatusEffectType::Gamble);
    AddKind<ElementLinkStatusConfiguration, ElementLinkStatusInstance>(StatusEffectType::ElementLink);
    AddKind<ElementLinkHealStatusConfiguration, ElementLinkHealStatusInstance>(StatusEffectType::ElementLinkHeal);
}

DescribedValue ElementMirrorStatusInstance::Describe(std::string_view name) const {
    // Has to come before the base call, which knows the number but is not given the element.
    if (name == "element") return DescribedValue::Prepared(ElementTextKey(Element()));
    return NumberStatusInstance::Describe(name);
}

// Each call counts as an activation, so it must not be used merely to preview the amount. The
// reduction is linear: with 20 mana and a reduction of 300, successive calls in one turn give 20,
// 14, 8, 2 and then 0.
int32_t ManaOnCounterAttackStatusInstance::Activate() {
    const int32_t share = 1000 - _currentTurnActivations++ * Config().ReductionPerActivationPerMil;
    // The fifth call of that example would come to -4; the lower bound keeps a counter-attack from
    // costing mana.
    return std::max(share * Config().ManaPerCounterattack / 1000, 0);
}

void ManaOnCounterAttackStatusInstance::DecreaseTurnsLeft() {
    StatusEffectInstance::DecreaseTurnsLeft();
    // Gives the first counter-attack of the next turn the full share again.
    _currentTurnActivations = 0;
}

DescribedValue ManaRecoveryOnHitStatusInstance::Describe(std::string_view name) const {
    if (name == "manarecovery") return DescribedValue::Percent(Config().ManaRecoveryPerDamage);
    return {};
}

DescribedValue CrushedDefenseStatusInstance::Describe(std::string_view name) const {
    // Includes the hits taken so far, so the text changes during battle, while "change" is the
    // constant step for one hit.
    if (name == "defense") return DescribedValue::Change(TotalDefenseMultiplierPerMil());
    if (name == "change") return DescribedValue::Percent(Config().DefenseMultiplierIncrementPerHitPerMil);
    if (name == "maxdefense") return DescribedValue::Change(MaxDefenseMultiplierPerMil());
    return {};
}

DescribedValue LuckyNineStatusInstance::Describe(std::string_view name) const {
    if (name == "dodge") return DescribedValue::Increment(DodgeIncrementForSpecialsPerMil());
    if (name == "summonedminion") return DescribedValue::Prepared("minions.name." + SummonedMinionId());
    return {};
}

DescribedValue HealStealStatusInstance::Describe(std::string_view name) const {
    if (name == "healing") return DescribedValue::Percent(StolenHealingMultiplierPerMil());
    return {};
}

void HealStealStatusInstance::DecreaseTurnsLeft() {
    if (HasLivingCaster()) {
        StatusEffectInstance::DecreaseTurnsLeft();
    } else {
        // Without a living thief there is nobody to receive the stolen healing, so the effect ends
        // at once, however many turns were left.
        TurnsLeft = 0;
    }
}

DescribedValue ManaDrainOnGainStatusInstance::Describe(std::string_view name) const {
    if (name == "manadrain") return DescribedValue::Percent(ManaDrainPerMil());
    return {};
}

DescribedValue ManaDrainOnBuffStatusInstance::Describe(std::string_view name) const {
    if (name == "mana") return DescribedValue::Percent(ManaDrainPerBuffPerMil());
    return {};
}

// Moves mana from the bearer to the caster if a buff has armed the effect. The amounts are worked
// out first, then the bearer loses mana, then the caster gains a matching share of his own
// maximum.
void ManaDrainOnBuffStatusInstance::ApplyIfNeeded(CharacterInstance& character, const SpecialActions& specialActions,
                                                  BattleLogic& battleLogic) {
    if (!_effectActive || !HasLivingCaster()) return;
    // Resistance leaves the mana of both untouched, and the Resisted entry is the sole trace of
    // the attempt.
    if (character.HasStatusEffect(StatusEffectType::ResistManaEffects)) {
        specialActions.Add(battleLogic.GetNewSpecialActionIndex(), character, AttackNotificationType::Resisted);
        return;
    }
    // Rounds up: 125 per mil of 150 mana is 18.75, so 19 are drained.
    const int32_t drain = MathUtils::IntegerCeilDivision(ManaDrainPerBuffPerMil() * character.MaxMana, 1000);
    // Must be read before AddMana changes CurrentMana. If the bearer has less than the drain, the
    // thief's share shrinks to what was there: at 100 per mil, 10 of 200 mana is below the drain
    // of 20, so the share is 50 per mil, and a caster with 300 maximum mana gains 15 instead of
    // 30.
    const int32_t sharePerMil = character.CurrentMana < drain
                                    ? DivOrZero(character.CurrentMana * 1000, character.MaxMana)
                                    : ManaDrainPerBuffPerMil();
    SpecialAction loss = character.AddMana(-drain, battleLogic);
    // The caster's gain hangs under the loss as its side effect instead of standing as an entry of
    // its own.
    loss->SideEffects = SpecialActions();
    loss->SideEffects.Append(
        Caster->AddMana(MathUtils::IntegerCeilDivision(sharePerMil * Caster->MaxMana, 1000), battleLogic));
    specialActions.Append(std::move(loss));
    // Disarms the effect, so that it drains again only after another call to ActivateEffect.
    _effectActive = false;
}

// Moves no mana at this point; it just ends the effect once the thief is gone.
void ManaDrainOnBuffStatusInstance::ApplyEffect(BattleLogic&, CharacterInstance&, const SpecialActions&) {
    if (!HasLivingCaster()) TurnsLeft = 0;
}

void ManaDrainOnBuffStatusInstance::DecreaseTurnsLeft() {
    // An arming that was not used in this turn lapses and does not carry over.
    _effectActive = false;
    StatusEffectInstance::DecreaseTurnsLeft();
}

DescribedValue GambleStatusInstance::Describe(std::string_view name) const {
    if (name == "accuracy") return DescribedValue::Change(AccuracyMultiplierPerMil());
    if (name == "attack") return DescribedValue::Change(AttackMultiplierPerMil());
    return {};
}

DescribedValue ElementLinkStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Change(AttackMultiplierPerMil());
    if (name == "defense") return DescribedValue::Change(DefenseMultiplierPerMil());
    return {};
}

DescribedValue ElementLinkHealStatusInstance::Describe(std::string_view name) const {
    if (name == "health") return DescribedValue::Percent(Config().HealthPercentRecoveryPerMil);
    return {};
}

void ElementLinkHealStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                const SpecialActions& actions) {
    // The share is taken from maximum, not missing, health and rounds down: 25 per mil of 999 is
    // 24.
    SpecialAction record =
        character.Heal(Config().HealthPercentRecoveryPerMil * character.MaxHealth / 1000, battleLogic);
    // Marks the healing as coming from this effect; it has to be set before the record is moved
    // away.
    record->StatusEffectConfigId = Id();
    actions.Append(std::move(record));
}

}  // namespace morvik
