#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/events/event_definition.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class EventsConfiguration;
class GameProgress;

// How a player has done on one difficulty of an event.
class EventResult {
public:
    QuestLineDifficulty Difficulty = QuestLineDifficulty::None;
    int32_t FinalScore = 0;
    int32_t FinalRank = 0;
    std::vector<EntityIdWithAmount> Rewards;

    MODEL(EventResult)
};

using EventResults = IndexedDictionary<QuestLineDifficulty, EventResult>;

// A player's part in one occurrence of a challenge event: offered, then played, then closed.
class ChallengeEventState {
public:
    std::string EventId;
    bool HasStarted = false;  // a battle was scored
    int64_t EventStartTime = 0;
    bool RewardsCollected = true;                           // or the event is over without any
    morvik::EventType EventType = morvik::EventType::None;  // not stored

    bool NeedsReward() const { return HasStarted && !RewardsCollected; }

    void Init(GameProgress& gameProgress);
    void StartNewEvent(const GenericEventDefinition& definition);
    void MarkStarted() { HasStarted = true; }
    void FinishEventWithNoRewards();

private:
    GameProgress* _gameProgress = nullptr;

    MODEL(ChallengeEventState)
};

// The player's side of the calendar (events_configuration.h). Until the onboarding is done there are no events.
class EventsState {
public:
    using Definitions = std::vector<const GenericEventDefinition*>;

    int64_t LastHexMapWelcomeMessageStartTime = 0;

    void Init(GameProgress& gameProgress, bool firstTime);
    void CatchUp();

    bool EventsEnabled() const;

    // At the state's time.
    const GenericEventDefinition* GetActiveEvent(EventType eventType) const;
    const GenericEventDefinition* GetOngoingEvent(EventType eventType, bool shouldIgnoreDisable = false) const;
    Definitions GetRecentActiveEvents(const EventFilter& filter) const;
    const GenericEventDefinition* GetMostRecentActiveEvent(const EventFilter& filter) const;
    const GenericEventDefinition* GetMostRecentOngoingEvent(const EventFilter& filter) const;

    const auto& CurrentEvents() const { return _states; }  // by event
    const ChallengeEventState* GetChallengeEventState(const GenericEventDefinition& eventDefinition) const;
    const ChallengeEventState* GetChallengeEventState(EventType eventType) const;
    ChallengeEventState* GetChallengeEventState(const std::string& eventId);  // none, with a warning

    // For screens: by the server's clock. An event that is no challenge has no state. With a description, a failure is
    // a warning in the log.
    bool TryGetOngoingEventAndState(const EventFilter& criteria, const std::string& description,
                                    const GenericEventDefinition*& eventDefinition,
                                    const ChallengeEventState*& eventState) const;

    Definitions GetChallengeEventsToStart() const;
    Definitions StartChallengeEvents();
    bool PaysFor(const std::string& eventId);  // by the common rules, only while the player has a state of it
    // Its results have come. By house rules a later run of the same event stays open; a start of 0 stands for whichever
    // there is.
    void CloseRun(const std::string& eventId, int64_t startTime);
    void MarkLastHexMapWelcomeMessage(int64_t hexMapStartTime) { LastHexMapWelcomeMessageStartTime = hexMapStartTime; }

private:
    const EventsConfiguration& Calendar() const;

    IndexedDictionary<std::string, std::shared_ptr<ChallengeEventState>> _states;
    GameProgress* _gameProgress = nullptr;

    MODEL(EventsState)
};

// A challenge event was closed.
class PreviousMajorEventFinished : public GameProgressEventOf<GameProgressEventType::PreviousMajorEventFinished> {};

}  // namespace morvik
