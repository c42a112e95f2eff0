/*
 * Works out where a player can get an item and turns that into lines of text. GetItemAvailability
 * first asks for the earliest province; only an item that has none is checked against the other
 * sources. Lines about provinces with a raised chance are added in either case. Most loot sources
 * are judged by CheckLootTier, which asks whether a reward could give the item at all and not how
 * likely that is.
 */
#include <algorithm>
#include <string_view>
#include <utility>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/language_keys.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik::Language {

namespace {

// Pairs an item id with the name of its source, which AvailabilityKey completes:
// lottery_event_badge leads to "items.availability.challenge_events".
constexpr std::pair<std::string_view, const char*> SourcesOfBadges[] = {
    {"lottery_event_badge", "challenge_events"},
    {"lottery_mercenary_badge", "mercenary_events"},
    {"lottery_masterwork_badge", "masterwork_events"},
    {"lottery_allops_badge", "allops_events"},
    {"lottery_assassin_badge", "everywhere_veteran"},
    {"lottery_zombie_badge", "spec_ops_zombie"},
    {"lottery_zombie_event_badge", "zombie_events"},
    {"lottery_season_2_badge", "season2"},
    {"lottery_legends_badge", "legends"},
    {"lottery_monsterisland_badge", "monsterisland_events"},
    {"lottery_music_badge", "music_events"},
    {"lottery_costume_key", "costume_events"},
};

std::string AvailabilityKey(const std::string& name) { return "items.availability." + name; }

// An index outside the weights counts as no chance, so callers can pass a rarity or a position
// without checking it against the length first.
bool HasWeightAt(std::span<const int32_t> weights, int64_t index) {
    return index >= 0 && index < std::ssize(weights) && At(weights, index) > 0;
}

// The two lists run in parallel: the id at position 2 is drawn with the weight at position 2. An
// unknown id, or a list of weights that is too short, gives false.
bool HasWeightFor(const std::string& id, std::span<const std::string_view> ids, std::span<const int32_t> weights) {
    const auto found = std::ranges::find(ids, id);
    return found != ids.end() && HasWeightAt(weights, found - ids.begin());
}

// The first weight is that of nothing.
bool HasLaterWeight(std::span<const int32_t> weights) {
    // The test for an empty list must stay in front, because subspan(1) needs at least one
    // element. Weights of 90, 0 give false; 90, 10 give true.
    return !weights.empty() && GLH::Any(weights.subspan(1), [](int32_t weight) { return weight > 0; });
}

// One quest in any line is enough, and the alternative rewards count as much as the regular ones.
bool IsQuestReward(const QuestsConfiguration::QuestLineTable& lines, const std::string& id) {
    const auto isIt = [&](const EntityIdWithAmount& reward) { return reward.Id == id; };
    return GLH::Any(lines, [&](const auto& line) {
        return GLH::Any(line.Value->Quests, [&](const QuestConfiguration& quest) {
            return GLH::Any(quest.ItemRewards, isIt) || GLH::Any(quest.ItemRewardsAlternative, isIt);
        });
    });
}

bool IsMilestoneReward(const ChallengeSeasonsConfiguration& seasons, const std::string& id) {
    return GLH::Any(seasons.ChallengeSeasonPaths, [&](const auto& path) {
        return GLH::Any(path.Value.Milestones, [&](const auto& milestone) {
            // The free reward may be missing and is tested before its id is read; the premium one
            // is a plain value.
            const auto& free = milestone.Value.FreeReward;
            return milestone.Value.PremiumReward.Id == id || (free && free->Id == id);
        });
    });
}

// No set and an empty set both give an empty string; provinces 3 and 8 give "3, 8".
std::string ListOfProvinces(const OrderedSet<int32_t>* provinces) {
    if (!provinces) return {};
    std::string list;
    for (const int32_t province : *provinces) list += (list.empty() ? "" : ", ") + std::to_string(province);
    return list;
}

}  // namespace

