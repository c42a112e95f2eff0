/*
 * Plays the server's side of the main connection against ServerConnectorCore, and feeds errors
 * straight into ReconnectLogic and ExtractErrorCode. A test queues answers or a failure on Main
 * and then calls Frame(), which moves the clock and lets the connector see them; callbacks are
 * checked after that. Main is replaced whenever the connector opens a connection, so its Sent list
 * tells about the latest one alone. Codes that the connector hands to the app flow gather in
 * Errors. StartApp() stands for a new run on the same device, and LoginTest begins with a player
 * who is already logged in.
 */
#include "client/progress/saved_progress.h"
#include "client/session/connection_errors.h"
#include "client/session/server_settings.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "net/messages/player_messages.h"
#include "net/messages/progress_messages.h"
#include "tests/client/session/session_test_base.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum TcpServerConnectionState;

// What the registration hands out must outlive the connector: the second StartApp() makes a new
// one, which sends a LoginRequest with the kept values instead of registering again.
TEST_F(SessionTest, ARegisteredDeviceLogsIn) {
    StartApp();
    ASSERT_EQ(Main->LastFrame(), "RegistrationRequest");
    EXPECT_EQ(Main->Host, "home");
    EXPECT_EQ(Main->Sent[0].GetField("language").Str(), "English");
    EXPECT_EQ(Main->Sent[0].FindField("preRegistrationEvents"), nullptr);

    std::vector<std::string> events;
    const Subscription registered = _connector->OnRegistrationComplete.Subscribe(
        [&](const RegistrationResponse& response) { events.push_back("registered " + response.PlayerId); });
    const Subscription changed = _connector->OnMainServiceConnectionChanged.Subscribe(
        [&](bool connected) { events.push_back(connected ? "connected" : "lost"); });
    LogIn();
    EXPECT_THAT(events, ElementsAre("registered player7", "connected"));
    // Two ids are in play: DeviceId() shows the PublicId of the response, here MORV-7, while the
    // login sends its DeviceId, device7.
    EXPECT_EQ(_connector->DeviceId(), "MORV-7");

    StartApp();
    ASSERT_EQ(Main->LastFrame(), "LoginRequest");
    EXPECT_EQ(Main->Sent[0].GetField("deviceId").Str(), "device7");
    EXPECT_EQ(Main->Sent[0].GetField("authToken").Str(), "secret");
    EXPECT_EQ(_connector->DeviceId(), "MORV-7");
    LogIn();
    // The log covers both runs, and the authToken must not turn up in it.
    EXPECT_EQ(_log.Text.find("secret"), std::string::npos);
}

// The start-up is not completed here, so the player does not count as connected. The credentials
// must be kept as soon as the answer arrives; otherwise the next run would register a second
// player.
TEST_F(SessionTest, APlayerWhoLeavesDuringTheFirstStartUpIsRemembered) {
    StartApp(false);
    Main->Answer(ConfigChangedNotification());
    Main->Answer(Registration());
    Frame();
    EXPECT_FALSE(_connector->MainServiceConnected());
    StartApp(false);
    EXPECT_EQ(Main->LastFrame(), "LoginRequest");
}

// Before OnAppInitCompleted() the messages are held back, and afterwards they are handled in the
// order of their arrival. The registration keeps its place in that line: notification 1 is heard
// before it and notification 2 after it.
TEST_F(SessionTest, MessagesWaitForTheEndOfTheStartUp) {
    StartApp(false);
    std::vector<std::string> order;
    _connector->HandleMainServiceMessage<ForcedAppRestartNotification>(
        [&](const ForcedAppRestartNotification& message) { order.push_back(std::to_string(message.Time)); });
    const Subscription registered = _connector->OnRegistrationComplete.Subscribe(
        [&](const RegistrationResponse&) { order.push_back("registered"); });
    ForcedAppRestartNotification notification;
    notification.Time = 1;
    Main->Answer(notification);
    Main->Answer(Registration());
    Frame();
    notification.Time = 2;
    Main->Answer(notification);
    Frame();
    EXPECT_THAT(order, IsEmpty());
    _connector->OnAppInitCompleted();
    // This one arrives when the start-up is over, and must not overtake those that were held.
    notification.Time = 3;
    Main->Answer(notification);
    Frame();
    EXPECT_THAT(order, ElementsAre("1", "registered", "2", "3"));
}

