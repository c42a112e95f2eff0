#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/collections/indexed_dictionary.h"
#include "core/json/model.h"

namespace morvik {

// A line of the client's own log for the server.
class ClientEvent {
public:
    static constexpr int32_t MaxRecordSize = 2048;
    using Details = IndexedDictionary<std::string, std::string>;

    ClientEvent() = default;
    // Cuts the message, or drops the details, so that the event stays below MaxRecordSize.
    ClientEvent(std::string category, std::string eventType, int64_t timeMillis, std::optional<std::string> message,
                std::optional<Details> details);

    const std::string& EventType() const { return _t; }
    int64_t TimeMillis() const { return _ts; }
    const std::optional<std::string>& Message() const { return _msg; }
    int32_t Size() const { return _size; }  // about as many bytes as it takes in a message

private:
    void ForceSizeLimits();

    std::string _c;   // category
    std::string _t;   // event type
    int64_t _ts = 0;  // milliseconds
    std::optional<std::string> _msg;
    std::optional<Details> _dt;
    std::optional<std::string> _b;  // build
    int32_t _size = 0;

    MODEL(ClientEvent)
};

}  // namespace morvik
