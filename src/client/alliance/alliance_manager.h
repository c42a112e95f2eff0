#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "core/collections/indexed_dictionary.h"
#include "core/collections/ordered_set.h"
#include "core/time/real_timer.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_event.h"
#include "rules/social/alliance/alliance_member.h"

namespace morvik {

class AllianceConfiguration;
class AllianceWarBattleData;
class AllianceWarClientState;
class AllianceWarPlayer;
class BattleData;
class BattleResult;
class ConfigurationManager;
class FinishAllianceWarBattleResponse;
class GameProgressManager;
class HexCellState;
class HexMapClientState;
class HexMapPlayerMovedNotification;
class HexMapPlayerState;
class HexMapTeamMember;
class PlayerInfo;
class ServerConnector;
class TeamMemberDefinition;
class UpdateAllianceRequest;
class UpdateAllianceResponse;
class WarRuleConfiguration;
struct AllianceStatus;

class IAllianceMemberNameProvider {
public:
    virtual ~IAllianceMemberNameProvider() = default;
    // The answer may come much later.
    virtual void GetMemberName(const std::string& playerId, std::function<void(const std::string&)> onSuccess) = 0;
};

// The player's alliance with its feed, members, war and hex map, as the server has last told them, and all requests
// about alliances.
//
// Every push replaces CurrentAlliance and its titan, and a whole war or map replaces those: ask anew, or hold the
// shared pointer and know that it ages. Callbacks come late: they capture screens by handle. A failure is the server's
// code or "offline"; a request without a failure callback restarts the session when it fails.
class AllianceManager : public ZorBehaviour, public IAllianceMemberNameProvider {
public:
    using Id = const std::string&;
    using Action = std::function<void()>;
    using OnError = std::function<void(Id error)>;
    using OnAlliance = std::function<void(const AllianceData&)>;
    using OnAlliances = std::function<void(const std::vector<AllianceData>&)>;
    using Members = std::vector<AllianceMember>;
    using OnMembers = std::function<void(const Members&)>;
    using Amounts = IndexedDictionary<std::string, int32_t>;

    static constexpr int32_t MillisToUpdateAllianceMembers = 60000;

    // ---- the alliance (alliance_manager.cpp) ----

    std::shared_ptr<AllianceData> CurrentAlliance;
    std::vector<AllianceEvent> CurrentAllianceEvents;  // since the last connect, the oldest first
    bool AllianceTemporarilyDisabled = false;          // until the server tells of the alliance again
    int32_t WarChestPoints = 0;                        // the player's own; they come with the members

    Event<bool> OnCurrentAllianceChange;  // whether it is another one
    Event<const Members&> OnAllianceMembersUpdated;
    Event<> OnAllianceDisconnected;
    Event<const std::vector<AllianceEvent>&, bool> OnCurrentAllianceEvents;  // the batch; whether it replaces the feed
    Event<Id, bool> OnPlayerOnlineStatusChanged;

    bool AllianceJoined() const { return CurrentAlliance != nullptr; }
    bool FeatureAvailable() const;
    bool TitansEnabled() const;
    const AllianceConfiguration& Config() const;

    // From the cache while that is fresh. When the fetch fails, the members as they were last known.
    void GetMembersForCurrentAlliance(OnMembers onSuccess);
    void ReloadAllianceMembers();
    void MarkAllianceMembersAsDirty() { _allianceMembersDirty = true; }
    int64_t GetCurrentPlayerJoinedAt() const;  // 0 when it is not known
    std::string GetMemberName(Id playerId) const;
    void GetMemberName(Id playerId, std::function<void(const std::string&)> onSuccess) override;

    // ---- requests (alliance_requests.cpp); those beyond the player's rank fail an assertion ----

    void FetchRecommendedAlliances(OnAlliances onSuccess);
    void FetchRecommendedAlliancesForAdvert(OnAlliances onSuccess, OnError onError);
    void SearchAlliances(Id searchString, OnAlliances onSuccess);
    void GetAllianceDataAndMembers(int32_t allianceId,
                                   std::function<void(const AllianceData&, const Members&)> onSuccess, OnError onError);

