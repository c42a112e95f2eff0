/*
 * Registers two tour screens for the HUD: each turns the words of a tour into one call on the
 * ActivityManager, the first to set its overlay layout, the second to animate a resource.
 */
#include "devtools/tours/hud_steps.h"

#include "client/runtime/registry.h"
#include "devtools/tours/tour.h"
#include "rules/state/resource_type.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

void OpenHud(Tour&, Tour::Words words) {
    ActivityManager& manager = Registry::GetOnlyIfNoOtherWay<ActivityManager>();
    manager.SetOverlayLayout(words.empty() ? OverlayLayoutMode::Base : ParseEnum<OverlayLayoutMode>(words[0]));
}

void FlyReward(Tour& tour, Tour::Words words) {
    // The flight needs a Transform to start from, so the target is waited for first.
    engine::Transform& source = tour.WaitFor(words[2]).Transform();
    Registry::GetOnlyIfNoOtherWay<ActivityManager>().AnimateResource(ParseEnum<ResourceType>(words[0]),
                                                                     std::stoi(words[1]), nullptr, &source, 0.8f, 1);
}

}  // namespace

void AddHudSteps() {
    Tour::AddScreen("hud [MODE]", OpenHud);
    Tour::AddScreen("reward RESOURCE AMOUNT TARGET", FlyReward);
}

}  // namespace morvik
