/*
 * Runs the client and its server in one process on a manual clock, so that a tour can step both
 * frame by frame. The constructor sets what is global to the process, Begin() makes device, clock,
 * network, world and server, and End() takes them down. RunFrame() moves the server, then the
 * network, then the app, and throws the first problem that Report() kept. Quit(), Restart() and
 * UseDevice() replace the world and clear _started, so the next frame loads the first scene again.
 * Much of this state is static, so the order of the steps matters.
 */
#include "devtools/tours/fast_game.h"

#include <cmath>
#include <filesystem>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/player_scope.h"
#include "client/services/user_settings.h"
#include "client/session/credentials.h"
#include "client/session/server_connector.h"
#include "core/collections/list_utils.h"
#include "core/support/files.h"
#include "core/time/game_time.h"
#include "devtools/gallery.h"
#include "devtools/in_process_link.h"
#include "devtools/tours/second_client.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "engine/drawing/renderer.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/services/services.h"
#include "engine/sound/sound.h"
#include "server/asset_host.h"

namespace morvik {

namespace {

// In memory where the machine has such a folder: the game syncs its files, and a disk makes it wait.
std::string MakeScratchFolder() {
    // mkdtemp() fills in the X's in place and returns null when it cannot make the folder, for
    // example where /dev/shm does not exist. Then the temporary folder is tried, and only if that
    // fails too does this throw.
    for (const std::filesystem::path& parent :
         {std::filesystem::path("/dev/shm"), std::filesystem::temp_directory_path()}) {
        std::string name = parent / "morvik-XXXXXX";
        if (mkdtemp(name.data())) return name;
    }
    throw InputOutputException("Cannot make a folder for the game's data");
}

// What the app keeps on the device, as it is at this moment. Folders in it are the server's, other devices' and whole
// downloads.
class FilesAtDeath {
public:
    explicit FilesAtDeath(std::string folder) : _folder(std::move(folder)) {
        for (const std::string& path : Paths()) _contents[path] = ReadFile(path).value_or("");
    }
    // Undoes what was written since.
    void PutBack() const {
        // Paths() finishes its list first, so nothing is removed from a folder that is still being
        // walked. A file made since is deleted; one that held "a" and now holds "b", or is gone,
        // gets "a" back.
        for (const std::string& path : Paths()) {
            if (!_contents.contains(path)) std::filesystem::remove(path);
        }
        for (const auto& [path, content] : _contents) {
            if (ReadFile(path) != content) WriteFile(path, content);
        }
    }

private:
    std::vector<std::string> Paths() const {
        std::vector<std::string> paths;
        for (const auto& entry : std::filesystem::directory_iterator(_folder)) {
            if (entry.is_regular_file()) paths.push_back(entry.path());
        }
        return paths;
    }

