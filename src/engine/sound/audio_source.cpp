/*
 * Turns the state of a source into voices for the mixer. Play() and SetPosition() only change
 * fields; OnLateFrame() then hands a Voice to the mixer, if there is one, and copies gain, pitch,
 * loop and pause to it on each frame. The position is counted here from the frame time and never
 * read back from the voice.
 */
#include "core/support/clock.h"
#include "engine/assets/assets.h"
#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/sound/mixer.h"

namespace morvik::engine {

COMPONENT_FIELDS(AudioSource) = {
    FIELD(Clip),
    FIELD(Loop),
    FIELD(_volume),
    FIELD(_pitch),
};

void AudioSource::Play() {
    if (!Clip || !IsActive()) return;
    if (_playing) SetPosition(0);
    _playing = true;
    _paused = false;
    _playingClip = Clip;
}

void AudioSource::Stop() {
    _playing = false;
    _paused = false;
    _position = 0;
    _playingClip = nullptr;
    ReleaseVoice();
}

float AudioSource::Position() const { return Clip ? static_cast<float>(_position / Clip->Rate()) : 0; }

void AudioSource::SetPosition(float seconds) {
    if (!Clip) return;
    // The last frame is the furthest: 5 s in a clip of 2 s at 44100 Hz gives 88199.
    _position =
        std::clamp(static_cast<double>(seconds) * Clip->Rate(), 0.0, static_cast<double>(Clip->FrameCount() - 1));
    ReleaseVoice();  // the next one begins there
}

void AudioSource::OnLateFrame() {
    if (!_playing) return;
    // Clip is public and may be changed or emptied during play. This has to come before the uses
    // of Clip below.
    if (Clip != _playingClip) {
        Stop();
        return;
    }
    if (!_voice) {
        if (Mixer* mixer = Mixer::Current()) {
            _voice = std::make_shared<Voice>();
            _voice->Clip = Clip;
            _voice->Samples = _samples = Clip->Samples();
            _voice->Position = _position;
            mixer->Start(_voice);
        }
    }
    if (_voice) {
        static const auto master = MixerGroup::Find("Master");
        _voice->Gain = _volume * (Group ? *Group : *master).Gain();
        _voice->Pitch = _pitch;
        _voice->Loop = Loop;
        _voice->Paused = _paused;
    }
    if (_paused) return;

    const auto frames = static_cast<double>(Clip->FrameCount());
    _position += Clock::Current().UnscaledDeltaTime() * std::max(_pitch, 0.0f) * static_cast<float>(Clip->Rate());
    if (_position < frames) return;
    if (Loop) {
        // What went past the end is kept: of 1000 frames, 1030 becomes 30.
        _position = std::fmod(_position, frames);
    } else {
        // Letting go before Stop() keeps ReleaseVoice() from marking the voice as stopped, which
        // would fade it early.
        _voice = nullptr;  // it plays its last samples by itself
        Stop();
    }
}

void AudioSource::OnAppPaused(bool paused) {
    if (_voice) _voice->Paused = paused || _paused;
}

void AudioSource::ReleaseVoice() {
    if (_voice) _voice->Stopped = true;
    _voice = nullptr;
}

void RegisterSoundTypes() {
    ComponentType::Register<AudioSource>();
    Assets::Register<AudioClip>(
        {"sound",
         {".wav", ".ogg"},
         [](const std::string&, std::string bytes) { return std::shared_ptr<Asset>(AudioClip::Decode(bytes)); },
         true});
}

}  // namespace morvik::engine
