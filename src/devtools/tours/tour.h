#pragma once

#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "devtools/picture_sheet.h"
#include "devtools/tours/fast_game.h"
#include "engine/scene/object.h"

namespace morvik {

// Plays a script on the fast game; tests/tours/README.md tells how one is written. Whatever a step throws ends the tour
// as failed.
class Tour {
public:
    using Words = std::span<const std::string>;

    // ---- what features add, from RegisterTourSteps() ----

    struct Step {
        std::string Name;
        std::string Arguments;  // "TARGET [SECONDS]": so many words are asked for; "..." takes any more
        std::string Help;
        std::function<void(Tour& tour, Words words)> Run;
    };
    static void AddStep(Step step);
    // For "expect", "if" and "until". Answers what is the case instead, or nothing when it holds.
    struct Condition {
        std::string Name;
        std::string Arguments;
        std::string Help;
        std::function<std::string(Tour& tour, Words words)> Check;
    };
    static void AddCondition(Condition condition);
    struct Screen {
        std::string Usage;  // "hero ID": the name, and what it takes
        std::function<void(Tour& tour, Words words)> Open;
    };
    // For "open USAGE". It is called when the app has the player's state.
    static void AddScreen(const std::string& usage, std::function<void(Tour& tour, Words words)> open);
    static std::string HelpText();

    // ---- running ----

    Tour(FastGame& game, std::string pictureFolder);  // empty: pictures are skipped

    void RunFile(const std::string& file);
    void RunText(const std::string& text, const std::string& file);  // steps end at a line's end or at ";"
    void Run(Words step);
    void Finish();                          // the server must come to the client's state
    void Fail(const std::string& message);  // prints it with its place, and leaves a picture and the tree
    void WriteSheet() const;

    // ---- for steps ----

    FastGame& Game;
    double Patience = 20;                       // seconds of game time that a wait may take
    std::map<std::string, std::string> Values;  // "$name" in a word

    // Runs frames until `check` answers nothing; fails with its last answer.
    void WaitUntil(const std::function<std::string()>& check);
    std::string Check(Words condition);
    GameProgressManager& WaitForState();
    engine::Object& WaitFor(const std::string& target);
    Vector2 WaitForPoint(const std::string& targetOrPoint);  // in view, at rest, not covered and no longer deaf
    void WaitUntilHeard(Vector2 point = {});                 // what has just come takes no press, some of it for longer
    void Tap(Vector2 point, double seconds = 0);
    void Drag(Vector2 from, Vector2 to, double seconds = 0.3);
    void Open(Words screen);
    void TakePicture(const std::string& name);
    void TakeStrip(const std::string& name, int32_t count, double seconds);
    const std::string& File() const { return _file; }
    const std::string& Place() const { return _place; }
    const std::string& PictureFolder() const { return _pictureFolder; }
    std::function<void()> AtPicture;  // also when pictures are skipped

private:
    std::string NextPictureFile(const std::string& name);

    std::string _pictureFolder;
    int32_t _pictureCount = 0;
    PictureSheet _sheet;
    std::string _file;
    std::string _place;  // of the step at hand
    int32_t _depth = 0;  // of included files
};

// Every step, condition and screen that scripts can name.
void RegisterTourSteps();

}  // namespace morvik
