/*
 * Gives the island's surroundings their sound and motion, and trims graphics that lie behind it.
 * Sound and parallax measure from the middle of the screen frame by frame, so they follow the
 * camera without being told that it moved. Waterfall and water run on the clock instead, and
 * UnderIsland rebuilds a quad's mesh whenever Modify is called.
 */
#include "screens/base/view/surroundings.h"

#include <algorithm>
#include <cmath>

#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"

namespace morvik {

COMPONENT_FIELDS(BaseSound) = {FIELD(_sound), FIELD(_maxVolume)};
COMPONENT_FIELDS(BaseParallax) = {FIELD(_parallaxFactor)};
COMPONENT_FIELDS(WaterfallScroller) = {FIELD(_scrollSpeed), FIELD(_water)};
COMPONENT_FIELDS(UnderIsland) = {};
COMPONENT_FIELDS(WaterArea) = {};

namespace {
Vector2 MiddleOfScreen() { return engine::Device::Current().ScreenSize / 2; }
}  // namespace

float BaseSound::Loudness(float distance, float zoom) {
    // Full up to 200 pixels and silent from 1000 on. At 600 the nearness is (1000 - 600) / 800 =
    // 0.5, which zoom 0 halves to 0.25 and zoom 1 leaves at 0.5.
    const float nearness = std::clamp((OuterDistance - distance) / (OuterDistance - InnerDistance), 0.0f, 1.0f);
    return nearness * (0.5f * zoom + 0.5f);
}

void BaseSound::OnEnabled() { _zoomGestureHandler = Owner().GetInAncestors<ZoomGestureHandler>(); }

void BaseSound::OnDisabled() {
    if (ZorAudio::IsAlive()) ZorAudioUtils::Stop(_playResult);
    _playResult = nullptr;
    _currentVolume = 0;
}

void BaseSound::OnFrame() {
    constexpr float VolumeStep = 0.01f;
    const float distance = Distance(Transform().Position().XY(), MiddleOfScreen());
    const float targetVolume = _maxVolume * Loudness(distance, _zoomGestureHandler->CurrentScale());
    // One that was asked for before it was loaded begins once it can.
    if (_playResult && !_playResult->Playing() && ZorAudio::ContainsGroup(_sound)) {
        _playResult = nullptr;
        _currentVolume = 0;
    }
    if (!_playResult && targetVolume > 0 && ZorAudio::IsReady) _playResult = ZorAudio::PlaySound(_sound);
    if (!_playResult) return;
    // At most 0.01 a frame, so a rise from silence to 1 takes about 100 frames. A target of 0
    // fades the sound out but does not stop it.
    _currentVolume += std::clamp(targetVolume - _currentVolume, -VolumeStep, VolumeStep);
    _playResult->AdjustVolume(_currentVolume);
}

void BaseParallax::OnFrame() {
    const engine::Transform& ground = Owner().Parent()->Transform();
    // Counted from the ground's lower left corner: 500 units to the right of it and a factor of
    // 0.1 give an x of 50.
    Transform().SetAnchoredPosition((ground.ToLocal(MiddleOfScreen()).XY() - ground.Rect().Min()) * _parallaxFactor);
}

void WaterfallScroller::OnFrame() {
    engine::Transform& water = _water->Transform();
    const float lowest = Transform().Size().y - water.Size().y;
    const Vector2 moved = water.AnchoredPosition() + Vector2{0, _scrollSpeed * Clock::Current().DeltaTime()};
    // The overshoot is kept so that the wrap does not jerk: with heights of 300 and 500 lowest is
    // -200, and -201 becomes -1.
    water.SetAnchoredPosition({moved.x, moved.y <= lowest ? moved.y - lowest : moved.y});
}

void UnderIsland::Modify(engine::Mesh& mesh) {
    if (mesh.VertexCount() != 4) return;
    // Copied, since Clear empties the mesh while uvAt and add still need the corners.
    const engine::Vertex upperRight = mesh.Vertices()[1], lowerLeft = mesh.Vertices()[2];
    const Vector2 min = lowerLeft.Position.XY(), max = upperRight.Position.XY();
    const Vector2 uvMin{lowerLeft.Uv[0].x, lowerLeft.Uv[0].y}, uvMax{upperRight.Uv[0].x, upperRight.Uv[0].y};
    const auto uvAt = [&](Vector2 point) { return uvMin + (uvMax - uvMin) * ((point - min) / (max - min)); };
    const auto add = [&](Vector2 from, Vector2 to) {
        mesh.AddQuad(Rect::FromMinMax(from, to), Rect::FromMinMax(uvAt(from), uvAt(to)), lowerLeft.Tint);
    };
    mesh.Clear();
    // One strip below, two beside each hidden part and one above make ten quads. Nothing is
    // clamped, so the quad must reach at least from (-1310, -1290) to (1390, 1390), or strips turn
    // inside out.
    add(min, {max.x, Hidden[0].YMin()});
    for (const Rect& part : Hidden) {
        add({min.x, part.YMin()}, {part.XMin(), part.YMax()});
        add({part.XMax(), part.YMin()}, {max.x, part.YMax()});
    }
    add({min.x, std::end(Hidden)[-1].YMax()}, max);
}

void WaterArea::OnFrame() {
    constexpr double Period = 600;  // keeps the shader's floats exact enough
    DrawingMaterial()->SetFloat("_Time", static_cast<float>(std::fmod(Clock::Current().UnscaledTime(), Period)));
}

}  // namespace morvik
