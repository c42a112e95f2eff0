/*
 * Holds client events in order until they are acknowledged, with a copy in a file that Load reads
 * back. Add appends at the end, NextBatch copies from the front without removing, and Acknowledge
 * then drops that many. Both changes rewrite the whole file through Save, which expects its caller
 * to hold the lock.
 */
#include "client/services/event_log/log_event_queue.h"

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/files.h"
#include "engine/device/engine_log.h"

namespace morvik {

// The text is made once, so that Save only has to join the pieces. It is written from Event, as
// the parameter has been moved from by then; Event must therefore be declared before Json.
LogEventQueue::Record::Record(ClientEvent event)
    : Event(std::move(event)), Json(ToJsonText(JsonHandler::Write(Event))) {}

void LogEventQueue::Load() {
    const std::lock_guard lock(_lock);
    _records.clear();
    try {
        // Without a file the queue starts empty.
        const JsonNode json = ParseJson(ReadFile(_file).value_or("[]"));
        if (json.Kind() != JsonKind::Array) return;
        for (ClientEvent& event : JsonHandler::Read<std::vector<ClientEvent>>(json)) {
            _records.emplace_back(std::move(event));
        }
    } catch (const std::exception& error) {
        _records.clear();
        engine::EngineLog::Write(LogKind::Error,
                                 std::string("Unexpected exception loading event queue file: ") + error.what());
    }
}

void LogEventQueue::Add(ClientEvent event) {
    const std::lock_guard lock(_lock);
    // A full queue refuses the new event and keeps the old ones.
    if (_records.size() >= MaxQueueLength) return;
    const bool hasMessage = event.Message() && !event.Message()->empty();
    // A message that was cut may differ from the last one in what is gone.
    const bool whole = event.Size() < ClientEvent::MaxRecordSize;
    // Only the last record is compared: of the messages A, A, B, A the queue keeps A, B, A. Events
    // without a message are not compared.
    if (hasMessage && whole && !_records.empty() && _records.back().Event.Message() == event.Message()) return;
    _records.emplace_back(std::move(event));
    Save();
}

std::vector<ClientEvent> LogEventQueue::NextBatch() const {
    const std::lock_guard lock(_lock);
    std::vector<ClientEvent> batch;
    int32_t size = 0;
    for (const Record& record : _records) {
        size += record.Event.Size();
        // The batch ends here even if a smaller event further on would fit. It is thus an unbroken
        // run from the front, and its length can be given to Acknowledge.
        if (size > MaxBatchSize) break;
        batch.push_back(record.Event);
    }
    return batch;
}

void LogEventQueue::Acknowledge(size_t count) {
    const std::lock_guard lock(_lock);
    // A count beyond the queue is ignored as a whole, not cut down to fit.
    if (count == 0 || count > _records.size()) return;
    _records.erase(_records.begin(), _records.begin() + static_cast<ptrdiff_t>(count));
    Save();
}

std::optional<int64_t> LogEventQueue::OldestTime() const {
    const std::lock_guard lock(_lock);
    if (_records.empty()) return std::nullopt;
    return _records.front().Event.TimeMillis();
}

void LogEventQueue::ReportNextWriteFailure() {
    const std::lock_guard lock(_lock);
    _writeExceptionReported = false;
}

void LogEventQueue::Save() {
    std::string text = "[";
    for (const Record& record : _records) {
        if (text.size() > 1) text += ',';
        text += record.Json;
    }
    text += ']';
    try {
        WriteFile(_file, text);
    } catch (const std::exception& error) {
        // Only the first failure is logged until ReportNextWriteFailure. The records stay in
        // memory, and the next Save tries them all again.
        if (std::exchange(_writeExceptionReported, true)) return;
        engine::EngineLog::Write(
            LogKind::Error,
            std::string("SOME ENTRIES WILL BE MISSING!!! Unexpected exception writing event queue file: ") +
                error.what());
    }
}

}  // namespace morvik
