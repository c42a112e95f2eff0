// The map's steps of the tutorial flows, the flows that it starts, and its tips.

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/user_settings.h"
#include "core/support/logging.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/hud/overlay_controller.h"
#include "screens/map/map_activity.h"
#include "screens/map/openers.h"
#include "screens/map/view/map_view_controller.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// True as soon as one owned hero passes the test, and false when no hero is owned.
template <class Test>
bool OwnsHero(const GameProgress& progress, Test test) {
    return std::ranges::any_of(progress.Heroes->OwnedIdToHeroDefinitions.Values(),
                               [&](const auto& owned) { return test(*owned); });
}

// For a step whose goal has been reached already. Input stays stopped on return; CheckTutorials
// allows it again once no step is active.
void StopInputAndSkipTo(ActivityManager& manager, std::string_view stepId) {
    manager.StopAllUserInput();
    TutorialTracker::Get().SkipUntilStep(stepId);
}

}  // namespace

// ---- flows that begin here ----

void MapActivity::StartSeason2TutorialIfNeeded() {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (!tracker.CanStart(TutorialType::Season2Available) ||
        !Config().Map->IsSeason2Open(*Progress().Map, Progress().Time))
        return;
    tracker.StartSeason2AvailableTutorial();
    // The flow is started at once, but its first step is announced from a delayed action.
    BehaviourExtension::ExecuteDelayedAction(*this, [&tracker] { tracker.BroadcastActiveStep(); });
}

bool MapActivity::StartTutorialIfNeeded(const LevelId& levelId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    const MapConfiguration& map = *Config().Map;
    // Provinces are compared by their index, so a flow that was missed can still start later: one
    // that unlocks at index 2 is due at 2, 3 and beyond.
    const auto isDue = [&](TutorialType flow, const std::string& fromProvince) {
        return tracker.CanStart(flow) && map.GetProvinceIndex(levelId.ProvinceId) >= map.GetProvinceIndex(fromProvince);
    };
    // Asks whether the level-up would succeed now, for the definition the hero has active. Without
    // this the special flow could start with no hero to carry it out.
    const auto canLearn = [this](const KeyHeroDefinitionPair& hero) {
        return Progress().Heroes->CanLevelUpHeroSpecial(hero.Key, hero.ActiveHeroDefinition().Id) ==
               OperationResult::Ok;
    };

    // The order matters when both flows are due: the special one wins and the weapon one is left
    // for a later call. If no hero can learn, the weapon flow gets its turn at once.
    if (isDue(TutorialType::SpecialLevelUp, map.HeroSpecialLevelUpUnlockAtProvince) && OwnsHero(Progress(), canLearn)) {
        tracker.StartSpecialLevelUpTutorial();
    } else if (isDue(TutorialType::WeaponLevelUp, map.WeaponsUnlockAtProvince)) {
        tracker.StartWeaponLevelUpTutorial();
    } else {
        return false;
    }
    return true;
}

// ---- steps ----

void MapActivity::CheckTutorials() {
    // Nothing is forced or released while another screen is in front.
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tracker = TutorialTracker::Get();
    if (!tracker.ActiveStep()) {
        Manager().AllowUserInput();
        // Tips come only when no flow has an active step. The badge tip is tried only if the hard
        // mode tip did not take this turn, so the two do not compete for the input.
        if (!StartHardModeTutorialsIfNeeded()) StartAssassinBadgeTutorialIfNeeded();
        return;
    }
    // Both helpers return true when the step is theirs, even if they skipped it, so the chain
    // below sees only the steps that neither knows.
    if (GuideToLevel(tracker.ActiveStepId()) || GuideToRoster(tracker.ActiveStepId())) return;

    OverlayController& hud = Manager().OverlayController();
    if (tracker.IsAt(TutorialSteps::AssassinBadgeOpenInventory)) {
        hud.SetBottomButtonRow(1);
        tracker.ForceStepTap(hud.InventoryButton(), ArrowPosition::Up, tracker.ActiveStepText(),
                             engine::Alignment::UpperCenter);
    } else if (tracker.IsAt(TutorialSteps::Season2AvailableGateClick)) {
        GuideToSeason2();
    } else if (tracker.IsAt(TutorialSteps::HeroSpecialStart) || tracker.IsAt(TutorialSteps::WeaponLevelUpStart)) {
        tracker.StartActivityForActiveStep();
    } else if (tracker.IsAt(TutorialSteps::LevelUpCompleted)) {
        tracker.CompleteActiveStep(true);
    } else if (tracker.IsAt(TutorialSteps::SummonClaimDailyWeapon)) {
        _view->ShowWorldView(false);
    }
}

