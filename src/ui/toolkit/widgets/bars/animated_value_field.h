#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/runtime/task.h"
#include "engine/scene/object.h"

namespace morvik {

class CustomButton;
class StyledText;
class TextKey;
enum class CharacterStat : int32_t;
namespace engine {
class Image;
class Sprite;
}  // namespace engine

// A number that counts to its new value or, with a second text and an arrow, shows the old beside the new.
class AnimatedValueField : public engine::Component {
public:
    using Formatting = std::function<std::string(int32_t)>;  // none: plain digits

    // `showDialog` gets the button's rectangle.
    void Init(int32_t value, std::function<void(engine::Transform&)> showDialog = {});
    void SetValue(int32_t value, bool resetColor);
    void ChangeValue(int32_t value, bool animated, bool animateColor = false);
    // Percentages are given per mil, and compared as whole percents.
    void ChangeValueWithDelta(int32_t previous, int32_t next, bool animated, bool isPercentage,
                              Formatting formatting = {}, bool forceShow = false, bool showPlusSign = false);

    void SetFormatting(Formatting formatting) { _formatting = std::move(formatting); }
    void SetFormatting(bool percentage, bool showPlusSign);
    void SetFormatting(CharacterStat stat, bool showPlusSign);
    void SetKey(const TextKey& key);
    void SetIcon(std::shared_ptr<engine::Sprite> sprite);  // the first image below it
    engine::Found<CustomButton> Button() const;

    static int32_t GetRoundedPercentageValue(int32_t valuePerMil);

protected:
    void OnDisabled() override;

private:
    void StopCounting();
    void ShowNextValue(bool shown);

    engine::Handle<StyledText> _currentValueText;
    engine::Handle<StyledText> _nextValueText;
    engine::Handle<engine::Image> _arrow;
    engine::Handle<CustomButton> _button;

    std::shared_ptr<Task> _animationTask;
    int32_t _previousValue = -1;
    int32_t _currentDisplayedValue = 0;
    Formatting _formatting;

    COMPONENT(AnimatedValueField, engine::Component)
};

// A green arrow that rises, or a red one that falls, over a value that changed.
class ValueChangeAnimation : public engine::Component {
public:
    void AnimateValueChange(bool increase);

protected:
    void OnEnabled() override;

private:
    engine::Handle<engine::Image> _arrow;
    const TaskTag _arrowAnimationTag{"arrow_tag"};

    COMPONENT(ValueChangeAnimation, engine::Component)
};

}  // namespace morvik
