/*
 * Lists the model members for XP levels and finds the configuration of the present level. Init()
 * has to come first, as the lookup goes through the GameProgress it keeps.
 */
#include "model/progression_state.h"

#include "core/support/errors.h"
#include "core/support/integers.h"
#include "state/configuration/logic_configuration.h"
#include "state/rules/game_progress.h"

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
    // Levels count from 1: level 1 is entry 0. The place in the list decides, not the entry's
    // Level.
    return At(XpLevels, level - 1);
}

void ProgressionState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    // Otherwise the level that is already there stays.
    if (firstTime) XpLevel = 1;
}

void ProgressionState::AddXp(int32_t) { throw Exception("not built yet"); }
int32_t ProgressionState::MaxXpLevel() const { throw Exception("not built yet"); }
int32_t ProgressionState::LevelUpXpRequirement() const { throw Exception("not built yet"); }

const XpLevelConfiguration& ProgressionState::CurrentXpLevelConfiguration() const {
    return _progress->Config->Progression->GetLevelConfiguration(XpLevel);
}

}  // namespace morvik
