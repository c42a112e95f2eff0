/*
 * Loads the pictures behind battles and summons and keeps recent ones in one cache per kind.
 * Asynchronous calls go through the cache, which runs LoadAssets() on a new container unless a
 * loaded one is there; the fields are filled only after success, so Loaded() tells the cache
 * whether to keep the entry. Battles can also be read at once from an internal bundle, and summons
 * show a low-resolution sprite while they wait.
 */
#include "client/content/bundles/bundled_backgrounds.h"

#include "client/content/bundles/low_res_data.h"
#include "core/support/string_utils.h"
#include "engine/assets/bundle.h"
#include "engine/drawing/image.h"

namespace morvik {

// ---- battles ----

BundledDataCache<BundledBackgroundData> BundledBackgroundData::Cache(2);

std::string BundledBackgroundData::BundleName() const {
    return "battlebackgrounds_" + StringUtils::ToLowerInvariant(Id);
}

std::string BundledBackgroundData::KnownOrPlain(const std::string& id) {
    // Until the manager is ready the id cannot be checked, so it passes unchanged.
    const bool isUnknown = AssetBundlesManager::IsReady() &&
                           !AssetBundlesManager::SpecialBundleExists(BundledBackgroundData(id).BundleName());
    return isUnknown ? "city" : id;
}

void BundledBackgroundData::GetAsync(const std::string& id, std::function<void(const Data&)> onSuccess) {
    AssetBundlesManager::RunLoadRoutine(
        Cache.LoadOrGetFromCache(std::make_shared<BundledBackgroundData>(KnownOrPlain(id)), std::move(onSuccess)));
}

Routine BundledBackgroundData::LoadOrGetFromCache(const std::string& id) {
    // This is a plain function that returns the cache's routine: the id is copied into the
    // container before it returns, so the caller's string need not outlive the call.
    return Cache.LoadOrGetFromCache(std::make_shared<BundledBackgroundData>(KnownOrPlain(id)), {});
}

BundledBackgroundData::Data BundledBackgroundData::Get(const std::string& wantedId) {
    const std::string id = KnownOrPlain(wantedId);
    // Finds loaded containers only, so one that an asynchronous load is still filling is not
    // returned half empty.
    if (Data cached = Cache.Get(id)) return cached;
    const Data data = std::make_shared<BundledBackgroundData>(id);
    const std::shared_ptr<engine::Bundle> bundle = AssetBundlesManager::LoadInternalBundle(data->BundleName());
    if (!bundle) return nullptr;
    // Sprite names keep the case of the id while the bundle name is lowered: "Harbor" means
    // "Harbor_Ground" in "battlebackgrounds_harbor".
    data->Ground = bundle->Load<engine::Sprite>(id + "_Ground");
    data->Skyline = bundle->Load<engine::Sprite>(id + "_Skyline");
    data->SkylineTop = bundle->Load<engine::Sprite>(id + "_SkylineTop");
    Cache.AddData(data);
    return data;
}

Routine BundledBackgroundData::LoadAssets(std::function<void()> onSuccess) {
    const auto load = [this](const char* part) {
        return AssetBundlesManager::LoadBundleSpriteAsync({BundleName(), Id, Id + part});
    };
    // All three are requested before the first wait, so that no part has to wait for another to be
    // requested.
    const auto ground = load("_Ground"), skyline = load("_Skyline"), skylineTop = load("_SkylineTop");
    co_yield ground;
    co_yield skyline;
    co_yield skylineTop;
    // All or nothing: one failed part leaves every field empty, and the cache then drops the entry
    // so that a later call can try again.
    if (ground->Failed || skyline->Failed || skylineTop->Failed) co_return;
    Ground = ground->GetAsset<engine::Sprite>();
    Skyline = skyline->GetAsset<engine::Sprite>();
    SkylineTop = skylineTop->GetAsset<engine::Sprite>();
    if (onSuccess) onSuccess();
}

// ---- summons ----

BundledDataCache<BundledSummonBackgroundData> BundledSummonBackgroundData::Cache(3);

namespace {

// The parameters are taken by value because the routine can outlast the call that made it.
Routine SetSummonBackground(std::string id, engine::Handle<engine::Image> image, SpriteTest isStillRelevant,
                            std::function<void()> onFinished, bool pinEntry) {
    using Background = BundledSummonBackgroundData;
    if (image) image->SetSprite(LowResSummonBackgroundData::LoadOrGetFromCache(id, id));
    const auto data = std::make_shared<Background>(id);
    std::shared_ptr<engine::Sprite> sprite;
    // The sprite must come from the container passed in: if the cache already holds a loaded one,
    // `data` is never filled. The shared pointer also keeps the sprite alive if the cache unloads
    // its entry.
    const std::function<void(const std::shared_ptr<Background>&)> keep = [&](const auto& loaded) {
        sprite = loaded->Sprite;
    };
    co_yield Background::Cache.LoadOrGetFromCache(data, keep);
    if (pinEntry) Background::Cache.PinEntry(id);
    // The image may have gone during the wait, so it is tested again; the sprite is empty after a
    // failed load.
    if (!image || !sprite) co_return;
    // An empty test counts as relevant. A test that says no only keeps the sprite off the image;
    // `onFinished` still runs.
    if (!isStillRelevant || isStillRelevant(sprite)) image->SetSprite(sprite);
    if (onFinished) onFinished();
}

}  // namespace

void BundledSummonBackgroundData::SetAsync(const std::string& id, engine::Handle<engine::Image> image,
                                           SpriteTest isStillRelevant, std::function<void()> onFinished,
                                           bool pinEntry) {
    // On a hit nothing is awaited, so neither the low-resolution sprite nor the relevance test is
    // needed.
    const auto cached = Cache.Get(id);
    if (!cached) {
        return AssetBundlesManager::RunLoadRoutine(
            SetSummonBackground(id, image, std::move(isStillRelevant), std::move(onFinished), pinEntry));
    }
    if (pinEntry) Cache.PinEntry(id);
    if (!image) return;
    image->SetSprite(cached->Sprite);
    if (onFinished) onFinished();
}

Routine BundledSummonBackgroundData::LoadAssets(std::function<void()> onSuccess) {
    // The summon's only sprite is named by the id itself, with no suffix.
    const BundledSpriteInfo info{BundleName(), Id, Id};
    const auto operation = AssetBundlesManager::LoadBundleSpriteAsync(info);
    co_yield operation;
    if (operation->Failed) co_return;
    Sprite = operation->GetAsset<engine::Sprite>();
    if (onSuccess) onSuccess();
}

}  // namespace morvik
