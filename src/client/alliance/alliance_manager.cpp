/*
 * Keeps the client's picture of the player's alliance in step with the server. Initialize
 * subscribes to the connection, to pushes, progress and rules; pushes then replace the alliance or
 * extend its feed, and each change is announced by an event. The members are fetched separately
 * into a cache with a dirty flag and an age, and callers who need them wait in one list until the
 * next announcement. What was known when the line was lost is kept, to find out after the login
 * whether the player is still a member.
 */
#include "client/alliance/alliance_manager.h"

#include <algorithm>

#include "client/alliance/alliance_handlers.h"
#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "net/messages/alliance_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(AllianceManager) = {INJECT(_progressManager), INJECT(_configurationManager), INJECT(_serverConnector)};

void AllianceManager::Initialize() {
    _subscriptions.push_back(_serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (!connected) {
            // Shares the objects and does not copy them: FetchAllianceMembers later compares
            // pointers to see whether the server has sent a new alliance since.
            _atLoss = {CurrentAlliance, WarState, HexMapState};
            return;
        }
        _beforeLogin = _atLoss;
        // Makes the next batch of events replace the feed.
        _justConnected = true;
        if (CurrentAlliance) ReloadAllianceMembers();  // is he still among them?
    }));
    HandleAllianceMessages();
    HandleWarMessages();
    HandleWarBattleMessages();
    HandleWarPlayerMessages();
    HandleHexMapMessages();
    _subscriptions.push_back(_progressManager->OnBattleFinished.Subscribe(
        [this](const BattleFinishedEvent& finished) { OnBattleFinished(*finished.BattleResult); }));
    // Only marks the cached list as old; the next caller who needs it causes the fetch.
    _subscriptions.push_back(
        _progressManager->OnTrophiesChanged.Subscribe([this](const auto&) { MarkAllianceMembersAsDirty(); }));
    // The server does the same with its own, a moment later.
    _subscriptions.push_back(_configurationManager->OnConfigurationUpdated.Subscribe([this] {
        const LogicConfiguration& rules = *_configurationManager->LogicConfiguration();
        // The titan may be gone from the new rules, so its id is set to that of the enemy which
        // TitanOf finds in them.
        if (const auto titan = CurrentTitan()) titan->EnemyConfigId = TitanOf(titan->EnemyConfigId, *rules.Battle)->Id;
        if (HexMapState) HexMapState->ReplaceWhatHasGone(rules);
    }));
    GiveAnswers();
    ZorBehaviour::Initialize();
}

const AllianceConfiguration& AllianceManager::Config() const {
    return *_configurationManager->LogicConfiguration()->Alliance;
}

const std::string& AllianceManager::OwnId() const { return _serverConnector->PlayerId(); }

bool AllianceManager::FeatureAvailable() const {
    // Tested first, since the level is read from the current progress. A member keeps the feature
    // even below the required level.
    return _progressManager->HasValidGameProgress() &&
           (AllianceJoined() ||
            _progressManager->CurrentProgress().Progression->XpLevel >= Config().PlayerLevelRequirement);
}

bool AllianceManager::TitansEnabled() const { return Config().TitansEnabled; }

// ---- what the server tells ----

void AllianceManager::HandleAllianceMessages() {
    // The copy gives the manager an object of its own. A push without an alliance means that the
    // player is in none.
    OnPush<UpdateAllianceDataNotification>(
        [this](const auto& push) { ChangeCurrentAlliance(push.Alliance ? push.Alliance->Copy() : nullptr); });
    OnPush<AllianceDisconnectedNotification>([this](const auto&) {
        CurrentAlliance = nullptr;
        _playerIdToAllianceMember.Clear();
        // Set here and cleared by ChangeCurrentAlliance, so the next push about the alliance, even
        // the same one, ends the pause.
        AllianceTemporarilyDisabled = true;
        OnAllianceDisconnected.Fire();
    });
    OnPush<UpdateAllianceEventsNotification>([this](const auto& push) { AddCurrentAllianceEvents(push.Events); });
    OnPush<AlliancePlayerOnlineNotification>([this](const auto& push) {
        MarkAllianceMembersAsDirty();
        OnPlayerOnlineStatusChanged.Fire(push.PlayerId, push.Online);
    });
}

void AllianceManager::ChangeCurrentAlliance(std::shared_ptr<AllianceData> alliance) {
    // 0 stands for no alliance. From 0 to 7 is a change; from 7 to 7 is a refresh, which replaces
    // the object but keeps the feed, the members, the war and the map.
    const int32_t oldId = CurrentAlliance ? CurrentAlliance->Id : 0;
    const int32_t newId = alliance ? alliance->Id : 0;
    const bool isDifferent = oldId != newId;
    if (isDifferent) {
        Logging::LogInfo("Alliance changed: " + std::to_string(oldId) + " -> " + std::to_string(newId));
        CurrentAllianceEvents.clear();
        _playerIdToAllianceMember.Clear();
        MarkAllianceMembersAsDirty();
    }
    AllianceTemporarilyDisabled = false;
    CurrentAlliance = std::move(alliance);
    // Before the event, so that its listeners do not meet a titan without a configuration.
    DropUnknownTitan();
    OnCurrentAllianceChange.Fire(isDifferent);
    if (!isDifferent) return;
    WarState = nullptr;
    HexMapState = nullptr;
    FeatureStatus::WarChanged.Fire();  // the HUD has just drawn the marks of the old war and map
    FeatureStatus::HexMapChanged.Fire();
    // Without an alliance this sends nothing and announces an empty list, which also answers those
    // who wait.
    ReloadAllianceMembers();
}

