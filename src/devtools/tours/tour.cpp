/*
 * Reads a script line by line, splits it into steps and runs each through a table of registered
 * names. Features fill that table through the static Add functions before a tour runs; HelpText
 * and the checks of arguments read the same entries. Steps then act on the game through the
 * waiting and acting methods, which inject input and run frames, so game time passes only when
 * they ask for it. Errors travel as exceptions, while the place of the step at hand stays in the
 * tour for Fail to print.
 */
#include "devtools/tours/tour.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "client/services/debug_manager.h"
#include "core/support/clock.h"
#include "core/support/files.h"
#include "devtools/tours/targets.h"
#include "engine/assets/assets.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace morvik {

namespace {

// One table for all tours. LookUp hands out references into these vectors, so a step must not add
// others while it runs: growing the vector would move the entry that is running.
struct Vocabulary {
    std::vector<Tour::Step> Steps;
    std::vector<Tour::Condition> Conditions;
    std::map<std::string, Tour::Screen> Screens;

    static Vocabulary& Current() {
        static Vocabulary vocabulary;
        return vocabulary;
    }
};

// `usage` as in Tour::Step.
void RequireArguments(const std::string& name, const std::string& usage, Tour::Words given) {
    size_t least = 0, most = 0;
    std::istringstream arguments(usage);
    for (std::string argument; arguments >> argument;) {
        // "TARGET [SECONDS]" asks for 1 to 2 words, "TOUR ..." for 1 or more. Words are counted at
        // blanks, so each optional one needs its own bracket.
        least += !argument.starts_with('[') && argument != "...";
        most += argument == "..." ? given.size() : 1;
    }
    if (given.size() < least || given.size() > most) throw ArgumentException("Write: " + name + " " + usage);
}

// The step or condition that the first word names, when the others are as many as it takes.
template <class Entry>
const Entry& LookUp(const std::vector<Entry>& entries, Tour::Words words, const std::string& what) {
    if (words.empty()) throw ArgumentException("A " + what + " is missing");
    // The first entry of a name wins, so a step added twice keeps its first meaning. Screens are
    // in a map, where the last one replaces those before.
    const auto entry = std::ranges::find(entries, words[0], &Entry::Name);
    if (entry == entries.end()) throw ArgumentException("There is no " + what + " \"" + words[0] + "\"");
    RequireArguments(entry->Name, entry->Arguments, words.subspan(1));
    return *entry;
}

// The steps of a line as words. Quotes keep blanks, "#" and ";" within a word.
std::vector<std::vector<std::string>> SplitSteps(const std::string& line) {
    std::vector<std::vector<std::string>> steps(1);
    bool quoted = false, inWord = false;
    for (const char c : line) {
        if (!quoted && !inWord && c == '#') break;
        if (!quoted && (c == ' ' || c == ';')) {
            inWord = false;
            if (c == ';') steps.emplace_back();
            continue;
        }
        // The first character of a word opens it, even when that is a quote. So a pair of quotes
        // with nothing between them gives an empty word rather than none.
        if (!std::exchange(inWord, true)) steps.back().emplace_back();
        c == '"' ? static_cast<void>(quoted = !quoted) : steps.back().back().push_back(c);
    }
    if (quoted) throw ArgumentException("A closing quote is missing");
    // Blank lines, comments and a ";" at the end leave steps without words, which LookUp would
    // refuse.
    std::erase_if(steps, [](const auto& words) { return words.empty(); });
    return steps;
}

// A name that nobody remembered stays as it is: prices have the sign too.
std::string WithValues(std::string word, const std::map<std::string, std::string>& values) {
    for (size_t at = 0; (at = word.find('$', at)) != word.npos; at++) {
        // The name reaches as far as letters and digits go: "$idle" asks for "idle" even if "id"
        // is known. With "id" as 7, "hero$id" becomes "hero7", while "$5" stays unless something
        // is called "5".
        size_t end = at + 1;
        while (end < word.size() && std::isalnum(static_cast<unsigned char>(word[end]))) end++;
        const auto value = values.find(word.substr(at + 1, end - at - 1));
        if (value != values.end()) word.replace(at, end - at, value->second);
    }
    return word;
}

}  // namespace

void Tour::AddStep(Step step) { Vocabulary::Current().Steps.push_back(std::move(step)); }

void Tour::AddCondition(Condition condition) { Vocabulary::Current().Conditions.push_back(std::move(condition)); }

void Tour::AddScreen(const std::string& usage, std::function<void(Tour&, Words)> open) {
    Vocabulary::Current().Screens[usage.substr(0, usage.find(' '))] = {usage, std::move(open)};
}

