/*
 * Times lookups by string id in IndexedDictionary against std::unordered_map at three sizes. Each
 * size has one sample, built on first use, in which both containers hold the same shared integers.
 * Both are asked for the same 10,000 ids in the same order, so one timed call is 10,000 lookups
 * and the two sums agree.
 */
#include <string>
#include <unordered_map>
#include <vector>

#include "bench/figures.h"
#include "core/collections/indexed_dictionary.h"

namespace morvik {

namespace {

// The same configured things by id in our dictionary and in the standard one, and the ids in a mixed order.
struct Ids {
    explicit Ids(int32_t count) {
        std::vector<std::string> ids;
        for (int32_t i = 0; i < count; i++) {
            ids.push_back("hero_" + std::string(i % 3 == 0 ? "ice" : "fire") + "_champion_" + std::to_string(i));
            Ours.Add(ids.back(), std::make_shared<int32_t>(i));
            Standard.emplace(ids.back(), Ours.Item(ids.back()));
        }
        // The product wraps at 32 bits, which scatters the indexes but repeats them in each run.
        // With ten ids, i = 1 gives 2654435761 >> 8 = 10368889, so index 9.
        for (uint32_t i = 0; i < 10'000; i++) Asked.push_back(ids[(i * 2'654'435'761u >> 8) % ids.size()]);
    }
    IndexedDictionary<std::string, std::shared_ptr<int32_t>> Ours;
    std::unordered_map<std::string, std::shared_ptr<int32_t>> Standard;
    std::vector<std::string> Asked;
};

template <int32_t Count>
const Ids& Sample() {
    static const Ids ids(Count);
    return ids;
}

template <int32_t Count>
int64_t FindOurs() {
    int64_t sum = 0;
    for (const std::string& id : Sample<Count>().Asked) sum += *Sample<Count>().Ours.Item(id);
    return sum;
}

template <int32_t Count>
int64_t FindStandard() {
    int64_t sum = 0;
    for (const std::string& id : Sample<Count>().Asked) sum += *Sample<Count>().Standard.at(id);
    return sum;
}

const bench::Figure Figures[] = {
    {"look up one of 10 ids : std::unordered_map does", 1, FindOurs<10>, FindStandard<10>},
    {"look up one of 100 ids : std::unordered_map does", 1, FindOurs<100>, FindStandard<100>},
    {"look up one of 1000 ids : std::unordered_map does", 1, FindOurs<1000>, FindStandard<1000>},
};

}  // namespace

}  // namespace morvik
