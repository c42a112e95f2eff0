/*
 * Draws random rewards from loot tables and summon chests and, in the Apply methods, grants them
 * to the player. LootDraws holds the kinds of draw and appends what comes up to a list owned by
 * the caller; DrawLootItems runs them in a fixed order for a whole table. All picks take their
 * numbers from one random source, so adding, removing or moving a draw changes what the later ones
 * give. Chests work differently: they pick entries out of their contents without putting them
 * back, by weights that ShopConfiguration::Validate has to work out beforehand.
 */
#include <span>
#include <string_view>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// The kinds of draw that tables consist of. Each makes its weighted pick whether or not something comes of it.
class LootDraws {
public:
    using Weights = LootConfiguration::OptionalWeights;

    // Keeps references only, so the random source, the configuration and the list must outlive
    // this object.
    LootDraws(IRandom& random, const LogicConfiguration& config, std::vector<EntityIdWithAmount>& result)
        : _random(random), _config(config), _result(result) {}

    // A rarity, then one of the ids that it has.
    template <class IdsOfRarity>
    void ByRarity(EntityType type, int32_t draws, std::span<const int32_t> weights, const IdsOfRarity& idsOfRarity) {
        // Index 0 is nothing: weights {70, 20, 10, 0, 0, 0} give nothing in 70 of 100 draws,
        // rarity 1 in 20 and rarity 2 in 10. Each hit adds an entry of its own, so the same id can
        // be in the list twice.
        for (int32_t draw = 0; draw < draws; draw++) {
            const int32_t rarity = GameProgress::GetWeightedRandomIndex(_random, weights);
            if (rarity > 0) OneOf(type, idsOfRarity(rarity), 1);
        }
    }

    void Items(ItemType type, int32_t draws, std::span<const int32_t> weights) {
        ByRarity(EntityType::Item, draws, weights, [&](int32_t rarity) { return ItemIds(type, rarity, true); });
    }

    // Both lists are read by the same index. The empty id at the front stands for nothing, but
    // picking it uses up a draw like the rest.
    void NamedItems(std::span<const std::string_view> ids, std::span<const int32_t> weights, int32_t draws = 1) {
        for (int32_t draw = 0; draw < draws; draw++) {
            const std::string_view id = Pick(ids, weights);
            if (!id.empty()) _result.push_back({EntityType::Item, std::string(id), 1});
        }
    }

    // Gems carry no id, only an amount. Index 4 of the values gives 5 of them. The type of Pick is
    // spelled out because it can't be deduced from a std::array.
    void Gems(std::span<const int32_t> weights) {
        const int32_t amount = Pick<int32_t>(LootConfiguration::GoldRewardValues, weights);
        if (amount > 0) _result.push_back({EntityType::Gold, std::nullopt, amount});
    }

    void AmountOf(const std::string& itemId, std::span<const int32_t> amounts, std::span<const int32_t> weights) {
        const int32_t amount = Pick(amounts, weights);
        if (amount > 0) _result.push_back({EntityType::Item, itemId, amount});
    }

    // A missing list makes no pick at all, while a list that always picks nothing still makes one.
    void Badges(const std::string& itemId, std::span<const int32_t> amounts, const Weights& weights) {
        if (weights) AmountOf(itemId, amounts, *weights);
    }

    // The amount is picked first and goes to one kind of emblem as a whole: index 6 gives 20 of
    // the same item, not 20 separate picks.
    void Emblems(std::span<const int32_t> weights) {
        const int32_t amount = Pick<int32_t>(LootConfiguration::HeroClassEmblemsValues, weights);
        if (amount > 0) OneOf(EntityType::Item, ItemIds(ItemType::HeroEmblem, 0, false), amount);
    }

private:
    // The index comes from the weights and is used on the values, so there must be no more weights
    // than values. LootConfiguration::Validate checks this for the tables.
    template <class Value>
    Value Pick(std::span<const Value> values, std::span<const int32_t> weights) {
        return At(values, GameProgress::GetWeightedRandomIndex(_random, weights));
    }

    // Every id has the same chance. Without ids the reward is dropped and no random number is
    // taken for it.
    void OneOf(EntityType type, const std::vector<std::string>& ids, int32_t amount) {
        if (!ids.empty()) _result.push_back({type, At(ids, _random.NextInt(static_cast<int32_t>(ids.size()))), amount});
    }

    // The order of the list decides which id a random number lands on, so it has to be the same
    // wherever a draw is to be repeated.
    std::vector<std::string> ItemIds(ItemType type, int32_t rarity, bool isLoot) const {
        std::vector<std::string> ids;
        for (const ItemConfiguration* item : _config.Inventory->GetItems(type, rarity, isLoot)) ids.push_back(item->Id);
        return ids;
    }

