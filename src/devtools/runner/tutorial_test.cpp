// The script that plays a new player's onboarding, from the first line of the story to the second province.

#include "devtools/runner/tutorial_test.h"

#include "devtools/runner/automatic_test_manager.h"
#include "devtools/runner/onboarding_fights.h"

namespace morvik {

namespace {

// Drives the game through one continuous playthrough. Each chapter starts from the screen and
// progress that the chapter before it left behind, so chapters cannot be reordered or run alone.
// The helpers below the chapters mostly wait for a named activity before they touch anything in
// it, and that keeps the script in step with the game.
class TutorialTest {
public:
    explicit TutorialTest(GameWrapper& game) : Game(game) {}

    void PerformOnboarding() {
        Game.ResetDebugManagerFlags();
        // A game that already stands at the first dialog keeps its progress and shows no terms to
        // accept here; from any other step the progress is reset, and the terms come first.
        if (!Game.AtTutorialStep("dialog_1_1")) {
            Game.ResetProgress();
            Game.WaitAndTouch("AcceptTermsButton");
        }
        PlayPrologue();
        SummonHeroes();
        PlayFirstLevels();
        UpgradeStronghold();
        TrainAndFieldHero();
        LevelUpHero();
        // From level 3 on the team stays as it is, so the level can be played by index and moves
        // alone; levels 1 and 2 go through ChangeMemberAndFight instead.
        PlayCampaignLevel(3, OnboardingFights::Level3);
        Game.WaitForActivity("LevelUpActivity");
        Game.WaitForSeconds(1.2f);  // it lies where the last tap was, and takes none at first
        Game.Touch("LevelUpView.ContinueButton");
        AscendHero();
        PlayCampaignLevel(4, OnboardingFights::Level4);
        BuildMine();

        OpenMissions();
        Game.WaitAndTouch("MissionsItemView.ClaimButton", 0);
        Game.MoveStoryForward(1);
        Game.WaitForActivity("MapActivity");
        // The only explicit check of the outcome: after the last story line the map must stand at
        // the first level of the second province. Everything before it relies on the waits.
        Game.Assert(Game.AtMapLevel("province_2/0"));
    }

private:
    // ---- chapters ----

    void PlayPrologue() {
        // The counts of story lines belong to the tutorial's own script. Here two lines lead to
        // the first battle, one to the second, and four to the naming screen; if the story gains
        // or loses a line, the count must follow, or the next wait looks for a screen that is not
        // there.
        Game.MoveStoryForward(2);
        Fight(OnboardingFights::First);
        Game.MoveStoryForward(1);
        Fight(OnboardingFights::Second);

        Game.MoveStoryForward(4);
        Game.WaitForActivity("CommanderInfoActivity");
        Game.TypeTextInInputField("CommanderInfoView.InputField", "AutoTestPlayer");
        Game.WaitForSeconds(1);
        Game.Touch("CommanderInfoView.ConfirmButton");
    }

    void SummonHeroes() {
        // Summon presses its button without waiting for a screen first, so the base has to be on
        // top before each call.
        TellStoryUntilBase(2);
        Summon(2);
        Game.MoveStoryForward(2);
        Fight(OnboardingFights::Third);
        Game.MoveStoryForward(1);
        Fight(OnboardingFights::Fourth);
        TellStoryUntilBase(2);
        Summon(0);
    }

    void PlayFirstLevels() {
        Game.MoveStoryForward(1);
        Fight(OnboardingFights::Level0);
        CollectMissionReward();

        Game.WaitForActivity("BaseActivity");
        // The base is already up at this point, but a forced hint lies over it and has to go
        // before the summon button is used.
        Dismiss();
        Summon(2);

        Game.WaitForActivity("BaseActivity");
        Game.Touch("Overlay.Navigation");
        EnterLevel(1);
        // Puts a weapon on member 4; TrainAndFieldHero later passes false, to change the hero at
        // member 1.
        ChangeMemberAndFight(4, true, OnboardingFights::Level1);
    }

