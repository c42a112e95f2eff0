#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class GameProgress;

class XpLevelConfiguration {
public:
    int32_t Level = 0;
    int32_t RequiredXp = 0;  // from the level below to this one
    int32_t MaximumPveEnergy = 0;
    int32_t GoldReward = 0;  // gems, on reaching the level

    MODEL(XpLevelConfiguration)
};

class ProgressionConfiguration {
public:
    std::vector<XpLevelConfiguration> XpLevels;  // that of level 1 first

    // Fails for a level that is not configured.
    const XpLevelConfiguration& GetLevelConfiguration(int32_t level) const;

    MODEL(ProgressionConfiguration)
};

// Refers to the configuration, which the state keeps alive.
class LevelUpEvent : public GameProgressEventOf<GameProgressEventType::LevelUp> {
public:
    LevelUpEvent(int32_t xpLevel, const XpLevelConfiguration& oldLevel, const XpLevelConfiguration& newLevel)
        : XpLevel(xpLevel), OldLevelConfig(oldLevel), NewLevelConfig(newLevel) {}
    int32_t XpLevel;  // the one just reached
    const XpLevelConfiguration& OldLevelConfig;
    const XpLevelConfiguration& NewLevelConfig;
    std::string ToString() const override { return NameOf(Type()) + " to " + std::to_string(XpLevel); }
};

// The player's experience.
class ProgressionState {
public:
    int32_t XpLevel = 0;     // from 1
    int32_t XpProgress = 0;  // towards the next level

    void Init(GameProgress& progress, bool firstTime);

    // May reach several levels; each pays its reward, refills the energies and is recorded. Called through
    // GameProgress::AddXp.
    void AddXp(int32_t amount);

    int32_t MaxXpLevel() const;
    int32_t LevelUpXpRequirement() const;  // the largest number at the highest level
    const XpLevelConfiguration& CurrentXpLevelConfiguration() const;

private:
    GameProgress* _progress = nullptr;

    MODEL(ProgressionState)
};

}  // namespace morvik
