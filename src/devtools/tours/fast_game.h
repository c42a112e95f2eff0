#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "core/support/vectors.h"

namespace morvik {

class AssetHost;
class GameProgressManager;
class GameServer;
class InProcessNetwork;
class ManualClock;
class SecondClient;

namespace engine {
class World;
}

// The whole game and its server in this process, on one stepped clock and as fast as the machine goes. Every run takes
// the same frames, and nothing is drawn until a picture is asked for. One in a process, since the game has statics.
class FastGame {
public:
    struct Settings {
        int32_t Width = 1080;
        int32_t Height = 1920;
        bool Notch = false;
        bool CanDraw = true;     // false spares the graphics device
        std::string DataFolder;  // empty: a new player on a new server, gone afterwards
        std::string Language;    // empty: the player's own, and English for a new one
        std::string Scene = "Boot";
    };
    explicit FastGame(Settings settings);
    ~FastGame();

    // The first one starts the app, unless a page is shown. Fails with the first problem that was not allowed.
    void RunFrame();
    void Run(double seconds);

    float PixelScale = 1;  // of the screens that are set, and of the points that tours name
    void SetScreen(int32_t width, int32_t height, bool notch);
    void ShowPage(const std::string& page);    // of the gallery, in place of the app
    void Restart();                            // the app is killed, and starts with the next frame
    void Quit();                               // likewise, but it is closed and may save
    void BeginAnew();                          // likewise, but on a new device, with a new server and on the first day
    void UseDevice(const std::string& name);   // likewise, but on that device; "first" is where it began
    void Skip(double seconds);                 // between two frames
    void Pause(double seconds);                // in the background
    bool HasQuit() const { return _hasQuit; }  // by itself; it stands still until it is started again

    GameServer& Server();  // fails while it is stopped
    void StartServer();
    void StopServer();
    std::unique_ptr<SecondClient> Friend;  // may be none; it goes with the server
    AssetHost& Assets() { return *_assetHost; }

    GameProgressManager* Progress() const;  // none until the app has the player's state
    // Whether the server has come to the client's state. True too when the client has none, or no server.
    bool InStepWithServer();

    // Problems are error lines, session errors, missing texts, pictures and sounds.
    void Allow(std::string partOfProblem) { _allowed.push_back(std::move(partOfProblem)); }
    std::vector<std::string> Log;  // every line and problem so far

private:
    void Begin();
    void End();
    void Kill();
    void CloseApp();
    void EndWorld();
    void OpenDevice(const std::string& folder);
    void NewWorld();
    void RenewCredentials();
    void WatchForProblems();
    void WatchSession();
    void Report(const std::string& problem);

    Settings _settings;
    bool _ownsFolder;
    std::shared_ptr<ManualClock> _clock;
    std::unique_ptr<GameServer> _server;
    std::unique_ptr<AssetHost> _assetHost;
    std::unique_ptr<InProcessNetwork> _network;
    std::unique_ptr<engine::World> _world;
    bool _started = false;
    bool _hasQuit = false;
    bool _beingKilled = false;
    std::function<void(const std::string&)> _openUrl;  // the device's own

    std::vector<std::string> _allowed;
    std::vector<std::string> _problems;
    std::vector<Subscription> _watches;
    std::vector<Subscription> _sessionWatches;
};

}  // namespace morvik
