#pragma once

#include <memory>

#include "client/progress/game_progress_manager_core.h"
#include "client/runtime/zor_behaviour.h"

namespace morvik {

class Mail;
class ServerConnector;
class VisibleProgress;

// The manager as a service of the scene. The player's state lies in a file of its own, "progress".
class GameProgressManager : public ZorBehaviour, public GameProgressManagerCore {
public:
    GameProgressManager();
    ~GameProgressManager() override;

    morvik::VisibleProgress& VisibleProgress() const { return *_visibleProgress; }

    // A banned player can apply no operation, so these go straight into the inbox. Nothing happens without a state.
    void AddMailOfBan(const Mail& mail);

    void OnFrame() override;
    void OnAppPaused(bool paused) override;
    void OnAppQuit() override;

    // The session cannot go on with this state: "conflict" and others.
    Event<const std::string&> OnErrorOccurred;

protected:
    void Initialize() override;

private:
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<ConfigurationManager> _configurationManager;
    std::unique_ptr<engine::Preferences> _savedProgress;
    std::unique_ptr<morvik::VisibleProgress> _visibleProgress;

    COMPONENT(GameProgressManager, ZorBehaviour)
};

}  // namespace morvik
