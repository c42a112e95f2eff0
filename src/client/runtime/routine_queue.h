#pragma once

#include <deque>
#include <memory>
#include <string>

#include "core/support/routine.h"
#include "engine/scene/component.h"

namespace morvik {

// Plays named routines strictly one after another: the visible steps of a battle's turn.
//
// When the component that plays them is hidden or destroyed, or a routine fails, the queue stays blocked until Clear().
class RoutineQueue {
public:
    void AddRoutine(std::string id, Routine routine);           // starts nothing
    void ExecutePendingRoutines(engine::Component& component);  // unless one is being played
    void Clear();                                               // a routine that is being played goes on
    Routine ClearRestOfRoutines();                              // to queue: drops what stands behind it
    std::string GetDebugState() const;                          // the ids of those that wait

private:
    struct RoutineDetails {
        std::string Id;
        morvik::Routine Routine;
    };
    struct State {
        std::deque<RoutineDetails> Pending;
        std::shared_ptr<void> Playing;  // another one after a Clear(): the end of an older routine does not count then
    };
    static Routine ExecuteNext(std::shared_ptr<State> state, engine::Component& component);
    static void Execute(const std::shared_ptr<State>& state, engine::Component& component);

    std::shared_ptr<State> _state = std::make_shared<State>();
};

}  // namespace morvik
