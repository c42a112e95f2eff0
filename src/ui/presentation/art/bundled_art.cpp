/*
 * Loads pictures, enemy figures and special sounds from asset bundles and keeps them in caches. A
 * picture request goes from BundledArt to the shelf of its kind, which maps the id to an art id
 * and asks its cache; the cache entry fetches its bundle in LoadAssets. Until a full picture is
 * there, SetAsync shows a low-resolution one. Enemies and specials have caches of their own.
 * RegisterArtTypes hands the hero and weapon lookups to AssetBundlesManager.
 */
#include "ui/presentation/art/bundled_art.h"

#include "client/content/bundles/low_res_data.h"
#include "core/support/logging.h"
#include "core/support/string_utils.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/common/glh.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/weapons/stock_weapon.h"
#include "ui/presentation/art/living_figure.h"
#include "ui/presentation/client_data/entity_client_data.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/audio/zor_audio_assets.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// ---- heroes, weapons and what is behind their cards ----

std::string BundledSprites::BundleName() const { return _bundlePrefix + StringUtils::ToLowerInvariant(Id); }

// Covers both a bundle that is not loaded and one that is loaded but has no sprites, so callers
// can show the result without a check.
SpriteRef BundledSprites::MainImage() const {
    return _sprites && !_sprites->empty() ? _sprites->front() : CommonIcons::GetMissingGraphicsIcon();
}

// Unlike MainImage this gives null when nothing matches, which lets the caller choose its own
// fallback. The first match in bundle order wins.
SpriteRef BundledSprites::Find(const std::string& spriteId) const {
    if (!_sprites) return nullptr;
    const auto found = std::ranges::find_if(
        *_sprites, [&](const SpriteRef& sprite) { return BundledHeroData::IsSprite(sprite->Name(), spriteId); });
    return found == _sprites->end() ? nullptr : *found;
}

// After a failure _sprites stays unset, so Loaded() remains false and the callback is not run. A
// bundle that loads with no sprites does count as loaded.
Routine BundledSprites::LoadAssets(std::function<void()> onSuccess) {
    const auto operation = AssetBundlesManager::LoadAssetAsync(BundleName(), Id);
    co_yield operation;
    if (operation->Failed) co_return;
    _sprites = operation->GetAllAssets<engine::Sprite>();
    if (onSuccess) onSuccess();
}

bool BundledHeroData::IsSprite(std::string_view spriteName, std::string_view spriteId) {
    const size_t cut = spriteName.find("__");
    // The sprite knight__2 matches the id knight. A name that starts with the separator is
    // compared whole, as cutting it would leave nothing, and a name without a separator is also
    // kept whole because substr accepts npos. An empty id matches no sprite.
    return !spriteId.empty() && (cut == 0 ? spriteName : spriteName.substr(0, cut)) == spriteId;
}

std::string GetWeaponAssetId(std::string weaponId) {
    const auto has = [&](const char* part) { return weaponId.find(part) != std::string::npos; };
    if (has("trainer_weapon")) {
        // The leading underscore matters: _common does not occur inside _uncommon, so the order of
        // the list has no effect on the result.
        for (const std::string_view rarity : {"_common", "_uncommon", "_rare", "_epic", "_legendary"}) {
            // Removes every occurrence; each round shortens the id, so the loop ends. For example
            // trainer_weapon_rare_2 becomes trainer_weapon_2.
            for (size_t at; (at = weaponId.find(rarity)) != std::string::npos;) weaponId.erase(at, rarity.size());
        }
    }
    // Tested after the rarity is removed, so IsStockWeapon sees the shortened id of a trainer.
    return IsStockWeapon(weaponId) ? "default" : weaponId;
}

// The art id serves both as the id of the bundle and as the name of the sprite looked for in it.
SpriteRef LowResWeaponData::GetLowResSprite(const std::string& weaponId) {
    const std::string artId = GetWeaponAssetId(weaponId);
    return CommonIcons::OrPlaceholder(LoadOrGetFromCache(artId, artId));
}

SpriteRef LowResWeaponData::LoadOrGetFromCache(const std::string& artId, const std::string& spriteName) {
    // Static, so all callers share one cache, which is created on the first call.
    static BundledDataCache<LowResData> cache(50);
    return cache.LoadInternalBundle(std::make_shared<LowResData>("lowresweapons_", artId))->Find(spriteName);
}

