#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class GameProgress;
class LogicConfiguration;

class XpItemRewardConfiguration {
public:
    std::string ItemId;
    int32_t Amount = 0;

    MODEL(XpItemRewardConfiguration)
};

class XpLevelConfiguration {
public:
    int32_t Level = 0;
    int32_t RequiredXp = 0;  // from the level below to this one
    int32_t MaximumPveEnergy = 0;
    int32_t MaximumTeamCost = 0;
    int32_t HeroRosterCap = 0;  // this and the next before expansions
    int32_t WeaponRosterCap = 0;
    int32_t GoldReward = 0;  // this and the next two on reaching the level
    std::vector<XpItemRewardConfiguration> ItemsReward;
    std::optional<std::vector<EntityIdWithAmount>> ExtraRewards;

    MODEL(XpLevelConfiguration)
};

class ProgressionConfiguration {
public:
    std::vector<XpLevelConfiguration> XpLevels;  // that of level 1 first

    // Fails for a level that is not configured.
    const XpLevelConfiguration& GetLevelConfiguration(int32_t level) const;

    void Validate(const LogicConfiguration& root) const;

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

// The player's experience, and the caps that grow with it.
class ProgressionState {
public:
    int32_t XpLevel = 0;     // from 1
    int32_t XpProgress = 0;  // towards the next level
    int32_t HeroRosterCapExpansion = 0;
    int32_t WeaponRosterCapExpansion = 0;

    void Init(GameProgress& progress, bool firstTime);

    // May reach several levels; each pays its reward, refills the energies and is recorded. Called through
    // GameProgress::AddXp.
    void AddXp(int32_t amount);
    // A negative amount takes a grant back.
    void ExpandHeroRosterCap(int32_t amount) { HeroRosterCapExpansion += amount; }
    void ExpandWeaponRosterCap(int32_t amount) { WeaponRosterCapExpansion += amount; }

    int32_t MaxXpLevel() const;
    int32_t LevelUpXpRequirement() const;  // the largest number at the highest level
    const XpLevelConfiguration& CurrentXpLevelConfiguration() const;
    const XpLevelConfiguration& NextXpLevelConfiguration() const;  // fails at the highest level
    int32_t MaxTeamCost() const { return CurrentXpLevelConfiguration().MaximumTeamCost; }
    int32_t HeroRosterCap() const { return CurrentXpLevelConfiguration().HeroRosterCap + HeroRosterCapExpansion; }
    int32_t WeaponRosterCap() const { return CurrentXpLevelConfiguration().WeaponRosterCap + WeaponRosterCapExpansion; }
    int32_t FreeHeroSlots() const;  // never negative
    int32_t FreeWeaponSlots() const;

private:
    void LevelUp();

    GameProgress* _progress = nullptr;

    MODEL(ProgressionState)
};

}  // namespace morvik
