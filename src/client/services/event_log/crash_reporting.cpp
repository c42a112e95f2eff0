/*
 * Turns each call into a function that is either run on the crash report service or kept until the
 * service has started. SendOrCache does both under one lock, so the order of the calls is kept
 * across threads. Once the initialization error has been seen, further calls are dropped until
 * Reset.
 */
#include "client/services/event_log/crash_reporting.h"

#include <atomic>
#include <deque>
#include <functional>
#include <mutex>

#include "client/services/analytics/firebase_manager.h"
#include "core/support/errors.h"
#include "engine/device/engine_log.h"
#include "engine/services/crash_reports.h"
#include "engine/services/services.h"

namespace morvik {

namespace {

using engine::CrashReportService;
using CrashReportingEvent = std::function<void(CrashReportService&)>;

// The service is called while the lock is held. Being recursive, the lock lets a report made from
// inside that call through on the same thread, where a plain mutex would block.
std::recursive_mutex CacheLock;
std::deque<CrashReportingEvent> CachedEvents;
std::atomic<bool> InitializationErrorDetected = false;

// What is kept of an error until the service can take it.
class CachedException : public Exception {
public:
    explicit CachedException(const std::exception& error) : Exception(error.what()) {
        // Only errors of our own type carry a stack trace; for others it stays empty.
        if (const auto* const own = dynamic_cast<const Exception*>(&error)) _stackTrace = own->StackTrace();
    }
    std::string StackTrace() const override { return _stackTrace; }

private:
    std::string _stackTrace;
};

void SendOrCache(CrashReportingEvent event) {
    const std::lock_guard lock(CacheLock);
    // Queued even when it can be sent at once, so that it goes out behind what was kept earlier.
    CachedEvents.push_back(std::move(event));
    if (FirebaseManager::Initialized()) {
        // The queue is emptied before sending, so a call that comes back in here does not send the
        // same events twice.
        for (const auto& send : std::exchange(CachedEvents, {})) send(*engine::Services::Current().CrashReports);
    } else if (CachedEvents.size() > CrashReporting::CacheLimit) {
        // The 101st event pushes out the oldest.
        CachedEvents.pop_front();
    }
}

}  // namespace

void CrashReporting::Log(std::string_view message) {
    if (InitializationErrorDetected) return;
    SendOrCache([line = std::string(message)](CrashReportService& service) { service.Log(line); });
}

void CrashReporting::SetCustomKey(std::string_view key, std::string_view value) {
    if (InitializationErrorDetected) return;
    SendOrCache([key = std::string(key), value = std::string(value)](CrashReportService& service) {
        service.SetKey(key, value);
    });
}

void CrashReporting::SetUserId(std::string_view identifier) {
    if (InitializationErrorDetected) return;
    SendOrCache([id = std::string(identifier)](CrashReportService& service) { service.SetUserId(id); });
}

void CrashReporting::LogException(const std::exception& exception) {
    if (InitializationErrorDetected) return;
    const std::string message = exception.what();
    if (message.find(InitializationErrorMessage) != message.npos) {
        // Set before the event fires, so that handlers which log here return at once. This
        // exception itself still goes on below.
        InitializationErrorDetected = true;
        RestartWanted.Fire("Fabric InitializationErrorDetected");
        engine::EngineLog::Write(LogKind::Error, "Crashlytics initialization error detected: " + message);
    }
    if (FirebaseManager::Initialized()) {
        // The service gets the original object, with its own type. The reference is valid only
        // until this method returns.
        return SendOrCache([&exception](CrashReportService& service) { service.ReportException(exception); });
    }
    // The original is gone by the time of delivery, so a copy of its message and stack trace is
    // kept.
    SendOrCache([kept = CachedException(exception)](CrashReportService& service) { service.ReportException(kept); });
}

void CrashReporting::Reset() {
    const std::lock_guard lock(CacheLock);
    CachedEvents.clear();
    InitializationErrorDetected = false;
}

}  // namespace morvik
