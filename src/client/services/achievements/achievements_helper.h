#pragma once

#include <cstdint>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "core/json/enum_names.h"

namespace morvik {

class BattleFinishedEvent;
class GameProgressManager;
class PendingOperation;

MORVIK_ENUM(IncrementalAchievementType, SaveRecruits, KillMonsters, UseHeroSpecial, UseBattleItems, WinPvpBattles,
            KillTitans)

// Which deeds count for the achievements of the platform's game service. The totals live there: what happens while
// nobody is signed in is not told later. Inject this class; the scene holds the platform's half.
class AchievementsHelper : public ZorBehaviour {
public:
    void OnTutorialCompleted();
    void TryIncrementAchievement(IncrementalAchievementType type, int32_t amount);

    virtual void CompletePendingAchievements() = 0;  // after every sign-in
    virtual void ShowAchievements() = 0;

protected:
    void PostAwake() override;

    virtual void CompletePlatformAchievementTutorial() = 0;
    virtual void CompleteAchievementMapUnlocked() = 0;
    virtual void IncrementAchievement(IncrementalAchievementType type, int32_t amount) = 0;
    virtual bool IsPlatformSignedIn() const = 0;

private:
    void OnBattleFinished(const BattleFinishedEvent& event);
    void OnPendingOperationApplied(const PendingOperation& operation);

    engine::Handle<GameProgressManager> _progressManager;
    std::vector<Subscription> _subscriptions;

    COMPONENT(AchievementsHelper, ZorBehaviour)
};

}  // namespace morvik
