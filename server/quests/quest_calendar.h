#pragma once

#include <cstdint>

#include "net/messages/quest_messages.h"

namespace morvik {

class LogicConfiguration;
class ServerTables;

// What is on offer at a moment. Both follow from the time and the configuration alone: they are the same for every
// player and after every restart, and never run out.
GetActiveQuestsResponse ActiveQuestsAt(const LogicConfiguration& rules, int64_t time);
GetActiveChallengeSeasonDailyMissionsResponse DailyMissionsAt(const LogicConfiguration& rules, int64_t time);

void AddQuestAnswers(ServerTables& tables);

}  // namespace morvik
