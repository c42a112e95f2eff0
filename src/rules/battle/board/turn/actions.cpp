/*
 * Entry point for what the player does in a battle. CanPerformAction answers with a code, or
 * throws where the battle type rules the action out, and PerformAction asserts that answer before
 * it hands the action to its method. Reviving is the one action meant for a battle that is already
 * lost, by its heroes or by its turns, so it has rules of its own.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/common/glh.h"
#include "rules/map/level_properties.h"

namespace morvik {

namespace {

// Lists the types that refuse items, so a new battle type allows them unless it is added here.
bool AllowsItems(BattleType type) {
    return type != BattleType::PvP && type != BattleType::AllianceWar && type != BattleType::PvpEvent;
}

// Lists the types that allow revives, so a new battle type refuses them until it is added here.
bool AllowsRevives(BattleType type) {
    return type == BattleType::PvE || type == BattleType::Quest || type == BattleType::EventQuest ||
           type == BattleType::MusicEvent;
}

}  // namespace

BattleActionResultCode BattleLogic::CanPerformAction(const BattleAction& playerAction) const {
    // Has to come before the tests below, which would turn down a revive for the very reason it is
    // needed.
    if (playerAction.ActionType() == BattleActionType::ReviveHeroes) return CanReviveHeroes();
    // Asked before the heroes are looked at: if both sides are dead, the answer is AllEnemiesDead.
    if (!EnemiesAliveAnywhere()) return BattleActionResultCode::AllEnemiesDead;
    // A battle that is lost by its turns is as over as one that is lost by its heroes.
    if (!AreHeroesAlive() || OutOfTurns()) return BattleActionResultCode::DeadHeroUsed;

    // The casts rely on ActionType naming the real class of the action. Nothing checks that at run
    // time.
    switch (playerAction.ActionType()) {
        case BattleActionType::SwitchElements: {
            const auto& action = static_cast<const SwitchElementsAction&>(playerAction);
            return CanSwitchElements({action.X1, action.Y1}, {action.X2, action.Y2});
        }
        case BattleActionType::UseHeroSpecial:
            return CanUseHeroSpecial(static_cast<const UseHeroSpecialAction&>(playerAction).HeroIndex);
        case BattleActionType::UseItem:
            if (!AllowsItems(TypeOfBattle())) throw GameLogicException("Can't use items in PVP");
            return CanUseItem(static_cast<const UseItemAction&>(playerAction).ItemId);
        case BattleActionType::TriggerSpecialElement: {
            const auto& action = static_cast<const TriggerSpecialElementAction&>(playerAction);
            return CanTriggerSpecialElement({action.X, action.Y});
        }
        case BattleActionType::UseEventSpecial: return CanUseEventSpecial();
        // Debug actions end up here. A type that nobody knows passes too, and PerformAction throws
        // for it.
        default: return BattleActionResultCode::Ok;
    }
}

BattleActionResultCode BattleLogic::PerformAction(const BattleAction& playerAction) {
    // Runs before anything changes, so a refused action is caught while the battle is still as it
    // was.
    GLH::AssertEqual(CanPerformAction(playerAction), BattleActionResultCode::Ok);
    switch (playerAction.ActionType()) {
        case BattleActionType::SwitchElements: {
            const auto& action = static_cast<const SwitchElementsAction&>(playerAction);
            SwitchElementsAndMatch({action.X1, action.Y1}, {action.X2, action.Y2});
            break;
        }
        case BattleActionType::UseHeroSpecial: {
            const auto& action = static_cast<const UseHeroSpecialAction&>(playerAction);
            UseHeroSpecial(action.HeroIndex, action.TargetIndex, action.TargetIsEnemy);
            break;
        }
        case BattleActionType::UseItem: {
            const auto& action = static_cast<const UseItemAction&>(playerAction);
            UseItem(action.ItemId, action.TargetIndex, action.TargetIsEnemy);
            break;
        }
        case BattleActionType::TriggerSpecialElement: {
            const auto& action = static_cast<const TriggerSpecialElementAction&>(playerAction);
            TriggerSpecialElement({action.X, action.Y});
            break;
        }
        case BattleActionType::ReviveHeroes: ReviveHeroes(); break;
        case BattleActionType::UseEventSpecial: UseEventSpecial(); break;

        // Counted, and no more: nobody cheats with them.
        case BattleActionType::DebugWin:
        case BattleActionType::DebugLose:
        case BattleActionType::DebugKillWave:
        case BattleActionType::DebugFillHeroMana:
        case BattleActionType::DebugFillEnemyMana:
        case BattleActionType::DebugSetHealth:
        case BattleActionType::DebugSetMana: break;

        default: throw GameLogicException("Unknown battle action: " + NameOf(playerAction.ActionType()));
    }
    // Reached only when the action has run through: one that throws is not counted.
    _actionCount++;
    return BattleActionResultCode::Ok;
}

BattleActionResultCode BattleLogic::CanReviveHeroes() const {
    if (!AllowsRevives(TypeOfBattle())) {
        throw GameLogicException("Revive heroes not allowed in:" + NameOf(TypeOfBattle()));
    }
    // Where nothing heals, the player would pay for heroes who stay dead.
    if (!AreHeroesAlive()) {
        return LevelHasNoHealOrRevive() ? BattleActionResultCode::DeadHeroUsed : BattleActionResultCode::Ok;
    }
    // With living heroes a revive is allowed only to buy turns, which takes a level with limited
    // turns and none left.
    const bool needsTurns = LevelProperties.ContainsKey(LevelPropertyType::LimitedTurns) && TurnsLeft() < 1;
    return needsTurns ? BattleActionResultCode::Ok : BattleActionResultCode::HeroesAlive;
}

int32_t BattleLogic::TurnsOfRevive() const {
    const auto* limit = FindLevelProperty<LimitedTurnsPropertyConfiguration>();
    if (!limit) return 0;
    // Fills up to MaxTurns at most: with 5 additional turns and a maximum of 20, a player with 0
    // left gets 5 and one with 18 left gets 2. With 23 left the result is -3, which the house
    // rules raise to 0.
    const int32_t turns = std::min(limit->AdditionalTurnsOnRevive, limit->MaxTurns - TurnsLeft());
    return HouseRules() ? std::max(turns, 0) : turns;  // elsewhere it takes some away after many kills
}

void BattleLogic::ReviveHeroes() {
    HeroesRevivedTimes++;
    const SpecialActions records;
    for (HeroInstance* hero : HeroInstances) {
        // Goes through all heroes, not just the dead: when turns are bought, the living are healed
        // to full and recorded as revived too.
        hero->Heal(hero->MaxHealth, *this, {.IgnoreFiends = true});
        records.Add(GetNewSpecialActionIndex(), *hero, SpecialEffectType::Revival, hero->MaxHealth);
    }
    // Has to happen before StartUserTurn, so that the turn begins with the new limit.
    _currentMaxTurns += TurnsOfRevive();
    Handler->ReviveHeroes(records);
    StartUserTurn(false);
}

}  // namespace morvik