// The rules arrive after the registration, yet must be in force when the registration is
// announced. The log line of the update, looked up inside the callback, shows which came first.
TEST_F(SessionTest, ANewPlayerBeginsWithTheServersRules) {
    StartApp(false);
    Main->Answer(Registration());
    Main->Answer(ConfigChangedNotification());
    Frame();
    bool hadRules = false;
    const Subscription registered = _connector->OnRegistrationComplete.Subscribe(
        [&](const RegistrationResponse&) { hadRules = _log.Text.find("Got config update") != std::string::npos; });
    _connector->OnAppInitCompleted();
    Frame();
    EXPECT_TRUE(hadRules);
}

// Starts with a logged-in player and adds a supply of client events. StartApp() runs in this
// class's constructor body, where Surroundings() already resolves to the override below and Unsent
// is already 0; called from the base constructor it would reach the base version.
class LoginTest : public SessionTest {
protected:
    LoginTest() {
        StartApp();
        LogIn();
    }
    SessionSurroundings Surroundings() override {
        SessionSurroundings surroundings = SessionTest::Surroundings();
        // Offers as many default-made events as are unsent. The acknowledged number is subtracted
        // below; Unsent is unsigned, so acknowledging more than it holds would wrap to a huge
        // value.
        surroundings.NextEventBatch = [this] { return std::vector<ClientEvent>(Unsent); };
        surroundings.AckSentBatch = [this](size_t count) { Unsent -= count; };
        return surroundings;
    }
    size_t Unsent = 0;
};

TEST_F(LoginTest, TellsAboutTheRun) {
    std::vector<float> roundTrips;
    const auto listen = [&] {
        return _connector->OnLoginResponseReceived.Subscribe([&](float seconds) { roundTrips.push_back(seconds); });
    };
    Unsent = 3;
    StartApp();
    // The subscription has to follow StartApp(), which replaces the connector; one made earlier
    // would belong to the old one.
    Subscription answered = listen();
    EXPECT_TRUE(Main->Sent[0].GetField("isNewSession").Bool());
    // The launch is told as the server time of this run's first login, so the field is left out
    // here and appears after the reconnect.
    EXPECT_EQ(Main->Sent[0].FindField("appLaunchTime"), nullptr);
    EXPECT_EQ(Main->Sent[0].GetField("preLoginEvents").Count(), 3u);
    // A fourth event comes up after the request with three was sent. The answer acknowledges those
    // three: 4 - 3 leaves 1, which goes with the next login.
    Unsent++;
    // The clock moves without a frame; the frame inside LogIn() then samples it, so the measured
    // round trip is 0.5 seconds.
    _clock->Advance(0.5);
    LogIn();
    EXPECT_EQ(Unsent, 1u);
    EXPECT_THAT(roundTrips, ElementsAre(0.5f));
    const int64_t firstLogin = GameTime::ServerTimeSeconds();

    // The same run after a lost connection; a pause spoils the measured time.
    Main->Fail();
    // After these two frames Main is the new connection and holds its LoginRequest.
    Frame(7);
    Frame();
    EXPECT_EQ(Main->Sent[0].GetField("appLaunchTime").Long(), firstLogin);
    EXPECT_EQ(Main->Sent[0].GetField("preLoginEvents").Count(), 1u);
    _connector->OnAppPaused();
    LogIn();
    EXPECT_EQ(Unsent, 0u);
    EXPECT_EQ(roundTrips.size(), 1u);
}

