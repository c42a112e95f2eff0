#pragma once

namespace morvik {

class GameProgress;
class LogicConfiguration;

// Fails when the player has come further than these tables go, as with a newer build: the state reads well, but the
// rules could not go on with it. The state's own tables may be those of that build.
void RequireWithinTables(const GameProgress& state, const LogicConfiguration& config);

}  // namespace morvik
