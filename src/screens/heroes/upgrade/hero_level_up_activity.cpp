/*
 * Runs the screen on which one hero or costume is levelled up by giving up others. The view hands
 * in a selection; LevelUp checks it, gathers warnings and asks the player, then the war teams are
 * looked at, and the selection is checked once more before the results screen opens. The questions
 * in between only read the player's progress and the configuration. Prepare has to run before
 * Enter, because it creates the view and stores the ids that Hero() depends on.
 * RefreshViewOnResume carries the news of a started level-up over to the next Resume.
 */
#include "screens/heroes/upgrade/hero_level_up_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/upgrade/hero_level_up_view_controller.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"

namespace morvik {

COMPONENT_FIELDS(HeroLevelUpActivity) = {};

void StartHeroLevelUpActivity(ActivityManager& screens, const std::string& ownedHeroId,
                              const std::optional<std::string>& costumeId) {
    HeroLevelUpActivity& screen = screens.Screen<HeroLevelUpActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(ownedHeroId, costumeId); });
}

void HeroLevelUpActivity::Prepare(std::string ownedHeroId, OptionalCostumeId costumeId) {
    InstantiateView(_view);
    OwnedHeroId = std::move(ownedHeroId);
    CostumeId = std::move(costumeId);
}

void HeroLevelUpActivity::Enter() {
    _view->Prepare(*this);
    Activity::Enter();
    // The view has just been filled in full, so a flag left from an earlier visit would only cause
    // a needless second rebuild.
    RefreshViewOnResume = false;
}

void HeroLevelUpActivity::Resume() {
    // A dialog above may have sold food.
    std::exchange(RefreshViewOnResume, false) ? _view->Refresh() : _view->RefreshXpAndCost();
}

// ---- questions ----

const CharacterLevelUpParameters& HeroLevelUpActivity::Parameters() const {
    // Looked up at each call by rarity and present ascension level, so MaxLevel is the cap of this
    // ascension stage and not the final one.
    return Progress().Config->CharacterLevelUp->GetConfig(HeroConfig().Rarity, Hero().AscensionLevel);
}

int32_t HeroLevelUpActivity::FoodCost(const HeroSacrifice& sacrifice) const {
    // The price of one sacrifice depends on the level of the hero that is fed, not on what it is
    // fed: at 150 food each, four sacrifices cost 600.
    return Parameters().FoodCostPerSacrifice(Hero().Level, Hero().IsCostume()) * sacrifice.Count();
}

XpGain HeroLevelUpActivity::GainFrom(const HeroSacrifice& sacrifice) const {
    if (sacrifice.Count() == 0) return {};
    return GetLevelsAddedFromXp(Hero(), Parameters(), sacrifice.Xp(HeroConfig(), Progress()));
}

bool HeroLevelUpActivity::WillReachMaxLevelAfterLevelUp(const HeroSacrifice& sacrifice) const {
    // Reaching the cap exactly counts: level 38 with a gain of 2 meets a cap of 40. A hero already
    // at 40 passes with nothing selected.
    return Hero().Level + GainFrom(sacrifice).Levels >= Parameters().MaxLevel;
}

bool HeroLevelUpActivity::IsInWarDefenseTeam(const std::string& ownedHeroId) const {
    // The team lookup comes last, so a hero placed in war defence still counts as free while no
    // war is on or the player is a spectator.
    return Alliance().WarCreatedButNotEnded() && !Alliance().IsWarSpectator() &&
           Progress().Heroes->IsHeroInWarDefense(ownedHeroId);
}

bool HeroLevelUpActivity::IsInPvpEventDefenseTeam(const std::string& ownedHeroId) const {
    const PvpEventState& event = *Progress().PvpEvents;
    // The team binds a hero only while the player is registered and the event runs, and it is
    // looked up by the event's rarity and element requirements.
    return event.IsRegisteredForCurrentEvent() && !event.IsFinished() &&
           Progress().Heroes->IsHeroInPvpEventDefense(ownedHeroId, event.RarityRequirementsId(),
                                                      event.ElementRequirementsId());
}

