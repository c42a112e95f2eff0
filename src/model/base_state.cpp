/*
 * Lists the model members of the base's configuration and state. Init() keeps a pointer to the
 * GameProgress, not a copy, so that object has to outlive the state.
 */
#include "model/base_state.h"

#include "core/support/errors.h"
#include "state/configuration/logic_configuration.h"
#include "state/rules/game_progress.h"

namespace morvik {

MODEL_MEMBERS(BaseConfiguration) = {
    MEMBER(InitialFoodAmount),
    MEMBER(InitialIronAmount),
    MEMBER(InitialRecruitsAmount),
    MEMBER(InitialFoodStorageCapacity),
    MEMBER(InitialIronStorageCapacity),
    MEMBER(InitialRecruitStorageCapacity),
    MEMBER(MaxPvpEnergy),
};
MODEL_MEMBERS(BaseState) = {};

void BaseState::Init(GameProgress& progress, bool) { _progress = &progress; }

int32_t BaseState::GetStorageCapacity(ResourceType) const { throw Exception("not built yet"); }

}  // namespace morvik