namespace {

// All that differs between the kinds of picture: the bundle prefix, the mapping from configuration
// id to art id, the source of the low-resolution twin, and a cache. The code of BundledArt is
// otherwise common to them.
struct ArtShelf {
    const char* Prefix;
    std::string (*ArtId)(std::string id);
    SpriteRef (*LowRes)(const std::string& artId, const std::string& spriteId);
    BundledDataCache<BundledSprites> Cache{5};

    // Expects an art id that has already been mapped. The callback is copied into the lambda,
    // since it may run long after this call has returned, and it may be empty.
    Routine Load(const std::string& artId, SpriteAction onSuccess) {
        return Cache.LoadOrGetFromCache(std::make_shared<BundledSprites>(Prefix, artId),
                                        [onSuccess](const auto& loaded) {
                                            if (onSuccess) onSuccess(loaded->MainImage());
                                        });
    }
};

ArtShelf& ShelfOf(BundledArtKind kind) {
    // The rows are picked by the number of the enum value, so they must stand in the order of
    // BundledArtKind: Hero, Weapon, CardBackground. Being static, they keep their addresses, which
    // ShowWhenLoaded relies on when it holds a pointer to one across its wait.
    static ArtShelf shelves[] = {
        {"heroes_", &HeroClientData::GetHeroAssetId, &LowResHeroData::LoadOrGetFromCache},
        {"weapons_", &GetWeaponAssetId, &LowResWeaponData::LoadOrGetFromCache},
        {"cardbackgrounds_", [](std::string id) { return id; }, &LowResCardBackgroundData::LoadOrGetFromCache},
    };
    return shelves[static_cast<size_t>(kind)];
}

Routine ShowWhenLoaded(ArtShelf* shelf, std::string artId, engine::Handle<engine::Image> image,
                       SpriteTest isStillRelevant, std::function<void()> onFinished) {
    SpriteRef sprite;
    // Capturing the local by reference works because it lives in the routine's frame, which is
    // kept while the load is awaited.
    const SpriteAction keep = [&sprite](const SpriteRef& loaded) { sprite = loaded; };
    co_yield shelf->Load(artId, keep);
    // The image can be destroyed during the wait, so its handle is tested only now. An empty
    // sprite means that the load never reported success.
    if (!image || !sprite) co_return;
    if (!isStillRelevant || isStillRelevant(sprite)) image->SetSprite(sprite);
    // Also runs when isStillRelevant refused the sprite, so it tells that the load is over, not
    // that the picture changed.
    if (onFinished) onFinished();
}

}  // namespace

template <BundledArtKind Kind>
void BundledArt<Kind>::SetAsync(const std::string& id, engine::Handle<engine::Image> image, SpriteTest isStillRelevant,
                                std::function<void()> onFinished, bool pinEntry,
                                std::optional<std::shared_ptr<engine::Material>> material) {
    // With the picture in the cache everything happens before this returns: the sprite is set
    // without asking isStillRelevant, and onFinished is called. Otherwise both wait for the load.
    ArtShelf& shelf = ShelfOf(Kind);
    const std::string artId = shelf.ArtId(id);
    // Pinned before the image is tested, so a call without an image can still be used to pin.
    if (pinEntry) shelf.Cache.PinEntry(artId);
    if (!image) return;
    // No value leaves the image's material alone, whereas a null pointer inside the optional is
    // passed on to the image.
    if (material) image->SetMaterial(*material);
    // Called for its side effect of attaching the component that animates heroes; a repeated call
    // finds the one already there.
    if (Kind == BundledArtKind::Hero) LivingFigure::Of(*image);
    const auto cached = shelf.Cache.Get(artId);
    image->SetSprite(cached ? cached->MainImage() : CommonIcons::OrPlaceholder(shelf.LowRes(artId, artId)));
    if (!cached)
        return AssetBundlesManager::RunLoadRoutine(
            ShowWhenLoaded(&shelf, artId, image, std::move(isStillRelevant), std::move(onFinished)));
    if (onFinished) onFinished();
}

