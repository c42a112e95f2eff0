/*
 * Plays other tours on the same game and pictures screens and dialogs when it first meets them, in
 * three screen shapes; apart from that it collects texts that do not fit. Tours reach it through
 * the steps registered at the end. "survey" runs a guide tour whose picture hook leads to Look,
 * and "end-survey" writes the remaining sheets and names what went unseen. "read" gathers misfits,
 * which "end-reading" throws together. Both pairs keep their findings in statics between steps,
 * and the closing step empties them.
 */
#include "devtools/tours/survey.h"

#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <set>

#include "client/content/localisation/language.h"
#include "core/support/text_form.h"
#include "devtools/tours/targets.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/scene/world.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/text_fit.h"

namespace morvik {

namespace {

// In units of the canvas, not in pixels, so the bound means the same on each shape of screen.
constexpr float SmallestPrint = 25.5f;

// Calls back with each text that is shown, and its size in units of the canvas after all scales above it.
void ForEachText(const std::function<void(const FreetypeText& text, const TextFit& fit, float size)>& tell) {
    for (engine::Object* root : engine::World::Current().Roots()) {
        for (const FreetypeText* text : root->GetAllInDescendants<FreetypeText>()) {
            if (!text->IsActive() || text->ShownText().empty()) continue;
            const engine::Canvas* const canvas = engine::Canvas::Of(text->Owner());
            // The canvas's own factor is divided out, which leaves the scales below it. A font
            // size of 30 under a world scale of 2 and a canvas factor of 2, with a fit of 0.8, is
            // told as 30 * 1 * 0.8 = 24.
            const float scale = text->Transform().WorldScale().y / (canvas ? canvas->ScaleFactor() : 1);
            const TextFit fit = TextFit::Of(*text);
            tell(*text, fit, text->FontSize() * scale * fit.Scale);
        }
    }
}

void TellOfSmallTexts(const std::string& screen) {
    ForEachText([&](const FreetypeText& text, const TextFit&, float size) {
        // Below 1 a text is scaled down to almost nothing and is not there to be read.
        if (size > SmallestPrint || size < 1) return;
        std::printf("Small: %s %.0f \"%s\" %s\n", screen.c_str(), size, text.ShownText().c_str(),
                    targets::PathOf(text.Owner()).c_str());
    });
}

// A line for each text that does not fit, once in each language.
std::map<std::string, std::string> TextsThatDoNotFit;

void ReadScreen(Tour& tour, Tour::Words name) {
    tour.Game.Run(0.5);  // a screen grows as it arrives
    tour.TakePicture(name[0]);
    ForEachText([&](const FreetypeText& text, const TextFit& fit, float size) {
        constexpr float Shrunk = 0.97f;  // what is small in its full size is meant to be
        // A text of 30 with a fit of 0.8 comes to 24 and is noted. One set at 24 with a fit of 1
        // passes, and so does one of 40 at 0.8, which still has 32.
        const bool isTooSmall = fit.Scale < Shrunk && size < SmallestPrint && size >= 1;
        if (!fit.IsCutOff && !fit.SticksOut && !isTooSmall) return;
        const std::string how = fit.IsCutOff    ? "is cut off"
                                : fit.SticksOut ? "sticks out"
                                                : "shrinks to " + std::to_string(std::lrint(size));
        const std::string what = TextForm(Language::Current()) + " \"" + text.ShownText() + "\"";
        // The key is language and text, and try_emplace keeps the first entry, so a text that
        // fails on several screens is told once, with the first place.
        TextsThatDoNotFit.try_emplace(what, how + " on " + name[0] + ": " + targets::PathOf(text.Owner()));
    });
}

void EndReading(Tour&, Tour::Words) {
    std::string all;
    // The map is emptied before the throw, so a later reading does not start with these entries.
    for (const auto& [what, how] : std::exchange(TextsThatDoNotFit, {})) all += "\n    " + what + " " + how;
    if (!all.empty()) throw InvalidOperationException("not all texts fit:" + all);
}

class Survey {
public:
    static Survey& Current() {
        static Survey survey;
        return survey;
    }

    // A screen that was resized may not be as the tour expects it. Then it begins again, and passes that one by.
    void Follow(Tour& tour, const std::string& name) {
        // Names stay in the set through a new attempt, so Look leaves those screens at their size.
        // Each repeat needs a name that was new in the attempt before, which ends the recursion; a
        // run that fails without one is reported.
        const size_t seenBefore = _seen.size();
        tour.Game.BeginAnew();
        // The guide has no folder, so it writes no pictures of its own, but its hook still runs.
        // Look gets the outer tour, whose folder takes the files.
        Tour guide(tour.Game, "");
        guide.AtPicture = [&] { Look(tour); };
        try {
            // Followed tours lie beside the running one: from "a/all.tour" the name "shop" leads
            // to "a/shop.tour".
            guide.RunFile(std::filesystem::path(tour.File()).replace_filename(name + ".tour"));
        } catch (const std::exception& error) {
            // The flag is still set when Look itself threw. Then there is no second attempt, as
            // the script is not to blame.
            if (_seen.size() > seenBefore && !std::exchange(_isLooking, false)) return Follow(tour, name);
            throw InvalidOperationException(guide.Place() + ": " + error.what());
        }
    }

