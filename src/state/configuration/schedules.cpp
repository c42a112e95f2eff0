/*
 * Names the one member by which the global schedule settings are read and ties them to their logic
 * configuration. The questions about schedules throw an Exception, whatever they are asked.
 */
#include "state/configuration/schedules.h"

#include "core/support/errors.h"
#include "state/configuration/logic_configuration.h"

namespace morvik {

MODEL_MEMBERS(SchedulesGlobalConfiguration) = {MEMBER(GeneratedScheduleTimeSpanSeconds)};

bool ScheduleEntry::EndedRecentlyOrInProgress(int64_t, int32_t) const { throw Exception("not built yet"); }
bool ScheduleEntry::operator==(const ScheduleEntry&) const { throw Exception("not built yet"); }

// Takes the address only, so the configuration must outlive this section and stay where it is.
// That holds when it is the one that owns the section as SchedulesGlobalConfig.
void SchedulesGlobalConfiguration::Init(LogicConfiguration& logicConfig) { _logicConfig = &logicConfig; }
bool SchedulesGlobalConfiguration::IsScheduleEnabled(RecurringScheduleType) const { throw Exception("not built yet"); }
int64_t SchedulesGlobalConfiguration::GetLastEndTime(RecurringScheduleType) const { throw Exception("not built yet"); }
IndexedDictionary<RecurringScheduleType, int64_t> SchedulesGlobalConfiguration::GetSchedulesEndTimes() const {
    throw Exception("not built yet");
}
std::optional<IndexedDictionary<RecurringScheduleType, int64_t>::Pair>
SchedulesGlobalConfiguration::GetFirstExpiringSchedule(const IndexedDictionary<RecurringScheduleType, int64_t>&,
                                                       const std::vector<RecurringScheduleType>&) {
    throw Exception("not built yet");
}

}  // namespace morvik
