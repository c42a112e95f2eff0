#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/messages/operation_response.h"

namespace morvik {

class AllianceSummary;
class OpponentData;
class PvpBattleResult;
class ServerPlayer;
class ServerTables;
class TeamData;
class TeamDefinition;
class World;

// What raids, seasons and tournaments share on the server.

std::optional<AllianceSummary> AllianceSummaryOf(World& world, const ServerPlayer& player);
std::shared_ptr<OpponentData> DefenderOf(World& world, ServerPlayer& player, const TeamDefinition& team);
// Its start, by the newest rules: they may have moved it since he joined.
int64_t RaidSeasonOf(World& world, ServerPlayer& player);
bool AwaitsSeasonRewards(World& world, ServerPlayer& player);  // else the one that he has joined is settled
OpponentStatus RaidStatusOf(World& world, ServerPlayer& player);
// With what is at stake. The defender's status must be Ok.
std::shared_ptr<OpponentData> RaidOpponentOf(World& world, ServerPlayer& attacker, ServerPlayer& defender);
// Ever: his history forgets.
bool HasRaided(const World& world, const ServerPlayer& player);
// Stands before the id of the commander who holds an outpost: his page is shown, but the fight takes nothing from him.
inline constexpr std::string_view OutpostOf = "outpost ";
ServerPlayer* FindCommander(const World& world, std::string_view id);  // with or without that
// Sends both sides their result: what the one wins, the other loses, unless his shield is up.
void SettleRaid(World& world, ServerPlayer& attacker, const PvpBattleResult& fight, int64_t time);

// One of the few that `distance` finds closest among those whom `fits`; none when nobody does.
ServerPlayer* ChooseClosePlayer(World& world, const std::function<bool(ServerPlayer&)>& fits,
                                const std::function<int32_t(ServerPlayer&)>& distance);

// Who suits the player's trophies and strength, for either to raid the other. Comrades only when there is nobody else.
ServerPlayer* ChooseRaidRival(World& world, ServerPlayer& player, const std::function<bool(ServerPlayer&)>& fits);

// A real battle, played automatically to its end, for a made-up attacker.
std::shared_ptr<const PvpBattleResult> FightByItself(World& world, TeamData attackers, const OpponentData& defender,
                                                     const std::string& ruleId = "");
// Brings a made-up player's state up to now, with all that he was sent.
void CatchUpMadeUpPlayer(World& world, ServerPlayer& player);
int32_t DefensePowerOf(World& world, ServerPlayer& player);
// So many raids of the made-up players on each other, if there are any yet.
void LetMadeUpPlayersRaid(World& world, int32_t raids);

// For commands. Never backwards.
void MoveClockTo(World& world, int64_t time);

void AddMadeUpRaids(ServerTables& tables);
void AddRaidSeasons(ServerTables& tables);
void AddTournaments(ServerTables& tables);

}  // namespace morvik
