/*
 * Runs the life of the team editing screen and answers what its occasion allows. Prepare stores
 * the inputs and picks the first team, then Enter resolves the restrictions from the current
 * rules, hands itself to the view and subscribes to progress, costume and tutorial events until
 * Leave drops them. The questions about energy, used heroes and restrictions depend on the mode in
 * the inputs, so Prepare has to come before any of them. Progress is fetched anew on each call,
 * while the level and quest line point into the configuration that ResolveRestrictions keeps.
 */
#include "screens/teams/team_editing_activity.h"

#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/inject.h"
#include "client/services/alliance_battle_status.h"
#include "core/support/logging.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/map/quests/weapon_boost.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/stock_weapon.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/shop/shop_events.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/pvp/openers.h"
#include "screens/teams/view/team_editing_view.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"

namespace morvik {

COMPONENT_FIELDS(TeamEditingActivity) = {INJECT_OPTIONAL(_questManager)};

// The inputs must be stored first, because GetLastTeamUsed reads the mode from them. An
// InitialTeam of 2 is taken as it is, while -1 falls back to the remembered index, for instance
// LastTitanTeamUsed for a titan.
void TeamEditingActivity::Prepare(TeamEditInputs inputs) {
    _inputs = std::move(inputs);
    TeamSelectedIndex = _inputs.InitialTeam < 0 ? GetLastTeamUsed() : _inputs.InitialTeam;
    InstantiateView(_view);
}

// Titans and raids remember their own index. Legends quests work on one stored team, so theirs is
// 0, and the modes not named here share the index of the PvE battles.
int32_t TeamEditingActivity::GetLastTeamUsed() const {
    const BattlingState& battling = *Progress().Battling;
    if (Is(TeamEditType::TitanBattlePreparation)) return battling.LastTitanTeamUsed;
    if (Is(TeamEditType::EditRaidsAttackTeam)) return battling.LastPvpTeamUsed;
    return Is(TeamEditType::LegendsQuestBattlePreparation) ? 0 : battling.LastPveTeamUsed;
}

// Runs on entering and again when new rules arrive, so it has to give the same result however
// often it is called. It takes hold of the configuration first, since the raw pointers set below
// point into it.
void TeamEditingActivity::ResolveRestrictions() {
    _enteredWith = Progress().Config;
    const LogicConfiguration& config = *_enteredWith;
    // An empty id means that there is no such requirement and gives a null pointer, without asking
    // the table.
    const auto find = [](const std::string& id, const auto& table) {
        return id.empty() ? nullptr : GLH::Resolve(id, table);
    };
    // Everything is reset before the mode is looked at, because a mode sets only some of these and
    // would otherwise keep values of the previous occasion or the previous rules.
    _restrictions = {};
    _levelConfiguration = nullptr;
    _questLineConfiguration = nullptr;

    if (Is(TeamEditType::PveBattlePreparation)) {
        // A PvE battle needs a level: value() throws when there is none, so the plain dereference
        // for the province below it is reached only with a level.
        _levelConfiguration = &config.Map->GetLevelConfiguration(_inputs.Level.value());
        _restrictions.ProhibitedElement =
            config.Map->GetProvinceConfiguration(_inputs.Level->ProvinceId).ProhibitedElement;
    } else if (IsQuest()) {
        // The checked value() comes first here too, which is why the next line may dereference the
        // level directly.
        _levelConfiguration = &config.Quests->GetQuestConfiguration(_inputs.Level.value()).Level;
        _questLineConfiguration = config.Quests->GetQuestLineConfiguration(*_inputs.Level);
        _restrictions.RarityRequirements =
            find(_questLineConfiguration->RarityRequirementsId, config.Battle->TeamRarityRequirements);
        _restrictions.HeroClassRequirements =
            find(_questLineConfiguration->HeroClassGroupRequirementsId, config.HeroClass->ClassGroups);
    } else if (IsPvpEvent()) {
        // The ids of an event's requirements come from the player's progress, and only the tables
        // they are looked up in come from the configuration.
        _restrictions.RarityRequirements =
            find(Progress().PvpEvents->RarityRequirementsId(), config.Battle->TeamRarityRequirements);
        _restrictions.ElementRequirements =
            find(Progress().PvpEvents->ElementRequirementsId(), config.Battle->TeamElementRequirements);
    }
}

// The restrictions come before the view's Prepare, as the view is given this activity and may ask
// for them. The tutorial is started only after Activity::Enter, and the last two steps run only if
// one was started.
void TeamEditingActivity::Enter() {
    ResolveRestrictions();
    _view->Prepare(*this);
    RefreshViewOnResume = false;

    GameProgressManager& progress = Manager().ProgressManager();
    // Entering again must not leave two sets of callbacks, each of which would refresh the view.
    _subscriptions.clear();
    _subscriptions.push_back(FeatureStatus::StartedTutorialStep.Subscribe([this] { _view->RefreshResources(); }));
    _subscriptions.push_back(Manager().ActiveCostumeChanged.Subscribe(
        [this](const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
            _view->ActiveCostumeChanged(ownedHeroId, costumeId);
        }));
    _subscriptions.push_back(progress.OnRenewed.Subscribe([this](const auto&...) { _view->Refresh(); }));
    // A payment arrives when it likes, and may bring battle items.
    _subscriptions.push_back(progress.OnProductPurchased.Subscribe([this](const auto&) { _view->Refresh(); }));
    // Energy comes back and quests run out while the player thinks.
    _subscriptions.push_back(progress.OnTick.Subscribe([this] {
        _view->RefreshResources();
        DisableBattleButtonIfQuestExpired();
    }));
    // Checked once at once, so that a quest that has already run out does not keep its button
    // until the first tick.
    DisableBattleButtonIfQuestExpired();
    Activity::Enter();
    if (!StartTutorialIfNeeded()) return;
    _view->RefreshResources();  // its battle is free
    CheckTutorials();
}

// The flag is read and cleared in one step, so one request leads to one full refresh. The
// resources are refreshed on each return, whether it was set or not.
void TeamEditingActivity::Resume() {
    if (std::exchange(RefreshViewOnResume, false)) _view->Refresh();
    _view->RefreshResources();
}

// The subscriptions go first, so that no event reaches the view through them after the screen is
// left. The enemy's copy is released here as well, since the activity object outlives the visit.
void TeamEditingActivity::Leave() {
    _subscriptions.clear();
    Activity::Leave();
    _inputs.WarEnemy = nullptr;
    // Leaving may be the warm-up's own last step.
    TaskManager::Run("EndWarmUp", this,
                     Task::ExecuteDelayedAction(0.001f, [this] { TaskManager::KillAllWithTag(_warmUpTag); }));
}

// One press closes the top panel if there is one, and only otherwise leaves the screen. It returns
// true in both cases, so the press counts as handled.
bool TeamEditingActivity::HandleBackAction() {
    if (!_view->CloseTopPanel()) _view->GoBack();
    return true;
}

// The raid attack team that is selected on leaving is passed on before the screen closes; other
// modes just close.
void TeamEditingActivity::GoBack() {
    if (Is(TeamEditType::EditRaidsAttackTeam)) UpdateSelectedRaidAttackTeam(Manager(), TeamSelectedIndex);
    Close();
}

const GameProgress& TeamEditingActivity::Progress() const {
    return _activityManager->ProgressManager().CurrentProgress();
}

bool TeamEditingActivity::OnOnboardingTutorial() const {
    return TutorialActive() && Progress().Tutorials->CurrentTutorialType == TutorialType::Onboarding;
}

bool TeamEditingActivity::TutorialActive() const { return FeatureStatus::Tutorial().StepActive; }

bool TeamEditingActivity::IsFreeBattle() const {
    return Progress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeBattle);
}

