/*
 * Opens the hero card and carries out what its buttons ask for. Opening goes through the activity
 * manager, which may first drop a card already on top, and then Prepare, which stores the options
 * and builds the view from them. Those options are the shared state: owned hero, costume and
 * dismiss callback are read from them by nearly every action. Changing the costume or the rules
 * rebuilds the view's config in place, while moving on to another screen first makes sure the
 * costume exists, then closes the card. The rest explains why an action is locked, or points a
 * tutorial at a button.
 */
#include "screens/heroes/card/hero_card_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/map/map_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/heroes/card/hero_card_view.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

void ActivityManager::StartHeroInfoActivity(const HeroDefinition& heroDefinition) {
    StartHeroInfoActivity(heroDefinition, {});
}

void ActivityManager::StartHeroInfoActivity(const HeroDefinition& heroDefinition, HeroCardOptions options) {
    // A copy of its own: the card that is dropped below may be the one the caller's reference came
    // from, and Prepare runs after that.
    const HeroDefinition hero = heroDefinition;
    // The order is the roster's own and replaces any list the caller has passed. It is taken just
    // for cards that scroll through owned heroes, which is what the two flags together stand for.
    if (options.ScrollerActive && options.HasLevelUpButtons)
        options.OrderedOwnedHeroesIds = Screen<RosterActivity>().OrderedOwnedHeroesIds();

    HeroCardActivity& card = Screen<HeroCardActivity>();
    // Scrolling opens the next hero from the card itself, so the very same card can still be on
    // top and has to go before it is pushed again.
    if (options.ScrollerActive) DropIfOnTop(card);
    // The options are moved out, so this callback can be run once.
    PushActivity(card, [&] { card.Prepare(hero, std::move(options)); });
}

COMPONENT_FIELDS(HeroCardActivity) = {INJECT(_allianceManager)};

// Looked up on each call and not stored, so no reference to an earlier progress is kept here.
const GameProgress& HeroCardActivity::Progress() const { return _activityManager->ProgressManager().CurrentProgress(); }

void HeroCardActivity::Prepare(const HeroDefinition& heroDefinition, HeroCardOptions options) {
    InstantiateView(_view);
    _options = std::move(options);
    // A preview is meant for costumes alone: for any other hero the flag is cleared even if the
    // caller has set it. ConfigureCard copies the options into the view's config, so this has to
    // happen before it.
    _options.IsCostumeSummonPreview &= Progress().Config->Battle->IsCostume(heroDefinition.Id);
    ConfigureCard(heroDefinition, false);
    // Moves the list out of _options, so it comes after ConfigureCard has read them. Later
    // rebuilds of the card cannot count on the list being there.
    _view->ConfigureScroller(_options.ScrollerActive, std::move(_options.OrderedOwnedHeroesIds));
}

void HeroCardActivity::ChangeCostume(const HeroDefinition& heroDefinition) {
    // Saves the favourite mark as the view shows it now. ConfigureCard gives the view a new
    // config, and a mark not yet saved would be lost with the old one.
    ChangeFavoriteStatus(_view->Hero().IsFavorite);
    // Also set before ConfigureCard, which creates and shows the costume named here. The hero's
    // plain look has no costume id.
    _options.CostumeId = heroDefinition.IsCostume() ? OptionalCostumeId(heroDefinition.Id) : std::nullopt;
    ConfigureCard(heroDefinition, true);
}

void HeroCardActivity::TakeNewRules() {
    if (_view->ExamineActive()) return;  // its back tells nothing of them
    // A copy, since the view gets a new config while the definition is still in use.
    const HeroDefinition shown = _view->Hero().Definition();
    ConfigureCard(shown, true);
}

void HeroCardActivity::ConfigureCard(const HeroDefinition& heroDefinition, bool isCostumeChanged) {
    // Comes before the config is built, so that the config sees a costume that has just been
    // created. The result is not needed: a costume the hero cannot have is still shown.
    CreateCostumeIfNeeded();
    auto config = std::make_shared<HeroCardViewConfig>(Manager(), heroDefinition, _options, isCostumeChanged);
    _view->Prepare(std::move(config), *this, _options.HasLevelUpButtons, _options.ShowMaxLevelDisclaimer,
                   _options.OnClaimAll);
    _view->Refresh();
}

// Answers whether the owned hero has the chosen costume by the end of the call, creating it if the
// rules allow. Since it can change the progress, it is more than a check.
bool HeroCardActivity::CreateCostumeIfNeeded() {
    // Cards of heroes that are not owned carry no id and can have nothing created.
    if (OwnedHeroId().empty()) return false;
    const Heroes& heroes = *Progress().Heroes;
    if (heroes.GetOwnedHero(OwnedHeroId()).HasCostume(_options.CostumeId)) return true;
    if (heroes.CanCreateCostume(OwnedHeroId(), _options.CostumeId) != OperationResult::Ok) return false;
    // The dereference needs a costume id, so a card without one must have returned at one of the
    // two checks above.
    Manager().ProgressManager().CreateCostume(OwnedHeroId(), *_options.CostumeId);
    return true;
}

