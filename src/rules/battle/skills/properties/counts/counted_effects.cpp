/*
 * Turns something counted during a cast or on the board into the strength of an effect, a number
 * of summoned minions or an amount of armour. Most of the work follows one path: count, multiply
 * by the configured value per unit, find the targets, then apply the effect and add the outcome to
 * the action list. The counts come from different moments, so the order within a cast matters:
 * kills are found by comparing the living before the cast with the survivors, cleared effects are
 * read from the cast, and tiles are counted while damage is being worked out. Minions are killed
 * by the properties themselves, which report them owner by owner before using the total.
 */
#include "rules/battle/skills/properties/counts/counted_effects.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(EffectPerClearedStatusEffectSpecialPropertyConfiguration) = {
    MEMBER(EffectType), MEMBER(TargetType), MEMBER(SideAffected),
    BY_LEVEL(EffectPowerPerClearedStatusEffectPerMil, "effectPowerPerClearedStatusEffectPerLevelPerMil")};
// EffectType, TargetType and SideAffected, which Apply also reads, are inherited from
// TargetedPropertyConfiguration and so are not listed here.
MODEL_MEMBERS(EffectPerKillSpecialPropertyConfiguration) = {
    BY_LEVEL(EffectPowerPerKillPerMil, "effectPowerPerKillIncrementPerLevelPerMil"), MEMBER(StatusEffects)};
MODEL_MEMBERS(SummonMinionPerKillSpecialPropertyConfiguration) = {MEMBER(MinionId), MEMBER(TargetType)};
MODEL_MEMBERS(EffectPerTileSpecialPropertyConfiguration) = {
    MEMBER(EffectType), MEMBER(Element), BY_LEVEL(PowerPerTilePerMil, "powerPerTileIncrementPerLevelPerMil"),
    MEMBER(MaxAmountOfTiles)};
MODEL_MEMBERS(FixedEffectPerMinionKilledPropertyConfiguration) = {
    MEMBER(Target), MEMBER(SideAffected), MEMBER(MinionsToKillType), MEMBER(EffectType), MEMBER(PowerPerKill)};
MODEL_MEMBERS(EatMinionsWithEffectPerEatenMinionConfiguration) = {MEMBER(PowerPerEatenMinionPerMil), MEMBER(EffectType),
                                                                  MEMBER(TargetType), MEMBER(SideAffected),
                                                                  MEMBER(MinionIdForSummon, OrEmpty)};

void AddCountedEffectKinds() {
    AddKind<EffectPerClearedStatusEffectSpecialPropertyConfiguration,
            EffectPerClearedStatusEffectSpecialPropertyInstance>(SpecialProperty::EffectPerClearedStatusEffect);
    AddKind<EffectPerKillSpecialPropertyConfiguration, EffectPerKillSpecialPropertyInstance>(
        SpecialProperty::EffectPerKill);
    AddKind<SummonMinionPerKillSpecialPropertyConfiguration, SummonMinionPerKillSpecialPropertyInstance>(
        SpecialProperty::SummonMinionPerKill);
    AddKind<EffectPerTileSpecialPropertyConfiguration, EffectPerTileSpecialPropertyInstance>(
        SpecialProperty::EffectPerTile);
    AddKind<FixedEffectPerMinionKilledPropertyConfiguration, FixedEffectPerMinionKilledPropertyInstance>(
        SpecialProperty::FixedEffectPerMinionKilled);
    AddKind<EatMinionsWithEffectPerEatenMinionConfiguration, EatMinionsWithEffectPerEatenMinionInstance>(
        SpecialProperty::EatMinionsWithEffectPerEatenMinion);
}

namespace {

// By index alone: a target on the caster's own side lets the death of the opponent with his index count.
int32_t CountKills(const UseSpecialInfo& cast, const BattleLogic& battle) {
    // Takes those who lived before the cast, drops the survivors, and keeps only indexes found
    // among the direct-effect targets. With 0, 1 and 2 alive before, 1 alive now, and 0 and 1 as
    // direct targets, the result is 1: index 2 died too but was not a direct target. It must run
    // after the damage is done, or the dead still appear as survivors.
    const std::vector<int32_t> survivors = battle.GetAliveCharacterIndexesOnOppositeSide(Present(cast.Caster), true);
    return GLH::Count(cast.AliveOppositeSideCharacterIndexesBeforeSpecial, [&](int32_t index) {
        return !GLH::ArrayContains(survivors, index) &&
               GLH::Any(cast.DirectEffectTargets,
                        [&](const CharacterInstance* target) { return target->Index == index; });
    });
}

// The power is the finished total, already multiplied by the count. The centre supplies the side
// and index of the main target, so that the effect and the target list built from the same centre
// agree.
PropertyEffect EffectAround(const PropertyCentre& centre, SpecialEffectType effectType, TargetType targetType,
                            int32_t powerPerMil) {
    return {.EffectType = effectType,
            .PowerMultiplierPerMil = powerPerMil,
            .TypeOfTarget = targetType,
            .MainTargetIsEnemy = centre.IsEnemy(),
            .MainTargetIndex = centre.Index};
}

// Adds one action for one owner. What the deaths set off is attached to that action as side
// effects and does not stand beside it in the main list, which is why callers collect it in a list
// of their own.
void ReportKilledMinions(CharacterInstance& owner, const std::vector<int32_t>& killed,
                         const SpecialActions& sideEffects, BattleLogic& battle, const SpecialActions& actions) {
    actions.Add<KillMinionsActionInfo>(battle.GetNewSpecialActionIndex(), owner, killed, SpecialEffectType::EatMinions)
        .SideEffects = sideEffects;
}

}  // namespace

