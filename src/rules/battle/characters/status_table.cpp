/*
 * Reads, ages and empties a character's table of status effects, _currentStatusEffects. The table
 * holds plain pointers, and removal erases the pointer without deleting the effect, so a removed
 * effect can still be noted, act or come back. Removals here go through RemoveStatusEffect, which
 * runs the effect's own hook before erasing; since that changes the table, callers collect keys
 * first and remove afterwards. Effects lost on death are noted in two lists, one that HasDebuffs
 * consults and one from which ReApplyRemovedPassiveStatusEffects restores passives.
 */
#include <algorithm>
#include <utility>

#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/over_time/damage_over_time.h"
#include "rules/common/glh.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

namespace {

bool IsPlainBuff(const StatusEffectInstance* effect) { return effect->IsBuff() && !effect->IsPassive(); }
bool IsPlainDebuff(const StatusEffectInstance* effect) { return effect->IsDebuff() && !effect->IsPassive(); }
bool IsShown(const StatusEffectInstance* effect) { return !effect->IsPassive() || effect->PassiveVisible(); }

// Their turns are part of what they do.
bool HasFixedDuration(StatusEffectType type) {
    using enum StatusEffectType;
    return type == DamageOnLastTurn || type == StoredDamageEffectOnLastTurn || type == MinionStoredDamageEffect ||
           type == Earthquake || type == TalentBleed || type == DelayedDamageAndManaReduction;
}

// Deaths nest and repeat, so an effect may be noted more than once.
void NoteOnce(std::vector<StatusEffectInstance*>& effects, StatusEffectInstance* effect) {
    if (!GLH::ArrayContains(effects, effect)) effects.push_back(effect);
}

}  // namespace

// ---- looking ----

StatusEffectInstance* CharacterInstance::FindStatusEffect(StatusEffectType type) const {
    // An effect that is not passive wins as soon as it is met; among passives the last one wins.
    // With passive A, plain B and passive C of one type the result is B, and without B it is C.
    StatusEffectInstance* lastPassive = nullptr;
    for (StatusEffectInstance* effect : _currentStatusEffects) {
        if (effect->StatusEffect() != type) continue;
        if (!effect->IsPassive()) return effect;
        lastPassive = effect;
    }
    return lastPassive;
}

const StatusEffectInstance* CharacterInstance::GetStatusEffectInterface(int32_t statusEffectKey) const {
    return GLH::RandomFirst(_currentStatusEffects,
                            [&](const StatusEffectInstance* effect) { return effect->Key == statusEffectKey; });
}

StatusEffectInstance* CharacterInstance::GetNonOverridableStatusEffect(StatusEffectType type) const {
    return GLH::RandomFirst(_currentStatusEffects, [&](const StatusEffectInstance* effect) {
        return effect->StatusEffect() == type && !effect->CanStack() &&
               (effect->Buff() == BuffType::MajorBuff || effect->Buff() == BuffType::MajorDebuff);
    });
}

std::vector<StatusEffectInstance*> CharacterInstance::GetPassiveStatusEffects() const {
    return GLH::Where(_currentStatusEffects, [](const StatusEffectInstance* effect) {
        return effect->IsPassive() && effect->PassiveVisible();
    });
}

bool CharacterInstance::HasBleedStatusEffect() const {
    // The same list drives BurstExistingBleeds, so a type added to it is both detected and
    // removed.
    return GLH::Any(HaemorrhageStatusInstance::BleedEffectsToRemove,
                    [&](StatusEffectType type) { return HasStatusEffect(type); });
}

bool CharacterInstance::HasBuffs() const {
    return GLH::Any(_currentStatusEffects,
                    [](const StatusEffectInstance* effect) { return effect->IsBuff() && IsShown(effect); });
}

bool CharacterInstance::HasDebuffs(bool shouldCheckRemovedOnDead) const {
    const auto isDebuff = [](const StatusEffectInstance* effect) { return effect->IsDebuff() && IsShown(effect); };
    if (GLH::Any(_currentStatusEffects, isDebuff)) return true;
    // Removal on death takes debuffs out of the table, so for a dead character the noted ones can
    // be counted in on request.
    return shouldCheckRemovedOnDead && !IsAlive() && GLH::Any(_removedStatusEffectsOnDead, isDebuff);
}