OperationResult HeroLevelUpActivity::Check(const HeroSacrifice& sacrifice) const {
    // For a costume, Hero() is the costume's own definition, so its id goes along with the id of
    // the owned hero that wears it.
    return Progress().Heroes->CanLevelUpHero(OwnedHeroId, Hero().IsCostume() ? Hero().Id : "",
                                             sacrifice.OwnedHeroIds.Items(), sacrifice.ItemAmounts());
}

// Each id must still be owned, since the definitions are read without a test; LevelUp calls this
// only after Check has passed.
std::vector<Sacrificed> HeroLevelUpActivity::StrongestFirst(const HeroSacrifice& sacrifice) const {
    const BattleConfiguration& battle = *Progress().Config->Battle;
    std::vector<const HeroDefinition*> heroes;
    for (const std::string& ownedId : sacrifice.OwnedHeroIds)
        heroes.push_back(Progress().Heroes->GetOwnedHeroDefinition(ownedId));
    // Power needs the whole definition, so the sorting is done before each hero is cut down to
    // name, rarity and ascension. Heroes of equal power keep the order of the sacrifice.
    std::ranges::stable_sort(heroes, std::greater(),
                             [&](const HeroDefinition* hero) { return battle.GetHeroPower(*hero); });

    std::vector<Sacrificed> things;
    for (const HeroDefinition* hero : heroes) {
        const HeroConfiguration& kind = battle.GetHeroConfig(hero->Id);
        if (!kind.IsTrainer) things.push_back({Language::GetHeroNameKey(hero->Id), kind.Rarity, hero->AscensionLevel});
    }
    return things;
}

// Then it cannot ascend before its hero does.
bool HeroLevelUpActivity::CostumeHasCaughtUpWithHero() const {
    // A costume at ascension 2 on a hero at ascension 2 has caught up; at 1 it has not. A fully
    // ascended costume gives false, because it has no ascension left to be held back from.
    const HeroDefinition& costume = Hero();
    return costume.IsCostume() &&
           costume.AscensionLevel >= Progress().Heroes->GetOwnedHeroDefinition(OwnedHeroId)->AscensionLevel &&
           !costume.HasMaxAscensionLevel(HeroConfig(), *Progress().Config->CharacterLevelUp);
}

// ---- levelling up ----

void HeroLevelUpActivity::LevelUp(HeroSacrifice sacrifice) {
    if (Check(sacrifice) != OperationResult::Ok) return;

    const std::vector<Sacrificed> heroes = StrongestFirst(sacrifice);
    std::vector<TextKey> warnings;
    if (auto warning = ValuablesWarning(heroes, "herolevelup.warning_hero", "herolevelup.warning_heroes"))
        warnings.push_back(*warning);
    if (CostumeHasCaughtUpWithHero()) warnings.emplace_back("herolevelup.warning_costume_parent_not_ascended");
    if (auto warning = TreasuresWarning(heroes, "herolevelup.warning_hero_sure_legendary",
                                        "herolevelup.warning_hero_sure_ascended")) {
        warnings.push_back(*warning);
    }
    // The callback owns a copy of the sacrifice, so it does not matter if the view's selection
    // changes while the dialog is open.
    ConfirmSacrifice("common.levelup", std::move(warnings), [this, sacrifice] { CheckWarTeamAndLevelUp(sacrifice); });
}

void HeroLevelUpActivity::CheckWarTeamAndLevelUp(const HeroSacrifice& sacrifice) {
    // Asks for bare team membership, not IsInWarDefenseTeam, because the branches below tell the
    // phases of the war apart themselves.
    const bool takesDefender = std::ranges::any_of(sacrifice.OwnedHeroIds.Items(), [this](const std::string& ownedId) {
        return Progress().Heroes->IsHeroInWarDefense(ownedId);
    });
    if (takesDefender && Alliance().TimeOfWarActive()) {
        Manager().ShowLightweightNotification("herolevelup.error_hero_in_war");
        // The rebuild also drops from the selection the heroes that the war now holds back.
        _view->Refresh();
    } else if (takesDefender && Alliance().WarPreparationActive()) {
        ConfirmSacrifice("common.levelup", {"herolevelup.warning_hero_in_war"},
                         [this, sacrifice] { FinalizeLevelUp(sacrifice); });
    } else {
        FinalizeLevelUp(sacrifice);
    }
}

