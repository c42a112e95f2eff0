#pragma once

#include <functional>
#include <string_view>

#include "client/runtime/cached_pref.h"
#include "core/collections/grid.h"
#include "rules/common/text_key.h"
#include "rules/tutorial/tutorial_types.h"
#include "ui/stack/stack_types.h"

namespace morvik {

class ActivityManager;
class BattleActivity;
class BattleViewController;

// What the tutorials do at the start of the player's turns: the scripts of the onboarding's battles, the steps of the
// two flows about items, and the one-time tips. It belongs to the battle's screen, on which its delays run.
class BattleTutorials {
public:
    using Action = std::function<void()>;

    explicit BattleTutorials(BattleActivity& activity) : _activity(activity) {}

    void Reset();           // before a battle
    bool CheckTutorials();  // true when a tutorial takes this turn
    bool ShowTutorialIfNeeded(SimpleTutorialType tutorial);
    void FinishTutorialIfNeeded();  // the battle is over
    void CountSpecial();            // whoever has cast a dozen needs no reminder

private:
    BattleViewController& View() const;
    ActivityManager& Manager() const;

    // onboarding_battles.cpp
    bool PlayScript(std::string_view stepId);
    bool ForceListedMove(std::string_view stepId);
    bool TeachColours();
    void ExplainColours();

    // battle_tips.cpp
    bool GuideItemStep(std::string_view stepId);
    bool CheckTips();
    bool TeachTargeting();
    void TeachWarBattle();
    int32_t GetHeroToHeal() const;
    bool HasReadySpecial() const;

    void CompleteStep(bool checkNextTutorial);
    void ForceInputDelayed(Action action, float delay);
    void Say(const std::string& textId, Action then);
    Action Free();
    Action Hint();  // frees the input too

    BattleActivity& _activity;
    int32_t _tutorialTurn = 0;  // the player's turns with an active step, from 1
    bool _specialTutorialShown = false;
    CachedPrefInt _specialsCast{"specials_cast"};
};

}  // namespace morvik
