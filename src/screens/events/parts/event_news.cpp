/*
 * Decides which running events are announced and through which popup type. It gives an empty list
 * while quests are disabled or locked. Otherwise it walks the active major events the player is
 * eligible for: seasonal ones use their own type, and the others take the two major types in turn
 * until both are used up.
 */
#include "screens/events/parts/event_news.h"

#include "client/services/common_utils.h"
#include "client/services/feature_status.h"
#include "core/time/game_time.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {
constexpr int64_t MonsterIslandEventStartOffset = CommonUtils::SecondsInDay;
}

std::vector<EventNews> GetEventNews(const GameProgress& progress) {
    std::vector<EventNews> news;
    if (!progress.Config->Quests->Enabled || !progress.Quests->IsUnlocked()) return news;
    const auto isForPlayer = [joined = FeatureStatus::Alliance().Joined()](const GenericEventDefinition& event) {
        return EventTypeUtils::IsMajorEvent(event.Type) && event.IsPlayerEligible(joined);
    };
    // Each remembers one event. Two that shared one would push each other out, and be told again and again.
    constexpr PopupType Popups[] = {PopupType::MajorEventActive, PopupType::SecondMajorEventActive};
    size_t used = 0;
    for (const GenericEventDefinition* event : progress.Events->GetRecentActiveEvents(isForPlayer)) {
        const bool young = GameTime::ServerTimeSeconds() - event->StartTime() < MonsterIslandEventStartOffset;
        // This ends the walk instead of skipping one event. While a Monster Island event is less
        // than a day old, the events listed after it are held back too, and those before it stay.
        if (event->Type == EventType::MonsterIsland && young) break;
        if (event->Type == EventType::Seasonal) {
            news.push_back({PopupType::SeasonalEventActive, event});
        } else if (used < std::size(Popups)) {
            news.push_back({Popups[used++], event});
        }
    }
    return news;
}

}  // namespace morvik
