#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"

namespace morvik {

// The place of one enemy in front of the board.
class EnemyPositionInFormation {
public:
    int32_t EnemyIndex = 0;  // into the level's common enemies, or into the definitions of a predetermined wave
    int32_t SizeInColumns = 0;
    int32_t LeftPositionPerMil = 0;    // in thousandths of a column
    int32_t BottomPositionPerMil = 0;  // the depth: smaller is nearer to the board and is hit first

    bool ChooseRandomEnemy() const { return EnemyIndex == -1; }

    MODEL(EnemyPositionInFormation)
};

class WaveFormation {
public:
    std::string Id;
    std::vector<EnemyPositionInFormation> EnemyPositions;  // an enemy's Index is the number of its slot here

    MODEL(WaveFormation)
};

}  // namespace morvik
