/*
 * Turns experience into levels and pays what each new level grants. AddXp collects the experience
 * and calls LevelUp for as long as the next level is affordable. Levels count from 1 and are
 * looked up by their position in XpLevels, whose size is therefore the highest level. Init has to
 * come first, because the configuration is reached through the progress.
 */
#include "rules/model/level/progression_state.h"

#include <algorithm>
#include <limits>

#include "core/support/integers.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(XpItemRewardConfiguration) = {MEMBER(ItemId), MEMBER(Amount)};
MODEL_MEMBERS(XpLevelConfiguration) = {
    MEMBER(Level),           MEMBER(RequiredXp),    MEMBER(MaximumPveEnergy),
    MEMBER(MaximumTeamCost), MEMBER(HeroRosterCap), MEMBER(WeaponRosterCap),
    MEMBER(GoldReward),      MEMBER(ItemsReward),   MEMBER(ExtraRewards, Optional),
};
MODEL_MEMBERS(ProgressionConfiguration) = {MEMBER(XpLevels)};
MODEL_MEMBERS(ProgressionState) = {
    MEMBER(XpLevel),
    MEMBER(XpProgress),
    MEMBER(HeroRosterCapExpansion),
    MEMBER(WeaponRosterCapExpansion),
};

const XpLevelConfiguration& ProgressionConfiguration::GetLevelConfiguration(int32_t level) const {
    // Level 1 is entry 0. The position decides, not the entry's Level member.
    return At(XpLevels, level - 1);
}

void ProgressionConfiguration::Validate(const LogicConfiguration& root) const {
    for (const XpLevelConfiguration& level : XpLevels) {
        // An unknown id would otherwise surface only in LevelUp, when AddItem fails with the
        // experience already deducted.
        for (const auto& item : level.ItemsReward) GLH::AssertExists(item.ItemId, root.Inventory->Items);
        if (!level.ExtraRewards) continue;
        // Rewards are paid before the level is raised: experience among them would pay them again and again.
        for (const EntityIdWithAmount& reward : *level.ExtraRewards) GLH::AssertNotEqual(reward.Type, EntityType::Xp);
    }
}

void ProgressionState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    // Later starts keep the stored level.
    if (firstTime) XpLevel = 1;
}

void ProgressionState::AddXp(int32_t amount) {
    // XpProgress counts within the current level, not in total. With 20 held and steps of 100 and
    // 150, adding 250 gives 270, then 170 at the next level and 20 at the one after. At the
    // highest level it just goes on growing.
    XpProgress += amount;
    while (XpLevel < MaxXpLevel() && XpProgress >= LevelUpXpRequirement()) LevelUp();
}

void ProgressionState::LevelUp() {
    GameProgress& progress = Present(_progress);
    // Both are looked up before XpLevel changes, as they depend on it.
    const XpLevelConfiguration& oldLevel = CurrentXpLevelConfiguration();
    const XpLevelConfiguration& newLevel = NextXpLevelConfiguration();
    // Only the price is deducted; the surplus counts towards the following level.
    XpProgress -= newLevel.RequiredXp;

    progress.AddGold(newLevel.GoldReward);
    for (const auto& item : newLevel.ItemsReward) progress.AddItem(item.ItemId, item.Amount);
    if (newLevel.ExtraRewards) progress.Shop->DonateEntities(*newLevel.ExtraRewards);

    // Raised after the rewards and before the energy, so that the capacities below are asked for
    // at the new level.
    XpLevel++;
    // Grants a whole capacity, not just the room that is left.
    progress.AddPveEnergy(progress.PveEnergy.MaxCapacity());
    progress.AddPvpEnergy(progress.PvpEnergy.MaxCapacity());
    progress.AddAllianceEnergy(progress.TitanEnergy.MaxCapacity());
    progress.RecordChange(LevelUpEvent(XpLevel, oldLevel, newLevel));
}

int32_t ProgressionState::MaxXpLevel() const {
    return static_cast<int32_t>(Present(_progress).Config->Progression->XpLevels.size());
}

int32_t ProgressionState::LevelUpXpRequirement() const {
    // The highest level has no next entry to read, so its requirement is the largest int32_t.
    if (XpLevel >= MaxXpLevel()) return std::numeric_limits<int32_t>::max();
    return NextXpLevelConfiguration().RequiredXp;
}

const XpLevelConfiguration& ProgressionState::CurrentXpLevelConfiguration() const {
    return Present(_progress).Config->Progression->GetLevelConfiguration(XpLevel);
}

// Only for levels below the highest; callers check that first.
const XpLevelConfiguration& ProgressionState::NextXpLevelConfiguration() const {
    return Present(_progress).Config->Progression->GetLevelConfiguration(XpLevel + 1);
}

int32_t ProgressionState::FreeHeroSlots() const {
    // A roster above its cap has no free slots: 53 heroes with a cap of 50 give 0, not -3.
    return std::max(0, HeroRosterCap() - Present(_progress).Heroes->OwnedIdToHeroDefinitions.Count());
}

int32_t ProgressionState::FreeWeaponSlots() const {
    return std::max(0, WeaponRosterCap() - Present(_progress).Weapons->OwnedIdToWeaponDefinitions.Count());
}

}  // namespace morvik
