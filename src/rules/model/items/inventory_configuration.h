#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/model/items/item_configuration.h"

namespace morvik {

// The catalogue of all items. The lists that it answers are in its own order, which draws depend on.
class InventoryConfiguration {
public:
    static constexpr const char* LotteryCommonItemId = "lottery_basic";
    static constexpr const char* LotteryEliteHeroItemId = "lottery_elite_hero";
    static constexpr const char* LotteryEliteWeaponItemId = "lottery_elite_weapon";
    static constexpr const char* LotteryZombiesItemId = "lottery_zombie_badge";
    static constexpr const char* LotteryAssassinBadgeItemId = "lottery_assassin_badge";
    static constexpr const char* LotteryEventBadgeItemId = "lottery_event_badge";
    static constexpr const char* LotteryMercenaryBadgeItemId = "lottery_mercenary_badge";
    static constexpr const char* LotteryMasterworkBadgeItemId = "lottery_masterwork_badge";
    static constexpr const char* LotteryAllianceOpsBadgeItemId = "lottery_allops_badge";
    static constexpr const char* LotteryZombiesBadgeItemId = "lottery_zombie_event_badge";
    static constexpr const char* LotterySeason2BadgeItemId = "lottery_season_2_badge";
    static constexpr const char* LotteryLegendsBadgeItemId = "lottery_legends_badge";
    static constexpr const char* LotteryMonsterIslandBadgeItemId = "lottery_monsterisland_badge";
    static constexpr const char* LotteryCostumeKeyItemId = "lottery_costume_key";
    static constexpr const char* LotterySpecialEpicHeroItemId = "lottery_special_epic_hero";
    static constexpr const char* LotterySpecialEpicWeaponItemId = "lottery_special_epic_weapon";
    static constexpr const char* LotterySpecialLegendaryHeroItemId = "lottery_special_legendary_hero";
    static constexpr const char* LotterySpecialLegendaryWeaponItemId = "lottery_special_legendary_weapon";
    static constexpr const char* LotteryMusicBadgeItemId = "lottery_music_badge";
    static constexpr const char* SkillbookCommon = "special_levelup_skillbook_common";
    static constexpr const char* SkillbookUncommon = "special_levelup_skillbook_uncommon";
    static constexpr const char* SkillbookRare = "special_levelup_skillbook_rare";
    static constexpr const char* SkillbookEpic = "special_levelup_skillbook_epic";
    static constexpr const char* SkillbookLegendary = "special_levelup_skillbook_legendary";
    static constexpr const char* LootTicketItemId = "misc_loot_ticket";
    static constexpr const char* HeroTalentsResetTokenItemId = "misc_talents_reset";
    static constexpr const char* MilitaryBootsItemId = "hero_military_boots";

    static constexpr std::array<std::string_view, 7> LotteryTokenIds = {LotteryCommonItemId,
                                                                        LotteryEliteHeroItemId,
                                                                        LotteryEliteWeaponItemId,
                                                                        LotterySpecialEpicHeroItemId,
                                                                        LotterySpecialEpicWeaponItemId,
                                                                        LotterySpecialLegendaryHeroItemId,
                                                                        LotterySpecialLegendaryWeaponItemId};
    static constexpr std::array<std::string_view, 4> SpecialLotteryTokenIds = {
        LotterySpecialEpicHeroItemId, LotterySpecialEpicWeaponItemId, LotterySpecialLegendaryHeroItemId,
        LotterySpecialLegendaryWeaponItemId};

    std::string CurrentLootMapSeasonCoinId;
    IndexedDictionary<std::string, std::shared_ptr<ItemConfiguration>> Items;

    void Validate(const LogicConfiguration& root) const;

    // Fails with "Cannot resolve" for an id that is not configured.
    const ItemConfiguration& GetItem(std::string_view itemId) const;
    // Rarity 0 means any.
    std::vector<const ItemConfiguration*> GetItems(ItemType type, int32_t rarity, bool isLoot) const;
    // Those of the element and those of none; All means any.
    std::vector<const WeaponPartItemConfiguration*> GetWeaponParts(int32_t rarity, ElementType element) const;
    int32_t GetFirstAvailableProvince(std::string_view itemId) const;  // of materials and skill books; else 0

    static bool HasVisibleRarity(ItemType type);
    // The summon that a badge pays for; empty for every other token.
    static std::string GetProductAssociatedToToken(std::string_view token);
    // The text that names the rarity which a token guarantees; empty for one that guarantees none.
    static std::string GetGuaranteedTokenLocalizationKey(std::string_view tokenId);

    MODEL(InventoryConfiguration)
};

// Makes the classes of items known to the mapper; called by OperationRules.
void AddItemConfigurations();

}  // namespace morvik
