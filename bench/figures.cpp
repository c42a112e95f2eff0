/*
 * Gathers the figures, times each distinct function with Google Benchmark and prints how the
 * ratios compare with their targets. Figures enter the lists from their constructors, which for
 * those at namespace scope happens before main reads the lists. BestTimes keeps times by benchmark
 * name, and main finds that name again through the function's address. Counted figures come last.
 */
#include "bench/figures.h"

#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <limits>
#include <map>
#include <vector>

namespace morvik::bench {

namespace {

// A function static exists as soon as the first figure asks for it, whichever source file is
// initialised first.
std::vector<Figure>& AllFigures() {
    static std::vector<Figure> figures;
    return figures;
}

struct Count {
    std::string Name;
    double Target;
    double (*Run)();
};
std::vector<Count>& AllCounts() {
    static std::vector<Count> counts;
    return counts;
}

// Keeps the best time of each function: what others do on the machine only ever adds to it.
class BestTimes : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            // Repetitions also bring summary rows such as mean and median, which are no
            // measurements of their own. Without iterations the division below would have no
            // meaning.
            if (run.run_type != Run::RT_Iteration || run.iterations == 0) continue;
            // A new entry starts at infinity, so the first run replaces it. Times come in seconds
            // for all iterations: 0.02 s over 10,000 iterations is 2,000 ns.
            double& best = _nanoseconds.try_emplace(run.run_name.function_name, Unknown).first->second;
            best = std::min(best, run.cpu_accumulated_time / static_cast<double>(run.iterations) * 1e9);
        }
    }
    double Of(const std::string& function) const {
        const auto found = _nanoseconds.find(function);
        return found == _nanoseconds.end() ? Unknown : found->second;
    }

    static constexpr double Unknown = std::numeric_limits<double>::infinity();

private:
    std::map<std::string, double> _nanoseconds;
};

std::string TimeText(double nanoseconds) {
    char text[32];
    if (nanoseconds < 1e3) {
        std::snprintf(text, sizeof text, "%.1f ns", nanoseconds);
    } else {
        std::snprintf(text, sizeof text, nanoseconds < 1e6 ? "%.1f us" : "%.2f ms",
                      nanoseconds / (nanoseconds < 1e6 ? 1e3 : 1e6));
    }
    return text;
}

}  // namespace

// The constructor calls this in its body, when the fields are set, so the copy in the list is
// complete.
void Figure::Register() const { AllFigures().push_back(*this); }
CountedFigure::CountedFigure(const char* name, double target, double (*count)()) {
    AllCounts().push_back({name, target, count});
}

}  // namespace morvik::bench

// Takes Google Benchmark's own options too; `bench --benchmark_filter=TEXT` times the figures whose names contain it.
int main(int argc, char** argv) {
    using namespace morvik::bench;
    // Else some runs time how the system takes memory back and gives it again.
    mallopt(M_TRIM_THRESHOLD, 1 << 28);
    // Blocks below 16 MiB now come from the heap instead of a mapping of their own.
    mallopt(M_MMAP_THRESHOLD, 1 << 24);
    std::vector<char*> arguments(argv, argv + argc);
    for (const char* option :
         {"--benchmark_min_time=0.02", "--benchmark_repetitions=15", "--benchmark_enable_random_interleaving=true"}) {
        // The defaults go in right after the program's name, before the caller's options, so that
        // an option given by the caller is read later and wins.
        arguments.insert(arguments.begin() + 1, const_cast<char*>(option));
    }
    int count = static_cast<int>(arguments.size());
    benchmark::Initialize(&count, arguments.data());
    if (benchmark::ReportUnrecognizedArguments(count, arguments.data())) return 1;

    std::map<const void*, std::string> names;
    const auto add = [&](const std::string& name, const Figure::Work& work) {
        // Only the first mention of a function counts. A peer shared by four figures is timed
        // once, under the first figure's name.
        if (!names.try_emplace(work.Function, name).second) return;
        // One untimed call fills the function's statics before any timing starts.
        work.Run();
        benchmark::RegisterBenchmark(name.c_str(), [run = work.Run](benchmark::State& state) {
            for (auto _ : state) run();
        });
    };
    for (const Figure& figure : AllFigures()) {
        add(figure.Name, figure.Subject);
        add(figure.Name + " (peer)", figure.Peer);
    }

    BestTimes times;
    benchmark::RunSpecifiedBenchmarks(&times);
    for (const Figure& figure : AllFigures()) {
        const double subject = times.Of(names[figure.Subject.Function]), peer = times.Of(names[figure.Peer.Function]);
        // A figure is left out when a filter kept either of its functions from running.
        if (subject == BestTimes::Unknown || peer == BestTimes::Unknown) continue;
        const double ratio = subject / peer;
        std::printf("%-64s %6.2f  target %5.2f  %-5s  (%s : %s)\n", figure.Name.c_str(), ratio, figure.Target,
                    ratio <= figure.Target ? "ok" : "short", TimeText(subject).c_str(), TimeText(peer).c_str());
    }
    // This is the caller's own argument count, without the defaults added above, so any argument
    // at all skips the counted figures.
    if (argc > 1) return 0;
    for (const Count& figure : AllCounts()) {
        const double value = figure.Run();
        std::printf("%-64s %6.3g  target %5.4g  %-5s\n", figure.Name.c_str(), value, figure.Target,
                    value <= figure.Target ? "ok" : "short");
    }
}
