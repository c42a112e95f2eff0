#pragma once

#include <string>
#include <vector>

#include "engine/scene/object.h"

namespace morvik {

// One of several things that pop up in turn. Whoever scales it meanwhile has the last word.
struct PoppingPart {
    engine::Handle<engine::Object> Part;
    float Delay = 0;
    Vector3 Home = {}, Written = {};

    void Show(float scale);
};

// The children of its object pop up one after the other whenever they are shown.
//
//     Values
//         : PopInTurn delay=0.3 sound=ui_counter
class PopInTurn : public engine::Component {
public:
    void OnLateFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    float _delay = 0;
    std::string _sound;  // of each

    std::vector<PoppingPart> _parts;
    float _elapsed = 0;

    COMPONENT(PopInTurn, engine::Component)
};

}  // namespace morvik
