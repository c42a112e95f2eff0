/*
 * Hands out what lies in asset bundles and keeps each bundle open as long as somebody uses it. A
 * load function makes an operation and Begin() lists it; OnFrame() then steps it until it is done.
 * The operation takes a counted request from LoadBundle() and gives it back through
 * FinalizeLoadAssetOperation(), which closes the bundle or keeps it for later. Everything depends
 * on the version table that OnStart() reads, since it decides which names exist and which file
 * stands for them.
 */
#include "client/content/bundles/asset_bundles_manager.h"

#include "client/content/bundles/art_reading.h"
#include "client/content/bundles/background_downloads_manager.h"
#include "client/content/bundles/bundled_audio_data.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/cached_pref.h"
#include "client/runtime/inject.h"
#include "client/session/server_settings.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "engine/assets/bundle.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "rules/configuration/client_config.h"

namespace morvik {

COMPONENT_FIELDS(AssetBundlesManager) = {
    INJECT(_configurationManager),
};

namespace {

// Set when the manager is created. Instance() dereferences it untested, so code that may run
// before that has to ask IsReady() first.
engine::Handle<AssetBundlesManager> TheBundlesManager;
CachedPrefInt DownloadOnDemandFailureCount("load_bundle_on_demand_failure_count", 0);
std::map<std::string, CachedBundleArt> CachedArtByPrefix;

// Throws when the file is absent, so that a caller can't mistake a missing list for an empty one.
JsonNode ReadPackagedJson(const std::string& name) {
    const std::optional<std::string> text = ReadFile(engine::Folders::Packaged() + "/" + name);
    if (!text) throw InputOutputException("The app has no " + name);
    return ParseJson(*text);
}

// The list is taken by value because the routine outlives the call that started it. The first
// failure ends it and the later bundles are not tried, so at most one of the two callbacks is
// called. An empty list counts as success.
Routine FetchBundles(std::vector<std::string> bundles, std::function<void()> onSuccess,
                     std::function<void()> onFailed) {
    for (const std::string& name : bundles) {
        const auto operation = AssetBundlesManager::LoadAssetAsync(name, "");
        co_yield operation;
        if (!operation->Failed) continue;
        if (onFailed) onFailed();
        co_return;
    }
    if (onSuccess) onSuccess();
}

bool ArtIsBeingRead = false;

Routine SetBundledSprite(BundledSpriteInfo info, engine::Handle<engine::Image> image, SpriteTest isStillRelevant,
                         SpriteAction onFinished) {
    // "heroes_x" gives the prefix "heroes_" and the id "x". Without an underscore, find() returns
    // npos and adding one wraps to 0, so the prefix is empty and the whole name is the id.
    const size_t idStart = info.BundleName.find('_') + 1;
    const std::string id = info.BundleName.substr(idStart);
    const auto art = CachedArtByPrefix.find(info.BundleName.substr(0, idStart));
    const bool hasCache = art != CachedArtByPrefix.end();
    auto sprite = hasCache ? art->second.GetFromCache(id, info.SpriteName) : nullptr;
    if (!hasCache) {
        const auto operation = AssetBundlesManager::LoadBundleSpriteAsync(info);
        co_yield operation;
        sprite = operation->GetAsset<engine::Sprite>();
    } else if (sprite) {
        isStillRelevant = nullptr;  // no time has passed
    } else {
        // The low-resolution twin fills the image while the real art loads. The image is tested
        // here and again after the waits, as it may be destroyed in any of those frames.
        if (image) image->SetSprite(art->second.GetLowRes(id, info.SpriteName));
        co_yield art->second.Load(id);
        co_yield NextFrame{};
        sprite = art->second.GetFromCache(id, info.SpriteName);
    }
    if (!image || !sprite) co_return;
    // The test guards only the image, which may have been given other content during the wait.
    // onFinished gets the sprite even when the test turned it down.
    if (!isStillRelevant || isStillRelevant(sprite)) image->SetSprite(sprite);
    if (onFinished) onFinished(sprite);
}

}  // namespace

void RegisterBundleTypes() {
    engine::ComponentType::Register<AssetBundlesManager>();
    engine::ComponentType::Register<BackgroundDownloadsManager>();
}

AssetBundlesManager& AssetBundlesManager::Instance() { return *TheBundlesManager; }

void AssetBundlesManager::OnCreated() {
    TheBundlesManager = this;
    ZorBehaviour::OnCreated();
}

void AssetBundlesManager::OnStart() {
    // The internal names must come first: the version table makes Ready() true, and from then on
    // LoadBundle() relies on them to choose between the app and the download address.
    LoadInternalBundlesList();
    LoadBundleVersionsData();
    _configurationUpdated =
        _configurationManager->OnConfigurationUpdated.Subscribe([this] { LoadBundleVersionsData(); });
}

// ---- which bundles there are ----

void AssetBundlesManager::LoadBundleVersionsData() {
    // Each update starts again from the packaged file, so overrides of an earlier configuration
    // don't linger. The member is replaced last, and a read that throws leaves the old table in
    // use.
    auto versions = JsonHandler::Read<BundleVersionsData>(ReadPackagedJson("BundleVersions.json"));
    if (const auto& overrides = _configurationManager->ClientConfiguration()->BundleOverrides)
        versions.ApplyOverrides(*overrides);
    _bundleVersionsData = std::move(versions);
}

void AssetBundlesManager::LoadInternalBundlesList() {
    const JsonNode names = ReadPackagedJson("InternalBundles.json");
    for (const JsonNode& name : names.Items()) _internalBundles.emplace(name.Str());
}

bool AssetBundlesManager::IsReady() { return TheBundlesManager && TheBundlesManager->Ready(); }

bool AssetBundlesManager::BundleExists(const std::string& bundleName) const {
    return Ready() && _bundleVersionsData->BundleNameToVersion.TryGetValue(bundleName);
}

bool AssetBundlesManager::SpecialBundleExists(const std::string& bundleName) {
    return IsReady() && Instance().BundleExists(bundleName);
}

// The cache is asked for the versioned file name: once the table gives a bundle another file name,
// a copy under the old one no longer counts.
bool AssetBundlesManager::IsBundleCached(const std::string& bundleName) const {
    return Ready() && !_internalBundles.contains(bundleName) &&
           engine::BundleCache::Holds(VersionedFileName(bundleName));
}

std::string AssetBundlesManager::VersionedFileName(const std::string& bundleName) const {
    if (!Ready())
        throw InvalidOperationException("Bundle " + bundleName + " is asked for before the versions are known");
    return _bundleVersionsData->GetVersionedFileName(bundleName);
}

std::string AssetBundlesManager::InternalBundlesPath() { return engine::Folders::Packaged() + "/InternalBundles/"; }

std::string AssetBundlesManager::BaseDownloadUrl() { return ServerSettings::Current().AssetHost + "/android"; }

// ---- loading ----

std::shared_ptr<LoadBundleAssetOperation> AssetBundlesManager::LoadAssetAsync(std::string bundleName,
                                                                              std::string assetName) {
    auto operation = std::make_shared<LoadBundleAssetOperation>(std::move(bundleName), std::move(assetName));
    Instance().Begin(operation);
    return operation;
}

std::shared_ptr<LoadBundleSpriteOperation> AssetBundlesManager::LoadBundleSpriteAsync(
    const BundledSpriteInfo& spriteInfo) {
    auto operation = std::make_shared<LoadBundleSpriteOperation>(spriteInfo);
    Instance().Begin(operation);
    return operation;
}

void AssetBundlesManager::Begin(std::shared_ptr<LoadBundleAssetOperation> operation) {
    // Taking the reference now, not in the next frame, keeps a bundle open whose last other user
    // gives it back in between.
    if (Ready()) operation->TakeBundleRequest(*this);  // else in its first step, which comes after the start
    ArtIsBeingRead |= !operation->DownloadOnly();
    _loadAssetOperationsInProgress.push_back(std::move(operation));
}

void AssetBundlesManager::OnFrame() {
    // A step may begin more of them.
    for (const auto& operation : std::vector(_loadAssetOperationsInProgress)) operation->Process(*this);
    // Operations begun during the steps are in this list but not in the copy, so they get their
    // first step in the next frame.
    std::erase_if(_loadAssetOperationsInProgress, [](const auto& operation) { return operation->IsDone(); });
    ArtIsBeingRead = !std::ranges::all_of(_loadAssetOperationsInProgress, &LoadBundleAssetOperation::DownloadOnly);
}

bool IsArtBeingRead() { return ArtIsBeingRead; }

AssetBundlesManager::Request AssetBundlesManager::LoadBundle(const std::string& bundleName) {
    // A kept bundle has no users. Its node moves back to the bundles in use, where AddReference()
    // below counts the new user, so a name is never in both maps.
    if (auto kept = _audioBundlesCache.extract(bundleName)) _loadingBundles.insert(std::move(kept));
    if (const auto open = _loadingBundles.find(bundleName); open != _loadingBundles.end()) {
        open->second->AddReference();
        return open->second;
    }
    const bool isInternal = _internalBundles.contains(bundleName);
    const std::string versioned = VersionedFileName(bundleName),
                      file = isInternal ? InternalBundlesFileName(versioned) : versioned;
    // An internal bundle never counts as cached and so lands in this branch too, which is why the
    // message chooses its words.
    if (!IsBundleCached(bundleName)) {
        Logging::LogInfo(
            (isInternal ? "AssetBundles: Reading bundle from the app: " : "AssetBundles: Downloading bundle: ") + file);
    } else if (_configurationManager->ClientConfiguration()->ExtraBundlesLogEnabled) {
        Logging::LogInfo("AssetBundles: Loading bundle from local cache: " + file);
    }
    const std::string base = isInternal ? InternalBundlesPath() : BundlesDownloadUrl();
    // The right side is evaluated first, so a constructor that throws leaves no null entry under
    // the name.
    return _loadingBundles[bundleName] = std::make_shared<LoadBundleRequest>(file, base, isInternal);
}

void AssetBundlesManager::FinalizeLoadAssetOperation(const std::string& bundleName, Request request, bool failed) {
    if (failed) {
        // Each operation that shared the request reports for itself: three waiting for one failed
        // bundle raise the count by three.
        SetFailedDownloads(FailedDownloads() + 1);
        DownloadOnDemandFailure.Fire(FailedDownloads(), false);
        // Without this the next attempt could find the same unusable copy in the cache.
        engine::BundleCache::RemoveAll(VersionedFileName(bundleName));
    }
    if (request->Disposed()) return;  // by a reconnect; the name may stand for a newer request by now
    request->ReleaseReference();
    if (request->HasActiveReferences()) return;
    // These stay open without a user, and the next LoadBundle() takes them up again. A failed
    // request is never kept, so asking again makes a new one.
    if (!failed && (BundledAudioData::IsAudioBundle(bundleName) || bundleName.starts_with("specials_"))) {
        _audioBundlesCache[bundleName] = request;
    } else {
        request->Dispose();
    }
    _loadingBundles.erase(bundleName);
}

void AssetBundlesManager::OnReconnect() {
    // The map is emptied before anything is disposed. Operations still waiting see Disposed() in
    // their next step and fail, while those already reading an asset go on. Bundles kept without a
    // user are not touched.
    for (const auto& [name, request] : std::exchange(_loadingBundles, {})) request->Dispose();
}

std::shared_ptr<engine::Bundle> AssetBundlesManager::LoadInternalBundle(const std::string& bundleName) {
    return engine::Bundle::OpenIfThere(InternalBundlesPath() +
                                       InternalBundlesFileName(Instance().VersionedFileName(bundleName)));
}

void AssetBundlesManager::PrepareBundlesAndPerformAction(std::vector<std::string>& bundles,
                                                         std::function<void()> onSuccess,
                                                         std::function<void()> onFailed) {
    // This changes the caller's own list. Internal bundles are never cached, so they remain and
    // are opened from the app. When nothing remains, onSuccess is still called.
    std::erase_if(bundles, [](const std::string& name) {
        return !Instance().BundleExists(name) || Instance().IsBundleCached(name);
    });
    RunLoadRoutine(FetchBundles(bundles, std::move(onSuccess), std::move(onFailed)));
}

void AssetBundlesManager::SetBundledSpriteAsync(BundledSpriteInfo spriteInfo, engine::Handle<engine::Image> image,
                                                SpriteTest isStillRelevant, SpriteAction onFinished) {
    RunLoadRoutine(SetBundledSprite(std::move(spriteInfo), image, std::move(isStillRelevant), std::move(onFinished)));
}

void AssetBundlesManager::AddCachedArt(const std::string& bundlePrefix, CachedBundleArt art) {
    // The prefix must include its underscore, as SetBundledSprite() looks it up that way. A second
    // call for the same prefix replaces the first.
    CachedArtByPrefix[bundlePrefix] = std::move(art);
}

void AssetBundlesManager::RunLoadRoutine(Routine routine) { Instance().StartRoutine(std::move(routine)); }

int32_t AssetBundlesManager::FailedDownloads() { return DownloadOnDemandFailureCount.Value(); }

void AssetBundlesManager::SetFailedDownloads(int32_t count) { DownloadOnDemandFailureCount.SetValue(count); }

}  // namespace morvik
