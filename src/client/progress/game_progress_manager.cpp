/*
 * Ties the progress core to the running app: it supplies the services and the file the core needs,
 * drives it once a frame, and saves the state on pause and on quit. Frames, pauses and quits are
 * ignored until initialization is done.
 */
#include "client/progress/game_progress_manager.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/saved_progress.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "engine/input/pointer.h"
#include "engine/scene/world.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(GameProgressManager) = {
    INJECT(_serverConnector),
    INJECT(_configurationManager),
};

GameProgressManager::GameProgressManager() : _visibleProgress(std::make_unique<morvik::VisibleProgress>(*this)) {}
// Defined here because the owned pointers can be destroyed only where their classes are complete.
GameProgressManager::~GameProgressManager() = default;

void GameProgressManager::AddMailOfBan(const Mail& mail) {
    if (LiveProgress()) LiveProgress()->Inbox->AddMail(mail);
}

void GameProgressManager::Initialize() {
    // This object keeps ownership; the surroundings get only a raw pointer, so the file must be
    // opened before they are filled.
    _savedProgress = engine::Preferences::InFile(engine::Folders::Private() + SavedProgressFile);
    ProgressSurroundings surroundings;
    surroundings.Server = &*_serverConnector;
    surroundings.Configuration = &*_configurationManager;
    surroundings.Preferences = _savedProgress.get();
    surroundings.Screens = engine::World::Current().FindFirst<ProgressScreens>();
    surroundings.ErrorOccurred = [this](const std::string& code) { OnErrorOccurred.Fire(code); };
    Start(std::move(surroundings));
    ZorBehaviour::Initialize();
}

void GameProgressManager::OnFrame() {
    if (!IsInitialized()) return;
    const auto& touches = engine::Input::Current().Touches();
    // Only a touch that began counts: one finger held and another just put down gives true, a held
    // finger alone gives false.
    Update(std::any_of(touches.begin(), touches.end(),
                       [](const engine::Touch& touch) { return touch.State == engine::Touch::Phase::Began; }));
}

void GameProgressManager::OnAppPaused(bool paused) {
    // Coming back from a pause needs nothing here.
    if (!paused || !IsInitialized()) return;
    GameProgressManagerCore::OnAppPaused();
    // Saved last, so that the file also holds whatever the core's own pause handling changed.
    PersistState();
}

void GameProgressManager::OnAppQuit() {
    if (IsInitialized()) PersistState();
}

}  // namespace morvik
