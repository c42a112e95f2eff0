#pragma once

#include <vector>

#include "rules/common/entity.h"

namespace morvik {

class GameProgress;
class LotteryProductDefinition;

// All that a summon can give now, for its carousel: what it features first, equals in another order each time. The
// tutorials show less, and may leave it empty.
std::vector<EntityIdWithAmount> GetSummonPreviews(const LotteryProductDefinition& product,
                                                  const GameProgress& progress);

}  // namespace morvik
