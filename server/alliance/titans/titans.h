#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/common/rules_clock.h"
#include "rules/social/alliance/titan_state.h"
#include "server/alliance/alliances.h"

namespace morvik {

class ServerTables;
class StartTitanBattleOperation;
class TitanBattleResult;

// A battle against the titan that has begun and not ended.
class TitanAttack {
public:
    std::string PlayerId;
    int64_t StartTime = 0;

    // Of one that was open when the hunt ended: what has counted, and whether the player's loot waits for the rest.
    int32_t HealthDamage = 0;
    int32_t ArmorDamage = 0;
    bool AwaitsLoot = false;

    MODEL(TitanAttack)
};

// An alliance's titan, which stays after its hunt until the next one comes, and nobody fights with it any more.
class TitanHunt {
public:
    int32_t AllianceId = 0;
    int32_t Number = 0;  // of the alliance's titans, from 1
    TitanState Titan;    // without what is one member's view: PlayerDamage and TopPlayers
    int64_t SpawnTime = 0;
    int64_t KilledAt = 0;
    int64_t NextHitTime = 0;  // of a made-up member
    int32_t MadeUpHits = 0;
    int32_t MostArmorDamage = 0;            // that any member may have been shown
    std::vector<DamageByPlayerId> Ranking;  // of all who have fought, the most damage first
    std::vector<TitanAttack> Attacks;
    std::vector<TitanAttack> LateAttacks;  // that were open at its end

    bool IsOn(int64_t now) const { return Titan.IsHunted(now); }
    int64_t EndTime() const { return KilledAt != 0 ? KilledAt : Titan.EscapeTime; }
    int32_t DamageOf(const std::string& playerId) const;
    std::vector<DamageByPlayerId> TopPlayers() const;

    MODEL(TitanHunt)
};

// The titans of all alliances that have a real member. A killed one is followed by a stronger, an escaped one by a
// weaker. Make one for the request, tick or command at hand.
class Titans {
public:
    static constexpr int64_t SecondsOnTheWay = 30;  // that an attack may take to come here

    explicit Titans(World& world);

    TitanHunt* Of(int32_t allianceId) const;  // the latest
    void Describe(const AllianceRecord& alliance, ServerPlayer& viewer, AllianceData& data) const;

    // ---- a real player's battle ----

    // None for a stranger, for another titan or one that is gone, and for damage that the titan never had.
    std::shared_ptr<const TitanState> TargetOf(const ServerPlayer& player,
                                               const StartTitanBattleOperation& start) const;
    void BeginAttack(ServerPlayer& player);
    void FinishAttack(ServerPlayer& player, const TitanBattleResult& result);
    void ForgetAttack(ServerPlayer& player);  // its result will not count
    // Of his fight that is open nothing counts, unless the hunt has ended and only waits for it.
    void Leave(int32_t allianceId, const ServerPlayer& player);
    // What he has done without a line comes next: he gets his loot, of which he has not heard, for the whole.
    void AwaitLateBlows(ServerPlayer& player);

    // ---- the hunt's course; but for Tick() these tell nobody of the new data ----

    void Tick();
    // After the last one. Without stars or an enemy, those whose turn it is.
    TitanHunt& Spawn(AllianceRecord& alliance, int32_t stars = 0, std::string enemyId = "");
    bool LetMadeUpMemberHit(AllianceRecord& alliance, TitanHunt& hunt);  // false when there is none
    void Settle(AllianceRecord& alliance, TitanHunt& hunt);              // score, feed and loot
    void Disband(int32_t allianceId);  // the titan is gone with its hunters, who are paid

private:
    void TendOldHunts();
    bool IsFoughtBy(const TitanHunt& hunt, ServerPlayer& player) const;
    bool Advance(AllianceRecord& alliance);  // whether anything has changed
    bool MayAttack(const ServerPlayer& player, const TitanHunt& hunt) const;
    bool IsReadyToSettle(const TitanHunt& hunt) const;
    bool MayComeBack(const TitanAttack& attack) const;
    void CountOpenAttacks(TitanHunt& hunt);
    void CountLateBlows(TitanHunt& hunt, ServerPlayer& player, const TitanBattleResult& all);
    void CloseLateAttack(TitanHunt& hunt, ServerPlayer& player);
    std::vector<ServerPlayer*> MadeUpMembersOf(const AllianceRecord& alliance) const;
    void Hit(TitanHunt& hunt, ServerPlayer& player, int32_t health, int32_t armor);
    void PayHunters(const TitanHunt& hunt);  // also those who have left the alliance since
    void PayLoot(const TitanHunt& hunt, ServerPlayer& player);

    World& _world;
    Alliances _alliances;
    RulesClock _clock;
    class TitanDirectory& _directory;
};

void AddTitanAnswers(ServerTables& tables);

}  // namespace morvik
