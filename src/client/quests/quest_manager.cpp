/*
 * Keeps the offered quest lines up to date and answers questions about them. A request goes out
 * over the main service, its answer comes in through ReplaceActiveQuests, and the lookups join the
 * list with the logic configuration by quest line id. OnTick drives the renewal with three shared
 * fields: the cooldown counter, the time of the next refresh and the flag of a request that could
 * not be sent. Initialize hooks these steps to the events of progress, connection and
 * configuration, and OnDestroyed drops those subscriptions.
 */
#include "client/quests/quest_manager.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/clock.h"
#include "core/time/game_time.h"
#include "net/messages/quest_messages.h"
#include "rules/common/glh.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(QuestManager) = {INJECT(_progressManager), INJECT(_configurationManager), INJECT(_serverConnector)};

void QuestManager::Initialize() {
    _subscriptions.push_back(
        _progressManager->OnProgressSet.Subscribe([this](const auto&, auto) { RequestActiveQuests(false); }));
    // What was offered before the line was lost, or before a pause, may be long over.
    const auto askAnew = [this] {
        // Has to come first: it zeroes the cooldown, which would otherwise swallow the unforced
        // request on the next line.
        InvalidateQuestsCache();
        RequestActiveQuests(false);
    };
    _subscriptions.push_back(_serverConnector->OnNewSessionStarted.Subscribe(askAnew));
    _subscriptions.push_back(_serverConnector->OnMainServiceConnectionChanged.Subscribe([askAnew](bool connected) {
        if (connected) askAnew();
    }));
    // New rules may bring other quests; the next tick asks for them. Until then what was begun goes on.
    _subscriptions.push_back(_configurationManager->OnConfigurationUpdated.Subscribe([this] {
        // CurrentProgress is read only behind this check, since the configuration can change
        // before there is a valid progress.
        if (_progressManager->HasValidGameProgress()) KeepBegunLines(*_progressManager->CurrentProgress().Quests);
        InvalidateQuestsCache();
        // Makes the refresh overdue, so that the next OnTick with the feature available takes the
        // isDue branch.
        _nextRefresh = 0;
    }));
    _subscriptions.push_back(_progressManager->OnTick.Subscribe([this] { OnTick(); }));
    _subscriptions.push_back(AppFlow::CollectReminders.Subscribe([this](std::vector<Reminder>* reminders) {
        // Without a preview the delay is 0, which the next check drops together with previews
        // whose start has passed. Past that check the preview is therefore known to exist.
        const int64_t delay =
            _specialQuestPreview ? _specialQuestPreview->StartTime - GameTime::ServerTimeSeconds() : 0;
        if (delay <= 0 || !FeatureAvailable()) return;
        const TextKey name = Language::GetQuestNameKey(_specialQuestPreview->QuestLineId);
        reminders->push_back({{"notifications.specialquest", name}, delay});
    }));
    // This handler is not among the subscriptions that OnDestroyed clears, so it holds a handle
    // and tests it instead of relying on a bare this.
    _serverConnector->HandleMainServiceMessage<GetActiveQuestsResponse>(
        [self = engine::Handle<QuestManager>(this)](const GetActiveQuestsResponse& response) {
            if (self) self->ReplaceActiveQuests(response.ActiveQuestLines, response.SpecialQuestLinePreview);
        });
    // Captures this in a static, so OnDestroyed must reset it.
    FeatureStatus::Quests.Answer = [this] {
        const ActiveQuestLine* legends = ActiveLegendsEvent();
        return QuestStatus{NewQuestsCount(), legends ? std::optional(legends->ExpirationTime) : std::nullopt};
    };
    ZorBehaviour::Initialize();
}

void QuestManager::OnDestroyed() {
    FeatureStatus::Quests.Answer = {};
    _subscriptions.clear();
}

// Dereferences the logic configuration unchecked, so callers need one to be loaded.
const QuestsConfiguration& QuestManager::Config() const { return *_configurationManager->LogicConfiguration()->Quests; }

const EventsConfiguration& QuestManager::EventsConfig() const {
    return *_configurationManager->LogicConfiguration()->Events;
}

bool QuestManager::FeatureAvailable() const {
    // The order matters: the progress is tested first because the last operand dereferences it.
    return _progressManager->HasValidGameProgress() && Config().Enabled &&
           _progressManager->CurrentProgress().Quests->IsUnlocked();
}

// ---- keeping the list fresh ----

void QuestManager::RequestActiveQuests(bool force) {
    // The cooldown is counted in OnTick and only while the feature is available. A forced call
    // ignores it but starts it afresh below.
    if (_requestCooldownCounter > 0 && !force) return;
    AnnounceUpdate();
    _requestCooldownCounter = RequestCooldownTicks;
    const int64_t minutes = _configurationManager->ClientConfiguration()->MaxMinutesBetweenQuestCacheRefresh;
    // The limit is in minutes and the clock in ticks: 10 minutes become 600 times TicksPerSecond.
    _nextRefresh = Clock::Current().WallTicks() + minutes * 60 * Clock::TicksPerSecond;
    // Without a connection nothing is sent and the flag stays up. OnTick then calls again with
    // force at each tick, past the cooldown, until a call finds the connection and lowers the
    // flag.
    _pendingActiveQuestsUpdate = !_serverConnector->MainServiceConnected();
    if (!_pendingActiveQuestsUpdate) _serverConnector->SendMainServiceMessage(GetActiveQuestsRequest(), false);
}

