/*
 * Keeps lists of the active cameras, images and models, and draws them in perspective as the
 * renderer's backdrop. Enabling a camera installs SolidScene::Draw, which takes the first camera,
 * gathers the bodies into groups of one material and shape, and hands the groups to the device.
 * Models work out the places of their parts once, on creation, and join a picture only if their
 * bounding sphere may be in sight.
 */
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

// In the order of enabling; when the first is disabled, the next one shows.
std::vector<Camera*> Cameras;     // active, the first one shows
std::vector<SolidImage*> Images;  // active
std::vector<SolidModel*> Models;  // active

// The camera's place without its scale.
Matrix ViewOf(const Camera& camera) {
    // Axes of length 1 keep a scaled camera from stretching the picture; the inverse takes world
    // points to the camera's space, z forward.
    Matrix place = camera.Transform().LocalToWorld();
    place.X = Normalized(place.X);
    place.Y = Normalized(place.Y);
    place.Z = Normalized(place.Z);
    return place.Inverse();
}

// Half the height of what is seen at a distance of 1.
float SpreadOf(const Camera& camera) { return std::tan(camera.FieldOfView * std::numbers::pi_v<float> / 360); }

// Columns that take a world point to clip space: the fourth component is the depth, and after the
// division by it Near lands on -1 and Far on 1.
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

}  // namespace

// The bodies that a camera sees, sorted by their looks, so that those of one look are drawn at once.
class SolidScene {
public:
    explicit SolidScene(const Camera& camera)
        : _view(ViewOf(camera)),
          _eye(camera.Transform().Position()),
          _spread(Vector2{camera.Aspect(), 1} * SpreadOf(camera)) {
        for (const SolidImage* image : Images) {
            const Matrix& place = image->Transform().LocalToWorld();
            GroupOf(image->Material, image->Shape)
                .push_back({place.X, place.Y, place.Z, place.Origin, image->Size, image->Color});
        }
        for (const SolidModel* model : Models) Add(*model);
    }

    // Builds the scene afresh for each picture; without a camera the device is not even cleared.
    static void Draw(GlDevice& device) {
        const Camera* camera = Camera::Main();
        if (!camera) return;
        device.Clear(camera->Background);
        const std::array<Vector4, 4> projection = ProjectionOf(*camera);
        const SolidScene scene(*camera);
        // What can be seen through comes last.
        for (const bool translucent : {false, true}) {
            for (const auto& [look, group] : scene.Groups) {
                if ((look.first->GetFloat("_Translucent") > 0) != translucent) continue;
                device.DrawSolids(group, look.second == BodyShape::Capsule, *look.first, projection);
            }
        }
    }

    // The keys are bare pointers, so the scene must not outlive the components' materials.
    std::map<std::pair<const Material*, BodyShape>, std::vector<SolidBody>> Groups;

private:
    // The reference stays valid while other groups are added, as a map does not move its entries;
    // Add() holds two at once.
    std::vector<SolidBody>& GroupOf(const std::shared_ptr<Material>& material, BodyShape shape) {
        // One material for all bodies without their own, so that they share groups.
        static const auto plain = std::make_shared<Material>("solid");
        return Groups[{material ? material.get() : plain.get(), shape}];
    }

    // Tests a sphere generously against the four sides, but not against Near and Far. With 60
    // degrees, a reach of 1 at depth 10 passes while |y| < 1 + 11 * 0.577, about 7.35.
    bool Sees(Vector3 center, float reach) const {
        const Vector3 seen = _view.Point(center);
        const float depth = seen.z + reach;
        return std::abs(seen.x) - reach < depth * _spread.x && std::abs(seen.y) - reach < depth * _spread.y;
    }

