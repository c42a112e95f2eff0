#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/json/model.h"

namespace morvik {

MORVIK_ENUM(DayOfWeek, Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday)
MORVIK_ENUM(WeekOfMonth, First, Second, Third, Fourth, None)

// How the server makes the dated entries of a feature, which come ready in the configuration: nothing here reads these.
// The features' own schedules are based on them.
class RecurringScheduleConfiguration {
public:
    DayOfWeek Day = DayOfWeek::Sunday;
    int32_t TimeOfDay = 0;
    int32_t RotationIndexOffset = 0;
    int32_t Duration = 0;
    int32_t SkippedMonthsBetweenEvents = 0;
    bool Use28DayRotation = false;
    int32_t SkippedCyclesShift = 0;

    MODEL(RecurringScheduleConfiguration)
};

class RecurringMonthlyScheduleConfiguration : public RecurringScheduleConfiguration {
public:
    WeekOfMonth Week = WeekOfMonth::First;

    MODEL(RecurringMonthlyScheduleConfiguration, RecurringScheduleConfiguration)
};

class RecurringWeeklyScheduleConfiguration : public RecurringScheduleConfiguration {
public:
    std::optional<std::vector<WeekOfMonth>> Weeks;

    MODEL(RecurringWeeklyScheduleConfiguration, RecurringScheduleConfiguration)
};

}  // namespace morvik
