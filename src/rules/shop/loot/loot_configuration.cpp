/*
 * Completes, checks and copies the weight tables that ShopLogic::DrawLootItems picks from. Init
 * and Validate both measure a list against the rarity count or the value table that it indexes,
 * but Init changes lists that do not fit, while Validate changes nothing and fails. A list that
 * Init replaces either picks nothing or holds only zeros, and zeros pass Validate only while their
 * draws are below 1. Where both are used, Init therefore goes first.
 */
#include "rules/shop/loot/loot_configuration.h"

#include <algorithm>
#include <span>

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(TrainerRewardConfiguration) = {MEMBER(Draws), MEMBER(Weights)};

// The value tables are constants of the class and have no entry here: a configuration supplies
// weights, and their positions must follow those tables.
MODEL_MEMBERS(LootConfiguration) = {
    MEMBER(FoodMinPerMil),
    MEMBER(FoodMaxPerMil),
    MEMBER(IronMinPerMil),
    MEMBER(IronMaxPerMil),
    MEMBER(HeroRewardDraws, Optional),
    MEMBER(HeroRewardRarityWeights, Optional),
    MEMBER(WeaponRewardDraws, Optional),
    MEMBER(WeaponRewardRarityWeights, Optional),
    MEMBER(CraftingRewardDraws),
    MEMBER(CraftingRarityWeights),
    MEMBER(AscensionRewardDraws),
    MEMBER(AscensionRarityWeights),
    MEMBER(WeaponPartRewardDraws),
    MEMBER(WeaponPartRarityWeights),
    MEMBER(BattleItemRewardDraws),
    MEMBER(BattleItemRarityWeights),
    MEMBER(GoldRewardWeights),
    MEMBER(TokenRewardDraws),
    MEMBER(TokenRewardWeights),
    MEMBER(RefillItemWeights),
    MEMBER(RefillFoodItemWeights, Optional),
    MEMBER(RefillIronItemWeights, Optional),
    MEMBER(LootTicketsWeights),
    MEMBER(SkillbookDraws),
    MEMBER(SkillbookWeights),
    MEMBER(TrainerHeroReward),
    MEMBER(TrainerWeaponReward),
    MEMBER(ZombieBadgeWeights, Optional),
    MEMBER(MasterworkBadgeWeights, Optional),
    MEMBER(AllianceOpsBadgeWeights, Optional),
    MEMBER(MonsterIslandBadgeWeights, Optional),
    MEMBER(HeroEmblemsWeights, Optional),
    MEMBER(HeroTalentsResetTokenWeights, Optional),
    MEMBER(GivePiggyBankBags, Optional),
    MEMBER(MusicBadgeWeights, Optional),
    MEMBER(MapSeasonCoinsWeights, Optional),
};

MODEL_MEMBERS(LootChestConfiguration) = {MEMBER(Id), MEMBER(Loot)};

// EntityWeights is left out because it is worked out from Contents and RarityWeights. Note the two
// conventions: index 0 of RarityWeights is rarity 1, but index 0 of CraftingRarityWeights is
// nothing.
MODEL_MEMBERS(SummonChestDefinition) = {
    MEMBER(Id),
    MEMBER(Weights),
    MEMBER(RarityWeights),
    MEMBER(Contents),
    MEMBER(CraftingRewardDraws),
    MEMBER(CraftingRarityWeights),
};

namespace {

constexpr size_t RarityWeightCount = 6;  // nothing, then the five rarities

// Weights that always pick index 0.
std::vector<int32_t> AlwaysNothing(size_t count) {
    // The count must be at least 1, as front() needs an element. A count of 4 gives {1, 0, 0, 0},
    // which can be drawn because its sum is positive.
    std::vector<int32_t> weights(count);
    weights.front() = 1;
    return weights;
}

// A list of the wrong length is dropped whole, since its positions can't be trusted to mean the
// right rarities: five weights become six zeros. Such a list can't be drawn, so its draws have to
// be 0.
void ZerosUnlessOfLength(std::vector<int32_t>& weights, size_t count) {
    if (weights.size() != count) weights.assign(count, 0);
}

// Afterwards the list is there in any case, so DrawLootItems makes a pick for it even if that pick
// is always nothing.
void NothingUnlessOfLength(LootConfiguration::OptionalWeights& weights, size_t count) {
    if (!weights || weights->size() != count) weights = AlwaysNothing(count);
}

// Weights are relative, so added zeros leave the odds alone: {5, 3} with a count of 4 becomes {5,
// 3, 0, 0}. A list that is too long is not cut, and Validate refuses it.
void ExtendWithZeros(LootConfiguration::OptionalWeights& weights, size_t count) {
    if (!weights || weights->empty()) weights = AlwaysNothing(count);
    weights->resize(std::max(weights->size(), count));
}

// A table that is never drawn may hold anything. A list shorter than its values is fine, as the
// last values just can't come up; a longer one could pick an index that has no value.
void AssertDrawable(const char* name, std::span<const int32_t> weights, size_t valueCount, int32_t draws = 1) {
    if (draws < 1) return;
    const int32_t sum = GLH::Sum(weights, [](int32_t weight) { return weight; });
    GLH::AssertWithContext(sum > 0 && weights.size() <= valueCount, std::string("Loot weights of ") + name);
}

// A missing list passes because the draw is then skipped as well. One that is there but empty
// fails.
void AssertDrawableIfThere(const char* name, const LootConfiguration::OptionalWeights& weights, size_t valueCount) {
    if (weights) AssertDrawable(name, *weights, valueCount);
}

}  // namespace

