/*
 * Extends a special's hits along a chain of targets and scales the damage by the place of each
 * hit. Building the extra targets, changing the damage of a hit and applying the special's other
 * effects are separate steps, joined by a hit counter in the property instance. The counter grows
 * with each damage query, so asking twice for one hit would shift all later ones, and it must be
 * reset between casts. The toxic property builds no chain: it uses the damage step to spread a
 * status effect.
 */
#include "rules/battle/skills/properties/chains/chain_strikes.h"

#include <optional>
#include "core/support/logging.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(ChainPropertyConfiguration) = {MEMBER(ApplyStatusEffectsOnAllTargets, Optional),
                                             MEMBER(IsFullyRandom, Optional)};
// Two keys fill the one ByLevel chance, its first value and its growth per level; only the growth
// may be left out.
MODEL_MEMBERS(ChainStrikePropertyConfiguration) = {
    MEMBER(MaxExtraHits), MEMBER(ExtraHitChancePerMil.First, JsonKey("extraHitChancePerMil")),
    MEMBER(ExtraHitChancePerMil.PerLevel, JsonKey("extraHitChancePerLevelPerMil"), Optional), MEMBER(ManaPerHit)};
MODEL_MEMBERS(IncreasingDamageChainStrikePropertyConfiguration) = {
    BY_LEVEL(DamageIncrementPerMil, "damageIncrementPerLevelPerMil")};
MODEL_MEMBERS(BuffChainStrikePropertyConfiguration) = {MEMBER(ConsecutiveHitDamageReductionPerMil)};
MODEL_MEMBERS(HasBuffChainStrikePropertyConfiguration) = {
    BY_LEVEL(TriggerChancePerMil, "triggerChancePerLevelPerMil"),
    BY_LEVEL(ExtraHitReducedDamagePerMil, "extraHitReducedDamagePerLevelPerMil", Optional)};

void AddChainStrikeKinds() {
    AddKind<ChainStrikePropertyConfiguration, ChainStrikePropertyInstance>(SpecialProperty::ChainStrike);
    AddKind<IncreasingDamageChainStrikePropertyConfiguration, IncreasingDamageChainStrikePropertyInstance>(
        SpecialProperty::IncreasingDamageChainStrike);
    AddKind<BuffChainStrikePropertyConfiguration, BuffChainStrikePropertyInstance>(SpecialProperty::BuffChainStrike);
    AddKind<HasBuffChainStrikePropertyConfiguration, HasBuffChainStrikePropertyInstance>(
        SpecialProperty::HasBuffChainStrike);
    AddKind<TargetedPropertyConfiguration, SpreadToxicPropertyInstance>(SpecialProperty::SpreadToxic);
}

namespace {

// Leaves each target with buffs for one that it has not met, a buffed one if there is any. With a chance, each jump
// draws, also the one that finds nobody left.
CharacterList FollowBuffs(CharacterInstance* target, CharacterList& pool, std::optional<int32_t> chancePerMil,
                          BattleLogic& battle) {
    CharacterList chain = {target};
    // Ghosts and ethereal characters are left out of the preferred list only. They stay in the
    // pool, so a jump can still land on them once no other buffed target remains.
    CharacterList buffed = GLH::Where(pool, [](const CharacterInstance* candidate) {
        return candidate->HasBuffs() && !candidate->IsGhost() && !candidate->IsEthereal();
    });
    // Take A and B with buffs and C without, starting at A: the jump goes to B, the only buffed
    // one left, then to C from the pool, and ends there because C has no buffs. The chain is A, B,
    // C. A start without buffs gives a chain of one.
    while (Present(target).HasBuffs()) {
        if (chancePerMil && !battle.Random.NextBool(*chancePerMil)) break;
        // The current target leaves the pool only below, so when the start came from the pool, a
        // single entry is that target itself and there is nowhere to jump.
        if (pool.size() <= 1) break;
        // The pool is the caller's own list and shrinks with each jump. Both lists must lose the
        // target, or the chain could come back to it.
        std::erase(pool, target);
        std::erase(buffed, target);
        target = &battle.SelectRandomTarget(buffed.empty() ? pool : buffed);
        chain.push_back(target);
    }
    return chain;
}

void GiveStatusEffectsOfSpecial(const CharacterSpecialInstance& special, UseSpecialInfo& cast,
                                CharacterInstance& target, BattleLogic& battle, const SpecialActions& actions) {
    for (const auto& definition : special.StatusEffectsDefinitions) {
        cast.Caster->AddSpecialStatusEffect(
            cast, definition.Key, target, battle, actions,
            {.IsMainTarget = target.Index == cast.MainTargetIndex, .TargetHadArmor = target.CurrentArmor > 0});
    }
}

void RemoveBuffsOfSpecial(const CharacterSpecialInstance& special, CharacterInstance& target, BattleLogic& battle,
                          const SpecialActions& actions) {
    // The removal converts to false when there is nothing to report, and then no action is
    // appended.
    if (SpecialAction removal = target.RemoveBuff(battle, special.BuffToRemove())) actions.Append(std::move(removal));
}

// The cast itself serves the main target at the head of the chain.
bool IsHeadOfChain(size_t place, const CharacterInstance& target, const UseSpecialInfo& cast) {
    // Both tests are needed: a random chain may return to the main target later, and that further
    // hit is not the head. Nor is a first target other than the main one, which the cast has not
    // served.
    return place == 0 && target.Index == cast.MainTargetIndex;
}

void ReportUnknownChainEffect(SpecialEffectType type) {
    if (type == SpecialEffectType::None) return;
    Logging::LogWarning(NameOf(type) + " + has not been implemented for ChainStrikePropertyConfiguration.");
}

}  // namespace

