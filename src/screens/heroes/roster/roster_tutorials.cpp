// The roster's steps of the tutorial flows, the flows that it starts, and its tips about trainers.

#include <algorithm>

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/heroes/roster/roster_view_controller.h"
#include "screens/map/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

// The lessons are tied to these three definitions: cards are looked up by them together with level
// and ascension level, and the rifle also decides which parts ShowTutorialDisassemblyResult
// displays.
constexpr const char* LessonHeroId = "combat_specialist";
constexpr const char* LessonRifleId = "assault_rifle_ak";
constexpr const char* LessonPistolId = "pistol_pp";

}  // namespace

// Guides the step that the tracker stands at, or looks for something to begin when there is none.
// Hero steps are tried first; GuideWeaponStep gets the id when GuideHeroStep has returned false.
void RosterActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tracker = TutorialTracker::Get();
    if (!tracker.ActiveStep()) {
        // Input is released before the search, since what begins there may force it onto one
        // target again, and a later release would undo that.
        Manager().AllowUserInput();
        return StartTutorialsIfNeeded();
    }
    if (!GuideHeroStep(tracker.ActiveStepId())) GuideWeaponStep(tracker.ActiveStepId());
}

// Without a card the flow cannot go on: it ends here, rather than leave the player with nothing to tap.
void RosterActivity::ForceCard(engine::Transform* card, ArrowPosition arrow, bool hasText, engine::Alignment anchor) {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (card) return tracker.ForceStepTap(*card, arrow, hasText ? tracker.ActiveStepText() : TextKey(), anchor);
    // A missing hero does not end the flow at these two steps. The roster closes and the flow
    // moves on: from SelectHero to Battle14Start, from SelectHeroUpgrade to Battle15Start.
    if (tracker.IsAt(TutorialSteps::SelectHero) || tracker.IsAt(TutorialSteps::SelectHeroUpgrade)) {
        const std::string_view next =
            tracker.IsAt(TutorialSteps::SelectHero) ? TutorialSteps::Battle14Start : TutorialSteps::Battle15Start;
        return Close([&tracker, next] { tracker.SkipUntilStep(next); });
    }
    tracker.SkipUntilStep({});
}

// ---- heroes ----

bool RosterActivity::GuideHeroStep(std::string_view stepId) {
    // True means that the step was one of the heroes' own, even if its card was missing and the
    // flow was skipped or aborted; false passes the id on to GuideWeaponStep.
    constexpr engine::Alignment middle = engine::Alignment::MiddleCenter;
    if (stepId == TutorialSteps::SelectHero || stepId == TutorialSteps::SelectHeroUpgrade) {
        // SelectHero wants the lesson's hero at level 1, SelectHeroUpgrade at level 20, both at
        // ascension level 1.
        ForceCard(GetTutorialHeroPortrait(stepId == TutorialSteps::SelectHero ? 1 : 20, 1), ArrowPosition::Right, true,
                  middle);
    } else if (stepId == TutorialSteps::OpenHeroCardForSpecial) {
        // The projection turns each id into the result of CanLevelUpHeroSpecial, so find stops at
        // the first hero in roster order whose result is Ok. With no such hero, ForceCard gets a
        // null card and ends the flow.
        const std::vector<std::string> ids = OrderedOwnedHeroesIds();
        const auto pupil = std::ranges::find(ids, OperationResult::Ok, [this](const std::string& id) {
            const Heroes& heroes = *Progress().Heroes;
            return heroes.CanLevelUpHeroSpecial(id, heroes.GetOwnedHero(id).ActiveHeroDefinition().Id);
        });
        if (pupil != ids.end()) _view->HighlightHeroForTutorial(*pupil);
        ForceCard(pupil == ids.end() ? nullptr : GetHeroPortraitForTutorial(*pupil), ArrowPosition::Down, false,
                  middle);
    } else if (stepId == TutorialSteps::HeroClassUnlockedTutorialStart) {
        // The id is empty when no hero qualifies, and the lookup below then finds no card. Instead
        // of leaving that to ForceCard, this step aborts the tutorial and frees the input itself.
        const std::string hero = FindOwnedHeroEligibleForTalents();
        if (!hero.empty()) _view->HighlightHeroForTutorial(hero);
        if (engine::Transform* card = GetHeroPortraitForTutorial(hero)) {
            ForceCard(card, ArrowPosition::Right, true, middle);
        } else {
            TutorialTracker::Get().AbortCurrentTutorial();
            Manager().AllowUserInput();
            Logging::LogWarning("Hero class tutorial aborted, no card was found for " + hero);
        }
    } else if (stepId == TutorialSteps::GoToProvince) {
        GoToProvince(Manager(), Manager().Configurations().TutorialFlowConfiguration().NewHeroLevelId);
        TutorialTracker::Get().StopInputAndCompleteExpectedStep();
    } else {
        return false;
    }
    return true;
}

