#include "engine/input/window.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include <SDL.h>

#include "core/support/errors.h"
#include "core/support/text.h"
#include "engine/device/device.h"
#include "engine/drawing/gl_context.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/texture.h"
#include "engine/input/keyboard.h"
#include "engine/input/pointer.h"
#include "engine/scene/world.h"
#include "engine/sound/sound.h"

namespace morvik::engine {

namespace {

class Window final : public GlContext {
public:
    static inline Window* Shown = nullptr;

    Window(int32_t width, int32_t height, const std::string& title) {
        // Mouse and fingers are told apart here; neither plays the other.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");     // the input method shows what is not a word yet
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");  // a phone sleeps too, see SetSleepTimeout
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("no display");
        // Without one SDL draws unseen, which only somebody who names that driver can want.
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        if ((driver == "offscreen" || driver == "dummy") && !SDL_getenv("SDL_VIDEODRIVER")) {
            SDL_SetError("--off-screen runs without one");
            Fail("no display");
        }
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 16);

        SDL_Rect room{0, 0, width, height};
        SDL_GetDisplayUsableBounds(0, &room);
        const SDL_Point size = Fit(width, height, room);
        _window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                                   SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        if (!_window) Fail("no window");
        LeaveRoomForFrame(width, height, room);
        _context = SDL_GL_CreateContext(_window);
        if (!_context) Fail("no OpenGL ES 3");
        SDL_GL_SetSwapInterval(1);
        Shown = this;
        Device::Current().ComeToFront = [window = _window] {
            // A large one would shrink.
            if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
            SDL_RaiseWindow(window);
        };
        World::Post([] { Input::Current(); });  // which reads the events from then on
    }

    ~Window() override {
        Shown = nullptr;
        Device::Current().ComeToFront = [] {};
        SDL_GL_DeleteContext(_context);
        SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    void Present() override { SDL_GL_SwapWindow(_window); }

    // Desktops show it small.
    void SetIcon(const Sprite& icon) {
        const auto left = static_cast<int32_t>(icon.Pixels().X), bottom = static_cast<int32_t>(icon.Pixels().Y);
        Picture picture{static_cast<int32_t>(icon.Size().x), static_cast<int32_t>(icon.Size().y), {}};
        for (int32_t y = picture.Height - 1; y >= 0; y--) {  // the window wants the highest row first
            for (int32_t x = 0; x < picture.Width; x++)
                picture.Pixels.push_back(icon.Texture()->Pixels().At(left + x, bottom + y));
        }
        picture = picture.Halved().Halved();
        SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormatFrom(
            picture.Pixels.data(), picture.Width, picture.Height, 32, picture.Width * 4, SDL_PIXELFORMAT_RGBA32);
        SDL_SetWindowIcon(_window, surface);
        SDL_FreeSurface(surface);
    }

    void ReadEvents() {
        SDL_Event event;
        while (SDL_PollEvent(&event)) Read(event);
        constexpr int MillisBetweenQuestions = 200;
        if (_minimised && !std::exchange(_paused, true)) {
            LetGoOfFingers();
            World::Current().PauseApp(true);
            SoundDevice::Rest(true);
        }
        while (_minimised && !Device::Current().Quitting && !Device::Current().IsWanted()) {
            if (SDL_WaitEventTimeout(&event, MillisBetweenQuestions)) Read(event);
        }
        if (!_minimised && std::exchange(_paused, false)) {
            SoundDevice::Rest(false);
            World::Current().PauseApp(false);
        }
        ReadSize();
        ShowCaret();
    }

private:
    // A phone's screen seldom fits on a desktop's: the window keeps the shape.
    static SDL_Point Fit(int width, int height, const SDL_Rect& room) {
        const float scale = std::min({1.0f, static_cast<float>(room.w) / static_cast<float>(width),
                                      static_cast<float>(room.h) / static_cast<float>(height)});
        return {static_cast<int>(static_cast<float>(width) * scale),
                static_cast<int>(static_cast<float>(height) * scale)};
    }

    // The title bar and borders are the desktop's, and around a window that is there already.
    void LeaveRoomForFrame(int width, int height, SDL_Rect room) {
        constexpr int UsualBars = 80;  // Wayland tells of no title bar and of no panel
        int top = 0, left = 0, bottom = 0, right = 0;
        for (int attempt = 0; attempt < 40 && top == 0; attempt++) {
            if (SDL_GetWindowBordersSize(_window, &top, &left, &bottom, &right) != 0) top = UsualBars;
            SDL_Delay(5);
            SDL_PumpEvents();
        }
        const SDL_Point before = Fit(width, height, room);
        room = {room.x + left, room.y + top, room.w - left - right, room.h - top - bottom};
        const SDL_Point size = Fit(width, height, room);
        if (size.y == before.y) return;
        SDL_SetWindowSize(_window, size.x, size.y);
        SDL_SetWindowPosition(_window, room.x + (room.w - size.x) / 2, room.y + (room.h - size.y) / 2);
    }

    [[noreturn]] void Fail(const char* what) {
        const std::string message = std::string(what) + " (" + SDL_GetError() + ")";
        if (_window) SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw InvalidOperationException(message);
    }

    void ReadSize() {
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(_window, &width, &height);
        const Vector2 size{static_cast<float>(width), static_cast<float>(height)};
        if (size == _size || width == 0 || height == 0) return;
        _size = size;
        SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(_window), nullptr, &Device::Current().DotsPerInch, nullptr);
        Renderer::Current().Resize(width, height);
        World::Current().ResizeScreen();
    }

