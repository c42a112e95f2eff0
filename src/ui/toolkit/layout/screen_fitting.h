#pragma once

#include <array>
#include <cstdint>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

// The largest rectangle of one shape in the middle of its parent, with black bars over the rest of the screen.
class ZorAspectRatioFitter : public engine::Component {
public:
    float AspectRatio = 1080.0f / 1920;  // width / height

    void OnRectResized() override { Fit(); }
    void OnScreenSizeChanged() override { Fit(); }

protected:
    void OnEnabled() override { Fit(); }

private:
    void Fit();
    void PlaceBars();

    std::array<engine::Handle<engine::Object>, 4> _bars;

    COMPONENT(ZorAspectRatioFitter, engine::Component)
};

// Hides the pictures of a notch and a home bar with which a screen is laid out.
class VisualDeviceSimulator : public ZorBehaviour {
protected:
    void SetScreenSizeDependantElements() override;

private:
    engine::Handle<engine::Object> _appleBottomBar;
    engine::Handle<engine::Object> _topNotch;

    COMPONENT(VisualDeviceSimulator, ZorBehaviour)
};

// Has the canvas of its object sorted anew at the start.
class CanvasRefresher : public engine::Component {
protected:
    void OnStart() override;

    COMPONENT(CanvasRefresher, engine::Component)
};

}  // namespace morvik
