#pragma once

#include <cstdint>

namespace morvik {

class BattleData;

// Who moves the tiles: the game's automatic play, somebody who errs like most people, or a keen player.
enum class Hand { Automatic, Erring, Keen };

// Until the battle is over, the turns are, or the hand has made so many actions.
void PlayBattle(BattleData& battle, Hand hand, int32_t mostTurns = 200, int32_t mostActions = 4000);

}  // namespace morvik
