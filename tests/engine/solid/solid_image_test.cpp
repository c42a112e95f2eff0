/*
 * Draws solid bodies through a camera and looks at single pixels of the picture, then checks that
 * the camera's two conversions between screen and world undo each other. The fixture sets the
 * screen size before it creates the camera, whose blue background shows wherever nothing is drawn.
 */
#include "engine/solid/solid.h"
#include "tests/engine/drawing/drawing_test.h"

namespace morvik::engine {
namespace {

class SolidImageTest : public DrawingTest {
protected:
    SolidImageTest() {
        Device::Current().ScreenSize = {Side, Side};
        _camera = &Object::Create("Camera").Add<Camera>();
        _camera->Background = Blue;
    }
    static SolidImage& AddBody(Vector3 place, Color color) {
        Object& object = Object::Create("body");
        object.Transform().SetLocalPosition(place);
        SolidImage& image = object.Add<SolidImage>();
        image.Color = color;
        return image;
    }
    Camera* _camera;
};

TEST_F(SolidImageTest, ShowsWhatIsNearestBehindTheCanvases) {
    AddBody({0, 0, 5}, Red);
    AddBody({1, 0, 8}, Green).Shape = BodyShape::Capsule;
    const Picture picture = Draw();
    // The capsule's visible part is found by projecting a point right of its middle, at x = 1.2,
    // since the nearer box covers some of it.
    const Vector2 far = _camera->WorldToScreen({1.2f, 0, 8});
    EXPECT_GT(picture.At(32, 32).r, 100);
    EXPECT_GT(picture.At(37, 32).r, 100) << "before the capsule, which is drawn later";
    EXPECT_GT(picture.At(static_cast<int32_t>(far.x), static_cast<int32_t>(far.y)).g, 100);
    EXPECT_EQ(picture.At(2, 2), Blue);
    // The corner pixel was background a moment ago; the canvas image now covers it.
    AddImage({0, 0, 64, 64}, Red).Owner().Transform().SetLocalScale(100);
    EXPECT_EQ(Draw().At(2, 2), Red);
}

TEST_F(SolidImageTest, PointsFindTheirWayToTheScreenAndBack) {
    _camera->Transform().SetLocalPosition({1, 2, 3});
    _camera->Transform().SetLocalRotation({20, 30, 0});
    // The pixel alone gives only a ray, so the depth of 7 picks the point on it.
    const Vector3 point = _camera->ScreenToWorld({10, 50}, 7);
    const Vector2 back = _camera->WorldToScreen(point);
    EXPECT_NEAR(back.x, 10, 0.01);
    EXPECT_NEAR(back.y, 50, 0.01);
    // The point lies 13 behind the camera along z. It must land far off the screen, not mirrored
    // onto it.
    EXPECT_LT(_camera->WorldToScreen({1, 2, -10}).x, -1000) << "behind the camera";
}

}  // namespace
}  // namespace morvik::engine
