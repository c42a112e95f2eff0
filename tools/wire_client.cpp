// Tries the connection to a game server by hand.
//
//     wire_client morlink://HOST:PORT/ KEY       connects, follows redirects and exchanges a ping; KEY is the server's
//                                                key digest, 32 hexadecimal digits
//     wire_client --serve PORT KEYFILE [ANSWER]  a server to try it with. It keeps its key in the file. ANSWER goes out
//                                                instead of "ok", such as "try morlink://127.0.0.1:8444/"
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "net/connection/client_connection.h"
#include "net/connection/tcp_server_connection.h"
#include "net/messages/messages.h"
#include "net/messages/session_messages.h"
#include "net/wire/eva3.h"

namespace morvik {

namespace {

using Connection = TcpServerConnection<ClientToServerMessage, ServerToClientMessage>;

constexpr int32_t ClientFrameLimit = 262'144;
constexpr int32_t ServerFrameLimit = 393'216;

// The first message that comes; none when the connection closes.
std::shared_ptr<ServerToClientMessage> Ask(Connection& connection, const ClientToServerMessage& request) {
    connection.SetResponseTimeout(30);
    connection.Send(request, true);
    while (true) {
        if (auto answer = connection.UpdateAndReceive()) return answer;
        if (connection.Closed()) return nullptr;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

int Connect(std::string target, const KeyDigest& key) {
    const auto authentication = std::make_shared<VerifyingTlsAuthentication>(key);
    RedirectLogic redirects;
    while (true) {
        const ServerAddress address = ServerAddress::Parse(target);
        std::printf("Connecting to %s:%d\n", address.Host.c_str(), address.Port);
        Connection connection({.Host = address.Host,
                               .Port = address.Port,
                               .TlsAuthentication = authentication,
                               .Negotiator = ProtocolNegotiator("v101"),
                               .Format = {std::make_unique<JsonToEva1>(), std::make_unique<Eva3ToJson>(),
                                          ClientFrameLimit, ServerFrameLimit}});
        if (const auto answer = Ask(connection, PingRequest())) {
            std::printf("Received %s\n", answer->ToString().c_str());
            return 0;
        }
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

int Serve(int32_t port, const std::string& keyFile, const std::string& answer) {
    const auto identity = std::make_shared<TlsIdentity>(keyFile);
    TcpListener listener(port);
    std::printf("Serving morlink://127.0.0.1:%d/ %s\n", listener.Port(),
                identity->PublicKeyDigest().ToString().c_str());
    std::fflush(stdout);
    while (true) {
        ClientConnection client(
            listener.Accept(), identity,
            {std::make_unique<JsonToEva3>(), std::make_unique<Eva1ToJson>(), ServerFrameLimit, ClientFrameLimit},
            [&](const std::string& line) {
                std::printf("Asked for %s, answered %s\n", line.c_str(), answer.c_str());
                return answer;
            });
        while (const auto message = client.Receive()) {
            std::printf("Received %s\n", std::string(message->GetField("frame").Str()).c_str());
            client.Send(JsonHandler::Write(PingResponse()));
        }
        std::printf("Client gone\n");
        std::fflush(stdout);
    }
}

}  // namespace

}  // namespace morvik

int main(int argc, char** argv) {
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    try {
        morvik::RegisterMessages();
        if (arguments.size() >= 3 && arguments[0] == "--serve") {
            return morvik::Serve(std::atoi(argv[2]), arguments[2], arguments.size() > 3 ? arguments[3] : "ok");
        }
        if (arguments.size() == 2) return morvik::Connect(arguments[0], morvik::KeyDigest::Parse(arguments[1]));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    std::fprintf(stderr, "usage: wire_client morlink://HOST:PORT/ KEY | --serve PORT KEYFILE [ANSWER]\n");
    return 2;
}
