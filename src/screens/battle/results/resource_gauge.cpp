#include "screens/battle/results/resource_gauge.h"

#include <cmath>
#include <numbers>

#include "client/runtime/task.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(ResourceGauge) = {FIELD(_item), FIELD(_slider), FIELD(_fill), FIELD(_fillColor), FIELD(_fullColor), FIELD(_incrementDing), OPTIONAL_FIELD(_dimmer),};

ItemCountUi& ResourceGauge::Item() const { return *_item; }

void ResourceGauge::ShowLevel(Level level) {
    const bool full = _dimmer && level.Value >= level.MaxValue;
    _slider->SetLimits(0, static_cast<float>(std::max(level.MaxValue, 1)));
    _slider->SetValue(static_cast<float>(level.Value));
    _fill->SetColor(full ? _fullColor : _fillColor);
    _item->SetIconMaterial(full ? UiStyles::Instance().GrayscaleMaterial : nullptr);
    if (_dimmer) _dimmer->SetActive(full);
}

Routine ResourceGauge::CountUp(float delay, int32_t amount, std::string sound, Level before, Level after) {
    Task::Current().AddFinalizer([gauge = engine::Handle(*this), amount, after] {
        if (!gauge) return;
        gauge->_item->SetAmount(amount);
        gauge->_item->ImageTransform().SetLocalScale(1);
        gauge->ShowLevel(after);
    });
    if (amount == 0) co_return;
    co_yield WaitForUnscaledSeconds(delay);

    if (!sound.empty()) ZorAudio::PlaySound(sound);
    const bool startsAgain = before.MaxValue != after.MaxValue;
    const int32_t way = (startsAgain ? before.MaxValue : 0) + after.Value - before.Value;
    bool passedMaximum = false;
    const std::function<void(float)> count = [&](float phase) {
        _item->SetAmount(static_cast<int32_t>(amount * phase));
        _item->ImageTransform().SetLocalScale(1 + 0.2f * std::sin(std::numbers::pi_v<float> * phase));
        const int32_t value = before.Value + static_cast<int32_t>(way * phase);
        if (!startsAgain || value < before.MaxValue) return ShowLevel({value, before.MaxValue});
        ShowLevel({value - before.MaxValue, after.MaxValue});
        if (std::exchange(passedMaximum, true)) return;
        ZorAudio::PlaySound(_incrementDing);
        _item->SetMaxExplosion(true);
    };
    co_yield Task::GenericTween(0.8f, count);
}

}  // namespace morvik
