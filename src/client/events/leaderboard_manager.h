#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "net/messages/alliance_messages.h"
#include "net/messages/leaderboard_messages.h"

namespace morvik {

class AllianceManager;
class GameProgressManager;
class ServerConnector;

// Asks the server for boards and for the player's own ranks, and keeps the answers: a board as long as the server
// allows, a rank until it is invalidated.
//
// A kept answer comes inside the call, so show the spinner first. Others come late: capture screens by handle. An error
// is the server's code or "offline"; without an error callback it restarts the session.
class LeaderboardManager : public ZorBehaviour {
public:
    template <class Answer>
    using On = std::function<void(const Answer&)>;
    using OnError = std::function<void(const std::string& error)>;

    // The last answers, whatever their age.
    std::optional<LeaderboardResponse> GlobalPvpLeaderboardCachedResponse;
    std::optional<LeaderboardResponse> LocalPvpLeaderboardCachedResponse;
    std::optional<GetAlliancesResponse> AlliancesLeaderboardCachedResponse;

    void RequestGlobalPlayersLeaderboard(On<LeaderboardResponse> onSuccess, OnError onError = {});
    void RequestLocalPlayersLeaderboard(On<LeaderboardResponse> onSuccess, OnError onError = {});
    void RequestAlliancesLeaderboard(On<GetAlliancesResponse> onSuccess, OnError onError = {});
    void RequestEventLeaderboard(const std::string& eventId, QuestLineDifficulty difficulty,
                                 On<EventLeaderboardResponse> onSuccess, OnError onError = {});
    void RequestAllianceEventLeaderboard(On<AllianceEventLeaderboardResponse> onSuccess, OnError onError = {});
    void RequestHexMapLeaderboard(int32_t difficulty, On<TopAlliancesLeaderboardResponse> onSuccess,
                                  OnError onError = {});
    // A new board that has the player in it also corrects the kept own rank, and tells `onRefreshPersonalRanking`.
    void RequestPvpEventLeaderboardPreview(On<PvpEventLeaderboardResponse> onSuccess, OnError onError = {},
                                           On<PvpEventRankingResponse> onRefreshPersonalRanking = {});

    // Fails with "generic" for a difficulty that the event does not have.
    void RequestEventPersonalRanking(const std::string& eventId, QuestLineDifficulty difficulty,
                                     On<EventRanking> onSuccess, OnError onError = {});
    void RequestAllianceEventRanking(On<AllianceEventRankingResponse> onSuccess, OnError onError = {});
    void RequestHexMapRanking(int32_t difficulty, On<AllianceRankingResponse> onSuccess, OnError onError = {});
    // Kept until the player's next battle or registration, or the next tournament.
    void RequestPvpEventPersonalRanking(On<PvpEventRankingResponse> onSuccess, OnError onError = {});

    static bool IsValidCache(const ILeaderboardResponse* response);
    void ExpireSeasonLeaderboard() { GlobalPvpLeaderboardCachedResponse.reset(); }
    void InvalidatePersonalEventRankingCache();  // of events, alliance events and the hex map
    void InvalidatePersonalPvpEventRankingCache() { _pvpEventPersonalRankingCache.reset(); }

protected:
    void Initialize() override;

private:
    template <class Answer, class Request>
    void Ask(std::optional<Answer>& slot, const Request& request, On<Answer> onSuccess, OnError onError);
    void RequestPlayersLeaderboard(bool local, On<LeaderboardResponse> onSuccess, OnError onError);
    void DropRankingOfOtherTournament();
    void UpdatePersonalPvpEventRankingCacheIfNeeded(const PvpEventLeaderboardResponse& board,
                                                    const On<PvpEventRankingResponse>& onRefresh);

    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    std::vector<Subscription> _subscriptions;

    // Slots are emptied and never removed: answers on their way know them.
    std::map<std::pair<std::string, QuestLineDifficulty>, std::optional<EventLeaderboardResponse>>
        _eventLeaderboardCache;
    std::optional<AllianceEventLeaderboardResponse> _allianceEventLeaderboardCache;
    std::map<int32_t, std::optional<TopAlliancesLeaderboardResponse>> _hexMapLeaderboardCache;
    std::optional<PvpEventLeaderboardResponse> _pvpEventLeaderboardResponseCache;
    std::map<std::string, std::optional<EventRankingResponse>> _eventPersonalRankingCache;
    std::optional<AllianceEventRankingResponse> _allianceEventRankingCache;
    std::map<int32_t, std::optional<AllianceRankingResponse>> _hexMapRankingCache;
    std::optional<PvpEventRankingResponse> _pvpEventPersonalRankingCache;
    std::pair<int64_t, int64_t> _rankedTournament;  // the starts of the active one and of the one registered for
    bool _requestingPvpEventPersonalRanking = false;

    COMPONENT(LeaderboardManager, ZorBehaviour)
};

}  // namespace morvik