template <BundledArtKind Kind>
Routine BundledArt<Kind>::LoadOrGetFromCache(std::string id, SpriteAction onSuccess) {
    return ShelfOf(Kind).Load(ShelfOf(Kind).ArtId(std::move(id)), std::move(onSuccess));
}

template <BundledArtKind Kind>
Routine BundledArt<Kind>::LoadAndPinInCache(std::string id, SpriteAction onSuccess) {
    // Pinning comes first so that the entry is already protected when it arrives. PinEntry wants
    // an art id, while LoadOrGetFromCache maps the id itself and so gets the original one.
    PinEntry(ShelfOf(Kind).ArtId(id));
    return LoadOrGetFromCache(std::move(id), std::move(onSuccess));
}

// Starts no load. Null means either that the art is not cached or that it has no such sprite.
template <BundledArtKind Kind>
SpriteRef BundledArt<Kind>::GetFromCache(const std::string& artId, const std::string& spriteId) {
    const auto cached = ShelfOf(Kind).Cache.Get(artId);
    return cached ? cached->Find(spriteId) : nullptr;
}

template <BundledArtKind Kind>
void BundledArt<Kind>::PinEntry(const std::string& artId) {
    ShelfOf(Kind).Cache.PinEntry(artId);
}

template <BundledArtKind Kind>
void BundledArt<Kind>::RemoveCachePins() {
    ShelfOf(Kind).Cache.RemoveAllPins();
}

template <BundledArtKind Kind>
void BundledArt<Kind>::ClearCache() {
    ShelfOf(Kind).Cache.Clear();
}

// The members are defined in this source file, so other files can link only to the kinds
// instantiated here. A new kind needs a line here and a row in ShelfOf.
template struct BundledArt<BundledArtKind::Hero>;
template struct BundledArt<BundledArtKind::Weapon>;
template struct BundledArt<BundledArtKind::CardBackground>;

// ---- enemies ----

namespace {

BundledDataCache<BundledEnemyData> EnemyFigures(5);
BundledDataCache<BundledSpecialData> SpecialSounds(10);

}  // namespace

// The id is used as it is, not lowercased as in BundledSprites::BundleName.
std::string BundledEnemyData::GetBundleName(const std::string& enemyId) { return "enemies_" + enemyId; }

Routine BundledEnemyData::LoadOrGetFromCache(std::string enemyId, std::function<void(const Figure&)> onSuccess) {
    return EnemyFigures.LoadOrGetFromCache(std::make_shared<BundledEnemyData>(std::move(enemyId)),
                                           [onSuccess](const auto& loaded) {
                                               if (onSuccess) onSuccess(loaded->Animation);
                                           });
}

bool BundledEnemyData::IsCached(const std::string& enemyId) { return EnemyFigures.Get(enemyId) != nullptr; }
void BundledEnemyData::ClearCache() { EnemyFigures.Clear(); }

// The picture is asked for by itself, so that it is decoded beside the frames.
Routine BundledEnemyData::LoadAssets(std::function<void()> onSuccess) {
    const auto picture = AssetBundlesManager::LoadAssetAsync(BundleName(), Id);
    // Both requests are made before the first wait, so they run side by side.
    const auto figure = AssetBundlesManager::LoadAssetAsync(BundleName(), "animation");
    co_yield picture;
    co_yield figure;
    // Only the figure decides about success; a failed picture does not stop the routine.
    if (figure->Failed) co_return;
    Animation = figure->GetAsset<engine::Template>();
    if (!Animation) Logging::LogWarning("Bundle request yielded no results for " + BundleName());
    if (onSuccess) onSuccess();
}

COMPONENT_FIELDS(BundledEnemy) = {FIELD(_enemyId)};

void BundledEnemy::OnEnabled() {
    // The figure becomes a child of the owner, so when the component is enabled again this test
    // keeps a second one from being added.
    if (Owner().ChildCount() > 0 || _enemyId.empty()) return;
    StartRoutine(BundledEnemyData::LoadOrGetFromCache(_enemyId, [this](const TemplateRef& figure) {
        if (figure) figure->Instantiate(&Owner());
    }));
}

// ---- specials ----

