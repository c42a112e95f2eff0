/*
 * Decides where the mix goes: to the speakers through SDL, into a WAV file, or nowhere.
 * CurrentOutput holds at most one output, which owns the Mixer that the sources get from
 * Mixer::Current(). Speakers call Mix() from SDL's audio callback, while a WavFile calls it in the
 * world's Draw, so that its length follows the frame time. Both hang on the Draw of one world, and
 * Follow() moves them to another.
 */
#include <SDL.h>

#include <cstdio>

#include "core/support/clock.h"
#include "engine/device/engine_log.h"
#include "engine/scene/world.h"
#include "engine/sound/mixer.h"

namespace morvik::engine {

namespace {

class OpenOutput {
public:
    virtual ~OpenOutput() = default;
    virtual void Follow(World&) {}
    virtual void Rest(bool) {}
    virtual bool IsOpen() const { return true; }
    engine::Mixer Mixer;
};

class Speakers final : public OpenOutput {
public:
    Speakers() {
        Open();
        Follow(World::Current());
    }
    // Runs before the Mixer of the base class is destroyed, so the audio callback has ended by
    // then.
    ~Speakers() override { Close(); }
    bool IsOpen() const override { return _device != 0; }
    void Follow(World& world) override {
        _everyFrame = world.Draw.Subscribe([this] { Watch(); });
    }
    void Rest(bool resting) override {
        _resting = resting;
        // Coming back tries at once. When that fails, Watch() goes on trying, provided there were
        // speakers before.
        if (!resting && !IsOpen()) Open();
        if (!resting || !IsOpen()) return;
        // Two buffers, 46 ms; the mixer's fade needs 4 ms of sound.
        SDL_Delay(2 * 1000 * SamplesAtOnce / SoundDevice::Rate);  // what was paused just now fades out
        Close();
    }

private:
    static constexpr int SamplesAtOnce = 1024;  // 23 ms

    // A desktop's sound server may end, and be back some time later.
    void Watch() {
        // Open() starts the device and nothing here pauses it, so this status means that SDL has
        // lost it.
        if (IsOpen() && SDL_GetAudioDeviceStatus(_device) == SDL_AUDIO_STOPPED) {
            EngineLog::Write(LogKind::Warning, "The speakers have gone, the game is silent until they are back");
            Close();
        }
        constexpr double SecondsBetweenTries = 2;
        // Where speakers were never had, no more tries are made from here.
        if (IsOpen() || _resting || !_hadSpeakers || Clock::Current().UnscaledTime() < _nextTry) return;
        // Set before the try, so that a failed one has to wait as well.
        _nextTry = Clock::Current().UnscaledTime() + SecondsBetweenTries;
        Open();
    }

    void Open() {
        SDL_AudioSpec wanted{};
        wanted.freq = SoundDevice::Rate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = SamplesAtOnce;
        wanted.userdata = &Mixer;
        // SDL gives the length in bytes: 1024 stereo frames of floats are 8192 bytes, thus 2048
        // samples for Mix().
        wanted.callback = [](void* mixer, uint8_t* bytes, int length) {
            const auto samples = static_cast<size_t>(length) / sizeof(float);
            static_cast<engine::Mixer*>(mixer)->Mix({reinterpret_cast<float*>(bytes), samples});
        };
        const bool hasServer = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
        // No room is given for another format, so SDL converts where the hardware differs and the
        // mixer can rely on its own rate.
        if (hasServer) _device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (IsOpen()) {
            // Without its server the card itself could be had, and the server could not have it back.
            if (!std::exchange(_hadSpeakers, true)) SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
            // SDL opens a device paused; 0 sets it going.
            return SDL_PauseAudioDevice(_device, 0);
        }
        if (!_hadSpeakers)
            EngineLog::Write(LogKind::Warning, std::string("No speakers, the game is silent: ") + SDL_GetError());
        if (hasServer) SDL_QuitSubSystem(SDL_INIT_AUDIO);  // once too often, and the window hears of no event any more
    }

