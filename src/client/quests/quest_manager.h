#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "client/runtime/cached_pref.h"
#include "client/runtime/zor_behaviour.h"
#include "core/time/client_timer.h"
#include "rules/map/quests/active_quest_line.h"

namespace morvik {

class ConfigurationManager;
class EventsConfiguration;
class GameProgressManager;
class QuestLineConfiguration;
class QuestsConfiguration;
class QuestsState;
class ServerConnector;

// The quest lines that the server offers now. It asks for them by itself, and every answer replaces them all: pointers
// to lines last until then. A line that has expired stays until that answer; one that the configuration lacks is never
// handed out.
class QuestManager : public ZorBehaviour {
public:
    static constexpr int32_t RequestCooldownTicks = 30;

    Event<> QuestsUpdated;  // at every request and every answer

    void RequestActiveQuests(bool force);
    void InvalidateQuestsCache() { _requestCooldownCounter = 0; }
    void ReplaceActiveQuests(const std::vector<ActiveQuestLine>& activeQuestLines,
                             std::optional<QuestLinePreview> specialQuestPreview);

    bool IsQuestlineExpired(int32_t activeQuestLineId) const;  // an unknown one too
    const ActiveQuestLine* GetActiveQuestLine(int32_t activeQuestLineId) const;
    const QuestLineConfiguration* GetActiveQuestLineConfiguration(int32_t activeQuestLineId) const;
    const QuestLineConfiguration* GetQuestLineConfiguration(std::string_view questLineId) const;

    // For the quest map: without the class line, and without those of events that are not on for this player.
    std::vector<ActiveQuestLine> GetActiveQuestLines() const;
    const ActiveQuestLine* GetActiveClassQuestLine() const;
    const ActiveQuestLine* GetActiveEventQuestLine(std::string_view eventId) const;
    const ActiveQuestLine* ActiveLegendsEvent() const;
    bool LegendsEventActive() const { return ActiveLegendsEvent() != nullptr; }

    int32_t NewQuestsCount();  // all challenge events count as one, and so do the seasonal ones
    void MarkActiveQuestsAsSeen();
    int64_t NextQuestEventCountdown();  // seconds until the next challenge event; -1 when none is announced

    bool FeatureAvailable() const;
    const QuestsConfiguration& Config() const;
    const EventsConfiguration& EventsConfig() const;

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    void OnTick();
    void KeepBegunLines(const QuestsState& player);
    void AnnounceUpdate();
    bool IsDisplayed(const QuestLineConfiguration& questLine) const;
    void LoadIfNeeded();
    int64_t GetNextEventCountdownTime() const;
    void InitializeCountdownTimer();

    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ServerConnector> _serverConnector;
    std::vector<Subscription> _subscriptions;

    std::vector<ActiveQuestLine> _activeQuestLines;  // in the server's order
    std::optional<QuestLinePreview> _specialQuestPreview;
    int32_t _requestCooldownCounter = 0;
    int64_t _nextRefresh = 0;  // in ticks of the device's clock
    bool _pendingActiveQuestsUpdate = false;
    std::optional<ClientTimer> _questEventCountdown;
    CachedPrefString _seenQuests{"seen_quests"};
    std::vector<int32_t> _seenQuestsList;

    COMPONENT(QuestManager, ZorBehaviour)
};

}  // namespace morvik
