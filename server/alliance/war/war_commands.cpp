#include <algorithm>

#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "server/alliance/war/wars.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

std::string DescribeWar(const WarRecord& war) {
    const AllianceWarPersistedState& state = *war.State;
    const std::string phase = state.Finished  ? "over"
                              : state.Started ? std::to_string(state.TimeToFinish()) + " s to the end"
                                              : std::to_string(state.TimeToStart()) + " s to the start";
    return war.Alliance1.Name + " " + std::to_string(state.Alliance1Points) + " : " +
           std::to_string(state.Alliance2Points) + " " + war.Alliance2.Name + ", " + phase;
}

void MatchNow(World& world, Wars& wars, const AllianceRecord& alliance, const std::string& ruleId) {
    if (!ruleId.empty() && !world.Rules()->Alliance->WarRules.ContainsKey(ruleId))
        throw ArgumentException("There is no such rule");
    if (WarRecord* old = wars.Of(alliance.Id)) {
        if (!old->State->Finished) return;
        wars.Dissolve(*old);
    }
    if (!wars.Match(alliance, ruleId)) throw ArgumentException("The alliance cannot fight, or no enemy is free");
}

void FinishSortie(Wars& wars, WarRecord& war) {
    while (war.Sortie) wars.StepSortie(war);
}

// Shifts the war's times, so that so much of it has passed now. The attacks that this skips are not made up for.
void MoveWarOn(World& world, Wars& wars, WarRecord& war, int64_t elapsed) {
    const auto shift = [&](int64_t seconds) {
        wars.ControllerOf(war).UpdateWarTimes(std::min(war.State->StartTime, world.Now() - seconds),
                                              war.State->Duration);
        wars.ConnectAll(war);
        wars.Advance(war);
    };
    if (!war.State->Started) shift(0);
    FinishSortie(wars, war);
    if (elapsed > 0) shift(elapsed);
}

// Without defences they are all dropped at the start.
void WithdrawDefenses(Wars& wars, WarRecord& war, int32_t allianceId) {
    const AllianceWarPersistedState& state = *war.State;
    for (const auto& player :
         (state.Alliance1Id == allianceId ? state.Alliance1Players : state.Alliance2Players).Values()) {
        AllianceWarTeamData nobody;
        nobody.TeamMembers.resize(player->TeamData.TeamMembers.size());
        wars.ControllerOf(war).UpdateDefenseTeam(player->Id, nobody);
    }
}

void FillChest(World& world, AllianceRecord& alliance) {
    alliance.WarChestPoints = world.Rules()->Alliance->WarPointsNeededForChest;
    for (MemberRecord& member : alliance.Members) member.WarChestPoints = alliance.WarChestPoints;
    CompleteWarChest(world, alliance);
    Alliances(world).PushData(alliance);
}

std::string RunWarCommand(World& world, AllianceRecord& alliance, const std::string& verb,
                          const std::string& argument) {
    Wars wars(world);
    if (verb == "chest") {
        FillChest(world, alliance);
        return "";
    }
    if (verb == "match") MatchNow(world, wars, alliance, argument);
    if (!wars.Of(alliance.Id)) throw ArgumentException("The alliance is in no war");
    WarRecord& war = *wars.Of(alliance.Id);
    const int64_t duration = war.State->Duration;
    const int32_t enemyId = war.Alliance1.Id == alliance.Id ? war.Alliance2.Id : war.Alliance1.Id;
    if (verb == "start") {
        if (argument == "unopposed") WithdrawDefenses(wars, war, enemyId);
        MoveWarOn(world, wars, war, 0);
    } else if (verb == "half") {
        MoveWarOn(world, wars, war, duration * world.Rules()->Alliance->WarSecondBatchEnergyTimePerMil / 1000);
    } else if (verb == "end") {
        MoveWarOn(world, wars, war, duration - (argument.empty() ? 0 : std::stoi(argument)));
    } else if (verb == "attack") {
        FinishSortie(wars, war);
        if (!wars.BeginSortie(war, argument == "ally" ? alliance.Id : enemyId))
            throw ArgumentException("Nobody can attack");
    } else if (verb == "rush") {
        for (int32_t left = argument.empty() ? 1 : std::stoi(argument);
             left > 0 && (war.Sortie || wars.BeginSortie(war)); left--)
            FinishSortie(wars, war);
    } else if (verb == "disconnect") {
        Alliances(world).Notify(alliance, AllianceWarDisconnectedNotification());
    } else if (verb == "reconnect") {
        wars.ConnectAll(war);
    } else if (verb != "match" && !verb.empty()) {
        throw ArgumentException("See help");
    }
    return DescribeWar(war);
}

}  // namespace

void AddWarCommands(ServerTables& tables) {
    tables.Commands.push_back(
        {"war", "[WHAT]",
         "of the first who is online in an alliance: match [RULE], start [unopposed], half, end [IN "
         "SECONDS], attack [ally], rush N, chest, disconnect, reconnect",
         [](World& world, std::vector<std::string> words) {
             words.resize(2);
             for (const auto& player : world.Players()) {
                 AllianceRecord* alliance = player->Online ? Alliances(world).Of(*player) : nullptr;
                 if (alliance) return RunWarCommand(world, *alliance, words[0], words[1]);
             }
             throw ArgumentException("Nobody is online in an alliance");
         }});
}

}  // namespace morvik
