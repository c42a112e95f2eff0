/*
 * Gives tours their everyday vocabulary by pairing each word with a function that takes the Tour
 * and the words after it. Conditions answer with an empty string when they hold and with the
 * reason when they do not, so the same function serves waiting, looking once and reporting. Steps
 * act on the game and throw when they cannot be done. The flow steps call back into Tour::Check
 * and Tour::Run with part of their own words, so they can be nested. What passes from one step to
 * the next lies in the Tour: remembered values, patience and the game's log, from which a matched
 * line is taken away.
 */
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <sstream>

#include "client/progress/game_progress_manager.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/parse_number.h"
#include "devtools/tours/battle_steps.h"
#include "devtools/tours/hero_steps.h"
#include "devtools/tours/hud_steps.h"
#include "devtools/tours/monkey.h"
#include "devtools/tours/runner_steps.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/service_steps.h"
#include "devtools/tours/shop_steps.h"
#include "devtools/tours/sparring_steps.h"
#include "devtools/tours/survey.h"
#include "devtools/tours/targets.h"
#include "devtools/tours/tour.h"
#include "devtools/tours/upgrade_steps.h"
#include "engine/drawing/renderer.h"
#include "engine/input/pointer.h"
#include "engine/scene/world.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation_type.h"
#include "server/asset_host.h"
#include "server/game_server.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

using Words = Tour::Words;

// The space goes before a word, and only once there is text, so neither end gets one. No words
// give an empty text, which Print takes as "everything".
std::string Joined(Words words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
    return text;
}

// "1.5", "90s", "10m", "2h", "3d"
double SecondsIn(Words words, size_t index, double absent = 0) {
    // Callers pass the place of an optional time without counting the words first; when it is left
    // out they get their own default.
    if (index >= words.size()) return absent;
    const std::string& word = words[index];
    for (const auto& [unit, seconds] : {std::pair{'s', 1}, {'m', 60}, {'h', 3600}, {'d', 86400}}) {
        // "10m" is cut to "10" and gives 10 * 60 = 600. A bare "1.5" ends in no unit, falls out of
        // the loop and is taken as seconds.
        if (word.ends_with(unit)) return RequireNumber<double>(word.substr(0, word.size() - 1)) * seconds;
    }
    return RequireNumber<double>(word);
}

// ---- values ----

// One step of a path. "id=medic" picks an item by a field, "count" counts.
JsonNode ValueBelow(const JsonNode& node, const std::string& step) {
    // A real field goes first, so an object that has a field named "count", or one whose key is a
    // number, gives that field and not its size or an item.
    if (const JsonNode* field = node.FindField(step)) return *field;
    if (step == "count" && (node.IsArray() || node.IsObject())) return JsonNode(static_cast<int64_t>(node.Count()));
    const std::optional<size_t> index = ParseNumber<size_t>(step);
    // An index past the end is no error here: it goes on to the search for '=', finds none and
    // ends as null.
    if (index && *index < node.Items().size()) return node.Items()[*index];
    const size_t equals = step.find('=');
    if (equals == step.npos) return {};
    for (const JsonNode& item : node.Items()) {
        const JsonNode& field = item.GetField(step.substr(0, equals));
        // A string is compared bare, since its JSON text would carry quotes. Numbers go through
        // their JSON text, so "level=5" finds both 5 and "5". The first item that fits wins.
        const std::string text = field.IsString() ? std::string(field.Str()) : ToJsonText(field);
        if (text == step.substr(equals + 1)) return item;
    }
    return {};
}

// "heroes.owned.0.level"; null when there is no such value.
JsonNode ValueAt(JsonNode node, const std::string& path) {
    std::istringstream steps(path);
    // An empty path has no steps and gives the whole node back, which is how the entire state can
    // be printed. Dots always divide, so a key that holds one cannot be reached.
    for (std::string step; std::getline(steps, step, '.');) node = ValueBelow(node, step);
    return node;
}

