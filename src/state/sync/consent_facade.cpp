#include "core/support/errors.h"
#include "state/sync/game_progress_manager_core.h"

// Legal decisions of the player, and the switch of automatic tests.

namespace morvik {

void GameProgressManagerCore::AcceptTermsOfService(int32_t) { throw Exception("not built yet"); }
void GameProgressManagerCore::UpdateSaleOfPersonalInformation(bool) { throw Exception("not built yet"); }
bool GameProgressManagerCore::IsDataUsageLimitedForCalifornia() const { throw Exception("not built yet"); }
void GameProgressManagerCore::StartAutomaticTesting() { throw Exception("not built yet"); }

}  // namespace morvik
