#pragma once

#include <functional>
#include <memory>

#include "rules/battle/modes/battling_state.h"
#include "server/server_tables.h"

// The server's side of battles. It needs no replay of its own: the rules apply every action to the player's live state.

namespace morvik {

// The chance of every start, the scores of events, and "nobody" as the opponent in a war.
void AddBattleAnswers(ServerTables& tables);
// The opponents of raids, outposts and tournaments, and what a raid gives and takes.
void AddRaidAnswers(ServerTables& tables);

// Since its start has come here: by the client's clock, but never less than the server has seen of it.
int64_t SecondsInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                        const Operation& operation);

// The client's stopwatch counts, but no battle is shorter than its actions and the clocks say.
int64_t MillisInBattle(const World& world, const ServerPlayer& player, const BattleData& battle,
                       const FinishBattleOperation& finish);

// For every battle that ends: by its finish, or by the start of the next one.
void OnBattleFinished(ServerTables& tables,
                      std::function<void(OperationCall& call, const BattleFinishedEvent& battle)> handler);

// For whoever runs the wars, in a handler of the reservation. None refuses it.
void AnswerWarOpponent(OperationCall& call, std::shared_ptr<WarOpponent> opponent);

}  // namespace morvik