// Legends quests look in the progress of the active quest line, war attacks in the player's own
// war record. Without such a record no hero counts as used, and in all other modes the answer is
// false.
bool TeamEditingActivity::IsHeroAlreadyUsed(const std::string& ownedHeroId) const {
    if (Is(TeamEditType::LegendsQuestBattlePreparation)) {
        const QuestLineProgress* line = Progress().Quests->GetProgress(_inputs.ActiveQuestLineId);
        return line && line->UsedOwnedHeroIds && line->UsedOwnedHeroIds->Contains(ownedHeroId);
    }
    const AllianceWarPlayer* player = AllianceBattleStatus::Current().WarPlayer;
    return Is(TeamEditType::AllianceWarAttackTeam) && player && player->UsedOwnedHeroIds.Contains(ownedHeroId);
}

// Titan and war battles need at least one unit of their own energy. The others compare with the
// level's cost: at a cost of 6, an amount of 5 is too little and 6 is enough. A mode without a
// level asks for no energy here.
bool TeamEditingActivity::HasEnergyForBattle() const {
    if (Is(TeamEditType::TitanBattlePreparation)) return Progress().TitanEnergy.GetCurrentAmount() > 0;
    if (Is(TeamEditType::AllianceWarAttackTeam)) return FeatureStatus::Alliance().WarEnergy > 0;
    return !Level() || Progress().PveEnergy.GetCurrentAmount() >= Level()->EnergyCost;
}

