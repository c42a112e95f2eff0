/*
 * Lists the model members of hidden contents, revealed cells and map events, and fills a revealed
 * cell either from its hidden contents or from another cell state.
 */
#include "rules/hexmap/hex_cell_state.h"

namespace morvik {

MODEL_MEMBERS(HexMapCellContents) = {
    MEMBER(Index),
    MEMBER(EnemyId, Optional),
    MEMBER(LevelId, Optional),
    MEMBER(HasKey, Optional),
    MEMBER(HasTreasureChest, Optional),
    MEMBER(HasRelicChest, Optional),
    MEMBER(BlessingId, Optional),
};
MODEL_MEMBERS(HexCellState) = {
    MEMBER(Index),
    MEMBER(ChestClaimed, Optional),
    MEMBER(EnemyId, Optional),
    MEMBER(TitanLevel, Optional),
    MEMBER(TitanMaxHealth, Optional),
    MEMBER(TitanDamageReceived, Optional),
    MEMBER(LevelId, Optional),
    MEMBER(HordeEnemiesLeft, Optional),
    MEMBER(HasTreasureChest, Optional),
    MEMBER(HasRelicChest, Optional),
    MEMBER(PlayerIdToAttackTimes, Optional),
    MEMBER(HordeRespawnTime, Optional),
};
MODEL_MEMBERS(HexMapEventData) = {MEMBER(PlayerId), MEMBER(CellIndex), MEMBER(EventType)};

// Takes over only what a revealed cell may show: HasKey and BlessingId stay behind. Titan health,
// horde count and ChestClaimed keep their old values.
void HexCellState::SetContents(const HexMapCellContents& contents) {
    EnemyId = contents.EnemyId;
    LevelId = contents.LevelId;
    HasTreasureChest = contents.HasTreasureChest;
    HasRelicChest = contents.HasRelicChest;
}

void HexCellState::UpdateFrom(const HexCellState& cell) {
    // The assignment below overwrites Index too, so it is saved first.
    const int32_t index = Index;
    *this = cell;
    Index = index;
}

}  // namespace morvik