    void Close() {
        // Each SDL_QuitSubSystem here answers one successful SDL_InitSubSystem, so a second
        // Close() must do nothing.
        if (!IsOpen()) return;
        SDL_CloseAudioDevice(std::exchange(_device, 0));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    SDL_AudioDeviceID _device = 0;
    bool _resting = false, _hadSpeakers = false;
    double _nextTry = 0;
    Subscription _everyFrame;
};

// 16 bits, stereo.
class WavFile final : public OpenOutput {
public:
    explicit WavFile(const std::string& path) : _path(path), _file(std::fopen(path.c_str(), "wb")) {
        if (!_file) {
            ReportFailure();
            return;
        }
        // Holds the place with a length of 0 until the destructor writes it again.
        WriteHeader();
        Mixer.WaitsForClips = true;
        Follow(World::Current());
    }
    ~WavFile() override {
        if (!_file) return;
        std::rewind(_file);
        WriteHeader();  // with the length
        const bool failed = std::ferror(_file) != 0;
        // The error flag is read before fclose() ends the stream, and fclose() stands first in the
        // condition so that it runs either way.
        if (std::fclose(_file) != 0 || failed) ReportFailure();
    }

    void Follow(World& world) override {
        _everyFrame = world.Draw.Subscribe([this] { WriteFrame(); });
    }

private:
    void WriteFrame() {
        _seconds += Clock::Current().UnscaledDeltaTime();
        // The total is rounded, not each step, so no error adds up: at 1/64 s a frame is 689.0625
        // samples long, which gives 689 seven times and 690 the eighth.
        const auto frames = static_cast<size_t>(_seconds * SoundDevice::Rate + 0.5) - _frames;
        _frames += frames;
        std::vector<float> mixed(frames * 2);
        Mixer.Mix(mixed);
        std::vector<int16_t> samples(mixed.size());
        // Limit() keeps the mix within -1 to 1, so the product fits 16 bits.
        std::transform(mixed.begin(), mixed.end(), samples.begin(),
                       [](float sample) { return static_cast<int16_t>(std::lround(sample * 32767)); });
        std::fwrite(samples.data(), sizeof(int16_t), samples.size(), _file);
    }

    void WriteHeader() {
        constexpr uint32_t rate = SoundDevice::Rate;
        const auto length = static_cast<uint32_t>(_frames * 4);
        // Written just as it lies in memory, so the order and sizes of the members are the file
        // format. RiffLength counts all that follows it, 44 - 8 = 36 bytes and the samples: one
        // second has 176400 bytes of data and a RiffLength of 176436.
        const struct {
            char Riff[4] = {'R', 'I', 'F', 'F'};
            uint32_t RiffLength;
            char Wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
            uint32_t FormatLength = 16;
            uint16_t Format = 1;
            uint16_t Channels = 2;
            uint32_t FramesPerSecond = rate;
            uint32_t BytesPerSecond = rate * 4;
            uint16_t BytesPerFrame = 4;
            uint16_t Bits = 16;
            char Data[4] = {'d', 'a', 't', 'a'};
            uint32_t DataLength;
        } header{.RiffLength = length + 36, .DataLength = length};
        static_assert(sizeof header == 44);
        std::fwrite(&header, sizeof header, 1, _file);
    }

    void ReportFailure() const {
        EngineLog::Write(LogKind::Error, "Cannot write " + _path + ": " + std::strerror(errno));
    }

    std::string _path;
    std::FILE* _file;
    size_t _frames = 0;
    double _seconds = 0;
    Subscription _everyFrame;
};

std::unique_ptr<OpenOutput> CurrentOutput;

}  // namespace

// The Mixer belongs to the output and not to the SDL device, so voices already started stay in it
// while the speakers are closed.
Mixer* Mixer::Current() { return CurrentOutput && CurrentOutput->IsOpen() ? &CurrentOutput->Mixer : nullptr; }

void SoundDevice::Open(Output output, const std::string& file) {
    // The old output has to be gone first: make_unique alone would build the new one while the old
    // still held its device or file. For Silent this is all there is to do.
    Close();
    if (output == Output::File) CurrentOutput = std::make_unique<WavFile>(file);
    if (output == Output::Speakers) CurrentOutput = std::make_unique<Speakers>();
}

void SoundDevice::Follow(World& world) {
    if (CurrentOutput) CurrentOutput->Follow(world);
}

void SoundDevice::Rest(bool resting) {
    if (CurrentOutput) CurrentOutput->Rest(resting);
}

void SoundDevice::Close() { CurrentOutput = nullptr; }

}  // namespace morvik::engine
