/*
 * Keeps a fixed cast of made-up players, each created when first asked for. World::MadeUpPlayers
 * turns the place in the name list into a rank from 0 to 1, and the rank decides level, base, team
 * power and record. MakeRival builds the state, which is then given a profile and a history of
 * raids before it joins the world. A player found under the id derived from the name is returned
 * as he is.
 */
#include <array>
#include <cmath>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/social/profile/player_statistics_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "server/credentials.h"
#include "server/population/careers.h"
#include "server/world.h"

namespace morvik {

namespace {

constexpr int32_t WeakestTeamPower = 1000;

// From the weakest to the strongest.
constexpr std::array MadeUpNames = {
    "Pebble",        "Tin Cup",      "Noodle",        "Lil Sprocket", "Maple",       "Bolt Betty",
    "Captain Nap",   "Juniper",      "Wobble",        "Sir Toast",    "Mango Unit",  "Dusty Boots",
    "Pixie Dust",    "Old Kettle",   "Rocket Gran",   "Blue Walrus",  "Nacho Nine",  "Olive Branch",
    "Ziggy",         "Thunder Sock", "Miss Fuse",     "Copper Fox",   "Doc Pickles", "Yuki",
    "Big Marmalade", "Night Heron",  "Turbo Snail",   "Amara",        "Iron Teapot", "Major Mango",
    "Velvet Tank",   "Karlsson",     "Storm Biscuit", "Queen Wasp",   "Grand Moose", "The Lighthouse"};

// A value for somebody `rank` of the way from the weakest (0) to the strongest (1). Most are nearer to the weak end.
int32_t Between(int32_t weakest, int32_t strongest, double rank) {
    // Rank 0 and 1 give the two ends exactly. Halfway, 0.5 to the power of 1.4 is about 0.379, so
    // between 1000 and 4100 it gives 2174 instead of 2550.
    return weakest + static_cast<int32_t>((strongest - weakest) * std::pow(rank, 1.4));
}

// The table must not be empty. The key is returned as a copy, since the list it comes from is gone
// afterwards.
template <class Table>
std::string AnyKeyOf(const Table& table, IRandom& random) {
    return table.Keys().ToList().at(random.NextInt(table.Count()));
}

void DressUp(GameProgress& player, IRandom& random) {
    const ProfileConfiguration& choices = *player.Config->Profile;
    ProfileState& profile = *player.Profile;
    // Each line wears the chosen piece and adds it to what the profile owns, in one go.
    profile.AddAvatar(profile.AvatarId = AnyKeyOf(choices.Avatars, random));
    profile.AddAvatarBackground(profile.AvatarBackgroundId = AnyKeyOf(choices.AvatarBackgrounds, random));
    profile.AddAvatarPin(profile.AvatarPinId = AnyKeyOf(choices.AvatarPins, random));
}

void GiveRecord(GameProgress& player, double rank, IRandom& random) {
    // Starts from zero trophies and joins the season before any are added. Only the difference to
    // the drawn figure is then added: 20 to 49 for the weakest, 2400 to 2429 for the strongest.
    player.RaidSeasonTrophies->SetAmount(0, player.Time);
    StartRaidSeasonOperation join;
    if (player.RaidSeasonState->AllowedToParticipate()) player.Apply(join);
    player.SetSeenTrophies(Between(20, 2400, rank) + random.NextInt(30));
    player.AddTrophies(player.SeenTrophies - player.SeasonTrophies(), true);

    // Both are drawn, from 30 to 89, even if there is no watchtower, so that the later draws don't
    // depend on it.
    const int32_t foodPercent = 30 + random.NextInt(60), ironPercent = 30 + random.NextInt(60);
    if (WatchtowerState* const tower = player.Base->GetWatchtower()) {  // new rules may ask more for it than he has
        tower->LastFoodGenerated = tower->GetProductionCapacity(ResourceType::Food, tower->Level) / 100 * foodPercent;
        tower->LastIronGenerated = tower->GetProductionCapacity(ResourceType::Iron, tower->Level) / 100 * ironPercent;
    }
    PlayerStatisticsState& statistics = *player.PlayerStatistics;
    statistics.PvpWins = Between(3, 900, rank) + random.NextInt(20);
    // Half the wins and up to 19 more: somebody with 10 wins has 5 to 24 losses.
    statistics.PvpLosses = statistics.PvpWins / 2 + random.NextInt(20);
    statistics.LongestPvpWinStreak = Between(2, 19, rank);
    statistics.HighestCombo = Between(5, 14, rank);
}

std::shared_ptr<GameProgress> MadeUpState(World& world, const std::string& name, double rank) {
    const Career career{.Name = name,
                        .Level = Between(15, 45, rank),
                        .Stronghold = Between(4, 15, rank),
                        .Provinces = Between(2, 9, rank),
                        .Gems = Between(500, 3000, rank)};
    // One generator serves all three steps below, so another order or an additional draw changes
    // everything that comes after it.
    DeterministicRandom random = DeterministicRandom::WithSeed(world.NewSeed());
    const std::shared_ptr<GameProgress> state = world.NewState();
    MakeRival(*state, career, Between(WeakestTeamPower, StrongestRivalPower, rank), random);
    DressUp(*state, random);
    GiveRecord(*state, rank, random);
    // FinishCareer has polled already, but the profile and the record were changed since.
    state->PollPendingEvents();
    return state;
}

}  // namespace

// The id is the same on every server, so that whatever is ordered by it is too.
ServerPlayer& MadeUpPlayer(World& world, const std::string& name, double rank) {
    // Worked out once and kept. The digest is cut to the length of a secret from NewSecret.
    static const size_t length = NewSecret().size();
    const std::string id = DigestOf(name).substr(0, length);
    if (ServerPlayer* known = world.FindPlayer(id)) return *known;
    ServerPlayer& player = world.AddPlayer(MadeUpState(world, name, rank));
    // Replaces whatever id he came with. No token digest is set here, and IsMadeUp goes by its
    // absence.
    player.PlayerId = id;
    return player;
}

// The first call builds the whole cast, unless the settings want none. Pointers are gathered while
// further players are still being added, so the world has to keep each player at a fixed address.
std::vector<ServerPlayer*> World::MadeUpPlayers() {
    std::vector<ServerPlayer*> players;
    if (!_settings.HasMadeUpPlayers) return players;
    for (size_t index = 0; index < MadeUpNames.size(); index++) {
        // With 36 names the divisor is 35: the first gets 0, the eighth 0.2 and the last 1. The
        // list needs two names at least, and a name put in between shifts the rank of others.
        const double rank = static_cast<double>(index) / (MadeUpNames.size() - 1);
        players.push_back(&MadeUpPlayer(*this, MadeUpNames[index], rank));
    }
    return players;
}

}  // namespace morvik
