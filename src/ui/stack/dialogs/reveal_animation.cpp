/*
 * Grows an object along two curves and fades it in, together with the dimmer of a dialog frame if
 * there is one. RevealAnimationTask gathers what the routine needs into a Reveal, which RunReveal
 * then owns by value and plays as a task. Group, frame and images are held by handles that are
 * tested before use, so they may be destroyed while the task runs.
 */
#include "ui/stack/dialogs/reveal_animation.h"

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

namespace {

struct Reveal {
    engine::Handle<engine::CanvasGroup> Group;  // on the object that is revealed
    engine::Handle<DialogFrame> Frame;
    std::vector<engine::Handle<engine::Image>> OpaqueImages;
    AnimationData X;
    AnimationData Y;
    bool AnimateAlpha;
    std::function<void()> OnFrameFinish;

    void Show(Vector2 scale, float alpha) const {
        if (!Group) return;
        Group->Transform().SetLocalScale({scale.x, scale.y, 1});
        Group->SetAlpha(alpha);
        // Scaled to the frame's own target: at alpha 0.5 a large dialog's dimmer stands at 0.5 *
        // 0.8 = 0.4.
        if (Frame) Frame->SetDimmerAlpha(alpha * Frame->TargetAlpha());
    }
    void ShowPhase(float phase) const {
        const engine::Curve& fade = UiAnimations::Instance().DialogDimmerAlphaAnimation.AnimationCurve;
        Show({X.AnimationCurve.Evaluate(phase), Y.AnimationCurve.Evaluate(phase)},
             AnimateAlpha ? fade.Evaluate(phase) : 1);
    }
    void SetRunning(bool running) const {
        if (Frame) Frame->AnimatingDimmer = running;
        for (const auto& image : OpaqueImages) {
            if (image) image->SetMaterial(running ? nullptr : UiStyles::Instance().OpaqueMaterial);
        }
    }
};

Routine RunReveal(Reveal reveal, float delay) {
    // Added before the first wait, so a task stopped during the delay also ends at full size and
    // alpha.
    Task::Current().AddFinalizer([reveal] {
        reveal.Show({1, 1}, 1);
        reveal.SetRunning(false);
        Fire(reveal.OnFrameFinish);
    });
    if (delay > 0) co_yield Task::WaitForSeconds(delay);
    reveal.SetRunning(true);
    // Sets the starting look at once, without waiting for the tween's first step.
    reveal.ShowPhase(0);
    const std::function<void(float)> show = [reveal](float phase) {
        reveal.ShowPhase(phase);
        Fire(reveal.OnFrameFinish);
    };
    // The duration of Y rules; the curve of X is sampled at the same phase, and its own duration
    // is not used.
    co_yield Task::GenericTween(reveal.Y.Duration, show);
}

}  // namespace

// Not a coroutine itself: the group is added and the curves are copied during the call, so the
// references to them need not outlive it.
Routine CommonUtils::RevealAnimationTask(engine::Transform& transform, const AnimationData& animationData, float delay,
                                         DialogFrame* frame, bool animateAlpha, const AnimationData* animationDataX,
                                         engine::Image* opaqueBg, std::function<void()> onAnimationFrameFinish) {
    engine::CanvasGroup* const group = transform.Owner().Get<engine::CanvasGroup>();
    Reveal reveal{.Group = group ? *group : transform.Owner().Add<engine::CanvasGroup>(),
                  .Frame = frame,
                  .OpaqueImages = {},
                  .X = animationDataX ? *animationDataX : animationData,
                  .Y = animationData,
                  .AnimateAlpha = animateAlpha,
                  .OnFrameFinish = std::move(onAnimationFrameFinish)};
    if (frame) reveal.OpaqueImages = frame->OpaqueImages();
    if (opaqueBg) reveal.OpaqueImages.emplace_back(opaqueBg);
    return RunReveal(std::move(reveal), delay);
}

void CommonUtils::RevealFrame(engine::Component& view, DialogFrame& frame) {
    BehaviourExtension::StartTask(
        view, RevealAnimationTask(frame.Transform(), UiAnimations::Instance().DialogRevealAnimation, 0, &frame));
}

}  // namespace morvik
