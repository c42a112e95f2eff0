/*
 * Drives the synchronizer frame by frame against a scripted connection and checks what it sends,
 * which state it holds and what survives a restart. Operations change the live state and enter a
 * log; the log goes out as updates, and the answers shorten it or replace the state. Each test
 * starts registered, at version 0 with 100 gems, and lets Frame deliver the prepared answer and
 * collect the names of the new messages. Restart builds the app anew over the same preferences, so
 * only what was saved carries over.
 */
#include "client/progress/progress_synchronizer.h"

#include "core/json/eva/eva1.h"
#include "core/json/json_text.h"
#include "net/wire/handshake.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/state/root_operations.h"
#include "tests/client/session/session_test_base.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using State = SynchronizerState;

constexpr int64_t ServerTime = 800'000'000;

// Opens the protected steps to the tests and records announcements instead of passing them on.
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

class ProgressSynchronizerTest : public SessionTest {
protected:
    ProgressSynchronizerTest() {
        Restart();
        Register();
    }

    // Nothing is saved here, so this acts as a crash: a test that wants the log kept calls
    // PersistState first. The old synchronizer goes before the app is started again, as it was
    // given plain pointers to the connector and the configuration.
    void Restart() {
        _progress.reset();
        StartApp();
        _progress = std::make_unique<Synchronizer>();
        ProgressSurroundings surroundings;
        surroundings.Server = _connector.get();
        surroundings.Configuration = _configuration.get();
        surroundings.Preferences = _saved.get();
        surroundings.ErrorOccurred = [this](const std::string& code) { Errors.push_back(code); };
        _progress->StartSynchronizing(std::move(surroundings));
    }

    // What the client sends in a frame, by name.
    std::vector<std::string> Frame(double seconds = 0.1) {
        // Time moves first, then the connector hands over answers, then the synchronizer acts, so
        // an answer and the message that follows from it fall into the same frame. Each sent
        // message is reported once, through _read.
        _clock->Advance(seconds);
        _clock->BeginFrame();
        SampleMonotonicClock();
        _connector->Update();
        _progress->Synchronize();
        std::vector<std::string> names;
        for (; _read < Main->Sent.size(); _read++) names.emplace_back(Main->Sent[_read].GetField("frame").Str());
        return names;
    }

