#pragma once

#include <atomic>
#include <cstdint>

namespace morvik::engine {

// One count for entities and assets; assets are made on other threads too.
inline int32_t NextInstanceId() {
    static std::atomic<int32_t> last{0};
    return ++last;
}

}  // namespace morvik::engine
