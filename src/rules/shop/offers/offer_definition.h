#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/configuration/schedules.h"

namespace morvik {

MORVIK_ENUM(OfferType, SpecialDay, Calendar, SpecialSummon, AutomaticallyRecurring, AutomaticallyRecurringCheap,
            PlayerProgress, LevelProgress, SpecialSummonSecond)
MORVIK_ENUM(OfferRequirement, NoRequirement, NoPreviousPurchase, IsReturningPlayer,
            IsNewPlayerWithNoNewPlayerOffersPurchased, IsRichPlayerWithNoRichOffersPurchased,
            IsRegisteredToCurrentTournament, IsEligibleForTournamentRegistration)

// The order in which the player's slots hear of a sale, and in which they are asked for a product.
inline constexpr std::array OfferSlotOrder = {OfferType::SpecialSummon,
                                              OfferType::AutomaticallyRecurring,
                                              OfferType::AutomaticallyRecurringCheap,
                                              OfferType::Calendar,
                                              OfferType::SpecialDay,
                                              OfferType::PlayerProgress,
                                              OfferType::LevelProgress,
                                              OfferType::SpecialSummonSecond};

class ProductIdWithAmount {
public:
    std::string Id;
    int32_t PurchaseLimit = 0;   // the stock when the offer starts
    int32_t UnlockInterval = 0;  // from which of the offer's intervals on it is shown

    MODEL(ProductIdWithAmount)
};

// Products that are sold for a limited time, each in a limited stock.
class OfferDefinition {
public:
    virtual ~OfferDefinition() = default;

    std::string Id;
    std::vector<ProductIdWithAmount> Products;
    std::optional<ProductIdWithAmount> BonusProduct;  // takes their place when all are sold out
    int32_t ProductIntervalSeconds = 0;               // 0: all are there from the start
    bool Disabled = false;

    virtual morvik::OfferType OfferType() const = 0;

    // The offer as its own class; none for another class.
    template <class Offer>
    const Offer* TryAs() const {
        return dynamic_cast<const Offer*>(this);
    }

    POLYMORPHIC_MODEL(OfferDefinition)
};

template <OfferType TheType, class Base = OfferDefinition>
class OfferOf : public Base {
public:
    morvik::OfferType OfferType() const final { return TheType; }
};

class SpecialDayOfferDefinition : public OfferOf<OfferType::SpecialDay> {
    POLYMORPHIC_MODEL(SpecialDayOfferDefinition, OfferDefinition)
};

class CalendarOfferDefinition : public OfferOf<OfferType::Calendar> {
public:
    std::string AssociatedEvent;

    POLYMORPHIC_MODEL(CalendarOfferDefinition, OfferDefinition)
};

class SpecialSummonOfferDefinition : public OfferOf<OfferType::SpecialSummon> {
    POLYMORPHIC_MODEL(SpecialSummonOfferDefinition, OfferDefinition)
};

class SpecialSummonSecondOfferDefinition : public OfferOf<OfferType::SpecialSummonSecond> {
    POLYMORPHIC_MODEL(SpecialSummonSecondOfferDefinition, OfferDefinition)
};

class AutomaticallyRecurringOfferDefinition : public OfferOf<OfferType::AutomaticallyRecurring> {
    POLYMORPHIC_MODEL(AutomaticallyRecurringOfferDefinition, OfferDefinition)
};

class AutomaticallyRecurringCheapOfferDefinition : public OfferOf<OfferType::AutomaticallyRecurringCheap> {
    POLYMORPHIC_MODEL(AutomaticallyRecurringCheapOfferDefinition, OfferDefinition)
};

class PlayerProgressOfferDefinition : public OfferOf<OfferType::PlayerProgress> {
public:
    OfferRequirement ExtraRequirement = OfferRequirement::NoRequirement;
    int32_t PlayerLevelToTrigger = 0;
    int32_t TimeToTrigger = 0;  // seconds since the player began, and since the last offer of its sort or group
    int32_t Duration = 0;
    int64_t MinRegisteredTime = 0;  // not for players who began before it
    std::optional<std::string> OfferGroup;
    bool AllowMultiplePurchasesPerGroup = false;

    bool IsStarterOffer() const {
        return ExtraRequirement == OfferRequirement::IsNewPlayerWithNoNewPlayerOffersPurchased;
    }
    bool HasGroup() const { return OfferGroup && !OfferGroup->empty(); }

    POLYMORPHIC_MODEL(PlayerProgressOfferDefinition, OfferDefinition)
};

class LevelProgressOfferDefinition : public OfferOf<OfferType::LevelProgress> {
public:
    int32_t Duration = 0;
    std::string ProvinceUnlockedToTrigger;
    int32_t ProvinceLevelUnlockedToTrigger = 0;  // counts from 1
    int64_t MinRegisteredTime = 0;

    POLYMORPHIC_MODEL(LevelProgressOfferDefinition, OfferDefinition)
};

// When an offer runs.
class ScheduledOfferEntry : public ScheduleEntry {
public:
    ScheduledOfferEntry() = default;
    ScheduledOfferEntry(std::string id, int64_t startTime, int64_t endTime)
        : Id(std::move(id)), _startTime(startTime), _endTime(endTime) {}

    std::string Id;                            // of the offer
    std::optional<std::string> CustomContent;  // what its products hold this time
    bool Skipped = false;

    std::string Identifier() const override { return Id; }
    int64_t StartTime() const override { return _startTime; }
    int64_t EndTime() const override { return _endTime; }
    bool IsActive(int64_t time) const { return !Skipped && _startTime <= time && time < _endTime; }

private:
    int64_t _startTime = 0;
    int64_t _endTime = 0;

    POLYMORPHIC_MODEL(ScheduledOfferEntry)
};

class ForcedOfferEntry {
public:
    std::string Id;
    std::optional<std::string> CustomContent;

    MODEL(ForcedOfferEntry)
};

class OfferContentDefinition {
public:
    std::string Id;
    std::vector<EntityIdWithAmount> Contents;

    MODEL(OfferContentDefinition)
};

void AddOfferDefinitions();  // makes the classes known under their tags

}  // namespace morvik
