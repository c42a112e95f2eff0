#pragma once

#include <span>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/bundled_data.h"

namespace morvik {

class BattleConfiguration;
class EnemyConfiguration;
namespace engine {
class Material;
class Template;
}  // namespace engine

// The sprites of one picture's bundle.
class BundledSprites : public BundledData {
public:
    BundledSprites(std::string bundlePrefix, std::string id)
        : BundledData(std::move(id)), _bundlePrefix(std::move(bundlePrefix)) {}

    std::shared_ptr<engine::Sprite> MainImage() const;  // the placeholder when it has none
    std::shared_ptr<engine::Sprite> Find(const std::string& spriteId) const;

    std::string BundleName() const override;
    bool Loaded() const override { return _sprites.has_value(); }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void Unload() override { _sprites.reset(); }

private:
    std::string _bundlePrefix;
    std::optional<std::vector<std::shared_ptr<engine::Sprite>>> _sprites;
};

MORVIK_ENUM(BundledArtKind, Hero, Weapon, CardBackground)

// Full-size pictures of one kind, of which the last five and the pinned ones stay loaded. Ids are those of the
// configuration, except where they are called art ids.
template <BundledArtKind Kind>
struct BundledArt {
    // The image shows the low-resolution twin meanwhile, and keeps it when `isStillRelevant` says no. `onFinished` is
    // not called when the image is gone or the load fails.
    static void SetAsync(const std::string& id, engine::Handle<engine::Image> image, SpriteTest isStillRelevant = {},
                         std::function<void()> onFinished = {}, bool pinEntry = false,
                         std::optional<std::shared_ptr<engine::Material>> material = {});
    static Routine LoadOrGetFromCache(std::string id, SpriteAction onSuccess = {});
    static Routine LoadAndPinInCache(std::string id, SpriteAction onSuccess = {});
    static std::shared_ptr<engine::Sprite> GetFromCache(const std::string& artId, const std::string& spriteId);
    static void PinEntry(const std::string& artId);
    static void RemoveCachePins();
    static void ClearCache();
};

struct BundledHeroData : BundledArt<BundledArtKind::Hero> {
    // What follows "__" in a sprite's name does not count.
    static bool IsSprite(std::string_view spriteName, std::string_view spriteId);
};
struct BundledWeaponData : BundledArt<BundledArtKind::Weapon> {};
struct BundledCardBackgroundData : BundledArt<BundledArtKind::CardBackground> {};

// The id of a weapon's art: trainers of all rarities share theirs, and so do the default weapons.
std::string GetWeaponAssetId(std::string weaponId);

struct LowResWeaponData {
    static std::shared_ptr<engine::Sprite> GetLowResSprite(const std::string& weaponId);  // or the placeholder
    // At once; none when there is no such twin or sprite.
    static std::shared_ptr<engine::Sprite> LoadOrGetFromCache(const std::string& artId, const std::string& spriteName);
};

// An enemy's figure.
class BundledEnemyData : public BundledData {
public:
    using BundledData::BundledData;
    using Figure = std::shared_ptr<engine::Template>;

    Figure Animation;

    static std::string GetBundleName(const std::string& enemyId);
    // Not called when the load fails; called with none for a bundle without a figure.
    static Routine LoadOrGetFromCache(std::string enemyId, std::function<void(const Figure&)> onSuccess = {});
    static bool IsCached(const std::string& enemyId);
    static void ClearCache();

    std::string BundleName() const override { return GetBundleName(Id); }
    bool Loaded() const override { return Animation != nullptr; }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void Unload() override { Animation = nullptr; }
};

// The sounds of a special that has a bundle of its own; they stay with the audio player once they are loaded.
class BundledSpecialData : public BundledData {
public:
    using BundledData::BundledData;
    static constexpr std::string_view BundlePrefix = "specials_";

    // Of a rotating special, those of its actions.
    static Routine LoadOrGetFromCache(std::string specialId, const BattleConfiguration& battleConfig);
    static Routine LoadOrGetFromCache(const EnemyConfiguration& enemy, const BattleConfiguration& battleConfig);
    static void LoadAsync(const std::string& specialId);
    static void ClearCache();
    static bool IsAudioBundle(std::string_view bundleName) { return bundleName.starts_with(BundlePrefix); }

    std::string BundleName() const override { return std::string(BundlePrefix) + Id; }
    bool Loaded() const override { return _loaded; }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void Unload() override {}

private:
    bool _loaded = false;
};

// Puts an enemy's figure below itself when it is first shown.
class BundledEnemy : public engine::Component {
public:
    std::string BundleName() const { return BundledEnemyData::GetBundleName(_enemyId); }

protected:
    void OnEnabled() override;

private:
    std::string _enemyId;

    COMPONENT(BundledEnemy, engine::Component)
};

void RegisterArtTypes();

}  // namespace morvik
