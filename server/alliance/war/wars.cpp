#include "server/alliance/war/wars.h"

#include <algorithm>

#include "core/support/logging.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/state/game_progress.h"
#include "server/battle/battle_answers.h"
#include "server/battle/battle_clock.h"
#include "server/each_apart.h"
#include "server/world.h"

namespace morvik {

class WarDirectory {
public:
    std::vector<std::shared_ptr<WarRecord>> Records;
    IndexedDictionary<std::string, int64_t> MatchTimes;                  // by alliance id
    IndexedDictionary<std::string, std::vector<int32_t>> LatestEnemies;  // likewise, the last one at the end

    MODEL(WarDirectory)
};

// Of a player.
class WarNote {
public:
    int32_t MissedWars = 0;   // in a row
    int64_t ResultOfWar = 0;  // by its start: the last that he was sent

    MODEL(WarNote)
};

MODEL_MEMBERS(WarDirectory) = {MEMBER(Records), MEMBER(MatchTimes), MEMBER(LatestEnemies, OrEmpty)};
MODEL_MEMBERS(WarNote) = {MEMBER(MissedWars), MEMBER(ResultOfWar, Optional)};
MODEL_MEMBERS(WarSortie) = {MEMBER(AttackerId), MEMBER(DefenderId), MEMBER(Team)};
MODEL_MEMBERS(LateAttack) = {MEMBER(BattleStart), MEMBER(DamageToEnemies)};
MODEL_MEMBERS(WarRecord) = {MEMBER(State),
                            MEMBER(Alliance1),
                            MEMBER(Alliance2),
                            MEMBER(Sortie, Optional),
                            MEMBER(NextSortieStepTime),
                            MEMBER(CouldPrepare, OrEmpty),
                            MEMBER(LateAttacks, OrEmpty)};

namespace {

constexpr int64_t SecondsToFirstSortie = 60;
constexpr int64_t SecondsToSetDefense = 300;
constexpr size_t WarsBeforeTheSameEnemy = 10;
constexpr int64_t MostUnseen = 3;  // results that wait for a player
constexpr int32_t ScoreForVictory = 60, ScoreForDefeat = -30;

int32_t ChestPointsFor(WarResultType result, const AllianceConfiguration& rules) {
    if (result == WarResultType::Lose) return rules.WarPointsForWarDefeat;
    return result == WarResultType::Draw ? rules.WarPointsForWarDraw : rules.WarPointsForWarVictory;
}

int32_t WarScoreFor(WarResultType result) {
    return result == WarResultType::Lose ? ScoreForDefeat : result == WarResultType::Draw ? 0 : ScoreForVictory;
}

std::vector<ServerPlayer*> AudienceOf(World& world, const WarRecord& war) {
    const Alliances alliances(world);
    std::vector<ServerPlayer*> audience;
    for (const int32_t id : {war.Alliance1.Id, war.Alliance2.Id}) {
        const AllianceRecord* alliance = alliances.Find(id);
        if (alliance)
            std::ranges::copy_if(alliances.PlayersOf(*alliance), std::back_inserter(audience), &ServerPlayer::Online);
    }
    return audience;
}

}  // namespace

// What the rules of a war reach the world by. It lives as long as the war is in memory: the controller takes everybody
// for offline when it is made.
class WarHost : public IAllianceWarControllerContext {
public:
    WarHost(World& world, WarRecord& war)
        : Controller(*this, war.Alliance1, war.Alliance2, war.State, world.Rules()), _world(world), _war(war) {}

    AllianceWarController Controller;

private:
    void SendMessage(const std::string& playerId, const AllianceWarServerToClientMessage& message) override {
        if (const ServerPlayer* player = _world.FindPlayer(playerId)) _world.Notify(*player, message);
    }
    void SendMessageToAll(const AllianceWarServerToClientMessage& message) override {
        for (const ServerPlayer* player : AudienceOf(_world, _war)) _world.Notify(*player, message);
    }
    void SendAllianceEvent(int32_t allianceId, const std::string& eventType, const std::string& text) override {
        const EarlierTime end(_world, std::min(_world.Now(), _war.State->EndTime()));  // the server may have been off
        Alliances alliances(_world);
        if (AllianceRecord* alliance = alliances.Find(allianceId))
            alliances.Announce(*alliance, eventType, nullptr, nullptr, {text});
    }
    void RequestImmediateSave() override {}  // the world stores before any message leaves
    void LogDebug(const std::string& message) override { Logging::LogInfo(message); }
    void LogWarning(const std::string& message) override { Logging::LogWarning(message); }

