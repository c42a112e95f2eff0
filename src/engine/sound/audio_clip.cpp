/*
 * Turns the bytes of an Ogg Vorbis or WAV file into a clip of 16-bit samples, or throws
 * FormatException. WAV is converted at once and stays with its clip. For Ogg only the header is
 * read at first; Samples() starts a thread that decodes, and the result lasts as long as somebody
 * holds it.
 */
#include <SDL.h>
#include <stb/stb_vorbis.h>

#include "core/support/errors.h"
#include "engine/sound/sound.h"

namespace morvik::engine {

namespace {

// Reads from the bytes in place, so they must outlive the file.
std::shared_ptr<stb_vorbis> OpenOgg(std::string_view bytes) {
    int error = 0;
    const std::shared_ptr<stb_vorbis> file(stb_vorbis_open_memory(reinterpret_cast<const uint8_t*>(bytes.data()),
                                                                  static_cast<int>(bytes.size()), &error, nullptr),
                                           stb_vorbis_close);
    if (!file) throw FormatException("Wrong Ogg Vorbis data (" + std::to_string(error) + ")");
    return file;
}

// Music takes tens of milliseconds a minute to decode, and ten times its file's size from then on.
std::shared_ptr<AudioClip> DecodeOgg(std::string_view bytes) {
    const std::shared_ptr<stb_vorbis> header = OpenOgg(bytes);
    const stb_vorbis_info info = stb_vorbis_get_info(header.get());
    // The library counts per channel, the clip over all channels: 44100 in stereo make 88200.
    const size_t length = stb_vorbis_stream_length_in_samples(header.get()) * static_cast<size_t>(info.channels);
    // The decoder owns a copy of the bytes, because it runs later and perhaps more than once.
    return std::make_shared<AudioClip>(
        length, info.channels, static_cast<int32_t>(info.sample_rate),
        [data = std::string(bytes), channels = info.channels](std::span<int16_t> samples,
                                                              const std::stop_token& unwanted) {
            // Small enough to notice a stop request soon: in stereo 32768 frames, about 0.74 s of
            // sound at 44100 Hz.
            constexpr size_t AtOnce = 65536;
            const std::shared_ptr<stb_vorbis> file = OpenOgg(data);
            while (!samples.empty() && !unwanted.stop_requested()) {
                const int frames = stb_vorbis_get_samples_short_interleaved(
                    file.get(), channels, samples.data(), static_cast<int>(std::min(samples.size(), AtOnce)));
                if (frames == 0) break;
                samples = samples.subspan(static_cast<size_t>(frames) * static_cast<size_t>(channels));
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
    // Room for converting in place: 1000 bytes of 8-bit sound become 2000. The one sample more
    // makes up for an odd length.
    std::vector<int16_t> samples(length * static_cast<size_t>(conversion.len_mult) / sizeof(int16_t) + 1);
    std::memcpy(samples.data(), data, length);
    conversion.buf = reinterpret_cast<uint8_t*>(samples.data());
    // len_cvt is set by hand for when no conversion is needed, as the final size is taken from it.
    conversion.len = conversion.len_cvt = static_cast<int>(length);
    if (conversion.needed) SDL_ConvertAudio(&conversion);
    samples.resize(static_cast<size_t>(conversion.len_cvt) / sizeof(int16_t));
    return std::make_shared<AudioClip>(std::move(samples), spec.channels, spec.freq);
}

}  // namespace

// The thread fills _samples through this, so the object must not move. _ready turns true after a
// decode that was stopped early, too.
ClipSamples::ClipSamples(size_t count, const Decoder& decode) : _samples(count), _ready(false) {
    _decoder = std::jthread([this, decode](const std::stop_token& unwanted) {
        decode(_samples, unwanted);
        _ready = true;
        _ready.notify_all();
    });
}

AudioClip::AudioClip(size_t sampleCount, int32_t channels, int32_t rate, ClipSamples::Decoder decode)
    : _sampleCount(sampleCount), _channels(channels), _rate(rate), _decode(std::move(decode)) {
    // A clip has at least one whole frame; channels are checked first, so the cast does not see a
    // negative number.
    if (channels < 1 || rate < 1 || sampleCount < static_cast<size_t>(channels))
        throw FormatException("An empty sound");
}

AudioClip::AudioClip(std::vector<int16_t> samples, int32_t channels, int32_t rate)
    : AudioClip(samples.size(), channels, rate, nullptr) {
    _samples = std::make_shared<ClipSamples>(std::move(samples));
}

std::shared_ptr<const ClipSamples> AudioClip::Samples() const {
    if (_samples) return _samples;
    // While someone holds the decoded samples they are shared, otherwise they are decoded again.
    // They may be returned before they are ready.
    std::shared_ptr<const ClipSamples> samples = _decoded.lock();
    if (!samples) _decoded = samples = std::make_shared<ClipSamples>(_sampleCount, _decode);
    return samples;
}

std::shared_ptr<AudioClip> AudioClip::Decode(std::string_view bytes) {
    return bytes.starts_with("OggS") ? DecodeOgg(bytes) : DecodeWav(bytes);
}

// In seconds; the constructor has ruled out a rate of 0.
float AudioClip::Length() const { return static_cast<float>(FrameCount()) / static_cast<float>(_rate); }

}  // namespace morvik::engine
