#pragma once

namespace morvik {

class GameProgress;

// Turns a new player into one in the middle of the game, by the rules: past all tutorials, with every hero and weapon,
// a grown base, an open map, five teams and a thick purse. For developers and tours.
void MakeVeteran(GameProgress& player);

}  // namespace morvik