    IRandom& _random;
    const LogicConfiguration& _config;
    // Only appended to, so what the caller put in before the draws stays at the front.
    std::vector<EntityIdWithAmount>& _result;
};

// The id lists start with rarity 1 at index 0, so rarity 3 reads entry 2. ByRarity calls these
// functions for a rarity above 0 only, which keeps the index from going negative. They return a
// copy of the entry; a reference would point into the local list.
void DrawHeroesAndWeapons(LootDraws& draw, const BattleConfiguration& battle, const LootConfiguration& loot) {
    draw.ByRarity(EntityType::Hero, loot.HeroRewardDraws, WeightsOrNone(loot.HeroRewardRarityWeights),
                  [&](int32_t rarity) {
                      const auto ids = battle.GetPossibleHeroIdsPerRarity(
                          ElementType::All, false, "", MapSeasons::Season1, SeasonAssociationFilter::None, true, "");
                      return At(ids, rarity - 1);
                  });
    draw.ByRarity(EntityType::Weapon, loot.WeaponRewardDraws, WeightsOrNone(loot.WeaponRewardRarityWeights),
                  [&](int32_t rarity) {
                      const auto ids = battle.GetPossibleWeaponIdsPerRarity(ElementType::All, true, true, "", "");
                      return At(ids, rarity - 1);
                  });
}

void DrawBadges(LootDraws& draw, const InventoryConfiguration& items, const LootConfiguration& loot) {
    draw.Badges(items.LotteryZombiesBadgeItemId, loot.ZombieBadgesValues, loot.ZombieBadgeWeights);
    draw.Badges(items.LotteryMasterworkBadgeItemId, loot.MasterworkBadgesValues, loot.MasterworkBadgeWeights);
    draw.Badges(items.LotteryAllianceOpsBadgeItemId, loot.AllianceOpsBadgesValues, loot.AllianceOpsBadgeWeights);
    draw.Badges(items.LotteryMonsterIslandBadgeItemId, loot.MonsterIslandBadgesValues, loot.MonsterIslandBadgeWeights);
    draw.Badges(items.CurrentLootMapSeasonCoinId, loot.MapSeasonCoinsValues, loot.MapSeasonCoinsWeights);
    draw.Badges(items.LotteryMusicBadgeItemId, loot.MusicBadgesValues, loot.MusicBadgeWeights);
}

// These lookups take the rarity itself, without the step down by 1 that the other heroes and
// weapons need.
void DrawTrainers(LootDraws& draw, const BattleConfiguration& battle, const LootConfiguration& loot) {
    draw.ByRarity(EntityType::Hero, loot.TrainerHeroReward.Draws, loot.TrainerHeroReward.Weights,
                  [&](int32_t rarity) { return battle.GetTrainerHeroesByRarity(rarity); });
    draw.ByRarity(EntityType::Weapon, loot.TrainerWeaponReward.Draws, loot.TrainerWeaponReward.Weights,
                  [&](int32_t rarity) { return battle.GetTrainerWeaponsByRarity(rarity); });
}

template <class T>
T TakeOutAt(std::vector<T>& list, int32_t index) {
    T taken = std::move(At(list, index));
    // Erasing keeps the order of what is left. PickFrom relies on that to keep its items and
    // weights in line, so swapping in the last element would not do here.
    list.erase(list.begin() + index);
    return taken;
}

}  // namespace

// Only draws: granting is left to the caller, and the result may already hold entries.
void ShopLogic::DrawLootItems(IRandom& random, const LogicConfiguration& config, const LootConfiguration& loot,
                              Entities& result) {
    LootDraws draw(random, config, result);
    DrawHeroesAndWeapons(draw, *config.Battle, loot);
    draw.Items(ItemType::ItemCrafting, loot.CraftingRewardDraws, loot.CraftingRarityWeights);
    draw.Items(ItemType::HeroCrafting, loot.AscensionRewardDraws, loot.AscensionRarityWeights);
    draw.Items(ItemType::WeaponPart, loot.WeaponPartRewardDraws, loot.WeaponPartRarityWeights);
    draw.Items(ItemType::Battle, loot.BattleItemRewardDraws, loot.BattleItemRarityWeights);
    draw.Gems(loot.GoldRewardWeights);
    draw.NamedItems(loot.TokenRewardValues, loot.TokenRewardWeights, loot.TokenRewardDraws);
    draw.AmountOf(InventoryConfiguration::LootTicketItemId, loot.LootTicketsValues, loot.LootTicketsWeights);
    draw.NamedItems(loot.RefillItemValues, loot.RefillItemWeights);
    // Tested here because NamedItems, unlike Badges, expects a list that is there.
    if (loot.RefillFoodItemWeights) draw.NamedItems(loot.RefillFoodItemValues, *loot.RefillFoodItemWeights);
    if (loot.RefillIronItemWeights) draw.NamedItems(loot.RefillIronItemValues, *loot.RefillIronItemWeights);
    draw.NamedItems(loot.SkillbookValues, loot.SkillbookWeights, loot.SkillbookDraws);
    DrawBadges(draw, *config.Inventory, loot);
    DrawTrainers(draw, *config.Battle, loot);
    // No such test for these two: a missing list is passed on as an empty one and picked from all
    // the same, so the table must have both.
    draw.Emblems(WeightsOrNone(loot.HeroEmblemsWeights));
    draw.AmountOf(InventoryConfiguration::HeroTalentsResetTokenItemId, loot.HeroClassResetTokenValues,
                  WeightsOrNone(loot.HeroTalentsResetTokenWeights));
}

