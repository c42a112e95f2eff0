/*
 * Builds small scenes, draws them off screen and compares single pixels, batch counts and work
 * counters with values worked out by hand. Tests change the scene through its components and then
 * draw again, so they check both the picture and whether the renderer noticed the change.
 * DrawFrame tells whether anything was drawn, while the counts of the last frame tell how much was
 * redone for it. One long random test compares the picture kept up over many frames with one built
 * anew. The later tests cover textures, materials, shaders, render targets, solid bodies and the
 * loss of the device.
 */
#include <random>

#include "engine/assets/assets.h"
#include "engine/drawing/render_target.h"
#include "engine/engine.h"
#include "engine/solid/solid.h"
#include "tests/engine/drawing/drawing_test.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

class RendererTest : public DrawingTest {
protected:
    // These counts describe the latest frame, so read them after the Draw or RunFrame in question
    // and before the next one.
    static Renderer::Counts Frame() { return Renderer::Current().LastFrame(); }
};

TEST_F(RendererTest, DrawsInTreeOrderAndByCanvas) {
    Image& below = AddImage({0, 0, 10, 10}, Red);
    Image& above = AddImage({0, 0, 10, 10}, Green);
    EXPECT_EQ(Draw().At(5, 5), Green);
    // Later siblings are drawn over earlier ones, so the red image now covers the green one.
    below.Owner().SetAsLastSibling();
    EXPECT_EQ(Draw().At(5, 5), Red);
    // A canvas of its own lifts the green image out of the tree order: sorting order 1 beats the
    // red image, although that is still the last sibling.
    Canvas& canvas = above.Owner().Add<Canvas>();
    canvas.SetSortingOrder(1);
    EXPECT_EQ(Draw().At(5, 5), Green);
    // Disabling the nested canvas hides the image on the same object; it does not fall back to the
    // canvas above.
    canvas.SetEnabled(false);
    EXPECT_EQ(Draw().At(5, 5), Red);
    below.Owner().SetActive(false);
    EXPECT_EQ(Draw().At(5, 5), Black);
    canvas.SetEnabled(true);
    EXPECT_EQ(Draw().At(5, 5), Green);
}

TEST_F(RendererTest, WhatHidesBetweenAPointerAndTheFrameIsGone) {
    Image& image = AddImage({0, 0, 10, 10}, Red);
    EXPECT_EQ(Draw().At(5, 5), Red);
    image.Owner().SetActive(false);
    // The order is asked for before another frame has run, so it must already leave out what was
    // hidden since the last one.
    EXPECT_TRUE(Renderer::Current().DrawingOrder().empty());
    EXPECT_EQ(Draw().At(5, 5), Black);
}

TEST_F(RendererTest, ACanvasThatWasNeverEnabledShowsNothing) {
    Object& panel = AddObject({0, 0, 10, 10});
    panel.SetActive(false);
    // The canvas is disabled while its panel is inactive, so it has not been enabled once when the
    // panel wakes up. The image below must still belong to it and stay hidden, rather than be
    // drawn by the canvas further up.
    panel.Add<Canvas>().SetEnabled(false);
    AddImage({0, 0, 10, 10}, Red, &panel);
    panel.SetActive(true);
    EXPECT_EQ(Draw().At(5, 5), Black);
    panel.Get<Canvas>()->SetEnabled(true);
    EXPECT_EQ(Draw().At(5, 5), Red);
}

TEST_F(RendererTest, FollowsWhatMoves) {
    Object& panel = AddObject({0, 0, 10, 10});
    AddImage({0, 0, 4, 4}, Red, &panel);
    Object& other = AddObject({20, 20, 10, 10});
    EXPECT_EQ(Draw().At(2, 2), Red);
    // The child keeps its place within the panel, so its 4 x 4 square now begins at x = 30 and
    // covers 32.
    panel.Transform().SetAnchoredPosition({30, 0});
    EXPECT_EQ(Draw().At(32, 2), Red);
    // The local place (0, 0) is kept under the new parent, which puts the square at 20 to 24 on
    // both axes.
    panel.Child(0).SetParent(&other);
    EXPECT_EQ(Draw().At(22, 22), Red);
    // The square from 20 to 24 flips to 16 to 20, so the pixel to look at is 17. Its corners now
    // run the other way round, and it must still be drawn.
    other.Transform().SetLocalScale({-1, 1, 1});  // mirrored about its left edge
    EXPECT_EQ(Draw().At(17, 22), Red);
}

