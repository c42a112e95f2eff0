/*
 * Draws the cloud cover over the base and moves the small figures that walk in it. The fog turns a
 * section's polygon into a blurred mask texture, which is then laid over a grid of clouds. Each
 * figure follows its nodes segment by segment, and its heading picks the frames to play. Init must
 * supply those frames before a figure moves or can be tapped.
 */
#include "screens/base/view/ambience.h"

#include <cmath>

#include "core/support/clock.h"
#include "core/support/geometry/screen_math.h"
#include "core/support/logging.h"
#include "engine/drawing/render_target.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/animation/sprite_flip_animation.h"
#include "ui/toolkit/graphics/cloud_grid.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(BaseFog) = {FIELD(_maskMaterial), FIELD(_blurMaterial)};
COMPONENT_FIELDS(LittlePeople) = {FIELD(_walkingSpeed), FIELD(_showAtStrongholdLevel), FIELD(_pathNodes),
                                  FIELD(_animation)};

void BaseFog::SetPoints(const BaseSectionData& section) {
    constexpr int32_t MaskSize = 256;
    // This is 1/2304 of the texture, a ninth of one mask pixel, given in texture coordinates.
    constexpr float BlurOffset = 1.0f / (9 * MaskSize);

    std::vector<int32_t> triangles;
    if (!ScreenMath::TriangulatePolygon(section.FogPoints, triangles))
        Logging::LogWarning("Couldn't triangulate locked section mask!");
    engine::Mesh clear;
    // Points become fractions of the rectangle: (300, 150) in a 600 by 600 rectangle gives (0.5,
    // 0.25).
    for (const Vector2 point : section.FogPoints) clear.AddVertex(point / Transform().Size(), Color::White, {});
    for (size_t i = 0; i + 2 < triangles.size(); i += 3)
        clear.AddTriangle(triangles[i], triangles[i + 1], triangles[i + 2]);

    // The target is made once and cleared on later calls, so a new section replaces the old shape.
    if (!_mask) _mask = std::make_shared<engine::RenderTarget>(MaskSize, MaskSize);
    _mask->Clear(Color::Black);
    _mask->Draw(clear, *_maskMaterial);

    // A target can't be read while it is drawn to, so the sideways pass goes into a second one and
    // the upright pass comes back. The offsets are set on a copy, which leaves the shared material
    // as it was.
    const auto halfway = std::make_shared<engine::RenderTarget>(MaskSize, MaskSize);
    const auto blur = _blurMaterial->Copy();
    blur->SetVector("_Offset", {BlurOffset, 0});
    halfway->Copy(_mask, *blur);
    blur->SetVector("_Offset", {0, BlurOffset});
    _mask->Copy(halfway, *blur);
    SetTexture(_mask);
}

void BaseFog::FillMesh(engine::Mesh& mesh) { AddCloudGrid(mesh, Transform().Rect(), {0, 0, 1, 1}, 22, 27); }

void LittlePeople::Init(const BaseClientConfiguration& looks) {
    // A segment needs two nodes. With fewer, size() - 2 and the node after _currentPath would be
    // out of range.
    GLH::Assert(_pathNodes.size() >= 2);
    _littlePeopleData = looks.LittlePeopleData;
    FaceSegment();
}

// Steep directions count as straight up or down, flat ones as sideways, the rest as diagonal. (10,
// 40) gives Up, as 10 is at most 18, while (30, 40) gives UpRight. A zero vector gives Up.
LittlePersonState LittlePeople::Facing(Vector2 direction) {
    using enum LittlePersonState;
    const float across = std::abs(direction.x), along = std::abs(direction.y);
    if (across <= 0.45f * along) return direction.y < 0 ? Down : Up;
    if (along < 0.25f * across) return direction.x < 0 ? Left : Right;
    if (direction.y < 0) return direction.x < 0 ? DownLeft : DownRight;
    return direction.x < 0 ? UpLeft : UpRight;
}

void LittlePeople::FaceSegment() {
    const Vector2 forward = _pathNodes[_currentPath + 1] - _pathNodes[_currentPath];
    _animation->SetFrames(_littlePeopleData.at(Facing(_returning ? -forward : forward)));
}

void LittlePeople::OnPointerClick(engine::PointerEvent&) {
    if (_wavingLeft > 0) return;
    _wavingLeft = WavingDuration;
    _animation->SetFrames(_littlePeopleData.at(LittlePersonState::Waving));
}

void LittlePeople::OnFrame() {
    if (_littlePeopleData.empty()) return;
    const float seconds = Clock::Current().DeltaTime();
    // Waving holds the figure in place but keeps _walked, so it goes on from the same spot.
    if (_wavingLeft > 0) {
        _wavingLeft -= seconds;
        if (_wavingLeft <= 0) FaceSegment();
        return;
    }
    _walked += _walkingSpeed * seconds;
    if (_walked >= Distance(_pathNodes[_currentPath], _pathNodes[_currentPath + 1])) {
        _walked = 0;
        // At either end only the direction flips and the segment stays. With three nodes the
        // segments run 0, 1, 1, 0, 0, 1.
        if (_currentPath == (_returning ? 0 : _pathNodes.size() - 2)) {
            _returning = !_returning;
        } else {
            _returning ? _currentPath-- : _currentPath++;
        }
        FaceSegment();
    }
    Vector2 from = _pathNodes[_currentPath], to = _pathNodes[_currentPath + 1];
    if (_returning) std::swap(from, to);
    Transform().SetLocalPosition(from + Normalized(to - from) * _walked);
}

}  // namespace morvik
