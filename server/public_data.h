#pragma once

#include <cstdint>

#include "rules/state/player_data.h"

namespace morvik {

class ServerPlayer;
class World;

// With the raids that the player has not taken over yet.
int32_t TrophiesOf(World& world, ServerPlayer& player);

// Fills in what everybody may see of a player.
void DescribePlayer(PlayerData& data, World& world, ServerPlayer& player);
PlayerData PlayerDataOf(World& world, ServerPlayer& player);

}  // namespace morvik
