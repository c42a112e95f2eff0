/*
 * Serves leaderboards and the player's own ranks from optional slots, and asks the server when a
 * slot cannot serve. The public request methods pick a slot and build a request; Ask then either
 * calls back at once with the kept answer or sends the request and fills the slot before calling
 * back. Events subscribed to in Initialize empty the slots that a new session, another alliance or
 * a finished battle makes stale. The PvP event links two slots: a freshly fetched board may
 * correct the kept own rank, unless a request for that rank is under way.
 */
#include "client/events/leaderboard_manager.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// Answers that carry an expiration time must be present and unexpired; others are served as long
// as their slot is filled. The choice falls at compile time, so an answer type without a timestamp
// still compiles.
template <class Answer>
bool CanBeServed(const std::optional<Answer>& slot) {
    if constexpr (std::derived_from<Answer, ILeaderboardResponse>)
        return slot && LeaderboardManager::IsValidCache(&*slot);
    return slot.has_value();
}

}  // namespace

COMPONENT_FIELDS(LeaderboardManager) = {INJECT(_serverConnector), INJECT(_allianceManager),
                                        INJECT(_gameProgressManager)};

void LeaderboardManager::Initialize() {
    // Of the slots, only the two player boards and the own PvP event rank are emptied with a new
    // session.
    _subscriptions.push_back(_serverConnector->OnNewSessionStarted.Subscribe([this] {
        GlobalPvpLeaderboardCachedResponse.reset();
        LocalPvpLeaderboardCachedResponse.reset();
        InvalidatePersonalPvpEventRankingCache();
    }));
    // With the flag false nothing is dropped. Otherwise the player's event and hex map ranks go
    // too, not just what is the alliance's own.
    _subscriptions.push_back(_allianceManager->OnCurrentAllianceChange.Subscribe([this](bool another) {
        if (!another) return;
        AlliancesLeaderboardCachedResponse.reset();
        _allianceEventLeaderboardCache.reset();
        InvalidatePersonalEventRankingCache();
    }));
    _subscriptions.push_back(
        _gameProgressManager->OnBattleFinished.Subscribe([this](const BattleFinishedEvent& battle) {
            if (battle.BattleData->BattleType() == BattleType::PvpEvent) InvalidatePersonalPvpEventRankingCache();
        }));
    ZorBehaviour::Initialize();
}

// The last second counts: an answer that expires at 1000 is served at 1000 and refused at 1001.
// Null is not valid.
bool LeaderboardManager::IsValidCache(const ILeaderboardResponse* response) {
    return response && response->CacheExpirationTimestamp >= GameTime::ServerTimeSeconds();
}

// The callback gets a copy: it may empty the slot.
template <class Answer, class Request>
void LeaderboardManager::Ask(std::optional<Answer>& slot, const Request& request, On<Answer> onSuccess,
                             OnError onError) {
    if (CanBeServed(slot)) return Fire(onSuccess, Answer(*slot));
    // The slot is held by reference, so it must be a member that stays in place, and the handle is
    // checked first because the slot is gone with the manager. Nothing marks a request as under
    // way: two calls before the first answer send two requests, and the later answer stays.
    const auto keep = [self = engine::Handle<LeaderboardManager>(this), &slot,
                       onSuccess = std::move(onSuccess)](const Answer& answer) {
        if (!self) return;
        // Filled before the callback, so that a callback which empties the slot has the last word.
        slot = answer;
        Fire(onSuccess, answer);
    };
    _serverConnector->SendMainServiceRequest<Answer>(request, keep, std::move(onError));
}

// ---- boards ----

void LeaderboardManager::RequestPlayersLeaderboard(bool local, On<LeaderboardResponse> onSuccess, OnError onError) {
    GetLeaderboardRequest request;
    request.Local = local;
    // The flag must choose request and slot alike, or a local board would be kept as the global
    // one.
    Ask(local ? LocalPvpLeaderboardCachedResponse : GlobalPvpLeaderboardCachedResponse, request, std::move(onSuccess),
        std::move(onError));
}

