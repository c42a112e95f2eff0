/*
 * Takes a chosen team from the tap on the battle button to the opened battle, for levels, titans,
 * quests and alliance wars. StartBattle checks the team and picks the path by the kind of editing.
 * The paths for levels, titans and quests check energy and may show warnings, each of which
 * carries the rest of the work as a callback; then WarmupBattleAssets loads the art and opens the
 * battle at its end. As time passes between these steps, some conditions are tested twice. The war
 * path differs: it closes the screen and hands the members to a callback. Loot tickets, at the
 * end, stand apart.
 */
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/services/alliance_battle_status.h"
#include "client/services/user_settings.h"
#include "core/support/logging.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/map/quests/weapon_boost.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/openers.h"
#include "screens/map/openers.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/resources/refill_item_dialog.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

constexpr const char* FightAnyway = "common.cap.notenough.fightanyway";
// With this many seconds left or fewer, a titan can no longer be attacked from here.
constexpr int64_t LastSecondsOfTitan = 4;

}  // namespace

void TeamEditingActivity::StartBattle(const TeamDefinition& team) {
    // Drops a tap that arrives while another dialog or screen is on top, so that one battle is not
    // started twice.
    if (Status != ActivityStatus::Active) return;
    if (team.IsEmpty()) return ShowEmptyTeamDialog();
    if (!_view->HasValidTeam()) {
        // The key is built from the element's name in lower case, so "Fire" asks for the text
        // "element.fire".
        const TextKey element("element." + Language::Lower(_restrictions.ProhibitedElement));
        return Manager().ShowSimpleDialog("ProhibitedElementSelected", "teamedit.prohibited_element.title",
                                          {"teamedit.prohibited_element.message", element});
    }
    if (Is(TeamEditType::PveBattlePreparation)) return StartPveBattle(team);
    if (Is(TeamEditType::TitanBattlePreparation)) return StartTitanBattle(team);
    // Legends have a check of their own in the rules, made before anything is opened, and go to
    // the quest battle without the warning about weapons in cooldown.
    if (Is(TeamEditType::LegendsQuestBattlePreparation)) {
        const OperationResult result = Progress().Heroes->CanUseLegendsQuestTeam(team, _inputs.ActiveQuestLineId);
        return result == OperationResult::Ok ? StartQuestBattle(team) : ExplainRefusal(result, team);
    }
    // The team is captured by value, as the action may run from a dialog's button long after this
    // call has returned.
    if (IsQuest()) ShowWeaponInCooldownDialogIfNeeded(team, [this, team] { StartQuestBattle(team); });
}

void TeamEditingActivity::StartPveBattle(const TeamDefinition& team, const Action& onStarted) {
    // Tested here so that a player without energy gets the refill offer at once, before other
    // dialogs and loading. A free battle passes with no energy.
    if (!HasEnergyForBattle() && !IsFreeBattle())
        return PromptPveEnergyRefill(Manager(), "OutOfEnergyPVE", "OutOfEnergy");
    const auto open = [this, onStarted] {
        // Tested again because the dialog and the warm-up take time, in which the energy may have
        // changed.
        if (!HasEnergyForBattle() && !IsFreeBattle())
            return PromptPveEnergyRefill(Manager(), "OutOfEnergyPVE", "OutOfEnergy");
        StartPveBattleActivity(Manager(), *_inputs.Level, TeamSelectedIndex);
        if (onStarted) onStarted();
    };
    // The limit warning comes before the warm-up, so no art is loaded for a player who turns back.
    // The action given to it leads through the warm-up to open.
    ShowWeaponOrHeroLimitReachedDialog(
        Manager(), [this, team, open] { WarmupBattleAssets(team, open); }, FightAnyway);
}