int32_t CharacterInstance::GetBuffsCount(bool countPassives) const {
    const WeaponPassiveConfiguration* weaponPassive =
        _weapon ? _weapon->Configuration().PassiveProperty.get() : nullptr;
    return GLH::Count(_currentStatusEffects, [&](const StatusEffectInstance* effect) {
        // Everything but a PassiveBuff is judged by IsBuff alone. A passive counts only on
        // request, and then only if it comes neither from the family nor from the weapon's passive
        // property.
        if (effect->Buff() != BuffType::PassiveBuff) return effect->IsBuff();
        return countPassives && !GLH::ArrayContains(_familyPassiveEffects, effect->Id()) &&
               !(weaponPassive && GLH::ArrayContains(weaponPassive->StatusEffectIds, effect->Id()));
    });
}

int32_t CharacterInstance::GetDebuffsCount() const { return GLH::Count(_currentStatusEffects, IsPlainDebuff); }

bool CharacterInstance::IsNextReviveStatusEffect(std::string_view reviveStatusEffectId) const {
    const StatusEffectInstance* effect = GetFirstStatusEffect(StatusEffectType::ReviveOnDeath);
    return effect && effect->Id() == reviveStatusEffectId;
}

// ---- turns ----

// An effect that an earlier one removes still acts; one that is added meanwhile does not.
void CharacterInstance::ApplyStatusEffectActions(const SpecialActions& actionsByStatusEffects,
                                                 BattleLogic& battleLogic) {
    IsApplyingEffects = true;
    for (StatusEffectInstance* effect : std::vector(_currentStatusEffects)) {
        // Checked before each effect, because an earlier one may have killed the character; the
        // rest are then skipped.
        if (!IsAlive() || IsGhost()) break;
        effect->ApplyEffect(battleLogic, *this, actionsByStatusEffects);
    }
    IsApplyingEffects = false;
}

void CharacterInstance::UpdateStatusEffects(std::vector<StatusEffectInfo>& statusEffectsToRemove,
                                            bool updateEffectsCastedByAllies, BattleLogic& battleLogic,
                                            const SpecialActions& sideEffects) {
    std::vector<int32_t> ended;
    for (StatusEffectInstance* effect : _currentStatusEffects) {
        // A dead character that will revive keeps its revive effect, and it loses no turn either.
        if (!IsAlive() && effect->StatusEffect() == StatusEffectType::ReviveOnDeath && WillRevive()) continue;
        // Only effects from the chosen side lose a turn, but the checks below run for both sides.
        if (effect->CastedByAlly == updateEffectsCastedByAllies) effect->DecreaseTurnsLeft();
        // Passives and stacks do not end here. Of the others, an effect still running is kept
        // outright only while its holder is alive and no ghost; otherwise ShouldBeRemoved has the
        // last word.
        if (effect->IsPassiveOrStack() || (effect->InEffect() && IsAlive() && !IsGhost())) continue;
        if (effect->ShouldBeRemoved(*this)) ended.push_back(effect->Key);
    }
    for (const int32_t key : ended) {
        statusEffectsToRemove.push_back({this, key});
        RemoveStatusEffect(key, battleLogic, nullptr, sideEffects);
    }
}

// Returns whether at least one effect was changed, so a table with only passives or fixed
// durations gives false.
bool CharacterInstance::ModifyBuffsDuration(bool applyToBuffs, int32_t turns) {
    bool found = false;
    for (StatusEffectInstance* effect : _currentStatusEffects) {
        if (HasFixedDuration(effect->StatusEffect()) || !(applyToBuffs ? IsPlainBuff(effect) : IsPlainDebuff(effect))) {
            continue;
        }
        effect->IncreaseTurnsLeft(turns);
        found = true;
    }
    return found;
}

// ---- removal ----

void CharacterInstance::RemoveStatusEffect(int32_t key, BattleLogic& battleLogic,
                                           const StatusEffectInstance* newStatusEffect,
                                           const SpecialActions& sideEffects) {
    const auto hasKey = [key](const StatusEffectInstance* effect) { return effect->Key == key; };
    StatusEffectInstance* effect = GLH::RandomFirst(_currentStatusEffects, hasKey);
    // A key may be gone already when a hook removed it earlier, so an unknown key is quietly
    // ignored.
    if (!effect) return;
    effect->OnRemoveStatusEffect(battleLogic, *this, newStatusEffect, sideEffects);  // may change the table
    // Erasing by key instead of by position holds even when the hook above has added or removed
    // entries.
    std::erase_if(_currentStatusEffects, hasKey);
}

