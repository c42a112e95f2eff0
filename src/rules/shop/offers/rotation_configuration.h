#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/configuration/day_of_week.h"

namespace morvik {

MORVIK_ENUM(ProductRotationSlot, Slot1, Slot2, Slot3, LotteryFeatured, EventBundle, WarBundle, BattleItemBundle,
            EmblemBundle, MonthlyOffer, WeeklyOffer, SecondEventBundle)

// One turn of a slot that shows a product after another.
class RotationElement {
public:
    std::string ProductId;
    int64_t Duration = 0;
    int32_t LimitPerCycle = 0;  // the stock; 0 is without limit, except for the weekly bundles and the daily gold
    std::optional<std::string> FeaturedEntityId;

    MODEL(RotationElement)
};

// Buying the whole stock unlocks the chest.
class DailyGoldRotationElement : public RotationElement {
public:
    std::vector<EntityIdWithAmount> DailyGoldChestRewards;

    MODEL(DailyGoldRotationElement, RotationElement)
};

// The days on which a weekly bundle changes.
class WeeklyRotationConfiguration {
public:
    std::vector<DayOfWeek> ActiveDays;
    bool AllDaysActive = false;
    int64_t TimeOfDaySeconds = 0;
    int64_t StartServerTime = 0;  // there is no product before it
    int32_t CycleWeeks = 0;

    std::vector<int64_t> WeeklyStartTimes;  // seconds into the week, ascending; worked out by Init()

    void Init();                                                    // fails for a timetable without a day or a week
    int32_t GetWeeklyRotationIndex(int64_t weekTimeSeconds) const;  // of the last start time reached, or -1

    MODEL(WeeklyRotationConfiguration)
};

class WarBundleConfiguration {
public:
    std::string BundleId;
    int64_t ReferenceDate = 0;
    int32_t Timeout = 0;   // from one sale to the next
    int32_t Duration = 0;  // of a sale
    int32_t Limit = 0;

    MODEL(WarBundleConfiguration)
};

class ShopProductId {
public:
    std::string Id;

    MODEL(ShopProductId)
};

class AvatarRotationSet {
public:
    std::vector<ShopProductId> Products;

    MODEL(AvatarRotationSet)
};

// The same for every player, so it has no state.
class AvatarsRotationConfiguration {
public:
    int64_t ReferenceDate = 0;
    int32_t Duration = 0;  // of each set
    int32_t StartIndex = 0;
    std::vector<AvatarRotationSet> Rotation;

    int32_t GetActiveIndex(int64_t time) const;
    std::vector<std::string> GetActiveProducts(int64_t time) const;
    int64_t GetTimeLeftSeconds(int64_t time) const;

    MODEL(AvatarsRotationConfiguration)
};

class AvatarShopConfiguration {
public:
    AvatarsRotationConfiguration Featured;
    AvatarsRotationConfiguration Common;

    MODEL(AvatarShopConfiguration)
};

}  // namespace morvik
