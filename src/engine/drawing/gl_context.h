#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace morvik::engine {

// A context of OpenGL ES 3 (RGBA, 16 or more bits of depth) that is current on the main thread as long as it lives.
class GlContext {
public:
    virtual ~GlContext() = default;
    virtual void Present() {}  // shows what was drawn since the last call; may wait for the display

    // Both throw with what is missing.
    static std::unique_ptr<GlContext> OffScreen();  // without a surface: works on a machine without display
    static std::unique_ptr<GlContext> InWindow(int32_t width, int32_t height,
                                               const std::string& title);  // input/window.cpp
};

}  // namespace morvik::engine