    // Of `draft` count the name, the description, the banner, the trophy requirement, the type and the language.
    void CreateAlliance(const AllianceData& draft, OnAlliance onSuccess, OnError onFailure);
    void JoinAlliance(const AllianceData& alliance, OnAlliance onSuccess, OnError onFailure);
    void RequestJoinAlliance(int32_t allianceId, Id message, Action onSuccess, OnError onFailure);
    void AcceptJoinAlliance(Id playerId, Action onSuccess, OnError onFailure);
    void RejectJoinAllianceRequest(Id playerId, Action onSuccess, OnError onFailure);
    void PromoteMember(const PlayerInfo& player, Action onSuccess, OnError onFailure);
    void DemoteMember(const PlayerInfo& player, Action onSuccess, OnError onFailure);  // a plain member is kicked
    void SendPrivateMessage(Id playerId, Id message, Action onSuccess, OnError onFailure);
    // Answers at once when nothing has changed.
    void UpdateAllianceSettings(const AllianceData& updatedAlliance, OnAlliance onSuccess, OnError onFailure);
    void LeaveAlliance();  // nothing changes until the server's push

    // ---- the titan and the war (war_relay.cpp) ----

    std::shared_ptr<AllianceWarClientState> WarState;

    Event<> OnWarDisconnected, OnWarChanged, OnWarStarted, OnWarFinished, OnWarLivesChanged, OnWarEnemyAllianceChanged;
    Event<Id, bool> OnWarPlayerOnlineStatusChanged;
    Event<Id, Id> OnWarPlayerAttackReserved, OnWarPlayerAttackStarts;  // attacker, defender
    Event<Id, Id> OnWarPlayerAttackFinishes;                           // defender, attacker
    Event<Id> OnWarPlayerAttackReservationRemoved;                     // defender
    Event<Id> OnWarPlayerRemoved;
    Event<Id, bool> OnWarPlayerUpdated;   // whether the team has revived
    Event<int32_t, Id> OnWarPlayerAdded;  // alliance, player
    Event<const FinishAllianceWarBattleResponse&> OnWarBattleResponseReceived;

    std::shared_ptr<TitanState> CurrentTitan() const { return CurrentAlliance ? CurrentAlliance->TitanState : nullptr; }
    void GetTitanTopDamagePlayers(Id titanId, std::function<void(const std::vector<DamageByPlayerData>&)> onSuccess,
                                  OnError onError);

    bool WarTemporarilyDisabled() const { return _warTemporarilyDisabled || AllianceTemporarilyDisabled; }
    bool WarsAvailable() const;  // a war that is on ends also when they are switched off
    bool WarCreated() const;
    bool WarCreatedButNotEnded() const;
    bool WarPreparationActive() const { return WarCreatedButNotEnded() && !WarStarted(); }
    bool TimeOfWarActive() const { return WarCreatedButNotEnded() && WarStarted(); }
    bool WarStarted() const;
    bool WarFinished() const;
    bool IsWarSpectator() const { return WarCreated() && !WarPlayer(); }
    std::shared_ptr<AllianceWarPlayer> WarPlayer() const;
    int32_t WarEnergyLeft() const;
    // The war player's own set while the war is on; else an empty one that nobody keeps.
    std::shared_ptr<OrderedSet<std::string>> WarUsedOwnedHeroIds() const;
    const WarRuleConfiguration& WarRuleConfig() const;  // only while there is a war
    bool ShouldShowWarIndicator() const;
    // What beating that defender would win now, and what finishing the team off adds.
    int32_t GetAllianceWarBattlePoints(Id defenderId, bool isAlly) const;
    int32_t GetAllianceWarVictoryBonusPoints(Id defenderId, bool isAlly) const;

    void ReserveAttack(Id targetId, Action onSuccess, OnError onError);
    // Against the opponent who is reserved.
    void StartAttack(const std::vector<TeamMemberDefinition>& teamMembers,
                     std::function<void(const AllianceWarBattleData&)> onSuccess, OnError onError);
    void FinishWarAttack();

    // ---- the hex map (hex_map_relay.cpp) ----

    // Of the preferences: the start time of the last event that the player has looked at.
    static constexpr const char* LastSeenHexMapKey = "last_seen_hexmap_event_start_time";

    std::shared_ptr<HexMapClientState> HexMapState;

