#pragma once

#include "client/content/bundles/bundled_data.h"
#include "core/json/enum_names.h"

namespace morvik {

class LoadBundleAssetOperation;

MORVIK_ENUM(BundledAudioType, SoundEffect, Music)

// What loading needs of the audio system, which lies a floor above: a SoundEffect is a group there, Music a playlist.
class BundledAudioPlayer {
public:
    virtual ~BundledAudioPlayer() = default;
    virtual bool IsMuted(BundledAudioType type) const = 0;
    virtual bool IsRegistered(const std::string& id, BundledAudioType type) const = 0;
    virtual void Register(const LoadBundleAssetOperation& loaded,
                          BundledAudioType type) = 0;  // its asset, if it has one
    virtual void PlayUnlessItLoops(const std::string& soundGroup) = 0;
};

// A sound group or a playlist from its bundle. There is no cache: the audio system keeps what it is given.
class BundledAudioData : public BundledData {
public:
    BundledAudioData(std::string id, BundledAudioType type) : BundledData(std::move(id)), _type(type) {}

    static inline BundledAudioPlayer* Player = nullptr;  // without one, all is as if muted

    // `onSuccess` is called after a failed load too, but not while the type is muted or when there is no such bundle.
    static Routine Load(std::string id, BundledAudioType type, std::function<void()> onSuccess = {});
    static void LoadAsync(std::string id, BundledAudioType type, std::function<void()> onSuccess = {});
    static bool AlreadyLoaded(const std::string& id, BundledAudioType type);
    static void LoadAndPlaySoundGroup(const std::string& soundGroup);  // for one that the audio system misses

    static bool IsAudioBundle(const std::string& bundleName);
    static std::string GetBundleName(const std::string& soundName, BundledAudioType type);

    std::string BundleName() const override { return GetBundleName(Id, _type); }
    bool Loaded() const override { return _loaded; }
    Routine LoadAssets(std::function<void()> onSuccess) override;
    void Unload() override {}

private:
    BundledAudioType _type;
    bool _loaded = false;
};

}  // namespace morvik
