/*
 * Carries news from the shop to listeners of the game progress, as small objects that hold data
 * and no behaviour. The template argument of each base class fixes the event type, and the
 * constructors fill the fields. Two of the events point to product definitions that they do not
 * own; ids and reward lists are held by value, so they stay valid on their own.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class LotteryProductDefinition;
class ProductDefinition;
// With its underlying type given, the enum can be held by value below without its full definition.
enum class ProductRotationSlot : int32_t;

class ProductPurchasedEvent : public GameProgressEventOf<GameProgressEventType::ProductPurchased> {
public:
    // Keeps the address of the product, so a temporary must not be passed. The morvik:: prefix is
    // needed because the field has the same name as the class.
    explicit ProductPurchasedEvent(const morvik::ProductDefinition& product) : ProductDefinition(&product) {}
    const morvik::ProductDefinition* ProductDefinition;
};

class ShopPackageReceivedEvent : public GameProgressEventOf<GameProgressEventType::ShopPackageReceived> {
public:
    // The flags default to false, so a plain package needs just the id and the list, which are
    // taken by value and moved into the fields.
    ShopPackageReceivedEvent(std::string productId, std::vector<EntityIdWithAmount> itemsReceived,
                             bool recurring = false, bool extendingVip = false, bool viralityReward = false)
        : ProductId(std::move(productId)),
          ItemsReceived(std::move(itemsReceived)),
          Recurring(recurring),
          ExtendingVIP(extendingVip),
          ViralityReward(viralityReward) {}
    std::string ProductId;
    std::vector<EntityIdWithAmount> ItemsReceived;
    bool Recurring;  // a day's reward of a VIP package
    bool ExtendingVIP;
    bool ViralityReward;  // for inviting friends
};

class GoldProductReceivedEvent : public GameProgressEventOf<GameProgressEventType::GoldProductReceived> {
public:
    GoldProductReceivedEvent(std::string productId, int32_t gems) : ProductId(std::move(productId)), Gems(gems) {}
    std::string ProductId;
    int32_t Gems;
};

class MonthlyOfferActivatedEvent : public GameProgressEventOf<GameProgressEventType::MonthlyOfferActivated> {
public:
    MonthlyOfferActivatedEvent(std::string productId, int64_t timeLeftSeconds)
        : ProductId(std::move(productId)), TimeLeftSeconds(timeLeftSeconds) {}
    std::string ProductId;
    int64_t TimeLeftSeconds;
};

// A period has ended with chests still to claim. It comes at every catch-up until they are claimed: start no second
// collect while one waits for its seed.
class ScheduledLotteryChestExpiredEvent
    : public GameProgressEventOf<GameProgressEventType::ScheduledLotteryChestExpired> {
public:
    // The definition has to outlive the event, which stores only its address.
    explicit ScheduledLotteryChestExpiredEvent(const LotteryProductDefinition& product) : ProductDefinition(&product) {}
    const LotteryProductDefinition* ProductDefinition;
};

// Of the collected chests.
class ScheduledLotteryChestCountChangedEvent
    : public GameProgressEventOf<GameProgressEventType::ScheduledLotteryChestCountChanged> {
public:
    // Before and After are totals, not steps: collecting a third chest gives 2 and 3.
    ScheduledLotteryChestCountChangedEvent(bool reset, int32_t before, int32_t after)
        : Reset(reset), Before(before), After(after) {}
    bool Reset;
    int32_t Before;
    int32_t After;
};

// Has no fields, and its event type is DailyGoldProductSeen, which is the value a listener has to
// look for.
class NewDailyOfferStarted : public GameProgressEventOf<GameProgressEventType::DailyGoldProductSeen> {};

class ShopProductRotationChanged : public GameProgressEventOf<GameProgressEventType::ShopProductRotationChanged> {
public:
    explicit ShopProductRotationChanged(ProductRotationSlot rotationSlot) : RotationSlot(rotationSlot) {}
    ProductRotationSlot RotationSlot;
};

// Comes at every catch-up until the chest is claimed.
class DailyGoldChestExpiredEvent : public GameProgressEventOf<GameProgressEventType::DailyGoldChestExpired> {
public:
    explicit DailyGoldChestExpiredEvent(std::vector<EntityIdWithAmount> rewards) : Rewards(std::move(rewards)) {}
    std::vector<EntityIdWithAmount> Rewards;
};

}  // namespace morvik