    void WriteSheets(const Tour& tour) {
        for (Shape& shape : _shapes) {
            // The exchange leaves an empty sheet behind, so no picture lands on two sheets.
            // Without a picture folder the sheets stay empty and nothing is written.
            if (!shape.Sheet.Empty()) WritePng(SheetFile(tour, shape), std::exchange(shape.Sheet, {}).Draw());
        }
        _sheetCount++;
    }

    std::string WhatWasNotSeen(Tour::Words excused) const {
        std::string missing;
        for (const auto* types : {&ScreenTable::Current().Screens, &ScreenTable::Current().Dialogs}) {
            for (const engine::ComponentType* type : *types) {
                const std::string& name = type->Name();
                if (!_seen.contains(name) && std::ranges::find(excused, name) == excused.end()) missing += " " + name;
            }
        }
        return missing.empty() ? "" : "no tour has a picture of" + missing;
    }

private:
    struct Shape {
        const char* Name;
        int32_t Width, Height;
        bool Notch;
        PictureSheet Sheet;
    };
    static constexpr size_t PicturesOnASheet = 12;

    std::string SheetFile(const Tour& tour, const Shape& shape) const {
        return tour.PictureFolder() + "/sheet-" + shape.Name + "-" + std::to_string(_sheetCount + 1) + ".png";
    }

    void Look(Tour& tour) {
        const ActivityManager* const screens = engine::World::Current().FindFirst<ActivityManager>();
        if (!screens || !screens->CurrentActivity()) return;
        if (!targets::Find("InformationBox").empty()) return;  // a tooltip closes when the screen changes its size
        const AbstractDialog* const dialog = screens->CurrentDialog();
        // An open dialog goes before the activity beneath it, so each is counted under its own
        // name.
        const std::string name = (dialog ? dialog->ActualType() : screens->CurrentActivity()->ActualType()).Name();
        if (!_seen.insert(name).second) return;

        _isLooking = true;
        const engine::Device& device = engine::Device::Current();
        // SetScreen takes sizes before PixelScale is applied: a device of 540 x 960 at a scale of
        // 0.5 is put back as 1080 x 1920.
        const Vector2 size = device.ScreenSize / tour.Game.PixelScale;
        const bool hadNotch = device.SafeArea.Size().y < device.ScreenSize.y;
        for (Shape& shape : _shapes) {
            tour.Game.SetScreen(shape.Width, shape.Height, shape.Notch);
            tour.Game.Run(0.04);
            if (&shape == _shapes) TellOfSmallTexts(name);
            if (tour.PictureFolder().empty()) continue;
            const engine::Picture picture = TakeScreenPicture();
            WritePng(tour.PictureFolder() + "/" + name + "-" + shape.Name + ".png", picture);
            shape.Sheet.Add(picture);
        }
        tour.Game.SetScreen(static_cast<int32_t>(size.x), static_cast<int32_t>(size.y), hadNotch);
        tour.Game.RunFrame();
        _isLooking = false;
        // With 30 screens, sheets are written after 12 and after 24, and "end-survey" writes the
        // last 6.
        if (_seen.size() % PicturesOnASheet == 0) WriteSheets(tour);
    }

    Shape _shapes[3] = {{"phone", 1080, 2340, true}, {"tablet", 1152, 1536, false}, {"window", 2520, 1080, false}};
    std::set<std::string> _seen;
    int32_t _sheetCount = 0;
    bool _isLooking = false;  // what fails meanwhile is the screen's own fault
};

void TellMemory(Tour&, Tour::Words) {
    malloc_trim(0);  // as the game does now and then
    int64_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    // Blocks that were mapped on their own are not part of uordblks, so hblkhd is added below.
    // Shifting by 20 turns bytes into MB: 51200 resident pages of 4096 bytes are 200 MB.
    const auto heap = mallinfo2();
    std::printf("Measured: %ld MB in memory, %zu MB allocated\n", resident * sysconf(_SC_PAGESIZE) >> 20,
                (heap.uordblks + heap.hblkhd) >> 20);
}

}  // namespace

void AddSurveySteps() {
    Tour::AddStep({"survey", "TOUR ...", "follows each with a new player, and pictures the screens not yet seen",
                   [](Tour& tour, Tour::Words names) {
                       for (const std::string& name : names) Survey::Current().Follow(tour, name);
                   }});
    Tour::AddStep({"end-survey", "...", "fails unless it has met every screen and dialog, but for those named",
                   [](Tour& tour, Tour::Words excused) {
                       // Taking the survey out of the static leaves a fresh one there, even if
                       // this step fails. The sheets are written before the check, so they exist
                       // in that case too.
                       Survey survey = std::exchange(Survey::Current(), {});
                       survey.WriteSheets(tour);
                       const std::string missing = survey.WhatWasNotSeen(excused);
                       if (!missing.empty()) throw InvalidOperationException(missing);
                   }});
    Tour::AddStep({"read", "NAME", "takes a picture, and looks at how all texts fit their places", ReadScreen});
    Tour::AddStep({"end-reading", "", "fails when a text was cut off, or shrunk until it is hard to read", EndReading});
    Tour::AddStep({"half-size", "", "screens that are set from now on have half the pixels each way, as the window has",
                   [](Tour& tour, Tour::Words) { tour.Game.PixelScale = 0.5f; }});
    Tour::AddStep({"tell-memory", "", "prints what the process holds", TellMemory});
}

}  // namespace morvik