// Writes the whole progress to JSON anew on each call, so a repeated check sees the present state.
// Strings come without quotes, so that a tour can compare them with a plain word; anything else
// comes as JSON in the given style.
std::string StateText(Tour& tour, const std::string& path, JsonStyle style = JsonStyle::Compact) {
    const JsonNode value = ValueAt(JsonHandler::Write(tour.WaitForState().CurrentProgress()), path);
    return value.IsString() ? std::string(value.Str()) : ToJsonText(value, style);
}

// "12", "12+100-3"
std::optional<double> SumIn(const std::string& text) {
    // Splitting at the last sign makes the sum run from left to right: "12+100-3" becomes "12+100"
    // and "3", the left part gives 112, and the result is 109. Splitting at the first sign would
    // subtract too much or too little in longer sums.
    const size_t sign = text.find_last_of("+-");
    // A sign at the very start belongs to the number, so "-5" is parsed whole. This also ends the
    // recursion.
    if (sign == 0 || sign == text.npos) return ParseNumber<double>(text);
    const std::optional<double> left = SumIn(text.substr(0, sign)), right = ParseNumber<double>(text.substr(sign + 1));
    // One part that is no number spoils the sum, so a word with a hyphen such as "medic-2" is left
    // for Compare to treat as text.
    if (!left || !right) return std::nullopt;
    return text[sign] == '+' ? *left + *right : *left - *right;
}

// Words: what is looked at, the comparison, the value.
std::string Compare(const std::string& actual, Words words) {
    // Needs three words at least. The first serves only for the message, since the caller has
    // already turned it into the actual text.
    const std::string &how = words[1], &wanted = words[2];
    const std::optional<double> a = ParseNumber<double>(actual), b = SumIn(wanted);
    // With numbers on both sides the values count, not the spelling: "112" equals "12+100".
    // Otherwise the texts must be the same. Only the wanted side may be a sum.
    const bool numbers = a && b, equal = numbers ? *a == *b : actual == wanted;
    // The four orderings are false unless both sides are numbers, so a missing value never counts
    // as small. "has" looks at the text even for numbers: 112 has 12.
    const std::map<std::string_view, bool> outcomes = {
        {"==", equal},
        {"!=", !equal},
        {"<", numbers && *a < *b},
        {"<=", numbers && *a <= *b},
        {">", numbers && *a > *b},
        {">=", numbers && *a >= *b},
        {"has", actual.find(wanted) != actual.npos},
    };
    // A wrong operator throws instead of giving a reason, because no waiting could make it hold.
    if (!outcomes.contains(how)) throw ArgumentException("Compare with == != < <= > >= or has, not with " + how);
    // Only the message is cut to 300 characters; the comparison has used the whole text.
    return outcomes.at(how) ? "" : words[0] + " is \"" + actual.substr(0, 300) + "\", not " + how + " " + wanted;
}

// As a tour writes it.
std::string PlaceOf(Tour& tour, const engine::Object& object) {
    // Objects lie in pixels, tours count in units that do not depend on the screen. Dividing by
    // the scale and rounding gives a text that CheckPlace can read again.
    const Vector2 place = targets::Centre(object) / tour.Game.PixelScale;
    return std::to_string(std::lround(place.x)) + "," + std::to_string(std::lround(place.y));
}

std::string CheckPlace(Tour& tour, Words words) {
    const auto found = targets::Find(words[0]);
    const std::optional<Vector2> wanted = targets::ReadPoint(words[1]);
    // Checked before the target is looked for, so a badly written place is reported even while
    // nothing is shown.
    if (!wanted) throw ArgumentException("A place is X,Y, not " + words[1]);
    if (found.empty()) return words[0] + " is not shown";
    const float way = Distance(targets::Centre(*found[0]) / tour.Game.PixelScale, *wanted);
    // Less than two units off counts as there. PlaceOf rounds each axis by up to half a unit,
    // which alone can put a remembered place about 0.7 away from the true one.
    return way < 2 ? "" : words[0] + " is at " + PlaceOf(tour, *found[0]) + ", not at " + words[1];
}