TEST_F(RendererTest, MasksClipWhatIsBelowThem) {
    Object& outer = AddObject({0, 0, 20, 20});
    outer.Add<RectMask>();
    Object& inner = AddObject({10, 0, 20, 10}, &outer);
    inner.Add<RectMask>();
    // The place is relative to the inner mask, which starts at x = 10, so the image covers 0 to 60
    // on the screen and reaches past both masks.
    Image& image = AddImage({-10, 0, 60, 60}, Red, &inner);
    // Gives one letter for each of four points, in the order listed: x where the image shows, a
    // dot where it is clipped.
    const auto seen = [this] {
        const Picture picture = Draw();
        std::string text;
        for (const auto& [x, y] : {std::pair{5, 5}, {15, 5}, {15, 15}, {25, 5}})
            text += picture.At(x, y) == Red ? 'x' : '.';
        return text;
    };
    // The outer mask spans 0 to 20 on both axes, the inner one 10 to 30 by 0 to 10. Their overlap
    // is 10 to 20 by 0 to 10, which holds (15, 5) alone.
    EXPECT_EQ(seen(), ".x..");
    inner.Get<RectMask>()->SetEnabled(false);
    EXPECT_EQ(seen(), "xxx.");
    // Only the outer mask is left and it is now 30 wide and 10 high: (25, 5) comes into view and
    // (15, 15) drops out.
    outer.Transform().SetSizeDelta({30, 10});
    EXPECT_EQ(seen(), "xx.x");
    image.SetMaskable(false);
    EXPECT_EQ(seen(), "xxxx");
}

TEST_F(RendererTest, WhatDoesNotTouchSharesABatchUntilItDoes) {
    const std::shared_ptr<Sprite> looks[] = {MakeSprite(1, {Red}), MakeSprite(1, {Green})};
    Image* last = nullptr;
    // The images are 9 wide and 10 apart, so none touch. The two looks alternate, and still the
    // 101 images can be sorted into one batch per look without changing the picture.
    for (int32_t i = 0; i <= 100; i++) (last = &AddImage({i * 10.0f, 0, 9, 9}, White))->SetSprite(looks[i % 2]);
    EXPECT_EQ(Draw().At(15, 5), Green);
    EXPECT_EQ(Frame().Batches, 2);
    // The last image, a red one at x = 1000, moves to x = 10 and covers the green one there. It
    // has to be drawn after the green batch and so can't join the red one before it, which makes a
    // third batch.
    last->Transform().SetAnchoredPosition(last->Transform().AnchoredPosition() - Vector2{990, 0});
    EXPECT_EQ(Draw().At(15, 5), Red);
    EXPECT_EQ(Frame().Batches, 3);
}

TEST_F(RendererTest, OnACrowdedScreenTwoSmallPicturesShareABatch) {
    const Color32 colors[] = {Red, Green, {0, 0, 255}};
    std::vector<std::shared_ptr<Sprite>> looks;
    for (const Color32 color : colors) looks.push_back(MakeSprite(1, {color}));
    Object& view = AddObject({0, 0, 64, 2});
    view.Add<RectMask>();
    std::vector<Image*> images;  // each covers all but one column of the one before
    // Image i covers columns i to i + 2 and overlaps the next two, so column x ends up with the
    // colour of image x, the topmost there. Neighbours differ in their sprite, so without sharing
    // each would need a batch of its own.
    for (int32_t i = 0; i < 62; i++)
        images.emplace_back(&AddImage({i * 1.0f, 0, 3, 4}, White, &view))->SetSprite(looks[i % 3]);
    const auto expect = [&](int32_t first, int32_t batches, const char* what) {
        const Picture picture = Draw();
        for (int32_t x = first; x < 62; x++) EXPECT_EQ(picture.At(x, 1), colors[x % 3]) << what << ", column " << x;
        // Row 3 is inside the images, which are 4 high, but outside the mask, which is 2 high.
        // Sharing a batch must not lose the clipping.
        EXPECT_EQ(picture.At(30, 3), Black) << what;
        EXPECT_EQ(Frame().Batches, batches) << what;
    };
    // 62 images in pairs make 31 batches.
    expect(0, 31, "in pairs");
    images[0]->Owner().SetActive(false);
    // With the first image gone, 61 are left: 30 pairs and a single one. The former second
    // partners are now the first ones, so both places of a batch are tried with every image from 1
    // to 60. Column 0 is bare and is skipped.
    expect(1, 31, "each at the other place of its batch");
    images[1]->Owner().SetActive(false);
    // At 60 images the pairing is no longer used, and each image takes its own batch. The picture
    // must be the same either way.
    expect(2, 60, "few enough without");
}

