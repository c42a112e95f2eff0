/*
 * Runs the screen that leads into a PvP battle: it requests an opponent, shows the one found or a
 * dialog with the reason for a refusal, and starts the fight. One of the prepare methods sets the
 * mode, which Enter needs to choose its request. Answers come back through GetRequestHandler,
 * which drops outdated ones and keeps one that arrives while the screen is covered until
 * ConcludeResume. Continue checks the conditions and warms the battle up, and OnWarmedUp checks
 * them again before the battle opens.
 */
#include "screens/pvp/battle/raid_opponent.h"

#include <utility>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/task.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/scene/field_types.h"
#include "net/messages/operation_response.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_type.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_result.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/openers.h"
#include "screens/pvp/openers.h"
#include "screens/shop/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "ui/presentation/resources/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

COMPONENT_FIELDS(RaidOpponentActivity) = {};

const GameProgress& RaidOpponentActivity::Progress() { return Manager().ProgressManager().CurrentProgress(); }

// In a tournament the team is looked up by the rarity and element requirements in force, and
// SelectedTeamIndex plays no part. Otherwise that index picks one of the main teams.
TeamDefinition RaidOpponentActivity::AttackTeam() {
    if (!IsPvpEvent()) return Progress().Heroes->GetMainTeam(SelectedTeamIndex);
    const PvpEventState& tournament = *Progress().PvpEvents;
    return Progress().Heroes->GetPvpEventAttackTeam(tournament.RarityRequirementsId(),
                                                    tournament.ElementRequirementsId());
}

// ---- moves ----

void RaidOpponentActivity::PrepareFor(Mode mode, const std::optional<LevelId>& levelId, std::string opponentName) {
    InstantiateView(_view);
    // Has to precede the choice of SelectedTeamIndex below, since IsPvpEvent reads the mode.
    _mode = mode;
    _levelId = levelId;
    _currentOpponentName = std::move(opponentName);
    SelectedTeamIndex = IsPvpEvent() ? 0 : Progress().Battling->LastPvpTeamUsed;
}

void RaidOpponentActivity::Prepare(const std::optional<LevelId>& levelId, bool isRematch) {
    const auto& waiting = Progress().Battling->RaidOpponent;
    // The name is taken only from an opponent already waiting, and not for an outpost. When it
    // stays empty, OnOpponentFound falls back to the general dialog, as the others mention the
    // opponent by name.
    PrepareFor(isRematch ? Mode::Rematch : Mode::Raid, levelId, waiting && !levelId ? waiting->Name : "");
}

void RaidOpponentActivity::PrepareForRevenge(const std::string& opponentName, int32_t revengeIndex) {
    PrepareFor(Mode::Revenge, {}, opponentName);
    _revengeIndex = revengeIndex;
}

void RaidOpponentActivity::PrepareForPvpEvent() { PrepareFor(Mode::Tournament, {}, ""); }

void RaidOpponentActivity::Enter() {
    // Cleared before the search view is shown, because that ends in RefreshResources, which leaves
    // the battle button's contents alone while the loading sign is on.
    _view->SetPreparingForBattle(false);
    _view->Prepare(*this);
    _view->ShowSearchingForOpponentView(true);
    GameProgressManager& game = Manager().ProgressManager();
    // The handler's flag decides whether a refusal may offer another opponent, which a revenge
    // does not. Raid and Rematch share the default branch, where the first argument is false
    // because this is no reroll.
    switch (_mode) {
        case Mode::Revenge: game.RequestOpponentForRevenge(_revengeIndex, GetRequestHandler(false)); break;
        case Mode::Tournament: game.RequestOpponentForPvpEvent(GetRequestHandler(true)); break;
        default: game.RequestOpponent(false, _levelId, GetRequestHandler(true));
    }
    // Held in a member so that the subscription lasts until Leave resets it.
    _energyChanges = game.OnPvpEnergyChanged.Subscribe([this](const auto&...) { _view->RefreshResources(); });
    Activity::Enter();
}

void RaidOpponentActivity::Resume() {
    // A screen on top, such as the team editor, may have changed the team or the energy.
    _view->RefreshResources();
    _view->RefreshOwnTeam();
}

