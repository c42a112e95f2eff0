/*
 * Drives the synchronizer through a real connector whose link is scripted, frame by frame. A test
 * applies operations to the live state and appends them to the log, lets Frame() move the clock,
 * the connector and the synchronizer, compares the names of the messages sent, and queues an
 * answer that a later Frame() takes in. The fixture registers first, so a test starts idle at
 * version 0 with 100 gold. The scripted server and the saved preferences outlive the client:
 * Restart() stands for a new run of the app on the same save, Reconnect() for a new connection
 * within one run.
 */
#include "state/sync/progress_synchronizer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/clock.h"
#include "core/time/game_time.h"
#include "net/messages/messages.h"
#include "net/messages/session_messages.h"
#include "net/session/server_connector_core.h"
#include "state/rules/operation_rules.h"
#include "state/rules/root_operations.h"
#include "tests/engine/temporary_folder.h"
#include "tests/state/sync/installed_configuration.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using State = SynchronizerState;

constexpr int64_t ServerTime = 800'000'000;

// The server's end of the connection, played by the test.
struct ScriptedServer {
    std::vector<JsonNode> Received;
    std::deque<std::shared_ptr<ServerToClientMessage>> Outgoing;
    bool Closed = false;
};

class ScriptedLink : public MainLink {
public:
    // A new link empties the record, the queue and the Closed flag. Answers that the old
    // connection had not delivered are lost with it, and an index into Received has to start again
    // at 0.
    explicit ScriptedLink(ScriptedServer& server) : _server(server) { _server = {}; }

    void Send(const ClientToServerMessage& message, bool) override {
        _server.Received.push_back(JsonHandler::Write(message));
    }
    // Looks at the first answer without taking it; it stays queued until UpdateAndReceive()
    // removes it. Null means that nothing has arrived.
    std::shared_ptr<ServerToClientMessage> Update() override {
        return _server.Outgoing.empty() ? nullptr : _server.Outgoing.front();
    }
    std::shared_ptr<ServerToClientMessage> UpdateAndReceive() override {
        const auto message = Update();
        if (message) _server.Outgoing.pop_front();
        return message;
    }
    TcpServerConnectionState State() const override { return TcpServerConnectionState::Connected; }
    bool Closed() const override { return _server.Closed; }
    std::exception_ptr Error() const override {
        return std::make_exception_ptr(InputOutputException("The connection was lost"));
    }
    // Sets the same flag that a test sets to feign a lost connection; the reason is dropped.
    void Close(std::exception_ptr) override { _server.Closed = true; }

private:
    ScriptedServer& _server;
};

// Lets the tests call the synchronizer's inner steps, and records the announcements so that their
// reasons and order can be compared.
class Synchronizer : public ProgressSynchronizer {
public:
    using ProgressSynchronizer::AppendOperation;
    using ProgressSynchronizer::LiveProgress;
    using ProgressSynchronizer::StartSynchronizing;
    using ProgressSynchronizer::Synchronize;

    std::vector<UpdateProgressReason> Announced;

protected:
    void PostProgressSet(UpdateProgressReason reason) override { Announced.push_back(reason); }
};

// Its outcome comes with the answer of the server. Stands in until there are battles.
class StartBattle : public OperationOf<OperationType::StartPveBattle> {
public:
    // Keeps Apply() below from playing it on the live state: it enters the log without having had
    // an effect there.
    bool RequiresRollback() const override { return true; }
    POLYMORPHIC_MODEL(StartBattle, Operation)
};
MODEL_MEMBERS(StartBattle) = {};

// One run of the app.
class Client {
public:
    Client(ScriptedServer& server, ConfigurationManager& configuration, engine::Preferences& settings,
           engine::Preferences& saved) {
        SessionSurroundings session;
        // Whatever link the connector opens, the first or one after a loss, is bound to the same
        // ScriptedServer.
        session.Links.Main = [&server](const auto&...) { return std::make_unique<ScriptedLink>(server); };
        session.Configuration = &configuration;
        session.Preferences = &settings;
        Connector.Start(std::move(session));
        Connector.OnAppInitCompleted();

        ProgressSurroundings progress;
        progress.Server = &Connector;
        progress.Configuration = &configuration;
        progress.Preferences = &saved;
        progress.ErrorOccurred = [this](const std::string& code) { Errors.push_back(code); };
        Progress.StartSynchronizing(std::move(progress));
    }

