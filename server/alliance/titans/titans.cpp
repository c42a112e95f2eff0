/*
 * Runs the course of an alliance's titan hunt: it spawns the titan, lets made-up members and real
 * players damage it, settles score and news, and pays loot. Tick tends the old hunts and then
 * advances the latest ones. A real player's battle waits in Attacks between BeginAttack and
 * FinishAttack; if the hunt is settled first, its damage so far is counted and it moves to
 * LateAttacks for the rest. The hunts live in a directory shared through the world, and a note on
 * the player tells for which alliance he fought last. Open battles have to be counted before the
 * hunters are paid.
 */
#include "server/alliance/titans/titans.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/state/game_progress.h"
#include "server/battle/battle_answers.h"
#include "server/each_apart.h"
#include "server/public_data.h"
#include "server/world.h"

namespace morvik {

// Spawn puts a new hunt at the front and Of takes the first match, so this order decides which
// hunt of an alliance is the latest.
class TitanDirectory {
public:
    std::vector<std::shared_ptr<TitanHunt>> Hunts;

    MODEL(TitanDirectory)
};

// Of a real player: what keeps him from hunting in several alliances at once.
class TitanNote {
public:
    int32_t AllianceId = 0;  // of the titan that he has fought last
    int64_t EscapeTime = 0;
    int64_t JoinedAt = 0;         // that alliance
    int64_t LootedSpawnTime = 0;  // of the last titan whose whole loot he got

