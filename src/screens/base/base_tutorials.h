#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "rules/model/base/building_type.h"
#include "ui/stack/stack_types.h"

namespace morvik {

namespace engine {
class Transform;
}
class BaseActivity;
class BaseViewController;
class TutorialTracker;

// The base's answer to one step of a tutorial flow. It keeps nothing; its delays run on the screen.
class BaseTutorialStep {
public:
    BaseTutorialStep(BaseActivity& activity, BaseViewController& view);
    void Guide();  // steps that it does not know change nothing

private:
    using Slot = const std::string&;

    bool GuideBuilding();
    bool GuideHud();
    void GuideCollecting();
    void GuideStronghold();
    void ShowNewLand();
    void PointAtBar(engine::Transform& bar);

    void ForceClickSlot(Slot slot, ArrowPosition arrow, bool hasText);
    void ForceWorkshopSlot(Slot slot, BuildingType type, const char* name, std::string_view stepWhenBuilt);
    void FinishAndSelect(Slot slot);
    void ForceDropdown(Slot slot, bool skipWait);
    void ForceSkip(Slot slot, bool hasText, float stepCompleteDelay);
    void ForceOpen(Slot slot);
    engine::Transform* FirstMenuButton();
    bool WaitsForMenu();
    std::function<void()> CompleteStepDelayed(float delay);

    BaseActivity& _activity;
    BaseViewController& _view;
    TutorialTracker& _tracker;
};

}  // namespace morvik