void AllianceManager::DropUnknownTitan() {
    const std::shared_ptr<TitanState> titan = CurrentTitan();
    if (!titan || _configurationManager->LogicConfiguration()->Battle->Enemies.ContainsKey(titan->EnemyConfigId))
        return;
    engine::EngineLog::Write(
        LogKind::Error,
        "Received titan " + titan->Id + " that doesn't exist in the battle enemy config: " + titan->EnemyConfigId);
    CurrentAlliance->TitanState = nullptr;
}

void AllianceManager::AddCurrentAllianceEvents(const std::vector<AllianceEvent>& events) {
    // Spent by the first batch after a connection; later batches are appended.
    const bool justConnected = std::exchange(_justConnected, false);
    if (justConnected) CurrentAllianceEvents.clear();
    if (events.empty()) return;
    CurrentAllianceEvents.insert(CurrentAllianceEvents.end(), events.begin(), events.end());
    OnCurrentAllianceEvents.Fire(events, justConnected);
    if (std::ranges::any_of(events, &AllianceEvent::ChangesMembers)) MarkAllianceMembersAsDirty();
}

// ---- the members ----

void AllianceManager::GetMembersForCurrentAlliance(OnMembers onSuccess) {
    // A clean list is used until it is 60000 milliseconds old, and the callback then runs before
    // this method returns. Otherwise the caller joins the waiting list, and the first announcement
    // serves all in it.
    if (!_allianceMembersDirty && _allianceMembersUpdateTimer.ElapsedMillis() < MillisToUpdateAllianceMembers) {
        if (onSuccess) onSuccess(CachedMembers());
        return;
    }
    if (onSuccess) _onAllianceMembersFetched.push_back(std::move(onSuccess));
    ReloadAllianceMembers();
}

void AllianceManager::ReloadAllianceMembers() {
    if (CurrentAlliance) return FetchAllianceMembers(CurrentAlliance->Id);
    AllianceMembersUpdated({});
}

void AllianceManager::FetchAllianceMembers(int32_t allianceId) {
    // Dirty until an answer is stored. A failed fetch leaves it so, and the next caller tries
    // again.
    MarkAllianceMembersAsDirty();
    GetAllianceMembersRequest request;
    request.AllianceId = allianceId;
    const auto store = [this](const GetAllianceMembersResponse& response) {
        // The player may have changed alliances while the request was under way.
        if (!CurrentAlliance || response.AllianceData.Id != CurrentAlliance->Id) return;
        // Kicked while the line was lost.
        const bool isMember = std::ranges::count(response.Members, OwnId(), &AllianceMember::Id) > 0;
        // Missing from the list counts only while the alliance is the very object from before the
        // login. If the server has sent it anew, the pointers differ and the list is stored as it
        // is.
        if (!isMember && CurrentAlliance == _beforeLogin.Alliance) return ChangeCurrentAlliance(nullptr);
        WarChestPoints = response.WarChestPoints;
        AllianceMembersUpdated(response.Members);
    };
    // A failure still answers those who wait, with the old members. Passing a callback also keeps
    // the failed request from restarting the session.
    Ask<GetAllianceMembersResponse>(request, store, [self = engine::Handle(*this)](Id) {
        if (self) self->AnnounceMembers(self->CachedMembers());
    });
}

void AllianceManager::AllianceMembersUpdated(const Members& members) {
    _allianceMembersDirty = false;
    _allianceMembersUpdateTimer = RealTimer::Start();
    // The cache is filled before the announcement, because callbacks such as those of
    // GetMemberName read it and not the list they are passed.
    _playerIdToAllianceMember.Clear();
    for (const AllianceMember& member : members) _playerIdToAllianceMember.SetItem(member.Id, member);
    AnnounceMembers(members);
}

void AllianceManager::AnnounceMembers(const Members& members) {
    // The list is emptied before the first call, so a callback that asks again waits for the next
    // fetch and does not change the list being walked.
    for (const OnMembers& waiting : std::exchange(_onAllianceMembersFetched, {})) waiting(members);
    OnAllianceMembersUpdated.Fire(members);
}

AllianceManager::Members AllianceManager::CachedMembers() const { return _playerIdToAllianceMember.Values().ToList(); }

int64_t AllianceManager::GetCurrentPlayerJoinedAt() const {
    const AllianceMember* own = _playerIdToAllianceMember.TryGetValue(OwnId());
    return CurrentAlliance && own ? own->JoinedAt : 0;
}

std::string AllianceManager::GetMemberName(Id playerId) const {
    const AllianceMember* member = _playerIdToAllianceMember.TryGetValue(playerId);
    // Also the answer while the cache is empty, so whoever needs the true name uses the overload
    // with a callback.
    return member ? member->Name : Language::GetText("alliance.exmember");
}

void AllianceManager::GetMemberName(Id playerId, std::function<void(const std::string&)> onSuccess) {
    if (!onSuccess) return;
    // In a clean cache an unknown id is a former member. In a dirty one a known id is good enough
    // for a name; the age is not looked at.
    if (!_allianceMembersDirty || _playerIdToAllianceMember.ContainsKey(playerId))
        return onSuccess(GetMemberName(playerId));
    // Id is a reference, but the capture copies the string, which therefore outlives the caller's.
    _onAllianceMembersFetched.push_back(
        [this, playerId, onSuccess = std::move(onSuccess)](const Members&) { onSuccess(GetMemberName(playerId)); });
    // Ten names asked for in a row cause one fetch: the first finds the list empty and starts it,
    // the other nine only wait.
    if (_onAllianceMembersFetched.size() == 1) ReloadAllianceMembers();  // else somebody has asked
}

}  // namespace morvik
