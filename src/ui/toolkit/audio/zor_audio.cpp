/*
 * Keeps one live player for sound effects and music, which the static functions reach through a
 * shared handle. An effect goes from PlaySound to the group manager, which lends a voice or gives
 * none. Music goes from ChangePlaylist to ChangeTo, which exchanges the roles of two music
 * players, starts the new clip on one and fades the other out, while PlayNextClip keeps the list
 * going. The two volumes are static, so they may be set before a player exists, and OnCreated
 * writes them to the channels.
 */
#include "ui/toolkit/audio/zor_audio.h"

#include <array>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/bundles/bundle_operations.h"
#include "client/content/bundles/bundled_audio_data.h"
#include "client/runtime/engine_tools.h"
#include "core/collections/indexed_dictionary.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/audio/audio_voices.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(ZorAudio) = {FIELD(_crossFadeTime)};

Event<std::string> ZorAudio::OnSoundGroupMissing;

namespace {

// Set first thing in OnCreated. The static functions that accept a missing player test it through
// IsAlive before they call Instance, which dereferences it unchecked.
engine::Handle<ZorAudio> AudioPlayer;

// Takes what the bundles bring.
class BundleListener : public BundledAudioPlayer {
    bool IsMuted(BundledAudioType type) const override {
        return type == BundledAudioType::Music ? ZorAudio::MusicMuted() : ZorAudio::SfxMuted();
    }
    bool IsRegistered(const std::string& id, BundledAudioType type) const override {
        return type == BundledAudioType::Music ? ZorAudio::ContainsPlaylist(id) : ZorAudio::ContainsGroup(id);
    }
    // An asset that does not come out as the expected type is passed over, so nothing null is
    // registered.
    void Register(const LoadBundleAssetOperation& loaded, BundledAudioType type) override {
        if (type == BundledAudioType::Music) {
            if (auto playlist = loaded.GetAsset<ZorAudioPlaylist>()) ZorAudio::AddPlaylist(std::move(playlist));
        } else if (auto group = loaded.GetAsset<ZorAudioGroup>()) {
            ZorAudio::AddGroup(std::move(group));
        }
    }
    // Nobody holds the result of a late sound, so nobody would stop a loop.
    void PlayUnlessItLoops(const std::string& soundGroup) override {
        // One looping variation is enough to keep the whole group silent, because it is not known
        // here which variation PlaySound would get.
        for (const ZorAudioResource& variation : ZorAudio::GetAllVariationsOfGroup(soundGroup)) {
            if (variation.LoopClip) return;
        }
        ZorAudio::PlaySound(soundGroup);
    }
};

// Runs when OnSoundGroupMissing fires. The group is reported as missing only once the bundle
// manager is ready and knows no such bundle, but loading is asked for in either case.
void FetchGroup(const std::string& group) {
    const std::string bundle = BundledAudioData::GetBundleName(group, BundledAudioType::SoundEffect);
    if (AssetBundlesManager::IsReady() && !AssetBundlesManager::SpecialBundleExists(bundle)) {
        engine::Assets::Missing.Fire(engine::Assets::KindOf<engine::AudioClip>(), group);
    }
    BundledAudioData::LoadAndPlaySoundGroup(group);
}

struct MusicPlayer {
    VolumeMixer Channel;
    ZorPlaylistSource Source;
};

}  // namespace

// Current and Swap point into Players of the same object, so a State must not be copied or moved.
// The component holds it by pointer and it stays where it was made.
struct ZorAudio::State {
    std::array<std::shared_ptr<engine::MixerGroup>, 5> Channels;
    std::optional<AudioGroupManager> Groups;

    IndexedDictionary<std::string, std::shared_ptr<ZorAudioPlaylist>> Playlists;
    // It is also remembered while music is muted, so that SetMusicVolume knows what to start when
    // the volume rises above 0.
    std::shared_ptr<ZorAudioPlaylist> CurrentPlaylist;  // asked for last, heard or not
    MusicPlayer Players[2] = {{VolumeMixer::PlaylistCurrent, {}}, {VolumeMixer::PlaylistSwap, {}}};
    MusicPlayer* Current = &Players[0];
    MusicPlayer* Swap = &Players[1];
    std::shared_ptr<Task> CurrentPlaylistTask, ChangePlaylistTask;

