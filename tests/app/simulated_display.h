#pragma once

#include <algorithm>
#include <cstdint>

#include "app/frame_pace.h"
#include "core/random/deterministic_random.h"

namespace morvik {

// A display that takes a picture at each of its turns and tells it a little late, and a game whose frames take 3 to 9
// ms. Every sleep is a little too long, as sleeps are.
struct SimulatedDisplay {
    int32_t PicturesASecond = 60;  // 0: the game is never made to wait
    int32_t Twice = 0;             // turns without a new picture
    double FramesASecond = 0;

    void Play(int32_t frames) {
        using namespace std::chrono;
        constexpr microseconds Wanted(16'666);
        DeterministicRandom random = DeterministicRandom::WithSeed(7);
        FramePace pace;
        const FramePace::Time start{hours(1)};
        FramePace::Time now = start;
        int64_t lastTurn = -1;
        for (int32_t frame = 0; frame < frames + 20; frame++) {
            const FramePace::Time begun = now;
            const bool shown = frame >= 20;  // it stands still at first
            now += microseconds(shown ? random.NextInt(3000, 9000) : 200);
            if (shown && PicturesASecond > 0) {
                const nanoseconds turn(1'000'000'000 / PicturesASecond);
                const int64_t taken = (now - start) / turn + 1;
                if (lastTurn >= 0) Twice += static_cast<int32_t>(taken - lastTurn - 1);
                lastTurn = taken;
                now = start + taken * turn + microseconds(random.NextInt(0, 400));
            }
            const FramePace::Time next = pace.Next(begun, now, shown, Wanted);
            if (next > now) now = next + microseconds(random.NextInt(50, 150));
        }
        FramesASecond = frames / duration<double>(now - start).count();
    }
};

}  // namespace morvik
