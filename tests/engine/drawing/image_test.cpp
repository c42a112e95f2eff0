/*
 * Draws images in their modes, fills and effects and compares the pixels, and asks one image which
 * points hit it. Most expectations are short texts, with one letter for each pixel of a row or one
 * mark for each quarter of a square, so a failure shows what was drawn. The images are changed
 * step by step within a test, so each expectation builds on the settings before it.
 */
#include "tests/engine/drawing/drawing_test.h"

namespace morvik::engine {
namespace {

class ImageTest : public DrawingTest {
protected:
    // One letter for the colour of each pixel of the lowest row, left to right.
    std::string Row(int32_t length, int32_t y = 0) {
        const Picture picture = Draw();
        std::string letters;
        for (int32_t x = 0; x < length; x++) {
            const Color32 pixel = picture.At(x, y);
            // A mixed colour becomes a question mark, so a blurred edge fails the comparison too.
            letters += pixel == Red ? 'r' : pixel == Green ? 'g' : pixel == Blue ? 'b' : pixel == Black ? '.' : '?';
        }
        return letters;
    }
};

TEST_F(ImageTest, DrawsASpriteInEveryMode) {
    Image& image = AddImage({0, 0, 9, 3}, White);
    const auto row = [](std::vector<Color32> pixels) {
        std::vector<Color32> rows;
        // Three equal rows make a sprite of 3 by 3 pixels that looks the same at every height.
        for (int i = 0; i < 3; i++) rows.insert(rows.end(), pixels.begin(), pixels.end());
        return rows;
    };
    image.SetSprite(MakeSprite(3, row({Red, Green, Blue}), {1, 0, 1, 0}));
    EXPECT_EQ(Row(10), "rrrgggbbb.");
    // The borders of 1 pixel left and right keep their width, and the middle one stretches over
    // the other 7.
    image.SetMode(ImageMode::Sliced);
    EXPECT_EQ(Row(10), "rgggggggb.");
    image.SetFillCenter(false);
    EXPECT_EQ(Row(10), "r.......b.");
    image.SetMode(ImageMode::Tiled);
    image.SetSprite(MakeSprite(3, row({Red, Green, Blue})));
    image.SetFillCenter(true);
    image.Transform().SetSizeDelta({8, 3});
    EXPECT_EQ(Row(10), "rgbrgbrg..");  // the last one is cut, not squeezed
    image.SetMode(ImageMode::Simple);
    // A square sprite in a space of 9 by 3 shrinks to 3 by 3 and stands at the pivot, here on the
    // left.
    image.SetPreserveAspect(true);
    image.Transform().SetSizeDelta({9, 3});
    EXPECT_EQ(Row(10), "rgb.......");
    image.Transform().SetPivot({1, 0});
    // The pivot is now the right edge, so the position moves to 9 to keep the image on the same
    // pixels.
    image.Transform().SetAnchoredPosition({9, 0});
    EXPECT_EQ(Row(10), "......rgb.");  // towards the pivot
    image.SetNativeSize();
    EXPECT_EQ(image.Transform().Size(), (Vector2{3, 3}));
}

TEST_F(ImageTest, FillsThePartThatAHandSweepsOver) {
    Image& image = AddImage({0, 0, 20, 20}, Red);
    image.SetMode(ImageMode::Filled);
    struct Case {
        FillMethod Method;
        int32_t Origin;
        bool Clockwise;
        float Amount;
        const char* Quarters;  // lower left, lower right, upper left, upper right
    };
    // With Radial360, origin 0 is a hand that points down: a quarter clockwise fills the lower
    // left, the other way round the lower right. From origin 2, at the top, three quarters
    // clockwise leave only the upper left empty.
    for (const Case& each : std::initializer_list<Case>{
             {FillMethod::Horizontal, 0, true, 0.5f, "x.x."},
             {FillMethod::Horizontal, 1, true, 0.5f, ".x.x"},
             {FillMethod::Vertical, 0, true, 0.5f, "xx.."},
             {FillMethod::Radial360, 0, true, 0.25f, "x..."},
             {FillMethod::Radial360, 0, false, 0.25f, ".x.."},
             {FillMethod::Radial360, 2, true, 0.75f, "xx.x"},
             {FillMethod::Radial180, 0, true, 0.5f, "x.x."},
             {FillMethod::Radial180, 1, false, 0.5f, "xx.."},
             {FillMethod::Radial90, 0, true, 1, "xxxx"},
             {FillMethod::Radial360, 3, true, 0, "...."},
         }) {
        image.SetFill(each.Method, each.Origin, each.Clockwise);
        image.SetFillAmount(each.Amount);
        const Picture picture = Draw();
        std::string quarters;
        // The centre is at 10, so each point lies well inside one quarter. The lower ones come
        // first, as in Quarters.
        for (const int32_t y : {5, 15}) {
            for (const int32_t x : {4, 15}) quarters += picture.At(x, y) == Red ? 'x' : '.';
        }
        EXPECT_EQ(quarters, each.Quarters) << NameOf(each.Method) << ' ' << each.Origin << ' ' << each.Clockwise;
    }
}

TEST_F(ImageTest, AHugeTiledImageStaysOneMesh) {
    // One tile for each pixel would be ten thousand million tiles, far too many to build one by
    // one.
    Image& image = AddImage({0, 0, 100000, 100000}, White);
    image.SetSprite(MakeSprite(1, {Red}));
    image.SetMode(ImageMode::Tiled);
    EXPECT_EQ(Draw().At(63, 63), Red);
}

TEST_F(ImageTest, HitsOnlyItsMeshWhenAsked) {
    Image& image = AddImage({0, 0, 20, 20}, White);
    auto sprite = MakeSprite(2, std::vector<Color32>(4));
    // The triangle covers the upper left half of the sprite. The point (15, 5) is in the image's
    // rectangle but beyond the slanted edge, while (5, 15) is inside.
    sprite->SetMesh({{{-0.01f, 0.01f}, {0.01f, 0.01f}, {-0.01f, -0.01f}}, {{0, 1}, {1, 1}, {0, 0}}, {0, 1, 2}});
    image.SetSprite(sprite);
    EXPECT_TRUE(image.HitTest({15, 5}));
    image.HitsMeshOnly = true;
    EXPECT_FALSE(image.HitTest({15, 5}));
    EXPECT_TRUE(image.HitTest({5, 15}));
}

TEST_F(ImageTest, ShadowsLieBehind) {
    Image& image = AddImage({4, 4, 4, 4}, Red);
    Shadow& shadow = image.Owner().Add<Shadow>();
    shadow.SetColor(Green);
    shadow.SetDistance({2, 0});
    // The image covers 4 to 7 and its shadow 6 to 9, so only 8 and 9 show green.
    EXPECT_EQ(Row(12, 5), "....rrrrgg..");
    shadow.SetEnabled(false);
    image.Owner().Add<Outline>().SetColor(Blue);
    // The outline reaches one pixel to either side, so blue shows at 3 and 8.
    image.Get<Outline>()->SetDistance({1, 1});
    EXPECT_EQ(Row(12, 5), "...brrrrb...");
}

}  // namespace
}  // namespace morvik::engine
