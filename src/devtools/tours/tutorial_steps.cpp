// Tutorials in tours.

#include "client/services/tutorial_switch.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/input/pointer.h"
#include "engine/scene/world.h"
#include "screens/tutorial/forced_input/forced_input_mask.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// Looks the name up in the table of the enum. An unknown name gives none instead of an error, so
// callers can try one enum after another and word the failure themselves.
template <class Enum>
std::optional<Enum> TutorialNamed(const std::string& name) {
    const std::optional<int32_t> value = EnumTableOf(Enum{}).Parse(name);
    return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
}

void SwitchTutorials(Tour&, Tour::Words words) {
    // Only a lone "on" lets everything begin. "on A B" leaves All false and relies on the two sets
    // below.
    TutorialSwitch::All = words[0] == "on" && words.size() == 1;
    // Each call replaces the choice of the one before; names do not add up over several steps.
    TutorialSwitch::Flows.clear();
    TutorialSwitch::Tips.clear();
    for (const std::string& name : words.subspan(1)) {
        // Flows are tried first, so a name that both enums have counts as a flow.
        if (const auto flow = TutorialNamed<TutorialType>(name))
            TutorialSwitch::Flows.insert(*flow);
        else if (const auto tip = TutorialNamed<SimpleTutorialType>(name))
            TutorialSwitch::Tips.insert(*tip);
        else
            throw ArgumentException("There is no tutorial " + name);
    }
}

void StartFlow(Tour& tour, Tour::Words words) {
    const std::optional<TutorialType> flow = TutorialNamed<TutorialType>(words[0]);
    if (!flow) throw ArgumentException("There is no flow " + words[0]);
    // The flow's name is checked before this wait, so a misspelt one fails at once.
    tour.WaitForState();
    TutorialTracker& tracker = TutorialTracker::Get();
    tracker.StartTutorial(*flow);
    // No active step right after the start is taken to mean that the player has finished this
    // flow.
    if (!tracker.ActiveStep()) throw ArgumentException("The player has been through " + words[0]);
    if (words.size() > 1 && tracker.GetStepIndex(words[1]) < 0) throw ArgumentException("It has no step " + words[1]);
    // Skipping is only for a step that is named and not yet reached. Without a name, or when the
    // flow already stands there, the active step is broadcast instead.
    words.size() > 1 && !tracker.IsAt(words[1]) ? tracker.SkipUntilStep(words[1]) : tracker.BroadcastActiveStep();
}

// Uses FindFirst(), which may answer null, so a world without a tracker reads as "none", just like
// a tracker without an active step.
std::string CheckStep(Tour&, Tour::Words words) {
    const TutorialTracker* const tracker = engine::World::Current().FindFirst<TutorialTracker>();
    const std::string step = tracker && tracker->ActiveStep() ? tracker->ActiveStep()->Id : "none";
    return step == words[0] ? "" : "the step is " + step;
}

ForcedInputMask& MaskOfTour() { return ForcedInputMask::Of(ScreensOfTour()); }

std::string CheckGuided(Tour&, Tour::Words) {
    return MaskOfTour().ShownPoints().empty() ? "no tutorial points anywhere" : "";
}
std::string CheckFree(Tour&, Tour::Words) {
    return ScreensOfTour().IsForcedInputActive() ? "a tutorial holds the input" : "";
}

// The points may vanish between the check and the following. Then nothing was touched, and it
// waits for the next ones; it ends after one tap or drag.
void FollowTutorial(Tour& tour, Tour::Words words) {
    do {
        tour.WaitUntil([&] { return CheckGuided(tour, {}); });
    } while (!FollowShownTutorial(tour, words));
}

}  // namespace

bool FollowShownTutorial(Tour& tour, Tour::Words picture) {
    std::vector<Vector2> points;
    tour.WaitUntil([&] {
        // Keeps the points of the last look to compare with. Looks at x = 10, 12 and 12 are ready
        // at the third; the first look never is, as there is nothing before it.
        const std::vector<Vector2> before = std::exchange(points, MaskOfTour().ShownPoints());
        const bool ready = !points.empty() && points == before && !engine::Input::Current().IsDeaf(points.front());
        return points.empty() || ready ? "" : "the target still moves, or is deaf";
    });
    // The wait also ends when nothing is pointed at any more; the caller learns that no input was
    // made.
    if (points.empty()) return false;
    if (!picture.empty()) tour.TakePicture(picture[0]);
    // A drag goes straight from the first point to the last; points between them are not visited.
    MaskOfTour().ShowsDrag() ? tour.Drag(points.front(), points.back()) : tour.Tap(points.front());
    return true;
}

void AddTutorialSteps() {
    AddBlindPointerStep();
    Tour::AddStep(
        {"tutorials", "on|off ...", "all, or the named flows and tips, may begin; off at first", SwitchTutorials});
    Tour::AddStep({"tutorial", "FLOW [STEP]", "starts that flow, and skips to the step", StartFlow});
    Tour::AddStep(
        {"follow", "[PICTURE]", "does what the tutorial shows: its hole, its hand or its button", FollowTutorial});
    Tour::AddCondition({"step", "ID", "of the running tutorial, or none", CheckStep});
    Tour::AddCondition({"guided", "", "a tutorial shows a hole, a hand or a button", CheckGuided});
    Tour::AddCondition({"free", "", "no tutorial holds the input", CheckFree});
}

}  // namespace morvik
