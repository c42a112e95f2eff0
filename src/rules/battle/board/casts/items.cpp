/*
 * Carries out the use of a battle item and tells beforehand whether it would do a given character
 * any good. UseItem takes one from the stock, runs UseItemOn for each target, passes the records
 * to Handler and then sees to the board, the fallen and the next turn. UseItemOn combines the
 * item's parts, from removed buffs to mana and new effects, into one record per target. IsOfUse
 * looks at the same parts without changing anything, and UseItem does not consult it.
 */
#include "rules/battle/board/casts/item_use.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"

namespace morvik {

namespace {

void AddStatusEffectsOfItem(const BattleItemConfiguration& item, CharacterInstance& target, BattleLogic& battle,
                            const SpecialActions& records) {
    for (const std::string& id : item.StatusEffects) {
        const StatusEffectConfiguration& config = *GLH::Resolve(id, battle.BattleConfig().StatusEffects);
        // A mana effect has nothing to work on in a target that has no mana, so only the item's
        // other effects are added.
        if (config.IsManaEffect() && target.MaxMana < 1) continue;
        // An item has no caster. Its HealthPoints serve as the base attack, and since it comes
        // from the player, only a hero counts as helped by an ally.
        const auto effect = config.CreateInstance({.BaseAttack = item.HealthPoints,
                                                   .TurnsDuration = item.StatusEffectTurns,
                                                   .CastedByAlly = !target.IsEnemy(),
                                                   .MaxMana = target.MaxMana,
                                                   .Target = &target});
        // Set before the effect is added, so that the target can already tell where it comes from
        // while taking it on.
        Present(effect).IsItemEffect = true;
        target.AddStatusEffect(effect, battle, records, {.IsMainTarget = true});
    }
}

bool ChangesHealth(const BattleItemConfiguration& item, const CharacterInstance& one, const BattleLogic& battle) {
    const SpecialEffectType effect = item.DirectSpecialEffectType;
    if (effect == SpecialEffectType::None || !one.IsPossibleTarget(effect, true, false)) return false;
    // Healing and revival count only if points would be left after the target's modifiers. Any
    // other direct effect is of use as soon as the target can be chosen for it.
    if (effect != SpecialEffectType::Heal && effect != SpecialEffectType::Revival) return true;
    return !one.IsEthereal() && one.AddedHealthPointsAfterHealModifiers(item.HealthPoints, battle) > 0;
}

bool ChangesMana(const BattleItemConfiguration& item, const CharacterInstance& one) {
    // An item that takes mana needs a living target with some left to lose. Being ethereal or
    // frozen stands in the way only of gaining mana.
    if (item.ManaRestoredPerMil < 0) return one.IsAlive() && one.CurrentMana > 0;
    return item.ManaRestoredPerMil > 0 && one.IsPossibleTarget(SpecialEffectType::AddMana, true, false) &&
           !one.IsEthereal() && !one.HasStatusEffect(StatusEffectType::ManaFreeze);
}

bool Dispels(const BattleItemConfiguration& item, const CharacterInstance& one) {
    return item.BuffToRemove != BuffRemovalType::None && !one.IsEthereal() &&
           GLH::Any(one.GetStatusEffects(), [&](const StatusEffectInstance* effect) {
               return BuffHelper::Removes(item.BuffToRemove, effect->Buff());
           });
}

}  // namespace

bool IsOfUse(const BattleItemConfiguration& item, const CharacterInstance& one, const BattleLogic& battle) {
    // The side effects loosen the choice of target here just as they do in UseItem, so the two
    // should be changed together.
    if (!one.IsPossibleTarget(item.DirectSpecialEffectType, !item.HasSideEffects(), false)) return false;
    return item.HasStatusEffects() || item.UniqueEffect != UniqueEffectType::None || ChangesHealth(item, one, battle) ||
           ChangesMana(item, one) || Dispels(item, one);
}

BattleActionResultCode BattleLogic::CanUseItem(const std::string& itemId) const {
    const auto* stock = Items.TryGetValue(itemId);
    if (!stock) return BattleActionResultCode::UnknownItem;
    return Present(*stock).Amount < 1 ? BattleActionResultCode::NotEnoughItems : BattleActionResultCode::Ok;
}

// It does not end the player's turn.
void BattleLogic::UseItem(const std::string& itemId, int32_t clickedTargetIndex, bool clickedTargetIsEnemy) {
    ItemData& stock = *GLH::Resolve(itemId, Items);
    // The amount is not tested here, so CanUseItem has to be asked first: a stock of 0 would
    // become -1.
    stock.Amount--;
    const auto& item =
        Present(CheckedCast<BattleItemConfiguration>(GLH::Resolve(itemId, Config().Inventory->Items).get()));

    const int32_t targetIndex = ClickedIndex(clickedTargetIsEnemy, clickedTargetIndex);
    const SpecialActions records;
    for (CharacterInstance* target :
         GetTargets(item.TypeOfTarget, clickedTargetIsEnemy, targetIndex, item.SideAffected,
                    item.DirectSpecialEffectType, nullptr, {.FilterBySpecialMainEffectType = !item.HasSideEffects()})) {
        UseItemOn(item, *target, target->Index == targetIndex, records);
    }
    // Runs once all targets are done, so the drains see everything the item did, and before
    // Handler receives the records, so what they add is still delivered.
    ApplyManaDrainIfNeeded(records);
    Handler->UseItem(itemId, stock.Amount, records);

    // The board is reshuffled only after Handler has heard of the item. The order within matters:
    // the shuffle can itself leave matches, and these are resolved before making sure that a valid
    // one remains.
    if (item.UniqueEffect == UniqueEffectType::ReshuffleBoard) {
        ResetTurnCounters();
        ShuffleElementsGrid();
        MatchAllPossibleElements(true);
        MakeSureThereAreValidMatches(true);
        UpdateBombGridElementsTurns(true);
    }
    RemoveEnemiesWithoutHealthPoints();
    ApplySpellSlayEffectsIfNeeded(true);
    SpawnNewHordeEnemiesIfNeeded();
    StartUserTurn(false);
}

void BattleLogic::UseItemOn(const BattleItemConfiguration& item, CharacterInstance& target, bool isClicked,
                            const SpecialActions& records) {
    const SpecialActions sideEffects;
    // The old buffs go before the item's own effects are added below, so an item cannot strip what
    // it has just given.
    std::vector<int32_t> removed = target.RemoveStatusEffects(item.BuffToRemove, *this, sideEffects);

    // With NearToTargetMinor only the clicked target gets the full power and the others half,
    // rounded down but at least 1. An item of 25 gives them 12, and one of 1 still gives 1.
    const bool isHalved = item.TypeOfTarget == TargetType::NearToTargetMinor && !isClicked;
    const int32_t power = isHalved ? std::max(1, item.HealthPoints / 2) : item.HealthPoints;
    AttackNotificationType notification = AttackNotificationType::None;
    const HitResult points =
        ApplyDirectEffectOfItem(item.DirectSpecialEffectType, power, target, notification, sideEffects);

    const bool isDelayed = item.UniqueEffect == UniqueEffectType::ResetAttackTurns && target.IsEnemy();
    if (isDelayed)
        static_cast<EnemyInstance&>(target).DelayTurnsToAttack(BattleItemConfiguration::ResetAttackTurnsDelay);
    const int32_t mana = GiveManaOfItem(item, target, notification);
    // These effects write straight to records and not to sideEffects, so whatever they note stands
    // ahead of the target's own record, which is added next.
    AddStatusEffectsOfItem(item, target, *this, records);

    // Added last because it holds the results of all the steps before it.
    auto& record = records.Add(GetNewSpecialActionIndex(), target, item.DirectSpecialEffectType, points.HealthDamage,
                               points.ArmorDamage, mana);
    record.StatusEffectsToRemove = std::move(removed);
    record.TurnsToAttackChanged = isDelayed;
    record.SideEffects = sideEffects;
    record.AttackNotification = notification;
}

// Answers the health and armour that the record is to show.
HitResult BattleLogic::ApplyDirectEffectOfItem(SpecialEffectType effect, int32_t healthPoints,
                                               CharacterInstance& target, AttackNotificationType& notification,
                                               const SpecialActions& sideEffects) {
    const auto heal = [&](int32_t health) {
        const SpecialAction healed = target.Heal(health, *this);
        // Only the health goes back to the caller, so what the healing set off has to be carried
        // over here or it would be lost.
        sideEffects.Append(healed->SideEffects);
        return HitResult{healed->HealthPoints};
    };
    switch (effect) {
        case SpecialEffectType::Heal:
            return heal(ApplyRegenerationInvulnerabilitiesIfNeeded(target, healthPoints, notification));
        case SpecialEffectType::Revival: {
            // Revival does nothing to the living, and the record then shows no points.
            if (target.IsAlive()) return {};
            // The points go in unaltered: unlike Heal above, a revival is not put through the
            // regeneration invulnerabilities.
            const HitResult healed = heal(healthPoints);
            if (!HouseRules()) target.ReApplyRemovedPassiveStatusEffects(*this, sideEffects);
            return healed;
        }
        case SpecialEffectType::Damage: {
            // Each step works on what the one before left over, and the target is hit only with
            // the final figure. Changing the order changes how much the connected characters take.
            int32_t damage = ApplySoulConnectionIfNeeded(target, healthPoints, sideEffects, false);
            damage = ApplyReflectedSoulConnectionIfNeeded(target, damage, sideEffects, false);
            damage = ApplyItemDamageModifierIfNeeded(target, damage);
            damage = ApplyDamageInvulnerabilitiesIfNeeded(target, damage, notification);
            return target.Hit(*this, damage, sideEffects);
        }
        // An item has no armour value of its own.
        case SpecialEffectType::Armor: return {healthPoints, target.AddArmor(0, *this)->ArmorPoints};
        default: return {healthPoints};
    }
}

// A minion that guards its owner's mana resists whatever brings none.
int32_t BattleLogic::GiveManaOfItem(const BattleItemConfiguration& item, CharacterInstance& target,
                                    AttackNotificationType& notification) {
    // The share is rounded up, so a small one is not lost: 333 per mil of 150 is 49.95 and gives
    // 50. A target with a MaxMana of 0 is offered 0.
    const int32_t offered = MathUtils::IntegerCeilDivision(target.MaxMana * item.ManaRestoredPerMil, 1000);
    const int32_t mana = ApplyRegenerationInvulnerabilitiesIfNeeded(target, offered, notification);
    // A gain passes whether or not there is a minion. A loss reaches AddMana as a negative figure,
    // unless such a minion stops it and the target is marked as having resisted.
    if (mana > 0 || !target.HasMinionThatCanResistManaDrain()) return target.AddMana(mana, *this)->ManaPoints;
    notification = AttackNotificationType::Resisted;
    return 0;
}

}  // namespace morvik
