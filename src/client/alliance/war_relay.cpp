/*
 * Keeps the titan's damage list and the alliance war up to date and offers queries and attack
 * operations on them. Pushes change WarState and then fire an event; apart from the full war push
 * and a few others, they count only while WarCreated holds. The own attacks run through the
 * progress manager: StartAttack needs an opponent in the player's battling state and marks the
 * heroes as used once the battle has started. Queries fall back to false, null, 0 or an empty set
 * when there is no war.
 */
#include "client/alliance/alliance_handlers.h"
#include "client/progress/game_progress_manager.h"
#include "net/messages/alliance_messages.h"
#include "net/messages/war_messages.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {
constexpr const char* UnknownWarTarget = "war.target.unknown";
}

// ---- the titan ----

void AllianceManager::OnBattleFinished(const BattleResult& result) {
    // The cast gives null for every other kind of battle result, so only titan battles pass. The
    // ids are compared because the current titan may no longer be the one that was fought.
    const auto* hunt = dynamic_cast<const TitanBattleResult*>(&result);
    const std::shared_ptr<TitanState> titan = CurrentTitan();
    if (hunt && titan && titan->Id == hunt->TitanId)
        titan->UpdatePlayerDamage(hunt->HealthDamageDone, hunt->ArmorDamageDone, OwnId());
}

void AllianceManager::GetTitanTopDamagePlayers(Id titanId,
                                               std::function<void(const std::vector<DamageByPlayerData>&)> onSuccess,
                                               OnError onError) {
    GetTitanTopDamageListRequest request;
    request.TitanId = titanId;
    const auto answer = [this, titanId, onSuccess](const GetTitanTopDamageListResponse& response) {
        // An answer about another titan is dropped without calling either callback.
        if (response.TitanId != titanId) return;
        // The cached list is refreshed only if this titan is still the current one; the caller
        // gets the answer in any case.
        if (const auto titan = CurrentTitan(); titan && titan->Id == titanId) {
            titan->TopPlayers.clear();
            for (const DamageByPlayerData& entry : response.TopPlayers) {
                // Only the cache is cut at MaxTopPlayers; onSuccess still receives the whole list.
                if (titan->TopPlayers.size() == TitanState::MaxTopPlayers) break;
                // An entry without player data keeps its place and damage under an empty id.
                titan->TopPlayers.push_back({entry.PlayerData ? entry.PlayerData->Id : "", entry.Damage});
            }
        }
        if (onSuccess) onSuccess(response.TopPlayers);
    };
    Ask<GetTitanTopDamageListResponse>(request, answer, std::move(onError));
}

// ---- how the war stands ----

bool AllianceManager::WarsAvailable() const { return Config().WarsEnabled || WarCreated(); }
bool AllianceManager::WarCreated() const {
    // Same rule as for the hex map: a timed-out war is disregarded only while it is still the one
    // held in _beforeLogin.
    return CurrentAlliance && WarState && !(WarState == _beforeLogin.War && WarState->TimeOut());
}
bool AllianceManager::WarCreatedButNotEnded() const {
    return WarCreated() && !WarState->Finished && !WarState->TimeOut();
}
bool AllianceManager::WarStarted() const { return WarCreated() && WarState->Started; }
// Looks at the flag alone, unlike HexMapEventFinished. A war that has timed out without the flag
// is therefore neither finished here nor running in WarCreatedButNotEnded.
bool AllianceManager::WarFinished() const { return WarCreated() && WarState->Finished; }

std::shared_ptr<AllianceWarPlayer> AllianceManager::WarPlayer() const {
    return WarCreated() ? WarState->GetPlayer(OwnId()) : nullptr;
}

int32_t AllianceManager::WarEnergyLeft() const { return WarStarted() ? WarState->GetWarEnergy(OwnId()) : 0; }

std::shared_ptr<OrderedSet<std::string>> AllianceManager::WarUsedOwnedHeroIds() const {
    const std::shared_ptr<AllianceWarPlayer> player = TimeOfWarActive() ? WarPlayer() : nullptr;
    // With no active war or no own player the caller gets a fresh set, never null; what is added
    // to it reaches no war state.
    if (!player) return std::make_shared<OrderedSet<std::string>>();
    // Points at the set inside the player while sharing ownership of the player. Additions thus
    // land in the war state, and the set stays valid even if WarState is replaced while the caller
    // holds it.
    return {player, &player->UsedOwnedHeroIds};
}

