/*
 * Brings a saved event in line with the current rules when enemies or blessings it names no longer
 * exist. The server's state first mends what is hidden or waiting to respawn, then calls the base
 * version, which mends revealed cells and collected blessings. Both do nothing while the hex map
 * event is not enabled.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_persisted_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"

namespace morvik {

namespace {

// A stage that has gone is the last one that is left.
LevelId HordeThatIsLeft(LevelId horde, const LogicConfiguration& rules) {
    const auto* line = rules.Quests->GetQuestLineConfiguration(horde);
    if (!line) {
        // An unknown quest line gives way to that of the first configured horde, but the stage
        // index is kept and then limited below. Index 7 in a line of 5 quests becomes 4.
        horde.ProvinceId = At(rules.Events->HexMap->HordeLevelIds, 0);
        line = &Present(rules.Quests->GetQuestLineConfiguration(horde));
    }
    horde.Index = std::min(horde.Index, static_cast<int32_t>(line->Quests.size()) - 1);
    return horde;
}

std::string BlessingThatIsLeft(const std::string& id, const LogicConfiguration& rules) {
    const auto& blessings = rules.Battle->Blessings;
    // With no blessings configured there is nothing to change to, so the id stays.
    return blessings.Empty() || blessings.ContainsKey(id) ? id : blessings.GetAt(0).Key;
}

template <class Value>
bool Replace(Value& value, const Value& other) {
    if (value == other) return false;
    value = other;
    return true;
}

// Serves hidden contents and revealed cells alike. True only if the id really changed; a cell
// without an enemy answers false.
template <class Cell>
bool ReplaceEnemy(Cell& cell, const LogicConfiguration& rules) {
    if (cell.HasTitan()) return Replace<std::string>(*cell.EnemyId, TitanOf(*cell.EnemyId, *rules.Battle)->Id);
    return cell.HasHorde() && Replace(*cell.LevelId, HordeThatIsLeft(*cell.LevelId, rules));
}

}  // namespace

bool HexMapState::ReplaceWhatHasGone(const LogicConfiguration& rules) {
    if (!rules.Events->HexMapEnabled()) return false;
    bool changed = false;
    // The |= calls ReplaceEnemy for every cell, where a short-circuiting || would stop at the
    // first change.
    for (const auto& cell : RevealedCellsWithContents.Values()) changed |= ReplaceEnemy(*cell, rules);
    Amounts blessings;
    for (const auto& [id, amount] : BlessingsToAmounts) {
        const std::string left = BlessingThatIsLeft(id, rules);
        // Several lost blessings can end up as the same one, so amounts are added: 2 and 1 of lost
        // ones join 3 of the first to make 6. The total, which GetRelicChestsCollected reports,
        // stays the same.
        blessings.SetItem(left, GLH::Lookup(blessings, left) + amount);
        changed |= left != id;
    }
    BlessingsToAmounts = std::move(blessings);
    return changed;
}

bool HexMapPersistedState::ReplaceWhatHasGone(const LogicConfiguration& rules) {
    if (!rules.Events->HexMapEnabled()) return false;
    for (const int32_t index : CellContents.Keys()) {
        HexMapCellContents& cell = CellContents.Item(index);
        // The result is dropped here and for the hordes below, as players cannot see these cells.
        // Only the base call decides the answer.
        ReplaceEnemy(cell, rules);
        if (cell.BlessingId) cell.BlessingId = BlessingThatIsLeft(*cell.BlessingId, rules);
    }
    for (HexCellState& cell : HordeCellsToRespawn) ReplaceEnemy(cell, rules);
    return HexMapState::ReplaceWhatHasGone(rules);
}

}  // namespace morvik
