#pragma once

#include <string>
#include <vector>

#include "engine/scene/object.h"

namespace morvik {

// A value that a motion writes over for a while. Whoever else writes it meanwhile has the last word.
template <class Value>
class BorrowedValue {
public:
    Value Change(const Value& present, const auto& change) {
        if (present != _written) _home = present;
        return _written = change(_home);
    }

private:
    Value _home = {}, _written = {};
};

// One of several things that pop up in turn.
struct PoppingPart {
    engine::Handle<engine::Object> Part;
    float Delay = 0;
    BorrowedValue<Vector3> Scale = {};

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
