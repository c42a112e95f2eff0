/*
 * Runs one war between two alliances on a shared, stored state. Tick moves the war from
 * preparation through the fighting to its result, while the other methods take in what players and
 * alliances do in between. An attack goes from reservation to start to finish, and its entry in
 * CurrentBattles, keyed by the attacker, is what ties these steps together; the defender carries
 * matching marks that have to be cleared along with it. Changes are made in the state first and
 * then announced through the context, which also takes the requests to save.
 */
#include "server/alliance/war_controller.h"

#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/social/alliance/alliance_event.h"

namespace morvik {

AllianceWarController::AllianceWarController(IAllianceWarControllerContext& context, AllianceSummary alliance1,
                                             AllianceSummary alliance2,
                                             std::shared_ptr<AllianceWarPersistedState> state,
                                             std::shared_ptr<const LogicConfiguration> logicConfiguration)
    : _context(context),
      _alliance1(std::move(alliance1)),
      _alliance2(std::move(alliance2)),
      _state(std::move(state)),
      _logicConfiguration(std::move(logicConfiguration)) {
    // Presence belongs to live connections, so marks left in a stored state mean nothing to a new
    // controller. PlayerConnected sets them again.
    _state->ClearOnlinePlayers();
}

const AllianceConfiguration& AllianceWarController::Rules() const { return *_logicConfiguration->Alliance; }

// ---- the course of the war ----

bool AllianceWarController::Tick() {
    if (!_state->Started) {
        // The tick that starts the war does nothing else; second batch, revivals and expiry wait
        // for the next one.
        if (_state->TimeToStart() < 1) StartWar();
        return false;
    }
    // A finished war keeps answering true, but its results are not sent again.
    if (_state->Finished) return true;
    // Comes before the check for the end, so that a war which finds both overdue after a long gap
    // still gets its second batch before the result is counted.
    AddSecondBatchIfDue();
    // An open entry in CurrentBattles holds back the end, even a mere reservation. When time is
    // up, ExpireBattles below drops the reservations in the same tick and lets started fights run
    // to their limit, so the war finishes on a later tick at the earliest.
    if ((_state->TimeOut() || _state->AnyAllianceDisbanded()) && _state->CurrentBattles.Empty()) {
        FinishWar();
        return true;
    }
    ReviveTeams();
    ExpireBattles();
    return false;
}

// Players without a full team are taken out before the state starts, so the war begins without
// them. The returned lists keep them alive for the count of misses and for the messages, which go
// out ahead of the start.
void AllianceWarController::StartWar() {
    const auto dropped1 = AllianceWarPersistedState::RemoveNonFullTeams(_state->Alliance1Players);
    const auto dropped2 = AllianceWarPersistedState::RemoveNonFullTeams(_state->Alliance2Players);
    _context.IncrementWarMissesAndOptOutIfNeeded(dropped1, dropped2);
    for (const auto& player : dropped1) SendPlayerRemoved(player->Id);
    for (const auto& player : dropped2) SendPlayerRemoved(player->Id);
    _state->StartWar();
    _context.SendMessageToAll(StartAllianceWarNotification());
    _context.RequestImmediateSave();
}

void AllianceWarController::AddSecondBatchIfDue() {
    // Due at zero or below, so a late tick still adds the batch; the flag keeps out a second one.
    if (_state->SecondBatchLivesAdded || _state->TimeToSecondBatchLives(Rules()) >= 1) return;
    AllianceWarLivesAddedNotification added;
    added.LivesAdded = Rules().WarSecondBatchEnergy;
    _state->AddSecondBatchLives(added.LivesAdded);
    _context.SendMessageToAll(added);
}

void AllianceWarController::ReviveTeams() {
    const auto revived = _state->ReviveDeadPlayersIfNeeded(Rules());
    for (const auto& player : revived) SendPlayerUpdated(*player);
    // Only a tick that revived somebody asks for a save.
    if (!revived.empty()) _context.RequestImmediateSave();
}

void AllianceWarController::ExpireBattles() {
    const int64_t now = GLH::ServerTimeSeconds();
    // Walks a list made beforehand, because both branches below remove entries from
    // CurrentBattles.
    for (const WarBattleData& battle : _state->CurrentBattles.Values().ToList()) {
        if (!battle.Started()) {
            // The limit itself still counts as in time: with a limit of 60, a reservation made at
            // 1000 holds at 1060 and goes at 1061.
            const bool isStale = now - battle.AttackReservationTime > BattleReservationDurationLimit;
            if (isStale || _state->TimeOut()) RemoveAttackReservation(battle);
        } else if (now - battle.StartTime > BattleDurationLimit) {
            _context.LogDebug("Removing battle because of TimeOut. attacker: " + battle.AttackerId +
                              ", defender: " + battle.DefenderId);
            // The attack counts as fought for 0 points, and the energy and heroes spent at its
            // start are not given back. With the entry gone, HandleFinishAllianceWarBattle ignores
            // a result that comes in later, unless the entry has been put back.
            FinishBattle(battle.AttackerId, battle.DefenderId, 0);
            // The defender may have left his alliance during the fight and now stand under his
            // anonymized id.
            if (const auto defender = _state->GetPlayerOrAnonymized(battle.DefenderId)) {
                defender->ClearAttacker();
                SendBattleFinished(battle.AttackerId, *defender, 0);
            }
        }
    }
}

void AllianceWarController::FinishWar() {
    // Has to come first: the notification and the war result below are read from the finished
    // state.
    _state->Finish();
    FinishAllianceWarNotification finished;
    finished.Alliance1Id = _state->Alliance1Id;
    finished.Alliance1Result = _state->Alliance1Result;
    finished.Alliance2Id = _state->Alliance2Id;
    finished.Alliance2Result = _state->Alliance2Result;
    _context.SendMessageToAll(finished);

    const WarResult result = _state->GetWarResult(_alliance1, _alliance2, Rules().WarSecondBatchEnergy);
    // Each alliance gets the same result seen from its own side, so the second call swaps the two.
    SendWarResults(result.WarId, result.Alliance1, result.Alliance2);
    SendWarResults(result.WarId, result.Alliance2, result.Alliance1);
    SendTopAttackers(_state->Alliance1Id);
    SendTopAttackers(_state->Alliance2Id);
    _context.RequestImmediateSave();
}

void AllianceWarController::SendWarResults(const std::string& warId, const AllianceResult& ally,
                                           const AllianceResult& enemy) {
    // The list of unused attacks decides who gets a result. A player in it with 0 left who is also
    // in HaveAttackedPlayers is sent as having attacked; one who is missing there is sent as not
    // having attacked, whatever he has left.
    for (const auto& [playerId, unusedAttacks] : ally.PlayersUnusedAttacks) {
        const bool hasAttacked = GLH::ArrayContains(ally.HaveAttackedPlayers, playerId);
        _context.SendWarResultAndUpdateWarStreak(warId, playerId, ally, enemy, hasAttacked, unusedAttacks);
    }
}

void AllianceWarController::SendTopAttackers(int32_t allianceId) {
    std::vector<RankedName> attackers;
    for (const WarPointsByPlayer& row : _state->GetPointsByPlayer(allianceId)) {
        attackers.push_back({row.Player->Name, row.WarPoints});
    }
    // Without any attackers to rank, the alliance gets no event.
    if (attackers.empty()) return;
    _context.SendAllianceEvent(allianceId, AllianceEventType::TopWarAttackers, AllianceRankingText(attackers));
}

// ---- players and alliances ----

std::optional<AllianceWarPushNotification> AllianceWarController::PlayerConnected(int32_t allianceId,
                                                                                  const std::string& playerId) {
    if (allianceId != _alliance1.Id && allianceId != _alliance2.Id) {
        _context.LogWarning("Ignoring player " + playerId + " from unknown alliance #" + std::to_string(allianceId));
        return {};
    }
    // Marked before the client state is built, so that the player finds himself online in what he
    // receives. The state is returned even when the mark changed nothing.
    OnPlayerOnlineStatusChanged(playerId, true);
    AllianceWarPushNotification push;
    // The client state is given the opposing alliance: a player of the first gets the second, and
    // the other way round.
    push.WarState =
        std::make_shared<AllianceWarClientState>(*_state, allianceId == _alliance1.Id ? _alliance2 : _alliance1);
    return push;
}

void AllianceWarController::OnPlayerOnlineStatusChanged(const std::string& playerId, bool online) {
    // Presence is announced only when the state reports that the mark was taken, which keeps
    // repeated calls quiet.
    if (!_state->MarkPlayerAsOnline(playerId, online)) return;
    AllianceWarPlayerOnlineNotification presence;
    presence.PlayerId = playerId;
    presence.Online = online;
    _context.SendMessageToAll(presence);
}

// Returns null for an unknown player, which callers treat as nothing to do. The second argument
// only words the log line.
std::shared_ptr<AllianceWarPlayer> AllianceWarController::FindForUpdate(const std::string& playerId, const char* what) {
    const auto player = _state->GetPlayer(playerId);
    if (!player) _context.LogDebug(std::string("Ignoring ") + what + " update for " + playerId + ", unknown playerId");
    return player;
}

void AllianceWarController::UpdatePlayerData(const PlayerData& playerData) {
    const auto player = FindForUpdate(playerData.Id, "member info");
    if (!player || player->SamePlayerData(playerData)) return;
    // The qualified call takes over the PlayerData part alone; the rest of the war player stays as
    // it is.
    player->PlayerData::UpdateFrom(playerData);
    SendPlayerUpdated(*player);
}

void AllianceWarController::UpdateMemberRank(const std::string& playerId, AllianceRank rank) {
    const auto player = FindForUpdate(playerId, "member rank");
    if (!player || player->Rank == rank) return;
    player->Rank = rank;
    SendPlayerUpdated(*player);
}

void AllianceWarController::UpdateDefenseTeam(const std::string& playerId, const AllianceWarTeamData& newTeam) {
    const auto player = FindForUpdate(playerId, "defense team");
    // The defense is fixed once the war has started, so later changes are dropped without a
    // message.
    if (!player || _state->Started || _state->Finished) return;
    if (player->TeamData.SameTeamMembers(newTeam.TeamMembers, false)) return;
    // With true the comparison leaves levels out. If the same heroes return with one of them
    // raised from 40 to 41, the first check sees a difference and this one does not: the new team
    // is stored and sent, but no immediate save is asked for. Swapping a hero does ask for one.
    const bool onlyLevelsDiffer = player->TeamData.SameTeamMembers(newTeam.TeamMembers, true);
    player->TeamData.TeamMembers = newTeam.TeamMembers;
    SendPlayerUpdated(*player);
    if (!onlyLevelsDiffer) _context.RequestImmediateSave();
}

void AllianceWarController::UpdateAllianceData(const AllianceSummary& alliance) {
    if (alliance.Id != _alliance1.Id && alliance.Id != _alliance2.Id) {
        return _context.LogWarning("Unknown alliance #" + std::to_string(alliance.Id) + ", ignoring");
    }
    (alliance.Id == _alliance1.Id ? _alliance1 : _alliance2) = alliance;
    AllianceWarAllianceUpdateNotification update;
    update.Alliance = alliance;
    _context.SendMessageToAll(update);
}

// Sends nothing and asks for no save, so both are up to the caller.
void AllianceWarController::UpdateWarTimes(int64_t startTime, int64_t duration) {
    _state->StartTime = startTime;
    _state->Duration = duration;
}

// Allowed only before the start. Somebody who left and comes back still has an anonymized double
// in the war; it is removed first, or his team would stand there twice.
void AllianceWarController::AddAllianceWarPlayer(int32_t allianceId, const AllianceWarPlayer& player) {
    GLH::Assert(!_state->Started);
    const std::string leftBehind = AllianceWarPlayer::AnonymizedPlayerPrefix + player.Id;
    if (_state->RemovePlayer(leftBehind)) SendPlayerRemoved(leftBehind);
    AddPlayer(allianceId, player);
    _context.RequestImmediateSave();
}

// The player leaves but his team stays: an anonymized copy takes his place, so the enemy keeps the
// target. Being a full copy, it also keeps the damage and the marks of an attack in progress.
void AllianceWarController::RemoveAllianceWarPlayer(const std::string& memberId) {
    const auto player = _state->GetPlayer(memberId);
    if (!player) return;
    if (player->Anonymized) {
        return _context.LogWarning("Trying to remove already removed and anonymized player " + memberId);
    }
    // Must be read before the removal, as the state finds the alliance through the player's id.
    const int32_t allianceId = _state->GetAllianceId(memberId);
    _state->RemovePlayer(memberId);
    SendPlayerRemoved(memberId);
    AddAnonymizedPlayer(allianceId, *player);
    _context.RequestImmediateSave();
}

// Takes the player by value, so the renaming and clearing touch only the copy. The prefix on the
// id is what AddAllianceWarPlayer looks for when he returns.
void AllianceWarController::AddAnonymizedPlayer(int32_t allianceId, AllianceWarPlayer player) {
    player.Anonymized = true;
    player.Id = AllianceWarPlayer::AnonymizedPlayerPrefix + player.Id;
    player.Name.clear();
    player.IsOnline = false;
    AddPlayer(allianceId, player);
}

void AllianceWarController::AddPlayer(int32_t allianceId, const AllianceWarPlayer& player) {
    // The adding itself happens in the argument, so the assertion cannot be taken out without
    // losing it.
    GLH::Assert(_state->AddAlliancePlayer(allianceId, player));
    AllianceWarPlayerAddedNotification added;
    added.AllianceId = allianceId;
    added.Player = player;
    _context.SendMessageToAll(added);
}

void AllianceWarController::SendPlayerUpdated(const AllianceWarPlayer& player) {
    AllianceWarPlayerUpdatedNotification updated;
    updated.Player = player;
    _context.SendMessageToAll(updated);
}

void AllianceWarController::SendPlayerRemoved(const std::string& playerId) {
    AllianceWarPlayerRemovedNotification removed;
    removed.MemberId = playerId;
    _context.SendMessageToAll(removed);
}

// ---- attacks ----

AllianceWarController::Attack AllianceWarController::CanStartAttack(const std::string& playerId,
                                                                    const std::string& defenderId) {
    // Reasons are tested in a fixed order and the first that applies is given. An empty error
    // means that the attack may go on.
    if (_state->TimeOut() || _state->Finished) return {"war.already_finished", {}, {}};
    const auto attacker = _state->GetPlayer(playerId);
    const auto defender = _state->GetPlayer(defenderId);
    // A member of the player's own alliance counts as an unknown target too.
    if (!attacker || !defender || _state->GetAllianceId(playerId) == _state->GetAllianceId(defenderId)) {
        return {"war.target.unknown", {}, {}};
    }
    const auto answer = [&](const char* error) { return Attack{error, attacker, defender}; };
    if (attacker->WarEnergyLeft < 1) return answer("war.no_attacks_left");
    if (defender->IsUnderAttack) return answer("war.target.under_attack");
    // A reservation by the player himself does not stand in his way, as it normally precedes the
    // start.
    if (defender->IsReserved() && defender->AttackerId != playerId) return answer("war.target.reserved");
    if (defender->IsDead()) return answer("war.target.dead");

    const WarBattleData* const current = _state->CurrentBattles.TryGetValue(playerId);
    if (current && current->Started()) return answer("war.attacker_in_battle");
    // This check also changes state: someone who reserved B and now turns to C gives up B here. It
    // stands last so that a refused request leaves the old reservation alone.
    if (current && current->DefenderId != defenderId) RemoveAttackReservation(*current);
    return answer("");
}

std::optional<WarOpponent> AllianceWarController::ReserveOpponent(const std::string& playerId,
                                                                  const std::string& targetId) {
    const Attack attack = CanStartAttack(playerId, targetId);
    if (!attack) return {};
    // Asking again for the same target keeps the first entry and its time, so a reservation cannot
    // be prolonged by repeating it. The opponent is returned in either case.
    if (!_state->CurrentBattles.ContainsKey(playerId)) {
        attack.Defender->AttackerId = playerId;
        _state->CurrentBattles.Add(playerId, {playerId, targetId, GLH::ServerTimeSeconds()});
        ReserveAttackAllianceWarNotification reserved;
        reserved.AttackerId = playerId;
        reserved.DefenderId = targetId;
        _context.SendMessageToAll(reserved);
    }
    return WarOpponent{targetId, attack.Defender->TeamData, _state->WarRuleConfigId};
}

// Takes the reservation by value because callers may pass the very entry that is removed from
// CurrentBattles here, and its defender id is still needed for the message.
void AllianceWarController::RemoveAttackReservation(WarBattleData reservation) {
    const auto defender = _state->GetPlayerOrAnonymized(reservation.DefenderId);
    if (defender) defender->AttackerId.reset();
    _state->CurrentBattles.Remove(reservation.AttackerId);
    RemoveReserveAttackAllianceWarNotification released;
    released.DefenderId = defender ? defender->Id : reservation.DefenderId;
    _context.SendMessageToAll(released);
}

std::string AllianceWarController::StartAllianceWarBattle(
    const std::string& playerId, const std::string& opponentId,
    const std::vector<TeamMemberDefinition>& attackingTeamMembers) {
    const Attack attack = CanStartAttack(playerId, opponentId);
    if (!attack) return attack.Error;
    OrderedSet<std::string>& used = attack.Attacker->UsedOwnedHeroIds;
    // One hero used in an earlier attack refuses the whole team. This is tested before energy,
    // heroes or the defender are touched, so a refusal costs nothing.
    if (GLH::Any(attackingTeamMembers, [&](const auto& member) { return used.Contains(member.OwnedHeroId); })) {
        return "war.invalid_team";
    }
    for (const TeamMemberDefinition& member : attackingTeamMembers) {
        // Empty slots are not noted, or the id they hold could bar a later team that also has a
        // gap.
        if (!member.IsEmpty()) used.Add(member.OwnedHeroId);
    }
    // Paid at the start, so an attack that is broken off or times out has still cost its energy.
    // CanStartAttack has made sure that at least 1 is left.
    attack.Attacker->WarEnergyLeft--;
    attack.Defender->IsUnderAttack = true;
    attack.Defender->AttackerId = playerId;

    const int64_t now = GLH::ServerTimeSeconds();
    // An attack may start without a reservation and then gets its entry here. With one, the entry
    // is kept and only switched to started, after which ExpireBattles counts from the start time.
    if (!_state->CurrentBattles.ContainsKey(playerId))
        _state->CurrentBattles.Add(playerId, {playerId, opponentId, now});
    _state->CurrentBattles.Item(playerId).StartBattle(now);

    StartAllianceWarBattleNotification started;
    started.AttackerId = playerId;
    started.DefenderId = opponentId;
    _context.SendMessageToAll(started);
    _context.RequestImmediateSave();
    return {};
}

void AllianceWarController::HandleFinishAllianceWarBattle(const std::string& playerId, const std::string& opponentId,
                                                          const AllianceWarBattleResult& battleResult) {
    // A mere reservation has cost no attack, and wins no points.
    const WarBattleData* const battle = _state->CurrentBattles.TryGetValue(playerId);
    // A second report of the same fight ends here as well, since the first one removed the entry.
    if (!battle || !battle->Started()) return;
    if (battle->DefenderId != opponentId) {
        return _context.LogWarning(playerId + " finished battle with " + opponentId +
                                   ", but according to war state he is battling " + battle->DefenderId + ". Ignoring!");
    }
    const auto defender = _state->GetPlayerOrAnonymized(opponentId);
    if (!defender) {
        return _context.LogWarning(playerId + " tries to finish war battle with unknown opponent: " + opponentId);
    }

    const int32_t enemyHealth = _state->GetEnemyAllianceCurrentInitialHealth(playerId);
    int32_t points = AllianceWarState::GetAlliancePoints(battleResult.TotalDamageDone(), enemyHealth);
    // Has to be asked before the damage is applied below, or the same damage would count twice.
    // The victory bonus comes on top of the points for damage.
    if (defender->TeamData.IsDeadAfterApplyingDamages(battleResult.DamageToEnemies)) {
        points += AllianceWarState::GetVictoryBonus(defender->TeamData, enemyHealth, Rules());
    }
    // Removes the entry that battle points to, so battle must not be used from here on.
    FinishBattle(playerId, opponentId, points);
    if (points == 0) {
        _context.LogDebug("Finishing war battle with 0 points. Attacker did no damage or battle timed out. attacker: " +
                          playerId + ", defender: " + opponentId);
    }
    defender->ClearAttacker();
    // Applied before the messages are filled, so that both carry the team as the attack left it.
    // An attack worth 0 points passes through here too, which frees the defender and gives the
    // attacker his answer.
    defender->TeamData.ApplyDamages(battleResult.DamageToEnemies);

    FinishAllianceWarBattleResponse response;
    // The defender's present id, which differs from opponentId if he was anonymized during the
    // fight.
    response.DefenderId = defender->Id;
    response.DefenderTeamData = defender->TeamData;
    response.PointsWon = points;
    _context.SendMessage(playerId, response);
    SendBattleFinished(playerId, *defender, points);
    _context.RequestImmediateSave();
}

// Records the attack and closes its entry, also for 0 points. The marks on the defender are left
// to the caller, who has to clear them.
void AllianceWarController::FinishBattle(const std::string& attackerId, const std::string& defenderId, int32_t points) {
    _state->AddBattle(attackerId, defenderId, points);
    _state->CurrentBattles.Remove(attackerId);
}

// Call it after the defender has been updated, as the message copies his team as it stands.
void AllianceWarController::SendBattleFinished(const std::string& attackerId, const AllianceWarPlayer& defender,
                                               int32_t points) {
    FinishAllianceWarBattleNotification finished;
    finished.AttackerId = attackerId;
    finished.DefenderId = defender.Id;
    finished.DefenderTeamData = defender.TeamData;
    finished.AttackerPointsWon = points;
    finished.AttackerWarEnergyLeft = _state->GetWarEnergy(attackerId);
    _context.SendMessageToAll(finished);
}

}  // namespace morvik
