/*
 * Plays generated tones and checks what the sources report and what is heard. A manual clock moves
 * 1/60 second a frame, so Run() sets exactly how much sound passes when there is no device or the
 * output is a file. Tests of the output file close the device first and then read the samples back
 * with LeftOfFile(). Tests with speakers choose an SDL driver through environment variables, which
 * have to be set before the device is opened; there a thread of its own takes the sound in real
 * time, so those tests sleep or wait.
 */
#include "engine/sound/sound.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <numbers>
#include <thread>

#include "core/support/clock.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "engine/engine.h"
#include "engine/scene/world.h"
#include "engine/sound/mixer.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

// One channel with a peak of half the loudest sample, which is where the 0.5 in the expectations
// comes from.
std::shared_ptr<AudioClip> Sine(float seconds, float frequency, int32_t rate = SoundDevice::Rate) {
    std::vector<int16_t> samples(static_cast<size_t>(seconds * static_cast<float>(rate)));
    for (size_t i = 0; i < samples.size(); i++) {
        const float time = static_cast<float>(i) / static_cast<float>(rate);
        samples[i] = static_cast<int16_t>(
            std::lround(0.5f * AudioClip::Loudest * std::sin(2 * std::numbers::pi_v<float> * frequency * time)));
    }
    return std::make_shared<AudioClip>(std::move(samples), 1, rate);
}

class SoundTest : public testing::Test {
protected:
    SoundTest() {
        Clock::Use(std::make_shared<ManualClock>());
        _source = &Object::Create("Sound").Add<AudioSource>();
    }
    ~SoundTest() override {
        // Closed here, while the world and the folder with the output file still exist; members go
        // only after this body.
        SoundDevice::Close();
        Clock::Use(nullptr);
    }
    void Run(int frames) {
        for (int i = 0; i < frames; i++) _world.RunFrame();
    }

    std::vector<float> LeftOfFile() const {
        std::string bytes;
        EXPECT_TRUE(ReadFile(_folder / "heard.wav", bytes));
        const auto samples = AudioClip::Decode(bytes)->Samples();
        std::vector<float> left;
        // The output has two channels in turn, so every second sample is the left one, scaled to
        // the range from -1 to 1.
        for (size_t i = 0; i < samples->All().size(); i += 2) left.push_back(samples->All()[i] / AudioClip::Loudest);
        return left;
    }

    World _world;
    TemporaryFolder _folder;
    AudioSource* _source;
};

TEST_F(SoundTest, AdvancesAndEndsWithoutADevice) {
    _source->Clip = Sine(1, 440, 22050);
    _source->SetPosition(0.5f);
    _source->Play();
    // 15 frames are 0.25 seconds, which leads from 0.5 to 0.75.
    Run(15);
    EXPECT_NEAR(_source->Position(), 0.75f, 1e-3);
    _source->Pause();
    Run(60);
    EXPECT_FALSE(_source->Playing());
    EXPECT_NEAR(_source->Position(), 0.75f, 1e-3);
    _source->Resume();
    _source->SetPitch(2);
    // The remaining 0.25 seconds last 0.125 at double pitch, which is 7.5 frames: still playing
    // after 7, over after 9 and back at the beginning.
    Run(7);
    EXPECT_TRUE(_source->Playing());
    Run(2);
    EXPECT_FALSE(_source->Playing());
    EXPECT_EQ(_source->Position(), 0);

    _source->Loop = true;
    _source->Play();
    Run(75);  // 2.5 s of the clip
    EXPECT_TRUE(_source->Playing());
    EXPECT_NEAR(_source->Position(), 0.5f, 2e-3);
    _source->Owner().SetActive(false);
    EXPECT_FALSE(_source->Playing());
}

