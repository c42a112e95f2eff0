// Tries the connection to a game server by hand: connects, follows redirects and exchanges a ping.
//     wire_client morlink://HOST:PORT/ KEY      KEY is the digest of the server's key, 32 hexadecimal digits
#include <chrono>
#include <cstdio>
#include <thread>

#include "core/json/eva/eva3.h"
#include "net/connection/tcp_server_connection.h"
#include "net/messages/messages.h"
#include "net/messages/session_messages.h"
#include "net/wire/handshake.h"

namespace morvik {

namespace {

using Connection = TcpServerConnection<ClientToServerMessage, ServerToClientMessage>;

// The first message that comes; none when the connection closes.
std::shared_ptr<ServerToClientMessage> Ask(Connection& connection, const ClientToServerMessage& request) {
    connection.SetResponseTimeout(30);
    connection.Send(request, true);
    // The loop has no time limit of its own: it ends only when a message arrives or the connection
    // reports itself closed.
    while (true) {
        // Receiving comes before the closed check, so a message handed out by the same update that
        // closes the connection is still returned.
        if (auto answer = connection.UpdateAndReceive()) return answer;
        if (connection.Closed()) return nullptr;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

// Returns 0 once a server answers the ping; a close that yields no further target leaves by
// exception instead.
int Connect(std::string target, const KeyDigest& key) {
    const auto authentication = std::make_shared<VerifyingTlsAuthentication>(key);
    // Lives outside the loop, so one object sees the errors of all attempts, as does the
    // authentication built from the single key.
    RedirectLogic redirects;
    while (true) {
        const ServerAddress address = ServerAddress::Parse(target);
        std::printf("Connecting to %s:%d\n", address.Host.c_str(), address.Port);
        // Each pass builds a fresh connection, with its own converters because a unique_ptr cannot
        // be shared; it is destroyed at the end of the pass, also on continue.
        Connection connection({.Host = address.Host,
                               .Port = address.Port,
                               .TlsAuthentication = authentication,
                               .Negotiator = ProtocolNegotiator(MainProtocol::ApiVersion),
                               .Format = {std::make_unique<JsonToEva1>(), std::make_unique<Eva3ToJson>(),
                                          MainProtocol::SendBufferSize, MainProtocol::ReceiveBufferSize}});
        if (const auto answer = Ask(connection, PingRequest())) {
            std::printf("Received %s\n", answer->ToString().c_str());
            return 0;
        }
        // A redirect shows up here as the error of a closed connection, not as an answer.
        std::exception_ptr error = connection.Error();
        if (const auto next = redirects.NextTarget(error)) {
            std::printf("Redirected to %s\n", next->c_str());
            target = *next;
            continue;
        }
        std::printf("Closed in state %s\n", NameOf(connection.State()).c_str());
        std::rethrow_exception(error);
    }
}

}  // namespace

}  // namespace morvik

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: wire_client morlink://HOST:PORT/ KEY\n");
        // Exit status 2 marks wrong usage, 1 an exception and 0 an answered ping.
        return 2;
    }
    try {
        morvik::RegisterMessages();
        // The key is parsed before Connect starts, so an exception from parsing ends the run
        // before any connection is tried.
        return morvik::Connect(argv[1], morvik::KeyDigest::Parse(argv[2]));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
