#pragma once

#include <cstdint>

#include "net/messages/quest_messages.h"

namespace morvik {

class GenericEventDefinition;
class LogicConfiguration;
class QuestLineConfiguration;
class QuestsState;
class ServerTables;

// What is on offer at a moment. Both follow from the time and the configuration alone: they are the same for every
// player and after every restart, and never run out.
GetActiveQuestsResponse ActiveQuestsAt(const LogicConfiguration& rules, int64_t time);
GetActiveChallengeSeasonDailyMissionsResponse DailyMissionsAt(const LogicConfiguration& rules, int64_t time);

// As one player knows them: new rules may draw other lines, and number them anew, but what he has begun stays his.
GetActiveQuestsResponse ActiveQuestsOf(const QuestsState& player, const LogicConfiguration& rules, int64_t time);

// Whether the line is on when this event is. An event comes back with other quests.
bool IsLineOfEvent(const LogicConfiguration& rules, const QuestLineConfiguration& line,
                   const GenericEventDefinition& event);

void AddQuestAnswers(ServerTables& tables);

}  // namespace morvik
