/*
 * Shows a number that can count to a new value, and an arrow that flies past when a value changes.
 * In the field, ChangeValue() starts a tween that calls SetValue() with each number on the way,
 * and _formatting turns that number into text. _previousValue holds the target while
 * _currentDisplayedValue holds what is on screen, so an interrupted count can be finished or
 * continued. ChangeValueWithDelta() picks between counting in one text and filling two texts side
 * by side.
 */
#include "ui/toolkit/widgets/bars/animated_value_field.h"

#include <numbers>

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/scene/field_types.h"
#include "rules/model/heroes/configuration/character_stats.h"
#include "ui/toolkit/animation/scale2.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

// The optional parts are tested before they are used, so a template may leave them out; a new use
// needs the same test.
COMPONENT_FIELDS(AnimatedValueField) = {FIELD(_currentValueText), OPTIONAL_FIELD(_nextValueText),
                                        OPTIONAL_FIELD(_arrow), OPTIONAL_FIELD(_button)};
COMPONENT_FIELDS(ValueChangeAnimation) = {FIELD(_arrow)};

namespace {

// Shared by the count and the arrow's flight, so both last equally long.
constexpr float ChangeSeconds = 0.6f;

std::string FormatValue(const AnimatedValueField::Formatting& formatting, int32_t value) {
    return formatting ? formatting(value) : std::to_string(value);
}

}  // namespace

void AnimatedValueField::Init(int32_t value, std::function<void(engine::Transform&)> showDialog) {
    ShowNextValue(false);
    // A count still running would go on writing its own numbers over the new value.
    StopCounting();
    _previousValue = value;
    if (_button) {
        _button->OnClick = [button = _button, showDialog] { Fire(showDialog, button->RectTransform()); };
    }
    SetValue(value, true);
}

void AnimatedValueField::SetValue(int32_t value, bool resetColor) {
    _currentDisplayedValue = value;
    _currentValueText->SetText(FormatValue(_formatting, value));
    if (resetColor) _currentValueText->SetColor(TextColor::Default);
}

void AnimatedValueField::ChangeValue(int32_t value, bool animated, bool) {
    if (value == _previousValue) return SetValue(value, false);
    StopCounting();
    // Stored before the count begins, because OnDisabled() jumps to this value when the count is
    // cut short.
    _previousValue = value;
    if (!animated || !Owner().ActiveInTree()) return SetValue(value, false);
    // Starts from the number on screen, not from the last target, so a change in mid-count doesn't
    // jump. From 100 to 250, phase 0.5 shows 175; fractions are cut off. Working in double keeps
    // the difference from overflowing int32_t.
    const auto count = [this, from = static_cast<double>(_currentDisplayedValue), value](float phase) {
        SetValue(static_cast<int32_t>(from + phase * (value - from)), false);
    };
    _animationTask = BehaviourExtension::StartTask(*this, Task::GenericTween(ChangeSeconds, count));
}

void AnimatedValueField::ChangeValueWithDelta(int32_t previous, int32_t next, bool animated, bool isPercentage,
                                              Formatting formatting, bool forceShow, bool showPlusSign) {
    const auto compared = [isPercentage](int32_t value) {
        return isPercentage ? GetRoundedPercentageValue(value) : value;
    };
    // Per mil values of 151 and 154 both become 15 and count as no increase, while 154 and 156
    // become 15 and 16 and do.
    const int32_t before = compared(previous), after = compared(next);
    const bool increase = after > before;
    const TextColor color = increase ? TextColor::ResourceAvailable : TextColor::Default;
    ShowNextValue(_nextValueText && (increase || forceShow));

    if (!_nextValueText) {
        // Copies what it captures, since it stays in _formatting after this call returns. The gain
        // is worked out again for each number, so it grows along with the count.
        const auto withGain = [=](int32_t value) {
            return FormatValue(formatting, value) +
                   Language::GetSmallerIncrementDelta(compared(value) - before, isPercentage);
        };
        _formatting = increase ? Formatting(withGain) : formatting;
        _currentValueText->SetColor(color);
        // Comes after the formatting is set, because even a change without a count writes its text
        // through it. `previous` only sets the base of the gain; the count starts from the number
        // on screen.
        ChangeValue(next, animated);
    } else if (increase || forceShow) {
        // Both texts are written at once here, and no count is started.
        _currentValueText->SetColor(TextColor::Default);
        _currentValueText->SetText(Language::GetNormalIncrementDelta(before, isPercentage, showPlusSign));
        _nextValueText->SetColor(color);
        _nextValueText->SetText(Language::GetNormalIncrementDelta(isPercentage ? std::max(before, after) : next,
                                                                  isPercentage, showPlusSign));
        if (_arrow) _arrow->SetColor(increase ? engine::Palette::Get("green-light") : Color::White);
    } else {
        _currentValueText->SetText(Language::GetNormalIncrementDelta(before, isPercentage, false));
    }
}

