#include "rules/model/level/progression_state.h"

#include <limits>

#include "core/support/integers.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(XpLevelConfiguration) = {
    MEMBER(Level),
    MEMBER(RequiredXp),
    MEMBER(MaximumPveEnergy),
    MEMBER(GoldReward),
};
MODEL_MEMBERS(ProgressionConfiguration) = {MEMBER(XpLevels)};
MODEL_MEMBERS(ProgressionState) = {MEMBER(XpLevel), MEMBER(XpProgress)};

const XpLevelConfiguration& ProgressionConfiguration::GetLevelConfiguration(int32_t level) const {
    return At(XpLevels, level - 1);
}

void ProgressionState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    if (firstTime) XpLevel = 1;
}

void ProgressionState::AddXp(int32_t amount) {
    GameProgress& progress = Present(_progress);
    XpProgress += amount;
    while (XpLevel < MaxXpLevel() && XpProgress >= LevelUpXpRequirement()) {
        const XpLevelConfiguration& oldLevel = CurrentXpLevelConfiguration();
        const XpLevelConfiguration& newLevel = progress.Config->Progression->GetLevelConfiguration(XpLevel + 1);
        XpProgress -= newLevel.RequiredXp;
        progress.AddGold(newLevel.GoldReward);
        XpLevel++;
        progress.AddPveEnergy(progress.PveEnergy.MaxCapacity());
        progress.AddPvpEnergy(progress.PvpEnergy.MaxCapacity());
        progress.AddAllianceEnergy(progress.TitanEnergy.MaxCapacity());
        progress.RecordChange(LevelUpEvent(XpLevel, oldLevel, newLevel));
    }
}

int32_t ProgressionState::MaxXpLevel() const {
    return static_cast<int32_t>(Present(_progress).Config->Progression->XpLevels.size());
}

int32_t ProgressionState::LevelUpXpRequirement() const {
    if (XpLevel >= MaxXpLevel()) return std::numeric_limits<int32_t>::max();
    return _progress->Config->Progression->GetLevelConfiguration(XpLevel + 1).RequiredXp;
}

const XpLevelConfiguration& ProgressionState::CurrentXpLevelConfiguration() const {
    return Present(_progress).Config->Progression->GetLevelConfiguration(XpLevel);
}

}  // namespace morvik
