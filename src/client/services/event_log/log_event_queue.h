#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/client_event.h"

namespace morvik {

// The records that the server has not confirmed, oldest first. Every change has reached the file, whole or not at all,
// when the call returns. From any thread.
class LogEventQueue {
public:
    static constexpr size_t MaxQueueLength = 500;
    static constexpr int32_t MaxBatchSize = 261632;

    explicit LogEventQueue(std::string file) : _file(std::move(file)) {}

    void Load();  // a file that cannot be read is an error line and an empty queue
    // Dropped when the queue is full, and when it repeats the message of the last record.
    void Add(ClientEvent event);
    std::vector<ClientEvent> NextBatch() const;
    void Acknowledge(size_t count);  // more than there are changes nothing

    std::optional<int64_t> OldestTime() const;  // none when it is empty
    void ReportNextWriteFailure();              // only the first is an error line

private:
    struct Record {
        explicit Record(ClientEvent event);
        ClientEvent Event;
        std::string Json;  // the file is rewritten for every line of the log
    };
    void Save();

    const std::string _file;
    mutable std::recursive_mutex _lock;  // the line about a failure to write comes back here
    std::deque<Record> _records;
    bool _writeExceptionReported = false;
};

}  // namespace morvik
