/*
 * Runs the roster screen: it prepares the view, decides where taps lead, and carries out the
 * disassembly of weapons. Prepare creates the view and must come before anything that uses it,
 * though disassembly also works without the screen being open. Other parts of the game mark the
 * activity for a refresh, and Resume then rebuilds the view once. Disassembly is a chain of
 * callbacks: a warning of valuable weapons, a warning of war defenders, the operation, and finally
 * the dialog with the parts.
 */
#include "screens/heroes/roster/roster_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_pending_operations.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/roster/roster_view_controller.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "screens/weapons/openers.h"
#include "screens/weapons/upgrade/weapon_level_up_activity.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"

namespace morvik {

namespace {

// Picks out a random draw that is to be followed by a hero level-up. Other kinds of operation fail
// the cast, and a draw without a continuation is turned down before its type is read.
bool ContinuesHeroLevelUp(const PendingOperation& pending) {
    const auto* const drawn = dynamic_cast<const ContinueWithRandomPendingOperation*>(&pending);
    return drawn && drawn->Continuation && drawn->Continuation->OperationType() == OperationType::LevelUpHero;
}

}  // namespace

void StartRosterActivity(ActivityManager& screens, TabType tab, std::function<void(RosterActivity&)> conclude) {
    RosterActivity& roster = screens.Screen<RosterActivity>();
    // Both callbacks borrow this function's parameters by reference, so they count on PushActivity
    // running them before it returns.
    screens.PushActivity(
        roster, [&] { roster.Prepare(tab); }, [&] { Fire(conclude, roster); });
}

COMPONENT_FIELDS(RosterActivity) = {INJECT(_allianceManager)};

const GameProgress& RosterActivity::Progress() const { return _activityManager->ProgressManager().CurrentProgress(); }

RosterViewController& RosterActivity::RosterView() const { return *_view; }

void RosterActivity::Prepare(TabType tab) {
    InstantiateView(_view);
    _view->Prepare(*this, tab);
}

void RosterActivity::Enter() {
    // Drops a mark left from before this entry, so that a later Resume doesn't rebuild the view on
    // account of it.
    RefreshViewOnResume = false;
    Activity::Enter();
    // The progress is tested inside the delayed action, not before it, because it may have changed
    // by the time the action runs. Of the pending operations, just the draws that continue a hero
    // level-up are asked for.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        GameProgressManager& manager = Manager().ProgressManager();
        if (manager.HasValidGameProgress()) manager.ApplyMatchingPendingOperations(ContinuesHeroLevelUp);
    });
}

void RosterActivity::Resume() {
    // Reads and clears the mark in one step: several marks set while the roster was covered cost
    // one refresh, and the next Resume without a mark costs none.
    if (std::exchange(RefreshViewOnResume, false)) _view->Refresh();
}

std::vector<std::string> RosterActivity::OrderedOwnedHeroesIds() const {
    return _view ? _view->OwnedHeroesIds() : std::vector<std::string>();
}
std::vector<std::string> RosterActivity::OrderedOwnedWeaponsIds() const {
    return _view ? _view->OwnedWeaponsIds() : std::vector<std::string>();
}

// ---- where taps lead ----

void RosterActivity::GoBack() { Close(); }
void RosterActivity::EditTeam() { StartTeamEditingActivity(Manager(), TeamEditType::OnlyEditTeam, std::nullopt); }

void RosterActivity::ShowHeroInformation(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    Manager().StartHeroInfoActivity(
        *Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId),
        {.OwnedHeroId = ownedHeroId, .CostumeId = costumeId, .ScrollerActive = true, .HasLevelUpButtons = true});
}

void RosterActivity::GoToHeroLevelUp(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    const LogicConfiguration& config = *Progress().Config;
    // The level limit is judged by the definition for this hero and costume together, and the
    // battle configuration is looked up by that definition's id, not by the owned id.
    const HeroDefinition& hero = *Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId);
    if (hero.HasMaxLevel(config.Battle->GetHeroConfig(hero.Id), *config.CharacterLevelUp))
        return Manager().ShowLightweightNotification("levelup.maxlevel");
    StartHeroLevelUpActivity(Manager(), ownedHeroId, costumeId);
}

void RosterActivity::GoToWeaponLevelUp(const std::string& ownedWeaponId) {
    const LogicConfiguration& config = *Progress().Config;
    const WeaponDefinition& weapon = Progress().Weapons->GetOwnedWeaponDefinition(ownedWeaponId);
    if (weapon.HasMaxLevel(config.Battle->GetWeaponConfig(weapon.Id), *config.WeaponLevelUp))
        return Manager().ShowLightweightNotification("levelup.maxlevel");
    StartWeaponLevelUpActivity(Manager(), ownedWeaponId);
}

void RosterActivity::ShowBuyHeroCapDialog() {
    ShowConfirmHeroCapIncreaseDialog(Manager(), [this] { _view->RefreshHeroCapText(); });
}

void RosterActivity::ShowBuyWeaponCapDialog() {
    ShowConfirmWeaponCapIncreaseDialog(Manager(), [this] { _view->RefreshWeaponCapText(); });
}

// ---- questions ----