// Opens the card anew instead of changing it in place. With both flags set, the roster's order is
// fetched again and the card on top is dropped first. The hero appears in the costume it is
// wearing.
void HeroCardActivity::ChangeDisplayedHero(const std::string& ownedHeroId) {
    const HeroDefinition& hero = Progress().Heroes->GetOwnedHero(ownedHeroId).ActiveHeroDefinition();
    Manager().StartHeroInfoActivity(hero, {.OwnedHeroId = ownedHeroId,
                                           .CostumeId = hero.IsCostume() ? OptionalCostumeId(hero.Id) : std::nullopt,
                                           .ScrollerActive = true,
                                           .HasLevelUpButtons = true});
}

// The view may use up the action itself, and the card closes when it has not.
bool HeroCardActivity::HandleBackAction() {
    if (!_view->HandleBackAction()) GoBack();  // whoever waits for the card to close must hear of it
    return true;
}

void HeroCardActivity::GoBack() {
    // Taken out before closing, so it can fire once at most. The local copy also survives if the
    // callback opens the card again and thereby overwrites _options. It fires after Close, so the
    // listener finds the card already closed.
    const auto onDismiss = std::exchange(_options.OnDismiss, nullptr);
    Close();
    Fire(onDismiss);
}

void HeroCardActivity::MarkAsDirty() { Manager().MarkHeroesAsDirty(); }

void HeroCardActivity::ShowFavouriteNotification(bool favourite) {
    Manager().ShowLightweightNotification(
        favourite ? "herocard.favourite_added_message" : "herocard.favourite_removed_message", 600);
}

void HeroCardActivity::ChangeFavoriteStatus(bool status) {
    GameProgressManager& manager = Manager().ProgressManager();
    // The progress must be known to be valid before Progress() is asked for it below. Heroes that
    // are not owned have no mark to change.
    if (!manager.HasValidGameProgress() || !_view->Hero().OwnedHero()) return;
    // Passes on real changes alone, so callers such as ChangeCostume can report the current state
    // each time without causing needless work.
    if (Progress().Heroes->IsFavoriteHero(OwnedHeroId()) != status)
        manager.ChangeHeroFavoriteStatus(OwnedHeroId(), status);
}

// ---- where its buttons lead ----

OptionalCostumeId HeroCardActivity::ShownCostumeId() const {
    // The definition on show decides: for the plain look the answer is no costume, whatever the
    // options still hold.
    return _view->Hero().Definition().IsCostume() ? _options.CostumeId : std::nullopt;
}

// Common way out to the screens that work on the hero. If the costume on show cannot be created,
// the card simply stays open, as the next screen would get the id of a costume the hero lacks.
void HeroCardActivity::HandOverTo(Opener open) {
    if (!CreateCostumeIfNeeded()) return;
    // Both are copied before Close, as OwnedHeroId returns a reference into the options of the
    // card that is closing.
    const std::string ownedHeroId = OwnedHeroId();
    const OptionalCostumeId costumeId = ShownCostumeId();
    // Close and not GoBack: moving on does not fire OnDismiss from here.
    Close();
    open(Manager(), ownedHeroId, costumeId);
}

void HeroCardActivity::GoToLevelUp() { HandOverTo(&StartHeroLevelUpActivity); }
void HeroCardActivity::GoToAscension() { HandOverTo(&StartHeroAscensionActivity); }

void HeroCardActivity::LevelUpHeroSpecial() {
    IsHeroSpecialLevelUpAvailable() ? HandOverTo(&StartSpecialSkillLearnActivity)
                                    : ShowSpecialLevelUpFeatureLockedDialog();
}

bool HeroCardActivity::IsHeroSpecialLevelUpAvailable() const {
    return Progress().Tutorials->IsHeroSpecialLevelUpUnlocked();
}

bool HeroCardActivity::CanLevelUpSpecial() const {
    // The roster check goes first and spares heroes outside it the question to the rules.
    return _view->Hero().IsInRoster() &&
           Progress().Heroes->CanLevelUpHeroSpecial(OwnedHeroId(), _options.CostumeId) == OperationResult::Ok;
}

bool HeroCardActivity::CanLevelUpClass() const {
    return _view->Hero().OwnedHero() && Progress().Heroes->CanUnlockNextTalentTreeNode(OwnedHeroId());
}

