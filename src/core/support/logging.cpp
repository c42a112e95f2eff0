/*
 * Passes log lines on to one process-wide sink held in an atomic pointer. Each call loads the
 * pointer once, so a UseSink() on another thread cannot make it null between the test and the
 * call.
 */
#include "core/support/logging.h"

#include <atomic>

namespace morvik {

namespace {
std::atomic<LogSink*> Sink;
}

void Logging::UseSink(LogSink* sink) { Sink = sink; }

void Logging::LogInfo(std::string_view message) {
    if (LogSink* sink = Sink) sink->LogInfo(message);
}

void Logging::LogWarning(std::string_view message) {
    if (LogSink* sink = Sink) sink->LogWarning(message);
}

void Logging::LogException(std::string_view message, const std::exception& exception) {
    if (LogSink* sink = Sink) sink->LogException(message, exception);
}

}  // namespace morvik
