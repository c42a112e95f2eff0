#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/json_node.h"
#include "server/player_store.h"
#include "state/configuration/client_config_and_id.h"

namespace morvik {

struct ServerSettings {
    std::string PlayersFolder;
    std::string ConfigurationFolder;  // the six JSON files
    std::function<int64_t()> Now;     // game time in seconds
    uint32_t Seed = 1;                // of all that the server draws
};

// What a test or a developer makes go wrong. Each counts down or stays until it is taken back.
struct ServerFaults {
    int32_t LoseConnectionBeforeAnswer = 0;  // the next updates are applied and stored, but not answered
    int32_t LoseConnectionAfterAnswer = 0;
    int32_t RefuseOperations = 0;  // the next operations end in a conflict
    int64_t AnswerDelayMillis = 0;
    std::string HandshakeAnswer;  // instead of "ok": a refusal, or "try " and another address
};

// A game server for one machine: it computes with the client's own rules and keeps its players on disk. Without
// sockets, threads and clocks, so that tests run it beside the client; main.cpp puts it on a port.
//
// An operation is stored before it is acknowledged: what a client was told is there after a kill at any moment.
class GameServer {
public:
    explicit GameServer(ServerSettings settings);
    ~GameServer();

    // One connection. It must not outlive the server.
    class Client {
    public:
        Client(GameServer& server) : _server(server) {}
        ~Client();

        void Receive(const JsonNode& message);
        // What goes to the client, in order: answers and what the server sends by itself.
        std::deque<JsonNode> Outgoing;
        bool Closed = false;  // by the server, after Outgoing

    private:
        friend class GameServer;
        GameServer& _server;
        std::shared_ptr<ServerPlayer> _player;  // none before the login
    };

    // A line as a developer types it, such as "donate gems 100", "popup KEY", "cost food 50", "time 3600", "cut",
    // "conflict", "error refresh", "reload" (the configuration), "players". Answers what to print.
    std::string Command(std::string_view line);

    ServerFaults Faults;

private:
    // session.cpp
    void OnRegistration(Client& client, const JsonNode& message);
    void OnLogin(Client& client, const JsonNode& message);
    void SendConfiguration(Client& client, const ClientConfigAndId& clientIds);

    // updates.cpp
    void OnUpdate(Client& client, const JsonNode& message);
    void SendPendingOperations(Client& client);

    ServerSettings _settings;
    PlayerStore _players;
    ClientConfigAndId _configuration;
    std::vector<Client*> _clients;
};

}  // namespace morvik
