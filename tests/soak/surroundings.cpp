#include <openssl/rand.h>

#include "core/support/errors.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapons_state.h"
#include "tests/soak/tireless_player.h"

// The tireless player's app, server and line, and what becomes of them when the maker brings new rules.

namespace morvik {

namespace {

#pragma GCC diagnostic ignored "-Wdeprecated-declarations"

// A server that starts anew has its players in the order of their ids, which are secrets. Here a seed tells them, so
// that a life can be lived again.
void TellSecretsBy(int32_t seed) {
    static DeterministicRandom random;
    random = DeterministicRandom::WithSeed(seed);
    static const RAND_METHOD told = {.bytes = [](unsigned char* bytes, int count) {
        std::generate_n(bytes, count, [] { return static_cast<unsigned char>(random.NextInt(256)); });
        return 1;
    }};
    RAND_set_rand_method(&told);
}

}  // namespace

TirelessPlayer::TirelessPlayer(int32_t seed) : _random(DeterministicRandom::WithSeed(seed)) {
    TellSecretsBy(seed);
    Logging::UseSink(this);
    Clock::Use(_device);
    StartServer();
    StartApp();
    Settle();
    _server->Command("alliance join " + std::to_string(AllianceId));
    Settle();
}

TirelessPlayer::~TirelessPlayer() {
    _app.reset();
    _network.StopServer();
    Clock::Use(nullptr);
    Logging::UseSink(nullptr);
}

void TirelessPlayer::StartServer() {
    const std::string packed = _folder / "rules";
    WriteBinary(_maker.Rules, packed, true);
    _server.emplace(GameServerSettings{.PlayersFolder = _folder / "players",
                                       .ConfigurationFolder = "assets/rules",
                                       .Now = [this] { return _clock; },
                                       .Seed = _random.NextInt(),
                                       .PackedConfiguration = packed,
                                       .TakesStates = true,
                                       .ForDevelopers = true});
    _server->Command("player veteran");
    _network.Server = &*_server;
}

void TirelessPlayer::StartApp() {
    GameTime::Reset();
    _app = std::make_unique<AppWithoutScreens>(_installed, _folder / "progress", _network);
    _app->Progress.IsAllianceBattleOpen = [](const BattleData&) { return true; };
}

ServerPlayer& TirelessPlayer::AtServer() {
    const std::string device = engine::ProtectedStorage::Get("DeviceId").value_or("");
    return **std::ranges::find(_server->World().Players(), device, &ServerPlayer::DeviceId);
}

void TirelessPlayer::Pass(int64_t seconds) {
    _clock += seconds;
    _device->Advance(static_cast<double>(seconds));
}

void TirelessPlayer::Frame() {
    _device->BeginFrame();
    SampleMonotonicClock();
    _network.Update();
    for (bool isOver = false; !isOver;) {
        try {
            _app->Frame();
            isOver = true;
        } catch (const Exception& error) {
            // What the alliance hears concerns its screens alone.
            if (!std::string_view(error.what()).starts_with("Unsupported message")) throw;
        }
    }
}

bool TirelessPlayer::IsAtRest() const {
    const GameProgressManagerCore& progress = _app->Progress;
    if (!_app->Playing || !progress.CanModifyProgress() || !progress.GetUnsentOperations().empty()) return false;
    return progress.CurrentProgress().Battling->CurrentBattle() || progress.IsConfigAndProgressReady();
}

void TirelessPlayer::Settle() {
    for (int32_t frames = 0; frames < 3 || !IsAtRest(); frames++) {
        if (frames == 200) throw InvalidOperationException("He never gets to play again");
        if (frames % 10 == 9) Pass(1);
        Frame();
        if (!_failure.empty()) throw InvalidOperationException("The log tells of: " + _failure);
        if (!_app->Surprises.empty()) throw InvalidOperationException("The app has met with: " + _app->Surprises[0]);
    }
}

// Whoever was killed before he could save comes back with an earlier state. What does not fit that one is sent again
// with the server's.
void TirelessPlayer::LogWarning(std::string_view message) {
    Note(message);
    if (!message.starts_with("Dropped ")) return;
    const bool isOutdated = _app && (!_app->Progress.IsAgreedWithServer() ||
                                     (_server && _app->Progress.ProgressVersion() < AtServer().Version));
    if (!isOutdated) _failure = ToFullString(InvalidOperationException(std::string(message)));
}

void TirelessPlayer::LogException(std::string_view message, const std::exception& exception) {
    // Whoever has paid for a choice that is not there gets the first one.
    if (message.starts_with("The userSelectedContentIndex")) return Note(message);
    // What an open battle needs has left the rules, and the app has none of the older ones: it was updated, or it came
    // back with a state that the server had left behind.
    const bool needsWhatHasGone = std::string_view(exception.what()).starts_with("Cannot resolve ");
    if (needsWhatHasGone && message.starts_with("A battle that cannot be replayed")) return Note(message);
    _failure = std::string(message) + ": " + ToFullString(exception);
}

std::string TirelessPlayer::Story() const {
    std::string story = "\nThe rules have changed:";
    for (const std::string& change : _changes) story += "\n    " + change;
    story += "\nHis latest deeds, and the log:";
    for (const std::string& deed : _deeds) story += "\n    " + deed;
    return story;
}

// ---- new rules ----

// Neither time nor a change of the rules takes any of it. Client and server could agree on a loss.
std::map<std::string, int64_t> TirelessPlayer::Belongings() const {
    const GameProgress& state = State();
    std::map<std::string, int64_t> owned{{"gems", state.Gold}};
    for (const std::string& id : state.Config->Inventory->Items.Keys()) owned[id] = state.Inventory->GetItemAmount(id);
    for (const std::string& id : state.Heroes->OwnedIdToHeroDefinitions.Keys()) owned["hero " + id] = 1;
    for (const std::string& id : state.Weapons->OwnedIdToWeaponDefinitions.Keys()) owned["weapon " + id] = 1;
    for (const auto& [slot, building] : state.Base->Buildings) owned["building at " + slot] = building->Level;
    return owned;
}

// While he plays, with or without a line, or is away; often in the middle of a battle.
void TirelessPlayer::MeetNewRules() {
    const auto perhaps = [this] { return _random.NextInt(2) == 0; };
    if (!State().Battling->CurrentBattle() && perhaps()) StartSomeBattle();
    std::map<std::string, int64_t> owned;
    if (!State().Battling->CurrentBattle()) owned = Belongings();
    const bool serverEnds = perhaps(), appEnds = perhaps(), appIsUpdated = appEnds && perhaps();
    if (serverEnds) {
        _network.StopServer();
        _server.reset();
        if (perhaps()) {
            PlayWithoutServer();
            owned.clear();
        }
    }
    if (appEnds) {
        if (perhaps()) _app->Progress.PersistState();
        _app.reset();
        _network.Update();
    }
    for (int32_t left = appEnds ? _random.NextInt(1, 4) : 1; left > 0; left--) {
        const std::string change = _maker.Change(_random, _clock);
        if (!change.empty())
            _changes.push_back(std::string(serverEnds ? "server off" : "live") +
                               (appIsUpdated ? ", update"
                                : appEnds    ? ", away"
                                             : "") +
                               ": " + change);
        if (_server) _server->UseConfiguration(_maker.Rules);
        if (appEnds) Pass(_random.NextInt(1, perhaps() ? 50'000 : 1'000'000));
        if (_server) _server->Tick();
    }
    if (appIsUpdated) {
        WriteBinary(_maker.Rules, _installed.DefaultPath + "/combinedConfig", true);
        _installed.Preferences->Delete("version");
    }
    if (serverEnds) StartServer();
    if (appEnds) StartApp();
    CompareWithServer();
    TakePushes();
    std::map<std::string, int64_t> left = Belongings();
    for (const auto& [what, amount] : owned) {
        GLH::AssertWithContext(left[what] >= amount, "new rules have taken from him: " + what + ", " +
                                                         std::to_string(amount) + " -> " + std::to_string(left[what]));
    }
}

void TirelessPlayer::PlayWithoutServer() {
    for (int32_t deeds = 0; deeds < 3; deeds++) {
        Frame();
        PlayAnything();
    }
}

}  // namespace morvik