    // The order of these three matters. Progress writes to Errors through its callback and points
    // to Connector; as members are destroyed in reverse, Progress goes first and what it refers to
    // is still there.
    std::vector<std::string> Errors;
    ServerConnectorCore Connector;
    Synchronizer Progress;
};

class ProgressSynchronizerTest : public testing::Test {
protected:
    ProgressSynchronizerTest() {
        RegisterMessages();
        // The clock in use and the game time belong to the whole process. This test's clock has to
        // be in place before it is sampled, and what an earlier test left in GameTime is cleared
        // before the first client starts.
        Clock::Use(_clock);
        SampleMonotonicClock();
        GameTime::Reset();
        Restart();
        Register();
    }
    ~ProgressSynchronizerTest() override {
        // The client has to end while its clock is still installed; left to the members' own
        // destruction, it would outlast the next line.
        _client.reset();
        Clock::Use(nullptr);
    }

    void Restart() {
        // The old client points to the configuration manager that the next line replaces, so it
        // goes first. _server, _settings and _saved stay, and the last two are what the next run
        // finds on its device.
        _client.reset();
        _configuration = _installed.Start();
        _client = std::make_unique<Client>(_server, *_configuration, *_settings, *_saved);
    }

    // What the client sends in a frame, by name.
    std::vector<std::string> Frame(double seconds = 0.1) {
        // Time moves before either side is updated, so that both see the same moment.
        _clock->Advance(seconds);
        _clock->BeginFrame();
        SampleMonotonicClock();
        // The connector comes first: an answer that it takes in here can lead to the next request
        // in the same frame, as when an acknowledged update is followed by the operations that
        // waited behind it.
        _client->Connector.Update();
        _client->Progress.Synchronize();
        std::vector<std::string> names;
        // _read stays behind the last message reported, so a message is reported once until a new
        // link empties Received and _read is set back.
        for (; _read < _server.Received.size(); _read++) {
            names.emplace_back(_server.Received[_read].GetField("frame").Str());
        }
        return names;
    }

    template <class T>
    void Answer(T message) {
        _server.Outgoing.push_back(std::make_shared<T>(std::move(message)));
    }

