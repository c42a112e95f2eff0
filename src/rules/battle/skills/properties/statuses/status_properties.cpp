/*
 * Carries out the special properties that give, remove, steal or prolong status effects, and
 * registers their kinds. Depending on the kind, Apply walks the targets it is passed, the cast's
 * direct-effect targets or a list it searches for itself, and what it does is reported through the
 * shared SpecialActions. Stealing takes two calls in order: ApplyBeforeDirectEffects notes effects
 * in the cast, and Apply later strips the targets, adds those notes and deals out copies.
 * Descriptions are filled from the same configurations, without a battle.
 */
#include "rules/battle/skills/properties/statuses/status_properties.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/special_texts.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(ApplyStatusEffectOnBuffedTargetPropertyConfiguration) = {MEMBER(StatusEffectId), MEMBER(Turns)};
MODEL_MEMBERS(ClearStatusEffectsByTypePropertyConfiguration) = {
    MEMBER(StatusEffect), MEMBER(SideAffected), MEMBER(Target), MEMBER(EffectType), MEMBER(RemovalType)};
// EffectType, TargetType and SideAffected are not repeated here, because the base
// TargetedPropertyConfiguration lists them.
MODEL_MEMBERS(StatusEffectStealPropertyConfiguration) = {
    MEMBER(StealToTargetType), MEMBER(StealToSideAffected), MEMBER(StealStatusEffectType),
    MEMBER(SpecificStealStatusEffectType), MEMBER(ShouldHaveExtraDescription, Optional)};
MODEL_MEMBERS(ModifyStatusEffectDurationPropertyConfiguration) = {MEMBER(ApplyToBuffs), MEMBER(Turns),
                                                                  MEMBER(IsDelayed)};
MODEL_MEMBERS(ExtraStatusEffectPropertyConfiguration) = {MEMBER(RequiredStatusEffect), MEMBER(StatusEffects)};
MODEL_MEMBERS(RandomStatusEffectsPropertyConfiguration) = {MEMBER(Turns), MEMBER(StatusEffectIds)};

// Each call ties one SpecialProperty value to the class that holds its settings and the class that
// acts on them. A further kind of this family needs its own call here besides its enum value.
void AddStatusPropertyKinds() {
    AddKind<ApplyStatusEffectOnBuffedTargetPropertyConfiguration, ApplyStatusEffectOnBuffedTargetPropertyInstance>(
        SpecialProperty::ApplyStatusEffectOnBuffedTarget);
    AddKind<ClearStatusEffectsByTypePropertyConfiguration, ClearStatusEffectsByTypePropertyInstance>(
        SpecialProperty::ClearStatusEffectsByType);
    AddKind<StatusEffectStealPropertyConfiguration, StatusEffectStealPropertyInstance>(
        SpecialProperty::StatusEffectSteal);
    AddKind<ModifyStatusEffectDurationPropertyConfiguration, ModifyStatusEffectDurationPropertyInstance>(
        SpecialProperty::ModifyStatusEffectDuration);
    AddKind<ExtraStatusEffectPropertyConfiguration, ExtraStatusEffectPropertyInstance>(
        SpecialProperty::ExtraStatusEffect);
    AddKind<RandomStatusEffectsPropertyConfiguration, RandomStatusEffectsPropertyInstance>(
        SpecialProperty::RandomStatusEffects);
}

// Works on the cast's direct-effect targets and ignores the list it is passed.
void ApplyStatusEffectOnBuffedTargetPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&,
                                                            BattleLogic& battle, const SpecialActions& actions) {
    // The id has to resolve even under the common rules, since the result is dereferenced before
    // the house rules are looked at.
    const auto& configuration = *GLH::Resolve(Configured().StatusEffectId, battle.BattleConfig().StatusEffects);
    if (!battle.HouseRules()) return;  // the common rules find nobody to give it to
    CharacterInstance& caster = Present(cast.Caster);
    for (CharacterInstance* target : cast.DirectEffectTargets) {
        // Tested first, so that a target without buffs never reaches CanApplyEffectFromSpecial,
        // which is handed the actions.
        if (!target->HasBuffs()) continue;
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::None)) continue;
        // CastedByAlly compares the two sides instead of asking for heroes: an enemy who casts on
        // an enemy gives true, an enemy who casts on a hero gives false. PreviousInstance is the
        // first effect of the same type that the target already bears.
        auto effect = configuration.CreateInstance({
            .Level = caster.SpecialLevel(),
            .BaseAttack = caster.GetAttack(true, true),
            .TurnsDuration = Configured().Turns,
            .CastedByAlly = caster.IsEnemy() == target->IsEnemy(),
            .Caster = &caster,
            .Target = target,
            .PreviousInstance = target->GetFirstStatusEffect(configuration.StatusEffect()),
        });
        target->AddStatusEffect(std::move(effect), battle, actions, {.IsMainTarget = true, .Caster = &caster});
    }
}