// The targets passed in are ignored, and the property finds its own around its centre. The removal
// of status effects must be complete by now, because the count is read from the cast once.
void EffectPerClearedStatusEffectSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&,
                                                                BattleLogic& battle, const SpecialActions& actions) {
    const auto& config = Configured();
    const PropertyCentre centre(cast, config.SideAffected);
    const int32_t power = GetTotalPowerPerMil(cast.NumberOfRemovedStatusEffects);
    ApplySpecialEffect(cast, battle, EffectAround(centre, config.EffectType, config.TargetType, power),
                       centre.Targets(battle, config.TargetType, config.EffectType), actions);
}

DescribedValue EffectPerClearedStatusEffectSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    // Shows the value of a single cleared effect in whole units. The division drops the rest, so
    // 1500 per mil is shown as 1.
    if (name == "armoreffect") return DescribedValue::Integer(GetTotalPowerPerMil(1) / 1000);
    return {};
}

// ---- kills ----

void EffectPerKillSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                                 const SpecialActions& actions) {
    const int32_t kills = CountKills(cast, battle);
    // Without a kill neither the effect nor the status effects are given.
    if (kills < 1) return;
    const auto& config = Configured();
    const PropertyCentre centre(cast, config.SideAffected);
    // The effect is applied once with the summed power: three kills at 200 per mil make 600.
    ApplySpecialEffect(cast, battle,
                       EffectAround(centre, config.EffectType, config.TargetType, GetTotalPowerPerMil(kills)),
                       centre.Targets(battle, config.TargetType, config.EffectType), actions);
    // A SpecialActions list accepts additions although it is const, so this one is filled by the
    // call below.
    const SpecialActions given;
    battle.ApplyStatusEffectsFromSpecialProperty(cast, centre.Caster, centre.IsEnemy(), centre.Index,
                                                 config.StatusEffects, given);
    // The carrying action, and the new index it takes, are made only if some status effect led to
    // an action. Otherwise an empty entry would stand in the list.
    if (!given.empty()) actions.Add(battle.GetNewSpecialActionIndex(), centre.Caster).SideEffects = given;
}

DescribedValue EffectPerKillSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "effectperkill") return DescribedValue::Percent(GetTotalPowerPerMil(1));
    return {};
}

void SummonMinionPerKillSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                                       const SpecialActions& actions) {
    const int32_t kills = CountKills(cast, battle);
    if (kills < 1) return;
    CharacterInstance& caster = *cast.Caster;
    const MinionConfiguration& minion = *GLH::Resolve(Configured().MinionId, battle.BattleConfig().Minions);
    // Each receiver gets one minion per kill, so two kills and three receivers make six summons.
    // The receivers are looked up once, before the first summon.
    for (CharacterInstance* receiver : battle.GetTargets(Configured().TargetType, caster.IsEnemy(), caster.Index,
                                                         SideAffectedType::Heroes, SpecialEffectType::None, &caster)) {
        for (int32_t kill = 0; kill < kills; kill++) battle.SummonMinion(caster, *receiver, minion, actions);
    }
}

// ---- tiles ----

int32_t EffectPerTileSpecialPropertyInstance::GetPowerIncrement(int32_t numberOfTiles) const {
    // The cap applies to the tiles and not to the power: with a maximum of 10 and 50 per mil for
    // each tile, 14 tiles give 500.
    return std::min(numberOfTiles, Configured().MaxAmountOfTiles) * AtLevel(Configured().PowerPerTilePerMil);
}

// Adds to the increment and does not replace it, so what other properties have put there is kept.
// The tiles are counted at the moment of the call, not when the cast began.
void EffectPerTileSpecialPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (Configured().EffectType != SpecialEffectType::Damage) return;
    damage.IncrementPerMil += GetPowerIncrement(damage.Battle.GetTileCount(Configured().Element));
}

DescribedValue EffectPerTileSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "powerpertile") return DescribedValue::Percent(GetPowerIncrement(1));
    // Passing the maximum itself through the same formula keeps the text in step with the highest
    // bonus that the damage can get.
    if (name == "maxpower") return DescribedValue::Percent(GetPowerIncrement(Configured().MaxAmountOfTiles));
    return {};
}

// ---- minions ----

void FixedEffectPerMinionKilledPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                                       const SpecialActions& actions) {
    const auto& config = Configured();
    // A cursed caster turns the effect to the opposite side, except when it is configured for
    // Heroes. The turned side decides both whose minions die and who receives the armour.
    const bool isTurned = cast.IsCursed && config.SideAffected != SideAffectedType::Heroes;
    const SideAffectedType side =
        isTurned ? SideAffectedTypeHelper::OppositeOf(config.SideAffected) : config.SideAffected;
    const CharacterList targets =
        battle.GetTargetsBySide(side, config.Target, SpecialEffectType::None, Present(cast.Caster), false);
    const int32_t killed = KillMinions(cast, targets, battle, actions);
    // With nothing killed the method ends here, before the effect type is looked at.
    if (killed == 0) return;
    if (config.EffectType != SpecialEffectType::Armor) {
        throw GameLogicException("No functionality implemented for SpecialEffectType: " + NameOf(config.EffectType) +
                                 " in FixedEffectPerMinionKilled!");
    }
    for (CharacterInstance* target : targets) {
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::Armor)) return;
        // Each target receives armour for the whole total, not for its own losses. If one target
        // lost one minion and another two, at 20 per kill both get 60.
        actions.Append(target->AddArmor(killed * config.PowerPerKill, battle));
    }
}

int32_t FixedEffectPerMinionKilledPropertyInstance::KillMinions(UseSpecialInfo& cast, const CharacterList& targets,
                                                                BattleLogic& battle,
                                                                const SpecialActions& actions) const {
    // Reads the configured side, not the turned one from Apply. The two cannot disagree about
    // Heroes as the configured side, since that setting is never turned.
    const bool isDefensive = Configured().SideAffected == SideAffectedType::Heroes;
    int32_t total = 0;
    for (CharacterInstance* target : targets) {
        if (!target->IsAlive() || !target->HasMinionOfType(Configured().MinionsToKillType)) continue;
        // This call receives the action list, so it comes after the tests for life and minion type
        // and is not made for a target that fails them. With Heroes configured it is skipped
        // altogether.
        if (!isDefensive && !battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::EatMinions))
            continue;
        const SpecialActions sideEffects;
        const std::vector<int32_t> killed = target->KillAllFiends(battle, sideEffects);
        total += static_cast<int32_t>(killed.size());
        ReportKilledMinions(*target, killed, sideEffects, battle, actions);
    }
    return total;
}

DescribedValue FixedEffectPerMinionKilledPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "armorperkill") return DescribedValue::Integer(Configured().PowerPerKill);
    return {};
}

// Eats from all direct-effect targets first and applies the effect once for the sum: two minions
// from one target and one from another lead to a single call with 3. A target that the effect
// cannot reach is passed over, and the others are still handled.
void EatMinionsWithEffectPerEatenMinionInstance::ApplyBeforeDirectEffects(UseSpecialInfo& cast, BattleLogic& battle,
                                                                          const SpecialActions& actions) {
    int32_t total = 0;
    for (CharacterInstance* target : cast.DirectEffectTargets) {
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::EatMinions)) continue;
        const SpecialActions sideEffects;
        const std::vector<int32_t> eaten = target->KillAllMinions(battle, false, sideEffects);
        // A target that lost nothing gets no entry in the action list.
        if (eaten.empty()) continue;
        total += static_cast<int32_t>(eaten.size());
        ReportKilledMinions(*target, eaten, sideEffects, battle, actions);
    }
    if (total > 0) ApplyEffectPerEatenMinion(cast, total, battle, actions);
}

// The receivers come from the configured side and target type, and need not be those whose minions
// were eaten.
void EatMinionsWithEffectPerEatenMinionInstance::ApplyEffectPerEatenMinion(UseSpecialInfo& cast,
                                                                           int32_t totalEatenMinions,
                                                                           BattleLogic& battle,
                                                                           const SpecialActions& actions) const {
    const auto& config = Configured();
    const CharacterList targets =
        battle.GetTargetsBySide(config.SideAffected, config.TargetType, config.EffectType, Present(cast.Caster), false);
    // Every type but SummonMinion becomes one effect with the summed power, so three minions at
    // 1500 per mil give 4500. The minion configuration is looked up only after this branch, so
    // these types need no minion id.
    if (config.EffectType != SpecialEffectType::SummonMinion) {
        return ApplySecondaryDirectSpecialEffect(targets, cast, config.EffectType,
                                                 totalEatenMinions * config.PowerPerEatenMinionPerMil,
                                                 config.TargetType, actions, battle);
    }
    const MinionConfiguration& minion = *GLH::Resolve(config.MinionIdForSummon, battle.BattleConfig().Minions);
    // A receiver is drawn anew for each eaten minion, so one character may get several. The test
    // for an empty list keeps the draw from having nothing to choose from.
    for (int32_t i = 0; i < totalEatenMinions && !targets.empty(); i++)
        battle.SummonMinion(*cast.Caster, battle.SelectRandomTarget(targets), minion, actions);
}

DescribedValue EatMinionsWithEffectPerEatenMinionInstance::GetParameterFormat(std::string_view name) const {
    // As with the armour text above, the rest of the division is lost: 2500 per mil is shown as 2.
    if (name == "healthperminion") return DescribedValue::Integer(Configured().PowerPerEatenMinionPerMil / 1000);
    return {};
}

}  // namespace morvik
