/*
 * Defines the inputs that make up a battle's record, one class for each kind, over a base that
 * holds the times and the automatic-play flag. BattleActionOf sits between the base and a concrete
 * kind and answers ActionType from its template argument, so a class and its kind are tied
 * together at compile time. Code that holds a BattleAction asks ActionType for the kind, and
 * ToString reaches the kind's own wording through the virtual Describe. AddBattleActionTypes must
 * run at start-up, before actions are read from JSON.
 */
#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "core/json/model.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

// Player and debug kinds are mixed in this order: TriggerSpecialElement, for one, stands between
// two debug kinds. Telling them apart therefore takes a list of names, as in IsTrusted, and not a
// range of values.
MORVIK_ENUM(BattleActionType, SwitchElements, UseHeroSpecial, UseItem, ReviveHeroes, DebugWin, DebugLose,
            DebugChangeTileElement, DebugChangeRandom, DebugTriggerSpecialKillingBlow, DebugChangeMatchComboTarget,
            DebugFillHeroMana, TriggerSpecialElement, DebugKillWave, DebugFillEnemyMana, UseEventSpecial,
            DebugSetHealth, DebugSetMana)

// One input of the player. A battle is its seed, its set-up and the list of these; the rules read neither clock.
// Once a battle has recorded it, it must not change.
class BattleAction {
public:
    BattleAction() = default;
    // Both times are int64_t, so the compiler does not notice when they are swapped. With 1500 and
    // 4000 MillisHeld gives 2500; the other way round it gives -2500.
    BattleAction(int64_t uptimeMillis, int64_t tickMillis, bool autoMove = false)
        : UptimeMillis(uptimeMillis), TickMillis(tickMillis), AutoMove(autoMove) {}
    // Virtual so that deleting through a BattleAction pointer also destroys what the kind adds,
    // such as the ItemId string.
    virtual ~BattleAction() = default;

    int64_t UptimeMillis = 0;  // on the battle's own timer
    int64_t TickMillis = 0;    // on the device's tick counter, since the battle began
    bool AutoMove = false;     // made by automatic play

    // Pure, which keeps the base abstract; the concrete kinds get their answer from
    // BattleActionOf.
    virtual BattleActionType ActionType() const = 0;

    // For how long the battle's timer has stood still until then.
    int64_t MillisHeld() const { return TickMillis - UptimeMillis; }

    // A player's input can produce it: every kind but the debug ones.
    bool IsTrusted() const;

    // "1500ms - Revive heroes."
    std::string ToString() const { return std::to_string(UptimeMillis) + "ms - " + Describe() + "."; }

protected:
    // Returns the bare wording, without time or full stop. Kinds may override it as private, since
    // ToString calls it through the base, where it is accessible.
    virtual std::string Describe() const = 0;

private:
    // Stands under UNCHANGING in the base's member table, apart from the data members. Assigning
    // one of the public fields does not touch it.
    WrittenForm _writtenForm;

    POLYMORPHIC_MODEL(BattleAction)
};

// Makes the kinds below known to the JSON reader; once at start-up.
void AddBattleActionTypes();

// Base is a parameter so that a layer with shared fields can be slipped in, as
// TargetedBattleAction is for the health and mana actions. Base's constructors are inherited, so a
// kind without data of its own can pass them on with one using line.
template <BattleActionType TheType, class Base = BattleAction>
class BattleActionOf : public Base {
public:
    using Base::Base;
    // Final, so no class further down can report another kind than the one it was declared with.
    BattleActionType ActionType() const final { return TheType; }
};

class SwitchElementsAction : public BattleActionOf<BattleActionType::SwitchElements> {
public:
    // Has to be spelled out, because the constructor below suppresses the implicit one.
    SwitchElementsAction() = default;
    // The cells come as x1, y1, x2, y2, not as both x values first. Describe pairs them the same
    // way, so 3, 4, 3, 5 names the cells (3, 4) and (3, 5).
    SwitchElementsAction(int64_t uptimeMillis, int64_t tickMillis, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                         bool autoMove = false)
        : BattleActionOf(uptimeMillis, tickMillis, autoMove), X1(x1), Y1(y1), X2(x2), Y2(y2) {}