void HeroLevelUpActivity::FinalizeLevelUp(const HeroSacrifice& sacrifice) {
    if (Check(sacrifice) != OperationResult::Ok) return;  // the warnings may have stood for long
    // Leaves this sacrifice intact, as it is a copy made when the button was tapped.
    _view->ClearSelectedHeroes();
    Manager().MarkHeroesAsDirty();
    RefreshViewOnResume = true;
    // Worked out before the results screen starts, while this activity can still be the current
    // one and the hero still has its old level.
    const bool resumePreviousActivity = WillReachMaxLevelAfterLevelUp(sacrifice) && Manager().CurrentActivity() == this;
    StartHeroLevelUpResultsActivity(Manager(), OwnedHeroId, HeroConfig().IsCostume() ? CostumeId : std::nullopt,
                                    sacrifice.OwnedHeroIds, sacrifice.CostumeItems(Progress()), sacrifice.ItemAmounts(),
                                    resumePreviousActivity);
}

void HeroLevelUpActivity::ShowCannotLevelUpHeroNotification(const HeroSacrifice& sacrifice) {
    // An empty selection is answered first, and of the refusals by Check only missing food gets an
    // answer. Once food is found, LevelUp starts from the top, with its check and all its
    // warnings.
    if (sacrifice.Count() == 0) {
        Manager().ShowSimpleDialog("ZeroHeroesSelected", "common.levelup", "levelup.zero_heroes_selected");
    } else if (Check(sacrifice) == OperationResult::NotEnoughFood) {
        OfferFood(FoodCost(sacrifice), [this, sacrifice] { LevelUp(sacrifice); });
    }
}

void HeroLevelUpActivity::ShowMaxLevelReachedNotification() {
    Manager().ShowLightweightNotification("levelup.maxlevel", -400);
}

void HeroLevelUpActivity::ShowHeroInformation(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    Manager().StartHeroInfoActivity(*Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId),
                                    {.OwnedHeroId = ownedHeroId});
}

// ---- tutorials ----

engine::Transform* HeroLevelUpActivity::TutorialTarget(int32_t index) {
    HeroPortrait* portrait = _view->GetHeroPortrait(index);
    if (!portrait) {
        // With no portrait in sight there is nothing to point at, so the player gets control back
        // instead of waiting for a pointer.
        Manager().AllowUserInput();
        return nullptr;
    }
    HeroPortraitMarks marks = portrait->Marks();
    marks.ShowInfoButton = false;
    portrait->SetMarks(marks);
    return &portrait->Transform();
}

void HeroLevelUpActivity::ShowTutorialStep(const std::string& stepId) {
    const auto complete = [this] { CompleteStep(); };
    if (stepId == "choose_target_1") {
        _view->SortForTutorial();
        // The portrait is looked up only in the delayed action, after the grid has had time to lay
        // out its new order. Capturing by value copies stepId and complete, which would otherwise
        // be gone by then.
        BehaviourExtension::ExecuteDelayedAction(*this, [=, this] {
            if (engine::Transform* target = TutorialTarget(0))
                PointAndTell(*target, ArrowPosition::Right, stepId, complete);
        });
    } else if (stepId == "choose_target_2" || stepId == "choose_target_3") {
        // These steps build on the order that choose_target_1 has set: index 1 for the second
        // target and 2 for the third.
        if (engine::Transform* target = TutorialTarget(stepId == "choose_target_2" ? 1 : 2))
            PointAt(*target, ArrowPosition::Right, complete);
    } else if (stepId == "confirm_selection") {
        PointAt(_view->LevelUpButtonRect(), ArrowPosition::Up, [this] { CompleteAndSkipNext(); });
    }
}

}  // namespace morvik