    void Add(const SolidModel& model) {
        const Matrix& world = model.Transform().LocalToWorld();
        // The longest axis counts, so an uneven scale of {2, 1, 1} doubles the reach.
        const float scale =
            std::sqrt(std::max({SquaredLength(world.X), SquaredLength(world.Y), SquaredLength(world.Z)}));
        if (scale == 0 || !Sees(world.Origin, model._reach * scale)) return;

        // The outline is a thicker twin, pushed away from the eye and grown to match, so that only its rim shows.
        constexpr float Push = 4;  // in widths of the line
        // In the model's own units, since the matrix scales it again: 0.1 at scale 2 gives 0.05
        // here. A scale of 0 has returned above.
        const float width = model.Outline / scale;
        // A line of 0.1 at a distance of 8 gives 1 + 0.4 / 8 = 1.05, used for both the place and
        // the size.
        const float away = 1 + Push * model.Outline / Distance(_eye, world.Origin);
        const Color32 ink = model.OutlineColor;
        std::vector<SolidBody>& boxes = GroupOf(model.Material, BodyShape::Box);
        std::vector<SolidBody>& capsules = GroupOf(model.Material, BodyShape::Capsule);
        for (const SolidModel::PlacedPart& placed : model._placedParts) {
            // Index points into Parts, which must therefore not shrink after creation; size and
            // colour are read anew for each picture, the place is not.
            const SolidPart& part = model.Parts[placed.Index];
            const Matrix place = world * placed.Place;
            std::vector<SolidBody>& group = part.Shape == BodyShape::Box ? boxes : capsules;
            group.push_back({place.X, place.Y, place.Z, place.Origin, part.Size,
                             part.Tinted ? part.Color * model.Tint : part.Color});
            if (width == 0 || !part.Outlined) continue;
            group.push_back({place.X, place.Y, place.Z, Lerp(_eye, place.Origin, away),
                             (part.Size + Vector3{2, 2, 2} * width) * away, ink});
        }
    }

    Matrix _view;
    Vector3 _eye;
    Vector2 _spread;
};

// Counts outline twins as bodies of their own; 0 without a camera.
size_t CollectSolidBodies() {
    if (!Camera::Main()) return 0;
    const SolidScene scene(*Camera::Main());
    size_t count = 0;
    for (const auto& [look, group] : scene.Groups) count += group.size();
    return count;
}

COMPONENT_FIELDS(Camera) = {FIELD(FieldOfView), FIELD(Near), FIELD(Far), FIELD(Background)};

Camera* Camera::Main() { return Cameras.empty() ? nullptr : Cameras.front(); }

void Camera::OnEnabled() {
    Cameras.push_back(this);
    Renderer::Current().SetBackdrop(SolidScene::Draw);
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
    // Also for what lies closer than Near; with Near above 0 the divisions below do not meet a
    // depth of 0.
    if (seen.z < Near) return {-1e6f, -1e6f};
    const float height = seen.z * SpreadOf(*this);
    return (Vector2{seen.x / (height * Aspect()), seen.y / height} + Vector2{1, 1}) * 0.5f *
           Device::Current().ScreenSize;
}

// Undoes WorldToScreen(): the distance is the depth, not the length of the ray.
Vector3 Camera::ScreenToWorld(Vector2 point, float distance) const {
    const Vector2 share = point / Device::Current().ScreenSize * 2 - Vector2{1, 1};
    const float height = distance * SpreadOf(*this);
    return ViewOf(*this).Inverse().Point({share.x * height * Aspect(), share.y * height, distance});
}

COMPONENT_FIELDS(SolidImage) = {FIELD(Shape), FIELD(Size), FIELD(Color), FIELD(Material)};

void SolidImage::OnEnabled() { Images.push_back(this); }

void SolidImage::OnDisabled() { std::erase(Images, this); }

FIELD_STRUCT_FIELDS(SolidPart) = {FIELD(Shape), FIELD(Size),   FIELD(Position), FIELD(Rotation),
                                  FIELD(Color), FIELD(Tinted), FIELD(Mirrored), FIELD(Outlined)};
COMPONENT_FIELDS(SolidModel) = {FIELD(Parts), FIELD(Tint), FIELD(Outline), FIELD(OutlineColor), FIELD(Material)};

void SolidModel::OnCreated() {
    for (size_t i = 0; i < Parts.size(); i++) {
        const SolidPart& part = Parts[i];
        // Radius of a sphere around the origin that holds the part however it is turned: a unit
        // cube at {0, 2, 0} gives 2 + 0.87.
        _reach = std::max(_reach, Length(part.Position) + Length(part.Size) / 2);
        _placedParts.push_back({i, Matrix::Of(part.Position, part.Rotation, {1, 1, 1})});
        if (!part.Mirrored) continue;
        // The twin is turned, not scaled by -1: rotation {10, 20, 30} becomes {10, -20, -30},
        // which is enough because boxes and capsules are symmetric.
        _placedParts.push_back(
            {i, Matrix::Of(part.Position * Vector3{-1, 1, 1}, part.Rotation * Vector3{1, -1, -1}, {1, 1, 1})});
    }
}

void SolidModel::OnEnabled() { Models.push_back(this); }

void SolidModel::OnDisabled() { std::erase(Models, this); }

void RegisterSolidTypes() {
    ComponentType::Register<Camera>();
    ComponentType::Register<SolidImage>();
    ComponentType::Register<SolidModel>();
    ComponentType::Register<Collider>();
}

}  // namespace morvik::engine
