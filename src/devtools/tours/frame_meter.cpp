/*
 * Adds up the processor time between BeginFrame() and EndFrame(), keeps the highest time and draw
 * calls, and counts textures decoded late. Summary() reads the heap only when it is called.
 */
#include "devtools/tours/frame_meter.h"

#include <malloc.h>

#include <algorithm>
#include <ctime>

#include "engine/drawing/gl_device.h"
#include "engine/drawing/late_decoding.h"
#include "engine/drawing/renderer.h"

namespace morvik {

namespace {

// Time of this thread alone, so waiting and other threads do not count. 2 s and 5,000 ns give
// 2,000,005.
int64_t ProcessorMicroseconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return now.tv_sec * 1'000'000 + now.tv_nsec / 1000;
}

// A tour draws only when it takes a picture; a window would ask for these in every frame.
void AskForPixelsOfAllShown() {
    for (const engine::Graphic* graphic : engine::Renderer::Current().DrawingOrder()) {
        if (const auto texture = graphic->DrawingTexture()) texture->Pixels();
    }
}

}  // namespace

FrameMeter::FrameMeter() {
    _decodings = engine::DecodedLate.Subscribe([this](const engine::Texture& texture) {
        _decoded++;
        _decodedNames += " " + texture.Name();
    });
    BeginFrame();
}

void FrameMeter::BeginFrame() { _frameStart = ProcessorMicroseconds(); }

void FrameMeter::EndFrame() {
    const int64_t spent = ProcessorMicroseconds() - _frameStart;
    _mostMicroseconds = std::max(_mostMicroseconds, spent);
    _allMicroseconds += spent;
    _frames++;
    _mostDrawCalls = std::max(_mostDrawCalls, engine::Renderer::Current().LastFrame().Batches);
    // Done after the time is taken, so this work is not charged to the frame.
    if (engine::GlDevice::Current()) AskForPixelsOfAllShown();
}

std::string FrameMeter::Summary() const {
    // Large blocks that malloc maps separately are in hblkhd and not in uordblks, hence the sum.
    const auto heap = mallinfo2();
    return "Measured: " + std::to_string(_mostMicroseconds) + " us, " + std::to_string(_mostDrawCalls) +
           " draw calls, " + std::to_string((heap.uordblks + heap.hblkhd) / 1024) + " KB of heap, " +
           std::to_string(_decoded) + " decoded" + _decodedNames;
}

}  // namespace morvik
