/*
 * Gathers the dated entries of the features into one sorted list and answers which kinds are
 * enabled, when their last entry ends and which runs out first. Init() must come before the member
 * queries, which read the configuration and kinds it stores. The list only points to entries
 * inside the sections, so these must outlive it and stay where they are. ScheduleEntry itself
 * compares entries and finds a moved one by its old start.
 */
#include "rules/configuration/schedules.h"

#include <algorithm>

#include "core/collections/list_utils.h"
#include "core/support/errors.h"
#include "core/support/text.h"
#include "rules/configuration/logic_configuration.h"

namespace morvik {

MODEL_MEMBERS(SchedulesGlobalConfiguration) = {};

bool ScheduleEntry::EndedRecentlyOrInProgress(int64_t currentTime, int32_t daysBuffer) const {
    // With a buffer of 2 days at time 1000000, an end at 827200 still counts and one at 827199
    // does not. An entry that starts exactly now does not count yet. The product is taken in 64
    // bits, as large buffers would overflow 32.
    return StartTime() < currentTime && EndTime() >= currentTime - int64_t{daysBuffer} * 86400;
}

// Occurrences of one event share their identifier, so the times are needed to tell them apart.
bool ScheduleEntry::operator==(const ScheduleEntry& other) const {
    return Identifier() == other.Identifier() && StartTime() == other.StartTime() && EndTime() == other.EndTime();
}

// One that was over at `start` is another, and so is one that begins when this one had ended. When that was is not
// known any more, but it lasted about as long as the others: months differ by a tenth.
const ScheduleEntry* ScheduleEntry::FindBegunAt(int64_t start, std::span<const ScheduleEntry* const> entries) {
    const ScheduleEntry *same = nullptr, *before = nullptr, *after = nullptr;
    for (const ScheduleEntry* entry : entries) {
        if (entry->StartTime() == start) same = entry;
        if (entry->StartTime() < start && (!before || before->StartTime() <= entry->StartTime())) before = entry;
        if (entry->StartTime() > start && (!after || entry->StartTime() < after->StartTime())) after = entry;
    }
    if (same) return same;
    if (before && before->EndTime() <= start) before = nullptr;

    int64_t shortest = INT64_MAX;
    for (const ScheduleEntry* entry : entries) {
        // The later candidate is not measured by its own length unless it is the only entry there
        // is.
        if (entry != after || entries.size() == 1) shortest = std::min(shortest, entry->EndTime() - entry->StartTime());
    }
    // If the shortest run is 800, an entry that begins 699 later may be the same one; from 700 on
    // it is another.
    if (after && after->StartTime() - start >= shortest - shortest / 8) after = nullptr;
    if (!before || !after) return before ? before : after;
    // When both are equally near, the earlier one wins.
    return start - before->StartTime() <= after->StartTime() - start ? before : after;
}

void SchedulesGlobalConfiguration::Init(LogicConfiguration& logicConfig, std::span<const ScheduleKind> kinds) {
    _logicConfig = &logicConfig;
    _kinds = kinds;
    // Without this, a second Init() would list the entries twice.
    _allSchedules.clear();
    for (const ScheduleKind& kind : kinds) {
        kind.ForEachEntry(logicConfig, [&](ScheduleEntry& entry) {
            entry.RecurringScheduleType = kind.Type;
            _allSchedules.push_back(&entry);
        });
    }
    // Times are compared, not subtracted, because a 64-bit difference may not fit the int
    // returned.
    ListUtils::Sort(_allSchedules, [](const ScheduleEntry* a, const ScheduleEntry* b) {
        if (a->StartTime() != b->StartTime()) return a->StartTime() < b->StartTime() ? -1 : 1;
        if (a->EndTime() != b->EndTime()) return a->EndTime() < b->EndTime() ? -1 : 1;
        return Utf16Compare(a->Identifier(), b->Identifier());
    });
}

bool SchedulesGlobalConfiguration::IsScheduleEnabled(RecurringScheduleType type) const {
    for (const ScheduleKind& kind : _kinds) {
        if (kind.Type == type) return kind.IsEnabled(*_logicConfig);
    }
    throw ArgumentException("Unknown schedule type " + NameOf(type));
}

int64_t SchedulesGlobalConfiguration::GetLastEndTime(RecurringScheduleType type) const {
    int64_t last = 0;
    for (const ScheduleEntry* entry : _allSchedules) {
        // The list is sorted by start, so its last entry need not end last: 10 to 50 and 20 to 30
        // give 50.
        if (entry->RecurringScheduleType == type) last = std::max(last, entry->EndTime());
    }
    return last;
}

IndexedDictionary<RecurringScheduleType, int64_t> SchedulesGlobalConfiguration::GetSchedulesEndTimes() const {
    IndexedDictionary<RecurringScheduleType, int64_t> endTimes;
    for (const ScheduleKind& kind : _kinds) {
        // An enabled kind without entries is added with 0, which then counts as the earliest end.
        if (kind.IsEnabled(*_logicConfig)) endTimes.Add(kind.Type, GetLastEndTime(kind.Type));
    }
    return endTimes;
}

std::optional<IndexedDictionary<RecurringScheduleType, int64_t>::Pair>
SchedulesGlobalConfiguration::GetFirstExpiringSchedule(
    const IndexedDictionary<RecurringScheduleType, int64_t>& endTimeToSchedule,
    const std::vector<RecurringScheduleType>& excludedTypes) {
    std::optional<IndexedDictionary<RecurringScheduleType, int64_t>::Pair> first;
    for (const auto& pair : endTimeToSchedule) {
        // On a tie the first pair stays: ends of 300, 200 and 200 give the second, or the third if
        // the second is excluded.
        if (first && first->Value <= pair.Value) continue;
        if (std::find(excludedTypes.begin(), excludedTypes.end(), pair.Key) == excludedTypes.end()) first = pair;
    }
    return first;
}

}  // namespace morvik
