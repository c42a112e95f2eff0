#include <gtest/gtest.h>

#include <sstream>

#include "app/registered_types.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/registry.h"
#include "client/services/adverts/video_ads_manager.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/crash_detection.h"
#include "client/services/event_log/crash_reporting.h"
#include "client/services/event_log/log_event_tracker.h"
#include "client/services/notifications/notification_helper.h"
#include "client/session/server_connector.h"
#include "client/shop/in_app_purchase.h"
#include "core/support/errors.h"
#include "core/support/logging.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "engine/services/adverts.h"
#include "engine/services/consent.h"
#include "engine/services/game_service.h"
#include "engine/services/notifications.h"
#include "engine/services/services.h"
#include "engine/services/social_network.h"
#include "rules/common/text_key.h"
#include "rules/state/game_progress.h"
#include "server/game_server.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {
namespace {

using engine::Services;

// An advert service whose adverts end only when the test says so.
class SlowAdverts : public engine::AdvertService {
public:
    void Start(std::string_view, std::string_view) override {}
    bool HasPlacement(std::string_view) const override { return true; }
    // Loading is merely counted and does not make an advert ready; tests set Ready themselves.
    void Load(std::string_view) override { Loads++; }
    bool IsReady(std::string_view) const override { return Ready; }
    // Showing uses the advert up, so a test must set Ready again before each further one.
    void Show(std::string_view) override { Ready = false; }
    void SetSubjectToCoppa(bool) override {}
    void SetCcpaConsent(bool) override {}
    void SetSubjectToGdpr(bool) override {}
    void SetGdprConsent(bool) override {}
    void SetPartnerConsents(const std::map<std::string, bool>&) override {}
    void SetDataProcessingOptions(std::string_view, int32_t, int32_t) override {}

    bool Ready = false;
    int Loads = 0;
};

// Owns the game and the tour that plays it, and clears the shared state of services, crash reports
// and device hooks around each test.
class OutsideServicesTest : public testing::Test {
protected:
    OutsideServicesTest() {
        RegisterAllTypes();
        Services::Use(Services::StandIns());
        CrashReporting::Reset();
        // Throws away calls left over from earlier, so that counting begins with this test's game.
        engine::StandIn::TakeCalls();
        _game.emplace(FastGame::Settings{.CanDraw = false});
        _tour.emplace(*_game, "");
    }
    ~OutsideServicesTest() override {
        // The tour was built on the game and therefore has to go first.
        _tour.reset();
        _game.reset();
        // Replaces whatever service a test has put in, such as its own advert service, before the
        // next test begins.
        Services::Use(Services::StandIns());
        CrashReporting::Reset();
        engine::Device::Current().Quit = _device.Quit;
        engine::Device::Current().OpenUrl = _device.OpenUrl;
        engine::Device::Current().Battery = _device.Battery;
    }

    void Play(const std::string& steps) { _tour->RunText(steps, "test"); }
    // Accepts the terms if their dialog comes up on the way, so it suits a first start as well as
    // one where they were accepted before.
    void Start() { Play("until started do if see :TermsOfServiceDialog do tap Accept; wait 2"); }
    std::string Server(const std::string& command) { return _game->Server().Command(command); }
    template <class T>
    static T& Service() {
        return Registry::Instance().Get<T>();
    }
    template <class StandIn, class Interface>
    static StandIn& As(const std::shared_ptr<Interface>& service) {
        // The cast to a reference throws std::bad_cast if a test has put in another kind of
        // service, rather than giving a null pointer.
        return dynamic_cast<StandIn&>(*service);
    }

    // All calls of outside services since the last Forget(), a line each.
    const std::string& Calls() {
        for (const std::string& call : engine::StandIn::TakeCalls()) _calls += call + "\n";
        return _calls;
    }
    void Forget() {
        Calls();
        _calls.clear();
    }
    static int Count(const std::string& text, const std::string& part) {
        int count = 0;
        // Advances by one character after each hit, so overlapping hits count too: "aa" is found
        // twice in "aaa".
        for (size_t at = 0; (at = text.find(part, at)) != text.npos; at++) count++;
        return count;
    }
    int Asked(const std::string& call) { return Count(Calls(), call); }
    // Any call to the attribution service counts as tracking, while for the other three it takes
    // the argument True; switching them off is allowed.
    void ExpectNoTracking() {
        for (const char* call :
             {"Attribution.", "SetBuiltInAnalytics(True", "SetDataCollection(True", "SetTracking(True"}) {
            EXPECT_EQ(Asked(call), 0) << call;
        }
    }

