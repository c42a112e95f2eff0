#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "rules/configuration/client_config_and_id.h"
#include "server/game_server.h"

namespace morvik {

class ClientToServerMessage;
class HexMapClientState;
class OperationResponse;

// Another real player on a tour's server, without screens. It registers, keeps a state of its own, and sends its
// operations with their hashes as the app does; what the server refuses or computes otherwise fails the call.
class SecondClient {
public:
    explicit SecondClient(GameServer& server);  // it must not outlive the server

    std::string PlayerId;
    std::shared_ptr<GameProgress> State;
    std::shared_ptr<HexMapClientState> HexMap;  // as the pushes have told it
    Event<const ServerToClientMessage&> OnMessage;

    void Send(const ClientToServerMessage& message);
    void Receive();  // all that has come
    std::shared_ptr<OperationResponse> Do(std::shared_ptr<Operation> operation);
    void TakeOverPendingOperations();

    // In the general English room, which the first of these enters.
    void Say(const std::string& text, bool toAlliance);
    const std::vector<std::string>& HeardLines();

private:
    void Take(const ServerToClientMessage& message);
    void SetState(int32_t version, std::shared_ptr<GameProgress> state);

    void EnterChat();

    GameServer& _server;
    GameServer::Client _connection;
    std::optional<GameServer::ChatClient> _chat;
    std::vector<std::string> _heardLines;
    std::string _deviceId, _authToken;
    ClientConfigAndId _config;
    std::shared_ptr<const LogicConfiguration> _rules;
    int32_t _version = 0, _hash = 0;
    std::vector<std::shared_ptr<PendingOperation>> _pending;
    std::vector<std::shared_ptr<OperationResponse>> _results;
};

}  // namespace morvik
