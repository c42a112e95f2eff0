/*
 * Gives UI tests a world of their own with a canvas of 1080 by 1920, a clock set by hand and
 * English texts. A test builds a component with Make, lets layout and hooks take effect with
 * RunFrames, and stands in for a finger with Press, Release or Tap.
 */
#pragma once

#include <gtest/gtest.h>

#include "app/registered_types.h"
#include "client/content/localisation/language.h"
#include "client/runtime/time_provider.h"
#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/drawing/renderer.h"
#include "engine/input/pointer.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace morvik {

// A canvas whose units are pixels, in English, at 60 frames a second. An exception in a hook fails the test.
class ToolkitTest : public testing::Test {
protected:
    ToolkitTest() {
        RegisterAllTypes();
        Clock::Use(std::make_shared<ManualClock>());
        TimeProvider::Instance();  // moves the game's time on
        engine::Device::Current().ScreenSize = {1080, 1920};
        Language::Load(LanguageType::English);
        _canvas = &engine::Object::Create("Canvas");
        _canvas->Add<engine::Canvas>();
    }
    // The canvas goes while the world still stands, since members are destroyed only after this
    // body.
    ~ToolkitTest() override {
        _canvas->Destroy();
        Clock::Use(nullptr);
    }

    // Of a template's text.
    template <class T>
    T& Make(std::string_view text) {
        return engine::Template::FromText(text, "test.tree")->Instantiate<T>(_canvas);
    }
    void RunFrames(int32_t count = 1) {
        for (int32_t i = 0; i < count; i++) _world.RunFrame();
    }
    void Press(const engine::Component& target) {
        // A frame first lets the layout settle, or the centre might be taken from an old place.
        RunFrames();
        engine::Input::Current().InjectPress(target.Transform().ToWorld(target.Transform().Rect().Center()).XY());
        RunFrames();
    }
    void Release() {
        engine::Input::Current().InjectRelease();
        RunFrames(2);
    }
    void Tap(const engine::Component& target) {
        Press(target);
        Release();
    }

    engine::World _world;
    engine::Object* _canvas;

private:
    // As a member this listens before the constructor's body runs and until the destructor's body
    // has ended.
    Subscription _exceptions = engine::EngineLog::Line.Subscribe(
        [](const engine::LogLine& line) { EXPECT_NE(line.Kind, LogKind::Exception) << line.Message; });
};

}  // namespace morvik