TEST_F(RendererTest, RowsOutOfViewMakeNoBatches) {
    Object& view = AddObject({0, 0, 20, 15});
    view.Add<RectMask>();
    Object& rows = AddObject({0, 0, 20, 2000}, &view);
    const std::shared_ptr<Sprite> looks[] = {MakeSprite(1, {Red}), MakeSprite(1, {Green})};
    // Rows are 10 apart and the view is 15 high, so just two of the 200 rows can be seen at a
    // time.
    for (int32_t i = 0; i < 200; i++) AddImage({0, i * 10.0f, 20, 9}, White, &rows).SetSprite(looks[i % 2]);
    EXPECT_EQ(Draw().At(5, 5), Red);
    EXPECT_EQ(Renderer::Current().LastFrame().Batches, 2);
    // Row 101 lies at 1010 and is now at the bottom of the view. It is odd and therefore green.
    rows.Transform().SetAnchoredPosition({0, -1010});
    EXPECT_EQ(Draw().At(5, 5), Green);
    EXPECT_EQ(Renderer::Current().LastFrame().Batches, 2);
}

TEST_F(RendererTest, ASpriteMaskHasSoftEdges) {
    Image& mask = AddImage({0, 0, 30, 10}, White);
    // Three texels over 30 pixels give 10 columns each of opaque, one fifth (51 of 255) and
    // transparent mask.
    mask.SetSprite(MakeSprite(3, {{255, 255, 255, 255}, {255, 255, 255, 51}, {255, 255, 255, 0}}));
    mask.Owner().Add<SpriteMask>().ShowMaskGraphic = false;
    AddImage({0, 0, 60, 60}, Red, &mask.Owner());
    const Picture picture = Draw();
    EXPECT_EQ(picture.At(5, 5), Red);
    // Red at one fifth over black is 255 x 0.2 = 51, so the mask's alpha scales what is below it
    // instead of cutting at a threshold.
    EXPECT_EQ(picture.At(15, 5), (Color32{51, 0, 0}));
    EXPECT_EQ(picture.At(25, 5), Black);
    // The red image is 60 x 60, but the mask ends at y = 10 and x = 30. Outside of it nothing
    // shows, just as where it is transparent.
    EXPECT_EQ(picture.At(5, 15), Black);
    EXPECT_EQ(picture.At(35, 5), Black);
    EXPECT_EQ(Renderer::Current().DrawingOrder().size(), 2u) << "the mask can still be hit";
}

TEST_F(RendererTest, GroupsMultiplyTheirOpacity) {
    Object& outer = AddObject({0, 0, 10, 10});
    outer.Add<CanvasGroup>().SetAlpha(0.4f);
    Image& image = AddImage({0, 0, 10, 10}, Red, &outer);
    CanvasGroup& own = image.Owner().Add<CanvasGroup>();
    own.SetAlpha(0.5f);
    // 0.4 x 0.5 = 0.2 of red over black, and 255 x 0.2 = 51.
    EXPECT_EQ(Draw().At(5, 5), (Color32{51, 0, 0}));
    outer.Get<CanvasGroup>()->SetAlpha(1);  // without any change of order
    EXPECT_EQ(Draw().At(5, 5), (Color32{128, 0, 0}));
    outer.Get<CanvasGroup>()->SetAlpha(0);
    // The outer group is at 0 by now, so red can only appear if the image's own group no longer
    // multiplies by it.
    own.IgnoreParentGroups = true;
    own.SetAlpha(1);
    EXPECT_EQ(Draw().At(5, 5), Red);
}

