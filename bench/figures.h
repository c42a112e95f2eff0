#pragma once

#include <benchmark/benchmark.h>

#include <functional>
#include <string>

// The speed figures that `./test --speed` prints, one line each:
//
//     const bench::Figure Figures[] = {
//         {"hash a player's state : RapidJSON writes it", 0.33, HashPlayer, RapidJsonWritesPlayer},
//     };
//
// A figure is the time of the first function over that of the second, its peer, both timed in turns in the same run; it
// is "ok" up to its target. Each function does its work once and answers a result, so that the work cannot be left out.
// Data that is prepared in function statics is not timed. A function named in several figures is timed once.
namespace morvik::bench {

struct Figure {
    struct Work {
        const void* Function;
        std::function<void()> Run;
    };

    template <class A, class B>
    Figure(const char* name, double target, A (*subject)(), B (*peer)())
        : Name(name), Target(target), Subject(WorkOf(subject)), Peer(WorkOf(peer)) {
        Register();
    }

    std::string Name;
    double Target;
    Work Subject;
    Work Peer;

private:
    template <class Result>
    static Work WorkOf(Result (*function)()) {
        return {reinterpret_cast<const void*>(function), [function] { benchmark::DoNotOptimize(function()); }};
    }
    void Register() const;
};

// A figure that is counted, not timed.
struct CountedFigure {
    CountedFigure(const char* name, double target, double (*count)());
};

}  // namespace morvik::bench
