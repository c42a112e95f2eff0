#pragma once

#include <cstdint>
#include <memory>

#include "engine/scene/component.h"

namespace morvik::engine {
class Template;
}

namespace morvik::MathShooter {

// The shooter without the game around it, with a button for each level: morvik --scene MathShooterTester
class Tester : public engine::Component {
public:
    void TestStartGame(int32_t index);
    void ShowTutorial(bool showTutorial) { _showTutorial = showTutorial; }
    void Skippable(bool skippable) { _skippable = skippable; }

protected:
    void OnStart() override;

private:
    void AddButton(int32_t index);

    bool _showTutorial = true;
    bool _skippable = true;
    int32_t _numberOfLevels = 0;
    std::shared_ptr<engine::Template> _buttonTemplate;
    engine::Handle<engine::Object> _canvas;

    COMPONENT(Tester, engine::Component)
};

}  // namespace morvik::MathShooter
