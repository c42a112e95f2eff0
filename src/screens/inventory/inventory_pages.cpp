/*
 * Sorts the player's items onto the pages of the inventory and answers what each can be used for.
 * GetItems builds a page from the table of shelves. The other functions look at a single item, and
 * the use button, its summon count and the stars all follow from them, so cell and tap handler
 * agree.
 */
#include "screens/inventory/inventory_pages.h"

#include <algorithm>
#include <tuple>

#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/entities/reward_lists.h"

namespace morvik::InventoryPages {

namespace {

struct Shelf {
    ItemType Type;
    TabType Page;
};
// A type missing here appears on no page. Each type stands here once, which keeps an item from
// being listed twice.
constexpr Shelf Shelves[] = {
    {ItemType::Battle, TabType::InventoryBattleItems},
    {ItemType::EventBattle, TabType::InventoryBattleItems},
    {ItemType::HeroCrafting, TabType::InventoryPromotionMaterials},
    {ItemType::WeaponPart, TabType::WeaponParts},
    {ItemType::ItemCrafting, TabType::InventoryIngredients},
    {ItemType::LotteryToken, TabType::InventoryUtility},
    {ItemType::SpecialLevelUp, TabType::InventoryUtility},
    {ItemType::Refill, TabType::InventoryUtility},
    {ItemType::Other, TabType::InventoryUtility},
    {ItemType::HeroEmblem, TabType::InventoryEmblems},
};

// The tokens of the standing summons come before all others.
ItemType RankingType(const ItemData& item) {
    const bool leading = item.Id.starts_with("lottery_basic") || item.Id.starts_with("lottery_elite") ||
                         item.Id.starts_with("lottery_special");
    // The type is borrowed for comparing alone; the item's own type stays as it is.
    return leading ? ItemType::PiggyBankBag : item.Config->ItemType();
}

}  // namespace

std::vector<std::shared_ptr<const ItemData>> GetItems(const GameProgress& progress, TabType page) {
    std::vector<std::shared_ptr<const ItemData>> items;
    for (const Shelf& shelf : Shelves) {
        for (const auto& item : progress.Inventory->GetItems(shelf.Type)) {
            // This token is shown with the emblems, whatever page its type belongs to.
            const bool resetsTalents = item->Id == InventoryConfiguration::HeroTalentsResetTokenItemId;
            if (page == (resetsTalents ? TabType::InventoryEmblems : shelf.Page)) items.push_back(item);
        }
    }
    std::ranges::sort(items, [page](const auto& a, const auto& b) {
        const int byType = page == TabType::InventoryUtility
                               ? CommonUtils::CompareItemTypesInInventory(RankingType(*a), RankingType(*b))
                               : 0;
        // Higher types come first, on the utility page only; then higher rarity, then the id in
        // ascending order. The rarities are crossed over to turn their order round: rarity 4 for a
        // and 3 for b compares 3 < 4, so a comes first.
        return byType != 0 ? byType > 0 : std::tie(b->Config->Rarity, a->Id) < std::tie(a->Config->Rarity, b->Id);
    });
    return items;
}

int32_t SummonsPaidFor(const ItemData& item) {
    const auto* const token = item.Config->As<LotteryTokenItemConfiguration>();
    // Whole summons only: 25 tokens at 10 each pay for 2, and 7 pay for none. The test for a
    // positive price also prevents a division by zero.
    return token && token->UseFromInventory && token->AmountForSummon > 0 ? item.Amount / token->AmountForSummon : 0;
}

bool ShowsUseButton(const ItemData& item) {
    // A refill keeps its button whatever the player's state, while a token has one only when it
    // pays for a whole summon.
    return SummonsPaidFor(item) > 0 || item.Config->ItemType() == ItemType::Refill;
}

bool CanBeUsed(const ItemData& item, const GameProgress& progress) {
    const auto* const refill = item.Config->As<RefillItemConfiguration>();
    // For a refill the player's state decides: nothing obtainable means it cannot be used now.
    return refill ? refill->GetObtainableAmount(progress) > 0 : SummonsPaidFor(item) > 0;
}

int32_t Stars(const ItemData& item) {
    using enum ItemType;
    constexpr ItemType Graded[] = {HeroCrafting,   WeaponPart,   ItemCrafting, Battle,
                                   SpecialLevelUp, PiggyBankBag, EventBattle};
    // Types outside this list have no stars, even if their configuration gives a rarity.
    return std::ranges::count(Graded, item.Config->ItemType()) > 0 ? item.Config->Rarity : 0;
}

}  // namespace morvik::InventoryPages
