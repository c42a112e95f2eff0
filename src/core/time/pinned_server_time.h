#pragma once

#include <cstdint>
#include <optional>

namespace morvik {

// While it lives, GameTime tells this second. For a server, which has the time itself and may share its process with a
// client. Main thread only.
class PinnedServerTime {
public:
    explicit PinnedServerTime(int64_t seconds);
    ~PinnedServerTime();
    PinnedServerTime(const PinnedServerTime&) = delete;

private:
    std::optional<int64_t> _before;
};

}  // namespace morvik