const WarRuleConfiguration& AllianceManager::WarRuleConfig() const {
    // Needs a WarState; there is no fallback as in the queries above.
    return WarRuleOf(Present(WarState).WarRuleConfigId, Config());
}

bool AllianceManager::ShouldShowWarIndicator() const {
    // Progress is tested here because CurrentProgress is read right after.
    if (!WarPlayer() || !Config().WarsEnabled || !_progressManager->HasValidGameProgress()) return false;
    const GameProgress& progress = _progressManager->CurrentProgress();
    if (progress.Progression->XpLevel < Config().PlayerLevelRequirementForWar) return false;
    // Before the start the indicator asks for a defense team that is not yet full. Afterwards it
    // asks for attacks: with 2 energy left in a running war it shows, with 0 it does not.
    if (!WarStarted()) return !progress.Heroes->GetAllianceWarDefenseTeam().IsFull();
    return WarCreatedButNotEnded() && WarEnergyLeft() > 0;
}

// Reads WarState unchecked, so call it only once a war is known to exist. Both callers do so by
// finding the defender first.
int32_t AllianceManager::InitialHealthOfSide(bool allies) const {
    return AllianceWarState::GetInitialHealth(allies ? WarState->Allies() : WarState->Enemies());
}

int32_t AllianceManager::GetAllianceWarBattlePoints(Id defenderId, bool isAlly) const {
    // The defender is looked up by id alone, so isAlly must name the side the defender is on; it
    // picks the initial health the points are measured against. An unknown defender is worth 0.
    const auto defender = WarCreated() ? WarState->GetPlayer(defenderId) : nullptr;
    return defender
               ? AllianceWarState::GetAlliancePoints(defender->TeamData.CurrentHealth(), InitialHealthOfSide(isAlly))
               : 0;
}

int32_t AllianceManager::GetAllianceWarVictoryBonusPoints(Id defenderId, bool isAlly) const {
    const auto defender = WarCreated() ? WarState->GetPlayer(defenderId) : nullptr;
    return defender ? AllianceWarState::GetVictoryBonus(defender->TeamData, InitialHealthOfSide(isAlly), Config()) : 0;
}

// ---- the player's own attacks ----

void AllianceManager::ReserveAttack(Id targetId, Action onSuccess, OnError onError) {
    // The operation reports an unknown target with a null opponent rather than an error, so it is
    // turned into one here. onSuccess must be callable, while onError may be empty.
    _progressManager->ReserveAllianceWarOpponent(targetId, [onSuccess, onError](const WarOpponent* opponent) {
        if (opponent) return onSuccess();
        if (onError) onError(UnknownWarTarget);
    });
}

void AllianceManager::StartAttack(const std::vector<TeamMemberDefinition>& teamMembers,
                                  std::function<void(const AllianceWarBattleData&)> onSuccess, OnError onError) {
    // Without an opponent in the battling state there is nobody to fight, and the progress manager
    // is not asked to start a battle.
    if (!_progressManager->CurrentProgress().Battling->WarOpponent) {
        if (onError) onError(UnknownWarTarget);
        return;
    }
    _progressManager->StartWarBattle(
        teamMembers, [self = engine::Handle(*this), teamMembers, onSuccess](const AllianceWarBattleData& battle) {
            if (!self) return;
            const auto used = self->WarUsedOwnedHeroIds();
            // Marked before onSuccess, so a caller that reads WarUsedOwnedHeroIds there finds
            // these heroes already used.
            for (const TeamMemberDefinition& member : teamMembers) used->Add(member.OwnedHeroId);
            if (onSuccess) onSuccess(battle);
        });
}

void AllianceManager::FinishWarAttack() { _progressManager->FinishBattle({}, -1, false); }

// ---- what the server tells ----

// For the messages that count only while there is a war.
template <class Message, class Handler>
void AllianceManager::OnWarPush(Handler handler) {
    // Only checks that there is a war. Unlike OnHexMapPush it applies nothing, so each handler has
    // to call ApplyTo itself, but may use WarState unchecked.
    OnPush<Message>([this, handler](const Message& push) {
        if (WarCreated()) handler(push);
    });
}