std::string CheckStillness(Tour& tour, Words) {
    const int64_t before = engine::Renderer::Current().FramesDrawn();
    // The check itself lets two seconds of the game pass, so a wait for stillness moves on in
    // strides of two seconds, and a single frame drawn in one of them makes that stride fail.
    tour.Game.Run(2);
    const int64_t drawn = engine::Renderer::Current().FramesDrawn() - before;
    return drawn == 0 ? "" : std::to_string(drawn) + " frames were drawn in two seconds";
}

void AddConditions() {
    Tour::AddCondition({"still", "", "for two seconds no frame is drawn anew", CheckStillness});
    Tour::AddCondition({"see", "TARGET", "it is shown", [](Tour&, Words words) {
                            return targets::Find(words[0]).empty() ? words[0] + " is not shown" : "";
                        }});
    Tour::AddCondition({"gone", "TARGET", "it is not shown", [](Tour&, Words words) {
                            return targets::Find(words[0]).empty() ? "" : words[0] + " is still shown";
                        }});
    Tour::AddCondition({"at", "TARGET X,Y", "its middle is there", CheckPlace});
    // Nothing shown is the number 0 here and no failure, so "count X == 0" can hold.
    Tour::AddCondition({"count", "TARGET OP N", "so many are shown", [](Tour&, Words words) {
                            return Compare(std::to_string(targets::Find(words[0]).size()), words);
                        }});
    Tour::AddCondition({"text", "TARGET OP VALUE", "what it reads, with all below it", [](Tour&, Words words) {
                            const auto found = targets::Find(words[0]);
                            // A target that is not shown fails whatever the operator is. Compared
                            // as an empty text, it would let "!=" hold for something that is not
                            // there.
                            return found.empty() ? words[0] + " is not shown"
                                                 : Compare(targets::TextsOf(*found[0]), words);
                        }});
    Tour::AddCondition({"state", "PATH OP VALUE", "a value of the player's state",
                        [](Tour& tour, Words words) { return Compare(StateText(tour, words[0]), words); }});
    Tour::AddCondition(
        {"log", "TEXT", "a line since the last one that was expected holds it", [](Tour& tour, Words words) {
             // A reference, because the match is taken out of the game's own log.
             std::vector<std::string>& log = tour.Game.Log;
             const auto holds = [&](const std::string& line) { return line.find(words[0]) != line.npos; };
             const auto line = std::ranges::find_if(log, holds);
             if (line == log.end()) return "no line holds " + words[0];
             // Drops the match and all before it. With lines A, B, C, expecting B leaves only C,
             // so a later look for A fails: lines must be expected in the order they were written.
             // A look that finds nothing leaves the log as it was.
             log.erase(log.begin(), line + 1);
             return std::string();
         }});
}

// ---- steps ----

// "see Next do tap Next"
std::pair<Words, Words> SplitAtDo(Words words) {
    // The first "do" divides, so in "if see A do if see B do tap B" the step keeps its own "do"
    // and is split again when it runs. Both parts are views into the caller's words and copy
    // nothing.
    const auto at = static_cast<size_t>(std::ranges::find(words, "do") - words.begin());
    if (at == words.size()) throw ArgumentException("\"do\" and a step are missing");
    return {words.first(at), words.subspan(at + 1)};
}

void Until(Tour& tour, Words words) {
    const auto [condition, step] = SplitAtDo(words);
    // The condition is looked at before the step, so the step may not run at all.
    for (int32_t round = 0; !tour.Check(condition).empty(); round++) {
        // Comes after the step has run 500 times, in rounds 0 to 499, and keeps a condition that
        // never holds from running the tour forever.
        if (round == 500) throw InvalidOperationException("After 500 rounds: " + tour.Check(condition));
        tour.Run(step);
        // A step need not let time pass by itself; without this frame the next look could see the
        // same screen again.
        tour.Game.RunFrame();
    }
}

void Remember(Tour& tour, Words words) {
    // Remembering a name again replaces what it stood for.
    std::string& value = tour.Values[words[0]];
    if (words[1] == "state") {
        // Kept as text, so it can begin a sum later: if 12 gems were remembered, $NAME+100 reads
        // as "12+100" and Compare takes it for 112.
        value = StateText(tour, words[2]);
    } else if (words[1] == "text") {
        value = targets::TextsOf(tour.WaitFor(words[2]));
    } else if (words[1] == "place") {
        value = PlaceOf(tour, tour.WaitFor(words[2]));
    } else {
        throw ArgumentException("Remember a state, a text or a place");
    }
}

