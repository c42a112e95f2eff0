/*
 * Loads the shooter's scene in addition to its own and lays out a grid of level buttons, each of
 * which starts its level and removes the canvas. When a game ends, its callback logs the result
 * and loads the tester's scene again for the next try.
 */
#include "screens/minigames/shooter/tester.h"

#include "core/support/logging.h"
#include "engine/device/device.h"
#include "engine/scene/field_types.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "screens/minigames/shooter/game_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(Tester) = {FIELD(_showTutorial), FIELD(_skippable), FIELD(_numberOfLevels), FIELD(_buttonTemplate),
                            FIELD(_canvas)};

void Tester::OnStart() {
    engine::Scenes::Load("MathShooter", engine::Scenes::Mode::Additive);
    for (int32_t index = 0; index < _numberOfLevels; index++) AddButton(index);
}

void Tester::AddButton(int32_t index) {
    const Vector2 screen = engine::Device::Current().ScreenSize;
    CustomButton& button = _buttonTemplate->Instantiate<CustomButton>(_canvas.Get());
    // Five to a row, 180 apart around the middle, with rows 100 apart from the top. Index 7 is
    // column 2 of row 1: x is the middle and y the screen height less 200.
    button.Transform().SetPosition({screen.x / 2 + (index % 5 - 2) * 180, screen.y - (index / 5 + 1) * 100});
    button.Owner().GetInDescendants<StyledText>()->SetText("Level " + std::to_string(index + 1));
    button.OnClick = [this, index] {
        TestStartGame(index);
        _canvas->Destroy();
    };
}

void Tester::TestStartGame(int32_t index) {
    const MiniGameTexts texts = {
        {"win", "VICTORY!"}, {"lose", "FAILURE!"}, {"continue", "Continue"}, {"skip", "Skip"}, {"retry", "Try Again"}};
    // Captures nothing, so it can still run when this component is gone.
    const auto startOver = [](bool won) {
        Logging::LogInfo(std::string("Tester: Game Ended in ") + (won ? "success" : "failure"));
        engine::Scenes::Load("MathShooterTester");
    };
    GameManager::StartGame.Fire(StartGameInfo{index, _showTutorial, _skippable, texts, {}, startOver});
}

}  // namespace morvik::MathShooter
