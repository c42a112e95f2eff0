#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/sound/sound.h"
#include "ui/toolkit/audio/zor_audio_assets.h"
#include "ui/toolkit/audio/zor_play_result.h"

// The insides of the audio player.

namespace morvik {

// A resource on an audio source.
class ZorPlayableSource {
public:
    virtual ~ZorPlayableSource() = default;

    engine::Handle<engine::AudioSource> Source;  // none while a voice is free
    const ZorAudioResource* Resource = nullptr;

    virtual float Volume() const = 0;
    virtual void SetVolume(float volume) = 0;
    virtual void Stop() = 0;

    // From its start to its end, in real time. A looping clip goes on for `loopSoundTime`, or until it is stopped. The
    // source outlives the routine.
    Routine PlayResource(std::function<void()> onClipEnded, std::optional<float> loopSoundTime = {},
                         std::optional<float> pitch = {});
    Routine FadeVolume(float duration, float targetVolume);

private:
    Routine WaitForClipTime(float time);
};

// One of the two music players.
class ZorPlaylistSource : public ZorPlayableSource {
public:
    float Volume() const override { return Source->Volume(); }
    void SetVolume(float volume) override { Source->SetVolume(volume); }
    void Stop() override;
};

class ManagedGroup;

// A voice of one variation of a group.
class ZorGroupSource : public ZorPlayableSource {
public:
    ManagedGroup* Group = nullptr;
    ZorPlayResult Result;  // while it plays

    float Volume() const override { return _baseVolume; }
    void SetVolume(float volume) override;
    void Stop() override { ZorAudioUtils::Stop(ZorPlayResult(Result)); }

private:
    float _baseVolume = 0;
};

// A registered group with its voices, which are the most that it plays at once.
class ManagedGroup {
public:
    explicit ManagedGroup(std::shared_ptr<ZorAudioGroup> group);
    ManagedGroup(const ManagedGroup&) = delete;

    const std::shared_ptr<ZorAudioGroup> Asset;

    ZorGroupSource* NextSource(const std::string& variationName);  // none when all that fit are in use
    void FreeResource(ZorGroupSource& source);
    void StopAll();
    float GroupVolume() const { return _volume; }
    void SetGroupVolume(float volume);

private:
    float _volume;
    std::vector<ZorGroupSource> _voices;
    std::vector<ZorGroupSource*> _queuedSources;  // the first is used first
    std::vector<ZorGroupSource*> _activeSources;
};

// The registered groups, and the audio sources that their voices borrow. Names that are not registered do nothing.
class AudioGroupManager {
public:
    static constexpr int32_t InitialSourceSize = 12;

    // The sources are made below the player, and sounds are its tasks.
    AudioGroupManager(engine::Component& player, std::shared_ptr<engine::MixerGroup> mixerGroup);

    void AddManagedGroup(std::shared_ptr<ZorAudioGroup> group);
    std::shared_ptr<ZorAudioGroup> RemoveManagedGroup(const std::string& group);
    ManagedGroup* GetGroup(const std::string& group);
    void StopAllOfManagedGroup(const std::string& group);
    void StopAll();
    void SetManagedGroupVolume(const std::string& group, float volume);
    float GetManagedGroupVolume(const std::string& group);

    ZorGroupSource* GetSource(const std::string& group, const std::string& variationName);  // or none
    // The voice returns to its group when the sound ends or is stopped.
    ZorPlayResult Play(ZorGroupSource& source, float delay, std::optional<float> loopSoundTime,
                       std::optional<float> pitch);
    static ZorPlayResult Aborted();

    static engine::AudioSource& MakeSource(const std::string& name, engine::Object& parent,
                                           std::shared_ptr<engine::MixerGroup> output);

private:
    class SuccessfulPlayResult;

    void AddPooledSource();
    void ReturnToPool(ZorGroupSource& source);

    engine::Component& _player;
    std::shared_ptr<engine::MixerGroup> _mixerGroup;
    std::map<std::string, ManagedGroup> _groupDictionary;
    std::vector<engine::Handle<engine::AudioSource>> _freeSources;
    int32_t _totalSources = 0;
};

}  // namespace morvik