bool CheckLootTier(const LootConfiguration& reward, const ItemConfiguration& itemConfig) {
    // The rarity is the position in the weights: an item of rarity 3 needs at least one draw and a
    // weight above 0 at index 3.
    const auto byRarity = [&](int32_t draws, std::span<const int32_t> weights) {
        return draws > 0 && HasWeightAt(weights, itemConfig.Rarity);
    };
    // These types are decided here for good; only items of other types go on to the tests by id.
    switch (itemConfig.ItemType()) {
        case ItemType::PiggyBankBag: return reward.GivePiggyBankBags;
        case ItemType::SpecialLevelUp: return byRarity(reward.SkillbookDraws, reward.SkillbookWeights);
        case ItemType::HeroCrafting: return byRarity(reward.AscensionRewardDraws, reward.AscensionRarityWeights);
        case ItemType::ItemCrafting: return byRarity(reward.CraftingRewardDraws, reward.CraftingRarityWeights);
        case ItemType::Battle: return byRarity(reward.BattleItemRewardDraws, reward.BattleItemRarityWeights);
        case ItemType::WeaponPart: return byRarity(reward.WeaponPartRewardDraws, reward.WeaponPartRarityWeights);
        // Emblems have no count of draws, so any weight after the first is enough.
        case ItemType::HeroEmblem: return HasLaterWeight(WeightsOrNone(reward.HeroEmblemsWeights));
        default: break;
    }
    const std::string& id = itemConfig.Id;
    if (id == "misc_loot_ticket") return HasLaterWeight(reward.LootTicketsWeights);
    if (id == "misc_talents_reset") return HasLaterWeight(WeightsOrNone(reward.HeroTalentsResetTokenWeights));
    // What is left is searched by id in four lists. Only the tokens also have a count of draws,
    // and with 0 draws their weights mean nothing.
    return (reward.TokenRewardDraws > 0 && HasWeightFor(id, reward.TokenRewardValues, reward.TokenRewardWeights)) ||
           HasWeightFor(id, reward.RefillItemValues, reward.RefillItemWeights) ||
           HasWeightFor(id, reward.RefillFoodItemValues, WeightsOrNone(reward.RefillFoodItemWeights)) ||
           HasWeightFor(id, reward.RefillIronItemValues, WeightsOrNone(reward.RefillIronItemWeights));
}

bool IsItemOfEvent(const ItemConfiguration& item, const std::string& shortEventId) {
    // An empty event id must be refused, since find locates an empty string in every id and each
    // battle item would then belong to the event.
    return !shortEventId.empty() && item.IsBattleItem() && item.Id.find(shortEventId) != std::string::npos;
}

std::vector<TextKey> GetItemAvailability(const LogicConfiguration& config, bool knowsAdvancedBuildings,
                                         const ItemConfiguration& item, bool hideHardModeInfo) {
    std::vector<TextKey> texts;
    const int32_t province = config.Inventory->GetFirstAvailableProvince(item.Id);
    // Province 1 reads as everywhere, and 8 as from province 8. With 0 no province gives the item,
    // and only then are the specific sources asked; they may yield nothing.
    if (province == 1) {
        texts.emplace_back(AvailabilityKey("everywhere"));
    } else if (province != 0) {
        texts.emplace_back(AvailabilityKey("fromprovince"), province);
    } else if (auto sources = GetItemAvailabilityFromSpecificSourcesTexts(config, knowsAdvancedBuildings, item)) {
        texts.push_back(*std::move(sources));
    }
    // Not tied to the branches above: an item found everywhere can still be more likely in some
    // provinces.
    const auto provinces = GetPossibleIncreasedItemAvailabilityFromProvincesTexts(config, item, hideHardModeInfo);
    if (!provinces.empty()) texts.push_back(TextKey::Lines(provinces));
    return texts;
}

