/*
 * Decides whether a status effect gets onto a character and what has to leave for it.
 * AddStatusEffect takes ownership, and AddKeptStatusEffect then runs the path: CanAddStatusEffect
 * asks the protections, MakeRoomFor removes what the newcomer displaces, and only then does it get
 * a key, a place in the current list and a record. Debuffs pass through a longer chain of
 * reflection, misfire, immunity, shields, talents and a resistance roll. _keptStatusEffects owns
 * the effects, while _currentStatusEffects holds plain pointers to the active ones. The order of
 * the tests also fixes the order of the random draws.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/control/control_effects.h"
#include "rules/battle/characters/status_effects/control/protections.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// A passive effect gives way only to a passive modifier with its own id, which takes over its stacks.
bool ReplacePassiveEffectIfNeeded(StatusEffectInstance& newStatusEffect, const StatusEffectInstance& oldStatusEffect) {
    // The id alone is not enough: a newcomer of another class leaves the passive effect in place,
    // even with the same id.
    if (newStatusEffect.Id() != oldStatusEffect.Id() || !dynamic_cast<PassiveStacksStatusInstance*>(&newStatusEffect)) {
        return false;
    }
    // The count has to be taken over now, because the old effect is removed later.
    newStatusEffect.AddTotalStackCount(oldStatusEffect.GetTotalStackCount());
    return true;
}

// Whether the newcomer takes the place of a present effect of its own type.
bool TakesOver(StatusEffectInstance& newcomer, const StatusEffectInstance& present) {
    // The newcomer inherits the stacks: if the present effect counts 3, these 3 are added to its
    // own. It must have the same buff type, otherwise the next tests decide.
    if (present.IsStack() && present.Buff() == newcomer.Buff()) {
        newcomer.AddTotalStackCount(present.GetTotalStackCount());
        return true;
    }
    // Where just one of the two can stack, or the buff types of two stacks differ, they exist side
    // by side.
    if (present.CanStack() || newcomer.CanStack()) return false;
    return !present.IsPassive() || ReplacePassiveEffectIfNeeded(newcomer, present);
}

// One draw, and none for a caster who bears no such effect.
bool MisfiresDebuff(const CharacterInstance& caster, IRandom& random) {
    int32_t chance = 0;
    // Several effects add up: 100 and 150 make one roll at 250, not two rolls.
    for (auto* effect : caster.GetStatusEffects<NumberStatusInstance>(StatusEffectType::StackingDebuffMiss)) {
        chance += effect->Number();
    }
    // Without a chance the generator is not touched, so later rolls get the same draws as if this
    // test did not exist.
    return chance > 0 && random.NextBool(chance);
}

}  // namespace

// They pass no check and leave no record.
void CharacterInstance::AddFamilyStatusEffects() {
    for (const std::string& family : _families) {
        for (const std::string& id : _battleConfig.Families.Item(family)->PassiveSet) {
            // The character is caster and target in one. BaseAttack is read at this moment and is
            // not updated if the attack changes later.
            auto effect = _battleConfig.StatusEffects.Item(id)->CreateInstance({.BaseAttack = GetAttack(true, true),
                                                                                .CastedByAlly = true,
                                                                                .Caster = this,
                                                                                .MaxMana = MaxMana,
                                                                                .Target = this});
            effect->Key = GetNewStatusEffectKey();
            // The plain pointer has to be taken before the move in the next step, which leaves
            // effect empty.
            _currentStatusEffects.push_back(effect.get());
            _keptStatusEffects.push_back(std::move(effect));
            _familyPassiveEffects.push_back(id);
        }
    }
}

void CharacterInstance::AddStatusEffect(std::shared_ptr<StatusEffectInstance> newStatusEffect, BattleLogic&,
                                        const SpecialActions& specialActions, const AddStatusEffectOptions& options) {
    // Fetched before the pointer is moved away; afterwards newStatusEffect is empty.
    StatusEffectInstance& effect = Present(newStatusEffect);
    // Kept even if the effect is refused below: a reflected debuff can end up in its caster's
    // current list as a plain pointer, and this character still owns it.
    _keptStatusEffects.push_back(std::move(newStatusEffect));
    AddKeptStatusEffect(effect, specialActions, options);
}

void CharacterInstance::AddKeptStatusEffect(StatusEffectInstance& newStatusEffect, const SpecialActions& specialActions,
                                            const AddStatusEffectOptions& options) {
    // A refused effect uses up no key and pushes nothing out.
    if (!CanAddStatusEffect(newStatusEffect, specialActions, options)) return;
    const SpecialActions sideEffects;
    // Must come before the newcomer joins the list, or an Ethereal effect would clear itself and
    // others could find themselves as their own rival.
    std::vector<int32_t> removedKeys = MakeRoomFor(newStatusEffect, sideEffects);
    newStatusEffect.Key = GetNewStatusEffectKey();
    _currentStatusEffects.push_back(&newStatusEffect);

    const auto notification =
        options.IsLevelProperty ? AttackNotificationType::LevelProperty : AttackNotificationType::None;
    // The record is completed before the shocks below run, so the new effect is reported ahead of
    // what it sets off.
    SpecialActionInfo& record = Notify(specialActions, notification, options.IsMainTarget);
    record.StatusEffectConfigId = newStatusEffect.Id();
    record.StatusEffectKey = newStatusEffect.Key;
    record.StatusEffectsToRemove = std::move(removedKeys);
    // What the removals caused hangs below this record and not beside it.
    record.SideEffects = sideEffects;
    record.IsWeaponEffect = options.IsWeaponEffect;
    record.IsLevelPropertyEffect = options.IsLevelProperty;

    // The reactions below answer to a gained buff only, and only to one that really got in.
    if (!newStatusEffect.IsBuff()) return;
    for (auto* shock : GetStatusEffects<ShockStatusInstance>(StatusEffectType::Shock)) {
        shock->Apply(*this, specialActions, _battleLogic);
    }
    for (auto* drain : GetStatusEffects<ManaDrainOnBuffStatusInstance>(StatusEffectType::ManaDrainOnBuff)) {
        drain->ActivateEffect();
    }
}

// ---- whether it gets in: the first test that refuses ends the check ----

bool CharacterInstance::CanAddStatusEffect(StatusEffectInstance& statusEffect, const SpecialActions& specialActions,
                                           const AddStatusEffectOptions& options) {
    using enum StatusEffectType;
    // The tests for Ethereal, healing rules and Track come first and hold for buffs and debuffs
    // alike.
    const StatusEffectType type = statusEffect.StatusEffect();
    if (IsEthereal()) {
        Notify(specialActions, AttackNotificationType::Ethereal);
        return false;
    }
    // This refusal and the one for Track leave no record.
    if (type == ReviveOnDeath && _battleLogic.LevelHasNoHealOrRevive()) return false;
    if (HasStatusEffect(Track) && TrackStatusInstance::ShouldBlockStatusEffect(type)) return false;
    if (statusEffect.IsDebuff() && KeepsOffDebuff(statusEffect, specialActions, options)) return false;
    // Computed for any effect but used only for buffs: ResistNegation does not refuse a debuff
    // here.
    const bool negated =
        HasStatusEffect(ResistNegation) && ResistNegationStatusEffectInstance::ShouldBlockStatusEffect(type);
    if (statusEffect.IsBuff() && (HasStatusEffect(BuffShield) || negated)) {
        Notify(specialActions, AttackNotificationType::Blocked, options.IsMainTarget);
        return false;
    }
    // An effect that can stack is never compared in strength, since it adds to what is there.
    return statusEffect.CanStack() || !HasStrongerStatusEffect(statusEffect, specialActions);
}

bool CharacterInstance::KeepsOffDebuff(StatusEffectInstance& debuff, const SpecialActions& specialActions,
                                       const AddStatusEffectOptions& options) {
    using enum StatusEffectType;
    const auto refuse = [&](AttackNotificationType notification) {
        Notify(specialActions, notification, options.IsMainTarget);
        return true;
    };
    // May be null, as it is for a reflected debuff, which is passed on without a caster.
    CharacterInstance* const caster = options.Caster;
    // Bypassing skips reflection, type immunity, shields, Stealth and the resistance to mana
    // effects. Misfire, talents and the final resistance roll still apply.
    const bool bypassing =
        options.CanBypassDefensiveBuffs || (caster && caster->IsBypassDefensiveBuffsTalentActive(*this));
    // Comes before the misfire roll, so a reflected debuff uses no draw for that.
    if (!bypassing && ReflectsDebuff(debuff, specialActions, options)) return refuse(AttackNotificationType::Reflected);
    // The house rules are tested first; without them there is no draw.
    if (caster && _battleLogic.HouseRules() && MisfiresDebuff(*caster, _battleLogic.Random)) {
        return refuse(AttackNotificationType::Misfired);
    }
    if (!bypassing) {
        for (auto* immunity : GetStatusEffects<DebuffTypeImmunityStatusInstance>(DebuffTypeImmunity)) {
            if (immunity->HasImmunity(debuff)) return refuse(AttackNotificationType::Protected);
        }
    }
    // A reflected debuff counts as coming from the own side, although its caster is no longer
    // known.
    const bool fromOwnSide = options.IsReflected || (caster && caster->IsEnemy() == IsEnemy());
    // Refused without a record, and bypassing does not help.
    if (debuff.StatusEffect() == SoulConnectionReflectorReceiver && fromOwnSide) return true;
    if (!bypassing) {
        // ResistSpecialBlocking works against Silence only; the two shields stop any debuff that
        // gets this far.
        const bool shielded = HasStatusEffect(DebuffShield) || HasStatusEffect(DebuffShieldOnGain) ||
                              (debuff.StatusEffect() == Silence && HasStatusEffect(ResistSpecialBlocking));
        if (shielded) return refuse(AttackNotificationType::Resisted);
        // Asked after the shields, so a character with both reports Resisted and not Stealth.
        if (HasStatusEffect(Stealth)) return refuse(AttackNotificationType::Stealth);
    }
    return ResistsDebuff(debuff, bypassing, specialActions, options.IsMainTarget);
}

// The very same effect goes to its caster, unless he reflects too or it has been bounced before.
bool CharacterInstance::ReflectsDebuff(StatusEffectInstance& debuff, const SpecialActions& specialActions,
                                       const AddStatusEffectOptions& options) {
    CharacterInstance* const caster = options.Caster;
    // A debuff that the character gives himself is not reflected.
    if (!HasStatusEffect(StatusEffectType::DebuffReflect) || caster == this) return false;
    if (caster && !caster->HasStatusEffect(StatusEffectType::DebuffReflect) && !options.IsReflected) {
        // The caster runs his own full admission and may refuse it. The options carry no Caster,
        // and IsReflected keeps it from being sent on again.
        caster->AddKeptStatusEffect(debuff, specialActions, {.IsReflected = true});
    }
    // Reached also when there was nobody to send the effect to: it is still kept off here, and the
    // caller reports it as Reflected.
    debuff.OnReflectStatusEffect(*this);
    return true;
}

// Talents, which report themselves, and then the roll of resistance. A mana effect gives the talent two draws.
bool CharacterInstance::ResistsDebuff(const StatusEffectInstance& debuff, bool bypassing,
                                      const SpecialActions& specialActions, bool isMainTarget) {
    // Talents come ahead of the roll, so a talent that activates spares the draw for the
    // resistance.
    if (ActivatesTalent(TalentSkillType::ResistDebuffs, specialActions, isMainTarget)) return true;
    if (debuff.IsManaEffect()) {
        // The only test in this method that a bypassing caster can get around.
        if (HasStatusEffect(StatusEffectType::ResistManaEffects) && !bypassing) {
            Notify(specialActions, AttackNotificationType::Resisted);
            return true;
        }
        if (ActivatesTalent(TalentSkillType::ResistDebuffsAndManaDrain, specialActions, isMainTarget)) return true;
    }
    if (ActivatesTalent(TalentSkillType::ResistDebuffsAndManaDrain, specialActions, isMainTarget)) return true;

    // Its bearer gives up the roll, modifiers included, but has had the chance of his talents
    // before.
    if (HasStatusEffect(StatusEffectType::ResistNegation)) return false;
    int32_t chance = _baseResistancePerMil;
    for (auto* effect : GetStatusEffects<NumberStatusInstance>(StatusEffectType::StackingDebuffsResistModifier)) {
        // The modifiers add to the base: 100 with two effects of 50 makes one roll at 200 per mil.
        chance += effect->Number();
    }
    // Called even when the chance is 0, unlike the misfire roll. Leaving the call out in that case
    // could shift later draws.
    const bool resisted = _battleLogic.Random.NextBool(chance);
    if (resisted) Notify(specialActions, AttackNotificationType::Resisted);
    return resisted;
}

// What the same caster has given already and the newcomer would push out, although it does more: his weapon or talent
// must not weaken his special.
const StatusEffectInstance* CharacterInstance::StrongerEffectOfSameCaster(const StatusEffectInstance& newcomer) const {
    // Applies only under the house rules. Effects without a caster, passive ones and stacks are
    // never held back by this.
    if (!_battleLogic.HouseRules() || !newcomer.Caster || newcomer.IsPassiveOrStack()) return nullptr;
    // Rivals are effects of the same type or of two types that stand together in one overridable
    // set.
    const auto isRival = [&](StatusEffectType type) {
        return type == newcomer.StatusEffect() ||
               GLH::Any(_battleConfig.OverridableStatusEffects, [&](const auto& set) {
                   return set->Types.Contains(type) && set->Types.Contains(newcomer.StatusEffect());
               });
    };
    for (const StatusEffectInstance* present : _currentStatusEffects) {
        // Equal strength does not refuse, so the same effect can be renewed: 250 against a present
        // 300 is kept out, 300 against 300 gets in.
        if (present->Caster == newcomer.Caster && present->Buff() == newcomer.Buff() && !present->CanStack() &&
            present->Strength() > newcomer.Strength() && isRival(present->StatusEffect())) {
            return present;
        }
    }
    return nullptr;
}

// A major effect keeps off minor ones of its own type, and all of the types that it shares a set with. The record
// names the effect that stays.
bool CharacterInstance::HasStrongerStatusEffect(const StatusEffectInstance& statusEffect,
                                                const SpecialActions& specialActions) {
    // Tested first, since it also protects effects that are not major.
    if (const StatusEffectInstance* own = StrongerEffectOfSameCaster(statusEffect)) {
        SpecialActionInfo& record = Notify(specialActions, AttackNotificationType::None);
        record.StatusEffectConfigId = own->Id();
        record.StatusEffectKey = own->Key;
        return true;
    }
    // Once there is a major effect of this type its answer is final, and the sets below are not
    // looked at.
    if (const StatusEffectInstance* major = GetNonOverridableStatusEffect(statusEffect.StatusEffect())) {
        const bool weaker =
            BuffHelper::GetBuffTypeWeight(statusEffect.Buff()) < BuffHelper::GetBuffTypeWeight(major->Buff());
        // An equal or greater weight gets in, and so does an effect with the same id, which may
        // renew itself.
        if (!weaker || statusEffect.Id() == major->Id()) return false;
        SpecialActionInfo& record = Notify(specialActions, AttackNotificationType::None);
        record.StatusEffectConfigId = major->Id();
        record.StatusEffectKey = major->Key;
        return true;
    }
    for (const auto& set : _battleConfig.OverridableStatusEffects) {
        if (!set->Types.Contains(statusEffect.StatusEffect())) continue;
        // The newcomer's own type is in the set too, but a major effect of that type would have
        // been found above. Here the weights are not compared: the first major effect found
        // refuses.
        for (const StatusEffectType type : set->Types) {
            const StatusEffectInstance* major = GetNonOverridableStatusEffect(type);
            if (!major) continue;
            Notify(specialActions, AttackNotificationType::None).StatusEffectConfigId = major->Id();
            return true;
        }
    }
    return false;
}

// ---- what it pushes out; a key may be answered twice ----

std::vector<int32_t> CharacterInstance::MakeRoomFor(StatusEffectInstance& newStatusEffect,
                                                    const SpecialActions& sideEffects) {
    const StatusEffectType type = newStatusEffect.StatusEffect();
    std::vector<int32_t> keys;
    if (type == StatusEffectType::Ethereal) {
        // Without their removal hooks.
        for (const StatusEffectInstance* present : _currentStatusEffects) keys.push_back(present->Key);
        // Passive effects go as well. The objects stay alive in _keptStatusEffects, and the keys
        // tell the record what has disappeared.
        _currentStatusEffects.clear();
        return keys;
    }
    for (const StatusEffectInstance* present : _currentStatusEffects) {
        // The type has to be tested first, because TakesOver can add stacks to the newcomer; the
        // other way round it would collect the counts of foreign types.
        if (present->StatusEffect() == type && TakesOver(newStatusEffect, *present)) keys.push_back(present->Key);
    }
    for (const auto& set : _battleConfig.OverridableStatusEffects) {
        if (newStatusEffect.CanStack() || !set->Types.Contains(type)) continue;
        for (const StatusEffectInstance* present : _currentStatusEffects) {
            // Passive effects and those that can stack stay. An effect of the newcomer's own type
            // can be found a second time here, and so can one whose type is in several sets.
            if (!present->IsPassive() && !present->CanStack() && set->Types.Contains(present->StatusEffect())) {
                keys.push_back(present->Key);
            }
        }
    }
    // Gathers the keys of these removals with the others, so that the record lists them together.
    const auto clear = [&](BuffRemovalType removal, std::span<const StatusEffectType> types) {
        for (const int32_t key : RemoveStatusEffectsOfTypes(removal, _battleLogic, types, sideEffects)) {
            keys.push_back(key);
        }
    };
    // CanAddStatusEffect only holds off later effects, so those already present have to be cleared
    // when the Track effect arrives.
    if (type == StatusEffectType::Track) clear(BuffRemovalType::MinorAll, TrackStatusInstance::StatusEffectsToBlock);
    if (type == StatusEffectType::ResistNegation) {
        // Takes minor buffs only, where Track takes minor effects of both sorts.
        clear(BuffRemovalType::MinorBuff, ResistNegationStatusEffectInstance::StatusEffectsToBlock);
    }
    // Done after the loops above, since taking entries out of _currentStatusEffects while walking
    // through it would break the iteration. As keys can repeat, RemoveStatusEffect can be asked
    // for one that is already gone.
    for (const int32_t key : keys) RemoveStatusEffect(key, _battleLogic, &newStatusEffect, sideEffects);
    return keys;
}

}  // namespace morvik
