/*
 * Checks a cache for two sprites: adding a known name keeps its first, shrunken copy, and a third
 * name pushes out the one unused for longest.
 */
#include "ui/presentation/art/low_res_sprite_cache.h"

#include <gtest/gtest.h>

#include "engine/drawing/texture.h"

namespace morvik {
namespace {

TEST(LowResSpriteCacheTest, KeepsTheFirstCopyOfANameUntilItIsTheLeastRecentlyUsed) {
    const auto page = std::make_shared<engine::Texture>(engine::Picture{8, 8, std::vector<Color32>(64)});
    const auto sprite = std::make_shared<engine::Sprite>(page, Rect{0, 0, 8, 8}, Vector2());
    LowResSpriteCache cache(2);
    cache.Add(*sprite);
    const auto copy = cache.Get(sprite->Name());
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Texture()->Width(), 2);

    cache.Store("second", sprite);
    cache.Add(*sprite);
    EXPECT_EQ(cache.Get(sprite->Name()), copy);
    // Contains must not count as a use. Otherwise second would be the fresher entry and the next
    // Store would drop the first copy.
    EXPECT_TRUE(cache.Contains("second"));
    cache.Store("third", sprite);
    EXPECT_FALSE(cache.Get("second"));
    EXPECT_TRUE(cache.Contains(sprite->Name()));
}

}  // namespace
}  // namespace morvik
