/*
 * Checks a price against the player's state, reading a resource from wherever it is kept: a plain
 * field, the stored amounts or an energy's current amount.
 */
#include "ui/presentation/resources/affordability.h"

#include "rules/state/game_progress.h"

namespace morvik {

bool CommonUtils::HasEnough(ResourceType resourceType, int32_t amount, const GameProgress& progress) {
    switch (resourceType) {
        // Having exactly the price is enough: 50 gold pays for 50.
        case ResourceType::Gold: return progress.Gold >= amount;
        case ResourceType::Food:
        case ResourceType::Iron:
        case ResourceType::Recruits: return progress.GetResourceAmount(resourceType) >= amount;
        case ResourceType::PveEnergy: return progress.PveEnergy.GetCurrentAmount() >= amount;
        case ResourceType::PvpEnergy: return progress.PvpEnergy.GetCurrentAmount() >= amount;
        case ResourceType::AllianceEnergy: return progress.TitanEnergy.GetCurrentAmount() >= amount;
        default: return true;
    }
}

}  // namespace morvik
