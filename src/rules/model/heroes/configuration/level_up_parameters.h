#pragma once

#include <cstdint>
#include <vector>

#include "core/json/model.h"
#include "rules/common/row_or_last.h"

namespace morvik {

// What the level-up rules of heroes and of weapons share: one rarity at one ascension level.
class LevelUpParameters {
public:
    int32_t MaxLevel = 0;
    int32_t LevelsIncreasedOnAscension = 0;  // that the step to the next ascension level counts for in the stats

    MODEL(LevelUpParameters)
};

// The rules of one rarity.
template <class T>
class LevelUpParametersPerAscensionLevel {
public:
    std::vector<T> Parameters;  // those of ascension level 1 first

    int32_t MaxAscensionLevel() const { return static_cast<int32_t>(Parameters.size()); }
    // An enemy may stand higher than his rarity knows, and so may a hero whose table has become shorter.
    const T& GetConfig(int32_t ascensionLevel) const { return RowOrLast(Parameters, ascensionLevel - 1); }

    // The levels between the start of one ascension level and the start of a later one.
    int32_t AscensionToLevelIncrement(int32_t startAscension, int32_t ascensionLevel) const {
        int32_t levels = 0;
        for (int32_t passed = startAscension; passed < ascensionLevel; passed++) {
            const T& step = GetConfig(passed);
            levels += step.MaxLevel - 1 + step.LevelsIncreasedOnAscension;
        }
        return levels;
    }
};

}  // namespace morvik