// What follows the end of a connection.
TEST_F(SessionTest, FailuresReconnectOrReachTheAppFlow) {
    // Reconnects means an attempt by the next Update(), Waits an attempt that is not due yet but
    // comes within ten seconds, and GivesUp no attempt and a code for the app flow.
    enum Outcome { Reconnects, Waits, GivesUp };
    // Lately puts the loss of a logged-in connection one second before the case's own error.
    enum Lost { Never, Lately };
    struct Case {
        const char* Name;
        std::exception_ptr Error;
        TcpServerConnectionState State;
        bool LoggedIn;
        Lost Before;
        bool SupportsIpVersion6;
        Outcome Expected;
        std::string Code;
    };
    const auto network = std::make_exception_ptr(InputOutputException("lost"));
    const auto refresh = std::make_exception_ptr(ConnectionException("refresh"));
    // The same network error ends differently by its state. While Connecting it is retried at once
    // if the device has another IP version, retried later if a session was lost shortly before,
    // and reported otherwise. During the login it is reported even with a second IP version.
    const Case cases[] = {
        {"a working connection is lost", network, Connected, true, Never, false, Reconnects, ""},
        {"the server asks for a new session", refresh, Connected, true, Never, false, Reconnects, ""},
        {"the same during the login", refresh, Connected, false, Never, false, GivesUp, "refresh"},
        {"lost during the login", network, Connected, false, Never, true, GivesUp, "network"},
        {"no server, other IP version", network, Connecting, false, Never, true, Reconnects, ""},
        {"no server, one IP version", network, Connecting, false, Never, false, GivesUp, "network"},
        {"no server after a loss", network, Connecting, false, Lately, false, Waits, ""},
        {"no TLS after a loss", network, TlsNegotiation, false, Lately, true, Waits, ""},
        {"refused", std::make_exception_ptr(IncompatibleProtocolException("deprecated")), ProtocolNegotiation, false,
         Lately, true, GivesUp, "api.deprecated"},
        {"malformed data", std::make_exception_ptr(ProtocolException("tag 99")), Connected, true, Never, true, GivesUp,
         "network.protocol"},
        {"an error of the server", std::make_exception_ptr(ConnectionException("server.error")), Connected, true, Never,
         true, GivesUp, "server.error"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Name);
        int reconnects = 0;
        std::string code;
        ReconnectLogic logic(
            c.SupportsIpVersion6, [&] { reconnects++; }, [&](const std::string& given) { code = given; });
        if (c.Before == Lately) {
            // Prepares the history: an earlier loss, whose own attempt must not count for the
            // case, and one second that passes after it.
            logic.OnError("network", Connected, false);
            reconnects = 0;
            _clock->Advance(1);
            SampleMonotonicClock();
        }
        // The last argument of OnError tells that no login had succeeded yet, hence the negation.
        logic.OnError(ExtractErrorCode("main", "", c.Error), c.State, !c.LoggedIn);
        logic.Update();
        // The bool compares as 0 or 1, so this asks for exactly one attempt, not just for some.
        EXPECT_EQ(reconnects, c.Expected == Reconnects);
        EXPECT_EQ(code, c.Code);
        _clock->Advance(10);
        SampleMonotonicClock();
        logic.Update();
        // Ten seconds later a waiting case has made its attempt, and one that reconnected at once
        // still counts 1, since no further error was reported.
        EXPECT_EQ(reconnects, c.Expected != GivesUp);
    }
}

// What the app holds is the former player's. It begins anew, and hears nothing of this login.
TEST_F(LoginTest, AnotherPlayerEndsTheSession) {
    std::vector<bool> changes;
    const Subscription changed =
        _connector->OnMainServiceConnectionChanged.Subscribe([&](bool connected) { changes.push_back(connected); });
    Main->Fail();
    Frame(7);
    Frame();
    LoginResponse response;
    response.PlayerId = "player8";
    Main->Answer(response);
    Frame();
    // The answer names player8 where the session belongs to player7. The connector reports
    // account_change, keeps the old id and does not announce the connection: changes holds the
    // loss alone.
    EXPECT_THAT(Errors, ElementsAre("account_change"));
    EXPECT_THAT(changes, ElementsAre(false));
    EXPECT_EQ(_connector->PlayerId(), "player7");
}

