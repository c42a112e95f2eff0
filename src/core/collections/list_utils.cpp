/*
 * Works out the shares of weights and draws random positions; SeedRandom and RandomPosition work
 * on one generator per thread.
 */
#include "core/collections/list_utils.h"

#include <random>

#include "core/support/integers.h"

namespace morvik {

std::vector<float> ListUtils::WeightsToPercentages(std::span<const int32_t> weights) {
    int32_t sum = 0;
    for (const int32_t weight : weights) sum = AddChecked(sum, weight);
    const float total = static_cast<float>(sum);

    std::vector<float> percentages;
    percentages.reserve(weights.size());
    for (const int32_t weight : weights) {
        // Weights 1 and 3 give 25 and 75; testing the sum first avoids a division by zero.
        percentages.push_back(sum > 0 ? static_cast<float>(weight) / total * 100 : 0);
    }
    return percentages;
}

namespace {
thread_local std::mt19937 ScreenRandom{std::random_device()()};
}

void ListUtils::SeedRandom(uint32_t seed) { ScreenRandom.seed(seed); }

size_t ListUtils::RandomPosition(size_t count) {
    // The count must be at least 1, as 0 - 1 wraps round to the largest size_t; PickRandom refuses
    // an empty list before it calls this.
    return std::uniform_int_distribution<size_t>(0, count - 1)(ScreenRandom);
}

}  // namespace morvik
