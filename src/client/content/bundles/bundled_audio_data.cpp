/*
 * Brings sound groups and playlists from their bundles into the audio system behind Player. Load()
 * waits for the bundle manager, leaves early if there is nothing to do, and otherwise runs
 * LoadAssets() on a temporary container, which registers the asset with Player. LoadAsync() hands
 * that routine to the manager for callers that cannot wait.
 */
#include "client/content/bundles/bundled_audio_data.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "core/support/string_utils.h"

namespace morvik {

bool BundledAudioData::IsAudioBundle(const std::string& bundleName) {
    // These prefixes must stay in step with those that GetBundleName() puts in front.
    return bundleName.starts_with("fx_") || bundleName.starts_with("music_");
}

std::string BundledAudioData::GetBundleName(const std::string& soundName, BundledAudioType type) {
    return (type == BundledAudioType::Music ? "music_" : "fx_") + StringUtils::ToLowerInvariant(soundName);
}

bool BundledAudioData::AlreadyLoaded(const std::string& id, BundledAudioType type) {
    return Player && Player->IsRegistered(id, type);
}

Routine BundledAudioData::Load(std::string id, BundledAudioType type, std::function<void()> onSuccess) {
    while (!AssetBundlesManager::IsReady()) co_yield NextFrame{};
    // Checked after the wait, so that a player set or muted in the meantime counts.
    if (id.empty() || !Player || Player->IsMuted(type)) co_return;
    if (AlreadyLoaded(id, type)) {
        if (onSuccess) onSuccess();
        co_return;
    }
    // Lives in this routine's frame, which lasts until LoadAssets() has ended.
    BundledAudioData data(id, type);
    co_yield data.LoadAssets(onSuccess);
}

void BundledAudioData::LoadAsync(std::string id, BundledAudioType type, std::function<void()> onSuccess) {
    AssetBundlesManager::RunLoadRoutine(Load(std::move(id), type, std::move(onSuccess)));
}

Routine BundledAudioData::LoadAssets(std::function<void()> onSuccess) {
    if (!AssetBundlesManager::SpecialBundleExists(BundleName())) co_return;
    const auto operation = AssetBundlesManager::LoadAssetAsync(BundleName(), Id);
    co_yield operation;
    // Asked again because another load of the same id may have registered it during the wait.
    if (!operation->Failed && Player && !AlreadyLoaded(Id, _type)) Player->Register(*operation, _type);
    if (onSuccess) onSuccess();
    _loaded = true;
}

void BundledAudioData::LoadAndPlaySoundGroup(const std::string& soundGroup) {
    LoadAsync(soundGroup, BundledAudioType::SoundEffect, [soundGroup] {
        // Playing one that is still missing would ask for it again, without end.
        if (AlreadyLoaded(soundGroup, BundledAudioType::SoundEffect)) Player->PlayUnlessItLoops(soundGroup);
    });
}

}  // namespace morvik
