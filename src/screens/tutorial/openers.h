/*
 * Lets callers show a story step without including the story screen's own header.
 */
#pragma once

#include <functional>

namespace morvik {

class ActivityManager;
struct StoryStep;

void ShowStoryScreen(ActivityManager& screens, const StoryStep& storyStep, std::function<void()> onSkip,
                     bool isLastStep);

}  // namespace morvik
