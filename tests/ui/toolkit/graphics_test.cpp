/*
 * Looks at the geometry, materials and movement of the graphic widgets: the vertices that they
 * produce, the points at which they are hit, the values that reach a material, and transforms
 * sampled over many frames. Expected numbers follow from the sizes and settings in the scene
 * texts. The animation tests step frame by frame, since a single look at the end would not show
 * how often or through which values something moved.
 */
#include <set>

#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/animation/movers.h"
#include "ui/toolkit/animation/sprite_flip_animation.h"
#include "ui/toolkit/animation/wiggles.h"
#include "ui/toolkit/graphics/background_image.h"
#include "ui/toolkit/graphics/canvas_sprite.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/graphics/shapes.h"

namespace morvik {
namespace {

using GraphicsTest = ToolkitTest;

std::shared_ptr<engine::Sprite> SquareSprite() {
    // Each call makes a new object, so equal-looking sprites can still be told apart by their
    // pointers, as the frames of the flip animation are.
    return std::make_shared<engine::Sprite>(engine::Texture::White(), Rect{0, 0, 1, 1});
}

TEST_F(GraphicsTest, ASpriteIsHitOnlyWhereItsMeshIs) {
    auto& image =
        Make<CanvasSprite>("Art pivot=0,0.5 size=400,200\n    : CanvasSprite preserveAspect=true meshOnlyRaycast=true");
    const auto sprite = SquareSprite();
    engine::Sprite::Geometry upperLeftHalf = sprite->Mesh();
    upperLeftHalf.Triangles = {0, 1, 2};
    sprite->SetMesh(upperLeftHalf);
    image.SetSprite(sprite);
    RunFrames();
    // Keeping its aspect, the square sprite covers 200 by 200 of the 400 by 200 area. With the
    // pivot at the middle of the left edge, its upper right corner is (200, 100).
    EXPECT_NEAR(Distance(image.Vertices()[1], {200, 100}), 0, 0.01f);
    EXPECT_EQ(engine::Input::Current().Hit({540 + 20, 960 + 50}), &image.Owner());
    // Inside the drawn square but in the lower right half, whose triangle was taken out of the
    // mesh.
    EXPECT_FALSE(engine::Input::Current().Hit({540 + 180, 960 - 50}));
}

TEST_F(GraphicsTest, ABentSpriteLiesOnItsArc) {
    auto& image = Make<CanvasSprite>("Art size=200,200\n    : CanvasSprite polarTransformation=true polarOffset=0.5");
    image.SetSprite(SquareSprite());
    // Starting low at a huge value and high at its negative lets the first vertex replace both.
    Vector2 low{1e9f, 1e9f}, high = -low;  // radius and angle
    for (const Vector2 point : image.Vertices()) {
        const Vector2 polar{Length(point), std::atan2(point.y, point.x)};
        low = {std::min(low.x, polar.x), std::min(low.y, polar.y)};
        high = {std::max(high.x, polar.x), std::max(high.y, polar.y)};
    }
    // The outer radius is half the size, 100, and the offset of 0.5 puts the inner one at 50. The
    // angles span a half circle, from -90 to 90 degrees.
    EXPECT_NEAR(Distance(low, {50, -1.5708f}), 0, 0.01f);
    EXPECT_NEAR(Distance(high, {100, 1.5708f}), 0, 0.01f);
    // Four corners alone could not follow an arc, so the mesh has to be subdivided.
    EXPECT_GT(image.Vertices().size(), 15u);
}

TEST_F(GraphicsTest, FixedLoopsEndOnTheirLastFrame) {
    auto& flip = Make<SpriteFlipAnimation>(
        "Art\n    : CanvasSprite\n    : SpriteFlipAnimation looped=true fixedLoops=2 framesPerSecond=6");
    const SpriteFlipAnimation::Frames frames{SquareSprite(), SquareSprite(), SquareSprite()};
    flip.SetFrames(frames);
    // At six pictures a second each one lasts ten frames. Starting five frames in takes every
    // sample from the middle of a picture, away from the switch.
    RunFrames(5);
    for (const size_t expected : {0, 1, 2, 0, 1, 2, 2, 2, 2}) {
        EXPECT_EQ(flip.Get<CanvasSprite>()->Sprite(), frames[expected]);
        RunFrames(10);
    }
}

TEST_F(GraphicsTest, GradientsReachTheirMaterials) {
    const Color fire = GradientDefinitions::GetGradient("Fire")->Colors[1];
    EXPECT_EQ(GradientDefinitions::GetTintedMaterial("Fire")->GetColor("_Color2"), fire);
    // An unknown name still yields a usable material, just without these colours.
    EXPECT_NE(GradientDefinitions::GetTintedMaterial("Unknown")->GetColor("_Color2"), fire);

    auto& remapped = Make<RemappedGradient>("Art\n    : Image\n    : RemappedGradient gradient=Fire additive=false");
    remapped.SetSpike(0.25f);
    const engine::Material& material = *remapped.Get<engine::Image>()->Material();
    EXPECT_EQ(material.GetColor("_Color2"), fire);
    EXPECT_EQ(material.GetFloat("_Spike"), 0.25f);
    EXPECT_EQ(material.DestinationBlend(), engine::Blend::OneMinusSourceAlpha);

    auto& color = Make<ColorOverride>("Art\n    : ColorOverride phase=1.5 color=0,0,0,0.5 tint=1,0,1,1");
    // A phase of 1.5 counts as 1, so the tint replaces the colour completely, while the alpha of
    // 0.5 stays that of the colour.
    EXPECT_EQ(color.Color(), (Color{1, 0, 1, 0.5f}));
}

TEST_F(GraphicsTest, TilesAndPanelsFollowTheirSettings) {
    auto& tiles = Make<engine::Image>(
        "Art size=400,100\n    : Image sprite=icon_star\n    : TilingHelper tilingMode=Horizontal "
        "tilingMaterial=shaders/tiling");
    // Tiles as wide as the image is high: 400 / 100 gives four.
    EXPECT_FLOAT_EQ(tiles.Material()->GetFloat("_RepeatX"), 4);
    // No tile can be fitted into a width of zero, so the image switches itself off.
    tiles.Transform().SetSize({0, 100});
    EXPECT_FALSE(tiles.Enabled());

    auto& panel = Make<BackgroundImage>("Panel\n    : BackgroundImage style=Paper shadowType=Drop");
    EXPECT_TRUE(panel.ImageObject()->Get<engine::Shadow>()->Enabled());
    panel.SetStyle(BackgroundStyle::Empty);
    // The empty style has no picture at all, so the object is gone, not merely hidden.
    EXPECT_FALSE(panel.ImageObject());
}

TEST_F(GraphicsTest, ATweenerPlaysOneRoundLessThanItsCount) {
    auto& tweener = Make<UIElementTweener>(
        "Art\n    : UIElementTweener elementToBeAnimated=. playOnEnable=true animationCount=3 pingPong=true\n"
        "        positionOffset=100,0 animationLengthInSeconds=0.2 timeBetweenAnimations=0.1");
    int32_t arrivals = 0;
    for (int32_t i = 0, there = 0; i < 200; i++) {
        RunFrames();
        const bool wasThere = std::exchange(there, tweener.Transform().LocalPosition().x > 90);
        // Counts the moments of arrival, not the frames spent there: a round adds one when x
        // passes 90 and nothing more until it has been back.
        arrivals += there && !wasThere;
    }
    EXPECT_EQ(arrivals, 2);
    EXPECT_EQ(tweener.Transform().LocalPosition().x, 0);
}

TEST_F(GraphicsTest, AWiggleWaitsForItsStart) {
    auto& wiggle = Make<ScaleWiggle>("Art\n    : ScaleWiggle speed=10 xRange=2,3 onlyExtremeValues=true");
    RunFrames();
    EXPECT_EQ(wiggle.Transform().LocalScale().x, 1);
    wiggle.Start();
    std::set<float> seen;
    for (int32_t i = 0; i < 120; i++) {
        RunFrames();
        seen.insert(wiggle.Transform().LocalScale().x);
    }
    // Equality proves two things: both extremes occurred, and no value between them was ever set.
    EXPECT_EQ(seen, (std::set{2.0f, 3.0f}));
}

TEST_F(GraphicsTest, AShotFacesItsTarget) {
    auto& source = Make<TargetImage>("Source position=200,0\n    : TargetImage");
    auto& target = Make<TargetImage>("Target position=-400,0\n    : TargetImage");
    auto& shot = Make<SourceTargetPositionController>(
        "Shot\n    : SourceTargetPositionController phase=0.5 matchDirection=true targetChildOverride=Head\n"
        "        targetFallbackDisplacement=0,90,0");
    shot.Init(&source.Owner(), &target.Owner(), &source, &target, false);  // they are on no battlefield
    // Halfway from 200 to -400 is -100. The target has no child named Head, and the displacement
    // of 90 is not applied either, as that would show as a height of 45.
    EXPECT_EQ(shot.Transform().LocalPosition().XY(), (Vector2{-100, 0}));
    // A quarter turn points the shot's upward axis to the left, where the target is. Flipping
    // below turns it the other way and mirrors it.
    EXPECT_NEAR(shot.Transform().LocalRotation().z, 90, 0.01f);
    shot.FlipDirection = true;
    RunFrames();
    EXPECT_NEAR(shot.Transform().LocalRotation().z, -90, 0.01f);
    EXPECT_EQ(shot.Transform().LocalScale().x, -1);
}

}  // namespace
}  // namespace morvik