    // The trip through JSON gives the state as the client reads it from an answer, and the fixed
    // seed makes two calls with the same gems equal, so their hashes can be compared.
    std::shared_ptr<GameProgress> ServersState(int32_t gems) {
        auto state = std::make_shared<GameProgress>(_configuration->LogicConfiguration(), ServerTime,
                                                    DeterministicRandom::WithSeed(1));
        state->Gold = gems;
        return JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*state));
    }

    void Register() {
        _read = 0;
        EXPECT_THAT(Frame(), ElementsAre("RegistrationRequest"));
        RegistrationResponse response = Registration();
        response.Progress = ServersState(100);
        Main->Answer(std::move(response));
        Frame();
    }
    // Answers what the client sends in the frame of the login's answer.
    std::vector<std::string> LogIn() {
        // A new connection starts its list of sent messages from the beginning.
        _read = 0;
        EXPECT_THAT(Frame(), ElementsAre("LoginRequest"));
        LoginResponse response;
        response.ServerTime = ServerTime;
        Main->Answer(std::move(response));
        return Frame();
    }
    std::vector<std::string> Reconnect() {
        Main->Fail();
        Frame();
        return LogIn();
    }

    // An operation that requires rollback is only logged; others change the live state at once,
    // before they enter the log.
    void Apply(const std::shared_ptr<Operation>& operation, OnOperationResponse onSuccess = {}) {
        if (!operation->RequiresRollback()) _progress->LiveProgress()->Apply(*operation);
        _progress->AppendOperation(operation, std::move(onSuccess));
    }
    void Donate(int32_t gems, OnOperationResponse onSuccess = {}) {
        auto operation = std::make_shared<DonateOperation>();
        operation->Gems = gems;
        Apply(operation, std::move(onSuccess));
    }

    // One result per operation of the update, in order; an update without operations is answered
    // with 0.
    void Acknowledge(size_t count) {
        UpdateProgressOkResponse response;
        response.Results.assign(count, AckResponse::Ack());
        Main->Answer(std::move(response));
    }
    void SendState(int32_t version, int32_t gems) {
        GetProgressResponse response;
        response.Version = version;
        response.Progress = ServersState(gems);
        response.ServerTime = ServerTime;
        Main->Answer(std::move(response));
    }
    // The gems are those of the server's state, which replaces the client's. With a conflictId the
    // client is asked to report its own state at conflictVersion; without one it reports nothing.
    void Refuse(int32_t version, int32_t gems, std::optional<std::string> conflictId, int32_t conflictVersion) {
        UpdateProgressConflictResponse response;
        response.Reason = UpdateProgressReason::StateConflict;
        response.Version = version;
        response.Progress = ServersState(gems);
        response.ServerTime = ServerTime;
        response.ConflictId = std::move(conflictId);
        response.ConflictVersion = conflictVersion;
        Main->Answer(std::move(response));
    }

    State CurrentState() { return _progress->CurrentState(); }
    int32_t Gems() { return _progress->LiveProgress()->Gold; }
    // The gems of the donations in the last update.
    std::vector<int64_t> SentGems() {
        // Operations without gems appear as 0, and a message without operations gives an empty
        // list.
        std::vector<int64_t> gems;
        for (const JsonNode& operation : Main->Sent.back().GetField("operations").Items()) {
            gems.push_back(operation.GetField("gems").Long());
        }
        return gems;
    }

    std::unique_ptr<engine::Preferences> _saved = engine::Preferences::InMemory();
    std::unique_ptr<Synchronizer> _progress;
    size_t _read = 0;  // of what was sent on the latest connection
};

// One update is under way at a time: the donation of 4 waits until 1 and 2 are answered. The base
// then moves from version 0 to 2, and the end is 100 + 1 + 2 + 4 = 107 gems.
TEST_F(ProgressSynchronizerTest, SendsTheLogAndWaitsForItsAnswer) {
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_THAT(_progress->Announced, ElementsAre(UpdateProgressReason::FastForward));
    const uint32_t registered = JsonHandler::Hash(*ServersState(100));

    int answers = 0;
    Donate(1, [&](const auto&) { answers++; });
    Donate(2);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    EXPECT_EQ(CurrentState(), State::Syncing);
    const JsonNode update = Main->Sent.back();
    EXPECT_EQ(update.GetField("baseVersion").Long(), 0);
    EXPECT_EQ(static_cast<uint32_t>(update.GetField("baseHash").Long()), registered);
    EXPECT_THAT(SentGems(), ElementsAre(1, 2));

    Donate(4);
    EXPECT_THAT(Frame(), IsEmpty());
    float seconds = 0;
    const Subscription synced = _progress->OnProgressSynced.Subscribe([&](float time) { seconds = time; });
    Acknowledge(2);
    EXPECT_THAT(Frame(0.4), ElementsAre("UpdateProgressRequest"));
    // The update was under way for the 0.1 seconds of the empty frame and the 0.4 of this one.
    EXPECT_NEAR(seconds, 0.5, 0.1);
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Main->Sent.back().GetField("baseVersion").Long(), 2);
    // The hash sent with the last acknowledged operation becomes the base of the next update,
    // which chains the updates together.
    EXPECT_EQ(Main->Sent.back().GetField("baseHash"), update.GetField("operations").Items()[1].GetField("hash"));
    EXPECT_THAT(SentGems(), ElementsAre(4));
    Acknowledge(1);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_EQ(Gems(), 107);
}

// Time alone sends nothing. After 100 quiet seconds a KeepAlive brings an update without
// operations; once that is answered, another KeepAlive does not bring the next one within 50
// seconds.
TEST_F(ProgressSynchronizerTest, TellsThatThePlayerIsActive) {
    EXPECT_THAT(Frame(100), IsEmpty());
    EXPECT_FALSE(_progress->PlayerActivelyPlaying());
    _progress->KeepAlive();
    EXPECT_TRUE(_progress->PlayerActivelyPlaying());
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(0);
    Frame(50);
    _progress->KeepAlive();
    EXPECT_THAT(Frame(50), IsEmpty());
}

