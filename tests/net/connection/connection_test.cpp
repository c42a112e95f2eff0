/*
 * Runs TcpServerConnection over real loopback sockets against a ClientConnection, a bare listener
 * or a raw descriptor. Server supplies the accepting end and Settings the matching client end;
 * their frame formats mirror each other, so what one side encodes the other can decode.
 * Connections move on by themselves between calls, so the tests poll through Soon, Next and Closes
 * instead of expecting a result at once. The timeout tests put a manual clock in place, while Soon
 * keeps to the steady clock and still ends.
 */
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/fsuid.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "core/json/eva/eva3.h"
#include "core/support/clock.h"
#include "core/support/errors.h"
#include "net/connection/client_connection.h"
#include "net/connection/tcp_server_connection.h"
#include "net/wire/handshake.h"

namespace morvik {

// Used as the message type of both directions. Its members appear in JSON with a small first
// letter, which is why TextOf asks for "text". Tests overwrite Frame where the connection reacts
// to the name.
struct Note {
    std::string Frame = "Note";
    std::string Text;
    MODEL(Note)
};
MODEL_MEMBERS(Note) = {MEMBER(Frame), MEMBER(Text)};

namespace {

using Connection = TcpServerConnection<Note, Note>;
using enum TcpServerConnectionState;

Note Text(const std::string& text) {
    Note note;
    note.Text = text;
    return note;
}

// An absent message becomes a text of its own, so a failed comparison shows what happened instead
// of reading an empty optional.
std::string TextOf(const std::optional<JsonNode>& message) {
    return message ? std::string(message->GetField("text").Str()) : "no message";
}

template <class Condition>
bool Soon(const Condition& condition) {
    // Twenty seconds of steady time, which the manual clock of TimedConnection does not touch. The
    // condition runs at least once and may have side effects: Next and Closes drive the connection
    // from inside it.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

std::string ErrorOf(const ServerConnection& connection) {
    if (!connection.Error()) return "none";
    // An exception_ptr gives no direct access to what it holds, so the error is rethrown to read
    // its text. Something not derived from std::exception would escape to the caller.
    try {
        std::rethrow_exception(connection.Error());
    } catch (const std::exception& error) {
        return error.what();
    }
}

// A port with a key, whose clients get the given answer to their first line.
struct Server {
    explicit Server(std::string answer = "ok") : Answer(std::move(answer)) {}

    // The callback captures this, so the Server must outlive the connection it returns. A client
    // whose first line is the API version gets Answer, any other gets "unknown " and its line.
    // Encoder, decoder and buffer sizes are those of Settings with the sides swapped.
    std::unique_ptr<ClientConnection> Accept() {
        return std::make_unique<ClientConnection>(
            Listener.Accept(), Identity,
            FrameFormat{std::make_unique<JsonToEva3>(), std::make_unique<Eva1ToJson>(), MainProtocol::ReceiveBufferSize,
                        MainProtocol::SendBufferSize},
            [this](const std::string& line) { return line == MainProtocol::ApiVersion ? Answer : "unknown " + line; });
    }
    std::string Address() const { return "morlink://127.0.0.1:" + std::to_string(Listener.Port()) + "/"; }

    TcpListener Listener;
    // Shared, so that two servers can present the same key, as the redirect test needs.
    std::shared_ptr<TlsIdentity> Identity = std::make_shared<TlsIdentity>();
    std::string Answer;
};

ServerConnectionSettings Settings(const std::string& address, const TlsIdentity* identity) {
    const ServerAddress server = ServerAddress::Parse(address);
    ServerConnectionSettings settings;
    settings.Host = server.Host;
    settings.Port = server.Port;
    // Without an identity no TLS is set up and the negotiation line travels as plain text. With
    // one, the client accepts only a server whose public key has this digest.
    if (identity) {
        settings.TlsAuthentication = std::make_shared<VerifyingTlsAuthentication>(identity->PublicKeyDigest());
    }
    settings.Negotiator = ProtocolNegotiator(MainProtocol::ApiVersion);
    settings.Format = {std::make_unique<JsonToEva1>(), std::make_unique<Eva3ToJson>(), MainProtocol::SendBufferSize,
                       MainProtocol::ReceiveBufferSize};
    return settings;
}

// The assignment inside the condition keeps the very message that ended the wait. The result is
// null when the connection closed with no message left, or when the time ran out.
std::shared_ptr<Note> Next(Connection& connection) {
    std::shared_ptr<Note> note;
    Soon([&] { return (note = connection.UpdateAndReceive()) || connection.Closed(); });
    return note;
}

// Takes and drops messages while it waits, so it does not suit a test that wants to look at them
// afterwards.
bool Closes(Connection& connection) {
    return Soon([&] {
        connection.UpdateAndReceive();
        return connection.Closed();
    });
}

TEST(TcpServerConnection, FollowsARedirectAndTalksThere) {
    // Declarators are initialised from left to right, so second already has its port when its
    // address goes into the answer of first.
    Server second, first("try " + second.Address());
    second.Identity = first.Identity;

    auto connection = std::make_unique<Connection>(Settings(first.Address(), first.Identity.get()));
    connection->Send(Text("login"), true);
    const auto refused = first.Accept();
    ASSERT_TRUE(Closes(*connection));

    RedirectLogic redirects;
    std::exception_ptr error = connection->Error();
    const auto target = redirects.NextTarget(error);
    ASSERT_EQ(target, second.Address());
    // The login queued before the refusal never reached this server as a message, so it has to be
    // sent again over the new connection.
    EXPECT_EQ(refused->Receive(), std::nullopt);

    connection = std::make_unique<Connection>(Settings(*target, first.Identity.get()));
    connection->Send(Text("login"), true);
    const auto client = second.Accept();
    EXPECT_EQ(TextOf(client->Receive()), "login");
    client->Send(JsonHandler::Write(Text("welcome")));
    const auto answer = Next(*connection);
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->Text, "welcome");
    EXPECT_EQ(connection->State(), Connected);
}

TEST(ClientConnection, AFloodWaitsUntilItIsReadAndNobodyIsLeftWithUnreadAnswers) {
    Server server;
    Connection connection(Settings(server.Address(), server.Identity.get()));
    constexpr int Count = 500;
    // The numbers make a lost or swapped message show up in the comparison. Only 250 of the 500
    // are read, so the other half is still waiting when the server's end is destroyed.
    for (int i = 0; i < Count; i++) connection.Send(Text(std::to_string(i)), false);
    {
        const auto client = server.Accept();
        for (int i = 0; i < Count / 2; i++) ASSERT_EQ(TextOf(client->Receive()), std::to_string(i));
        // Answers leave until the rest of the flood has arrived; then nothing moves before it is read.
        EXPECT_TRUE(Soon([&] {
            client->Send(JsonHandler::Write(Text("answer")));
            return client->SecondsStuck() > 0;
        }));
        EXPECT_GT(client->Unsent(), 0u);
    }  // it ends although the flood still waits
}

TEST(TcpServerConnection, RefusesAServerWithAnotherKeyBeforeAnyFrame) {
    Server server;
    // A new identity has a key of its own, so its digest cannot match the one the server presents.
    // The queued message must then never arrive.
    const TlsIdentity expected;
    Connection connection(Settings(server.Address(), &expected));
    connection.Send(Text("secret"), true);
    const auto client = server.Accept();
    ASSERT_TRUE(Closes(connection));
    EXPECT_EQ(connection.State(), TlsNegotiation);
    EXPECT_EQ(ErrorOf(connection), "TLS handshake failed: the server has another key");
    EXPECT_EQ(client->Receive(), std::nullopt);
}

// Both sides send more than the sockets hold before either reads on.
TEST(TcpServerConnection, MovesLargeFramesBothWaysAtOnce) {
    Server server;
    Connection connection(Settings(server.Address(), server.Identity.get()));
    const auto client = server.Accept();
    // Forty messages with five paddings of 50,000 characters make about 10 MB of text one way, and
    // forty of 60,000 make 2.4 MB the other way. If both ends stopped reading while their own
    // writes were blocked, neither would ever go on.
    constexpr int Count = 40;
    JsonNode large;
    large.AddField("frame", JsonNode("Note"));
    large.AddField("text", JsonNode("x"));
    // Note has no members for these fields. They only swell the frame, and reading has to pass
    // over them.
    for (int i = 0; i < 5; i++) large.AddField("padding" + std::to_string(i), JsonNode(std::string(50'000, 'x')));
    for (int i = 0; i < Count; i++) {
        client->Send(large);
        connection.Send(Text(std::string(60'000, 'a' + i % 26)), false);
    }
    for (int i = 0; i < Count; i++) {
        ASSERT_EQ(TextOf(client->Receive()), std::string(60'000, 'a' + i % 26));
        ASSERT_TRUE(Next(connection));
    }
}

TEST(TcpServerConnection, KeepsMessagesUntilTheyAreTaken) {
    Server server;
    Connection connection(Settings(server.Address(), server.Identity.get()));
    const auto client = server.Accept();
    client->Send(JsonHandler::Write(Text("one")));
    client->Send(JsonHandler::Write(Text("two")));
    client->Finish();
    // Update shows the oldest message without removing it, so this wait loses nothing.
    // UpdateAndReceive removes it, which is why "one" is seen twice below and then "two". The
    // close does not discard what had already arrived.
    ASSERT_TRUE(Soon([&] { return connection.Update() && connection.Closed(); }));
    EXPECT_EQ(connection.Update()->Text, "one");
    EXPECT_EQ(connection.UpdateAndReceive()->Text, "one");
    EXPECT_EQ(connection.UpdateAndReceive()->Text, "two");
    EXPECT_EQ(connection.UpdateAndReceive(), nullptr);
    EXPECT_EQ(ErrorOf(connection), "The other side closed the connection");
    // An error given to Close replaces the one already recorded.
    connection.Close(std::make_exception_ptr(ConnectionException("api.TooManyRedirects")));
    EXPECT_EQ(ErrorOf(connection), "api.TooManyRedirects");
}

TEST(TcpServerConnection, ClosesWithTheErrorOfAMessageThatDoesNotFit) {
    Server server;
    Connection connection(Settings(server.Address(), server.Identity.get()));
    const auto client = server.Accept();
    // Send does not throw for a text that cannot be encoded. The failure surfaces later, as the
    // error the connection closes with.
    connection.Send(Text(std::string(65'536, 'x')), false);
    ASSERT_TRUE(Closes(connection));
    EXPECT_EQ(ErrorOf(connection), "Encoded string is too long (65536) bytes");
}

// A server that refuses and closes at once, while the client still has much to send.
TEST(TcpServerConnection, ReadsTheAnswerOfAServerThatIsGone) {
    TcpListener listener;
    Connection connection(Settings("morlink://127.0.0.1:" + std::to_string(listener.Port()), nullptr));
    for (int i = 0; i < 200; i++) connection.Send(Text(std::string(60'000, 'x')), false);  // more than sockets hold
    {
        const Descriptor client = listener.Accept();
        // The pause gives the client time to fill the sockets. Closing a socket that holds unread
        // bytes makes TCP send a reset, so the client's writes fail, and the line sent just before
        // must still win over that failure.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ASSERT_EQ(send(client.Value(), "too old\n", 8, 0), 8);
    }
    ASSERT_TRUE(Closes(connection));
    EXPECT_EQ(ErrorOf(connection), "too old");
}

// The callback is how ConnectTcp waits for its socket; a timeout of -1 waits without limit. The
// kernel completes connections from the listen queue, so Accept may follow later in the same
// thread.
Descriptor Knock(const TcpListener& listener) {
    return ConnectTcp("127.0.0.1", listener.Port(), false, 4096, 4096, [](int socket, short events) {
        pollfd waited{socket, events, 0};
        poll(&waited, 1, -1);
    });
}

TEST(TcpListener, ClosesTheDoorToOtherUsersOfTheMachineWhenToldTo) {
    if (getuid() != 0) GTEST_SKIP() << "only root can pass for somebody else";
    constexpr uid_t Stranger = 65534;
    TcpListener ownUsers(0, TcpListener::From::OwnUser), everybodys;
    // The accepted ends are kept here because dropping one would close it, and its client would
    // then look refused.
    std::vector<Descriptor> clients, admitted;
    // Three clients knock at each listener: two as the stranger, one as root. A single Accept on
    // ownUsers has to turn away indexes 0 and 1 before it reaches 2. On the other listener nobody
    // is turned away, and those not yet accepted stay open in its queue.
    for (TcpListener* const listener : {&ownUsers, &everybodys}) {
        setfsuid(Stranger);  // of this thread alone
        clients.push_back(Knock(*listener));
        clients.push_back(Knock(*listener));
        // The second stranger's socket is also tied to the loopback device, and must be refused
        // just like the first.
        setsockopt(clients.back().Value(), SOL_SOCKET, SO_BINDTODEVICE, "lo", sizeof "lo");
        setfsuid(0);
        clients.push_back(Knock(*listener));
        admitted.push_back(listener->Accept());
    }
    const auto isClosed = [](const Descriptor& client) {
        char c;
        // A result of 0 means the other side has closed. A connection that is open but silent
        // gives -1, because MSG_DONTWAIT does not wait for data.
        return recv(client.Value(), &c, 1, MSG_DONTWAIT) == 0;
    };
    for (size_t i = 0; i < clients.size(); i++) EXPECT_EQ(isClosed(clients[i]), i < 2) << i;
}

TEST(ClientConnection, LetsTheOtherSideCloseFirst) {
    TcpListener listener;
    // Optional, so that the test can close this end at a moment of its choosing.
    std::optional<Descriptor> other = Knock(listener);
    ClientConnection client(listener.Accept(), nullptr,
                            {std::make_unique<JsonToEva1>(), std::make_unique<Eva1ToJson>(), 4096, 4096},
                            [](const std::string&) { return "ok"; });
    ASSERT_EQ(send(other->Value(), "v1\n", 3, 0), 3);
    // Finishing again and again, with time in between, must not end the connection while the other
    // end is still open.
    for (int i = 0; i < 3; i++) {
        client.Finish();
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
    }
    EXPECT_FALSE(client.Ended());
    other.reset();
    EXPECT_TRUE(Soon([&] { return client.Ended(); }));
}

TEST(TcpServerConnection, NamesTheSocketError) {
    const int32_t port = TcpListener().Port();  // nobody listens there any more
    Connection connection(Settings("morlink://127.0.0.1:" + std::to_string(port), nullptr));
    ASSERT_TRUE(Closes(connection));
    // A failed connection keeps the state in which it failed, so the state tells how far it got.
    EXPECT_EQ(connection.State(), Connecting);
    try {
        std::rethrow_exception(connection.Error());
    } catch (const SocketException& error) {
        EXPECT_EQ(error.SocketErrorCode(), "ECONNREFUSED");
    }
}

// A listener that takes no more connections: the next one hangs.
struct FullListener {
    // The zero port asks the kernel for a free one, which getsockname then reads back. Linux still
    // queues a connection at a backlog of 0, so three more clients use up the room. They are
    // non-blocking because a connect that finds the queue full would hang the constructor.
    FullListener() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        auto* const generic = reinterpret_cast<sockaddr*>(&address);
        EXPECT_EQ(bind(Socket.Value(), generic, size), 0);
        EXPECT_EQ(listen(Socket.Value(), 0), 0);
        EXPECT_EQ(getsockname(Socket.Value(), generic, &size), 0);
        Port = ntohs(address.sin_port);
        for (Descriptor& waiting : Waiting) {
            waiting = Descriptor(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
            connect(waiting.Value(), generic, size);
        }
    }
    Descriptor Socket{socket(AF_INET, SOCK_STREAM, 0)};
    Descriptor Waiting[3];
    int32_t Port = 0;
};

// Whatever the other side does not do: no call waits for it, and closing is prompt. Only a busy machine may hold that
// up, and not at every try.
TEST(TcpServerConnection, ClosesPromptlyInEveryState) {
    const FullListener full;
    const TcpListener silent;
    const TlsIdentity identity;
    // What the other side withholds decides where the client stops: a full listener never
    // completes the connection, and a silent one answers neither TLS nor the negotiation line.
    // Without a negotiator or TLS there is nothing to wait for, so the same silent listener leads
    // to Connected.
    for (const TcpServerConnectionState state : {Connecting, TlsNegotiation, ProtocolNegotiation, Connected}) {
        SCOPED_TRACE(NameOf(state));
        const int32_t port = state == Connecting ? full.Port : silent.Port();
        EXPECT_TRUE(Soon([&] {
            ServerConnectionSettings settings =
                Settings("morlink://127.0.0.1:" + std::to_string(port), state == TlsNegotiation ? &identity : nullptr);
            if (state == Connected) settings.Negotiator.reset();
            auto connection = std::make_unique<Connection>(std::move(settings));
            EXPECT_TRUE(Soon([&] { return connection->State() == state; }));
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            // More than the sockets hold.
            for (int i = 0; i < 200; i++) connection->Send(Text(std::string(60'000, 'x')), true);
            connection->Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));

            // The measured time covers both Close and the destructor, as neither may wait for the
            // unsent messages. A slow try returns false, and Soon repeats the whole scenario with
            // a new connection.
            const auto start = std::chrono::steady_clock::now();
            connection->Close();
            EXPECT_EQ(ErrorOf(*connection), "none");
            connection.reset();
            return std::chrono::steady_clock::now() - start < std::chrono::seconds(1);
        }));
    }
}

// The server talks without a pause and never listens.
TEST(TcpServerConnection, ClosesPromptlyWhileMessagesPourIn) {
    TcpListener listener;
    ServerConnectionSettings settings = Settings("morlink://127.0.0.1:" + std::to_string(listener.Port()), nullptr);
    settings.Negotiator.reset();
    auto connection = std::make_unique<Connection>(std::move(settings));
    for (int i = 0; i < 200; i++) connection->Send(Text(std::string(60'000, 'x')), false);  // more than sockets hold

    std::vector<uint8_t> frame(100), frames;
    JsonToEva3 encoder;
    // WriteFrame returns the length it used of the 100 bytes, and the buffer is cut to that. The
    // copies then follow each other without gaps, as a stream of frames must.
    frame.resize(WriteFrame(frame, encoder, JsonHandler::Write(Text("news"))));
    for (int i = 0; i < 5000; i++) frames.insert(frames.end(), frame.begin(), frame.end());
    // The thread owns the accepted descriptor. It stops when a send fails because the client is
    // gone, or after 30 seconds. MSG_NOSIGNAL turns a write to a closed connection into an error,
    // where SIGPIPE would end the process.
    std::thread server([&frames, client = listener.Accept()] {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        for (size_t at = 0; std::chrono::steady_clock::now() < end;) {
            const ssize_t sent = send(client.Value(), &frames[at], frames.size() - at, MSG_NOSIGNAL);
            if (sent < 0 && errno != EAGAIN) break;
            // A short send goes on at the next byte, and the end wraps to the start, so frames
            // stay whole across calls.
            if (sent > 0) at = (at + static_cast<size_t>(sent)) % frames.size();
        }
    });
    EXPECT_TRUE(Next(*connection));
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    const auto start = std::chrono::steady_clock::now();
    connection.reset();
    // The limit lies below the server's 30 seconds, so a destructor that waited for the server to
    // fall silent would fail here.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    server.join();
}

// Replaces the clock for the length of one test. Members are initialised before the constructor
// body, so Use gets a finished clock, and connections local to a test are gone before the
// destructor takes it out again.
class TimedConnection : public testing::Test {
protected:
    TimedConnection() { Clock::Use(_clock); }
    ~TimedConnection() override { Clock::Use(nullptr); }

    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();
    Server _server;
};

TEST_F(TimedConnection, GivesUpWhenTlsHangs) {
    Connection connection(Settings(_server.Address(), _server.Identity.get()));
    connection.SetResponseTimeout(30);
    connection.SetKeepAlive(15, Text("ping"));
    connection.Send(Text("login"), true);
    ASSERT_TRUE(Soon([&] { return connection.State() == TlsNegotiation; }));
    // The server never accepts, so TLS hangs. Thirty steps bring the clock exactly to the limit,
    // which is not yet a timeout; the step to 31 is. The keep-alive of 15 seconds does not stretch
    // the wait.
    for (int second = 0; second < 30; second++) {
        _clock->Advance(1);
        connection.Update();
    }
    connection.Update();
    EXPECT_FALSE(connection.Closed());
    _clock->Advance(1);
    ASSERT_TRUE(Closes(connection));
    EXPECT_EQ(ErrorOf(connection), "Network timeout");
}

TEST_F(TimedConnection, PingsWhenIdleAndWaitsForTheAnswer) {
    Connection connection(Settings(_server.Address(), _server.Identity.get()));
    const auto client = _server.Accept();
    connection.SetResponseTimeout(30);
    connection.SetKeepAlive(15, Text("ping"));
    ASSERT_TRUE(Soon([&] { return connection.State() == Connected; }));
    // Exactly 15 idle seconds send nothing yet; at 15.1 the ping goes out and counts as a request
    // that awaits an answer.
    _clock->Advance(15);
    connection.Update();
    EXPECT_FALSE(connection.IsResponsePending());
    _clock->Advance(0.1);
    connection.Update();
    EXPECT_TRUE(connection.IsResponsePending());
    EXPECT_EQ(TextOf(client->Receive()), "ping");

    client->Send(JsonHandler::Write(Text("pong")));
    ASSERT_TRUE(Next(connection));
    EXPECT_FALSE(connection.IsResponsePending());

    // A pending request is neither pinged nor renewed by later ones.
    connection.Send(Text("first"), true);
    _clock->Advance(20);
    connection.Update();
    connection.Send(Text("second"), true);
    // No ping lies between the two, although 20 seconds passed against a keep-alive of 15.
    for (const char* text : {"first", "second"}) EXPECT_EQ(TextOf(client->Receive()), text);
    // Now 20 + 10.1 = 30.1 seconds have passed since "first" but only 10.1 since "second", so a
    // close shows that the limit counts from the older request.
    _clock->Advance(10.1);
    connection.Update();
    connection.Update();
    EXPECT_TRUE(connection.Closed());
    EXPECT_EQ(client->Receive(), std::nullopt);
}

TEST_F(TimedConnection, ReportsTheTimeOfARegistrationOnce) {
    std::vector<double> reported;
    ServerConnectionSettings settings = Settings(_server.Address(), _server.Identity.get());
    settings.LogRegistrationRequest = [&](double seconds) { reported.push_back(seconds); };
    Connection connection(std::move(settings));
    const auto client = _server.Accept();
    Note message;
    message.Frame = "RegistrationRequest";
    connection.Send(message, true);
    // The request has to be out before the clock moves, or the measured time could miss part of
    // the 2.5 seconds.
    ASSERT_TRUE(client->Receive());
    _clock->Advance(2.5);
    message.Frame = "RegistrationResponse";
    client->Send(JsonHandler::Write(message));
    // Update leaves the response in the queue, so the two calls that follow meet the same message
    // again and must not report it again.
    ASSERT_TRUE(Soon([&] { return connection.Update() != nullptr; }));
    connection.Update();
    connection.Update();
    EXPECT_EQ(reported, std::vector<double>{2.5});
}

TEST(TlsIdentity, KeepsItsKeyInAFile) {
    const std::string path = testing::TempDir() + "morvik_key_" + std::to_string(getpid()) + ".pem";
    // The first identity creates the file and the second reads it, hence the equal digests. The
    // process number in the path keeps parallel runs apart.
    const KeyDigest digest = TlsIdentity(path).PublicKeyDigest();
    EXPECT_EQ(TlsIdentity(path).PublicKeyDigest(), digest);
    EXPECT_EQ(KeyDigest::Parse(digest.ToString()), digest);
    EXPECT_NE(TlsIdentity().PublicKeyDigest(), digest);
    std::remove(path.c_str());
    // The last two characters are not hexadecimal digits.
    EXPECT_THROW(KeyDigest::Parse("00112233445566778899aabbccddeexx"), FormatException);
}

}  // namespace
}  // namespace morvik
