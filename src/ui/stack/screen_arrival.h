#pragma once

#include <vector>

#include "core/support/event.h"
#include "engine/scene/object.h"
#include "ui/toolkit/animation/pop_in_turn.h"

namespace morvik {

// How a full screen comes: its title drops, its contents rise a little, and the rows of its lists pop up one by one. On
// the way back all of it comes from the other side. A tap ends it at once. All ends where its owner has put it by then.
class ScreenArrival : public engine::Component {
public:
    void Begin(std::vector<engine::Object*> heads, std::vector<engine::Object*> contents, bool back);
    // At once, for what measures the places of things, as a tutorial's hole does.
    static void FinishAll();

    void OnLateFrame() override;

protected:
    void OnDisabled() override;

private:
    struct Mover {
        engine::Handle<engine::Object> Part;
        float From = 0;  // above its place
        BorrowedValue<Vector2> Place = {};

        void Show(float phase);
    };

    void AddRows();

    std::vector<Mover> _movers;
    std::vector<PoppingPart> _rows;  // these grow: a list may place them anew at any moment
    std::vector<engine::Handle<engine::Object>> _contents;
    float _way = 1;  // -1 on the way back
    float _elapsed = 0;
    Subscription _press;

    COMPONENT(ScreenArrival, engine::Component)
};

}  // namespace morvik