    // To an input method, in the window's own units, whose origin is at the top.
    void ShowCaret() {
        const Rect caret = Keyboard::OpenCaret();
        if (caret == std::exchange(_caret, caret)) return;
        if (caret == Rect()) return DropUnfinishedWord();
        int width = 1, height = 1;
        SDL_GetWindowSize(_window, &width, &height);
        const float unit = static_cast<float>(width) / _size.x;
        const SDL_Rect place{static_cast<int>(caret.X * unit), static_cast<int>((_size.y - caret.YMax()) * unit),
                             static_cast<int>(caret.Width * unit), static_cast<int>(caret.Height * unit)};
        SDL_SetTextInputRect(&place);
    }

    // It would stay over the game and begin the next field's text. Some input methods then send it as text, which must
    // come while no field is open: so it goes on listening at once.
    static void DropUnfinishedWord() {
        SDL_StopTextInput();
        SDL_StartTextInput();
    }

    // From the window's own units, whose origin is at the top.
    Vector2 Mouse(int x, int y) const {
        int width = 1, height = 1;
        SDL_GetWindowSize(_window, &width, &height);
        return Place(static_cast<float>(x) / static_cast<float>(width),
                     static_cast<float>(y) / static_cast<float>(height));
    }
    Vector2 Place(float x, float y) const { return {x * _size.x, (1 - y) * _size.y}; }

    // The lowest number that is free; the mouse shares number 0 with the first finger.
    int32_t Number(SDL_FingerID finger, bool pressed) {
        auto found = std::ranges::find(_fingers, pressed ? NoFinger : finger);
        if (found == _fingers.end()) found = _fingers.insert(found, finger);
        *found = finger;
        return static_cast<int32_t>(found - _fingers.begin());
    }