bool RosterActivity::AreWeaponFeaturesUnlocked() const { return Progress().Tutorials->AreWeaponFeaturesUnlocked(); }

bool RosterActivity::IsHeroInMainTeam(const std::string& ownedHeroId) const {
    return Progress().Heroes->IsInMainTeam(ownedHeroId);
}
bool RosterActivity::IsWeaponInMainTeam(const std::string& ownedWeaponId) const {
    // An empty id is answered here without asking the heroes. The sample weapon of the tutorials
    // has a cell but no owned id, and sorting for the tutorial asks about that cell too.
    return !ownedWeaponId.empty() && Progress().Heroes->IsWeaponInMainTeam(ownedWeaponId);
}

// ---- disassembly ----

void RosterActivity::ShowDisassembleMinSelection() {
    Manager().ShowSimpleDialog("DisassembleSelectAtLeastOneWeapon", "roster.disassembly",
                               "weapondisassemble.select_one_weapon");
}

void RosterActivity::ShowNoAvailableWeaponsNotification() {
    Manager().ShowLightweightNotification("weapondisassemble.no_weapons_available");
}

void RosterActivity::ShowDisassemblyDialog(const OwnedIds& weaponsToDisassemble, Action onDone) {
    const Action begin = [this] { _view->LoadingIndicator().SetActive(true); };
    // The namespace is needed: inside this class the plain name finds the member of the same name,
    // which takes other arguments. The loading indicator goes on when the work begins and off
    // before the caller hears that it is done.
    morvik::ShowDisassemblyDialog(Manager(), weaponsToDisassemble, begin, [this, onDone] {
        _view->LoadingIndicator().SetActive(false);
        Fire(onDone);
    });
}

void RosterActivity::Disassembly(const OwnedIds& weaponsToDisassemble, Action onSuccess, Action onBegin) {
    // The ids and callbacks are copied, because the warnings may be answered long after this
    // method has returned.
    const Action disassemble = [=, this] {
        // Tested after the warnings, right before the work, since the answer may differ from when
        // the player began. If it must wait, nothing happens: neither onBegin nor onSuccess runs.
        if (Manager().ProgressManager().MustWait()) return;
        Fire(onBegin);
        DisassembleNow(weaponsToDisassemble, onSuccess);
    };
    // Each warning calls the next step itself, at once if there is nothing to warn of. If the
    // player doesn't confirm, the chain ends there and onBegin isn't called.
    WarnOfValuableWeapons(weaponsToDisassemble, [=, this] { WarnOfWarDefense(weaponsToDisassemble, disassemble); });
}

void RosterActivity::WarnOfValuableWeapons(const OwnedIds& weapons, Action proceed) {
    const auto valuable =
        WeaponLevelUpActivity::GetValuableWeapons(weapons, *Progress().Config->Battle, *Progress().Weapons);
    // Also guards front() below, which needs at least one entry.
    if (valuable.empty()) return proceed();
    const TextKey name = Language::GetWeaponNameKey(valuable.front());
    // The message names the first weapon and counts the rest: one valuable weapon gives its name
    // alone, three give the first name and the number 2.
    const TextKey message = valuable.size() == 1
                                ? TextKey("weapon.sacrifice.warning_weapon", name)
                                : TextKey::Format("weapon.sacrifice.warning_weapons", name, valuable.size() - 1);
    ShowSacrificeWarning(Manager(), "roster.disassembly", message, std::move(proceed));
}

void RosterActivity::WarnOfWarDefense(const OwnedIds& weapons, Action proceed) {
    const auto defends = [this](const std::string& id) { return Progress().Weapons->IsWeaponInWarDefense(id); };
    // The weapons are looked through only while a war is on; outside a war the chain goes straight
    // on.
    if (!_allianceManager->WarCreatedButNotEnded() || std::ranges::none_of(weapons.Items(), defends)) return proceed();
    ShowSacrificeWarning(Manager(), "roster.disassembly", "weapon.sacrifice.warning_weapon_in war", std::move(proceed));
}

void RosterActivity::DisassembleNow(const OwnedIds& weapons, Action onSuccess) {
    Manager().ProgressManager().DisassembleWeapons(
        weapons, [this, onSuccess](const DisassembleWeaponsOperation& outcome) {
            std::vector<EntityIdWithAmount> parts = outcome.EntitiesReceived;
            // Parts are ordered from the lowest rarity up, and by id within a rarity: (2, "b"),
            // (1, "z"), (2, "a") become (1, "z"), (2, "a"), (2, "b"). The copy above is needed
            // because the outcome is const.
            std::ranges::stable_sort(parts, {}, [this](const EntityIdWithAmount& part) {
                return std::pair(Progress().Config->Inventory->Items.Item(part.Id.value())->Rarity, *part.Id);
            });
            ShowCollectBundleItemsDialog(Manager(), "roster.disassembly.completed", parts, onSuccess,
                                         "roster.disassembly.received");
            Manager().MarkWeaponsAsDirty();  // the roster is covered now, so it rebuilds however the dialog is closed
        });
    Manager().MarkWeaponsAsDirty();  // they are gone already, also for who does not stay to see the parts
}

}  // namespace morvik
