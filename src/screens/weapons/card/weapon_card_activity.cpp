/*
 * Opens a weapon's card and carries out what the player does on it. StartWeaponInfoActivity pushes
 * the one card screen, and Prepare builds a view config from the weapon and the options, then sets
 * up the view. The view's buttons lead back here, where features that are still locked end in a
 * dialog; otherwise the card closes into the level-up or ascension screen, or starts a
 * disassembly. The stored options carry the owned id, the scroller setting and the dismiss
 * callback between these calls, so Prepare must run before the others.
 */
#include "screens/weapons/card/weapon_card_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/weapons/card/owned_weapons.h"
#include "screens/weapons/card/weapon_card_view.h"
#include "screens/weapons/openers.h"
#include "screens/weapons/upgrade/disassembly_dialog.h"
#include "screens/weapons/upgrade/weapon_ascension_activity.h"
#include "screens/weapons/upgrade/weapon_level_up_activity.h"
#include "screens/weapons/upgrade/weapon_level_up_view_controller.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(WeaponCardActivity) = {};

void ActivityManager::StartWeaponInfoActivity(const WeaponDefinition& weaponDefinition) {
    StartWeaponInfoActivity(weaponDefinition, {});
}

void ActivityManager::StartWeaponInfoActivity(const WeaponDefinition& weaponDefinition, WeaponCardOptions options) {
    // Copied first, because the reference may point into the config of the card that is about to
    // be dropped or prepared again.
    const WeaponDefinition weapon = weaponDefinition;
    WeaponCardActivity& card = Screen<WeaponCardActivity>();
    if (options.ScrollerActive) {
        // Whatever order the caller has given is replaced by the roster's present one.
        options.OrderedOwnedWeaponsIds = Screen<RosterActivity>().OrderedOwnedWeaponsIds();
        // A swipe asks for the next weapon while this same card is on top, so it is taken off
        // before it is pushed again; otherwise one screen object would be pushed over itself.
        DropIfOnTop(card);
    }
    PushActivity(card, [&] { card.Prepare(weapon, std::move(options)); });
}

// Tells why the level cannot rise. At the highest ascension there is only a message; below it the
// dialog also has a button that leads to the ascension.
void ShowWeaponMaxLevelReached(ActivityManager& screens, const WeaponDefinition& weaponDefinition,
                               const std::string& ownedWeaponId, const WeaponConfiguration& weaponConfiguration,
                               const WeaponLevelUpConfiguration& levelUpConfig) {
    if (weaponDefinition.HasMaxAscensionLevel(weaponConfiguration, levelUpConfig))
        return screens.ShowSimpleDialog("CannotLevelupWeapon", {}, "levelup.weapon_cannot_be_leveled_up");

    // A card would show the old weapon after the ascension, so it goes, as it does by its own button.
    const auto ascend = [&screens, ownedWeaponId] {
        // The dialog can also be opened from a screen other than the card, and then there is no
        // card to remove.
        if (screens.CurrentActivity() == &screens.Screen<WeaponCardActivity>()) screens.ResumeParentActivity();
        StartWeaponAscensionActivity(screens, ownedWeaponId);
    };
    // The button runs after this function has returned, so ascend holds its own copy of the owned
    // id; the manager is held by reference and has to outlive the dialog.
    screens.ShowSimpleDialog(
        "CannotLevelupWeaponUpgradeAvailable", {},
        TextKey::Lines({"levelup.weapon_cannot_be_leveled_up", {}, "levelup.weapon_promotion_available"}),
        DialogType::Normal, {{"weapon.ascension", screens.CloseThen(ascend)}});
}

// Also runs on a card that is already open, through TakeNewRules, so each option is applied anew
// and nothing may rely on the previous weapon. The disassemble button and the scroller are
// configured before Refresh, which reads the stored button flag.
void WeaponCardActivity::Prepare(const WeaponDefinition& weaponDefinition, WeaponCardOptions options) {
    InstantiateView(_view);
    // The options are moved into the field first; everything below reads them from there.
    _options = std::move(options);
    auto config =
        std::make_shared<WeaponCardViewConfig>(weaponDefinition, _options.OwnedWeaponId, Manager().ProgressManager(),
                                               _options.StatusEffectId, _options.StatusEffectBattlesLeft);
    _view->Prepare(std::move(config), *this, _options.HasLevelUpButtons, _options.ShowMaxLevelDisclaimer,
                   _options.OnClaimAll);
    _view->ConfigureDisassembleButton(_options.ShowDisassembleButton);
    _view->ConfigureScroller(_options.ScrollerActive, _options.OrderedOwnedWeaponsIds);
    _view->Refresh();
}