std::optional<TextKey> GetItemAvailabilityFromSpecificSourcesTexts(const LogicConfiguration& config,
                                                                   bool knowsAdvancedBuildings,
                                                                   const ItemConfiguration& item) {
    std::vector<TextKey> keys;
    // Adds a bullet when the source applies, so the order of the calls below is the order the
    // player reads.
    const auto add = [&](const char* source, bool givesIt) {
        if (givesIt) keys.emplace_back(AvailabilityKey(source));
    };
    const auto gives = [&](const LootConfiguration& loot) { return CheckLootTier(loot, item); };
    const ItemType type = item.ItemType();
    const AllianceConfiguration& alliance = *config.Alliance;
    const ChallengeSeasonsConfiguration& seasons = *config.ChallengeSeasons;

    // Crafting and disassembly go by the type of the item alone; no loot is looked at.
    add("crafting", type == ItemType::Battle);
    add("weaponsmith", type == ItemType::WeaponPart && knowsAdvancedBuildings);
    add("disassembly", type == ItemType::WeaponPart);
    for (const auto& [id, source] : SourcesOfBadges) add(source, item.Id == id);
    add("music_events", IsItemOfEvent(item, "music"));
    // Wanted missions have loot tiers in two configurations, and either is enough. The first list
    // holds pointers, hence the extra dereference.
    add("wanted_missions",
        GLH::Any(config.Missions->WantedMissionLootTiers, [&](const auto& loot) { return gives(*loot); }) ||
            GLH::Any(config.Raids->WantedMissionLootTiers, gives));
    add("alliance_wars", GLH::Any(alliance.WarLootTiers, gives) || GLH::Any(alliance.WarChestLootTiers, gives));
    add("war_machines", GLH::Any(alliance.TitanLootTiers, gives));
    add("raid_seasons",
        GLH::Any(config.Raids->RaidTiers, [&](const auto& tier) { return gives(tier.Value.SeasonLootTier); }));
    add("class_quests", IsQuestReward(config.Quests->ClassQuestLines, item.Id));
    add("tournament", GLH::Any(config.PvpEvents->Rewards, [&](const auto& tier) { return gives(tier.Loot); }));
    // Both season sources depend on the seasons being enabled; while they are off, their rewards
    // are not mentioned.
    add("challengeseason", seasons.Enabled && IsMilestoneReward(seasons, item.Id));
    add("challengeseason.chest",
        seasons.Enabled && (gives(seasons.ValorChestLoot) || gives(seasons.MegaValorChestLoot)));
    // The costume key already gets its line from the badge table, so it is kept out here even when
    // a quest gives it.
    add("spec_ops", item.Id != "lottery_costume_key" && IsQuestReward(config.Quests->QuestLines, item.Id));
    add("video_ads", gives(*config.Base->VideoAdsLoot));
    add("vip_pass", item.Id == "misc_loot_ticket" || type == ItemType::HeroEmblem);
    // Returning nothing keeps the heading from standing above an empty list.
    if (keys.empty()) return {};
    return TextKey::Lines({AvailabilityKey("sources"), TextKey::BulletsLines(std::move(keys))});
}

std::vector<TextKey> GetPossibleIncreasedItemAvailabilityFromProvincesTexts(const LogicConfiguration& config,
                                                                            const ItemConfiguration& item,
                                                                            bool hideHardModeInfo) {
    std::vector<TextKey> lines;
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        const auto* normal = config.Map->GetProbableItemProvinceIndexes(item.Id, season, LevelDifficultyMode::Normal);
        const auto* hard = config.Map->GetProbableItemProvinceIndexes(item.Id, season, LevelDifficultyMode::Hard);
        // A season is skipped when it has nothing to show: no regular provinces, and veteran ones
        // that are missing or hidden.
        if (!normal && (!hard || hideHardModeInfo)) continue;
        // The heading is added once, by the first season that gets this far, and is shared with
        // the next.
        if (lines.empty()) lines.emplace_back(AvailabilityKey("increasedprobability"));
        const auto add = [&](const std::string& name, const std::string& provinces) {
            // The first season uses the bare key; the second appends its own name to it.
            const std::string key = AvailabilityKey(name) + (season == MapSeasons::Season1 ? "" : "." + Lower(season));
            lines.emplace_back(BulletPoint, TextKey::Format(key, L(provinces)));
        };
        const std::string regular = ListOfProvinces(normal);
        // Hidden veteran provinces become an empty text, which cannot equal a regular list that
        // has entries, so the line for both modes is not chosen for them.
        const std::string veteran = hideHardModeInfo ? "" : ListOfProvinces(hard);
        // Equal lists share one line. With "3, 5" for regular and "3, 7" for veteran, two lines
        // follow below instead.
        if (normal && regular == veteran) add("area_increased_both", regular);
        if (regular == veteran) continue;
        // Hiding hard mode also switches the key of the regular list, and the veteran line below
        // is left out.
        if (normal) add(hideHardModeInfo ? "area_increased" : "area_increased_regular", regular);
        if (hard && !hideHardModeInfo) add("area_increased_veteran", veteran);
    }
    return lines;
}

}  // namespace morvik::Language
