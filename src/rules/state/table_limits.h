#pragma once

namespace morvik {

class GameProgress;

// Fails when the player has come further than the tables of this configuration go, as with a newer build: the state
// reads well, but the rules could not go on with it.
void RequireWithinTables(const GameProgress& state);

}  // namespace morvik
