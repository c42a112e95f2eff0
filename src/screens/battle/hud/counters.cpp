/*
 * Keeps the battle's counters, its bar and the signs of level properties in step with the numbers
 * the battle passes in. The turn and target counters hold their own last values, so a move or a
 * death can be shown at once and the next full update overwrites it. The bar is configured for one
 * kind of battle first; later updates compare the value with that kind's goal and switch the
 * highlight and the special's button. Delayed steps run as tagged tasks, and killing a tag calls
 * off what has not happened yet.
 */
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/map/level_properties.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/hud/battle_widgets.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

// ---- turns and targets ----

COMPONENT_FIELDS(BattleCounters) = {
    FIELD(_turnsLeftText),
    FIELD(_additionalTurnsText),
    FIELD(_targetsLeftText),
};

// Turns won but not yet added to the count; 0 clears the label by hiding it.
void BattleCounters::ShowAdditionalTurns(int32_t turns) {
    _additionalTurnsText->Owner().SetActive(turns > 0);
    _additionalTurnsText->SetKey("common.addition", turns);
}

// An inactive counter gets its number at once and no task. The bonus label changes here just for a
// rise: from 5 to 7 it shows 2, while equal values leave the label as it stands until the
// animation's end hides it.
void BattleCounters::Flip(StyledText& counter, int32_t oldValue, int32_t newValue, bool updateAdditionalTurns) {
    if (!IsActive()) return counter.SetText(std::to_string(newValue));
    if (updateAdditionalTurns && oldValue < newValue) ShowAdditionalTurns(newValue - oldValue);
    BehaviourExtension::StartTask(*this, AnimateCounter(counter, newValue, updateAdditionalTurns),
                                  {_battleCountersTag});
}

Routine BattleCounters::AnimateCounter(engine::Handle<StyledText> counter, int32_t newValue,
                                       bool updateAdditionalTurns) {
    // The finalizer writes the end state again, number and upright rotation, so a counter is not
    // left half turned. The handle is tested because the text may be gone by then.
    Task::Current().AddFinalizer([this, counter, newValue, updateAdditionalTurns] {
        if (!counter) return;
        counter->SetText(std::to_string(newValue));
        counter->Transform().SetLocalRotation(0);
        if (updateAdditionalTurns) ShowAdditionalTurns(0);
    });
    // The text turns about its x axis to 90 degrees, where it is seen edge-on; the number is
    // swapped there, and the second half turns it back to 0.
    co_yield Task::GenericTween(0.05f, [counter](float phase) {
        counter->Transform().SetLocalRotation({90 * phase, 0, 0});
    });
    counter->SetText(std::to_string(newValue));
    co_yield Task::GenericTween(0.05f, [counter](float phase) {
        counter->Transform().SetLocalRotation({90 * (1 - phase), 0, 0});
    });
}

// A full update replaces the local count and drops turns still waiting to be added, since the
// given number is the new truth. A delayed addition that is still pending then finds 0 and does
// nothing.
void BattleCounters::UpdateTurnsLeft(int32_t turns, bool animated) {
    _currentAdditionalTurns = 0;
    ShowAdditionalTurns(0);
    // The new value is stored before the flip, while the old one is kept to tell whether anything
    // changed; an equal number is written without animation.
    const int32_t shown = std::exchange(_lastTurnsLeft, turns);
    if (animated && shown != turns) return Flip(*_turnsLeftText, shown, turns, true);
    _turnsLeftText->SetText(std::to_string(turns));
}

void BattleCounters::UpdateTargetsLeft(int32_t targetsLeft, bool animated) {
    const int32_t shown = std::exchange(_lastTargetsLeft, targetsLeft);
    if (animated && shown != targetsLeft) return Flip(*_targetsLeftText, shown, targetsLeft, false);
    _targetsLeftText->SetText(std::to_string(targetsLeft));
}

// Takes one turn off and adds the waiting bonus in the same step: with 5 turns and a bonus of 2
// the count becomes 5 + 2 - 1 = 6. Emptying the bonus here keeps the delayed task from adding it
// twice.
void BattleCounters::OnPlayerMove() {
    // Turns that were won a moment ago count all the same.
    _lastTurnsLeft += std::exchange(_currentAdditionalTurns, 0) - 1;
    ShowAdditionalTurns(0);
    Flip(*_turnsLeftText, _lastTurnsLeft + 1, _lastTurnsLeft, false);
}

