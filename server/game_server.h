#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/json/json_node.h"
#include "net/messages/progress_messages.h"
#include "server/world.h"

namespace morvik {

namespace chat {
class ClientToServerMessage;
class LoginRequest;
}  // namespace chat

// What a test or a developer makes go wrong. The counts go down, the rest stays until it is taken back.
struct ServerFaults {
    int32_t LoseConnectionBeforeAnswer = 0;  // the next updates are applied and stored, but not answered
    int32_t LoseConnectionAfterAnswer = 0;
    int32_t RefuseOperations = 0;  // the next operations end in a conflict
    std::string LoginError;        // answers every login
    std::string BanReason;         // likewise, with a ban
    bool BanAllowsMail = false;

    // For whoever holds the connections.
    int64_t AnswerDelayMillis = 0;
    std::string HandshakeAnswer;  // instead of "ok": a refusal, or "try " and another address
    bool WrongKey = false;
};

struct Credentials {
    std::string DeviceId, AuthToken;
};

// A game server for one machine: it computes with the client's own rules and keeps its players on disk. Without
// sockets, threads and clocks, so that tests run it beside the client; main.cpp puts it on a port.
//
// An operation is stored before it is acknowledged: what a client was told is there after a kill at any moment. On a
// full disk the acknowledgement waits for room; only the game's own server goes on.
class GameServer {
public:
    // Fails when the configuration cannot be used.
    explicit GameServer(GameServerSettings settings);

    // One connection, to either port. It must not outlive the server.
    class Peer {
    public:
        Peer() = default;
        Peer(const Peer&) = delete;
        virtual ~Peer() = default;

        // Anything may come; what cannot be handled is answered with an error.
        virtual void Receive(const JsonNode& message) = 0;
        virtual bool IsKnown() const = 0;  // somebody has logged in

        // What goes to the client, in order: answers and what the server sends by itself.
        std::deque<JsonNode> Outgoing;
        bool Closed = false;  // by the server, after Outgoing
    };

    // It lasts no longer than its player's session of the game, and every error ends it. (chat/chat_client.cpp)
    class ChatClient : public Peer {
    public:
        explicit ChatClient(GameServer& server);
        ~ChatClient() override;
        void Receive(const JsonNode& message) override;
        bool IsKnown() const override { return _player; }

    private:
        friend class GameServer;
        std::optional<std::string> Handle(const chat::ClientToServerMessage& message);  // the error, if any
        std::optional<std::string> LogIn(const chat::LoginRequest& request);
        void Refuse(const std::string& code);
        void Close();

        GameServer& _server;
        ServerPlayer* _player = nullptr;  // none before the login
    };

    class Client : public Peer {
    public:
        explicit Client(GameServer& server);
        ~Client() override;
        void Receive(const JsonNode& message) override;
        bool IsKnown() const override { return _player; }

    private:
        friend class GameServer;
        GameServer& _server;
        ServerPlayer* _player = nullptr;  // none before the login
        int64_t _nextPendingId = 0;       // those before it were sent
        bool _needsState = false;         // the next update is answered with the whole state
        std::string _conflictId;          // of the latest conflict, and the state that the server had come to
        JsonNode _conflictState;
        JsonNode _waitingRequest;  // for room on the disk
    };

    // A line as a developer types it; "help" lists what there is. Answers what to print.
    std::string Command(const std::string& line);

    // Lets the world go on to the present. Call it about once a second; every message does too.
    void Tick();

    // Before the server ends: whoever is here has left then, and his files are whole.
    void EndSessions();

    // New rules, also for whoever is here. Fails, and changes nothing, when they cannot be used.
    void UseConfiguration(ClientConfigAndId configuration);

    // For the game that has this server in its own folder, when it still holds the player's state but cannot read his
    // credentials any more. No client can ask for this. None when the player is not known here.
    std::optional<Credentials> RenewCredentials(const std::string& playerId);

    morvik::World& World() { return _world; }

    ServerFaults Faults;

private:
    struct Console;

    using Handler = void (GameServer::*)(Client& client, const JsonNode& message);

    // session.cpp
    void Handle(Client& client, const JsonNode& message);
    void OnRegistration(Client& client, const JsonNode& message);
    void OnLogin(Client& client, const JsonNode& message);
    void OnPing(Client& client, const JsonNode& message);
    void BeginSession(Client& client, ServerPlayer& player, const ServerToClientMessage& answer);
    void EndSession(Client& client);
    bool LeaveToOtherBuildIfNeeded(ServerPlayer& player);
    void RefuseLosses(const ClientConfigAndId& configuration);
    void Deliver();
    bool RefuseByFault(Client& client, const ServerPlayer* player);
    static void Send(Client& client, const ServerToClientMessage& message);
    static void SendError(Client& client, const std::string& code, const std::string& requestFrame = "");
    void Close(Client& client);
    void CloseChatOf(const ServerPlayer& player);

    // configurations.cpp
    void SendConfiguration(Client& client, const ClientConfigAndId& clientIds) const;

    // updates.cpp
    bool MustWait(Client& client, const JsonNode& message);
    void OnGetProgress(Client& client, const JsonNode& message);
    void OnUpdate(Client& client, const JsonNode& message);
    void AnswerUpdate(Client& client, const JsonNode& message);
    void OnConflictDetails(Client& client, const JsonNode& message);
    void SendState(Client& client, UpdateProgressReason reason, const std::string& conflictId = "",
                   int32_t conflictVersion = 0);
    void SendPendingOperations(Client& client);  // those that it does not have

    // commands.cpp
    std::string Push(const std::function<std::shared_ptr<PendingOperation>(ServerPlayer& player)>& make);

    morvik::World _world;
    int64_t _tickedAt = 0;
    int64_t _hour = 0;
    int32_t _newPlayersThisHour = 0;
    bool _makesVeterans = false;  // of those who register
    bool _makesPupils = false;    // veterans with all but the onboarding still to learn
    int32_t _conflicts = 0;       // that were reported
    std::vector<Client*> _clients;
    std::vector<ChatClient*> _chatClients;
};

}  // namespace morvik