// The first attempt comes within half a second of the loss, the others at multiples of 5 seconds.
// Refusals stay quiet until the attempt at 30 seconds has failed too; that one reaches the app
// flow.
TEST_F(LoginTest, ALostConnectionIsTriedAgainForThirtySeconds) {
    std::vector<double> attempts;
    Main->Fail();
    Frame();
    const int64_t lost = MonotonicClockMillis();
    // The limit of 60 seconds ends the loop even if the connector did not give up.
    while (Errors.empty() && MonotonicClockMillis() < lost + 60'000) {
        const int before = Connections;
        Frame(0.5);
        if (Connections == before) continue;
        attempts.push_back(static_cast<double>(MonotonicClockMillis() - lost) / 1000);
        EXPECT_FALSE(Main->IpVersion6);  // the device has none
        Main->Fail("refused", Connecting);
    }
    EXPECT_THAT(attempts, ElementsAre(0.5, 5, 10, 15, 20, 25, 30));
    EXPECT_THAT(Errors, ElementsAre("network"));

    // The player presses the dialog's button.
    _connector->ReconnectIfNeeded(false);
    // The reported error does not end the session for good: one frame after the call there is a
    // new connection, and its login goes through.
    Frame();
    LogIn();
}

// The progress file holds a state that this build does not take for its own. Registering would put
// a new game in its place, so nothing is sent and the app flow gets server.other_build.
TEST_F(SessionTest, NoNewGameReplacesTheStateOfAnotherBuild) {
    ServerSettings::Current().IsOwn = true;
    engine::Preferences::InFile(engine::Folders::Private() + SavedProgressFile)
        ->SetString("Progress", R"({"progressTrackv101": {"newer": 1}})");
    StartApp();
    Frame();
    Main->Fail();  // the server waits for no silent client, and the player must not read of that instead
    Frame();
    // The setting is reached through a shared Current(), so it is put back for the tests that
    // follow.
    ServerSettings::Current().IsOwn = false;
    EXPECT_TRUE(Main->Sent.empty());
    EXPECT_THAT(Errors, ElementsAre("server.other_build"));
}

TEST_F(SessionTest, RetriesTakeTurnsWithBothIpVersions) {
    std::string versions;
    // The callback names logic while logic is still being constructed. That works because it is
    // called later, and by then IpVersion6() must already tell the version of the attempt being
    // made.
    ReconnectLogic logic(
        true, [&] { versions += logic.IpVersion6() ? '6' : '4'; }, [](const std::string&) {});
    logic.OnError("network", Connected, false);
    for (int tenths = 0; tenths < 60; tenths++) {
        _clock->Advance(0.1);
        SampleMonotonicClock();
        logic.Update();
        // An error follows each Update(), whether or not an attempt was made, so no attempt lasts
        // longer than a step. The versions take turns from 4 on: six attempts in six seconds read
        // 464646.
        logic.OnError("network", Connecting, true);
    }
    EXPECT_EQ(versions, "464646");
}

// The next host is taken from the text of the exception. Three redirects in a row are followed;
// the fourth ends in api.TooManyRedirects with Main still at three. The count begins anew with the
// connector that StartApp() makes, so both rounds get their three.
TEST_F(SessionTest, FollowsThreeRedirectsInARow) {
    for (const bool startUpCompleted : {false, true}) {
        StartApp(startUpCompleted);
        for (const char* host : {"one", "two", "three"}) {
            Main->Fail<IncompatibleProtocolException>("try morlink://" + std::string(host) + ":1/",
                                                      ProtocolNegotiation);
            Frame();
            Frame();
            EXPECT_EQ(Main->Host, host);
        }
        Main->Fail<IncompatibleProtocolException>("try morlink://four:1/", ProtocolNegotiation);
        Frame();
        Frame();
        // Completes the start-up for the round that left it open, before the error is looked for.
        _connector->OnAppInitCompleted();
        Frame();
        EXPECT_EQ(Main->Host, "three");
        EXPECT_THAT(Errors, ElementsAre("api.TooManyRedirects"));
        // Errors belongs to the fixture and survives StartApp(), so the second round would find
        // this code again.
        Errors.clear();
    }
}

