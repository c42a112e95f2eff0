#include <algorithm>

#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "rules/state/root_operations.h"
#include "server/credentials.h"
#include "server/game_server.h"

namespace morvik {

namespace {

constexpr size_t RecentOperations = 200;     // that are kept at least
constexpr int64_t MaxSecondsAhead = 86'400;  // that a client's clock may be before this one

// Operations are compared and stored as they came.
struct Update {
    int32_t BaseVersion = 0;
    int32_t BaseHash = 0;
    std::vector<JsonNode> Operations;

    MODEL(Update)
};
MODEL_MEMBERS(Update) = {MEMBER(BaseVersion), MEMBER(BaseHash), MEMBER(Operations)};

// The operation leads to another state here than at the client.
class OtherStateException : public Exception {
public:
    explicit OtherStateException(JsonNode state) : Exception("Another state"), State(std::move(state)) {}
    JsonNode State;
};

bool TakeOne(int32_t& count) { return count > 0 && count-- > 0; }

// Only the ids came. Each is taken once.
void TakeOver(ApplyPendingOperationsOperation& batch, std::vector<std::shared_ptr<PendingOperation>>& open) {
    for (const std::string& id : batch.OperationIds) {
        const auto found =
            std::find_if(open.begin(), open.end(), [&](const auto& pending) { return pending->Id == id; });
        if (found == open.end()) throw GameLogicException("There is no pending operation " + id);
        batch.Operations.push_back(Clone(*found));  // it will hold its outcome
        open.erase(found);
    }
}

// A feature whose screens wait for more than the acknowledgement adds its answer here.
std::shared_ptr<OperationResponse> ResponseTo(const Operation& operation) {
    switch (operation.OperationType()) {
        case OperationType::HexMapMove:
        case OperationType::CollectHexMapChest: return std::make_shared<HexMapActionResponse>();
        default: return AckResponse::Ack();
    }
}

}  // namespace

void GameServer::OnGetProgress(Client& client, const JsonNode&) {
    const ServerPlayer& player = *client._player;
    GetProgressResponse response;
    response.Version = player.Version;
    response.Progress = JsonHandler::Read<std::shared_ptr<GameProgress>>(player.Progress);
    response.ServerTime = Now();
    client._needsState = false;
    Send(client, response);
    SendPendingOperations(client, player.PendingOperations);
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
    const auto update = JsonHandler::Read<Update>(message);
    const std::vector<JsonNode>& operations = update.Operations;
    ServerPlayer player = *client._player;  // it counts once it is stored

    // What the client has not been told of.
    const int64_t behind = int64_t{player.Version} - update.BaseVersion;
    if (behind < 0 || behind > static_cast<int64_t>(player.Recent.size())) {
        return SendState(client, UpdateProgressReason::HistoryConflict);
    }
    if (behind == 0 && update.BaseHash != player.Hash) {
        client._conflictState = player.Progress;
        return SendState(client, UpdateProgressReason::StateConflict, NewSecret(), player.Version);
    }
    const std::span<const AppliedOperation> known = std::span(player.Recent).last(static_cast<size_t>(behind));
    UpdateProgressOkResponse response;
    for (const AppliedOperation& applied : known) {
        const size_t i = response.Results.size();
        if (i == operations.size() || operations[i] != applied.Operation) {
            return SendState(client, UpdateProgressReason::FastForward);  // another session went on from there
        }
        response.Results.push_back(applied.Response);
    }

    const int64_t firstNewId = player.NextPendingId;
    UpdateProgressReason refusal = UpdateProgressReason::NotChanged;
    while (response.Results.size() < operations.size() && refusal == UpdateProgressReason::NotChanged) {
        try {
            if (TakeOne(Faults.RefuseOperations)) throw OtherStateException(player.Progress);
            Apply(player, operations[response.Results.size()]);
            response.Results.push_back(player.Recent.back().Response);
        } catch (const OtherStateException& error) {
            refusal = UpdateProgressReason::StateConflict;
            client._conflictState = error.State;
        } catch (const std::exception& error) {
            Logging::LogException("Refused " + ToJsonText(operations[response.Results.size()]), error);
            refusal = UpdateProgressReason::Error;
            client._conflictState = player.Progress;
        }
    }

    if (player.Version != client._player->Version) {
        // The client repeats everything since its base until it gets an answer.
        const size_t kept = std::max(RecentOperations, static_cast<size_t>(player.Version - update.BaseVersion));
        if (player.Recent.size() > kept) player.Recent.erase(player.Recent.begin(), player.Recent.end() - kept);
        _players.Save(player);
        KeepClockAfter(player);
        *client._player = player;
    }
    if (refusal != UpdateProgressReason::NotChanged) {
        return SendState(client, refusal, NewSecret(), player.Version + 1);
    }
    if (client._needsState) return SendState(client, UpdateProgressReason::FastForward);
    Send(client, response);
    // Fewer are left when the client has guessed a seed and taken it over at once.
    const auto added = static_cast<size_t>(player.NextPendingId - firstNewId);
    const std::span<const std::shared_ptr<PendingOperation>> open = player.PendingOperations;
    SendPendingOperations(client, open.last(std::min(added, open.size())));
}

std::shared_ptr<GameProgress> GameServer::ReadState(const ServerPlayer& player) {
    auto state = JsonHandler::Read<std::shared_ptr<GameProgress>>(player.Progress);
    std::shared_ptr<const LogicConfiguration> rules = RulesOf(state->ConfigId);
    state->Init(rules ? std::move(rules) : RulesOf(_configuration.ConfigId()), false);
    return state;
}

void GameServer::Apply(ServerPlayer& player, const JsonNode& json) {
    const bool isUpdate = json.GetField("operationType").Str() == NameOf(OperationType::ConfigUpdated);
    const auto ownId = static_cast<int32_t>((isUpdate ? json : player.Progress).GetField("configId").Long());
    try {
        ApplyUnder(ownId, player, json);
    } catch (const std::exception&) {
        // A client has new rules a moment before it tells so, and others of its operations may come between.
        const int32_t newestId = _configuration.ConfigId();
        if (isUpdate || newestId == ownId) throw;
        try {
            return ApplyUnder(newestId, player, json);
        } catch (const std::exception&) {
            // The first error tells more.
        }
        throw;
    }
}

// The player is as before when it fails.
void GameServer::ApplyUnder(int32_t configId, ServerPlayer& player, const JsonNode& json) {
    const std::shared_ptr<GameProgress> state = ReadState(player);
    const auto operation = JsonHandler::Read<std::shared_ptr<Operation>>(json);
    if (operation->Time < state->Time || operation->Time > Now() + MaxSecondsAhead) {
        throw GameLogicException("The operation cannot have this time");
    }
    if (operation->HasRandom()) throw GameLogicException("The operation has a seed that was not given here");

    if (operation->Time > state->Time) state->CatchUp(operation->Time);
    if (configId != state->ConfigId) {
        std::shared_ptr<const LogicConfiguration> rules = RulesOf(configId);
        if (!rules) throw GameLogicException("There is no configuration " + std::to_string(configId));
        state->Init(std::move(rules), false);
    }
    PendingOperations open = player.PendingOperations;
    if (auto* batch = dynamic_cast<ApplyPendingOperationsOperation*>(operation.get())) TakeOver(*batch, open);
    const OperationResult result = state->Apply(*operation);
    const auto hash = static_cast<int32_t>(JsonHandler::Hash(*state));
    JsonNode progress = JsonHandler::Write(*state);
    if (hash != operation->Hash) throw OtherStateException(std::move(progress));

    player.Version++;
    player.Hash = hash;
    player.Progress = std::move(progress);
    if (result == OperationResult::NeedRandom) {
        auto pending = std::make_shared<ContinueWithRandomPendingOperation>();
        pending->Id = std::to_string(player.NextPendingId++);
        pending->Continuation = JsonHandler::Read<std::shared_ptr<Operation>>(json);
        while (pending->Continuation->RandomSeed == 0) pending->Continuation->RandomSeed = _random.NextInt();
        pending->ProgressVersion = player.Version;
        open.push_back(std::move(pending));
    }
    player.PendingOperations = std::move(open);
    player.Recent.push_back({json, ResponseTo(*operation)});
}

// Replaces the client's state. With the conflict's id the client tells what it had come to.
void GameServer::SendState(Client& client, UpdateProgressReason reason, const std::string& conflictId,
                           int32_t conflictVersion) {
    const ServerPlayer& player = *client._player;
    UpdateProgressConflictResponse response;
    response.Reason = reason;
    response.Version = player.Version;
    response.Progress = JsonHandler::Read<std::shared_ptr<GameProgress>>(player.Progress);
    response.ServerTime = Now();
    if (!conflictId.empty()) response.ConflictId = conflictId;
    response.ConflictVersion = conflictVersion;
    client._conflictId = conflictId;
    client._needsState = false;
    Logging::LogInfo("Player " + player.PlayerId + " gets the state: " + response.ToString());
    Send(client, response);
    SendPendingOperations(client, player.PendingOperations);
}

// Shows in which members the two have drifted apart.
void GameServer::OnConflictDetails(Client& client, const JsonNode& message) {
    const std::string id(message.GetField("id").Str());
    if (id.empty() || id != client._conflictId) return;
    const JsonNode& progress = message.GetField("progress");
    const std::string difference = ToJsonText(Difference(client._conflictState, progress));
    const std::string path = _settings.PlayersFolder + "/conflicts/" + id + ".json";
    JsonNode report;
    report.AddField("server", std::exchange(client._conflictState, {}));
    report.AddField("client", progress);
    WriteFile(path, ToJsonText(report, JsonStyle::Pretty));
    client._conflictId.clear();
    Logging::LogWarning("Conflict from server to client: " + difference + "; both states are in " + path);
}

void GameServer::SendPendingOperations(Client& client, std::span<const std::shared_ptr<PendingOperation>> operations) {
    if (operations.empty()) return;
    PendingOperationsNotification notification;
    notification.Operations.assign(operations.begin(), operations.end());
    Send(client, notification);
}

}  // namespace morvik