namespace {

// Gives the specials whose sounds are needed. For a special with a rotating property these are its
// actions, taken from the first such property; one that is unknown, has no properties or does not
// rotate stands for itself.
std::vector<std::string> SoundingSpecials(const std::string& specialId, const BattleConfiguration& battleConfig) {
    const auto* special = battleConfig.CharacterSpecials.TryGetValue(specialId);
    if (!special || !(*special)->HasProperty()) return {specialId};
    for (const std::string& id : *(*special)->PropertyIds) {
        const auto* rotation = dynamic_cast<const RotatingSpecialPropertyConfiguration*>(
            GLH::Resolve(id, battleConfig.SpecialProperties).get());
        if (rotation) return rotation->SpecialActionIds;
    }
    return {specialId};
}

// Takes the list by value so that it lives as long as the routine. The entries load one after the
// other, and an empty list ends at once.
Routine LoadSpecialSounds(std::vector<std::string> specialIds) {
    for (const std::string& id : specialIds) {
        Routine load = SpecialSounds.LoadOrGetFromCache(std::make_shared<BundledSpecialData>(id), {});
        co_yield std::move(load);
    }
}

}  // namespace

Routine BundledSpecialData::LoadOrGetFromCache(std::string specialId, const BattleConfiguration& battleConfig) {
    // This function is no coroutine, so the configuration is read right here and the returned
    // routine keeps no reference to it.
    return LoadSpecialSounds(SoundingSpecials(specialId, battleConfig));
}

Routine BundledSpecialData::LoadOrGetFromCache(const EnemyConfiguration& enemy,
                                               const BattleConfiguration& battleConfig) {
    // Only the first special of an enemy counts. Without any, the caller still gets a routine that
    // it can run, and it does nothing.
    return enemy.SpecialIds.empty() ? LoadSpecialSounds({})
                                    : LoadOrGetFromCache(enemy.SpecialIds.front(), battleConfig);
}

// Takes the id as it stands: without a configuration a rotating special is not resolved into its
// actions.
void BundledSpecialData::LoadAsync(const std::string& specialId) {
    if (!AssetBundlesManager::SpecialBundleExists(std::string(BundlePrefix) + specialId)) return;
    AssetBundlesManager::RunLoadRoutine(LoadSpecialSounds({specialId}));
}
void BundledSpecialData::ClearCache() { SpecialSounds.Clear(); }

Routine BundledSpecialData::LoadAssets(std::function<void()> onSuccess) {
    // For a special without a bundle this ends with _loaded still false and without calling
    // onSuccess.
    if (!AssetBundlesManager::SpecialBundleExists(BundleName())) co_return;
    std::vector<std::shared_ptr<LoadBundleAssetOperation>> loads;
    loads.push_back(AssetBundlesManager::LoadAssetAsync(BundleName(), Id + "_sound"));
    loads.push_back(AssetBundlesManager::LoadAssetAsync(BundleName(), Id + "_hit"));
    loads.push_back(AssetBundlesManager::LoadAssetAsync(BundleName(), Id + "_custom"));
    for (const auto& load : loads) {
        co_yield load;
        const auto group = load->GetAsset<ZorAudioGroup>();
        // A special need not have all three groups, so null is skipped. The test by name keeps a
        // group from being added again when the special is loaded anew after ClearCache, since
        // Unload leaves the groups with the player.
        if (group && !ZorAudio::ContainsGroup(group->Name())) ZorAudio::AddGroup(group);
    }
    // Set even when none of the three requests yielded a group.
    _loaded = true;
    if (onSuccess) onSuccess();
}

void RegisterArtTypes() {
    engine::ComponentType::Register<BundledEnemy>();
    engine::ComponentType::Register<LivingFigure>();
    engine::ComponentType::Register<LimbRider>();
    // The lambda is needed because LoadOrGetFromCache has a second, defaulted parameter, and
    // defaults are lost when a function is passed by pointer.
    AssetBundlesManager::AddCachedArt("heroes_",
                                      {&BundledHeroData::GetFromCache, &LowResHeroData::LoadOrGetFromCache,
                                       [](const std::string& id) { return BundledHeroData::LoadOrGetFromCache(id); }});
    AssetBundlesManager::AddCachedArt(
        "weapons_", {&BundledWeaponData::GetFromCache, &LowResWeaponData::LoadOrGetFromCache,
                     [](const std::string& id) { return BundledWeaponData::LoadOrGetFromCache(id); }});
}

}  // namespace morvik