// The id's place in the ordered ids serves as the portrait's index, so the view must show its
// cards in that same order: the third id asks for portrait 2. An id that is not in the list gives
// null.
engine::Transform* RosterActivity::GetHeroPortraitForTutorial(const std::string& ownedHeroId) {
    const std::vector<std::string> ids = OrderedOwnedHeroesIds();
    const auto place = std::ranges::find(ids, ownedHeroId);
    return place == ids.end() ? nullptr : _view->GetPortraitTransform(static_cast<int32_t>(place - ids.begin()));
}

// Sorts the roster, then walks it for the lesson's hero at exactly this level and ascension level;
// one trained further does not count. A null result makes ForceCard take its fallback.
engine::Transform* RosterActivity::GetTutorialHeroPortrait(int32_t heroLevel, int32_t ascensionLevel) {
    _view->SortHeroesForTutorial();
    std::string seen;
    for (const std::string& id : OrderedOwnedHeroesIds()) {
        engine::Transform* const card = GetHeroPortraitForTutorial(id);
        if (!card) break;
        const HeroDefinition& hero = Progress().Heroes->GetOwnedHero(id).HeroDefinition;
        if (hero.Id == LessonHeroId && hero.Level == heroLevel && hero.AscensionLevel == ascensionLevel) return card;
        seen += "[" + hero.Id + "/" + std::to_string(hero.Level) + "/" + std::to_string(hero.AscensionLevel) + "]";
    }
    engine::EngineLog::Write(LogKind::Error, "Couldn't find tutorial hero combat_specialist/" +
                                                 std::to_string(heroLevel) + "/" + std::to_string(ascensionLevel) +
                                                 " in roster " + seen);
    return nullptr;
}

// Finds the hero that the class tutorial is about: the first by power among those who can learn
// talents, or an empty id. StartTutorialsIfNeeded uses it as a condition, and GuideHeroStep
// searches again for the card.
std::string RosterActivity::FindOwnedHeroEligibleForTalents() const {
    const LogicConfiguration& config = *Progress().Config;
    if (!config.HeroClass->Enabled || Progress().Progression->XpLevel < config.HeroClass->TalentTreeXpLevelRequirement)
        return {};
    const HeroOrder order = _view->HeroSorter().Order();
    const KeyHeroDefinitionPair* best = nullptr;
    for (const auto& owned : Progress().Heroes->OwnedIdToHeroDefinitions.Values()) {
        const HeroConfiguration& hero = config.Battle->GetHeroConfig(owned->HeroDefinition.Id);
        if (hero.IsTrainer || hero.ClassType == HeroClassType::None || !owned->HeroDefinition.CanLearnTalents(config))
            continue;
        if (!owned->ActiveHeroDefinition().CanLearnTalents(config)) continue;  // a new costume's card has no talents
        // A negative result means that this hero sorts before the best so far, so on a tie the
        // earlier one stays.
        if (!best || order.CompareOwnedHeroes(*owned, *best, HeroSortingType::ByPower) < 0) best = owned.get();
    }
    return best ? best->Key : "";
}

// ---- weapons ----

void RosterActivity::GuideWeaponStep(std::string_view stepId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    const TutorialsState& tutorials = *Progress().Tutorials;
    const auto forceTap = [this](engine::Transform& target, Action onClick) {
        Manager().ForceUserInput(target, std::move(onClick), ArrowPosition::Up, {}, engine::Alignment::MiddleCenter,
                                 true, true);
    };

    if (stepId == TutorialSteps::SelectWeaponsRosterTab) {
        // The lesson's weapon is added first, because ShowLevelUpIndicators changes just the items
        // that are in the list when it runs. The indicators come back at WeaponConfirmDisassemble.
        _view->AddTutorialWeapon();
        _view->SortWeaponsForTutorial();
        _view->ShowLevelUpIndicators(false);
        tracker.ForceStepTap(_view->WeaponsTab(), ArrowPosition::Down);
    } else if (stepId == TutorialSteps::SelectWeaponToLevelUp || stepId == TutorialSteps::SelectWeaponToDisassemble) {
        const char* const weaponId = stepId == TutorialSteps::SelectWeaponToLevelUp ? LessonRifleId : LessonPistolId;
        ForceCard(GetTutorialWeaponPortrait(weaponId), ArrowPosition::Down, true, engine::Alignment::LowerCenter);
    } else if (stepId == TutorialSteps::WeaponDisassemble) {
        // The explanation is shown when the FreeDisassembly modifier is on or the step belongs to
        // another flow. In the WeaponLevelUp flow without that modifier, the lesson jumps to
        // SelectWeaponToLevelUp.
        if (tutorials.IsModifierEnabled(GameLogicModifier::FreeDisassembly) ||
            tutorials.CurrentTutorialType != TutorialType::WeaponLevelUp) {
            return tracker.ShowMessage(tracker.ActiveStepText(), tracker.StepCompleter());
        }
        Manager().StopAllUserInput();
        tracker.SkipUntilStep(TutorialSteps::SelectWeaponToLevelUp);
    } else if (stepId == TutorialSteps::WeaponSelectDisassemble) {
        forceTap(_view->DisassemblyButton(), tracker.StepCompleter());
    } else if (stepId == TutorialSteps::WeaponSelectDisassemble2) {
        forceTap(_view->DisassemblyButton(),
                 [&tracker] { tracker.ShowMessage("tutorial.weapon_disassemble_2_end", tracker.StepCompleter()); });
    } else if (stepId == TutorialSteps::WeaponConfirmDisassemble) {
        GenericButton& confirm = _view->ConfirmDisassemblyButton();
        _view->ShowLevelUpIndicators(true);
        // The button's own action is taken off while the lambda is built, so the forced tap shows
        // the lesson's result and does not run ConfirmDisassembly, which works on the player's
        // selection. The tap puts the action back.
        forceTap(confirm.Transform(), [this, &confirm, ownAction = std::exchange(confirm.OnClick, nullptr)] {
            confirm.OnClick = ownAction;
            ShowTutorialDisassemblyResult();
        });
    }
}

