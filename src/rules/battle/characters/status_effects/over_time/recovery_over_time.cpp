/*
 * Gives health, armor or mana to the bearers of recovery effects when their effects act. The
 * character does the actual adding and hands back a record, which gets the effect's id before it
 * joins the action list, so that the gain can be traced to its effect. Mana differs in that it
 * writes a new record, and only when some mana arrived. Growing armor also counts its turns, until
 * StopArmorGrowth ends the count.
 */
#include "rules/battle/characters/status_effects/over_time/recovery_over_time.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"

namespace morvik {

MODEL_MEMBERS(FixedHealthRecoveryStatusConfiguration) = {MEMBER(HealthPoints), MEMBER(HealthPointsIncementPerLevel)};
MODEL_MEMBERS(FixedArmorRecoveryStatusConfiguration) = {MEMBER(ArmorPoints), MEMBER(ArmorPointsIncrementPerLevel)};
MODEL_MEMBERS(FixedManaRecoveryStatusConfiguration) = {MEMBER(ManaPerTurn), MEMBER(ManaPerTurnIncrementPerLevel)};
MODEL_MEMBERS(GrowingArmorRecoveryConfiguration) = {MEMBER(BaseArmorPoints), MEMBER(BaseArmorPointsPerLevel),
                                                    MEMBER(ArmorPointsIncrementPerTurn),
                                                    MEMBER(ArmorPointsIncrementPerTurnPerLevel)};

void AddRecoveryOverTimeKinds() {
    using enum StatusEffectType;
    AddKind<FixedHealthRecoveryStatusConfiguration, FixedHealthRecoveryStatusInstance>(FixedHealthRecovery);
    AddKind<FixedArmorRecoveryStatusConfiguration, FixedArmorRecoveryStatusInstance>(FixedArmorRecovery);
    AddKind<FixedManaRecoveryStatusConfiguration, FixedManaRecoveryStatusInstance>(FixedManaRecovery);
    AddKind<GrowingArmorRecoveryConfiguration, GrowingArmorRecoveryInstance>(GrowingArmorRecovery);
}

namespace {

// Takes the record by value, so that a fresh result of Heal or AddArmor can be passed straight in.
// The id has to be set before the record is moved into the list.
void ReportRecovery(const StatusEffectInstance& effect, SpecialAction record, const SpecialActions& actions) {
    record->StatusEffectConfigId = effect.Id();
    actions.Append(std::move(record));
}

}  // namespace

// Quotes the configured amount without any addition for the level, since a configuration knows
// none. Other names give an empty text.
std::string FixedHealthRecoveryStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                        bool) const {
    return name == "health" ? std::to_string(HealthPoints) : "";
}

void FixedHealthRecoveryStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                    const SpecialActions& actions) {
    ReportRecovery(*this, character.Heal(HealthPoints(), battleLogic), actions);
}

// The total is the planned one, over the full duration: 40 a turn for 3 turns reads 120, however
// many turns have passed and however much was really healed.
DescribedValue FixedHealthRecoveryStatusInstance::Describe(std::string_view name) const {
    if (name == "total") return DescribedValue::Integer(HealthPoints() * TurnsDuration);
    if (name == "hpperturn") return DescribedValue::Integer(HealthPoints());
    return {};
}

std::string FixedArmorRecoveryStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                       bool) const {
    return name == "armor" ? std::to_string(ArmorPoints) : "";
}

void FixedArmorRecoveryStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                   const SpecialActions& actions) {
    ReportRecovery(*this, character.AddArmor(ArmorPoints(), battleLogic), actions);
}

DescribedValue FixedArmorRecoveryStatusInstance::Describe(std::string_view name) const {
    if (name == "total") return DescribedValue::Integer(ArmorPoints() * TurnsDuration);
    if (name == "armorperturn") return DescribedValue::Integer(ArmorPoints());
    return {};
}

void FixedManaRecoveryStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                  const SpecialActions& actions) {
    // Only the amount is taken from the record that AddMana returns; that record itself is not
    // passed on.
    const int32_t mana = character.AddMana(ManaPerTurn(), battleLogic)->ManaPoints;
    // When no mana was gained, nothing is reported and no action index is used up.
    if (mana == 0) return;
    actions.Add(battleLogic.GetNewSpecialActionIndex(), character, SpecialEffectType::AddMana, 0, 0, mana)
        .StatusEffectConfigId = Id();
}

// The two names use different units: "total" is in points of mana, "manaperturn" a share of the
// maximum. With 30 a turn and a maximum of 240 it is 125 per mil. A maximum below 1 reads as 0,
// which also avoids a division by zero.
DescribedValue FixedManaRecoveryStatusInstance::Describe(std::string_view name) const {
    if (name == "total") return DescribedValue::Integer(ManaPerTurn() * TurnsDuration);
    if (name == "manaperturn") {
        return DescribedValue::Percent(_characterMaxMana < 1 ? 0 : ManaPerTurn() * 1000 / _characterMaxMana);
    }
    return {};
}

GrowingArmorRecoveryInstance::GrowingArmorRecoveryInstance(const GrowingArmorRecoveryConfiguration& configuration,
                                                           const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments) {
    // Overrides what the base constructor took from the arguments: the side of the caster decides,
    // and an effect without a caster counts as given by an ally.
    CastedByAlly = !Caster || !Caster->IsEnemy();
}

// The turn is counted after the armor is given, so it can only matter from the next application
// on. Once growth has stopped, armor still comes each time but the count stands still.
void GrowingArmorRecoveryInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                               const SpecialActions& actions) {
    ReportRecovery(*this, character.AddArmor(TotalArmorPoints(), battleLogic), actions);
    if (_isGrowing) _turns++;
}

// Takes back the turn counted after the last application, which has not yet given any armor: a
// count of 3 goes back to 2, and 0 stays 0. Each call takes one off, so it should be called once
// when growth ends.
void GrowingArmorRecoveryInstance::StopArmorGrowth() {
    _isGrowing = false;
    _turns = std::max(0, _turns - 1);
}

// "totalarmor" is the amount the next application will add, not the sum given so far.
DescribedValue GrowingArmorRecoveryInstance::Describe(std::string_view name) const {
    if (name == "totalarmor") return DescribedValue::Integer(TotalArmorPoints());
    if (name == "basearmor") return DescribedValue::Integer(BaseArmorPoints());
    if (name == "armorperturn") return DescribedValue::Integer(ArmorPointsIncrementPerTurn());
    return {};
}

}  // namespace morvik
