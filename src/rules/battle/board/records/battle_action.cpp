/*
 * Describes the battle actions to the JSON layer, registers the concrete kinds, tells player
 * inputs from debug ones and words each action for people to read. The member tables give each
 * class its own data, and the base table holds what every kind shares. AddBattleActionTypes has to
 * run before a JSON reader can turn a type tag back into the matching class. The Describe methods
 * give only the middle of a line, because ToString in the base adds the time and the full stop.
 */
#include "rules/battle/board/records/battle_action.h"

#include "core/collections/grid.h"
#include "core/support/text_form.h"

namespace morvik {

// The type tag is taken from the ActionType method, not from a stored field, so it cannot disagree
// with the object's class. Of the shared data only AutoMove is Optional; a fresh action has it
// false.
MODEL_MEMBERS(BattleAction) = {
    TYPE_TAG(ActionType),       MEMBER(UptimeMillis),     MEMBER(TickMillis),
    MEMBER(AutoMove, Optional), UNCHANGING(_writtenForm),
};
MODEL_MEMBERS(SwitchElementsAction) = {MEMBER(X1), MEMBER(Y1), MEMBER(X2), MEMBER(Y2)};
MODEL_MEMBERS(UseHeroSpecialAction) = {MEMBER(HeroIndex), MEMBER(TargetIndex), MEMBER(TargetIsEnemy)};
MODEL_MEMBERS(UseItemAction) = {MEMBER(ItemId), MEMBER(TargetIndex), MEMBER(TargetIsEnemy)};
// These stay listed so that their values can be carried along. No other members in these tables
// are marked IgnoreInHash.
MODEL_MEMBERS(ReviveHeroesAction) = {
    MEMBER(_time1, Optional, IgnoreInHash),
    MEMBER(_time2, Optional, IgnoreInHash),
    MEMBER(_time3, Optional, IgnoreInHash),
};
MODEL_MEMBERS(TriggerSpecialElementAction) = {MEMBER(X), MEMBER(Y)};
// An empty table means that the kind itself says everything; the times and AutoMove still come
// from the base table.
MODEL_MEMBERS(UseEventSpecialAction) = {};
MODEL_MEMBERS(DebugWinAction) = {};
MODEL_MEMBERS(DebugLoseAction) = {};
MODEL_MEMBERS(DebugKillWave) = {};
MODEL_MEMBERS(DebugChangeRandom) = {};
MODEL_MEMBERS(DebugTriggerSpecialKillingBlow) = {};
MODEL_MEMBERS(DebugChangeTileElement) = {MEMBER(NewElement), MEMBER(SpecialType), MEMBER(Column), MEMBER(Row)};
MODEL_MEMBERS(DebugChangeMatchComboTarget) = {MEMBER(ComboTarget)};
MODEL_MEMBERS(DebugFillHeroMana) = {MEMBER(HeroIndex)};
MODEL_MEMBERS(DebugFillEnemyMana) = {MEMBER(EnemyIndex)};
// Has a table although it is never registered below: the health and mana actions get their Index
// and IsEnemy from it.
MODEL_MEMBERS(TargetedBattleAction) = {MEMBER(Index), MEMBER(IsEnemy)};
MODEL_MEMBERS(DebugSetHealthAction) = {MEMBER(Health)};
MODEL_MEMBERS(DebugSetManaAction) = {MEMBER(Mana)};

// A new kind needs an enumerator, a class, a member table and an entry here. TargetedBattleAction
// is left out because it is abstract and has no kind of its own.
void AddBattleActionTypes() {
    ModelFamilyOf<BattleAction>()
        .Add<SwitchElementsAction>()
        .Add<UseHeroSpecialAction>()
        .Add<UseItemAction>()
        .Add<ReviveHeroesAction>()
        .Add<DebugWinAction>()
        .Add<DebugLoseAction>()
        .Add<DebugChangeTileElement>()
        .Add<DebugChangeRandom>()
        .Add<DebugTriggerSpecialKillingBlow>()
        .Add<DebugChangeMatchComboTarget>()
        .Add<DebugFillHeroMana>()
        .Add<TriggerSpecialElementAction>()
        .Add<DebugKillWave>()
        .Add<DebugFillEnemyMana>()
        .Add<UseEventSpecialAction>()
        .Add<DebugSetHealthAction>()
        .Add<DebugSetManaAction>();
}

// Decides by kind alone and looks at no field. A new kind falls to the default and counts as a
// debug one until it is listed here.
bool BattleAction::IsTrusted() const {
    switch (ActionType()) {
        case BattleActionType::SwitchElements:
        case BattleActionType::UseHeroSpecial:
        case BattleActionType::UseItem:
        case BattleActionType::ReviveHeroes:
        case BattleActionType::TriggerSpecialElement:
        case BattleActionType::UseEventSpecial: return true;
        default: return false;
    }
}

std::string SwitchElementsAction::Describe() const {
    return "Switch elements " + Position{X1, Y1}.ToString() + " and " + Position{X2, Y2}.ToString();
}

std::string UseHeroSpecialAction::Describe() const {
    return "Use Special heroIndex:" + TextForm(HeroIndex) + ", targetIndex:" + TextForm(TargetIndex) +
           ", targetIsEnemy:" + TextForm(TargetIsEnemy);
}

std::string UseItemAction::Describe() const {
    return "Use Item itemId:" + ItemId + ", targetIndex:" + TextForm(TargetIndex) +
           ", targetIsEnemy:" + TextForm(TargetIsEnemy);
}

std::string TriggerSpecialElementAction::Describe() const {
    return "Explode special element " + Position{X, Y}.ToString();
}

// Column goes first, as X does in the other actions; both are int32_t, so a swapped pair would
// compile and print the wrong cell.
std::string DebugChangeTileElement::Describe() const {
    return "Debug change tile element at " + Position{Column, Row}.ToString() + " to " + NameOf(NewElement) + "/" +
           NameOf(SpecialType);
}

std::string DebugChangeMatchComboTarget::Describe() const {
    return "Debug change combo target to " + TextForm(ComboTarget);
}

std::string DebugFillHeroMana::Describe() const { return "Debug fill hero mana, hero index: " + TextForm(HeroIndex); }

std::string DebugFillEnemyMana::Describe() const {
    return "Debug fill enemy mana, enemy index: " + TextForm(EnemyIndex);
}

// With IsEnemy true and "health" the text begins "Debug set opponentCharacter["; with false it
// begins "Debug set playerCharacter[".
std::string TargetedBattleAction::DescribeSetting(const std::string& what, int32_t value) const {
    const std::string side = IsEnemy ? "opponent" : "player";
    return "Debug set " + side + "Character[" + TextForm(Index) + "] " + what + " to " + TextForm(value);
}

}  // namespace morvik
