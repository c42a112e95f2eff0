/*
 * Ranks the players by trophies and the alliances by score, and answers the two requests for these
 * boards. Both answers are worked out anew from the world at each request, and sort everybody
 * before they cut the list, so that the one who asks learns his place even below the last row. The
 * description of a player's row is shared with the boards of events.
 */
#include "server/events/boards.h"

#include <algorithm>

#include "net/messages/alliance_messages.h"
#include "net/messages/leaderboard_messages.h"
#include "server/alliance/alliances.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

// Everybody who plays on this machine, and about every third made-up player.
bool LivesInRegion(const ServerPlayer& player) { return !player.IsMadeUp() || player.PlayerId.front() % 3 == 0; }

void AnswerTopPlayers(RequestCall& call, const GetLeaderboardRequest& request) {
    World& world = call.World;
    Alliances(world).All();
    std::vector<std::pair<int32_t, ServerPlayer*>> ranked;
    for (const auto& player : world.Players()) {
        const int32_t trophies = TrophiesOf(world, *player);
        // Whoever has no trophies is on no board, and his own position then stays as the response
        // had it.
        if (trophies > 0 && (!request.Local || LivesInRegion(*player))) ranked.emplace_back(trophies, player.get());
    }
    std::ranges::stable_sort(ranked, std::greater(), [](const auto& entry) { return entry.first; });

    LeaderboardResponse response;
    response.CacheExpirationTimestamp = world.Now() + BoardLifetimeSeconds;
    // Goes on when the board is full, since the one who asks may stand further down.
    for (const auto& [trophies, player] : ranked) {
        if (response.TopPlayers.size() < BoardLength) response.TopPlayers.push_back(LeaderboardDataOf(world, *player));
        if (player != &call.Player) continue;
        // Equal trophies share a place: with 50, 40, 40 and 30 the places are 1, 2, 2 and 4.
        response.MyRankingPosition =
            1 + std::ranges::count_if(ranked, [own = trophies](const auto& other) { return other.first > own; });
    }
    call.Answer(response);
}

void AnswerTopAlliances(RequestCall& call, const GetTopAlliancesRequest&) {
    Alliances alliances(call.World);
    GetAlliancesResponse response;
    response.CacheExpirationTimestamp = call.World.Now() + BoardLifetimeSeconds;
    for (const auto& alliance : alliances.All()) response.Alliances.push_back(alliances.DataOf(*alliance));
    std::ranges::stable_sort(response.Alliances, std::greater(), &AllianceData::Score);
    const AllianceRecord* own = alliances.Of(call.Player);
    // Taken from the whole list, so it must come before the cut below. Equal scores do not share a
    // place here.
    response.MyAllianceRanking =
        own ? 1 + (std::ranges::find(response.Alliances, own->Id, &AllianceData::Id) - response.Alliances.begin()) : -1;
    if (response.Alliances.size() > BoardLength) response.Alliances.resize(BoardLength);
    call.Answer(response);
}

}  // namespace

void DescribeOnBoard(LeaderboardPlayerData& data, World& world, ServerPlayer& player) {
    DescribePlayer(data, world, player);
    if (const AllianceRecord* alliance = Alliances(world).Of(player))
        data.Alliance = static_cast<const AllianceSummary&>(*alliance);
}

LeaderboardPlayerData LeaderboardDataOf(World& world, ServerPlayer& player) {
    LeaderboardPlayerData data;
    DescribeOnBoard(data, world, player);
    return data;
}

void AddBoardAnswers(ServerTables& tables) {
    tables.OnRequest<GetLeaderboardRequest>(AnswerTopPlayers);
    tables.OnRequest<GetTopAlliancesRequest>(AnswerTopAlliances);
}

}  // namespace morvik
