/*
 * Joins clients to a game server in the same process through queues of encoded frames, each with
 * its time of arrival. A link and the network share one Connection: the link's Send queues a frame
 * for the server, the network's Update lets the server take what has arrived and queues its
 * answers, and the link's Update or UpdateAndReceive decodes those. Nothing moves unless both
 * sides are polled. The makers and connections refer to the network, which therefore has to
 * outlive their use.
 */
#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "client/session/server_link.h"
#include "core/json/eva/eva3.h"
#include "core/json/json_handler.h"
#include "core/support/clock.h"
#include "core/support/errors.h"
#include "net/messages/chat_messages.h"
#include "net/wire/handshake.h"
#include "server/game_server.h"

namespace morvik {

// How connections break: of what is on its way so much still arrives, and the client notices the end after a while.
struct Outage {
    // Counted from the oldest frame on its way to the server. With three on the way and Requests
    // 1, the first is still served and the other two are lost.
    size_t Requests = 0;
    size_t Answers = 0;
    // Counted from the break. Until it has passed, the link does not report itself closed, and
    // what the client sends meanwhile is lost.
    int64_t NoticedAfterMillis = 0;
};

// The way between a client and a game server in one process: frames in order, as through a socket, and connections that
// break. A frame that was sent goes on when its sender is gone.
class InProcessNetwork {
public:
    // Read whenever a link is made. Without a server the link stays in the state Connecting and
    // closes at its first update.
    GameServer* Server = nullptr;                       // none: nobody listens
    std::function<int64_t()> Delay = [] { return 0; };  // milliseconds that the next frame takes

    LinkMakers Links(bool withChat = false);

    // Hands over what has arrived by now. Once a step, before the client's frame.
    void Update();

    // All connections break.
    void Cut(const Outage& outage = {});
    // Likewise, and the server may go at once.
    void StopServer(Outage outage = {});

private:
    struct Frame {
        int64_t Arrival;
        std::vector<uint8_t> Bytes;
    };
    // As the value of BreaksAt it keeps an unbroken connection from counting as ended.
    static constexpr int64_t Never = INT64_MAX;

    class Connection {
    public:
        Connection(InProcessNetwork& network, GameServer* server, bool chat) : _network(network), _chat(chat) {
            if (server && chat) {
                _server = std::make_unique<GameServer::ChatClient>(*server);
            } else if (server) {
                _server = std::make_unique<GameServer::Client>(*server);
            } else {
                Break({});
            }
        }

        void Send(const JsonNode& message) {
            if (!Broken)
                Put(_toServer, _toEva1, _chat ? ChatProtocol::SendBufferSize : MainProtocol::SendBufferSize, message);
        }
        // None while nothing is there.
        JsonNode Receive(bool remove) {
            // A decoded message stays in _received until it is taken with `remove`. Looking first
            // and taking later thus decodes the frame once and gives the same message.
            if (_received.IsNull() && !_toClient.empty() && _toClient.front().Arrival <= Now()) {
                const std::vector<uint8_t>& bytes = _toClient.front().Bytes;
                _received = _chat ? _chatFromEva1.Decode(bytes) : _fromEva3.Decode(bytes);
                _toClient.pop_front();
            }
            return remove ? std::exchange(_received, {}) : _received;
        }
        // Answers that are still on their way hold back the end, even when BreaksAt has passed.
        bool Ended() const { return _received.IsNull() && _toClient.empty() && BreaksAt <= Now(); }

        // False when the server is through with it.
        bool Serve() {
            // Goes on after a break too, because Break has already cut the queue down to the
            // requests that still arrive.
            while (_server && !_toServer.empty() && _toServer.front().Arrival <= Now()) {
                const JsonNode message = _fromEva1.Decode(_toServer.front().Bytes);
                _toServer.pop_front();
                _server->Receive(message);
            }
            // Runs after the requests, so that answers given at once leave in the same step. After
            // a break the answers are still taken out, but go nowhere.
            for (; _server && !_server->Outgoing.empty(); _server->Outgoing.pop_front()) {
                if (Broken) continue;
                if (_chat) {
                    Put(_toClient, _chatToEva1, ChatProtocol::ReceiveBufferSize, _server->Outgoing.front());
                } else {
                    Put(_toClient, _toEva3, MainProtocol::ReceiveBufferSize, _server->Outgoing.front());
                }
            }
            // Comes after the loop above, so that the server's last answers are queued before the
            // connection breaks.
            if (_server && _server->Closed) Break({});
            if (Broken && _toServer.empty()) _server.reset();
            return _server != nullptr;
        }

        void Break(const Outage& outage) {
            // The first break counts. When a link is destroyed after a Cut, its own Break changes
            // neither the queues nor the time.
            if (std::exchange(Broken, true)) return;
            BreaksAt = Now() + outage.NoticedAfterMillis;
            // Shortening drops the newest frames: of five with Requests 2, the two oldest remain.
            // SIZE_MAX keeps them all.
            _toServer.resize(std::min(_toServer.size(), outage.Requests));
            // What the server has sent before it closed the connection itself arrives.
            if (!_server || !_server->Closed) _toClient.resize(std::min(_toClient.size(), outage.Answers));
        }
        // Gives up the server's side without serving the requests that are left. Frames on their
        // way to the client stay readable.
        void LeaveServer() { _server.reset(); }

