/*
 * Sums voices into stereo floats. Start() only queues a voice under the lock; Mix() takes the
 * queue over first, and from then on works on _voices without the lock. It then finds the twins,
 * adds the voices whose samples are there, drops those that have ended and bends the sum towards
 * the limit.
 */
#include "engine/sound/mixer.h"

#include <algorithm>

namespace morvik::engine {

namespace {

constexpr float GainStep = 1 / AudioClip::Loudest / (0.004f * SoundDevice::Rate);  // from silent to full in 4 ms

// Adds the voice; false when it has ended.
bool Add(Voice& voice, std::span<float> output) {
    const AudioClip& clip = *voice.Clip;
    const int16_t* samples = voice.Samples->All().data();
    const auto frames = static_cast<double>(clip.FrameCount());
    const int32_t channels = clip.Channels();
    const int32_t right = channels > 1 ? 1 : 0;
    const bool loop = voice.Loop;
    const bool stopped = voice.Stopped;
    // Frames of the clip per frame of output: a clip at 22050 Hz and pitch 1 moves by 0.5.
    const double step = std::max(0.0, static_cast<double>(voice.Pitch)) * clip.Rate() / SoundDevice::Rate;
    const float gain = stopped || voice.Paused || voice.Hushed ? 0 : voice.Gain.load() / AudioClip::Loudest;
    // Below 0 means not heard yet. A voice from the start of its clip has its full gain at once;
    // one from further on fades in, as its first sample may be far from zero.
    if (voice.PresentGain < 0) voice.PresentGain = voice.Position > 0 ? 0 : gain;

    for (size_t i = 0; i < output.size(); i += 2) {
        // A stopped or paused voice fades to 0 before it returns: a stopped one ends, a paused one
        // keeps its position. A hushed one runs on in silence and stays in step with its twin.
        if (voice.PresentGain != gain) {
            voice.PresentGain += std::clamp(gain - voice.PresentGain, -GainStep, GainStep);
        } else if (gain == 0 && (stopped || voice.Paused)) {
            return !stopped;
        }
        if (voice.Position >= frames) {
            if (!loop) return false;
            voice.Position = std::fmod(voice.Position, frames);
        }
        // Between two frames of the clip, in a straight line.
        const auto at = static_cast<int64_t>(voice.Position);
        const auto share = static_cast<float>(voice.Position - static_cast<double>(at));
        const int16_t* first = samples + at * channels;
        // After the last frame a loop blends into the first one; otherwise the last is held.
        const int16_t* second = at + 1 < clip.FrameCount() ? first + channels : loop ? samples : first;
        const auto between = [&](int32_t channel) {
            return static_cast<float>(first[channel]) + static_cast<float>(second[channel] - first[channel]) * share;
        };
        output[i] += voice.PresentGain * between(0);
        output[i + 1] += voice.PresentGain * between(right);
        voice.Position += step;
    }
    return true;
}

// Many sounds at once bend softly towards the limit in place of breaking at it.
float Limit(float sample) {
    constexpr float knee = 0.8f;
    const float size = std::abs(sample);
    if (size <= knee) return sample;
    // The curve stays within 1: a sample of 1.0 becomes about 0.95.
    return std::copysign(knee + (1 - knee) * std::tanh((size - knee) / (1 - knee)), sample);
}

}  // namespace

void Mixer::Start(std::shared_ptr<Voice> voice) {
    const std::lock_guard lock(_lock);
    _started.push_back(std::move(voice));
}

// Copies of a clip that run in step add up to one that is far too loud: the loudest is heard for all.
void Mixer::HushTwins() {
    for (auto voice = _voices.begin(); voice != _voices.end(); ++voice) {
        const Voice& one = **voice;
        // Of equally loud twins the earliest wins, so that they cannot all silence each other.
        const auto drowns = [&one](const auto& other, bool isEarlier) {
            return other->Clip == one.Clip && other->Position == one.Position && other->Pitch == one.Pitch &&
                   !other->Stopped && !other->Paused &&
                   (other->Gain > one.Gain || (isEarlier && other->Gain == one.Gain));
        };
        (*voice)->Hushed =
            std::any_of(_voices.begin(), voice, [&](const auto& other) { return drowns(other, true); }) ||
            std::any_of(voice + 1, _voices.end(), [&](const auto& other) { return drowns(other, false); });
    }
}

void Mixer::Mix(std::span<float> output) {
    {
        const std::lock_guard lock(_lock);
        _voices.insert(_voices.end(), _started.begin(), _started.end());
        _started.clear();
    }
    std::fill(output.begin(), output.end(), 0.0f);
    HushTwins();
    std::erase_if(_voices, [&](const auto& voice) {
        // A voice that waits here keeps its position. With WaitsForClips, Add() blocks until the
        // samples are decoded.
        if (!WaitsForClips && !voice->Samples->Ready()) return voice->Stopped.load();
        return !Add(*voice, output);
    });
    for (float& sample : output) sample = Limit(sample);
}

}  // namespace morvik::engine