// Any name but "turns" gives an empty value.
DescribedValue ApplyStatusEffectOnBuffedTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "turns") return DescribedValue::Integer(Configured().Turns);
    return {};
}

// The side that is searched is not turned for a caster who is an enemy.
void ClearStatusEffectsByTypePropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                                     const SpecialActions& actions) {
    const auto& config = Configured();
    const PropertyCentre centre(cast, config.SideAffected);
    for (CharacterInstance* target : battle.GetTargets(config.Target, centre.IsEnemy(), centre.Index,
                                                       config.SideAffected, config.EffectType, cast.Caster)) {
        // The dead and those without the effect are passed over here, so no record is added for
        // them. Past this test a record is added whatever keys come back.
        if (!target->IsAlive() || !target->HasStatusEffect(config.StatusEffect)) continue;
        // What the removal sets off is gathered in a list of its own for each target, so that it
        // hangs under that target's record instead of standing beside it in actions. Its being
        // const does not keep it from filling: Add is called on const SpecialActions throughout.
        const SpecialActions sideEffects;
        std::vector<int32_t> keys =
            target->RemoveStatusEffects(config.RemovalType, battle, sideEffects, false, config.StatusEffect);
        auto& record = actions.Add(battle.GetNewSpecialActionIndex(), *target, config.EffectType);
        record.SideEffects = sideEffects;
        record.StatusEffectsToRemove = std::move(keys);
    }
}

// ---- stealing ----

namespace {

// One draw for each that is tried: the first without an effect of that type, or else the last.
CharacterInstance& DrawReceiver(CharacterList candidates, StatusEffectType type, BattleLogic& battle) {
    // The list is a copy, so drawing from it leaves the caller's receivers whole for the next
    // effect. It must not be empty, as the first pick is made without a test. With three
    // candidates of whom the first two drawn bear the type, a third draw follows, and that one is
    // returned whether he bears it or not.
    CharacterInstance* receiver = battle.PickAndRemove(candidates);
    while (receiver->HasStatusEffect(type) && !candidates.empty()) receiver = battle.PickAndRemove(candidates);
    return *receiver;
}

// Builds a new instance from the stolen one's configuration and leaves the stolen one as it is.
// Level, base attack and remaining turns carry over, so an effect given for 5 turns with 2 left
// arrives with 2. The caster becomes the one who steals, and the maximum mana is the receiver's.
void HandOver(const StatusEffectInstance& stolen, CharacterInstance& caster, CharacterInstance& receiver,
              BattleLogic& battle, const SpecialActions& actions) {
    auto copy = stolen.Configuration.CreateInstance({
        .Level = stolen.Level,
        .BaseAttack = stolen.BaseAttack,
        .TurnsDuration = stolen.TurnsLeft,
        .CastedByAlly = caster.IsEnemy() == receiver.IsEnemy(),
        .Caster = &caster,
        .MaxMana = receiver.MaxMana,
        .Target = &receiver,
        .PreviousInstance = &stolen,
    });
    // Has to come before the next line, where the copy is moved away.
    copy->SetupInternalValues(stolen);
    receiver.AddStatusEffect(std::move(copy), battle, actions);
}

}  // namespace

// Only notes the effects with their bearer and removes nothing. An effect must pass both filters:
// the specific type, where None lets any through, and the buff removal type. The keys are bare
// pointers, and Apply still reads the effects after Strip has taken them off, so the instances
// have to live until the dealing is done.
void StatusEffectStealPropertyInstance::AddStatusEffectsToStealToOriginalEffectOwners(CharacterInstance& target,
                                                                                      EffectOwners& owners) const {
    const StatusEffectType only = Configured().SpecificStealStatusEffectType;
    for (StatusEffectInstance* effect : target.GetStatusEffects()) {
        if (only != StatusEffectType::None && only != effect->StatusEffect()) continue;
        if (BuffHelper::Removes(Configured().StealStatusEffectType, effect->Buff())) owners.SetItem(effect, &target);
    }
}

