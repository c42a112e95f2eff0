#include "client/progress/game_progress_manager_core.h"
#include "net/messages/progress_messages.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/operation_rules.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"
#include "tests/client/session/session_test_base.h"
#include "tests/count_allocations.h"

namespace morvik {

// Gives a gem, then does what the test wants.
class ProbeOperation : public OperationOf<OperationType{-1}> {
public:
    OperationResult FirstResult = OperationResult::Ok;
    bool Breaks = false;

    POLYMORPHIC_MODEL(ProbeOperation, Operation)
};
MODEL_MEMBERS(ProbeOperation) = {};

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Type = PendingOperationType;

// One gold for each application makes the balance a count of what was applied. The second
// parameter tells whether the operation has something to show, which decides if it waits for a
// popup.
template <Type TheType, bool ShowsSomething>
class Gift : public PendingOperationOf<TheType, ShowsSomething> {
public:
    using PendingOperationOf<TheType, ShowsSomething>::PendingOperationOf;
    void Apply(GameProgress& state) const override { state.AddGold(1); }
};
using Mail = Gift<Type::IncomingMail, false>;
using RaidResult = Gift<Type::ApplyPvpBattleResult, true>;
using WarResult = Gift<Type::AllianceWarResult, true>;

struct Screens : ProgressScreens {
    bool PauseGameTime() const override { return Paused; }
    int32_t CurrentActivity() const override { return Activity; }
    // There is room for one popup. A further request is dropped while it is taken, so a test can
    // block the popups by filling Popup itself.
    void QueuePendingOperationPopup(std::function<void()> apply) override {
        if (!Popup) Popup = std::move(apply);
    }
    void ShowPopupsIfNeeded() override { Shown.push_back("popups"); }
    void TellToWait() override { Shown.push_back("wait"); }
    void ShowLateOutcome(std::shared_ptr<const PendingOperation> outcome) override {
        Shown.push_back("late " + outcome->Id);
    }
    void ShowPendingOperation(const PendingOperation& first) override {
        Shown.push_back(first.ToString());
        // Showing a result opens another screen, so the activity gets a new number.
        if (first.TriggersUI()) Activity++;
    }

    bool Paused = false;
    int32_t Activity = 1;
    std::function<void()> Popup;
    std::vector<std::string> Shown;
};

// A player who has just been registered.
class GameProgressManagerTest : public SessionTest {
protected:
    static constexpr int64_t StartTime = 800'000'000;

    GameProgressManagerTest() {
        // The rules are shared by the process while the fixture is built for each test, so the
        // probe's rule is added only once.
        static const bool once = [] {
            OperationRules::Instance().Add<ProbeOperation>([](GameProgress& state, const ProbeOperation& probe) {
                // Comes before the throw on purpose: a broken rule then leaves a half-changed
                // state behind.
                state.AddGold(1);
                if (probe.Breaks) throw GameLogicException("broken rule");
                // With FirstResult set to NeedRandom the first run asks for a seed, and the run
                // that has one succeeds.
                return probe.HasRandom() ? OperationResult::Ok : probe.FirstResult;
            });
            return true;
        }();
        static_cast<void>(once);
        StartApp();
        // The manager has to listen before the registration is answered, since that answer brings
        // the state.
        Start(&_screens);
        RegistrationResponse registration = Registration();
        registration.Progress = ServersState();
        Main->Answer(registration);
        Frame();
    }

    void Start(ProgressScreens* screens) {
        ProgressSurroundings surroundings;
        surroundings.Server = _connector.get();
        surroundings.Configuration = _configuration.get();
        surroundings.Preferences = _saved.get();
        surroundings.Screens = screens;
        _manager.Start(std::move(surroundings));
    }

    std::shared_ptr<GameProgress> ServersState() {
        auto state = std::make_shared<GameProgress>(_configuration->LogicConfiguration(), StartTime,
                                                    DeterministicRandom::WithSeed(1));
        // Has to match the active rules, or the log would begin with an update of the
        // configuration.
        state->ConfigId = _configuration->ActiveConfigAndId().ConfigId();
        return state;
    }

