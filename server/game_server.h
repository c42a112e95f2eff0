#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/json_node.h"
#include "core/random/deterministic_random.h"
#include "net/messages/progress_messages.h"
#include "rules/configuration/client_config_and_id.h"
#include "server/player_store.h"

namespace morvik {

class LogicConfiguration;

struct GameServerSettings {
    std::string PlayersFolder;
    std::string ConfigurationFolder;  // as authors write it
    std::function<int64_t()> Now;     // game time in seconds
    int32_t Seed = 1;                 // of all chance that reaches a player's state
};

// What a test or a developer makes go wrong. The counts go down, the rest stays until it is taken back.
struct ServerFaults {
    int32_t LoseConnectionBeforeAnswer = 0;  // the next updates are applied and stored, but not answered
    int32_t LoseConnectionAfterAnswer = 0;
    int32_t RefuseOperations = 0;  // the next operations end in a conflict
    std::string LoginError;        // answers every login
    std::string BanReason;         // likewise, with a ban

    // For whoever holds the connections.
    int64_t AnswerDelayMillis = 0;
    std::string HandshakeAnswer;  // instead of "ok": a refusal, or "try " and another address
    bool WrongKey = false;
};

// A game server for one machine: it computes with the client's own rules and keeps its players on disk. Without
// sockets, threads and clocks, so that tests run it beside the client; main.cpp puts it on a port.
//
// An operation is stored before it is acknowledged: what a client was told is there after a kill at any moment.
class GameServer {
public:
    // Fails when the configuration cannot be used.
    explicit GameServer(GameServerSettings settings);

    // One connection. It must not outlive the server.
    class Client {
    public:
        explicit Client(GameServer& server);
        ~Client();
        Client(const Client&) = delete;

        // Anything may come; what cannot be handled is answered with an error.
        void Receive(const JsonNode& message);
        // What goes to the client, in order: answers and what the server sends by itself.
        std::deque<JsonNode> Outgoing;
        bool Closed = false;  // by the server, after Outgoing

    private:
        friend class GameServer;
        GameServer& _server;
        std::shared_ptr<ServerPlayer> _player;  // none before the login
        bool _needsState = false;               // the next update is answered with the whole state
        std::string _conflictId;                // of the latest conflict, and the state that the server had come to
        JsonNode _conflictState;
    };

    // A line as a developer types it; "help" lists what there is. Answers what to print.
    std::string Command(const std::string& line);

    ServerFaults Faults;

private:
    using Handler = void (GameServer::*)(Client& client, const JsonNode& message);
    using PendingOperations = std::vector<std::shared_ptr<PendingOperation>>;

    // session.cpp
    void Handle(Client& client, const JsonNode& message);
    void OnRegistration(Client& client, const JsonNode& message);
    void OnLogin(Client& client, const JsonNode& message);
    void OnPing(Client& client, const JsonNode& message);
    void OnClientEvents(Client& client, const JsonNode& message);
    void OnActiveQuests(Client& client, const JsonNode& message);
    void OnDailyMissions(Client& client, const JsonNode& message);
    void OnMessageWithoutAnswer(Client&, const JsonNode&) {}
    bool RefuseByFault(Client& client, const ServerPlayer* player);
    static void Send(Client& client, const ServerToClientMessage& message);
    static void SendError(Client& client, const std::string& code, const std::string& requestFrame = "");
    static void Close(Client& client);
    int64_t Now() const { return _settings.Now() + _clockOffset; }
    void KeepClockAfter(const ServerPlayer& player);

    // configurations.cpp
    void UseConfiguration(ClientConfigAndId configuration);
    void SendConfiguration(Client& client, const ClientConfigAndId& clientIds) const;
    std::shared_ptr<const LogicConfiguration> RulesOf(int32_t configId);

    // updates.cpp
    void OnGetProgress(Client& client, const JsonNode& message);
    void OnUpdate(Client& client, const JsonNode& message);
    void AnswerUpdate(Client& client, const JsonNode& message);
    void OnConflictDetails(Client& client, const JsonNode& message);
    std::shared_ptr<GameProgress> ReadState(const ServerPlayer& player);
    void Apply(ServerPlayer& player, const JsonNode& json);
    void ApplyUnder(int32_t configId, ServerPlayer& player, const JsonNode& json);
    void SendState(Client& client, UpdateProgressReason reason, const std::string& conflictId = "",
                   int32_t conflictVersion = 0);
    static void SendPendingOperations(Client& client, std::span<const std::shared_ptr<PendingOperation>> operations);

    // commands.cpp
    std::string Push(const std::function<std::shared_ptr<PendingOperation>(const ServerPlayer& player)>& make);

    GameServerSettings _settings;
    PlayerStore _players;
    ClientConfigAndId _configuration;
    IndexedDictionary<int32_t, std::shared_ptr<const LogicConfiguration>> _rules;  // by configuration id
    DeterministicRandom _random;
    int64_t _clockOffset = 0;  // seconds
    std::vector<Client*> _clients;
};

}  // namespace morvik