TEST_F(RendererTest, WorksOnlyOnWhatHasChanged) {
    Object& panel = AddObject({0, 0, 64, 64});
    std::vector<Image*> images;
    // Eight images to a row, 8 apart: number 7 ends the first row at (56, 0).
    for (int i = 0; i < 50; i++) images.push_back(&AddImage({i % 8 * 8.0f, i / 8 * 8.0f, 8, 8}, Red, &panel));
    _world.RunFrame();
    EXPECT_EQ(Frame().Elements, 50);
    EXPECT_EQ(Frame().Batches, 1);
    EXPECT_EQ(Frame().MeshesFilled, 50);

    // Runs one frame and compares how many meshes were filled and how many matrices were updated
    // in it. The checks build on each other, since each starts from the state the one before has
    // left.
    const auto expect = [&](int32_t meshes, int32_t matrices, const char* what) {
        _world.RunFrame();
        EXPECT_EQ(Frame().MeshesFilled, meshes) << what;
        EXPECT_EQ(Frame().MatricesUpdated, matrices) << what;
    };
    expect(0, 0, "still");
    EXPECT_FALSE(Renderer::Current().DrawFrame());
    // These three set what image 7 already has: red, no sprite, and its place at (56, 0). Setters
    // that mark a change without comparing first would cause a frame to be drawn here.
    images[7]->SetColor(Red);
    images[7]->SetSprite(nullptr);
    images[7]->Transform().SetAnchoredPosition({56, 0});
    EXPECT_FALSE(Renderer::Current().DrawFrame()) << "unchanged values";
    images[7]->SetColor(Green);
    expect(1, 0, "a colour");
    // A move touches the matrix and leaves the mesh alone, since meshes are kept in the
    // coordinates of their own object.
    images[7]->Transform().SetAnchoredPosition({0, 0});
    expect(0, 1, "a place");
    panel.Transform().SetAnchoredPosition({1, 0});
    // Moving the parent updates the matrices of its 50 images and refills no mesh.
    expect(0, 50, "a panel");
}

TEST_F(RendererTest, WhatHappensOutOfSightDrawsNothingAnew) {
    Object& list = AddObject({0, 0, 20, 20});
    list.Add<RectMask>();
    Object& faded = AddObject({0, 0, 20, 20});
    faded.Add<CanvasGroup>().SetAlpha(0);
    // Three ways to be out of sight: outside the mask (y = 30 in a view 20 high), in a group with
    // opacity 0, and beyond the edge of the screen.
    Image* const unseen[] = {&AddImage({0, 30, 8, 8}, Red, &list), &AddImage({0, 0, 8, 8}, Red, &faded),
                             &AddImage({-500, 0, 8, 8}, Red)};
    Image& seen = AddImage({0, 0, 8, 8}, Red);
    // An own copy, so that the change of _Phase further down reaches this image alone and not
    // whatever else uses the default material.
    seen.SetMaterial(Material::Default()->Copy());
    Renderer& renderer = Renderer::Current();
    // This first frame must be drawn, so that a later false means that nothing visible has changed
    // since.
    EXPECT_TRUE(renderer.DrawFrame());

    for (Image* image : unseen) {
        image->SetColor(Green);
        // The copy gives this image a material that nobody visible shares. Otherwise the change of
        // _Phase would rightly cause a new frame.
        image->SetMaterial(Material::Default()->Copy());
        image->Transform().SetLocalRotation(10);
        EXPECT_FALSE(renderer.DrawFrame());
        image->Material()->SetFloat("_Phase", 1);
        EXPECT_FALSE(renderer.DrawFrame());
        image->Owner().SetActive(false);
        EXPECT_FALSE(renderer.DrawFrame());
        image->Owner().SetActive(true);
        EXPECT_FALSE(renderer.DrawFrame());
    }
    // What counts is the state when the frame is made. Two changes that cancel out before it leave
    // nothing to draw.
    seen.SetColor(Green);
    seen.SetColor(Red);
    EXPECT_FALSE(renderer.DrawFrame()) << "there and back";
    seen.Material()->SetFloat("_Phase", 1);
    EXPECT_TRUE(renderer.DrawFrame());
    // Back on the screen, the image must show what was changed while it was out of sight: it is
    // green and turned by 10 degrees.
    unseen[2]->Transform().SetAnchoredPosition({30, 30});
    EXPECT_TRUE(renderer.DrawFrame());
    EXPECT_EQ(Draw().At(33, 34), Green);
}

class Failing : public Graphic {
protected:
    void FillMesh(Mesh& mesh) override {
        // The quad is already in the mesh when the exception comes, and it is large enough to
        // cover the red image. If the half-filled mesh were kept, the test would see green.
        mesh.AddQuad({0, 0, 100, 100}, {}, Green);
        throw InvalidOperationException("out of paint");
    }
    COMPONENT(Failing, Graphic)
};
COMPONENT_FIELDS(Failing) = {};

