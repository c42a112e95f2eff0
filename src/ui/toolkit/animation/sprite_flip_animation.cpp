/*
 * Advances a position counted in frames by unscaled time and shows the picture it falls on, either
 * wrapping round or stopping at the end. Restart sets the position and the loop count back. The
 * component that displays the picture is looked up on first need and then kept.
 */
#include "ui/toolkit/animation/sprite_flip_animation.h"

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/graphics/canvas_sprite.h"
#include "ui/toolkit/graphics/lightweight_image.h"

namespace morvik {

COMPONENT_FIELDS(SpriteFlipAnimation) = {FIELD(_looped), FIELD(_fixedLoops), FIELD(_framesPerSecond), FIELD(_frames)};

void SpriteFlipAnimation::Restart(float timeOffset) {
    _loopCount = 0;
    // A negative offset counts as 0; 0.5 s at 30 frames a second starts at frame 15.
    _frameTime = std::max(timeOffset, 0.0f) * static_cast<float>(_framesPerSecond);
    FindImage();
}

void SpriteFlipAnimation::FindImage() {
    if (_image || _lightweightImage) return;
    _image = Get<CanvasSprite>();
    _lightweightImage = Get<LightweightImage>();
    const bool empty = _lightweightImage ? !_lightweightImage->Sprite() : !_image->Sprite();
    // A picture that is already set stays until the first OnFrame replaces it.
    if (empty && !_frames.empty()) Show(_frames.front());
}

void SpriteFlipAnimation::Show(const std::shared_ptr<engine::Sprite>& frame) {
    if (_lightweightImage) {
        _lightweightImage->SetSprite(frame);
    } else {
        _image->SetSprite(frame);
    }
}

void SpriteFlipAnimation::OnFrame() {
    const auto loopsAreOver = [this] { return _looped && _fixedLoops > 0 && _loopCount >= _fixedLoops; };
    if (_frames.empty() || loopsAreOver()) return;
    FindImage();
    _frameTime += Clock::Current().UnscaledDeltaTime() * static_cast<float>(_framesPerSecond);

    const auto count = static_cast<int32_t>(_frames.size());
    if (_looped) {
        // With 10 frames, a position of 23.5 makes 2 loops and leaves 3.5, which shows frame 3.
        const int32_t loops = static_cast<int32_t>(std::floor(_frameTime)) / count;
        if (_fixedLoops > 0) _loopCount += loops;
        // Leaves before a new picture is set, so the last one shown stays.
        if (loopsAreOver()) return;
        _frameTime -= static_cast<float>(loops * count);
        // Negative positions come from a negative frame rate, which plays backwards: -0.5 of 10
        // frames becomes 9.5.
        if (_frameTime < 0) _frameTime += static_cast<float>(count);
    } else {
        _frameTime = std::clamp(_frameTime, 0.0f, static_cast<float>(count - 1));
    }
    // Adding the count to a tiny negative position can round to the count itself, one past the
    // end.
    Show(_frames[std::min(static_cast<int32_t>(_frameTime), count - 1)]);
}

}  // namespace morvik
