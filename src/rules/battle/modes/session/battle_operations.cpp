/*
 * Ties the battle operations to the rules that carry them out. The member lists name the fields of
 * each operation, and two constructors fill an operation from the titan or the hex cell that is to
 * be fought. AddBattleOperations then registers the kinds of battle record and binds operation
 * types to methods of BattlingState. An operation that is applied thus goes through a small lambda
 * to the player's Battling state, and what the method returns goes back the same way.
 */
#include "rules/battle/modes/battle_operations.h"

#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/hexmap/hex_cell_state.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(StartBattleOperation) = {MEMBER(BuildVersion), MEMBER(BattleConfigId, Optional)};
MODEL_MEMBERS(StartPveBattleOperation) = {MEMBER(LevelId), MEMBER(MainTeamIndex)};
MODEL_MEMBERS(StartTitanBattleOperation) = {MEMBER(TitanId), MEMBER(InitialHealthDamage), MEMBER(InitialArmorDamage),
                                            MEMBER(MainTeamIndex)};
MODEL_MEMBERS(StartPvpBattleOperation) = {MEMBER(LevelId, Optional), MEMBER(MainTeamIndex)};
MODEL_MEMBERS(StartPvpEventBattleOperation) = {};
MODEL_MEMBERS(StartQuestBattleOperation) = {MEMBER(LevelId), MEMBER(ActiveQuestLineId), MEMBER(MainTeamIndex),
                                            MEMBER(LegendsQuestTeam, Optional)};
MODEL_MEMBERS(StartWarBattleOperation) = {MEMBER(TeamMembers)};
MODEL_MEMBERS(StartHexMapBattleOperation) = {
    MEMBER(LevelId, Optional),
    MEMBER(EnemyId, Optional),
    MEMBER(TitanLevel, Optional),
    MEMBER(TitanMaxHealth, Optional),
    MEMBER(TitanDamageReceived, Optional),
    MEMBER(HordeEnemiesLeft, Optional),
    MEMBER(TeamMembers),
    MEMBER(BattleItemIds),
    MEMBER(BlessingsToAmounts),
};
MODEL_MEMBERS(PerformBattleActionOperation) = {MEMBER(BattleAction)};
// BattleResult, which FinishBattle writes into the operation, is not in this list; neither is
// Results in the list of UseLootTicketsOperation. Both are output of the rule rather than input to
// it.
MODEL_MEMBERS(FinishBattleOperation) = {MEMBER(BattleTimeMillis, Optional), MEMBER(Interrupted, Optional)};
MODEL_MEMBERS(ResetBattleDataOperation) = {};
MODEL_MEMBERS(UseLootTicketsOperation) = {MEMBER(LevelId), MEMBER(TicketAmount)};
MODEL_MEMBERS(RequestOpponentOperation) = {MEMBER(Reroll), MEMBER(OutpostId, Optional), MEMBER(Revenge, Optional),
                                           MEMBER(RevengeIndex, Optional), MEMBER(Free)};
MODEL_MEMBERS(RematchPvpRaidOperation) = {};

// The damage already received becomes the initial damage of this battle. Titan gets a copy of its
// own, so later changes to the passed state do not reach the operation; it is not among the listed
// members.
StartTitanBattleOperation::StartTitanBattleOperation(const TitanState& titan, int32_t mainTeamIndex)
    : TitanId(titan.Id),
      InitialHealthDamage(titan.DamageReceived),
      InitialArmorDamage(titan.ArmorDamageReceived()),
      MainTeamIndex(mainTeamIndex),
      Titan(std::make_shared<TitanState>(titan)) {}

// Copies only what the cell knows of the enemy. The team members, battle items and blessings do
// not come from the cell and have to be set separately.
StartHexMapBattleOperation::StartHexMapBattleOperation(const HexCellState& cell)
    : LevelId(cell.LevelId),
      EnemyId(cell.EnemyId),
      TitanLevel(cell.TitanLevel),
      TitanMaxHealth(cell.TitanMaxHealth),
      TitanDamageReceived(cell.TitanDamageReceived),
      HordeEnemiesLeft(cell.HordeEnemiesLeft) {}

namespace {

// Rule is a pointer to a member function of BattlingState, fixed at compile time, so one template
// serves methods with different return types.
template <class T, auto Rule>
void AddBattleRule(OperationRules& rules) {
    // The operation is passed as a mutable reference because some rules, such as FinishBattle and
    // UseLootTicket, write their results into it. Unary * binds tighter than .*, so Battling is
    // dereferenced first and Rule is then called on it.
    rules.Add<T>([](GameProgress& state, T& operation) { return (*state.Battling.*Rule)(operation); });
}

}  // namespace

void AddBattleOperations(OperationRules& rules) {
    // BattlingState holds its battle by the base type BattleData; here the concrete record types
    // are made known to that family.
    ModelFamilyOf<BattleData>()
        .Add<PveBattleData>()
        .Add<PvpBattleData>()
        .Add<PvpEventBattleData>()
        .Add<TitanBattleData>()
        .Add<QuestBattleData>()
        .Add<EventQuestBattleData>()
        .Add<AllianceWarBattleData>()
        .Add<HexMapBattleData>()
        .Add<MusicEventBattleData>();

    AddBattleRule<StartPveBattleOperation, &BattlingState::StartPveBattle>(rules);
    AddBattleRule<StartTitanBattleOperation, &BattlingState::StartTitanBattle>(rules);
    AddBattleRule<StartPvpBattleOperation, &BattlingState::StartPvpBattle>(rules);
    AddBattleRule<StartPvpEventBattleOperation, &BattlingState::StartPvpEventBattle>(rules);
    AddBattleRule<StartQuestBattleOperation, &BattlingState::StartQuestBattle>(rules);
    AddBattleRule<StartWarBattleOperation, &BattlingState::StartWarBattle>(rules);
    AddBattleRule<StartHexMapBattleOperation, &BattlingState::StartHexMapBattle>(rules);
    AddBattleRule<PerformBattleActionOperation, &BattlingState::PerformBattleAction>(rules);
    AddBattleRule<FinishBattleOperation, &BattlingState::FinishBattle>(rules);
    AddBattleRule<UseLootTicketsOperation, &BattlingState::UseLootTicket>(rules);
    AddBattleRule<RequestOpponentOperation, &BattlingState::RequestOpponent>(rules);
    // The last two methods take no operation, so they do not fit AddBattleRule and are called from
    // lambdas of their own.
    rules.Add<RematchPvpRaidOperation>([](GameProgress& state, auto&) { state.Battling->RematchPvpRaid(); });
    rules.Add<ResetBattleDataOperation>([](GameProgress& state, auto&) { state.Battling->ResetBattleData(); });
}

}  // namespace morvik