void AddFlowSteps() {
    // The check gives the wait its reason, so the same condition is tried again until that reason
    // is empty.
    Tour::AddStep({"expect", "CONDITION ...", "waits until it holds",
                   [](Tour& tour, Words words) { tour.WaitUntil([&] { return tour.Check(words); }); }});
    // Does not wait, so what has yet to appear counts as absent. Where that matters, an "expect"
    // belongs before it.
    Tour::AddStep({"if", "CONDITION ... do STEP", "looks once", [](Tour& tour, Words words) {
                       const auto [condition, step] = SplitAtDo(words);
                       if (tour.Check(condition).empty()) tour.Run(step);
                   }});
    Tour::AddStep({"until", "CONDITION ... do STEP", "again and again", Until});
    Tour::AddStep({"repeat", "N do STEP ...", "so many times", [](Tour& tour, Words words) {
                       // Zero or less runs nothing. The step is run as a step of its own, so
                       // "repeat 3 do repeat 2 do tap X" taps six times.
                       for (int32_t left = RequireNumber<int32_t>(words[0]); left > 0; left--)
                           tour.Run(SplitAtDo(words).second);
                   }});
    Tour::AddStep({"remember", "NAME state|text|place WHAT", "from the next step on, $NAME stands for it", Remember});
    Tour::AddStep({"include", "PATH", "the steps of another file, from this one's folder", [](Tour& tour, Words words) {
                       // Only the file name is replaced and the ending added: from "a/main.tour",
                       // "parts/login" leads to "a/parts/login.tour".
                       tour.RunFile(std::filesystem::path(tour.File()).replace_filename(words[0] + ".tour"));
                   }});
    Tour::AddStep({"allow", "TEXT", "problems that hold it are none from now on",
                   [](Tour& tour, Words words) { tour.Game.Allow(words[0]); }});
    Tour::AddStep({"patience", "TIME", "how long a wait may take from now on",
                   [](Tour& tour, Words words) { tour.Patience = SecondsIn(words, 0); }});
}

// The second tap, an eighth of a second after the first, hits whatever has come there meanwhile.
void TapTwice(Tour& tour, Words words) {
    // Found once for both taps. Looking again would follow a target that moves away, and miss what
    // has taken its place.
    const Vector2 point = tour.WaitForPoint(words[0]);
    tour.WaitUntilHeard(point);
    tour.Tap(point);
    tour.Game.Run(0.08);
    tour.Tap(point);
}

// Whoever puts his finger elsewhere has seen what is there. On a bare point near the last one, it is a second tap.
void Press(Tour& tour, Words words) {
    constexpr float HalfOfWideButton = 250;
    engine::Input& input = engine::Input::Current();
    const Vector2 point = tour.WaitForPoint(words[0]);
    // The limit is in the tour's units and grows with the screen: at a scale of 2 it is 500
    // pixels. It is measured from where the pointer was last.
    if (Distance(point, input.PointerPosition()) > HalfOfWideButton * tour.Game.PixelScale) tour.WaitUntilHeard(point);
    // Nothing lets go here; the finger stays down until a later step releases it.
    input.InjectPress(point);
    tour.Game.RunFrame();
}

void TurnWheel(Tour& tour, Words words) {
    const Vector2 point = tour.WaitForPoint(words[0]);
    const std::optional<Vector2> notch = targets::ReadPoint(words[1]);
    if (!notch) throw ArgumentException("A notch is X,Y, not " + words[1]);
    engine::Input& input = engine::Input::Current();
    // A notch carries no place of its own, so the pointer has to be over the target before the
    // first one.
    input.InjectMove(point);
    // Without a third word it is one notch; zero or less only moves the pointer.
    for (int32_t left = words.size() > 2 ? RequireNumber<int32_t>(words[2]) : 1; left > 0; left--) {
        input.InjectWheel(*notch);
        tour.Game.Run(0.03);
    }
}