    void IncrementWarMissesAndOptOutIfNeeded(const AllianceWarPersistedState::PlayerList& side1,
                                             const AllianceWarPersistedState::PlayerList& side2) override {
        for (const auto& absent : side1) CountMiss(absent->Id);
        for (const auto& absent : side2) CountMiss(absent->Id);
    }
    // Nobody misses what he could not do.
    void CountMiss(const std::string& playerId) {
        ServerPlayer* player = _world.FindPlayer(playerId);
        if (!player || !GLH::ArrayContains(_war.CouldPrepare, playerId)) return;
        const int32_t misses = _world.NoteOf<WarNote>(*player).MissedWars + 1;
        _world.SetNote(*player, WarNote{misses % Wars::MissesBeforeOptOut});
        if (misses == Wars::MissesBeforeOptOut)
            _world.Push(*player, std::make_shared<TriggerWarOptOutPendingOperation>());
    }

    void SendWarResultAndUpdateWarStreak(const std::string&, const std::string& fighterId, const AllianceResult& ally,
                                         const AllianceResult& enemy, bool hasAttacked,
                                         int32_t unusedAttacks) override {
        const std::string_view leftPrefix = AllianceWarPlayer::AnonymizedPlayerPrefix;
        const bool hasLeft = fighterId.starts_with(leftPrefix);
        const std::string playerId = hasLeft ? fighterId.substr(leftPrefix.size()) : fighterId;
        ServerPlayer* player = _world.FindPlayer(playerId);
        if (!player) return;
        AllianceRecord* alliance = Alliances(_world).Find(ally.AllianceSummary.Id);
        MemberRecord* member = alliance ? alliance->FindMember(playerId) : nullptr;
        if (hasLeft) {  // who is back only watches, but has helped
            hasAttacked = _war.State->HasAttacked(playerId);
            if (!member || !hasAttacked) return;
        }
        if (member && (hasAttacked || ally.Result == WarResultType::WinByDefault))
            member->WarChestPoints += ChestPointsFor(ally.Result, *_world.Rules()->Alliance);
        if (player->IsMadeUp()) return;
        const int64_t start = _war.State->StartTime;
        if (_world.NoteOf<WarNote>(*player).ResultOfWar == start) return;  // a server that was killed has sent it
        _world.SetNote(*player, WarNote{.ResultOfWar = start});
        _world.Push(*player, std::make_shared<AllianceWarResultPendingOperation>("", ally, enemy, unusedAttacks,
                                                                                 _world.NewSeed()));
    }

