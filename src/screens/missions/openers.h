/*
 * Lets other screens open the mission and season screens and their dialogs without including their
 * headers; forward declarations are enough, as the signatures use these types only by reference or
 * inside a vector reference.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace morvik {

namespace engine {
class Transform;
}

class ActiveMissionState;
class ActivityManager;
class ChallengeSeasonPreviousPathClaimDialog;
class EntityIdWithAmount;
class MissionsActivity;

void StartMissionsActivity(ActivityManager& screens);
void ShowMissionCompletedDialog(ActivityManager& screens, const ActiveMissionState& mission,
                                MissionsActivity& missionsActivity, engine::Transform& animationSource);
void StartPathOfValorActivity(ActivityManager& screens);
void ShowPathOfValorClaimPendingPointsDialog(ActivityManager& screens, int32_t amount, std::function<void()> onClick);
void ShowPathOfValorMilestoneClaimDialog(ActivityManager& screens,
                                         const std::vector<EntityIdWithAmount>& freeItemsReceived,
                                         const std::vector<EntityIdWithAmount>& premiumItemsReceived,
                                         std::function<void()> onConcluded = {});
// Acts only while the season's path is the current activity, where it empties the points reserve
// of the main bar; otherwise it does nothing.
void OnChallengeSeasonBundleReceived(ActivityManager& screens);
void ShowSeasonPassDialog(ActivityManager& screens, bool seasonPassPurchased);
void ShowPathOfValorTeaserDialog(ActivityManager& screens);
void ShowPathOfValorUnlocksAtDialog(ActivityManager& screens);
void ShowPathOfValorStartedDialog(ActivityManager& screens);
void ShowPathOfValorEndedDialog(ActivityManager& screens);
void ShowValorPassMidPathAd(ActivityManager& screens, int32_t lastReachedMilestone);
// Returns the dialog so that the caller can load the rewards once the claim is answered. Keep it
// in a handle until then and test that, as the player may have closed it.
ChallengeSeasonPreviousPathClaimDialog& ShowChallengeSeasonPreviousPathClaimDialog(ActivityManager& screens,
                                                                                   std::function<void()> onConcluded);

}  // namespace morvik
