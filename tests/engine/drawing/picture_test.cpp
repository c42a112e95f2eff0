/*
 * Round-trips a picture through PNG and checks which inputs the decoder, textures and render
 * targets refuse. The broken files come from one good encoding, cut in half or with its header
 * overwritten, and a helper turns the exception into text to match.
 */
#include <gmock/gmock.h>

#include "core/support/errors.h"
#include "engine/drawing/render_target.h"

namespace morvik::engine {
namespace {

using testing::HasSubstr;

TEST(PictureTest, SurvivesAPng) {
    const Picture picture{
        2, 3, {{1, 2, 3, 4}, {5, 6, 7, 8}, {9, 10, 11, 12}, {13, 14, 15, 16}, {17, 18, 19, 20}, {0, 0, 0, 0}}};
    const Picture read = Picture::Decode(picture.EncodePng());
    EXPECT_EQ(read.Width, 2);
    EXPECT_EQ(read.Height, 3);
    EXPECT_EQ(read.Pixels, picture.Pixels);
}

TEST(PictureTest, TellsWhatIsWrongWithAFile) {
    const auto problem = [](std::string_view bytes) -> std::string {
        try {
            Picture::Decode(bytes);
            return "nothing";
        } catch (const FormatException& error) {
            return error.what();
        }
    };
    const std::string png = Picture{40, 40, std::vector<Color32>(1600)}.EncodePng();
    EXPECT_THAT(problem(""), HasSubstr("Not a PNG"));
    EXPECT_THAT(problem("<html>not found</html>"), HasSubstr("Not a PNG"));
    EXPECT_THAT(problem(png.substr(0, png.size() / 2)), HasSubstr("Damaged"));
    // A PNG header holds the width in bytes 16 to 19 and the height in 20 to 23, big-endian, so 00
    // 00 40 00 reads as 16384. The length 4 is given because a string_view made from the literal
    // alone would end at its first zero byte.
    const auto claim = [&png](std::string_view width, std::string_view height) {
        std::string huge = png;
        return huge.replace(16, 4, width).replace(20, 4, height);
    };
    EXPECT_THAT(problem(claim({"\0\0\x40\0", 4}, {"\0\0\0\1", 4})), HasSubstr("16384 x 1"));
    EXPECT_THAT(problem(claim({"\0\1\0\0", 4}, {"\0\1\0\0", 4})), HasSubstr("far too large"));
}

TEST(TextureTest, RefusesPixelsOutsideOfIt) {
    Texture texture({2, 2, std::vector<Color32>(4)});
    const std::vector<Color32> pixels(4);
    // From column 1 a block 2 wide reaches column 2, but the texture ends at column 1.
    EXPECT_THROW(texture.Write(1, 0, 2, 2, pixels), ArgumentException);
    EXPECT_THROW(texture.Write(-1, 0, 2, 2, pixels), ArgumentException);
    // The place fits, but 2 x 1 needs 2 pixels and 4 are given.
    EXPECT_THROW(texture.Write(0, 0, 2, 1, pixels), ArgumentException);
    // Place and count both fit here; a render target refuses Write regardless.
    EXPECT_THROW(RenderTarget(2, 2).Write(0, 0, 2, 2, pixels), ArgumentException);
}

}  // namespace
}  // namespace morvik::engine
