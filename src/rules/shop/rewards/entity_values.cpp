/*
 * Prices and rates single reward entries by looking them up in the configuration, without touching
 * the player's state. GetGoldValue and GetRarity branch on the entity type. Heroes are priced by
 * rarity alone, so their price goes through GetRarity and on to
 * ShopConfiguration::GetEntityRarity. Weapons read their own configuration directly, because their
 * price table also depends on IsTrainer.
 */
#include "rules/shop/rewards/entity_values.h"

#include "core/support/logging.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/social/profile/profile_configuration.h"

namespace morvik {

namespace {

// Rounds up, so that a started unit costs a whole one: at 100 per gold, 250 gives (100 + 250 - 1)
// / 100 = 3, while 200 gives 299 / 100 = 2.
int32_t GoldForResource(int32_t amount, int32_t perGold) { return DivOrZero(perGold + amount - 1, perGold); }

// Rarities count from 1 and the list from 0, so rarity 3 reads index 2. A rarity of 0 or one past
// the end of the list is worth 0 instead of failing.
int32_t GoldForRarity(const std::vector<int32_t>& values, int32_t rarity) {
    return rarity >= 1 && rarity <= std::ssize(values) ? At(values, rarity - 1) : 0;
}

int32_t GoldForWeapon(const WeaponConfiguration& weapon, const ShopConfiguration& shop) {
    return GoldForRarity(weapon.IsTrainer ? shop.CraftWeaponGoldValues : shop.WeaponGoldValues, weapon.Rarity);
}

}  // namespace

// The products are int32_t, so value times amount has to stay within 2,147,483,647.
int32_t GetGoldValue(const EntityIdWithAmount& entity, const LogicConfiguration& config, bool getTotalValue) {
    const ShopConfiguration& shop = *config.Shop;
    const std::string id = entity.Id.value_or("");
    const int32_t amount = entity.Amount;
    switch (entity.Type) {
        case EntityType::Gold: return amount;
        case EntityType::Food: return GoldForResource(amount, shop.FoodPerGold);
        case EntityType::Iron: return GoldForResource(amount, shop.IronPerGold);
        // Five items worth 20 each give 100 with getTotalValue and 20 without it; the flag has no
        // effect on other types.
        case EntityType::Item: return config.Inventory->GetItem(id).GoldValue * (getTotalValue ? amount : 1);
        case EntityType::Hero: return GoldForRarity(shop.HeroGoldValues, GetRarity(entity, config)) * amount;
        case EntityType::Weapon: return GoldForWeapon(config.Battle->GetWeaponConfig(id), shop) * amount;
        // The three avatar kinds are worth their configured value once, whatever the amount.
        case EntityType::Avatar: return config.Profile->Avatars.Item(id).GoldValue;
        case EntityType::AvatarBackground: return config.Profile->AvatarBackgrounds.Item(id).GoldValue;
        case EntityType::AvatarPin: return config.Profile->AvatarPins.Item(id).GoldValue;
        case EntityType::HeroCapIncrease: return shop.HeroCapIncreaseGoldValue * amount;
        case EntityType::WeaponCapIncrease: return shop.WeaponCapIncreaseGoldValue * amount;
        case EntityType::TeamSlot: return shop.TeamSlotGoldValue * amount;
        case EntityType::None:
        case EntityType::Recruits:
        case EntityType::Xp:
        case EntityType::VipPass:
        case EntityType::SeasonPass:
        case EntityType::ValorChest:
        case EntityType::ValorBundleAvatarFrame:
        case EntityType::VipBoost: return 0;
        default: Logging::LogWarning("Unsupported entity type to resolve gem value: " + NameOf(entity.Type)); return 0;
    }
}

int32_t GetRarity(const EntityIdWithAmount& entity, const LogicConfiguration& config) {
    switch (entity.Type) {
        case EntityType::Food:
        case EntityType::Iron: return 1;
        case EntityType::Item: return config.Inventory->GetItem(Present(entity.Id)).Rarity;
        // Only these two types are passed on, because GetEntityRarity throws for every other type.
        case EntityType::Hero:
        case EntityType::Weapon: return ShopConfiguration::GetEntityRarity(entity, *config.Battle);
        default: return 0;
    }
}

const CostumeItemConfiguration* TryResolveAsCostumeItem(const EntityIdWithAmount& entity,
                                                        const LogicConfiguration& config) {
    // Ids of other types are not looked up in the inventory, so a hero or gold entry can be passed
    // in.
    if (entity.Type != EntityType::Item) return nullptr;
    return config.Inventory->GetItem(entity.Id.value_or("")).As<CostumeItemConfiguration>();
}

int32_t ShopConfiguration::GetEntityAmountByType(std::span<const EntityIdWithAmount> entities, EntityType entityType) {
    // Entries of other types add 0, so a list without the wanted type sums to 0.
    return GLH::Sum(entities, [&](const auto& entity) { return entity.Type == entityType ? entity.Amount : 0; });
}

int32_t ShopConfiguration::GetEntityRarity(const EntityIdWithAmount& entity, const BattleConfiguration& battleConfig) {
    if (entity.Type == EntityType::Weapon) return battleConfig.GetWeaponConfig(Present(entity.Id)).Rarity;
    if (entity.Type == EntityType::Hero) return battleConfig.GetHeroConfig(Present(entity.Id)).Rarity;
    throw GameLogicException("Rarity query not supported for entity type " + NameOf(entity.Type));
}

}  // namespace morvik