// One of several, with nothing in between: neither does it wait until the screen is heard.
void MoveFinger(Tour& tour, Words words) {
    engine::Input& input = engine::Input::Current();
    const int32_t finger = RequireNumber<int32_t>(words[0]);
    const std::string& what = words[1];
    // The number of words is checked with the verb, so a release with a target, or a press without
    // one, ends in the message below.
    if (what == "release" && words.size() == 2) {
        input.InjectRelease(finger);
    } else if ((what == "press" || what == "move") && words.size() == 3) {
        // The target itself is still waited for; what is left out is the wait for the screen to
        // listen.
        const Vector2 point = tour.WaitForPoint(words[2]);
        what == "press" ? input.InjectPress(point, finger) : input.InjectMove(point, finger);
    } else {
        throw ArgumentException("A finger does press TARGET, move TARGET or release");
    }
    tour.Game.RunFrame();
}

void Tap(Tour& tour, Words words) {
    const Vector2 point = tour.WaitForPoint(words[0]);
    // Comes after the target is found, since it asks about that very point.
    tour.WaitUntilHeard(point);
    tour.Tap(point, SecondsIn(words, 1));
}

void Pinch(Tour& tour, Words words) {
    constexpr int32_t Frames = 20;
    const Vector2 centre = tour.WaitForPoint(words[0]);
    tour.WaitUntilHeard();
    // How far each finger is from the centre. A factor of 2 moves both from 150 to 300, so the gap
    // between them grows from 300 to 600.
    const float from = 150, to = from * RequireNumber<float>(words[1]);
    engine::Input& input = engine::Input::Current();
    // Runs 21 times: frame 0 puts the fingers down and frame 20 reaches the end exactly. With a
    // factor of 2, frame 10 has them at 225. The small moves let the game see a gesture and not a
    // jump.
    for (int32_t frame = 0; frame <= Frames; frame++) {
        const float reach = from + (to - from) * frame / Frames;
        for (const int32_t finger : {0, 1}) {
            const Vector2 point = centre + Vector2{finger == 0 ? -reach : reach, 0};
            frame == 0 ? input.InjectPress(point, finger) : input.InjectMove(point, finger);
        }
        tour.Game.RunFrame();
    }
    // Both go up together, after the last move has had its frame.
    for (const int32_t finger : {0, 1}) input.InjectRelease(finger);
    tour.Game.RunFrame();
}

void DragStep(Tour& tour, Words words) {
    const Vector2 from = tour.WaitForPoint(words[0]);
    if (words[1] != "to" && words[1] != "by") throw ArgumentException("Drag to a target, or by X,Y");
    // A comma tells a point or an offset from a named target.
    const bool isPoint = words[2].find(',') != std::string::npos;
    const Vector2 end = isPoint ? tour.WaitForPoint(words[2]) : targets::Centre(tour.WaitFor(words[2]));
    tour.WaitUntilHeard();
    // After "by" the end is an offset: from 100,200 by 50,0 the drag ends at 150,200. Left without
    // a time, it takes 0.3 seconds.
    tour.Drag(from, words[1] == "by" ? from + end : end, SecondsIn(words, 3, 0.3));
}