void TeamEditingActivity::StartTitanBattle(const TeamDefinition& team) {
    ActivityManager& manager = Manager();
    const auto complain = [&manager] { manager.ShowAllianceLightweightError("common.error.generic"); };
    // Without an alliance there is no titan to fight, so the player is taken to the map of the
    // first season.
    if (!FeatureStatus::Alliance().Joined())
        return StartMapActivity(manager, MapSeasons::Season1, UserSettings::Settings().ActiveLevelDifficultyMode, {},
                                false, complain);
    if (!HasEnergyForBattle())
        return ShowAllianceEnergySimpleDialog(
            manager, "OutOfEnergyAlliance",
            {RefillButton(manager, RefillType::AllianceEnergy).value_or(ButtonInfo("button.ok"))});
    // There may be no titan at this moment, for instance between two of them, so the pointer is
    // tested before its escape time is read.
    const TitanState* titan = AllianceBattleStatus::Current().CurrentTitan;
    if (!titan) {
        Logging::LogWarning("Trying to start battle with null titan");
        return complain();
    }

    const auto start = [this, team] {
        WarmupBattleAssets(team, [this] { StartTitanBattleActivity(Manager(), _inputs.TitanId, TeamSelectedIndex); });
    };
    // Three outcomes by the seconds left. With an escape at 1000 and a server time of 996, 4 are
    // left and the button is disabled. From 5 up to just below the battle's time limit the player
    // is asked first, as the titan could escape during the fight. At the limit or above, the
    // battle starts without a question.
    const int64_t left = titan->EscapeTime - GLH::ServerTimeSeconds();
    if (left <= LastSecondsOfTitan) return _view->DisableBattleButton();
    if (left >= Progress().Config->Battle->TitanBattleSecondsLimit) return start();
    manager.ShowSimpleDialog("TitanEscapeWarning", "titan.escapewarning.title", "titan.escapewarning.message",
                             DialogType::DecisionNeeded,
                             {ButtonInfo("common.no"), {"common.yes", manager.CloseThen(start)}});
}

void TeamEditingActivity::ShowWeaponInCooldownDialogIfNeeded(const TeamDefinition& team,
                                                             const Action& startBattleAction) {
    const QuestLineProgress* line = Progress().Quests->GetProgress(_inputs.ActiveQuestLineId);
    // Without progress in the quest line there is nothing to warn about, and a line whose warning
    // has been shown does not repeat it. Both go straight on.
    if (!line || line->MasterworkCooldownWarningShown) return startBattleAction();
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        const auto boost = WeaponBoost::Of(Progress(), _inputs.ActiveQuestLineId, member.OwnedWeaponId);
        // A weapon without a boost here, or with battles left, is passed over: 2 left goes on to
        // the next member, 0 stops at the dialog.
        if (!boost || boost->BattlesLeft > 0) continue;
        const auto* effect = FindClientData(
            Manager().Configurations().BattleClientConfiguration().StatusEffectsClientData(), boost->StatusEffectId);
        // Returns at the first such weapon, so one dialog stands for the whole team. The battle
        // then hangs on its button, and closing the dialog otherwise does not run the action.
        return ShowSmallIconSimpleDialog(Manager(), "MasterworkCooldownWeapon",
                                         CommonIcons::OrPlaceholder(effect ? effect->Icon : nullptr),
                                         "masterwork.weapon_cooldown.title", "masterwork.weapon_cooldown.message",
                                         {{FightAnyway, Manager().CloseThen(startBattleAction)}});
    }
    startBattleAction();
}

void TeamEditingActivity::StartQuestBattle(const TeamDefinition& team) {
    // A legends team is passed itself, while the other quests are checked through the index of the
    // selected team and pass null.
    if (!Progress().Battling->IsQuestTeamValid(*_inputs.Level, TeamSelectedIndex,
                                               Is(TeamEditType::LegendsQuestBattlePreparation) ? &team : nullptr)) {
        return Manager().ShowSimpleDialog("EventTeamInvalid", "teamedit.invalid.title", "teamedit.requirements.class");
    }
    if (!HasEnergyForBattle()) return PromptPveEnergyRefill(Manager(), "OutOfEnergyQuest", "OutOfEnergyQuest");
    ShowWeaponOrHeroLimitReachedDialog(
        Manager(), [this, team] { WarmupBattleAssets(team, [this, team] { OpenQuestBattle(team); }); }, FightAnyway);
}

void TeamEditingActivity::OpenQuestBattle(const TeamDefinition& team) {
    // The quest line can run out and the energy can change during the dialogs and the warm-up, so
    // both are tested once more right before opening.
    if (IsQuestLineExpired()) return _view->DisableBattleButton();
    if (!HasEnergyForBattle()) return PromptPveEnergyRefill(Manager(), "OutOfEnergyQuest", "OutOfEnergyQuest");

    // Each legend fights once: the next battle starts from empty slots, with the same items.
    const bool legends = Is(TeamEditType::LegendsQuestBattlePreparation);
    // The battle gets its own copy of the legends team, because the stored one has just been
    // emptied. Other quests pass null and are found by their index.
    if (legends) Manager().ProgressManager().UpdateLegendsTeam(TeamDefinition::EmptyTeam(team.BattleItemIds));
    StartQuestBattleActivity(Manager(), *_inputs.Level, _inputs.ActiveQuestLineId, TeamSelectedIndex,
                             legends ? std::make_shared<TeamDefinition>(team) : nullptr);
}