void QuestManager::OnTick() {
    if (!FeatureAvailable()) return;
    if (_requestCooldownCounter > 0) _requestCooldownCounter--;
    const int64_t overdue = Clock::Current().WallTicks() - _nextRefresh;
    const bool isDue = overdue > 0;
    // A device that has slept has counted none of those ticks.
    if (overdue > RequestCooldownTicks * Clock::TicksPerSecond) InvalidateQuestsCache();
    // With fewer than two lines it asks again whenever the cooldown has run out, thus about every
    // 30 ticks. A refresh that is due stays due until a request gets past the cooldown and moves
    // _nextRefresh on.
    if (_activeQuestLines.size() < 2 || _pendingActiveQuestsUpdate || isDue) {
        RequestActiveQuests(_pendingActiveQuestsUpdate);
    } else if (GLH::Any(_activeQuestLines,
                        [](const auto& line) { return line.ExpirationTime < GameTime::ServerTimeSeconds(); })) {
        // The expired line remains in the list until the answer comes, so this branch repeats and
        // the cooldown alone spaces the requests.
        RequestActiveQuests(false);
    } else if (_questEventCountdown && !_questEventCountdown->Ticking()) {
        RequestActiveQuests(false);
        // Dropping the finished timer lets this branch run once per countdown. The next answer or
        // the next call of NextQuestEventCountdown may start another.
        _questEventCountdown.reset();
    }
}

void QuestManager::ReplaceActiveQuests(const std::vector<ActiveQuestLine>& activeQuestLines,
                                       std::optional<QuestLinePreview> specialQuestPreview) {
    _activeQuestLines = activeQuestLines;
    _specialQuestPreview = std::move(specialQuestPreview);
    // Comes before the announcement, so that listeners who ask for the countdown already get the
    // one that fits the new list.
    InitializeCountdownTimer();
    AnnounceUpdate();
}

// Id numbers the offer, while QuestLineId names its configuration. For a line the player has
// begun, the name is taken from the configuration that LineOf finds for that progress; lines not
// begun, or whose progress matches no configuration, keep theirs.
void QuestManager::KeepBegunLines(const QuestsState& player) {
    for (ActiveQuestLine& line : _activeQuestLines) {
        const QuestLineProgress* const begun = player.GetProgress(line.Id);
        const QuestLineConfiguration* const known = begun ? Config().LineOf(*begun) : nullptr;
        if (known) line.QuestLineId = known->Id;
    }
}

void QuestManager::AnnounceUpdate() {
    QuestsUpdated.Fire();
    FeatureStatus::QuestsUpdated.Fire();
}

// ---- lines ----

const QuestLineConfiguration* QuestManager::GetQuestLineConfiguration(std::string_view questLineId) const {
    return Config().GetQuestLineConfiguration(questLineId);
}

const ActiveQuestLine* QuestManager::GetActiveQuestLine(int32_t activeQuestLineId) const {
    const auto line = std::ranges::find(_activeQuestLines, activeQuestLineId, &ActiveQuestLine::Id);
    // Null also when the line is offered but not configured, so callers may look up its
    // configuration without a further check. The pointer leads into the list itself.
    return line != _activeQuestLines.end() && GetQuestLineConfiguration(line->QuestLineId) ? &*line : nullptr;
}

const QuestLineConfiguration* QuestManager::GetActiveQuestLineConfiguration(int32_t activeQuestLineId) const {
    const ActiveQuestLine* line = GetActiveQuestLine(activeQuestLineId);
    return line ? GetQuestLineConfiguration(line->QuestLineId) : nullptr;
}

bool QuestManager::IsQuestlineExpired(int32_t activeQuestLineId) const {
    const ActiveQuestLine* line = GetActiveQuestLine(activeQuestLineId);
    // The comparison is strict: a line that expires at 1000 still counts as running at 1000 and as
    // expired at 1001.
    return !line || line->ExpirationTime < GameTime::ServerTimeSeconds();
}

bool QuestManager::IsDisplayed(const QuestLineConfiguration& questLine) const {
    // The class line is left out here and has its own access through GetActiveClassQuestLine.
    // Lines without an event and legends lines pass without a look at the progress; other event
    // lines need their event to be ongoing.
    if (questLine.IsClassQuest()) return false;
    if (!questLine.EventQuestLine() || questLine.IsLegendsQuest()) return true;
    // Only there because the call wants somewhere to put its results; the answer alone is used.
    const GenericEventDefinition* definition = nullptr;
    const ChallengeEventState* state = nullptr;
    return _progressManager->HasValidGameProgress() &&
           _progressManager->CurrentProgress().Events->TryGetOngoingEventAndState(
               [&](const auto& event) { return event.Id == questLine.EventOrigin; }, "", definition, state);
}