void AddHandSteps() {
    using engine::Input;
    Tour::AddStep({"tap", "TARGET [TIME]", "when it is shown, at rest, not covered and not deaf; held so long", Tap});
    Tour::AddStep({"tap-twice", "TARGET", "as whoever is in a hurry does", TapTwice});
    Tour::AddStep({"press", "TARGET", "the finger stays down; where it was before, it does not wait", Press});
    Tour::AddStep({"release", "", "the finger goes up", [](Tour& tour, Words) {
                       Input::Current().InjectRelease();
                       tour.Game.RunFrame();
                   }});
    Tour::AddStep({"drag", "TARGET to|by TARGET [TIME]", "with one finger", DragStep});
    Tour::AddStep({"wheel", "TARGET X,Y [N]", "N notches of so many units, to the right and up", TurnWheel});
    Tour::AddStep(
        {"finger", "N press|move|release [TARGET]", "one of several, or one that waits for nothing", MoveFinger});
    Tour::AddStep({"pinch", "TARGET FACTOR", "two fingers move apart, or together below 1", Pinch});
    Tour::AddStep({"type", "TEXT [return]", "into the open keyboard", [](Tour& tour, Words words) {
                       // Any second word adds the line break, whatever it says.
                       Input::Current().InjectText(words[0] + (words.size() > 1 ? "\n" : ""));
                       tour.Game.Run(0.05);
                   }});
    Tour::AddStep({"back", "", "the back key", [](Tour& tour, Words) {
                       const auto screens = engine::World::Current().FindFirst<ActivityManager>();
                       // Waits until the screen on show takes the key. Where the world has no
                       // ActivityManager there is nothing to ask, and the key is sent at once.
                       tour.WaitUntil([&] { return !screens || screens->TakesBackKey() ? "" : "the screen is new"; });
                       Input::Current().InjectBack();
                       tour.Game.Run(0.05);
                   }});
}

// A gift waits among the popups, which only some screens let out. A tour wants it now.
void TakeGift(Tour& tour) {
    GameProgressManager& progress = tour.WaitForState();
    const auto isGift = [](const PendingOperation& pending) {
        return pending.OperationType() == PendingOperationType::ContinueWithRandom;
    };
    // Gives the gift up to ten frames to arrive and stops with the first that is applied. If none
    // comes it ends without complaint. Pending operations of other types are left for the popups.
    for (int frame = 0; frame < 10 && progress.ApplyMatchingPendingOperations(isGift).empty(); frame++) {
        tour.Game.RunFrame();
    }
}

void ServerStep(Tour& tour, Words words) {
    // Start and stop are done by the game that holds the server, so they are dealt with before the
    // server is asked for.
    if (words[0] == "start") return tour.Game.StartServer();
    if (words[0] == "stop") return tour.Game.StopServer();
    GameServer& server = tour.Game.Server();
    std::string answer = server.Command(Joined(words));
    if (answer == "Nobody is logged in") {
        // Sends the command again until a player is logged in. The answer is written to the outer
        // variable, so the checks below see the last one and not the refusal.
        tour.WaitUntil([&] { return (answer = server.Command(Joined(words))) == "Nobody is logged in" ? answer : ""; });
    }
    // The server answers an unknown command with its help text, so that text is the sign of one.
    // "help" itself has to be left out, as it would always look unknown.
    const bool unknown = words[0] != "help" && answer == server.Command("help");
    if (unknown) throw ArgumentException("The server has no command \"" + words[0] + "\"");
    if (answer.starts_with("error")) throw InvalidOperationException("The server says " + answer);
    // These change what time it is, or what is running, on the server alone. "hexmap" counts only
    // with exactly one word after it.
    const bool movesClock = words[0] == "time" || words[0] == "raid-season" || words[0] == "tournament" ||
                            words[0] == "event" || (words[0] == "hexmap" && words.size() == 2);
    // Before the player's state is loaded there is no progress to refresh.
    if (movesClock && tour.Game.Progress()) tour.Game.Progress()->TriggerProgressRefresh();  // learns of it
    if (words[0] == "donate") TakeGift(tour);
    if (!answer.empty()) std::printf("server: %s\n", answer.c_str());
}

void SetScreen(Tour& tour, Words words) {
    const size_t by = words[0].find('x');
    // "1920x1080" is split at index 4 into 1920 and 1080. Any second word asks for the notch.
    tour.Game.SetScreen(RequireNumber<int32_t>(words[0].substr(0, by)), RequireNumber<int32_t>(words[0].substr(by + 1)),
                        words.size() > 1);
}

