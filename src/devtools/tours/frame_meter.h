#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

#include "core/support/event.h"

namespace morvik {

// What the frames of a tour cost, up to the arrays that a graphics device draws. What runs between EndFrame() and
// BeginFrame() is not counted.
class FrameMeter {
public:
    FrameMeter();

    void BeginFrame();
    void EndFrame();
    void ForgetTimes() { _mostMicroseconds = 0; }
    // "Measured: 1200 us, 80 draw calls, 9000 KB of heap, 1 decoded NAME": the most of any frame, and the heap now.
    std::string Summary() const;
    int64_t MeanMicroseconds() const { return _allMicroseconds / std::max(_frames, 1); }
    int64_t MostMicroseconds() const { return _mostMicroseconds; }

private:
    int64_t _frameStart = 0;
    int64_t _mostMicroseconds = 0;
    int64_t _allMicroseconds = 0;
    int32_t _frames = 0;
    int32_t _mostDrawCalls = 0;
    int32_t _decoded = 0;
    std::string _decodedNames;
    Subscription _decodings;
};

}  // namespace morvik
