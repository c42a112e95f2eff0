// The scripts of the onboarding's battles. Their boards are made for these moves: see tools/onboarding_boards.cpp.

#include "client/content/localisation/language_keys.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/tutorial/battle_tutorials.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace {

// One scripted turn: on turn Turn of the step StepId the player is held to a single input. Is
// decides which fields are read. A switch takes From, To and Hand; a tap on a tile takes From
// alone and on a hero From.X alone, so those rows leave To and Hand at their defaults.
struct ForcedMove {
    enum Kind { Switch, TapTile, TapHero };

    std::string_view StepId;
    int32_t Turn;
    Kind Is;
    Position From = {}, To = {};  // a hero's index is From.X
    HandOrientation Hand = HandOrientation::Left;
    const char* Text = nullptr;     // shown with it
    const char* Message = nullptr;  // dismissed before it
};

constexpr HandOrientation LeftHand = HandOrientation::Left, RightHand = HandOrientation::Right;

// clang-format off
constexpr ForcedMove ForcedMoves[] = {
    {"battle_1",   1, ForcedMove::Switch,  {2, 1}, {1, 1}, LeftHand},
    {"battle_1",   2, ForcedMove::Switch,  {3, 4}, {3, 3}, RightHand},
    {"battle_1",   3, ForcedMove::TapHero, {1, 0}},
    {"battle_2",   1, ForcedMove::Switch,  {6, 2}, {6, 3}, RightHand},
    {"battle_2",   2, ForcedMove::Switch,  {2, 2}, {1, 2}, LeftHand},
    {"battle_2",   3, ForcedMove::Switch,  {5, 0}, {5, 1}, LeftHand},
    {"battle_2",   4, ForcedMove::Switch,  {3, 3}, {3, 2}, LeftHand},
    {"battle_3",   1, ForcedMove::Switch,  {2, 2}, {3, 2}, RightHand, "battle.match4_ver_1"},
    {"battle_3",   2, ForcedMove::TapTile, {3, 3}, {},     {},        "battle.match4_ver_2"},
    {"battle_3",   3, ForcedMove::Switch,  {2, 2}, {3, 2}, LeftHand,  "battle.match4_square_1"},
    {"battle_3",   4, ForcedMove::TapTile, {3, 2}, {},     {},        "battle.match4_square_2"},
    {"battle_3",   5, ForcedMove::Switch,  {3, 2}, {3, 3}, LeftHand,  "battle.match5_1"},
    {"battle_3",   6, ForcedMove::TapTile, {3, 3}, {},     {},        "battle.match5_2"},
    {"battle_1_1", 1, ForcedMove::Switch,  {6, 1}, {5, 1}, RightHand, "battle.elements_2", "battle.elements_1"},
    {"battle_1_1", 2, ForcedMove::Switch,  {2, 2}, {1, 2}, LeftHand,  "battle.elements_3"},
    {"battle_1_2", 1, ForcedMove::Switch,  {4, 3}, {4, 4}, LeftHand},
    {"battle_1_2", 2, ForcedMove::TapHero, {2, 0}, {},     {},        "healing_special"},
    {"battle_1_3", 1, ForcedMove::Switch,  {0, 3}, {0, 2}, LeftHand},
    {"battle_1_3", 2, ForcedMove::Switch,  {3, 4}, {4, 4}, LeftHand},
    {"battle_1_3", 3, ForcedMove::Switch,  {3, 0}, {4, 0}, LeftHand,  nullptr,         "armor_enemy_1"},
    {"battle_1_3", 4, ForcedMove::TapHero, {1, 0}, {},     {},        "armor_rending", "armor_enemy_2"},
};
// clang-format on

void ShowLeftAligned(ActivityManager& manager, const TextKey& text, const SpriteRef& picture,
                     std::function<void()> then) {
    manager.ShowMessageBox(std::move(then), text, engine::Alignment::MiddleLeft, picture,
                           engine::Alignment::MiddleCenter, true);
}

}  // namespace

