#include <SDL.h>
#include <stb/stb_vorbis.h>

#include "core/support/errors.h"
#include "engine/sound/sound.h"

namespace morvik::engine {

namespace {

// Music takes tens of milliseconds a minute: it is decoded on a thread of its own, and is heard when that is done.
std::shared_ptr<AudioClip> DecodeOgg(std::string_view bytes) {
    int error = 0;
    const auto data = std::make_shared<const std::string>(bytes);  // read from until all is decoded
    const std::shared_ptr<stb_vorbis> file(stb_vorbis_open_memory(reinterpret_cast<const uint8_t*>(data->data()),
                                                                  static_cast<int>(data->size()), &error, nullptr),
                                           stb_vorbis_close);
    if (!file) throw FormatException("Wrong Ogg Vorbis data (" + std::to_string(error) + ")");
    const stb_vorbis_info info = stb_vorbis_get_info(file.get());
    const size_t length = stb_vorbis_stream_length_in_samples(file.get()) * static_cast<size_t>(info.channels);
    return std::make_shared<AudioClip>(
        std::vector<int16_t>(length), info.channels, static_cast<int32_t>(info.sample_rate),
        [data, file, channels = info.channels](std::vector<int16_t>& samples) {
            for (size_t done = 0; done < samples.size();) {
                const int frames = stb_vorbis_get_samples_short_interleaved(file.get(), channels, samples.data() + done,
                                                                            static_cast<int>(samples.size() - done));
                if (frames == 0) break;
                done += static_cast<size_t>(frames) * static_cast<size_t>(channels);
            }
        });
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
    SDL_BuildAudioCVT(&conversion, spec.format, spec.channels, spec.freq, AUDIO_S16SYS, spec.channels, spec.freq);
    std::vector<int16_t> samples(length * static_cast<size_t>(conversion.len_mult) / sizeof(int16_t) + 1);
    std::memcpy(samples.data(), data, length);
    conversion.buf = reinterpret_cast<uint8_t*>(samples.data());
    conversion.len = conversion.len_cvt = static_cast<int>(length);
    if (conversion.needed) SDL_ConvertAudio(&conversion);
    samples.resize(static_cast<size_t>(conversion.len_cvt) / sizeof(int16_t));
    return std::make_shared<AudioClip>(std::move(samples), spec.channels, spec.freq);
}

}  // namespace

AudioClip::AudioClip(std::vector<int16_t> samples, int32_t channels, int32_t rate, Filler fill)
    : _samples(std::move(samples)), _channels(channels), _rate(rate), _ready(!fill) {
    if (channels < 1 || rate < 1 || _samples.size() < static_cast<size_t>(channels))
        throw FormatException("An empty sound");
    if (fill) {
        _decoder = std::jthread([this, fill = std::move(fill)] {
            fill(_samples);
            _ready = true;
            _ready.notify_all();
        });
    }
}

std::shared_ptr<AudioClip> AudioClip::Decode(std::string_view bytes) {
    return bytes.starts_with("OggS") ? DecodeOgg(bytes) : DecodeWav(bytes);
}

float AudioClip::Length() const { return static_cast<float>(FrameCount()) / static_cast<float>(_rate); }

}  // namespace morvik::engine