    MODEL(TitanNote)
};

MODEL_MEMBERS(TitanDirectory) = {MEMBER(Hunts)};
MODEL_MEMBERS(TitanNote) = {MEMBER(AllianceId), MEMBER(EscapeTime), MEMBER(JoinedAt, Optional),
                            MEMBER(LootedSpawnTime)};
MODEL_MEMBERS(TitanAttack) = {MEMBER(PlayerId), MEMBER(StartTime), MEMBER(HealthDamage, Optional),
                              MEMBER(ArmorDamage, Optional), MEMBER(AwaitsLoot, Optional)};
MODEL_MEMBERS(TitanHunt) = {
    MEMBER(AllianceId),          MEMBER(Number),     MEMBER(Titan),           MEMBER(SpawnTime), MEMBER(KilledAt),
    MEMBER(NextHitTime),         MEMBER(MadeUpHits), MEMBER(MostArmorDamage), MEMBER(Ranking),   MEMBER(Attacks),
    MEMBER(LateAttacks, OrEmpty)};

namespace {

constexpr int64_t Hour = 3600;
constexpr int64_t SecondsToFirstTitan = 60, SecondsToFirstHit = 120, SecondsToSettle = 5;
constexpr int32_t HitsOfMadeUpMember = 3, TurnsOfMadeUpBattle = 20;
constexpr int32_t MostStars = 15, SpawningPoints = 6, RareEvery = 4, ScorePerStar = 100;

// A titan's base health is what one explorer meets on the island; a whole alliance gets this much for each star.
constexpr int32_t BaseHealthsPerStar = 3;
// So that the first titan takes most of the members' three attacks each.
constexpr int32_t TeamPowerPerFirstStar = 3300;

// May give 0 or 16, which Spawn clamps: a killed titan of 15 stars is followed by another of 15,
// and an escaped one of 1 star by another of 1.
int32_t StarsAfter(const TitanHunt& last) { return last.Titan.Stars + (last.Titan.CurrentHealth() > 0 ? -1 : 1); }

// Adds up the main defense teams of the members, made-up ones too. A sum of 10000 gives 3 stars;
// below 3300 it gives 0, which Spawn raises to 1.
int32_t FirstStars(World& world, const std::vector<ServerPlayer*>& members) {
    int32_t power = 0;
    for (ServerPlayer* member : members) {
        const Heroes& heroes = *world.StateOf(*member).Heroes;
        power += heroes.GetTeamPower(heroes.GetMainDefenseTeam());
    }
    return power / TeamPowerPerFirstStar;
}

// Numbers 4, 8 and 12 are rare turns: with three rare titans they take indexes 1, 2 and 0. A rare
// turn skips its place in the common list, so with five common titans numbers 3 and 5 take indexes
// 2 and 4.
std::string EnemyInTurn(const LogicConfiguration& rules, int32_t number) {
    const auto rare = rules.Battle->GetEnemies(EnemyType::RareTitan, MapSeasons::Season1);
    if (rules.Alliance->RareTitansEnabled && !rare.empty() && number % RareEvery == 0)
        return rare[number / RareEvery % rare.size()]->Id;
    const auto common = rules.Battle->GetEnemies(EnemyType::Titan, MapSeasons::Season1);
    return common.at((number - 1) % std::max<size_t>(1, common.size()))->Id;
}

// The news of its end may still be on the way to an attacker. Later ones are refused, and cost nothing; so is one of
// a player whom the hunt has paid already.
bool TakesAttackOf(const TitanHunt& hunt, const std::string& playerId, int64_t now) {
    // Being settled does not close a hunt by itself: who is not in the ranking has been paid
    // nothing yet, and may still come in during the seconds on the way.
    const bool isPaid = hunt.Titan.Processed && std::ranges::count(hunt.Ranking, playerId, &DamageByPlayerId::PlayerId);
    return !isPaid && now < hunt.EndTime() + Titans::SecondsOnTheWay;
}

auto IsLootOf(const TitanHunt& hunt) {
    return [id = hunt.Titan.Id](const std::shared_ptr<PendingOperation>& pending) {
        const auto* result = dynamic_cast<const TitanResultPendingOperation*>(pending.get());
        return result && result->TitanId == id;
    };
}

// 0 is the best attacker's "A+"; then "A" to "D" by the share of the titan's health.
int32_t ContributionOf(const TitanHunt& hunt, const std::string& playerId) {
    // Damage above 0 means that the ranking has an entry, so front() is valid. Shares are rounded
    // down: of 10000 health, 1500 damage is 15 percent and gives 1, 699 is 6 percent and gives 3,
    // 199 is 1 percent and gives 4.
    const int64_t damage = hunt.DamageOf(playerId);
    if (damage > 0 && hunt.Ranking.front().PlayerId == playerId) return 0;
    const int64_t percent = 100 * damage / hunt.Titan.MaxHealth;
    return percent >= 15 ? 1 : percent >= 7 ? 2 : percent >= 2 ? 3 : 4;
}

}  // namespace

int32_t TitanHunt::DamageOf(const std::string& playerId) const {
    const auto found = std::ranges::find(Ranking, playerId, &DamageByPlayerId::PlayerId);
    return found == Ranking.end() ? 0 : found->Damage;
}

std::vector<DamageByPlayerId> TitanHunt::TopPlayers() const {
    return {Ranking.begin(), Ranking.begin() + std::min(Ranking.size(), TitanState::MaxTopPlayers)};
}

Titans::Titans(World& world)
    : _world(world), _alliances(world), _clock(world.Now()), _directory(world.Shared<TitanDirectory>()) {}

TitanHunt* Titans::Of(int32_t allianceId) const {
    const auto found = std::ranges::find(_directory.Hunts, allianceId, &TitanHunt::AllianceId);
    return found == _directory.Hunts.end() ? nullptr : found->get();
}

// Unlike Settle it changes no score and does not announce the end. The exchange marks the hunt and
// tells whether it was marked before, so the hunters are not paid twice.
void Titans::Disband(int32_t allianceId) {
    TitanHunt* hunt = Of(allianceId);
    if (!hunt || std::exchange(hunt->Titan.Processed, true)) return;
    CountOpenAttacks(*hunt);
    PayHunters(*hunt);
}

// A fight may end without a word: with a server that was killed, or for new rules.
void Titans::TendOldHunts() {
    // Both loops run over copies, because CloseLateAttack and the erase below change the
    // originals. The copied pointers also keep a removed hunt alive until the loop is done.
    for (const auto& hunt : std::vector(_directory.Hunts)) {
        for (const TitanAttack& late : std::vector(hunt->LateAttacks)) {
            ServerPlayer* player = _world.FindPlayer(late.PlayerId);
            if (player && !IsFoughtBy(*hunt, *player)) CloseLateAttack(*hunt, *player);
        }
        const bool isLatest = _alliances.Find(hunt->AllianceId) && Of(hunt->AllianceId) == hunt.get();
        const auto isAwaited = [&](const auto& player) { return IsFoughtBy(*hunt, *player); };
        // The latest hunt of an existing alliance stays even when it is settled: the next number,
        // stars and cooldown are worked out from it.
        if (!isLatest && std::ranges::none_of(_world.Players(), isAwaited)) std::erase(_directory.Hunts, hunt);
    }
}

bool Titans::IsFoughtBy(const TitanHunt& hunt, ServerPlayer& player) const {
    const BattleData* battle = FightOf(_world, player, {BattleType::Titan});
    return battle && battle->TitanId() == hunt.Titan.Id;
}

// Whoever goes by older rules, as in a battle, is told of a titan that is new when he has got the others.
void Titans::Describe(const AllianceRecord& alliance, ServerPlayer& viewer, AllianceData& data) const {
    const TitanHunt* hunt = Of(alliance.Id);
    data.CanAttackTitan = !hunt || MayAttack(viewer, *hunt);
    if (!hunt || !_world.StateOf(viewer).Config->Battle->Enemies.ContainsKey(hunt->Titan.EnemyConfigId)) return;
    // A copy, so that one viewer's damage and the top list do not get into the titan that the
    // whole alliance shares.
    data.TitanState = std::make_shared<TitanState>(hunt->Titan);
    data.TitanState->PlayerDamage = hunt->DamageOf(viewer.PlayerId);
    data.TitanState->TopPlayers = hunt->TopPlayers();
}

// Who comes from the hunt of another alliance waits for a titan that appears after that one's time.
bool Titans::MayAttack(const ServerPlayer& player, const TitanHunt& hunt) const {
    const auto note = _world.NoteOf<TitanNote>(player);
    // The escape time counts even if that titan was killed early. After one that was to escape at
    // 5000, another alliance's titan that appeared at 4999 is closed to him, and one from 5000 is
    // open.
    return note.AllianceId == hunt.AllianceId || note.EscapeTime <= hunt.SpawnTime;
}

// ---- battles ----

std::shared_ptr<const TitanState> Titans::TargetOf(const ServerPlayer& player,
                                                   const StartTitanBattleOperation& start) const {
    const AllianceRecord* alliance = _alliances.Of(player);
    const TitanHunt* hunt = alliance ? Of(alliance->Id) : nullptr;
    if (!hunt || hunt->Titan.Id != start.TitanId || !MayAttack(player, *hunt)) return nullptr;
    if (!TakesAttackOf(*hunt, player.PlayerId, _world.Now())) return nullptr;
    // The client states the damage that it knew of. This may lag behind the hits of others, but
    // not exceed what the titan has had. Armor is held against its highest mark, since the present
    // figure may be lower than the one shown.
    const bool isTrue = start.InitialHealthDamage >= 0 && start.InitialHealthDamage <= hunt->Titan.DamageReceived &&
                        start.InitialArmorDamage >= 0 && start.InitialArmorDamage <= hunt->MostArmorDamage;
    return isTrue ? std::make_shared<TitanState>(hunt->Titan) : nullptr;
}

void Titans::BeginAttack(ServerPlayer& player) {
    const AllianceRecord* alliance = _alliances.Of(player);
    TitanHunt* hunt = alliance ? Of(alliance->Id) : nullptr;
    if (!hunt) return;
    hunt->Attacks.push_back({player.PlayerId, _world.Now()});
    // The note outlasts his membership: MayAttack reads the escape time when he has moved to
    // another alliance, and PayLoot the time of joining when his member record may be gone.
    auto note = _world.NoteOf<TitanNote>(player);
    note.AllianceId = alliance->Id;
    note.EscapeTime = hunt->Titan.EscapeTime;
    note.JoinedAt = Present(alliance->FindMember(player.PlayerId)).JoinedAt;
    _world.SetNote(player, note);
}

void Titans::FinishAttack(ServerPlayer& player, const TitanBattleResult& result) {
    // Searched by titan, not by the player's alliance, for he may have left it, or its next titan
    // may have come while he fought.
    const auto found =
        std::ranges::find_if(_directory.Hunts, [&](const auto& hunt) { return hunt->Titan.Id == result.TitanId; });
    if (found == _directory.Hunts.end()) return;
    TitanHunt& hunt = **found;
    const AllianceRecord* alliance = _alliances.Find(hunt.AllianceId);
    const bool wasOpen =
        std::erase_if(hunt.Attacks, [&](const TitanAttack& attack) { return attack.PlayerId == player.PlayerId; }) > 0;
    // The hit comes before the loot, whose share and total include it. Without an open entry the
    // battle was either dropped, and counts for nothing, or taken over by CountOpenAttacks, and
    // CountLateBlows works out the rest.
    if (wasOpen) Hit(hunt, player, result.HealthDamageDone, result.ArmorDamageDone);
    if (wasOpen && hunt.Titan.Processed) PayLoot(hunt, player);  // he has begun after the others were paid
    if (!wasOpen) CountLateBlows(hunt, player, result);
    if (alliance) _alliances.PushData(*alliance);  // the client has added its damage in any case
}

void Titans::Leave(int32_t allianceId, const ServerPlayer& player) {
    TitanHunt* hunt = Of(allianceId);
    if (hunt && hunt->IsOn(_world.Now()))
        std::erase_if(hunt->Attacks, [&](const TitanAttack& attack) { return attack.PlayerId == player.PlayerId; });
}

void Titans::ForgetAttack(ServerPlayer& player) {
    for (const auto& hunt : _directory.Hunts) {
        std::erase_if(hunt->Attacks, [&](const TitanAttack& attack) { return attack.PlayerId == player.PlayerId; });
        // For a late attack the damage counted at the settling stands, and a loot that waited for
        // the fight is paid now.
        CloseLateAttack(*hunt, player);
    }
}

void Titans::AwaitLateBlows(ServerPlayer& player) {
    for (const auto& hunt : _directory.Hunts) {
        const auto late = std::ranges::find(hunt->LateAttacks, player.PlayerId, &TitanAttack::PlayerId);
        if (late == hunt->LateAttacks.end() || !IsFoughtBy(*hunt, player)) continue;
        // It may be gone already: a server that was killed has stored the player, and not yet the hunt.
        std::erase_if(player.PendingOperations, IsLootOf(*hunt));
        late->AwaitsLoot = true;
        auto note = _world.NoteOf<TitanNote>(player);
        // Left as it is, the mark could make PayLoot find this very titan too soon after itself
        // and halve the loot.
        if (note.LootedSpawnTime == hunt->SpawnTime) note.LootedSpawnTime = 0;
        _world.SetNote(player, note);
    }
}

void Titans::CountLateBlows(TitanHunt& hunt, ServerPlayer& player, const TitanBattleResult& all) {
    const auto late = std::ranges::find(hunt.LateAttacks, player.PlayerId, &TitanAttack::PlayerId);
    if (late == hunt.LateAttacks.end()) return;
    // The result covers the whole battle, so what the settling counted is taken off: 400 then and
    // 650 at last leave 250. Without the flag the loot has not been held back for him, and the
    // rest is dropped.
    const int32_t health = all.HealthDamageDone - late->HealthDamage, armor = all.ArmorDamageDone - late->ArmorDamage;
    if (late->AwaitsLoot && (health > 0 || armor > 0)) Hit(hunt, player, health, armor);
    CloseLateAttack(hunt, player);
}

void Titans::CloseLateAttack(TitanHunt& hunt, ServerPlayer& player) {
    const auto late = std::ranges::find(hunt.LateAttacks, player.PlayerId, &TitanAttack::PlayerId);
    if (late == hunt.LateAttacks.end()) return;
    const bool awaitsLoot = late->AwaitsLoot;
    hunt.LateAttacks.erase(late);
    if (awaitsLoot) PayLoot(hunt, player);
}

void Titans::Hit(TitanHunt& hunt, ServerPlayer& player, int32_t health, int32_t armor) {
    health = std::max(0, health);  // a titan that mends itself does so for one battle
    armor = std::max(0, armor);
    TitanState& titan = hunt.Titan;
    titan.UpdatePlayerDamage(health, armor, player.PlayerId);
    titan.PlayerDamage = 0;
    titan.TopPlayers.clear();
    hunt.MostArmorDamage = std::max(hunt.MostArmorDamage, titan.ArmorDamageReceived());
    // KilledAt is set once; otherwise later blows would move EndTime, and with it the time of
    // settling.
    if (titan.CurrentHealth() == 0 && hunt.KilledAt == 0) hunt.KilledAt = GLH::ServerTimeSeconds();

    // The old entry gives way to the new sum. Inserting before the first entry that is not greater
    // keeps the ranking in order and puts the latest first in a tie: with 900, 500 and 300, a new
    // total of 500 lands second. A hit of 0 makes an entry too, so its player counts as a hunter.
    const DamageByPlayerId total{player.PlayerId, hunt.DamageOf(player.PlayerId) + health + armor};
    std::erase_if(hunt.Ranking, [&](const auto& entry) { return entry.PlayerId == total.PlayerId; });
    hunt.Ranking.insert(
        std::ranges::find_if(hunt.Ranking, [&](const auto& entry) { return entry.Damage <= total.Damage; }), total);
    if (AllianceRecord* alliance = _alliances.Find(hunt.AllianceId))
        _alliances.Announce(*alliance, AllianceEventType::TitanAttacked, &player, nullptr,
                            {std::to_string(health + armor)});
}

std::vector<ServerPlayer*> Titans::MadeUpMembersOf(const AllianceRecord& alliance) const {
    std::vector<ServerPlayer*> players = _alliances.PlayersOf(alliance);
    std::erase_if(players, [](const ServerPlayer* player) { return !player->IsMadeUp(); });
    return players;
}

// They take turns, and leave a quarter of the titan until a real member has had a go at it. Whoever has left his fight
// has had one, though it counts only at the end.
bool Titans::LetMadeUpMemberHit(AllianceRecord& alliance, TitanHunt& hunt) {
    const std::vector<ServerPlayer*> members = MadeUpMembersOf(alliance);
    const TitanState& titan = hunt.Titan;
    const auto isOfRealOne = [&](const DamageByPlayerId& entry) {
        const ServerPlayer* player = _world.FindPlayer(entry.PlayerId);
        return player && !player->IsMadeUp();
    };
    const auto isLeft = [&](const TitanAttack& attack) { return !MayComeBack(attack); };
    const bool hadAGo = std::ranges::any_of(hunt.Ranking, isOfRealOne) || std::ranges::any_of(hunt.Attacks, isLeft);
    // Of 8000 health a quarter is 2000: with 2500 left the made-up members may take 500 more, and
    // at 2000 they wait until a real one has had his go.
    const int32_t allowed = titan.CurrentHealth() - (hadAGo ? 0 : titan.MaxHealth / 4);
    if (members.empty() || allowed <= 0) return false;

    // The count goes up with each hit and moves the turn on, while the hunt's number shifts who
    // begins. With 5 members, hunt 7 begins at index 2.
    ServerPlayer& player = *members[(hunt.Number + hunt.MadeUpHits++) % members.size()];
    const Heroes& heroes = *_world.StateOf(player).Heroes;
    TitanBattleData battle;
    battle.Random = DeterministicRandom::WithSeed(static_cast<int32_t>(hunt.SpawnTime) + hunt.MadeUpHits);
    battle.OwnTeam = heroes.GetTeamData(heroes.GetMainDefenseTeam());
    battle.SetTitan(titan);
    battle.TitanHealthDamageReceived = titan.DamageReceived;
    battle.TitanArmorDamageReceived = titan.ArmorDamageReceived();
    battle.InitLogicIfNeeded(_world.Rules());
    AutoPlayer::PlayToTheEnd(battle, TurnsOfMadeUpBattle);
    const std::shared_ptr<BattleResult> outcome = battle.Logic->GetBattleResult();
    const auto& result = static_cast<const TitanBattleResult&>(*outcome);
    Hit(hunt, player, std::min(allowed, result.HealthDamageDone), result.ArmorDamageDone);
    return true;
}

// ---- the course ----

void Titans::Tick() {
    TendOldHunts();
    EachApart(_alliances.Existing(), [&](const auto& alliance) {
        if (Advance(*alliance)) _alliances.PushData(*alliance);
    });
}

// Replaces an enemy that the rules have dropped, catches up on made-up hits, settles, and then
// spawns. While an unsettled hunt is not ready it returns before the last step, so the next titan
// cannot push it aside.
bool Titans::Advance(AllianceRecord& alliance) {
    const int64_t now = _world.Now();
    const LogicConfiguration& rules = *_world.Rules();
    TitanHunt* hunt = Of(alliance.Id);
    bool changed = false;
    if (hunt && !rules.Battle->Enemies.ContainsKey(hunt->Titan.EnemyConfigId)) {
        hunt->Titan.EnemyConfigId = TitanOf(hunt->Titan.EnemyConfigId, *rules.Battle)->Id;  // its clients drop it else
        changed = true;
    }
    // After a pause in the ticks the missed hits are caught up one by one, each as of its own
    // time.
    while (hunt && hunt->NextHitTime <= now && hunt->IsOn(hunt->NextHitTime)) {
        const EarlierTime then(_world, hunt->NextHitTime);
        const int64_t hits = HitsOfMadeUpMember * std::max<int64_t>(1, std::ssize(MadeUpMembersOf(alliance)));
        // Spreads three hits for each made-up member over the hunt: 86400 seconds and 4 members
        // give 12 hits, one in 7200 seconds. The step of at least 1 makes sure that the loop gets
        // on, even when a hit is not allowed.
        hunt->NextHitTime += std::max<int64_t>(1, (hunt->Titan.EscapeTime - hunt->SpawnTime) / hits);
        changed |= LetMadeUpMemberHit(alliance, *hunt);
    }
    if (hunt && !hunt->Titan.Processed) {
        if (!IsReadyToSettle(*hunt)) return changed;
        const EarlierTime then(_world, hunt->EndTime() + SecondsToSettle);
        Settle(alliance, *hunt);
        changed = true;
    }

    if (!rules.Alliance->TitansEnabled) return changed;
    // The cooldown runs from the escape time, so an early kill does not bring the next titan
    // sooner.
    if (hunt && now < hunt->Titan.EscapeTime + rules.Alliance->TitanCooldownHours * Hour) return changed;
    const bool isAwaited = std::ranges::any_of(alliance.Members, [&](const MemberRecord& member) {
        const ServerPlayer* player = _world.FindPlayer(member.PlayerId);
        return player && !player->IsMadeUp() && now >= member.JoinedAt + SecondsToFirstTitan;
    });
    if (isAwaited) Spawn(alliance);
    return changed || isAwaited;
}

// Battles that began in time are waited for, as long as they may last.
bool Titans::IsReadyToSettle(const TitanHunt& hunt) const {
    return _world.Now() >= hunt.EndTime() + SecondsToSettle &&
           std::ranges::none_of(hunt.Attacks, [&](const TitanAttack& attack) { return MayComeBack(attack); });
}

bool Titans::MayComeBack(const TitanAttack& attack) const {
    const BattleConfiguration& rules = *_world.Rules()->Battle;
    ServerPlayer* player = _world.FindPlayer(attack.PlayerId);
    const BattleData* battle = player ? OpenBattleOf(_world, *player) : nullptr;
    const bool isAwaited = battle && IsAwaited(*player, *battle);
    // The first limit holds while his battle is open and awaited, the second otherwise, also for a
    // player who is not found. LetMadeUpMemberHit uses the same test to tell who has left his
    // fight.
    const int64_t longest =
        isAwaited ? rules.TitanBattleSecondsLimit + BattleClock::Lessons : rules.MaxBattleSecondsToRestoreTitan;
    return _world.Now() < attack.StartTime + longest;
}

// Of those who have not come back: what they had done by then.
void Titans::CountOpenAttacks(TitanHunt& hunt) {
    // Attacks is emptied first, so a battle that ends later finds no open entry in FinishAttack
    // and takes the way of the late blows.
    for (TitanAttack& attack : std::exchange(hunt.Attacks, {})) {
        ServerPlayer* player = _world.FindPlayer(attack.PlayerId);
        if (!player || !IsFoughtBy(hunt, *player)) continue;
        const std::shared_ptr<BattleResult> outcome = OpenBattleOf(_world, *player)->Logic->GetBattleResult();
        const auto& result = static_cast<const TitanBattleResult&>(*outcome);
        attack.HealthDamage = std::max(0, result.HealthDamageDone);
        attack.ArmorDamage = std::max(0, result.ArmorDamageDone);
        Hit(hunt, *player, attack.HealthDamage, attack.ArmorDamage);
        attack.AwaitsLoot = player->Online;  // he fights on
        hunt.LateAttacks.push_back(attack);
    }
}

TitanHunt& Titans::Spawn(AllianceRecord& alliance, int32_t stars, std::string enemyId) {
    const LogicConfiguration& rules = *_world.Rules();
    const TitanHunt* last = Of(alliance.Id);
    const auto hunt = std::make_shared<TitanHunt>();
    hunt->AllianceId = alliance.Id;
    hunt->Number = last ? last->Number + 1 : 1;
    hunt->SpawnTime = _world.Now();
    hunt->NextHitTime = hunt->SpawnTime + SecondsToFirstHit;

    if (stars < 1) stars = last ? StarsAfter(*last) : FirstStars(_world, _alliances.PlayersOf(alliance));
    stars = std::clamp(stars, 1, MostStars);
    if (enemyId.empty()) enemyId = EnemyInTurn(rules, hunt->Number);
    // A base of 1000 and 4 stars give 12000 health, 1200 armor if the rules grant armor at 4
    // stars, and level 7.
    const int32_t health = GLH::Resolve(enemyId, rules.Battle->Enemies)->BaseHealth * BaseHealthsPerStar * stars;
    const int32_t armor = stars >= rules.Alliance->TitanArmorEnabledStars ? health / 10 : 0;
    const int32_t level = 2 * stars - 1;
    hunt->Titan = TitanState("titan_" + std::to_string(alliance.Id) + "_" + std::to_string(hunt->Number), enemyId,
                             level, stars, hunt->Number % SpawningPoints, health, armor, 0, 0,
                             hunt->SpawnTime + rules.Alliance->TitanEscapeHours * Hour, hunt->SpawnTime, {}, 0, false);

    _directory.Hunts.insert(_directory.Hunts.begin(), hunt);
    _alliances.Announce(alliance, AllianceEventType::TitanAppeared);
    return *hunt;
}

void Titans::Settle(AllianceRecord& alliance, TitanHunt& hunt) {
    hunt.Titan.Processed = true;
    // Comes before the outcome is read, since the damage of open battles may still kill the titan.
    CountOpenAttacks(hunt);
    const bool killed = hunt.Titan.CurrentHealth() == 0;
    // A score of 1000 becomes 900 after an escape, and 1300 after the kill of a titan of 4 stars.
    alliance.TitanScore =
        alliance.TitanScore * 9 / 10 + (killed ? ScorePerStar * hunt.Titan.Stars : 0);  // old deeds fade
    _alliances.Announce(alliance, killed ? AllianceEventType::TitanKilled : AllianceEventType::TitanEscaped);

    std::vector<RankedName> hunters;
    for (const DamageByPlayerId& entry : hunt.Ranking) {
        ServerPlayer* player = _world.FindPlayer(entry.PlayerId);
        if (player) hunters.push_back({PlayerDataOf(_world, *player).Name, entry.Damage});
    }
    PayHunters(hunt);
    if (!hunters.empty())
        _alliances.Announce(alliance, AllianceEventType::TopAttackers, nullptr, nullptr,
                            {AllianceRankingText(std::move(hunters))});
}

void Titans::PayHunters(const TitanHunt& hunt) {
    for (const DamageByPlayerId& entry : hunt.Ranking) {
        ServerPlayer* player = _world.FindPlayer(entry.PlayerId);
        // Whoever still fights on is left out here and paid by CloseLateAttack, so that his loot
        // can cover the whole battle.
        const auto isHis = [&](const TitanAttack& late) { return late.AwaitsLoot && late.PlayerId == entry.PlayerId; };
        if (player && !player->IsMadeUp() && std::ranges::none_of(hunt.LateAttacks, isHis)) PayLoot(hunt, *player);
    }
}

// The tier is the titan's stars, two more for an "A+" and two less for a "D". It is halved after an escape, for a
// second titan too soon, and for a rare one in an alliance that the player has only just joined.
void Titans::PayLoot(const TitanHunt& hunt, ServerPlayer& player) {
    if (GLH::Any(player.PendingOperations, IsLootOf(hunt))) return;  // a server that was killed has paid him
    const LogicConfiguration& rules = *_world.Rules();
    const TitanState& titan = hunt.Titan;
    const auto result = std::make_shared<TitanResultPendingOperation>();
    result->RandomSeed = _world.NewSeed();
    result->TitanId = titan.Id;
    result->EnemyConfigId = titan.EnemyConfigId;
    result->Stars = titan.Stars;
    result->MaxHealth = titan.MaxHealth;
    result->MaxArmor = titan.MaxArmor;
    result->DamageReceived = titan.DamageReceived;
    result->ArmorDamageReceived = titan.ArmorDamageReceived();
    result->TopPlayers = hunt.TopPlayers();
    result->PlayerDamage = hunt.DamageOf(player.PlayerId);
    result->Contribution = ContributionOf(hunt, player.PlayerId);
    result->KilledAt = hunt.KilledAt;

    auto note = _world.NoteOf<TitanNote>(player);
    const auto* const enemy = rules.Battle->Enemies.TryGetValue(titan.EnemyConfigId);  // none: new rules have come
    const bool isRare = enemy && (*enemy)->Type == EnemyType::RareTitan;
    const int64_t hoursAsMember = (_world.Now() - note.JoinedAt) / Hour;
    // For a rare titan the hours since joining count, for another the time between spawns. With a
    // limit of 10 hours, one that appears 35999 seconds after the last fully looted titan is too
    // soon, and one after 36000 is not.
    const bool tooSoon = isRare ? hoursAsMember < rules.Alliance->RareTitanLootMinimumHoursInAlliance
                                : hunt.SpawnTime < note.LootedSpawnTime + rules.Alliance->TitanLootLimitHours * Hour;
    const int32_t tiers = static_cast<int32_t>(rules.Alliance->TitanLootTiers.size());
    // With enough tiers, 5 stars give 7 for an "A+" and 3 for a "D"; 1 star with a "D" would give
    // -1 and is raised to 1.
    const int32_t earned = std::clamp(titan.Stars + 2 - result->Contribution, 1, tiers);
    result->PlayerVisibleRewardTier = earned;
    // Half of 7 is 3, and half of 1 is kept at 1. The visible tier stays unhalved.
    result->RewardTier = result->Escaped() || tooSoon ? std::max(1, earned / 2) : earned;
    // Just a full loot is noted, so a halved one does not put off the next full one.
    if (!result->Escaped() && !tooSoon) {
        note.LootedSpawnTime = hunt.SpawnTime;
        _world.SetNote(player, note);
    }
    _world.Push(player, result);
}

}  // namespace morvik
