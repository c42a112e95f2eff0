/*
 * SDL events are pushed into the queue of an offscreen window, and the tests check what the engine
 * makes of them: touches, typed text, a back press, the wish to quit. Frame pushes a batch and
 * runs one world frame, in which the window takes it in; the state is read after that. SDL counts
 * y from the top and the engine from the bottom, so positions come out mirrored in the window's
 * height of 640. Device is global, so the fixture keeps a copy and puts it back.
 */
#include "engine/input/window.h"

#include <gtest/gtest.h>

#include <SDL.h>

#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/drawing/gl_context.h"
#include "engine/input/keyboard.h"
#include "engine/input/pointer.h"
#include "engine/scene/world.h"
#include "engine/sound/sound.h"

namespace morvik::engine {
namespace {

// A window that needs no display; events are put into it as the system would.
class WindowTest : public testing::Test {
protected:
    // The driver has to be named before the window opens, because SDL reads the variable when its
    // video part starts.
    WindowTest() {
        Clock::Use(std::make_shared<ManualClock>());
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        _window = GlContext::InWindow(360, 640, "test");
        _world.RunFrame();
        _world.RunFrame();
    }
    // The window goes first, while the world is still there. Putting the Device back also drops an
    // IsWanted that a test has set, which may refer to that test's locals.
    ~WindowTest() override {
        _window.reset();
        unsetenv("SDL_VIDEODRIVER");
        Device::Current() = _device;
        Clock::Use(nullptr);
    }

    void Frame(std::initializer_list<SDL_Event> events) {
        // SDL_PushEvent copies the event into its queue, so the loop's own copy may go. An empty
        // list just lets a frame pass.
        for (SDL_Event event : events) SDL_PushEvent(&event);
        _world.RunFrame();
    }
    static SDL_Event Mouse(uint32_t type, int x, int y) {
        SDL_Event event{};
        event.type = type;
        // Motion and button share the memory of a union, so the fields to fill depend on the type.
        if (type == SDL_MOUSEMOTION) {
            event.motion.x = x;
            event.motion.y = y;
        } else {
            event.button.button = SDL_BUTTON_LEFT;
            event.button.x = x;
            event.button.y = y;
        }
        return event;
    }
    // SDL gives touches as parts of the window from 0 to 1, not in pixels as for the mouse.
    static SDL_Event Finger(uint32_t type, SDL_FingerID finger, float x, float y) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = finger;
        event.tfinger.x = x;
        event.tfinger.y = y;
        return event;
    }
    static SDL_Event Turn(uint8_t what) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = what;
        return event;
    }
    static SDL_Event Key(uint32_t type, SDL_Keycode key) {
        SDL_Event event{};
        event.type = type;
        event.key.keysym.sym = key;
        return event;
    }

    // Declared before the window, so it holds the Device as it was before the window changed the
    // screen size.
    const Device _device = Device::Current();
    World _world;
    std::unique_ptr<GlContext> _window;
};

TEST_F(WindowTest, HandsAndKeysArriveAsOnAPhone) {
    Input& input = Input::Current();
    EXPECT_EQ(Device::Current().ScreenSize, (Vector2{360, 640}));
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());  // nobody has asked for a screen that never sleeps

    Frame({Mouse(SDL_MOUSEBUTTONDOWN, 100, 60), Mouse(SDL_MOUSEMOTION, 110, 60)});
    EXPECT_TRUE(input.PrimaryButton());
    // 60 from the top is 640 - 60 = 580 from the bottom.
    EXPECT_EQ(input.PointerPosition(), (Vector2{110, 580}));
    Frame({Mouse(SDL_MOUSEBUTTONUP, 110, 60)});
    Frame({});
    EXPECT_TRUE(input.Touches().empty());

    // SDL's finger ids may be any numbers; the engine gives its own, counted from 0. The second
    // touch is at 0.5 * 360 = 180 and 640 - 0.25 * 640 = 480.
    Frame({Finger(SDL_FINGERDOWN, 77, 0.5f, 0.5f), Finger(SDL_FINGERDOWN, 99, 0.5f, 0.25f)});
    ASSERT_EQ(input.Touches().size(), 2u);
    EXPECT_EQ(input.Touches()[1].Finger, 1);
    EXPECT_EQ(input.Touches()[1].Position, (Vector2{180, 480}));
    Frame({Finger(SDL_FINGERUP, 77, 0.5f, 0.5f)});
    Frame({Finger(SDL_FINGERDOWN, 55, 0.1f, 0.5f)});  // takes the number that is free again
    ASSERT_EQ(input.Touches().size(), 2u);
    // A finger's number is not its place in the list: the new touch comes last, but has the number
    // 0 that finger 77 gave back.
    EXPECT_EQ(input.Touches()[1].Finger, 0);

    const auto keyboard = Keyboard::Open("ab", {});
    // While the keyboard is open, Escape cancels it and must not count as a back press too. The
    // same key does count in the next batch, once the keyboard is cancelled.
    Frame({Key(SDL_KEYDOWN, SDLK_BACKSPACE), Key(SDL_KEYDOWN, SDLK_ESCAPE), Key(SDL_KEYUP, SDLK_ESCAPE)});
    EXPECT_EQ(keyboard->Text(), "a");
    EXPECT_TRUE(keyboard->Cancelled());
    EXPECT_FALSE(input.BackPressed());
    Frame({Key(SDL_KEYDOWN, SDLK_ESCAPE), Key(SDL_KEYUP, SDLK_ESCAPE)});
    EXPECT_TRUE(input.BackPressed());

    SDL_Event close{};
    close.type = SDL_QUIT;
    Frame({close});
    EXPECT_TRUE(Device::Current().Quitting);
}

