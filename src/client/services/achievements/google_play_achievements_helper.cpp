/*
 * Forwards achievement calls to the engine's game service, which is looked up on each call and not
 * kept.
 */
#include "client/services/achievements/google_play_achievements_helper.h"

#include "engine/scene/field_types.h"
#include "engine/services/game_service.h"
#include "engine/services/services.h"

namespace morvik {

COMPONENT_FIELDS(GooglePlayAchievementsHelper) = {};

namespace {
engine::GameService& Platform() { return *engine::Services::Current().Game; }
}  // namespace

void GooglePlayAchievementsHelper::ShowAchievements() { Platform().ShowAchievements(); }

void GooglePlayAchievementsHelper::CompletePlatformAchievementTutorial() { Platform().UnlockAchievement("Tutorial"); }

void GooglePlayAchievementsHelper::CompleteAchievementMapUnlocked() { Platform().UnlockAchievement("MapUnlocked"); }

void GooglePlayAchievementsHelper::IncrementAchievement(IncrementalAchievementType type, int32_t amount) {
    // The enumerator's name is the id, so renaming one breaks its link to the achievement.
    Platform().IncrementAchievement(NameOf(type), amount);
}

// The base class asks this before unlocks and increments, so those methods do not ask again.
bool GooglePlayAchievementsHelper::IsPlatformSignedIn() const { return Platform().Player().has_value(); }

}  // namespace morvik
