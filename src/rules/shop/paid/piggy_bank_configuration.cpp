/*
 * Lists the piggy bank's rules for their JSON model, and picks the item that stands for a bag of a
 * given rarity.
 */
#include "rules/shop/paid/piggy_bank_configuration.h"

namespace morvik {

MODEL_MEMBERS(PiggyBankConfiguration) = {
    MEMBER(Disabled, Optional),     MEMBER(PlayerLevelRequirement), MEMBER(NextBagMinTimeSeconds),
    MEMBER(NextBagMaxTimeSeconds),  MEMBER(MinBagCountToNextRare),  MEMBER(MaxBagCountToNextRare),
    MEMBER(MinBagCountToNextEpic),  MEMBER(MaxBagCountToNextEpic),  MEMBER(CommonBagContentsId),
    MEMBER(RareBagLootContentsIds), MEMBER(EpicBagLootContentsIds), MEMBER(BonusBagItemsAmount),
    MEMBER(BonusBagLootContentsId), MEMBER(CommonBagItemId),        MEMBER(RareBagItemId),
    MEMBER(EpicBagItemId),          MEMBER(TrashBagLoot),
};

// A rarity that is neither epic nor rare, such as 7 or -1, gets the common bag's item. The
// reference points into this configuration.
const std::string& PiggyBankConfiguration::GetBagItemId(int32_t rarity) const {
    return rarity == EpicBag ? EpicBagItemId : rarity == RareBag ? RareBagItemId : CommonBagItemId;
}

}  // namespace morvik
