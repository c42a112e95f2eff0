/*
 * Runs one alliance's hex map event: walks into the fog, fights, chests, energy and the end. A
 * member's deed is first judged by the state, which answers with a refusal or with what is needed
 * to carry it out; only then does the state change, and the outcome goes to all members. Tick
 * handles whatever depends on the clock. A battle spans two calls: StartBattle lists it under its
 * player, and HandleFinishBattle counts its result only if ExpireBattles has not dropped it in
 * between.
 */
#include "server/hexmap/hex_map_controller.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/social/alliance/alliance_event.h"

namespace morvik {

HexMapController::HexMapController(IHexMapControllerContext& context, std::shared_ptr<HexMapPersistedState> state,
                                   std::shared_ptr<const LogicConfiguration> logicConfiguration)
    : _context(context), _state(std::move(state)), _logicConfiguration(std::move(logicConfiguration)) {
    _state->ClearOnlinePlayers();
}

const HexMapConfiguration& HexMapController::Rules() const { return *_logicConfiguration->Events->HexMap; }

// Answers a copy, so a notification can keep it while EventsHistory grows. The playerId is empty
// when no member caused the event, as with a returning horde.
HexMapEventData HexMapController::Record(const std::string& playerId, int32_t cellIndex, HexMapEventType type) {
    _state->EventsHistory.push_back({playerId, cellIndex, type});
    return _state->EventsHistory.back();
}

// ---- the course of the event ----

bool HexMapController::Tick() {
    // The tick that starts the event does nothing else; refills, respawns and battle limits begin
    // with the next one.
    if (!_state->Started) {
        if (_state->TimeToStart() >= 1) return false;
        _state->StartEvent();
        _context.SendMessageToAll(StartHexMapNotification());
        return false;
    }
    if (_state->Finished) return true;
    const int64_t now = GLH::ServerTimeSeconds();
    RefillEnergies(now);
    RespawnHordes(now);
    // Time alone does not end the event: battles still running may be finished and earn points.
    // ExpireBattles comes after this test, so dropping the last battle ends the event one tick
    // later.
    if (_state->TimeOut() && _state->CurrentBattles.Empty()) {
        FinishEvent();
        return true;
    }
    ExpireBattles(now);
    return false;
}

// An interval of 0 or less turns refills off. The next refill is counted from now, not from when
// this one was due: with an interval of 3600 and 10000 seconds gone by, players are filled up once
// and then wait another 3600.
void HexMapController::RefillEnergies(int64_t now) {
    const int64_t interval = Rules().GetEnergyRefillIntervalSeconds(_state->Duration);
    if (interval <= 0 || now < _state->LastEnergyUpdateTime + interval) return;
    _state->LastEnergyUpdateTime = now;
    for (const auto& [id, player] : _state->Players) {
        HexMapPlayerEnergyAddedNotification refill;
        refill.PlayerId = id;
        refill.EnergyAdded = Rules().MaxEnergy - player->EnergyLeft;
        refill.LastEnergyUpdateTime = now;
        player->EnergyLeft = Rules().MaxEnergy;
        if (player->IsOnline) _context.SendMessage(id, refill);
    }
    _context.RequestImmediateSave();
}

// The waiting list only tells which cells to look at; the time is read from the revealed cell
// itself. The horde returns with its full count, and the attacks counted on the cell are
// forgotten.
void HexMapController::RespawnHordes(int64_t now) {
    std::vector<HexCellState>& waiting = _state->HordeCellsToRespawn;
    bool anyIsBack = false;
    // Runs from the back, since an erase shifts only the entries behind it, which have been looked
    // at already.
    for (auto i = std::ssize(waiting) - 1; i >= 0; i--) {
        const int32_t index = At(waiting, i).Index;
        const auto cell = _state->GetRevealedCellWithContents(index);
        if (cell && (cell->HordeRespawnTime <= 0 || cell->HordeRespawnTime > now)) continue;
        waiting.erase(waiting.begin() + i);
        if (!cell) {
            _context.LogWarning("Trying to respawn horde on a unrevealed cell with index: " + std::to_string(index));
            continue;
        }
        cell->HordeRespawnTime = 0;
        cell->PlayerIdToAttackTimes.reset();
        cell->HordeEnemiesLeft = Rules().HordeTotalBattleEnemyCount;
        HexMapEnemyRespawnNotification respawn;
        respawn.CellState = *cell;
        respawn.EventData = Record("", index, HexMapEventType::HordeSpawned);
        _context.SendMessageToAll(respawn);
        anyIsBack = true;
    }
    if (anyIsBack) _context.RequestImmediateSave();
}

void HexMapController::ExpireBattles(int64_t now) {
    // Goes over a list made beforehand, because Remove changes CurrentBattles inside the loop.
    for (const HexMapCurrentBattleInfo& battle : _state->CurrentBattles.Values().ToList()) {
        FinishHexMapBattleNotification dropped;
        dropped.CellState = CellAsShown(battle.CellIndex);
        const int32_t limit =
            dropped.CellState.HasTitan() ? Rules().TitanBattleSecondsLimit : Rules().HordeBattleSecondsLimit;
        // With a limit of 100 seconds a battle stays at 130 and goes at 131. The energy and the
        // attack counted by StartBattle are not given back, and a result that arrives later finds
        // no battle in HandleFinishBattle.
        if (now - battle.StartTime <= limit + BattleTimeOutSafetyMarginSeconds) continue;
        _context.LogDebug("Removing battle because of TimeOut. attacker: " + battle.AttackerId);
        _state->CurrentBattles.Remove(battle.AttackerId);
        dropped.TimedOut = true;
        dropped.BattleStartTime = battle.StartTime;
        dropped.Player = Present(_state->GetPlayer(battle.AttackerId));
        _context.SendMessageToAll(dropped);
    }
}

void HexMapController::FinishEvent() {
    _state->Finish();
    _context.SendMessageToAll(FinishHexMapNotification());
    std::vector<RankedName> explorers;
    for (const PointsByPlayer& row : _state->GetPointsByPlayer()) explorers.push_back({row.Player->Name, row.Points});
    if (explorers.empty()) return;
    _context.SendAllianceEvent(AllianceEventType::TopHexMapPlayers, AllianceRankingText(explorers));
}

// ---- members ----

void HexMapController::AddPlayer(const HexMapPlayerState& player) {
    if (_state->GetPlayer(player.Id)) return;
    _state->AddPlayer(player);
    HexMapPlayerAddedNotification added;
    added.Player = player;
    _context.SendMessageToAll(added);
    _context.RequestImmediateSave();
}

void HexMapController::RemoveHexMapPlayer(const std::string& memberId) {
    HexMapPlayerRemovedNotification removed;
    // The message takes its copy of the id before the removal, so it stays valid even if memberId
    // refers to a string inside the removed player.
    removed.MemberId = memberId;
    if (!_state->RemovePlayer(removed.MemberId)) return;
    _context.SendMessageToAll(removed);
    _context.RequestImmediateSave();
}

std::shared_ptr<HexMapPlayerState> HexMapController::FindForUpdate(const std::string& playerId, const char* what) {
    const auto player = _state->GetPlayer(playerId);
    if (!player) _context.LogDebug(std::string("Ignoring ") + what + " update for " + playerId + ", unknown playerId");
    return player;
}

void HexMapController::UpdatePlayerData(const PlayerData& playerData) {
    const auto player = FindForUpdate(playerData.Id, "member info");
    if (!player || player->SamePlayerData(playerData)) return;
    // The base class's own UpdateFrom is called by name, so what HexMapPlayerState adds for the
    // map is left alone.
    player->PlayerData::UpdateFrom(playerData);
    SendPlayerUpdated(*player);
}

void HexMapController::UpdateMemberRank(const std::string& playerId, AllianceRank rank) {
    const auto player = FindForUpdate(playerId, "member rank");
    if (!player || player->Rank == rank) return;
    player->Rank = rank;
    SendPlayerUpdated(*player);
}

void HexMapController::SendPlayerUpdated(const HexMapPlayerState& player) {
    HexMapPlayerUpdatedNotification updated;
    updated.Player = player;
    _context.SendMessageToAll(updated);
}

HexMapPushNotification HexMapController::PlayerConnected(const std::string& playerId) {
    // Comes first, so that the snapshot built below already shows the player online.
    SetOnline(playerId, true);
    HexMapPushNotification push;
    push.HexMapState = std::make_shared<HexMapClientState>(*_state);
    return push;
}

void HexMapController::SetOnline(const std::string& playerId, bool online) {
    if (!_state->MarkPlayerAsOnline(playerId, online)) return;
    HexMapPlayerOnlineNotification presence;
    presence.PlayerId = playerId;
    presence.Online = online;
    _context.SendMessageToAll(presence);
}

// ---- walking ----

std::string HexMapController::MovePlayer(const std::string& playerId, const std::vector<int32_t>& path) {
    // The whole path is judged before anything changes, so a refused walk costs nothing. Taking
    // path.back() below rests on CanMove refusing an empty path.
    const HexMapAction walk = _state->CanMove(Rules(), playerId, path);
    if (!walk) return walk.Error;
    const int32_t goal = path.back();
    walk.Player->EnergyLeft -= walk.EnergyCost;
    walk.Player->CurrentCellIndex = goal;

    HexMapPlayerMovedNotification move;
    // Only the goal is explored, not the cells passed on the way. Without exploring, the message
    // keeps its lists unset.
    if (!_state->IsCellRevealed(goal)) Explore(goal, playerId, move);
    if (Rules().IsCampsite(goal)) walk.Player->RefillItems();
    _state->AddPoints(playerId, move.PointsWon);
    move.Player = *walk.Player;
    move.Path = path;
    _context.SendMessageToAll(move);
    return {};
}

// A step into the fog shows the cell, and the water and the enemies beside it. Chests are found only by stepping on
// them.
void HexMapController::Explore(int32_t cellIndex, const std::string& playerId, HexMapPlayerMovedNotification& move) {
    // Both lists are optional, and the helpers below write through them without a check, so they
    // must be created first.
    move.UpdatedCells.emplace();
    move.EventsData.emplace();
    Discover(cellIndex, playerId, move);
    for (const int32_t neighbor : Rules().GetNeighbors(cellIndex, 1)) {
        if (_state->IsCellRevealed(neighbor)) continue;
        // Water is sent as a bare cell and earns nothing, while an enemy scores like the goal
        // itself: a step that uncovers two enemies earns three times the cell score. Other
        // walkable neighbours stay hidden.
        if (!Rules().IsWalkable(neighbor)) {
            _state->RevealCell(neighbor);
            move.UpdatedCells->emplace_back(neighbor);
        } else if (GLH::Lookup(_state->CellContents, neighbor).HasEnemy()) {
            Discover(neighbor, playerId, move);
            RevealWaterAround(neighbor, move);
        }
    }
}

// RevealCellContents has to run before the cell is copied into the message, because it fills in
// the titan's level and health or the horde's count.
void HexMapController::Discover(int32_t cellIndex, const std::string& playerId, HexMapPlayerMovedNotification& move) {
    _state->RevealCell(cellIndex);
    if (const auto found = RevealCellContents(cellIndex))
        move.EventsData->push_back(Record(playerId, cellIndex, *found));
    move.UpdatedCells->push_back(CellAsShown(cellIndex));
    move.PointsWon += Rules().GetCellRevealedScore(_state->Difficulty);
}

void HexMapController::RevealWaterAround(int32_t cellIndex, HexMapPlayerMovedNotification& move) {
    for (const int32_t neighbor : Rules().GetNeighbors(cellIndex, 1)) {
        if (Rules().IsWalkable(neighbor) || _state->IsCellRevealed(neighbor)) continue;
        _state->RevealCell(neighbor);
        move.UpdatedCells->emplace_back(neighbor);
    }
}

// Answers what was found.
std::optional<HexMapEventType> HexMapController::RevealCellContents(int32_t cellIndex) {
    const HexMapCellContents* const contents = _state->CellContents.TryGetValue(cellIndex);
    if (!contents) return {};
    HexCellState& cell = _state->RevealCellContents(*contents);
    if (cell.HasTitan()) {
        const auto& titan = GLH::Resolve(*cell.EnemyId, _logicConfiguration->Battle->Enemies);
        // Level and full health are settled at discovery and stored in the cell, where later
        // damage is measured against them.
        cell.TitanLevel = Rules().GetTitanLevel(_state->Difficulty);
        cell.TitanMaxHealth = titan->GetStatValueAtLevel(CharacterStat::Health, cell.TitanLevel);
        cell.TitanDamageReceived = 0;
        return HexMapEventType::TitanFound;
    }
    if (cell.HasHorde()) {
        cell.HordeEnemiesLeft = Rules().HordeTotalBattleEnemyCount;
        return HexMapEventType::HordeFound;
    }
    if (cell.HasTreasureChest) return HexMapEventType::TreasureChestFound;
    if (cell.HasRelicChest) return HexMapEventType::RelicChestFound;
    return {};
}

// A cell without stored contents, such as water, comes back bare with just its index, so callers
// need no null check. The answer is a copy.
HexCellState HexMapController::CellAsShown(int32_t cellIndex) const {
    const auto cell = _state->GetRevealedCellWithContents(cellIndex);
    return cell ? *cell : HexCellState(cellIndex);
}

// ---- fighting ----

std::string HexMapController::StartBattle(const std::string& playerId, const HexMapState::Team& attackingTeamMembers,
                                          const HexMapState::Amounts& items, const HexMapState::Amounts& blessings) {
    // The cost is settled before this attack is counted below. Items are only checked here; the
    // amounts left after the fight are written by HandleFinishBattle.
    const HexMapAction attack = _state->CanStartAttack(Rules(), playerId, attackingTeamMembers, items, blessings);
    if (!attack) return attack.Error;
    HexCellState& cell = *attack.Cell;
    attack.Player->EnergyLeft -= attack.EnergyCost;
    if (!cell.PlayerIdToAttackTimes) cell.PlayerIdToAttackTimes.emplace();
    cell.PlayerIdToAttackTimes->SetItem(playerId, HexMapState::GetPlayerAttackCount(playerId, cell) + 1);
    // Keyed by player, so each has at most one battle, while several players may fight in the same
    // cell at once.
    _state->CurrentBattles.SetItem(playerId, {playerId, cell.Index, GLH::ServerTimeSeconds()});

    StartHexMapBattleNotification started;
    started.CellState = cell;
    started.Player = *attack.Player;
    _context.SendMessageToAll(started);
    _context.RequestImmediateSave();
    return {};
}

void HexMapController::HandleFinishBattle(const std::string& playerId, const HexMapBattleResult& battleResult,
                                          int64_t battleTimeMillis, const FinishHexMapBattleNotification& before) {
    // Nothing is listed if the battle has timed out or was finished before, so a repeated result
    // counts for nothing.
    const HexMapCurrentBattleInfo* const battle = _state->CurrentBattles.TryGetValue(playerId);
    if (!battle) return;
    const auto cell = _state->GetRevealedCellWithContents(battle->CellIndex);
    if (!cell || !cell->HasEnemy()) {
        return _context.LogWarning(playerId +
                                   " tries to finish unknown battle in cell: " + std::to_string(battle->CellIndex));
    }
    FinishHexMapBattleNotification outcome;
    // Read before Remove, because battle points into CurrentBattles and must not be used
    // afterwards.
    outcome.BattleStartTime = battle->StartTime;
    _state->CurrentBattles.Remove(playerId);
    // The result holds totals, and before holds what was already counted: 500 damage in all with
    // 300 before counts 200 now.
    outcome.DamageDone = battleResult.TitanHealthDamageDone - before.DamageDone;
    outcome.EnemiesKilled = battleResult.HordeEnemiesKilled - before.EnemiesKilled;
    if (cell->HasTitan()) {
        DamageTitan(*cell, outcome);
    } else {
        // Earlier kills are added back, since the time bonus covers the whole battle. With 60
        // points now, 40 before and a bonus of 500 per mil, 100 * 500 / 1000 = 50 is added, making
        // 110.
        const int32_t killed = ThinHorde(*cell, outcome) + before.EnemiesKilled;
        if (battleResult.IsVictory)
            outcome.PointsWon +=
                (outcome.PointsWon + before.PointsWon) * TimeBonusPerMil(killed, battleTimeMillis) / 1000;
    }
    _state->AddPoints(playerId, outcome.PointsWon);

    if (cell->EnemyDefeated()) {
        using enum HexMapEventType;
        outcome.EventData = Record(playerId, cell->Index, cell->HasTitan() ? TitanDefeated : HordeDefeated);
        // EventData holds the defeat; the key gets its own entry in the history and reaches the
        // members through KeyCollected.
        outcome.KeyCollected = _state->CollectKeyIfNeeded(*cell);
        if (outcome.KeyCollected) Record(playerId, cell->Index, TreasureKeyCollected);
    }

    HexMapPlayerState& player = Present(_state->GetPlayer(playerId));
    for (const auto& [hero, health] : battleResult.OwnedHeroIdToHeroHealth) player.SetHeroCurrentHealth(hero, health);
    for (const auto& [item, amount] : battleResult.ItemIdToAmountLeft) player.SetItemAmountLeft(item, amount);
    outcome.Player = player;
    outcome.CellState = *cell;
    _context.SendMessageToAll(outcome);
    _context.RequestImmediateSave();
}

// This and the next count only what others have left meanwhile.
void HexMapController::DamageTitan(HexCellState& cell, FinishHexMapBattleNotification& outcome) const {
    // With 100 health left and 150 damage done, 100 count and ReducedPoints is set. With no health
    // left, neither the titan nor PointsWon changes.
    const int32_t health = cell.TitanCurrentHealth();
    const int32_t damage = std::min(health, outcome.DamageDone);
    outcome.ReducedPoints = outcome.DamageDone > health;
    if (damage < 1) return;
    outcome.PointsWon = Rules().GetTitanDamageScore(health, health - damage);
    cell.TitanDamageReceived += damage;
}

int32_t HexMapController::ThinHorde(HexCellState& cell, FinishHexMapBattleNotification& outcome) {
    const int32_t left = cell.HordeEnemiesLeft;
    const int32_t killed = std::min(left, outcome.EnemiesKilled);
    outcome.ReducedPoints = outcome.EnemiesKilled > left;
    // Also keeps a horde that is already beaten from being listed for respawn a second time or
    // having its return put off.
    if (killed < 1) return 0;
    outcome.PointsWon = Rules().GetHordeEnemiesDefeatedScore(left, left - killed, _state->Difficulty);
    cell.HordeEnemiesLeft -= killed;
    if (cell.EnemyDefeated()) {
        cell.HordeRespawnTime = GLH::ServerTimeSeconds() + Rules().GetHordeSecondsToRespawn(_state->Duration);
        _state->HordeCellsToRespawn.push_back(cell);
    }
    return killed;
}

// bonus = most * expected / (9 * time + expected): all of it at no time, a tenth at the expected time.
int32_t HexMapController::TimeBonusPerMil(int32_t killed, int64_t battleTimeMillis) const {
    if (battleTimeMillis < 0) return 0;
    // In milliseconds. With 10 kills at 2 seconds each, expected is 20000. A battle of 10000 gives
    // an average of (90000 + 20000) / 10 = 11000, then 2000000 / 11000 = 181 per mil, and of a
    // maximum of 500 that leaves 90.
    const int64_t expected = killed * Rules().ScorePointsEnemySecondsForTenPercentScore * 1000;
    const int64_t average = (std::min<int64_t>(battleTimeMillis, INT32_MAX) * 9 + expected) / 10;
    // The average is 0 when there were no kills and hardly any time, and the bonus is then 0.
    return static_cast<int32_t>(DivOrZero(expected * 100, average) * Rules().ScorePointsTimeBonusMaxIncrementPerMil /
                                1000);
}

// ---- chests ----

std::string HexMapController::CollectChest(const std::string& playerId) {
    const HexMapAction opening = _state->CanCollectChest(playerId);
    if (!opening) return opening.Error;
    HexCellState& cell = *opening.Cell;
    cell.ClaimChest();
    _state->ChestKeys--;

    HexMapChestCollectedNotification opened;
    if (cell.HasRelicChest) {
        // The blessing is looked up in CellContents by the cell's index; the entry of a relic
        // chest has to name one.
        opened.BlessingId = GLH::Resolve(cell.Index, _state->CellContents).BlessingId;
        _state->AddBlessing(Present(opened.BlessingId));
        opened.EventData = Record(playerId, cell.Index, HexMapEventType::RelicChestOpened);
    } else {
        _state->TreasureChestsCollected++;
        opened.EventData = Record(playerId, cell.Index, HexMapEventType::TreasureChestOpened);
    }
    opened.CellIndex = cell.Index;
    opened.PlayerId = playerId;
    opened.TreasureChestsCollected = _state->TreasureChestsCollected;
    opened.PointsWon = Rules().GetOpenChestScore(_state->Difficulty);
    _state->AddPoints(playerId, opened.PointsWon);
    _context.SendMessageToAll(opened);
    _context.RequestImmediateSave();
    return {};
}

// ---- for development ----

void HexMapController::DebugRevealHexMap() {
    DebugRevealHexMapNotification revealed;
    revealed.UpdatedCells.emplace();
    // The answers of RevealCellContents are dropped, so this records no events and gives no
    // points. All cells go out in one message.
    for (int32_t cell = 0; cell < Rules().TotalCellCount(); cell++) {
        _state->RevealCell(cell);
        RevealCellContents(cell);
        revealed.UpdatedCells->push_back(CellAsShown(cell));
    }
    _context.SendMessageToAll(revealed);
    _context.RequestImmediateSave();
}

void HexMapController::DebugDonateHexMapRelics() {
    for (const std::string& id : Rules().BlessingIds) _state->AddBlessing(id);
    DebugDonateHexMapRelicsNotification donated;
    donated.BlessingIds = Rules().BlessingIds;
    _context.SendMessageToAll(donated);
    _context.RequestImmediateSave();
}

}  // namespace morvik