bool MapActivity::GuideToLevel(std::string_view stepId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    // Read from the first season at normal difficulty, whichever map is on show, because these
    // steps belong to that campaign.
    const LevelId current = Progress().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal);
    // The province is opened first, since the view is asked for a button by the level's index
    // alone. Indexes count from zero, so {"province_1", 3} is the fourth level.
    const auto forceLevel = [&](const LevelId& level, ArrowPosition arrow) {
        OpenProvince(level);
        tracker.ForceStepTap(_view->GetLevelButton(level.Index), arrow);
    };
    // A level that has been won is not forced again; the flow jumps to the step named here
    // instead.
    const auto forceUnlessWon = [&](const LevelId& level, ArrowPosition arrow, std::string_view stepAfterIt) {
        Progress().Map->IsLevelCompleted(level) ? StopInputAndSkipTo(Manager(), stepAfterIt) : forceLevel(level, arrow);
    };

    if (stepId == TutorialSteps::MapSelectLevel) {
        forceLevel({current.ProvinceId, 0}, ArrowPosition::Down);
    } else if (stepId == TutorialSteps::MapSelectLevel2) {
        // The completer is fetched while this step is active and called on the tap, before the
        // battle starts. Unlike forceLevel, this branch opens no province: it points at button 0
        // of the view as it stands.
        const auto begin = [this, complete = tracker.StepCompleter()] {
            complete();
            StartBattleActivity({"province_2", 0});
        };
        Manager().ForceUserInput(_view->GetLevelButton(0), begin, ArrowPosition::Up, {},
                                 engine::Alignment::MiddleCenter, true, true);
    } else if (stepId == TutorialSteps::Battle12Start) {
        forceLevel(current, ArrowPosition::Left);
    } else if (stepId == TutorialSteps::NewHeroOpenLevel) {
        forceLevel(Manager().Configurations().TutorialFlowConfiguration().NewHeroLevelId, ArrowPosition::TopRight);
    } else if (stepId == TutorialSteps::Battle14Start) {
        forceUnlessWon({"province_1", 3}, ArrowPosition::Right, TutorialSteps::OpenRosterUpgrade);
    } else if (stepId == TutorialSteps::Battle15Start) {
        forceUnlessWon({"province_1", 4}, ArrowPosition::Down, TutorialSteps::FirstProvinceStory);
    } else {
        return false;
    }
    return true;
}

bool MapActivity::GuideToRoster(std::string_view stepId) {
    const bool forLevel = stepId == TutorialSteps::OpenHeroRoster,
               forAscension = stepId == TutorialSteps::OpenRosterUpgrade;
    // The step for the special has no skip test of its own, so it goes straight to the last branch
    // below.
    if (!forLevel && !forAscension && stepId != TutorialSteps::OpenRosterForSpecial) return false;

    // One hero above level 1 shows that the lesson is learnt. The flow then resumes at
    // Battle14Start, a step that GuideToLevel handles.
    if (forLevel &&
        OwnsHero(Progress(), [](const KeyHeroDefinitionPair& hero) { return hero.HeroDefinition.Level > 1; })) {
        Logging::LogWarning("Skipping level up tutorial since hero is already leveled up!");
        StopInputAndSkipTo(Manager(), TutorialSteps::Battle14Start);
    } else if (forAscension && OwnsHero(Progress(), [](const KeyHeroDefinitionPair& hero) {
                   return hero.HeroDefinition.AscensionLevel > 1;
               })) {
        Logging::LogWarning("Skipping ascension tutorial since hero is already ascended!");
        StopInputAndSkipTo(Manager(), TutorialSteps::Battle15Start);
    } else {
        TutorialTracker& tracker = TutorialTracker::Get();
        OverlayController& hud = Manager().OverlayController();
        // The world view and button row 0 are set before the tap is forced on the roster button.
        _view->ShowWorldView(false);
        hud.SetBottomButtonRow(0);
        // The special step passes an empty text, while the other two bring the text of the active
        // step.
        tracker.ForceStepTap(hud.RosterButton(), ArrowPosition::Up,
                             forLevel || forAscension ? tracker.ActiveStepText() : TextKey());
    }
    return true;
}

