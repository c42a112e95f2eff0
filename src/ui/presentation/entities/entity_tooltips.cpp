/*
 * Answers a tap on an entity, either by starting the hero or weapon screen or by filling an
 * information box for the tapped target. The overload that takes a bare entity type chooses the
 * stats of heroes and weapons itself and passes the rest on to the one in CommonUtils, which
 * switches on the type and gathers the texts. Image, name and description come from
 * GetEntityData(), except for items, whose box is built from their own configuration. The MaxStats
 * builders work from the configuration alone, whatever the player owns.
 */
#include "ui/presentation/entities/entity_tooltips.h"

#include <algorithm>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_types.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/entities/odds.h"
#include "ui/presentation/entities/openers.h"
#include "ui/presentation/entity_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"
#include "ui/stack/layers/information_box.h"

namespace morvik {

namespace CommonUtils {

namespace {

TextKey BadgeOddsText(const std::string& tokenId, ConfigurationManager& configurationManager) {
    const auto config = configurationManager.LogicConfiguration();
    // The odds belong to the lottery product associated with the token, not to the token's own
    // item configuration, so the product is looked up first.
    const auto& product =
        GLH::Resolve(InventoryConfiguration::GetProductAssociatedToToken(tokenId), config->Shop->Products);
    std::vector<TextKey> lines = GetOddsInfo(product->As<LotteryProductDefinition>(), *config, nullptr);
    // Put in front of the finished odds lines, so that the title heads the text.
    lines.insert(lines.begin(), TextKey::Highlight("odds.chest.title"));
    return TextKey::Lines(lines);
}

// Appends up to two texts to the caller's list: where the item can be had and, for one token, its
// odds. The early return for special tokens leaves out both.
void AddItemSources(std::vector<InfoBoxText>& texts, const ItemConfiguration& item,
                    ConfigurationManager& configurationManager, const ActivityManager& activityManager,
                    bool canAccessHardMode) {
    const auto& specialTokens = InventoryConfiguration::SpecialLotteryTokenIds;
    if (std::find(specialTokens.begin(), specialTokens.end(), item.Id) != specialTokens.end()) return;

    const auto config = configurationManager.LogicConfiguration();
    // The last argument is false only if the player may enter hard mode and the configuration has
    // it enabled; either one missing makes it true.
    const std::vector<TextKey> sources = Language::GetItemAvailability(
        *config, activityManager.IsTutorialCompleted(SimpleTutorialType::AdvancedBuildings), item,
        !canAccessHardMode || !config->Map->HardModeEnabled);
    if (!sources.empty()) texts.push_back({TextKey::Paragraphs(sources), engine::Alignment::MiddleLeft});
    if (item.Id == InventoryConfiguration::LotteryZombiesItemId) {
        texts.push_back({BadgeOddsText(item.Id, configurationManager)});
    }
}

// Of what has neither a box of its own nor a screen; none for what cannot be told.
std::optional<TextKey> TooltipMessage(const EntityIdWithAmount& entity, const EntityData& data,
                                      const std::string& extraText) {
    // The types listed here ignore both the description in `data` and the extra text. Room rewards
    // put the entity's amount into their text.
    switch (entity.Type) {
        case EntityType::VipPass: return "items.custom_description.vip_pass";
        case EntityType::VipBoost: return "items.custom_description.vip_boost";
        case EntityType::SeasonPass: return "shop.seasonpass.infotext";
        case EntityType::HeroCapIncrease: return TextKey("shop.item.description.hero_cap_increase", entity.Amount);
        case EntityType::WeaponCapIncrease: return TextKey("shop.item.description.weapon_cap_increase", entity.Amount);
        case EntityType::TeamSlot: return TextKey("shop.item.description.team_slot", entity.Amount);
        default:
            // Extra text can only follow a description. Without a description the result is empty,
            // even if extra text was given, and the caller shows no box.
            if (!data.DescriptionKey || extraText.empty()) return data.DescriptionKey;
            return TextKey::Paragraphs({*data.DescriptionKey, extraText});
    }
}

}  // namespace

// Heroes and weapons use neither the target nor the amount nor the extra text, which only matter
// to a box. `canAccessHardMode` has an effect for items alone.
void ShowEntityTooltip(const EntityIdWithAmount& entity, ConfigurationManager& configurationManager,
                       ActivityManager& activityManager, engine::Transform& target, bool canAccessHardMode,
                       int32_t inventoryAmount, const std::string& extraText) {
    const std::string id = entity.Id.value_or("");
    switch (entity.Type) {
        case EntityType::Hero: return ShowHeroInfoMaxStats(id, configurationManager, activityManager);
        case EntityType::Weapon: return ShowWeaponInfoMaxStats(id, configurationManager, activityManager);
        case EntityType::Item: {
            const ItemConfiguration& item = configurationManager.LogicConfiguration()->Inventory->GetItem(id);
            // Filled in the order of description, sources, odds, owned amount and extra text; a
            // part that does not apply is left out rather than added empty.
            std::vector<InfoBoxText> texts = {{configurationManager.GetItemDescription(id)}};
            AddItemSources(texts, item, configurationManager, activityManager, canAccessHardMode);
            // Zero passes the test, so the box can say that the player owns none; a negative
            // amount leaves the line out.
            if (inventoryAmount >= 0) texts.push_back({TextKey::Format("common.in_your_inventory", inventoryAmount)});
            if (!extraText.empty()) texts.push_back({extraText});
            return activityManager.ShowInformationBoxWithItemExtraInfo(item, target, texts);
        }
        case EntityType::Avatar:
        case EntityType::AvatarBackground:
        case EntityType::AvatarPin: {
            const EntityData data = GetEntityData(entity, configurationManager);
            // Only the avatar itself shows the extra text; for backgrounds and pins it is dropped,
            // and the box has just a name and a preview.
            const TextKey message = entity.Type == EntityType::Avatar ? TextKey(extraText) : TextKey();
            return activityManager.ShowInformationBox(
                data.NameKey, message, target, VerticalPosition::Auto, false, false,
                {&configurationManager.AvatarsConfiguration().MakePreview(data.Image)});
        }
        default: {
            const EntityData data = GetEntityData(entity, configurationManager);
            // No message means no box at all, as for a type that GetEntityData() does not know.
            if (const std::optional<TextKey> message = TooltipMessage(entity, data, extraText)) {
                activityManager.ShowInformationBox(data.NameKey, *message, target);
            }
        }
    }
}

void ShowItemTooltip(const std::string& itemId, ConfigurationManager& configurationManager,
                     ActivityManager& activityManager, bool canAccessHardMode, engine::Transform& target) {
    // The inventory amount stays at its default of -1, so this box has no line for the owned
    // count.
    ShowEntityTooltip({EntityType::Item, itemId}, configurationManager, activityManager, target, canAccessHardMode);
}

void ShowHeroInfoMaxStats(const std::string& heroId, ConfigurationManager& configurationManager,
                          ActivityManager& activityManager, bool isCostumeInSummonPreview) {
    const auto config = configurationManager.LogicConfiguration();
    // Whether the hero is a costume is taken from its configuration; `isCostumeInSummonPreview`
    // has no part in the stats and only goes to the screen's options.
    const HeroDefinition hero = Heroes::GetFullyUpgradedHeroDefinition(
        *config, heroId, GLH::ServerTimeSeconds(), false, config->Battle->GetHeroConfig(heroId).IsCostume());
    activityManager.StartHeroInfoActivity(
        hero, {.ShowMaxLevelDisclaimer = true, .IsCostumeSummonPreview = isCostumeInSummonPreview});
}

void ShowWeaponInfoMaxStats(const std::string& weaponId, ConfigurationManager& configurationManager,
                            ActivityManager& activityManager) {
    const WeaponDefinition weapon = MaxStatsWeaponDefinition(weaponId, *configurationManager.LogicConfiguration());
    activityManager.StartWeaponInfoActivity(weapon, {.ShowMaxLevelDisclaimer = true});
}

HeroDefinition MaxStatsHeroDefinition(const std::string& heroId, const LogicConfiguration& config, bool addTalents) {
    const int32_t rarity = config.Battle->GetHeroConfig(heroId).Rarity;
    HeroDefinition hero;
    hero.Id = heroId;
    // The ascension must be set before the level, because the level is the cap that belongs to
    // this ascension and rarity.
    hero.AscensionLevel = config.CharacterLevelUp->MaxAscensionLevel(rarity);
    hero.Level = config.CharacterLevelUp->GetConfig(rarity, hero.AscensionLevel).MaxLevel;
    hero.SpecialLevel = config.CharacterLevelUp->MaxSpecialLevelAtMaxAscension(rarity);
    // An empty set is stored even if no talents are wanted. Add() below needs the value to exist,
    // and callers get a set without entries rather than an unset one.
    hero.UnlockedTalentNodeIds.emplace();
    if (addTalents && config.HeroClass->Enabled) {
        for (const TalentTreeNodeConfiguration& node : config.HeroClass->TalentTree) {
            // A hero of rarity 3 gets the nodes that require 1 to 3, but not those that require 4.
            if (node.HeroRarityRequired <= rarity) hero.UnlockedTalentNodeIds->Add(node.Id);
        }
    }
    return hero;
}

WeaponDefinition MaxStatsWeaponDefinition(const std::string& weaponId, const LogicConfiguration& config) {
    const int32_t rarity = config.Battle->GetWeaponConfig(weaponId).Rarity;
    const int32_t ascension = config.WeaponLevelUp->MaxAscensionLevel(rarity);
    // As for heroes, the level is the cap at the highest ascension the rarity allows. The values
    // go in as id, level, ascension.
    return {weaponId, config.WeaponLevelUp->GetConfig(rarity, ascension).MaxLevel, ascension};
}

bool EntityExists(const LogicConfiguration& config, const EntityIdWithAmount& entity) {
    const std::string id = entity.Id.value_or("");
    // Each type is looked up in the table that defines it; passes and the boost are products of
    // the shop.
    switch (entity.Type) {
        case EntityType::Item: return config.Inventory->Items.ContainsKey(id);
        case EntityType::Hero: return config.Battle->Heroes.ContainsKey(id);
        case EntityType::Weapon: return config.Battle->Weapons.ContainsKey(id);
        case EntityType::Avatar: return config.Profile->Avatars.ContainsKey(id);
        case EntityType::AvatarBackground: return config.Profile->AvatarBackgrounds.ContainsKey(id);
        case EntityType::AvatarPin: return config.Profile->AvatarPins.ContainsKey(id);
        case EntityType::VipPass:
        case EntityType::SeasonPass:
        case EntityType::VipBoost: return config.Shop->Products.ContainsKey(id);
        // Resources and the other remaining types are not looked up, so a true answer does not
        // prove that their id was found.
        default: return true;
    }
}

}  // namespace CommonUtils

// Heroes and weapons are handled here because the CommonUtils function would show them at full
// strength, whereas this one can also show them in their basic state.
void ShowEntityTooltip(ActivityManager& screens, EntityType entityType, const std::string& entityId, int32_t amount,
                       bool fullyUpgradedHeroesAndWeapons, engine::Transform& target, bool offerItem) {
    const auto config = screens.Configurations().LogicConfiguration();
    const bool upgraded = fullyUpgradedHeroesAndWeapons;
    if (entityType == EntityType::Weapon) {
        // A trainer weapon is shown at full strength even if that was not asked for, but the
        // disclaimer follows the flag alone.
        const WeaponDefinition weapon = upgraded || config->Battle->GetWeaponConfig(entityId).IsTrainer
                                            ? CommonUtils::MaxStatsWeaponDefinition(entityId, *config)
                                            : WeaponDefinition{entityId, 1, 1};
        screens.StartWeaponInfoActivity(weapon, {.ShowMaxLevelDisclaimer = upgraded});
    } else if (entityType == EntityType::Hero) {
        const HeroDefinition hero =
            upgraded ? Heroes::GetFullyUpgradedHeroDefinition(*config, entityId, GLH::ServerTimeSeconds(), false, false)
                     : HeroDefinition::BasicHeroWithId(entityId);
        screens.StartHeroInfoActivity(hero, {.ShowMaxLevelDisclaimer = upgraded});
    } else {
        const bool counted = offerItem && entityType == EntityType::Item;
        // Only an item on offer is counted; for the rest -1 keeps the line about owned items out
        // of the box.
        const int32_t owned =
            counted ? screens.ProgressManager().CurrentProgress().Inventory->GetItemAmount(entityId) : -1;
        // The amount is passed on for texts that state it, such as those of cap increases and team
        // slots.
        CommonUtils::ShowEntityTooltip({entityType, entityId, amount}, screens.Configurations(), screens, target, false,
                                       owned);
    }
}

}  // namespace morvik