// Takes its targets from the cast's own map, under this property, since no list is passed this
// early. The effects stay where they are. The notes let Apply deal out a copy of an effect that is
// gone by the time Strip runs.
void StatusEffectStealPropertyInstance::ApplyBeforeDirectEffects(UseSpecialInfo& cast, BattleLogic& battle,
                                                                 const SpecialActions& actions) {
    for (CharacterInstance* target : cast.PropertiesToTargets.Item(this)) {
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::None)) continue;
        AddStatusEffectsToStealToOriginalEffectOwners(*target, cast.StatusEffectsToStealToOriginalEffectOwners);
    }
}

// Takes the matching effects off the targets and returns them with their former bearers; handing
// them on is left to Apply.
auto StatusEffectStealPropertyInstance::Strip(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                              const SpecialActions& actions) const -> EffectOwners {
    EffectOwners stolen;
    for (CharacterInstance* target : targets) {
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::None)) continue;
        // Noted before the removal, because RemoveStatusEffects gives back only integer keys,
        // while the copies need the instances themselves.
        AddStatusEffectsToStealToOriginalEffectOwners(*target, stolen);
        const SpecialActions sideEffects;
        std::vector<int32_t> keys = target->RemoveStatusEffects(Configured().StealStatusEffectType, battle, sideEffects,
                                                                false, Configured().SpecificStealStatusEffectType);
        // A target that lost nothing gets no record and adds nothing to the cast's count.
        if (keys.empty()) continue;
        // Added to the count, not assigned, so that removals already counted in this cast are
        // kept.
        cast.NumberOfRemovedStatusEffects += static_cast<int32_t>(keys.size());
        auto& record = actions.Add(battle.GetNewSpecialActionIndex(), *target);
        record.SideEffects = sideEffects;
        record.StatusEffectsToRemove = std::move(keys);
    }
    return stolen;
}

// Strips first and looks for receivers afterwards, so the targets lose their effects even when
// nobody is found to take them.
void StatusEffectStealPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                              const SpecialActions& actions) {
    EffectOwners stolen = Strip(cast, targets, battle, actions);
    const CharacterList receivers = PropertyCentre(cast, Configured().StealToSideAffected)
                                        .Targets(battle, Configured().StealToTargetType, SpecialEffectType::None);
    if (receivers.empty()) return;
    // Joins the effects noted before the direct effects to those just stripped, and the key test
    // keeps one found both times from being dealt twice. If A and B were noted and only A was
    // still there to strip, the result holds A and B, once each.
    for (const auto& [effect, owner] : cast.StatusEffectsToStealToOriginalEffectOwners) {
        if (!stolen.ContainsKey(effect)) stolen.Add(effect, owner);
    }
    for (const auto& [effect, owner] : stolen) {
        // The notes belong to the cast and not to this property, so they can name owners outside
        // this call's targets; those are left out. An effect whose owner has died is not dealt
        // either, even if it was stripped a moment ago.
        if (!owner->IsAlive() || !GLH::ArrayContains(targets, owner)) continue;
        // Drawn anew for each effect, so one receiver can get several. If the test below refuses
        // him, no other is drawn and that effect goes to nobody.
        CharacterInstance& receiver = DrawReceiver(receivers, effect->StatusEffect(), battle);
        if (battle.CanApplyEffectFromSpecial(cast, receiver, actions, SpecialEffectType::None))
            HandOver(*effect, *cast.Caster, receiver, battle, actions);
    }
}

// ---- more, and for longer ----

void ModifyStatusEffectDurationPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets,
                                                       BattleLogic& battle, const SpecialActions& actions) {
    const AffectedStatusEffectType affected = Configured().ApplyToBuffs;
    for (CharacterInstance* target : targets) {
        // The two tests are independent and each excludes only the opposite value, so Both passes
        // both. A target with buffs and debuffs changed then gets two notifications, each with its
        // own index; where ModifyBuffsDuration returns false, none is added.
        if (affected != AffectedStatusEffectType::Debuff && target->ModifyBuffsDuration(true, Configured().Turns)) {
            actions.Add(battle.GetNewSpecialActionIndex(), *target, AttackNotificationType::BuffAmplified);
        }
        if (affected != AffectedStatusEffectType::Buff && target->ModifyBuffsDuration(false, Configured().Turns)) {
            actions.Add(battle.GetNewSpecialActionIndex(), *target, AttackNotificationType::DebuffAmplified);
        }
    }
}

DescribedValue ModifyStatusEffectDurationPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "turns") return DescribedValue::Integer(Configured().Turns);
    return {};
}

// Calls once for each bearer, with that bearer's side and index as the centre. Two bearers among
// three direct-effect targets make two calls, so a character near both can be reached twice.
void ExtraStatusEffectPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                              const SpecialActions& actions) {
    for (CharacterInstance* target : cast.DirectEffectTargets) {
        // Asked when the target's turn comes, not for all beforehand, so an effect that an earlier
        // target's call has given to this one can count.
        if (!target->HasStatusEffect(Configured().RequiredStatusEffect)) continue;
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::None)) continue;
        battle.ApplyStatusEffectsFromSpecialProperty(cast, *cast.Caster, target->IsEnemy(), target->Index,
                                                     Configured().StatusEffects, actions);
    }
}

// Asks the configured effects in their order, and the first that knows the name answers; if two
// know it, the earlier one in the list wins. The instances are made only for this, with a level
// and turns but no caster or target.
DescribedValue ExtraStatusEffectPropertyInstance::GetParameterFormat(std::string_view name) const {
    for (const StatusEffectDefinition& definition : Configured().StatusEffects) {
        const auto effect = GLH::Resolve(definition.Id, Special.BattleConfig.StatusEffects)
                                ->CreateInstance({.Level = Special.Level, .TurnsDuration = definition.Turns});
        if (DescribedValue value = effect->GetStatusEffectValueFormat(name, Special.IsBoss)) return value;
    }
    return {};
}

// The pointers are borrowed from the battle configuration and must not outlive it. The configured
// order is kept, and an id listed twice comes back twice.
std::vector<const StatusEffectConfiguration*> RandomStatusEffectsPropertyInstance::GetStatusEffects(
    const BattleConfiguration& battleConfiguration) const {
    std::vector<const StatusEffectConfiguration*> effects;
    for (const std::string& id : Configured().StatusEffectIds) {
        if (const auto* effect = battleConfiguration.StatusEffects.TryGetValue(id)) effects.push_back(effect->get());
    }
    return effects;
}

void RandomStatusEffectsPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                                const SpecialActions& actions) {
    const std::vector<std::string>& ids = Configured().StatusEffectIds;
    // Without ids there is no valid index to draw below.
    if (ids.empty()) return;
    for (CharacterInstance* target : targets) {
        // One draw for each target from the battle's own generator, so the number and order of
        // targets shape the draws that follow. With three ids the index is 0, 1 or 2.
        const std::string& id = At(ids, battle.Random.NextInt(static_cast<int32_t>(ids.size())));
        auto effect = battle.BattleConfig().StatusEffects.Item(id)->CreateInstance({
            .Level = Special.Level,
            .TurnsDuration = Configured().Turns,
            .CastedByAlly = cast.Caster->IsEnemy() == target->IsEnemy(),
            .Caster = cast.Caster,
            .MaxMana = target->MaxMana,
            .Target = target,
        });
        target->AddStatusEffect(
            std::move(effect), battle, actions,
            {.IsMainTarget = true, .Caster = cast.Caster, .CanBypassDefensiveBuffs = cast.IsEventSpecial});
    }
}

// Makes instances only to have them described, and leaves the wording to the SpecialTexts in use.
// There is no caster or target to compare here, so CastedByAlly is read from the configured side,
// where Heroes means the caster's own.
DescribedValue RandomStatusEffectsPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name != "statuseffects") return {};
    std::vector<std::shared_ptr<StatusEffectInstance>> effects;
    for (const StatusEffectConfiguration* effect : GetStatusEffects(Special.BattleConfig)) {
        effects.push_back(
            effect->CreateInstance({.Level = Special.Level,
                                    .TurnsDuration = Configured().Turns,
                                    .CastedByAlly = Configured().SideAffected == SideAffectedType::Heroes}));
    }
    return DescribedValue::Prepared(
        SpecialTexts::Current().ListOfStatusEffects(effects, Configured().SideAffected, Special.IsBoss));
}

}  // namespace morvik
