/*
 * Ties each kind of blessing to its JSON keys and its battle behaviour, and gives the numbers for
 * its description. A multiplier instance does nothing by itself: the character reads its number
 * when he needs it. An over-time instance counts down in Apply, and when the count runs out Apply
 * calls Act of the derived class, which changes the owner and appends the records to the given
 * actions. GetTextParameter answers by name, and an empty string means that the name is unknown
 * here.
 */
#include "rules/battle/characters/blessings/blessings.h"

#include <array>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(BlessingConfiguration) = {TYPE_TAG(Blessing), MEMBER(Id)};
MODEL_MEMBERS(MultiplierBlessingConfiguration) = {};
// The six multiplier kinds fill the same inherited field, each from its own key, so the list of
// their base class above stays empty.
MODEL_MEMBERS(AttackModifierBlessingConfiguration) = {MEMBER(MultiplierPerMil, JsonKey("attackMultiplierPerMil"))};
MODEL_MEMBERS(DefenseMultiplierBlessingConfiguration) = {MEMBER(MultiplierPerMil, JsonKey("defenseMultiplierPerMil"))};
MODEL_MEMBERS(HpBonusBlessingConfiguration) = {MEMBER(MultiplierPerMil, JsonKey("hpPerMil"))};
MODEL_MEMBERS(CriticalIncrementBlessingConfiguration) = {MEMBER(MultiplierPerMil, JsonKey("critIncrementPerMil"))};
MODEL_MEMBERS(HealingBonusBlessingConfiguration) = {MEMBER(MultiplierPerMil, JsonKey("healingPerMil"))};
MODEL_MEMBERS(ManaGenerationMultiplierBlessingConfiguration) = {
    MEMBER(MultiplierPerMil, JsonKey("manaGenerationMultiplierPerMil"))};
MODEL_MEMBERS(OverTimeBlessingConfiguration) = {MEMBER(Turns)};
MODEL_MEMBERS(HealOverTimeBlessingConfiguration) = {MEMBER(HealPoints)};
MODEL_MEMBERS(ManaOverTimeBlessingConfiguration) = {MEMBER(ManaPerMil)};
MODEL_MEMBERS(MinionOverTimeBlessingConfiguration) = {MEMBER(MinionId)};

void AddBlessingKinds() {
    // Six types share one instance class. Only the type in the configuration tells them apart
    // later, when a multiplier or a text name is looked up.
    AddKind<AttackModifierBlessingConfiguration, MultiplierBlessingInstance>(BlessingType::AttackMultiplier);
    AddKind<DefenseMultiplierBlessingConfiguration, MultiplierBlessingInstance>(BlessingType::DefenseMultiplier);
    AddKind<HpBonusBlessingConfiguration, MultiplierBlessingInstance>(BlessingType::HpBonus);
    AddKind<CriticalIncrementBlessingConfiguration, MultiplierBlessingInstance>(BlessingType::CriticalIncrement);
    AddKind<HealingBonusBlessingConfiguration, MultiplierBlessingInstance>(BlessingType::HealingBonus);
    AddKind<ManaGenerationMultiplierBlessingConfiguration, MultiplierBlessingInstance>(
        BlessingType::ManaGenerationMultiplier);
    AddKind<HealOverTimeBlessingConfiguration, HealOverTimeBlessingInstance>(BlessingType::HealOverTime);
    AddKind<ManaOverTimeBlessingConfiguration, ManaOverTimeBlessingInstance>(BlessingType::ManaOverTime);
    AddKind<MinionOverTimeBlessingConfiguration, MinionOverTimeBlessingInstance>(BlessingType::MinionOverTime);
}

std::string MultiplierBlessingInstance::GetTextParameter(std::string_view name) const {
    // Indexed by the number of the type, which starts at 0 for AttackMultiplier because None is
    // -1; HpBonus is 2 and so "hp". The names must keep the order of the enum.
    constexpr std::array NamesByType = {"attack", "defense", "hp", "crit", "healing", "managen"};
    if (name != At(NamesByType, static_cast<int32_t>(Configuration.Blessing()))) return {};
    return FormatValue(ValueFormat::Change, MultiplierPerMil);
}