    BundleListener Bundles;
    Subscription MissingGroups, ButtonSounds;
};

// Constructor and destructor are defined here, where State is complete, because the unique_ptr to
// it cannot be destroyed in the header.
ZorAudio::ZorAudio() = default;
ZorAudio::~ZorAudio() = default;

bool ZorAudio::IsAlive() { return static_cast<bool>(AudioPlayer); }
ZorAudio& ZorAudio::Instance() { return *AudioPlayer; }

void ZorAudio::OnCreated() {
    using engine::MixerGroup;
    using enum VolumeMixer;
    AudioPlayer = this;
    _state = std::make_unique<State>();
    // The order must be that of VolumeMixer, whose values are the indexes in GetMixerGroup. The
    // array is filled before the sources and groups are made, since they ask for their channels at
    // once.
    _state->Channels = {MixerGroup::Find("Master"), MixerGroup::Add("Groups"), MixerGroup::Add("PlaylistMain"),
                        MixerGroup::Add("PlaylistCurrent", "PlaylistMain"),
                        MixerGroup::Add("PlaylistSwap", "PlaylistMain")};
    _state->Current->Source.Source =
        AudioGroupManager::MakeSource("PlaylistSourceMain", Owner(), GetMixerGroup(PlaylistCurrent));
    _state->Swap->Source.Source =
        AudioGroupManager::MakeSource("PlaylistSourceSwap", Owner(), GetMixerGroup(PlaylistSwap));
    _state->Groups.emplace(*this, GetMixerGroup(Groups));

    SetMixerVolume(Master, 1);
    SetMixerVolume(PlaylistCurrent, 1);
    // The first ChangeTo exchanges the players, so the first music sounds on this channel and can
    // rise from silence.
    SetMixerVolume(PlaylistSwap, 0);
    WriteVolumes();

    BundledAudioData::Player = &_state->Bundles;
    _state->MissingGroups = OnSoundGroupMissing.Subscribe(&FetchGroup);
    _state->ButtonSounds =
        CustomButton::SoundRequested.Subscribe([](const std::string& group, float delay) { PlaySound(group, delay); });
}

// The tasks are killed while the state still exists, because their steps and callbacks use it.
void ZorAudio::OnDestroyed() {
    _state->Groups->StopAll();
    for (const auto& task : {_state->ChangePlaylistTask, _state->CurrentPlaylistTask}) {
        if (task) task->Kill();
    }
    _state->MissingGroups.Cancel();
    _state->ButtonSounds.Cancel();
    // If another player has already put its own listener here, that listener and IsReady belong to
    // it and are left alone.
    if (BundledAudioData::Player != &_state->Bundles) return;
    BundledAudioData::Player = nullptr;
    IsReady = false;
}

// ---- effects ----

ZorPlayResult ZorAudio::PlaySound(const std::string& group, float delaySoundTime, std::optional<float> loopSoundTime,
                                  std::optional<float> pitch, const std::string& variationName) {
    if (!IsAlive() || !IsReady || SfxMuted()) return AudioGroupManager::Aborted();
    AudioGroupManager& groups = *Instance()._state->Groups;
    ZorGroupSource* voice = groups.GetSource(group, variationName);
    return voice ? groups.Play(*voice, delaySoundTime, loopSoundTime, pitch) : AudioGroupManager::Aborted();
}

void ZorAudio::StopAllOfGroup(const std::string& group) {
    if (IsAlive()) Instance()._state->Groups->StopAllOfManagedGroup(group);
}

void ZorAudio::AddGroup(std::shared_ptr<ZorAudioGroup> group) {
    Instance()._state->Groups->AddManagedGroup(std::move(group));
}

std::shared_ptr<ZorAudioGroup> ZorAudio::RemoveGroup(const std::string& group) {
    return IsAlive() ? Instance()._state->Groups->RemoveManagedGroup(group) : nullptr;
}