void MapActivity::GuideToSeason2() {
    _view->ShowWorldView(false);
    const auto travelled = [this, complete = TutorialTracker::Get().StepCompleter()] {
        complete();
        // The player may leave the map during the delay, so the status is tested again before the
        // dialog is shown.
        BehaviourExtension::ExecuteDelayedAction(*this, 1, [this] {
            if (Status == ActivityStatus::Active) ShowSeason2BeginDialog(Manager());
        });
    };
    Manager().ForceUserInput(Manager().OverlayController().Season2Button(), travelled, ArrowPosition::Down, {},
                             engine::Alignment::MiddleCenter, true, true);
}

// ---- tips ----

bool MapActivity::StartHardModeTutorialsIfNeeded() {
    const TutorialTracker& tracker = TutorialTracker::Get();
    const MapConfiguration& map = *Config().Map;
    // The tip belongs to the world view of the first season; in a province or on another season's
    // map it waits.
    if (!map.HardModeEnabled || !_view->ShowingWorld() ||
        UserSettings::Settings().ActiveMapSeason != MapSeasons::Season1)
        return false;
    const bool open = map.IsProgressEnoughToAccessHardMode(*Progress().Map, MapSeasons::Season1);
    // One button has two tips: one for when hard mode is open, the other for when the button can
    // be seen but hard mode is still closed. Each is tracked and completed on its own.
    const SimpleTutorialType tip = open ? SimpleTutorialType::HardModeUnlocked : SimpleTutorialType::HardModeVisible;
    if (!tracker.IsDue(tip) ||
        !(open || map.IsProgressEnoughToShowHardModeButton(*Progress().Map, MapSeasons::Season1)))
        return false;

    // The closed tip names the province by a number counted from one: index 4 is shown as 5.
    const TextKey text =
        open ? TextKey("tutorial.hardmode.unlocked")
             : TextKey("tutorial.hardmode.visible", map.GetProvinceIndex(map.HardModeUnlockAtProvince) + 1);
    // Completed on the tap and not when shown, so a tip that was never tapped stays due.
    const auto tapped = [this, tip] {
        Manager().ProgressManager().CompleteSimpleTutorial(tip);
        Manager().AllowUserInput();
    };
    // The delay leaves time for the screen to change or a flow to start, so status, tutorial and
    // button are tested again. The values are captured by copy because this method has returned by
    // then.
    BehaviourExtension::ExecuteDelayedAction(*this, 0.3f, [=, this] {
        engine::Transform& button = Manager().OverlayController().HardModeButton();
        if (Status != ActivityStatus::Active || Manager().IsTutorialRunning() || !button.Owner().ActiveInTree()) return;
        Manager().ForceUserInput(button, tapped, ArrowPosition::Down, text, engine::Alignment::MiddleCenter, true,
                                 true);
    });
    // True means that the tip was scheduled; it can still be dropped after the delay. The badge
    // tip is held back in both cases.
    return true;
}

void MapActivity::StartAssassinBadgeTutorialIfNeeded() {
    if (!_view->ShowingWorld()) return;  // in a province the button has left the screen
    engine::Transform& button = Manager().OverlayController().AssassinLootButton();
    if (!TutorialTracker::Get().IsDue(SimpleTutorialType::AssassinBadge) || !button.Owner().ActiveInTree()) return;
    const std::string badgeId = InventoryConfiguration::LotteryAssassinBadgeItemId;
    // The cast is to a reference, so it throws if the configured item is not a lottery token.
    const auto& badge = dynamic_cast<const LotteryTokenItemConfiguration&>(Config().Inventory->GetItem(badgeId));
    // The tip waits for enough badges: if the configuration asks for 10, a player with 9 does not
    // see it yet.
    if (Progress().Inventory->GetItemAmount(badgeId) < badge.AmountForSummon) return;

    // The button has opened its dialog by then.
    const auto tapped = [this] {
        // The tip is done with the first tap, but the input comes back only through the callback
        // of the message that follows.
        Manager().ProgressManager().CompleteSimpleTutorial(SimpleTutorialType::AssassinBadge);
        TutorialTracker::Get().ShowMessage("tutorial.assassin_badge_use", [this] { Manager().AllowUserInput(); });
    };
    Manager().ForceUserInput(button, tapped, ArrowPosition::Left, "tutorial.assassin_badge",
                             engine::Alignment::MiddleCenter, true, true);
}

}  // namespace morvik
