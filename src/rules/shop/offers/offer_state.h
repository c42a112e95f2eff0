#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/game_timer.h"

namespace morvik {

class GameProgress;
class OfferDefinition;

class ActiveOfferProduct {
public:
    std::string Id;
    int32_t AvailableItems = 0;  // below 0 when the store has delivered more than there was

    MODEL(ActiveOfferProduct)
};

// The slot of one type of offer. It keeps its last offer and what was left of it until the next one starts.
class OfferState {
public:
    void Init(GameProgress& progress);

    std::string CurrentOfferId;  // "" before the first
    IndexedDictionary<std::string, ActiveOfferProduct> ActiveProducts;
    GameTimer Timer;
    // Only sales of this content count; absent, any sale does. "" once the bonus product has taken over.
    std::optional<std::string> ActiveOfferCustomContentId;
    bool BonusProductActivated = false;
    bool IgnoreTimer = false;  // the time starts to run at the first sale

    bool HasActiveOffer() const { return !Expired() && NotAllSoldOut(); }
    bool Expired() const { return !HasTimeLeft() || Disabled(); }
    bool HasTimeLeft() const { return IgnoreTimer || Timer.Ticking(); }
    bool IsInRules() const;  // and its contents, too: new ones may have taken them out
    bool Disabled() const;
    const IGameTimer& OfferTimer() const { return Timer; }
    const OfferDefinition& OfferConfig() const;  // fails before the first offer, and for one that the rules have lost

    std::vector<std::string> ProductIds() const;  // that the rules still have
    bool ContainsProduct(const std::string& productId) const { return ActiveProducts.ContainsKey(productId); }
    int32_t AvailableItems(const std::string& productId) const;
    bool SoldOut(const std::string& productId) const;
    bool NotAllSoldOut() const;

    // For offers that show their products one interval after another.
    int32_t ProductIntervalSeconds() const;
    int32_t CurrentProductIntervalIndex() const;  // -1 without intervals
    int32_t GetProductUnlockInterval(const std::string& productId) const;
    std::vector<std::string> GetProductsInInterval(int32_t interval) const;
    int32_t GetMaxUnlockInterval() const;

    void StartOffer(const std::string& offerId, int32_t duration, std::optional<std::string> customContentId,
                    int64_t timerStartAdjustment);
    void OnProductSold(const std::string& productId, const std::optional<std::string>& contentId);

protected:
    void Restock(const std::string& offerId, int64_t duration, int64_t timerStartAdjustment);

    GameProgress* _gameProgress = nullptr;

private:
    void ActivateBonusProductIfNeeded();

    int32_t _duration = 0;

    MODEL(OfferState)
};

struct UpcomingOfferData {
    std::string OfferId;
    int64_t StartTime = 0;
    int64_t EndTime = 0;
};

// A slot whose offer is that of the running event.
class EventOfferState : public OfferState {
public:
    std::optional<UpcomingOfferData> NewOffer() const;  // none when it was started already
    bool CanStartNewOffer() const;
    void StartOffer();

    MODEL(EventOfferState, OfferState)
};

// Offers of one group keep a distance from each other.
class OfferGroupState {
public:
    std::string GroupId;
    bool GroupPurchased = false;
    int64_t LastOfferTimestamp = 0;

    void OfferActivated(int64_t time) { LastOfferTimestamp = time; }

    MODEL(OfferGroupState)
};

}  // namespace morvik
