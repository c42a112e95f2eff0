#include "rules/model/base/base_state.h"

#include "core/support/integers.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"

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

int32_t BaseState::GetStorageCapacity(ResourceType type) const {
    const BaseConfiguration& configuration = *Present(_progress).Config->Base;
    switch (type) {
        case ResourceType::Food: return configuration.InitialFoodStorageCapacity;
        case ResourceType::Iron: return configuration.InitialIronStorageCapacity;
        case ResourceType::Recruits: return configuration.InitialRecruitStorageCapacity;
        default: return 0;
    }
}

}  // namespace morvik
