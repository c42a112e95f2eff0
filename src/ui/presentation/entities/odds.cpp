/*
 * Turns the weights of summons, chests and loot tables into lines that tell the player his
 * chances. A weight becomes a chance by dividing it by a sum of weights: for a summon that is the
 * sum over all its groups, for a chest or a loot category the sum of its own list. Summons first
 * have their event and season turned into parts of text keys, then each group adds its lines in a
 * fixed order. Loot tables pass through AppearanceRateData, which holds whole per cents, before
 * they are laid out in rows. Weights are matched to rarities, names and amounts by position alone,
 * so parallel lists must keep the same order.
 */
#include "ui/presentation/entities/odds.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/level_id.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/loot/lottery_schedules.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "ui/presentation/entity_data.h"

namespace morvik::CommonUtils {

namespace {

using Weights = std::span<const int32_t>;

int32_t SumOf(Weights weights) { return std::accumulate(weights.begin(), weights.end(), 0); }

// "12.5"
std::string ChanceText(int32_t weight, int32_t total) {
    // Works in tenths of a per cent so that the text can be built from whole numbers: 1 of 3 gives
    // 333.3, rounded to 333, and so "33.3". The callers skip weights below 1, which keeps `total`
    // above zero as long as no weight is negative. The factor 1000.0 also makes the division a
    // floating-point one.
    const long long tenths = std::llround(1000.0 * weight / total);
    return std::to_string(tenths / 10) + "." + std::to_string(tenths % 10);
}

// ---- summons ----

struct OddsGroup {
    // Position 0 is rarity 1 here, unlike the loot tables, whose position 0 stands for nothing.
    Weights ByRarity;
    // Comes between "odds." and the rarity number, so it has to end in an underscore.
    std::string KeyStart;
    bool BesideFeatured = false;  // its legendaries are told apart from the featured ones
    // When set, the group's lines use the ".specific" keys and carry this name as well as the
    // chance.
    std::optional<std::string> OnlyNameKey;
};

// The parts of the keys that say which event and season a summon belongs to.
struct OddsOccasion {
    // `Season` ends in an underscore and `FeaturedSeason` does not, because they are put into
    // different keys. Parts that don't apply stay empty and drop out of the key.
    std::string Season, FeaturedSeason;
    std::string Heroes, Featured, Weapons;
    bool GivesCostumes = false;  // in place of heroes of its own
};

// Starts from empty parts and fills in what the product's season, event and origin call for. The
// checks on the event type run in order, and a later one overwrites what an earlier one set, so
// their order matters.
OddsOccasion OccasionOf(const LotteryProductDefinition& product, const LogicConfiguration& config) {
    OddsOccasion occasion;
    if (product.AssociatedSeason == MapSeasons::Season2) {
        occasion.Season = "season2_";
        occasion.FeaturedSeason = "season2";
    }
    // A missing event and an empty one count as the same. The origin is looked at only in this
    // case, and the return keeps the dereference of AssociatedEvent below from meeting an empty
    // optional.
    if (product.AssociatedEvent.value_or("").empty()) {
        if (!product.AssociatedOrigin.value_or("").empty()) occasion.Heroes = occasion.Weapons = "event_recurring_";
        return occasion;
    }

    const EventType type = config.Events->GetEventType(*product.AssociatedEvent);
    if (EventTypeUtils::IsRecurringEvent(type)) occasion.Heroes = occasion.Featured = "event_recurring_";
    occasion.GivesCostumes = type == EventType::RecurringCostume;
    if (type == EventType::Legends) occasion.Heroes = occasion.Featured = "legends_";
    if (type == EventType::Seasonal) occasion.Heroes = occasion.Weapons = "event_seasonal_";
    if (type == EventType::RecurringChallenge || type == EventType::RecurringMercenary ||
        type == EventType::RecurringMasterwork || type == EventType::RecurringZombie) {
        occasion.Weapons = "event_recurring_";
    }
    return occasion;
}

// Gives a name only when there is exactly one id. With no list, an empty one or several ids the
// result is empty, and the group keeps its general lines.
std::optional<std::string> OnlyNameKeyOf(const std::optional<std::vector<std::string>>& ids,
                                         std::string (*nameKey)(const std::string&)) {
    return ids && ids->size() == 1 ? std::optional(nameKey(ids->front())) : std::nullopt;
}

void AddOddsLines(std::vector<TextKey>& lines, const OddsGroup& group, int32_t total) {
    // The blank line goes in only between groups that have something to show, so an empty group
    // leaves no gap and the text never starts with one.
    if (SumOf(group.ByRarity) > 0 && !lines.empty()) lines.push_back(Language::Empty);
    for (size_t rarity = 1; rarity <= group.ByRarity.size(); rarity++) {
        const int32_t weight = group.ByRarity[rarity - 1];
        if (weight < 1) continue;
        // For the start "hero_legends_featured_" and rarity 5 this gives
        // "odds.hero_legends_featured_5", to which ".specific" or ".non_featured" may be added.
        const std::string key = "odds." + group.KeyStart + std::to_string(rarity);
        const std::string chance = ChanceText(weight, total);
        if (group.OnlyNameKey) {
            lines.push_back(TextKey::Format(key + ".specific", L(chance), TextKey(*group.OnlyNameKey)));
        } else {
            lines.emplace_back(group.BesideFeatured && rarity == 5 ? key + ".non_featured" : key, chance);
        }
    }
}

// ---- chests ----

TextKey WithRarityMark(TextKey name, int32_t rarity) {
    return TextKey::Format("$$$$", std::move(name), L("(" + std::to_string(rarity) + "*)"));
}

using ChestEntries = std::vector<std::pair<TextKey, int32_t>>;  // with their weights

// Makes one entry for each rarity from 1 to 5, adding up the weights of all the contents of that
// rarity. Contents with weights 10, 20 and 5 and rarities 3, 3 and 4 give 30 for rarity 3 and 5
// for rarity 4. The other rarities get 0 and are dropped by GetItemOddsInfo().
ChestEntries TrainersByRarity(const ChestProductDefinition& chest, ConfigurationManager& configurationManager) {
    ChestEntries entries;
    for (int32_t rarity = 1; rarity <= 5 && !chest.Contents.empty(); rarity++) {
        int32_t weight = 0;
        for (size_t i = 0; i < chest.Contents.size(); i++) {
            if (GetRarity(chest.Contents[i], *configurationManager.LogicConfiguration()) != rarity) continue;
            // `at` throws when there are fewer weights than contents.
            weight += chest.EntityWeights.at(i);
        }
        // All rarities share the name of the first content and differ only in the mark. The loop
        // condition makes sure that there is a first one.
        const TextKey name = GetEntityData(chest.Contents.front(), configurationManager).NameKey;
        entries.emplace_back(WithRarityMark(name, rarity), weight);
    }
    return entries;
}

ChestEntries EachContent(const ChestProductDefinition& chest, ConfigurationManager& configurationManager) {
    ChestEntries entries;
    for (const EntityIdWithAmount& content : chest.Contents) {
        TextKey name = GetEntityData(content, configurationManager).NameKey;
        if (content.Type == EntityType::Hero && content.Id.value_or("").starts_with("trainer_")) {
            name = WithRarityMark(name, GetRarity(content, *configurationManager.LogicConfiguration()));
        }
        if (content.Amount > 1) name = TextKey::Format("common.amount_and_name", content.Amount, name);
        // One entry is added for each content, so the size so far is also the position of this
        // content. Skipping a content in this loop would shift the weights of all that follow.
        entries.emplace_back(name, chest.EntityWeights.at(entries.size()));
    }
    return entries;
}

// ---- loot tables ----

std::vector<TextKey> CountKeys(const char* key, Weights values) {
    std::vector<TextKey> keys;
    // Position 0 belongs to the weight of nothing and needs no name. Dropping it puts the key for
    // weight 1 at position 0, as AppearanceRateData expects. `values` must not be empty, since
    // subspan(1) would then be out of range.
    for (const int32_t value : values.subspan(1)) keys.emplace_back(key, value);
    return keys;
}

std::vector<TextKey> ItemNameKeys(std::span<const std::string_view> ids) {
    std::vector<TextKey> keys;
    for (const std::string_view id : ids.subspan(1)) keys.emplace_back(Language::GetItemNameKey(std::string(id)));
    return keys;
}

}  // namespace

std::vector<TextKey> GetOddsInfo(const LotteryProductDefinition& product, const LogicConfiguration& config,
                                 const ScheduledLotteryState* scheduledLotteryState) {
    const OddsOccasion at = OccasionOf(product, config);
    // Null without a state or without an active schedule; the groups then get no single name.
    const ScheduledLotteryEntry* period = scheduledLotteryState ? scheduledLotteryState->ActiveSchedule() : nullptr;
    const Weights featuredHeroes = WeightsOrNone(product.FeaturedHeroRarityWeights);
    const Weights featuredWeapons = WeightsOrNone(product.FeaturedWeaponRarityWeights);
    // When the event gives costumes, the associated and the featured heroes both use this key
    // start, and neither is told apart or named as a hero.
    const std::string costumes = "costume_" + at.Featured + at.FeaturedSeason + "featured_";
    // The order here is the order on screen, and the loop below relies on it: heroes and costumes
    // come before the weapons.
    const OddsGroup groups[] = {
        {WeightsOrNone(product.HeroRarityWeights), "hero_"},
        {WeightsOrNone(product.AssociatedHeroRarityWeights),
         at.GivesCostumes ? costumes : "hero_" + at.Season + at.Heroes, !at.GivesCostumes && SumOf(featuredHeroes) > 0},
        {featuredHeroes, at.GivesCostumes ? costumes : "hero_" + at.Featured + at.Season + "featured_", false,
         period && !at.GivesCostumes ? OnlyNameKeyOf(period->ScheduledHeroes, &Language::GetHeroNameKey)
                                     : std::nullopt},
        {WeightsOrNone(product.AssociatedCostumeRarityWeights), costumes},
        {WeightsOrNone(product.WeaponRarityWeights), "weapon_"},
        {WeightsOrNone(product.AssociatedWeaponRarityWeights), "weapon_" + at.Season + at.Weapons,
         SumOf(featuredWeapons) > 0},
        {featuredWeapons, "weapon_featured_", false,
         period ? OnlyNameKeyOf(period->ScheduledWeapons, &Language::GetWeaponNameKey) : std::nullopt},
    };

    // One total for all groups, so that a chance is that of the whole summon: a hero weight of 30
    // beside weapon weights that add up to 70 is 30.0, not 100.0.
    int32_t total = 0;
    for (const OddsGroup& group : groups) total += SumOf(group.ByRarity);
    std::vector<TextKey> lines;
    for (const OddsGroup& group : groups) {
        // Leaves the loop instead of skipping one group, so whatever stands after it in the array
        // is not listed. Lines already added for heroes and costumes stay.
        if (group.KeyStart == "weapon_" && SumOf(group.ByRarity) == 0) break;  // the other weapons only follow these
        AddOddsLines(lines, group, total);
    }
    return lines;
}

TextKey GetItemOddsInfo(const ChestProductDefinition& chestProduct, ConfigurationManager& configurationManager) {
    std::vector<TextKey> draws, items;
    for (size_t i = 0; i < chestProduct.Weights.size(); i++) {
        const int32_t weight = chestProduct.Weights[i];
        if (weight < 1) continue;
        // Position i holds the weight of i + 1 draws. Weights {75, 25} give one draw at 75.0 and
        // two draws at 25.0.
        draws.push_back(TextKey::Format("odds.chest.draws", i + 1, L(ChanceText(weight, SumOf(chestProduct.Weights)))));
    }
    // Both functions have the same signature, so the loop below treats grouped trainers and single
    // contents alike.
    const auto entriesOf = chestProduct.Id == "chest_trainer_heroes" ? &TrainersByRarity : &EachContent;
    for (const auto& [name, weight] : entriesOf(chestProduct, configurationManager)) {
        if (weight < 1) continue;
        // The divisor includes the weights of all contents, so grouping by rarity doesn't change
        // the sum that a chance is measured against.
        items.push_back(
            TextKey::Format("odds.chest.item", name, L(ChanceText(weight, SumOf(chestProduct.EntityWeights)))));
    }
    return TextKey::Paragraphs(
        {"odds.chest.draws.title", TextKey::Lines(draws), "odds.chest.items.title", TextKey::Lines(items)});
}

// Splits the weights into that of nothing, which only decides whether the category is hidden, and
// the others, which are paired with the keys. Weights {50, 30, 20} with two keys give 30 and 20
// per cent, and the missing 50 is the chance of nothing.
AppearanceRateData::AppearanceRateData(Weights lootWeights, const std::vector<TextKey>& appearanceRateTypeKeys,
                                       int32_t draws, TextKey titleKey, std::string separatorKey)
    : TitleKey(std::move(titleKey)), Draws(draws), SeparatorKey(std::move(separatorKey)) {
    const auto percentOf = [total = SumOf(lootWeights)](int32_t weight) {
        // Weights that add up to zero give 0 per cent instead of a division by zero. In the
        // default rounding mode nearbyint() takes a half to the even number, so 12.5 becomes 12.
        return total == 0 ? 0 : static_cast<int32_t>(std::nearbyint(weight * 100.0 / total));
    };
    if (lootWeights.empty() || percentOf(lootWeights[0]) == 100) Draws = 0;
    // Weight i goes with key i - 1. The loop ends with the shorter list, so surplus weights or
    // keys are ignored.
    for (size_t i = 1; i < lootWeights.size() && i <= appearanceRateTypeKeys.size(); i++) {
        AppearanceRates.emplace_back(appearanceRateTypeKeys[i - 1], percentOf(lootWeights[i]));
    }
}

std::vector<AppearanceRateData> GetAppearanceRateData(const LootConfiguration& loot) {
    const std::vector<TextKey> rarities = {"rarity.short.1", "rarity.short.2", "rarity.short.3", "rarity.short.4",
                                           "rarity.short.5"};
    // The same multipliers name the emblems and the reset tokens, so both weight lists have to
    // follow the positions of this value list.
    const std::vector<TextKey> multiples = CountKeys("common.multiplier", LootConfiguration::HeroClassEmblemsValues);
    // The order of the categories is the order of the text. Where a category has no draw count of
    // its own in the table, it is given 1.
    return {
        {WeightsOrNone(loot.HeroRewardRarityWeights), rarities, loot.HeroRewardDraws, "common.heroes"},
        {WeightsOrNone(loot.WeaponRewardRarityWeights), rarities, loot.WeaponRewardDraws, "common.weapons"},
        {loot.CraftingRarityWeights, rarities, loot.CraftingRewardDraws, "items.name.group.crafting_materials"},
        {loot.AscensionRarityWeights, rarities, loot.AscensionRewardDraws, "items.name.group.ascension_materials"},
        {loot.WeaponPartRarityWeights, rarities, loot.WeaponPartRewardDraws, "items.name.group.weapon_parts"},
        {loot.BattleItemRarityWeights, rarities, loot.BattleItemRewardDraws, "teamedit.items"},
        {loot.GoldRewardWeights, CountKeys("shop.gemproduct", LootConfiguration::GoldRewardValues), 1,
         "resources.name.gold"},
        {loot.TokenRewardWeights, ItemNameKeys(LootConfiguration::TokenRewardValues), loot.TokenRewardDraws,
         "items.name.group.tokens", "$$"},
        {loot.RefillItemWeights, ItemNameKeys(LootConfiguration::RefillItemValues), 1, "items.name.group.refills",
         "$$"},
        {loot.SkillbookWeights, rarities, loot.SkillbookDraws, "items.name.group.skillbooks"},
        {loot.TrainerHeroReward.Weights, rarities, loot.TrainerHeroReward.Draws, "items.name.group.trainer_heroes"},
        {loot.TrainerWeaponReward.Weights, rarities, loot.TrainerWeaponReward.Draws,
         "items.name.group.trainer_weapons"},
        {WeightsOrNone(loot.HeroEmblemsWeights), multiples, 1, "items.name.group.emblems"},
        {WeightsOrNone(loot.HeroTalentsResetTokenWeights), multiples, 1, "items.name.misc_talents_reset"},
    };
}

std::vector<TextKey> GetAppearanceRateFormattedTextKeys(const LootConfiguration& loot) {
    std::vector<TextKey> lines;
    for (const AppearanceRateData& category : GetAppearanceRateData(loot)) {
        if (category.Draws == 0) continue;
        if (!lines.empty()) lines.push_back(Language::Empty);
        lines.push_back(
            TextKey::Format("common.brackets_highlight", category.TitleKey, TextKey("odds.draw", category.Draws)));

        std::vector<TextKey> entries;  // the best first
        for (const auto& [name, percent] : category.AppearanceRates) {
            // Weights run from the lowest to the highest position, and inserting at the front
            // turns them round. A chance that rounds to 0 per cent gets no entry.
            if (percent > 0) entries.insert(entries.begin(), TextKey::Format("odds.chest.item", name, percent));
        }
        // Four entries are shown as two and two instead of three and one. Any other number fills
        // rows of three, so five become three and two.
        const size_t perRow = entries.size() == 4 ? 2 : 3;
        for (size_t first = 0; first < entries.size(); first += perRow) {
            // The last row may be shorter, and min() keeps its end inside the list.
            const std::vector<TextKey> row(entries.begin() + first,
                                           entries.begin() + std::min(first + perRow, entries.size()));
            lines.push_back(TextKey::Intersperse(category.SeparatorKey, row));
        }
    }
    return lines;
}

}  // namespace morvik::CommonUtils
