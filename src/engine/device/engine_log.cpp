/*
 * Writes log lines to stderr at once, from any thread, and then passes them to the hooks on the
 * main thread. Lines of other threads take the way through World::Post. The filter is applied in
 * the public Write, ahead of both.
 */
#include "engine/device/engine_log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <thread>

#include "core/support/errors.h"
#include "engine/scene/world.h"

namespace morvik::engine {

namespace {

std::atomic<LogKind> MostVerbose = LogKind::Log;
std::mutex OutputLock;
// Taken while the program's globals are set up, which happens on the main thread.
const std::thread::id MainThread = std::this_thread::get_id();
// No atomic is needed, as CallHooks runs on the main thread only.
bool InsideHook = false;

// From the least to the most verbose.
int Verbosity(LogKind kind) {
    switch (kind) {
        case LogKind::Exception: return 0;
        case LogKind::Error: return 1;
        case LogKind::Assert: return 2;
        case LogKind::Warning: return 3;
        case LogKind::Log: return 4;
    }
    return 0;
}

}  // namespace

Event<LogLine> EngineLog::Line;

LogKind EngineLog::Filter() { return MostVerbose; }

void EngineLog::SetFilter(LogKind mostVerbose) { MostVerbose = mostVerbose; }

void EngineLog::Write(LogKind kind, std::string_view message, std::string_view stackTrace) {
    if (Verbosity(kind) <= Verbosity(MostVerbose)) Write({std::string(message), std::string(stackTrace), kind});
}

void EngineLog::Write(const LogLine& line) {
    {
        // Held over both prints, so that no other thread's line comes between a message and its
        // stack trace.
        const std::lock_guard lock(OutputLock);
        std::fprintf(stderr, "%s: %s\n", NameOf(line.Kind).c_str(), line.Message.c_str());
        if (!line.StackTrace.empty()) std::fprintf(stderr, "%s\n", line.StackTrace.c_str());
    }
    const bool onMainThread = std::this_thread::get_id() == MainThread;
    if (onMainThread && Line.Empty()) return;  // others must not look at the hooks
    LogLine told = line;
    const bool isError = Verbosity(line.Kind) < Verbosity(LogKind::Warning);
    // The exception is made only for the stack trace it collects, and is never thrown.
    if (isError && line.StackTrace.empty()) told.StackTrace = Exception("").StackTrace();
    if (onMainThread) return CallHooks(told);
    // Captures a copy, since the caller's line may be gone by the next frame.
    World::Post([told] { CallHooks(told); });
}

void EngineLog::CallHooks(const LogLine& line) {
    // A line written by a hook comes back here and stops, which would otherwise recurse without
    // end.
    if (std::exchange(InsideHook, true)) return;
    try {
        Line.Fire(line);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Exception: a hook of the log failed: %s\n", error.what());
    }
    InsideHook = false;
}

void EngineLog::WriteException(const std::exception& exception, bool handled) {
    const auto* own = dynamic_cast<const Exception*>(&exception);
    // Passes by the filter, which would let this kind through at any setting: its verbosity is 0.
    Write({TypeNameOf(exception) + ": " + exception.what(), own ? own->StackTrace() : "", LogKind::Exception, handled});
}

void EngineLog::WriteCurrentException() {
    try {
        // Rethrowing recovers the type of the error in flight; without one, the program would end
        // here.
        throw;
    } catch (const std::exception& exception) {
        WriteException(exception);
    } catch (...) {
        Write(LogKind::Exception, "Exception: something that is no error object was thrown");
    }
}

}  // namespace morvik::engine
