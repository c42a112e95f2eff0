/*
 * Connector and progress manager run here without any screens, joined over an in-process network.
 * The constructor starts first the connector and then the progress manager, which uses it; after
 * that the owner calls Frame again and again. Errors and new states only set a flag, and the next
 * Frame reconnects and refreshes. Codes and reasons that are not expected are collected in
 * Surprises.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "client/progress/game_progress_manager_core.h"
#include "client/session/server_connector_core.h"
#include "core/time/game_time.h"
#include "devtools/in_process_link.h"
#include "net/messages/alliance_messages.h"
#include "tests/client/progress/installed_configuration.h"

namespace morvik {

// The app from its start to its end. What the screens would do about errors and new states happens here.
class AppWithoutScreens {
public:
    // Declared first and so destroyed last: connector and progress manager hold plain pointers to
    // it.
    const std::unique_ptr<ConfigurationManager> Configuration;

    AppWithoutScreens(InstalledConfiguration& installed, const std::string& savedProgress, InProcessNetwork& network)
        : Configuration(installed.Start()), _saved(engine::Preferences::InFile(savedProgress)) {
        SessionSurroundings session;
        session.Links = network.Links();
        session.Configuration = Configuration.get();
        session.Preferences = installed.Preferences.get();
        // The callbacks keep this, so the object must stay where it was built.
        session.ErrorOccurred = [this](const std::string& code) { Restart(code); };
        Connector.Start(std::move(session));
        Connector.HandleMainServiceMessage<UpdateAllianceDataNotification>({});

        ProgressSurroundings progress;
        progress.Server = &Connector;
        progress.Configuration = Configuration.get();
        progress.Preferences = _saved.get();
        progress.ErrorOccurred = [this](const std::string& code) { Restart(code); };
        Progress.Start(std::move(progress));

        Connector.OnAppInitCompleted();
        Progress.TriggerFullRefresh();
    }

    void Frame() {
        // The flag is cleared before the work, so an error reported during it leads to another
        // restart in the next frame.
        if (std::exchange(_restarts, false)) {
            // Goes first, or the state that the refresh brings would count as a new one during
            // play and restart once more.
            Playing = false;
            Connector.ReconnectIfNeeded(false);
            Progress.TriggerFullRefresh();
        }
        Connector.Update();
        Progress.Update(true);
    }

private:
    void Restart(const std::string& reason) {
        // A login of the run before may arrive late, and end this one's session.
        constexpr const char* Known[] = {"network", "new state", "server.concurrent_login"};
        if (std::ranges::count(Known, reason) == 0) Surprises.push_back(reason);
        // Only noted, since the call may come from within an update of the connector or the
        // manager.
        _restarts = true;
    }
    void OnProgressSet(UpdateProgressReason reason) {
        if (reason != UpdateProgressReason::NotChanged && reason != UpdateProgressReason::FastForward)
            Surprises.push_back(NameOf(reason));
        // The first state after a start is taken over below; one that comes during play starts the
        // app anew instead.
        if (Playing) return Restart("new state");
        Progress.UpdateGameProgress();
        Playing = true;
    }

    std::unique_ptr<engine::Preferences> _saved;
    bool _restarts = false;

public:
    ServerConnectorCore Connector;
    GameProgressManagerCore Progress;
    bool Playing = false;
    std::vector<std::string> Surprises;  // errors and conflicts that no broken line explains

private:
    // Stands after Progress, whose event it needs, and is in place before the constructor's body
    // starts the manager.
    Subscription _progressSet = Progress.OnProgressSet.Subscribe(
        [this](const GameProgress&, UpdateProgressReason reason) { OnProgressSet(reason); });
};

}  // namespace morvik