std::string Tour::HelpText() {
    std::string text;
    const auto list = [&](const char* title, const auto& entries) {
        text += title;
        for (const auto& entry : entries) {
            std::string usage = "  " + entry.Name + " " + entry.Arguments;
            usage.resize(std::max<size_t>(usage.size() + 1, 40), ' ');
            text += usage + entry.Help + "\n";
        }
    };
    list("Steps:\n", Vocabulary::Current().Steps);
    list("Conditions:\n", Vocabulary::Current().Conditions);
    text += "Screens, or the path of any template:\n";
    for (const auto& [name, screen] : Vocabulary::Current().Screens) text += "  " + screen.Usage + "\n";
    return text;
}

// ---- running ----

Tour::Tour(FastGame& game, std::string pictureFolder) : Game(game), _pictureFolder(std::move(pictureFolder)) {
    // These switches are static and shared by all tours, so a new Tour also resets them for one
    // that is already running.
    DebugManager::SkipStories = DebugManager::SkipBasePopups = DebugManager::SkipOffers = true;
    DebugManager::BasePopupsNotSkipped.clear();
}

void Tour::RunFile(const std::string& file) {
    const std::optional<std::string> text = ReadFile(file);
    if (!text) throw ArgumentException("There is no tour " + file);
    RunText(*text, file);
}

void Tour::RunText(const std::string& text, const std::string& file) {
    // Sixteen files may be nested; the next one is taken for a circle. An exception leaves depth
    // and file as they are, as the tour ends with it.
    if (++_depth > 16) throw ArgumentException("A tour includes itself");
    const std::string outer = std::exchange(_file, file);
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        const std::string place = file + ":" + std::to_string(++number) + ": " + line;
        // Set before the line is split, so that a missing quote is reported with its place.
        _place = place;
        for (std::vector<std::string>& words : SplitSteps(line)) {
            // Values are put in after the split, so one with blanks or ";" stays a single word. It
            // happens just before each step runs, so a step can use what an earlier one on the
            // same line has stored.
            for (std::string& word : words) word = WithValues(std::move(word), Values);
            // Set again for each step, because the one before may have run another file and left
            // its place here.
            _place = place;
            Run(words);
        }
    }
    _file = outer;
    _depth--;
}

void Tour::Run(Words step) { LookUp(Vocabulary::Current().Steps, step, "step").Run(*this, step.subspan(1)); }

std::string Tour::Check(Words condition) {
    return LookUp(Vocabulary::Current().Conditions, condition, "condition").Check(*this, condition.subspan(1));
}

void Tour::Finish() {
    // A failure from here on would otherwise be blamed on the last line of the script.
    _place = "at the end";
    Game.RunFrame();
    WaitUntil([this] { return Game.InStepWithServer() ? "" : "the server has not taken all operations"; });
}

void Tour::Fail(const std::string& message) {
    const std::string tree = targets::DescribeTree();
    if (_pictureFolder.empty()) {
        std::fprintf(stderr, "On the screen:\n%s\n", tree.substr(0, 3000).c_str());
    } else {
        WriteFile(_pictureFolder + "/failed.txt", tree);
        WritePng(_pictureFolder + "/failed.png", TakeScreenPicture());
    }
    std::fprintf(stderr, "FAILED %s\n    %s\n", _place.c_str(), message.c_str());
    if (!_pictureFolder.empty()) std::fprintf(stderr, "    see %s/failed.png and failed.txt\n", _pictureFolder.c_str());
}

// ---- waiting ----

void Tour::WaitUntil(const std::function<std::string()>& check) {
    const double end = Clock::Current().UnscaledTime() + Patience;
    // Checks before the first frame, so what already holds costs no time. The limit is in game
    // time and is tested after a failed check, which lets the error carry the latest answer.
    for (std::string instead; !(instead = check()).empty(); Game.RunFrame()) {
        if (Clock::Current().UnscaledTime() > end) throw InvalidOperationException("Waited in vain: " + instead);
    }
}

GameProgressManager& Tour::WaitForState() {
    WaitUntil([this] { return Game.Progress() ? "" : "the app has no state of the player"; });
    return *Game.Progress();
}

engine::Object& Tour::WaitFor(const std::string& target) {
    WaitUntil([&] { return targets::Find(target).empty() ? target + " is not shown" : ""; });
    // No frame runs between the last check and this search, so there is still a match to take.
    return *targets::Find(target).front();
}

