#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "ui/toolkit/audio/zor_play_result.h"

namespace morvik {

class ZorAudioGroup;
class ZorAudioPlaylist;
struct ZorAudioResource;
namespace engine {
class MixerGroup;
}

// The channels. Groups and PlaylistMain carry the player's two volumes; music cross-fades between the last two.
MORVIK_ENUM(VolumeMixer, Master, Groups, PlaylistMain, PlaylistCurrent, PlaylistSwap)

// The one player of sounds and music: ZorAudio::PlaySound("ui_tap"). A group that is not registered is fetched from
// its bundle and sounds a moment later. Where no player exists, sounds are aborted and changes of music do nothing.
class ZorAudio : public ZorBehaviour {
public:
    ZorAudio();
    ~ZorAudio() override;

    static inline bool IsReady = false;  // effects are aborted until the common ones are loaded
    static Event<std::string> OnSoundGroupMissing;
    static bool IsAlive();
    static ZorAudio& Instance();

    // ---- effects ----
    // Never none. `loopSoundTime` limits a looping variation; `pitch` replaces the variation's own.
    static ZorPlayResult PlaySound(const std::string& group, float delaySoundTime = 0,
                                   std::optional<float> loopSoundTime = {}, std::optional<float> pitch = {},
                                   const std::string& variationName = {});
    static void StopAllOfGroup(const std::string& group);
    static void AddGroup(std::shared_ptr<ZorAudioGroup> group);                   // fails when its name is taken
    static std::shared_ptr<ZorAudioGroup> RemoveGroup(const std::string& group);  // or none
    static bool ContainsGroup(const std::string& group);
    static std::vector<ZorAudioResource> GetAllVariationsOfGroup(const std::string& group);
    static void SetGroupVolume(const std::string& group, float volume);

    // ---- music ----
    static void ChangePlaylist(const std::string& playlist);  // an unknown or empty name fades the music out
    static void AddPlaylist(std::shared_ptr<ZorAudioPlaylist> playlist);  // fails when its name is taken
    static bool ContainsPlaylist(const std::string& playlistName);
    std::shared_ptr<ZorAudioPlaylist> GetPlaylist(const std::string& playlist) const;  // or none

    // ---- volumes: 0 (muted) to 1 ----
    static float SfxVolume() { return _groupsVolume; }
    static void SetSfxVolume(float volume);
    static float MusicVolume() { return _playlistVolume; }
    static void SetMusicVolume(float volume);
    static bool SfxMuted();
    static bool MusicMuted();

    void SetMixerVolume(VolumeMixer mixer, float volume);
    float GetMixerVolume(VolumeMixer mixer) const;
    const std::shared_ptr<engine::MixerGroup>& GetMixerGroup(VolumeMixer mixer) const;
    void FadeVolume(VolumeMixer mixer, float duration, float targetVolume, std::function<void()> done = {});
    void FadeVolume(const std::string& group, float duration, float targetVolume, std::function<void()> done = {});

    void OnAppFocused(bool) override { WriteVolumes(); }

protected:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    struct State;

    void WriteVolumes();
    void ChangeTo(std::shared_ptr<ZorAudioPlaylist> playlist);
    Routine CrossFade(std::shared_ptr<ZorAudioPlaylist> playlist);
    void PlayNextClip(const std::shared_ptr<ZorAudioPlaylist>& playlist);

    static inline float _groupsVolume = 1;
    static inline float _playlistVolume = 1;
    float _crossFadeTime = 1;
    std::unique_ptr<State> _state;

    COMPONENT(ZorAudio, ZorBehaviour)
};

}  // namespace morvik
