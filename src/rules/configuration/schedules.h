#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/model.h"

namespace morvik {

class LogicConfiguration;

MORVIK_ENUM(RecurringScheduleType, RaidSeason, PathOfValor, ChallengeEvents, MercenaryEvents, MasterworkEvents,
            AllianceOps, SeasonalEvents, Offer = 9, ZombieEvents, RaidTournament, NeonCitySummon, LegendsSummon,
            MonsterIsland, MusicEvents, Costume)

// A dated entry of the configuration: a season, an event, an offer, a scheduled summon. Times are game time in seconds.
class ScheduleEntry {
public:
    virtual ~ScheduleEntry() = default;

    virtual std::string Identifier() const = 0;
    virtual int64_t StartTime() const = 0;
    virtual int64_t EndTime() const = 0;

    // Set when the schedules are gathered.
    morvik::RecurringScheduleType RecurringScheduleType = morvik::RecurringScheduleType::RaidSeason;

    bool EndedRecentlyOrInProgress(int64_t currentTime, int32_t daysBuffer) const;
    bool operator==(const ScheduleEntry& other) const;

    // New rules may move what is running. Of the entries of one calendar this is the one that began at that time: the
    // same start, or else the nearest that cannot be another run. None for one that was taken out.
    static const ScheduleEntry* FindBegunAt(int64_t start, std::span<const ScheduleEntry* const> entries);
};

// The same for a list of entries, of which some may not count.
template <class Entries, class Filter>
auto FindBegunAt(int64_t start, const Entries& entries, const Filter& counts) {
    std::vector<const ScheduleEntry*> calendar;
    for (const auto& entry : entries) {
        if (counts(entry)) calendar.push_back(&entry);
    }
    return static_cast<decltype(&*entries.begin())>(ScheduleEntry::FindBegunAt(start, calendar));
}

// Where the entries of one kind lie, and what switches it on:
//
//     {RecurringScheduleType::RaidSeason,
//      [](auto& rules, auto& add) { for (auto& entry : rules.Raids->SeasonEntries) add(entry); },
//      [](auto&) { return true; }},
struct ScheduleKind {
    RecurringScheduleType Type;
    void (*ForEachEntry)(LogicConfiguration& rules, const std::function<void(ScheduleEntry&)>& add);
    bool (*IsEnabled)(const LogicConfiguration& rules);

    static std::span<const ScheduleKind> All();
};

// All dated entries of all features in one list.
class SchedulesGlobalConfiguration {
public:
    // Gathers the entries, which belong to the sections of the configuration. Tests bring kinds of their own, which
    // stay theirs.
    void Init(LogicConfiguration& logicConfig, std::span<const ScheduleKind> kinds = ScheduleKind::All());

    // By start time, end time and identifier; those of disabled kinds too.
    const std::vector<ScheduleEntry*>& GetAllRecurringSchedules() const { return _allSchedules; }

    bool IsScheduleEnabled(RecurringScheduleType type) const;  // fails for a kind that does not exist
    int64_t GetLastEndTime(RecurringScheduleType type) const;  // 0 when it has no entry

    // Of the enabled kinds, in the order of the enumeration.
    IndexedDictionary<RecurringScheduleType, int64_t> GetSchedulesEndTimes() const;

    // The kind that ends first, and when; none when all are excluded.
    static std::optional<IndexedDictionary<RecurringScheduleType, int64_t>::Pair> GetFirstExpiringSchedule(
        const IndexedDictionary<RecurringScheduleType, int64_t>& endTimeToSchedule,
        const std::vector<RecurringScheduleType>& excludedTypes);

private:
    const LogicConfiguration* _logicConfig = nullptr;
    std::span<const ScheduleKind> _kinds;
    std::vector<ScheduleEntry*> _allSchedules;

    MODEL(SchedulesGlobalConfiguration)
};

}  // namespace morvik