// A frame later: the dialog that has just closed may still act.
void RaidOpponentActivity::ConcludeResume() {
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        // The status is tested again because the dialog's action may have closed or covered this
        // screen; the answer then goes on waiting. The exchange empties the member before the
        // answer runs, so it runs once, and a new request made from within it can clear the member
        // without destroying the function being executed.
        if (Status == ActivityStatus::Active) Fire(std::exchange(_waitingAnswer, {}));
    });
}

void RaidOpponentActivity::Leave() {
    // Makes the number differ from the one held by any handler still out, so a late answer is
    // ignored after the screen has been left.
    _requestId++;
    _waitingAnswer = {};
    _energyChanges = {};
    Activity::Leave();
    // Ends a running warm-up, whose callback would otherwise open a battle from a screen that is
    // gone.
    TaskManager::KillAllWithTag(_warmupTag);
}

// ---- the search ----

std::function<void(const OpponentDataResponse&)> RaidOpponentActivity::GetRequestHandler(bool reroll) {
    _waitingAnswer = {};
    // Each handler carries its own number. If the first request got 1 and a reroll 2, the answer
    // to 1 no longer matches and is dropped. Merely creating a handler therefore outdates the one
    // before it.
    return [this, reroll, requestId = ++_requestId](const OpponentDataResponse& response) {
        if (requestId != _requestId) return;
        if (Status == ActivityStatus::Active) return OnOpponentFound(response, reroll);
        // The response is copied into the stored function, since the reference is good only during
        // this call.
        _waitingAnswer = [this, response, reroll] { OnOpponentFound(response, reroll); };
    };
}

void RaidOpponentActivity::OnOpponentFound(const OpponentDataResponse& response, bool reroll) {
    if (response.Data && response.Status == OpponentStatus::Ok) {
        // Kept for Continue, which hands it to the warm-up.
        _opponentTeam = response.Data->Team;
        return _view->OnOpponentFound(*response.Data);
    }
    // The search had locked the close button, and after a failure nothing else in this method
    // unlocks it.
    _view->AllowClosing();
    // A tournament or a general error gives no second search: the dialog's button closes the
    // screen, whatever the request's own flag says.
    if (IsPvpEvent() || response.Status == OpponentStatus::Error) return ShowNoOpponentDialog(false);
    if (_currentOpponentName.empty()) {
        Logging::LogWarning("Current opponent name is empty for opponent status: " + NameOf(response.Status));
        return ShowNoOpponentDialog(reroll);
    }
    switch (response.Status) {
        case OpponentStatus::RaidShieldActive:
            return ShowCannotAttackDialog("OpponentShielded", "opponent_shielded", reroll);
        case OpponentStatus::OpponentOnline: return ShowCannotAttackDialog("OpponentOnline", "opponentonline", reroll);
        case OpponentStatus::VersionMismatch:
            return ShowCannotAttackDialog("VersionMismatch", "opponent_version_mismatch", reroll);
        // An Ok that came without opponent data also ends up here.
        default:
            Logging::LogWarning("PVP response not supported: " + NameOf(response.Status));
            ShowNoOpponentDialog(reroll);
    }
}

void RaidOpponentActivity::ShowNoOpponentDialog(bool reroll) {
    // There is a single button, so confirming either starts the next search or leaves the screen.
    const ButtonInfo ok("common.ok", Manager().CloseThen([this, reroll] { reroll ? RerollOpponent() : Close(); }));
    Manager().ShowSimpleDialog("NoOpponentFound", "raids.noopponent.title", "raids.noopponent.message",
                               DialogType::DecisionNeeded, {ok});
}

void RaidOpponentActivity::ShowCannotAttackDialog(const std::string& trackingId, const std::string& messageId,
                                                  bool reroll) {
    std::vector<ButtonInfo> buttons;
    // With a reroll the player chooses between a new search and cancel; without one only ok
    // remains. The last button closes the screen in both cases.
    if (reroll) buttons.emplace_back("raids.reroll", Manager().CloseThen([this] { RerollOpponent(); }));
    buttons.emplace_back(reroll ? "common.cancel" : "common.ok", Manager().CloseThen([this] { Close(); }));
    const std::string key = "raids." + messageId;
    // "opponent_shielded" becomes "raids.opponent_shielded.title" and
    // "raids.opponent_shielded.message". Markup in the opponent's name is disabled so that it
    // appears as plain text and cannot format the message.
    Manager().ShowSimpleDialog(trackingId, key + ".title",
                               TextKey::Format(key + ".message", L(DisableMarkup(_currentOpponentName))),
                               DialogType::DecisionNeeded, buttons);
}