    int32_t X1 = 0;
    int32_t Y1 = 0;
    int32_t X2 = 0;
    int32_t Y2 = 0;

private:
    std::string Describe() const override;
    // Names BattleAction as the parent, not the direct base BattleActionOf, because the shared
    // member table belongs to BattleAction.
    POLYMORPHIC_MODEL(SwitchElementsAction, BattleAction)
};

class UseHeroSpecialAction : public BattleActionOf<BattleActionType::UseHeroSpecial> {
public:
    UseHeroSpecialAction() = default;
    // Stores the values as given and checks no range. TargetIndex has to be read together with
    // TargetIsEnemy, since the same number can stand for a character on either side.
    UseHeroSpecialAction(int64_t uptimeMillis, int64_t tickMillis, int32_t heroIndex, int32_t targetIndex,
                         bool targetIsEnemy, bool autoMove = false)
        : BattleActionOf(uptimeMillis, tickMillis, autoMove),
          HeroIndex(heroIndex),
          TargetIndex(targetIndex),
          TargetIsEnemy(targetIsEnemy) {}

    int32_t HeroIndex = 0;
    int32_t TargetIndex = 0;
    bool TargetIsEnemy = false;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(UseHeroSpecialAction, BattleAction)
};

class UseItemAction : public BattleActionOf<BattleActionType::UseItem> {
public:
    UseItemAction() = default;
    // Takes no autoMove, unlike the switch and hero special actions, so AutoMove stays false
    // unless it is set afterwards. The id is taken by value and moved, which spares a second copy
    // when the caller passes a temporary.
    UseItemAction(int64_t uptimeMillis, int64_t tickMillis, std::string itemId, int32_t targetIndex, bool targetIsEnemy)
        : BattleActionOf(uptimeMillis, tickMillis),
          ItemId(std::move(itemId)),
          TargetIndex(targetIndex),
          TargetIsEnemy(targetIsEnemy) {}

    std::string ItemId;
    int32_t TargetIndex = 0;  // -1 for items that act on the board
    bool TargetIsEnemy = false;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(UseItemAction, BattleAction)
};

// Inherits the base's constructors, so it is made from the two times and an optional autoMove; the
// private fields then keep their zeros.
class ReviveHeroesAction : public BattleActionOf<BattleActionType::ReviveHeroes> {
public:
    using BattleActionOf::BattleActionOf;

private:
    std::string Describe() const override { return "Revive heroes"; }

    // Only carried along: this client neither sets nor reads them.
    int64_t _time1 = 0;
    int64_t _time2 = 0;
    int64_t _time3 = 0;

    POLYMORPHIC_MODEL(ReviveHeroesAction, BattleAction)
};

// A tap on a special tile.
class TriggerSpecialElementAction : public BattleActionOf<BattleActionType::TriggerSpecialElement> {
public:
    TriggerSpecialElementAction() = default;
    TriggerSpecialElementAction(int64_t uptimeMillis, int64_t tickMillis, int32_t x, int32_t y, bool autoMove = false)
        : BattleActionOf(uptimeMillis, tickMillis, autoMove), X(x), Y(y) {}

    int32_t X = 0;
    int32_t Y = 0;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(TriggerSpecialElementAction, BattleAction)
};

// Carries no index or target: the kind and the times are the whole input.
class UseEventSpecialAction : public BattleActionOf<BattleActionType::UseEventSpecial> {
public:
    using BattleActionOf::BattleActionOf;

private:
    std::string Describe() const override { return "Use Event Special"; }
    POLYMORPHIC_MODEL(UseEventSpecialAction, BattleAction)
};

// ---- debug inputs: they can be read and written, and change no battle ----

