/*
 * Sets up OpenGL ES 3 through EGL without any surface, for drawing into framebuffers of the
 * program's own. The constructor goes from display to configuration to context and makes it
 * current, and throws at the first of these that fails; the destructor undoes it in reverse.
 */
#include "engine/drawing/gl_context.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "core/support/errors.h"

namespace morvik::engine {

namespace {

class OffScreenContext final : public GlContext {
public:
    OffScreenContext() {
        const auto getDisplay =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        if (getDisplay) _display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
        if (_display == EGL_NO_DISPLAY) _display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (!eglInitialize(_display, nullptr, nullptr)) Fail("no EGL display");

        // Without the 0, EGL would look for configurations that can draw into windows, which is
        // its default.
        constexpr EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        if (!eglChooseConfig(_display, wanted, &config, 1, &count) || count == 0) Fail("no OpenGL ES 3");
        // Must come before eglCreateContext, which makes a context for the API that is bound.
        eglBindAPI(EGL_OPENGL_ES_API);
        constexpr EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        _context = eglCreateContext(_display, config, EGL_NO_CONTEXT, version);
        if (_context == EGL_NO_CONTEXT) Fail("no OpenGL ES 3");
        if (!eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, _context)) Fail("no context without a surface");
    }
    ~OffScreenContext() override {
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(_display, _context);
        eglTerminate(_display);
    }

private:
    // eglGetError tells of the latest EGL call, so no other may come between the failure and this.
    [[noreturn]] static void Fail(const char* what) {
        throw InvalidOperationException(std::string(what) + " (EGL error " + std::to_string(eglGetError()) + ")");
    }

    EGLDisplay _display = EGL_NO_DISPLAY;
    EGLContext _context = EGL_NO_CONTEXT;
};

}  // namespace

std::unique_ptr<GlContext> GlContext::OffScreen() { return std::make_unique<OffScreenContext>(); }

}  // namespace morvik::engine
