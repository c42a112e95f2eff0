/*
 * Lists the JSON members of the three recurring schedule models, all marked optional. The monthly
 * and weekly ones name only what they add to their base.
 */
#include "rules/configuration/recurring_schedule.h"

namespace morvik {

MODEL_MEMBERS(RecurringScheduleConfiguration) = {
    MEMBER(Day, Optional),
    MEMBER(TimeOfDay, Optional),
    MEMBER(RotationIndexOffset, Optional),
    MEMBER(Duration, Optional),
    MEMBER(SkippedMonthsBetweenEvents, Optional),
    MEMBER(Use28DayRotation, Optional),
    MEMBER(SkippedCyclesShift, Optional),
};
MODEL_MEMBERS(RecurringMonthlyScheduleConfiguration) = {MEMBER(Week, Optional)};
MODEL_MEMBERS(RecurringWeeklyScheduleConfiguration) = {MEMBER(Weeks, Optional)};

}  // namespace morvik
