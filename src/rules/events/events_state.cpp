/*
 * Keeps the player's part in challenge events and moves it from offered to closed.
 * StartChallengeEvents drops closed states and opens one for each event that is due; the two
 * result operations pay the rewards and close the state through CloseRun, and CatchUp closes those
 * that went by unplayed. The states live in _states under their event id, and the calendar
 * supplies the definitions. EventsState::Init must run first, because the methods reach the time,
 * the configuration and the tutorials through _gameProgress.
 */
#include "rules/events/events_state.h"

#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/shop/offers/bundle_states.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

MODEL_MEMBERS(EventResult) = {MEMBER(Difficulty), MEMBER(FinalScore), MEMBER(FinalRank), MEMBER(Rewards)};
// EventType is left out because Init works it out again from the id.
MODEL_MEMBERS(ChallengeEventState) = {
    MEMBER(EventId),
    MEMBER(HasStarted, Optional),
    MEMBER(EventStartTime),
    MEMBER(RewardsCollected),
};
// The states are stored under "s" and keyed by their own eventId, so a state's EventId has to
// agree with the key it was added under.
MODEL_MEMBERS(EventsState) = {
    MEMBER(_states, JsonKey("s"), MappedBy("eventId")),
    MEMBER(LastHexMapWelcomeMessageStartTime, Optional),
};
MODEL_MEMBERS(StartChallengeEventsOperation) = {};
MODEL_MEMBERS(ApplyEventFinalResultsPendingOperation) = {
    MEMBER(EventId),
    MEMBER(EventStartTime),
    MEMBER(DifficultyToResult, MappedBy("difficulty")),
};
MODEL_MEMBERS(ApplyAllianceEventFinalResultsPendingOperation) = {
    MEMBER(EventId),    MEMBER(EventStartTime), MEMBER(AllianceScore),     MEMBER(AllianceRank),
    MEMBER(GlobalRank), MEMBER(PersonalScore),  MEMBER(PlayerRankRewards), MEMBER(AllianceRankRewards),
};

void AddEventOperations(OperationRules& rules) {
    rules.Add<StartChallengeEventsOperation>([](GameProgress& state, auto& operation) {
        // The assignment yields the operation's own field, so the reference stays valid and
        // whoever holds the operation can read what was started.
        const auto& started = operation.StartedEvents = state.Events->StartChallengeEvents();
        // The events come in order of their start, and the first two each get their own offer
        // slot. A third would be started without an offer.
        if (started.size() > 0) state.Shop->EventBundleState->ActivateOffer(*started[0]);
        if (started.size() > 1) state.Shop->SecondEventBundleState->ActivateOffer(*started[1]);
    });
    ModelFamilyOf<PendingOperation>()
        .Add<ApplyEventFinalResultsPendingOperation>()
        .Add<ApplyAllianceEventFinalResultsPendingOperation>();
}

void ApplyEventFinalResultsPendingOperation::Apply(GameProgress& state) const {
    // When the event does not pay, nothing is closed either; the operation has no effect at all.
    if (!state.Events->PaysFor(EventId)) return;
    // Each difficulty has its own result, and the rewards of all of them are paid.
    for (const EventResult& result : DifficultyToResult.Values()) state.Shop->DonateEntities(result.Rewards);
    state.Events->CloseRun(EventId, EventStartTime);
}

void ApplyAllianceEventFinalResultsPendingOperation::Apply(GameProgress& state) const {
    if (!state.Events->PaysFor(EventId)) return;
    state.Shop->DonateEntities(PlayerRankRewards);
    state.Shop->DonateEntities(AllianceRankRewards);
    state.Events->CloseRun(EventId, EventStartTime);
}

// ---- one event ----

void ChallengeEventState::Init(GameProgress& gameProgress) {
    _gameProgress = &gameProgress;
    const EventsConfiguration& calendar = *gameProgress.Config->Events;
    EventType = calendar.GetEventType(EventId);
    // By house rules the stored start follows a run that has been moved in the calendar. Otherwise
    // CatchUp would see a different start and close the state. StartNow gives back the stored
    // value if the run is no longer found.
    if (gameProgress.Config->HouseRules) EventStartTime = calendar.StartNow(EventId, EventStartTime);
}

