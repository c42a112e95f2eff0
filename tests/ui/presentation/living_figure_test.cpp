/*
 * Checks how a LivingFigure bends the mesh of the image it belongs to while its moves play. A
 * small figure of a body and one arm is set on an image, frames are run, and the corners are then
 * passed through Modify and compared by angle and distance. The other test follows the current
 * move from a strike back to idle, and to nothing once a plain sprite replaces the figure.
 */
#include "ui/presentation/art/living_figure.h"
#include "engine/drawing/figure.h"
#include "engine/drawing/image.h"
#include "tests/ui/toolkit/toolkit_test.h"

namespace morvik {
namespace {

class LivingFigureTest : public ToolkitTest {
protected:
    // A body of 10 by 10 units, and an arm whose lower left corner is its shoulder.
    static std::shared_ptr<engine::Figure> MakeFigure() {
        auto figure =
            std::make_shared<engine::Figure>(engine::Texture::White(), Rect{0, 0, 20, 20}, Vector2{}, Vector4(), 1.0f);
        figure->Moves = "people";
        // The number is the index of the limb that carries this one, -1 for none; the point is
        // where it turns. So the arm hangs on the body at 10,8.
        figure->Limbs = {{"body", -1, {5, 0}}, {"right", 0, {10, 8}}};
        // Corners 0 to 3 are the body and 4 to 7 the arm, both in the order upper left, upper
        // right, lower left, lower right. The tests rely on these indices.
        engine::Sprite::Geometry mesh{
            .Vertices = {{0, 10}, {10, 10}, {0, 0}, {10, 0}, {10, 12}, {18, 12}, {10, 8}, {18, 8}}};
        mesh.Uv.resize(8);
        mesh.Triangles = {0, 1, 2, 2, 1, 3, 4, 5, 6, 6, 5, 7};
        figure->SetMesh(mesh);
        return figure;
    }
    // Where the living image would draw the corners of its sprite.
    std::vector<Vector2> Corners(LivingFigure& living) {
        engine::Mesh mesh;
        for (const Vector2 corner : living.Get<engine::Image>()->Sprite()->Mesh().Vertices)
            mesh.AddVertex(corner, {}, {});
        living.Modify(mesh);
        std::vector<Vector2> corners;
        for (const engine::Vertex& vertex : mesh.Vertices()) corners.push_back(vertex.Position.XY());
        return corners;
    }
    // In degrees; a level edge pointing right gives 0.
    static float Angle(Vector2 way) { return std::atan2(way.y, way.x) * 57.29578f; }
};

TEST_F(LivingFigureTest, AnArmTurnsAtTheShoulderThatItsBodyCarries) {
    auto& image = Make<engine::Image>("Art size=20,20\n    : Image");
    LivingFigure& living = LivingFigure::Of(image);
    living.Play("windup", 1);  // asked for before the figure is there
    image.SetSprite(MakeFigure());
    RunFrames(10);
    EXPECT_EQ(living.Move(), "windup");

    const std::vector<Vector2> now = Corners(living);
    // Both lower edges are level at rest. The arm must turn at least 20 degrees beyond the lean it
    // gets from the body.
    const float lean = Angle(now[3] - now[2]), raised = Angle(now[7] - now[6]);
    EXPECT_GT(lean, 3);
    EXPECT_GT(raised, lean + 20);
    // At rest the shoulder is 8 units up the 10 units of the body's right edge, hence 0.8 of the
    // way from corner 3 to corner 1.
    const Vector2 shoulder = now[3] + (now[1] - now[3]) * 0.8f;
    EXPECT_NEAR(Distance(now[6], shoulder), 0, 0.01f);
}

TEST_F(LivingFigureTest, AStrikeEndsInTheIdleMoveAndAWholePictureStaysStill) {
    auto& image = Make<engine::Image>("Art size=20,20\n    : Image");
    image.SetSprite(MakeFigure());
    LivingFigure& living = LivingFigure::Of(image);
    RunFrames();
    living.Play("strike");
    RunFrames(10);
    EXPECT_EQ(living.Move(), "strike");
    // A name without a move must do no lasting harm: the figure still finds its way to idle.
    living.Play("no such move");
    RunFrames(60);
    EXPECT_EQ(living.Move(), "idle");

    const auto whole = std::make_shared<engine::Sprite>(engine::Texture::White(), Rect{0, 0, 1, 1});
    image.SetSprite(whole);
    RunFrames(5);
    EXPECT_EQ(living.Move(), "");
    EXPECT_EQ(Corners(living), whole->Mesh().Vertices);
}

}  // namespace
}  // namespace morvik