void WeaponCardActivity::TakeNewRules() {
    if (_view->ExamineActive()) return;  // its back tells nothing of them
    // Taken by value, since Prepare gives the view a new config in place of the one this
    // definition lives in.
    const WeaponDefinition shown = static_cast<const WeaponCardViewConfig&>(_view->ViewConfig()).Definition();
    // Prepare moves its argument into _options, so it gets a copy and not the field itself.
    Prepare(shown, WeaponCardOptions(_options));
}

// The back key dismisses like the close button, so that whoever waits for the card hears of it.
bool WeaponCardActivity::HandleBackAction() {
    if (!_view->HandleBackAction()) GoBack();
    // The key counts as handled in every case, even when GoBack ignores it during the fade.
    return true;
}

void WeaponCardActivity::GoBack() {
    // While the examine fade plays the request is dropped, not queued; the player has to ask
    // again.
    if (_view->AnimatingExamineFade()) return;
    // Copied before closing, so that the callback does not depend on what happens to _options
    // meanwhile. It fires last, when Close has already been called.
    const Action onDismiss = _options.OnDismiss;
    Close();
    Fire(onDismiss);
}

// ---- favourites ----

void WeaponCardActivity::MarkAsDirty() { Manager().MarkWeaponsAsDirty(); }

void WeaponCardActivity::ShowFavouriteNotification(bool favourite) {
    Manager().ShowLightweightNotification(
        favourite ? "weaponcard.favourite_added_message" : "weaponcard.favourite_removed_message", 400);
}

void WeaponCardActivity::ChangeFavoriteStatus(bool status) {
    // A weapon that is not the player's has no favourite mark to change, and a status equal to the
    // stored one is not sent again.
    if (!_view->ViewConfig().IsOwned() || Progress().Weapons->IsFavoriteWeapon(_options.OwnedWeaponId) == status)
        return;
    Manager().ProgressManager().ChangeWeaponFavoriteStatus(_options.OwnedWeaponId, status);
}

// ---- growing and taking apart ----

bool WeaponCardActivity::AreFeaturesUnlocked() { return Progress().Tutorials->AreWeaponFeaturesUnlocked(); }

// The shared guard of the growth and disassembly actions: true means that the dialog has been
// shown and the caller must stop.
bool WeaponCardActivity::RefusesWhileLocked(const std::string& titleKey) {
    if (AreFeaturesUnlocked()) return false;
    ShowWeaponFeaturesLockedDialog(Manager(), titleKey);
    return true;
}

void WeaponCardActivity::GoToLevelUp() {
    if (RefusesWhileLocked("common.levelup")) return;
    // The next screen is started from the callback given to Close, so the card does not stay
    // beneath it. The callback reads the owned id from _options, which must still hold this weapon
    // then.
    Close([this] { StartWeaponLevelUpActivity(Manager(), _options.OwnedWeaponId); });
}

void WeaponCardActivity::ShowLevelUpDisabledDialog() {
    if (RefusesWhileLocked("common.levelup")) return;
    const WeaponsState& weapons = *Progress().Weapons;
    const std::string& ownedId = _options.OwnedWeaponId;
    // Reads the weapon from the current progress and not from the view's config, which holds the
    // definition the card was prepared with.
    ShowWeaponMaxLevelReached(Manager(), weapons.GetOwnedWeaponDefinition(ownedId), ownedId,
                              weapons.GetOwnedWeaponConfiguration(ownedId), *Progress().Config->WeaponLevelUp);
}

void WeaponCardActivity::GoToAscension() {
    if (RefusesWhileLocked("weapon.ascension")) return;
    Close([this] { StartWeaponAscensionActivity(Manager(), _options.OwnedWeaponId); });
}