    std::shared_ptr<GameProgress> ServersState(int32_t gems) {
        auto state = std::make_shared<GameProgress>(_configuration->LogicConfiguration(), ServerTime,
                                                    DeterministicRandom::WithSeed(1));
        // The gems go into Gold, the field that a donation raises as well: 100 with donations of 1
        // and 2 gives 103.
        state->Gold = gems;
        // Written and read once, like a state that has come over the wire.
        return JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*state));
    }

    void Register() {
        _read = 0;
        // A request and its answer take two frames: this one sends the request, and the one after
        // Answer() takes the response in.
        EXPECT_THAT(Frame(), ElementsAre("RegistrationRequest"));
        RegistrationResponse response;
        response.DeviceId = "device";
        response.AuthToken = "token";
        response.ServerTime = ServerTime;
        response.Progress = ServersState(100);
        Answer(std::move(response));
        Frame();
    }
    // Answers what the client sends in the frame of the login's answer.
    std::vector<std::string> LogIn() {
        _read = 0;
        EXPECT_THAT(Frame(), ElementsAre("LoginRequest"));
        // In contrast to a registration, this answer carries the time but no state, so the client
        // goes on from its own log or has to ask for the state.
        LoginResponse response;
        response.ServerTime = ServerTime;
        Answer(std::move(response));
        return Frame();
    }
    std::vector<std::string> Reconnect() {
        // The client lives on, and with it its log and the memory of what was under way. The frame
        // lets the connector notice the loss before LogIn() expects a request.
        _server.Closed = true;
        Frame();
        return LogIn();
    }

    std::shared_ptr<Operation> Apply(std::shared_ptr<Operation> operation, OnOperationResponse onSuccess = {}) {
        Synchronizer& progress = _client->Progress;
        // An ordinary operation takes effect at once and is then appended, so the log grows with a
        // state that already contains it. One that requires a rollback is appended and no more.
        if (!operation->RequiresRollback()) progress.LiveProgress()->Apply(*operation);
        progress.AppendOperation(operation, std::move(onSuccess));
        return operation;
    }
    std::shared_ptr<Operation> Donate(int32_t gems, OnOperationResponse onSuccess = {}) {
        auto operation = std::make_shared<DonateOperation>();
        operation->Gems = gems;
        return Apply(operation, std::move(onSuccess));
    }

    void Acknowledge(size_t count) {
        UpdateProgressOkResponse response;
        // One result for each operation of the update that is answered, so the count has to match.
        // 0 answers an update without operations, such as a refresh or a sign of life.
        response.Results.assign(count, AckResponse::Ack());
        Answer(std::move(response));
    }
    void SendState(int32_t version, int32_t gems) {
        GetProgressResponse response;
        response.Version = version;
        response.Progress = ServersState(gems);
        response.ServerTime = ServerTime;
        Answer(std::move(response));
    }
    void Refuse(int32_t version, int32_t gems, std::optional<std::string> conflictId, int32_t conflictVersion) {
        UpdateProgressConflictResponse response;
        response.Reason = UpdateProgressReason::StateConflict;
        response.Version = version;
        response.Progress = ServersState(gems);
        response.ServerTime = ServerTime;
        // With an id the client reports its own state at conflictVersion; without one it takes the
        // server's state and sends no report.
        response.ConflictId = std::move(conflictId);
        response.ConflictVersion = conflictVersion;
        Answer(std::move(response));
    }

    State CurrentState() { return _client->Progress.CurrentState(); }
    int32_t Gems() { return _client->Progress.LiveProgress()->Gold; }
    // The gems of the donations in the last update.
    std::vector<int64_t> SentGems() {
        std::vector<int64_t> gems;
        // The newest message has to be an update. An operation of another kind gets an entry too.
        for (const JsonNode& operation : _server.Received.back().GetField("operations").Items()) {
            gems.push_back(operation.GetField("gems").Long());
        }
        return gems;
    }

    // _installed lies in _folder and so comes after it; _client is last, since it refers to
    // members above it.
    engine::TemporaryFolder _folder;
    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();
    InstalledConfiguration _installed{_folder / "client"};
    std::unique_ptr<engine::Preferences> _settings = engine::Preferences::InMemory();
    std::unique_ptr<engine::Preferences> _saved = engine::Preferences::InMemory();
    ScriptedServer _server;
    size_t _read = 0;
    std::unique_ptr<ConfigurationManager> _configuration;
    std::unique_ptr<Client> _client;
};

TEST_F(ProgressSynchronizerTest, SendsTheLogAndWaitsForItsAnswer) {
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_THAT(_client->Progress.Announced, ElementsAre(UpdateProgressReason::FastForward));
    const uint32_t registered = JsonHandler::Hash(*ServersState(100));

    int answers = 0;
    Donate(1, [&](const auto&) { answers++; });
    Donate(2);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    EXPECT_EQ(CurrentState(), State::Syncing);
    const JsonNode update = _server.Received.back();
    // The version counts acknowledged operations: nothing has been confirmed since the
    // registration, and after the two donations the next update starts at 2.
    EXPECT_EQ(update.GetField("baseVersion").Long(), 0);
    EXPECT_EQ(static_cast<uint32_t>(update.GetField("baseHash").Long()), registered);
    EXPECT_THAT(SentGems(), ElementsAre(1, 2));

    Donate(4);
    // One update at a time: the third donation waits in the log until the first two are answered.
    EXPECT_THAT(Frame(), IsEmpty());
    float seconds = 0;
    const Subscription synced = _client->Progress.OnProgressSynced.Subscribe([&](float time) { seconds = time; });
    Acknowledge(2);
    EXPECT_THAT(Frame(0.4), ElementsAre("UpdateProgressRequest"));
    // From sending to answer, the clock has moved by the 0.1 seconds of the empty frame and the
    // 0.4 of the last one.
    EXPECT_NEAR(seconds, 0.5, 0.1);
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(_server.Received.back().GetField("baseVersion").Long(), 2);
    // Each operation carries a hash, and that of the last one acknowledged is the base of the next
    // update. Thus both sides agree on the state from which the new operations start.
    EXPECT_EQ(_server.Received.back().GetField("baseHash"), update.GetField("operations").Items()[1].GetField("hash"));
    EXPECT_THAT(SentGems(), ElementsAre(4));
    Acknowledge(1);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_EQ(Gems(), 107);
}

