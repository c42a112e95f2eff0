#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "engine/sound/sound.h"

namespace morvik::engine {

// A clip as it is heard. The main thread steers it, the mixing thread plays it.
struct Voice {
    std::shared_ptr<const AudioClip> Clip;
    std::shared_ptr<const ClipSamples> Samples;
    std::atomic<float> Gain = 1;
    std::atomic<float> Pitch = 1;
    std::atomic<bool> Loop = false;
    std::atomic<bool> Paused = false;
    std::atomic<bool> Stopped = false;

    double Position = 0;     // the mixing thread's from the start on, as are:
    bool Hushed = false;     // a twin is heard in its place
    float PresentGain = -1;  // moves towards Gain within milliseconds, so that nothing clicks
};

class Mixer {
public:
    static Mixer* Current();  // none while the game is silent

    bool WaitsForClips = false;  // until they are decoded: a file does, speakers must not

    // Any thread. The mixer lets the voice go when it has ended or was stopped.
    void Start(std::shared_ptr<Voice> voice);
    // The next frames of all voices, stereo, -1 to 1. Always the same thread.
    void Mix(std::span<float> output);

private:
    void HushTwins();

    std::mutex _lock;
    std::vector<std::shared_ptr<Voice>> _started;
    std::vector<std::shared_ptr<Voice>> _voices;
};

}  // namespace morvik::engine
