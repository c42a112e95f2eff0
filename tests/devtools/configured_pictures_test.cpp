#include <gtest/gtest.h>

#include <filesystem>

#include "app/registered_types.h"
#include "engine/assets/assets.h"
#include "engine/assets/bundle.h"
#include "engine/device/device.h"
#include "engine/drawing/texture.h"
#include "engine/scene/world.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "server/asset_host.h"

namespace morvik {
namespace {

// Trainers share one picture over their rarities, default weapons over their colours.
std::string ArtId(const std::string& id) {
    if (id.ends_with("_default")) return "default";
    return id.starts_with("trainer_") ? id.substr(0, id.rfind('_')) : id;
}

void ExpectPackaged(const std::string& sprite) {
    EXPECT_TRUE(engine::Assets::Exists<engine::Sprite>(sprite)) << "no picture " << sprite;
}

// One that ships with the app or that the server hands out. Its file is named NAME_VERSION.
std::shared_ptr<engine::Bundle> OpenBundle(const std::string& name) {
    for (const std::string& folder : {engine::Folders::Packaged() + "/InternalBundles", AssetHost::BuiltFolder()}) {
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            const std::string file = entry.path().stem();
            if (file.substr(0, file.rfind('_')) == name) return engine::Bundle::Open(entry.path());
        }
    }
    return nullptr;
}

void ExpectBundled(const std::string& kind, const std::string& id, const std::string& suffix = "") {
    const auto bundle = OpenBundle(kind + "_" + id);
    EXPECT_TRUE(bundle && bundle->Load<engine::Sprite>(id + suffix)) << "no picture " << id << suffix << " in " << kind;
}

void ExpectFigure(const std::string& kind, const std::string& id) {
    ExpectBundled(kind, id);
    ExpectPackaged("portrait_" + id);
}

TEST(ConfiguredPicturesTest, AllThatTheConfigurationNamesHasItsPicture) {
    RegisterAllTypes();
    const engine::World world;
    const auto config = ReadDefaultConfigAndId("assets/configuration").Apply();
    const BattleConfiguration& battle = *config->Logic.Battle;
    for (const auto& hero : battle.Heroes) ExpectFigure("heroes", ArtId(hero.Key));
    for (const auto& form : battle.AlternativeForms) ExpectFigure("heroes", form.Key);
    for (const auto& enemy : battle.Enemies) ExpectFigure(battle.IsHero(enemy.Key) ? "heroes" : "enemies", enemy.Key);
    for (const auto& weapon : battle.Weapons) ExpectBundled("weapons", ArtId(weapon.Key));
    for (const auto& minion : battle.Minions) ExpectPackaged("minion_" + minion.Key);
    for (const std::string& background : battle.Backgrounds) {
        for (const char* layer : {"_Ground", "_Skyline", "_SkylineTop"})
            ExpectBundled("battlebackgrounds", background, layer);
    }
    for (const auto& item : config->Logic.Inventory->Items) ExpectPackaged(item.Key);

    const ProfileConfiguration& profile = *config->Logic.Profile;
    for (const auto& avatar : profile.Avatars) ExpectPackaged(avatar.Key);
    for (const auto& background : profile.AvatarBackgrounds) ExpectPackaged("avatar_background_" + background.Key);
    for (const auto& pin : profile.AvatarPins) ExpectPackaged("avatar_pin_" + pin.Key);
}

}  // namespace
}  // namespace morvik
