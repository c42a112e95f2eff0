/*
 * Lets a test play the server without a socket. The connector opens connections through the
 * factories in Surroundings(); each makes a scripted connection that the test holds as Main or
 * Chat and the connector's link shares. What the client sends is recorded there as JSON, and what
 * the test queues there is handed out when Frame() updates the connector. Time stands still
 * between frames, since the fixture installs a manual clock. StartApp() replaces the connector but
 * keeps the installation, as a restart on the same device would.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "client/session/server_connector_core.h"
#include "core/support/clock.h"
#include "core/time/game_time.h"
#include "net/messages/alliance_messages.h"
#include "net/messages/messages.h"
#include "tests/client/progress/installed_configuration.h"
#include "tests/engine/temporary_folder.h"

namespace morvik {

// One connection from the server's side, played by the test.
template <class Incoming>
struct ScriptedConnection {
    std::string Host;
    bool IpVersion6 = false;
    TcpServerConnectionState State = TcpServerConnectionState::Connected;
    std::exception_ptr Error;
    bool Closed = false;
    std::vector<JsonNode> Sent;  // by the client
    // Counts the sent messages that were marked as requests; a test may set it back to 0.
    int Requests = 0;
    std::deque<std::shared_ptr<Incoming>> Answers;

    std::string LastFrame() const { return Sent.empty() ? "" : std::string(Sent.back().GetField("frame").Str()); }

    // Keeps the message under its own type T, so the connector can tell by it which handler to
    // call.
    template <class T>
    void Answer(T message) {
        Answers.push_back(std::make_shared<T>(std::move(message)));
    }
    // Ends the connection with an exception of the given type. The link shows the end at its next
    // update, not at once.
    template <class Exception = InputOutputException>
    void Fail(const std::string& message = "lost",
              TcpServerConnectionState state = TcpServerConnectionState::Connected) {
        State = state;
        Error = std::make_exception_ptr(Exception(message));
        Closed = true;
    }
};

// The connector's end of a ScriptedConnection. Both sides share the connection, so the test can
// still read it after the connector has destroyed the link.
template <class Outgoing, class Incoming>
class ScriptedLink final : public ServerLink<Outgoing, Incoming> {
public:
    using Connection = ScriptedConnection<Incoming>;
    explicit ScriptedLink(std::shared_ptr<Connection> connection) : _connection(std::move(connection)) {}

    void Send(const Outgoing& message, bool isRequest) override {
        if (_connection->Closed) return;
        // Written out at once, so tests read the fields as they stood at the time of sending.
        _connection->Sent.push_back(JsonHandler::Write(message));
        _connection->Requests += isRequest;
    }
    // Looks at the first answer without taking it, so the same one comes back until
    // UpdateAndReceive() removes it.
    std::shared_ptr<Incoming> Update() override {
        _closed = _connection->Closed;
        return _connection->Answers.empty() ? nullptr : _connection->Answers.front();
    }
    // The local pointer keeps the message alive after it has left the queue.
    std::shared_ptr<Incoming> UpdateAndReceive() override {
        const auto message = Update();
        if (message) _connection->Answers.pop_front();
        return message;
    }
    TcpServerConnectionState State() const override { return _connection->State; }
    bool Closed() const override { return _closed; }
    std::exception_ptr Error() const override { return _connection->Error; }
    void Close(std::exception_ptr error) override {
        _connection->Closed = true;
        _connection->Error = std::move(error);
    }

private:
    std::shared_ptr<Connection> _connection;
    // Follows the connection's Closed flag only in Update(), so an end becomes visible with a
    // frame, even after Close().
    bool _closed = false;
};

using MainScript = ScriptedConnection<ServerToClientMessage>;
using ChatScript = ScriptedConnection<chat::ServerToClientMessage>;

// Collects the log as lines of text. It is the sink for as long as it lives, and signs off in its
// destructor so that no pointer to it stays behind.
class RecordedLog : public LogSink {
public:
    RecordedLog() { Logging::UseSink(this); }
    ~RecordedLog() override { Logging::UseSink(nullptr); }
    void LogInfo(std::string_view message) override { (Text += message) += '\n'; }
    void LogWarning(std::string_view message) override { LogInfo(message); }
    void LogException(std::string_view message, const std::exception& error) override {
        LogInfo(message);
        LogInfo(error.what());
    }
    std::string Text;
};

// A device on which the game can be started again and again.
class SessionTest : public testing::Test {
protected:
    // The clock is sampled right away, so that no reading of an earlier clock is left, and the
    // server time of an earlier test is forgotten.
    SessionTest() {
        RegisterMessages();
        Clock::Use(_clock);
        SampleMonotonicClock();
        GameTime::Reset();
    }
    // The connector goes first, while the manual clock is still in use.
    ~SessionTest() override {
        _connector.reset();
        Clock::Use(nullptr);
    }

    // Called anew by each StartApp(), so a derived fixture can add to it.
    virtual SessionSurroundings Surroundings() {
        SessionSurroundings surroundings;
        surroundings.ServerUrl = "morlink://home:8443/";
        surroundings.Links.Main = [this](const std::string& host, int32_t, bool ipVersion6) {
            Main = std::make_shared<MainScript>();
            Main->Host = host;
            Main->IpVersion6 = ipVersion6;
            Connections++;
            return std::make_unique<ScriptedLink<ClientToServerMessage, ServerToClientMessage>>(Main);
        };
        surroundings.Links.Chat = [this](const std::string& host, int32_t port, bool) {
            Chat = std::make_shared<ChatScript>();
            Chat->Host = host + ":" + std::to_string(port);
            return std::make_unique<ScriptedLink<chat::ClientToServerMessage, chat::ServerToClientMessage>>(Chat);
        };
        surroundings.Configuration = _configuration.get();
        surroundings.Preferences = _installed.Preferences.get();
        surroundings.ErrorOccurred = [this](const std::string& code) { Errors.push_back(code); };
        return surroundings;
    }

    // The first frame sends a registration or a login.
    void StartApp(bool complete = true) {
        // The old connector holds a plain pointer to the configuration, so it must go before the
        // configuration is replaced.
        _connector.reset();
        _configuration = _installed.Start();
        _connector = std::make_unique<ServerConnectorCore>();
        _connector->Start(Surroundings());
        _connector->HandleMainServiceMessage<UpdateAllianceDataNotification>({});  // a server tells it at every login
        if (complete) _connector->OnAppInitCompleted();
        Frame();
    }

    // The order matters: Update() must see the time that was just sampled.
    void Frame(double seconds = 0) {
        _clock->Advance(seconds);
        SampleMonotonicClock();
        _connector->Update();
    }

    static RegistrationResponse Registration() {
        RegistrationResponse response;
        response.DeviceId = "device7";
        response.AuthToken = "secret";
        response.PublicId = "MORV-7";
        response.ServerTime = 800'000'000;
        response.PlayerId = "player7";
        return response;
    }
    // Answers whichever request the client has sent last. A failed ASSERT leaves this helper, not
    // the test that called it.
    void LogIn() {
        if (Main->LastFrame() == "RegistrationRequest") {
            Main->Answer(Registration());
        } else {
            ASSERT_EQ(Main->LastFrame(), "LoginRequest");
            LoginResponse response;
            response.ServerTime = 800'000'100;
            response.PlayerId = "player7";
            Main->Answer(response);
        }
        Frame();
        ASSERT_TRUE(_connector->MainServiceConnected());
    }

    std::shared_ptr<MainScript> Main;  // the latest connections
    std::shared_ptr<ChatScript> Chat;
    int Connections = 0;
    std::vector<std::string> Errors;  // that reached the app flow

    engine::TemporaryFolder _folder;
    RecordedLog _log;
    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();
    // Built from _folder, which therefore has to be declared before it.
    InstalledConfiguration _installed{_folder / "client"};
    std::unique_ptr<ConfigurationManager> _configuration;
    // Declared last and so destroyed before what it points to.
    std::unique_ptr<ServerConnectorCore> _connector;
};

}  // namespace morvik
