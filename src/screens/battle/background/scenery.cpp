/*
 * Builds the meshes of the layers behind a battle. Setters store a value and mark what has to be
 * rebuilt; the geometry is worked out in FillMesh, from the widened rectangle and the current
 * picture, phase or colour. The ground moves when its phase is set from outside, while the fog
 * advances its own phases each frame.
 */
#include "screens/battle/background/scenery.h"

#include <algorithm>
#include <cmath>

#include "core/support/clock.h"
#include "engine/scene/field_types.h"

namespace morvik {

namespace {

constexpr float SceneryMargin = 24;

Rect Widened(Rect rect) { return {rect.X - SceneryMargin, rect.Y, rect.Width + 2 * SceneryMargin, rect.Height}; }
// Rounds down, so negative values wrap too: -0.25 gives 0.75, and a fog speed may be negative.
float Fraction(float value) { return value - std::floor(value); }

// Top left, top right, bottom left, bottom right.
std::array<Vector2, 4> CornersOf(Rect rect) {
    const float right = rect.X + rect.Width, top = rect.Y + rect.Height;
    return {{{rect.X, top}, {right, top}, {rect.X, rect.Y}, {right, rect.Y}}};
}

// Without its outermost pixels, which blend with what lies beside the picture on its page.
Rect InnerUv(const engine::Sprite& sprite) {
    const Rect uv = sprite.UvRect();
    const float dx = uv.Width / sprite.Size().x, dy = uv.Height / sprite.Size().y;
    return {uv.X + dx, uv.Y + dy, uv.Width - 2 * dx, uv.Height - 2 * dy};
}

}  // namespace

COMPONENT_FIELDS(BattleGround) = {};

// DrawingTexture follows the picture, so the material is marked as well; a new phase changes the
// mesh alone.
void BattleGround::SetImage(SpriteRef image) {
    _image = std::move(image);
    MarkMeshDirty();
    MarkMaterialDirty();
}

void BattleGround::SetPhase(float phase) {
    _phase = phase;
    MarkMeshDirty();
}

float BattleGround::PictureHeight() const {
    return _image ? _image->Size().y * Transform().Size().x / _image->Size().x : 0;
}

void BattleGround::FillMesh(engine::Mesh& mesh) {
    const float height = PictureHeight();
    // Also keeps the loop below finite: with a height of 0, y would never reach the top.
    if (height < 1) return;
    const Rect area = Widened(Transform().Rect()), uv = InnerUv(*_image);
    const float top = area.Y + area.Height;
    for (float y = area.Y - Fraction(_phase) * height; y < top; y += height) {
        // Cuts the topmost picture instead of squashing it. With height 200, phase 1.25 and an
        // area from 0 to 500, pictures start at -50, 150 and 350, and the last shows 150 / 200 =
        // 0.75 of itself.
        const float shown = std::min(1.0f, (top - y) / height);
        mesh.AddQuad({area.X, y, area.Width, height * shown}, {uv.X, uv.Y, uv.Width, uv.Height * shown},
                     Color32(Color()));
    }
}

COMPONENT_FIELDS(BattleSky) = {};

void BattleSky::SetSkyline(SpriteRef skyline) {
    _skyline = std::move(skyline);
    MarkMeshDirty();
    MarkMaterialDirty();
}

void BattleSky::FillMesh(engine::Mesh& mesh) {
    if (_skyline)
        AddCurvedQuad(mesh, CornersOf(Widened(Transform().Rect())), CornersOf(InnerUv(*_skyline)), {2, 0, 1, 1, 3, 2},
                      Color(), {0, 1, false}, {2, 3, true});
}

COMPONENT_FIELDS(BattleHorizon) = {};

void BattleHorizon::FillMesh(engine::Mesh& mesh) {
    const Rect area = Widened(Transform().Rect());
    // The clear end keeps the same hue, so only the opacity changes. Two quads are needed because
    // the colour peaks in the middle, where both have their full edge.
    const morvik::Color full = Color(), none = full.WithAlpha(0);
    const float half = area.Height / 2;
    AddCurvedQuad(mesh, CornersOf({area.X, area.Y, area.Width, half}), {}, {0, 2, 3, 3, 1, 0},
                  CornerColors{full, full, none, none}, {0, 1, true}, {2, 3, true});
    AddCurvedQuad(mesh, CornersOf({area.X, area.Y + half, area.Width, half}), {}, {0, 2, 3, 3, 1, 0},
                  CornerColors{none, none, full, full}, {0, 1, true}, {2, 3, true});
}

COMPONENT_FIELDS(BattleFog) = {
    FIELD(_image),
    FIELD(_speed1),
    FIELD(_speed2),
};

void BattleFog::OnFrame() {
    _phase1 = Fraction(_phase1 + _speed1 * Clock::Current().UnscaledDeltaTime());
    _phase2 = Fraction(_phase2 + _speed2 * Clock::Current().UnscaledDeltaTime());
    MarkMeshDirty();
}

void BattleFog::FillMesh(engine::Mesh& mesh) {
    if (!_image) return;
    const Rect area = Widened(Transform().Rect());
    const float step = area.Width / 3;
    for (const auto& [phase, y] : {std::pair(_phase1, area.Y), std::pair(_phase2, area.Y + area.Height / 4)}) {
        // Clouds are two steps wide and start one step apart, so they overlap by half. Width 900
        // and phase 0.5 give starts at -450, -150, 150, 450 and 750. The row repeats every step,
        // which hides the wrap of the phase from 1 to 0.
        for (float x = area.X + (phase - 2) * step; x < area.X + area.Width; x += step) {
            mesh.AddQuad({x, y, 2 * step, area.Height * 0.75f}, _image->UvRect(), Color32(Color()));
        }
    }
}

}  // namespace morvik
