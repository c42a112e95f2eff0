/*
 * Drives a played game through what can interrupt a session and checks what the player meets:
 * messages for errors and bans, restart and update dialogs, a new session after a long pause, and
 * quits held back until a pause. Each test fires its cause at Conductor, at the paused game or at
 * the server, then lets scripted steps walk the screens and looks at the top activity, the texts
 * or the counters. The device's quit and page-opening hooks are replaced by counters for the
 * length of a test. Steps share one running game, so a check often depends on the state that the
 * step before has left.
 */
#include "screens/startup/conductor.h"

#include <gtest/gtest.h>

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/app_flow.h"
#include "client/services/crash_detection.h"
#include "client/session/server_connector.h"
#include "core/json/json_text.h"
#include "core/support/logging.h"
#include "devtools/tours/screen_steps.h"
#include "engine/device/device.h"
#include "engine/scene/world.h"
#include "net/messages/session_messages.h"
#include "rules/common/glh.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/inbox/mail.h"
#include "rules/state/game_progress.h"
#include "screens/startup/restart_texts.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {
namespace {

class ConductorTest : public PlayedGameTest {
protected:
    ConductorTest() {
        Start();
        // Both hooks capture this, so they must not outlive the fixture; the destructor puts the
        // saved ones back.
        engine::Device::Current().Quit = [this] { _quits++; };
        engine::Device::Current().OpenUrl = [this](const std::string&) { _pagesOpened++; };
    }
    ~ConductorTest() override {
        engine::Device::Current().Quit = _device.Quit;
        engine::Device::Current().OpenUrl = _device.OpenUrl;
    }
    static std::string Top() { return ScreensOfTour().CurrentActivity()->Name(); }