std::vector<ActiveQuestLine> QuestManager::GetActiveQuestLines() const {
    // Returns copies, which remain usable after the next answer has replaced the list.
    return GLH::Where(_activeQuestLines, [this](const ActiveQuestLine& line) {
        const QuestLineConfiguration* config = GetQuestLineConfiguration(line.QuestLineId);
        return config && IsDisplayed(*config);
    });
}

const ActiveQuestLine* QuestManager::GetActiveClassQuestLine() const {
    if (!Config().Enabled || !_configurationManager->LogicConfiguration()->HeroClass->Enabled) return nullptr;
    for (const ActiveQuestLine& line : _activeQuestLines) {
        const QuestLineConfiguration* config = GetQuestLineConfiguration(line.QuestLineId);
        // The first match in the server's order wins, and its expiration is not looked at; callers
        // who care ask IsQuestlineExpired.
        if (config && config->IsClassQuest()) return &line;
    }
    return nullptr;
}

const ActiveQuestLine* QuestManager::GetActiveEventQuestLine(std::string_view eventId) const {
    for (const ActiveQuestLine& line : _activeQuestLines) {
        const QuestLineConfiguration* config = GetQuestLineConfiguration(line.QuestLineId);
        if (config && config->EventQuestLine() && config->EventOrigin == eventId) return &line;
    }
    return nullptr;
}

const ActiveQuestLine* QuestManager::ActiveLegendsEvent() const {
    for (const ActiveQuestLine& line : _activeQuestLines) {
        // Also skips lines without a configuration, as IsQuestlineExpired is true for them. The
        // unchecked dereference below depends on that.
        if (IsQuestlineExpired(line.Id)) continue;
        const QuestLineConfiguration& config = *GetQuestLineConfiguration(line.QuestLineId);
        if (EventsConfig().GetEventType(config.EventOrigin) == EventType::Legends && IsDisplayed(config)) return &line;
    }
    return nullptr;
}

// ---- what is new ----

void QuestManager::LoadIfNeeded() {
    // The stored text is parsed only while the list in memory is empty; after that the list is the
    // one to go by.
    if (!_seenQuestsList.empty() || _seenQuests.Value().empty()) return;
    _seenQuestsList = JsonHandler::Read<std::vector<int32_t>>(ParseJson(_seenQuests.Value()));
}

int32_t QuestManager::NewQuestsCount() {
    LoadIfNeeded();
    bool challenge = false, seasonal = false;
    int32_t others = 0;
    for (const ActiveQuestLine& line : _activeQuestLines) {
        const QuestLineConfiguration* config = GetQuestLineConfiguration(line.QuestLineId);
        // Seen lines are recognised by the id of the offer, so the same quest line offered again
        // under another id is new.
        if (!config || GLH::ArrayContains(_seenQuestsList, line.Id)) continue;
        const EventType type = EventsConfig().GetEventType(config->EventOrigin);
        if (EventTypeUtils::IsChallengeEvent(type)) {
            challenge = true;
        } else if (type == EventType::Seasonal) {
            seasonal = true;
        } else {
            others++;
        }
    }
    // The two flags add 0 or 1 each: two challenge lines, one seasonal and three others give 3 + 1
    // + 1 = 5.
    return others + challenge + seasonal;
}

void QuestManager::MarkActiveQuestsAsSeen() {
    // The list is rebuilt rather than extended, so ids no longer offered drop out and the
    // preference does not grow. That is also why no LoadIfNeeded is needed first.
    _seenQuestsList.clear();
    for (const ActiveQuestLine& line : _activeQuestLines) _seenQuestsList.push_back(line.Id);
    _seenQuests.SetValue(ToJsonText(JsonHandler::Write(_seenQuestsList)));
}

// ---- the next event ----

int64_t QuestManager::GetNextEventCountdownTime() const {
    if (!_progressManager->HasValidGameProgress()) return -1;
    const int64_t now = _progressManager->CurrentProgress().Time;
    // The lookup is made for a moment EventCountdownDuration ahead, to find events before they
    // start. With now at 1000 and a start at 1400 the result is 400; for an event that has already
    // begun it is negative.
    const GenericEventDefinition* next = EventsConfig().GetMostRecentActiveEvent(
        [](const auto& event) {
            return EventTypeUtils::IsChallengeEvent(event.Type) && event.Type != EventType::MonsterIsland;
        },
        now + EventsConfig().EventCountdownDuration);
    return next ? next->StartTime() - now : -1;
}

void QuestManager::InitializeCountdownTimer() {
    // A negative result leaves the present timer, if there is one, as it is.
    if (const int64_t seconds = GetNextEventCountdownTime(); seconds >= 0) _questEventCountdown.emplace(seconds);
}

int64_t QuestManager::NextQuestEventCountdown() {
    // Tries again at each call as long as there is no timer, so an event that comes into range is
    // found without a new answer from the server.
    if (!_questEventCountdown) InitializeCountdownTimer();
    return _questEventCountdown ? _questEventCountdown->SecondsLeft() : -1;
}

}  // namespace morvik