// Each death restarts the wait, so bonuses gather: two deaths worth 1 turn each within 2 seconds
// show 2 and are added in one flip.
void BattleCounters::OnEnemyDeath(int32_t additionalTurns, int32_t totalEnemiesAlive) {
    TaskManager::KillAllWithTag(_battleTurnCounterUpdateTag);
    ShowAdditionalTurns(_currentAdditionalTurns += additionalTurns);
    // Lowers the targets by one at most, and not below the number alive: 3 shown with 2 alive
    // becomes 2, but 2 shown with 2 alive stays.
    if (_lastTargetsLeft > totalEnemiesAlive) UpdateTargetsLeft(_lastTargetsLeft - 1, false);

    const auto add = [this] {
        if (_currentAdditionalTurns == 0) return;
        _lastTurnsLeft += std::exchange(_currentAdditionalTurns, 0);
        // Old and new are equal on purpose of the label: it already shows the bonus, and passing
        // true makes the flip's end hide it.
        Flip(*_turnsLeftText, _lastTurnsLeft, _lastTurnsLeft, true);
    };
    BehaviourExtension::StartTask(*this, Task::ExecuteDelayedAction(2, add), {_battleTurnCounterUpdateTag});
}

// ---- the bar ----

COMPONENT_FIELDS(BattleSlider) = {
    FIELD(HordeSliderColor), FIELD(WarSliderColor), FIELD(HordeBorderColor),  FIELD(WarBorderColor), FIELD(_background),
    FIELD(_sliderFill),      FIELD(_counterImage),  FIELD(_slider),           FIELD(_pulse),         FIELD(_counter),
    FIELD(_value),           FIELD(_title),         FIELD(_useSpecialButton), FIELD(_sliderButton),
};

// Sets the bar up for one kind of battle. A horde starts full and runs down; the other kinds start
// at 0 and fill up. A maxValue below 1 leaves the slider's limits as they were.
void BattleSlider::Configure(BattleViewController& view, BattleSliderType barType, int32_t maxValue, SpriteRef icon) {
    // Must come before the new view and type are stored, because ending a horde's highlight reads
    // both of the old ones. On the first call nothing is highlighted, so the unset view is not
    // touched.
    UnhighlightBattleSlider();
    _battleViewController = view;
    _barType = barType;
    const bool isHorde = barType == BattleSliderType::Horde;
    if (maxValue >= 1) _slider->SetLimits(0, static_cast<float>(maxValue));
    _slider->SetValue(isHorde ? _slider->Maximum() : 0);
    SetBaseColor(isHorde ? HordeSliderColor : WarSliderColor);
    _background->SetColor(isHorde ? HordeBorderColor : WarBorderColor);

    // The null test has to precede the move on the next line, which empties icon.
    _counterImage->Owner().SetActive(icon != nullptr);
    _counterImage->SetSprite(std::move(icon));
    _counter->Owner().SetActive(barType == BattleSliderType::AllianceWar);
    _counter->SetText("");
    _value->Owner().SetActive(isHorde);
    _title->Owner().SetActive(isHorde);
    _title->SetKey(view.BattleActivity().IsHexMapBattle() ? "battle.enemies_left.monster_island"
                                                          : "battle.enemies_left");
    _sliderButton->Owner().SetActive(!isHorde);
    _sliderButton->OnClick = [this] { ShowInfo(); };
    _useSpecialButton->Owner().SetActive(false);
    _useSpecialButton->OnClick = [this] {
        if (_battleViewController->UserInputEnabled) _battleViewController->BattleActivity().UseEventSpecial();
    };
}

