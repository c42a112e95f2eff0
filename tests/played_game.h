#pragma once

#include <gtest/gtest.h>

#include <optional>
#include <string>

#include "app/registered_types.h"
#include "devtools/tours/tour.h"

namespace morvik {

// For tests that play the whole game by the steps of tours, without pictures.
class PlayedGameTest : public testing::Test {
protected:
    PlayedGameTest() {
        RegisterAllTypes();
        _game.emplace(FastGame::Settings{.CanDraw = false});
        _tour.emplace(*_game, "");
    }

    void Play(const std::string& steps) { _tour->RunText(steps, "test"); }
    void Start() { Play("until started do if see :TermsOfServiceDialog do tap Accept"); }
    void StartAsVeteran() {
        Play("server player veteran");
        Start();
    }

    std::optional<FastGame> _game;
    std::optional<Tour> _tour;
};

}  // namespace morvik
