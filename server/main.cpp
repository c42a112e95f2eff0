// The game server for this machine. ./play starts one by itself; by hand:
//
//     tools/build morvik_server
//     build/morvik_server --players FOLDER [--port N] [--player veteran] [--configuration FOLDER] [--developers on]
//
// It prints where it listens, for ./play --server, and where it hands out bundles, for --assets. Then every line of the
// input is a command; "help" lists them. Everything that it tells goes to the error output. The chat has the next
// port.

#include <sys/prctl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <ctime>
#include <fstream>
#include <iostream>
#include <list>
#include <mutex>
#include <optional>
#include <random>
#include <semaphore>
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
    void LogInfo(std::string_view message) override { std::clog << "server: " << Cut(message) << std::endl; }
    void LogWarning(std::string_view message) override { LogInfo(message); }
    void LogException(std::string_view message, const std::exception& exception) override {
        std::clog << "server: " << Cut(message) << ": " << Cut(exception.what()) << std::endl;
    }

private:
    // It may tell what a client has sent, at any length.
    static std::string_view Cut(std::string_view text) { return text.substr(0, 2000); }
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
        : _server(std::move(settings)), _identity(IdentityIn(keyFile)) {}

    KeyDigest Key() const { return _identity->PublicKeyDigest(); }

    [[noreturn]] void Serve(TcpListener& listener, bool chat) {
        while (true) {
            try {
                Descriptor client = listener.Accept();
                std::thread([this, chat, place = TakePlace(), socket = std::move(client)]() mutable {
                    TalkSafely(std::move(socket), chat);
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
    // A connection to either port.
    struct Visit {
        ClientConnection& Connection;
        std::unique_ptr<GameServer::Peer> Client;  // while it talks
        std::chrono::steady_clock::time_point HeardAt = std::chrono::steady_clock::now();
    };
    // Each takes two descriptors and a process has a thousand, of which files need some too.
    static constexpr int32_t MostVisits = 200;
    using Places = std::counting_semaphore<MostVisits>;
    struct Leave {
        void operator()(Places* places) const { places->release(); }
    };
    static constexpr int32_t MillisBeforeFirstMessage = 10'000;
    static constexpr int32_t MostMillisOfSilence = 20 * 60'000;  // longer than a session lasts in the background
    static constexpr size_t MostUnsent = 20;                     // before the client must read what it has asked for
    static constexpr int64_t MostSecondsStuck = 30;

    bool HasConnections() {
        const std::lock_guard guard(_lock);
        return !_visits.empty();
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
        guard.lock();
        const auto visit = _visits.insert(_visits.end(), Visit{connection});
        guard.unlock();
        std::optional<JsonNode> message = connection.Receive(MillisBeforeFirstMessage);
        if (!message) connection.Close();

        guard.lock();
        if (message) visit->Client = Admit(chat);
        Pace pace = chat ? Pace(10, 1) : Pace(200, 30);
        while (message && !visit->Client->Closed) {
            if (const int64_t delay = _server.Faults.AnswerDelayMillis; delay > 0) {
                guard.unlock();
                std::this_thread::sleep_for(std::chrono::milliseconds(delay));
                guard.lock();
            }
            visit->HeardAt = std::chrono::steady_clock::now();
            visit->Client->Receive(*message);
            Deliver();
            if (visit->Client->Closed) break;
            guard.unlock();
            pace.Wait();
            while (connection.Unsent() > MostUnsent) std::this_thread::sleep_for(std::chrono::milliseconds(20));
            message = connection.Receive(MostMillisOfSilence);
            guard.lock();
        }
        visit->Client.reset();
        guard.unlock();
        connection.Finish();
        while (connection.Receive(MillisBeforeFirstMessage)) {  // the last answers are on their way
        }
        const std::lock_guard end(_lock);  // given back before the connection ends, which may wait for it
        _visits.erase(visit);
    }

    // Where there is none, it goes to the newcomer from whoever was silent for longest, first of those who have not
    // logged in. A client that still plays comes back by itself.
    std::unique_ptr<Places, Leave> TakePlace() {
        using std::chrono::milliseconds;
        for (milliseconds patience(0); !_places.try_acquire_for(patience); patience = milliseconds(20)) {
            const std::lock_guard guard(_lock);
            const auto silent = std::ranges::min_element(_visits, {}, [](const Visit& visit) {
                return std::pair(visit.Client && visit.Client->IsKnown(), visit.HeardAt);
            });
            if (silent != _visits.end()) silent->Connection.Close();
        }
        return std::unique_ptr<Places, Leave>(&_places);
    }

    std::string AnswerHandshake(const std::string& line, bool chat) {
        if (chat) return line == ChatProtocol::ApiVersion ? "ok" : "unknown protocol";
        const std::lock_guard guard(_lock);
        if (line != MainProtocol::ApiVersion) return "unknown protocol";
        return _server.Faults.HandshakeAnswer.empty() ? "ok" : _server.Faults.HandshakeAnswer;
    }

    // Anything may have changed for any client.
    void Deliver() {
        for (const auto& [connection, client, heardAt] : _visits) {
            if (!client) continue;
            std::deque<JsonNode>& outgoing = client->Outgoing;
            for (; !outgoing.empty(); outgoing.pop_front()) connection.Send(std::move(outgoing.front()));
            if (client->Closed) connection.Finish();
            if (connection.SecondsStuck() > MostSecondsStuck) connection.Close();
        }
    }

    Places _places{MostVisits};
    std::mutex _lock;  // guards the server and the visits
    GameServer _server;
    std::list<Visit> _visits;
    std::shared_ptr<const TlsIdentity> _identity;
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
Ports Listen(int32_t port, TcpListener::From admitted) {
    for (int32_t attemptsLeft = port == 0 ? 20 : 1;; attemptsLeft--) {
        Ports ports{std::make_unique<TcpListener>(port, admitted), nullptr};
        try {
            ports.Chat = std::make_unique<TcpListener>(ports.Game->Port() + ChatProtocol::PortsAboveGame, admitted);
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
    // The game's own server is for whoever plays it: it takes his states, and lets him give himself things.
    const Ports ports = Listen(port, settings.TakesStates ? TcpListener::From::OwnUser : TcpListener::From::Anybody);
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
