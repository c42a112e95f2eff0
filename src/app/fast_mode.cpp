/*
 * Turns the options into one run of the fast game: page, tour file, single steps and plain frames
 * go in that order over the same game, so each starts from what the one before has left. The tour
 * then finishes, and the last picture is written.
 */
#include "app/fast_mode.h"

#include <cstdio>

#include "devtools/tours/tour.h"
#include "engine/sound/sound.h"

namespace morvik {

int RunFast(const Options& options) {
    // True becomes exit code 1: fputs returns a negative number when it cannot write.
    if (options.Steps == "help") return std::fputs(Tour::HelpText().c_str(), stdout) < 0;

    FastGame::Settings settings{
        .Notch = options.Notch, .DataFolder = options.DataFolder, .Language = options.Language, .Scene = options.Scene};
    // A height counts only together with a width.
    if (options.Width > 0) settings.Width = options.Width, settings.Height = options.Height;
    settings.CanDraw = !options.PictureFolder.empty() || !options.Picture.empty();
    FastGame game(settings);
    using Sound = engine::SoundDevice;
    Sound::Open(options.Sound.empty() ? Sound::Output::Silent : Sound::Output::File, options.Sound);

    Tour tour(game, options.PictureFolder);
    int exitCode = 0;
    try {
        if (!options.Page.empty()) game.ShowPage(options.Page);
        if (!options.TourFile.empty()) tour.RunFile(options.TourFile);
        tour.RunText(options.Steps, "tests/tours/--do");
        for (int frame = 0; frame < options.Frames; frame++) game.RunFrame();
        tour.Finish();
        if (!options.Picture.empty()) WritePng(options.Picture, TakeScreenPicture());
    } catch (const std::exception& error) {
        // An exception skips the remaining steps, yet the sheet is still written and the sound
        // closed below.
        tour.Fail(error.what());
        exitCode = 1;
    }
    tour.WriteSheet();
    Sound::Close();
    return exitCode;
}

}  // namespace morvik
