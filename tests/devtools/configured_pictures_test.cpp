/*
 * Holds the default configuration against the pictures, client data and texts that the screens
 * look up by its ids. Each test registers the types, creates a world, loads what it needs and
 * walks the configured tables, so an id added to the rules without its counterpart fails with its
 * name. Most checks use EXPECT, so that one run lists everything that is absent. The last test has
 * no use for the configuration: it reads the pixels of the island picture.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "app/registered_types.h"
#include "client/content/localisation/language_keys.h"
#include "engine/assets/assets.h"
#include "engine/assets/bundle.h"
#include "engine/device/device.h"
#include "engine/drawing/texture.h"
#include "engine/scene/world.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/events/events_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "screens/base/base_client_configuration.h"
#include "screens/base/view/surroundings.h"
#include "screens/crafting/recipe_client_data.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "screens/missions/missions_client_configuration.h"
#include "server/asset_host.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {
namespace {

void ExpectPackaged(const std::string& sprite) {
    EXPECT_TRUE(engine::Assets::Exists<engine::Sprite>(sprite)) << "no picture " << sprite;
}

// One that ships with the app or that the server hands out. Its file is named NAME_VERSION.
std::shared_ptr<engine::Bundle> OpenBundle(const std::string& name) {
    // The packaged folder is searched first. The folder of built bundles has to exist when the
    // search gets that far, as the iterator throws for a missing one.
    for (const std::string& folder : {engine::Folders::Packaged() + "/InternalBundles", AssetHost::BuiltFolder()}) {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            const std::string file = entry.path().stem();
            // Compares the whole name before the last underscore: "heroes_oak_3" is found as
            // "heroes_oak", while "heroes_oak_dark_3" is not. A mere prefix test would take
            // either.
            if (file.substr(0, file.rfind('_')) == name) return engine::Bundle::Open(entry.path());
        }
    }
    return nullptr;
}

// The bundle is named after kind and id, the picture in it after id and suffix. A bundle that was
// not found is null and fails the same check, without a load.
void ExpectBundled(const std::string& kind, const std::string& id, const std::string& suffix = "") {
    const auto bundle = OpenBundle(kind + "_" + id);
    EXPECT_TRUE(bundle && bundle->Load<engine::Sprite>(id + suffix)) << "no picture " << id << suffix << " in " << kind;
}

// A figure needs two pictures: the full one in its bundle and a portrait in the package, which is
// there without opening any bundle.
void ExpectFigure(const std::string& kind, const std::string& id) {
    ExpectBundled(kind, id);
    ExpectPackaged("portrait_" + id);
}

TEST(ConfiguredPicturesTest, AllThatTheConfigurationNamesHasItsPicture) {
    // GoogleTest can run any test alone, so each one prepares the types and the world for itself.
    RegisterAllTypes();
    const engine::World world;
    const auto config = ReadDefaultConfigAndId("assets/rules").Apply();
    const BattleConfiguration& battle = *config->Logic.Battle;
    // The key of a hero is not used directly but turned into an asset id first. The alternative
    // forms below are looked up by their plain key.
    for (const auto& hero : battle.Heroes) ExpectFigure("heroes", HeroClientData::GetHeroAssetId(hero.Key));
    for (const auto& form : battle.AlternativeForms) ExpectFigure("heroes", form.Key);
    // An enemy that is also a hero has its picture among the heroes, so the kind depends on the
    // key.
    for (const auto& enemy : battle.Enemies) ExpectFigure(battle.IsHero(enemy.Key) ? "heroes" : "enemies", enemy.Key);
    for (const auto& weapon : battle.Weapons) ExpectBundled("weapons", GetWeaponAssetId(weapon.Key));
    for (const auto& minion : battle.Minions) ExpectPackaged("minion_" + minion.Key);
    for (const std::string& background : battle.Backgrounds) {
        // One bundle holds the layers of a background. For a background called Forest, the bundle
        // battlebackgrounds_Forest has to contain Forest_Ground, Forest_Skyline and
        // Forest_SkylineTop.
        for (const char* layer : {"_Ground", "_Skyline", "_SkylineTop"})
            ExpectBundled("battlebackgrounds", background, layer);
    }
    // The picture of an item bears the plain key, without a prefix as minions or avatar
    // backgrounds have.
    for (const auto& item : config->Logic.Inventory->Items) ExpectPackaged(item.Key);

    const ProfileConfiguration& profile = *config->Logic.Profile;
    for (const auto& avatar : profile.Avatars) ExpectPackaged(avatar.Key);
    for (const auto& background : profile.AvatarBackgrounds) ExpectPackaged("avatar_background_" + background.Key);
    for (const auto& pin : profile.AvatarPins) ExpectPackaged("avatar_pin_" + pin.Key);
}

template <class Record>
void ExpectRecord(const ClientDataTable<Record>& table, const std::string& id, SpriteRef Record::*picture) {
    // A null record means that the id has no entry; a record whose picture is empty fails as well.
    // The member pointer lets one function serve tables with different records.
    const Record* record = FindClientData(table, id);
    EXPECT_TRUE(record && record->*picture) << "no record with a picture for " << id;
}

TEST(ConfiguredPicturesTest, AllThatTheConfigurationNamesHasItsClientData) {
    RegisterAllTypes();
    const engine::World world;
    const auto config = ReadDefaultConfigAndId("assets/rules").Apply();
    const BattleConfiguration& battle = *config->Logic.Battle;
    const auto looks = engine::Assets::Load<BattleClientConfiguration>("Configuration/BattleConfig");
    // A hero needs both an entry in the full data and a portrait. Alternative forms have to meet
    // the same demands, so they share this check.
    const auto expectHero = [&](const std::string& id) {
        EXPECT_TRUE(looks->HeroesFullData.Get(id)) << id;
        ExpectRecord(looks->HeroPortraitsData(), id, &HeroPortraitData::Portrait);
    };
    for (const auto& hero : battle.Heroes) expectHero(hero.Key);
    for (const auto& form : battle.AlternativeForms) expectHero(form.Key);
    for (const auto& enemy : battle.Enemies) {
        // Heroes among the enemies are passed over, as they are not expected in the table of
        // enemies.
        if (!battle.IsHero(enemy.Key)) ExpectRecord(looks->EnemiesClientData(), enemy.Key, &EnemyClientData::Portrait);
    }
    // Here it is enough that the table has the key. ExpectRecord, used for the specials below,
    // also demands that the picture is set.
    for (const auto& weapon : battle.Weapons)
        EXPECT_TRUE(looks->WeaponsClientData().contains(weapon.Key)) << weapon.Key;
    for (const auto& special : battle.CharacterSpecials)
        ExpectRecord(looks->SpecialIconsData(), special.Key, &IconClientData::Icon);
    for (const auto& effect : battle.StatusEffects)
        ExpectRecord(looks->StatusEffectsClientData(), effect.Key, &StatusEffectClientData::Icon);
    for (const auto& skill : battle.PassiveSkills)
        EXPECT_TRUE(looks->PassiveSkillIdsToIcons().contains(skill.Key)) << skill.Key;
    for (const auto& blessing : battle.Blessings)
        EXPECT_TRUE(looks->BlessingIdsToIcons().contains(blessing.Key)) << blessing.Key;
    for (const auto& property : battle.LevelProperties)
        ExpectRecord(looks->LevelPropertiesData(), property.Key, &LevelPropertyClientData::Icon);
    for (const std::string& background : battle.Backgrounds)
        EXPECT_TRUE(looks->BattleBackgrounds.Get(background)) << background;

    const auto items = engine::Assets::Load<ItemsClientConfiguration>("Configuration/ItemsConfig");
    for (const auto& item : config->Logic.Inventory->Items) {
        // The pointer tells whether there is an entry, the reference behind it whether that entry
        // names a picture. Both have to hold.
        const SpriteRef* picture = FindClientData(items->ItemsClientData, item.Key);
        EXPECT_TRUE(picture && *picture) << item.Key;
    }
}

TEST(ConfiguredPicturesTest, WhatIsNewerThanTheGameHasThePlaceholder) {
    RegisterAllTypes();
    const engine::World world;
    using Looks = BattleClientConfiguration;
    const auto looks = engine::Assets::Load<Looks>("Configuration/BattleConfig");
    // The getters share one signature, so one loop can call them through member pointers. A getter
    // with other parameters or another result would not fit into this list.
    for (const auto picture : {&Looks::GetHeroPortrait, &Looks::GetSpecialIcon, &Looks::GetBlessingIcon,
                               &Looks::GetFamilyIcon, &Looks::GetLevelPropertyIcon, &Looks::GetHeroPassiveSkillIcon})
        EXPECT_EQ(((*looks).*picture)("newer"), CommonIcons::GetMissingGraphicsIcon());
}

// What specials, status effects and talents do is checked by the tests of the descriptions.
TEST(ConfiguredPicturesTest, AllThatTheConfigurationNamesHasItsName) {
    RegisterAllTypes();
    const engine::World world;
    // The texts have to be loaded before HasText is asked. Only English is looked at, so a gap in
    // another language does not show here.
    Language::Load(LanguageType::English);
    const auto config = ReadDefaultConfigAndId("assets/rules").Apply();
    const BattleConfiguration& battle = *config->Logic.Battle;
    // The key itself is the message, which is enough to find the line to add.
    const auto expectText = [](const std::string& key) { EXPECT_TRUE(Language::HasText(key)) << key; };
    for (const auto& hero : battle.Heroes) {
        // Heroes have two names, and both are required. For the alternative forms below only the
        // first is.
        expectText(Language::GetHeroNameKey(hero.Key));
        expectText(Language::GetHeroFancyNameKey(hero.Key));
    }
    for (const auto& form : battle.AlternativeForms) expectText(Language::GetHeroNameKey(form.Key));
    for (const auto& enemy : battle.Enemies) {
        // An enemy that is a hero is not asked for a name of its own among the enemies.
        if (!battle.IsHero(enemy.Key)) expectText(Language::GetEnemyNameKey(enemy.Key));
    }
    for (const auto& weapon : battle.Weapons) expectText(Language::GetWeaponNameKey(weapon.Key));
    for (const auto& special : battle.CharacterSpecials) expectText(Language::GetSpecialNameKey(special.Key));
    for (const auto& minion : battle.Minions) expectText(Language::GetMinionNameKey(minion.Key));
    for (const auto& property : battle.LevelProperties) expectText(Language::GetLevelPropertyNameKey(property.Key));
    // The class id leads to two texts, the name of the class and the name of its talent skill.
    for (const auto& heroClass : config->Logic.HeroClass->ClassTalents) {
        expectText(Language::GetHeroClassKey(heroClass.Key));
        expectText(Language::GetHeroTalentSkillNameKey(heroClass.Key));
    }
    for (const auto& item : config->Logic.Inventory->Items) {
        expectText(Language::GetItemNameKey(item.Key));
        expectText(Language::GetItemDescriptionKey(item.Key));
    }
}

// What a screen asks for by the id of a building, province, quest line, event, offer or the like.
TEST(ConfiguredPicturesTest, AllThatScreensAskForByIdIsThere) {
    RegisterAllTypes();
    const engine::World world;
    Language::Load(LanguageType::English);
    const auto config = ReadDefaultConfigAndId("assets/rules").Apply();
    const LogicConfiguration& logic = config->Logic;
    const auto expectText = [](const std::string& key) {
        // A text that exists only under the key with "#2" added counts as well, unlike in the test
        // of the names above.
        EXPECT_TRUE(Language::HasText(key) || Language::HasText(key + "#2")) << "no text " << key;
    };
    const auto expectData = [](const std::string& path) {
        // Only the existence of the file is asked here. That packaged data files can be read is
        // checked in AssetsCheckTest.
        EXPECT_TRUE(engine::Assets::Exists<engine::DataFile>("Configuration/" + path)) << "no file " << path << ".data";
    };
    // Takes tables of any type that has contains, with ids that may be strings or enum values;
    // TextForm makes either readable in the message.
    const auto expectLooks = [](const auto& table, const auto& id, const char* file) {
        EXPECT_TRUE(table.contains(id)) << TextForm(id) << " is missing in " << file;
    };

    const auto base = engine::Assets::Load<BaseClientConfiguration>("Configuration/BaseConfig");
    for (const auto& [type, building] : logic.Base->Buildings) {
        expectLooks(base->BuildingsClientData, type, "BaseConfig");
        expectText(Language::GetBuildingNameKey(type));
        expectText(Language::GetBuildingDescriptionKey(type));
        // Those that make or hold something show rows in place of the long texts.
        const bool hasRows =
            building.ProductionType != ResourceType::None || building.StorageType != ResourceType::None;
        if (hasRows) expectText(Language::GetBuildingDescriptionLongKey(type));
        expectText(Language::GetBuildingUpgradeInfo(type));
        expectText(Language::GetBuildingFullDescription(type));
    }
    // Slot reports an unknown plot by throwing, so the call itself is the check. EXPECT_NO_THROW
    // keeps the loop going to the next plot.
    for (const std::string& plot : logic.Base->Slots.Keys())
        EXPECT_NO_THROW(base->Slot(plot)) << plot << " has no place in BaseConfig";
    // Pairs each building that has recipes with their ids, so that one loop can check both.
    const std::pair<BuildingType, std::vector<std::string>> recipes[] = {
        {BuildingType::TrainingCamp, logic.TrainingCamp->Recipes.Keys().ToList()},
        {BuildingType::Weaponsmith, logic.Weaponsmith->Recipes.Keys().ToList()},
    };
    for (const auto& [building, ids] : recipes) {
        // The file with the looks of the recipes is named after the type of the building, with
        // "Config" added. A further building in the list above needs such a file too.
        const std::string file = NameOf(building) + "Config";
        const auto looks = engine::Assets::Load<RecipesClientConfiguration>("Configuration/" + file);
        for (const std::string& id : ids) {
            expectLooks(looks->RecipesData, id, file.c_str());
            // The recipes of both buildings take their names from the same kind of key.
            expectText(Language::GetTrainingRecipeNameKey(id));
        }
    }

    // Two seasons with two difficulties make four maps. Each is looked up separately, so a gap in
    // one of them cannot hide behind another.
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        for (const LevelDifficultyMode difficulty : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
            const auto map = MapClientConfiguration::Of(season, difficulty, {config, &logic});
            for (const auto& [id, province] : map->ProvincesOfSeason()) {
                expectText(Language::GetProvinceNameKey(id));
                const ProvinceData* place = map->FindProvince(id);
                // Stops the test instead of going on, because the place is dereferenced below.
                ASSERT_TRUE(place) << "no place on the map for " << id;
                // Counts the levels of the map that belong to this province, since they are listed
                // for the season as a whole.
                const auto levels = std::ranges::count_if(
                    map->LevelsOfSeason(), [&](const auto& level) { return level->Id.ProvinceId == id; });
                // Each level needs a position on the path: ten levels with nine positions fail,
                // while positions to spare are allowed. The signed size matches the signed result
                // of count_if.
                EXPECT_GE(std::ssize(place->LevelPositions), levels) << "the path is too short in " << id;
            }
        }
    }

    const auto quests = engine::Assets::Load<QuestsClientConfiguration>("Configuration/QuestsConfig");
    for (const auto& [id, line] : logic.Quests->QuestLines) {
        // The line is found under its id, but its client data is asked for with the whole quest
        // line.
        EXPECT_TRUE(quests->GetQuestLineClientData(*line).Image) << id << " has no picture in QuestsConfig";
        expectText(Language::GetQuestNameKey(id));
    }
    for (const std::string& id : logic.Events->EventIds) {
        // The kind of the event decides the folder, so an event that changes from recurring to
        // seasonal needs its data file moved as well.
        const std::string kind = logic.Events->IsSeasonalEvent(id) ? "Seasonal/" : "Recurring/";
        expectData("EventsData/" + kind + id);
        expectText(Language::GetEventNameKey(id));
    }
    // For raid tiers and offers the data file alone is required; no text is looked up by their ids
    // here.
    for (const auto& [id, tier] : logic.Raids->RaidTiers) expectData("RaidTiersData/" + id);
    for (const auto& [id, offer] : logic.Shop->Offers) expectData("OffersData/" + id);
    for (const auto& [id, rule] : logic.Alliance->WarRules) {
        expectText(Language::GetAllianceWarRuleName(id));
        expectText(Language::GetAllianceWarRuleDescription(id));
    }
    for (const auto& [id, property] : logic.Battle->LevelProperties) {
        const LevelPropertyType type = property->PropertyType();
        // Two types share the folder Bombs: a property with code elements is looked for there too.
        // Other types need no data file, but each property needs the description checked below.
        if (type == LevelPropertyType::Bombs || type == LevelPropertyType::CodeElements)
            expectData("LevelProperties/Bombs/" + id);
        if (type == LevelPropertyType::EventSpecial) expectData("LevelProperties/EventSpecial/" + id);
        expectText(Language::GetLevelPropertyDescriptionKey(id));
    }
    for (const auto& [id, family] : logic.Battle->Families) expectText(Language::GetFamilyTitleKey(id));

    const auto missions = engine::Assets::Load<MissionsClientConfiguration>("Configuration/MissionsConfig");
    // The icon is looked up by its own id, which missions may share, while the text of the goal
    // depends on the whole mission.
    const auto expectMission = [&](const MissionDefinition& mission) {
        expectLooks(missions->MissionIcons, mission.Icon, "MissionsConfig");
        expectText(Language::GetMissionGoalKey(mission));
    };
    for (const auto& [id, track] : logic.Missions->MissionTracks) {
        for (const MissionDefinition& mission : track->Missions) expectMission(mission);
    }
    for (const auto& [id, wanted] : logic.Missions->WantedMissions) {
        // For the wanted missions only the icon is looked up, not the text of a goal.
        expectLooks(missions->MissionIcons, wanted->Mission.Icon, "MissionsConfig");
    }
}

// Makes sure that the parts listed in UnderIsland::Hidden are really covered by the picture. Where
// one pixel is even slightly clear, the missing sea would show through.
TEST(ConfiguredPicturesTest, TheIslandIsOpaqueWhereNoSeaIsDrawn) {
    RegisterAllTypes();
    const engine::World world;
    const auto island = engine::Assets::Load<engine::Sprite>("base_island");
    ASSERT_TRUE(island);
    const engine::Picture& picture = island->Texture()->Pixels();
    // Texture pixels per unit of the native size. A picture 2048 pixels wide with a native width
    // of 1024 would give 2.
    const float density = island->Size().x / island->NativeSize().x;
    constexpr float Margin = 8;  // in pixels: its smaller copies mix neighbours
    for (const Rect& part : UnderIsland::Hidden) {
        const Vector2 middle = island->Pixels().Center(), margin{Margin, Margin};
        // The parts are measured from the middle of the picture in native units and widened by the
        // margin on each side. With a density of 2, a part from -10 to 10 covers the pixels from
        // 28 before the middle to 28 after it.
        const Vector2 min = middle + part.Min() * density - margin, max = middle + part.Max() * density + margin;
        // Counting first gives one failure for each part, with the number of clear pixels, instead
        // of one for each pixel.
        int32_t clear = 0;
        for (auto y = static_cast<int32_t>(min.y); y < static_cast<int32_t>(max.y); y++) {
            for (auto x = static_cast<int32_t>(min.x); x < static_cast<int32_t>(max.x); x++)
                clear += picture.At(x, y).a < 255;
        }
        EXPECT_EQ(clear, 0) << "in the part from " << part.X << ", " << part.Y;
    }
}

}  // namespace
}  // namespace morvik