TEST_F(LoginTest, RequestsGetTheirAnswersAndErrors) {
    std::vector<std::string> heard;
    // The name is copied into the answer's callback, because ask() has returned before the answer
    // is handled.
    const auto ask = [&](const std::string& name) {
        CheckNameRequest request;
        request.Name = name;
        _connector->SendMainServiceRequest<CheckNameResponse>(
            request,
            [&heard, name](const CheckNameResponse& response) { heard.push_back(name + " for " + response.Name); },
            [&heard](const std::string& code) { heard.push_back(code); });
    };
    // Forgets what was counted during the login.
    Main->Requests = 0;
    ask("first");
    ask("second");
    ask("taken");
    // Requests of one kind go out singly: the second waits for the answer to the first, and the
    // third for the answer to the second.
    EXPECT_EQ(Main->Requests, 1);
    for (const char* name : {"first", "second"}) {
        CheckNameResponse response;
        response.Name = name;
        Main->Answer(response);
    }
    // The error finds its request by RequestFrame and goes to that request's own callback, so the
    // connection stays up. A single frame handles the three queued answers and sends the two
    // waiting requests on the way, which brings Requests to 3.
    ErrorResponse error;
    error.Code = "name.taken";
    error.RequestFrame = "CheckNameRequest";
    Main->Answer(error);
    Frame();
    EXPECT_THAT(heard, ElementsAre("first for first", "second for second", "name.taken"));
    EXPECT_EQ(Main->Requests, 3);
    EXPECT_TRUE(_connector->MainServiceConnected());

    // An error that nobody takes ends the connection, and all that was asked on it.
    heard.clear();
    ask("unanswered");
    ask("unsent");
    error.Code = "server.error";
    error.RequestFrame = "GetProgressRequest";
    Main->Answer(error);
    Frame();
    EXPECT_THAT(Errors, ElementsAre("server.error"));
    EXPECT_FALSE(_connector->MainServiceConnected());
    // Both are told: the request on its way and the one still queued behind it.
    EXPECT_THAT(heard, ElementsAre("offline", "offline"));

    heard.clear();
    // Without a connection the callback is told at once, before another frame.
    ask("third");
    EXPECT_THAT(heard, ElementsAre("offline"));
    // The flag decides what becomes of a message when there is no connection: with true it is
    // dropped quietly, with false the app flow hears network.unexpected and the name of the
    // message.
    _connector->SendMainServiceMessage(PingRequest(), true);
    EXPECT_EQ(Errors.size(), 1u);
    _connector->SendMainServiceMessage(UpdateProgressRequest(), false);
    EXPECT_EQ(Errors.back(), "network.unexpected.UpdateProgressRequest");
}

// A server may ignore what it does not care for, or answer late.
TEST_F(LoginTest, ARequestThatIsIgnoredHoldsUpNobody) {
    std::vector<std::string> heard;
    const auto ask = [&](const char* name) {
        _connector->SendMainServiceRequest<AllianceAckResponse>(
            SendPrivateMessageRequest(), [&heard, name](const auto&) { heard.emplace_back(name); },
            [&heard](const std::string& code) { heard.push_back(code); });
    };
    ask("ignored");
    ask("second");
    // The time limit runs from the sending, not from the asking. The first request is given up
    // after 61 seconds, just past the limit; then the second goes out, and its answer 59 seconds
    // later is in time, although it was asked 120 seconds ago.
    Frame(60);
    EXPECT_THAT(heard, IsEmpty());
    Frame(1);
    EXPECT_THAT(heard, ElementsAre("offline"));
    Main->Answer(AllianceAckResponse());
    Frame(59);
    EXPECT_THAT(heard, ElementsAre("offline", "second"));

    // An error for a request that has already timed out is dropped. Taken for an error that nobody
    // expects, it would end the connection.
    ErrorResponse late;
    late.Code = "too_late";
    late.RequestFrame = "SendPrivateMessageRequest";
    Main->Answer(late);
    Frame();
    EXPECT_TRUE(_connector->MainServiceConnected());
    EXPECT_THAT(Errors, IsEmpty());
}