void ChallengeEventState::StartNewEvent(const GenericEventDefinition& definition) {
    EventId = definition.Id;
    EventStartTime = definition.StartTime();
    // Both flags must be reset: a fresh state has RewardsCollected set and would count as closed.
    HasStarted = false;
    RewardsCollected = false;
    EventType = definition.Type;
}

void ChallengeEventState::FinishEventWithNoRewards() {
    // The exchange returns the former value, so the change is recorded on the first closing and
    // further calls do nothing.
    if (!std::exchange(RewardsCollected, true)) _gameProgress->RecordChange(PreviousMajorEventFinished());
}

// ---- all of them ----

void EventsState::Init(GameProgress& gameProgress, bool firstTime) {
    _gameProgress = &gameProgress;
    // Cleared before the loop, so that a new game does not set up states left from before.
    if (firstTime) _states.Clear();
    for (const auto& state : _states.Values()) state->Init(gameProgress);
}

// Those that were played wait for their results.
void EventsState::CatchUp() {
    for (const auto& state : _states.Values()) {
        // Played states are left for the result operations, closed ones have nothing more to do.
        if (state->HasStarted || state->RewardsCollected) continue;
        const GenericEventDefinition* const event = GetOngoingEvent(state->EventType);
        // An unplayed state stays open only while its own run is ongoing and within quarantine. If
        // the state holds a start of 100 and the ongoing event of that type began at 700, its run
        // has passed and it is closed. A run that was cancelled or switched off gives no event
        // here and is closed too.
        if (!event || event->StartTime() != state->EventStartTime || event->IsQuarantineOver(_gameProgress->Time)) {
            state->FinishEventWithNoRewards();
        }
    }
}

// Looked up on every call rather than kept, so the answers follow the configuration the progress
// currently holds.
const EventsConfiguration& EventsState::Calendar() const { return *_gameProgress->Config->Events; }

bool EventsState::EventsEnabled() const {
    return _gameProgress->Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}

const GenericEventDefinition* EventsState::GetActiveEvent(EventType eventType) const {
    return EventsEnabled() ? Calendar().GetActiveEvent(eventType, _gameProgress->Time) : nullptr;
}

const GenericEventDefinition* EventsState::GetOngoingEvent(EventType eventType, bool shouldIgnoreDisable) const {
    return EventsEnabled() ? Calendar().GetOngoingEvent(eventType, _gameProgress->Time, shouldIgnoreDisable) : nullptr;
}

EventsState::Definitions EventsState::GetRecentActiveEvents(const EventFilter& filter) const {
    return EventsEnabled() ? Calendar().GetRecentActiveEvents(filter, _gameProgress->Time) : Definitions();
}

const GenericEventDefinition* EventsState::GetMostRecentActiveEvent(const EventFilter& filter) const {
    return EventsEnabled() ? Calendar().GetMostRecentActiveEvent(filter, _gameProgress->Time) : nullptr;
}

const GenericEventDefinition* EventsState::GetMostRecentOngoingEvent(const EventFilter& filter) const {
    return EventsEnabled() ? Calendar().GetMostRecentOngoingEvent(filter, _gameProgress->Time) : nullptr;
}

const ChallengeEventState* EventsState::GetChallengeEventState(const GenericEventDefinition& eventDefinition) const {
    const auto state = GLH::Lookup(_states, eventDefinition.Id);
    // The id alone is not enough, since an event returns under the same id: a state that began at
    // 100 is no answer for the run that began at 700.
    return state && state->EventStartTime == eventDefinition.StartTime() ? state.get() : nullptr;
}