// The pistol was only shown, and the parts came with the flow's start.
void RosterActivity::ShowTutorialDisassemblyResult() {
    Manager().MarkWeaponsAsDirty();
    _view->Refresh();
    const WeaponConfiguration& rifle = Progress().Config->Battle->GetWeaponConfig(LessonRifleId);
    // The parts displayed are what levelling up the rifle costs, read from the configuration for
    // its rarity and 1. This method grants nothing; it fills the dialog.
    const CompositeCost cost = Progress().Config->WeaponLevelUp->GetConfig(rifle.Rarity, 1).LevelUpCost(rifle.Element);
    ActivityManager::Entities parts;
    for (const auto& [itemId, count] : cost.ItemToCount.value()) parts.emplace_back(EntityType::Item, itemId, count);
    ShowCollectBundleItemsDialog(
        Manager(), "roster.disassembly.completed", parts, [this] { _view->OnDisassemblyDone(); },
        "roster.disassembly.received");
    // The step completes as soon as the dialog has been requested; leaving the disassembly mode
    // waits for the dialog's callback.
    TutorialTracker::Get().StopInputAndCompleteExpectedStep();
}

engine::Transform* RosterActivity::GetWeaponPortraitForTutorial(const std::string& ownedWeaponId) {
    const std::vector<std::string> ids = OrderedOwnedWeaponsIds();
    const auto place = std::ranges::find(ids, ownedWeaponId);
    return place == ids.end() ? nullptr : _view->GetPortraitTransform(static_cast<int32_t>(place - ids.begin()));
}

// Those that no team uses come first.
engine::Transform* RosterActivity::GetTutorialWeaponPortrait(const std::string& weaponId) {
    _view->SortWeaponsForTutorial();
    std::string seen;
    // Portraits are searched, not owned ids, so that a weapon shown just for the lesson is found
    // as well.
    for (WeaponPortrait* portrait : _view->VisibleWeaponPortraits()) {
        const std::optional<WeaponDefinition>& weapon = portrait->Definition();
        // A portrait without a definition does not equal the wanted one. A match needs level 1 and
        // ascension level 1, so a pistol at level 2 is passed over and ends up in the log text.
        if (weapon == WeaponDefinition{weaponId, 1, 1}) return &portrait->Transform();
        if (weapon)
            seen += "[" + weapon->Id + "/" + std::to_string(weapon->Level) + "/" +
                    std::to_string(weapon->AscensionLevel) + "]";
    }
    engine::EngineLog::Write(LogKind::Error, "Couldn't find tutorial weapon " + weaponId + "/1/1 in roster " + seen);
    return nullptr;
}

// ---- what begins here ----

void RosterActivity::StartTutorialsIfNeeded() {
    // At most one thing begins in a call, tried in this order: the hero class flow, the trainer
    // weapon tip, the trainer hero tip, the second disassembly lesson.
    TutorialTracker& tracker = TutorialTracker::Get();
    if (tracker.CanStart(TutorialType::HeroClassesUnlocked) && !FindOwnedHeroEligibleForTalents().empty()) {
        tracker.StartHeroClassesUnlockedTutorial();
        RefreshViewOnResume = true;
        return tracker.BroadcastActiveStep();
    }
    // The limit itself still counts: if it is 10, level 10 gets the tips and level 11 does not.
    // The hero class flow above is not bound by it.
    if (Progress().Progression->XpLevel > Progress().Config->Profile->MaxLevelToTriggerExtraTutorials) return;
    if (!TriggerTrainerWeaponTutorial() && !TriggerTrainerHeroTutorial())
        TriggerWeaponDisassemble2TutorialIfNeeded(false);
}

