#pragma once

#include <cstdint>
#include <optional>

namespace morvik {

class GameProgress;
class LotteryProductDefinition;

// The first second after a summon's own time, or after that of its last occurrence, as far as that is known (else 0).
// None for those that are always there.
std::optional<int64_t> EndOfSummon(const GameProgress& progress, const LotteryProductDefinition& summon);

bool HasSummonEnded(const GameProgress& progress, const LotteryProductDefinition& summon);

}  // namespace morvik
