/*
 * Plays the game at random through a Tour, and fails when a step throws, a text still shows a
 * placeholder or no way leads back to the base. For each deed Play takes either a mishap from
 * MeetMishap or an ordinary act from Fiddle, and at intervals GoHome proves that the base can be
 * reached. One seeded generator makes the choices, so adding or reordering draws changes what a
 * seed plays. The deeds share the trail for the failure report, the tap counts, the screens seen
 * and whether the server is stopped.
 */
#include "devtools/tours/monkey.h"

#include <array>
#include <cstdio>
#include <deque>
#include <random>
#include <set>

#include "client/progress/game_progress_manager.h"
#include "core/support/parse_number.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/targets.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/drawing/renderer.h"
#include "engine/input/keyboard.h"
#include "engine/input/pointer.h"
#include "rules/tutorial/tutorial_types.h"
#include "rules/tutorial/tutorials_state.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

class Monkey {
public:
    Monkey(Tour& tour, uint32_t seed) : _tour(tour), _random(seed) {}

    void Play(int32_t deeds) {
        try {
            for (int32_t deed = 1; deed <= deeds; deed++) {
                OneIn(60) ? MeetMishap() : Fiddle();
                if (_tour.Game.HasQuit()) Do("restart");  // the back key, twice on the base
                // With 1000 deeds it goes home after 400, 800 and 1000: the second condition makes
                // a run end at the base whatever its length.
                if (deed % DeedsBetweenVisitsHome == 0 || deed == deeds) GoHome();
            }
        } catch (const std::exception&) {
            // Only a failure prints the trail; the exception then goes on to the tour, which would
            // otherwise take the run for a success.
            for (const std::string& line : _trail) std::printf("monkey: %s\n", line.c_str());
            throw;
        }
        std::string seen;
        for (const std::string& screen : _seen) seen += " " + screen;
        std::printf("The monkey has seen %zu screens:%s\n", _seen.size(), seen.c_str());
    }

private:
    static constexpr int32_t DeedsBetweenVisitsHome = 400;
    static constexpr int32_t TriesToGetHome = 1500;
    static constexpr size_t TrailLength = 25;
    // Fiddle tests its ranges in rising order, so a draw limited to 0 to 90 ends at dragging at
    // the latest. It reaches neither the back key (91 to 98) nor the pinch (99).
    static constexpr uint32_t AllWhims = 100, WhimsWithoutBackKey = 91;

    // The limit must not be 0, since it divides. TapSomething therefore deals with an empty list
    // before it draws.
    uint32_t UpTo(size_t limit) { return _random() % limit; }
    bool OneIn(uint32_t chances) { return UpTo(chances) == 0; }
    template <class T>
    T AnyOf(std::initializer_list<T> choices) {
        return choices.begin()[UpTo(choices.size())];
    }
    Vector2 AnyPoint() {
        const Vector2 size = engine::Device::Current().ScreenSize;
        const auto x = static_cast<float>(UpTo(static_cast<size_t>(size.x)));
        return {x, static_cast<float>(UpTo(static_cast<size_t>(size.y)))};
    }

    static std::string Top() {
        const ActivityManager* const screens = engine::World::Current().FindFirst<ActivityManager>();
        return ActivityManager::NameOf(screens ? screens->CurrentActivity() : nullptr);
    }
    void Note(const std::string& deed) {
        // Top is read before the deed is carried out, so a line names the screen on which the deed
        // began.
        _trail.push_back(Top() + ": " + deed);
        if (_trail.size() > TrailLength) _trail.pop_front();
    }
    void Do(const std::string& steps) {
        Note(steps);
        _tour.RunText(steps, "monkey");
    }

    // Of a few that it could tap, the one that it has tapped least: so it gets around.
    void TapSomething() {
        const std::vector<engine::Object*> choices = targets::Tappable();
        if (choices.empty()) return _tour.Tap(AnyPoint());
        engine::Object* chosen = nullptr;
        int32_t* least = nullptr;
        for (int32_t looks = 0; looks < 4; looks++) {
            engine::Object* const choice = choices[UpTo(choices.size())];
            // A std::map leaves its elements in place when others are inserted, so `least` stays
            // valid through the later looks. With counts of 3, 1, 2 and 1 the second choice wins,
            // since an equal count does not replace it.
            int32_t& taps = _taps[targets::PathOf(*choice)];
            if (!least || taps < *least) chosen = choice, least = &taps;
        }
        ++*least;
        Note("tap " + targets::PathOf(*chosen));
        // Worked out before the first tap, so that the second needs nothing of an object that the
        // first may have removed.
        const Vector2 point = targets::Centre(*chosen);
        _tour.Tap(point, OneIn(15) ? 0.7 : 0);
        if (OneIn(10)) Note("and again"), _tour.Tap(point);
    }

    void DragSomewhere() {
        const Vector2 from = AnyPoint(), to = AnyPoint();
        Note("drag");
        // Going from (100, 200) towards (600, 1200), the finger stops at (300, 600).
        _tour.Drag(from, from + (to - from) * 0.4f, AnyOf({0.05, 0.3}));
    }