const ChallengeEventState* EventsState::GetChallengeEventState(EventType eventType) const {
    if (!EventsEnabled()) return nullptr;
    // Matches by type alone, so the state may belong to an earlier occurrence than the one now
    // running; callers have to compare starts. The pointer is valid only as long as _states keeps
    // the state.
    return GLH::RandomFirst(_states.Values(), [&](const auto& state) { return state->EventType == eventType; }).get();
}

ChallengeEventState* EventsState::GetChallengeEventState(const std::string& eventId) {
    const auto state = GLH::Lookup(_states, eventId);
    if (!state) {
        Logging::LogWarning("Failed to get challenge event state for " + eventId +
                            ". Most likely this is due to players coming back after event expires");
    }
    return state.get();
}

bool EventsState::PaysFor(const std::string& eventId) {
    // House rules are asked first, so they pay without any state and without the warning that the
    // lookup would log.
    return _gameProgress->Config->HouseRules || GetChallengeEventState(eventId);
}

void EventsState::CloseRun(const std::string& eventId, int64_t startTime) {
    ChallengeEventState* const state = GetChallengeEventState(eventId);
    if (!state) return;
    const bool isAny = startTime == 0 || !_gameProgress->Config->HouseRules;
    // The start from the results is translated just as Init translated the stored one. If a run
    // moved from 100 to 150, the state holds 150 and results for 100 still match. A later run has
    // another start and stays open.
    if (isAny || state->EventStartTime == Calendar().StartNow(eventId, startTime)) state->FinishEventWithNoRewards();
}

bool EventsState::TryGetOngoingEventAndState(const EventFilter& criteria, const std::string& description,
                                             const GenericEventDefinition*& eventDefinition,
                                             const ChallengeEventState*& eventState) const {
    // Uses the server's clock and asks the calendar directly, so neither the state's time nor the
    // onboarding check applies here.
    eventDefinition = Calendar().GetMostRecentOngoingEvent(criteria, GameTime::ServerTimeSeconds());
    eventState = nullptr;
    if (eventDefinition) {
        if (!EventTypeUtils::IsChallengeEvent(eventDefinition->Type)) return true;
        // If this finds no state the method fails, yet eventDefinition remains set; callers must
        // go by the return value.
        eventState = GetChallengeEventState(*eventDefinition);
        if (eventState) return true;
    }
    if (!description.empty())
        Logging::LogWarning((eventDefinition ? "No state for ongoing " : "No ongoing ") + description);
    return false;
}

// A kind does not start again while its last occurrence waits for results. One that has closed without a fight does
// when new rules have put it off, or bring it back.
EventsState::Definitions EventsState::GetChallengeEventsToStart() const {
    const auto isDue = [this](const GenericEventDefinition& event) {
        // GetOngoingEvents also offers events in their aftermath, which must not be started any
        // more; IsActive rules them out.
        if (!EventTypeUtils::IsChallengeEvent(event.Type) || !event.IsActive(_gameProgress->Time)) return false;
        const ChallengeEventState* const state = GetChallengeEventState(event.Type);
        if (!state || (state->RewardsCollected && !state->HasStarted)) return true;
        // What is left here is an open state or one that was played and closed. A state played and
        // closed for the run at 100 does not let that run start again, but allows the one at 700.
        // If it still waits for its rewards, neither is due.
        return state->EventStartTime != event.StartTime() && !state->NeedsReward();
    };
    return Calendar().GetOngoingEvents(isDue, _gameProgress->Time);
}

EventsState::Definitions EventsState::StartChallengeEvents() {
    // Closed states go first, so that just the open ones are weighed when choosing what is due.
    _states = GLH::Where(_states, [](const auto& state) { return !state->RewardsCollected; });
    Definitions due = GetChallengeEventsToStart();
    for (const GenericEventDefinition* event : due) {
        const auto state = std::make_shared<ChallengeEventState>();
        // Init comes first because it supplies _gameProgress, which a later closing needs. The
        // type it derives from the still empty id is then replaced by StartNewEvent.
        state->Init(*_gameProgress);
        _states.Add(event->Id, state);
        state->StartNewEvent(*event);
    }
    return due;
}

}  // namespace morvik
