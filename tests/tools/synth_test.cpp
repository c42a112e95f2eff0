/*
 * Runs the synthesiser on short scores and measures the sound files it writes. WAV files are taken
 * apart by hand and OGG files by stb_vorbis, but both end up as the same list of samples between
 * -1 and 1, from which length, peak, pitch and loudness are computed. Small scores check error
 * messages, pitch, length and the seam of a loop; the last test holds the game's own sounds to
 * limits of loudness.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <stb/stb_vorbis.h>
#include <cstring>

#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

using testing::HasSubstr;

struct Wav {
    int Channels = 0;
    int Rate = 0;
    std::vector<double> Samples;  // -1 to 1, channels in turn

    // Samples counts all channels together: 88,200 stereo samples at a rate of 22,050 last 2
    // seconds. An empty Wav has no length, since it would divide zero by zero.
    double Seconds() const { return double(Samples.size()) / Channels / Rate; }
    double Peak() const {
        double peak = 0;
        for (double sample : Samples) peak = std::max(peak, std::abs(sample));
        return peak;
    }
};

// Takes just the plain layout with a header of 44 bytes, where the size at byte 40 covers all the
// rest. Anything else gives an empty Wav, which the tests then fail on.
Wav ReadWav(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    std::string data(std::istreambuf_iterator<char>(stream), {});
    // Copies the low bytes into a zeroed number, which is right on a little-endian machine.
    auto number = [&](size_t at, int size) {
        uint32_t value = 0;
        std::memcpy(&value, data.data() + at, size);
        return value;
    };
    if (data.size() < 44 || number(40, 4) != data.size() - 44) return {};
    Wav wav{static_cast<int>(number(22, 2)), static_cast<int>(number(24, 4)), {}};
    for (size_t at = 44; at < data.size(); at += 2) {
        // The cast to 16 signed bits matters: the bytes FF FF read as 65535 and must become -1.
        wav.Samples.push_back(static_cast<int16_t>(number(at, 2)) / 32768.0);
    }
    return wav;
}

Wav ReadOgg(const std::filesystem::path& file) {
    Wav wav;
    short* samples = nullptr;
    // The result counts frames, so it is multiplied by the channels. It is negative on failure,
    // and then the loop does not run and the Wav stays empty.
    const int frames = stb_vorbis_decode_filename(file.c_str(), &wav.Channels, &wav.Rate, &samples);
    for (int i = 0; i < frames * wav.Channels; ++i) wav.Samples.push_back(samples[i] / 32768.0);
    // The decoder allocates this buffer and leaves it to the caller.
    std::free(samples);
    return wav;
}

TEST(Synth, TellsEachFaultWithFileAndLine) {
    ScratchFolder folder;
    folder.Write("in/bad.sound", "voice a wave=sinus\nvoice b loud=3\nplay c C4\nplay b H4\n\nsing\nvoice d decay=0\n");
    folder.Write("in/silent.sound", "tempo 90\n");
    ToolRun run = RunTool(SYNTH, folder.Path / "in", folder.Path / "out");
    EXPECT_EQ(run.ExitCode, 1);
    for (const char* line :
         {"bad.sound:1: there is no wave \"sinus\"", "bad.sound:2: a voice has no \"loud\"",
          "bad.sound:3: there is no voice \"c\"", "bad.sound:4: \"H4\" is no note",
          "bad.sound:6: there is no statement \"sing\"", "bad.sound:7: ", "silent.sound:1: nothing is played"}) {
        EXPECT_THAT(run.Messages, HasSubstr(line));
    }
}

TEST(Synth, PlaysPitchAndLengthAsWritten) {
    ScratchFolder folder;
    folder.Write("in/tone.sound", "tempo 60\nvoice a sustain=1 release=0.02\nplay a A4:2\n");
    folder.Write("in/loop.sound",
                 "tempo 120\nstereo\nrate 22050\nreverb 0.3 2\nloop 4\nvoice a decay=3\nplay a C4 E4 G4 C5\n");
    // Success prints nothing, so any message means that the files cannot be relied on below.
    ASSERT_EQ(RunTool(SYNTH, folder.Path / "in", folder.Path / "out").Messages, "");

    Wav tone = ReadWav(folder.Path / "out/tone.wav");
    EXPECT_EQ(tone.Channels, 1);
    // At tempo 60 a beat lasts one second: two beats and the release of 0.02 make 2.02.
    EXPECT_NEAR(tone.Seconds(), 2.02, 0.01);
    int crossings = 0;
    // A wave rises through zero once per cycle, so about 889 crossings in 2.02 seconds give 440
    // Hz.
    for (size_t i = 1; i < tone.Samples.size(); ++i) crossings += tone.Samples[i - 1] < 0 && tone.Samples[i] >= 0;
    EXPECT_NEAR(crossings / tone.Seconds(), 440, 2);

    Wav loop = ReadWav(folder.Path / "out/loop.wav");
    EXPECT_EQ(loop.Channels, 2);
    // Four beats at tempo 120 are exactly 2 seconds; the decay and the reverb must not lengthen
    // the file.
    EXPECT_DOUBLE_EQ(loop.Seconds(), 2);
    // The end runs on into the start: a step there would click.
    double usual = 0;
    for (size_t i = 2; i < loop.Samples.size(); i += 2) {
        usual = std::max(usual, std::abs(loop.Samples[i] - loop.Samples[i - 2]));
    }
    // Channels alternate, so the last left sample is the second from the end. The seam may step no
    // further than the largest step inside the loop.
    EXPECT_LE(std::abs(loop.Samples.front() - loop.Samples[loop.Samples.size() - 2]), usual);
    EXPECT_GT(std::abs(loop.Samples.front()) + std::abs(loop.Samples[200]), 0.001);  // the echo of the round before
}

TEST(Synth, NoiseRunsOnOverTheEndOfALoop) {
    ScratchFolder folder;
    folder.Write("in/surf.sound",
                 "tempo 60\nloop 2\nvoice a wave=noise lowpass=40 attack=0.5 sustain=1 release=0.5\nplay a x x\n");
    ASSERT_EQ(RunTool(SYNTH, folder.Path / "in", folder.Path / "out").Messages, "");
    const Wav surf = ReadWav(folder.Path / "out/surf.wav");
    // The low pass makes the noise change slowly, so neighbouring samples lie close together.
    // Noise that began anew at the seam would be likely to jump.
    EXPECT_NEAR(surf.Samples.front(), surf.Samples.back(), 0.005);
}

// What a player hears: loud enough, never clipped, no click at either end.
TEST(Synth, PlaysTheGame) {
    ScratchFolder folder;
    ASSERT_EQ(RunTool(SYNTH, "assets/sound", folder.Path / "out").Messages, "");
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path / "out")) {
        SCOPED_TRACE(entry.path().filename());
        const bool isMusic = entry.path().extension() == ".ogg";
        Wav wav = isMusic ? ReadOgg(entry.path()) : ReadWav(entry.path());
        // Guards the mean below against a division by zero.
        ASSERT_FALSE(wav.Samples.empty());
        EXPECT_LT(wav.Peak(), 0.89);  // -1 dB
        double power = 0;
        for (double sample : wav.Samples) power += sample * sample;
        // The mean power in decibels: a steady sine with a peak of 0.1 has a power of 0.005, which
        // is about -23 and passes.
        double loudness = 10 * std::log10(power / wav.Samples.size());
        EXPECT_GT(loudness, -35);
        EXPECT_LT(loudness, -14);
        if (isMusic) {  // it loops, and so has no ends
            EXPECT_GE(wav.Seconds(), 60);
        } else {
            EXPECT_LT(std::abs(wav.Samples.front()) + std::abs(wav.Samples.back()), 0.01);
        }
    }
}

}  // namespace
}  // namespace morvik
