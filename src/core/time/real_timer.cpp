/*
 * Holds one clock reading for all threads; relaxed order is enough, as no other data is published
 * through it.
 */
#include "core/time/real_timer.h"

#include <atomic>

namespace morvik {

static std::atomic<int64_t> monotonicClockMillis = 0;

int64_t MonotonicClockMillis() { return monotonicClockMillis.load(std::memory_order_relaxed); }

void SampleMonotonicClock() {
    monotonicClockMillis.store(RealTimeQuery::MonotonicClockMilliSeconds(), std::memory_order_relaxed);
}

}  // namespace morvik
