#pragma once

#include <memory>
#include <vector>

#include "ui/toolkit/animation/animation_element.h"

namespace morvik {

class CanvasSprite;
class LightweightImage;
namespace engine {
class Sprite;
}

// Shows pictures one after another, in real time, on its object's LightweightImage or else its CanvasSprite.
class SpriteFlipAnimation : public AnimationElement {
public:
    using Frames = std::vector<std::shared_ptr<engine::Sprite>>;

    void Init(const AnimationProperties&, float timeOffset) override { Restart(timeOffset); }
    void Restart(float timeOffset);
    void SetFrames(Frames frames) { _frames = std::move(frames); }

    void OnFrame() override;

private:
    void FindImage();
    void Show(const std::shared_ptr<engine::Sprite>& frame);

    bool _looped = false;
    int32_t _fixedLoops = 0;  // 0: without end
    int32_t _framesPerSecond = 30;
    Frames _frames;

    engine::Handle<CanvasSprite> _image;
    engine::Handle<LightweightImage> _lightweightImage;
    float _frameTime = 0;  // in frames
    int32_t _loopCount = 0;

    COMPONENT(SpriteFlipAnimation, AnimationElement)
};

}  // namespace morvik