bool ZorAudio::ContainsGroup(const std::string& group) {
    return IsAlive() && Instance()._state->Groups->GetGroup(group);
}

std::vector<ZorAudioResource> ZorAudio::GetAllVariationsOfGroup(const std::string& group) {
    // This test covers both a missing player and an unregistered group, so the next line can
    // dereference both. The caller gets a copy of the variations.
    if (!ContainsGroup(group)) return {};
    return Instance()._state->Groups->GetGroup(group)->Asset->Variations;
}

void ZorAudio::SetGroupVolume(const std::string& group, float volume) {
    if (IsAlive()) Instance()._state->Groups->SetManagedGroupVolume(group, volume);
}

// ---- music ----

void ZorAudio::AddPlaylist(std::shared_ptr<ZorAudioPlaylist> playlist) {
    // The name is copied first, because in a single call the pointer might be moved from before
    // Name() is read.
    const std::string name = playlist->Name();
    Instance()._state->Playlists.Add(name, std::move(playlist));
}

bool ZorAudio::ContainsPlaylist(const std::string& playlistName) {
    return IsAlive() && Instance().GetPlaylist(playlistName);
}

std::shared_ptr<ZorAudioPlaylist> ZorAudio::GetPlaylist(const std::string& playlist) const {
    const auto* found = _state->Playlists.TryGetValue(playlist);
    return found ? *found : nullptr;
}

void ZorAudio::ChangePlaylist(const std::string& playlist) {
    if (!IsAlive()) return;
    ZorAudio& self = Instance();
    const std::shared_ptr<ZorAudioPlaylist> next = self.GetPlaylist(playlist);
    // The wish is stored even when muted, and asking again for the same playlist does not restart
    // it.
    if (std::exchange(self._state->CurrentPlaylist, next) != next && !MusicMuted()) self.ChangeTo(next);
}

// The earlier change must end before the players are exchanged, since its finalizer stops the
// player that is about to be used again. Say A is fading out on player 0 while B plays on player
// 1, and C is asked for: A is stopped, C starts on player 0, and B fades out on player 1.
void ZorAudio::ChangeTo(std::shared_ptr<ZorAudioPlaylist> playlist) {
    if (_state->ChangePlaylistTask) _state->ChangePlaylistTask->Kill();
    if (_state->CurrentPlaylistTask) _state->CurrentPlaylistTask->Kill();  // its clip sounds on, to be faded out
    std::swap(_state->Current, _state->Swap);
    // PlayNextClip uses Current, so this has to follow the exchange. Without a playlist nothing
    // starts and the old music just fades.
    if (playlist) {
        playlist->Reset();
        PlayNextClip(playlist);
    }
    _state->ChangePlaylistTask = BehaviourExtension::StartTask(*this, CrossFade(std::move(playlist)));
    // The pointer is captured now, because after the next exchange Swap names the other player.
    _state->ChangePlaylistTask->AddFinalizer([old = _state->Swap] { old->Source.Stop(); });
}

// Both fades are part of the change, so that the next change ends them.
Routine ZorAudio::CrossFade(std::shared_ptr<ZorAudioPlaylist> playlist) {
    const VolumeMixer out = _state->Swap->Channel, in = _state->Current->Channel;
    // Starts from the present level, not from 1, so a fade that was cut short goes on without a
    // jump: from 0.6, half the time gives 0.3.
    const float from = GetMixerVolume(out);
    const bool fadeIn = playlist && playlist->FadeInFirstSong;
    return Task::GenericTween(_crossFadeTime, [=, this](float phase) {
        SetMixerVolume(out, from * (1 - phase));
        if (playlist) SetMixerVolume(in, fadeIn ? phase : 1);
    });
}