// ---- at random ----

CharacterList ChainStrikePropertyInstance::GetExtraTargetsForDirectEffect(const CharacterInstance& caster,
                                                                          CharacterInstance* mainTarget,
                                                                          const CharacterList&,
                                                                          CharacterList& targetPool,
                                                                          BattleLogic& battle) {
    const ByLevel& chance = Configured().ExtraHitChancePerMil;
    // The common rules only quote what a level adds to a plain chain strike.
    const bool grows = battle.HouseRules() || PropertyType() != SpecialProperty::ChainStrike;
    return SelectRandomChainStrikeTargets(grows ? AtLevel(chance) : chance.First, Configured().MaxExtraHits, caster,
                                          mainTarget, targetPool, battle, false);
}

void ChainStrikePropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                        const SpecialActions& actions) {
    for (size_t i = 0; i < targets.size(); i++) {
        CharacterInstance& target = *targets[i];
        // Each place in the chain earns mana for the chain's full length: with ManaPerHit 5 and
        // three places, each gets 15, and a target that is listed twice gets it twice. The record
        // takes the points that AddMana reports, not the amount asked for.
        if (Configured().EffectType == SpecialEffectType::AddMana) {
            const int32_t mana =
                target.AddMana(Configured().ManaPerHit * static_cast<int32_t>(targets.size()), battle)->ManaPoints;
            actions.Add(battle.GetNewSpecialActionIndex(), target, SpecialEffectType::AddMana, 0, 0, mana);
        } else {
            ReportUnknownChainEffect(Configured().EffectType);
        }
        if (Configured().ApplyStatusEffectsOnAllTargets) {
            // Skips the rest of the loop body, so with this flag on the head of the chain passes
            // by the buff removal below as well.
            if (IsHeadOfChain(i, target, cast)) continue;
            GiveStatusEffectsOfSpecial(Special, cast, target, battle, actions);
        }
        RemoveBuffsOfSpecial(Special, target, battle, actions);
    }
}

DescribedValue ChainStrikePropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "maxhits") return DescribedValue::Integer(Configured().MaxExtraHits);
    if (name == "chance") return DescribedValue::Percent(AtLevel(Configured().ExtraHitChancePerMil));
    return {};
}

// The counter is read before it grows. With an increment of 100 per mil, successive hits add 0,
// 100 and 200, so the first one strikes at its plain strength.
void IncreasingDamageChainStrikePropertyInstance::ModifyDamage(SpecialDamage& damage) {
    damage.IncrementPerMil += GetTargetDamageIncrementPerMil();
}

void IncreasingDamageChainStrikePropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets,
                                                        BattleLogic& battle, const SpecialActions& actions) {
    // Ends the count of this cast, so that the next damage query starts again with no increment.
    _currentHitCount = 0;
    for (size_t i = 0; i < targets.size(); i++) {
        // Buffs go before the special's status effects arrive, so this removal cannot take away
        // what the same pass has just given.
        RemoveBuffsOfSpecial(Special, *targets[i], battle, actions);
        // The head is recognised by the first target that the cast holds for this property, not by
        // the main target's index.
        const bool isHead = i == 0 && targets[i] == At(cast.PropertiesToTargets.Item(this), 0);
        if (Configured().ApplyStatusEffectsOnAllTargets && !isHead)
            GiveStatusEffectsOfSpecial(Special, cast, *targets[i], battle, actions);
    }
}

DescribedValue IncreasingDamageChainStrikePropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increasingdamage") return DescribedValue::Percent(AtLevel(Configured().DamageIncrementPerMil));
    return {};
}

// ---- along buffs ----

CharacterList BuffChainStrikePropertyInstance::GetExtraTargetsForDirectEffect(const CharacterInstance&,
                                                                              CharacterInstance* mainTarget,
                                                                              const CharacterList&,
                                                                              CharacterList& targetPool,
                                                                              BattleLogic& battle) {
    // This kind has no Apply of its own to reset the counter, so it happens here, before the new
    // chain's hits are counted. With a reduction of 200 per mil the hits then lose 0, 200 and 400.
    _currentHitCount = 0;
    return FollowBuffs(mainTarget, targetPool, {}, battle);
}

void BuffChainStrikePropertyInstance::ModifyDamage(SpecialDamage& damage) {
    damage.DecrementPerMil += GetHitDamageReductionPerMil();
}

CharacterList HasBuffChainStrikePropertyInstance::GetExtraTargetsForDirectEffect(const CharacterInstance&,
                                                                                 CharacterInstance* mainTarget,
                                                                                 const CharacterList&,
                                                                                 CharacterList& targetPool,
                                                                                 BattleLogic& battle) {
    // The chance is rolled for each jump but not for the first target. The hit counter is left
    // alone here; Apply resets it.
    return FollowBuffs(mainTarget, targetPool, AtLevel(Configured().TriggerChancePerMil), battle);
}

void HasBuffChainStrikePropertyInstance::ModifyDamage(SpecialDamage& damage) {
    damage.DecrementPerMil += GetTargetDamageReductionPerMil();
}

void HasBuffChainStrikePropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                               const SpecialActions& actions) {
    // Reset after the hits of one cast, so that the next cast's first hit is not reduced.
    _chainStrikeAppliedCount = 0;
    for (size_t i = 0; i < targets.size(); i++) {
        // This chain carries out no effect type of its own, so any type but None leads to a
        // warning for each target.
        ReportUnknownChainEffect(Configured().EffectType);
        if (Configured().ApplyStatusEffectsOnAllTargets && !IsHeadOfChain(i, *targets[i], cast))
            GiveStatusEffectsOfSpecial(Special, cast, *targets[i], battle, actions);
    }
}

DescribedValue HasBuffChainStrikePropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "triggerchance") return DescribedValue::Percent(AtLevel(Configured().TriggerChancePerMil));
    if (name == "damagereduction") return DescribedValue::Percent(AtLevel(Configured().ExtraHitReducedDamagePerMil));
    return {};
}

// ---- toxic ----

void SpreadToxicPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    // The damage itself stays unchanged; the method serves as a hook that runs for a hit. It needs
    // two things: the special must define a Toxic to pass on, and the struck target must already
    // bear one.
    const StatusEffectDefinition* toxic = Special.GetStatusEffectDefinitionOfType(StatusEffectType::Toxic);
    if (!toxic || !damage.Target.HasStatusEffect(StatusEffectType::Toxic)) return;
    CharacterInstance& caster = Present(damage.Cast.Caster);
    // Side and index of the struck target, not of the cast's main target, set the centre, so each
    // hit on a bearer spreads from where it lands.
    for (CharacterInstance* target :
         damage.Battle.GetTargets(Configured().TargetType, damage.Target.IsEnemy(), damage.Target.Index,
                                  Configured().SideAffected, Configured().EffectType, &caster)) {
        // Goes into the side effects of this hit, so the spread is reported together with the
        // damage that caused it.
        caster.AddSpecialStatusEffect(damage.Cast, toxic->Id, *target, damage.Battle, damage.SideEffects);
    }
}

}  // namespace morvik
