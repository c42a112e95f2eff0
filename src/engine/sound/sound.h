#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/scene/component.h"

namespace morvik::engine {

class World;

// What is heard of a clip: samples of all channels side by side, -AudioClip::Loudest to AudioClip::Loudest.
class ClipSamples {
public:
    // Runs on a thread of its own, and ends early when nobody wants the samples any more.
    using Decoder = std::function<void(std::span<int16_t> samples, const std::stop_token& unwanted)>;
    explicit ClipSamples(std::vector<int16_t> samples) : _samples(std::move(samples)), _ready(true) {}
    ClipSamples(size_t count, const Decoder& decode);

    bool Ready() const { return _ready; }
    const std::vector<int16_t>& All() const {  // waits until they are there
        _ready.wait(false);
        return _samples;
    }

private:
    std::vector<int16_t> _samples;
    std::atomic<bool> _ready;
    std::jthread _decoder;  // last: it uses all above
};

// A sound. What comes encoded takes its full size only while somebody holds its samples.
class AudioClip : public Asset {
public:
    static constexpr float Loudest = 32767;
    AudioClip(std::vector<int16_t> samples, int32_t channels, int32_t rate);
    AudioClip(size_t sampleCount, int32_t channels, int32_t rate, ClipSamples::Decoder decode);
    static std::shared_ptr<AudioClip> Decode(std::string_view bytes);  // WAV or Ogg Vorbis; throws with what is wrong

    float Length() const;  // seconds
    int32_t Channels() const { return _channels; }
    int32_t Rate() const { return _rate; }
    int64_t FrameCount() const { return static_cast<int64_t>(_sampleCount) / _channels; }
    std::shared_ptr<const ClipSamples> Samples() const;  // the main thread's

private:
    size_t _sampleCount;
    int32_t _channels;
    int32_t _rate;
    ClipSamples::Decoder _decode;
    std::shared_ptr<const ClipSamples> _samples;        // of what was never encoded
    mutable std::weak_ptr<const ClipSamples> _decoded;  // while somebody holds them
};

// A group of the mixer's tree, with a level in decibels that works on all below it: -80 (silent) to 20.
class MixerGroup {
public:
    static constexpr float Silent = -80;

    static std::shared_ptr<MixerGroup> Find(std::string_view name);  // "Master" is the root; an unknown name is none
    // The group of that name, made when there is none yet.
    static std::shared_ptr<MixerGroup> Add(std::string_view name, std::string_view parent = "Master");

    const std::string& Name() const { return _name; }
    float Level() const { return _level; }
    void SetLevel(float decibels);
    float Gain() const;  // as a factor, with all groups above

    MixerGroup(std::string name, std::shared_ptr<MixerGroup> parent)
        : _name(std::move(name)), _parent(std::move(parent)) {}

private:
    std::string _name;
    std::shared_ptr<MixerGroup> _parent;
    float _level = 0;
};

struct Voice;

// Plays one clip while its object is active. The play position advances with the frames, at the pitch's speed, whether
// or not there is a device, so that every sound ends. Another clip ends the sound.
class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> Clip;
    std::shared_ptr<MixerGroup> Group;  // none: "Master"
    bool Loop = false;

    void Play();  // from the position that was set, or from the start when it plays already
    void Stop();
    void Pause() { _paused = true; }
    void Resume() { _paused = false; }
    bool Playing() const { return _playing && !_paused; }
    float Volume() const { return _volume; }
    void SetVolume(float volume) { _volume = volume; }
    float Pitch() const { return _pitch; }
    void SetPitch(float pitch) { _pitch = pitch; }
    float Position() const;  // seconds; 0 once it has ended
    void SetPosition(float seconds);

    void OnLateFrame() override;
    void OnAppPaused(bool paused) override;

protected:
    void OnDisabled() override { Stop(); }

private:
    void ReleaseVoice();

    float _volume = 1;
    float _pitch = 1;
    double _position = 0;  // in frames of the clip
    bool _playing = false;
    bool _paused = false;
    std::shared_ptr<AudioClip> _playingClip;
    std::shared_ptr<const ClipSamples> _samples;  // of the clip that was heard last: it may be played again
    std::shared_ptr<Voice> _voice;                // while somebody listens

    COMPONENT(AudioSource, Component)
};

// Where the sum of all sources goes. Without any output nothing is mixed.
class SoundDevice {
public:
    enum class Output { Silent, Speakers, File };
    static constexpr int32_t Rate = 44100;

    // Speakers that cannot be had are a line in the log, and silence. A WAV file gets what each frame of the present
    // world sounds like, however fast the frames run.
    static void Open(Output output, const std::string& file = {});
    static void Follow(World& world);  // one that takes the present one's place
    static void Rest(bool resting);    // lets the speakers go while the app is in the background
    static void Close();               // finishes the file
};

}  // namespace morvik::engine
