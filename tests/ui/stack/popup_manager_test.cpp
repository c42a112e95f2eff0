/*
 * Checks in what order, when and whether queued popups come out of a PopupManager. The fixture
 * itself plays the manager's surroundings, and a manual clock lets the tests move time on with
 * Wait. Queue offers popups that add their name to a string when shown, and ShowAll empties the
 * queue and returns the names in the order they came. A popup that was refused or is still held
 * back shows up as a missing name.
 */
#include "ui/stack/popups/popup_manager.h"

#include <gtest/gtest.h>

#include "client/services/user_settings.h"
#include "core/support/clock.h"
#include "core/time/game_time.h"
#include "core/time/real_timer.h"
#include "engine/device/preferences.h"
#include "rules/configuration/client_config.h"

namespace morvik {
namespace {

class PopupManagerTest : public testing::Test, public PopupSurroundings {
protected:
    using enum PopupType;

    PopupManagerTest() {
        Clock::Use(_clock);
        SampleMonotonicClock();
        GameTime::Reset();
        GameTime::UpdateClientServerTimeDiff(800'000'000, false);
        engine::Preferences::Use(engine::Preferences::InMemory());
        UserSettings::Unload();
        // Built last, so that the manager starts with the manual clock, the server time and the
        // in-memory preferences in place; the optional is what lets its construction wait this
        // long.
        _popups.emplace(*this);
    }
    ~PopupManagerTest() override {
        UserSettings::Unload();
        engine::Preferences::Use(nullptr);
        GameTime::Reset();
        Clock::Use(nullptr);
    }

    bool ArePopupsAllowed() const override { return true; }
    bool TriggersPopups() const override { return _triggers; }
    int32_t CurrentXpLevel() const override { return _level; }
    const PopupOverrideConfiguration* FindOverride(PopupType type) const override {
        return _override && _override->Type == type ? &*_override : nullptr;
    }
    void ShowPopupsIfNeeded() override { _askedAtOnce++; }

