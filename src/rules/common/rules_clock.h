#pragma once

#include <cstdint>
#include <optional>
#include <utility>

namespace morvik {

// While one lives, GLH::ServerTimeSeconds() answers its time on this thread. The server holds one around the rules that
// read the clock: the process's own is a client's, or none at all. They nest.
class RulesClock {
public:
    explicit RulesClock(int64_t seconds) : _outer(std::exchange(_seconds, seconds)) {}
    ~RulesClock() { _seconds = _outer; }
    RulesClock(const RulesClock&) = delete;

    static std::optional<int64_t> Seconds() { return _seconds; }

private:
    static inline thread_local std::optional<int64_t> _seconds;
    std::optional<int64_t> _outer;
};

}  // namespace morvik
