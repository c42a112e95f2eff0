/*
 * Builds one calendar out of the separately loaded event lists and answers questions about it by
 * time, type or id. Once the configuration is read, Init works out the derived end times and fills
 * _allEventDefinitions with pointers to the events, sorted by start. The time queries walk that
 * order and stop at the first event that starts too late, so the order must hold before they are
 * called. IsDisabled keeps cancelled and switched-off events out of them, while the lookups by id
 * don't consult the switches of the recurring types. Validate uses the same queries and therefore
 * needs Init to have run.
 */
#include "rules/events/events_configuration.h"

#include <algorithm>

#include "rules/common/contradiction.h"
#include "rules/common/glh.h"
#include "rules/hexmap/hex_map_configuration.h"

namespace morvik {

// QuarantineEndTime and AftermathEndTime are not listed because Init derives them from _endTime
// and the configured durations.
MODEL_MEMBERS(GenericEventDefinition) = {
    MEMBER(Id),
    MEMBER(Type),
    MEMBER(AssociatedElementType, Optional),
    MEMBER(_startTime),
    MEMBER(_endTime),
    MEMBER(EventBundle, Optional),
    MEMBER(EventOffer, Optional),
    MEMBER(Skipped, Optional),
};
MODEL_MEMBERS(RecurringEventEntry) = {MEMBER(Id)};
MODEL_MEMBERS(RecurringEventsConfig) = {MEMBER(EventsRotation)};
// AFTER_READ runs Init once the members are filled, as it needs both event lists and both
// durations. _allEventDefinitions is derived there and so has no entry here.
MODEL_MEMBERS(EventsConfiguration) = {
    MEMBER(SeasonalEventsEnabled),
    MEMBER(SeasonalSummonEnabled),
    MEMBER(RecurringChallengeEventsEnabled),
    MEMBER(RecurringMercenaryEventsEnabled),
    MEMBER(RecurringMasterworkEventsEnabled),
    MEMBER(RecurringAllianceOpsEnabled),
    MEMBER(RecurringZombieEventsEnabled),
    MEMBER(RecurringMusicEventsEnabled),
    MEMBER(RecurringCostumeEventsEnabled),
    MEMBER(LegendsEventsEnabled),
    MEMBER(EventIds),
    MEMBER(UniqueEvents),
    MEMBER(RecurringEventEntries),
    MEMBER(RecurringChallengeEvents),
    MEMBER(RecurringMercenaryEvents),
    MEMBER(RecurringMasterworkEvents),
    MEMBER(RecurringZombieEvents),
    MEMBER(RecurringAllianceOps),
    MEMBER(MonsterIslandEvents),
    MEMBER(RecurringMusicEvents),
    MEMBER(RecurringCostumeEvents),
    MEMBER(EventsScoring),
    MEMBER(LegendsEventId),
    MEMBER(EventCountdownDuration),
    MEMBER(EventQuarantineDurationSeconds),
    MEMBER(EventAftermathDurationSeconds),
    MEMBER(EventClientAftermathDurationSeconds),
    MEMBER(EventQuestLineToFinalRewards, MappedBy("id")),
    MEMBER(AllianceEventPlayerRankRewards, MappedBy("id")),
    MEMBER(AllianceEventAllianceRankRewards, MappedBy("id")),
    MEMBER(HexMap),
    AFTER_READ(Init),
};

namespace {

// Relies on the list being in calendar order, where the last entry is the one that started latest.
// Null if the list is empty.
const GenericEventDefinition* LastOf(const EventsConfiguration::Definitions& events) {
    return events.empty() ? nullptr : events.back();
}

// Takes the first match in list order, not by time, and looks at disabled events too. The answer
// points into the caller's storage, so it lives no longer than that.
const GenericEventDefinition* FindEvent(std::span<const GenericEventDefinition> events, const EventFilter& filter) {
    const auto found = std::ranges::find_if(events, filter);
    return found == events.end() ? nullptr : &*found;
}

}  // namespace

// The types that get extra time after their end and for which a player state is kept. Seasonal,
// Legends and RecurringCostume are not among them.
bool EventTypeUtils::IsChallengeEvent(EventType type) {
    using enum EventType;
    return type == RecurringChallenge || type == RecurringMercenary || type == AllianceOps ||
           type == RecurringMasterwork || type == RecurringZombie || type == MonsterIsland || type == RecurringMusic;
}

// Both periods are counted from the end of the event, not one after the other. With an end of
// 1000, a quarantine of 300 and an aftermath of 600, a challenge event gets 1300 and 1600; another
// type gets 1000 for both.
void GenericEventDefinition::Init(int32_t quarantineDuration, int32_t aftermathDuration) {
    const bool ranked = EventTypeUtils::IsChallengeEvent(Type);
    QuarantineEndTime = _endTime + (ranked ? quarantineDuration : 0);
    AftermathEndTime = _endTime + (ranked ? aftermathDuration : 0);
}

void EventsConfiguration::Init() {
    // The calendar keeps addresses of the vectors' elements, so neither vector may grow, shrink or
    // be reordered afterwards. Entries are appended without clearing, so a second run would list
    // every event twice.
    for (auto* events : {&UniqueEvents, &RecurringEventEntries}) {
        for (GenericEventDefinition& event : *events) {
            event.Init(EventQuarantineDurationSeconds, EventAftermathDurationSeconds);
            _allEventDefinitions.push_back(&event);
        }
    }
    // The id breaks ties between equal starts, which makes the order independent of how the lists
    // were written. The views are safe to compare because the ids stay in place: only pointers are
    // moved.
    std::ranges::stable_sort(_allEventDefinitions, {}, [](const GenericEventDefinition* event) {
        return std::pair(event->StartTime(), std::string_view(event->Id));
    });
}

void EventsConfiguration::Validate() const {
    ValidateNoEventsTypeOverlapping();
    GLH::Assert(BundlesConfigured(UniqueEvents));
    // The hex map is validated even when it is switched off.
    HexMap->Validate();
}

// A cancelled event may be replaced by another in its place.
void EventsConfiguration::ValidateNoEventsTypeOverlapping() const {
    const auto span = [](const GenericEventDefinition& event, int64_t end) {
        return event.Id + "[" + std::to_string(event.StartTime()) + "," + std::to_string(end) + "]";
    };
    // Goes through enabled events, and the probes below skip disabled ones as well, so a cancelled
    // or switched-off event conflicts with nothing.
    for (const GenericEventDefinition* event : GetMatchingEvents(GLH::Every())) {
        // Compares addresses rather than ids, since two runs of one event share an id and must
        // still not overlap.
        const EventFilter sibling = [&](const auto& other) { return other.Type == event->Type && &other != event; };
        // Probing both ends is enough because every event gets its turn. With A from 100 to 500
        // and B from 200 to 300, A's probes at 100 and 500 miss B, but B's probe at 200 finds A.
        // Both ends count, so a start at 500 also conflicts with an aftermath that ends at 500.
        const GenericEventDefinition* other = GetMostRecentOngoingEvent(sibling, event->StartTime());
        if (!other) other = GetMostRecentOngoingEvent(sibling, event->AftermathEndTime);
        if (!other) continue;
        throw Contradiction(*event, "Event " + span(*event, event->AftermathEndTime) + " conflicts with " +
                                        span(*other, other->EndTime()));
    }
}

bool EventsConfiguration::BundlesConfigured(std::span<const GenericEventDefinition> events) {
    // Searches for an offender: a recurring event whose bundle is missing or empty, which are
    // treated alike. An empty list passes.
    return !FindEvent(events, [](const GenericEventDefinition& event) {
        return IsEventRecurring(event.Type) && event.EventBundle.value_or("").empty();
    });
}

bool EventsConfiguration::HexMapEnabled() const { return HexMap->Enabled; }

bool EventsConfiguration::IsDisabled(const GenericEventDefinition& eventDefinition) const {
    // A cancelled event is off whatever the switch of its type says.
    if (eventDefinition.Skipped) return true;
    switch (eventDefinition.Type) {
        case EventType::RecurringChallenge: return !RecurringChallengeEventsEnabled;
        case EventType::Seasonal: return !SeasonalEventsEnabled;
        case EventType::RecurringMercenary: return !RecurringMercenaryEventsEnabled;
        case EventType::AllianceOps: return !RecurringAllianceOpsEnabled;
        case EventType::RecurringMasterwork: return !RecurringMasterworkEventsEnabled;
        case EventType::RecurringZombie: return !RecurringZombieEventsEnabled;
        // This type has no switch of its own among the flags here; it follows the hex map's.
        case EventType::MonsterIsland: return !HexMapEnabled();
        case EventType::RecurringMusic: return !RecurringMusicEventsEnabled;
        case EventType::RecurringCostume: return !RecurringCostumeEventsEnabled;
        // Types without a case, such as Legends, can be turned off only through Skipped.
        default: return false;
    }
}

// ---- the calendar ----

EventsConfiguration::Definitions EventsConfiguration::GetMatchingEvents(const EventFilter& filter) const {
    Definitions matching;
    for (const GenericEventDefinition* event : _allEventDefinitions) {
        if (!IsDisabled(*event) && filter(*event)) matching.push_back(event);
    }
    return matching;
}

EventsConfiguration::Definitions EventsConfiguration::GetOngoingEvents(const EventFilter& filter,
                                                                       int64_t gameTime) const {
    Definitions ongoing;
    for (const GenericEventDefinition* event : _allEventDefinitions) {
        // Every later entry starts later still, so the walk can end here. Ends are not sorted, so
        // all earlier entries have to be tested: a long event may outlast one that began after it.
        if (event->StartTime() > gameTime) break;
        // The last second of the aftermath still counts: with a start of 100 and an aftermath end
        // of 400, the event is listed at 400 and gone at 401.
        if (gameTime <= event->AftermathEndTime && !IsDisabled(*event) && filter(*event)) ongoing.push_back(event);
    }
    return ongoing;
}

EventsConfiguration::Definitions EventsConfiguration::GetRecentActiveEvents(const EventFilter& filter,
                                                                            int64_t gameTime) const {
    // Narrows the ongoing events to those whose own end has not passed. This loses none as long as
    // the aftermath duration is not negative, because the aftermath then ends no earlier than the
    // event.
    return GetOngoingEvents([&](const auto& event) { return gameTime <= event.EndTime() && filter(event); }, gameTime);
}

const GenericEventDefinition* EventsConfiguration::GetMostRecentOngoingEvent(const EventFilter& filter,
                                                                             int64_t gameTime) const {
    // Where several overlap, the latest start wins, even if an earlier one runs longer. Equal
    // starts are decided by the greater id.
    return LastOf(GetOngoingEvents(filter, gameTime));
}

const GenericEventDefinition* EventsConfiguration::GetMostRecentActiveEvent(const EventFilter& filter,
                                                                            int64_t gameTime) const {
    return LastOf(GetRecentActiveEvents(filter, gameTime));
}

const GenericEventDefinition* EventsConfiguration::GetFirstMatchingEvent(const EventFilter& filter,
                                                                         int64_t gameTime) const {
    return GLH::RandomFirst(_allEventDefinitions, [&](const GenericEventDefinition* event) {
        // The start must lie strictly ahead. An event that starts at 500 is no longer to come at
        // 500; from then on GetOngoingEvents has it.
        return event->StartTime() > gameTime && !IsDisabled(*event) && filter(*event);
    });
}

const GenericEventDefinition* EventsConfiguration::GetOngoingEvent(EventType eventType, int64_t gameTime,
                                                                   bool shouldIgnoreDisable) const {
    for (const GenericEventDefinition* event : _allEventDefinitions) {
        if (event->StartTime() > gameTime) break;
        if (event->Type != eventType || gameTime > event->AftermathEndTime) continue;
        // Returns the earliest start that fits. Validate rejects overlapping enabled events of one
        // type, so normally there is one candidate; with shouldIgnoreDisable, cancelled events are
        // candidates too and may overlap others.
        if (shouldIgnoreDisable || !IsDisabled(*event)) return event;
    }
    return nullptr;
}

const GenericEventDefinition* EventsConfiguration::GetActiveEvent(EventType eventType, int64_t gameTime) const {
    const GenericEventDefinition* const event = GetOngoingEvent(eventType, gameTime);
    // The end is exclusive here, unlike in GetRecentActiveEvents: for an end of 1000 this answers
    // the event at 999 and null at 1000.
    return event && gameTime < event->EndTime() ? event : nullptr;
}

// ---- by id ----

const GenericEventDefinition* EventsConfiguration::GetLastRun(std::string_view eventId, int64_t begunBefore) const {
    const GenericEventDefinition* last = nullptr;
    for (const GenericEventDefinition* event : _allEventDefinitions) {
        // The bound is strict, so passing a run's own start gives the run before it: with starts
        // at 100, 200 and 300, asking for 300 finds the one at 200.
        if (event->StartTime() >= begunBefore) break;
        if (event->Id == eventId && !event->Skipped) last = event;
    }
    return last;
}

const GenericEventDefinition* EventsConfiguration::GetRunBegunAt(std::string_view eventId, int64_t start) const {
    std::vector<const ScheduleEntry*> runs;
    for (const GenericEventDefinition* event : _allEventDefinitions) {
        if (event->Id == eventId && !event->Skipped) runs.push_back(event);
    }
    // The downcast holds because the candidates gathered above are all GenericEventDefinition
    // objects, and a null stays null.
    return static_cast<const GenericEventDefinition*>(ScheduleEntry::FindBegunAt(start, runs));
}

int64_t EventsConfiguration::StartNow(std::string_view eventId, int64_t formerStart) const {
    const GenericEventDefinition* const run = GetRunBegunAt(eventId, formerStart);
    return run ? run->StartTime() : formerStart;
}

EventType EventsConfiguration::GetEventType(std::string_view eventId) const {
    // Without this exit an empty id would fall through to the last line and come back as a real
    // type.
    if (eventId.empty()) return EventType::None;
    const auto hasId = [&](const auto& event) { return event.Id == eventId; };
    // Unique events carry their own type. Recurring ids are typed by the rotation that lists them,
    // not by their calendar entries, and the first rotation in the table wins.
    if (const GenericEventDefinition* unique = FindEvent(UniqueEvents, hasId)) return unique->Type;
    const std::pair<const RecurringEventsConfig&, EventType> rotations[] = {
        {RecurringChallengeEvents, EventType::RecurringChallenge},
        {RecurringMercenaryEvents, EventType::RecurringMercenary},
        {RecurringMasterworkEvents, EventType::RecurringMasterwork},
        {RecurringZombieEvents, EventType::RecurringZombie},
        {RecurringAllianceOps, EventType::AllianceOps},
        {MonsterIslandEvents, EventType::MonsterIsland},
        {RecurringCostumeEvents, EventType::RecurringCostume},
        {RecurringMusicEvents, EventType::RecurringMusic},
    };
    for (const auto& [rotation, type] : rotations) {
        if (GLH::Any(rotation.EventsRotation, hasId)) return type;
    }
    return eventId == LegendsEventId ? EventType::Legends : EventType::Seasonal;
}

ElementType EventsConfiguration::GetEventAssociatedElement(std::string_view eventId) const {
    const auto hasId = [&](const GenericEventDefinition& event) { return event.Id == eventId; };
    const GenericEventDefinition* event = FindEvent(UniqueEvents, hasId);
    // Unique events take precedence over recurring entries with the same id.
    if (!event) event = FindEvent(RecurringEventEntries, hasId);
    return event ? event->AssociatedElementType : ElementType::None;
}

bool EventsConfiguration::EventSummonActive(std::string_view eventId, int64_t gameTime) const {
    const auto runs = [&](const GenericEventDefinition& event) {
        return event.IsActive(gameTime) && event.Id == eventId;
    };
    const auto summons = [&](const GenericEventDefinition& event) {
        return runs(event) && (SeasonalSummonEnabled || event.Type != EventType::Seasonal);
    };
    // Every run of the id is tested by itself, so one that covers the time is enough. The seasonal
    // switch applies to unique events.
    return GLH::Any(UniqueEvents, summons) || GLH::Any(RecurringEventEntries, runs);
}

}  // namespace morvik
