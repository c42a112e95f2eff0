#pragma once

#include <cstdint>

#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/model/teams/team_definition.h"

namespace morvik {

class GameProgress;
class GenericEventDefinition;
class QuestLineConfiguration;
class ServerPlayer;
class World;

// Whom a made-up player takes to the events' lines of that difficulty.
TeamDefinition EventLineUp(const GameProgress& player, QuestLineDifficulty difficulty);

// A made-up player works his way down a line as the event goes on, at a pace of his own, until he is through or has
// lost too often. This fights the battles that he is behind, and enters their scores in the ledger. They leave his
// state alone and draw nothing from the world's chance, so it makes no difference when or how often this is called.
void FightDueEventBattles(World& world, const GenericEventDefinition& event, const QuestLineConfiguration& line,
                          ServerPlayer& player, int32_t allianceId);

}  // namespace morvik
