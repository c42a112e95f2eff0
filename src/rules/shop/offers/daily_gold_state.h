/*
 * Holds the saved state of the daily gold deal and its record for each offer. Init has to come
 * first, since the other methods reach the rotation and the game through the pointers it sets.
 * OnProductSold and OnDailyGoldChestClaim change the counters from which the const queries answer.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/state/game_timer.h"

namespace morvik {

class DailyGoldRotationElement;
class GameProgress;
class ProductDefinition;

class DailyGoldStateByOfferId {
public:
    std::string OfferId;
    int32_t PurchasesCount = 0;
    std::optional<std::vector<EntityIdWithAmount>> ClaimedContents;

    MODEL(DailyGoldStateByOfferId)
};

// A deal on gems for one period: who buys its whole stock gets a chest, which waits for him also after the period. A
// deal whose period has ended does not come back.
class DailyGoldState {
public:
    using Entities = std::vector<EntityIdWithAmount>;

    void Init(GameProgress& progress, const std::vector<DailyGoldRotationElement>& rotation, bool firstTime);
    void CatchUp();

    bool ChestForCurrentRotationClaimed = false;
    // Copied from the element when the period starts, so it stays put while _currentLimit falls.
    int32_t CurrentPurchasesToUnlockChest = 0;
    std::optional<IndexedDictionary<std::string, DailyGoldStateByOfferId>> LastDailyGoldStateByOfferId;

    bool CanBeShown() const;
    const std::string& CurrentProductId() const;
    const ProductDefinition& CurrentProduct() const;
    const IGameTimer& Timer() const { return _timer; }
    int32_t ItemsInStock() const { return _currentLimit; }
    // Also true before the first period, as the limit starts at 0.
    bool SoldOut() const { return _currentLimit == 0; }
    int32_t PurchasesCount() const { return _purchasesCount; }
    bool CanCollectRewardChest() const;
    const Entities& DailyGoldChestRewards() const;

    void OnProductSold(const std::string& productId);
    void OnDailyGoldChestClaim(const Entities& contents);

private:
    const DailyGoldRotationElement& CurrentElement() const;
    DailyGoldStateByOfferId& HistoryOf(const std::string& offerId);
    void StartPeriod(int64_t timeAdjustment);

    GameProgress* _gameProgress = nullptr;
    // Not owned: the rotation passed to Init must outlive this state.
    const std::vector<DailyGoldRotationElement>* _rotation = nullptr;

    int32_t _purchasesCount = 0;
    GameTimer _timer;
    // Each counted sale moves one from here to _purchasesCount: 5 and 0 become 4 and 1.
    int32_t _currentLimit = 0;
    std::optional<Entities> _lastClaimedChestContents;
    int32_t _index = 0;
    bool _hasPendingChestToClaim = false;

    MODEL(DailyGoldState)
};

}  // namespace morvik
