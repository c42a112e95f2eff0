#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"

namespace morvik {

class TrainerRewardConfiguration {
public:
    int32_t Draws = 0;
    std::vector<int32_t> Weights;  // by rarity

    MODEL(TrainerRewardConfiguration)
};

// A random reward: a share of the player's storage and a fixed sequence of weighted draws. ShopLogic::ApplyLoot grants
// one, ShopLogic::DrawLootItems only draws it.
//
// Weights are relative. Those by rarity have six entries, the others pick from the value table of their name; index 0
// is always nothing. Gems, loot tickets, the energy refill, emblems and the reset token are picked at every draw and
// need a positive weight; the other optional lists are picked only when they are there.
class LootConfiguration {
public:
    using OptionalWeights = std::optional<std::vector<int32_t>>;

    static constexpr std::array GoldRewardValues = {0, 1, 2, 3, 5, 10, 20, 30, 40, 50};
    static constexpr std::array MapSeasonCoinsValues = {0, 1, 2, 3, 5, 10, 20, 30};
    static constexpr std::array LootTicketsValues = {0, 3, 6};
    static constexpr std::array ZombieBadgesValues = {0, 10, 20, 30, 40, 50};
    static constexpr std::array MusicBadgesValues = {0, 10, 20, 30, 40, 50};
    static constexpr std::array MasterworkBadgesValues = {0, 1, 2, 3, 4};
    static constexpr std::array AllianceOpsBadgesValues = {0, 10, 20, 30, 40, 50};
    static constexpr std::array MonsterIslandBadgesValues = {0, 5, 10, 15, 20, 25};
    static constexpr std::array HeroClassEmblemsValues = {0, 1, 2, 3, 5, 10, 20, 30, 50, 100};
    static constexpr std::array HeroClassResetTokenValues = {0, 1};
    static constexpr std::array<std::string_view, 4> TokenRewardValues = {"", "lottery_basic", "lottery_elite_weapon",
                                                                          "lottery_elite_hero"};
    static constexpr std::array<std::string_view, 4> RefillItemValues = {
        "", "refill_energy_pve_full", "refill_energy_pvp_full", "refill_energy_alliance_full"};
    static constexpr std::array<std::string_view, 6> RefillFoodItemValues = {
        "", "refill_food_tiny", "refill_food_small", "refill_food_medium", "refill_food_large", "refill_food_giant"};
    static constexpr std::array<std::string_view, 6> RefillIronItemValues = {
        "", "refill_iron_tiny", "refill_iron_small", "refill_iron_medium", "refill_iron_large", "refill_iron_giant"};
    static constexpr std::array<std::string_view, 6> SkillbookValues = {"",
                                                                        "special_levelup_skillbook_common",
                                                                        "special_levelup_skillbook_uncommon",
                                                                        "special_levelup_skillbook_rare",
                                                                        "special_levelup_skillbook_epic",
                                                                        "special_levelup_skillbook_legendary"};

    int32_t FoodMinPerMil = 0;  // of the storage capacity; both bounds can be drawn
    int32_t FoodMaxPerMil = 0;
    int32_t IronMinPerMil = 0;
    int32_t IronMaxPerMil = 0;
    int32_t HeroRewardDraws = 0;
    OptionalWeights HeroRewardRarityWeights;
    int32_t WeaponRewardDraws = 0;
    OptionalWeights WeaponRewardRarityWeights;
    int32_t CraftingRewardDraws = 0;
    std::vector<int32_t> CraftingRarityWeights;
    int32_t AscensionRewardDraws = 0;
    std::vector<int32_t> AscensionRarityWeights;
    int32_t WeaponPartRewardDraws = 0;
    std::vector<int32_t> WeaponPartRarityWeights;
    int32_t BattleItemRewardDraws = 0;
    std::vector<int32_t> BattleItemRarityWeights;
    std::vector<int32_t> GoldRewardWeights;
    int32_t TokenRewardDraws = 0;
    std::vector<int32_t> TokenRewardWeights;
    std::vector<int32_t> RefillItemWeights;
    OptionalWeights RefillFoodItemWeights;
    OptionalWeights RefillIronItemWeights;
    std::vector<int32_t> LootTicketsWeights;
    int32_t SkillbookDraws = 0;
    std::vector<int32_t> SkillbookWeights;
    TrainerRewardConfiguration TrainerHeroReward;
    TrainerRewardConfiguration TrainerWeaponReward;
    OptionalWeights ZombieBadgeWeights;
    OptionalWeights MasterworkBadgeWeights;
    OptionalWeights AllianceOpsBadgeWeights;
    OptionalWeights MonsterIslandBadgeWeights;
    OptionalWeights HeroEmblemsWeights;
    OptionalWeights HeroTalentsResetTokenWeights;
    bool GivePiggyBankBags = false;
    OptionalWeights MusicBadgeWeights;
    OptionalWeights MapSeasonCoinsWeights;

    // Gives every list its full length. For the loot tiers of raids, missions, tournaments and alliances only: a list
    // that it adds costs a draw, so all other tables are used as they were read.
    void Init();

    // Fails for a table that could not be drawn.
    void Validate() const;

    // Without food and iron refills, music badges and season coins.
    LootConfiguration Copy() const;

    MODEL(LootConfiguration)
};

inline std::span<const int32_t> WeightsOrNone(const LootConfiguration::OptionalWeights& weights) {
    return weights ? std::span<const int32_t>(*weights) : std::span<const int32_t>();
}

// A table with a name, for the chests of quest lines and of the hex map.
class LootChestConfiguration {
public:
    std::string Id;
    LootConfiguration Loot;

    MODEL(LootChestConfiguration)
};

// The bonus chest of a scheduled summon.
class SummonChestDefinition {
public:
    std::string Id;
    std::vector<int32_t> Weights;        // index i: i + 1 picks from the contents
    std::vector<int32_t> RarityWeights;  // of an entry of the contents, by its rarity - 1
    std::vector<EntityIdWithAmount> Contents;
    int32_t CraftingRewardDraws = 0;
    std::vector<int32_t> CraftingRarityWeights;

    std::vector<int32_t> EntityWeights;  // one for each entry of the contents; worked out by the shop's Init()

    MODEL(SummonChestDefinition)
};

}  // namespace morvik