bool HeroCardActivity::IsPlayerInHexMapCampsite() const {
    // No started event and no player both end as null, and so count as not being in a campsite.
    const auto player = _allianceManager->HexMapEventStarted() ? _allianceManager->HexMapPlayer() : nullptr;
    return player && Progress().Config->Events->HexMap->IsCampsite(player->CurrentCellIndex);
}

// ---- why they do not ----

void HeroCardActivity::ShowLevelUpDisabledDialog() {
    // At the last ascension there is nothing left to offer, so the dialog just explains. Below it,
    // the dialog also has a button that leads to ascension.
    if (_view->Hero().HasMaxAscension())
        return Manager().ShowSimpleDialog("CannotLevelupHero", "common.levelup", "levelup.hero_cannot_be_leveled_up");
    const TextKey message =
        TextKey::Paragraphs({"levelup.hero_cannot_be_leveled_up", "levelup.hero_promotion_available"});
    Manager().ShowSimpleDialog("CannotLevelupHeroPromotionAvailable", "common.levelup", message, DialogType::Normal,
                               {{"hero.upgrade", Manager().CloseThen([this] { GoToAscension(); })}});
}

void HeroCardActivity::ShowAscensionDisabledDialog() {
    Manager().ShowSimpleDialog("CannotPromoteHero", "hero.upgrade", "levelup.hero_cannot_be_promoted");
}

void HeroCardActivity::ShowSpecialLevelUpFeatureLockedDialog() {
    const MapConfiguration& map = *Progress().Config->Map;
    // The text gets the index plus one, so index 4 is shown as province 5.
    Manager().ShowSimpleDialog(
        "SpecialLevelUpLocked", "hero.special.levelup.title",
        {"map.province.feature_locked", map.GetProvinceIndex(map.HeroSpecialLevelUpUnlockAtProvince) + 1});
}

void HeroCardActivity::ShowTalentTreeFeatureLockedDialog() {
    Manager().ShowSimpleDialog("TalentTreeLocked", "hero.talenttree",
                               {"hero.talenttree.locked", Progress().Config->HeroClass->TalentTreeXpLevelRequirement});
}

void HeroCardActivity::ShowCostumeFeatureLockedDialog() {
    Manager().ShowSimpleDialog("CostumeLocked", "hero.costume",
                               {"hero.costume.locked", Progress().Config->Costumes->CostumesXpLevelRequirement});
}

// ---- tutorials ----

void HeroCardActivity::CheckTutorials() {
    // A card that is not active must neither free nor force input, as both go through the manager
    // that all screens share.
    if (Status != ActivityStatus::Active) return;
    // Without a step nothing may stay blocked, so input is opened again.
    if (!TutorialTracker::Get().ActiveStep()) return Manager().AllowUserInput();
    // Stops the check before, so that two of them cannot wait side by side and both point at a
    // button.
    StopRoutine(_tutorialCheck);
    _tutorialCheck = StartRoutine(CheckTutorialsAfterRewardsAnimationTask());
}

Routine HeroCardActivity::CheckTutorialsAfterRewardsAnimationTask() {
    while (_view->AnimatingDialogReveal()) co_yield NextFrame();
    // Asked again, because the card may have been left during the frames spent waiting.
    if (Status == ActivityStatus::Active) ShowTutorialStep();
}

// At most one branch runs. Most of them also ask for the button, since the card does not show each
// button for every hero; a step whose button is absent then forces nothing, and the player is not
// held to a tap that cannot be made.
void HeroCardActivity::ShowTutorialStep() {
    using engine::Alignment;
    TutorialTracker& tutorial = TutorialTracker::Get();
    if (tutorial.IsAt(TutorialSteps::TrainingCollectFinalize) && _view->OkButton) {
        Manager().ForceUserInput(_view->OkButton->Transform(), tutorial.StepCompleter(), ArrowPosition::Right, {},
                                 Alignment::MiddleCenter, true, false);
    } else if (tutorial.IsAt(TutorialSteps::OpenLevelUp) && _view->LevelUpButton) {
        tutorial.ForceStepTap(_view->LevelUpButton->Transform(), ArrowPosition::Up);
    } else if (tutorial.IsAt(TutorialSteps::OpenUpgrade) && _view->AscendButton) {
        tutorial.ForceStepTap(_view->AscendButton->Transform(), ArrowPosition::Up);
    } else if (tutorial.IsAt(TutorialSteps::PressSpecialLevelUp)) {
        tutorial.ForceStepTap(_view->LevelUpSpecialButton(), ArrowPosition::Up, tutorial.ActiveStepText(),
                              Alignment::UpperCenter);
    } else if (tutorial.IsAt(TutorialSteps::HeroClassUnlockedOpenTree) && _view->TalentTreeButton()) {
        tutorial.ForceStepTap(_view->TalentTreeButton()->Transform(), ArrowPosition::Up, tutorial.ActiveStepText());
    }
}

}  // namespace morvik
