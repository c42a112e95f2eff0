/*
 * Shows the player's amounts as digits built from plain quads, without font or text. Once a frame
 * StatusBoard asks the connector and the progress manager for the present state and passes the
 * numbers on. A NumberImage has its mesh rebuilt only when its number has changed, so this polling
 * stays cheap.
 */
#include "app/status_board.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(NumberImage) = {
    FIELD(_value),
};

COMPONENT_FIELDS(StatusBoard) = {
    INJECT(_gameProgressManager),
    INJECT(_serverConnector),
    FIELD(_gems),
    FIELD(_food),
    FIELD(_iron),
    FIELD(_recruits),
    FIELD(_level),
    FIELD(_energy),
    FIELD(_energyFill),
    FIELD(_online),
    FIELD(_offline),
};

void NumberImage::SetValue(int64_t value) {
    if (_value == value) return;
    _value = value;
    MarkMeshDirty();
}

// Seven strokes a digit: top, the two upper ones, middle, the two lower ones, bottom.
void NumberImage::FillMesh(engine::Mesh& mesh) {
    // The index is the digit; bit i, counted from the lowest, switches on places[i]. The two
    // tables must keep the same order.
    static constexpr uint8_t Strokes[] = {0b1110111, 0b0100100, 0b1011101, 0b1101101, 0b0101110,
                                          0b1101011, 0b1111011, 0b0100101, 0b1111111, 0b1101111};
    const morvik::Rect rect = Transform().Rect();
    const float height = rect.Height, width = height * 0.55f, line = height * 0.15f, half = height / 2;
    float x = rect.X;
    for (const char digit : std::to_string(_value)) {
        // A minus sign is the middle stroke alone, bit 3.
        const uint8_t strokes = digit == '-' ? 0b0001000 : Strokes[digit - '0'];
        const morvik::Rect places[] = {
            {0, height - line, width, line},
            {0, half, line, half},
            {width - line, half, line, half},
            {0, half - line / 2, width, line},
            {0, 0, line, half},
            {width - line, 0, line, half},
            {0, 0, width, line},
        };
        for (int i = 0; i < 7; i++) {
            if (!(strokes >> i & 1)) continue;
            const morvik::Rect& place = places[i];
            mesh.AddQuad({x + place.X, rect.Y + place.Y, place.Width, place.Height}, {0, 0, 1, 1}, Color());
        }
        // With a height of 100 a digit is 55 wide and its strokes 15 thick, so the next one starts
        // 73 further on, after a gap of 18. The rect's width plays no part.
        x += width + line * 1.2f;
    }
}

void StatusBoard::OnFrame() {
    // The injected managers may be used only after initialization.
    if (!IsInitialized()) return;
    const bool online = _serverConnector->MainServiceConnected();
    _online->SetActive(online);
    _offline->SetActive(!online);
    // Without valid progress the numbers keep their last values, while the online marks still
    // follow the line.
    if (_gameProgressManager->HasValidGameProgress()) Show();
}

void StatusBoard::Show() {
    const IGameProgress& progress = _gameProgressManager->CurrentProgress();
    _gems->SetValue(progress.Gold);
    _food->SetValue(progress.Food);
    _iron->SetValue(progress.Iron);
    _recruits->SetValue(progress.Recruits);
    _level->SetValue(progress.Progression->XpLevel);
    const TimedResourceState& energy = progress.PveEnergy;
    // At least 1, because the bar's share is divided by it.
    const int32_t capacity = std::max(energy.MaxCapacity(), 1);
    _energy->SetValue(energy.GetCurrentAmount());
    // 30 of 120 puts the right anchor at 0.25. Energy above the capacity fills the bar and no
    // more, though the number shows all of it.
    _energyFill->Transform().SetAnchors({0, 0},
                                        {std::min(1.0f, static_cast<float>(energy.GetCurrentAmount()) / capacity), 1});
}

}  // namespace morvik