TEST_F(RendererTest, AGraphicThatFailsDrawsNothingAndHarmsNobody) {
    const LogLines log;
    AddImage({0, 0, 10, 10}, Red);
    AddObject({0, 0, 10, 10}).Add<Failing>();
    EXPECT_EQ(Draw().At(5, 5), Red);
    // Exactly one line is expected: the failure is reported and neither swallowed nor repeated.
    EXPECT_EQ(log.Lines, std::vector<std::string>{"InvalidOperationException: out of paint"});
}

// Whatever happens over many frames, the picture is the one that a fresh start would give.
TEST_F(RendererTest, KeptMeshesNeverDifferFromFreshOnes) {
    // A fixed seed, so that a failing frame fails again in the next run.
    std::mt19937 random(7);
    // Gives 0 to end - 1. The end must be above 0, because it is the divisor.
    const auto below = [&random](int32_t end) { return static_cast<int32_t>(random() % static_cast<uint32_t>(end)); };
    const auto number = [&below](int32_t end) { return static_cast<float>(below(end)); };
    const auto sprite = MakeSprite(3, {Red, Green, Blue, Blue, Red, Green, Green, Blue, Red}, {1, 1, 1, 1});
    const auto other = MakeSprite(1, {{90, 200, 160}});
    const auto grey = std::make_shared<Material>("grayscale");
    std::vector<Object*> objects;
    // Two times in three the canvas, otherwise one of the existing objects, so that trees of some
    // depth grow. The check for an empty list comes first and keeps below from being called with
    // 0.
    const auto parent = [&] {
        return objects.empty() || below(3) > 0
                   ? _canvas
                   : objects[static_cast<size_t>(below(static_cast<int32_t>(objects.size())))];
    };
    const auto toggle = [](Component* component) { component->SetEnabled(!component->Enabled()); };

    Picture last;
    for (int32_t frame = 0; frame < 800; frame++) {
        // Destroying an object may take many others with it, so the list is filled up to 40 again
        // before each frame.
        while (objects.size() < 40) {
            const Color color{number(2), number(2), number(3) / 2, 1 - number(2) / 2};
            Image& image = AddImage({number(50), number(50), number(30), number(30)}, color, parent());
            image.SetSprite(below(2) == 0 ? sprite : other);
            objects.push_back(&image.Owner());
        }
        // The loop runs down to 0 inclusive, which makes one to four changes per frame. Several at
        // once matter, since they may touch the same object before it is drawn.
        for (int32_t change = below(4); change >= 0; change--) {
            Object& object = *objects[static_cast<size_t>(below(static_cast<int32_t>(objects.size())))];
            Image& image = *object.Get<Image>();
            switch (below(13)) {
                case 0: object.SetActive(below(3) > 0); break;
                case 1: object.SetSiblingIndex(below(10)); break;
                case 2: object.Transform().SetAnchoredPosition({number(50), number(50)}); break;
                case 3: object.Transform().SetSizeDelta({number(30), number(30)}); break;
                case 4: image.SetMode(static_cast<ImageMode>(below(4))); break;
                case 5: image.SetSprite(image.Sprite() == other ? sprite : other); break;
                case 6: image.SetMaterial(image.Material() ? nullptr : grey); break;
                case 7: image.SetAlpha(number(3) / 2); break;
                case 8: object.Transform().SetLocalRotation(number(4) * 30); break;
                case 9:
                    if (!object.Get<CanvasGroup>()) object.Add<CanvasGroup>();
                    object.Get<CanvasGroup>()->SetAlpha(number(5) / 4);
                    break;
                case 10: object.Get<RectMask>() ? toggle(object.Get<RectMask>()) : void(object.Add<RectMask>()); break;
                case 11:
                    // An object can't go below itself or one of its own descendants, as the tree
                    // would close into a ring. Such a draw of the dice changes nothing.
                    if (Object* target = parent(); !target->IsPartOf(object)) object.SetParent(target);
                    break;
                default:
                    // Pointers to the object and to what is below it are removed first. IsPartOf
                    // has to be asked while they still exist, and a pointer left in the list would
                    // be used by a later change.
                    std::erase_if(objects, [&object](Object* each) { return each->IsPartOf(object); });
                    object.Destroy();
            }
            // With nothing left, the next choice of an object would call below(0).
            if (objects.empty()) break;
        }
        const int64_t drawnBefore = Renderer::Current().FramesDrawn();
        const Picture kept = Draw();
        const bool drawn = Renderer::Current().FramesDrawn() > drawnBefore;
        // A frame may be skipped only if its picture equals the one before. Before the first
        // frame, last is empty, so that frame has to be drawn.
        ASSERT_TRUE(drawn || kept.Pixels == last.Pixels) << "frame " << frame << " differs, but was not drawn";
        last = kept;
        if (frame % 50 != 49) continue;
        // Every 50th frame the whole canvas is switched off for one frame and on again, so that
        // its contents are built anew. The pixels must match those from the meshes kept and
        // patched until then.
        _canvas->SetActive(false);
        _world.RunFrame();
        _canvas->SetActive(true);
        ASSERT_EQ(kept.Pixels, Draw().Pixels) << "frame " << frame;
    }
}

