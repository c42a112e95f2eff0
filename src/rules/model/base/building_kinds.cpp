/*
 * Picks the class for a kind of building and registers a factory for each kind, so that a building
 * gets the same class whether the game creates it or the mapper reads it.
 */
#include "rules/minigames/casino_state.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/base/watchtower_state.h"

// Which class a kind of building has, when it is built and when it is read.

namespace morvik {

std::shared_ptr<BuildingState> BuildingState::Create(BuildingType type) {
    switch (type) {
        case BuildingType::Watchtower: return std::make_shared<WatchtowerState>();
        case BuildingType::Forge: return std::make_shared<ForgeState>();
        case BuildingType::TrainingCamp: return std::make_shared<TrainingCampState>();
        case BuildingType::Casino: return std::make_shared<CasinoState>();
        case BuildingType::Bank: return std::make_shared<BankState>();
        case BuildingType::Weaponsmith: return std::make_shared<WeaponsmithState>();
        // A new kind with rules of its own needs a case above; without one it gets the common
        // behaviour and no error.
        default: return std::make_shared<BuildingState>(type);
    }
}

void AddBuildingKinds() {
    for (const EnumTable::Entry& entry : EnumTableOf(BuildingType{}).Entries()) {
        const auto type = static_cast<BuildingType>(entry.Value);
        // The kind is captured by value, so each factory keeps its own after the loop has moved
        // on.
        ModelFamilyOf<BuildingState>().Add(type, [type] { return BuildingState::Create(type); });
    }
}

}  // namespace morvik