// Answers whether a script takes this turn. The table is asked first, so a row for the current
// step and turn wins over the cases below.
bool BattleTutorials::PlayScript(std::string_view stepId) {
    if (ForceListedMove(stepId)) return true;
    // TeachColours gives the final answer for this step; its false means that the turn is the
    // player's own.
    if (stepId == TutorialSteps::Battle11) return TeachColours();

    if (stepId == TutorialSteps::FourthOnboardingBattle && _tutorialTurn == 1) {
        // The second message is started by the dismissal of the first, so the two never overlap.
        ForceInputDelayed([this] { Say("battle.enemy_turns", [this] { Say("battle.killdragon", Hint()); }); },
                          BattleActivity::DimmerDelay);
    } else if (stepId == TutorialSteps::Battle13 && _tutorialTurn == 5) {
        ForceInputDelayed([this] { Say("armor_finish", Free()); }, 2);
    } else if (stepId == TutorialSteps::Battle15 && _tutorialTurn == 1) {
        ShowLeftAligned(Manager(), "tutorial.boss.features", {}, Hint());
    } else {
        return false;
    }
    return true;
}

// Finds the row by step and turn together. For "battle_1" on turn 2 that is the switch of {3, 4}
// with {3, 3}; on turn 4 no row fits and the answer is false.
bool BattleTutorials::ForceListedMove(std::string_view stepId) {
    const ForcedMove* const move = std::ranges::find_if(
        ForcedMoves, [&](const ForcedMove& row) { return row.StepId == stepId && row.Turn == _tutorialTurn; });
    if (move == std::end(ForcedMoves)) return false;

    // The action may run after this method has returned. The captured pointer stays good because
    // it points into the constant table and not at a local.
    const Action force = [this, move] {
        const TextKey text = move->Text ? TextKey(Language::GetTutorialText(move->Text)) : TextKey();
        switch (move->Is) {
            case ForcedMove::Switch: return View().ForceSwitchElements(move->From, move->To, move->Hand, text);
            case ForcedMove::TapTile: return View().ForceClickElement(move->From, ArrowPosition::Down, Free(), text);
            case ForcedMove::TapHero: return View().ForceClickHero(move->From.X, Free(), text);
        }
    };
    // The first two battles force their move without a delay; the others wait until the dimmer's
    // delay has passed.
    const bool atOnce =
        stepId == TutorialSteps::FirstOnboardingBattle || stepId == TutorialSteps::SecondOnboardingBattle;
    // A row with a Message hands the move over as what follows its dismissal. On turn 4 of
    // "battle_1_3" the player first reads "armor_enemy_2", and then hero 1 is forced with the text
    // "armor_rending".
    ForceInputDelayed([this, move, force] { move->Message ? Say(move->Message, force) : force(); },
                      atOnce ? 0 : BattleActivity::DimmerDelay);
    return true;
}

// After the two forced switches.
bool BattleTutorials::TeachColours() {
    if (_tutorialTurn == 3) {
        ForceInputDelayed([this] { ExplainColours(); }, BattleActivity::DimmerDelay);
        return true;
    }
    // Reached on turns other than 3. Until a special is ready the turn stays unscripted, and the
    // flag lets the lesson run once. A special that is ready on turn 3 is left for a later turn.
    if (_specialTutorialShown || !HasReadySpecial()) return false;
    // Set before the delayed message is queued, so that a further call during the delay cannot
    // queue a second one.
    _specialTutorialShown = true;
    ForceInputDelayed([this] { Say("battle.special", Hint()); }, BattleActivity::DimmerDelay);
    return true;
}

// Holds the player to a tap on the elements button, then runs the lesson as a chain: the chart
// opens on the tap, and its dismissal brings the closing message with the usual hint.
void BattleTutorials::ExplainColours() {
    const Action showChart = [this] {
        _activity.HideElementsInfo();  // the button's own, whose dismissal would end the lesson
        ShowLeftAligned(Manager(), "battle.elementsinfo", View().ElementsHelperSprite(),
                        [this] { Say("battle.end", Hint()); });
    };
    // The button lies in the lowest corner: there is no room for an arrow below it.
    Manager().ForceUserInput(View().ElementsHelper().RectTransform(), showChart, ArrowPosition::TopRight,
                             "tutorial.battle.elements_4", engine::Alignment::MiddleCenter, true, true);
}

}  // namespace morvik