class DebugWinAction : public BattleActionOf<BattleActionType::DebugWin> {
    // Private here, yet ToString still reaches it by virtual dispatch. The same holds for the
    // other debug kinds.
    std::string Describe() const override { return "Debug win"; }
    POLYMORPHIC_MODEL(DebugWinAction, BattleAction)
};

class DebugLoseAction : public BattleActionOf<BattleActionType::DebugLose> {
    std::string Describe() const override { return "Debug lose"; }
    POLYMORPHIC_MODEL(DebugLoseAction, BattleAction)
};

class DebugKillWave : public BattleActionOf<BattleActionType::DebugKillWave> {
    std::string Describe() const override { return "Debug kill current wave"; }
    POLYMORPHIC_MODEL(DebugKillWave, BattleAction)
};

class DebugChangeRandom : public BattleActionOf<BattleActionType::DebugChangeRandom> {
    std::string Describe() const override { return "Debug change random"; }
    POLYMORPHIC_MODEL(DebugChangeRandom, BattleAction)
};

class DebugTriggerSpecialKillingBlow : public BattleActionOf<BattleActionType::DebugTriggerSpecialKillingBlow> {
    std::string Describe() const override { return "Debug trigger special killing blow"; }
    POLYMORPHIC_MODEL(DebugTriggerSpecialKillingBlow, BattleAction)
};

// Declares no constructor that takes values, so code that makes one starts from the defaults and
// assigns the fields, the two times included.
class DebugChangeTileElement : public BattleActionOf<BattleActionType::DebugChangeTileElement> {
public:
    ElementType NewElement = ElementType::None;
    SpecialElementType SpecialType = SpecialElementType::None;
    int32_t Column = 0;
    int32_t Row = 0;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(DebugChangeTileElement, BattleAction)
};

class DebugChangeMatchComboTarget : public BattleActionOf<BattleActionType::DebugChangeMatchComboTarget> {
public:
    int32_t ComboTarget = 0;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(DebugChangeMatchComboTarget, BattleAction)
};

class DebugFillHeroMana : public BattleActionOf<BattleActionType::DebugFillHeroMana> {
public:
    int32_t HeroIndex = 0;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(DebugFillHeroMana, BattleAction)
};

class DebugFillEnemyMana : public BattleActionOf<BattleActionType::DebugFillEnemyMana> {
public:
    int32_t EnemyIndex = 0;

private:
    std::string Describe() const override;
    POLYMORPHIC_MODEL(DebugFillEnemyMana, BattleAction)
};

// Shared layer for debug inputs that act on one character. It overrides neither ActionType nor
// Describe, so it stays abstract and only its subclasses can be created.
class TargetedBattleAction : public BattleAction {
public:
    using BattleAction::BattleAction;

    int32_t Index = 0;
    bool IsEnemy = false;

protected:
    // Lets a subclass supply just the name of the value and the number, so the health and mana
    // texts keep the same form.
    std::string DescribeSetting(const std::string& what, int32_t value) const;

    POLYMORPHIC_MODEL(TargetedBattleAction, BattleAction)
};

// Inherits through BattleActionOf with TargetedBattleAction as Base, which brings in Index and
// IsEnemy along with the kind.
class DebugSetHealthAction : public BattleActionOf<BattleActionType::DebugSetHealth, TargetedBattleAction> {
public:
    int32_t Health = 0;

private:
    std::string Describe() const override { return DescribeSetting("health", Health); }
    // The parent named here is TargetedBattleAction, whose table lists Index and IsEnemy; this
    // class's own table adds only Health.
    POLYMORPHIC_MODEL(DebugSetHealthAction, TargetedBattleAction)
};

// Built like DebugSetHealthAction; a further per-character setting can follow the same pattern
// with its own enumerator, table and registration.
class DebugSetManaAction : public BattleActionOf<BattleActionType::DebugSetMana, TargetedBattleAction> {
public:
    int32_t Mana = 0;

private:
    std::string Describe() const override { return DescribeSetting("mana", Mana); }
    POLYMORPHIC_MODEL(DebugSetManaAction, TargetedBattleAction)
};

}  // namespace morvik
