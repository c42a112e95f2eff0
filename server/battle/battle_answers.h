#pragma once

#include <functional>
#include <initializer_list>
#include <memory>

#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/modes/battling_state.h"
#include "server/battle/battle_clock.h"
#include "server/server_tables.h"

// The server's side of battles. It needs no replay of its own: the rules apply every action to the player's live state.

namespace morvik {

// The chance of every start, and "nobody" as the opponent in a war.
void AddBattleAnswers(ServerTables& tables);
// The opponents of raids, outposts and tournaments, and what a raid gives and takes.
void AddRaidAnswers(ServerTables& tables);

// With its logic: what was fought so far counts, when the time to come back is over. None for one that cannot be
// played.
const BattleData* OpenBattleOf(World& world, ServerPlayer& player);
// Likewise, if a real player has one of these open. He may fight it on without a line and tell it days later: until
// then his prize waits, and so does the record of the contest.
const BattleData* FightOf(World& world, ServerPlayer& player, std::initializer_list<BattleType> types);

// The battle that has ended with that operation: by its finish, or by the start of the next one. None when none has.
const BattleFinishedEvent* FinishedBattleOf(const OperationCall& call);
void OnBattleFinished(ServerTables& tables,
                      std::function<void(OperationCall& call, const BattleFinishedEvent& battle)> handler);

// For whoever runs the wars, in a handler of the reservation. None refuses it.
void AnswerWarOpponent(OperationCall& call, std::shared_ptr<WarOpponent> opponent);

}  // namespace morvik
