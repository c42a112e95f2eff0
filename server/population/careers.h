#pragma once

#include <cstdint>
#include <string>

namespace morvik {

class GameProgress;
class IRandom;
class ServerPlayer;
class ServerTables;
class World;

// How far somebody has come.
struct Career {
    std::string Name;
    int32_t Level = 1;
    int32_t Stronghold = 1;
    int32_t Provinces = 0;  // that are won
    int32_t Gems = 0;
};

void CompleteAllTutorials(GameProgress& player);
void ForgetLaterTutorials(GameProgress& player);  // all but the onboarding, for tours that show them

// Both turn a new player into one in the middle of the game, by the rules: past all tutorials, with a grown base, an
// open map and five teams.

// With every hero and weapon and a thick purse. For developers and tours.
void MakeVeteran(GameProgress& player);

// With a first team of about that power, and enough weaker heroes for all attacks of a war.
void MakeRival(GameProgress& player, const Career& career, int32_t teamPower, IRandom& random);
// Trains a rival's heroes until the first team has that power. Whose heroes are all fully grown gets better ones.
void GrowRival(GameProgress& player, int32_t teamPower, IRandom& random);

// ---- the made-up players ----

constexpr int32_t StrongestRivalPower = 4100;  // when a world begins

// By name, made when they are first asked for; `rank` is 0 for the weakest and 1 for the strongest.
ServerPlayer& MadeUpPlayer(World& world, const std::string& name, double rank);
void AddMadeUpTraining(ServerTables& tables);

}  // namespace morvik