// The id must be that of a hero the player owns, because the definition that is looked up is
// dereferenced unchecked.
void TeamEditingActivity::ShowHeroInformation(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    Manager().StartHeroInfoActivity(*Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId),
                                    {.OwnedHeroId = ownedHeroId,
                                     .CostumeId = costumeId,
                                     .HasLevelUpButtons = true,
                                     .IsMonsterIsland = Is(TeamEditType::HexMapAttackTeam)});
}

void TeamEditingActivity::ShowHeroInformationWarEnemy(const HeroDefinition& hero) {
    Manager().StartHeroInfoActivity(hero);
}

// True means that the weapon was refused and the player was told, so the caller has to stop there.
bool TeamEditingActivity::RefusesDefaultWeapon(const std::string& weaponId) {
    if (!IsStockWeapon(weaponId)) return false;
    Manager().ShowLightweightNotification("weapon.default_weapon");
    return true;
}

// The two guards differ: the placeholder id of an empty weapon slot is only logged, while a stock
// weapon brings a notice to the player. Both must come before the owned weapon is looked up.
void TeamEditingActivity::ShowWeaponInformation(const std::string& ownedWeaponId) {
    if (ownedWeaponId == TeamMemberDefinition::DefaultWeaponId)
        return Logging::LogWarning("Trying to show weapon card for default weapon.");
    if (RefusesDefaultWeapon(ownedWeaponId)) return;
    // Without a boost for this weapon in the active quest line, the card gets an empty effect id
    // and 0 battles left.
    const auto boost = WeaponBoost::Of(Progress(), _inputs.ActiveQuestLineId, ownedWeaponId);
    Manager().StartWeaponInfoActivity(Progress().Weapons->GetOwnedWeaponDefinition(ownedWeaponId),
                                      {.OwnedWeaponId = ownedWeaponId,
                                       .HasLevelUpButtons = true,
                                       .StatusEffectId = boost ? boost->StatusEffectId : "",
                                       .StatusEffectBattlesLeft = boost ? boost->BattlesLeft : 0});
}

// An enemy's weapon is not in the player's store, so the check uses the definition's own id and
// the card is opened from the definition itself.
void TeamEditingActivity::ShowWeaponInformationWarEnemy(const WeaponDefinition& weapon) {
    if (!RefusesDefaultWeapon(weapon.Id)) Manager().StartWeaponInfoActivity(weapon);
}

}  // namespace morvik