// The refresh drops the callback but keeps the donation, which still has to reach the server. The
// state is announced anew even though nothing in it changed.
TEST_F(ProgressSynchronizerTest, FullRefreshAnnouncesTheStateAgain) {
    Donate(1, [](const auto&) { FAIL() << "its screen is gone"; });
    _progress->TriggerFullRefresh();
    Frame();
    // Forgets the announcement of the registration, so that the last check sees only the one after
    // the refresh.
    _progress->Announced.clear();
    EXPECT_THAT(Reconnect(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(1);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_THAT(_progress->Announced, ElementsAre(UpdateProgressReason::NotChanged));
}

// A refresh asked for during an update needs a further one after the answer, and a lost connection
// must not swallow it. Only an answered refresh is done with.
TEST_F(ProgressSynchronizerTest, RefreshIsNotLost) {
    _progress->TriggerProgressRefresh();
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    _progress->TriggerProgressRefresh();  // what it is to bring may be younger than the one under way
    Acknowledge(0);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(Reconnect(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(0);
    EXPECT_THAT(Frame(), IsEmpty());
}

// After the break the unanswered donation goes out again together with the one that was waiting. A
// fetch of the state is repeated in the same way; version 2 with 103 gems is the base after both
// donations.
TEST_F(ProgressSynchronizerTest, LostConnectionRepeatsWhatWasUnderWay) {
    Donate(1);
    Frame();
    Donate(2);
    EXPECT_THAT(Reconnect(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(1, 2));
    Acknowledge(2);
    Frame();

    _progress->Confuse();
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    EXPECT_EQ(CurrentState(), State::Resyncing);
    EXPECT_THAT(Reconnect(), ElementsAre("GetProgressRequest"));
    SendState(2, 103);
    Frame();
    EXPECT_EQ(CurrentState(), State::Idle);
}

// Each part has to fit into the send buffer, which the encoding into a buffer of that size tests.
// The parts joined together must equal the donations, with none lost, repeated or moved.
TEST_F(ProgressSynchronizerTest, LongLogGoesInParts) {
    std::vector<int64_t> donated, sent;
    for (int32_t gems = 1; gems <= 3000; gems++) {
        Donate(gems);
        donated.push_back(gems);
    }
    std::vector<uint8_t> frame(MainProtocol::SendBufferSize);
    while (!Frame().empty()) {
        EXPECT_NO_THROW(JsonToEva1().Encode(frame, Main->Sent.back()));
        const std::vector<int64_t> part = SentGems();
        // An empty part would never shorten the log, and the loop would not end.
        ASSERT_FALSE(part.empty());
        sent.insert(sent.end(), part.begin(), part.end());
        Acknowledge(part.size());
    }
    EXPECT_EQ(sent, donated);
}

// The server remembers only what came after the base of the last update.
TEST_F(ProgressSynchronizerTest, KillBetweenTwoPartsRepeatsOnlyTheLast) {
    // The save is made before the first part is sent, and no other is asked for. The answer to
    // that part must therefore reach the saved log without PersistState, or the restart would
    // begin at version 0 again.
    for (int32_t gems = 1; gems <= 5000; gems++) Donate(gems);
    _progress->PersistState();
    Frame();
    Acknowledge(SentGems().size());
    Frame();
    const JsonNode part = Main->Sent.back();
    Restart();
    LogIn();
    EXPECT_GT(part.GetField("baseVersion").Long(), 0);
    EXPECT_TRUE(Main->Sent.back() == part);
}

// An exception in a subscriber passes through Frame but must not leave the synchronizer stuck. The
// work it interrupted is done again: the update is sent once more, and later the state is fetched
// once more.
TEST_F(ProgressSynchronizerTest, FailedHandlerStopsNothing) {
    Donate(1);
    Frame();
    Subscription broken = _progress->OnProgressSynced.Subscribe([](float) { throw Exception("a screen"); });
    Acknowledge(1);
    EXPECT_THROW(Frame(), Exception);
    broken.Cancel();
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(1));
    Acknowledge(1);

    _progress->Confuse();
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    ClientConfigAndId update;
    update.SetPart(ConfigPartId::shop, _configuration->ActiveConfigAndId().ShopConfig);
    // The content is the one in use; the different hash alone makes it a new configuration.
    update.SetPartHash(ConfigPartId::shop, 77);
    _configuration->UpdatePendingConfigurations(update, 0, false);
    broken = _configuration->OnConfigurationUpdated.Subscribe([] { throw Exception("a screen"); });
    SendState(1, 101);
    EXPECT_THROW(Frame(), Exception);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    SendState(1, 101);
    // The throwing handler is still subscribed; this frame passes because the configuration is not
    // announced a second time.
    Frame();
    EXPECT_EQ(CurrentState(), State::Idle);
}

// The whole state replaces the log: nothing may be fetched before the server has what the log holds.
TEST_F(ProgressSynchronizerTest, DistrustedStateSendsItsLogFirst) {
    // Confuse comes while 1 is under way and 2 is waiting, so the order is: answer to 1, update
    // with 2, and only then the fetch.
    Donate(1);
    Frame();
    Donate(2);
    _progress->Confuse();
    EXPECT_FALSE(_progress->HasValidGameProgress());
    EXPECT_THAT(Frame(), IsEmpty());
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(2));
    EXPECT_EQ(CurrentState(), State::Confused);
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));

    // This donation is made during the fetch, so the state with 103 gems lacks it. That answer is
    // not taken; the log goes first and a second fetch brings 100 + 1 + 2 + 4 = 107.
    Donate(4);
    SendState(2, 103);
    EXPECT_THAT(Frame(), ElementsAre("UpdateProgressRequest"));
    Acknowledge(1);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    SendState(3, 107);
    const std::weak_ptr<GameProgress> old = _progress->LiveProgress();
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_EQ(Gems(), 107);
    EXPECT_EQ(_progress->ProgressVersion(), 3);
    // The replaced state lives for one more frame and is released in the next.
    EXPECT_FALSE(old.expired());
    Frame();
    EXPECT_TRUE(old.expired());
}

// Servers may end the session over what they cannot take, rather than answer with their own state.
TEST_F(ProgressSynchronizerTest, ALogThatIsRefusedAgainIsDropped) {
    // Ends the session as a server does that rejects the state, tells the synchronizer and
    // connects again.
    const auto refuse = [this] {
        Main->Fail<ConnectionException>("server.concurrent_modification");
        ProgressSynchronizerTest::Frame();
        _progress->OnStateRefused();
        _connector->ReconnectIfNeeded(false);
    };
    Donate(1);
    Frame();
    refuse();
    Frame();
    // No log was sent on this connection, so this refusal does not count against it. The log gets
    // its second try below, and the refusal after that one drops it.
    refuse();  // the login alone
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    refuse();
    EXPECT_THAT(LogIn(), ElementsAre("GetProgressRequest"));
    SendState(5, 70);
    Frame();
    EXPECT_EQ(CurrentState(), State::Idle);
    // The donation is gone with the log: 70, not 71.
    EXPECT_EQ(Gems(), 70);
}

// Dropping the log must also clear it from the save and forget its callbacks. The donation made
// afterwards belongs to a state that is about to be replaced, so it is neither sent nor saved.
TEST_F(ProgressSynchronizerTest, OtherAccountNeverGetsTheLog) {
    Donate(1, [](const auto&) { FAIL(); });
    Frame();
    _progress->PersistState();
    _progress->ConfuseAndDropLog();
    Donate(2, [](const auto&) { FAIL() << "the answer to another update"; });
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    // A late answer to the update of the dropped log; it must not be taken for an answer to the
    // donation of 2.
    Acknowledge(1);
    EXPECT_THAT(Frame(), IsEmpty());
    _progress->PersistState();
    EXPECT_EQ(_saved->GetString("Progress", "").find("Donate"), std::string::npos);
    Restart();
    EXPECT_THAT(LogIn(), ElementsAre("GetProgressRequest"));
}

// The repeated update must match the first in every field, base version and hash included, as the
// server may already have applied it. The restored state has the saved donations in it: 100 + 1 +
// 2 = 103.
TEST_F(ProgressSynchronizerTest, RestartContinuesTheSavedLog) {
    Donate(1);
    Donate(2);
    Frame();
    _progress->PersistState();
    const JsonNode update = Main->Sent.back();

    Restart();
    EXPECT_EQ(CurrentState(), State::NotInitialized);
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    EXPECT_EQ(ToJsonText(Main->Sent.back()), ToJsonText(update));
    EXPECT_EQ(Gems(), 103);
    Donate(4);
    Acknowledge(2);
    Frame();
    EXPECT_THAT(SentGems(), ElementsAre(4));

    // An error before the first connection must not lose the save either.
    _progress->PersistState();
    Restart();
    // The save is not yet taken up at this point. The distrust must join the loaded log, not
    // replace it, and it is saved in turn: the next start is still Confused.
    _progress->Confuse();
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(4));
    EXPECT_EQ(CurrentState(), State::Confused);
    _progress->PersistState();
    Restart();
    LogIn();
    EXPECT_EQ(CurrentState(), State::Confused);
}