// Whoever waits for an answer gets it on the next connection.
TEST_F(LoginTest, WhatMayBeRepeatedOutlastsALossOfTheLine) {
    std::vector<std::string> heard;
    // Makes a callback that notes a fixed text whatever it is given, so it serves for answers and
    // for error codes alike.
    const auto hears = [&heard](const char* what) { return [&heard, what](const auto&) { heard.push_back(what); }; };
    const auto framesSent = [this] {
        std::vector<std::string> frames;
        for (const JsonNode& message : Main->Sent) frames.emplace_back(message.GetField("frame").Str());
        return frames;
    };
    // These are of different kinds and do not wait for one another. After the loss the private
    // message is reported as failed at once, while the friend code and the alliance search are
    // kept and sent again after the next login.
    _connector->SendMainServiceRequest<GenerateFriendCodeResponse>(GenerateFriendCodeRequest(), hears("code"),
                                                                   hears("no code"));
    _connector->SendMainServiceRequest<GetAlliancesResponse>(SearchAlliancesRequest(), hears("alliances"));
    _connector->SendMainServiceRequest<AllianceAckResponse>(SendPrivateMessageRequest(), hears("sent"),
                                                            hears("not sent"));
    Main->Fail();
    Frame();
    EXPECT_THAT(heard, ElementsAre("not sent"));
    // Sent while the connector is between two connections, this message is kept as well and goes
    // out behind the kept requests.
    _connector->SendMainServiceMessage(LeaveAllianceRequest(), false);
    Frame();
    LogIn();
    EXPECT_THAT(framesSent(), ElementsAre("LoginRequest", "GenerateFriendCodeRequest", "SearchAlliancesRequest",
                                          "LeaveAllianceRequest"));

    // It does not come back at once: who can be told is, and the others wait on.
    Main->Fail();
    Frame();
    Frame();
    Main->Fail("refused", Connecting);
    Frame();
    // The refused attempt gives up the friend code, which has a callback for errors. The alliance
    // search has none and stays in line for a later connection.
    EXPECT_THAT(heard, ElementsAre("not sent", "no code"));
    Frame(5);
    Frame();
    LogIn();
    // LeaveAllianceRequest went out on the last connection and awaits no answer, so it is not
    // repeated.
    EXPECT_THAT(framesSent(), ElementsAre("LoginRequest", "SearchAlliancesRequest"));
    Main->Answer(GetAlliancesResponse());
    Frame();
    EXPECT_THAT(heard, ElementsAre("not sent", "no code", "alliances"));
    EXPECT_THAT(Errors, IsEmpty());

    // What this session has asked is nothing to the next one.
    _connector->SendMainServiceRequest<GetAlliancesResponse>(SearchAlliancesRequest(), hears("alliances"));
    // Closing on purpose drops the open request, unlike a loss: the next connection carries its
    // login alone.
    _connector->CloseMainConnection();
    _connector->ReconnectIfNeeded(true);
    Frame();
    Frame();
    LogIn();
    EXPECT_THAT(framesSent(), ElementsAre("LoginRequest"));
}

TEST_F(LoginTest, OnlyRequestsWaitForAnAnswer) {
    Main->Requests = 0;
    _connector->SendMainServiceMessage(PingRequest(), true);
    _connector->SendMainServiceMessage(UpdateProgressRequest(), false);
    EXPECT_EQ(Main->Requests, 0);
    // The empty callback makes no difference: sending through SendMainServiceRequest is what marks
    // a message as a request.
    _connector->SendMainServiceRequest<GetProgressResponse>(GetProgressRequest(), {});
    EXPECT_EQ(Main->Requests, 1);
}

// A message leaves the queue before its handler can fail. The exception passes through Frame() at
// the second message, the next frame goes on with the third, and handled ends at 3; a repeated
// message would make it 4.
TEST_F(LoginTest, AFailingHandlerLosesOnlyItsOwnMessage) {
    int handled = 0;
    _connector->HandleMainServiceMessage<ForcedAppRestartNotification>([&](const ForcedAppRestartNotification&) {
        if (++handled == 2) throw GameLogicException("broken");
    });
    for (int i = 0; i < 3; i++) Main->Answer(ForcedAppRestartNotification());
    EXPECT_THROW(Frame(), GameLogicException);
    Frame();
    EXPECT_EQ(handled, 3);
}

