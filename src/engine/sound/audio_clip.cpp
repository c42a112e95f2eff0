#include <SDL.h>
#include <stb/stb_vorbis.h>

#include "core/support/errors.h"
#include "engine/sound/sound.h"

namespace morvik::engine {

namespace {

std::shared_ptr<AudioClip> DecodeOgg(std::string_view bytes) {
    int error = 0;
    const std::unique_ptr<stb_vorbis, decltype(&stb_vorbis_close)> file(
        stb_vorbis_open_memory(reinterpret_cast<const uint8_t*>(bytes.data()), static_cast<int>(bytes.size()), &error,
                               nullptr),
        stb_vorbis_close);
    if (!file) throw FormatException("Wrong Ogg Vorbis data (" + std::to_string(error) + ")");
    const stb_vorbis_info info = stb_vorbis_get_info(file.get());
    std::vector<float> samples;
    std::array<float, 16384> part;
    while (const int frames =
               stb_vorbis_get_samples_float_interleaved(file.get(), info.channels, part.data(), part.size())) {
        samples.insert(samples.end(), part.begin(), part.begin() + frames * info.channels);
    }
    return std::make_shared<AudioClip>(std::move(samples), info.channels, static_cast<int32_t>(info.sample_rate));
}

std::shared_ptr<AudioClip> DecodeWav(std::string_view bytes) {
    SDL_AudioSpec spec{};
    uint8_t* data = nullptr;
    uint32_t length = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, &spec, &data, &length)) {
        throw FormatException(SDL_GetError());
    }
    const std::unique_ptr<uint8_t, decltype(&SDL_FreeWAV)> owner(data, SDL_FreeWAV);
    SDL_AudioCVT conversion{};
    SDL_BuildAudioCVT(&conversion, spec.format, spec.channels, spec.freq, AUDIO_F32SYS, spec.channels, spec.freq);
    std::vector<float> samples(length * static_cast<size_t>(conversion.len_mult) / sizeof(float) + 1);
    std::memcpy(samples.data(), data, length);
    conversion.buf = reinterpret_cast<uint8_t*>(samples.data());
    conversion.len = conversion.len_cvt = static_cast<int>(length);
    if (conversion.needed) SDL_ConvertAudio(&conversion);
    samples.resize(static_cast<size_t>(conversion.len_cvt) / sizeof(float));
    return std::make_shared<AudioClip>(std::move(samples), spec.channels, spec.freq);
}

}  // namespace

AudioClip::AudioClip(std::vector<float> samples, int32_t channels, int32_t rate)
    : _samples(std::move(samples)), _channels(channels), _rate(rate) {
    if (channels < 1 || rate < 1 || _samples.size() < static_cast<size_t>(channels))
        throw FormatException("An empty sound");
}

std::shared_ptr<AudioClip> AudioClip::Decode(std::string_view bytes) {
    return bytes.starts_with("OggS") ? DecodeOgg(bytes) : DecodeWav(bytes);
}

float AudioClip::Length() const { return static_cast<float>(FrameCount()) / static_cast<float>(_rate); }

}  // namespace morvik::engine