    // The connector is updated before the manager, so an answer given before this call takes
    // effect within it. tapped tells the manager whether the player is active.
    void Frame(double seconds = 0.1, bool tapped = true) {
        _clock->Advance(seconds);
        _clock->BeginFrame();
        SampleMonotonicClock();
        _connector->Update();
        _manager.Update(tapped);
    }

    // One result for each operation that was sent; the count must fit.
    void Acknowledge(size_t count) {
        UpdateProgressOkResponse response;
        response.Results.assign(count, AckResponse::Ack());
        Main->Answer(std::move(response));
    }
    void SendState(int32_t version) {
        GetProgressResponse response;
        response.Version = version;
        response.Progress = ServersState();
        response.ServerTime = StartTime;
        Main->Answer(std::move(response));
    }
    void Push(std::vector<std::shared_ptr<PendingOperation>> operations) {
        PendingOperationsNotification notification;
        notification.Operations = std::move(operations);
        Main->Answer(std::move(notification));
    }
    // The server's answer to an operation that needed a seed. It carries the operation again, now
    // with the seed, and the version that the progress had reached with the first attempt.
    static std::shared_ptr<PendingOperation> Continuation(std::string id, std::shared_ptr<Operation> operation,
                                                          int32_t version) {
        operation->RandomSeed = 5;
        auto pending = std::make_shared<ContinueWithRandomPendingOperation>();
        pending->Id = std::move(id);
        pending->Continuation = std::move(operation);
        pending->ProgressVersion = version;
        return pending;
    }

    static std::shared_ptr<DonateOperation> Donation(int32_t gems, int32_t food = 0) {
        auto operation = std::make_shared<DonateOperation>();
        operation->Gems = gems;
        operation->Food = food;
        return operation;
    }
    static std::shared_ptr<ProbeOperation> Probe(OperationResult firstResult, bool breaks = false) {
        auto operation = std::make_shared<ProbeOperation>();
        operation->FirstResult = firstResult;
        operation->Breaks = breaks;
        return operation;
    }
    // Operations stay in this list after sending until they are acknowledged, so it reads like a
    // history as long as a test does not answer.
    std::vector<std::string> Log() const {
        std::vector<std::string> names;
        for (const auto& operation : _manager.GetUnsentOperations()) names.push_back(operation->ToString());
        return names;
    }

