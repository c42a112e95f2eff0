#include "app/options.h"

#include <charconv>
#include <functional>
#include <string_view>

#include "core/support/errors.h"

namespace morvik {

namespace {

struct Switch {
    std::string_view Name;
    std::string_view Value;  // none: the switch stands alone
    std::string_view Help;
    std::function<void(Options&, const std::string&)> Set;
};

int Number(const std::string& text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || number < 0) {
        throw ArgumentException("\"" + text + "\" is no number");
    }
    return number;
}

const std::vector<Switch>& Switches() {
    static const std::vector<Switch> switches = {
        {"--help", "", "this text", [](Options& o, const std::string&) { o.Help = true; }},
        {"--off-screen", "", "run without window and sound device; pages go as fast as the machine",
         [](Options& o, const std::string&) { o.OffScreen = true; }},
        {"--frames", "N", "end after N frames", [](Options& o, const std::string& v) { o.Frames = Number(v); }},
        {"--picture", "FILE", "write the last frame as a PNG", [](Options& o, const std::string& v) { o.Picture = v; }},
        {"--sound", "FILE", "write what would have been heard as a WAV",
         [](Options& o, const std::string& v) { o.Sound = v; }},
        {"--size", "WxH", "the screen's size in pixels; 1080x1920 off screen",
         [](Options& o, const std::string& v) {
             const size_t by = v.find('x');
             if (by == v.npos) throw ArgumentException("\"" + v + "\" is no size, such as 1080x1920");
             o.Width = Number(v.substr(0, by));
             o.Height = Number(v.substr(by + 1));
         }},
        {"--tap", "X,Y@FRAME", "touch the screen there for a moment; may be repeated",
         [](Options& o, const std::string& v) { o.Taps.push_back(v); }},
        {"--page", "NAME", "open a page of the gallery; \"list\" names them, \"all\" draws all into one sheet",
         [](Options& o, const std::string& v) { o.Page = v; }},
        {"--scene", "NAME", "open a scene", [](Options& o, const std::string& v) { o.Scene = v; }},
        {"--server", "HOST:PORT", "play on that game server, not on the local one",
         [](Options& o, const std::string& v) { o.Server = v; }},
    };
    return switches;
}

}  // namespace

Options Options::Parse(int argc, const char* const* argv) {
    Options options;
    for (int i = 1; i < argc; i++) {
        const std::string_view argument = argv[i];
        const Switch* found = nullptr;
        for (const Switch& known : Switches()) {
            if (known.Name == argument) found = &known;
        }
        if (!found) throw ArgumentException("unknown switch " + std::string(argument));
        if (!found->Value.empty() && ++i >= argc) {
            throw ArgumentException(std::string(argument) + " needs " + std::string(found->Value));
        }
        found->Set(options, found->Value.empty() ? "" : argv[i]);
    }
    return options;
}

std::string Options::HelpText() {
    std::string text = "Starts the game.\n\n";
    for (const Switch& known : Switches()) {
        std::string line = "  " + std::string(known.Name) + " " + std::string(known.Value);
        line.resize(std::max<size_t>(line.size() + 1, 24), ' ');
        text += line + std::string(known.Help) + "\n";
    }
    return text;
}

}  // namespace morvik