    World& _world;
    WarRecord& _war;
};

Wars::Wars(World& world)
    : _world(world), _clock(world.Now()), _alliances(world), _directory(world.Shared<WarDirectory>()) {}

WarRecord* Wars::Of(int32_t allianceId) const {
    const auto found =
        std::ranges::find_if(_directory.Records, [&](const auto& war) { return war->Involves(allianceId); });
    return found == _directory.Records.end() ? nullptr : found->get();
}

WarRecord* Wars::Of(const ServerPlayer& player) const {
    const AllianceRecord* alliance = _alliances.Of(player);
    return alliance ? Of(alliance->Id) : nullptr;
}

WarRecord* Wars::WithAttackOf(const ServerPlayer& player) const {
    for (const auto& war : _directory.Records) {
        if (war->State->CurrentBattles.ContainsKey(player.PlayerId)) return war.get();
    }
    return nullptr;
}

AllianceWarController& Wars::ControllerOf(WarRecord& war) {
    if (!war.Host) war.Host = std::make_shared<WarHost>(_world, war);
    war.Host->Controller.FollowRules(_world.Rules());
    return war.Host->Controller;
}

int64_t Wars::NextMatchTime(const ServerPlayer& player) const {
    const AllianceRecord* alliance = _alliances.Of(player);
    if (!alliance) return 0;
    const int64_t* time = _directory.MatchTimes.TryGetValue(std::to_string(alliance->Id));
    if (time) return *time;
    return Of(alliance->Id) ? 0 : _world.Now() + FirstWaitSeconds;  // as the next tick will plan it
}

// ---- matching ----

// Whoever is out of the wars is so before he comes back and hears of it. Nor is anybody called to more of them while he
// is away than he will care to look at.
bool Wars::TakesPart(ServerPlayer& player) const {
    const GameProgress& state = _world.StateOf(player);
    const auto waiting = [&](PendingOperationType type) {
        return std::ranges::count(player.PendingOperations, type, &PendingOperation::OperationType);
    };
    return state.WarsEnabled && waiting(PendingOperationType::TriggerWarOptOut) == 0 &&
           waiting(PendingOperationType::AllianceWarResult) < MostUnseen &&
           state.Progression->XpLevel >= _world.Rules()->Alliance->PlayerLevelRequirementForWar;
}

bool Wars::CanFight(const AllianceRecord& alliance) const {
    const AllianceConfiguration& rules = *_world.Rules()->Alliance;
    return rules.WarsEnabled && alliance.WarsEnabled && !Of(alliance.Id) && StrengthOf(alliance) > 0 &&
           _alliances.DataOf(alliance).Score >= rules.WarsMinScore;
}

bool Wars::HasRealMember(const AllianceRecord& alliance) const {
    return !std::ranges::all_of(_alliances.PlayersOf(alliance), &ServerPlayer::IsMadeUp);
}

int64_t Wars::StrengthOf(const AllianceRecord& alliance) const {
    int64_t strength = 0;
    for (ServerPlayer* player : _alliances.PlayersOf(alliance)) {
        if (TakesPart(*player)) strength += std::max(1, _world.StateOf(*player).Heroes->Best5HeroPowers);
    }
    return strength;
}

// Not one of the latest enemies again. Real players who wait meet each other; else the nearest in strength, in all and
// head for head.
const AllianceRecord* Wars::FindEnemy(const AllianceRecord& alliance) {
    const int64_t own = StrengthOf(alliance);
    const std::vector<int32_t>* latest = _directory.LatestEnemies.TryGetValue(std::to_string(alliance.Id));
    const AllianceRecord* best = nullptr;
    std::tuple<bool, bool, int64_t> bestFit;
    for (const auto& other : _alliances.All()) {
        const int64_t* due = _directory.MatchTimes.TryGetValue(std::to_string(other->Id));
        const bool real = HasRealMember(*other);
        const bool rests = real && due && *due > _world.Now() + FirstWaitSeconds;
        if (other.get() == &alliance || rests || !CanFight(*other)) continue;
        const int64_t theirs = StrengthOf(*other);
        const int64_t theirsAtOwnSize = theirs * std::ssize(alliance.Members) / std::ssize(other->Members);
        const std::tuple fit{latest && std::ranges::count(*latest, other->Id) > 0, !real,
                             std::abs(theirs - own) + std::abs(theirsAtOwnSize - own)};
        if (best && fit >= bestFit) continue;
        best = other.get();
        bestFit = fit;
    }
    return best;
}

void Wars::NoteEnemy(const AllianceRecord& alliance, int32_t enemyId) {
    const std::string key = std::to_string(alliance.Id);
    const std::vector<int32_t>* known = _directory.LatestEnemies.TryGetValue(key);
    std::vector<int32_t> latest = known ? *known : std::vector<int32_t>();
    latest.push_back(enemyId);
    if (latest.size() > WarsBeforeTheSameEnemy) latest.erase(latest.begin());
    _directory.LatestEnemies.SetItem(key, latest);
}

WarRecord* Wars::Match(const AllianceRecord& alliance, const std::string& ruleId) {
    const AllianceRecord* enemy = CanFight(alliance) ? FindEnemy(alliance) : nullptr;
    if (!enemy) return nullptr;
    const std::vector<std::string> ruleIds = _world.Rules()->Alliance->WarRules.Keys().ToList();
    const auto state = std::make_shared<AllianceWarPersistedState>();
    state->Alliance1Id = alliance.Id;
    state->Alliance2Id = enemy->Id;
    state->Alliance1MemberCount = static_cast<int32_t>(alliance.Members.size());
    state->Alliance2MemberCount = static_cast<int32_t>(enemy->Members.size());
    state->Alliance1WarScore = static_cast<float>(StrengthOf(alliance));
    state->Alliance2WarScore = static_cast<float>(StrengthOf(*enemy));
    state->StartTime = _world.Now() + PreparationSeconds;
    state->Duration = BattleSeconds;
    state->WarRuleConfigId =
        ruleId.empty() ? ruleIds.at(_world.Random.NextInt(static_cast<int32_t>(ruleIds.size()))) : ruleId;
    for (const AllianceRecord* side : {&alliance, enemy}) {
        NoteEnemy(*side, side == enemy ? alliance.Id : enemy->Id);
        _directory.MatchTimes.Remove(std::to_string(side->Id));
        for (ServerPlayer* player : _alliances.PlayersOf(*side)) {
            if (TakesPart(*player)) state->AddAlliancePlayer(side->Id, WarPlayerOf(*side, *player));
        }
    }
    WarRecord& war = *_directory.Records.emplace_back(std::make_shared<WarRecord>());
    war.State = state;
    war.Alliance1 = alliance;
    war.Alliance2 = *enemy;
    ConnectAll(war);
    RefreshPlayers(war);
    return &war;
}

void Wars::MatchIfDue(const AllianceRecord& alliance) {
    if (Of(alliance.Id) || !HasRealMember(alliance)) return;
    const int64_t* due = _directory.MatchTimes.TryGetValue(std::to_string(alliance.Id));
    if (due && (_world.Now() < *due || Match(alliance))) return;
    _directory.MatchTimes.SetItem(std::to_string(alliance.Id), _world.Now() + FirstWaitSeconds);
}

// ---- the players ----

AllianceWarTeamData Wars::DefenseOf(ServerPlayer& player) const {
    const GameProgress& state = _world.StateOf(player);
    return AllianceWarTeamData::ExtractFromProgress(state, state.Heroes->GetAllianceWarDefenseTeam().TeamMembers);
}

AllianceWarPlayer Wars::WarPlayerOf(const AllianceRecord& alliance, ServerPlayer& player) const {
    return {_alliances.MemberOf(alliance, player), DefenseOf(player), _world.Rules()->Alliance->WarStartEnergy,
            _world.NoteOf<WarNote>(player).MissedWars};
}

void Wars::RefreshPlayers(WarRecord& war) {
    AllianceWarController& controller = ControllerOf(war);
    for (const int32_t id : {war.Alliance1.Id, war.Alliance2.Id}) {
        const AllianceRecord* alliance = _alliances.Find(id);
        if (!alliance) continue;
        for (ServerPlayer* player : _alliances.PlayersOf(*alliance)) {
            const std::string& playerId = player->PlayerId;
            const bool preparing = !war.State->Started;
            if (preparing && !war.State->GetPlayer(playerId) && TakesPart(*player))
                controller.AddAllianceWarPlayer(id, WarPlayerOf(*alliance, *player));
            const auto known = war.State->GetPlayer(playerId);
            if (!known) continue;
            if (preparing && player->Online && war.State->TimeToStart() >= SecondsToSetDefense &&
                !GLH::ArrayContains(war.CouldPrepare, playerId))
                war.CouldPrepare.push_back(playerId);
            const AllianceMember member = _alliances.MemberOf(*alliance, *player);
            if (known->IsOnline != member.IsOnline) controller.OnPlayerOnlineStatusChanged(playerId, member.IsOnline);
            controller.UpdatePlayerData(member);
            controller.UpdateMemberRank(playerId, member.Rank);
            if (preparing && !player->IsMadeUp()) controller.UpdateDefenseTeam(playerId, DefenseOf(*player));
        }
    }
}

void Wars::AdmitLate(WarRecord& war, ServerPlayer& player, int64_t readySince) {
    AllianceWarPersistedState& state = *war.State;
    const AllianceRecord* const alliance = _alliances.Of(player);
    const int64_t joinedAt = Present(Present(alliance).FindMember(player.PlayerId)).JoinedAt;
    if (!state.Started || state.Finished || std::max(readySince, joinedAt) >= state.StartTime) return;
    if (state.GetPlayer(player.PlayerId) || !TakesPart(player)) return;
    AllianceWarPlayer fighter = WarPlayerOf(*alliance, player);
    if (!fighter.IsFull()) return;
    if (state.SecondBatchLivesAdded) fighter.WarEnergyLeft += _world.Rules()->Alliance->WarSecondBatchEnergy;
    state.AddAlliancePlayer(alliance->Id, fighter);
    state.StartWar();  // weighs both sides anew
    _world.SetNote(player, WarNote{});
    ConnectAll(war);
}

void Wars::Connect(ServerPlayer& player) {
    const AllianceRecord* const alliance = _alliances.Of(player);
    if (!player.Online || !alliance) return;
    WarRecord* const war = Of(alliance->Id);
    AllianceWarPushNotification push;
    if (war) push = ControllerOf(*war).PlayerConnected(alliance->Id, player.PlayerId).value();
    push.NextWarStartTime = NextMatchTime(player);
    _world.Notify(player, push);
}

void Wars::ConnectAll(const WarRecord& war) {
    for (ServerPlayer* player : AudienceOf(_world, war)) Connect(*player);
}

// ---- the course of a war ----

void Wars::Tick() {
    EachApart(std::vector(_directory.Records), [&](const auto& war) {
        Advance(*war);
        if (war->State->Finished && _world.Now() >= war->State->EndTime() + ResultShownSeconds) Dissolve(*war);
    });
    EachApart(Alliances::Records(_alliances.Existing()), [&](const auto& alliance) { MatchIfDue(*alliance); });
}

void Wars::Advance(WarRecord& war) {
    const AllianceWarPersistedState& state = *war.State;
    if (state.Finished) return;
    AllianceWarController& controller = ControllerOf(war);
    CountLateAttacks(war);
    RefreshPlayers(war);
    if (!state.Started) {
        controller.Tick();
        if (!state.Started) return;
        war.NextSortieStepTime = state.StartTime + SecondsToFirstSortie;
    }
    while (war.NextSortieStepTime <= _world.Now() && (war.Sortie || war.NextSortieStepTime < state.EndTime())) {
        const RulesClock then(war.NextSortieStepTime);
        if (controller.Tick()) break;
        if (war.Sortie) {
            StepSortie(war);
        } else if (!BeginSortie(war)) {
            war.NextSortieStepTime += PauseBetweenSorties(war);
        }
    }
    if (controller.Tick()) Settle(war);
}

// The controller ends an attack that takes too long without points: whoever has not come back gets those he had made.
void Wars::CountLateAttacks(WarRecord& war) {
    constexpr int64_t Limit = AllianceWarController::BattleDurationLimit;
    for (const WarBattleData& attack : war.State->CurrentBattles.Values().ToList()) {
        const bool isLate = attack.Started() && _world.Now() - attack.StartTime > Limit;
        ServerPlayer* player = isLate ? _world.FindPlayer(attack.AttackerId) : nullptr;
        if (!player || player->IsMadeUp()) continue;
        const auto* battle = dynamic_cast<const AllianceWarBattleData*>(OpenBattleOf(_world, *player));
        if (!battle || battle->OpponentId != attack.DefenderId) continue;
        // Whoever is there fights on, for a lesson may have covered the board. Whoever has gone holds up nobody else.
        if (player->Online && _world.Now() - battle->StartTimeSeconds <= Limit + BattleClock::Lessons) {
            war.State->CurrentBattles.Item(attack.AttackerId).StartTime = _world.Now() - Limit;
            continue;
        }
        const std::shared_ptr<BattleResult> outcome = battle->Logic->GetBattleResult();
        const auto& result = static_cast<const AllianceWarBattleResult&>(*outcome);
        ControllerOf(war).HandleFinishAllianceWarBattle(attack.AttackerId, attack.DefenderId, result);
        war.LateAttacks.SetItem(attack.AttackerId, {battle->StartTimeSeconds, result.DamageToEnemies});
    }
}

void Wars::FinishAttack(const ServerPlayer& player, const AllianceWarBattleData& battle,
                        AllianceWarBattleResult result) {
    WarRecord* war = WithAttackOf(player);
    if (!war) war = ReopenLateAttack(player, battle, result);
    if (war) ControllerOf(*war).HandleFinishAllianceWarBattle(player.PlayerId, battle.OpponentId, result);
}

// The rest of what he has done counts too, if his enemy still stands and nobody else is at him.
WarRecord* Wars::ReopenLateAttack(const ServerPlayer& player, const AllianceWarBattleData& battle,
                                  AllianceWarBattleResult& result) {
    const std::string& id = player.PlayerId;
    WarRecord* const war = Of(player);
    if (!war || war->State->Finished || !war->State->GetPlayer(id)) return nullptr;  // he may be an enemy by now
    const LateAttack late = GLH::Lookup(war->LateAttacks, id);
    if (late.BattleStart != battle.StartTimeSeconds) return nullptr;
    const auto enemy = war->State->GetPlayerOrAnonymized(battle.OpponentId);
    if (!enemy || enemy->IsUnderAttack || enemy->TeamData.IsDead()) return nullptr;

    for (size_t i = 0; i < std::min(late.DamageToEnemies.size(), result.DamageToEnemies.size()); i++)
        result.DamageToEnemies[i] = std::max(0, result.DamageToEnemies[i] - late.DamageToEnemies[i]);
    if (result.TotalDamageDone() == 0) return nullptr;
    war->LateAttacks.Remove(id);
    war->State->CurrentBattles.SetItem(id, {id, battle.OpponentId, _world.Now()});
    war->State->CurrentBattles.Item(id).StartBattle(_world.Now());
    return war;
}

void Wars::Settle(const WarRecord& war) {
    const AllianceConfiguration& rules = *_world.Rules()->Alliance;
    const AllianceWarPersistedState& state = *war.State;
    for (const auto& [id, result] :
         {std::pair{state.Alliance1Id, state.Alliance1Result}, {state.Alliance2Id, state.Alliance2Result}}) {
        AllianceRecord* alliance = _alliances.Find(id);
        if (!alliance) continue;
        _directory.MatchTimes.SetItem(std::to_string(id), std::min(_world.Now(), state.EndTime()) + RestSeconds);
        alliance->WarScore = std::max(0, alliance->WarScore + WarScoreFor(result));
        if (rules.WarChestEnabled) alliance->WarChestPoints += ChestPointsFor(result, rules);
        if (rules.WarChestEnabled && alliance->WarChestPoints >= rules.WarPointsNeededForChest)
            CompleteWarChest(_world, *alliance);
        _alliances.PushData(*alliance);
    }
}

void Wars::Dissolve(WarRecord& war) {
    const std::vector<ServerPlayer*> audience = AudienceOf(_world, war);
    std::erase_if(_directory.Records, [&](const auto& record) { return record.get() == &war; });
    for (ServerPlayer* player : audience) Connect(*player);
}

// Who has fought in none of its wars is told of none: his would be empty.
void CompleteWarChest(World& world, AllianceRecord& alliance) {
    for (MemberRecord& member : alliance.Members) {
        const auto chest = std::make_shared<WarChestCompletedPendingOperation>();
        chest->PlayerPoints = std::exchange(member.WarChestPoints, 0);
        chest->AlliancePoints = alliance.WarChestPoints;
        chest->AllianceId = alliance.Id;
        ServerPlayer* player = world.FindPlayer(member.PlayerId);
        if (player && !player->IsMadeUp() && chest->PlayerPoints > 0) world.Push(*player, chest);
    }
    alliance.WarChestPoints = 0;
    alliance.LeftChestPoints.Clear();
}

}  // namespace morvik
