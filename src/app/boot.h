#pragma once

#include <memory>

#include "core/time/real_timer.h"
#include "engine/scene/component.h"
#include "engine/scene/scenes.h"

namespace morvik {

// The only component of the scene that the app opens on: shows a bar while the scene "Main" with all services loads.
class Boot : public engine::Component {
public:
    void OnFrame() override;

protected:
    void OnCreated() override;

private:
    engine::Handle<engine::Object> _progress;  // the bar's fill: its right anchor shows how far the load is
    int32_t _frameCounter = 0;
    std::shared_ptr<engine::SceneLoad> _loadOperation;
    RealTimer _bootTimer;
    bool _loaded = false;

    COMPONENT(Boot, engine::Component)
};

}  // namespace morvik
