/*
 * Builds log events and keeps them near a fixed size, whether they are made here or read back.
 */
#include "net/messages/client_event.h"

#include "core/support/build_info.h"
#include "core/support/text.h"

namespace morvik {

// The size is not listed, so it is worked out again after reading, by the same function that the
// constructor calls.
MODEL_MEMBERS(ClientEvent) = {
    MEMBER(_c),
    MEMBER(_t),
    MEMBER(_ts),
    MEMBER(_msg, Optional),
    MEMBER(_dt, Optional),
    MEMBER(_b, Optional),
    AFTER_READ(ForceSizeLimits),
};

ClientEvent::ClientEvent(std::string category, std::string eventType, int64_t timeMillis,
                         std::optional<std::string> message, std::optional<Details> details)
    : _c(std::move(category)),
      _t(std::move(eventType)),
      _ts(timeMillis),
      _msg(std::move(message)),
      _dt(std::move(details)),
      _b(BuildInfo::Build) {
    ForceSizeLimits();
}

void ClientEvent::ForceSizeLimits() {
    constexpr size_t limit = MaxRecordSize;
    // Lengths are counted in UTF-16 units, with a fixed 68 on top. With 20 units of category, type
    // and build, the base is 88.
    const size_t baseSize = Utf16Length(_c) + Utf16Length(_t) + Utf16Length(_b.value_or("")) + 68;
    size_t size = baseSize;
    if (_msg) {
        size += 2 * Utf16Length(*_msg);
        if (size > limit) {
            // A unit of the message counts twice, so a base of 88 leaves (2048 - 88) / 2 = 980
            // units. The test keeps the unsigned subtraction from wrapping around when the base
            // alone reaches the limit; the message is then cut to nothing.
            _msg = Utf16Cut(*_msg, baseSize < limit ? (limit - baseSize) / 2 : 0);
            size = limit;
        }
    }
    if (_dt) {
        // Details are kept whole or dropped whole. After a cut message the size is already at the
        // limit, and as an entry counts at least 16, even one makes them go.
        for (const auto& [key, value] : *_dt) size += 16 + Utf16Length(key) + Utf16Length(value);
        if (size > limit) {
            _dt.reset();
            size = limit;
        }
    }
    _size = static_cast<int32_t>(size);
}

}  // namespace morvik
