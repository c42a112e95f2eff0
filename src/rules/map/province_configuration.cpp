/*
 * Gathers the items that victories in a province can drop. Init walks the whole inventory and
 * sorts the droppable items into three pools by kind, each split by rarity, with weights scaled by
 * the province's own multipliers. It then has CheckPools confirm that the configured rarity
 * weights can be met. The getters read those pools, so they have nothing to give before Init has
 * run. Init also writes into a table passed in by the caller, which can collect the positions of
 * several provinces.
 */
#include "rules/map/province_configuration.h"

#include <algorithm>

#include "rules/battle/board/records/element_type.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

MODEL_MEMBERS(RewardItemConfiguration) = {MEMBER(Id), MEMBER(Weight)};

MODEL_MEMBERS(ProvinceConfiguration) = {
    MEMBER(Id),
    MEMBER(CraftingRewardLimit),
    MEMBER(CraftingRarityWeights),
    MEMBER(AscensionRewardLimit),
    MEMBER(AscensionRarityWeights),
    MEMBER(WeaponPartRewardLimit),
    MEMBER(WeaponPartRarityWeights),
    MEMBER(HeroRewardWeights),
    MEMBER(WeaponRewardWeights),
    MEMBER(AttackHeroesWithHigherHealth),
    MEMBER(RewardHeroes),
    MEMBER(RewardWeapons),
    MEMBER(TrainerHeroReward),
    MEMBER(TrainerWeaponReward),
    MEMBER(SpecialLevelUpWeights),
    MEMBER(IncreasedProbabilityItems),
    MEMBER(LotteryTokenReward, OrEmpty),
    MEMBER(LotteryTokenRewardAmount, Optional),
    MEMBER(ProhibitedElement, Optional),
    MEMBER(ProvinceCompletionRewards, OrEmpty),
    MEMBER(AssassinEnemyProbabilityPerMil, Optional),
};

// Takes the id of either mode. The suffix is cut off before one is added, so a hard id asked for
// as Hard comes back unchanged instead of with two suffixes, and asked for as Normal it loses its
// suffix.
std::string ProvinceConfiguration::GetIdForDifficulty(std::string_view provinceId, LevelDifficultyMode difficulty) {
    if (provinceId.ends_with(HardModeSuffix)) provinceId.remove_suffix(HardModeSuffix.size());
    switch (difficulty) {
        case LevelDifficultyMode::Normal: return std::string(provinceId);
        case LevelDifficultyMode::Hard: return std::string(provinceId).append(HardModeSuffix);
    }
    // Reached only with a value outside the two modes, since both cases return.
    throw GameLogicException("Unknown level difficulty mode " + NameOf(difficulty));
}

LevelDifficultyMode ProvinceConfiguration::GetDifficulty(std::string_view provinceId) {
    return provinceId.ends_with(HardModeSuffix) ? LevelDifficultyMode::Hard : LevelDifficultyMode::Normal;
}

// Rarity 1 is slot 0 and rarity 5 is slot 4. The reference points into the pool itself, so a later
// Init changes what it shows.
const std::vector<RewardItemConfiguration>& ProvinceConfiguration::GetPossibleCraftingIds(int32_t rarity) const {
    return At(_craftingPool, rarity - 1);
}
const std::vector<RewardItemConfiguration>& ProvinceConfiguration::GetPossibleAscensionIds(int32_t rarity) const {
    return At(_ascensionPool, rarity - 1);
}
const std::vector<RewardItemConfiguration>& ProvinceConfiguration::GetPossibleWeaponPartIds(int32_t rarity) const {
    return At(_weaponPartPool, rarity - 1);
}

void ProvinceConfiguration::Init(int32_t position, const LogicConfiguration& root, ProbableItemProvinces& probableItems,
                                 bool season2, int32_t offset) {
    // Emptied first, so that a repeated Init does not list items twice.
    RewardCraftingItems = RewardAscensionItems = RewardWeaponPartItems = {};
    _craftingPool = _ascensionPool = _weaponPartPool = {};

    for (const auto& item : root.Inventory->Items.Values()) {
        int32_t multiplierPerMil = 1000;
        const auto increased = std::ranges::find(IncreasedProbabilityItems, item->Id, &RewardItemConfiguration::Id);
        if (increased != IncreasedProbabilityItems.end()) {
            // Replaces the normal 1000 per mil. The position is noted even if the item turns out
            // not to be open in this province, because the offer is decided further down.
            multiplierPerMil = increased->Weight;
            if (!probableItems.ContainsKey(item->Id)) probableItems.Add(item->Id, {});
            probableItems.Item(item->Id).Add(position);
        }

        const auto offer = [&](std::vector<std::string>& ids, Pool& pool) {
            // The cast is unchecked, so offer may be called only for the item types that are
            // province rewards, as the switch below does.
            const auto& material = static_cast<const ProvinceRewardItemConfiguration&>(*item);
            // An item with FirstProvince of 0 or less never drops. Season 2 skips the position
            // test. Otherwise position 3 with offset 2 counts as 5, which opens an item of
            // FirstProvince 5 but not one of 6.
            if (material.FirstProvince <= 0 || (!season2 && position + offset < material.FirstProvince)) return;
            ids.push_back(item->Id);
            // Whole-number division rounds down: a multiplier of 1500 and a weight of 25 give 37.
            // A small weight can become 0, and the item then stays listed but does not count as
            // drawable in CheckPools.
            At(pool, item->Rarity - 1).push_back({item->Id, multiplierPerMil * material.ProvinceRewardWeight / 1000});
        };
        switch (item->ItemType()) {
            case ItemType::HeroCrafting: offer(RewardAscensionItems, _ascensionPool); break;
            case ItemType::WeaponPart: offer(RewardWeaponPartItems, _weaponPartPool); break;
            case ItemType::ItemCrafting: offer(RewardCraftingItems, _craftingPool); break;
            default: break;
        }
    }
    CheckPools(position);
}

// A rarity that can be drawn needs an item.
void ProvinceConfiguration::CheckPools(int32_t position) const {
    const auto check = [&](const char* kind, int32_t weight, const Pool& pool, int32_t rarity) {
        if (weight == 0) return;
        const bool canBeDrawn = GLH::Any(At(pool, rarity - 1), [](const auto& item) { return item.Weight > 0; });
        GLH::AssertWithContext(canBeDrawn, "Province " + std::to_string(position) + " has " + kind + " reward rarity " +
                                               std::to_string(rarity) + " set but no items available");
    };
    for (int32_t rarity = 1; rarity <= 5; rarity++) {
        check("crafting", At(CraftingRarityWeights, rarity - 1), _craftingPool, rarity);
        check("ascension", At(AscensionRarityWeights, rarity - 1), _ascensionPool, rarity);
        // Index 0 holds the weight of getting no item, so rarity 1 is at index 1 here, while the
        // other two lists have it at index 0. This list therefore needs six entries.
        check("weapon part", At(WeaponPartRarityWeights, rarity), _weaponPartPool, rarity);
    }
}

// A sum of 0 would leave no rarity to choose, so both lists need some positive weight.
void ProvinceConfiguration::Validate() const {
    GLH::Assert(GLH::Sum(HeroRewardWeights, std::identity()) > 0);
    GLH::Assert(GLH::Sum(WeaponRewardWeights, std::identity()) > 0);
}

}  // namespace morvik