TEST_F(SoundTest, IsHeardAtItsPitchAndLevelAndNeverClicks) {
    const auto group = MixerGroup::Add("Test");
    // -6.0206 dB halves the amplitude, so the tone's peak of 0.5 comes out as 0.25.
    group->SetLevel(-6.0206f);
    SoundDevice::Open(SoundDevice::Output::File, _folder / "heard.wav");
    // The frames from here on are the timeline for the checks below: silence up to 6, tone up to
    // 66, muted up to 72, quieter up to 78, moved up to 84, stopped up to 120.
    Run(6);
    _source->Clip = Sine(0.5f, 441, 22050);
    _source->Group = group;
    _source->SetPitch(1.5f);
    _source->Loop = true;
    _source->Play();
    Run(60);
    _source->SetVolume(0);
    Run(6);
    _source->SetVolume(0.7f);
    Run(6);
    // This is 54.55 periods into the clip, away from a zero of the sine, so a bare jump in
    // position could be heard as a click.
    _source->SetPosition(0.1237f);
    Run(6);
    _source->Stop();
    Run(36);
    SoundDevice::Close();

    const std::vector<float> left = LeftOfFile();
    EXPECT_EQ(left.size(), 2 * SoundDevice::Rate);
    const auto at = [&](int frame) { return left.begin() + frame * SoundDevice::Rate / 60; };
    EXPECT_EQ(*std::max_element(left.begin(), at(6)), 0);
    EXPECT_NEAR(*std::max_element(at(6), at(66)), 0.25f, 1e-3);
    // Each period crosses zero upwards once, so one second of tone counts its frequency, 661.5.
    int rises = 0;
    for (auto sample = at(6); sample < at(66); ++sample) rises += sample[0] <= 0 && sample[1] > 0;
    EXPECT_NEAR(rises, 441 * 1.5f, 2);
    // The check begins a frame after the volume changed at 66, which leaves the fade time to end.
    // The stop at 84 gets the same frame.
    EXPECT_EQ(*std::max_element(at(67), at(72)), 0);
    EXPECT_EQ(*std::max_element(at(85), left.end()), 0);
    // The tone itself moves by 0.024 a sample at most.
    for (size_t i = 1; i < left.size(); i++) ASSERT_LT(std::abs(left[i] - left[i - 1]), 0.03f) << i;
}

TEST_F(SoundTest, CopiesThatBeginTogetherAreAsLoudAsOne) {
    SoundDevice::Open(SoundDevice::Output::File, _folder / "heard.wav");
    auto& other = Object::Create("Other").Add<AudioSource>();
    // Both play the same clip from the same moment, so simply adding them up would give a peak of
    // 1 instead of 0.5.
    _source->Clip = other.Clip = Sine(1, 441, 22050);
    _source->Play();
    other.Play();
    Run(30);
    _source->Stop();  // the other is heard from here on
    Run(30);
    SoundDevice::Close();

    const std::vector<float> left = LeftOfFile();
    const auto middle = left.begin() + std::ssize(left) / 2;
    EXPECT_NEAR(*std::max_element(left.begin(), middle), 0.5f, 1e-3);
    // The first tenth of a second after the stop is left out, while the sound passes from one
    // source to the other.
    EXPECT_NEAR(*std::max_element(middle + SoundDevice::Rate / 10, left.end()), 0.5f, 1e-3);
}

TEST_F(SoundTest, PlaysThroughSpeakers) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const LogLines log;
    SoundDevice::Open(SoundDevice::Output::Speakers);
    EXPECT_TRUE(log.Lines.empty());
    _source->Clip = Sine(0.1f, 440);
    _source->Play();
    // The clip lasts 6 frames, and one more lets the source notice its end.
    Run(7);
    EXPECT_FALSE(_source->Playing());
    SoundDevice::Close();

    // No driver has this name, so opening fails; that has to end in a log line and not in an
    // exception.
    setenv("SDL_AUDIODRIVER", "none", 1);
    SoundDevice::Open(SoundDevice::Output::Speakers);
    EXPECT_TRUE(log.Contain("No speakers"));
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(SoundTest, LetsTheSpeakersGoInTheBackgroundWithoutAClick) {
    const std::string heard = _folder / "heard";
    setenv("SDL_AUDIODRIVER", "disk", 1);  // as fast as speakers, into a file that begins anew whenever it is opened
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    SoundDevice::Open(SoundDevice::Output::Speakers);
    _source->Clip = Sine(1, 441);
    _source->Loop = true;
    _source->Play();
    Run(1);
    int fadedOut = 0;
    for (int i = 0; i < 3; i++) {
        // The speakers' thread runs in real time, whatever the manual clock says, and needs a
        // while to write some of the tone.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        _world.PauseApp(true);
        SoundDevice::Rest(true);
        const std::string bytes = morvik::ReadFile(heard).value_or("");
        std::vector<float> samples(bytes.size() / sizeof(float));
        std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
        // A round counts if the tone was heard at its full level and the last sample written is
        // exactly zero.
        fadedOut += !samples.empty() && *std::ranges::max_element(samples) > 0.49f && samples.back() == 0;

        setenv("SDL_AUDIODRIVER", "none", 1);  // unplugged meanwhile
        SoundDevice::Rest(false);
        _world.PauseApp(false);
        // A frame has to pass without harm while there is no device to come back to.
        Run(1);
        _world.PauseApp(true);
        SoundDevice::Rest(true);
        setenv("SDL_AUDIODRIVER", "disk", 1);
        SoundDevice::Rest(false);
        _world.PauseApp(false);
    }
    EXPECT_GE(fadedOut, 2);  // a busy machine may once be late
    unsetenv("SDL_AUDIODRIVER");
}

