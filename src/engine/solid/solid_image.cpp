#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <utility>
#include <vector>

#include "engine/device/device.h"
#include "engine/drawing/gl_device.h"
#include "engine/drawing/renderer.h"
#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/solid/solid.h"

namespace morvik::engine {

namespace {

std::vector<Camera*> Cameras;     // active, the first one shows
std::vector<SolidImage*> Images;  // active

// The camera's place without its scale.
Matrix ViewOf(const Camera& camera) {
    Matrix place = camera.Transform().LocalToWorld();
    place.X = Normalized(place.X);
    place.Y = Normalized(place.Y);
    place.Z = Normalized(place.Z);
    return place.Inverse();
}

// Half the height of what is seen at a distance of 1.
float SpreadOf(const Camera& camera) { return std::tan(camera.FieldOfView * std::numbers::pi_v<float> / 360); }

std::array<Vector4, 4> ProjectionOf(const Camera& camera) {
    const Matrix view = ViewOf(camera);
    const float y = 1 / SpreadOf(camera), x = y / camera.Aspect();
    const float depth = camera.Far - camera.Near;
    const auto project = [&](Vector3 v, float w) {
        const float z = v.z * (camera.Far + camera.Near) / depth - w * 2 * camera.Far * camera.Near / depth;
        return Vector4{v.x * x, v.y * y, z, v.z};
    };
    return {project(view.X, 0), project(view.Y, 0), project(view.Z, 0), project(view.Origin, 1)};
}

void DrawScene(GlDevice& device) {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    device.Clear(camera->Background);
    static const auto plain = std::make_shared<Material>("solid");

    // Bodies of one look at once.
    std::map<std::pair<const Material*, BodyShape>, std::vector<SolidBody>> bodies;
    for (const SolidImage* image : Images) {
        const Matrix& place = image->Transform().LocalToWorld();
        const Material* material = image->Material ? image->Material.get() : plain.get();
        bodies[{material, image->Shape}].push_back(
            {place.X, place.Y, place.Z, place.Origin, image->Size, image->Color});
    }
    const std::array<Vector4, 4> projection = ProjectionOf(*camera);
    for (const auto& [look, group] : bodies) {
        device.DrawSolids(group, look.second == BodyShape::Capsule, *look.first, projection);
    }
}

}  // namespace

COMPONENT_FIELDS(Camera) = {FIELD(FieldOfView), FIELD(Near), FIELD(Far), FIELD(Background)};

Camera* Camera::Main() { return Cameras.empty() ? nullptr : Cameras.front(); }

void Camera::OnEnabled() {
    Cameras.push_back(this);
    Renderer::Current().SetBackdrop(DrawScene);
}

void Camera::OnDisabled() {
    std::erase(Cameras, this);
    if (Cameras.empty()) Renderer::Current().SetBackdrop(nullptr);
}

float Camera::Aspect() const {
    const Vector2 screen = Device::Current().ScreenSize;
    return screen.x / screen.y;
}

Vector2 Camera::WorldToScreen(Vector3 point) const {
    const Vector3 seen = ViewOf(*this).Point(point);
    if (seen.z < Near) return {-1e6f, -1e6f};
    const float height = seen.z * SpreadOf(*this);
    return (Vector2{seen.x / (height * Aspect()), seen.y / height} + Vector2{1, 1}) * 0.5f *
           Device::Current().ScreenSize;
}

Vector3 Camera::ScreenToWorld(Vector2 point, float distance) const {
    const Vector2 share = point / Device::Current().ScreenSize * 2 - Vector2{1, 1};
    const float height = distance * SpreadOf(*this);
    return ViewOf(*this).Inverse().Point({share.x * height * Aspect(), share.y * height, distance});
}

COMPONENT_FIELDS(SolidImage) = {FIELD(Shape), FIELD(Size), FIELD(Color), FIELD(Material)};

void SolidImage::OnEnabled() { Images.push_back(this); }

void SolidImage::OnDisabled() { std::erase(Images, this); }

void RegisterSolidTypes() {
    ComponentType::Register<Camera>();
    ComponentType::Register<SolidImage>();
    ComponentType::Register<Collider>();
}

}  // namespace morvik::engine
