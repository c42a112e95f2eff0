/*
 * Lets made-up members play their alliance's hex map. On each server tick TakeDueTurns works out
 * for every expedition which turns have come due, including those missed while the server stood
 * still, and plays them in order of time. For each turn PlayMadeUpExplorer takes a snapshot of the
 * map and asks the made-up members one after another until one of them acts. That one opens a
 * chest, fights or walks, choosing by the snapshot and acting through operations played on the
 * world.
 */
#include <algorithm>

#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "server/each_apart.h"
#include "server/hexmap/expeditions.h"
#include "server/population/line_ups.h"
#include "server/server_tables.h"

// Made-up members see what a client sees of the map, and act by a client's operations.

namespace morvik {

namespace {

// The unwatched pause is also the step by which missed time is made up, even if somebody is
// watching now.
constexpr int64_t SecondsBetweenWatchedTurns = 15, SecondsBetweenUnwatchedTurns = 1800;
constexpr int64_t SecondsOfRest = 300;             // when all are too tired
constexpr int64_t SecondsOfLastChance = 6 * 3600;  // until then the chests are left to real members
constexpr int32_t MostActionsOfExplorer = 24;      // about what a hand manages before the time is up
constexpr int64_t MillisPerExplorersAction = 3500;

// Made for a single Act and then thrown away: it holds references to the caller's snapshot and
// must not outlive it.
class MadeUpExplorer {
public:
    MadeUpExplorer(World& world, ServerPlayer& player, const HexMapClientState& map, const HexMapState& stored,
                   bool opensChests)
        : _world(world),
          _player(player),
          _map(map),
          _stored(stored),
          _self(*map.Players.Item(player.PlayerId)),
          _rules(*world.Rules()->Events->HexMap),
          _opensChests(opensChests && map.ChestKeys > 0) {}

    // Tries the chest first, then a fight, then a walk. False means that nothing was done on the
    // map, and the next member may try.
    bool Act() {
        FormTeam();
        if (_opensChests && _map.CanCollectChest(_self.Id)) {
            _world.Play(_player, std::make_shared<CollectHexMapChestOperation>());
            return true;
        }
        const HexMapAction attack = _map.CanStartAttack(_rules, _self.Id, _team, {}, _map.BlessingsToAmounts);
        if (!attack || IsEmbattled(attack.Cell->Index)) return Walk();
        Fight(*attack.Cell);
        return true;
    }

private:
    void FormTeam() {
        if (_world.StateOf(_player).Heroes->GetHexMapAttackTeam().IsEmpty()) {
            const auto update = std::make_shared<UpdateRequirementTeamOperation>();
            update->TeamId = Heroes::HexMapAttackTeamId;
            update->Team = BestLineUp(_world.StateOf(_player));  // the saved ones may cost too much by now
            _world.Play(_player, update);
        }
        // A copy, so laying down weapons changes the team for this fight but not the saved one.
        TeamDefinition team = _world.StateOf(_player).Heroes->GetHexMapAttackTeam();
        _world.StateOf(_player).Heroes->LayDownUnfitWeapons(team);  // he has not met the newest rules yet
        _team = _self.GetTeamMemberDefinitions(team.TeamMembers);
    }

    void Fight(const HexCellState& cell) {
        if (_world.StateOf(_player).Battling->BattleData)  // of a turn that failed
            _world.Play(_player, std::make_shared<ResetBattleDataOperation>());
        const auto start = std::make_shared<StartHexMapBattleOperation>(cell);
        start->TeamMembers = _team;
        start->BlessingsToAmounts = _map.BlessingsToAmounts;
        _world.Play(_player, start);
        BattleData& battle = Present(_world.StateOf(_player).Battling->BattleData);
        battle.ReplayIfNeeded(_world.Rules());
        const std::shared_ptr<BattleLogic> logic = battle.Logic;
        AutoPlayer hand(*logic, DeterministicRandom::WithSeed(_world.NewSeed()));
        const auto finish = std::make_shared<FinishBattleOperation>();
        // Stops at a decided battle, a missing action or the limit, and the battle is handed in
        // either way. Ten actions report 35000 milliseconds.
        for (int32_t actions = 0; actions < MostActionsOfExplorer && !logic->IsBattleFinished(); actions++) {
            const std::shared_ptr<BattleAction> action = hand.NextAction();
            if (!action) break;
            _world.Play(_player, std::make_shared<PerformBattleActionOperation>(action));
            finish->BattleTimeMillis += MillisPerExplorersAction;
        }
        _world.Play(_player, finish);
    }

    // A foe whom a real member fights at this moment is left to him.
    bool IsEmbattled(int32_t index) const {
        return std::ranges::any_of(_stored.CurrentBattles.Values(),
                                   [&](const HexMapCurrentBattleInfo& battle) { return battle.CellIndex == index; });
    }

    // In steps of detour that a cell is worth; none for one without interest.
    std::optional<int32_t> Lure(int32_t index) const {
        if (index == _self.CurrentCellIndex || !_map.IsCellReachable(index, _rules)) return {};
        if (!_map.IsCellRevealed(index))
            return _map.BlockedByNearbyEnemy(index, _rules) ? std::nullopt : std::optional(0);
        const auto cell = _map.GetRevealedCellWithContents(index);
        // Outweighs every distance, so a chest goes first: at distance 5 on a map of 100 cells it
        // seems -95 away, while a foe next door seems -2.
        if (cell && cell->HasValidChest() && _opensChests) return _rules.TotalCellCount();  // time is short
        // The energy must exceed the cost of the attack, which leaves at least 1 for the way
        // there.
        const bool canFight = cell && cell->HasAliveEnemy() && !IsEmbattled(index) &&
                              HexMapState::IsTeamAlive(_self, _team) &&
                              _self.EnergyLeft > HexMapState::GetAttackEnergyCost(_rules, _self.Id, *cell);
        return canFight ? std::optional(3) : std::nullopt;
    }