// True means that the dialog is open and the caller must stop. Confirming lifts the shield and
// calls goOn, which both callers use to start their own method over from the top.
bool RaidOpponentActivity::AskToDisableShield(std::function<void()> goOn) {
    if (!Progress().Battling->PvpShield().ShieldEnabled()) return false;
    ShowConfirmDisableShieldDialog(Manager(), [this, goOn] {
        Manager().ProgressManager().DisablePvpShield();
        goOn();
    });
    return true;
}

void RaidOpponentActivity::RerollOpponent() {
    // A reroll looks for someone else, so the revenge ends here. From now on OffersReroll is true,
    // and the battle will not be started as a revenge.
    if (_mode == Mode::Revenge) _mode = Mode::Raid;
    const auto again = [this] { RerollOpponent(); };
    if (AskToDisableShield(again)) return;

    const SimpleCost& cost = Progress().Battling->GetRerollCost();
    const OperationResult result = Progress().Battling->CanReroll();
    // Once the food has been obtained, the whole method runs again with all its checks. Other
    // refusals are only logged.
    if (result == OperationResult::NotEnoughFood) return ShowGetResourceDialog(Manager(), cost, cost.Resource, again);
    if (result != OperationResult::Ok)
        return engine::EngineLog::Write(LogKind::Error, "Unexpected error trying to reroll " + NameOf(result));

    // A rematch does not search on this screen. It goes by way of the base and the raids screen to
    // a newly prepared opponent screen without a level. The action captures the manager alone, so
    // it does not depend on this activity.
    if (_mode == Mode::Rematch) {
        return StartBaseActivityIfNeededAndPerformAction(Manager(), [&manager = Manager()](BaseActivity&) {
            StartRaidsActivity(manager, TabType::RaidsClassic);
            StartRaidOpponentActivity(manager, {}, false);
        });
    }
    _view->ShowSearchingForOpponentView(true);
    // The name belonged to the previous opponent. If the new search is refused, the general dialog
    // appears instead of one naming the wrong player.
    _currentOpponentName.clear();
    Manager().ProgressManager().RequestOpponent(true, _levelId, GetRequestHandler(true));
}

// ---- the battle ----

void RaidOpponentActivity::Continue() {
    // The loading test comes first, so a second tap during the warm-up does nothing and opens no
    // dialog.
    if (_view->PreparingForBattle() || !CanStartBattle()) return;
    const LogicConfiguration& rules = *Progress().Config;
    // Tournaments share one background, while in raids the tier reached with the seen trophies
    // sets it.
    const std::string& background = IsPvpEvent() ? rules.Battle->PvpEventBackgroundId
                                                 : rules.Raids->TierOf(Progress().SeenTrophies).BattleBackgroundId;
    _view->SetPreparingForBattle(true);
    const TeamData team = Progress().Heroes->GetTeamData(AttackTeam());
    BehaviourExtension::StartTask(
        *this, BattleWarmUp::WarmUpPvpBattle(Manager(), team, _opponentTeam, background, [this] { OnWarmedUp(); }),
        {_warmupTag});
}

// The tournament may have ended meanwhile.
void RaidOpponentActivity::OnWarmedUp() {
    if (!CanStartBattle()) {
        // CanStartBattle has already told the player why. The loading state must end before the
        // refresh, or RefreshResources would leave the battle button empty.
        _view->SetPreparingForBattle(false);
        return _view->RefreshResources();
    }
    if (IsPvpEvent()) return StartPvpEventBattleActivity(Manager());
    StartPvpBattleActivity(Manager(), _levelId, SelectedTeamIndex, _mode == Mode::Revenge);
}

