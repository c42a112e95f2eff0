/*
 * Finds the gallery's page templates, opens one on a new canvas, or draws them all into one sheet.
 * Open and DrawSheet share Show, which builds the canvas and returns it so that the sheet can
 * remove it again.
 */
#include "devtools/gallery.h"

#include <algorithm>

#include "devtools/picture_sheet.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/drawing/renderer.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace morvik {

using namespace engine;

std::vector<std::string> Gallery::Names() {
    std::vector<std::string> names;
    for (const auto& page : Assets::LoadFolder<Template>("pages")) {
        // Only templates directly in the folder count: a page "a" has the path "pages/a", while
        // "pages/rows/a" fails the comparison.
        if (page->Path() == "pages/" + page->Name()) names.push_back(page->Name());  // the others are parts of pages
    }
    std::sort(names.begin(), names.end());
    return names;
}

namespace {

Object& Show(const std::string& name) {
    const auto page = Assets::Load<Template>("pages/" + name);
    // Checked before anything is created, so an unknown name leaves the world as it was.
    if (!page) {
        std::string message = "There is no page \"" + name + "\", but:";
        for (const std::string& known : Gallery::Names()) message += " " + known;
        throw ArgumentException(message);
    }
    Object& canvas = Object::Create("MainCanvas");
    canvas.SetTag("MainCanvas");
    canvas.Add<Canvas>();
    page->Instantiate(&canvas);
    return canvas;
}

}  // namespace

void Gallery::Open(const std::string& page) { Show(page); }

void Gallery::DrawSheet(const std::string& file, int frames) {
    PictureSheet sheet;
    for (const std::string& name : Names()) {
        Object& page = Show(name);
        // The page gets its frames before the picture is taken, so that its components can start,
        // load and move.
        for (int frame = 0; frame < frames; frame++) World::Current().RunFrame();
        sheet.Add(TakeScreenPicture());
        // Removed before the next page opens, or the pages would pile up in the later pictures.
        page.Destroy();
    }
    WritePng(file, sheet.Draw());
}

}  // namespace morvik
