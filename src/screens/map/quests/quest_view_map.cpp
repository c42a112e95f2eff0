/*
 * Fills the quest map: event buttons, countdowns, and a slot with a position for the quest lines
 * on offer. RefreshQuests drives it, and its order matters. The aftermath button and both
 * countdown steps come first, because PlaceSlots must know whether an event button already holds
 * the middle. PlaceSlots then walks the active lines, hands out spawn points through
 * FreeSpawnPoints and records in _activeQuestLineIdToSlot which slot stands for which line.
 * InitSlot does the final set-up for these slots and for the class quest's slot.
 */
#include <algorithm>
#include <numeric>

#include "client/progress/configuration_manager.h"
#include "client/quests/quest_manager.h"
#include "client/services/feature_status.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/map/quests/quest_activity.h"
#include "screens/map/quests/quest_slot.h"
#include "screens/map/quests/quest_view_controller.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "ui/stack/activity_manager.h"

// The quest map: which lines get a slot, and where.
namespace morvik {

namespace {

// InitSlot divides the view's height by this and keeps the factor within 1 and 1.25. A view 2160
// high gives 1.125, so a point at y -400 moves down to -450; one 2880 high would give 1.5, is held
// to 1.25, and the point lands at -500.
constexpr float HeightOfSpawnPoints = 1920;  // of the screen that they are laid out for

// Hands out each spawn point at most once. It keeps a reference to the points, so their vector
// must outlive it.
class FreeSpawnPoints {
public:
    // _free starts as the indices 0, 1, 2 and so on, in ascending order.
    explicit FreeSpawnPoints(const std::vector<Vector2>& points) : _points(points), _free(points.size()) {
        std::iota(_free.begin(), _free.end(), 0);
    }

