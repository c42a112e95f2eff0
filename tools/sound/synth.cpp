// synth SOURCE OUTPUT   plays each SOURCE/NAME.sound into OUTPUT/NAME.wav, music into NAME.ogg

#include <sndfile.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <iostream>
#include <memory>
#include <numbers>
#include <stdexcept>
#include <thread>

#include "tools/sound/recipe.h"

namespace morvik::sound {
namespace {

namespace fs = std::filesystem;

constexpr double Pi = std::numbers::pi;
constexpr double LoudestPeak = 0.87;  // -1.2 dB

// Smooths the jump of a saw or square wave, which would sound harsh otherwise.
double JumpCorrection(double phase, double step) {
    // The first sample step after the jump: the result climbs from -1 to 0. In the last step
    // before the jump, below, it climbs from 0 to 1. Subtracted from a saw, which leaps from 1 to
    // -1, this brings both sides to 0 at the jump.
    if (phase < step) {
        double t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step) {
        double t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

// Splits a signal into a lower and an upper part. Each Step builds on what the previous one left
// in _band and _low, so every signal needs its own Filter and has to pass through it sample by
// sample, in order.
class Filter {
public:
    // Resonance 0 gives a damping of 2, without a peak at the cutoff; 1 gives 0.1, which rings
    // strongly.
    explicit Filter(double resonance) : _damping(2 - 1.9 * resonance) {}

    // `frequency` is a share of the sample rate. Returns the lower part of the signal; the upper one is in High.
    double Step(double input, double frequency) {
        // The tangent is worked out only when the cutoff moves. It has a pole at half the sample
        // rate, and the limit of 0.45 keeps away from it.
        if (frequency != _frequency) {
            _frequency = frequency;
            _gain = std::tan(Pi * std::min(frequency, 0.45));
        }
        High = (input - (_damping + _gain) * _band - _low) / (1 + _gain * (_damping + _gain));
        double band = _band + _gain * High, low = _low + _gain * band;
        _band = band + _gain * High;
        _low = low + _gain * band;
        return low;
    }

    // Belongs to the latest Step and is overwritten by the next.
    double High = 0;

private:
    double _damping;
    double _frequency = 0;
    double _gain = 0;
    double _band = 0;
    double _low = 0;
};

// Rises from 0 to 1 along half a cosine, then falls towards sustain. As exp(-6.9) is about 0.001,
// a thousandth of the way is left when decay seconds have passed. After `held` a straight line to
// 0 is multiplied in: halfway through the release half the level remains. An attack of 0 is never
// divided by, because no time is below 0.
double Envelope(const Voice& voice, double time, double held) {
    double level = time < voice.attack
                       ? 0.5 - 0.5 * std::cos(Pi * time / voice.attack)
                       : voice.sustain + (1 - voice.sustain) * std::exp(-6.9 * (time - voice.attack) / voice.decay);
    if (time > held) level *= std::max(0.0, 1 - (time - held) / voice.release);
    return level;
}

// Adds one note to the mix and lengthens both channels when needed; what is already there stays.
// The pan comes from the caller, not from the voice, so that detuned copies can be set apart. The
// seed must not be 0.
void Play(const PlayedNote& note, double detuneCents, double pan, uint32_t seed, int rate, Channels& mix) {
    const Voice& voice = *note.Instrument;
    // A voice that dies away by itself rings on when its note is over.
    double held = voice.sustain > 0 ? std::max(note.Held, voice.attack) : voice.attack + voice.decay;
    // Comes before the sizes are worked out, so that a huge length never reaches resize. In this
    // negated form the test refuses NaN as well.
    if (!(note.Start + held < 600)) throw std::runtime_error("a sound of more than ten minutes");
    size_t start = static_cast<size_t>(note.Start * rate);
    size_t count = static_cast<size_t>((held + voice.release) * rate);
    if (mix.Left.size() < start + count) {
        mix.Left.resize(start + count);
        mix.Right.resize(start + count);
    }
    // The squares of both factors add up to 1, so a sound keeps its power wherever it stands: -1
    // gives 1 and 0, the middle gives 0.707 twice.
    double left = std::cos((pan + 1) * Pi / 4), right = std::sin((pan + 1) * Pi / 4);
    Filter lowpass(voice.resonance), highpass(0);
    double phase = 0, bend = 0;
    bool steady = voice.slide == 0 && voice.vibrato == 0;
    // The part of a wave that passes in one sample: 441 Hz at a rate of 44100 gives 0.01.
    double step = note.Pitch * std::exp2(detuneCents / 1200) / rate;
    for (size_t i = 0; i < count; ++i) {
        double time = double(i) / rate;
        double envelope = Envelope(voice, time, held);
        if (!steady) {
            // The slide grows evenly and then stays: -12 semitones in 0.1 s are -6 after 0.05 s.
            // Detune is in cents, a hundred to the semitone.
            double semitones = detuneCents / 100 + voice.slide * std::min(1.0, time / voice.slidetime) +
                               voice.vibrato * std::sin(2 * Pi * 5.2 * time);
            step = note.Pitch * std::exp2(semitones / 12) / rate;
        }
        double value = 0;
        switch (voice.wave) {
            // The envelope also scales the bending, so the tone becomes purer as it dies away.
            case Sine: value = std::sin(2 * Pi * phase + voice.fm * envelope * std::sin(2 * Pi * bend)); break;
            case Triangle: value = 1 - 4 * std::abs(phase - 0.5); break;
            case Saw: value = 2 * phase - 1 - JumpCorrection(phase, step); break;
            case Square: {
                // A square wave jumps twice, up at phase 0 and down at 0.5. Shifting the phase by
                // half a wave puts the second jump at 0, where JumpCorrection expects it; its sign
                // is turned because this jump goes down.
                double half = phase < 0.5 ? phase + 0.5 : phase - 0.5;
                value = (phase < 0.5 ? 1 : -1) + JumpCorrection(phase, step) - JumpCorrection(half, step);
                break;
            }
            case Noise:
                // A xorshift generator: from 0 it would give 0 for ever, hence the seed | 1 of the
                // callers. The division brings the number between -1 and 1.
                seed ^= seed << 13;
                seed ^= seed >> 17;
                seed ^= seed << 5;
                value = seed / 2147483648.0 - 1;
                break;
        }
        phase += step;
        phase -= std::floor(phase);
        bend += step * voice.ratio;
        bend -= std::floor(bend);

        auto swept = [&](const Sweep& sweep) {
            if (sweep.From == sweep.To) return sweep.From / rate;
            // Moves by equal ratios, not equal steps: 4000>400 is at 4000 * 0.1^0.5 = 1265 Hz
            // after half the decay, and stays at 400 once the decay is over.
            return sweep.From * std::pow(sweep.To / sweep.From, std::min(1.0, time / voice.decay)) / rate;
        };
        if (voice.lowpass.From > 0) value = lowpass.Step(value, swept(voice.lowpass));
        if (voice.highpass.From > 0) {
            highpass.Step(value, swept(voice.highpass));
            value = highpass.High;
        }
        value *= envelope * note.Gain;
        mix.Left[start + i] += static_cast<float>(value * left);
        mix.Right[start + i] += static_cast<float>(value * right);
    }
}

// The voice's level is applied here because PlayRecorded leaves it out. Filters stay at the From
// of their sweep.
void AddRecorded(const std::vector<PlayedNote>& notes, int rate, Channels& mix) {
    const Voice& voice = *notes[0].Instrument;
    const Channels sound = PlayRecorded(notes, rate);
    mix.Left.resize(std::max(mix.Left.size(), sound.Left.size()));
    mix.Right.resize(mix.Left.size());
    const auto add = [&](const std::vector<float>& from, std::vector<float>& to, double gain) {
        // New filters for each call, so nothing of the left channel rings on in the right one.
        Filter lowpass(0), highpass(0);
        for (size_t i = 0; i < from.size(); ++i) {
            double value = from[i];
            if (voice.lowpass.From > 0) value = lowpass.Step(value, voice.lowpass.From / rate);
            if (voice.highpass.From > 0) {
                highpass.Step(value, voice.highpass.From / rate);
                value = highpass.High;
            }
            to[i] += static_cast<float>(value * gain * FromDecibels(voice.level));
        }
    };
    add(sound.Left, mix.Left, std::cos((voice.pan + 1) * Pi / 4));
    add(sound.Right, mix.Right, std::sin((voice.pan + 1) * Pi / 4));
}

// Synthesized notes go straight into the mix. Recorded ones are gathered by voice first, since
// PlayRecorded takes all notes of a voice in one go.
void Play(const Recipe& recipe, Channels& mix) {
    uint32_t seed = 1;
    std::map<const Voice*, std::vector<PlayedNote>> recorded;
    for (const PlayedNote& note : recipe.Notes) {
        if (!note.Instrument->recorded.empty()) {
            recorded[note.Instrument].push_back(note);
            continue;
        }
        // Each synthesized note gets its own noise, yet the fixed start makes a recipe sound the
        // same in every run.
        seed = seed * 1664525 + 1013904223;
        double detune = note.Instrument->detune, pan = note.Instrument->pan;
        if (detune == 0) {
            Play(note, 0, pan, seed | 1, recipe.Rate, mix);
        } else {
            PlayedNote half = note;
            // Two copies at 0.7 have about the power of one note, as 2 * 0.49 = 0.98. A detune of
            // 10 puts them at -5 and +5 cents, half a step of pan to either side.
            half.Gain *= 0.7;
            Play(half, -detune / 2, std::max(-1.0, pan - 0.5), seed | 1, recipe.Rate, mix);
            Play(half, detune / 2, std::min(1.0, pan + 0.5), seed | 1, recipe.Rate, mix);
        }
    }
    // By name: the sum depends on the order, and addresses differ from run to run.
    for (const auto& [name, voice] : recipe.Voices) {
        if (const auto notes = recorded.find(&voice); notes != recorded.end())
            AddRecorded(notes->second, recipe.Rate, mix);
    }
}

// Parallel echoes of different lengths, then two that smear them: a small warm room.
void AddReverb(std::vector<float>& signal, const Recipe& recipe, double spread) {
    // The echoes gather here and the signal stays dry until the last line, so each of the parallel
    // echoes hears the same input.
    std::vector<float> wet(signal.size());
    for (double seconds : {0.0297, 0.0371, 0.0411, 0.0437, 0.0533, 0.0617}) {
        size_t delay = static_cast<size_t>((seconds + spread) * recipe.Rate);
        // Chosen so that the trips made within EchoSeconds multiply to 0.001, or -60 dB. For 1.5 s
        // and a delay of 0.0297 s one trip keeps 0.87.
        double feedback = std::pow(0.001, seconds / recipe.EchoSeconds), damped = 0;
        std::vector<float> line(delay);
        for (size_t i = 0; i < signal.size(); ++i) {
            // The slot still holds what was written `delay` samples ago; it has to be read before
            // it is overwritten below.
            float& slot = line[i % delay];
            wet[i] += slot / 6;
            // A simple lowpass inside the loop: high tones lose more on every trip and die away
            // sooner.
            damped += 0.55 * (slot - damped);
            slot = static_cast<float>(signal[i] + feedback * damped);
        }
    }
    // Two all-pass filters in a row: they spread the echoes in time and leave the balance of the
    // frequencies alone.
    for (double seconds : {0.005, 0.0017}) {
        size_t delay = static_cast<size_t>((seconds + spread) * recipe.Rate);
        std::vector<float> line(delay);
        for (size_t i = 0; i < wet.size(); ++i) {
            float delayed = line[i % delay];
            line[i % delay] = wet[i] + 0.6f * delayed;
            wet[i] = delayed - 0.6f * line[i % delay];
        }
    }
    for (size_t i = 0; i < signal.size(); ++i) signal[i] += static_cast<float>(recipe.Echo * 2) * wet[i];
}

// The power of the loudest 0.4 s (for so long the ear adds up) or of a whole loop, as a phone's speaker gives it.
double Power(const Channels& sound, int rate, double loopSeconds) {
    const size_t window = static_cast<size_t>(std::max(0.4, loopSeconds) * rate);
    Filter left(0), right(0);
    // Running totals with a leading 0, so the sum over a window is one subtraction. A sound
    // shorter than the window is still divided by all of it below: 0.1 s counts with a quarter of
    // its power.
    std::vector<double> sums = {0};
    for (size_t i = 0; i < sound.Left.size(); ++i) {
        left.Step(sound.Left[i], 300.0 / rate);
        right.Step(sound.Right[i], 300.0 / rate);
        sums.push_back(sums.back() + (left.High * left.High + right.High * right.High));
    }
    double loudest = 0;
    for (size_t i = 0; i < sums.size(); ++i) {
        loudest = std::max(loudest, sums[std::min(i + window, sums.size() - 1)] - sums[i]);
    }
    return loudest / window;
}

void Level(Channels& sound, const Recipe& recipe) {
    double power = Power(sound, recipe.Rate, recipe.LoopSeconds), peak = 0;
    for (const auto* channel : {&sound.Left, &sound.Right}) {
        for (float value : *channel) peak = std::max(peak, double(std::abs(value)));
    }
    // Silence has no gain to find, and the next step would divide by 0.
    if (peak == 0) return;
    // Single peaks may be rounded off by up to 4 dB; a sound that would need more stays quieter.
    double gain = std::min(FromDecibels(recipe.Loudness) / std::sqrt(power), FromDecibels(4) * LoudestPeak / peak);
    // Up to the knee a sample is only scaled. Above it tanh bends the curve towards LoudestPeak:
    // 1.0 comes out as 0.82. The slope is 1 at the knee, so the curve has no corner.
    constexpr double knee = 0.5;
    for (auto* channel : {&sound.Left, &sound.Right}) {
        for (float& value : *channel) {
            double loud = std::abs(value * gain);
            if (loud > knee) loud = knee + (LoudestPeak - knee) * std::tanh((loud - knee) / (LoudestPeak - knee));
            value = static_cast<float>(std::copysign(loud, value));
        }
    }
}

Channels Render(const Recipe& recipe) {
    Channels sound;
    size_t loop = static_cast<size_t>(std::lround(recipe.LoopSeconds * recipe.Rate));
    Play(recipe, sound);
    if (loop > 0) {  // once more: the second round has what still rings of the first in it
        for (auto* channel : {&sound.Left, &sound.Right}) {
            // Adds from a copy: in place, a sound longer than the loop would pick up samples that
            // had already been added.
            const std::vector<float> first = *channel;
            channel->resize(first.size() + loop);
            for (size_t i = 0; i < first.size(); ++i) (*channel)[i + loop] += first[i];
        }
    }
    size_t length = sound.Left.size() + static_cast<size_t>(recipe.Echo > 0 ? recipe.EchoSeconds * recipe.Rate : 0);
    for (auto* channel : {&sound.Left, &sound.Right}) {
        // A loop is cut to two rounds exactly. The echo runs over both before the first is erased,
        // so the round that is kept begins with the echo of its own end.
        channel->resize(loop ? 2 * loop : length);
        if (recipe.Echo > 0) AddReverb(*channel, recipe, channel == &sound.Right && recipe.Stereo ? 0.0007 : 0);
        if (loop) channel->erase(channel->begin(), channel->begin() + loop);
    }
    Level(sound, recipe);
    if (loop) return sound;

    // Runs after Level, so the threshold applies to the final loudness. Loops have returned above,
    // as a fade would break their seam.
    size_t end = sound.Left.size();  // the part that nobody hears is cut off, and the rest fades to silence
    while (end > 1 && std::max(std::abs(sound.Left[end - 1]), std::abs(sound.Right[end - 1])) < 0.0015) --end;
    // A fiftieth of a second, 882 frames at 44100, or the whole sound when it is shorter.
    size_t fade = std::min<size_t>(end, recipe.Rate / 50);
    for (auto* channel : {&sound.Left, &sound.Right}) {
        channel->resize(end);
        for (size_t i = 0; i < fade; ++i) (*channel)[end - 1 - i] *= static_cast<float>(i) / fade;
    }
    return sound;
}

// Music as Ogg Vorbis, a fifteenth of the size; all else as WAV.
void Write(const Channels& sound, const Recipe& recipe, const fs::path& file) {
    const bool packed = file.extension() == ".ogg";
    SF_INFO info{};
    info.samplerate = recipe.Rate;
    info.channels = recipe.Stereo ? 2 : 1;
    info.format = packed ? SF_FORMAT_OGG | SF_FORMAT_VORBIS : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> output(sf_open(file.c_str(), SFM_WRITE, &info), sf_close);
    double quality = 0.4;
    sf_command(output.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    for (size_t start = 0; start < sound.Left.size(); start += 4096) {
        std::vector<float> part;
        for (size_t i = start; i < std::min(start + 4096, sound.Left.size()); ++i) {
            if (recipe.Stereo) part.insert(part.end(), {sound.Left[i], sound.Right[i]});
            if (!recipe.Stereo) part.push_back((sound.Left[i] + sound.Right[i]) / 2);
        }
        // Counts single values, not frames: 4096 stereo frames are 8192.
        const auto count = static_cast<sf_count_t>(part.size());
        if (sf_write_float(output.get(), part.data(), count) != count)
            throw std::runtime_error("cannot write " + file.string());
    }
}

int RenderAll(const fs::path& source, const fs::path& output) {
    std::vector<fs::path> files;
    const auto waveOf = [&](const fs::path& file) {
        const bool music = file.filename().string().starts_with("music");
        return output / file.lexically_relative(source).replace_extension(music ? ".ogg" : ".wav");
    };
    for (const auto& entry : fs::recursive_directory_iterator(source)) {
        if (entry.path().extension() != ".sound") continue;
        const fs::path wave = waveOf(entry.path());
        // The program's own file counts as a source too, so a new build renders everything again.
        const auto changed = std::max(entry.last_write_time(), fs::last_write_time("/proc/self/exe"));
        if (fs::exists(wave) && fs::last_write_time(wave) > changed) continue;
        fs::create_directories(wave.parent_path());
        files.push_back(entry.path());
    }
    // The directory gives its entries in no fixed order; sorted, the problems always print in the
    // same one.
    std::sort(files.begin(), files.end());
    fs::create_directories(output);
    // One text for each file, so the threads write without a lock.
    std::vector<std::string> problems(files.size());
    {
        // The threads are joined when this block ends, before the problems are read. `next` is
        // declared first so that it outlives them.
        std::atomic<size_t> next = 0;
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) {
            threads.emplace_back([&] {
                // The atomic increment hands each file to one thread only.
                for (size_t number; (number = next++) < files.size();) {
                    try {
                        Recipe recipe;
                        if (!ReadRecipe(files[number], recipe, problems[number])) continue;
                        Write(Render(recipe), recipe, waveOf(files[number]));
                    } catch (const std::exception& exception) {
                        problems[number] += files[number].string() + ":1: " + exception.what() + "\n";
                    }
                }
            });
        }
    }
    bool good = true;
    for (const std::string& problem : problems) {
        std::cerr << problem;
        good = good && problem.empty();
    }
    return good ? 0 : 1;
}

}  // namespace
}  // namespace morvik::sound

int main(int count, char** values) {
    if (count != 3) {
        std::cerr << "usage: synth SOURCE OUTPUT\n";
        return 2;
    }
    try {
        return morvik::sound::RenderAll(values[1], values[2]);
    } catch (const std::exception& exception) {
        std::cerr << exception.what() << '\n';
        return 1;
    }
}