void LootConfiguration::Init() {
    for (auto* weights : {&CraftingRarityWeights, &AscensionRarityWeights, &WeaponPartRarityWeights,
                          &BattleItemRarityWeights, &TrainerHeroReward.Weights, &TrainerWeaponReward.Weights}) {
        ZerosUnlessOfLength(*weights, RarityWeightCount);
    }
    // Padded but not replaced: four weights keep their odds and gain six zeros. An empty list
    // becomes all zeros, which Validate refuses because gems have no count of draws that could be
    // 0.
    GoldRewardWeights.resize(std::max(GoldRewardWeights.size(), GoldRewardValues.size()));
    ZerosUnlessOfLength(TokenRewardWeights, TokenRewardValues.size());
    // The same rule as NothingUnlessOfLength, which takes an optional list and so can't be given
    // this one.
    if (RefillItemWeights.size() != RefillItemValues.size()) RefillItemWeights = AlwaysNothing(RefillItemValues.size());
    NothingUnlessOfLength(ZombieBadgeWeights, ZombieBadgesValues.size());
    NothingUnlessOfLength(MusicBadgeWeights, MusicBadgesValues.size());
    NothingUnlessOfLength(AllianceOpsBadgeWeights, AllianceOpsBadgesValues.size());
    NothingUnlessOfLength(MonsterIslandBadgeWeights, MonsterIslandBadgesValues.size());
    NothingUnlessOfLength(MasterworkBadgeWeights, MasterworkBadgesValues.size());
    // Only a missing or empty list is replaced here; any other length is kept as it is.
    if (WeightsOrNone(HeroTalentsResetTokenWeights).empty()) {
        HeroTalentsResetTokenWeights = AlwaysNothing(HeroClassResetTokenValues.size());
    }
    ExtendWithZeros(HeroEmblemsWeights, HeroClassEmblemsValues.size());
    ExtendWithZeros(RefillFoodItemWeights, RefillFoodItemValues.size());
    ExtendWithZeros(RefillIronItemWeights, RefillIronItemValues.size());
    ExtendWithZeros(MapSeasonCoinsWeights, MapSeasonCoinsValues.size());
}

void LootConfiguration::Validate() const {
    GLH::AssertWithContext(FoodMinPerMil <= FoodMaxPerMil && IronMinPerMil <= IronMaxPerMil, "Loot shares");
    // A missing list counts as an empty one, which fails only if heroes are to be drawn.
    AssertDrawable("heroes", WeightsOrNone(HeroRewardRarityWeights), RarityWeightCount, HeroRewardDraws);
    AssertDrawable("weapons", WeightsOrNone(WeaponRewardRarityWeights), RarityWeightCount, WeaponRewardDraws);
    AssertDrawable("crafting items", CraftingRarityWeights, RarityWeightCount, CraftingRewardDraws);
    AssertDrawable("ascension items", AscensionRarityWeights, RarityWeightCount, AscensionRewardDraws);
    AssertDrawable("weapon parts", WeaponPartRarityWeights, RarityWeightCount, WeaponPartRewardDraws);
    AssertDrawable("battle items", BattleItemRarityWeights, RarityWeightCount, BattleItemRewardDraws);
    AssertDrawable("gems", GoldRewardWeights, GoldRewardValues.size());
    AssertDrawable("tokens", TokenRewardWeights, TokenRewardValues.size(), TokenRewardDraws);
    AssertDrawable("loot tickets", LootTicketsWeights, LootTicketsValues.size());
    AssertDrawable("energy refills", RefillItemWeights, RefillItemValues.size());
    AssertDrawableIfThere("food refills", RefillFoodItemWeights, RefillFoodItemValues.size());
    AssertDrawableIfThere("iron refills", RefillIronItemWeights, RefillIronItemValues.size());
    AssertDrawable("skill books", SkillbookWeights, SkillbookValues.size(), SkillbookDraws);
    AssertDrawableIfThere("zombie badges", ZombieBadgeWeights, ZombieBadgesValues.size());
    AssertDrawableIfThere("masterwork badges", MasterworkBadgeWeights, MasterworkBadgesValues.size());
    AssertDrawableIfThere("alliance badges", AllianceOpsBadgeWeights, AllianceOpsBadgesValues.size());
    AssertDrawableIfThere("monster badges", MonsterIslandBadgeWeights, MonsterIslandBadgesValues.size());
    AssertDrawableIfThere("season coins", MapSeasonCoinsWeights, MapSeasonCoinsValues.size());
    AssertDrawableIfThere("music badges", MusicBadgeWeights, MusicBadgesValues.size());
    AssertDrawable("trainer heroes", TrainerHeroReward.Weights, RarityWeightCount, TrainerHeroReward.Draws);
    AssertDrawable("trainer weapons", TrainerWeaponReward.Weights, RarityWeightCount, TrainerWeaponReward.Draws);
    // Emblems and reset tokens are picked without a test for the list, so unlike the badges they
    // fail when it is missing.
    AssertDrawable("emblems", WeightsOrNone(HeroEmblemsWeights), HeroClassEmblemsValues.size());
    AssertDrawable("reset tokens", WeightsOrNone(HeroTalentsResetTokenWeights), HeroClassResetTokenValues.size());
}

// With these lists gone DrawLootItems skips their picks, so the draws after them get other random
// numbers than with the full table. Calling Init on the copy would bring the four lists back, set
// to pick nothing.
LootConfiguration LootConfiguration::Copy() const {
    LootConfiguration copy = *this;
    copy.RefillFoodItemWeights.reset();
    copy.RefillIronItemWeights.reset();
    copy.MusicBadgeWeights.reset();
    copy.MapSeasonCoinsWeights.reset();
    return copy;
}

}  // namespace morvik
