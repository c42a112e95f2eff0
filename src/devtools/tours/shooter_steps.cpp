/*
 * Plays and measures the shooter mini-game with injected touches. Steering and timing both wait
 * for a living squad, so a script opens a level before either. While steering, each frame looks
 * along the track for the next gate or saw, picks a side and moves one held finger towards it,
 * until the level ends or the time is up. Timing instead gives the squad a great strength at once
 * and runs to the boss, keeping the dearest stretch of frames.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/support/logging.h"
#include "devtools/tours/frame_meter.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/targets.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/scene/world.h"
#include "rules/map/level_id.h"
#include "screens/minigames/mini_game_activity.h"
#include "screens/minigames/openers.h"
#include "screens/minigames/shooter/end_screen.h"
#include "screens/minigames/shooter/game_manager.h"
#include "screens/minigames/shooter/level.h"
#include "screens/minigames/shooter/obstacles.h"
#include "screens/minigames/shooter/player_controller.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// The pointer is looked up anew at each poll, and the last one found is returned. It belongs to
// the world, so the reference is good only while that squad's object exists.
MathShooter::PlayerController& WaitForSquad(Tour& tour) {
    MathShooter::PlayerController* squad = nullptr;
    tour.WaitUntil([&] {
        squad = engine::World::Current().FindFirst<MathShooter::PlayerController>();
        return squad && !squad->AliveUnits().empty() ? "" : "there is no squad";
    });
    return *squad;
}

// The side of the track, -1 or 1, for what comes next: the better or the worse gate, away from a saw or into it.
float ChooseSide(const MathShooter::PlayerController& squad, bool well) {
    const engine::Object& track = engine::World::Current().FindFirst<MathShooter::Level>()->Owner();
    const Vector3 anchor = squad.Transform().Position();
    // Children are tried in their own order, and the first that qualifies decides; distances are
    // not compared.
    for (const engine::Object* thing : track.Children()) {
        const Vector3 place = thing->Transform().Position();
        if (const MathShooter::GateGroup* gates = thing->Get<MathShooter::GateGroup>();
            gates && !gates->Hit() && place.z > anchor.z) {
            // Gates are judged by what they make of the present strength: at 10, "add 20" on the
            // left gives 30 against 15 for "add 5" on the right, so "well" goes left (-1) and
            // "badly" right (1). When both give the same, the left is not better, and "well" goes
            // right.
            const bool leftIsBetter =
                gates->LeftGate->Data().Apply(squad.Strength()) > gates->RightGate->Data().Apply(squad.Strength());
            return leftIsBetter == well ? -1 : 1;
        }
        // A saw still counts until it lies 3 units behind the anchor, while a gate counts only
        // ahead of it. For a saw at x = 1, "well" answers -1 and "badly" 1.
        if (thing->Get<MathShooter::Saw>() && place.z > anchor.z - 3) return (place.x > 0) == well ? -1 : 1;
    }
    // Nothing to choose: the caller multiplies this by its offset and so steers for the middle.
    return 0;
}

// One finger, no faster than a hand.
void SteerSquad(Tour& tour, Tour::Words words) {
    constexpr float MostPerFrame = 0.25f, Aside = 2.25f;
    const bool well = words[0] == "well";
    // Time is counted at 60 frames a second: "1.5" gives 90 frames, and without a time the limit
    // is 7200, two minutes.
    const int32_t frames = words.size() > 1 ? static_cast<int32_t>(std::stod(words[1]) * 60) : 120 * 60;
    const MathShooter::PlayerController& squad = WaitForSquad(tour);
    bool ended = false;
    // Both subscriptions capture locals by reference, so they must not be kept beyond this call.
    const Subscription end = MathShooter::GameManager::EndGame.Subscribe([&](bool) { ended = true; });
    const Subscription gates =
        MathShooter::PlayerController::GateHit.Subscribe([&](const MathShooter::LevelData::Gate& gate) {
            Logging::LogInfo("Gate " + gate.ToString() + ": strength " + std::to_string(squad.Strength()));
        });
    engine::Input& input = engine::Input::Current();
    Vector2 finger = engine::Device::Current().ScreenSize * Vector2{0.5f, 0.1f};
    input.InjectPress(finger);
    for (int32_t frame = 0; frame < frames && !ended; frame++) {
        tour.Game.RunFrame();
        // The distance left to the target, in world units. From the middle to a side it is 2.25,
        // at least nine frames' way at 0.25 a frame. At the boss it is 0, and the finger rests.
        const float way = squad.AtBoss() ? 0 : ChooseSide(squad, well) * Aside - squad.Transform().Position().x;
        // The step is limited in world units and then turned into pixels, so the squad's pace does
        // not depend on the screen's size.
        finger.x += std::clamp(way, -MostPerFrame, MostPerFrame) / squad.UnitsPerPixel();
        input.InjectMove(finger);
    }
    input.InjectRelease();
    tour.Game.Run(0.05);
}

// The last level, with a full squad of great strength from its start: the dearest half second of the run.
void TimeShooter(Tour& tour, Tour::Words) {
    constexpr int32_t FramesAtOnce = 30;
    const MathShooter::PlayerController& squad = WaitForSquad(tour);
    // The event is fired as if a gate had been passed, which spares the run from having to reach
    // one.
    MathShooter::PlayerController::GateHit.Fire(MathShooter::LevelData::Gate{MathShooter::Equation::Add, 150});
    tour.Tap(engine::Device::Current().ScreenSize / 2);
    int64_t dearest = 0;
    size_t bodies = 0;
    while (!squad.AtBoss() && !squad.AliveUnits().empty()) {
        // A fresh meter for each 30 frames keeps cheap stretches from diluting a dear one; within
        // a stretch a single slow frame is still averaged. Counting the bodies falls inside the
        // measured span.
        FrameMeter meter;
        for (int32_t frame = 0; frame < FramesAtOnce; frame++) {
            meter.BeginFrame();
            tour.Game.RunFrame();
            bodies = std::max(bodies, engine::CollectSolidBodies());
            meter.EndFrame();
        }
        dearest = std::max(dearest, meter.MeanMicroseconds());
    }
    std::printf("Measured: %ld us, %zu bodies\n", dearest, bodies);
}

void OpenShooterLevel(Tour&, Tour::Words number) {
    // Scripts count levels from 1 and the level id from 0: "shooter 3" opens index 2. The level
    // view is started from the callback given to the mini-game activity.
    StartMiniGameActivity(
        ScreensOfTour(), [] { StartMiniGameLevelView(ScreensOfTour()); },
        LevelId("minigame", std::stoi(number[0]) - 1));
}

std::string CheckScene(Tour&, Tour::Words words) {
    const bool loaded = engine::Scenes::IsLoaded(words[0]);
    // A second word other than "loaded" asks for the scene to be absent.
    return loaded == (words[1] == "loaded") ? "" : loaded ? "it is loaded" : "it is not loaded";
}

}  // namespace

void AddShooterSteps() {
    Tour::AddStep(
        {"steer", "well|badly [TIME]", "the shooter's squad with a finger, so long or to the level's end", SteerSquad});
    Tour::AddStep({"time-shooter", "", "tells what a frame of the level costs with the largest squad", TimeShooter});
    Tour::AddStep({"scene", "NAME", "in place of all that are loaded",
                   [](Tour&, Tour::Words name) { engine::Scenes::Load(name[0]); }});
    Tour::AddCondition({"scene", "NAME loaded|unloaded", "", CheckScene});
    Tour::AddScreen("shooter LEVEL", OpenShooterLevel);  // from 1
}

}  // namespace morvik