    void Read(const SDL_Event& event) {
        Input& input = Input::Current();
        switch (event.type) {
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT) input.InjectPress(Mouse(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION: input.InjectMove(Mouse(event.motion.x, event.motion.y)); break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT) input.InjectRelease();
                break;
            case SDL_MOUSEWHEEL: {
                constexpr float UnitsPerNotch = 100;
                input.InjectWheel(Vector2{event.wheel.preciseX, event.wheel.preciseY} * UnitsPerNotch);
                break;
            }
            case SDL_FINGERDOWN:
                input.InjectPress(Place(event.tfinger.x, event.tfinger.y), Number(event.tfinger.fingerId, true));
                break;
            case SDL_FINGERMOTION:
                input.InjectMove(Place(event.tfinger.x, event.tfinger.y), Number(event.tfinger.fingerId, false));
                break;
            case SDL_FINGERUP: {
                const int32_t number = Number(event.tfinger.fingerId, false);
                input.InjectRelease(number);
                _fingers[static_cast<size_t>(number)] = NoFinger;
                break;
            }
            case SDL_TEXTINPUT:  // a Cyrillic key writes its letter also with control
                if (!(SDL_GetModState() & KMOD_CTRL)) input.InjectText(event.text.text);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP: ReadKey(event.key); break;
            case SDL_WINDOWEVENT: ReadWindow(event.window.event); break;
            case SDL_QUIT: Device::Current().Quit(); break;
            default: break;
        }
    }

    // Also where another alphabet lies on the keys.
    static bool MeansPaste(const SDL_Keysym& key) {
        return (key.mod & KMOD_CTRL) && (key.sym == SDLK_v || (key.sym > 127 && key.scancode == SDL_SCANCODE_V));
    }

    // As a phone's keyboard does: into the open field only, on one line, and without its keys among the text.
    static void Paste() {
        char* const copied = SDL_GetClipboardText();
        constexpr size_t LongestPaste = 1000;  // no field takes more
        std::string text = Utf16Cut(copied ? copied : "", LongestPaste);
        SDL_free(copied);
        std::erase(text, '\r');
        std::ranges::replace_if(
            text, [](char c) { return static_cast<uint8_t>(c) < ' '; }, ' ');
        Input::Current().InjectText(text);
    }

    static void ReadKey(const SDL_KeyboardEvent& event) {
        Input& input = Input::Current();
        const SDL_Keycode key = event.keysym.sym;
        const bool down = event.type == SDL_KEYDOWN;
        if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) {
            if (!down) input.InjectBack();
        } else if (key == SDLK_RETURN || key == SDLK_KP_ENTER) {
            if (down) input.InjectText("\n");
        } else if (key == SDLK_BACKSPACE) {
            if (down) input.InjectText("\b");
        } else if (down && MeansPaste(event.keysym)) {
            Paste();
        } else if (key > ' ' && key < 127 && !event.repeat) {
            input.InjectKey(static_cast<char>(std::toupper(key)), down);
        }
    }

    // Who turns to another window lifts them there, and nobody hears of it here.
    void LetGoOfFingers() {
        _fingers.clear();
        Input::Current().LetGoOfFingers();
    }

    void ReadWindow(uint8_t what) {
        World& world = World::Current();
        switch (what) {
            case SDL_WINDOWEVENT_MINIMIZED: _minimised = true; break;
            case SDL_WINDOWEVENT_RESTORED: _minimised = false; break;
            case SDL_WINDOWEVENT_EXPOSED: Renderer::Current().MarkChanged(); break;
            case SDL_WINDOWEVENT_FOCUS_GAINED: world.FocusApp(true); break;
            case SDL_WINDOWEVENT_FOCUS_LOST:
                Keyboard::Type(Keyboard::Escape);  // a phone puts it away too
                LetGoOfFingers();
                world.FocusApp(false);
                break;
            default: break;
        }
    }

    static constexpr SDL_FingerID NoFinger = -1;

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    Vector2 _size;
    Rect _caret;
    std::vector<SDL_FingerID> _fingers;  // by number
    bool _minimised = false, _paused = false;
};

}  // namespace

std::unique_ptr<GlContext> GlContext::InWindow(int32_t width, int32_t height, const std::string& title) {
    return std::make_unique<Window>(width, height, title);
}

void ReadWindowEvents() {
    if (Window::Shown) Window::Shown->ReadEvents();
}

void SetWindowIcon(const Sprite& icon) {
    if (Window::Shown) Window::Shown->SetIcon(icon);
}

}  // namespace morvik::engine
