/*
 * Supplies the shared behaviour of the extra rules of a special: neutral defaults for the hooks,
 * and helpers that concrete kinds build on. In a cast, GetTargets collects the candidates,
 * FilterMissesFromTargets reduces them to those reached, and Apply, empty here, is where a kind
 * acts on them. The helpers for effects change the target first and then append a record to the
 * list of actions of the cast, so the list tells what happened in order. Chain strikes instead
 * extend the targets of the direct effects, with a random selection made here.
 */
#include "rules/battle/skills/character_special_property_instance.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/math_utils.h"

namespace morvik {

namespace {

// Gives mana as a share of the target's maximum, rounded up. With a power of 150 and a maximum of
// 85, 12750 / 1000 becomes 13 mana.
void AddManaOfProperty(UseSpecialInfo& cast, BattleLogic& battleLogic, int32_t powerPerMil, CharacterInstance& target,
                       const SpecialActions& specialActions) {
    if (!battleLogic.CanApplyEffectFromSpecial(cast, target, specialActions, SpecialEffectType::AddMana)) return;
    auto notification = AttackNotificationType::None;
    const int32_t power = BattleLogic::ApplyRegenerationInvulnerabilitiesIfNeeded(target, powerPerMil, notification);
    // When the target's invulnerabilities leave no power, nothing is recorded. Without this exit
    // an empty mana record would be appended.
    if (power < 1) return;
    SpecialAction record = target.AddMana(MathUtils::IntegerCeilDivision(power * target.MaxMana, 1000), battleLogic);
    // The flags have to be set before the record is moved into the list.
    record->ExecuteAfterMainEffect = true;
    record->AttackNotification = notification;
    specialActions.Append(std::move(record));
}

// Applies one effect of the cast to the target and appends its record.
SpecialActionInfo& ApplyAndRecord(UseSpecialInfo& cast, BattleLogic& battleLogic, SpecialEffectType effectType,
                                  int32_t powerPerMil, CharacterInstance& target, const SpecialActions& specialActions,
                                  const SpecialEffectOptions& options) {
    // A fresh list for each hit, so that whatever the hit triggers is attached to its own record
    // rather than mixed into the list of the cast.
    const SpecialActions sideEffects;
    auto notification = AttackNotificationType::None;
    // The hit comes before the record because the record stores the health and armour damage that
    // it returns.
    const HitResult hit =
        Present(cast.Caster)
            .ApplySpecialEffect(cast, effectType, powerPerMil, target, sideEffects, battleLogic, notification, options);
    auto& record = specialActions.Add(battleLogic.GetNewSpecialActionIndex(), target, effectType, hit.HealthDamage,
                                      hit.ArmorDamage);
    record.SideEffects = sideEffects;
    record.AttackNotification = notification;
    // The reference lets the caller complete the record. Both callers do so before they append
    // another one.
    return record;
}

}  // namespace

// The defaults of the hooks change nothing, so a kind overrides just those it needs.
void CharacterSpecialPropertyInstance::ApplyBeforeDirectEffects(UseSpecialInfo&, BattleLogic&, const SpecialActions&) {}
void CharacterSpecialPropertyInstance::Apply(UseSpecialInfo&, const CharacterList&, BattleLogic&,
                                             const SpecialActions&) {}
void CharacterSpecialPropertyInstance::ModifyDamage(SpecialDamage&) {}
bool CharacterSpecialPropertyInstance::IsStrongAgainstElement(ElementType) const { return false; }
std::string_view CharacterSpecialPropertyInstance::DescribedMinionId() const { return {}; }
DescribedValue CharacterSpecialPropertyInstance::GetParameterFormat(std::string_view) const { return {}; }

// The result replaces the current targets instead of being added to them, so an override has to
// include those it wants to keep.
CharacterList CharacterSpecialPropertyInstance::GetExtraTargetsForDirectEffect(const CharacterInstance&,
                                                                               CharacterInstance*,
                                                                               const CharacterList& currentTargets,
                                                                               CharacterList&, BattleLogic&) {
    return currentTargets;
}

int32_t CharacterSpecialPropertyInstance::AtLevel(const ByLevel& number) const { return number.At(Special.Level); }

// Works out the side first and then the centre, because the centre of a status effect steal
// depends on the final side.
CharacterList CharacterSpecialPropertyInstance::GetTargets(UseSpecialInfo& useSpecialInfo,
                                                           BattleLogic& battleLogic) const {
    const ISpecialPropertyWithTargets* targets = Config.WithTargets();
    if (!targets) return {};
    CharacterInstance& caster = Present(useSpecialInfo.Caster);
    const SideAffectedType configured = targets->GetSideAffected();
    SideAffectedType side = BattleLogic::ActualSideAffected(caster, configured);
    // The test looks at the configured side, since the resolved one already depends on who casts.
    // A curse thus turns a property aimed at the caster's opponents onto the caster's own side,
    // and leaves the other settings alone.
    if (useSpecialInfo.IsCursed && configured == SideAffectedType::Enemies) {
        side = SideAffectedTypeHelper::OppositeOf(side);
    }

    // Unless a kind below says otherwise, the targets lie around the main target of the cast.
    bool centreIsEnemy = useSpecialInfo.MainTargetIsEnemy;
    int32_t centreIndex = useSpecialInfo.MainTargetIndex;
    // With a side value other than these two there is no single side to move the centre to, so a
    // steal then keeps the main target as its centre.
    const bool isOneSide = side == SideAffectedType::Enemies || side == SideAffectedType::Heroes;
    // A steal moves its centre to the side it affects. If the main target has index 2 and the
    // caster index 4, a property set to Enemies is centred on index 2 of the resolved side, and
    // one set to Heroes on index 4.
    if (PropertyType() == SpecialProperty::StatusEffectSteal && isOneSide) {
        centreIsEnemy = side == SideAffectedType::Enemies;
        if (configured == SideAffectedType::Heroes) centreIndex = caster.Index;
    } else if (PropertyType() == SpecialProperty::CustomSupportAttack) {
        // This kind is centred on the caster, whatever the main target of the cast is.
        centreIsEnemy = caster.IsEnemy();
        centreIndex = caster.Index;
    }
    return battleLogic.GetTargets(targets->GetTargetType(), centreIsEnemy, centreIndex, side, targets->GetEffectType(),
                                  &caster, {.FilterBySpecialMainEffectType = true, .AddPropertyTargets = true});
}

// The empty accuracy means that no custom value is given. A kind with its own accuracy can
// override this and call the helper below with it.
CharacterList CharacterSpecialPropertyInstance::FilterMissesFromTargets(UseSpecialInfo& useSpecialInfo,
                                                                        BattleLogic& battleLogic,
                                                                        const CharacterList& specialPropertyTargets,
                                                                        const SpecialActions& specialActions) {
    return FilterMissesFromTargetsWithCustomAccuracy(useSpecialInfo, battleLogic, specialPropertyTargets,
                                                     specialActions, {});
}

CharacterList CharacterSpecialPropertyInstance::FilterMissesFromTargetsWithCustomAccuracy(
    UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic, const CharacterList& specialPropertyTargets,
    const SpecialActions& specialActions, std::optional<int32_t> customAccuracyPerMil) const {
    const ISpecialPropertyWithTargets* targets = Config.WithTargets();
    // A kind without targets of its own has no effect type to check, so the list comes back
    // unfiltered.
    if (!targets) return specialPropertyTargets;
    // The test for emptiness matters: with no definitions the loop below would ask nothing, and
    // every target would count as missed.
    const bool perDefinition = Config.AppliesStatusEffectsOnAllTargets() && !Special.StatusEffectsDefinitions.Empty();
    CharacterList reached;
    for (size_t i = 0; i < specialPropertyTargets.size(); i++) {
        CharacterInstance& target = *specialPropertyTargets[i];
        const auto passes = [&](const EffectCheck& check) {
            return battleLogic.CanApplyEffectFromSpecial(useSpecialInfo, target, specialActions,
                                                         targets->GetEffectType(), check);
        };
        bool passed = false;
        if (perDefinition) {
            // Every one is asked: a mirroring target gives each of them to the caster.
            for (const auto& definition : Special.StatusEffectsDefinitions) {
                // The compound assignment still makes the call when an earlier definition has
                // passed, where a logical or would stop. One pass is enough: with miss, pass, miss
                // the target is kept after three checks. The first place is that in the incoming
                // list, so it does not move on when the first target is missed.
                passed |= passes({.CustomEffectAccuracyPerMil = customAccuracyPerMil,
                                  .StatusEffectForReflect = definition.Value,
                                  .IsFirstOnTargetList = i == 0});
            }
        } else {
            // Without definitions to go through, a single check decides, and an armour steal asks
            // for it to be bypassed.
            passed = passes({.CustomEffectAccuracyPerMil = customAccuracyPerMil,
                             .ShouldByPassCheck = PropertyType() == SpecialProperty::ArmorSteal});
        }
        // Targets keep their incoming order, and one that was listed twice is checked twice.
        if (passed) reached.push_back(&target);
    }
    return reached;
}

// Applies one effect to each target in turn. Mana takes a path of its own, and the other supported
// types go through the caster's ApplySpecialEffect.
void CharacterSpecialPropertyInstance::ApplySpecialEffect(UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic,
                                                          const PropertyEffect& effect, const CharacterList& targets,
                                                          const SpecialActions& specialActions) const {
    using enum SpecialEffectType;
    const SpecialEffectType type = effect.EffectType;
    // A property without an effect ends here. Otherwise None would reach the exception below.
    if (type == None) return;
    for (CharacterInstance* target : targets) {
        if (type == AddMana) {
            // Mana uses only the power of the effect; its armour, main target and bypass settings
            // play no part.
            AddManaOfProperty(useSpecialInfo, battleLogic, effect.PowerMultiplierPerMil, *target, specialActions);
            continue;
        }
        // The type is the same for the whole list, so this fails at the first target, before
        // anything has been applied. An empty list does not raise it.
        if (type != Heal && type != Damage && type != Revival && type != Armor) {
            throw GameLogicException("SpecialEffectType." + NameOf(type) +
                                     " not supported as property special effect type.");
        }
        const EffectCheck check = {.IsDirectTarget = effect.IsDirectTarget,
                                   .ShouldByPassCheck = effect.ShouldBypassCheck};
        if (!battleLogic.CanApplyEffectFromSpecial(useSpecialInfo, *target, specialActions, type, check)) continue;
        // Side and index together identify the main target, as an index alone could also match a
        // character on the other side. An armour multiplier of 0 counts as given and is kept; only
        // an absent one is replaced by that of the special.
        const SpecialEffectOptions options = {
            .IsMainTarget = target->IsEnemy() == effect.MainTargetIsEnemy && target->Index == effect.MainTargetIndex,
            .TypeOfTarget = effect.TypeOfTarget,
            .IsPropertyEffect = true,
            .ArmorPowerMultiplierPerMil =
                effect.ArmorPowerMultiplierPerMil.value_or(Special.ArmorDamageIncrementPerMil()),
        };
        // ApplyAndRecord passes the options to the hit but does not copy the main target flag into
        // the record, so it is set here.
        ApplyAndRecord(useSpecialInfo, battleLogic, type, effect.PowerMultiplierPerMil, *target, specialActions,
                       options)
            .IsMainTarget = options.IsMainTarget;
    }
}

void CharacterSpecialPropertyInstance::ApplySecondaryDirectSpecialEffect(
    const CharacterList& targets, UseSpecialInfo& useSpecialInfo, SpecialEffectType effectType,
    int32_t powerMultiplierPerMil, TargetType targetType, const SpecialActions& specialActions,
    BattleLogic& battleLogic) {
    for (CharacterInstance* target : targets) {
        // This check answers the opposite question to CanApplyEffectFromSpecial: true means that
        // the target is skipped. The type None is not turned away beforehand, so a target that is
        // not missed gets a record for it too.
        if (battleLogic.EffectTargetIsMissed(useSpecialInfo, *target, specialActions, effectType,
                                             effectType != SpecialEffectType::None)) {
            continue;
        }
        auto& record = ApplyAndRecord(
            useSpecialInfo, battleLogic, effectType, powerMultiplierPerMil, *target, specialActions,
            {.IsMainTarget = target->Index == useSpecialInfo.MainTargetIndex, .TypeOfTarget = targetType});
        // The method is static, so the element comes from the caster's special. A caster without
        // one leaves the record marked as not strong.
        const CharacterSpecialInstance* current = useSpecialInfo.Caster->GetSpecial();
        record.IsStrongElementAttack = current && current->StrongAttackElement() == target->Element();
    }
}

CharacterList CharacterSpecialPropertyInstance::SelectRandomChainStrikeTargets(
    int32_t extraHitChancePerMil, int32_t maxExtraHits, const CharacterInstance& caster, CharacterInstance* mainTarget,
    const CharacterList& targetPool, BattleLogic& battleLogic, bool allowGhosts) {
    // The main target opens the chain without a draw and without passing the taunt and ghost
    // filters.
    CharacterList chain = {mainTarget};
    const CharacterList reachable = BattleLogic::FilterTargetsByTaunt(targetPool, &caster, SpecialEffectType::Damage);
    CharacterList pool = BattleLogic::FilterTargetsByGhost(reachable, allowGhosts);
    // If the ghost filter removes everyone, the targets left by the taunt filter are used again,
    // so that ghosts are struck rather than nobody.
    if (pool.empty()) pool = reachable;
    // The maximum limits the attempts, not the successes. With 3 attempts that succeed, fail and
    // succeed, the chain has 3 entries including the main target; with a maximum of 0 it holds the
    // main target alone.
    for (int32_t attempt = 0; attempt < maxExtraHits; attempt++) {
        // A failed draw uses up its attempt but does not end the chain.
        if (!battleLogic.Random.NextBool(extraHitChancePerMil)) continue;
        // The pool is not reduced after a draw, so the same character can be struck several times.
        // The size test below keeps a pool with a single character from redrawing forever.
        CharacterInstance* next = &battleLogic.SelectRandomTarget(pool);
        // The first jump leaves the main target if it can.
        while (attempt == 0 && pool.size() >= 2 && next == mainTarget) next = &battleLogic.SelectRandomTarget(pool);
        chain.push_back(next);
    }
    return chain;
}

}  // namespace morvik
