#pragma once

#include <functional>
#include <memory>

#include "rules/battle/modes/battling_state.h"
#include "rules/events/event_battle_score.h"
#include "server/battle/battle_clock.h"
#include "server/server_tables.h"

// The server's side of battles. It needs no replay of its own: the rules apply every action to the player's live state.

namespace morvik {

// The chance of every start, the scores of events, and "nobody" as the opponent in a war.
void AddBattleAnswers(ServerTables& tables);
// The opponents of raids, outposts and tournaments, and what a raid gives and takes.
void AddRaidAnswers(ServerTables& tables);

// Of one that ends, or would end, with that operation.
EventBattleScore ScoreOfEventBattle(const OperationCall& call, const BattleData& battle, const BattleResult& result,
                                    const Operation& ending);

// With its logic: what was fought so far counts, when the time to come back is over. None for one that cannot be
// played.
const BattleData* OpenBattleOf(World& world, ServerPlayer& player);

// For every battle that ends: by its finish, or by the start of the next one.
void OnBattleFinished(ServerTables& tables,
                      std::function<void(OperationCall& call, const BattleFinishedEvent& battle)> handler);

// For whoever runs the wars, in a handler of the reservation. None refuses it.
void AnswerWarOpponent(OperationCall& call, std::shared_ptr<WarOpponent> opponent);

}  // namespace morvik
