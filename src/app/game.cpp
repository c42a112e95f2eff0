#include "app/game.h"

#include <malloc.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <optional>
#include <thread>

#include "app/fast_mode.h"
#include "app/frame_pace.h"
#include "app/link_inbox.h"
#include "app/local_server.h"
#include "app/registered_types.h"
#include "client/content/localisation/language.h"
#include "client/services/links/deep_link.h"
#include "client/services/player_scope.h"
#include "client/services/tutorial_switch.h"
#include "client/services/user_settings.h"
#include "client/session/server_settings.h"
#include "core/support/clock.h"
#include "core/support/files.h"
#include "core/support/folder_lock.h"
#include "devtools/gallery.h"
#include "devtools/picture_sheet.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/device/preferences.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/texture.h"
#include "engine/input/pointer.h"
#include "engine/input/window.h"
#include "engine/scene/scenes.h"
#include "engine/scene/world.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
#include "engine/sound/sound.h"
#include "server/asset_host.h"

namespace morvik {

using engine::Renderer;

namespace {

volatile std::sig_atomic_t EndRequested = 0;

// The game saves and ends after the frame. One that hangs before is ended all the same.
void EndOnSignals() {
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
        std::signal(number, [](int) {
            constexpr int SecondsToEnd = 10;
            EndRequested = 1;
            alarm(SecondsToEnd);
        });
    }
}

// The engine would go on unseen.
void OpenWindow(int width, int height) {
    bool failed = false;
    const Subscription errors =
        engine::EngineLog::Line.Subscribe([&](const engine::LogLine& line) { failed |= line.Kind == LogKind::Error; });
    Renderer::Open(Renderer::Target::Window, width, height, "Morvik");
    if (failed) throw InputOutputException("The game needs a window and OpenGL ES 3");
    if (const auto icon = engine::Assets::Load<engine::Sprite>("emblem")) engine::SetWindowIcon(*icon);
}

// On a phone, the game's web site hands its links on to the app.
std::string AsAppLink(const std::string& link) {
    constexpr std::string_view Site = "https://morvik.example/";
    return link.starts_with(Site) ? std::string(DeepLink::Scheme) + "://" + link.substr(Site.size()) : link;
}

// On a phone, an app that runs comes to the front when it is opened again, and a link reaches it.
void AnswerSecondStart() {
    const std::optional<std::string> link = LinkInbox::Take();
    if (!link) return;
    engine::Device::Current().ComeToFront();
    if (!link->empty()) engine::Services::Current().Links->LinkReceived.Fire(AsAppLink(*link));
}

// Two games would overwrite what the other has saved: one that runs comes to the front in place of this one, which is
// false then. It may also be just starting, or ending, which takes as long as the disk does.
bool TakeFolder(const Options& options, std::optional<FolderLock>& lock) {
    constexpr int MostAttempts = 10;  // each waits for a second
    const bool wantsPictures = options.OffScreen && options.Link.empty();
    for (int attempt = 0; !lock; attempt++) {
        try {
            lock.emplace(engine::Folders::Private(), "game");
            if (attempt > 0) LinkInbox::Take();
        } catch (const InputOutputException&) {
            if (attempt > 0 && !LinkInbox::HasLink()) {
                if (options.Link.empty())
                    std::fputs("Morvik is running already. To start this build, close it first.\n", stderr);
                return false;
            }
            if (attempt == MostAttempts) LinkInbox::Take();
            if (attempt == MostAttempts || wantsPictures) throw;
            if (attempt == 0) LinkInbox::Leave(options.Link);
        }
    }
    return true;
}

// What closed screens have freed goes back to the system.
void ReturnFreeMemoryNowAndThen(int frame) {
    constexpr int HalfAMinute = 1800;
    if (frame % HalfAMinute == HalfAMinute - 1) malloc_trim(0);
}

void InjectTaps(const Options& options, int frame) {
    for (const Options::Tap& tap : options.Taps) {
        if (frame == tap.Frame) engine::Input::Current().InjectPress({tap.X, tap.Y});
        if (frame == tap.Frame + 3) engine::Input::Current().InjectRelease();
    }
}

void OpenDevice(const Options& options) {
    const int width = options.Width > 0 ? options.Width : options.OffScreen ? 1080 : 540;
    const int height = options.Height > 0 ? options.Height : options.OffScreen ? 1920 : 960;
    if (options.OffScreen) {
        Renderer::Open(Renderer::Target::Pictures, width, height, "Morvik");
    } else {
        OpenWindow(width, height);
    }
    engine::Device::Current().SetNotch(options.Notch);
    engine::Services::Current().Links->LaunchLink = AsAppLink(options.Link);
    using Sound = engine::SoundDevice;
    Sound::Open(!options.Sound.empty() ? Sound::Output::File
                : options.OffScreen    ? Sound::Output::Silent
                                       : Sound::Output::Speakers,
                options.Sound);
}

// Fails while something cannot be read. A login whose key is out of reach is no reason on the game's own server, which
// knows the player without it.
void RequireReadableFiles(bool ownServer) {
    try {
        engine::Folders::RequireReadable();
    } catch (const engine::KeyOutOfReachException&) {
        if (!ownServer) throw;
        engine::ProtectedStorage::SetAside();
        engine::Folders::RequireReadable();
    }
}

// Another player has logged in: the app begins anew, as after a start.
void BeginAnew(std::unique_ptr<engine::World>& world, const std::string& scene) {
    world->QuitApp();
    world.reset();
    world = std::make_unique<engine::World>();
    engine::SoundDevice::Follow(*world);
    engine::Scenes::Load(scene);
}

// A page by itself may go as fast as the machine. The game shares its time with a server.
bool IsRealTime(const Options& options) { return !options.OffScreen || options.Page.empty(); }

// Services look for the server when they are loaded. "Boot" loads them later: its first picture does not wait for it.
bool ConnectsAfterFirstFrame(const Options& options) { return options.Scene == "Boot"; }

// Until the player, the system or the options end it. Then it saves.
void RunFrames(const Options& options, std::unique_ptr<engine::World>& world, LocalServer* server) {
    EndOnSignals();
    engine::Device::Current().IsWanted = [] { return EndRequested || LinkInbox::HasLink(); };
    FramePace pace;
    for (int frame = 0; frame != options.Frames && !engine::Device::Current().Quitting; frame++) {
        if (server && frame == 1 && ConnectsAfterFirstFrame(options)) server->Connect();
        if (server && frame > 1) server->Watch();
        if (EndRequested) engine::Device::Current().Quit();
        if (frame % 30 == 29) AnswerSecondStart();
        InjectTaps(options, frame);
        const auto start = std::chrono::steady_clock::now();
        const int64_t drawn = Renderer::Current().FramesDrawn();
        world->RunFrame();
        const bool shown = !options.OffScreen && Renderer::Current().FramesDrawn() > drawn;
        if (PlayerScope::HasJustEnded()) BeginAnew(world, options.Scene);
        ReturnFreeMemoryNowAndThen(frame);
        if (IsRealTime(options)) {
            const std::chrono::microseconds wanted(1'000'000 / engine::Device::Current().TargetFrameRate);
            std::this_thread::sleep_until(pace.Next(start, std::chrono::steady_clock::now(), shown, wanted));
        }
    }
    alarm(0);  // it has heard, and saves as long as the disk takes
    if (!options.Picture.empty()) WritePng(options.Picture, TakeScreenPicture());
    world->QuitApp();
    engine::SoundDevice::Close();
    SyncNow();
}

void ShowGallery(const Options& options) {
    if (!IsRealTime(options)) Clock::Use(std::make_shared<ManualClock>());
    auto world = std::make_unique<engine::World>();
    Language::Load(Language::GetLanguageType(options.Language, Language::GetSystemLanguage()));
    if (options.Page == "list") {
        for (const std::string& name : Gallery::Names()) std::puts(name.c_str());
        return;
    }
    OpenDevice(options);
    if (options.Page == "all") {
        return Gallery::DrawSheet(options.Picture.empty() ? "sheet.png" : options.Picture,
                                  options.Frames < 0 ? 90 : options.Frames);
    }
    Gallery::Open(options.Page);
    RunFrames(options, world, nullptr);
}

void Play(const Options& options) {
    std::optional<FolderLock> lock;
    if (!TakeFolder(options, lock)) return;
    RequireReadableFiles(options.Server.empty());
    auto world = std::make_unique<engine::World>();
    LanguageType& language = UserSettings::Settings().GameLanguage;
    language = Language::GetLanguageType(options.Language, language);
    Language::Load(language);
    // It starts while the window opens.
    std::optional<LocalServer> server;
    if (options.Server.empty()) server.emplace(options.Player, LocalServer::Start::InBackground);
    OpenDevice(options);
    if (server && !ConnectsAfterFirstFrame(options)) server->Connect();
    engine::Scenes::Load(options.Scene);
    if (world->Roots().empty()) throw ArgumentException("Scene \"" + options.Scene + "\" shows nothing");
    RunFrames(options, world, server ? &*server : nullptr);
}

}  // namespace

int RunGame(const Options& options) {
    RegisterAllTypes();
    if (options.Fast) return RunFast(options);
    TutorialSwitch::All = true;
    if (!options.DataFolder.empty()) engine::Folders::Use("", options.DataFolder);
    if (options.Player != "new") engine::Folders::Use("", engine::Folders::Private() + "/" + options.Player);
    std::optional<AssetHost> ownAssets;
    if (!options.Server.empty()) {
        UseServer(options.Server);
        ServerSettings::Current().AssetHost = options.AssetHost.empty() ? ownAssets.emplace().Url() : options.AssetHost;
    }
    options.Page.empty() ? Play(options) : ShowGallery(options);
    return 0;
}

}  // namespace morvik