ShopLogic::Entities ShopLogic::ApplyLoot(const LootConfiguration& lootConfig, IRandom& random) {
    Entities loot;
    const auto drawShare = [&](EntityType type, ResourceType resource, int32_t minPerMil, int32_t maxPerMil) {
        // The 64-bit type makes the multiplication below 64-bit too. With a capacity of 20000, 150
        // per mil gives 3000. Division rounds down, so 7 per mil of 100 gives 0 and no entry,
        // though the number has been drawn.
        const int64_t perMil = random.NextInt(minPerMil, maxPerMil);
        const auto amount = static_cast<int32_t>(perMil * _gameProgress->Base->GetStorageCapacity(resource) / 1000);
        if (amount > 0) loot.push_back({type, std::nullopt, amount});
    };
    drawShare(EntityType::Food, ResourceType::Food, lootConfig.FoodMinPerMil, lootConfig.FoodMaxPerMil);
    drawShare(EntityType::Iron, ResourceType::Iron, lootConfig.IronMinPerMil, lootConfig.IronMaxPerMil);
    DrawLootItems(random, *_gameProgress->Config, lootConfig, loot);
    // Runs before the piggy bank gets the list, so it grants exactly the shares and items drawn
    // above.
    DonateEntities(loot);
    if (lootConfig.GivePiggyBankBags) PiggyBankState->AddBagIfNeeded(random, loot);
    return loot;
}

// Takes its own copy of the items and uses it up, so no entry is picked twice. Two out of five
// draw from 5 and then from 4. If the count covers all items, they come back in their order
// without a random number.
ShopLogic::Entities ShopLogic::PickFrom(Entities items, int32_t count, IRandom& random) {
    if (count >= std::ssize(items)) return items;
    Entities picked;
    while (std::ssize(picked) < count) {
        picked.push_back(TakeOutAt(items, random.NextInt(static_cast<int32_t>(items.size()))));
    }
    return picked;
}

// At least as many weights as the count must be positive, or the picks run out of entries to land
// on; under HouseRules, WeighContents checks that. If the count covers all items, even those of
// weight 0 are given.
ShopLogic::Entities ShopLogic::PickFrom(Entities items, std::vector<int32_t> weights, int32_t count, IRandom& random) {
    if (count >= std::ssize(items)) return items;
    Entities picked;
    while (std::ssize(picked) < count) {
        const int32_t index = GameProgress::GetWeightedRandomIndex(random, weights);
        // The weight must go together with its item. After index 0 of {10, 0, 30}, the weights {0,
        // 30} still match the two items left.
        TakeOutAt(weights, index);
        picked.push_back(TakeOutAt(items, index));
    }
    return picked;
}

ShopLogic::Entities ShopLogic::DrawSummonChestLoot(const SummonChestDefinition& chest, IRandom& random,
                                                   const LogicConfiguration& config) {
    Entities loot;
    LootDraws(random, config, loot)
        .Items(ItemType::ItemCrafting, chest.CraftingRewardDraws, chest.CraftingRarityWeights);
    // Index 0 stands for one entry, so a chest gives at least one if it has contents: index 2 of
    // {80, 15, 5} gives three.
    const int32_t count = GameProgress::GetWeightedRandomIndex(random, chest.Weights) + 1;
    // The contents and weights are passed by value, so the picking leaves the chest's own lists
    // whole for the next draw.
    const Entities picked = PickFrom(chest.Contents, chest.EntityWeights, count, random);
    loot.insert(loot.end(), picked.begin(), picked.end());
    return loot;
}

// Grants what DrawSummonChestLoot only draws, and returns the list so that the caller knows what
// was given.
ShopLogic::Entities ShopLogic::ApplyBonusChestLoot(const SummonChestDefinition& chestDefinition, IRandom& random) {
    Entities loot = DrawSummonChestLoot(chestDefinition, random, *_gameProgress->Config);
    DonateEntities(loot);
    return loot;
}

}  // namespace morvik
