#include <algorithm>

#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "core/support/parse_number.h"
#include "rules/state/operation_type.h"
#include "rules/state/players_deed.h"
#include "server/credentials.h"
#include "server/game_server.h"

namespace morvik {

namespace {

constexpr size_t RecentOperations = 200;  // that are kept at least
// It is kept as it came. The longest honest one takes hundreds of weapons apart.
constexpr size_t LongestOperation = 100'000;
constexpr int32_t ConflictReports = 20;  // files; the newest replaces the oldest

// Operations are compared and stored as they came.
struct Update {
    int32_t BaseVersion = 0;
    int32_t BaseHash = 0;
    std::vector<JsonNode> Operations;

    MODEL(Update)
};
MODEL_MEMBERS(Update) = {MEMBER(BaseVersion), MEMBER(BaseHash), MEMBER(Operations)};

std::shared_ptr<OperationResponse> AnswerOf(const AppliedOperation& applied) {
    return JsonHandler::Read<std::shared_ptr<OperationResponse>>(applied.Response);
}

bool TakeOne(int32_t& count) { return count > 0 && count-- > 0; }

// The player is told only of what he has done himself. What this build does not know is taken for that. What the app
// store has delivered, it delivers again until it is here.
UpdateProgressReason ReasonToDrop(std::span<const JsonNode> operations) {
    const bool isMissed = std::ranges::any_of(operations, [](const JsonNode& operation) {
        const auto type = TryParseEnum<OperationType>(operation.GetField("operationType").Str());
        return !type || (IsPlayersDeed(*type) && operation.GetField("transactionId").IsNull());
    });
    return isMissed ? UpdateProgressReason::HistoryConflict : UpdateProgressReason::FastForward;
}

}  // namespace

// Whoever asks for a state that is not stored gets his answer when it is.
bool GameServer::MustWait(Client& client, const JsonNode& message) {
    if (_world.MayTell(*client._player)) return false;
    client._waitingRequest = message;
    return true;
}

void GameServer::OnGetProgress(Client& client, const JsonNode& message) {
    if (MustWait(client, message)) return;
    const ServerPlayer& player = *client._player;
    GetProgressResponse response;
    response.Version = player.Version;
    response.Progress = JsonHandler::Read<std::shared_ptr<GameProgress>>(player.Progress);
    response.ServerTime = _world.Now();
    client._needsState = false;
    Send(client, response);
    client._nextPendingId = 0;  // with a new state it forgets them
    SendPendingOperations(client);
}

void GameServer::OnUpdate(Client& client, const JsonNode& message) {
    const size_t sent = client.Outgoing.size();
    AnswerUpdate(client, message);
    if (TakeOne(Faults.LoseConnectionBeforeAnswer)) {
        client.Outgoing.resize(sent);
        Close(client);
    } else if (TakeOne(Faults.LoseConnectionAfterAnswer)) {
        Close(client);
    }
}

void GameServer::AnswerUpdate(Client& client, const JsonNode& message) {
    if (MustWait(client, message)) return;
    const auto update = JsonHandler::Read<Update>(message);
    const std::vector<JsonNode>& operations = update.Operations;
    ServerPlayer& player = *client._player;

    // What the client has not been told of.
    const int64_t behind = int64_t{player.Version} - update.BaseVersion;
    if (behind < 0) return SendState(client, UpdateProgressReason::HistoryConflict);  // an old backup, most likely
    if (behind > static_cast<int64_t>(player.Recent.size())) return SendState(client, ReasonToDrop(operations));
    // An earlier build may have reckoned the stored hash otherwise than the client, who has got the state anew.
    if (behind == 0 && update.BaseHash != player.Hash && update.BaseHash != HashOf(player.Progress)) {
        client._conflictState = player.Progress;
        return SendState(client, UpdateProgressReason::StateConflict, NewSecret(), player.Version);
    }
    const std::span<const AppliedOperation> known = std::span(player.Recent).last(static_cast<size_t>(behind));
    UpdateProgressOkResponse response;
    for (const AppliedOperation& applied : known) {
        const size_t i = response.Results.size();
        if (i == operations.size() || operations[i] != applied.Operation) {  // another session went on from there
            return SendState(client, ReasonToDrop(std::span(operations).subspan(i)));
        }
        response.Results.push_back(AnswerOf(applied));
    }

    UpdateProgressReason refusal = UpdateProgressReason::NotChanged;
    while (response.Results.size() < operations.size() && refusal == UpdateProgressReason::NotChanged) {
        try {
            if (TakeOne(Faults.RefuseOperations)) throw OtherStateException(player.Progress);
            if (ToJsonText(operations[response.Results.size()]).size() > LongestOperation)
                throw GameLogicException("The operation is too long");
            _world.Apply(player, operations[response.Results.size()]);
            response.Results.push_back(AnswerOf(player.Recent.back()));
        } catch (const OtherStateException& error) {
            refusal = UpdateProgressReason::StateConflict;
            client._conflictState = error.State;
        } catch (const std::exception& error) {
            const std::string refused = "Refused " + ToJsonText(operations[response.Results.size()]);
            dynamic_cast<const TooLateException*>(&error) ? Logging::LogWarning(refused + ": " + error.what())
                                                          : Logging::LogException(refused, error);
            refusal = UpdateProgressReason::Error;
            client._conflictState = player.Progress;
        }
    }

    // The client repeats everything since its base until it gets an answer. Many are dropped at once, so that the
    // others seldom move up.
    const size_t kept = std::max(RecentOperations, static_cast<size_t>(player.Version - update.BaseVersion));
    if (player.Recent.size() > kept * 2) player.Recent.erase(player.Recent.begin(), player.Recent.end() - kept);
    _world.Save();
    if (MustWait(client, message)) return;
    if (refusal != UpdateProgressReason::NotChanged) {
        return SendState(client, refusal, NewSecret(), player.Version + 1);
    }
    if (client._needsState) return SendState(client, UpdateProgressReason::FastForward);
    Send(client, response);
    SendPendingOperations(client);
}

// Replaces the client's state. With the conflict's id the client tells what it had come to.
void GameServer::SendState(Client& client, UpdateProgressReason reason, const std::string& conflictId,
                           int32_t conflictVersion) {
    const ServerPlayer& player = *client._player;
    UpdateProgressConflictResponse response;
    response.Reason = reason;
    response.Version = player.Version;
    response.Progress = JsonHandler::Read<std::shared_ptr<GameProgress>>(player.Progress);
    response.ServerTime = _world.Now();
    if (!conflictId.empty()) response.ConflictId = conflictId;
    response.ConflictVersion = conflictVersion;
    client._conflictId = conflictId;
    client._needsState = false;
    Logging::LogInfo("Player " + player.PlayerId + " gets the state: " + response.ToString());
    Send(client, response);
    client._nextPendingId = 0;  // with a new state it forgets them
    SendPendingOperations(client);
}

// Shows in which members the two have drifted apart.
void GameServer::OnConflictDetails(Client& client, const JsonNode& message) {
    const std::string id(message.GetField("id").Str());
    if (id.empty() || id != client._conflictId) return;
    const JsonNode& progress = message.GetField("progress");
    const std::string difference = ToJsonText(Difference(client._conflictState, progress));
    const std::string path =
        _world._settings.PlayersFolder + "/conflicts/" + std::to_string(_conflicts++ % ConflictReports) + ".json";
    JsonNode report;
    report.AddField("server", std::exchange(client._conflictState, {}));
    report.AddField("client", progress);
    WriteFile(path, ToJsonText(report, JsonStyle::Pretty));
    client._conflictId.clear();
    Logging::LogWarning("Conflict from server to client: " + difference + "; both states are in " + path);
}

// In as many messages as it takes: to whoever was away for long, others have done a lot.
void GameServer::SendPendingOperations(Client& client) {
    if (!_world.MayTell(*client._player)) return;
    constexpr size_t EnoughForOneMessage = 100'000;  // a frame holds three times as much
    PendingOperationsNotification notification;
    size_t length = 0;
    const auto send = [&] {
        if (!notification.Operations.empty()) Send(client, std::exchange(notification, {}));
        length = 0;
    };
    for (const auto& pending : client._player->PendingOperations) {
        if (RequireNumber<int64_t>(pending->Id) < client._nextPendingId) continue;
        notification.Operations.push_back(pending);
        length += ToJsonText(JsonHandler::Write(pending)).size();
        if (length > EnoughForOneMessage) send();
    }
    client._nextPendingId = client._player->NextPendingId;
    send();
}

}  // namespace morvik
