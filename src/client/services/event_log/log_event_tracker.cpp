/*
 * Collects log lines and events in a queue backed by a file and hands them to the server in
 * batches. PostAwake connects TrackLog to LoggingService, TrackLog and TrackEvent append to the
 * queue, and OnFrame starts SendEventLog once the oldest record has waited a minute. A batch stays
 * queued until an answer acknowledges it by count, and _inProgress keeps OnFrame from starting a
 * second request meanwhile.
 */
#include "client/services/event_log/log_event_tracker.h"

#include <atomic>

#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/logging_service.h"
#include "client/services/event_log/log_event_queue.h"
#include "client/session/server_connector.h"
#include "core/support/build_info.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"

namespace morvik {

COMPONENT_FIELDS(LogEventTracker) = {
    INJECT_OPTIONAL(_serverConnector),
    INJECT(_configurationManager),
};

namespace {

engine::Handle<LogEventTracker> TheTracker;
std::atomic<bool> TrackerEnabled = true;

// Wall time, not time since the start, so that the age of a record from an earlier run can be
// measured too. The divisor is the number of ticks in one millisecond.
int64_t UnixMillis() { return (Clock::Current().WallTicks() - Clock::TicksAtEpoch) / (Clock::TicksPerSecond / 1000); }

}  // namespace

LogEventTracker::LogEventTracker() = default;
LogEventTracker::~LogEventTracker() = default;

LogEventTracker& LogEventTracker::Instance() { return EngineTools::EnsureSingleton(TheTracker); }

bool LogEventTracker::Enabled() { return TrackerEnabled; }

void LogEventTracker::SetEnabled(bool enabled) {
    TrackerEnabled = enabled;
    engine::Preferences::Current().SetInt("log_event_tracking", enabled);
}

std::string LogEventTracker::LogEventQueueFile() { return engine::Folders::Private() + "/logEventQueue"; }

// Every run begins with the log on; only a configuration that arrives from the server switches it off.
void LogEventTracker::PostAwake() {
    TheTracker = this;
    _unsentLogEvents = std::make_unique<LogEventQueue>(LogEventQueueFile());
    SetEnabled(true);
    // The queue must exist before this line, because log lines go to it from here on. Loading
    // comes after, so that its error line about an unreadable file is tracked as well.
    LoggingService::UseTracker(&TrackLog);
    _unsentLogEvents->Load();
    TrackLog(LogKind::Log, "Starting, version " + BuildInfo::FullVersion(), {});

    _configurationManager->ClientConfiguration();
    // A change of connection in either direction clears _inProgress, which a failed request leaves
    // set. Each new session allows one more error line about a failed write.
    _subscriptions = {
        _configurationManager->OnConfigurationUpdated.Subscribe(
            [this] { SetEnabled(_configurationManager->ClientConfiguration()->LogEventTrackerEnabled); }),
        _serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool) { _inProgress = false; }),
        _serverConnector->OnNewSessionStarted.Subscribe([this] { _unsentLogEvents->ReportNextWriteFailure(); }),
    };
}

void LogEventTracker::OnDestroyed() { LoggingService::UseTracker({}); }

void LogEventTracker::TrackLog(LogKind logType, std::string_view message, std::string_view stackTrace) {
    if (!TheTracker) return;
    std::string text(message);
    if (!stackTrace.empty()) text.append("\n").append(stackTrace);
    TheTracker->TrackEvent(CategoryApplication, NameOf(logType), std::move(text));
}

void LogEventTracker::TrackEvent(std::string eventCategory, std::string eventType, std::optional<std::string> message,
                                 std::optional<ClientEvent::Details> details) {
    if (!Enabled()) return;
    _unsentLogEvents->Add(
        {std::move(eventCategory), std::move(eventType), UnixMillis(), std::move(message), std::move(details)});
}

std::vector<ClientEvent> LogEventTracker::GetNextBatch() const { return _unsentLogEvents->NextBatch(); }

void LogEventTracker::AckSentBatch(size_t eventsCount) { _unsentLogEvents->Acknowledge(eventsCount); }

void LogEventTracker::OnFrame() {
    if (!Enabled() || _inProgress || !_serverConnector->IsInitialized()) return;
    const std::optional<int64_t> oldest = _unsentLogEvents->OldestTime();
    // A record stamped 1000000 is due in the first frame at 1060000 or later. An empty queue has
    // no oldest time and sends nothing.
    if (oldest && UnixMillis() - *oldest >= MinSendPeriod && _serverConnector->MainServiceConnected()) SendEventLog();
}

// After a failure the records wait for the next login: a log is never worth the session.
void LogEventTracker::SendEventLog() {
    ClientEventsRequest request;
    request.Events = GetNextBatch();
    _inProgress = true;
    // The count is fixed when the request is made: with 30 records sent and 5 added before the
    // answer, 30 go from the front and the 5 stay. The handle covers a tracker that is destroyed
    // before the answer comes.
    _serverConnector->SendMainServiceRequest<ClientEventsResponse>(
        request,
        [self = engine::Handle<LogEventTracker>(this), count = request.Events.size()](const ClientEventsResponse&) {
            if (!self) return;
            self->AckSentBatch(count);
            self->_inProgress = false;
        },
        [](const std::string&) {});
}

}  // namespace morvik