TEST_F(WindowTest, HearsThePlayerWhileThereIsNoSoundServer) {
    setenv("SDL_AUDIODRIVER", "none", 1);
    // Failed attempts to open the sound, even repeated ones, must not keep the window from getting
    // its events.
    for (int attempt = 0; attempt < 3; attempt++) SoundDevice::Open(SoundDevice::Output::Speakers);
    Frame({Mouse(SDL_MOUSEBUTTONDOWN, 100, 60)});
    EXPECT_TRUE(Input::Current().PrimaryButton());
    SoundDevice::Close();
    unsetenv("SDL_AUDIODRIVER");
}

// Whoever turns to another window lets go there.
TEST_F(WindowTest, LetsGoOfFingersWhoseReleaseItMayNeverHear) {
    const Input& input = Input::Current();
    // A minimised window waits within the frame until it is wanted, so without this answer the
    // test would hang.
    Device::Current().IsWanted = [] { return true; };
    for (const uint8_t turn : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED}) {
        // The window event's number serves as finger id as well, so the two rounds use different
        // fingers.
        Frame({Finger(SDL_FINGERDOWN, turn, 0.5f, 0.5f)});
        EXPECT_TRUE(input.PrimaryButton());
        Frame({Turn(turn)});
        // No release was pushed; the loss of the window alone has to lift the finger.
        EXPECT_FALSE(input.PrimaryButton());
        Frame({Turn(SDL_WINDOWEVENT_RESTORED)});
        EXPECT_TRUE(input.Touches().empty());
    }
}

TEST_F(WindowTest, WhatIsPastedGoesOnOneLineIntoTheOpenField) {
    SDL_Event paste = Key(SDL_KEYDOWN, SDLK_v);
    paste.key.keysym.mod = KMOD_CTRL;
    SDL_SetClipboardText("\x1bone\r\ntwo \U0001F600\n");
    // No field is open, and the escape character in the text must not pass for the back key.
    Frame({paste});
    EXPECT_FALSE(Input::Current().BackPressed());

    const auto keyboard = Keyboard::Open("", {});
    Frame({paste});
    // A control character becomes a space, and the pair \r\n becomes one space, not two.
    EXPECT_EQ(keyboard->Text(), " one two \U0001F600 ");
    // The line breaks and the escape character have neither finished nor cancelled the input.
    EXPECT_TRUE(keyboard->Active());

    // The key gives another letter here, so it has to be known by its place on the keyboard. The
    // first paste had just the letter and no scancode, so either is enough.
    paste.key.keysym = {SDL_SCANCODE_V, 0x43C, KMOD_CTRL};  // a Russian keyboard
    SDL_SetClipboardText("!");
    Frame({paste});
    EXPECT_TRUE(keyboard->Text().ends_with(" !"));
}

// Without a frame nobody sees that the system wants the app to end.
TEST_F(WindowTest, WakesUpInTheBackgroundWhenItIsWanted) {
    int questions = 0;
    // Says no twice and then yes. The single frame below must ask again until the yes, and then
    // return.
    Device::Current().IsWanted = [&] { return ++questions == 3; };
    Frame({Turn(SDL_WINDOWEVENT_MINIMIZED)});
    EXPECT_EQ(questions, 3);
}

}  // namespace
}  // namespace morvik::engine