    Event<> OnHexMapChanged, OnHexMapStarted, OnHexMapFinished;
    Event<Id, bool> OnHexMapPlayerOnlineStatusChanged;
    Event<Id> OnHexMapPlayerRemoved, OnHexMapPlayerUpdated, OnHexMapPlayerEnergyChanged;
    // Player, path, its cost, the cells that it has revealed, whether the battle items were refilled.
    Event<Id, const std::vector<int32_t>&, int32_t, const std::vector<HexCellState>&, bool> OnHexMapPlayerMoved;
    Event<int32_t, Id> OnHexMapPlayerAttackStarts;          // cell, attacker
    Event<int32_t, Id, bool> OnHexMapPlayerAttackFinishes;  // cell, attacker, whether a key was won
    Event<int32_t, Id, Id> OnHexMapChestCollected;          // cell, player, blessing or an empty id
    Event<const HexCellState&> OnHexMapEnemyRespawn;

    bool HexMapEventCreated() const;
    std::shared_ptr<HexMapPlayerState> HexMapPlayer() const;
    bool IsHexMapEventSpectator() const { return HexMapEventCreated() && !HexMapPlayer(); }
    bool TimeOfHexMapEventActive() const { return HexMapEventStarted() && !HexMapEventFinished(); }
    bool HexMapEventApproaching() const { return HexMapEventCreated() && !HexMapEventStarted(); }
    bool HexMapEventStarted() const;
    bool HexMapEventFinished() const;
    int32_t HexMapEventTimeLeft() const;
    int32_t HexMapEnergyLeft() const;
    bool HexMapEventUnseen() const;

    void HexMapMovePlayer(std::vector<int32_t> path, OnError onError);
    void StartHexMapAttack(const HexCellState& hexCell, const std::vector<HexMapTeamMember>& teamMembers,
                           const Amounts& battleItemIds, const Amounts& blessings, Action onSuccess, OnError onError);
    void FinishHexMapAttack(int64_t battleTimeMillis);
    void CollectHexMapChest(OnError onError);

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    // In alliance_handlers.h: the handlers are not called once the manager is gone.
    template <class Message, class Handler>
    void OnPush(Handler handler);
    template <class Response, class Request, class Handler>
    void Ask(const Request& request, Handler handler, OnError onError = {});

    // alliance_manager.cpp
    void HandleAllianceMessages();
    void ChangeCurrentAlliance(std::shared_ptr<AllianceData> alliance);
    void DropUnknownTitan();
    void AddCurrentAllianceEvents(const std::vector<AllianceEvent>& events);
    void FetchAllianceMembers(int32_t allianceId);
    void AllianceMembersUpdated(const Members& members);
    void AnnounceMembers(const Members& members);
    Members CachedMembers() const;
    const std::string& OwnId() const;

    // alliance_requests.cpp
    void HandleUpdateAllianceResponse(const UpdateAllianceResponse& response, const OnAlliance& onSuccess);
    OnError UnlessIn(std::function<bool(const AllianceData& own)> isIt, OnAlliance onSuccess, OnError onFailure);
    void PromoteLocally(Id playerId, AllianceRank oldRank);
    void DemoteLocally(Id playerId, AllianceRank oldRank);

    // war_relay.cpp, hex_map_relay.cpp
    template <class Message, class Handler>
    void OnWarPush(Handler handler);
    template <class Message, class Handler>
    void OnHexMapPush(Handler announce);
    void HandleWarMessages();
    void HandleWarBattleMessages();
    void HandleWarPlayerMessages();
    void OnBattleFinished(const BattleResult& result);
    int32_t InitialHealthOfSide(bool allies) const;
    void HandleHexMapMessages();
    void OnHexMapMove(const HexMapPlayerMovedNotification& move);

    // alliance_answers.cpp: what the HUD, the teams and the open battle ask
    void GiveAnswers();
    AllianceStatus Status() const;
    bool IsBattleOpen(const BattleData& battle) const;

    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ServerConnector> _serverConnector;
    std::vector<Subscription> _subscriptions;

    // As the latest loss of the line has left them; they count from the next login on. What there still is, every
    // server tells anew, in new objects, perhaps ahead of the login's answer; of what has ended it may say nothing.
    struct {
        std::shared_ptr<AllianceData> Alliance;
        std::shared_ptr<AllianceWarClientState> War;
        std::shared_ptr<HexMapClientState> HexMap;
    } _atLoss, _beforeLogin;

    bool _warTemporarilyDisabled = false;
    bool _justConnected = false;
    IndexedDictionary<std::string, AllianceMember> _playerIdToAllianceMember;
    bool _allianceMembersDirty = true;
    RealTimer _allianceMembersUpdateTimer;
    std::vector<OnMembers> _onAllianceMembersFetched;

    COMPONENT(AllianceManager, ZorBehaviour)
};

}  // namespace morvik