void AddWorldSteps() {
    Tour::AddStep({"wait", "TIME", "frame by frame: 0.5, 10m, 2h, 3d",
                   [](Tour& tour, Words words) { tour.Game.Run(SecondsIn(words, 0)); }});
    // Unlike "wait", no frames run during the time itself; the one frame afterwards lets the game
    // meet the new time before the next step looks.
    Tour::AddStep({"skip", "TIME", "it passes for client and server between two frames", [](Tour& tour, Words words) {
                       tour.Game.Skip(SecondsIn(words, 0));
                       tour.Game.RunFrame();
                   }});
    Tour::AddStep({"pause", "TIME", "the app is in the background so long", [](Tour& tour, Words words) {
                       tour.Game.Pause(SecondsIn(words, 0));
                       tour.Game.RunFrame();
                   }});
    Tour::AddStep({"restart", "", "the app is killed where it stands, and starts again",
                   [](Tour& tour, Words) { tour.Game.Restart(); }});
    Tour::AddStep({"quit", "", "the app is closed, as a window can be, and starts again",
                   [](Tour& tour, Words) { tour.Game.Quit(); }});
    Tour::AddStep(
        {"server", "COMMAND ...", "stop, start, or one of its own: help, donate gems 100, time 60", ServerStep});
    // Sets the number still to be refused and does not add to it, so 0 ends the refusals.
    Tour::AddStep({"refuse-downloads", "N", "the asset host answers so many with an error",
                   [](Tour& tour, Words words) { tour.Game.Assets().Refusals = RequireNumber<int32_t>(words[0]); }});
    Tour::AddStep({"screen", "WxH [notch]", "another device", SetScreen});
    Tour::AddStep({"open", "SCREEN ...", "by name, or a template by its path above all else", &Tour::Open});
    Tour::AddStep({"page", "NAME", "of the gallery, in place of the app",
                   [](Tour& tour, Words words) { tour.Game.ShowPage(words[0]); }});
}

void Print(Tour& tour, Words words) {
    // Joined again, so that a target of several words stays whole. With nothing after "state" the
    // path is empty and the whole state is printed.
    const std::string what = Joined(words.subspan(1));
    if (words[0] != "state" && words[0] != "tree") throw ArgumentException("Print the state or the tree");
    const std::string text = words[0] == "state" ? StateText(tour, what, JsonStyle::Pretty)
                                                 : targets::DescribeTree(what.empty() ? nullptr : &tour.WaitFor(what));
    std::puts(text.c_str());
}

void AddLookingSteps() {
    Tour::AddStep({"picture", "NAME [TIME]", "after so long, or half a second", [](Tour& tour, Words words) {
                       // At least one frame runs even for a time of 0, so that the picture shows
                       // what the last step did.
                       tour.Game.Run(std::max(SecondsIn(words, 1, 0.5), 1.0 / 60));
                       const std::string buried = targets::ButtonsUnderOthers();
                       // A button that lies under another fails the tour before the picture is
                       // taken.
                       if (!buried.empty()) throw InvalidOperationException(buried);
                       tour.TakePicture(words[0]);
                   }});
    Tour::AddStep(
        {"strip", "NAME N TIME", "so many frames of the time to come in one picture", [](Tour& tour, Words words) {
             tour.TakeStrip(words[0], RequireNumber<int32_t>(words[1]), SecondsIn(words, 2));
         }});
    Tour::AddStep({"print", "state|tree [WHAT]", "a path of the state, or a target", Print});
}

}  // namespace

// A feature adds its own steps and screens in a file of its own in this folder, called from here.
void RegisterTourSteps() {
    // Steps and screens are known only once these calls have run, so this has to happen before a
    // tour runs its first step.
    AddHandSteps();
    AddFlowSteps();
    AddWorldSteps();
    AddLookingSteps();
    AddConditions();
    AddScreenSteps();
    AddBattleSteps();
    AddSparringSteps();
    AddUpgradeSteps();
    AddMonkeySteps();
    AddSurveySteps();
    AddHudSteps();
    AddServiceSteps();
    AddShopSteps();
    AddAllianceSteps();
    AddSocialSteps();
    AddPlayerSteps();
    AddStorySteps();
    AddSummonSteps();
    AddHexMapSteps();
    AddWarSteps();
    AddShooterSteps();
    AddTutorialSteps();
    AddHeroSteps();
    AddRunnerSteps();
}

}  // namespace morvik