// After a switch of the account the server knows this device as another player.
TEST_F(LoginTest, NothingOfAClosedSessionIsHandled) {
    // The first handler closes the connection while a second message already waits behind it. That
    // one must be dropped, so states stays 0.
    int states = 0;
    _connector->HandleMainServiceMessage<ForcedAppRestartNotification>(
        [&](const ForcedAppRestartNotification&) { _connector->CloseMainConnection(); });
    _connector->HandleMainServiceMessage<GetProgressResponse>([&](const GetProgressResponse&) { states++; });
    Main->Answer(ForcedAppRestartNotification());
    Main->Answer(GetProgressResponse());
    Frame();
    EXPECT_EQ(states, 0);
    EXPECT_THAT(Errors, IsEmpty());
    Frame(60);
    EXPECT_EQ(Connections, 1);  // it stays disconnected

    _connector->ReconnectIfNeeded(true);
    Frame();
    LogIn();
    // Also when the next session is wanted before the frame has seen the end of this one.
    _connector->CloseMainConnection();
    EXPECT_FALSE(_connector->MainServiceConnected());
    _connector->ReconnectIfNeeded(true);
    Frame();
    Frame();
    // One connection comes from the constructor, one follows the first close and one the second.
    EXPECT_EQ(Connections, 3);
    LogIn();
}

// A ban without AllowContactSupport announces nothing. With it the connector takes over the
// player's id and the server time and announces a connection, yet MainServiceConnected() stays
// false.
TEST_F(SessionTest, ABannedPlayerMayStillAskForHelp) {
    StartApp();
    LogIn();
    StartApp();
    std::vector<bool> changes;
    const Subscription changed =
        _connector->OnMainServiceConnectionChanged.Subscribe([&](bool connected) { changes.push_back(connected); });
    PlayerBannedResponse banned;
    banned.PlayerId = "player8";
    Main->Answer(banned);
    Frame();
    EXPECT_THAT(changes, IsEmpty());
    banned.AllowContactSupport = true;
    banned.ServerTime = 900'000'000;
    Main->Answer(banned);
    Frame();
    EXPECT_THAT(changes, ElementsAre(true));
    EXPECT_EQ(_connector->PlayerId(), "player8");
    EXPECT_EQ(GameTime::ServerTimeSeconds(), 900'000'000);
    EXPECT_FALSE(_connector->MainServiceConnected());
}

TEST_F(LoginTest, NamesOfWrongLengthAreNotSent) {
    // Lengths from 3 to 24 pass, counted in UTF-16 units rather than bytes: Åb has 3 bytes in
    // UTF-8 but 2 units, and so is too short.
    const std::pair<std::string, std::string> cases[] = {
        {"Åb", "too_short"}, {"Åbc", "sent"}, {std::string(24, 'x'), "sent"}, {std::string(25, 'x'), "too_long"},
        {"🙂x", "sent"},  // two UTF-16 units and one
    };
    for (const auto& [name, expected] : cases) {
        const size_t before = Main->Sent.size();
        std::string result;
        _connector->CheckName(name, [&](const CheckNameResponse& response) { result = response.Error.value_or(""); },
                              {});
        // A refused name is answered inside CheckName() itself, with the reason in Error and
        // nothing added to Sent.
        EXPECT_EQ(Main->Sent.size() > before ? "sent" : result, expected) << name;
        if (expected == "sent") Main->Answer(CheckNameResponse());  // the next request would wait for it
        Frame();
    }
}

// The cause inside an exception counts: a ProtocolException that wraps an InputOutputException is
// cut data and gives network, while a bare one gives network.protocol. The runtime_error gives its
// own text, and no exception gives an empty code.
TEST(ConnectionErrors, CutDataIsANetworkErrorAndMalformedDataIsNot) {
    const auto ended = std::make_exception_ptr(InputOutputException("Unexpected end of data"));
    EXPECT_EQ(ExtractErrorCode("main", "", std::make_exception_ptr(ProtocolException("cut", ended))), "network");
    EXPECT_EQ(ExtractErrorCode("main", "", std::make_exception_ptr(ProtocolException("tag"))), "network.protocol");
    EXPECT_EQ(ExtractErrorCode("main", "", std::make_exception_ptr(std::runtime_error("other"))), "other");
    EXPECT_EQ(ExtractErrorCode("main", "", nullptr), "");
}

}  // namespace
}  // namespace morvik