TEST_F(ProgressSynchronizerTest, TellsThatThePlayerIsActive) {
    // A long frame alone causes no message; KeepAlive() does, and its update holds no operations.
    EXPECT_THAT(Frame(100), IsEmpty());
    EXPECT_FALSE(_client->Progress.PlayerActivelyPlaying());
    _client->Progress.KeepAlive();
    EXPECT_TRUE(_client->Progress.PlayerActivelyPlaying());
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(0);
    Frame(50);
    // This call comes about 50 seconds after the last update, and another 50 seconds later nothing
    // has been sent: calling again does not cost a request each time.
    _client->Progress.KeepAlive();
    EXPECT_THAT(Frame(50), IsEmpty());
}

TEST_F(ProgressSynchronizerTest, FullRefreshAnnouncesTheStateAgain) {
    // The operation is acknowledged below, yet this must not run: the full refresh gives up the
    // callbacks but keeps the operations.
    Donate(1, [](const auto&) { FAIL() << "its screen is gone"; });
    _client->Progress.TriggerFullRefresh();
    Frame();
    // Drops the announcement of the registration, so that the comparison at the end sees what
    // follows the reconnection.
    _client->Progress.Announced.clear();
    EXPECT_THAT(Reconnect(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(1);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_THAT(_client->Progress.Announced, ElementsAre(UpdateProgressReason::NotChanged));
}

TEST_F(ProgressSynchronizerTest, RefreshIsNotLost) {
    _client->Progress.TriggerProgressRefresh();
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    _client->Progress.TriggerProgressRefresh();  // what it is to bring may be younger than the one under way
    Acknowledge(0);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    // The second refresh was never answered, so the new connection has to ask again; once it is
    // answered, nothing is left to send.
    EXPECT_THAT(Reconnect(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(0);
    EXPECT_THAT(Frame(), IsEmpty());
}

TEST_F(ProgressSynchronizerTest, LostConnectionRepeatsWhatWasUnderWay) {
    Donate(1);
    Frame();
    Donate(2);
    EXPECT_THAT(Reconnect(), ElementsAre("UpdateProgressRequest"));
    // The client cannot know whether the first donation arrived, so both go out from the last
    // acknowledged base in one update.
    EXPECT_THAT(SentGems(), ElementsAre(1, 2));
    Acknowledge(2);
    Frame();

    // The log is empty by now, so the state can be fetched at once. A fetch that is cut off is
    // repeated like an update.
    _client->Progress.Confuse();
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    EXPECT_EQ(CurrentState(), State::Resyncing);
    EXPECT_THAT(Reconnect(), ElementsAre("GetProgressRequest"));
    SendState(2, 103);
    Frame();
    EXPECT_EQ(CurrentState(), State::Idle);
}

// The whole state replaces the log: nothing may be fetched before the server has what the log holds.
TEST_F(ProgressSynchronizerTest, DistrustedStateSendsItsLogFirst) {
    Donate(1);
    Frame();
    Donate(2);
    _client->Progress.Confuse();
    EXPECT_FALSE(_client->Progress.HasValidGameProgress());
    // The first update is still under way, so neither the rest of the log nor the fetch may start.
    EXPECT_THAT(Frame(), IsEmpty());
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(2));
    EXPECT_EQ(CurrentState(), State::Confused);
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));

    Donate(4);
    // This state was made without the donation of 4 that came in meanwhile. It does not end the
    // confusion: the log goes out first, and a second fetch brings 103 + 4 = 107.
    SendState(2, 103);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    SendState(3, 107);
    const std::weak_ptr<GameProgress> old = _client->Progress.LiveProgress();
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_EQ(Gems(), 107);
    EXPECT_EQ(_client->Progress.ProgressVersion(), 3);
    // The replaced state lives for one more frame, so a reference taken before the change does not
    // dangle within it; the next frame lets go of it.
    EXPECT_FALSE(old.expired());
    Frame();
    EXPECT_TRUE(old.expired());
}

TEST_F(ProgressSynchronizerTest, OtherAccountNeverGetsTheLog) {
    Donate(1, [](const auto&) { FAIL(); });
    Frame();
    _client->Progress.PersistState();
    _client->Progress.ConfuseAndDropLog();
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    // No second PersistState() was called: dropping the log has also removed it from the save, or
    // the next run would send it to the other account.
    EXPECT_EQ(_saved->GetString("Progress", "").find("Donate"), std::string::npos);
    Restart();
    EXPECT_THAT(LogIn(), ElementsAre("GetProgressRequest"));
}

TEST_F(ProgressSynchronizerTest, RestartContinuesTheSavedLog) {
    Donate(1);
    Donate(2);
    Frame();
    _client->Progress.PersistState();
    // Kept before the restart, since the new link empties Received.
    const JsonNode update = _server.Received.back();

    Restart();
    EXPECT_EQ(CurrentState(), State::NotInitialized);
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    // The same base version, hash and operations, letter for letter: the save holds all that the
    // update is made of.
    EXPECT_EQ(ToJsonText(_server.Received.back()), ToJsonText(update));
    EXPECT_EQ(Gems(), 103);
    Donate(4);
    Acknowledge(2);
    Frame();
    EXPECT_THAT(SentGems(), ElementsAre(4));

    // An error before the first connection must not lose the save either.
    _client->Progress.PersistState();
    Restart();
    _client->Progress.Confuse();
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(4));
    EXPECT_EQ(CurrentState(), State::Confused);
    // Distrust is part of the save: the run after this one starts confused as well, not with a
    // state that it takes for good.
    _client->Progress.PersistState();
    Restart();
    LogIn();
    EXPECT_EQ(CurrentState(), State::Confused);
}