// Returns true when the tip was shown, which keeps the caller from trying the next one. It waits
// for the WeaponLevelUp flow and introduces the first trainer weapon it meets, however many are
// owned.
bool RosterActivity::TriggerTrainerWeaponTutorial() {
    if (!TutorialTracker::Get().IsDue(SimpleTutorialType::TrainerWeaponTutorial) ||
        !Progress().Tutorials->IsTutorialCompleted(TutorialType::WeaponLevelUp))
        return false;
    for (const auto& [id, weapon] : Progress().Weapons->OwnedIdToWeaponDefinitions) {
        if (!Progress().Weapons->GetOwnedWeaponConfiguration(id).IsTrainer) continue;
        _view->HighlightWeaponForTutorial(id);
        // The lambda keeps the id and looks the card up when the message calls back, since a
        // pointer taken now could be out of date by then.
        IntroduceTrainer(SimpleTutorialType::TrainerWeaponTutorial, "tutorial.craft_weapon",
                         [this, id] { return GetWeaponPortraitForTutorial(id); });
        return true;
    }
    return false;
}

// Unlike the weapon tip, this one has no earlier flow to wait for. Owning no trainer hero leaves
// it due for a later check.
bool RosterActivity::TriggerTrainerHeroTutorial() {
    if (!TutorialTracker::Get().IsDue(SimpleTutorialType::TrainerHeroTutorial)) return false;
    for (const auto& [id, hero] : Progress().Heroes->OwnedIdToHeroDefinitions) {
        if (!Progress().Config->Battle->GetHeroConfig(hero->HeroDefinition.Id).IsTrainer) continue;
        _view->HighlightHeroForTutorial(id);
        IntroduceTrainer(SimpleTutorialType::TrainerHeroTutorial, "tutorial.trainer_hero",
                         [this, id] { return GetHeroPortraitForTutorial(id); });
        return true;
    }
    return false;
}

void RosterActivity::IntroduceTrainer(SimpleTutorialType tip, const char* textKey,
                                      std::function<engine::Transform*()> findCard) {
    TutorialTracker::Get().ShowMessage(textKey, [=, this] {
        // The tip counts as done before its card is sought, so a missing card does not bring it
        // back.
        Manager().ProgressManager().CompleteSimpleTutorial(tip);
        const Action free = [this] { Manager().AllowUserInput(); };
        // With a card, input is held on it until the tap runs free; without one, free runs at
        // once, or the player would have nothing to tap.
        engine::Transform* const card = findCard();
        card ? Manager().ForceUserInput(*card, free, ArrowPosition::Down, {}, engine::Alignment::MiddleCenter, true,
                                        true)
             : free();
    });
}

void RosterActivity::TriggerWeaponDisassemble2TutorialIfNeeded(bool forced) {
    TutorialTracker& tracker = TutorialTracker::Get();
    const TutorialsState& tutorials = *Progress().Tutorials;
    // Even a forced call obeys this check; forced skips the conditions below it.
    if (!tutorials.CanStart(TutorialType::WeaponDisassemble2)) return;
    if (!forced) {
        const MapConfiguration& map = *Progress().Config->Map;
        const LevelId reached = Progress().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal);
        // The province must lie beyond the unlocking one: if weapons unlock at index 2, the player
        // must have reached at least index 3. The number of weapons may equal the minimum.
        const bool due =
            tracker.CanStart(TutorialType::WeaponDisassemble2) &&
            !tutorials.IsTutorialCompleted(TutorialType::WeaponDisassemble2) &&
            tutorials.IsTutorialCompleted(TutorialType::WeaponLevelUp) &&
            Progress().Weapons->OwnedIdToWeaponDefinitions.Count() >=
                Manager().Configurations().TutorialFlowConfiguration().MinWeaponsForWeaponDisassemble2Tutorial &&
            map.GetProvinceIndex(reached.ProvinceId) > map.GetProvinceIndex(map.WeaponsUnlockAtProvince);
        if (!due) return;
    }
    // The flow starts with the tap on the tab, not when the arrow appears. CheckTutorials then
    // guides its first step right away.
    const Action begin = [this, &tracker] {
        tracker.StartWeaponDisassemble2Tutorial();
        CheckTutorials();
    };
    Manager().ForceUserInput(_view->WeaponsTab(), begin, ArrowPosition::Down, "tutorial.weapon_disassemble_2_start",
                             engine::Alignment::MiddleCenter, true, true);
}

}  // namespace morvik