TEST_F(SoundTest, IsHeardAgainOnceTheSoundServerIsBack) {
    const std::string heard = _folder / "heard";
    setenv("SDL_AUDIODRIVER", "disk", 1);
    const std::string pipe = _folder / "pipe";  // the device ends when nobody listens there any more
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    setenv("SDL_DISKAUDIOFILE", pipe.c_str(), 1);
    // Writing to a pipe without a reader raises SIGPIPE, which would end the whole test program;
    // ignored, it becomes a failed write that the driver can report.
    signal(SIGPIPE, SIG_IGN);
    // Without O_NONBLOCK this would wait for a writer. The reader has to be there before the
    // device opens the pipe for the same reason.
    const int listener = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    ASSERT_GE(listener, 0);
    const LogLines log;
    SoundDevice::Open(SoundDevice::Output::Speakers);
    setenv("SDL_DISKAUDIOFILE", (_folder / "nowhere/heard").c_str(), 1);  // to open the pipe again would wait for ever
    close(listener);
    _source->Clip = Sine(1, 441);
    _source->Loop = true;
    _source->Play();
    // Runs frames until the condition holds, for about ten seconds at most. The sleep gives the
    // sound thread real time to notice a change.
    const auto hear = [&](const auto& isSo) {
        for (int i = 0; i < 1000 && !isSo(); i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            Run(1);
        }
        EXPECT_TRUE(isSo());
    };
    hear([&] { return log.Contain("speakers have gone"); });
    setenv("SDL_AUDIODRIVER", "none", 1);  // for a while
    // Once reopening fails, no mixer is left, and the game goes on without one.
    hear([&] { return !Mixer::Current(); });
    Run(300);
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", heard.c_str(), 1);
    hear([&] {
        const std::string bytes = morvik::ReadFile(heard).value_or("");
        // Silence is all zero bytes, so any other byte means that the looping tone is heard again.
        return std::ranges::any_of(bytes, [](char byte) { return byte != 0; });
    });
    SoundDevice::Close();
    unsetenv("SDL_AUDIODRIVER");
}

TEST(AudioClip, ReadsOgg) {
    std::string bytes;
    ASSERT_TRUE(ReadFile("tests/engine/sound/tone.ogg", bytes));  // a tenth of a second of 441 Hz
    const auto clip = AudioClip::Decode(bytes);
    EXPECT_EQ(clip->Channels(), 2);
    EXPECT_FLOAT_EQ(clip->Length(), 0.1f);
    const auto samples = clip->Samples();
    // The tolerance is wider than for generated tones, since the file's compression is lossy.
    EXPECT_NEAR(*std::max_element(samples->All().begin(), samples->All().end()) / AudioClip::Loudest, 0.5f, 0.02f);
}

// Five pieces of music would take more than all other sounds together.
TEST_F(SoundTest, DecodedSoundGoesWhenAnotherIsHeard) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    SoundDevice::Open(SoundDevice::Output::Speakers);
    std::string bytes;
    ASSERT_TRUE(ReadFile("tests/engine/sound/tone.ogg", bytes));
    const auto music = AudioClip::Decode(bytes);
    _source->Clip = music;
    _source->Play();
    Run(1);
    // A weak pointer, so that the test does not keep the samples alive itself. The clip lives on
    // to the end, so they must go although music still exists.
    const std::weak_ptr<const ClipSamples> samples = music->Samples();
    _source->Stop();
    EXPECT_FALSE(samples.expired()) << "it may be played again";
    _source->Clip = Sine(0.1f, 440);
    _source->Play();
    Run(1);
    SoundDevice::Close();
    EXPECT_TRUE(samples.expired());
    unsetenv("SDL_AUDIODRIVER");
}

TEST(AudioClip, TellsWhatIsWrong) {
    for (const std::string bytes : {"", "no sound", "RIFF\4\0\0\0WAVE", "OggS and nothing more"}) {
        EXPECT_THROW(AudioClip::Decode(bytes), FormatException) << bytes;
    }
}

}  // namespace
}  // namespace morvik::engine
