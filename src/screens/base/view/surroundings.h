#pragma once

#include <string>

#include "engine/drawing/image.h"
#include "ui/toolkit/audio/zor_play_result.h"

namespace morvik {

class ZoomGestureHandler;

// A sound that stands at a place of the island: it swells as the camera comes near and zooms in.
class BaseSound : public engine::Component {
public:
    static constexpr float InnerDistance = 200, OuterDistance = 1000;

    // The share of the full volume so many pixels from the screen's middle, at a zoom from 0 to 1.
    static float Loudness(float distance, float zoom);
    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string _sound;
    float _maxVolume = 1;

    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;
    ZorPlayResult _playResult;
    float _currentVolume = 0;

    COMPONENT(BaseSound, engine::Component)
};

// Follows the camera by a share of its way; a negative share makes it seem nearer than the ground.
class BaseParallax : public engine::Component {
public:
    void OnFrame() override;

private:
    float _parallaxFactor = 0;

    COMPONENT(BaseParallax, engine::Component)
};

// Slides a picture that is taller than itself down behind its mask, again and again.
class WaterfallScroller : public engine::Component {
public:
    void OnFrame() override;

private:
    float _scrollSpeed = -10;
    engine::Handle<engine::Object> _water;

    COMPONENT(WaterfallScroller, engine::Component)
};

// Leaves out of a graphic's one quad what the island hides. Sea and sky would each cost as much as the ground over
// them.
class UnderIsland : public engine::MeshEffect {
public:
    // There its picture is opaque, counted from its middle. The lowest part first, without gaps between them.
    static constexpr Rect Hidden[] = {
        {-1130, -1290, 2350, 300}, {-1310, -990, 2700, 1790}, {-1040, 800, 2170, 300}, {-690, 1100, 1560, 290}};
    void Modify(engine::Mesh& mesh) override;

    COMPONENT(UnderIsland, engine::MeshEffect)
};

// Water whose shader is told the time, as "_Time".
class WaterArea : public engine::Image {
public:
    void OnFrame() override;

    COMPONENT(WaterArea, engine::Image)
};

}  // namespace morvik
