/*
 * Plays a random game against an in-process server while connection, app and server keep failing,
 * then checks that what the client had for certain was applied once and in order. Adventure gives
 * every operation it plays a rising mark. Play runs frames of misfortune, clock, network and app
 * until enough marks are used, then lets both sides settle undisturbed. Check compares the ledger
 * gathered from the server's player file with the certain marks, and the client's state with the
 * server's. The choices of an Adventure come from one seeded generator.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/files.h"
#include "rules/state/operation_rules.h"
#include "rules/state/root_operations.h"
#include "tests/client/progress/app_without_screens.h"
#include "tests/client/progress/installed_configuration.h"
#include "tests/engine/temporary_folder.h"

namespace morvik {

// Costs a gem and, once the server has given a seed, wins trophies.
class DrawTrophiesOperation : public OperationOf<OperationType{-2}> {
public:
    int32_t Mark = 0;
    int32_t Won = 0;

    POLYMORPHIC_MODEL(DrawTrophiesOperation, Operation)
};
// Won is not listed: Draw works it out from the server's seed.
MODEL_MEMBERS(DrawTrophiesOperation) = {MEMBER(Mark)};

namespace {

// Runs in two passes. Without a seed it takes the gem and asks for one; with the seed it only adds
// the trophies, so the gem is not charged twice. Won is at least 1, which lets the callback in
// PlayOne tell a finished draw from an empty one.
OperationResult Draw(GameProgress& state, DrawTrophiesOperation& operation) {
    if (!operation.HasRandom()) {
        state.AddGold(-1);
        return OperationResult::NeedRandom;
    }
    operation.Won = operation.GetServerRandom().NextInt(1, 1000);
    state.SeenTrophies += operation.Won;
    return OperationResult::Ok;
}

// Every operation of the player has a number of its own; 0 for what the client adds by itself.
int32_t MarkOf(const JsonNode& operation) {
    // A draw carries its number as mark, a donation as its gems, and accepted terms as their
    // version.
    for (const char* key : {"mark", "gems", "version"}) {
        if (const JsonNode* mark = operation.FindField(key)) return static_cast<int32_t>(mark->Long());
    }
    return 0;
}

// A player on a device that crashes, with a network that breaks and a server that is restarted.
class Adventure {
public:
    explicit Adventure(int32_t seed) : _random(DeterministicRandom::WithSeed(seed)) {
        Clock::Use(_clock);
        GameTime::Reset();
        StartServer();
        StartApp();
    }
    // The app goes first, while the network and the clock that it runs on are still there.
    ~Adventure() {
        _app.reset();
        _network.StopServer();
        Clock::Use(nullptr);
    }

    void Play(int32_t operations) {
        _network.Delay = [this] { return Upto(400); };
        // The last frame may play two operations, so 299 can become 301. An ASSERT in ReadLedger
        // leaves only that method, hence the look at HasFailure here.
        for (int frames = 0; _lastMark < operations && !testing::Test::HasFailure(); frames++) {
            // The server drops older operations from its list, so the ledger has to be read before
            // a gap can form.
            if (frames % 20 == 0) ReadLedger();
            Misfortune();
            Step();
            for (int32_t count = _app->Playing ? Upto(2) : 0; count > 0; count--) PlayOne();
        }
        // From here nothing breaks and nothing new is played; a server that is down must come back
        // or the log could never empty.
        _network.Delay = [] { return 0; };
        if (!_server) StartServer();
        for (int frames = 0; !Settled(); frames++) {
            ASSERT_LT(frames, 2000) << "The two sides do not come together";
            Step();
        }
    }

    void Check() {
        ReadLedger();
        std::vector<int32_t> marks;
        // Expected gems are the initial amount, the gifts and the donations, less one for each
        // draw: a donation of 5 and a draw with mark 6 add 5 - 1 = 4.
        int32_t gems = _installed.Default.OtherConfig.GetField("logic").GetField("initialGemAmount").Long() + _gifts;
        for (const JsonNode& operation : _ledger) {
            if (const int32_t mark = MarkOf(operation)) marks.push_back(mark);
            gems += static_cast<int32_t>(operation.GetField("gems").Long()) - (operation.FindField("mark") != nullptr);
        }
        // Strictly rising marks rule out repeats and changes of order. Gaps are allowed, as a
        // crash may take an operation that was not yet certain. The order is also what
        // set_difference needs.
        for (size_t i = 1; i < marks.size(); i++) EXPECT_LT(marks[i - 1], marks[i]) << "repeated or moved";
        std::vector<int32_t> lost;
        std::set_difference(_certain.begin(), _certain.end(), marks.begin(), marks.end(), std::back_inserter(lost));
        EXPECT_THAT(lost, testing::IsEmpty());

        const GameProgress& state = _app->Progress.CurrentProgress();
        EXPECT_EQ(state.Gold, gems);
        // Both states take the same way through JSON and are brought to the client's time, so that
        // a difference in time alone does not count.
        const auto now = [&](const JsonNode& json) {
            const auto copy = JsonHandler::Read<std::shared_ptr<GameProgress>>(json);
            copy->Init(state.Config, false);
            copy->CatchUp(state.Time);
            return JsonHandler::Write(*copy);
        };
        EXPECT_EQ(ToJsonText(now(JsonHandler::Write(state))), ToJsonText(now(Player()->Progress)));
    }

private:
    // The limit is included: Upto(99) has 100 outcomes, and Chance(10) is true for 0 to 9.
    int32_t Upto(int32_t limit) { return _random.NextInt(0, limit); }
    bool Chance(int32_t percent) { return Upto(99) < percent; }

    // The players stay in their folder, so a new server finds them again. The network holds a
    // plain pointer into the optional and needs it anew after each start.
    void StartServer() {
        _server.emplace(GameServerSettings{.PlayersFolder = _folder / "players",
                                           .ConfigurationFolder = "assets/rules",
                                           .Now = [this] { return 800'000'000 + _clock->MonotonicMillis() / 1000; },
                                           .TakesStates = true,
                                           .ForDevelopers = true});
        _network.Server = &*_server;
    }
    // The old app must be reset before a restart; the assignment alone would build the new one
    // while the old one still lives.
    void StartApp() {
        GameTime::Reset();
        _app = std::make_unique<AppWithoutScreens>(_installed, _folder / "progress", _network);
    }

    void Step() {
        _clock->Advance(Upto(300) / 1000.0);
        _clock->BeginFrame();
        SampleMonotonicClock();
        _network.Update();
        _app->Frame();
        EXPECT_THAT(_app->Surprises, testing::IsEmpty());
    }

    // The mark is used up whatever is played. A draw that is not possible now becomes a donation
    // with the same mark, and a donation is certain once it is answered.
    void PlayOne() {
        GameProgressManagerCore& progress = _app->Progress;
        const int32_t mark = ++_lastMark;
        const int32_t kind = Upto(3);
        if (kind == 0) return progress.AcceptTermsOfService(mark);
        if (kind == 1 && progress.CanModifyProgress()) {
            auto draw = std::make_shared<DrawTrophiesOperation>();
            draw->Mark = mark;
            return progress.DoOperationWithContinuation<DrawTrophiesOperation>(draw, [mark](const auto& outcome) {
                EXPECT_EQ(outcome.Mark, mark);
                EXPECT_GT(outcome.Won, 0);
            });
        }
        auto donation = std::make_shared<DonateOperation>();
        donation->Gems = mark;
        progress.Apply(donation, [this, mark](const auto&) { _certain.insert(mark); });
    }

    // One roll of 300 per frame: below 12 cuts the connection, 12 to 15 stop the server, 16 to 23
    // save, and so on; from 47 up nothing happens. A stopped server returns with a chance of ten
    // percent per frame.
    void Misfortune() {
        if (!_server && Chance(10)) StartServer();
        const Outage outage = {static_cast<size_t>(Upto(2)), static_cast<size_t>(Upto(2)), Upto(3000)};
        const int32_t event = Upto(299);
        if (event < 12) {
            _network.Cut(outage);
        } else if (event < 16) {
            _network.StopServer(outage);
            _server.reset();
        } else if (event < 24) {
            Save();
        } else if (event < 30) {
            _app.reset();
            StartApp();
        } else if (event < 34) {
            DieWhileSaving();
        } else if (event < 37) {
            _app->Progress.Confuse();
        } else if (event < 40) {
            _clock->Advance(Upto(20'000));
        } else if (event < 45 && _server && _app->Playing) {
            const int32_t gems = 1000 * Upto(9);
            const int64_t gifts = Player()->NextPendingId;
            _server->Command("donate gems " + std::to_string(gems));
            // A gift counts only if the command really queued something for the player.
            if (Player()->NextPendingId > gifts) _gifts += gems;
        } else if (event < 47 && _server) {
            _server->Command("config other.logic.pveEnergy.productionIntervalSeconds " + std::to_string(60 + Upto(60)));
        }
    }

    // Once the save is complete, no later crash may lose what is still in the log.
    void Save() {
        _app->Progress.PersistState();
        for (const auto& operation : _app->Progress.GetUnsentOperations()) {
            if (const int32_t mark = MarkOf(JsonHandler::Write(*operation))) _certain.insert(mark);
        }
    }
    // A line that was begun is torn; a file that is replaced is the old or the new one.
    void DieWhileSaving() {
        const std::string path = _folder / "progress";
        const std::string before = ReadFile(path).value_or("");
        _app->Progress.PersistState();
        const std::string after = ReadFile(path).value_or("");
        _app.reset();
        // An appended file is cut somewhere in its new part: 100 bytes grown to 140 keep 100 to
        // 140. Without an earlier file the cut may fall anywhere.
        if (after.starts_with(before)) {
            WriteFile(path, after.substr(0, before.size() + Upto(static_cast<int32_t>(after.size() - before.size()))));
        } else if (Chance(50)) {
            WriteFile(path, before);
        }
        StartApp();
    }

    // As the server has it on its disk.
    std::shared_ptr<ServerPlayer> Player() const {
        return PlayerStore(_folder / "players").Find(engine::ProtectedStorage::Get("DeviceId").value_or(""));
    }

    // What the server has applied from the beginning. It keeps only the latest; none of them may ever change.
    void ReadLedger() {
        const auto player = Player();
        if (!player) return;
        const size_t first = static_cast<size_t>(player->Version) - player->Recent.size();
        ASSERT_LE(first, _ledger.size());
        ASSERT_GE(static_cast<size_t>(player->Version), _ledger.size());
        for (size_t i = 0; i < player->Recent.size(); i++) {
            const JsonNode& operation = player->Recent[i].Operation;
            if (first + i == _ledger.size()) _ledger.push_back(operation);
            ASSERT_EQ(ToJsonText(_ledger[first + i]), ToJsonText(operation));
        }
    }

    bool Settled() const {
        const GameProgressManagerCore& progress = _app->Progress;
        return _app->Playing && progress.IsConfigAndProgressReady() && progress.CanModifyProgress() &&
               progress.GetUnsentOperations().empty() && !progress.HasPendingOperations() &&
               Player()->PendingOperations.empty();
    }

    DeterministicRandom _random;
    engine::TemporaryFolder _folder;
    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();
    InstalledConfiguration _installed{_folder / "client"};
    std::optional<GameServer> _server;
    InProcessNetwork _network;
    std::unique_ptr<AppWithoutScreens> _app;

    int32_t _lastMark = 0;
    int32_t _gifts = 0;          // gems that the server has given by itself
    std::set<int32_t> _certain;  // operations that were acknowledged or saved
    // Entry i is the operation that led from version i to i + 1.
    std::vector<JsonNode> _ledger;
};

class NoOperationLostTest : public testing::TestWithParam<int32_t> {
protected:
    // Client and server run in this process and share these rules, so one registration before the
    // first test serves both.
    static void SetUpTestSuite() {
        OperationRules::Instance().Add<DrawTrophiesOperation>(
            [](GameProgress& state, auto& operation) { return Draw(state, operation); });
    }
};

// Check needs two settled sides, which Play does not leave behind after a failure. The range
// excludes its end, so the seeds are 1 to 50.
TEST_P(NoOperationLostTest, WhateverBreaks) {
    Adventure adventure(GetParam());
    adventure.Play(300);
    if (!HasFailure()) adventure.Check();
}
// One test for each, so that the processes share them.
INSTANTIATE_TEST_SUITE_P(Seeds, NoOperationLostTest, testing::Range(1, 51));

}  // namespace
}  // namespace morvik