TEST_F(ProgressSynchronizerTest, LostOutcomeRollsBack) {
    // Makes the type known to the family of operations, so that it can be written and read by its
    // kind. Being static, it is added once even if the test is repeated in one process.
    [[maybe_unused]] static const ModelFamily& once = ModelFamilyOf<Operation>().Add<StartBattle>();
    Donate(1);
    Apply(std::make_shared<StartBattle>());
    Donate(2);
    Frame();
    EXPECT_EQ(SentGems().size(), 3u);
    _client->Progress.PersistState();

    Restart();
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    // The log is cut at the battle, whose outcome went with the old run. The donation of 2 came
    // after it and rests on that outcome, so it goes too; the one before the battle is still
    // delivered.
    EXPECT_THAT(SentGems(), ElementsAre(1));
    EXPECT_EQ(CurrentState(), State::Confused);
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
}

TEST_F(ProgressSynchronizerTest, UnreadableSaveFetchesTheState) {
    Donate(1);
    _client->Progress.PersistState();
    const JsonNode good = ParseJson(*_saved->GetString("Progress"));
    JsonNode noMembers = good, track = good.GetField("progressTrackv101");
    track.SetField("operations", JsonNode::Array());
    track.SetField("changes", JsonNode::Array());
    track.SetField("baseProgress", JsonNode::Object());
    noMembers.SetField("progressTrackv101", track);
    // The damage ranges from text that does not parse, such as the first 100 characters of a good
    // save, to well-formed JSON of the wrong shape and a base state without members. Each must
    // lead to a fetch and not to an exception.
    for (const std::string& text : {std::string(), ToJsonText(good).substr(0, 100), std::string("[]"),
                                    std::string(R"({"progressTrackv101": {}})"), ToJsonText(noMembers)}) {
        SCOPED_TRACE(text);
        _saved->SetString("Progress", text);
        Restart();
        EXPECT_THAT(LogIn(), ElementsAre("GetProgressRequest"));
        SendState(7, 50);
        EXPECT_THAT(Frame(), IsEmpty());
        EXPECT_EQ(Gems(), 50);
    }
}