    void UpgradeStronghold() {
        Game.WaitForActivity("BaseActivity");
        Game.SelectBuildingSlot("stronghold");
        Game.Touch("DropDownButton", 0);
        Game.WaitForDialog("UpgradeBuildingDialog");
        Game.TouchDialogButton(0);
        Game.WaitForActivity("BaseActivity");
        // The same button is pressed a second time once the dialog's upgrade has led back to the
        // base; the hint that follows is dismissed after a pause.
        Game.Touch("DropDownButton", 0);
        Game.WaitForSeconds(1.3f);
        Dismiss();
    }

    void TrainAndFieldHero() {
        Build("area2_a1");
        TouchFirstRecipe();
        Game.WaitForDialog("RecipeDialog");
        Game.Touch("RecipeDialog.Button");
        TouchFirstRecipe();  // skips its timer
        Game.WaitForActivity("HeroCardActivity");
        Game.WaitAndTouch("CardButton", 0);
        Game.WaitAndTouch("SummonClaimView.ClaimButton");

        // The claimed hero is fielded in the very next level, so the training has to be complete
        // before EnterLevel.
        Game.MoveStoryForward(1);
        EnterLevel(2);
        ChangeMemberAndFight(1, false, OnboardingFights::Level2);
    }

    void LevelUpHero() {
        // The button's index picks the upgrade on the hero's card: 0 leads to levelling up here,
        // and 1 to ascension in AscendHero.
        PressButtonOfFirstHero(0);
        Game.WaitForActivity("HeroLevelUpActivity");
        // Three entries are chosen before the one press that levels the hero up, so at least three
        // must be on offer.
        for (const int32_t hero : {0, 1, 2}) Game.SelectHeroLevelUpHero(hero);
        Game.Touch("HeroLevelUpView.LevelUpButton");
        CloseUpgradeResults();
    }

    void AscendHero() {
        PressButtonOfFirstHero(1);
        Game.WaitForActivity("HeroAscensionActivity");
        Game.Touch("HeroAscensionView.AscendButton");
        CloseUpgradeResults();
    }

    // Starts on the map and ends with the press that closes the results. ChangeMemberAndFight
    // stops after its last move instead, and leaves what follows the battle to its caller.
    void PlayCampaignLevel(int32_t index, const OnboardingFights::Moves& moves) {
        EnterLevel(index);
        Game.Touch("TeamEditingView.BattleButton");
        Fight(moves);
        Game.WaitForActivity("BattleResultsActivity");
        Game.Touch("BattleResultsView.ContinueButton");
    }

    void BuildMine() {
        TellStoryUntilBase(2);
        Build("area1_a3");
        Game.WaitAndTouch("CollectButton", 0);
    }

    void CollectMissionReward() {
        OpenMissions();
        // Claims the second entry of the list, whereas the end of the onboarding claims the first.
        // Here a dialog confirms the claim and needs its own press.
        Game.Touch("MissionsItemView.ClaimButton", 1);
        Game.WaitForDialog("MissionCompletedDialog");
        Game.Touch("MissionCompletedDialog.ClaimButton");
    }

    // ---- what several chapters do ----

    void Dismiss() { Game.WaitAndTouch("ForcedInput.DismissButton"); }

    void TellStoryUntilBase(int32_t lines) {
        Game.MoveStoryForward(lines);
        Game.WaitForActivity("BaseActivity");
    }

    // Plays the moves strictly in order and returns after the last one, without waiting for the
    // battle to end. PlayCampaignLevel therefore waits for the results itself.
    void Fight(const OnboardingFights::Moves& moves) {
        using Kind = OnboardingFights::Move::Kind;
        Game.WaitForActivity("BattleActivity");
        for (const OnboardingFights::Move& move : moves) {
            // Which fields of a move count depends on its kind: a match uses First and Second, a
            // shield only First, a special only Hero, and the last two kinds none.
            switch (move.Is) {
                case Kind::Match: Game.Match(move.First, move.Second); break;
                case Kind::Shield: Game.UseSpecialShield(move.First); break;
                case Kind::Special: Game.UseHeroSpecial(move.Hero); break;
                case Kind::Dismiss: Dismiss(); break;
                case Kind::ShowElements:
                    // Waits for the player's turn here, since the helper button is pressed
                    // directly and not through one of the game's move calls.
                    Game.WaitForUserTurnInBattle();
                    Game.WaitAndTouch("BattleView.ElementsHelper");
                    break;
            }
        }
    }

