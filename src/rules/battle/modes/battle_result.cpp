/*
 * Counts what a finished battle brought and gathers loot while it is drawn. Loot from several
 * sources is merged by AddLoot, and Entities turns the raw lists and sums into lines with amounts.
 */
#include "rules/battle/modes/battle_result.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/shop/rewards/unique_entity_list_builder.h"

namespace morvik {

MODEL_MEMBERS(BattleResult) = {MEMBER(IsVictory)};
MODEL_MEMBERS(PveBattleResult) = {};

int32_t BattleResult::ItemsCollected() const {
    // Adds up amounts, not lines: 3 of one item and 2 of another give 5.
    return GLH::Sum(Rewards, [](const auto& line) { return line.Type == EntityType::Item ? line.Amount : 0; });
}

int32_t BattleResult::EnemiesKilledCount() const {
    return GLH::Sum(EnemiesKilled, [](const auto& ofElement) { return static_cast<int32_t>(ofElement.Value.size()); });
}

std::vector<EntityIdWithAmount> BattleLoot::Entities() const {
    UniqueEntityListBuilder builder;
    builder.AddGold(GoldReward);
    builder.AddFood(FoodReward);
    builder.AddIron(IronReward);
    builder.AddRecruits(RecruitsReward);
    builder.AddXp(XpReward);
    builder.AddItems(ItemRewards);
    builder.AddHeroes(HeroRewards);
    builder.AddWeapons(WeaponsReward);
    builder.AddAvatar(AvatarReward);
    // A badge line is added only for a positive count.
    if (AssassinBadgeReward > 0) builder.AddItem(AssassinBadgeId, AssassinBadgeReward);
    if (AssassinSeason2BadgeReward > 0) builder.AddItem(AssassinSeason2BadgeId, AssassinSeason2BadgeReward);
    return builder.Entities();
}

// The source must be another object, as a vector cannot insert its own range. Gold and avatar are
// not carried over.
void BattleLoot::AddLoot(const BattleLoot& source) {
    ItemRewards.insert(ItemRewards.end(), source.ItemRewards.begin(), source.ItemRewards.end());
    HeroRewards.insert(HeroRewards.end(), source.HeroRewards.begin(), source.HeroRewards.end());
    WeaponsReward.insert(WeaponsReward.end(), source.WeaponsReward.begin(), source.WeaponsReward.end());
    FoodReward += source.FoodReward;
    IronReward += source.IronReward;
    RecruitsReward += source.RecruitsReward;
    XpReward += source.XpReward;
    // A negative count adds nothing: 2 and -1 make 2.
    AssassinBadgeReward += std::max(0, source.AssassinBadgeReward);
    AssassinSeason2BadgeReward += std::max(0, source.AssassinSeason2BadgeReward);
}

// Overwrites the count instead of adding to it. Any season but the first goes to the second
// counter.
void BattleLoot::SetAssassinBadges(int32_t amount, MapSeasons season) {
    (season == MapSeasons::Season1 ? AssassinBadgeReward : AssassinSeason2BadgeReward) = amount;
}

}  // namespace morvik
