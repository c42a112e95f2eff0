/*
 * Turns the command line into Options by way of a single table of switches, which also yields the
 * help text, so a new switch is one new row. Parse finds the row for an argument, takes the next
 * argument as its value if the row names one, and calls the row's Set. Input that does not fit
 * ends in an ArgumentException, whose text main prints with exit code 2.
 */
#include "app/options.h"

#include <cstdio>
#include <functional>
#include <string_view>

#include "client/content/localisation/language.h"
#include "core/support/errors.h"
#include "core/support/parse_number.h"

namespace morvik {

namespace {

struct Switch {
    std::string_view Name;
    // Shown in the help and in the message about a missing value. That it is not empty is what
    // makes Parse consume another argument.
    std::string_view Value;  // none: the switch stands alone
    std::string_view Help;
    std::function<void(Options&, const std::string&)> Set;
};

void SetSize(Options& options, const std::string& text) {
    constexpr int largest = 16'384;
    // "1080x1920" splits at 4 into "1080" and "1920". Without an "x", both positions are held to
    // the text's length, since substr throws beyond it; the height is then empty, becomes 0 and is
    // refused.
    const size_t cross = std::min(text.find('x'), text.size());
    options.Width = ParseNumber<int>(text.substr(0, cross)).value_or(0);
    options.Height = ParseNumber<int>(text.substr(std::min(cross + 1, text.size()))).value_or(0);
    // The smaller side tests the lower limit and the larger one the upper, so both sides are
    // covered: "100x20000" fails by its height.
    if (std::min(options.Width, options.Height) < 1 || std::max(options.Width, options.Height) > largest) {
        throw ArgumentException("\"" + text + "\" is no size, such as 1080x1920");
    }
}

void SetPlayer(Options& options, const std::string& text) {
    // The name goes on to the local server and becomes a folder under the private one, so no free
    // text is let through.
    if (text != "veteran") throw ArgumentException("There is no player \"" + text + "\", only \"veteran\"");
    options.Player = text;
}

void SetLanguage(Options& options, const std::string& name) {
    // A name that is not known falls back to Undefined, to be refused here and not replaced by
    // some other language.
    if (!Language::IsLanguageAvailable(Language::GetLanguageType(name, LanguageType::Undefined))) {
        throw ArgumentException("\"" + name + "\" is no language, such as Japanese");
    }
    options.Language = name;
}

void SetFrames(Options& options, const std::string& text) {
    options.Frames = RequireNumber<int>(text);
    // RunFrames ends when its counter equals this number, which a negative one never would. 0 is
    // allowed and runs no frame.
    if (options.Frames < 0) throw ArgumentException("\"" + text + "\" is no number of frames");
}

void AddTap(Options& options, const std::string& text) {
    Options::Tap tap;
    int end = 0;
    // %n stores how many characters were read and is not counted in the result, hence 3. For
    // "540,960@30" that is 10, where the text ends; "540,960@30s" has an "s" there and is refused.
    // The end is looked at only after all three numbers were read.
    if (std::sscanf(text.c_str(), "%f,%f@%d%n", &tap.X, &tap.Y, &tap.Frame, &end) != 3 || text[end] != 0) {
        throw ArgumentException("\"" + text + "\" is no tap, such as 540,960@30");
    }
    options.Taps.push_back(tap);
}

// Built at the first call and kept, so Parse may hold pointers to its rows. Their order is that of
// the help. A switch given twice keeps its last value, except for taps, which add up.
const std::vector<Switch>& Switches() {
    static const std::vector<Switch> switches = {
        {"--help", "", "this text", [](Options& o, const std::string&) { o.Help = true; }},
        {"--off-screen", "", "run without window and sound device; pages go as fast as the machine",
         [](Options& o, const std::string&) { o.OffScreen = true; }},
        {"--fast", "", "off screen, a new player, game and server on one stepped clock; an error line ends it",
         [](Options& o, const std::string&) { o.Fast = true; }},
        {"--tour", "FILE", "play a tour, fast (tests/tours/README.md)",
         [](Options& o, const std::string& v) { o.Fast = true, o.TourFile = v; }},
        {"--do", "STEPS", "play these steps of a tour, fast; \"help\" lists them",
         [](Options& o, const std::string& v) { o.Fast = true, o.Steps = v; }},
        {"--pictures", "FOLDER", "where a tour leaves its pictures; without it they are skipped",
         [](Options& o, const std::string& v) { o.PictureFolder = v; }},
        {"--assets", "URL", "with --server: download bundles from that host, which must be of this same build",
         [](Options& o, const std::string& v) { o.AssetHost = v; }},
        {"--data", "FOLDER", "keep the player's and the local server's files there",
         [](Options& o, const std::string& v) { o.DataFolder = v; }},
        {"--player", "veteran", "play one in the middle of the game, apart from the own player", SetPlayer},
        {"--notch", "", "the screen has a notch", [](Options& o, const std::string&) { o.Notch = true; }},
        {"--frames", "N", "end after N frames", SetFrames},
        {"--picture", "FILE", "write the last frame as a PNG", [](Options& o, const std::string& v) { o.Picture = v; }},
        {"--sound", "FILE", "write what would have been heard as a WAV",
         [](Options& o, const std::string& v) { o.Sound = v; }},
        {"--size", "WxH", "the screen's size in pixels; 1080x1920 off screen", SetSize},
        {"--tap", "X,Y@FRAME", "touch the screen there for a moment; may be repeated", AddTap},
        {"--page", "NAME", "open a page of the gallery; \"list\" names them, \"all\" draws all into one sheet",
         [](Options& o, const std::string& v) { o.Page = v; }},
        {"--language", "NAME", "start in that language: Russian, Japanese ...", SetLanguage},
        {"--scene", "NAME", "open a scene", [](Options& o, const std::string& v) { o.Scene = v; }},
        {"--server", "ADDRESS", "play on that game server, not on one of its own: HOST:PORT/KEY, as it prints it",
         [](Options& o, const std::string& v) { o.Server = v; }},
    };
    return switches;
}

}  // namespace

Options Options::Parse(int argc, const char* const* argv) {
    Options options;
    for (int i = 1; i < argc; i++) {
        const std::string_view argument = argv[i];
        // A link is known by its "://" alone. Values such as the URL after --assets do not come by
        // here, as their switch has already consumed them.
        if (!argument.starts_with("-") && argument.find("://") != argument.npos) {
            options.Link = argument;
            continue;
        }
        const Switch* found = nullptr;
        for (const Switch& known : Switches()) {
            if (known.Name == argument) found = &known;
        }
        if (!found) throw ArgumentException("Unknown switch " + std::string(argument));
        // The index moves on only for a switch with a value. In "--frames 30" it then stands on
        // "30", and the loop steps past it; with "--frames" at the end it reaches argc, and the
        // switch is refused. The value is taken as it is, even if it starts with a dash.
        if (!found->Value.empty() && ++i >= argc) {
            throw ArgumentException(std::string(argument) + " needs " + std::string(found->Value));
        }
        found->Set(options, found->Value.empty() ? "" : argv[i]);
    }
    return options;
}

std::string Options::HelpText() {
    std::string text = "Starts the game. An argument such as gridmorvik://invite/ABC2345 is a link that opens it.\n\n";
    for (const Switch& known : Switches()) {
        std::string line = "  " + std::string(known.Name) + " " + std::string(known.Value);
        // Pads to 24 characters, so that the help texts line up: "  --help " has 9 and gets 15
        // spaces. A longer line would still keep one space before its text.
        line.resize(std::max<size_t>(line.size() + 1, 24), ' ');
        text += line + std::string(known.Help) + "\n";
    }
    return text;
}

}  // namespace morvik