    const engine::Device _device = engine::Device::Current();
    std::optional<FastGame> _game;
    std::optional<Tour> _tour;
    std::string _calls;
};

// ---- tracking ----

TEST_F(OutsideServicesTest, NobodyIsTrackedBeforeTheTermsAndTheAgeGate) {
    Services::Current().Social->Initialize([] {});
    Play("server regime age-gate; expect top DialogTermsOfService; wait 2; tap Accept");
    // An answer below the age leads to the retry screen, and neither tracking nor adverts may have
    // begun by then.
    Play("tap Under18; tap Question/Continue; expect see TryAgain; wait 2");
    ExpectNoTracking();
    EXPECT_EQ(Asked("Adverts.Start"), 0);

    // A stored time that cannot be read is no answer.
    engine::Preferences::Current().SetString("uk_age_gate_time-" + Service<ServerConnector>().PlayerId(), "12 o'clock");
    // The age question must come up again despite the stored entry. With the other answer,
    // tracking starts exactly once.
    Play("restart; tap Over50; tap Question/Continue; expect started; wait 1");
    EXPECT_EQ(Asked("Attribution.Start"), 1);
    EXPECT_EQ(Asked("Attribution.LogEvent(af_login"), 1);  // it has waited
    EXPECT_EQ(Asked("SetTracking(True"), 1);
    EXPECT_EQ(Count(Server("devices"), "advertising-1") + Count(Server("devices"), "attribution-1"), 2);

    // The log is emptied so that the expectations below can be met only by lines written after the
    // reconnection.
    _game->Log.clear();
    Play("server cut; expect log \"Connected to main service\"; wait 1");
    // Play throws when an expected line does not appear. The throw is thus the proof that a mere
    // reconnection does not send the ids again.
    EXPECT_THROW(Play("patience 1; expect log \"Reporting IDFA\""), std::exception);
    EXPECT_THROW(Play("expect log \"Sending AppsFlyer id\""), std::exception);
}

TEST_F(OutsideServicesTest, ARefusalEndsAllTrackingAlsoOnADeviceThatDidNotHearIt) {
    Services::Current().Social->Initialize([] {});
    Play("server regime california");
    Start();
    // The argument true is the refusal: it reaches the adverts as a consent of False.
    _game->Progress()->UpdateSaleOfPersonalInformation(true);
    for (const char* call : {"Attribution.Stop", "SocialNetwork.SetDataProcessingOptions(LDU, 1, 1000)",
                             "Adverts.SetDataProcessingOptions(LDU, 1, 1000)", "SetCcpaConsent(False)"}) {
        EXPECT_EQ(Asked(call), 1) << call;
    }
    // From here on only calls made after the refusal count, and there must be no tracking among
    // them.
    Forget();
    AnalyticsManager::TrackJoinAlliance();
    Play("complete-tutorials Onboarding MiniGamesTutorial; server cut; wait 5");
    ExpectNoTracking();

    // Removes the device's own note of the refusal, as on a device where it was never given. After
    // the restart the refusal has to come from the player's progress instead.
    engine::Preferences::Current().Delete("ccpa_tracking_limited");
    Play("restart; expect started; wait 2");
    ExpectNoTracking();
    EXPECT_EQ(Count(Server("devices"), "advertising-1"), 0);
}

TEST_F(OutsideServicesTest, NoSecretReachesALogAnEventOrACrashReport) {
    Start();
    // The steps cover a fresh start, a reconnection and more than a minute of time, so that the
    // event log has been sent before it is searched.
    Play(
        "complete-tutorials Onboarding MiniGamesTutorial; quit; expect started; server cut; wait 3; skip 61; wait "
        "1");
    std::string told = Server("client-log") + Server("devices");
    // A guard against an empty proof: if nothing about the token had been logged, its absence
    // further down would mean nothing.
    ASSERT_GT(Count(told, "Received push token"), 0);
    for (const std::string& line : _game->Log) told += line;
    std::istringstream calls(Calls());
    for (std::string call; std::getline(calls, call);) {
        // Calls with these two beginnings are left out of the search, so the test makes no
        // statement about what they carry.
        if (!call.starts_with("Attribution.SetUninstallToken") && !call.starts_with("Support.")) told += call;
    }
    ASSERT_GT(Count(told, "CrashReports.Log"), 0);
    EXPECT_EQ(Count(told, engine::ProtectedStorage::Get("AuthToken").value()), 0);
    EXPECT_EQ(Count(told, "push-token-1"), 0);
}

// ---- the event log and crashes ----

TEST_F(OutsideServicesTest, EventsLeaveAfterAMinuteOrWithTheNextLoginAndNoneIsLost) {
    Start();
    // Two rounds of more than a minute flush the events of the start; the empty batch that follows
    // confirms that the timing below begins with an empty queue.
    Play("skip 61; wait 1; skip 61; wait 1");
    ASSERT_TRUE(LogEventTracker::Instance().GetNextBatch().empty());
    Logging::LogInfo("on the line");
    // 58 and 1 seconds make 59, still short of the minute. The 2 seconds after that make 61, and
    // the line has arrived.
    Play("skip 58; wait 1");
    EXPECT_EQ(Count(Server("client-log"), "on the line"), 0);
    Play("wait 2");
    EXPECT_EQ(Count(Server("client-log"), "Log: on the line"), 1);

    Play("allow \"Session error: network\"; server stop; wait 1");
    for (int i = 0; i < 40; i++) Logging::LogWarning("cut off " + std::to_string(i));
    // A minute passes while the server is down, then the game restarts. Exactly 40 warnings on the
    // server mean that none was lost in the failed sending or the restart, and none sent twice.
    Play("skip 61; wait 1; restart; server start; expect started; skip 61; wait 1");
    EXPECT_EQ(Count(Server("client-log"), "Warning: cut off"), 40);
}

TEST_F(OutsideServicesTest, AKillIsReportedAsACrashAtTheNextStartOnly) {
    Start();
    // An orderly quit reports zero crashes. The restart after it counts as a kill, and the
    // reconnection that follows must not report it a second time.
    Play("quit; expect started");
    EXPECT_EQ(Count(Server("devices"), "\"crashes\":0"), 1);
    Play("restart; expect started; server cut; wait 5");
    EXPECT_EQ(Count(Server("devices"), "\"crashes\":1"), 1);
    EXPECT_EQ(Count(Server("client-log"), "Crash detected"), 1);
}

TEST_F(OutsideServicesTest, CrashReportsKeepTheNewestCallsUntilTheirServiceHasStarted) {
    // Keeps the crash service from finishing its start, so the lines logged meanwhile have to
    // wait.
    engine::StandIn::HoldAnswers(true);
    Play("expect top DialogTermsOfService");
    for (int i = 0; i < 120; i++) CrashReporting::Log("line " + std::to_string(i) + ".");
    EXPECT_EQ(Asked("CrashReports."), 0);
    engine::StandIn::HoldAnswers(false);
    Start();
    EXPECT_EQ(Asked("line 19."), 0);
    EXPECT_LT(Calls().find("line 40."), Calls().find("line 119."));
    EXPECT_EQ(Asked("line 119."), 1);

    // A broken service falls silent, and the app begins anew when nobody looks.
    int quits = 0;
    engine::Device::Current().Quit = [&] { quits++; };
    _game->Allow("Crashlytics initialization error");
    // This message marks the service as broken. Calls made up to here are forgotten, so the last
    // check covers the silence afterwards.
    CrashReporting::LogException(Exception(CrashReporting::InitializationErrorMessage));
    Forget();
    Play("pause 1");
    EXPECT_EQ(quits, 1);
    EXPECT_EQ(Asked("CrashReports."), 0);
}

// ---- notifications ----

TEST_F(OutsideServicesTest, APauseSchedulesNotificationsAndTheReturnCancelsThem) {
    Start();
    Play("pause 1");
    EXPECT_EQ(Asked("Notifications.Schedule"), 0);  // not during the onboarding

    Play("complete-tutorials Onboarding MiniGamesTutorial; quit; expect started; wait 1; pause 1");
    // 3, 7 and 14 days in seconds, each scheduled once.
    for (const char* delay : {"259200", "604800", "1209600"}) {
        EXPECT_EQ(Asked(std::string("Schedule(Your squad misses you, Commander!, ") + delay), 1);
    }
    // The return cancels as many as the pause has scheduled. The bracket keeps out calls whose
    // names merely begin with Cancel.
    EXPECT_EQ(Asked("Notifications.Cancel("), Asked("Notifications.Schedule"));
    EXPECT_EQ(Count(Server("devices"), "\"pushLanguage\":\"English\""), 1);

    NotificationHelper& notifications = Service<NotificationHelper>();
    // 3888000 seconds are 45 days and the other delay is one second longer; just one of the two
    // ends up scheduled.
    for (const int64_t delay : {3888000, 3888001}) notifications.ScheduleNotification("notifications.summon", delay);
    EXPECT_EQ(As<engine::NotificationStandIn>(Services::Current().Notifications).Scheduled.size(), 1u);
    for (const bool enabled : {false, true}) {
        notifications.EnableNotifications(enabled);
        Play("wait 1");
        // The bool compares as 0 or 1: switching notifications off removes the language from the
        // device's entry, switching them on brings it back.
        EXPECT_EQ(Count(Server("devices"), "pushLanguage"), enabled);
    }
}

// ---- adverts ----

TEST_F(OutsideServicesTest, AnAdvertPaysOnlyWhenItWasWatchedAndAlwaysGivesTheSoundBack) {
    const auto service = std::make_shared<SlowAdverts>();
    // Has to happen before Start(), so that the game sets itself up with this service.
    Services::Current().Adverts = service;
    Start();
    // The service's Start does nothing, so the test itself has to announce that it is running.
    service->Started.Fire("");
    ZorAudio::SetSfxVolume(0.5f);
    ZorAudio::SetMusicVolume(0.25f);
    VideoAdsManager& adverts = Service<VideoAdsManager>();

    // Reward, closing, an error in showing; a short and a long wait. Each case inherits what the one before has left.
    const std::pair<std::string_view, int> cases[] = {{"rc", 1}, {"c.r", 1}, {"c_r", 0}, {"c_", 0}, {"rcrc", 1},
                                                      {"c_", 0}, {"e_", 0},  {"e_c", 0}, {"rrc", 1}};
    // In "c.r" the reward comes 9 seconds after closing and still pays; in "c_r" it comes after 10
    // and does not. The "c_" that follows shows that this late reward is not credited to the next
    // advert. In "rcrc" the repeated events pay nothing more.
    for (const auto& [happenings, rewards] : cases) {
        SCOPED_TRACE(happenings);
        int paid = 0;
        // The show before has used the advert up, so each case needs a new one.
        service->Ready = true;
        adverts.Show([&](AdNetworkId) { paid++; });
        // Both volumes must be zero while the advert runs; the values 0.5 and 0.25 are exact in
        // floating point, so the later checks can compare for equality.
        EXPECT_EQ(ZorAudio::SfxVolume() + ZorAudio::MusicVolume(), 0);
        for (const char what : happenings) {
            if (what == 'r') service->Rewarded.Fire("", "");
            if (what == 'c') service->Closed.Fire("", "");
            if (what == 'e') service->Shown.Fire("", "broken");
            if (what == '.' || what == '_') Play(what == '.' ? "skip 9; wait 0.1" : "skip 10; wait 0.1");
        }
        EXPECT_EQ(paid, rewards);
        EXPECT_FALSE(adverts.WatchingAd());
        EXPECT_EQ(ZorAudio::SfxVolume(), 0.5f);
        EXPECT_EQ(ZorAudio::MusicVolume(), 0.25f);
    }

    _game->Allow("no ad was ready");
    // Ready is still false from the last show. The callback must not run, and the sound must not
    // stay muted.
    adverts.Show([](AdNetworkId) { ADD_FAILURE(); });
    EXPECT_FALSE(adverts.WatchingAd());
    EXPECT_EQ(ZorAudio::SfxVolume(), 0.5f);
}

TEST_F(OutsideServicesTest, FailedLoadsWaitHalfAMinuteAndFromTheFourthOnAnHour) {
    const auto service = std::make_shared<SlowAdverts>();
    Services::Current().Adverts = service;
    Start();
    service->Started.Fire("");
    for (const int pause : {30, 30, 30, 3600}) {
        const int loads = service->Loads;
        service->Loaded.Fire("", "", "No fill");
        // For 30 this makes 27 and 2, so 29 seconds without a new load; the next 3 pass the limit.
        // For 3600 the check falls at 3599 in the same way.
        Play("skip " + std::to_string(pause - 3) + "; wait 2");
        EXPECT_EQ(service->Loads, loads);
        Play("wait 3");
        EXPECT_EQ(service->Loads, loads + 1);
    }
}

TEST_F(OutsideServicesTest, UnderTheConsentFrameworkThePlayerIsAskedBeforeHisFirstAdvert) {
    auto& consent = As<engine::ConsentStandIn>(Services::Current().Consent);
    consent.ShouldCollect = true;
    // Two partners have answered, one under an id that is not known. The call expected below names
    // only admob, so the unknown one is left out.
    consent.Present = {engine::ConsentInteraction::Granular, "session-7", {{"r7rvuoyDz", false}, {"unknown", true}}};
    Play("server regime tcf");
    Start();
    int paid = 0;
    Service<VideoAdsManager>().Show([&](AdNetworkId) { paid++; });
    Play("wait 1");
    EXPECT_EQ(paid, 1);
    // The partners' consents must be passed on before the advert is shown. Were they never passed
    // on, find would return npos and the check would fail.
    EXPECT_LT(Calls().find("Adverts.SetPartnerConsents(admob=False)"), Calls().find("Adverts.Show"));
    // After a restart the consent session is restored by the id it was given above.
    Play("restart; expect started; wait 2");
    EXPECT_EQ(Asked("Consent.RestoreSession(session-7)"), 1);
}

// ---- analytics, achievements, the rating ----

TEST_F(OutsideServicesTest, AnalyticsHearsOfTheStartOfGemsOfPurchasesAndOfTheBattery) {
    float battery = 0.75f;
    // The hook reads the local variable, so the test can change the charge between pauses.
    engine::Device::Current().Battery = [&] { return battery; };
    Services::Current().Social->Initialize([] {});
    Start();
    Play("server donate gems 50; wait 1");
    AnalyticsManager::TrackPurchase({.ProductId = "gems", .Title = "Gems", .CurrencyCode = "EUR", .Price = 4.99});
    for (const char* context : {"OutOfGold", "Menu"}) ScreensOfTour().OnShopEntered.Fire(std::string(context));
    battery = 0.5f;
    Play("pause 1");
    // The charge rises from 0.5 to 1, which is no usage; the count of two battery events below
    // comes from the fall by 25 percent alone.
    battery = 1;
    Play("pause 1");

    // Calls with the number of times each must have been made. The comma in "shop_entered," keeps
    // the "_top" event out of that count, so two entries give two events but just one of the other
    // kind.
    const std::pair<const char*, int> expected[] = {
        {"Analytics.LogEvent(registration_done", 1},
        {"Analytics.LogEvent(client_startup", 1},
        {"Attribution.LogEvent(af_complete_registration, af_registration_method=game)", 1},
        {"earn_virtual_currency", 1},  // not the server's as well
        {"virtual_currency_name=Gold, value=50", 1},
        {"af_purchase, af_currency=EUR, af_revenue=4.99, af_quantity=1, af_content_id=gems", 1},
        {"SocialNetwork.LogPurchase(4.99, EUR", 1},
        {"Analytics.LogEvent(shop_entered,", 2},
        {"Analytics.LogEvent(shop_entered_top", 1},
        {"VisitShop", 1},
        {"usage_percentage=25", 2},  // for the focus and for the pause
        {"battery_usage", 2},
    };
    for (const auto& [call, count] : expected) EXPECT_EQ(Asked(call), count) << call;
    EXPECT_GT(Asked("Analytics.SetUserId(" + Service<ServerConnector>().DeviceId()), 0);
}

TEST_F(OutsideServicesTest, AVictoryCountsForAchievementsAndBringsTheRatingPrompt) {
    As<engine::GameServiceStandIn>(Services::Current().Game).SignedIn = true;
    std::string opened;
    // Keeps the address instead of opening it, for the checks at the end.
    engine::Device::Current().OpenUrl = [&](const std::string& url) { opened = url; };
    Start();
    Play("rating-due; open battle; patience 300; until top BattleResults do move best");
    Play("expect gone :BattleResultsViewController/Skip; tap Buttons/Continue; expect top RateUsActivity");
    // The won battle advances one achievement; the three counted in the next line belong to things
    // that have not happened here.
    EXPECT_EQ(Asked("IncrementAchievement(KillMonsters"), 1);
    EXPECT_EQ(Asked("UseBattleItems") + Asked("WinPvpBattles") + Asked("MapUnlocked"), 0);

    // A low rating leads to the offer of feedback by mail, and the rating service is told of a
    // refusal.
    Play("tap Low; tap :SimpleDialog/\"~FEEDBACK\"; expect top Map; wait 0.5");
    EXPECT_EQ(Asked("Rating.Decline"), 1);
    EXPECT_TRUE(opened.starts_with("mailto:feedback@morvik.example")) << opened;
    EXPECT_EQ(Count(opened, "developers"), 1);
}

}  // namespace
}  // namespace morvik
