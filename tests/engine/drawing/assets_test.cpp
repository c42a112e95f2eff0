/*
 * Writes a small set of pictures, an index, a shader and materials into a temporary folder, starts
 * the engine and compares what Assets loads with what the files say. The good ones come first,
 * then those with a fault, which have to give null and a message. The index places sprites on
 * pages and counts pixels from the top, while loaded sprites count from below.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/assets/assets.h"
#include "engine/drawing/material.h"
#include "engine/engine.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

TEST(DrawingAssetsTest, FindsPicturesSpritesAndMaterials) {
    TemporaryFolder folder;
    const auto write = [&](const std::string& file, std::string_view content) {
        const std::filesystem::path path = folder / ("assets/" + file);
        std::filesystem::create_directories(path.parent_path());
        ASSERT_TRUE(WriteFile(path, content));
    };
    write("art/ui-0.png", Picture{4, 8, std::vector<Color32>(32)}.EncodePng());
    write("art/index.json", R"({"pages": [{"file": "ui-0.png", "repeats": true}, {"file": "gone.png"}], "sprites": {
        "frame": {"page": 0, "rect": [1, 2, 3, 4], "border": [1, 1, 1, 0], "pivot": [0.5, 0], "pixelsPerUnit": 50},
        "cone": {"page": 0, "rect": [0, 0, 4, 4], "pivot": [0.5, 0], "pixelsPerUnit": 1, "outline": [1, 2, 2, 4, 0, 4]},
        "lost": {"page": 1, "rect": [0, 0, 1, 1], "border": [0, 0, 0, 0], "pivot": [0, 0], "pixelsPerUnit": 100}}})");
    write("shaders/glow.glsl", "uniform float _Power;  // = 0.5\nuniform vec4 _Color1;\nuniform sampler2D _Noise;\n");
    write("looks/gold.material", "shader glow\nblend One OneMinusSourceColor\n_Color1 1 0.5 0 1\n_Noise art/ui-0\n");
    write("looks/wrong.material", "shader glow\n_Colour1 1 0.5 0 1\n");
    // The first 60 bytes still hold the header with the size, but the picture's data breaks off.
    write("cut.png", Picture{40, 40, std::vector<Color32>(1600)}.EncodePng().substr(0, 60));
    InitializeEngine();

    World world;
    const auto cone = Assets::LoadAsync<Sprite>("cone");
    EXPECT_FALSE(cone->IsDone());
    while (!cone->IsDone()) world.RunFrame();
    // The outline is read as rows of height, left and right. At 1 from the top it goes from 2 to
    // 2, at 4 from 0 to 4. Less the pivot at 2 and turned upwards, this gives twice (0, 3), then
    // (-2, 0) and (2, 0).
    EXPECT_EQ(cone->Result->Mesh().Vertices, (std::vector<Vector2>{{0, 3}, {0, 3}, {-2, 0}, {2, 0}}));
    // The last corner is at 4 of 4 pixels across and 4 of 8 up, hence 1 and 0.5.
    EXPECT_EQ(cone->Result->Mesh().Uv.back(), (Vector2{1, 0.5f}));
    EXPECT_EQ(cone->Result->Texture()->Wrap(), TextureWrap::Repeat);
    EXPECT_EQ(cone->Result->Texture()->Pixels().Pixels.size(), 32u);

    const auto frame = Assets::Load<Sprite>("frame");
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->Pixels(), (Rect{1, 2, 3, 4}));  // 8 - 2 - 4 from below
    // 3 by 4 pixels at 50 to the unit double to 6 by 8, as native sizes count 100 to the unit.
    EXPECT_EQ(frame->NativeSize(), (Vector2{6, 8}));
    EXPECT_EQ(frame->Texture(), Assets::Load<Texture>("art/ui-0"));
    EXPECT_EQ(Assets::Load<Sprite>("art/ui-0")->Size(), (Vector2{4, 8}));
    // Its page names a picture that was never written.
    EXPECT_FALSE(Assets::Load<Sprite>("lost"));

    const auto gold = Assets::Load<Material>("looks/gold");
    ASSERT_TRUE(gold);
    // The material leaves this out, so it comes from the default noted in the shader's comment.
    EXPECT_EQ(gold->GetFloat("_Power"), 0.5f);
    EXPECT_EQ(gold->GetColor("_Color1"), (Color{1, 0.5f, 0}));
    EXPECT_EQ(gold->GetTexture("_Noise"), frame->Texture());
    EXPECT_EQ(gold->DestinationBlend(), Blend::OneMinusSourceColor);
    EXPECT_EQ(Assets::Load<Material>("shaders/glow")->ShaderName(), "glow");

    const LogLines log;
    EXPECT_FALSE(Assets::Load<Material>("looks/wrong"));
    EXPECT_FALSE(Assets::Load<Texture>("cut"));
    EXPECT_TRUE(log.Contain("Line 2: _Colour1: the shader has no such parameter"));
    EXPECT_TRUE(log.Contain("Damaged picture"));
}

}  // namespace
}  // namespace morvik::engine