void WeaponCardActivity::ShowAscensionDisabledDialog() {
    if (!RefusesWhileLocked("weapon.ascension"))
        Manager().ShowSimpleDialog("CannotPromoteWeapon", "weapon.ascension", "levelup.weapon_cannot_be_promoted");
}

bool WeaponCardActivity::IsEquipped() const { return Progress().Heroes->IsWeaponInMainTeam(_options.OwnedWeaponId); }

// Refuses in a fixed order, locked features, then favourite, then main team, so the player hears
// one reason at a time. Past these checks the dialog takes over and calls back through begin and
// done.
void WeaponCardActivity::Disassemble() {
    if (RefusesWhileLocked("roster.disassembly")) return;
    if (Progress().Weapons->IsFavoriteWeapon(_options.OwnedWeaponId))
        return Manager().ShowLightweightNotification("weapon.favorite");
    if (IsEquipped()) return Manager().ShowLightweightNotification("weapon.equipped");

    // Stops swiping and raises the loading overlay, so that the card is not exchanged for another
    // weapon's while this one is taken apart.
    const auto begin = [this] {
        _view->ToggleScroller(false);
        _view->ShowLoadingIndicator(true);
    };
    const auto done = [this] {
        // Goes back to the option and not simply to true, because a card opened without a scroller
        // must not gain one.
        _view->ToggleScroller(_options.ScrollerActive);
        _view->ShowLoadingIndicator(false);
        // Marks the weapons as changed before the card closes, as the list behind it still counts
        // the weapon that is gone.
        MarkAsDirty();
        Close();
    };
    ShowDisassemblyDialog(Manager(), {_options.OwnedWeaponId}, begin, done);
}

// ---- tutorials ----

void WeaponCardActivity::ShowTutorialStep(const std::string&) {
    // The step has to wait for the reveal animation, so it runs as a task over several frames.
    BehaviourExtension::StartTask(*this, ShowTutorialStepAfterReveal());
}

Routine WeaponCardActivity::ShowTutorialStepAfterReveal() {
    while (_view->AnimatingDialogReveal()) co_yield NextFrame();
    // Another screen may have come on top during the wait, and the pointer must not be laid over
    // that one.
    if (Manager().CurrentActivity() != this) co_return;

    // The active step is read after the wait, and the id handed to ShowTutorialStep is not used. A
    // step that matches no branch below shows nothing.
    const std::string stepId = ActiveStepId();
    const auto complete = [this] { CompleteStep(); };
    if (stepId == "training_collect_finalize") {
        // With its own handler cleared the close button no longer dismisses the card; the
        // completion handed to ForceUserInput decides what follows.
        _view->CloseButton().OnClick = {};
        Manager().ForceUserInput(_view->CloseButton().RectTransform(), complete, ArrowPosition::Down,
                                 Language::GetTutorialText(stepId), engine::Alignment::MiddleCenter, true, false);
    } else if (stepId == "open_levelup" && _view->LevelUpButton) {
        PointAt(_view->LevelUpButton->RectTransform(), ArrowPosition::Up, complete);
    } else if (stepId == "open_upgrade" && _view->AscendButton) {
        PointAt(_view->AscendButton->RectTransform(), ArrowPosition::Up, complete);
    }
}

void RegisterWeaponTypes() {
    using engine::ComponentType;
    ComponentType::Register<DisassemblyLootEntry>();
    ComponentType::Register<DisassemblyWeaponPartEntry>();
    ComponentType::Register<WeaponAscensionViewController>();
    ComponentType::Register<WeaponCardView>();
    ComponentType::Register<WeaponLevelUpAnimation>();
    ComponentType::Register<WeaponLevelUpViewController>();

    // The three activities go in as screens and the disassembly as a dialog, and each of them is
    // registered once here.
    ScreenTable::AddScreen<WeaponAscensionActivity>();
    ScreenTable::AddScreen<WeaponCardActivity>();
    ScreenTable::AddScreen<WeaponLevelUpActivity>();
    ScreenTable::AddDialog<DisassemblyDialog>();
}

}  // namespace morvik
