/*
 * Decides whether a move, an attack or the opening of a chest is allowed, without changing the
 * map. The checks rely on BeginAction to find the player and the revealed cell he stands on, and
 * they return a HexMapAction with the first error met; moves and attacks also fill in their energy
 * cost. The order of the tests therefore decides which error is reported. The walking rules build
 * on one another: a path needs reachable cells, a reachable cell must be unlocked, and unlocking
 * depends on what is revealed around it.
 */
#include "rules/battle/modes/hex_map_team.h"
#include "rules/common/glh.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_state.h"

// What a player may do on the hex map: walk, fight and open chests.

namespace morvik {

namespace {

// Takes the action by value, so the player, cell and cost gathered so far go back along with the
// error.
HexMapAction Refuse(HexMapAction action, const char* error) {
    action.Error = error;
    return action;
}

}  // namespace

// ---- where one may walk ----

bool HexMapState::IsCellUnlocked(int32_t cellIndex, const HexMapConfiguration& config) const {
    if (IsCellRevealed(cellIndex)) return true;
    // Radius 1 gives up to 7 cells, the cell itself included. Fewer than 7 means that part of the
    // ring is off the map, which the size test below uses to spot the edge.
    const std::vector<int32_t> around = config.GetNeighbors(cellIndex, 1);
    if (GLH::Any(around, [&](int32_t cell) { return config.IsWalkable(cell) && IsCellRevealed(cell); })) return true;

    // Open water shows beside what is seen already, unless it lies on the map's edge.
    return around.size() > 6 && !GLH::Any(around, [&](int32_t cell) { return config.IsWalkable(cell); }) &&
           GLH::Any(around, [&](int32_t cell) { return IsCellRevealed(cell); });
}

bool HexMapState::IsCellReachable(int32_t cellIndex, const HexMapConfiguration& config) const {
    return config.IsOnMap(cellIndex) && config.IsWalkable(cellIndex) && IsCellUnlocked(cellIndex, config);
}

bool HexMapState::BlockedByNearbyEnemy(int32_t cellIndex, const HexMapConfiguration& mapConfig) const {
    // Only an unrevealed cell can be blocked, so known ground stays open for walking past a living
    // enemy. A defeated enemy no longer blocks.
    return !IsCellRevealed(cellIndex) && GLH::Any(mapConfig.GetNeighbors(cellIndex, 1), [&](int32_t index) {
        const auto cell = GetRevealedCellWithContents(index);
        return cell && cell->HasAliveEnemy();
    });
}

int32_t HexMapState::GetMoveCost(const HexMapConfiguration& config, const std::vector<int32_t>& path) const {
    // The path begins with the cell the player stands on, so 4 cells are 3 steps. If a revealed
    // cell costs 1 and an unrevealed one 3, four cells ending in an unrevealed one cost 2 * 1 + 3
    // = 5.
    const int32_t steps = static_cast<int32_t>(path.size()) - 1;
    const int32_t lastStep =
        IsCellRevealed(At(path, steps)) ? config.MoveToRevealedCellEnergyCost : config.MoveToUnrevealedCellEnergyCost;
    return (steps - 1) * config.MoveToRevealedCellEnergyCost + lastStep;
}

bool HexMapState::IsPathWalkable(const HexMapConfiguration& config, const std::vector<int32_t>& path) const {
    for (size_t i = 1; i < path.size(); i++) {
        const int32_t cell = path[i];
        if (!IsCellReachable(cell, config) || config.HexCoordinatesDistance(path[i - 1], cell) != 1) return false;
        // An unrevealed cell may only end the path. GetMoveCost counts on this when it prices the
        // earlier steps as revealed.
        if (!IsCellRevealed(cell) && i + 1 < path.size()) return false;
        if (BlockedByNearbyEnemy(cell, config)) return false;
    }
    return true;
}

// ---- the checks ----

HexMapAction HexMapState::BeginAction(const std::string& playerId) const {
    if (TimeOut() || Finished) return Refuse({}, "hexmap.already_finished");
    HexMapAction action;
    action.Player = GetPlayer(playerId);
    if (!action.Player) return Refuse(action, "hexmap.player.unknown");
    // The cell may be null, so the attack and chest checks test it before they look inside.
    action.Cell = GetRevealedCellWithContents(action.Player->CurrentCellIndex);
    return action;
}

HexMapAction HexMapState::CanMove(const HexMapConfiguration& config, const std::string& playerId,
                                  const std::vector<int32_t>& path) const {
    // Keeps path.front() below from meeting an empty path. A finished event is let through here so
    // that BeginAction can report that instead of a bad path.
    if (path.size() < 2 && !TimeOut() && !Finished) return Refuse({}, "hexmap.invalid_path");
    HexMapAction move = BeginAction(playerId);
    if (!move) return move;
    if (path.front() != move.Player->CurrentCellIndex || !IsPathWalkable(config, path)) {
        return Refuse(move, "hexmap.invalid_path");
    }
    move.EnergyCost = GetMoveCost(config, path);
    return move.Player->EnergyLeft < move.EnergyCost ? Refuse(move, "hexmap.no_energy_left") : move;
}

int32_t HexMapState::GetAttackEnergyCost(const HexMapConfiguration& config, const std::string& playerId,
                                         const HexCellState& cell) {
    // The price rises with this player's own earlier attacks on this cell: with a base of 2 and an
    // increment of 1, his third attack costs 2 + 2 * 1 = 4.
    return config.AttackBaseEnergyCost + GetPlayerAttackCount(playerId, cell) * config.AttackIncrementEnergyCost;
}

HexMapAction HexMapState::CanStartAttack(const HexMapConfiguration& config, const std::string& playerId) const {
    HexMapAction attack = BeginAction(playerId);
    if (!attack) return attack;
    if (!attack.Cell || !attack.Cell->HasEnemy()) return Refuse(attack, "hexmap.target.unknown");
    if (attack.Cell->EnemyDefeated()) return Refuse(attack, "hexmap.target.dead");
    attack.EnergyCost = GetAttackEnergyCost(config, playerId, *attack.Cell);
    if (attack.Player->EnergyLeft < attack.EnergyCost) return Refuse(attack, "hexmap.no_energy_left");
    // A start time of 0 counts as no running battle.
    if (GLH::Lookup(CurrentBattles, playerId).StartTime != 0) return Refuse(attack, "hexmap.attacker_in_battle");
    return attack;
}

HexMapAction HexMapState::CanStartAttack(const HexMapConfiguration& config, const std::string& playerId,
                                         const Team& team, const Amounts& items, const Amounts& blessings) const {
    const HexMapAction attack = CanStartAttack(config, playerId);
    // The team is judged only after the basic check has passed. That keeps the earlier error, and
    // it means Player is set before it is dereferenced.
    if (!attack || (IsTeamValid(*attack.Player, team, items, blessings) && IsTeamAlive(*attack.Player, team))) {
        return attack;
    }
    return Refuse(attack, "hexmap.invalid_team");
}

bool HexMapState::IsTeamValid(const HexMapPlayerState& attacker, const Team& team, const Amounts& items,
                              const Amounts& blessings) const {
    // A hero who has not fought yet comes fresh, whatever health the client would like to give him.
    const auto claimsOtherHealth = [&](const HexMapTeamMember& slot) {
        if (slot.IsEmpty()) return false;
        const HexMapHeroHealth known = GLH::Lookup(attacker.OwnedHeroIdToHeroHealth, slot.OwnedIds.OwnedHeroId);
        return slot.HeroHealth.CurrentHealth != known.CurrentHealth ||
               slot.HeroHealth.BattleMaxHealth != known.BattleMaxHealth;
    };
    const auto claimsOtherStock = [&](const Amounts::Pair& item) {
        const int32_t* left = attacker.ItemIdToAmountLeft.TryGetValue(item.Key);
        // An item without a recorded amount passes, while a recorded one must match exactly: with
        // 3 left, a claim of 2 is refused just like a claim of 4.
        return left && *left != item.Value;
    };
    const auto isNotHeld = [&](const Amounts::Pair& blessing) {
        const int32_t* held = BlessingsToAmounts.TryGetValue(blessing.Key);
        // Blessings are stricter about being known but looser about the amount: with 2 held, a
        // claim of 1 or 2 passes and 3 is refused, as is any blessing the map has no entry for.
        return !held || *held < blessing.Value;
    };
    return !GLH::Any(team, claimsOtherHealth) && !GLH::Any(items, claimsOtherStock) && !GLH::Any(blessings, isNotHeld);
}

bool HexMapState::IsTeamAlive(const HexMapPlayerState& attacker, const Team& team) {
    // One living hero is enough, and a team of empty slots fails. Health is read from the
    // attacker's stored state rather than from the slot.
    return GLH::Any(team, [&](const HexMapTeamMember& slot) {
        return !slot.IsEmpty() && GLH::Lookup(attacker.OwnedHeroIdToHeroHealth, slot.OwnedIds.OwnedHeroId).Alive();
    });
}

HexMapAction HexMapState::CanCollectChest(const std::string& playerId) const {
    const HexMapAction opening = BeginAction(playerId);
    if (!opening) return opening;
    if (!opening.Cell || !opening.Cell->HasChest()) return Refuse(opening, "hexmap.chest.unknown");
    if (opening.Cell->ChestClaimed) return Refuse(opening, "hexmap.chest.already_claimed");
    // Keys are counted on the map, not on the player. This only tests that one is there and spends
    // nothing.
    return ChestKeys > 0 ? opening : Refuse(opening, "hexmap.chest.not_enough_keys");
}

}  // namespace morvik
