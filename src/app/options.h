#pragma once

#include <string>
#include <vector>

namespace morvik {

// The developer's switches of the game's command line.
struct Options {
    bool Help = false;
    bool OffScreen = false;  // no window, no sound device
    int Frames = -1;         // ends after so many; -1: never
    int Width = 0;           // 0: as large as a phone's screen fits on the display
    int Height = 0;
    std::string Picture;  // PNG of the last frame
    std::string Sound;    // WAV of all that would have been heard
    std::string Page;     // of the gallery, or "all"
    std::string Scene = "Boot";
    std::string Language;  // in place of the device's
    std::string Server;    // HOST:PORT/KEY in place of the local game server

    std::string Link;  // that opens the app
    std::string AssetHost;
    std::string DataFolder;
    std::string Player = "new";
    bool Notch = false;

    // The fast game.
    bool Fast = false;
    std::string TourFile;
    std::string Steps;
    std::string PictureFolder;

    // A finger that touches the screen for a moment.
    struct Tap {
        float X = 0;
        float Y = 0;
        int Frame = 0;
    };
    std::vector<Tap> Taps;

    static Options Parse(int argc, const char* const* argv);  // an ArgumentException says what is wrong
    static std::string HelpText();
};

}  // namespace morvik
