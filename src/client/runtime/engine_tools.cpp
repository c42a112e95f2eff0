/*
 * Gathers helpers around the engine: hidden objects that outlive scenes, a cache of sprite
 * geometry, and routines that delay an action or run without frames. Sprite data is built at the
 * first request for an instance id; its UV map is worked out at once, its convex hull only when
 * asked for.
 */
#include "client/runtime/engine_tools.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <map>

#include "core/support/clock.h"
#include "engine/device/engine_log.h"
#include "engine/scene/scenes.h"

namespace morvik {

engine::Object& EngineTools::MakeHiddenObject(const std::string& name) {
    engine::Object& object = engine::Object::Create(name);
    object.SetActive(false);
    engine::Scenes::KeepAlive(object);
    return object;
}

// ---- sprites ----

namespace {

std::map<int32_t, EngineTools::SpriteData>& SpriteGeometries() {
    // A std::map leaves its elements in place when others are added, so references from
    // GetSpriteData last until ClearSpriteData.
    static std::map<int32_t, EngineTools::SpriteData> geometries;
    return geometries;
}

bool AboutEqual(float a, float b) {
    // The tolerance is a millionth of the larger value. The tiny floor is for two zeros, which the
    // strict comparison would otherwise call different.
    return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), FLT_TRUE_MIN * 8);
}

}  // namespace

const EngineTools::SpriteData& EngineTools::GetSpriteData(const engine::Sprite& sprite) {
    // The sprite is read only when its id is absent; a mesh changed later under the same id shows
    // after ClearSpriteData.
    return SpriteGeometries().try_emplace(sprite.InstanceId(), sprite).first->second;
}

void EngineTools::ClearSpriteData() { SpriteGeometries().clear(); }

EngineTools::SpriteData::SpriteData(const engine::Sprite& sprite) {
    const engine::Sprite::Geometry& mesh = sprite.Mesh();
    const size_t vertices = mesh.Vertices.size(), uvs = mesh.Uv.size();
    if (vertices != uvs) {
        engine::EngineLog::Write(LogKind::Error, "Sprite " + sprite.Name() + " has different vertex and uv counts: " +
                                                     std::to_string(vertices) + "/" + std::to_string(uvs));
    }
    if (vertices == 0) engine::EngineLog::Write(LogKind::Warning, "Sprite " + sprite.Name() + " has no vertices!");
    // Leaves all arrays empty, so that FindUvMap can count on a first vertex and a UV for each
    // vertex.
    if (vertices == 0 || vertices != uvs) return;
    Vertices = mesh.Vertices;
    UV = mesh.Uv;
    Triangles = mesh.Triangles;
    FindUvMap();
}

void EngineTools::SpriteData::FindUvMap() {
    const Vector2 first = Vertices[0];
    for (size_t k = 1; k < Vertices.size(); k++) {
        // The scale divides by the distance on both axes, so the vertex must differ from the first
        // in x and in y. From (0, 0) with UV (0.25, 0.5) to (2, 4) with UV (0.75, 1) the scale is
        // (0.25, 0.125) and the offset (0.25, 0.5).
        if (AboutEqual(Vertices[k].x, first.x) || AboutEqual(Vertices[k].y, first.y)) continue;
        UVScale = (UV[k] - UV[0]) / (Vertices[k] - first);
        UVOffset = UV[0] - first * UVScale;
        return;
    }
}

const std::vector<Vector2>& EngineTools::SpriteData::ConvexHullLeft() const {
    FindConvexHull();
    return _convexHullLeft;
}

const std::vector<Vector2>& EngineTools::SpriteData::ConvexHullRight() const {
    FindConvexHull();
    return _convexHullRight;
}

void EngineTools::SpriteData::FindConvexHull() const {
    if (!_convexHullLeft.empty() || Vertices.empty()) return;
    std::vector<Vector2> points = Vertices;
    std::sort(points.begin(), points.end(), [](Vector2 a, Vector2 b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    // Builds one side of the hull, dropping the last point while it lies inside or on the line
    // from its predecessor to the new one. Going down in y yields the left side, going up the
    // right.
    const auto chain = [](auto from, auto to) {
        std::vector<Vector2> hull;
        for (; from != to; ++from) {
            while (hull.size() >= 2 && IsInside(hull[hull.size() - 2], hull.back(), *from)) hull.pop_back();
            hull.push_back(*from);
        }
        return hull;
    };
    _convexHullLeft = chain(points.rbegin(), points.rend());
    _convexHullRight = chain(points.begin(), points.end());
    // Turned round so that both halves run from the highest point to the lowest; they share these
    // two ends.
    std::reverse(_convexHullRight.begin(), _convexHullRight.end());
}

// ---- routines ----

Routine EngineTools::DelayedActionRoutine(std::function<void()> action) {
    co_yield NextFrame{};
    action();
}

Routine EngineTools::DelayedActionRoutine(float delayInSeconds, std::function<void()> action) {
    // Cut to whole milliseconds: 0.0166 seconds wait 16.
    const int64_t due = Clock::Current().MonotonicMillis() + static_cast<int64_t>(double{delayInSeconds} * 1000);
    while (Clock::Current().MonotonicMillis() < due) co_yield NextFrame{};
    action();
}

namespace {

// False when something was yielded that only a frame could answer.
bool RunToEnd(Routine& routine) {
    while (routine.Advance()) {
        Yielded value = routine.TakeYielded();
        // Goes on without waiting for a frame, so a routine that yields until a time is reached
        // holds the caller until then.
        if (std::holds_alternative<NextFrame>(value)) continue;
        auto* nested = std::get_if<std::unique_ptr<Routine>>(&value);
        if (!nested || !RunToEnd(**nested)) return false;
    }
    return true;
}

}  // namespace

void BehaviourExtension::SynchronousTask(Routine routine) { RunToEnd(routine); }

}  // namespace morvik
