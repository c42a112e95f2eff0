/*
 * Holds the item configurations by id and answers queries over them: by type, rarity and element,
 * by first province, and by the text key that belongs to a token. The list queries walk all items
 * and hand out plain pointers into Items, so those last no longer than the configuration's own
 * entries. The token texts come from two fixed tables and need no loaded items.
 */
#include "rules/model/items/inventory_configuration.h"

#include <span>

#include "rules/battle/board/records/element_type.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(InventoryConfiguration) = {MEMBER(CurrentLootMapSeasonCoinId), MEMBER(Items, MappedBy("id"))};

namespace {

struct TextOfToken {
    const char* Token;
    const char* Text;
};

constexpr TextOfToken SummonsOfBadges[] = {
    {InventoryConfiguration::LotteryZombiesItemId, "lottery_token_zombies_badges"},
    {InventoryConfiguration::LotteryAssassinBadgeItemId, "lottery_token_assassin_badges"},
    {InventoryConfiguration::LotteryEventBadgeItemId, "lottery_token_event_badges"},
    {InventoryConfiguration::LotteryMercenaryBadgeItemId, "lottery_token_mercenary_badges"},
    {InventoryConfiguration::LotteryMasterworkBadgeItemId, "lottery_token_masterwork_badges"},
    {InventoryConfiguration::LotteryAllianceOpsBadgeItemId, "lottery_token_allops_badges"},
};

constexpr TextOfToken GuaranteesOfTokens[] = {
    {InventoryConfiguration::LotteryEliteHeroItemId, "starterpack.guaranteedrarehero"},
    {InventoryConfiguration::LotteryEliteWeaponItemId, "starterpack.guaranteedrareweapon"},
    {InventoryConfiguration::LotterySpecialEpicHeroItemId, "starterpack.guaranteedepichero"},
    {InventoryConfiguration::LotterySpecialEpicWeaponItemId, "starterpack.guaranteedepicweapon"},
    {InventoryConfiguration::LotterySpecialLegendaryHeroItemId, "starterpack.guaranteedlegendaryhero"},
    {InventoryConfiguration::LotterySpecialLegendaryWeaponItemId, "starterpack.guaranteedlegendaryweapon"},
};

// Searches from the top, so the first row with the token wins. A token without a row gives an
// empty text, not an error.
std::string TextOf(std::string_view token, std::span<const TextOfToken> table) {
    for (const TextOfToken& row : table) {
        if (token == row.Token) return row.Text;
    }
    return "";
}

}  // namespace

void AddItemConfigurations() {
    ModelFamilyOf<ItemConfiguration>()
        .Add<HeroCraftingItemConfiguration>()
        .Add<WeaponPartItemConfiguration>()
        .Add<ItemCraftingItemConfiguration>()
        .Add<BattleItemConfiguration>()
        .Add<LotteryTokenItemConfiguration>()
        .Add<RefillItemConfiguration>()
        .Add<OtherItemConfiguration>()
        .Add<HeroEmblemItemConfiguration>()
        .Add<SpecialLevelUpItemConfiguration>()
        .Add<PiggyBankBagItemConfiguration>()
        .Add<EventBattleItemConfiguration>()
        .Add<CostumeItemConfiguration>();
}

void InventoryConfiguration::Validate(const LogicConfiguration& root) const {
    for (const auto& item : Items.Values()) item->Validate(root);
}

const ItemConfiguration& InventoryConfiguration::GetItem(std::string_view itemId) const {
    return *GLH::Resolve(itemId, Items);
}

// Rarity 0 stands for any rarity, while 3 keeps only items whose Rarity is 3. The result keeps the
// order of Items and is empty when nothing fits.
std::vector<const ItemConfiguration*> InventoryConfiguration::GetItems(ItemType type, int32_t rarity,
                                                                       bool isLoot) const {
    std::vector<const ItemConfiguration*> items;
    for (const auto& item : Items.Values()) {
        if (item->ItemType() != type || (rarity != 0 && item->Rarity != rarity)) continue;
        // NotAllowedAsLoot counts only when the caller asks for loot; otherwise such items are
        // listed too.
        if (!isLoot || !item->NotAllowedAsLoot) items.push_back(item.get());
    }
    return items;
}

std::vector<const WeaponPartItemConfiguration*> InventoryConfiguration::GetWeaponParts(int32_t rarity,
                                                                                       ElementType element) const {
    std::vector<const WeaponPartItemConfiguration*> parts;
    // Passing false keeps parts that may not drop as loot, and a rarity of 0 again admits every
    // rarity.
    for (const ItemConfiguration* item : GetItems(ItemType::WeaponPart, rarity, false)) {
        // The cast relies on GetItems having let through only the type WeaponPart; its result is
        // used without a null test.
        const auto* part = item->As<WeaponPartItemConfiguration>();
        // A part of element None fits every request. Asking for All gives every part, but asking
        // for None gives only the parts of None, not those with an element.
        if (element == ElementType::All || part->Element == element || part->Element == ElementType::None) {
            parts.push_back(part);
        }
    }
    return parts;
}

// Both crafting types keep the province in a shared configuration type, special level-up items in
// their own. Every other type answers 0, so 0 can also mean that the item has no such field.
int32_t InventoryConfiguration::GetFirstAvailableProvince(std::string_view itemId) const {
    const ItemConfiguration& item = *Items.Item(itemId);
    switch (item.ItemType()) {
        case ItemType::HeroCrafting:
        case ItemType::ItemCrafting: return item.As<ProvinceRewardItemConfiguration>()->FirstProvince;
        case ItemType::SpecialLevelUp: return item.As<SpecialLevelUpItemConfiguration>()->FirstProvince;
        default: return 0;
    }
}

bool InventoryConfiguration::HasVisibleRarity(ItemType type) {
    return type == ItemType::HeroCrafting || type == ItemType::ItemCrafting || type == ItemType::WeaponPart ||
           type == ItemType::SpecialLevelUp || type == ItemType::PiggyBankBag;
}

std::string InventoryConfiguration::GetProductAssociatedToToken(std::string_view token) {
    return TextOf(token, SummonsOfBadges);
}

std::string InventoryConfiguration::GetGuaranteedTokenLocalizationKey(std::string_view tokenId) {
    return TextOf(tokenId, GuaranteesOfTokens);
}

}  // namespace morvik