    // Copied while members are initialised, before the constructor body replaces the hooks, so it
    // holds the originals that the destructor needs.
    const engine::Device _device = engine::Device::Current();
    int _quits = 0, _pagesOpened = 0;
};

TEST_F(ConductorTest, ErrorsAndBansFindTheirWords) {
    _game->Allow("Unexpected error code: server.{0}");
    const std::pair<const char*, const char*> errors[] = {
        {"server.concurrent_login", "another device"}, {"network.unexpected.PingRequest", "does not answer"},
        {"update.stateconflict", "up to date"},        {"client.error", "fetch your base"},
        {"device.deleted", "has been deleted"},        {"server.{0}", "Code: server.{0}"}};
    // Each pair gives a code and a fragment its message must contain. In the last pair the code
    // itself holds a placeholder, which must reach the player unchanged as "Code: server.{0}".
    for (const auto& [code, words] : errors) {
        const std::string message = Language::GetText(RestartTextsOf(code).Message);
        EXPECT_NE(message.find(words), message.npos) << message;
    }
    // An expiry of 0 selects the wording without a time. With the server time at 1000, an expiry
    // of 8200 leaves 7200 seconds, shown as 2h. A ban reason without words of its own falls back
    // to the general ones.
    const std::tuple<const char*, int64_t, const char*> bans[] = {
        {"server.banned", 0, "closed for breaking"},
        {"server.banned", 8200, "for another 2h"},
        {"server.banned.cheating", 0, "closed for cheating"},
        {"server.banned.cheating", 8200, "for cheating. Time left: 2h"},
        {"server.banned.unheard_of", 0, "closed for breaking"}};
    for (const auto& [reason, expiresAt, words] : bans) {
        PlayerBannedResponse ban;
        ban.ReasonKey = reason;
        ban.ServerTime = 1000;
        ban.ExpiresAt = expiresAt;
        const std::string message = Language::GetText(BanMessageOf(ban));
        EXPECT_NE(message.find(words), message.npos) << message;
    }
}

TEST_F(ConductorTest, ABannedPlayerReadsTheMailsOfHisBan) {
    const InboxState& inbox = *ScreensOfTour().ProgressManager().CurrentProgress().Inbox;
    const size_t before = inbox.GetMails().size();
    std::vector<std::shared_ptr<const Mail>> shown;
    // The exchange installs the test's opener and hands back the former one. The new one refers to
    // locals of this test, so it has to be gone before the test ends.
    const auto opener = std::exchange(AppFlow::OpenInboxWhileBanned, [&] {
        shown = ScreensOfTour().ProgressManager().CurrentProgress().Inbox->GetMails();
    });
    PlayerBannedResponse ban;
    ban.ReasonKey = "server.banned";
    ban.AllowReadMails = true;
    ban.IncomingMails = {
        std::make_shared<TextMail>("appeal", GLH::ServerTimeSeconds(), "Your appeal", "We are on it.")};
    Conductor::PlayerBanned(ban);
    Play("tap Buttons/Button[-1]; wait 0.5");
    // Restored ahead of the ASSERT below, which would leave the function on failure and skip
    // anything after it.
    AppFlow::OpenInboxWhileBanned = opener;
    ASSERT_EQ(shown.size(), before + 1);
    EXPECT_EQ(shown.back()->Id, "appeal");
}

TEST_F(ConductorTest, ABrokenRuleRestartsTheSessionAndAnOldVersionNeverGetsIn) {
    _game->Allow("GameLogicException");
    engine::RunGuarded([] { throw GameLogicException("broken"); });
    // Going back must not close the dialog, since its button is tapped afterwards.
    Play("expect top DialogSimpleRestart; back; tap Buttons/Button; expect started");

    Conductor::ErrorOccurred("api.deprecated");
    // The dialog has to survive both the tap and the way back: the second round finds the same
    // button again, which makes two opened pages.
    Play("repeat 2 do tap Buttons/Button; back; wait 1");
    EXPECT_EQ(Top(), "DialogSimpleForcedUpdate");
    EXPECT_EQ(_pagesOpened, 2);
}

TEST_F(ConductorTest, WhoseAccountIsGoneMayBeginAnew) {
    Conductor::ErrorOccurred("server.device.deleted");
    // Kept as a copy before the new game begins, because the connector's id is expected to change.
    const std::string former = ScreensOfTour().Connector().PlayerId();
    Play("allow \"Session error\"; expect see \"~Account deleted\"; tap \"~NEW GAME\"");
    Start();
    EXPECT_NE(ScreensOfTour().Connector().PlayerId(), former);
}

TEST_F(ConductorTest, ALongPauseBeginsANewSession) {
    std::vector<int64_t> comebacks, legends;
    // The subscription object lives to the end of the test, so the reminders of all three pauses
    // below are collected.
    const Subscription scheduled = AppFlow::ScheduleNotification.Subscribe([&](const Reminder& reminder) {
        if (reminder.Text.Id == "notifications.comeback") comebacks.push_back(reminder.DelaySeconds);
        if (reminder.Text.Id == "notifications.global.event.legends") legends.push_back(reminder.DelaySeconds);
    });
    // 900 seconds still keep the session, and a tenth of a second more ends it. The three comeback
    // delays are 3, 7 and 14 days.
    _game->Pause(900);
    EXPECT_EQ(Top(), "Base");
    EXPECT_EQ(comebacks, (std::vector<int64_t>{259200, 604800, 1209600}));
    _game->Pause(900.1);
    EXPECT_EQ(Top(), "Reconnect");
    _game->Pause(1);  // before it has connected
    ASSERT_EQ(legends.size(), 3u);
    // The long pause has brought the event about 900 seconds nearer, so the third reminder has
    // that much less delay than the second. The tolerance of 2 covers the seconds that pass in
    // between.
    EXPECT_NEAR(legends[2], legends[1] - 900, 2);
    Play("expect started");
}

TEST_F(ConductorTest, AForcedQuitWaitsForASafePause) {
    Conductor::ForceQuitOnNextSafePause("test", false);
    // The first pause happens with a dialog open, which does not count as safe. The check for zero
    // quits further down covers this pause as well as the busy one.
    Play("open dialog; pause 1; back; expect top Base");
    {
        // The block ends the subscription, so the game counts as busy for just the one pause
        // inside it.
        const Subscription advert = AppFlow::AskIfBusy.Subscribe([](bool* busy) { *busy = true; });
        Play("pause 1");
    }
    EXPECT_EQ(_quits, 0);
    Play("pause 1");
    EXPECT_EQ(_quits, 1);

    // Only once in three days.
    Play("skip 2d; restart; expect see BootCanvas; expect started");
    // Two days after the first quit and after a restart, the request is still refused, so the
    // count stays at 1.
    Conductor::ForceQuitOnNextSafePause("test", false);
    Play("pause 1");
    EXPECT_EQ(_quits, 1);
}

TEST_F(ConductorTest, TextsOfTheServerShowFromTheNextStart) {
    ClientConfigAndId update;
    // The part is set before the ids are calculated, so that they are worked out with the new part
    // in place.
    update.SetPart(ConfigPartId::languageOverrides,
                   ParseJson(R"({"English": {"overrideEntries": [{"key": "button.ok", "text": "Aye"}]}})"));
    update.CalculateIds();
    ScreensOfTour().Configurations().UpdatePendingConfigurations(update, 0, true);
    Language::UpdateConfiguration(nullptr);  // a new process knows nothing of them
    EXPECT_EQ(Language::GetText("button.ok"), "OK");
    // The new text is already there while the game is still reconnecting, so it comes from the
    // stored pending configuration and not from this login.
    Play("restart; expect top Reconnect");
    EXPECT_EQ(Language::GetText("button.ok"), "Aye");
}

TEST_F(ConductorTest, TheServerCanAskForAQuitAtTheNextPause) {
    // The same quit as in the tests above, but asked for by the server; the wait after the command
    // gives it time to arrive before the pause.
    Play("wait 2; server force-restart; wait 1; pause 1");
    EXPECT_EQ(_quits, 1);
}

TEST_F(ConductorTest, OnlyARunThatEndsInTheForegroundIsACrash) {
    EXPECT_FALSE(CrashDetection::PauseSuccessful());
    // Losing the focus marks the pause as successful and gaining it takes the mark away. A run
    // that ends without the mark is taken for a crash at the next start.
    engine::World::Current().FocusApp(false);
    EXPECT_TRUE(CrashDetection::PauseSuccessful());
    engine::World::Current().FocusApp(true);

    // Quit leaves the mark set, whereas the Restart further down ends the run in the foreground
    // and leads to the crash message.
    _game->Quit();
    EXPECT_TRUE(CrashDetection::PauseSuccessful());
    Play("expect started");
    _game->Restart();
    Play("expect log \"Crash detected\"; expect started");
    EXPECT_FALSE(engine::World::Current().FindFirst<CrashDetection>()->CrashedLastSession());  // the login has told it
}

}  // namespace
}  // namespace morvik
