/*
 * Runs the hex map screen: it decides whether the map can be opened, answers questions about the
 * player, cells and items, and passes alliance events on to the view. The state belongs to the
 * alliance manager and may vanish at any time, so most methods ask for it afresh and test it.
 * Prepare creates the view, Enter subscribes to the events, and Leave drops the subscriptions
 * before cleaning the view. When the state is gone or the alliance changes, the screen gives way
 * to the quest map.
 */
#include "screens/hexmap/hex_map_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/hex_map_team.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hexmap/openers.h"
#include "screens/map/openers.h"
#include "screens/social/chat/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(HexMapActivity) = {INJECT(_gameProgressManager), INJECT(_allianceManager),
                                    INJECT(_leaderboardManager)};

void StartHexMapActivity(ActivityManager& screens) {
    HexMapActivity& screen = screens.Screen<HexMapActivity>();
    // Must come first, since HexMapState and ResolveCurrentEvent read the injected managers.
    screen.EnsureInjection();
    // Needs both a map state and a running event, otherwise the quest map opens instead. The check
    // also stores CurrentEvent for the screen.
    if (!screen.HexMapState() || !screen.ResolveCurrentEvent()) return StartQuestActivity(screens);
    screens.SwitchToActivity(screen, [&] { screen.Prepare(); });
}

// ---- how things stand ----

const GameProgress& HexMapActivity::Progress() const { return _gameProgressManager->CurrentProgress(); }
const HexMapConfiguration& HexMapActivity::HexMapConfig() const { return *Progress().Config->Events->HexMap; }
std::shared_ptr<HexMapClientState> HexMapActivity::HexMapState() const { return _allianceManager->HexMapState; }
const std::string& HexMapActivity::PlayerId() const { return _activityManager->Connector().PlayerId(); }
std::shared_ptr<HexMapPlayerState> HexMapActivity::Player() const { return _allianceManager->HexMapPlayer(); }
bool HexMapActivity::HexMapDisabled() const { return !Progress().Config->Events->HexMapEnabled(); }
bool HexMapActivity::InputAllowed() const { return HexMapState() && !_view->InputDisabled(); }

HexMapState::Team HexMapActivity::AttackTeam() const {
    // Dereferences the player without a check, so callers have to make sure there is one, as
    // IsPlayerTeamAlive does.
    return Player()->GetTeamMemberDefinitions(Progress().Heroes->GetHexMapAttackTeam().TeamMembers);
}

bool HexMapActivity::IsPlayerTeamAlive() const { return Player() && HexMapState::IsTeamAlive(*Player(), AttackTeam()); }

HexCellState HexMapActivity::CellAt(int32_t index) const {
    const auto cell = HexMapState() ? HexMapState()->GetRevealedCellWithContents(index) : nullptr;
    // A missing map or a cell that isn't revealed gives a blank cell with just the index, so
    // callers get no null but also can't tell the two cases apart.
    return cell ? *cell : HexCellState(index);
}

std::optional<std::string> HexMapActivity::GetLocationKey(const HexCellState& cell) const {
    // The order decides what is named. An unrevealed cell tells nothing of its contents, a living
    // enemy goes before a chest, and a chest before a campsite. A plain revealed cell has no key.
    if (!HexMapState() || !HexMapState()->IsCellRevealed(cell.Index)) return "hexmap.unexplored";
    if (cell.HasAliveEnemy()) return cell.HasTitan() ? "hexmap.big_monster" : "hexmap.horde";
    if (cell.HasValidChest()) return cell.HasTreasureChest ? "hexmap.treasure_chest" : "hexmap.relic_chest";
    if (HexMapConfig().IsCampsite(cell.Index)) return "hexmap.campsite";
    return {};
}

HexMapState::Amounts HexMapActivity::GetBattleItems() const {
    morvik::HexMapState::Amounts items;
    const auto player = Player();
    if (!player) return items;
    for (const std::string& id : Progress().Heroes->GetHexMapAttackTeam().BattleItemIds) {
        const int32_t* left = player->ItemIdToAmountLeft.TryGetValue(id);
        const auto& item = GLH::Resolve(id, Progress().Config->Inventory->Items);
        // For an item without a recorded amount: what the player owns, up to the limit per battle.
        // Owning 12 with a limit of 5 gives 5, owning 2 gives 2. A recorded amount wins, even when
        // it is 0.
        const int32_t fresh = std::min(Progress().Inventory->GetItemAmount(id),
                                       item->As<BattleItemConfiguration>()->AmountLimitPerBattle);
        items.SetItem(id, left ? *left : fresh);
    }
    return items;
}

// ---- the stack ----

bool HexMapActivity::ResolveCurrentEvent() {
    const GenericEventDefinition* event = nullptr;
    const ChallengeEventState* state = nullptr;
    const auto isIsland = [](const GenericEventDefinition& one) { return one.Type == EventType::MonsterIsland; };
    Progress().Events->TryGetOngoingEventAndState(isIsland, "MonsterIsland event", event, state);
    // CurrentEvent keeps its former value when no island event is running, so the returned flag
    // has to be checked.
    if (event) CurrentEvent = *event;
    return event != nullptr;
}

void HexMapActivity::Prepare() {
    InstantiateView(_view);
    _view->Prepare(*this);
    _leaderboardManager->InvalidatePersonalEventRankingCache();
}

