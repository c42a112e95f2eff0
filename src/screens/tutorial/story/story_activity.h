#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "screens/tutorial/story/story_view_controller.h"
#include "ui/stack/activity.h"

namespace morvik {

// Tells one step of a story at a time: a tutorial's, a level's or a quest line's. It stays open from step to step;
// whoever has opened it by ShowStoryScreen closes it in the last step's action.
class StoryActivity : public Activity, public StoryViewController::StoryFlowController {
public:
    // Called in every frame of the onboarding's first line, where testers may start its script.
    static inline std::function<void(ActivityManager&)> OfferAutomaticTest;

    std::string Name() const override { return "Story" + _stepId; }
    bool IsFullScreen() const override { return true; }

    void Prepare(std::function<void()> onSkip, const StoryStep& storyStep, bool isFirstStep, bool isLastStep);
    void Enter() override;
    bool HandleBackAction() override;
    void FreeUnusedResources() override;
    void OnFrame() override;

    void Next() override;
    void SkipCurrentStory() override;
    const std::vector<StoryStep>& GetCurrentTutorialSteps() override;
    bool IsTutorial() override;
    std::string ProfileName() override;

private:
    engine::Handle<StoryViewController> _view;
    std::function<void()> _onSkip;
    std::string _stepId;
    StoryStepType _stepType = StoryStepType::TutorialStory;
    bool _skipped = false;

    COMPONENT(StoryActivity, Activity)
};

namespace CommonUtils {
// The bundles of the steps' sceneries.
std::set<std::string> GetStoryBundlesDependencies(const std::vector<StoryStep>& steps,
                                                  ConfigurationManager& configManager);
}  // namespace CommonUtils

void RegisterStoryScreenTypes();

}  // namespace morvik