// ---- textures, materials, targets ----

TEST_F(RendererTest, ChangedTexturesAndMaterialsAreSeen) {
    const auto texture = MakeTexture(1, {Red, Red});
    TextureImage& image = AddObject({0, 0, 10, 10}).Add<TextureImage>();
    image.SetTexture(texture);
    EXPECT_EQ(Draw().At(5, 7), Red);
    // The texture is 1 x 2 texels on an image 10 high, so texel row 1 covers the upper half: y = 7
    // turns green and y = 2 stays red.
    texture->Write(0, 1, 1, 1, {{Green}});
    const Picture written = Draw();
    EXPECT_EQ(written.At(5, 7), Green);
    EXPECT_EQ(written.At(5, 2), Red);

    const auto gradient = std::make_shared<Material>("Custom/Gradient Background Linear");
    EXPECT_EQ(Color32(gradient->GetColor("_Color2")), Black);  // the shader's own
    image.SetMaterial(gradient);
    // Drawing once with the gradient first makes the colours set below a change to a material
    // already in use.
    Draw();
    gradient->SetColor("_Color1", Blue);
    gradient->SetColor("_Color2", Blue);
    EXPECT_EQ(Draw().At(5, 5), Blue);
}

// A narrow screen holds what it can decode again at half its size.
TEST_F(RendererTest, ArtMayBeWrittenToAfterItWasDrawn) {
    const std::string png = Picture{16, 16, std::vector<Color32>(256, Red)}.EncodePng();
    const auto texture = std::make_shared<Texture>(png, TextureFilter::Bilinear, TextureWrap::Clamp);
    Image& image = AddImage({0, 0, 16, 16}, Color(1, 1, 1));
    image.SetSprite(std::make_shared<Sprite>(texture, Rect{0, 0, 16, 16}));
    EXPECT_EQ(Draw().At(8, 12), Red);
    // Rows 0 to 7 turn green, while the upper half must keep the red that came from the PNG.
    texture->Write(0, 0, 16, 8, std::vector<Color32>(128, Green));
    const Picture changed = Draw();
    EXPECT_EQ(changed.At(8, 12), Red);
    EXPECT_EQ(changed.At(8, 4), Green);
}

TEST_F(RendererTest, VertexColoursAreParameters) {
    struct Case {
        const char* Shader;
        Color Vertex;
        Color32 Seen;
    };
    // The expected colours start from this texel. With "default" a vertex red of 0.5 gives 200 x
    // 0.5 = 100. With "button" and no saturation the grey is halfway between the strongest and
    // weakest channel, (200 + 50) / 2 = 125. With "battlefield" an alpha of 0.5 leaves the texel
    // as it is, 0.25 halves it and 1 replaces it by the vertex colour.
    const Color32 art{200, 100, 50};
    for (const Case& each : std::initializer_list<Case>{
             {"default", {0.5f, 1, 1, 1}, {100, 100, 50}},
             {"button", {0.5f, 0, 0.5f, 1}, {201, 100, 50}},     // as it is: a half is 128 of 255
             {"button", {0, 1, 0.5f, 1}, {125, 125, 125}},       // no saturation
             {"button", {0.5f, 0.5f, 0.25f, 1}, {100, 50, 25}},  // half as bright
             {"base_sprite", {0.5f, 0.5f, 0.5f, 0.25f}, {100, 50, 25}},
             {"battlefield", {0, 0, 1, 0.5f}, {199, 100, 51}},
             {"battlefield", {0, 0, 1, 1}, {0, 0, 255}},
             {"battlefield", {0, 0, 1, 0.25f}, {100, 50, 25}},
             {"grayscale", {1, 1, 1, 1}, {124, 124, 124}},
             {"opaque", {1, 1, 1, 0.1f}, {200, 100, 50}},
         }) {
        Image& image = AddImage({0, 0, 10, 10}, each.Vertex);
        image.SetSprite(MakeSprite(1, {art}));
        image.SetMaterial(std::make_shared<Material>(each.Shader));
        const Color32 seen = Draw().At(5, 5);
        // A half has no exact value in 8 bits, so each channel may be off by 2. The subtraction is
        // done in int and can't wrap around.
        const auto near = [](uint8_t a, uint8_t b) { return std::abs(a - b) <= 2; };
        EXPECT_TRUE(near(seen.r, each.Seen.r) && near(seen.g, each.Seen.g) && near(seen.b, each.Seen.b))
            << each.Shader << ": " << testing::PrintToString(seen) << ", not " << testing::PrintToString(each.Seen);
        // Removed before the next case, so that the next image is blended over the background and
        // not over this one.
        image.Owner().Destroy();
    }
}