void AllianceManager::HandleWarMessages() {
    // Must get through without a war as well, hence no OnWarPush. The flag it sets is cleared by
    // the next full war push.
    OnPush<AllianceWarDisconnectedNotification>([this](const auto&) {
        _warTemporarilyDisabled = true;
        OnWarDisconnected.Fire();
    });
    OnPush<AllianceWarPushNotification>([this](const auto& push) {
        if (!CurrentAlliance) return;
        _warTemporarilyDisabled = false;
        WarState = push.WarState;
        // A push without a start time leaves the one known to the connector as it is.
        if (push.NextWarStartTime) _serverConnector->SetNextWarStartTime(*push.NextWarStartTime);
        OnWarChanged.Fire();
    });
    OnWarPush<StartAllianceWarNotification>([this](const auto& push) {
        push.ApplyTo(*WarState);
        OnWarStarted.Fire();
    });
    OnWarPush<FinishAllianceWarNotification>([this](const auto& push) {
        push.ApplyTo(*WarState);
        // Done before the event, so listeners run with the member data already marked stale.
        MarkAllianceMembersAsDirty();
        OnWarFinished.Fire();
    });
    OnWarPush<AllianceWarLivesAddedNotification>([this](const auto& push) {
        push.ApplyTo(*WarState);
        OnWarLivesChanged.Fire();
    });
    OnWarPush<AllianceWarAllianceUpdateNotification>([this](const auto& push) {
        // Only news about the enemy alliance is taken here; an update about the own alliance is
        // skipped.
        if (push.Alliance.Id != WarState->EnemyAlliance.Id) return;
        push.ApplyTo(*WarState);
        OnWarEnemyAllianceChanged.Fire();
    });
}

void AllianceManager::HandleWarBattleMessages() {
    // The message is applied in any case; the result only decides whether the event fires, so
    // listeners never get a defender the war does not know.
    const auto applyToDefender = [this](const auto& push) {
        push.ApplyTo(*WarState);
        return WarState->GetPlayer(push.DefenderId) != nullptr;
    };
    // The helper is captured by value because the handler lives on after this method returns.
    OnWarPush<ReserveAttackAllianceWarNotification>([=, this](const auto& push) {
        if (applyToDefender(push)) OnWarPlayerAttackReserved.Fire(push.AttackerId, push.DefenderId);
    });
    OnWarPush<RemoveReserveAttackAllianceWarNotification>([=, this](const auto& push) {
        if (applyToDefender(push)) OnWarPlayerAttackReservationRemoved.Fire(push.DefenderId);
    });
    OnWarPush<StartAllianceWarBattleNotification>([=, this](const auto& push) {
        if (applyToDefender(push)) OnWarPlayerAttackStarts.Fire(push.AttackerId, push.DefenderId);
    });
    OnWarPush<FinishAllianceWarBattleNotification>([this](const auto& push) {
        push.ApplyTo(*WarState);
        // The defender comes first here and the attacker second, the reverse of
        // OnWarPlayerAttackStarts.
        OnWarPlayerAttackFinishes.Fire(push.DefenderId, push.AttackerId);
    });
    OnPush<ReserveAttackAllianceWarResponse>([](const auto&) {});  // the operation's answer has told it
    OnPush<FinishAllianceWarBattleResponse>([this](const auto& response) {
        // The response event below fires even if the war has gone; only applying it needs one.
        if (WarCreated()) response.ApplyTo(*WarState);
        OnWarBattleResponseReceived.Fire(response);
    });
}

void AllianceManager::HandleWarPlayerMessages() {
    OnWarPush<AllianceWarPlayerOnlineNotification>([this](const auto& push) {
        push.ApplyTo(*WarState);
        OnWarPlayerOnlineStatusChanged.Fire(push.PlayerId, push.Online);
    });
    OnWarPush<AllianceWarPlayerUpdatedNotification>([this](const auto& push) {
        const std::shared_ptr<AllianceWarPlayer> player = WarState->GetPlayer(push.Player.Id);
        if (!player) return;
        // Compared before ApplyTo, which changes the stored player. Dead in the state and alive in
        // the message gives true; alive in both gives false.
        const bool revived = player->IsDead() && !push.Player.IsDead();
        push.ApplyTo(*WarState);
        OnWarPlayerUpdated.Fire(push.Player.Id, revived);
    });
    OnWarPush<AllianceWarPlayerAddedNotification>([this](const auto& push) {
        // The event is fired only when the state reports the player as added.
        if (WarState->AddAlliancePlayer(push.AllianceId, push.Player))
            OnWarPlayerAdded.Fire(push.AllianceId, push.Player.Id);
    });
    OnWarPush<AllianceWarPlayerRemovedNotification>([this](const auto& push) {
        push.ApplyTo(*WarState);
        OnWarPlayerRemoved.Fire(push.MemberId);
    });
}

}  // namespace morvik
