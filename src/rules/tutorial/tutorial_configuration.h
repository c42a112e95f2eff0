#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/battle/modes/tutorial_battle.h"

namespace morvik {

class MapConfiguration;

// The scripted battles of the onboarding: the rules of the game with a map and enemies of their own.
class TutorialConfiguration {
public:
    static constexpr const char* AssetPath = "Configuration/TutorialBattles";

    // The text is authored JSON, whose "battle" holds only the members that differ from those of `logic`. Copies all
    // the rules: it takes a few frames' time.
    static std::shared_ptr<TutorialConfiguration> Read(std::string text, const LogicConfiguration& logic);

    std::shared_ptr<LogicConfiguration> Logic;             // with the two sections below in place of its own
    std::vector<TutorialLevelParameters> LevelParameters;  // by the index of the level

    const MapConfiguration& Map() const;
    const BattleConfiguration& Battle() const;
    const TutorialLevelParameters& ParametersOf(const LevelId& levelId) const;  // fails for a level without any

private:
    void Init();

    std::shared_ptr<MapConfiguration> _map;
    std::shared_ptr<BattleConfiguration> _battle;

    MODEL(TutorialConfiguration)
};

}  // namespace morvik
