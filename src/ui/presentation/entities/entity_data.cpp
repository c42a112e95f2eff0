/*
 * Turns a reward or price entry into what the UI needs to show it: an image, a name key and, for
 * some types, a description. One switch on the entry's type picks the source, which is a fixed
 * icon, the item, avatar or battle configuration, or the shop catalogue. Small helpers build the
 * groups that share a key pattern. Texts are passed on as keys, except for the weapon description,
 * which is put together from translated words.
 */
#include "ui/presentation/entity_data.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "rules/common/entity.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik::CommonUtils {

namespace {

EntityData ResourceData(IconType icon, ResourceType type) {
    return {CommonIcons::GetIcon(icon), Language::GetResourceNameKey(type), Language::GetResourceDescriptionKey(type)};
}

// For `points` with the ending `.name` the keys are `challengeseason.points.name` and
// `challengeseason.points.description`; only the ending of the name key varies.
EntityData SeasonPrizeData(IconType icon, const std::string& name, const char* titleEnding = ".title") {
    const std::string key = "challengeseason." + name;
    return {CommonIcons::GetIcon(icon), key + titleEnding, key + ".description"};
}

// Reads the id without a fallback, so the entry must carry one.
EntityData WeaponData(const EntityIdWithAmount& weapon, const LogicConfiguration& config) {
    // The rarity and the word for a weapon are joined after translation, so no single key stands
    // for the result and it is passed as a literal.
    const std::string rarity = Language::GetText("rarity." + std::to_string(GetRarity(weapon, config)));
    return {LowResWeaponData::GetLowResSprite(*weapon.Id), Language::GetWeaponNameKey(*weapon.Id),
            TextKey::Literal(rarity + " " + Language::GetText("common.weapon"))};
}

// Rewards of room need not name their product.
EntityData RoomData(const std::string& id, const char* usualId, ConfigurationManager& configurationManager) {
    const std::string productId = id.empty() ? usualId : id;
    return {configurationManager.ShopClientConfiguration().GetItem(productId).GetImage(),
            Language::GetShopItemKey(productId),
            {}};
}

std::string VipPassSuffix(const std::string& id) {
    // The underscore is tried first, so `vippass_30` gives `30`; `vippass30`, which has none,
    // gives the same through the second mark.
    for (const std::string_view mark : {"_", "vippass"}) {
        if (const size_t at = id.rfind(mark); at != std::string::npos) return id.substr(at + mark.size());
    }
    // Without either mark the last character is the suffix: `pass7` gives `7`. An empty id is
    // returned as it is, since size() - 1 would wrap around and substr() would throw.
    return id.empty() ? id : id.substr(id.size() - 1);
}

}  // namespace

EntityData GetEntityData(const EntityIdWithAmount& entity, ConfigurationManager& configurationManager) {
    const std::string id = entity.Id.value_or("");
    // A lambda, so that the item configuration is asked only in the cases that use it; other types
    // may come without an id.
    const auto itemImage = [&] { return configurationManager.ItemsConfiguration().GetImage(id); };
    const auto avatars = [&]() -> auto& { return configurationManager.AvatarsConfiguration(); };
    switch (entity.Type) {
        case EntityType::Food: return ResourceData(IconType::Food, ResourceType::Food);
        case EntityType::Iron: return ResourceData(IconType::Iron, ResourceType::Iron);
        case EntityType::Gold: return ResourceData(IconType::Gold, ResourceType::Gold);
        case EntityType::Recruits: return ResourceData(IconType::Recruits, ResourceType::Recruits);
        case EntityType::Xp: return ResourceData(IconType::XpIcon, ResourceType::Xp);
        case EntityType::Item:
            return {itemImage(), Language::GetItemNameKey(id), configurationManager.GetItemDescription(id)};
        case EntityType::Hero:
            return {
                configurationManager.BattleClientConfiguration().GetHeroPortrait(id), Language::GetHeroNameKey(id), {}};
        case EntityType::Weapon: return WeaponData(entity, *configurationManager.LogicConfiguration());
        case EntityType::Avatar: return {avatars().GetAvatarCharacter(id), "avatars.type.avatar", {}};
        case EntityType::AvatarBackground: return {avatars().GetAvatarBackground(id), "avatars.type.background", {}};
        case EntityType::AvatarPin: return {avatars().GetAvatarPin(id), "avatars.type.pin", {}};
        case EntityType::VipPass: return {itemImage(), "shop.item.com.zorvane.morvik.vippass" + VipPassSuffix(id), {}};
        case EntityType::VipBoost: return {itemImage(), "shop.item.com.zorvane.morvik.vipboost", {}};
        case EntityType::SeasonPass: return {itemImage(), Language::GetShopItemKey(id), {}};
        case EntityType::ChallengeSeasonPoints:
            return SeasonPrizeData(IconType::ChallengeSeasonPoints, "points", ".name");
        case EntityType::ValorChest:
            // The id also becomes part of the text keys, whereas all ids other than `valor_chest`
            // share one icon.
            return SeasonPrizeData(id == "valor_chest" ? IconType::ValorChest : IconType::MegaValorChest, id);
        case EntityType::ValorBundleAvatarFrame:
            return SeasonPrizeData(IconType::ValorBundleAvatarFrame, "bundle.buyer_bonus_frame");
        case EntityType::HeroCapIncrease: return RoomData(id, "hero_cap_increase", configurationManager);
        case EntityType::WeaponCapIncrease: return RoomData(id, "weapon_cap_increase", configurationManager);
        case EntityType::TeamSlot: return RoomData(id, "team_slot", configurationManager);
        // A type without a case still gets an icon and a name instead of failing.
        default: return {CommonIcons::GetMissingGraphicsIcon(), "common.unknown", {}};
    }
}

}  // namespace morvik::CommonUtils
