#include "screens/events/parts/event_news.h"

#include "client/services/common_utils.h"
#include "client/services/feature_status.h"
#include "core/time/game_time.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {
constexpr int64_t MonsterIslandEventStartOffset = CommonUtils::SecondsInDay;
}

std::vector<EventNews> GetEventNews(const GameProgress& progress) {
    std::vector<EventNews> news;
    if (!progress.Quests->IsUnlocked()) return news;
    const auto isForPlayer = [joined = FeatureStatus::Alliance().Joined()](const GenericEventDefinition& event) {
        return EventTypeUtils::IsMajorEvent(event.Type) && event.IsPlayerEligible(joined);
    };
    for (const GenericEventDefinition* event : progress.Events->GetRecentActiveEvents(isForPlayer)) {
        const bool young = GameTime::ServerTimeSeconds() - event->StartTime() < MonsterIslandEventStartOffset;
        if (event->Type == EventType::MonsterIsland && young) break;
        news.push_back({event->Type == EventType::Seasonal ? PopupType::SeasonalEventActive
                        : news.empty()                     ? PopupType::MajorEventActive
                                                           : PopupType::SecondMajorEventActive,
                        event});
    }
    return news;
}

}  // namespace morvik
