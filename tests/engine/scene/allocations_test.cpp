/*
 * Holds down the number of allocations by reading the Allocations counter before and after a
 * repeated step: copying a template, or running idle frames. A first copy or a few frames run
 * before the first reading, which keeps one-time allocations out of the count.
 */
#include <gtest/gtest.h>

#include "engine/drawing/image.h"
#include "engine/engine.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "tests/count_allocations.h"

namespace morvik::engine {
namespace {

TEST(AllocationsTest, CopyingATemplateTakesAtMostThreeAnObject) {
    InitializeEngine();
    World world;
    std::string text = "Card size=300,400\n    : Image mode=Sliced\n";
    // Counts Card itself, then Row and Icon per pass: 20 passes give 41 objects, so ten copies may
    // take 1230 allocations.
    int64_t objects = 1;
    for (; objects <= 40; objects += 2) {
        text += "    Row" + std::to_string(objects) +
                "\n        : Image color=#FF8000\n        Icon\n            : Image\n";
    }
    const auto card = Template::FromText(text, "card.tree");
    Object& canvas = Object::Create("canvas");
    canvas.Add<Canvas>();
    card->Instantiate(&canvas);
    world.RunFrame();

    const int64_t before = Allocations;
    for (int i = 0; i < 10; i++) card->Instantiate(&canvas);
    EXPECT_LE(static_cast<double>(Allocations - before) / static_cast<double>(objects * 10), 3.0);
}

TEST(AllocationsTest, AFrameWithNothingToDoTakesNone) {
    InitializeEngine();
    World world;
    Object& canvas = Object::Create("canvas");
    canvas.Add<Canvas>();
    for (int i = 0; i < 100; i++) Object::Create("image", &canvas).Add<Image>();
    for (int i = 0; i < 3; i++) world.RunFrame();
    const int64_t before = Allocations;
    for (int i = 0; i < 10; i++) world.RunFrame();
    EXPECT_EQ(Allocations - before, 0);
}

}  // namespace
}  // namespace morvik::engine
