#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/state/operation_result.h"

namespace morvik {

class ChoosePiggyBankBagItemOperation;
class ClaimPiggyBankTrashBagOperation;
class GameProgress;
class IRandom;
class PiggyBankConfiguration;

class PiggyBankBag {
public:
    int32_t Rarity = 0;  // PiggyBankConfiguration::CommonBag and so on
    bool Revealed = false;
    std::vector<EntityIdWithAmount> Contents;  // one entry, or three to choose from
    int32_t ChosenItemIndex = 0;
    bool Ordered = false;  // by the purchase that began last

    const EntityIdWithAmount& ChosenItem() const;
    void ChooseItem(int32_t index);

    MODEL(PiggyBankBag)
};

// Up to five bags that come with loot. The player buys what is in them, or throws a full stash away for a little free
// loot.
class PiggyBankState {
public:
    using Entities = std::vector<EntityIdWithAmount>;

    void Init(GameProgress& progress, bool firstTime);

    std::vector<PiggyBankBag> Bags;         // the oldest first
    std::optional<Entities> BonusContents;  // come with a full stash

    bool Enabled() const;
    bool IsStashFull() const;
    int32_t PendingBagsToReveal() const;
    OperationResult CanChooseBagItem(int32_t bagIndex, int32_t itemIndex) const;
    OperationResult CanClaimStashContents(int32_t stashSize) const;
    OperationResult CanClaimTrashBag() const;
    Entities GetStashContents(int32_t stashSize) const;

    // A bag that is found is appended to the result, to be shown: with the amount 0 when there was no room for it.
    void AddBagIfNeeded(IRandom& random, Entities& result);
    void DonateBag(IRandom& random);  // of a rarity by chance, when there is room
    void AddBag(int32_t rarity, IRandom& random);
    void ChooseBagItem(const ChoosePiggyBankBagItemOperation& operation);
    Entities ClaimStashContents(int32_t stashSize);  // grants them
    // A purchase may be paid days after it began: it takes the bags that it was for, and no others.
    Entities OrderStashContents(int32_t stashSize);
    void RemoveOrderedBags();
    OperationResult ClaimTrashBag(ClaimPiggyBankTrashBagOperation& operation);

private:
    const PiggyBankConfiguration& Config() const;
    int32_t DrawRarity(IRandom& random) const;
    int32_t CountDownToRarity(IRandom& random);
    Entities DrawContents(int32_t rarity, IRandom& random) const;

    GameProgress* _gameProgress = nullptr;
    int64_t _nextBagTimeSeconds = 0;
    int32_t _bagCountToNextRare = 0;
    int32_t _bagCountToNextEpic = 0;

    MODEL(PiggyBankState)
};

}  // namespace morvik
