/*
 * Computes which turn of a timetable is on from nothing but the time. The weekly timetable is
 * first unfolded by Init into start times within the week, which the index lookup then relies on;
 * the avatar rotation counts turns from a reference date and needs no preparation.
 */
#include "rules/shop/offers/rotation_configuration.h"

#include <algorithm>

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(RotationElement) = {
    MEMBER(ProductId),
    MEMBER(Duration),
    MEMBER(LimitPerCycle),
    MEMBER(FeaturedEntityId, Optional),
};
MODEL_MEMBERS(DailyGoldRotationElement) = {MEMBER(DailyGoldChestRewards)};
MODEL_MEMBERS(WeeklyRotationConfiguration) = {
    MEMBER(ActiveDays), MEMBER(AllDaysActive), MEMBER(TimeOfDaySeconds), MEMBER(StartServerTime), MEMBER(CycleWeeks),
};
MODEL_MEMBERS(WarBundleConfiguration) = {
    MEMBER(BundleId), MEMBER(ReferenceDate), MEMBER(Timeout), MEMBER(Duration), MEMBER(Limit),
};
MODEL_MEMBERS(ShopProductId) = {MEMBER(Id)};
MODEL_MEMBERS(AvatarRotationSet) = {MEMBER(Products)};
MODEL_MEMBERS(AvatarsRotationConfiguration) = {
    MEMBER(ReferenceDate),
    MEMBER(Duration),
    MEMBER(StartIndex),
    MEMBER(Rotation),
};
MODEL_MEMBERS(AvatarShopConfiguration) = {MEMBER(Featured), MEMBER(Common)};

void WeeklyRotationConfiguration::Init() {
    WeeklyStartTimes.clear();
    // Day 2 at 36000 seconds becomes 2 * 86400 + 36000 = 208800.
    const auto startOn = [this](int32_t day) { WeeklyStartTimes.push_back(int64_t{day} * 86400 + TimeOfDaySeconds); };
    if (AllDaysActive) {
        for (int32_t day = 0; day < 7; day++) startOn(day);
    } else {
        for (const DayOfWeek day : ActiveDays) startOn(static_cast<int32_t>(day));
    }
    // The configured days may come in any order, but the index below is a position in an ascending
    // list.
    std::sort(WeeklyStartTimes.begin(), WeeklyStartTimes.end());
    GLH::AssertWithContext(!WeeklyStartTimes.empty() && CycleWeeks > 0, "A weekly rotation needs a day and a week");
}

// With starts at 36000 and 208800, a week time of 100000 gives 0 and 20000 gives -1, which callers
// must handle before using it as an index.
int32_t WeeklyRotationConfiguration::GetWeeklyRotationIndex(int64_t weekTimeSeconds) const {
    return GLH::Count(WeeklyStartTimes, [&](int64_t start) { return start <= weekTimeSeconds; }) - 1;
}

// Duration and the number of sets are divisors and must not be 0. With a reference of 1000,
// duration 100, start index 1 and 3 sets, time 1250 is turn 1 + 2 = 3, which wraps to set 0.
int32_t AvatarsRotationConfiguration::GetActiveIndex(int64_t time) const {
    const int32_t turn = StartIndex + static_cast<int32_t>(Div(time - ReferenceDate, Duration));
    return Mod(turn, static_cast<int32_t>(Rotation.size()));
}

std::vector<std::string> AvatarsRotationConfiguration::GetActiveProducts(int64_t time) const {
    std::vector<std::string> ids;
    for (const ShopProductId& product : At(Rotation, GetActiveIndex(time)).Products) ids.push_back(product.Id);
    return ids;
}

// At the very start of a turn this is the full duration, not 0: with the values above, 1250 gives
// 50 and 1300 gives 100.
int64_t AvatarsRotationConfiguration::GetTimeLeftSeconds(int64_t time) const {
    return Duration - Mod(time - ReferenceDate, Duration);
}

}  // namespace morvik
