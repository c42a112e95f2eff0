#pragma once

#include <vector>

#include "client/services/app_flow.h"

namespace morvik {

class GameProgress;

// What the device should tell a player who leaves the game in this state, and when.
std::vector<Reminder> RemindersOf(const GameProgress& progress);

}  // namespace morvik
