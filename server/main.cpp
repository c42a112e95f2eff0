// The game server for this machine. ./play starts one by itself; by hand:
//
//     tools/build morvik_server
//     build/morvik_server --players FOLDER [--port N] [--player veteran] [--configuration FOLDER] [--developers on]
//
// It prints where it listens, for ./play --server, and where it hands out bundles, for --assets. Then every line of the
// input is a command; "help" lists them. Everything that it tells goes to the error output. The chat has the next
// port.

#include <sys/prctl.h>
#include <sys/resource.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <ctime>
#include <fstream>
#include <iostream>
#include <map>
#include <mutex>
#include <optional>
#include <random>
#include <sstream>
#include <thread>

#include "core/json/eva/eva3.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/folder_lock.h"
#include "core/support/logging.h"
#include "core/support/parse_number.h"
#include "core/time/game_time.h"
#include "net/connection/client_connection.h"
#include "net/wire/handshake.h"
#include "server/asset_host.h"
#include "server/game_server.h"

namespace morvik {
namespace {

class LogToErrorOutput : public LogSink {
public:
    void LogInfo(std::string_view message) override { std::clog << "server: " << message << std::endl; }
    void LogWarning(std::string_view message) override { LogInfo(message); }
    void LogException(std::string_view message, const std::exception& exception) override {
        std::clog << "server: " << message << ": " << exception.what() << std::endl;
    }
};

// A client that is started by the game is told the key, so a new one in place of a damaged one locks nobody out.
std::shared_ptr<const TlsIdentity> IdentityIn(const std::string& keyFile) {
    ReadFile(keyFile);  // fails when it is there, but cannot be read
    for (int attempt = 0; attempt < 2; attempt++) {
        try {
            return std::make_shared<TlsIdentity>(keyFile);
        } catch (const Exception& error) {
            Logging::LogException("The key cannot be used, and a new one is made", error);
            PutAside(keyFile);
        }
    }
    return std::make_shared<TlsIdentity>();
}

int64_t SystemTime() { return GameTime::DateTimeToGameTime(std::chrono::system_clock::now()); }

int64_t Uptime() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return time.tv_sec;
}

// The system lists who holds the other end of a connection on this machine.
bool IsOfThisUser(const Descriptor& socket) {
    sockaddr_in here{}, there{};
    socklen_t size = sizeof here;
    getsockname(socket.Value(), reinterpret_cast<sockaddr*>(&here), &size);
    getpeername(socket.Value(), reinterpret_cast<sockaddr*>(&there), &size);
    std::ifstream connections("/proc/net/tcp");
    for (std::string line; std::getline(connections, line);) {
        std::istringstream words(line);
        std::string number, local, remote, skipped, user;
        words >> number >> local >> remote >> skipped >> skipped >> skipped >> skipped >> user;
        const auto portOf = [](const std::string& address) {
            return address.size() < 4 ? 0 : std::strtol(address.c_str() + address.size() - 4, nullptr, 16);
        };
        if (portOf(local) == ntohs(there.sin_port) && portOf(remote) == ntohs(here.sin_port))
            return user == std::to_string(getuid());
    }
    return false;
}

// Whoever asks too much waits his turn: so many messages at once, and so many a second from then on.
class Pace {
public:
    Pace(double atOnce, double perSecond) : _atOnce(atOnce), _perSecond(perSecond), _left(atOnce) {}

    void Wait() {
        const auto now = std::chrono::steady_clock::now();
        const std::chrono::duration<double> passed = now - std::exchange(_lastAt, now);
        _left = std::min(_atOnce, _left + passed.count() * _perSecond) - 1;
        if (_left < 0) std::this_thread::sleep_for(std::chrono::duration<double>(-_left / _perSecond));
    }

private:
    double _atOnce, _perSecond, _left;
    std::chrono::steady_clock::time_point _lastAt = std::chrono::steady_clock::now();
};

// Puts the server on a port. Each connection waits on a thread of its own; the server has one visitor at a time.
class Service {
public:
    Service(GameServerSettings settings, const std::string& keyFile)
        : _isGamesOwn(settings.TakesStates), _server(std::move(settings)), _identity(IdentityIn(keyFile)) {}

    KeyDigest Key() const { return _identity->PublicKeyDigest(); }

    [[noreturn]] void Serve(TcpListener& listener, bool chat) {
        while (true) {
            try {
                Descriptor accepted = listener.Accept();
                if (_isGamesOwn && !IsOfThisUser(accepted)) continue;
                if (_open >= _mostOpen) CloseStrangers();
                if (_open >= _mostOpen) continue;  // files need descriptors too
                std::thread([this, chat, socket = std::move(accepted)]() mutable {
                    _open++;
                    TalkSafely(std::move(socket), chat);
                    _open--;
                }).detach();
            } catch (const std::exception& error) {  // out of descriptors or threads, until idle ones are closed
                Logging::LogException("A connection has to wait", error);
                std::this_thread::sleep_for(std::chrono::seconds(1));
            }
        }
    }