bool TeamEditingActivity::IsQuestLineExpired() const {
    return _questManager->IsQuestlineExpired(_inputs.ActiveQuestLineId);
}

void TeamEditingActivity::DisableBattleButtonIfQuestExpired() {
    if (IsQuest() && IsQuestLineExpired()) _view->DisableBattleButton();
}

void TeamEditingActivity::SendAllianceWarAttackTeam(const TeamDefinition& selectedTeam) {
    if (!HasEnergyForBattle()) return Manager().ShowLightweightNotification("alliance.error.war.no_attacks_left");
    const OperationResult result = Progress().Heroes->CanUseAllianceWarAttackTeam(selectedTeam);
    // An invalid team has a message of its own; the other refusals share the explanation used for
    // legends.
    if (result == OperationResult::InvalidTeam) return Manager().ShowAllianceLightweightError("war.invalid_team");
    if (result != OperationResult::Ok) return ExplainRefusal(result, selectedTeam);

    // Callback and members are copied before GoBack, since leaving may end this screen and the
    // team that the reference points to. The callback runs last, when the screen has been left.
    const auto send = _inputs.OnAttackTeamSelected;
    const auto members = selectedTeam.TeamMembers;
    GoBack();
    if (send) send(members);
}

void TeamEditingActivity::WarmupBattleAssets(const TeamDefinition& team, Action onFinished) {
    const BattleConfiguration& battle = *Progress().Config->Battle;
    // No level means a titan battle. If the titan has gone meanwhile, its id stays empty and the
    // background falls back to the common one below.
    const TitanState* titan = Level() ? nullptr : AllianceBattleStatus::Current().CurrentTitan;
    const std::string titanEnemyId = titan ? titan->EnemyConfigId : "";
    std::string backgroundId = Level() ? Level()->BattlegroundId
                               : titan ? GLH::Resolve(titanEnemyId, battle.Enemies)->CustomBackgroundId
                                       : "";
    // Also catches a level or a titan that names no background.
    if (backgroundId.empty()) backgroundId = battle.TitanBackgroundId;

    // The button goes on telling that something comes until the battle opens.
    const auto finish = [this, onFinished = std::move(onFinished)] {
        // If the player has moved on during the loading, no battle opens over the new screen. The
        // button is reset after onFinished, not before, because that call is what may set a battle
        // on its way.
        if (Status == ActivityStatus::Active) onFinished();
        if (!Manager().ProgressManager().IsBattleOnItsWay()) _view->SetPreparingForBattle(false);
    };
    // A second start replaces the first: the older warm-up is killed, so the two cannot both open
    // a battle. The view is told before the new task runs, as finish may lower the same flag.
    TaskManager::KillAllWithTag(_warmUpTag);
    _view->SetPreparingForBattle(true);
    TaskManager::Run(
        "WarmupBattleAssets", this,
        BattleWarmUp::WarmUpPveBattle(_activityManager, Progress().Heroes->GetTeamData(team),
                                      BattleWarmUp::GetEnemiesForNextBattle(Level(), titanEnemyId), backgroundId,
                                      finish, Level() ? Level()->PropertyIds() : std::vector<std::string>()),
        {_warmUpTag});
}

int32_t TeamEditingActivity::GetLootTicketCount() const {
    return Progress().Inventory->GetItemAmount(InventoryConfiguration::LootTicketItemId);
}

void TeamEditingActivity::ShowLootTicketDialog() {
    const int32_t unlockLevel = Progress().Config->Battle->LootTicketUnlockXpLevel;
    // The level itself is enough: with an unlock at 10, level 9 gets the explanation and level 10
    // goes on to the count of tickets.
    if (Progress().Progression->XpLevel < unlockLevel)
        return Manager().ShowSimpleDialog("LootTicketsLocked", "teamedit.auto_win",
                                          {"teamedit.auto_win.level_requirement", unlockLevel});
    if (GetLootTicketCount() < 1)
        return Manager().ShowSimpleDialog("OutOfLootTickets", "dialog.out_of_loot_tickets.title",
                                          "dialog.out_of_loot_tickets.message");
    // The namespace is needed, because the plain name would find this method, which takes no
    // arguments, and hide the free function.
    morvik::ShowLootTicketDialog(Manager(), *_inputs.Level);
}

}  // namespace morvik