std::vector<int32_t> CharacterInstance::RemoveStatusEffects(BuffRemovalType buffRemovalType, BattleLogic& battleLogic,
                                                            const SpecialActions& sideEffects, bool onDeath,
                                                            StatusEffectType specificStatusEffect) {
    std::vector<int32_t> keys;
    // An ethereal character keeps its effects, even on death, and the caller gets no keys.
    if (buffRemovalType == BuffRemovalType::None || IsEthereal()) return keys;
    for (StatusEffectInstance* effect : _currentStatusEffects) {
        const StatusEffectType type = effect->StatusEffect();
        if (specificStatusEffect != StatusEffectType::None && type != specificStatusEffect) continue;
        // ReviveOnDeath stays in the table on death, so that it is still there to bring the
        // character back.
        if ((onDeath && type == StatusEffectType::ReviveOnDeath) ||
            !BuffHelper::Removes(buffRemovalType, effect->Buff())) {
            continue;
        }
        if (onDeath) NoteOnce(_removedStatusEffectsOnDead, effect);
        keys.push_back(effect->Key);
    }
    if (onDeath) {
        // Visible passives go on death whatever removal kind or specific type was asked for. They
        // are noted twice because the two lists serve different readers: one restores them, the
        // other answers HasDebuffs.
        for (StatusEffectInstance* effect : GetPassiveStatusEffects()) {
            NoteOnce(_removedPassiveStatusEffects, effect);
            NoteOnce(_removedStatusEffectsOnDead, effect);
            keys.push_back(effect->Key);
        }
    }
    for (const int32_t key : keys) RemoveStatusEffect(key, battleLogic, nullptr, sideEffects);
    return keys;
}

std::vector<int32_t> CharacterInstance::RemoveStatusEffectsOfTypes(BuffRemovalType buffRemovalType,
                                                                   BattleLogic& battleLogic,
                                                                   std::span<const StatusEffectType> statusEffectTypes,
                                                                   const SpecialActions& sideEffects) {
    std::vector<int32_t> keys;
    if (IsEthereal()) return keys;
    // Keys come out grouped by the order of the types given, not by table order. Passives stay,
    // since Removes accepts none of them.
    for (const StatusEffectType type : statusEffectTypes) {
        for (const StatusEffectInstance* effect : _currentStatusEffects) {
            if (effect->StatusEffect() == type && BuffHelper::Removes(buffRemovalType, effect->Buff())) {
                keys.push_back(effect->Key);
            }
        }
    }
    for (const int32_t key : keys) RemoveStatusEffect(key, battleLogic, nullptr, sideEffects);
    return keys;
}

void CharacterInstance::RemoveKeepConditionStatusEffectsIfNeeded(
    BattleLogic& battleLogic, const SpecialActions& specialActions,
    std::vector<StatusEffectInfo>& statusEffectsToRemoveInfos) {
    std::vector<int32_t> keys;
    for (const StatusEffectInstance* effect : _currentStatusEffects) {
        // ShouldBeRemoved is asked only of effects with keep conditions, so ones that merely ran
        // out are left to UpdateStatusEffects.
        if (!effect->HasKeepConditions() || !effect->ShouldBeRemoved(*this)) continue;
        keys.push_back(effect->Key);
        statusEffectsToRemoveInfos.push_back({this, effect->Key});
    }
    if (keys.empty()) return;
    for (const int32_t key : keys) RemoveStatusEffect(key, battleLogic, nullptr, specialActions);
    // The keys are moved last because the loop above still needs them.
    Notify(specialActions, AttackNotificationType::None).StatusEffectsToRemove = std::move(keys);
}

void CharacterInstance::ReApplyRemovedPassiveStatusEffects(BattleLogic&, const SpecialActions& specialActionInfos) {
    // The list is emptied before the first effect is added, so anything noted meanwhile stays for
    // the next call and cannot disturb this loop.
    for (StatusEffectInstance* effect : std::exchange(_removedPassiveStatusEffects, {})) {
        AddKeptStatusEffect(*effect, specialActionInfos, {.IsMainTarget = true});
    }
}

}  // namespace morvik