    void TypeSomething() {
        // LookAround objects to {1}, so the {0} typed here is not mistaken for a text that was not
        // filled in.
        const std::string text = AnyOf<std::string>(
            {"Banana", "Top Banana 7", "", "{0}", "<b><color=red>x", "\u202Emonkey", "🐒🐒🐒", std::string(400, 'W')});
        Note("type " + text.substr(0, 20));
        // A name that is refused must be rubbed out: nothing that is added to it helps.
        const std::string rubbingOut(OneIn(2) ? 500 : 0, '\b');
        engine::Input::Current().InjectText(rubbingOut + text + (OneIn(4) ? "" : "\n"));
    }

    void Fiddle(uint32_t whims = AllWhims) {
        const uint32_t whim = UpTo(whims);
        // With the keyboard open, a whim of 70 or more still falls through to the other acts, so
        // the monkey can also leave the field.
        if (engine::Keyboard::IsOpen() && whim < 70) {
            TypeSomething();
        } else if (whim < 60 && IsGuided()) {
            Note("follow");
            FollowShownTutorial(_tour);
        } else if (Top() == "Battle" && whim < 75) {
            Do("if turn do move best");
        } else if (whim < 82) {
            TapSomething();
        } else if (whim < WhimsWithoutBackKey) {
            DragSomewhere();
        } else if (whim < 99) {
            Do("back");
        } else {
            Do(OneIn(2) ? "pinch 540,960 1.8" : "pinch 540,960 0.5");
        }
        _tour.Game.Run(AnyOf({0.02, 0.1, 0.3, 0.6, 1.2}));
        LookAround();
    }

    bool IsGuided() { return _tour.Game.Progress() && _tour.Check(std::array<std::string, 1>{"guided"}).empty(); }

    // Then the back key would quit the app, and with it the lesson's battle.
    bool IsHeldByLesson() {
        const GameProgressManager* progress = _tour.Game.Progress();
        if (!progress || !progress->IsConfigAndProgressReady()) return false;
        const TutorialType lesson = progress->CurrentProgress().Tutorials->CurrentTutorialType;
        if (lesson == TutorialType::None) return false;
        const bool held = !_tour.Check(std::array<std::string, 1>{"free"}).empty();
        return held || lesson == TutorialType::Onboarding || Top() == "Battle";
    }

    void MeetMishap() {
        // The flag is cleared as it is read, so the first mishap after a stop brings the server
        // back and no second stop can come in between.
        if (std::exchange(_serverIsAway, false)) return Do("server start");
        if ((_serverIsAway = OneIn(12))) return Do("server stop");
        // "server delay" stands here twice, which gives it two chances in twelve.
        Do(AnyOf({"pause 5", "pause 5m", "pause 3h", "pause 2d", "wait 10", "restart", "server cut",
                  "server cut-before", "server cut-after", "server delay 1500", "server delay", "server delay"}));
        _tour.Game.RunFrame();
    }

    void LookAround() {
        for (const engine::Graphic* graphic : engine::Renderer::Current().DrawingOrder()) {
            const std::string text = graphic->ShownText();
            if (text.find("{1}") != text.npos) throw InvalidOperationException("A text was not filled in: " + text);
        }
        // insert reports true only for a name that was not in the set yet, so a screen is
        // photographed on the first visit alone.
        if (_seen.insert(Top()).second) _tour.TakePicture(Top());
    }

    // From wherever it is, backing out and agreeing to things must lead to the base. A lesson has no way back: there it
    // must go on.
    void GoHome() {
        // Fiddle meets no mishaps, so a server started here stays up for the whole way home.
        if (std::exchange(_serverIsAway, false)) Do("server start");
        Do("server delay");
        for (int32_t tries = 0; Top() != "Base"; tries++) {
            if (tries == TriesToGetHome) throw InvalidOperationException("There is no way to the base from " + Top());
            if (IsHeldByLesson()) {
                Fiddle(WhimsWithoutBackKey);
            } else {
                OneIn(3) ? Fiddle() : Do("back; wait 0.4");
            }
            if (_tour.Game.HasQuit()) Do("restart");
        }
    }

    Tour& _tour;
    std::mt19937 _random;
    std::map<std::string, int32_t> _taps;  // by path
    std::set<std::string> _seen;
    std::deque<std::string> _trail;
    bool _serverIsAway = false;
};

}  // namespace

void AddMonkeySteps() {
    Tour::AddStep({"monkey", "N SEED", "so many taps, drags, pauses, cuts and kills; a picture of each new screen",
                   [](Tour& tour, Tour::Words words) {
                       tour.Game.Allow("Session error: network");
                       tour.Game.Allow("The app has quit");
                       tour.Game.Allow("ExistingPurchasePending");  // bought again while the server was away
                       Monkey(tour, RequireNumber<uint32_t>(words[1])).Play(RequireNumber<int32_t>(words[0]));
                   }});
}

}  // namespace morvik
