#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "engine/drawing/image.h"
#include "engine/engine.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

// Counts what the program allocates, for the promises that name a number.
static thread_local int64_t Allocations = 0;

static void* CountedAllocate(size_t size, size_t alignment) {
    Allocations++;
    const size_t whole = (size + alignment - 1) / alignment * alignment;
    void* memory = alignment > alignof(std::max_align_t) ? std::aligned_alloc(alignment, whole) : std::malloc(size ? size : 1);
    if (!memory) throw std::bad_alloc();
    return memory;
}
void* operator new(size_t size) { return CountedAllocate(size, 1); }
void* operator new(size_t size, std::align_val_t alignment) { return CountedAllocate(size, static_cast<size_t>(alignment)); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
void operator delete(void* memory, std::align_val_t) noexcept { std::free(memory); }
void operator delete(void* memory, size_t, std::align_val_t) noexcept { std::free(memory); }

namespace morvik::engine {
namespace {

TEST(AllocationsTest, CopyingATemplateTakesAtMostThreeAnObject) {
    InitializeEngine();
    World world;
    std::string text = "Card size=300,400\n    : Image mode=Sliced\n";
    int64_t objects = 1;
    for (; objects <= 40; objects += 2) {
        text += "    Row" + std::to_string(objects) + "\n        : Image color=#FF8000\n        Icon\n            : Image\n";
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