// At a restart the callback that awaited a battle is gone. The first start was followed by a deed
// of the player and stays in the log. The second was followed only by the client's own operation,
// so both are left out, and the state is fetched once the rest is answered.
TEST_F(ProgressSynchronizerTest, LostOutcomeTakesTheServersStateWithAllDeeds) {
    constexpr int64_t AStart = 0;
    Donate(1);
    Apply(std::make_shared<StartPveBattleOperation>());
    Donate(2);  // the player went on with something else
    Apply(std::make_shared<StartPveBattleOperation>());
    Apply(std::make_shared<ConfigUpdatedOperation>());  // the client did, by itself
    Frame();
    EXPECT_EQ(SentGems().size(), 5u);
    _progress->PersistState();

    Restart();
    EXPECT_THAT(LogIn(), ElementsAre("UpdateProgressRequest"));
    EXPECT_THAT(SentGems(), ElementsAre(1, AStart, 2));
    EXPECT_EQ(CurrentState(), State::Confused);
    Acknowledge(3);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    SendState(3, 103);
    Frame();
    EXPECT_EQ(_progress->Announced.back(), UpdateProgressReason::FastForward);

    // A session that begins anew drops the callback that would have brought the battle's board.
    Apply(std::make_shared<StartWarBattleOperation>(), [](const auto&) { FAIL() << "its screen is gone"; });
    _progress->TriggerFullRefresh();
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    SendState(1, 101);
    Frame();
    EXPECT_EQ(_progress->Announced.back(), UpdateProgressReason::FastForward);
}

