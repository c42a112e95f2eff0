#pragma once

#include <functional>

#include "core/support/routine.h"
#include "engine/scene/object.h"
#include "ui/toolkit/animation/ui_animations.h"

namespace morvik {

namespace engine {
class Component;
class Image;
}  // namespace engine
class DialogFrame;

// Routines for game tasks: BehaviourExtension::StartTask().
namespace CommonUtils {

// How dialogs and panels pop up: the object grows along the curves, and with `animateAlpha` it and the frame's dimmer
// fade in. However the task ends, all stands as at the end. The callback follows every frame of it, and the end.
Routine RevealAnimationTask(engine::Transform& transform, const AnimationData& animationData, float delay = 0,
                            DialogFrame* frame = nullptr, bool animateAlpha = true,
                            const AnimationData* animationDataX = nullptr, engine::Image* opaqueBg = nullptr,
                            std::function<void()> onAnimationFrameFinish = {});

// For a screen that brings its own frame: pops it up like a dialog, as a task of the view.
void RevealFrame(engine::Component& view, DialogFrame& frame);

}  // namespace CommonUtils
}  // namespace morvik