    void Queue(PopupType type, std::string name, int64_t firstVisibleAt = 0, std::string event = "") {
        _popups->TryEnqueue(
            type, [this, name] { _shown += name; }, firstVisibleAt, std::move(event));
    }
    std::string ShowAll() {
        while (const auto show = _popups->TryDequeue()) show();
        return std::exchange(_shown, "");
    }
    void Wait(double seconds) {
        _clock->Advance(seconds);
        SampleMonotonicClock();
    }

    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();
    std::optional<PopupManager> _popups;
    std::optional<PopupOverrideConfiguration> _override;
    std::string _shown;
    bool _triggers = true;
    int32_t _level = 10, _askedAtOnce = 0;
};

TEST_F(PopupManagerTest, ComeOutByPriorityAndThenInTheirOrderEvenInTheQueuesFirstMoment) {
    Queue(SeasonalEventActive, "c");
    Queue(LegendsEventActive, "d");
    Queue(CalendarOffer, "b");
    EXPECT_EQ(_askedAtOnce, 0);
    Queue(InstantPopup, "a");
    EXPECT_EQ(_askedAtOnce, 1);
    // This one is refused rather than kept for later: after 31 seconds only "e" comes out.
    Queue(PleaseLinkYourAccount, "too early");
    EXPECT_EQ(ShowAll(), "abcd");
    Wait(31);
    Queue(PleaseLinkYourAccount, "e");
    EXPECT_EQ(ShowAll(), "e");
}

TEST_F(PopupManagerTest, WaitForTheShopTheScreenAndTheEndOfBlocking) {
    _popups->CanProcessPurchases = [] { return false; };
    _triggers = false;
    Queue(CalendarOffer, "offer");
    Queue(PendingOperationUI, "news");
    Queue(InstantPopup, "instant");
    // The instant popup needs neither the trigger nor the shop; the other two stay queued until
    // what they lack arrives.
    EXPECT_EQ(ShowAll(), "instant");
    _triggers = true;
    EXPECT_EQ(ShowAll(), "news");
    _popups->CanProcessPurchases = [] { return true; };
    _popups->BlockPopups();
    EXPECT_EQ(ShowAll(), "");
    _popups->RestoreDefaultBehaviour();
    EXPECT_EQ(ShowAll(), "offer");
}

TEST_F(PopupManagerTest, ACooldownLetsThroughOnlyAnotherEventSomethingNewOnceAndWhatIsForced) {
    Queue(MajorEventActive, "a", 0, "heist");
    Queue(MajorEventActive, "-", 0, "heist");
    Queue(MajorEventActive, "b", 0, "zombie");
    Queue(VipAdvert, "c");
    EXPECT_EQ(ShowAll(), "abc");

    Wait(100);
    Queue(VipAdvert, "-");
    // The advert was shown at about 800'000'000 and it is now 100 seconds later, so 800'000'050
    // marks something new since then and passes the cooldown. The next one is refused, though it
    // is marked later still.
    Queue(VipAdvert, "new", 800'000'050);
    Queue(VipAdvert, "-", 800'000'060);
    EXPECT_EQ(ShowAll(), "new");

    _popups->ForcePopupOfType(VipAdvert);
    Queue(InstantPopup, "other");
    Queue(VipAdvert, "forced");
    EXPECT_EQ(ShowAll(), "forced");
    EXPECT_TRUE(_popups->HasPopupTypeInQueue(InstantPopup));
}

TEST_F(PopupManagerTest, EqualCooldownsEndTogether) {
    Queue(CalendarOffer, "a");
    ShowAll();
    Wait(100);
    Queue(SpecialDayOffer, "b");
    EXPECT_EQ(ShowAll(), "b");
    // 100 + 14300 is 14400 seconds after the calendar offer, the last moment of the cooldown the
    // two share. The special offer's own showing was only 14300 seconds ago.
    Wait(14300);
    EXPECT_TRUE(_popups->IsOnCooldown(SpecialDayOffer));
    Wait(1);
    EXPECT_FALSE(_popups->IsOnCooldown(SpecialDayOffer));

    // And none begins before, however often they meet.
    for (const char* shown : {"ab", "ab", "ab"}) {
        Queue(CalendarOffer, "a");
        Queue(SpecialDayOffer, "b");
        EXPECT_EQ(ShowAll(), shown);
        Wait(PopupManager::DefaultCooldown - 10);
        Queue(SpecialDayOffer, "too early");
        EXPECT_EQ(ShowAll(), "");
        Wait(11);
    }
}

TEST_F(PopupManagerTest, ThoseWithADelayAreSpreadOverTheVisit) {
    _override = PopupOverrideConfiguration{.Type = VipAdvert, .Priority = 50, .DelayOnStartupSeconds = 60};
    Wait(3600);
    Queue(PleaseLinkYourAccount, "b");
    Queue(VipAdvert, "a");
    Queue(RaidSeason, "won");
    // Both delays are long over after an hour, yet only one of the two delayed popups comes out
    // now; the other has to keep its distance from it.
    EXPECT_EQ(ShowAll(), "wona");
    Wait(120);
    EXPECT_EQ(ShowAll(), "b");

    Wait(3600);
    // Clear starts the visit anew, so the hour waited no longer counts towards the 60 seconds.
    _popups->Clear();  // back after some days
    Queue(VipAdvert, "too early");
    EXPECT_EQ(ShowAll(), "");
}

TEST_F(PopupManagerTest, ANewSessionStillTellsWhatThePlayerHasGot) {
    Queue(CalendarOffer, "offer");
    Queue(JoinAllianceRewards, "c");
    Queue(AfterPurchaseInfo, "b");
    Queue(InstantPopup, "a");
    _popups->Clear();
    EXPECT_EQ(ShowAll(), "abc");
}

TEST_F(PopupManagerTest, AnOverrideMayCountLevels) {
    _override = PopupOverrideConfiguration{.Type = VipAdvert, .CooldownXpLevels = 2};
    for (const auto& [level, shown] : {std::pair(10, "x"), {11, ""}, {12, "x"}}) {
        // The clock stands still here, so levels alone decide: 11 is one above the level of the
        // last showing and 12 is two.
        _level = level;
        Queue(VipAdvert, "x");
        EXPECT_EQ(ShowAll(), shown) << level;
    }
}

}  // namespace
}  // namespace morvik