    bool Walk() {
        constexpr int32_t Whim = 3;                      // so that they fan out
        std::vector<std::pair<int32_t, int32_t>> goals;  // by how far they seem
        for (int32_t index = 0; index < _rules.TotalCellCount(); index++) {
            const std::optional<int32_t> lure = Lure(index);
            if (!lure) continue;
            const int32_t distance = _rules.HexCoordinatesDistance(_self.CurrentCellIndex, index);
            // The whim adds 0 to 2. A foe at distance 5 comes out at 2 to 4 and an unseen cell at
            // distance 3 at 3 to 5, so either may win.
            goals.emplace_back(distance - *lure + _world.Random.NextInt(Whim), index);
        }
        if (goals.empty()) return false;
        // Equal goals are settled by the lower index. Only the best one is tried; if it can't be
        // walked to, the member does nothing this turn.
        const auto path = _map.FindPath(_self.CurrentCellIndex, std::ranges::min(goals).second, _rules);
        if (!path || !_map.CanMove(_rules, _self.Id, *path)) return false;
        const auto move = std::make_shared<HexMapMovePlayerOperation>();
        move->Path = *path;
        _world.Play(_player, move);
        return true;
    }

    World& _world;
    ServerPlayer& _player;
    const HexMapClientState& _map;
    const HexMapState& _stored;
    const HexMapPlayerState& _self;
    const HexMapConfiguration& _rules;
    const bool _opensChests;
    HexMapState::Team _team;
};

std::vector<ServerPlayer*> ExplorersOf(const World& world, const HexMapState& map) {
    std::vector<ServerPlayer*> players;
    for (const std::string& id : map.Players.Keys()) {
        if (ServerPlayer* player = world.FindPlayer(id)) players.push_back(player);
    }
    return players;
}

// The game's own server stands still while the game is closed: what they would have done meanwhile, until the event's
// last second, they do then. A turn that nobody can use changes nothing, and so stores nothing: the file holds the maps
// of all alliances.
void TakeDueTurns(World& world, const std::shared_ptr<ExpeditionRecord>& record) {
    const HexMapState& map = *record->Map;
    // It may have begun meanwhile, and also ended.
    if (!map.Started && world.Now() >= map.StartTime) Expedition(world, record).Controller.Tick();
    if (!map.Started || map.Finished) return;
    const bool watched = std::ranges::any_of(ExplorersOf(world, map), &ServerPlayer::Online);
    const int64_t pause = watched ? SecondsBetweenWatchedTurns : SecondsBetweenUnwatchedTurns;
    // Only ever brings the turn forward: when a member comes online, a wait of up to 1800 seconds
    // shrinks to 15 at most.
    record->NextMadeUpTurn = std::min(record->NextMadeUpTurn, world.Now() + pause);
    const int64_t last = std::min(world.Now(), map.EndTime() - 1);
    const int64_t due = std::max(record->NextMadeUpTurn, record->MadeUpRestUntil);
    if (last < due) return;

    // One turn for the due time and one for each full pause since. With 4000 seconds between due
    // and last there are 3, at last - 3600, last - 1800 and last.
    const int64_t turns = 1 + (last - due) / SecondsBetweenUnwatchedTurns;
    // Set before the turns are played and cleared by one that succeeds, so it stands if nobody
    // could act or an exception ends the loop.
    record->MadeUpRestUntil = world.Now() + SecondsOfRest;
    Expedition expedition(world, record);
    CountLateBattles(world, expedition);
    for (int64_t turn = turns - 1; turn >= 0; turn--) {
        const EarlierTime then(world, last - turn * SecondsBetweenUnwatchedTurns);
        Expedition(world, record).Controller.Tick();  // their energy comes back meanwhile
        if (!PlayMadeUpExplorer(world, record)) continue;
        record->NextMadeUpTurn = last + pause;
        record->MadeUpRestUntil = 0;
    }
}

}  // namespace

bool PlayMadeUpExplorer(World& world, const std::shared_ptr<ExpeditionRecord>& record) {
    const RulesClock now(world.Now());
    const HexMapClientState seen(*record->Map);
    std::vector<ServerPlayer*> players = ExplorersOf(world, seen);
    // Has to be asked before the real members are erased below, or it would hold for every
    // alliance.
    const bool opensChests =
        std::ranges::all_of(players, &ServerPlayer::IsMadeUp) || seen.TimeToFinish() < SecondsOfLastChance;
    std::erase_if(players, [](const ServerPlayer* player) { return !player->IsMadeUp(); });
    if (players.empty() || !seen.Started || seen.TimeOut()) return false;
    std::rotate(players.begin(), players.begin() + world.Random.NextInt(static_cast<int32_t>(players.size())),
                players.end());
    // Stops at the first who acts, so nobody decides by a snapshot that another's deed has made
    // stale.
    return std::ranges::any_of(players, [&](ServerPlayer* player) {
        return MadeUpExplorer(world, *player, seen, *record->Map, opensChests).Act();
    });
}

void AddMadeUpExplorers(ServerTables& tables) {
    tables.OnTick.push_back([](World& world) {
        if (Alliances(world).Existing().empty()) return;
        const ExpeditionDirectory& directory = ExpeditionDirectory::Of(world);
        // Read anew on each tick, so the made-up members can be halted while the server runs.
        if (directory.MadeUpMembersRest) return;
        EachApart(directory.Records, [&](const auto& record) { TakeDueTurns(world, record); });
    });
}

}  // namespace morvik