void HexMapActivity::Enter() {
    Activity::Enter();
    Subscribe();
    _view->Enter();
    // At most one of the two is opened on entering, and the welcome message goes first.
    if (!ShowWelcomeMessageIfNeeded()) ShowAttackFinishedDialogIfNeeded();
}

void HexMapActivity::Subscribe() {
    using View = HexMapViewController;
    AllianceManager& alliance = *_allianceManager;
    // Binds the view's plain pointer at this moment, so the view must exist before Subscribe and
    // the subscriptions must end before it goes.
    const auto ofView = [this](auto handler) { return std::bind_front(handler, _view.Get()); };
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    keep(alliance.OnHexMapFinished.Subscribe(ofView(&View::OnHexMapFinished)));
    // Goes through the activity rather than straight to the view, because the state may be gone
    // and the screen must then be left.
    keep(alliance.OnHexMapChanged.Subscribe([this] { OnHexMapChanged(); }));
    keep(alliance.OnHexMapPlayerOnlineStatusChanged.Subscribe(ofView(&View::OnPlayerOnlineStatusChanged)));
    keep(alliance.OnHexMapPlayerRemoved.Subscribe(ofView(&View::OnPlayerRemoved)));
    keep(alliance.OnHexMapPlayerUpdated.Subscribe(ofView(&View::OnPlayerUpdated)));
    keep(alliance.OnHexMapPlayerEnergyChanged.Subscribe(ofView(&View::OnPlayerEnergyChanged)));
    keep(alliance.OnHexMapPlayerMoved.Subscribe(ofView(&View::OnPlayerMoved)));
    keep(alliance.OnHexMapPlayerAttackStarts.Subscribe(ofView(&View::OnPlayerAttackStarts)));
    keep(alliance.OnHexMapPlayerAttackFinishes.Subscribe(ofView(&View::OnPlayerAttackFinishes)));
    keep(alliance.OnHexMapChestCollected.Subscribe(std::bind_front(&HexMapActivity::OnChestCollected, this)));
    keep(alliance.OnHexMapEnemyRespawn.Subscribe(ofView(&View::OnEnemyRespawned)));
    keep(_gameProgressManager->OnTick.Subscribe([this] { OnTick(); }));
    keep(alliance.OnCurrentAllianceChange.Subscribe([this](bool isDifferent) {
        if (isDifferent) LeaveWhateverGoesOn();
    }));
}

void HexMapActivity::Resume() {
    _view->UpdateMainPlayer();
    // A forced team edit goes first; the result of an attack is looked at only when none is
    // needed.
    if (!ShowForceTeamEditIfNeeded()) ShowAttackFinishedDialogIfNeeded();
}

// The walk that is chosen may cost more now.
void HexMapActivity::TakeNewRules() {
    if (HexMapState()) _view->OnPlayerEnergyChanged(PlayerId());
    Activity::TakeNewRules();
}

void HexMapActivity::Leave() {
    // The subscriptions end before the view is cleaned, so no event reaches a view that has been
    // cleared.
    _subscriptions.clear();
    _startingBattle = false;
    _view->Clean();
    Activity::Leave();
}

bool HexMapActivity::HandleBackAction() {
    GoBack();
    // The back action counts as handled even when GoBack does nothing because input is disabled.
    return true;
}

void HexMapActivity::GoBack() {
    if (!_view->InputDisabled()) StartQuestActivity(Manager());
}

void HexMapActivity::LeaveWhateverGoesOn() {
    // Unlike a plain GoBack, this leaves in the middle of an action too, so the input block and
    // the scroll lock are lifted before GoBack checks for input.
    InputDisabled = false;
    _view->LockScroll(false);
    GoBack();
}

void HexMapActivity::StartChatActivity() {
    if (InputAllowed()) morvik::StartChatActivity(Manager(), ChatChannel::Alliance);
}

void HexMapActivity::NextFrameIfActive(std::function<void()> action) {
    BehaviourExtension::ExecuteDelayedAction(*this, [this, action = std::move(action)] {
        // Checked when the action runs and not when it is queued, as the screen may have been left
        // or the map lost in between.
        if (Status == ActivityStatus::Active && HexMapState()) action();
    });
}

// ---- changes from outside ----

void HexMapActivity::OnTick() {
    // The server's state has replaced the one that held the start: its answer will not come.
    if (_startingBattle && !Progress().Battling->CurrentBattle()) OnHexMapActionError("generic");
    _view->OnTick();
}

// A new connection begins with the whole map, and the push that was awaited may have been lost with the old one.
void HexMapActivity::OnHexMapChanged() {
    // A change to no map at all ends the screen, and nothing below may run then, as the view would
    // have no state to draw.
    if (!HexMapState()) return LeaveWhateverGoesOn();
    // While a battle start is awaited the indicators stay; OnTick ends that wait once progress
    // holds no current battle.
    if (!_startingBattle) _view->HideLoadingIndicators();
    _view->OnHexMapChanged();
    ShowAttackFinishedDialogIfNeeded();
}

void HexMapActivity::OnHexMapDisabled() {
    if (Status != ActivityStatus::Active) return;
    // The notice is handed over as a callback of the quest screen's start instead of being shown
    // on the screen that is being left.
    StartQuestActivity(Manager(), [this] { Manager().ShowLightweightNotification("event.disabled"); });
}

}  // namespace morvik
