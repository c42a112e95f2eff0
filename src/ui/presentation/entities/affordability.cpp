/*
 * Compares the player's holdings with prices, to tell how often or whether something can be paid
 * for. Nothing is spent here.
 */
#include "ui/presentation/entities/affordability.h"

#include <algorithm>

#include "rules/model/items/items_inventory.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"

namespace morvik::CommonUtils {

int32_t MaxItemPurchase(const CompositeCost& cost, const GameProgress& progress) {
    int32_t times = INT32_MAX;
    const auto limit = [&times](int32_t owned, int32_t price) {
        // The scarcest part decides: 1000 gold at 300 allows 3 and 50 food at 20 allows 2, so the
        // answer is 2. A price below 1 sets no limit, which also keeps zero out of the division.
        if (price >= 1) times = std::min(times, owned / price);
    };
    limit(progress.Gold, cost.Gold);
    limit(progress.Food, cost.Food);
    limit(progress.Iron, cost.Iron);
    limit(progress.Recruits, cost.Recruits);
    if (cost.ItemToCount) {
        for (const auto& [id, count] : *cost.ItemToCount) limit(progress.Inventory->GetItemAmount(id), count);
    }
    return times;
}

int32_t MaxBattleItemPurchase(const std::string& itemId, const GameProgress& progress) {
    const int32_t price = progress.Shop->GetGoldPrice(itemId);
    // A price below 1 must not reach the division. Otherwise the result rounds down: 250 gold at
    // 100 buys 2.
    return price < 1 ? 1 : progress.Gold / price;
}

bool HasEnough(ResourceType resourceType, int32_t amount, const GameProgress& progress) {
    switch (resourceType) {
        case ResourceType::Gold: return progress.Gold >= amount;
        case ResourceType::Food: return progress.Food >= amount;
        case ResourceType::Iron: return progress.Iron >= amount;
        case ResourceType::Recruits: return progress.Recruits >= amount;
        case ResourceType::PveEnergy: return progress.PveEnergy.GetCurrentAmount() >= amount;
        case ResourceType::PvpEnergy: return progress.PvpEnergy.GetCurrentAmount() >= amount;
        case ResourceType::AllianceEnergy: return progress.TitanEnergy.GetCurrentAmount() >= amount;
        default: return true;
    }
}

}  // namespace morvik::CommonUtils
