/*
 * Ties the titan hunts to the server's ticks, alliance changes, operations, requests and commands.
 * The hooks keep no state of their own: they hand each event to a Titans object made on the spot.
 * A player's fight passes through in order: it gets its target before the start operation, is
 * noted as an attack at the start, watched during its actions, and counted or forgotten at the
 * end. The titan command steers the same hunt by hand.
 */
#include "net/messages/alliance_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/titans/titans.h"
#include "server/battle/battle_answers.h"
#include "server/public_data.h"

namespace morvik {

namespace {

void AnswerTopDamage(RequestCall& call, const GetTitanTopDamageListRequest& request) {
    const AllianceRecord* alliance = Alliances(call.World).Of(call.Player);
    const TitanHunt* hunt = alliance ? Titans(call.World).Of(alliance->Id) : nullptr;
    // Of gives the latest hunt, so the list of a titan is refused once its successor has appeared,
    // even while fights with it are still open.
    if (!hunt || hunt->Titan.Id != request.TitanId) return call.Refuse("titan.not_found");
    GetTitanTopDamageListResponse response;
    response.TitanId = request.TitanId;
    for (const DamageByPlayerId& entry : hunt->Ranking) {
        if (ServerPlayer* player = call.World.FindPlayer(entry.PlayerId))
            response.TopPlayers.push_back({PlayerDataOf(call.World, *player), entry.Damage});
    }
    call.Answer(response);
}

void StartTitanNow(World& world, AllianceRecord& alliance, int32_t stars, const std::string& enemyId) {
    const auto* enemy = world.Rules()->Battle->Enemies.TryGetValue(enemyId);
    const bool isTitan = enemy && ((*enemy)->Type == EnemyType::Titan || (*enemy)->Type == EnemyType::RareTitan);
    // An empty id passes, since Spawn then takes the enemy whose turn it is.
    if (!enemyId.empty() && !isTitan) throw ArgumentException("There is no such titan");
    Titans titans(world);
    // Spawn makes the new hunt the latest, and Advance settles no other. A hunt still unsettled by
    // then would give neither score nor loot.
    if (TitanHunt* last = titans.Of(alliance.Id); last && !last->Titan.Processed) titans.Settle(alliance, *last);
    titans.Spawn(alliance, stars, enemyId);
}

std::string RunTitanCommand(World& world, AllianceRecord& alliance, const std::vector<std::string>& words) {
    const std::string& verb = words[0];
    // TitanCommand has brought words to three, so the indexes hold. A word that does not begin
    // with a number makes stoi throw.
    const int32_t number = words[1].empty() ? 0 : std::stoi(words[1]);
    if (verb == "start") StartTitanNow(world, alliance, number, words[2]);
    Titans titans(world);
    TitanHunt* hunt = titans.Of(alliance.Id);
    // Without a verb the command just tells the state, which works for a hunt that is over too.
    // After a start, hunt is already the new one.
    if (!hunt || (!verb.empty() && !hunt->IsOn(world.Now()))) throw ArgumentException("No titan is being hunted");
    TitanState& titan = hunt->Titan;
    if (verb == "hit") {
        for (int32_t left = std::max(1, number); left > 0 && titans.LetMadeUpMemberHit(alliance, *hunt);) left--;
    } else if (verb == "kill") {
        titan.DamageReceived = titan.MaxHealth;
        // Hit, which notes the time of death otherwise, is bypassed here, and EndTime would give
        // the escape time while KilledAt is 0.
        hunt->KilledAt = world.Now();
        titans.Settle(alliance, *hunt);
    } else if (verb == "repair") {
        titan.ArmorRepairTime = world.Now() + number;
    } else if (verb == "escape") {
        titan.EscapeTime = world.Now() + number;
        // With "escape 60" the tick settles the hunt later; with 0 or no number it is settled
        // here, without waiting for open fights.
        if (number <= 0) titans.Settle(alliance, *hunt);
    } else if (verb != "start" && !verb.empty()) {
        throw ArgumentException("See help");
    }
    Alliances(world).PushData(alliance);
    return titan.EnemyConfigId + ", " + std::to_string(titan.Stars) + " stars, health " +
           std::to_string(titan.CurrentHealth()) + " of " + std::to_string(titan.MaxHealth);
}

std::string TitanCommand(World& world, std::vector<std::string> words) {
    words.resize(3);
    for (const auto& player : world.Players()) {
        AllianceRecord* alliance = player->Online ? Alliances(world).Of(*player) : nullptr;
        if (alliance) return RunTitanCommand(world, *alliance, words);
    }
    throw ArgumentException("Nobody is online in an alliance");
}

// The client ends a fight in time. One that still goes on long afterwards is none, however slowly it began.
void WatchTheClock(OperationCall& call, const PerformBattleActionOperation& action) {
    const auto* battle = dynamic_cast<const TitanBattleData*>(call.State.Battling->BattleData.get());
    const int64_t limit = call.State.Config->Battle->TitanBattleSecondsLimit + BattleClock::TitanFight;
    // Once forgotten, the attack has no entry left in the hunt, so its result adds no damage if
    // the battle ends after all.
    if (battle && SecondsInBattle(call.World, call.Player, *battle, action) > limit)
        Titans(call.World).ForgetAttack(call.Player);
}

}  // namespace

void AddTitanAnswers(ServerTables& tables) {
    tables.OnTick.push_back([](World& world) {
        if (!Alliances(world).Existing().empty()) Titans(world).Tick();
    });
    tables.DescribeOwnAlliance.push_back([](World& world, const AllianceRecord& alliance, ServerPlayer& viewer,
                                            AllianceData& data) { Titans(world).Describe(alliance, viewer, data); });
    tables.OnAllianceChange.push_back([](World& world, const AllianceChange& change) {
        if (change.What == AllianceChange::Kind::Disbanded) Titans(world).Disband(change.Alliance.Id);
        if (change.What == AllianceChange::Kind::Left) Titans(world).Leave(change.Alliance.Id, *change.Player);
    });
    tables.OnOnline.push_back([](World& world, ServerPlayer& player) { Titans(world).AwaitLateBlows(player); });
    // The rule refuses a start without a titan.
    tables.OnBeforeOperation<StartTitanBattleOperation>(
        [](World& world, ServerPlayer& player, StartTitanBattleOperation& start) {
            start.Titan = Titans(world).TargetOf(player, start);
            // A start made at 100 that gets no target is reported as too late from 131 on; up to
            // 130 it goes on to the rule.
            if (!start.Titan && start.Time + Titans::SecondsOnTheWay < world.Now())
                throw TooLateException("The hunt for " + start.TitanId + " is over");
        });
    // Before the start, which may have ended an earlier battle.
    OnBattleFinished(tables, [](OperationCall& call, const BattleFinishedEvent& finished) {
        // FinishAttack removes the player's attacks on that titan. Run after BeginAttack, it would
        // remove the new attack along with the finished one.
        if (const auto* result = dynamic_cast<const TitanBattleResult*>(finished.BattleResult.get()))
            Titans(call.World).FinishAttack(call.Player, *result);
    });
    tables.OnOperation<StartTitanBattleOperation>(
        [](OperationCall& call, const auto&) { Titans(call.World).BeginAttack(call.Player); });
    tables.OnOperation<ResetBattleDataOperation>(
        [](OperationCall& call, const auto&) { Titans(call.World).ForgetAttack(call.Player); });
    tables.OnOperation<PerformBattleActionOperation>(WatchTheClock);
    // Describe leaves out a titan whose enemy the player's rules lack, so the alliance's data is
    // sent anew once he has other rules.
    tables.OnOperation<ConfigUpdatedOperation>([](OperationCall& call, const auto&) {
        const Alliances alliances(call.World);
        if (const AllianceRecord* alliance = alliances.Of(call.Player)) alliances.PushData(*alliance);
    });
    tables.OnRequest<GetTitanTopDamageListRequest>(AnswerTopDamage);
    tables.Commands.push_back({"titan", "[WHAT]",
                               "of the first who is online in an alliance: start [STARS [ENEMY]], hit [N], kill, "
                               "repair or escape [IN SECONDS]",
                               TitanCommand});
}

}  // namespace morvik