// Shows the value and decides whether the goal is reached: a horde's at 0 or less, the others' at
// the maximum or more. With a maximum of 10, value 10 completes an event's bar but is a full
// horde.
void BattleSlider::UpdateBattleSlider(int32_t value) {
    const auto maximum = static_cast<int32_t>(_slider->Maximum());
    _slider->SetValue(static_cast<float>(value));
    _value->SetFormatKey("common.value_and_max", static_cast<int32_t>(_slider->Value()), maximum);
    if (_barType == BattleSliderType::NoType) return;

    const bool reached = _barType == BattleSliderType::Horde ? value <= 0 : value >= maximum;
    reached ? HighlightBattleSlider() : UnhighlightBattleSlider();
    if (_barType != BattleSliderType::EventSpecial) return;
    // Short of the goal the button disappears at once; on an inactive bar it is set without a
    // delay, as no task is started there.
    if (!reached || !IsActive()) return _useSpecialButton->Owner().SetActive(reached);
    // The button follows 0.1 seconds after the pulse. Both tasks share a tag, so a bar that drops
    // again before then cancels both.
    BehaviourExtension::StartTask(
        *this, Task::ExecuteDelayedAction(0.9f, [this] { _useSpecialButton->Owner().SetActive(true); }),
        {_battleSliderTag});
}

void BattleSlider::UpdateCounter(int32_t turns) { _counter->SetText(std::to_string(turns)); }
void BattleSlider::SetBaseColor(Color color) { _sliderFill->SetColor(color); }

void BattleSlider::HighlightBattleSlider() {
    // The order of the tests matters: an inactive bar returns before the flag is set, so a later
    // call can still highlight it. Once set, the flag keeps repeated updates from starting the
    // pulse again.
    if (!IsActive() || std::exchange(_highlighting, true)) return;
    if (_barType == BattleSliderType::Horde) _battleViewController->ShowElementsAsActive(false);
    BehaviourExtension::StartTask(*this, Task::ExecuteDelayedAction(0.8f, [this] { _pulse->SetEnabled(true); }),
                                  {_battleSliderTag});
}

void BattleSlider::UnhighlightBattleSlider() {
    if (!std::exchange(_highlighting, false)) return;
    // Without this a pulse still waiting out its 0.8 seconds would start after the highlight has
    // ended.
    TaskManager::KillAllWithTag(_battleSliderTag);
    _pulse->SetEnabled(false);
    // The pulse may have stopped in mid-beat, so the scale is put back by hand.
    _pulse->Transform().SetLocalScale(1);
    if (_barType == BattleSliderType::Horde && IsActive()) _battleViewController->ShowElementsAsActive(true);
}

// A horde has no information to show here, and its button is hidden by Configure.
void BattleSlider::ShowInfo() {
    BattleActivity& battle = _battleViewController->BattleActivity();
    if (_barType == BattleSliderType::AllianceWar) battle.ShowAllianceWarRevengeAttackInfo(Transform());
    if (_barType == BattleSliderType::EventSpecial)
        battle.ShowStagePropertyInfo(_sliderButton->Transform(),
                                     {battle.LevelProperties().Item(LevelPropertyType::EventSpecial)});
}

// ---- a level's property ----

COMPONENT_FIELDS(LevelPropertyButton) = {
    FIELD(_levelPropertyIcon),
    FIELD(_levelPropertyTurnContainer),
    FIELD(_levelPropertyTurnCounter),
    FIELD(_animator),
};

engine::AnimationPlayer& LevelPropertyButton::Animator() const { return *_animator; }

void LevelPropertyButton::Configure(const LevelPropertyConfiguration& propertyConfig, SpriteRef icon, int32_t turnCount,
                                    std::function<void()> onClick) {
    _propertyType = propertyConfig.PropertyType();
    _levelPropertyIcon->SetEnabled(icon != nullptr);
    _levelPropertyIcon->SetSprite(std::move(icon));
    // The configuration's dynamic type decides whether there is a countdown; any other property
    // gets a delay of 0, which hides the counter.
    const auto* recurring = dynamic_cast<const TurnBasedLevelPropertyConfiguration*>(&propertyConfig);
    _turnsDelay = recurring ? recurring->TurnsDelay : 0;
    _levelPropertyTurnContainer->SetActive(HasTurnCounter());
    OnClick = std::move(onClick);
    UpdateTurnCounter(turnCount);
}

// Counts down through a cycle of delay + 1 turns and never shows 0. With a delay of 2, turn counts
// 0, 1, 2 and 3 give 3, 2, 1 and 3 again.
void LevelPropertyButton::UpdateTurnCounter(int32_t turnCount) {
    const int32_t turns = _turnsDelay + 1;
    if (HasTurnCounter()) _levelPropertyTurnCounter->SetText(std::to_string(turns - turnCount % turns));
}

}  // namespace morvik
