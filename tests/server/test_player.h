/*
 * Plays the client's side of the protocol in tests, holding its own game state and talking to a
 * GameServer in JSON. Operations run locally first and gather in Log; Update sends them with the
 * version and hash they build on, and the answer either confirms them or replaces the state. Send
 * passes a message to the server and then reads the replies, which Take sorts by type. Rules have
 * to arrive before a state does, because Set initialises the state with them.
 */
#pragma once

#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/client_config.h"
#include "rules/model/heroes/heroes.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"
#include "server/game_server.h"

namespace morvik {

// A client as far as the server sees it: its own copy of the state, and the log since the last acknowledgement.
class TestPlayer {
public:
    // The clock is held by reference, so the player sees it move when the test advances it; it
    // must outlive the player. A new player has no device id, so this first connection registers.
    explicit TestPlayer(GameServer& server, const int64_t& clock) : _clock(clock) { Connect(server); }

    // Ends any previous connection, then registers or logs in depending on whether a device id is
    // known. State, Log and Version are left alone, so operations applied while disconnected can
    // still be sent after a reconnect, unless an answer brings a whole state.
    void Connect(GameServer& server) {
        _connection.reset();
        _connection.emplace(server);
        if (DeviceId.empty()) {
            RegistrationRequest request;
            request.ConfigIds = _config.GetIdsOnly();
            Send(request);
        } else {
            LoginRequest request;
            request.ConfigIds = _config.GetIdsOnly();
            request.DeviceId = DeviceId;
            request.AuthToken = AuthToken;
            Send(request);
        }
    }

    // Sends and takes all that comes back.
    void Send(const ClientToServerMessage& message) {
        _connection->Receive(JsonHandler::Write(message));
        Receive();
    }
    void Receive() {
        Frames.clear();
        // The entry is popped only after the body has run, because message refers to the front of
        // the queue.
        for (; !_connection->Outgoing.empty(); _connection->Outgoing.pop_front()) {
            const JsonNode& message = _connection->Outgoing.front();
            Take(message);
            const std::string frame(message.GetField("frame").Str());
            const bool noAlliance = frame == "UpdateAllianceDataNotification" && message.GetField("alliance").IsNull();
            if (!noAlliance) Frames.push_back(frame);  // it comes with every login
        }
    }

    // Catches up only when the clock is ahead, so the state's time never runs backwards here. Time
    // and hash are stamped after the operation has run: the hash describes the state it leaves
    // behind, and stamping earlier would name a different one.
    void Apply(std::shared_ptr<Operation> operation) {
        if (_clock > State->Time) State->CatchUp(_clock);
        State->Apply(*operation);
        operation->Time = State->Time;
        operation->Hash = static_cast<int32_t>(JsonHandler::Hash(*State));
        Log.push_back(std::move(operation));
    }
    // After the latest configuration has come, as every client does.
    void NameRules() { Apply(std::make_shared<ConfigUpdatedOperation>(_config.ConfigId())); }
    // The exchange empties Pending as it builds the operation, so a second call does not take the
    // same rewards again.
    void TakeOver() { Apply(std::make_shared<ApplyPendingOperationsOperation>(std::exchange(Pending, {}))); }

    // Sends a copy of the log. It is cleared when the server's answer is taken in, so after a mere
    // error the same operations go out again with the next call.
    void Update() {
        UpdateProgressRequest request;
        request.BaseVersion = Version;
        request.BaseHash = Hash;
        request.Operations = Log;
        Send(request);
    }
    void Do(std::shared_ptr<Operation> operation) {
        Apply(std::move(operation));
        Update();
    }

    // Applies the registration locally and logs it; the server hears of it with the next Update.
    void SignUp(const PvpEventDefinition& tournament) {
        const auto operation = std::make_shared<RegisterToPvpEventOperation>();
        operation->Team = State->Heroes->GetBestPvpEventDefenseTeam(tournament.RarityRequirementsId,
                                                                    tournament.ElementRequirementsId);
        Apply(operation);
    }

    // Needs a connection, as do Send and Receive: after Disconnect the optional is empty until the
    // next Connect.
    bool Closed() const { return _connection->Closed; }
    void Disconnect() { _connection.reset(); }

    std::string DeviceId, AuthToken;
    std::shared_ptr<GameProgress> State;
    // These belong to the last state the server confirmed or sent, so while Log holds operations
    // they lag behind State.
    int32_t Version = 0, Hash = 0;
    std::vector<std::shared_ptr<Operation>> Log;
    std::vector<std::shared_ptr<PendingOperation>> Pending;
    std::vector<std::string> Frames;                                 // of the last answers
    std::shared_ptr<const UpdateProgressConflictResponse> Conflict;  // the latest
    std::vector<std::shared_ptr<OperationResponse>> Results;         // of the last update
    std::string Error;

private:
    void Take(const JsonNode& json) {
        const auto message = JsonHandler::Read<std::shared_ptr<ServerToClientMessage>>(json);
        if (const auto* config = dynamic_cast<const ConfigChangedNotification*>(message.get())) {
            _config.Merge(config->Config);
            // The configuration may come in several parts. With 2, 1 and 0 remaining, the first
            // two are merged and only the third puts the rules into force.
            if (config->RemainingNotifications > 0) return;
            const auto whole = _config.Apply();
            // Points at the logic part but shares ownership of the whole configuration, which
            // therefore lives as long as the rules are in use.
            _rules = {whole, &whole->Logic};
            if (State) State->Init(_rules, false);
        } else if (const auto* registration = dynamic_cast<const RegistrationResponse*>(message.get())) {
            DeviceId = registration->DeviceId;
            AuthToken = registration->AuthToken;
            Set(0, registration->Progress);
        } else if (const auto* state = dynamic_cast<const GetProgressResponse*>(message.get())) {
            Set(state->Version, state->Progress);
        } else if (const auto conflict = std::dynamic_pointer_cast<const UpdateProgressConflictResponse>(message)) {
            Conflict = conflict;
            Set(conflict->Version, conflict->Progress);
        } else if (const auto* ok = dynamic_cast<const UpdateProgressOkResponse*>(message.get())) {
            ASSERT_EQ(ok->Results.size(), Log.size());
            // The hash must be read before the log is cleared. From version 4 with three
            // operations logged, the player moves to version 7 and the hash of the third.
            if (!Log.empty()) Hash = Log.back()->Hash;
            Version += static_cast<int32_t>(Log.size());
            Log.clear();
            Results = ok->Results;
        } else if (const auto* pending = dynamic_cast<const PendingOperationsNotification*>(message.get())) {
            Pending.insert(Pending.end(), pending->Operations.begin(), pending->Operations.end());
        } else if (const auto* error = dynamic_cast<const ErrorResponse*>(message.get())) {
            Error = error->Code;
        }
    }
    // The hash is taken of the state as it arrived, before Init. Unsent operations and pending
    // ones are dropped, since they belonged to the state being replaced. After a conflict, State
    // and Conflict->Progress are the same object, so later operations show in both.
    void Set(int32_t version, std::shared_ptr<GameProgress> state) {
        Version = version;
        Hash = static_cast<int32_t>(JsonHandler::Hash(*state));
        state->Init(_rules, false);
        State = std::move(state);
        Log.clear();
        Pending.clear();
    }

    const int64_t& _clock;
    std::optional<GameServer::Client> _connection;
    ClientConfigAndId _config;
    std::shared_ptr<const LogicConfiguration> _rules;
};

}  // namespace morvik