Vector2 Tour::WaitForPoint(const std::string& targetOrPoint) {
    // A written point is in full-size pixels: "540,960" at a scale of 0.5 gives 270,480. It is
    // returned at once, without waiting for anything.
    if (const std::optional<Vector2> point = targets::ReadPoint(targetOrPoint)) return *point * Game.PixelScale;
    constexpr int32_t RestlessFrames = 60;  // what bobs for ever is tapped as it goes
    std::optional<Vector2> point;
    int32_t framesOfMoving = 0;
    WaitUntil([&]() -> std::string {
        const std::vector<engine::Object*> found = targets::Find(targetOrPoint);
        if (found.empty()) return targetOrPoint + " is not shown";
        // Any match that a tap reaches will do. If there is none, the last match is scrolled into
        // view and the next frame looks again.
        const auto free = std::ranges::find_if(found, [](auto* own) { return targets::WhatCovers(*own).empty(); });
        if (free == found.end()) {
            // Worded before the scrolling, which changes what lies over the object.
            const std::string reason =
                targets::PathOf(*found.back()) + " cannot be tapped: " + targets::WhatCovers(*found.back());
            targets::ScrollIntoView(*found.back());
            return reason;
        }
        const std::optional<Vector2> before = std::exchange(point, targets::Centre(**free));
        // Rest means that the middle moved by less than one full-size pixel since the last look,
        // so at least two looks are needed. The first has nothing to compare with and counts as
        // moving; after 60 such looks the point is taken although it moves.
        const bool rests = before && Distance(*before, *point) < Game.PixelScale;
        if (!rests && ++framesOfMoving <= RestlessFrames) return targetOrPoint + " is still moving";
        return engine::Input::Current().IsDeaf(*point) ? targetOrPoint + " is still deaf" : "";
    });
    return *point;
}

void Tour::WaitUntilHeard(Vector2 point) {
    WaitUntil([point] { return engine::Input::Current().IsDeaf(point) ? "the screen is still deaf" : ""; });
}

// ---- acting ----

void Tour::Tap(Vector2 point, double seconds) {
    engine::Input::Current().InjectPress(point);
    // A press lasts at least 0.05 seconds, also when 0 is asked for, so that frames pass between
    // press and release.
    Game.Run(std::max(seconds, 0.05));
    engine::Input::Current().InjectRelease();
    Game.Run(0.05);
}

void Tour::Drag(Vector2 from, Vector2 to, double seconds) {
    engine::Input::Current().InjectPress(from);
    Game.RunFrame();
    // Sixty moves for each second: half a second makes 30, and the last of them covers the whole
    // way. At least one is made, so a drag of 0 seconds still arrives.
    const int32_t frames = std::max(1, static_cast<int32_t>(seconds * 60));
    for (int32_t frame = 1; frame <= frames; frame++) {
        engine::Input::Current().InjectMove(from + (to - from) * (static_cast<float>(frame) / frames));
        Game.RunFrame();
    }
    engine::Input::Current().InjectRelease();
    Game.RunFrame();
}

void Tour::Open(Words screen) {
    const auto& screens = Vocabulary::Current().Screens;
    const auto known = screens.find(screen[0]);
    // Checked before the wait, so a wrong number of words fails at once. The usage of a screen
    // begins with its own name, which is why all words are passed, the name included.
    if (known != screens.end()) RequireArguments("open", known->second.Usage, screen);
    WaitForState();
    if (known != screens.end()) {
        known->second.Open(*this, screen.subspan(1));
    } else if (const auto shown = engine::Assets::Load<engine::Template>(screen[0])) {
        shown->Instantiate(&*engine::World::Current().FindByTag("MainCanvas")).SetActive(true);
    } else {
        throw ArgumentException("There is no screen or template \"" + screen[0] + "\"");
    }
    Game.RunFrame();
}

// ---- pictures ----

std::string Tour::NextPictureFile(const std::string& name) {
    const std::string number = std::to_string(++_pictureCount);
    // The number is padded to two digits, as in "/07-shop.png", which keeps files in the order
    // they were taken up to 99.
    return _pictureFolder + (number.size() < 2 ? "/0" : "/") + number + "-" + name + ".png";
}

void Tour::TakePicture(const std::string& name) {
    // Called before the folder is looked at: the survey's guide has no folder and lives on this
    // call alone.
    if (AtPicture) AtPicture();
    if (_pictureFolder.empty()) return;
    const engine::Picture picture = TakeScreenPicture();
    WritePng(NextPictureFile(name), picture);
    _sheet.Add(picture);
}

void Tour::TakeStrip(const std::string& name, int32_t count, double seconds) {
    PictureSheet strip;
    for (int32_t i = 0; i < count; i++) {
        // The first picture comes after a single frame and the others share the time: 5 pictures
        // in 2 seconds are 0.5 apart. A count of 1 never reaches the division. Frames run without
        // a folder too, so the game goes on alike.
        i == 0 ? Game.RunFrame() : Game.Run(seconds / (count - 1));
        if (!_pictureFolder.empty()) strip.Add(TakeScreenPicture());
    }
    if (!strip.Empty()) WritePng(NextPictureFile(name), strip.Draw());
}

void Tour::WriteSheet() const {
    if (!_sheet.Empty()) WritePng(_pictureFolder + "/sheet.png", _sheet.Draw());
}

}  // namespace morvik