    std::unique_ptr<engine::Preferences> _saved = engine::Preferences::InMemory();
    Screens _screens;
    // Last, so that it is destroyed before the preferences and the screens it points to.
    GameProgressManagerCore _manager;
};

TEST_F(GameProgressManagerTest, RecordsTheStoresPriceWithAPurchase) {
    const auto buy = [&](const char* transactionId) {
        _manager.PurchaseProduct("com.zorvane.morvik.goldtier1", transactionId);
        return std::static_pointer_cast<PurchaseProductOperation>(_manager.GetUnsentOperations().back());
    };
    // Without a way to look up prices, the purchase is still logged, only without one.
    EXPECT_FALSE(buy("without a store")->LocalPrice);
    _manager.FindStorePrice = [](const std::string&) { return GameProgressManagerCore::StorePrice{"EUR", 1234.99}; };
    const auto purchase = buy("with one");
    EXPECT_EQ(purchase->CurrencyCode, "EUR");
    EXPECT_EQ(purchase->LocalPrice, "1234.99");
}

TEST_F(GameProgressManagerTest, FiresItsEventsOnceTheOperationIsLogged) {
    std::vector<std::string> heard;
    const auto hear = [&](const GameProgressEvent& event) {
        heard.push_back(std::to_string(_manager.ProgressVersion()) + " " + NameOf(event.Type()));
    };
    const Subscription gold = _manager.OnGoldChanged.Subscribe([&](const auto& event) {
        hear(event);
        // heard already holds the current event, so the size is 1 for the first one only. The
        // check keeps the nested donation from calling itself forever.
        if (heard.size() == 1) _manager.Apply(Donation(3, 3));
    });
    const Subscription food = _manager.OnFoodChanged.Subscribe(hear);
    int answers = 0;
    EXPECT_EQ(_manager.Apply(Donation(2, 2), [&](const auto&) { answers++; }), OperationResult::Ok);
    // The handler's donation runs to its end within the first event. The outer food event
    // therefore comes last, and since the version is read on hearing, it reports 2 as well.
    EXPECT_THAT(heard, ElementsAre("1 GoldChanged", "2 GoldChanged", "2 FoodChanged", "2 FoodChanged"));
    Frame();
    Acknowledge(2);
    Frame();
    // Two operations were acknowledged, but only the outer one had a callback.
    EXPECT_EQ(answers, 1);
    EXPECT_NE(_log.Text.find("Received response for operation: Donate\n"), std::string::npos);
}

TEST_F(GameProgressManagerTest, ContinuesWithTheServersSeed) {
    const ProbeOperation* outcome = nullptr;
    const auto listen = [&](const ProbeOperation& operation) { outcome = &operation; };
    const auto atOnce = Probe(OperationResult::Ok);
    _manager.DoOperationWithContinuation<ProbeOperation>(atOnce, listen);
    // Without a need for a seed the listener gets the very operation that was passed in, before
    // the call returns.
    EXPECT_EQ(outcome, atOnce.get());

    // Only one that needs a seed is waited for.
    outcome = nullptr;
    // A plain failure neither calls the listener nor blocks what follows.
    _manager.DoOperationWithContinuation<ProbeOperation>(Probe(OperationResult::NotEnoughGems), listen);
    EXPECT_EQ(outcome, nullptr);
    EXPECT_TRUE(_manager.CanModifyProgress());

    // A handler goes on to version 4.
    bool nested = false;
    const Subscription gold = _manager.OnGoldChanged.Subscribe([&](const auto&) {
        // The flag is set before Apply, whose own gold event would otherwise donate again.
        if (!std::exchange(nested, true)) _manager.Apply(Donation(1));
    });
    _manager.DoOperationWithContinuation<ProbeOperation>(Probe(OperationResult::NeedRandom), listen);
    EXPECT_EQ(_manager.ProgressVersion(), 4);
    EXPECT_FALSE(_manager.CanModifyProgress());
    _manager.DoOperationWithContinuation<ProbeOperation>(Probe(OperationResult::Ok), listen);
    EXPECT_EQ(_manager.ProgressVersion(), 4);  // refused
    EXPECT_EQ(outcome, nullptr);
    EXPECT_THAT(_screens.Shown, ElementsAre("wait"));

    // An occupied popup keeps the other two continuations pending.
    _screens.Popup = [] {};  // the others wait for their turn
    const auto own = Probe(OperationResult::Ok);
    // The attempt was version 3, and the handler's donation made it 4. "1" has the right type but
    // version 2, "2" has version 3 but another type; only "3" fits in both and reaches the
    // listener.
    Push({Continuation("1", Probe(OperationResult::Ok), 2), Continuation("2", Donation(1), 3),
          Continuation("3", own, 3)});
    Frame(1);
    EXPECT_EQ(outcome, own.get());
    EXPECT_TRUE(_manager.CanModifyProgress());
    EXPECT_EQ(Log().back(), "ApplyPendingOperations(3)");
    EXPECT_TRUE(_manager.HasPendingOperationsOfType(Type::ContinueWithRandom));
}

// It is taken over at once, so that the next can ask, but only the screens know where to show it.
TEST_F(GameProgressManagerTest, AnOutcomeFindsItsScreenLeft) {
    const auto ask = [&](int32_t left) {
        _manager.DoOperationWithContinuation<ProbeOperation>(Probe(OperationResult::NeedRandom),
                                                             [&](const auto&) { _screens.Shown.push_back("own"); });
        // First the screen that asked is left, then another one. Leaving does not end the wait; it
        // only decides whether the outcome goes to ShowLateOutcome or to the listener.
        _manager.OnScreenLeft(left);
        EXPECT_FALSE(_manager.CanModifyProgress());
        Push({Continuation(std::to_string(left), Probe(OperationResult::Ok), _manager.ProgressVersion())});
        Frame(1);
        EXPECT_TRUE(_manager.CanModifyProgress());
    };
    ask(_screens.Activity);
    ask(_screens.Activity + 1);
    EXPECT_THAT(_screens.Shown, ElementsAre("late 1", "own"));
}

// Two season's claims under way at once would each open the chests of the later one.
TEST_F(GameProgressManagerTest, WhatWasAskedBeforeARestartGoesFirst) {
    const auto ask = [&] {
        _manager.DoOperationWithContinuation<ProbeOperation>(Probe(OperationResult::NeedRandom), {});
    };
    ask();
    const int32_t version = _manager.ProgressVersion();
    // The refresh forgets the wait but not the version that was asked for.
    _manager.TriggerFullRefresh();
    EXPECT_TRUE(_manager.CanModifyProgress());
    Push({Continuation("1", Probe(OperationResult::Ok), version)});
    // Without a tap the outcome is received but stays pending.
    Frame(1, false);  // the player has not done anything yet

    // This call applies the outcome that is still open and tells the player to wait. It is not
    // carried out itself, so the log gains no second probe.
    ask();
    EXPECT_THAT(Log(), ElementsAre(testing::_, "ApplyPendingOperations(1)"));
    EXPECT_THAT(_screens.Shown, ElementsAre("late 1", "wait"));
    // No earlier request has version 0, so this one does not hold up the next call, which gets
    // through and waits for its seed.
    Push({Continuation("2", Probe(OperationResult::Ok), 0)});  // a gift: nobody has asked for it
    Frame(1, false);
    ask();
    EXPECT_FALSE(_manager.CanModifyProgress());
}

TEST_F(GameProgressManagerTest, NothingIsAwaitedInANewState) {
    Frame();
    _manager.DoOperationWithContinuation<ProbeOperation>(Probe(OperationResult::NeedRandom), {});
    Frame();
    UpdateProgressConflictResponse conflict;
    // The new state replaces the one in which the seed was awaited, so the wait must end with it,
    // or the player could never act again.
    conflict.Reason = UpdateProgressReason::FastForward;
    conflict.Version = 1;
    conflict.Progress = ServersState();
    conflict.ServerTime = StartTime;
    Main->Answer(std::move(conflict));
    Frame();
    EXPECT_TRUE(_manager.CanModifyProgress());
}

// Nobody may go on with what a broken rule has left, and the server must not see it.
TEST_F(GameProgressManagerTest, ABrokenRuleLeadsToTheServersState) {
    _manager.Apply(Donation(1));
    EXPECT_THROW(_manager.Apply(Probe(OperationResult::Ok, true)), GameLogicException);
    EXPECT_FALSE(_manager.HasValidGameProgress());
    // Until another state arrives, every change is refused with a different exception than the
    // broken rule's own.
    EXPECT_THROW(_manager.Apply(Donation(2)), InvalidOperationException);
    // The broken operation is not logged, so the server never computes it.
    EXPECT_THAT(Log(), ElementsAre("Donate"));
    Frame();
    // The log has to be settled first; only then does the manager ask for the state.
    Acknowledge(1);
    Frame();
    EXPECT_EQ(Main->LastFrame(), "GetProgressRequest");
    SendState(1);
    Frame();
    // Read anew, because the server's state has its own balance.
    const int32_t gems = _manager.CurrentProgress().Gold;
    _manager.Apply(Donation(2));
    EXPECT_EQ(_manager.CurrentProgress().Gold, gems + 2);

    // Its answer to the log may be that state, whatever reason it gives.
    EXPECT_THROW(_manager.Apply(Probe(OperationResult::Ok, true)), GameLogicException);
    // Sends the donation that is still in the log. The answer below brings a state with it, which
    // ends the invalid phase without a separate request.
    Frame();
    UpdateProgressConflictResponse state;
    state.Version = 2;
    state.Progress = ServersState();
    state.ServerTime = StartTime;
    Main->Answer(std::move(state));
    Frame();
    EXPECT_NO_THROW(_manager.Apply(Donation(2)));
}

TEST_F(GameProgressManagerTest, TakesOverWhatTheServerHasChanged) {
    std::vector<std::string> applied;
    const Subscription event = _manager.PendingOperationApplied.Subscribe(
        [&](const PendingOperation& pending) { applied.push_back(pending.Id); });
    Push({std::make_shared<RaidResult>("1"), std::make_shared<Mail>("2"), std::make_shared<WarResult>("3"),
          std::make_shared<Mail>("4"), std::make_shared<RaidResult>("5")});
    // Six seconds would be enough for a popup, but nobody has tapped.
    Frame(6, false);
    EXPECT_FALSE(_screens.Popup);  // the player is away
    Frame(1);
    ASSERT_TRUE(_screens.Popup);
    EXPECT_THAT(applied, IsEmpty());
    // The popup is emptied before it runs, which leaves room for the next. It applies the raid
    // results 1 and 5 together: operations of the first one's type are taken along, even from
    // behind others.
    std::exchange(_screens.Popup, {})();
    EXPECT_THAT(Log(), ElementsAre("ApplyPendingOperations(1, 5)"));
    // Mail has nothing to show, so 2 and 4 are applied without a popup and overtake the war result
    // 3.
    Frame(1);
    EXPECT_THAT(Log(), ElementsAre("ApplyPendingOperations(1, 5)", "ApplyPendingOperations(2, 4)"));
    EXPECT_THAT(applied, ElementsAre("1", "5", "2", "4"));
    EXPECT_THAT(_screens.Shown, ElementsAre("1=ApplyPvpBattleResult", "2=IncomingMail", "popups"));

    // The server sends again what it does not know to be applied, and what is waiting here.
    Push({std::make_shared<Mail>("4"), std::make_shared<WarResult>("3")});
    Frame(1);
    std::exchange(_screens.Popup, {})();
    EXPECT_EQ(Log().back(), "ApplyPendingOperations(3)");
    EXPECT_FALSE(_manager.HasPendingOperations());

    std::vector<std::shared_ptr<PendingOperation>> mails;
    for (int i = 0; i < 300; i++) mails.push_back(std::make_shared<Mail>("m" + std::to_string(i)));
    Push(mails);
    const int32_t gems = _manager.CurrentProgress().Gold;
    Frame(1);
    // One go takes at most 256 operations; the other 44 of the 300 remain for the next.
    EXPECT_EQ(_manager.CurrentProgress().Gold, gems + 256);
    EXPECT_EQ(_manager.ApplyMatchingPendingOperations([](const auto&) { return true; }).size(), 44u);
    EXPECT_THAT(_manager.ApplyMatchingPendingOperations([](const auto&) { return true; }), IsEmpty());
}

TEST_F(GameProgressManagerTest, DropsAloneWhatCannotBeApplied) {
    class BrokenMail : public Mail {
        using Mail::Mail;
        void Apply(GameProgress& state) const override {
            // A change made before the failure has to be undone; if it stayed, the balance below
            // would be 100 too high.
            state.AddGold(100);
            throw GameLogicException("broken rule");
        }
    };
    _manager.Apply(Donation(1));
    const int32_t gems = _manager.CurrentProgress().Gold;
    Push({std::make_shared<Mail>("1"), std::make_shared<BrokenMail>("2"), std::make_shared<Mail>("3")});
    // Short enough that the operations are received but not yet applied by the update itself.
    Frame();
    EXPECT_EQ(_manager.ApplyMatchingPendingOperations([](const auto&) { return true; }).size(), 2u);
    EXPECT_EQ(_manager.CurrentProgress().Gold, gems + 2);

    Push({std::make_shared<BrokenMail>("4")});
    Frame();
    // Nothing was applied, yet the log names 4, so that the server lets go of it too.
    EXPECT_THAT(_manager.ApplyMatchingPendingOperations([](const auto&) { return true; }), IsEmpty());
    EXPECT_EQ(_manager.CurrentProgress().Gold, gems + 2);
    EXPECT_TRUE(_manager.CanModifyProgress());
    // The server drops the same.
    EXPECT_THAT(Log(), ElementsAre("Donate", "ApplyPendingOperations(1, 2, 3)", "ApplyPendingOperations(4)"));

    // One that others have built does not, and hears only of what could be applied.
    bool& isHouse = std::const_pointer_cast<LogicConfiguration>(_manager.CurrentProgress().Config)->HouseRules;
    const bool before = std::exchange(isHouse, false);
    Push({std::make_shared<Mail>("5"), std::make_shared<BrokenMail>("6")});
    Frame();
    EXPECT_EQ(_manager.ApplyMatchingPendingOperations([](const auto&) { return true; }).size(), 1u);
    Push({std::make_shared<BrokenMail>("7")});
    Frame();
    EXPECT_THAT(_manager.ApplyMatchingPendingOperations([](const auto&) { return true; }), IsEmpty());
    // 7 could not be applied and is not logged at all, and 6 is left out beside 5. That makes one
    // entry more than before.
    EXPECT_EQ(Log().size(), 4u);
    EXPECT_EQ(Log().back(), "ApplyPendingOperations(5)");
    isHouse = before;
}

// The server sends the whole list again after a login and with every state.
TEST_F(GameProgressManagerTest, ForgetsPendingOperationsThatComeAgain) {
    const auto fill = [&] {
        Push({std::make_shared<WarResult>("1")});
        // Brings the operation in without letting time pass, so it is not applied yet.
        Frame(0);
        ASSERT_TRUE(_manager.HasPendingOperations());
    };
    fill();
    _manager.TriggerFullRefresh();
    Frame(0);
    // An empty acknowledgement confirms the state the client already has, and the waiting
    // operations stay with it.
    Acknowledge(0);
    Frame(0);
    EXPECT_TRUE(_manager.HasPendingOperations());  // the same state

    // Makes the manager ask for the whole state. That state comes with its own list, so the old
    // one has to go.
    _manager.Confuse();
    Frame(0);
    SendState(0);
    Frame(0);
    EXPECT_FALSE(_manager.HasPendingOperations());
    fill();
    // A lost connection clears the list as well, since the next login sends it again.
    Main->Fail();
    Frame(0);
    EXPECT_FALSE(_manager.HasPendingOperations());
}

TEST_F(GameProgressManagerTest, FollowsTheServersClock) {
    int ticks = 0;
    const Subscription tick = _manager.OnTick.Subscribe([&] { ticks++; });
    const auto time = [&] { return _manager.CurrentProgress().Time - StartTime; };
    const int64_t start = time();
    // 40 frames of a tenth of a second are four seconds, with one tick for each full second.
    for (int i = 0; i < 40; i++) Frame(0.1);
    EXPECT_EQ(time(), start + 4);
    EXPECT_EQ(ticks, 4);

    _screens.Paused = true;
    Frame(10);
    EXPECT_EQ(ticks, 4);
    _screens.Paused = false;
    // No time passes in this frame. The ten paused seconds are made up in a single tick, from 4 to
    // 14.
    Frame(0);
    EXPECT_EQ(ticks, 5);
    EXPECT_EQ(time(), start + 14);

    // The server's clock may lie up to 30 seconds behind the state. At 31 the state becomes
    // invalid and a new one is needed, but its time is never turned back.
    GameTime::UpdateClientServerTimeDiff(StartTime + time() - 30, false);
    Frame(0);
    EXPECT_TRUE(_manager.HasValidGameProgress());
    GameTime::UpdateClientServerTimeDiff(StartTime + time() - 31, false);
    Frame(0);
    EXPECT_FALSE(_manager.HasValidGameProgress());
    EXPECT_EQ(time(), start + 14);
    EXPECT_NE(_log.Text.find("ServerTime is way too much in the past (-31), resyncing"), std::string::npos);
}

// The server computes an operation with the rules that the log has named before it.
TEST_F(GameProgressManagerTest, NamesNewRulesBeforeTheyCount) {
    // The contents stay the same. The new hash alone makes these other rules, which is enough to
    // need an entry in the log.
    const auto push = [&](int32_t hash) {
        ClientConfigAndId update;
        update.SetPart(ConfigPartId::shop, _configuration->ActiveConfigAndId().ShopConfig);
        update.SetPartHash(ConfigPartId::shop, hash);
        _configuration->UpdatePendingConfigurations(update, 0, true);
    };
    _screens.Paused = true;
    push(77);
    // No frame has run since the push: Apply itself notices the new rules and logs them ahead of
    // the donation.
    _manager.Apply(Donation(1));
    EXPECT_THAT(Log(), ElementsAre("ConfigUpdated", "Donate"));
    EXPECT_EQ(_manager.CurrentProgress().Config, _configuration->LogicConfiguration());

    bool battle = true;
    _configuration->RulesInUse = [&] { return battle; };
    _screens.Paused = false;
    push(78);
    // The battle still uses the old rules, so nothing is logged, but the manager already reports
    // that it is not ready.
    Frame();
    EXPECT_EQ(Log().size(), 2u);
    EXPECT_FALSE(_manager.IsConfigAndProgressReady());
    battle = false;
    Frame();
    EXPECT_EQ(Log().back(), "ConfigUpdated");
    EXPECT_EQ(_manager.CurrentProgress().ConfigId, _configuration->ActiveConfigAndId().ConfigId());
    EXPECT_TRUE(_manager.IsConfigAndProgressReady());
    // The change of rules is named once, not in each frame.
    Frame();
    EXPECT_EQ(Log().size(), 3u);
}

TEST_F(GameProgressManagerTest, CalifornianPlayersDecideAboutTheirData) {
    struct Case {
        bool Forced, Enabled, InCalifornia, Declined, Limited;
    };
    // Forcing limits the data use whatever the other values are. Otherwise the law must be
    // enabled, the player must be in California and must have declined; the last three cases each
    // lack one of these.
    const Case cases[] = {
        {true, false, false, false, true}, {false, true, true, true, true},   {false, false, true, true, false},
        {false, true, false, true, false}, {false, true, true, false, false},
    };
    int32_t hash = 100, changes = 0;
    const Subscription changed = _manager.OnDataSharingSettingsChanged.Subscribe([&] { changes++; });
    for (const Case& test : cases) {
        // Each changed node is put back into its parent afterwards, legal into logic and logic
        // into the part, or the change would be lost.
        JsonNode other = _configuration->ActiveConfigAndId().OtherConfig, logic = other.GetField("logic");
        JsonNode legal = logic.GetField("legal");
        legal.SetField("debugForceCaliforniaConsumerPrivacyActForAllUsers", JsonNode(test.Forced));
        legal.SetField("californiaConsumerPrivacyActEnabled", JsonNode(test.Enabled));
        logic.SetField("legal", legal);
        other.SetField("logic", logic);
        ClientConfigAndId update;
        update.SetPart(ConfigPartId::other, other);
        // A new number for each case, so that none is taken for rules already known.
        update.SetPartHash(ConfigPartId::other, hash++);
        _configuration->UpdatePendingConfigurations(update, 0, true);

        // Where the player is comes with the login answer, so every case needs a new login.
        Main->Fail();
        Frame();
        Frame();
        LoginResponse login;
        login.ServerTime = StartTime;
        login.ConnectionBasedConfig.UnderCaliforniaConsumerPrivacyAct = test.InCalifornia;
        Main->Answer(login);
        Frame();
        _manager.UpdateSaleOfPersonalInformation(test.Declined);
        EXPECT_EQ(_manager.IsDataUsageLimitedForCalifornia(), test.Limited) << "case " << changes;
    }
    // One event for each case, also where the decision is the same as in the case before.
    EXPECT_EQ(changes, 5);
}

TEST_F(GameProgressManagerTest, AFrameWithNothingToDoAllocatesNothing) {
    // Settles what is still open from the start, so that the count covers idle updates alone.
    Frame(0);
    const int64_t before = Allocations;
    // Calls the manager directly, because the clock must stand still and the connector's own work
    // should not be counted.
    for (int i = 0; i < 10; i++) _manager.Update(true);
    EXPECT_EQ(Allocations, before);
}

}  // namespace
}  // namespace morvik