TEST_F(RendererTest, AdditiveLooksFadeWithTheirGroup) {
    AddImage({0, 0, 10, 10}, {0, 0.2f, 0});
    Image& glow = AddImage({0, 0, 10, 10}, {0.8f, 0, 0});
    const auto additive = std::make_shared<Material>("default");
    // The result is source + target x (1 - source): red is 204 + 0, and green stays 0 + 51 x 1.
    additive->SetBlend(Blend::One, Blend::OneMinusSourceColor);
    glow.SetMaterial(additive);
    EXPECT_EQ(Draw().At(5, 5), (Color32{204, 51, 0}));
    glow.Owner().Add<CanvasGroup>().SetAlpha(0.5f);
    // Blend::One ignores the source's alpha, so the group's opacity has to scale the colour
    // itself: 204 x 0.5 = 102. The green below stays at 51.
    EXPECT_EQ(Draw().At(5, 5), (Color32{102, 51, 0}));
}

TEST_F(RendererTest, ARenderTargetIsATexture) {
    const auto target = std::make_shared<RenderTarget>(16, 16);
    const auto copy = std::make_shared<RenderTarget>(16, 16);
    target->Clear(Black);
    Mesh mesh;
    // Without a canvas the target measures 1 x 1, so this quad whitens the left half, columns 0 to
    // 7.
    mesh.AddQuad({0, 0, 0.5f, 1}, {0, 0, 1, 1}, White);
    target->Draw(mesh, *Material::Default());
    Material blur("blur");
    blur.SetVector("_Offset", {1 / 144.0f, 0, 0, 0});
    copy->Copy(target, blur);
    const Picture blurred = copy->ReadBack();
    EXPECT_GT(blurred.At(1, 8).r, 250);
    // The edge lies between columns 7 and 8. A symmetric blur takes from one side what it gives to
    // the other, so the two add up to about 255.
    EXPECT_NEAR(blurred.At(7, 8).r + blurred.At(8, 8).r, 255, 3);
    EXPECT_GT(blurred.At(7, 8).r, blurred.At(8, 8).r);
    EXPECT_LT(blurred.At(14, 8).r, 5);

    copy->Copy(MakeTexture(1, {{10, 20, 30, 40}}), *Material::Default());
    // The alpha of 40 arrives as it was and the colours are not scaled by it: with the default
    // material Copy replaces the pixels instead of blending them.
    EXPECT_EQ(copy->ReadBack().At(8, 8), (Color32{10, 20, 30, 40}));
    Material adds("default");
    adds.SetBlend(Blend::SourceAlpha, Blend::One);
    copy->Copy(MakeTexture(1, {{100, 0, 0}}), adds);
    // With a blend set on the material, Copy does blend: red becomes 10 + 100, while green and
    // blue keep their 20 and 30.
    EXPECT_EQ(copy->ReadBack().At(8, 8), (Color32{110, 20, 30}));

    AddObject({0, 0, 16, 16}).Add<TextureImage>().SetTexture(target);
    const Picture picture = Draw();
    // The target still shows the sharp halves, since blurring wrote to the copy and only read from
    // this one.
    EXPECT_EQ(picture.At(3, 8), White);
    EXPECT_EQ(picture.At(12, 8), Black);
}

