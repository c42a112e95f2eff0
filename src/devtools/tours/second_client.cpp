/*
 * Plays a player's side of the game protocol against a server object it holds by reference:
 * messages go in as JSON, and the answers are then drained from the connection's outgoing list.
 * Take sorts those answers into configuration, state, results, pending operations and hex map, so
 * Do can look for its result as soon as Send returns. The version and hash that the next update
 * builds on are carried from one Do to the next, until a state from the server replaces them. Chat
 * runs over a second connection, opened at first use with the credentials from registration.
 */
#include "devtools/tours/second_client.h"

#include "net/messages/chat_messages.h"
#include "net/messages/hex_map_messages.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/client_config.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"

namespace morvik {

SecondClient::SecondClient(GameServer& server) : _server(server), _connection(server) {
    RegistrationRequest request;
    request.ConfigIds = _config.GetIdsOnly();
    Send(request);
}

void SecondClient::Send(const ClientToServerMessage& message) {
    _connection.Receive(JsonHandler::Write(message));
    Receive();
}

void SecondClient::Receive() {
    // The list is swapped out before the walk, so a listener that sends, and thereby receives
    // again, neither meets these messages twice nor changes the list being walked.
    for (const JsonNode& json : std::exchange(_connection.Outgoing, {})) {
        const auto message = JsonHandler::Read<std::shared_ptr<ServerToClientMessage>>(json);
        Take(*message);
        OnMessage.Fire(*message);
    }
}

std::shared_ptr<OperationResponse> SecondClient::Do(std::shared_ptr<Operation> operation) {
    Receive();
    // The state's clock moves forward only; if it is already at or past the server's time, it
    // stays.
    if (const int64_t now = _server.World().Now(); now > State->Time) State->CatchUp(now);
    State->Apply(*operation);
    State->PollPendingEvents();
    operation->Time = State->Time;
    // The hash must come after the operation, its follow-up events and any catching up, since it
    // stands for the state in which the server should arrive.
    operation->Hash = static_cast<int32_t>(JsonHandler::Hash(*State));

    UpdateProgressRequest update;
    update.BaseVersion = _version++;
    // The update names the state before the operation, and the members then hold the one after it:
    // from version 4 with hash A it sends 4 and A, and keeps 5 and B.
    update.BaseHash = std::exchange(_hash, operation->Hash);
    update.Operations = {std::move(operation)};
    _results.clear();
    Send(update);
    if (_results.empty()) throw InvalidOperationException("The server has not taken the second client's operation");
    return _results.front();
}

void SecondClient::TakeOverPendingOperations() {
    Receive();
    if (!_pending.empty()) Do(std::make_shared<ApplyPendingOperationsOperation>(_pending));
    _pending.clear();
}

void SecondClient::EnterChat() {
    if (_chat) return;
    chat::LoginRequest login;
    login.DeviceId = _deviceId;
    login.AuthToken = _authToken;
    _chat.emplace(_server).Receive(JsonHandler::Write(login));
}

void SecondClient::Say(const std::string& text, bool toAlliance) {
    EnterChat();
    chat::ClientChatRequest request;
    request.Text = text;
    request.IsAlliance = toAlliance;
    _chat->Receive(JsonHandler::Write(request));
    // Called for its effect: it fetches the answers, and throws if the chat has refused the line.
    HeardLines();
}

const std::vector<std::string>& SecondClient::HeardLines() {
    EnterChat();
    for (const JsonNode& json : std::exchange(_chat->Outgoing, {})) {
        const auto message = JsonHandler::Read<std::shared_ptr<chat::ServerToClientMessage>>(json);
        if (const auto* line = dynamic_cast<const chat::ServerChatRequest*>(message.get()))
            _heardLines.push_back(line->Text);
        if (const auto* error = dynamic_cast<const chat::ErrorResponse*>(message.get()))
            throw InvalidOperationException("The chat has refused the second client: " + error->Code);
    }
    return _heardLines;
}

void SecondClient::SetState(int32_t version, std::shared_ptr<GameProgress> state) {
    _version = version;
    _hash = static_cast<int32_t>(JsonHandler::Hash(*state));
    state->Init(_rules, false);
    State = std::move(state);
    _pending.clear();
}

void SecondClient::Take(const ServerToClientMessage& message) {
    if (const auto* config = dynamic_cast<const ConfigChangedNotification*>(&message)) {
        _config.Merge(config->Config);
        // A configuration may come in parts: with 2, 1 and 0 remaining, all three are merged, and
        // the rules are built after the third.
        if (config->RemainingNotifications > 0) return;
        const auto whole = _config.Apply();
        // The pointer aims at the logic part but shares ownership of the whole configuration,
        // which therefore lives as long as the rules are held.
        _rules = {whole, &whole->Logic};
    } else if (const auto* registration = dynamic_cast<const RegistrationResponse*>(&message)) {
        PlayerId = registration->PlayerId;
        _deviceId = registration->DeviceId;
        _authToken = registration->AuthToken;
        SetState(0, registration->Progress);
    } else if (const auto* state = dynamic_cast<const UpdateProgressConflictResponse*>(&message)) {
        SetState(state->Version, state->Progress);
        // This counts as one result, so Do succeeds; a conflict for another reason adds none, and
        // Do throws.
        if (state->Reason == UpdateProgressReason::FastForward) _results = {AckResponse::Ack()};  // the clock was moved
    } else if (const auto* ok = dynamic_cast<const UpdateProgressOkResponse*>(&message)) {
        _results = ok->Results;
    } else if (const auto* pending = dynamic_cast<const PendingOperationsNotification*>(&message)) {
        _pending.insert(_pending.end(), pending->Operations.begin(), pending->Operations.end());
    } else if (const auto* whole = dynamic_cast<const HexMapPushNotification*>(&message)) {
        HexMap = whole->HexMapState;
    } else if (const auto* change = dynamic_cast<const HexMapServerToClientMessage*>(&message)) {
        // Changes that come before the first whole map have nothing to apply to and are dropped.
        if (HexMap) change->ApplyTo(*HexMap, PlayerId);
    }
}

}  // namespace morvik