TEST_F(ProgressSynchronizerTest, ConflictTakesTheServersState) {
    Donate(1);
    Donate(2);
    Frame();
    // The server has taken the first donation, hence version 1 with 101, and disagrees about
    // version 2. The client's report holds its own state at that version, 103, before it goes over
    // to 101.
    Refuse(1, 101, "id", 2);
    EXPECT_THAT(Frame(), ElementsAre("ConflictDetailsRequest"));
    EXPECT_EQ(_server.Received.back().GetField("progress").GetField("gold").Long(), 103);
    EXPECT_EQ(_client->Progress.Announced.back(), UpdateProgressReason::StateConflict);
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_EQ(Gems(), 101);

    Donate(4);
    Frame();
    Refuse(5, 200, {}, 0);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(Gems(), 200);

    // The server contradicts the state that it has given itself.
    Donate(8);
    Frame();
    // Version 5 came from the last refusal, so the client has no state of its own to report for
    // it. It notes an error and fetches the whole state.
    Refuse(5, 200, "id", 5);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    EXPECT_THAT(_client->Errors, ElementsAre("conflict"));
}

// A larger message than the connection carries would end the session.
TEST_F(ProgressSynchronizerTest, LargeStateStaysOutOfTheConflictReport) {
    Donate(1);
    Frame();
    // The acknowledged donation moves into the base state, so the save has version 1 and an empty
    // log.
    Acknowledge(1);
    Frame();
    _client->Progress.PersistState();
    JsonNode saved = ParseJson(*_saved->GetString("Progress")), track = saved.GetField("progressTrackv101"),
             state = track.GetField("baseProgress"), padding;
    // Some 300,000 characters, put into the base state of the save; the changed nodes are then set
    // back into their parents.
    for (int i = 0; i < 300; i++) padding.Add(JsonNode(std::string(1000, 'x')));
    state.SetField("padding", padding);
    track.SetField("baseProgress", state);
    saved.SetField("progressTrackv101", track);
    _saved->SetString("Progress", ToJsonText(saved));

    Restart();
    // The log is empty, so a refresh is needed to have an update that the server can refuse.
    _client->Progress.TriggerProgressRefresh();
    LogIn();
    // Version 1 is the client's own result of the donation, so a report would be due here but for
    // its size. The server's state is taken all the same.
    Refuse(5, 200, "id", 1);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(Gems(), 200);
}

TEST_F(ProgressSynchronizerTest, NewerConfigurationComesWithTheState) {
    ClientConfigAndId update;
    update.SetPart(ConfigPartId::shop, JsonNode::Object());
    update.SetPartHash(ConfigPartId::shop, 77);
    // The new part waits as pending; it must not come into use while the old state is still being
    // played.
    _configuration->UpdatePendingConfigurations(update, 0, false);
    _client->Progress.Confuse();
    Frame();
    SendState(0, 100);
    Frame();
    EXPECT_FALSE(_configuration->HasPendingConfig());
    // Compares pointers: the new state and the manager share one configuration object, so the
    // state is not left with the rules from before the change.
    EXPECT_EQ(_client->Progress.LiveProgress()->Config, _configuration->LogicConfiguration());
}

}  // namespace
}  // namespace morvik