void LeaderboardManager::RequestGlobalPlayersLeaderboard(On<LeaderboardResponse> onSuccess, OnError onError) {
    RequestPlayersLeaderboard(false, std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestLocalPlayersLeaderboard(On<LeaderboardResponse> onSuccess, OnError onError) {
    RequestPlayersLeaderboard(true, std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestAlliancesLeaderboard(On<GetAlliancesResponse> onSuccess, OnError onError) {
    Ask(AlliancesLeaderboardCachedResponse, GetTopAlliancesRequest(), std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestEventLeaderboard(const std::string& eventId, QuestLineDifficulty difficulty,
                                                 On<EventLeaderboardResponse> onSuccess, OnError onError) {
    GetEventLeaderboardRequest request;
    request.EventId = eventId;
    request.Difficulty = difficulty;
    // Indexing makes an empty slot for a new pair of event and difficulty. Map nodes do not move
    // when others are added, so the reference that Ask keeps stays good.
    Ask(_eventLeaderboardCache[{eventId, difficulty}], request, std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestAllianceEventLeaderboard(On<AllianceEventLeaderboardResponse> onSuccess,
                                                         OnError onError) {
    Ask(_allianceEventLeaderboardCache, GetAllianceEventLeaderboardRequest(), std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestHexMapLeaderboard(int32_t difficulty, On<TopAlliancesLeaderboardResponse> onSuccess,
                                                  OnError onError) {
    GetHexMapLeaderboardRequest request;
    request.Difficulty = difficulty;
    // Captured by value, since this may run after the method has returned; the slot is looked up
    // and tested again then.
    const auto ask = [=, this] { Ask(_hexMapLeaderboardCache[difficulty], request, onSuccess, onError); };
    CanBeServed(_hexMapLeaderboardCache[difficulty]) ? ask() : BehaviourExtension::ExecuteDelayedAction(*this, ask);
}

void LeaderboardManager::RequestPvpEventLeaderboardPreview(On<PvpEventLeaderboardResponse> onSuccess, OnError onError,
                                                           On<PvpEventRankingResponse> onRefreshPersonalRanking) {
    // Read before Ask, which fills the slot before `deliver` runs and would make a new board look
    // like a kept one.
    const bool isNew = !CanBeServed(_pvpEventLeaderboardResponseCache);
    const auto deliver = [=, this](const PvpEventLeaderboardResponse& board) {
        // The own rank is corrected first, so `onSuccess` can already ask for the corrected one.
        if (isNew) UpdatePersonalPvpEventRankingCacheIfNeeded(board, onRefreshPersonalRanking);
        Fire(onSuccess, board);
    };
    Ask<PvpEventLeaderboardResponse>(_pvpEventLeaderboardResponseCache, GetPvpEventLeaderboardRequest(), deliver,
                                     std::move(onError));
}

// ---- the player's own ranks ----

void LeaderboardManager::InvalidatePersonalEventRankingCache() {
    for (auto& [eventId, slot] : _eventPersonalRankingCache) slot.reset();
    for (auto& [difficulty, slot] : _hexMapRankingCache) slot.reset();
    _allianceEventRankingCache.reset();
}

// One answer has all difficulties of the event.
void LeaderboardManager::RequestEventPersonalRanking(const std::string& eventId, QuestLineDifficulty difficulty,
                                                     On<EventRanking> onSuccess, OnError onError) {
    std::optional<EventRankingResponse>& slot = _eventPersonalRankingCache[eventId];
    // A kept answer without this difficulty is dropped whole, which sends Ask to the server again.
    // If the new answer lacks it too, the caller gets the error, while the answer stays for the
    // event's other difficulties.
    if (slot && !slot->DifficultyToMyRanking.ContainsKey(difficulty)) slot.reset();
    GetEventRankingRequest request;
    request.EventId = eventId;
    const auto pick = [=](const EventRankingResponse& answer) {
        if (!answer.DifficultyToMyRanking.ContainsKey(difficulty)) return Fire(onError, "generic");
        Fire(onSuccess, answer.DifficultyToMyRanking.Item(difficulty));
    };
    Ask<EventRankingResponse>(slot, request, pick, onError);
}

void LeaderboardManager::RequestAllianceEventRanking(On<AllianceEventRankingResponse> onSuccess, OnError onError) {
    Ask(_allianceEventRankingCache, GetAllianceEventRankingRequest(), std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestHexMapRanking(int32_t difficulty, On<AllianceRankingResponse> onSuccess,
                                              OnError onError) {
    GetHexMapRankingRequest request;
    request.Difficulty = difficulty;
    Ask(_hexMapRankingCache[difficulty], request, std::move(onSuccess), std::move(onError));
}

void LeaderboardManager::RequestPvpEventPersonalRanking(On<PvpEventRankingResponse> onSuccess, OnError onError) {
    // Must come before Ask, which would otherwise serve a kept rank from another tournament.
    DropRankingOfOtherTournament();
    // Raised before Ask because a kept answer comes inside the call: raised afterwards, it would
    // stay up with nothing left to lower it.
    _requestingPvpEventPersonalRanking = true;
    const auto answered = [this, onSuccess](const PvpEventRankingResponse& ranking) {
        _requestingPvpEventPersonalRanking = false;
        Fire(onSuccess, ranking);
    };
    // Ask checks the manager's handle before a success but passes errors on unwrapped, so this
    // callback needs its own handle. The caller still hears of the error when the manager is gone.
    const auto failed = [self = engine::Handle<LeaderboardManager>(this), onError](const std::string& error) {
        if (self) self->_requestingPvpEventPersonalRanking = false;
        Fire(onError, error);
    };
    Ask<PvpEventRankingResponse>(_pvpEventPersonalRankingCache, GetPvpEventRankingRequest(), answered, failed);
}

void LeaderboardManager::DropRankingOfOtherTournament() {
    const PvpEventState& tournaments = *_gameProgressManager->CurrentProgress().PvpEvents;
    const std::pair tournament(tournaments.ActiveEventStartTime(), tournaments.RegisteredEventStartTime);
    // Nobody has a rank until the battles begin.
    const bool unranked = _pvpEventPersonalRankingCache && _pvpEventPersonalRankingCache->Ranking.Rank < 1;
    // The exchange stands first so that the new pair is stored even when the kept rank is dropped
    // for being below 1. Going from (100, 0) to (100, 200) counts as another tournament.
    if (std::exchange(_rankedTournament, tournament) != tournament || unranked)
        InvalidatePersonalPvpEventRankingCache();
}

void LeaderboardManager::UpdatePersonalPvpEventRankingCacheIfNeeded(const PvpEventLeaderboardResponse& board,
                                                                    const On<PvpEventRankingResponse>& onRefresh) {
    // Without a kept rank there is nothing to correct, and a request under way will bring its own.
    if (!_pvpEventPersonalRankingCache || _requestingPvpEventPersonalRanking) return;
    for (int32_t i = 0; i < std::ssize(board.CurrentTopPlayers); i++) {
        if (board.CurrentTopPlayers[i].Id != _serverConnector->PlayerId()) continue;
        // The place in the list gives the rank: a player at index 4 gets rank 5. The rest of the
        // kept answer stays, and a player who is not in the list keeps the old rank without a
        // callback.
        _pvpEventPersonalRankingCache->Ranking = {i + 1, board.CurrentTopPlayers[i].Score};
        return Fire(onRefresh, PvpEventRankingResponse(*_pvpEventPersonalRankingCache));
    }
}

}  // namespace morvik