    std::string _folder;
    std::map<std::string, std::string> _contents;
};

}  // namespace

// _ownsFolder is decided before Begin() fills in an empty DataFolder; afterwards the two cases
// could not be told apart.
FastGame::FastGame(Settings settings)
    : _settings(std::move(settings)),
      _ownsFolder(_settings.DataFolder.empty()),
      _assetHost(std::make_unique<AssetHost>()) {
    engine::World::Lockstep = true;
    // No browser opens for a tap that nobody has made.
    _openUrl = std::exchange(engine::Device::Current().OpenUrl,
                             [this](const std::string& url) { Log.push_back("Opened " + url); });
    WatchForProblems();
    using Target = engine::Renderer::Target;
    engine::Renderer::Open(_settings.CanDraw ? Target::Pictures : Target::None, _settings.Width, _settings.Height);
    Begin();
}

FastGame::~FastGame() {
    End();
    engine::Renderer::Close();
    engine::World::Lockstep = false;
    engine::Device::Current().OpenUrl = _openUrl;
}

void FastGame::Begin() {
    if (_ownsFolder) _settings.DataFolder = MakeScratchFolder();
    OpenDevice(_settings.DataFolder);
    // RenewCredentials() compares this with the folder in use, so both must be spelled alike.
    _settings.DataFolder = engine::Folders::Private();  // by its whole path
    Clock::Use(_clock = std::make_shared<ManualClock>());
    ListUtils::SeedRandom(1);
    _network = std::make_unique<InProcessNetwork>();
    // Looked up at each call, so the delay follows whichever server runs then and is 0 while there
    // is none.
    _network->Delay = [this] { return _server ? _server->Faults.AnswerDelayMillis : 0; };
    ServerSettings::Current().Links = std::make_shared<LinkMakers>(_network->Links(true));
    ServerSettings::Current().AssetHost = _assetHost->Url();
    ServerSettings::Current().IsOwn = true;
    NewWorld();
    // NewWorld() gives the wanted language only to a first-time player, so here one with saved
    // settings gets it too.
    if (!_settings.Language.empty()) {  // a player who was here before has one of his own
        LanguageType& language = UserSettings::Settings().GameLanguage;
        language = Language::GetLanguageType(_settings.Language, language);
        UserSettings::Save();
        Language::Load(language);
    }
    SetScreen(_settings.Width, _settings.Height, _settings.Notch);
    StartServer();
}

// The app closes while its server, clock and folders still exist, since quitting may save. The
// data folder goes last, and only if it was made here.
void FastGame::End() {
    CloseApp();
    StopServer();
    ServerSettings::Current() = {};
    Clock::Use(nullptr);
    engine::Preferences::Use(nullptr);
    engine::Folders::Use("", "");
    std::error_code ignored;
    if (_ownsFolder) std::filesystem::remove_all(_settings.DataFolder, ignored);
}

void FastGame::BeginAnew() {
    End();
    engine::Services::Use(engine::Services::StandIns());
    _started = false;
    _allowed.clear();
    Log.clear();
    Begin();
}

void FastGame::UseDevice(const std::string& name) {
    // Closed before the folder changes, so what the app saves on quitting stays with its own
    // device. "first" gives DataFolder itself, "tablet" gives DataFolder/device-tablet.
    CloseApp();
    engine::Services::Use(engine::Services::StandIns());
    OpenDevice(_settings.DataFolder + (name == "first" ? "" : "/device-" + name));
    Quit();
}

void FastGame::CloseApp() {
    if (_world && !_hasQuit) _world->QuitApp();
    EndWorld();
}

void FastGame::EndWorld() {
    // These listen to managers of this world, so they go before it. The empty list also makes
    // WatchSession() subscribe anew.
    _sessionWatches.clear();
    _world.reset();
}

// As a phone does it: what was sent arrives, what was saved stays, and the app does nothing more. Its objects must be
// taken apart here all the same, but what they do then reaches neither server nor disk nor log.
void FastGame::Kill() {
    // The order counts: the network is cut and the files are read before the world goes, and they
    // are put back after the preferences are let go, so what either writes is undone. EndWorld()
    // is called and not CloseApp(), because a killed app is not told that it quits.
    _network->Cut({.Requests = SIZE_MAX});
    const FilesAtDeath files(engine::Folders::Private());
    _beingKilled = true;
    EndWorld();
    engine::Preferences::Use(nullptr);
    _beingKilled = false;
    files.PutBack();
}

void FastGame::OpenDevice(const std::string& folder) {
    engine::Folders::Use(engine::Folders::Packaged(), folder);
    engine::Folders::RequireReadable();
    engine::Device::Current().UniqueId = engine::Device::OfThisMachine().UniqueId;
    engine::Device::Current().SystemLanguage = "en";  // whatever this machine speaks: chat rooms go by it
    engine::Preferences::Use(nullptr);
    UserSettings::Unload();
}

void FastGame::NewWorld() {
    CloseApp();
    _hasQuit = engine::Device::Current().Quitting = false;
    _world = std::make_unique<engine::World>();
    engine::SoundDevice::Follow(*_world);
    LanguageType& language = UserSettings::Settings().GameLanguage;
    if (UserSettings::FirstTime()) language = Language::GetLanguageType(_settings.Language, LanguageType::English);
    UserSettings::Save();
    Language::Load(language);
}

// ---- time ----

void FastGame::RunFrame() {
    if (!std::exchange(_started, true)) {
        RenewCredentials();
        engine::Scenes::Load(_settings.Scene);
    }
    // The server works first and the network delivers next, so that an answer can reach the app
    // within the same frame.
    if (_server) _server->Tick();
    _network->Update();
    if (!_hasQuit) _world->RunFrame();
    // Quit() also clears Quitting, so the test below does not fire for the new world.
    if (PlayerScope::HasJustEnded()) Quit();
    if (engine::Device::Current().Quitting && !std::exchange(_hasQuit, true)) {
        _world->QuitApp();
        Report("The app has quit");
    }
    WatchSession();
    if (_problems.empty()) return;
    _network->Update();  // after a conflict the server logs how the two states differ
    // The list is emptied before the throw, so a tour that catches it can go on. Further problems
    // of the same frame remain only in Log.
    throw InvalidOperationException(std::exchange(_problems, {}).front());
}

void FastGame::Run(double seconds) {
    // Rounded, not cut: in doubles 0.3 / 0.1 is just below 3 and would lose a frame. Less than
    // half a step runs none.
    for (int64_t frames = std::llround(seconds / _clock->Step); frames > 0; frames--) RunFrame();
}

void FastGame::Skip(double seconds) { _clock->Advance(seconds); }

void FastGame::Pause(double seconds) {
    // No frame runs and the server does not tick here. The network moves once after
    // PauseApp(true), so that what the app sends on its way to the background can leave before the
    // clock jumps.
    _world->FocusApp(false);
    engine::Input::Current().LetGoOfFingers();
    _world->PauseApp(true);
    _network->Update();
    _clock->Advance(seconds);
    _world->PauseApp(false);
    _world->FocusApp(true);
}

// ---- the app ----

void FastGame::SetScreen(int32_t width, int32_t height, bool notch) {
    // With a PixelScale of 0.5, 1080 x 1920 becomes 540 x 960. The world is told last, so Begin()
    // must have made it before it calls this.
    engine::Renderer::Current().Resize(std::lround(width * PixelScale), std::lround(height * PixelScale));
    engine::Device::Current().SetNotch(notch);
    _world->ResizeScreen();
}

void FastGame::ShowPage(const std::string& page) {
    NewWorld();
    _started = true;
    Gallery::Open(page);
}

void FastGame::Restart() {
    // This leaves no world behind, so NewWorld() in Quit() has none to close, and the app cannot
    // save.
    Kill();
    Quit();
}

void FastGame::Quit() {
    NewWorld();
    _started = false;
}

GameProgressManager* FastGame::Progress() const {
    GameProgressManager* manager = _world->FindFirst<GameProgressManager>();
    return manager && manager->IsInitialized() && manager->HasValidGameProgress() ? manager : nullptr;
}

// ---- the server ----

GameServer& FastGame::Server() {
    if (!_server) throw InvalidOperationException("The server is stopped");
    return *_server;
}

void FastGame::StartServer() {
    if (_server) return;
    GameServerSettings settings;
    // In a subfolder, which FilesAtDeath passes over: killing the app does not roll the server
    // back.
    settings.PlayersFolder = _settings.DataFolder + "/server";
    settings.PackedConfiguration = engine::Folders::Packaged() + "/DefaultConfiguration/combinedConfig";
    // The lambda holds its own share of the clock. Whole-number division drops parts of a second:
    // 2.9 seconds after the epoch count as 2.
    settings.Now = [clock = _clock] {
        const std::chrono::seconds sinceEpoch((clock->WallTicks() - Clock::TicksAtEpoch) / Clock::TicksPerSecond);
        return GameTime::DateTimeToGameTime(std::chrono::sys_seconds(sinceEpoch));
    };
    settings.TakesStates = true;
    settings.ForDevelopers = true;
    _server = std::make_unique<GameServer>(std::move(settings));
    _network->Server = _server.get();
}

void FastGame::StopServer() {
    // The friend was made from this server and the network was given a bare pointer to it, so both
    // are dealt with before it is destroyed.
    Friend.reset();
    _network->StopServer();
    _server.reset();
}

// As the local server does it for the game in its folder.
void FastGame::RenewCredentials() {
    // Only the first device is served: on another one the folder in use is a subfolder of
    // DataFolder.
    if (!_server || engine::Folders::Private() != _settings.DataFolder) return;
    const std::optional<Credentials> renewed = _server->RenewCredentials(PlayerWithoutCredentials());
    if (renewed) StoreCredentials(renewed->DeviceId, renewed->AuthToken);
}

// The server compares the hash of every operation's outcome with its own, and a difference is a conflict.
bool FastGame::InStepWithServer() {
    // Asking also pushes: while operations are unsent it triggers a refresh and answers false, so
    // the caller has to run frames and ask again.
    GameProgressManager* const progress = Progress();
    if (!progress || !_server || !_world->FindFirst<ServerConnector>()->MainServiceConnected()) return true;
    if (progress->GetUnsentOperations().empty()) return true;
    progress->TriggerProgressRefresh();
    return false;
}

// ---- problems ----

void FastGame::WatchForProblems() {
    _watches.push_back(engine::EngineLog::Line.Subscribe([this](const engine::LogLine& line) {
        const bool harmless = line.Kind == LogKind::Log || line.Kind == LogKind::Warning;
        if (_beingKilled) return;
        harmless ? Log.push_back(line.Message) : Report(NameOf(line.Kind) + ": " + line.Message);
    }));
    _watches.push_back(
        Language::TextMissing.Subscribe([this](const std::string& key) { Report("Missing text: " + key); }));
    _watches.push_back(engine::Assets::Missing.Subscribe([this](const engine::AssetKind& kind, std::string_view path) {
        if (kind.Name != "template") Report("Missing " + kind.Name + ": " + std::string(path));
    }));
}

void FastGame::WatchSession() {
    // Tried after each frame until both objects exist; from then on the filled list prevents
    // subscribing twice.
    if (!_sessionWatches.empty()) return;
    GameProgressManager* const manager = _world->FindFirst<GameProgressManager>();
    ServerConnector* const connector = _world->FindFirst<ServerConnector>();
    if (!manager || !connector) return;
    const auto report = [this](const std::string& code) { Report("Session error: " + code); };
    _sessionWatches.push_back(
        manager->OnProgressSet.Subscribe([this](const GameProgress&, UpdateProgressReason reason) {
            if (reason == UpdateProgressReason::NotChanged || reason == UpdateProgressReason::FastForward) return;
            Report("The server has replaced the state: " + NameOf(reason));
        }));
    _sessionWatches.push_back(manager->OnErrorOccurred.Subscribe(report));
    _sessionWatches.push_back(AssetBundlesManager::OnErrorOccurred.Subscribe(report));
    _sessionWatches.push_back(connector->OnErrorOccurred.Subscribe(report));
}

void FastGame::Report(const std::string& problem) {
    if (_beingKilled) return;
    Log.push_back(problem);
    // A part may stand anywhere in the text: "Missing text" lets "Missing text: shop.title" pass.
    // An allowed problem is still logged.
    const auto allows = [&](const std::string& part) { return problem.find(part) != problem.npos; };
    if (std::ranges::none_of(_allowed, allows)) _problems.push_back(problem);
}

}  // namespace morvik