bool RaidOpponentActivity::CanStartBattle() {
    const PvpEventState& tournament = *Progress().PvpEvents;
    // Tournaments ignore the shield. In a raid, agreeing to lift it calls Continue, which passes
    // through all these checks again.
    if (!IsPvpEvent() && AskToDisableShield([this] { Continue(); })) return false;

    // The first condition that fails shows its dialog and hides the rest, so a player whose
    // tournament is over hears nothing about energy or an empty team.
    if (IsPvpEvent() && !(tournament.IsBattlePhase() && tournament.IsRegisteredForCurrentEvent())) {
        ShowPvpEventOverDialog(Manager());
    } else if (IsPvpEvent() && !tournament.CanBattle()) {
        ShowNotEnoughPvpEventEnergyDialog(Manager());
    } else if (AttackTeam().IsEmpty()) {
        Manager().ShowSimpleDialog("EmptyTeamSelected", "teamedit.emptyteam.startbattle.title",
                                   "teamedit.emptyteam.startbattle.message");
    } else if (!IsPvpEvent() && Progress().PvpEnergy.GetCurrentAmount() < 1) {
        ShowOutOfEnergyDialog();
    } else {
        return true;
    }
    return false;
}

void RaidOpponentActivity::ShowOutOfEnergyDialog() {
    // A function rather than a value: it is asked once to choose the button and again when that
    // button is pressed, as the refill may be gone by then.
    const auto refill = [this] { return Progress().Inventory->GetRefill(RefillType::PvpEnergy); };
    const ButtonInfo use("button.userefill", Manager().CloseThen([this, refill] {
        if (refill()) ShowRefillItemDialog(Manager(), *refill());
    }));
    const ButtonInfo buy("button.buyrefill",
                         Manager().CloseThen([this] { Manager().StartShopActivity(TabType::ShopResources); }),
                         ButtonStyle::Green);
    ShowSmallIconSimpleDialog(Manager(), "OutOfEnergyPVP", CommonIcons::GetIcon(IconType::PvpEnergy),
                              "raids.notenoughenergy.title", "raids.notenoughenergy.message", {refill() ? use : buy});
}

void ShowPvpEventOverDialog(ActivityManager& manager) {
    manager.ShowSimpleDialog("PvpEventOver", "raids.tournament.eventover.title", "raids.tournament.eventover.message");
}

void ShowNotEnoughPvpEventEnergyDialog(ActivityManager& manager) {
    ShowSmallIconSimpleDialog(manager, "NotEnoughPvpEventEnergy", CommonIcons::GetIcon(IconType::PvpEventAttackEnergy),
                              "raids.tournament.battle.requirement.energy.title",
                              "raids.tournament.battle.requirement.energy.message");
}

// ---- other screens ----

void RaidOpponentActivity::EditTeam(int32_t initialMemberIndex) {
    StartTeamEditingActivity(Manager(),
                             IsPvpEvent() ? TeamEditType::EditPvpEventAttackTeam : TeamEditType::EditRaidsAttackTeam,
                             {}, SelectedTeamIndex, initialMemberIndex);
}

void RaidOpponentActivity::ShowEnemyTeamInfo(const std::string& id) {
    if (IsPvpEvent())
        return StartPlayerInfoPvpEventActivity(Manager(), id, Progress().PvpEvents->ActiveEventStartTime(), true);
    StartPlayerInfoActivity(Manager(), id, true);
}

// ---- openers ----

void StartRaidOpponentActivity(ActivityManager& screens, const std::optional<LevelId>& levelId, bool isRematch) {
    auto& screen = screens.Screen<RaidOpponentActivity>();
    // The callback borrows the arguments by reference, so it relies on being run before
    // PushActivity returns. The two openers below do the same.
    screens.PushActivity(screen, [&] { screen.Prepare(levelId, isRematch); });
}

void StartRevengeRaidActivity(ActivityManager& screens, const std::string& opponentName, int32_t revengeIndex) {
    auto& screen = screens.Screen<RaidOpponentActivity>();
    screens.PushActivity(screen, [&] { screen.PrepareForRevenge(opponentName, revengeIndex); });
}

void StartPvpEventRaidOpponentActivity(ActivityManager& screens) {
    auto& screen = screens.Screen<RaidOpponentActivity>();
    screens.PushActivity(screen, [&] { screen.PrepareForPvpEvent(); });
}

void UpdateSelectedRaidAttackTeam(ActivityManager& screens, int32_t teamIndex) {
    // Changes the number only. The screen shows the other team when Resume calls RefreshOwnTeam.
    screens.Screen<RaidOpponentActivity>().SelectedTeamIndex = teamIndex;
}

}  // namespace morvik