// Each clip's end calls this again, and the callback shares ownership of the playlist between
// clips. The stored task is replaced each time, so ChangeTo kills the one that would start the
// next clip. An empty playlist ends the chain with a warning.
void ZorAudio::PlayNextClip(const std::shared_ptr<ZorAudioPlaylist>& playlist) {
    ZorPlaylistSource& player = _state->Current->Source;
    player.Resource = playlist->NextClip();
    if (!player.Resource) return Logging::LogWarning("Playing empty playlist.");
    _state->CurrentPlaylistTask =
        BehaviourExtension::StartTask(*this, player.PlayResource([this, playlist] { PlayNextClip(playlist); }));
}

// ---- volumes ----

bool ZorAudio::SfxMuted() { return UiMath::Approximately(_groupsVolume, 0); }
bool ZorAudio::MusicMuted() { return UiMath::Approximately(_playlistVolume, 0); }

// The value is kept even without a player. At 0 new sounds are aborted, while those already
// playing go on in a silent channel.
void ZorAudio::SetSfxVolume(float volume) {
    _groupsVolume = volume;
    if (IsAlive()) Instance().SetMixerVolume(VolumeMixer::Groups, volume);
}

// The old state is read before the volume is overwritten, because only crossing 0 changes the
// music. From 0.8 to 0.3 just the level moves; down to 0 ends the playlist, and up from 0 starts
// the remembered one at its first clip.
void ZorAudio::SetMusicVolume(float volume) {
    const bool wasMuted = MusicMuted();
    _playlistVolume = volume;
    if (!IsAlive()) return;
    ZorAudio& self = Instance();
    self.SetMixerVolume(VolumeMixer::PlaylistMain, volume);
    if (wasMuted != MusicMuted()) self.ChangeTo(wasMuted ? self._state->CurrentPlaylist : nullptr);
}

// Leaves the two cross-fade channels alone, so a change of focus does not disturb a running fade.
void ZorAudio::WriteVolumes() {
    SetMixerVolume(VolumeMixer::Groups, _groupsVolume);
    SetMixerVolume(VolumeMixer::PlaylistMain, _playlistVolume);
}

const std::shared_ptr<engine::MixerGroup>& ZorAudio::GetMixerGroup(VolumeMixer mixer) const {
    return _state->Channels.at(static_cast<size_t>(mixer));
}

// By the natural logarithm: half the volume is 14 dB less, as a slider is expected to feel.
void ZorAudio::SetMixerVolume(VolumeMixer mixer, float volume) {
    constexpr float Silent = engine::MixerGroup::Silent;
    // The test keeps 0 and negative volumes from the logarithm. A volume of 1 gives 0 dB and 0.5
    // gives about -13.9.
    GetMixerGroup(mixer)->SetLevel(volume > 0 ? std::clamp(20 * std::log(volume), Silent, 20.0f) : Silent);
}

// The inverse of SetMixerVolume: -13.9 dB gives about 0.5. A volume that was clamped there reads
// back as the limit.
float ZorAudio::GetMixerVolume(VolumeMixer mixer) const { return std::exp(GetMixerGroup(mixer)->Level() / 20); }

// The starting volume is read once, before the tween. `done` runs from a timer of the same
// duration, not from the tween itself.
void ZorAudio::FadeVolume(VolumeMixer mixer, float duration, float targetVolume, std::function<void()> done) {
    const float from = GetMixerVolume(mixer);
    BehaviourExtension::StartTask(*this, Task::GenericTween(duration, [=, this](float phase) {
        SetMixerVolume(mixer, Lerp(from, targetVolume, phase));
    }));
    if (done) BehaviourExtension::ExecuteDelayedAction(*this, duration, std::move(done));
}

void ZorAudio::FadeVolume(const std::string& group, float duration, float targetVolume, std::function<void()> done) {
    const float from = _state->Groups->GetManagedGroupVolume(group);
    // Each step looks the group up by name, so one that is removed during the fade is simply no
    // longer changed.
    BehaviourExtension::StartTask(*this, Task::GenericTween(duration, [=](float phase) {
        SetGroupVolume(group, Lerp(from, targetVolume, phase));
    }));
    if (done) BehaviourExtension::ExecuteDelayedAction(*this, duration, std::move(done));
}

}  // namespace morvik