        bool Broken = false;
        int64_t BreaksAt = Never;
        std::exception_ptr Error = std::make_exception_ptr(InputOutputException("The connection was lost"));

    private:
        static int64_t Now() { return Clock::Current().MonotonicMillis(); }

        void Put(std::deque<Frame>& way, IEncoder& encoder, size_t limit, const JsonNode& message) {
            // The buffer starts at the protocol's limit and is then cut to the length that Encode
            // returns.
            Frame frame{Now() + _network.Delay(), std::vector<uint8_t>(limit)};
            frame.Bytes.resize(encoder.Encode(frame.Bytes, message));
            // Keeps frames from overtaking each other, as the receivers look at the front of the
            // queue alone. A frame sent at 100 with a delay of 50 arrives at 150; one sent at 110
            // with a delay of 10 would arrive at 120 and is put back to 150.
            if (!way.empty()) frame.Arrival = std::max(frame.Arrival, way.back().Arrival);
            way.push_back(std::move(frame));
        }

        InProcessNetwork& _network;
        bool _chat;
        std::unique_ptr<GameServer::Peer> _server;
        std::deque<Frame> _toServer, _toClient;
        // Requests travel as Eva1 on both kinds of connection, answers as Eva1 for chat and as
        // Eva3 otherwise.
        JsonToEva1 _toEva1, _chatToEva1;
        Eva1ToJson _fromEva1, _chatFromEva1;
        JsonToEva3 _toEva3;
        Eva3ToJson _fromEva3;
        JsonNode _received;
    };

    template <class Outgoing, class Incoming>
    class Link final : public ServerLink<Outgoing, Incoming> {
    public:
        Link(std::shared_ptr<Connection> connection, bool connected)
            : _connection(std::move(connection)), _connected(connected) {}
        // Requests that were already sent still reach the server. Answers on their way are
        // dropped, unless the server had closed the connection.
        ~Link() override { _connection->Break({.Requests = SIZE_MAX}); }

        void Send(const Outgoing& message, bool) override {
            if (!_closed) _connection->Send(JsonHandler::Write(message));
        }
        std::shared_ptr<Incoming> Update() override { return Receive(false); }
        std::shared_ptr<Incoming> UpdateAndReceive() override { return Receive(true); }
        TcpServerConnectionState State() const override {
            // Settled when the link is made and unchanged by a break; Closed tells about the end.
            return _connected ? TcpServerConnectionState::Connected : TcpServerConnectionState::Connecting;
        }
        bool Closed() const override { return _closed; }
        std::exception_ptr Error() const override { return _connection->Error; }
        void Close(std::exception_ptr error) override {
            _connection->Break({.Requests = SIZE_MAX});
            // Set after Break and whether or not that had an effect, so the error given here
            // replaces the default one even on a connection that was already broken.
            _connection->Error = std::move(error);
        }

    private:
        std::shared_ptr<Incoming> Receive(bool remove) {
            const JsonNode message = _connection->Receive(remove);
            if (!message.IsNull()) return JsonHandler::Read<std::shared_ptr<Incoming>>(message);
            // Checked when no message is there, so the client gets what has arrived before it
            // learns of the end. _closed changes nowhere else, which is why a link has to be
            // updated to notice a break.
            _closed = _connection->Ended();
            return nullptr;
        }

        std::shared_ptr<Connection> _connection;
        bool _connected;
        bool _closed = false;
    };

    template <class Outgoing, class Incoming>
    std::unique_ptr<ServerLink<Outgoing, Incoming>> Connect(bool chat) {
        auto connection = std::make_shared<Connection>(*this, Server, chat);
        // A connection without a server has nothing to serve and belongs to its link alone.
        if (Server) _connections.push_back(connection);
        return std::make_unique<Link<Outgoing, Incoming>>(std::move(connection), Server != nullptr);
    }

    std::vector<std::shared_ptr<Connection>> _connections;  // of the running server
};

inline LinkMakers InProcessNetwork::Links(bool withChat) {
    LinkMakers links;
    // The arguments are ignored: the link leads to whatever Server is at the time of the call.
    links.Main = [this](const std::string&, int32_t, bool) {
        return Connect<ClientToServerMessage, ServerToClientMessage>(false);
    };
    if (!withChat) return links;
    links.Chat = [this](const std::string&, int32_t, bool) {
        return Connect<chat::ClientToServerMessage, chat::ServerToClientMessage>(true);
    };
    return links;
}

inline void InProcessNetwork::Update() {
    // This gives up the network's share only. The link keeps the connection and can still read the
    // remaining answers.
    std::erase_if(_connections, [](const auto& connection) { return !connection->Serve(); });
}

inline void InProcessNetwork::Cut(const Outage& outage) {
    // The connections stay in the list, since later updates still have to serve the requests that
    // the outage lets through.
    for (const auto& connection : _connections) connection->Break(outage);
}

inline void InProcessNetwork::StopServer(Outage outage) {
    outage.Requests = 0;
    Cut(outage);
    // Links may hold these connections for longer, so clearing the list alone would leave peers of
    // the old server alive.
    for (const auto& connection : _connections) connection->LeaveServer();
    _connections.clear();
    Server = nullptr;
}

}  // namespace morvik
