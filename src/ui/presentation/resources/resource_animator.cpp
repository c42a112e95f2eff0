/*
 * Counts a won amount into a storage bar. After a delay the item fades in, then one tween raises
 * its number and moves the slider from the old value to the new one, with a pulse of the image
 * when the old maximum is reached. SetSliderValue draws the bar during the count as well as at the
 * end. FinalizeResourceAnimation writes the final numbers and runs as the task's finalizer, so an
 * interrupted count ends in the same state.
 */
#include "ui/presentation/resources/resource_animator.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(ResourceAnimator) = {FIELD(_incrementDing), FIELD(_resourceMaxReachedAnim)};

namespace {

constexpr Color StorageWithRoom{22 / 255.0f, 225 / 255.0f, 23 / 255.0f, 1}, FullStorage{0.8f, 0, 0, 1};

// Adds the canvas group on first use, so an item needs no preparation to be faded.
void SetOpacityOf(ItemCountUi& item, float opacity) {
    engine::CanvasGroup* const group = item.Get<engine::CanvasGroup>();
    (group ? *group : item.Owner().Add<engine::CanvasGroup>()).SetAlpha(opacity);
}

void ShowStored(const ResourceAnimationData& data, float value, int32_t maxValue) {
    ResourceAnimator::SetSliderValue(*data.Slider, value, static_cast<float>(maxValue), data.Image.Get(),
                                     data.Dimmer.Get());
}

}  // namespace

void ResourceAnimator::SetSliderValue(engine::Slider& slider, float value, float maxValue, ItemCountUi* image,
                                      engine::Object* dimmer) {
    slider.SetLimits(0, maxValue);
    slider.SetValue(value);
    if (!dimmer) return;
    // Reaching the maximum counts as full, and so does 0 of 0.
    const bool full = value >= maxValue;
    slider.Fill->Get<engine::Image>()->SetColor(full ? FullStorage : StorageWithRoom);
    dimmer->SetActive(full);
    if (image) image->SetIconMaterial(full ? UiStyles::Instance().GrayscaleMaterial : nullptr);
}

Routine ResourceAnimator::AnimateResourceTask(engine::Handle<ItemCountUi> item, float delay, int32_t amount,
                                              std::string sound, ResourceAnimationData animData, bool maxExplosion) {
    if (amount == 0) co_return;
    // Registered before the first wait, so that a stop during the delay still leaves the final
    // numbers. The handles are checked because the item or the slider may be destroyed by then.
    Task::Current().AddFinalizer([item, amount, animData] {
        if (item && animData.Slider) FinalizeResourceAnimation(*item, amount, animData);
    });
    SetOpacityOf(*item, 0);
    co_yield WaitForUnscaledSeconds(delay);
    // Capturing locals by reference works here because they live in the coroutine's frame, which
    // waits for the tween to end.
    const std::function<void(float)> fadeIn = [&](float phase) { SetOpacityOf(*item, phase); };
    co_yield Task::GenericTween(0.4f, fadeIn);

    // A tenth of a second per unit, up to 2 seconds: 5 units take 0.5 seconds, 20 or more take 2.
    const float duration = std::min(static_cast<float>(amount) * 0.1f, 2.0f);
    if (!sound.empty()) ZorAudio::PlaySound(sound, 0, duration);
    item->SetMaxExplosion(false);

    const bool startsAgain = animData.PreviousMaxValue != animData.CurrentMaxValue;
    const auto from = static_cast<float>(animData.PreviousValue), limit = static_cast<float>(animData.PreviousMaxValue);
    // Going from 80 of 100 to 10 of 150, the count runs from 80 to 110. Up to 100 it fills the old
    // bar; at 105 it shows 5 of 150.
    const float to = static_cast<float>(animData.CurrentValue) + (startsAgain ? limit : 0);
    bool maxReached = false;
    const std::function<void(float)> count = [&](float phase) {
        item->SetAmount(static_cast<int32_t>(phase * static_cast<float>(amount)));
        const float value = Lerp(from, to, phase);
        if (startsAgain && value >= limit) {
            ShowStored(animData, value - limit, animData.CurrentMaxValue);
        } else {
            ShowStored(animData, value, animData.PreviousMaxValue);
        }
        // The exchange lets the rest run once, on the first step that reaches the old maximum.
        if (value < limit || std::exchange(maxReached, true)) return;
        if (startsAgain) ZorAudio::PlaySound(_incrementDing);
        if (startsAgain && maxExplosion) item->SetMaxExplosion(true);
        Pulse(animData.Image);
    };
    co_yield Task::GenericTween(duration, count);
}

// Runs as a separate task, so the count goes on during the pulse. The image may vanish meanwhile,
// hence the check at each step.
void ResourceAnimator::Pulse(engine::Handle<ItemCountUi> image) {
    BehaviourExtension::StartTask(*this, Task::GenericTween(0.2f, [this, image](float phase) {
        if (image) image->ImageTransform().SetLocalScale(1 + _resourceMaxReachedAnim.Evaluate(phase));
    }));
}

void ResourceAnimator::FinalizeResourceAnimation(ItemCountUi& item, int32_t finalAmount,
                                                 const ResourceAnimationData& animData) {
    SetOpacityOf(item, 1);
    item.SetAmount(finalAmount);
    ShowStored(animData, static_cast<float>(animData.CurrentValue), animData.CurrentMaxValue);
    if (animData.Image) animData.Image->ImageTransform().SetLocalScale(1);
}

}  // namespace morvik
