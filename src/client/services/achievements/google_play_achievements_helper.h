#pragma once

#include "client/services/achievements/achievements_helper.h"

namespace morvik {

// The half that reaches the platform's game service. An achievement's id there is the name of its kind.
class GooglePlayAchievementsHelper : public AchievementsHelper {
public:
    void CompletePendingAchievements() override {}  // this service keeps what it could not deliver
    void ShowAchievements() override;

protected:
    void CompletePlatformAchievementTutorial() override;
    void CompleteAchievementMapUnlocked() override;
    void IncrementAchievement(IncrementalAchievementType type, int32_t amount) override;
    bool IsPlatformSignedIn() const override;

    COMPONENT(GooglePlayAchievementsHelper, AchievementsHelper)
};

}  // namespace morvik