TEST_F(RendererTest, TheScreenIsAsLargeAsWhatIsDrawn) {
    // The renderer is opened anew in another size, and the world must be told by ResizeScreen
    // before the next frame lays out the canvas.
    Renderer::Open(Renderer::Target::OffScreen, 30, 60);
    _world.ResizeScreen();
    Object& corner = AddObject({0, 0, 36, 36});
    // Anchored to the top right corner, the square is placed by counting back from there, whatever
    // size the canvas has.
    corner.Transform().SetAnchors({1, 1}, {1, 1});
    corner.Transform().SetAnchoredPosition({-36, -36});
    corner.Add<Image>().SetColor(Red);
    const Picture picture = Draw();
    EXPECT_EQ(picture.Height, 60);
    // The square of 36 units fills a single pixel in the corner here: column 29 is red and column
    // 28 is not.
    EXPECT_EQ(picture.At(29, 59), Red);
    EXPECT_EQ(picture.At(28, 59), Black);
}

TEST_F(RendererTest, ComesBackAfterTheDeviceWasLost) {
    Image& image = AddImage({0, 0, 10, 10}, White);
    image.SetSprite(MakeSprite(1, {Green}));
    EXPECT_EQ(Draw().At(5, 5), Green);
    Renderer::Close();
    // A frame without an open renderer must pass without failing; there is just no picture to
    // take.
    _world.RunFrame();
    EXPECT_TRUE(Renderer::Current().TakePicture().Pixels.empty());
    Renderer::Open(Renderer::Target::OffScreen, Side, Side);
    // The same scene is drawn with nothing set again, so the sprite's texture must reach the new
    // device by itself.
    EXPECT_EQ(Draw().At(5, 5), Green);
}

TEST_F(RendererTest, ASolidBodyRepeatsItsTexture) {
    // WorldToScreen is used below to pick pixels, so the screen has to be as large as the picture.
    Device::Current().ScreenSize = {Side, Side};
    const Camera& camera = Object::Create("camera").Add<Camera>();
    Object& ground = Object::Create("ground");
    ground.Transform().SetLocalPosition({0, 0, 5});
    SolidImage& image = ground.Add<SolidImage>();
    image.Size = {4, 4, 0};
    image.Material = std::make_shared<Material>("solid");
    image.Material->SetTexture("_MainTex", MakeTexture(2, {Red, Green}));
    // Two repeats of a red and a green texel over a width of 4 give four stripes, each 1 wide,
    // from x = -2 to 2. The points below are their middles.
    image.Material->SetVector("_Tiling", {2, 1, 0, 0});
    const Picture picture = Draw();
    std::string seen;
    for (const float x : {-1.5f, -0.5f, 0.5f, 1.5f}) {
        const Vector2 place = camera.WorldToScreen({x, 0, 5});
        const Color32 pixel = picture.At(static_cast<int32_t>(place.x), static_cast<int32_t>(place.y));
        seen += pixel.r > 0 ? 'r' : pixel.g > 0 ? 'g' : '.';
    }
    EXPECT_EQ(seen, "rgrg");
}

TEST_F(RendererTest, EveryShaderCompiles) {
    const LogLines log;
    Image& mask = AddImage({0, 0, 10, 10}, White);
    mask.Owner().Add<SpriteMask>();
    const auto shaders = Assets::LoadFolder<Material>("shaders");
    for (const auto& material : shaders) {
        if (material->ShaderName().find("frame") != std::string::npos) continue;  // the text before the others
        if (material->ShaderName().starts_with("solid")) {
            Object::Create("body").Add<SolidImage>().Material = material;
        } else {
            AddImage({0, 0, 10, 10}, White).SetMaterial(material);
            // Each look is drawn once freely and once below a sprite mask, so that both ways of
            // drawing it are tried.
            AddImage({0, 0, 10, 10}, White, &mask.Owner()).SetMaterial(material);
        }
    }
    Object::Create("camera").Add<Camera>();
    Draw();
    // Guards against passing for nothing: with an empty folder there would be no errors in the log
    // either.
    EXPECT_GT(shaders.size(), 10u);
    EXPECT_EQ(log.Lines, std::vector<std::string>{});
}

TEST_F(RendererTest, AMissingShaderIsReportedAndReplaced) {
    const LogLines log;
    Image& image = AddImage({0, 0, 10, 10}, Red);
    image.SetMaterial(std::make_shared<Material>("no_such_shader"));
    // The image is still drawn, in its own colour, and the log names the missing shader once.
    EXPECT_EQ(Draw().At(5, 5), Red);
    EXPECT_EQ(log.Lines, std::vector<std::string>{"There is no shader no_such_shader"});
}

}  // namespace
}  // namespace morvik::engine
