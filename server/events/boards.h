#pragma once

#include <cstddef>
#include <cstdint>

#include "rules/events/leaderboard_player_data.h"

namespace morvik {

class ServerPlayer;
class ServerTables;
class World;

constexpr size_t BoardLength = 100;
constexpr int64_t BoardLifetimeSeconds = 10;  // short: a player wants to see his last battle on it

void DescribeOnBoard(LeaderboardPlayerData& data, World& world, ServerPlayer& player);
LeaderboardPlayerData LeaderboardDataOf(World& world, ServerPlayer& player);

// The boards of trophies and of alliances.
void AddBoardAnswers(ServerTables& tables);

}  // namespace morvik
