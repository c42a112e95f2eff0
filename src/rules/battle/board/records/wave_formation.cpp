/*
 * Registers the fields of a formation and of its enemy slots with the JSON model.
 */
#include "rules/battle/board/records/wave_formation.h"

namespace morvik {

MODEL_MEMBERS(EnemyPositionInFormation) = {
    MEMBER(EnemyIndex),
    MEMBER(SizeInColumns),
    MEMBER(LeftPositionPerMil),
    MEMBER(BottomPositionPerMil),
};
MODEL_MEMBERS(WaveFormation) = {MEMBER(Id), MEMBER(EnemyPositions)};

}  // namespace morvik