bool OverTimeBlessingInstance::Apply(const SpecialActions& actions) {
    // With Turns at 3 the counter goes 3, 2, 1 and the third call acts. Turns of 1 or less acts in
    // each call.
    if (--TurnsToApply > 0) return false;
    // Set back before Act, so a turn that a dead owner misses is lost and a full period begins
    // again.
    TurnsToApply = Turns;
    return Act(actions);
}

std::string OverTimeBlessingInstance::GetTextParameter(std::string_view name) const {
    if (name == "turns") return std::to_string(Turns);
    return name == "turnsleft" ? std::to_string(TurnsToApply) : "";
}

HealOverTimeBlessingInstance::HealOverTimeBlessingInstance(const HealOverTimeBlessingConfiguration& configuration,
                                                           const BlessingArguments& arguments)
    : OverTimeBlessingInstance(configuration, arguments), HealPoints(configuration.HealPoints * Amount) {}

bool HealOverTimeBlessingInstance::Act(const SpecialActions& actions) {
    // A heal would lift a dead owner above zero health and so bring him back.
    if (!Present(Owner).IsAlive()) return false;
    // Without modifiers the points arrive unchanged by healing bonuses and untouched by thieves,
    // but active fiends are still hit.
    actions.Append(Owner->Heal(HealPoints, Present(Battle), {.IgnoreModifiers = true}));
    return true;
}

std::string HealOverTimeBlessingInstance::GetTextParameter(std::string_view name) const {
    return name == "heal" ? std::to_string(HealPoints) : OverTimeBlessingInstance::GetTextParameter(name);
}

ManaOverTimeBlessingInstance::ManaOverTimeBlessingInstance(const ManaOverTimeBlessingConfiguration& configuration,
                                                           const BlessingArguments& arguments)
    : OverTimeBlessingInstance(configuration, arguments), ManaPerMil(configuration.ManaPerMil * Amount) {}

bool ManaOverTimeBlessingInstance::Act(const SpecialActions& actions) {
    CharacterInstance& owner = Present(Owner);
    // Rounded down: 50 per mil of 300 mana is 15. AddMana may still change or refuse the gain, as
    // under ManaFreeze, and Act returns true even then.
    actions.Append(owner.AddMana(owner.MaxMana * ManaPerMil / 1000, Present(Battle)));
    return true;
}

std::string ManaOverTimeBlessingInstance::GetTextParameter(std::string_view name) const {
    if (name == "mana") return FormatValue(ValueFormat::Percent, ManaPerMil);
    return OverTimeBlessingInstance::GetTextParameter(name);
}

MinionOverTimeBlessingInstance::MinionOverTimeBlessingInstance(const MinionOverTimeBlessingConfiguration& configuration,
                                                               const BlessingArguments& arguments)
    : OverTimeBlessingInstance(configuration, arguments),
      Minion(*GLH::Resolve(configuration.MinionId, BattleConfig.Minions)) {}

bool MinionOverTimeBlessingInstance::Act(const SpecialActions& actions) {
    if (!Present(Owner).IsAlive()) return false;
    // The amount sets the level of the minion, not how many come.
    Present(Battle).SummonMinion(*Owner, *Owner, Minion, actions, {.LevelOverride = Amount});
    return true;
}

std::string MinionOverTimeBlessingInstance::GetTextParameter(std::string_view name) const {
    // The turn counters come first, so "turns" and "turnsleft" mean the blessing even if the
    // minion knows these names too.
    const std::string text = OverTimeBlessingInstance::GetTextParameter(name);
    return text.empty() ? Minion.GetParameterFormat(name, Amount, false, BattleConfig).Text() : text;
}

}  // namespace morvik
