#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/json/owned.h"
#include "rules/events/event_definition.h"
#include "rules/events/event_scoring.h"

namespace morvik {

class HexMapConfiguration;

class RecurringEventEntry {
public:
    std::string Id;

    MODEL(RecurringEventEntry)
};

class RecurringEventsConfig {
public:
    std::vector<RecurringEventEntry> EventsRotation;

    MODEL(RecurringEventsConfig)
};

// The calendar of all events; it knows nothing of the player (events_state.h). The definitions that it answers live as
// long as the configuration.
class EventsConfiguration {
public:
    using Definitions = std::vector<const GenericEventDefinition*>;
    using RewardTable = IndexedDictionary<std::string, EventQuestLineRewards>;

    bool SeasonalEventsEnabled = false;
    bool SeasonalSummonEnabled = false;
    bool RecurringChallengeEventsEnabled = false;
    bool RecurringMercenaryEventsEnabled = false;
    bool RecurringMasterworkEventsEnabled = false;
    bool RecurringAllianceOpsEnabled = false;
    bool RecurringZombieEventsEnabled = false;
    bool RecurringMusicEventsEnabled = false;
    bool RecurringCostumeEventsEnabled = false;
    bool LegendsEventsEnabled = false;  // only the quest screen asks
    std::vector<std::string> EventIds;
    std::vector<GenericEventDefinition> UniqueEvents;
    std::vector<GenericEventDefinition> RecurringEventEntries;
    RecurringEventsConfig RecurringChallengeEvents;
    RecurringEventsConfig RecurringMercenaryEvents;
    RecurringEventsConfig RecurringMasterworkEvents;
    RecurringEventsConfig RecurringZombieEvents;
    RecurringEventsConfig RecurringAllianceOps;
    RecurringEventsConfig MonsterIslandEvents;
    RecurringEventsConfig RecurringMusicEvents;
    RecurringEventsConfig RecurringCostumeEvents;
    EventsScoringConfiguration EventsScoring;
    std::string LegendsEventId;
    int32_t EventCountdownDuration = 0;  // how long before its start an event is announced
    int32_t EventQuarantineDurationSeconds = 0;
    int32_t EventAftermathDurationSeconds = 0;
    int32_t EventClientAftermathDurationSeconds = 0;
    RewardTable EventQuestLineToFinalRewards;
    RewardTable AllianceEventPlayerRankRewards;  // these two by event
    RewardTable AllianceEventAllianceRankRewards;
    Owned<HexMapConfiguration> HexMap;

    void Validate() const;

    bool IsDisabled(const GenericEventDefinition& eventDefinition) const;
    bool HexMapEnabled() const;
    static bool IsEventRecurring(EventType type) { return EventTypeUtils::IsRecurringEvent(type); }

    // ---- the calendar: enabled events by their start ----

    // An event is "ongoing" from its start to the end of its aftermath, "recently active" up to its own end; both ends
    // count. It is "active" before its end.
    Definitions GetMatchingEvents(const EventFilter& filter) const;
    Definitions GetOngoingEvents(const EventFilter& filter, int64_t gameTime) const;
    Definitions GetRecentActiveEvents(const EventFilter& filter, int64_t gameTime) const;
    const GenericEventDefinition* GetMostRecentOngoingEvent(const EventFilter& filter, int64_t gameTime) const;
    const GenericEventDefinition* GetMostRecentActiveEvent(const EventFilter& filter, int64_t gameTime) const;
    const GenericEventDefinition* GetFirstMatchingEvent(const EventFilter& filter, int64_t gameTime) const;  // to come
    const GenericEventDefinition* GetOngoingEvent(EventType eventType, int64_t gameTime,
                                                  bool shouldIgnoreDisable = false) const;
    const GenericEventDefinition* GetActiveEvent(EventType eventType, int64_t gameTime) const;

    // ---- by id, enabled or not ----

    // An event comes back under its id: a run is known by that and its start. None for one that was cancelled.
    const GenericEventDefinition* GetLastRun(std::string_view eventId, int64_t begunBefore) const;
    // New rules may have moved it since. The second keeps the former start of one that was taken out.
    const GenericEventDefinition* GetRunBegunAt(std::string_view eventId, int64_t start) const;
    int64_t StartNow(std::string_view eventId, int64_t formerStart) const;
    EventType GetEventType(std::string_view eventId) const;  // Seasonal for an unknown one
    bool IsSeasonalEvent(std::string_view eventId) const { return GetEventType(eventId) == EventType::Seasonal; }
    ElementType GetEventAssociatedElement(std::string_view eventId) const;
    bool EventSummonActive(std::string_view eventId, int64_t gameTime) const;

private:
    void Init();
    void ValidateNoEventsTypeOverlapping() const;
    static bool BundlesConfigured(std::span<const GenericEventDefinition> events);

    std::vector<GenericEventDefinition*> _allEventDefinitions;

    MODEL(EventsConfiguration)
};

}  // namespace morvik