// No test step saves here: the log has to be written as time passes. The first donation has a full
// second before the crash and survives; the second has half a second and is lost.
TEST_F(ProgressSynchronizerTest, CrashWithoutALineCostsASecondAtMost) {
    Main->Fail();
    Frame();
    Donate(1);
    Frame(1);
    Donate(2);
    Frame(0.5);
    Restart();
    LogIn();
    EXPECT_THAT(SentGems(), ElementsAre(1));

    // Nor is what the server has got by now offered to it again.
    Acknowledge(1);
    Frame();
    Frame(1);
    Restart();
    LogIn();
    EXPECT_THAT(SentGems(), IsEmpty());

    // Should the server lose the player, the device holds all but the last minute.
    for (int seconds = 0; seconds < 60; seconds++) {
        if (seconds < 5) {
            Donate(10);
            Frame();
            Acknowledge(1);
        }
        Frame(1);
    }
    const int32_t gems = Gems();
    Restart();
    LogIn();
    EXPECT_EQ(Gems(), gems);
}

// An unusable save must neither stop the start nor be used in part. The cases are an empty text, a
// torn one, a wrong type, an empty track, and a track whose base state has no members. In each the
// server's 50 gems are taken as they are.
TEST_F(ProgressSynchronizerTest, UnreadableSaveFetchesTheState) {
    Donate(1);
    _progress->PersistState();
    const JsonNode good = ParseJson(*_saved->GetString("Progress"));
    JsonNode noMembers = good, track = good.GetField("progressTrackv101");
    // With the lists emptied, the base state without members is all that is wrong with this save.
    track.SetField("operations", JsonNode::Array());
    track.SetField("changes", JsonNode::Array());
    track.SetField("baseProgress", JsonNode::Object());
    noMembers.SetField("progressTrackv101", track);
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

// The report carries the client's state at the version asked for, 100 + 1 + 2 = 103 at version 2,
// while the live state is already the server's with 101.
TEST_F(ProgressSynchronizerTest, ConflictTakesTheServersState) {
    Donate(1);
    Donate(2);
    Frame();
    Refuse(1, 101, "id", 2);
    EXPECT_THAT(Frame(), ElementsAre("ConflictDetailsRequest"));
    EXPECT_EQ(Main->Sent.back().GetField("progress").GetField("gold").Long(), 103);
    EXPECT_EQ(_progress->Announced.back(), UpdateProgressReason::StateConflict);
    EXPECT_EQ(CurrentState(), State::Idle);
    EXPECT_EQ(Gems(), 101);

    Donate(4);
    Frame();
    // Without an id there is nothing to report; the state is taken and the donation of 4 is not
    // added to it.
    Refuse(5, 200, {}, 0);
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(Gems(), 200);

    // The server contradicts the state that it has given itself.
    Donate(8);
    Frame();
    // Version 5 came from the server's last answer, so the client has no state of its own to
    // report against it. It raises an error and fetches the state.
    Refuse(5, 200, "id", 5);
    EXPECT_THAT(Frame(), ElementsAre("GetProgressRequest"));
    EXPECT_THAT(Errors, ElementsAre("conflict"));
}

// A larger message than the connection carries would end the session.
TEST_F(ProgressSynchronizerTest, LargeStateStaysOutOfTheConflictReport) {
    Donate(1);
    Frame();
    Acknowledge(1);
    Frame();
    _progress->PersistState();
    JsonNode saved = ParseJson(*_saved->GetString("Progress")), track = saved.GetField("progressTrackv101"),
             state = track.GetField("baseProgress"), padding;
    // 300 texts of 1000 characters put about 300,000 into the saved base state, which the restart
    // then loads.
    for (int i = 0; i < 300; i++) padding.Add(JsonNode(std::string(1000, 'x')));
    state.SetField("padding", padding);
    track.SetField("baseProgress", state);
    saved.SetField("progressTrackv101", track);
    _saved->SetString("Progress", ToJsonText(saved));

    Restart();
    // The log is empty, so the refresh provides the update that Refuse answers.
    _progress->TriggerProgressRefresh();
    LogIn();
    Refuse(5, 200, "id", 1);
    // The same kind of refusal brings a report when the state is small. Here the report is left
    // out, but the server's state is still taken.
    EXPECT_THAT(Frame(), IsEmpty());
    EXPECT_EQ(Gems(), 200);
}

// A pending configuration waits until a whole state arrives and is put to use with it. The live
// state must then point to the very configuration that the manager holds, not to the one before.
TEST_F(ProgressSynchronizerTest, NewerConfigurationComesWithTheState) {
    ClientConfigAndId update;
    update.SetPart(ConfigPartId::shop, _configuration->ActiveConfigAndId().ShopConfig);
    update.SetPartHash(ConfigPartId::shop, 77);
    _configuration->UpdatePendingConfigurations(update, 0, false);
    _progress->Confuse();
    Frame();
    SendState(0, 100);
    Frame();
    EXPECT_FALSE(_configuration->HasPendingConfig());
    EXPECT_EQ(_progress->LiveProgress()->Config, _configuration->LogicConfiguration());
}

}  // namespace
}  // namespace morvik