    // Before it serves.
    std::string Command(const std::string& line) { return _server.Command(line); }
    std::optional<Credentials> RenewCredentials(const std::string& playerId) {
        return _server.RenewCredentials(playerId);
    }

    void ReadCommands() {
        for (std::string line; std::getline(std::cin, line);) {
            const std::lock_guard guard(_lock);
            const std::string answer = _server.Command(line);
            std::clog << answer << (answer.empty() || answer.ends_with('\n') ? "" : "\n") << std::flush;
            Deliver();
        }
    }

    // A request or a tick is finished before the end, so that what belongs together is stored together, and every
    // session ends. A game that is closing has closed its line: what it has sent last still counts. Call it before
    // other threads start.
    void EndInOrder() {
        sigset_t end;
        sigemptyset(&end);
        sigaddset(&end, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &end, nullptr);
        std::thread([this, end] {
            int signal;
            sigwait(&end, &signal);
            for (int attempt = 0; attempt < 50 && HasConnections(); attempt++) usleep(10'000);
            _lock.lock();
            _server.EndSessions();
            SyncNow();
            std::_Exit(0);
        }).detach();
    }

    [[noreturn]] void KeepTicking() {
        while (true) {
            std::this_thread::sleep_for(std::chrono::seconds(1));
            const std::lock_guard guard(_lock);
            _server.Tick();
            Deliver();
        }
    }

private:
    // A connection takes two descriptors. As many as the system allows, half of them for connections.
    static int32_t MostOpen() {
        rlimit limit{};
        getrlimit(RLIMIT_NOFILE, &limit);
        limit.rlim_cur = limit.rlim_max;
        setrlimit(RLIMIT_NOFILE, &limit);
        getrlimit(RLIMIT_NOFILE, &limit);
        return static_cast<int32_t>(std::min<rlim_t>(limit.rlim_cur / 4, 2000));
    }

    void CloseStrangers() {
        const std::lock_guard guard(_lock);
        for (const auto& [client, connection] : _connections) {
            if (!client->IsKnown()) connection->Close();
        }
    }

    static constexpr int32_t MillisBeforeFirstMessage = 10'000;
    static constexpr int32_t MostMillisOfSilence = 20 * 60'000;  // longer than a session lasts in the background
    static constexpr size_t MostUnsent = 20;                     // before the client must read what it has asked for
    static constexpr int64_t MostSecondsStuck = 30;

    bool HasConnections() {
        const std::lock_guard guard(_lock);
        return !_connections.empty();
    }

    void TalkSafely(Descriptor socket, bool chat) {
        try {
            Talk(std::move(socket), chat);
        } catch (const std::exception& error) {
            Logging::LogException("A connection was dropped", error);
        }
    }

    static FrameFormat FormatOf(bool chat) {
        if (chat) {
            return {std::make_unique<JsonToEva1>(), std::make_unique<Eva1ToJson>(), ChatProtocol::ReceiveBufferSize,
                    ChatProtocol::SendBufferSize};
        }
        return {std::make_unique<JsonToEva3>(), std::make_unique<Eva1ToJson>(), MainProtocol::ReceiveBufferSize,
                MainProtocol::SendBufferSize};
    }

    std::unique_ptr<GameServer::Peer> Admit(bool chat) {
        if (chat) return std::make_unique<GameServer::ChatClient>(_server);
        return std::make_unique<GameServer::Client>(_server);
    }

    void Talk(Descriptor socket, bool chat) {
        std::unique_lock guard(_lock);
        const auto identity = _server.Faults.WrongKey ? std::make_shared<const TlsIdentity>() : _identity;
        guard.unlock();
        ClientConnection connection(std::move(socket), identity, FormatOf(chat),
                                    [this, chat](const std::string& line) { return AnswerHandshake(line, chat); });

        std::optional<JsonNode> message = connection.Receive(MillisBeforeFirstMessage);
        if (!message) return;

        guard.lock();
        std::unique_ptr<GameServer::Peer> client = Admit(chat);
        _connections[&*client] = &connection;
        Pace pace = chat ? Pace(10, 1) : Pace(200, 30);
        while (message && !client->Closed) {
            if (const int64_t delay = _server.Faults.AnswerDelayMillis; delay > 0) {
                guard.unlock();
                std::this_thread::sleep_for(std::chrono::milliseconds(delay));
                guard.lock();
            }
            client->Receive(*message);
            Deliver();
            if (client->Closed) break;
            guard.unlock();
            pace.Wait();
            while (connection.Unsent() > MostUnsent) std::this_thread::sleep_for(std::chrono::milliseconds(20));
            message = connection.Receive(MostMillisOfSilence);
            guard.lock();
        }
        _connections.erase(&*client);
        client.reset();
        guard.unlock();
        connection.Finish();
        while (connection.Receive(MillisBeforeFirstMessage)) {  // the last answers are on their way
        }
    }

    std::string AnswerHandshake(const std::string& line, bool chat) {
        if (chat) return line == ChatProtocol::ApiVersion ? "ok" : "unknown protocol";
        const std::lock_guard guard(_lock);
        if (line != MainProtocol::ApiVersion) return "unknown protocol";
        return _server.Faults.HandshakeAnswer.empty() ? "ok" : _server.Faults.HandshakeAnswer;
    }

    // Anything may have changed for any client.
    void Deliver() {
        for (const auto& [client, connection] : _connections) {
            std::deque<JsonNode>& outgoing = client->Outgoing;
            for (; !outgoing.empty(); outgoing.pop_front()) connection->Send(std::move(outgoing.front()));
            if (client->Closed) connection->Finish();
            if (connection->SecondsStuck() > MostSecondsStuck) connection->Close();
        }
    }

    const bool _isGamesOwn;
    std::mutex _lock;  // guards the server and the connections
    GameServer _server;
    std::map<GameServer::Peer*, ClientConnection*> _connections;
    std::shared_ptr<const TlsIdentity> _identity;
    const int32_t _mostOpen = MostOpen();
    std::atomic<int32_t> _open = 0;
};

// As the game does that has started it. It may be gone already.
void EndWith(pid_t parent) {
    std::signal(SIGINT, SIG_IGN);  // meant for the game, which ends this one
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() != parent) std::exit(0);
}

struct Ports {
    std::unique_ptr<TcpListener> Game, Chat;
};

// Asked for any port, it tries until the chat's is free too. Beside a given one it does without a chat if it must.
Ports Listen(int32_t port) {
    for (int32_t attemptsLeft = port == 0 ? 20 : 1;; attemptsLeft--) {
        Ports ports{std::make_unique<TcpListener>(port), nullptr};
        try {
            ports.Chat = std::make_unique<TcpListener>(ports.Game->Port() + ChatProtocol::PortsAboveGame);
        } catch (const Exception& error) {
            if (attemptsLeft > 1) continue;
            Logging::LogException("There is no chat", error);
        }
        return ports;
    }
}

[[noreturn]] void Run(std::span<char*> arguments) {
    GameServerSettings settings;
    settings.ConfigurationFolder = CONFIGURATION_FOLDER;
    int32_t port = ServerAddress::DefaultPort;
    std::string player = "new", owner;
    for (size_t i = 0; i + 1 < arguments.size(); i += 2) {
        const std::string option = arguments[i], value = arguments[i + 1];
        if (option == "--players") {
            settings.PlayersFolder = value;
        } else if (option == "--port") {
            port = RequireNumber<int32_t>(value);
            if (port < 0 || port > 65535) throw ArgumentException("A port is a number up to 65535, not " + value);
        } else if (option == "--configuration") {
            settings.ConfigurationFolder = value;
        } else if (option == "--player") {
            player = value;
        } else if (option == "--owner") {
            owner = value;
        } else if (option == "--developers") {
            settings.ForDevelopers = value == "on";
        } else if (option == "--parent") {
            EndWith(RequireNumber<pid_t>(value));
            settings.TakesStates = settings.ForDevelopers = true;
        } else {
            throw ArgumentException("Unknown option " + option);
        }
    }
    if (settings.PlayersFolder.empty() || arguments.size() % 2 != 0) {
        throw ArgumentException(
            "Usage: morvik_server --players FOLDER [--port N] [--player veteran] [--configuration FOLDER] "
            "[--developers on]");
    }
    settings.Now = &SystemTime;
    settings.Uptime = &Uptime;
    std::getline(std::ifstream("/proc/sys/kernel/random/boot_id"), settings.BootId);
    settings.Seed = static_cast<int32_t>(std::random_device()());

    LogToErrorOutput log;
    Logging::UseSink(&log);
    const FolderLock lock(settings.PlayersFolder, "server");
    Service service(settings, settings.PlayersFolder + "/key.pem");
    if (const std::string error = service.Command("player " + player); !error.empty()) throw ArgumentException(error);
    service.Command("chat lively");
    service.EndInOrder();
    const Ports ports = Listen(port);
    const AssetHost assets;
    std::cout << "127.0.0.1:" << ports.Game->Port() << "/" << service.Key().ToString() << "\n"
              << assets.Url() << std::endl;
    if (settings.TakesStates) {  // over the pipe that only the game reads
        const Credentials renewed = service.RenewCredentials(owner).value_or(Credentials());
        std::cout << renewed.DeviceId << "\n" << renewed.AuthToken << std::endl;
    }
    std::thread([&service] { service.ReadCommands(); }).detach();
    std::thread([&service] { service.KeepTicking(); }).detach();
    if (ports.Chat) std::thread([&] { service.Serve(*ports.Chat, true); }).detach();
    service.Serve(*ports.Game, false);
}

}  // namespace
}  // namespace morvik

int main(int count, char** arguments) {
    std::signal(SIGTTIN, SIG_IGN);  // in the background there are no commands, but the server goes on
    try {
        morvik::Run({arguments + 1, static_cast<size_t>(count - 1)});
    } catch (const morvik::ArgumentException& error) {
        std::cerr << error.what() << std::endl;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