    // Expects the base to be reachable, builds the first building offered for the slot, and then
    // presses the first drop-down button back at the base. What that press starts is left to the
    // caller, such as the training camp in TrainAndFieldHero.
    void Build(const std::string& slot) {
        Game.SelectBuildingSlot(slot);
        Game.WaitForActivity("ConstructBuildingActivity");
        Game.Touch("ConstructBuildingButton.BuildButton", 0);
        Game.WaitForActivity("BaseActivity");
        Game.Touch("DropDownButton", 0);
    }

    // The entry is a position in the list of summons, not an id, so a change in that list's order
    // changes what is drawn.
    void Summon(int32_t entry) {
        Game.Touch("Overlay.SummonButton");
        Game.WaitForActivity("SummonSelectionActivity");
        Game.Touch("SummonSelectionItem", entry);
        Game.WaitForActivity("SummonShowcaseActivity");
        Game.Touch("SummonShowcaseView.DrawButtonX1");
        Game.WaitForActivity("SummonActivity");
        Game.WaitAndTouch("SummonClaimView.ClaimButton");
    }

    void OpenMissions() {
        Game.WaitForActivity("BaseActivity");
        Game.Touch("Overlay.Missions");
        Game.WaitForActivity("MissionsActivity");
    }

    // Leaves the game in team editing with no battle begun, so that callers can change the team
    // first or press the battle button at once.
    void EnterLevel(int32_t index) {
        Game.WaitForActivity("MapActivity");
        Game.SelectMapLevel(index);
        Game.WaitForActivity("LevelInfoActivity");
        Game.Touch("LevelInfoView.ContinueButton");
        Game.WaitForActivity("TeamEditingActivity");
    }

    // Done has to be pressed before Battle, as the selector is still open after the choice. The
    // short pauses let the view settle between the touches.
    void ChangeMemberAndFight(int32_t member, bool weapon, const OnboardingFights::Moves& moves) {
        Game.SelectTeamEditMember(member, weapon);
        Game.WaitForSeconds(0.2f);
        Game.SelectInTeamEditSelector(0);
        Game.Touch("TeamEditingView.DoneButton");
        Game.WaitForSeconds(0.2f);
        Game.Touch("TeamEditingView.BattleButton");
        Fight(moves);
    }

    void TouchFirstRecipe() {
        Game.WaitForActivity("TrainingCampActivity");
        Game.Touch("TrainingCampItemView.TextButton", 0);
    }

    // Can only begin on the map, and always takes the first portrait of the roster; LevelUpHero
    // and AscendHero rely on both meeting the same place in that list.
    void PressButtonOfFirstHero(int32_t button) {
        Game.WaitForActivity("MapActivity");
        Game.Touch("Overlay.Roster");
        Game.WaitForActivity("RosterActivity");
        Game.SelectRosterPortrait(0);
        Game.WaitForActivity("HeroCardActivity");
        Game.Touch("CardButton", button);
    }

    void CloseUpgradeResults() {
        Game.WaitForActivity("UpgradeResultsActivity");
        Game.WaitAndTouch("UpgradeResultsView.OkButton");
    }

    // Borrowed, not owned: the game must outlive the test object, which lives for a single call.
    GameWrapper& Game;
};

}  // namespace

// The lambda captures nothing and builds a fresh TutorialTest for each run, so no state of the
// script passes from one run to the next.
void AddTutorialTest() {
    AutomaticTestManager::AddTest(
        {"TutorialTest", "PerformOnboarding", [](GameWrapper& game) { TutorialTest(game).PerformOnboarding(); }});
}

}  // namespace morvik