    // The wanted one, or else the lowest that is free; none when the map is full.
    std::optional<Vector2> Take(int32_t wanted) {
        if (_free.empty()) return std::nullopt;
        // A wanted index that is taken or out of range is not in _free, so it falls back to the
        // front. With three points, Take(0), Take(0) and Take(7) yield points 0, 1 and 2, and a
        // fourth call yields nothing.
        const int32_t index = std::ranges::count(_free, wanted) ? wanted : _free.front();
        // Erasing keeps the rest in order, so the front stays the lowest free index.
        std::erase(_free, index);
        return _points[index];
    }

private:
    const std::vector<Vector2>& _points;
    std::vector<int32_t> _free;
};

}  // namespace

bool IsPlayedOnQuestScreen(EventType type) {
    return type == EventType::None || type == EventType::Legends || type == EventType::RecurringCostume;
}

void QuestViewController::RefreshQuests(bool isResume) {
    const bool aftermath = RefreshAftermathButton();
    RefreshCountdown();
    // Must follow RefreshCountdown, since it may take over the first countdown's place and switch
    // off the second.
    RefreshLockedAllianceQuestSlot();
    // Active() is read here, after both countdown steps, because either of them can switch the
    // countdown on.
    PlaceSlots(aftermath || _eventCountdown->Active());
    RefreshClassQuestSlot();
    RefreshActiveSlot(isResume);
}

// Returns whether the button is showing, which keeps the first major line out of the middle.
bool QuestViewController::RefreshAftermathButton() {
    const EventsConfiguration& events = _questManager->EventsConfig();
    const int64_t now = GameTime::ServerTimeSeconds();
    const auto over = events.GetOngoingEvents(
        [&](const GenericEventDefinition& event) {
            return EventTypeUtils::IsMajorEvent(event.Type) && event.Type != EventType::MonsterIsland &&
                   event.IsClientAftermath(now, events.EventClientAftermathDurationSeconds);
        },
        now);
    IEventAftermathButton* button = _eventAftermathButton->Get<IEventAftermathButton>();
    // Without the button component, or with no event in its aftermath, the object is switched off;
    // front() below relies on the list not being empty.
    const bool shown = button && !over.empty();
    _eventAftermathButton->SetActive(shown);
    if (shown) button->SetCurrentEvent(*over.front());
    return shown;
}

void QuestViewController::RefreshCountdown() {
    const EventsConfiguration& events = _questManager->EventsConfig();
    // Stays empty when the manager reports a negative countdown, and then both places are hidden.
    EventsConfiguration::Definitions coming;
    if (_questManager->NextQuestEventCountdown() >= 0) {
        const int64_t now = _activity->CurrentProgress().Time;
        const auto isAnnounced = [now](const GenericEventDefinition& event) {
            return EventTypeUtils::IsChallengeEvent(event.Type) && event.Type != EventType::MonsterIsland &&
                   event.StartTime() > now;
        };
        // The query is made for a moment one countdown duration ahead, while the filter compares
        // with the real now, so events that have already started drop out.
        coming = events.GetRecentActiveEvents(isAnnounced, now + events.EventCountdownDuration);
    }
    // Shows the event at that index of the list, or hides the place when the list is too short.
    // One coming event thus fills the first place and leaves the second off.
    const auto show = [&](engine::Object& place, size_t index) {
        IEventCountdown* countdown = place.Get<IEventCountdown>();
        const bool shown = countdown && index < coming.size();
        place.SetActive(shown);
        if (shown) countdown->ConfigureChallengeEvent(*_activity, *coming[index]);
    };
    show(*_secondEventCountdown, 1);
    show(*_eventCountdown, 0);
}

void QuestViewController::RefreshLockedAllianceQuestSlot() {
    const GenericEventDefinition* event = _activity->CurrentProgress().Events->GetActiveEvent(EventType::AllianceOps);
    IEventCountdown* countdown = _eventCountdown->Get<IEventCountdown>();
    // The alliance countdown is for a player who is not eligible for the running event. In the
    // other cases the places stay as RefreshCountdown left them.
    if (!countdown || !event || event->IsPlayerEligible(_activity->AllianceJoined())) return;
    _eventCountdown->SetActive(true);
    _secondEventCountdown->SetActive(false);
    countdown->ConfigureAllianceQuest(*_activity, *event);
}

// Ordinary lines are on offer at once and Legends lines hang on a single switch. Other types need
// an active event of their type that is the very one the line comes from, and a player eligible
// for it.
bool QuestViewController::IsOnOffer(const QuestLineConfiguration& config, EventType type) const {
    const EventsConfiguration& events = _questManager->EventsConfig();
    if (type == EventType::None) return true;
    if (type == EventType::Legends) return events.LegendsEventsEnabled;
    if (type == EventType::Seasonal && !events.SeasonalEventsEnabled) return false;
    const GenericEventDefinition* event = events.GetActiveEvent(type, GameTime::ServerTimeSeconds());
    return event && event->Id == config.EventOrigin && event->IsPlayerEligible(_activity->AllianceJoined());
}

// The first major event stands in the middle, unless an event's button does. Lines of one event share a slot.
void QuestViewController::PlaceSlots(bool eventButtonShown) {
    // Start afresh, so that lines which have lost their slot leave no pointer behind.
    _activeQuestLineIdToSlot.clear();
    FreeSpawnPoints points(_activity->ClientConfiguration().MapSpawnPoints);
    const auto isRecurring = [](const auto& event) { return EventTypeUtils::IsRecurringEvent(event.Type); };
    // Takes point 0 out of play by discarding the result. A line that wants index 0 then gets the
    // lowest one left, usually 1.
    if (eventButtonShown || _activity->CurrentProgress().Events->GetMostRecentOngoingEvent(isRecurring)) points.Take(0);

    size_t ordinary = 0, majors = 0;
    EventType previous = EventType::None;
    QuestSlot* seasonalSlot = nullptr;
    for (const ActiveQuestLine& line : _questManager->GetActiveQuestLines()) {
        // Keeps _questSlots[ordinary++] below within bounds. It also ends the search for major
        // lines further down the list.
        if (ordinary == _questSlots.size()) break;
        if (_questManager->IsQuestlineExpired(line.Id)) continue;
        const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
        const EventType type = _questManager->EventsConfig().GetEventType(config.EventOrigin);
        // The exchange stores this line's type and compares the one before it in a single step.
        // Ordinary lines are exempt, so several in a row can each get a slot.
        if (std::exchange(previous, type) == type && type != EventType::None) continue;
        if (!IsOnOffer(config, type)) continue;
        // A seasonal line that gets here after the first uses no point and no slot of its own; its
        // id leads to the first one's slot.
        if (type == EventType::Seasonal && seasonalSlot) {
            _activeQuestLineIdToSlot[line.Id] = seasonalSlot;
            continue;
        }

        const bool major = type == EventType::Legends || EventTypeUtils::IsChallengeEvent(type);
        // The line in the middle uses up no spawn point.
        const std::optional<Vector2> position =
            major && majors == 0 && !eventButtonShown ? Vector2() : points.Take(line.MapPositionIndex);
        // With no point left the loop still goes on, because a first major line may yet stand in
        // the middle without one.
        if (!position) continue;
        // The counters move only once a position is certain, so afterwards they tell exactly which
        // slots were used.
        QuestSlot& slot = !major          ? *_questSlots[ordinary++]
                          : majors++ == 0 ? *_majorEventQuestSlot
                                          : *_secondaryMajorEventQuestSlot;
        if (type == EventType::Seasonal) seasonalSlot = &slot;
        _activeQuestLineIdToSlot[line.Id] = &slot;
        InitSlot(slot, line, *position);
    }
    // With five slots and two ordinary lines placed, slots 2, 3 and 4 are switched off.
    for (size_t i = ordinary; i < _questSlots.size(); i++) _questSlots[i]->Owner().SetActive(false);
    if (majors < 1) _majorEventQuestSlot->Owner().SetActive(false);
    if (majors < 2) _secondaryMajorEventQuestSlot->Owner().SetActive(false);
}

void QuestViewController::InitSlot(QuestSlot& slot, const ActiveQuestLine& line, Vector2 position) {
    const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
    const QuestlineClientData& data = _activity->ClientConfiguration().GetQuestLineClientData(config);
    // A tall phone has room to spare below; above, the HUD's buttons take it.
    if (position.y < 0) position.y *= std::clamp(Transform().Size().y / HeightOfSpawnPoints, 1.0f, 1.25f);
    slot.Init(line, config, data.GetImage(), data.ImageScale, position, _activity->CurrentProgress(),
              [this](int32_t id) { _activity->OpenQuestLineFromSlot(id); });
}

// The class quest has its own spawn point, so it does not compete with the lines in PlaceSlots.
void QuestViewController::RefreshClassQuestSlot() {
    const ActiveQuestLine* line = _questManager->GetActiveClassQuestLine();
    if (!line) return _classQuestSlot->Owner().SetActive(false);
    InitSlot(*_classQuestSlot, *line, _activity->ClientConfiguration().ClassQuestSpawnPoint);
}

}  // namespace morvik
