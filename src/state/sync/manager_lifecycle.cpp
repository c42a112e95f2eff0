/*
 * Creates and destroys the manager with the default steps; starting, updating and refreshing it
 * throw an Exception.
 */
#include "core/support/errors.h"
#include "state/sync/game_progress_manager_core.h"

namespace morvik {

// Defaulted in this file, so the full types of the members are needed here.
GameProgressManagerCore::GameProgressManagerCore() = default;
GameProgressManagerCore::~GameProgressManagerCore() = default;

void GameProgressManagerCore::Start(ProgressSurroundings) { throw Exception("not built yet"); }
void GameProgressManagerCore::Update(bool) { throw Exception("not built yet"); }
// Throws and does not answer false, so it cannot be polled while waiting for readiness.
bool GameProgressManagerCore::IsConfigAndProgressReady() const { throw Exception("not built yet"); }
void GameProgressManagerCore::UpdateGameProgress() { throw Exception("not built yet"); }
void GameProgressManagerCore::TriggerFullRefresh() { throw Exception("not built yet"); }
void GameProgressManagerCore::PostProgressSet(UpdateProgressReason) { throw Exception("not built yet"); }
void GameProgressManagerCore::OnConfigurationUpdated() { throw Exception("not built yet"); }
void GameProgressManagerCore::UpdateConfiguration() { throw Exception("not built yet"); }

}  // namespace morvik
