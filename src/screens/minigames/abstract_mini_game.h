#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "engine/scene/component.h"

namespace morvik {

// What a minigame shows, under the keys "win", "lose", "continue", "retry" and "skip", and "leave" where a lost level
// can be left as lost.
using MiniGameTexts = std::map<std::string, std::string>;

// The one way into a minigame's scene.
class AbstractMiniGame : public engine::Component {
public:
    // `onWon` is called as soon as the level is won, `onCompleted` once, when the player leaves the end screen: true
    // for a level that was won.
    virtual void StartLevel(int32_t levelIndex, bool showTutorial, bool skippable, const MiniGameTexts& localizations,
                            std::function<void()> onWon, std::function<void(bool)> onCompleted) = 0;

    COMPONENT(AbstractMiniGame, engine::Component)
};

}  // namespace morvik