void AnimatedValueField::SetFormatting(bool percentage, bool showPlusSign) {
    _formatting = [=](int32_t value) {
        if (percentage) return Language::PerMilToPercentage(value, showPlusSign);
        // Zero gets the sign treatment as well; a negative number already brings its minus.
        return showPlusSign && value >= 0 ? Language::GetAbsoluteIncrement(value) : std::to_string(value);
    };
}

void AnimatedValueField::SetFormatting(CharacterStat stat, bool showPlusSign) {
    SetFormatting(CharacterStats::IsPercentage(stat), showPlusSign);
}

void AnimatedValueField::SetKey(const TextKey& key) { _currentValueText->SetKey(key); }

void AnimatedValueField::SetIcon(std::shared_ptr<engine::Sprite> sprite) {
    Owner().GetInDescendants<engine::Image>()->SetSprite(std::move(sprite));
}

engine::Found<CustomButton> AnimatedValueField::Button() const { return engine::Found<CustomButton>(_button.Get()); }

int32_t AnimatedValueField::GetRoundedPercentageValue(int32_t valuePerMil) {
    const double percent = valuePerMil / 10.0;
    // Positive halves go up, so 145 gives 15. Negative halves go to the even number in the default
    // rounding mode, so -145 gives -14 and -155 gives -16.
    return static_cast<int32_t>(valuePerMil >= 0 ? std::floor(percent + 0.5) : std::nearbyint(percent));
}

// An interrupted count leaves no number from its middle.
void AnimatedValueField::OnDisabled() {
    if (!_animationTask || !_animationTask->IsAlive()) return;
    StopCounting();
    if (_currentValueText) SetValue(_previousValue, false);
}

void AnimatedValueField::StopCounting() {
    if (_animationTask) _animationTask->Kill();
}

void AnimatedValueField::ShowNextValue(bool shown) {
    if (_arrow) _arrow->Owner().SetActive(shown);
    if (_nextValueText) _nextValueText->Owner().SetActive(shown);
}

// Keeps the arrow invisible until a change is animated.
void ValueChangeAnimation::OnEnabled() { _arrow->SetAlpha(0); }

void ValueChangeAnimation::AnimateValueChange(bool increase) {
    _arrow->SetColor(engine::Palette::Get(increase ? "green" : "red"));
    _arrow->Transform().SetLocalScale(Scale2(1, increase ? 1 : -1));
    // Two flights at once would both set the arrow's position and opacity.
    TaskManager::KillAllWithTag(_arrowAnimationTag);
    const auto move = [this, increase](float phase) {
        // At phase 0.25 a rising arrow stands at 30 and a falling one at 90. The sine makes it
        // fade in, peak halfway and fade out.
        _arrow->Transform().SetAnchoredPosition({0, 120 * (increase ? phase : 1 - phase)});
        _arrow->SetAlpha(std::sin(std::numbers::pi_v<float> * phase));
    };
    BehaviourExtension::StartTask(*this, Task::GenericTween(ChangeSeconds, move), {_arrowAnimationTag});
}

}  // namespace morvik
