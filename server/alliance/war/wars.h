#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/rules_clock.h"
#include "server/alliance/alliances.h"
#include "server/alliance/war_controller.h"

namespace morvik {

class AllianceWarBattleData;
class ServerTables;

// The attack that a made-up player is making; a war has one at a time.
class WarSortie {
public:
    std::string AttackerId;
    std::string DefenderId;
    std::vector<TeamMemberDefinition> Team;

    MODEL(WarSortie)
};

// What an attack had done when it took too long. Its player may still end it.
class LateAttack {
public:
    int64_t BattleStart = 0;
    std::vector<int32_t> DamageToEnemies;

    MODEL(LateAttack)
};

// One war, from its matching until its result has been shown long enough.
class WarRecord {
public:
    std::shared_ptr<AllianceWarPersistedState> State;
    AllianceSummary Alliance1, Alliance2;
    std::optional<WarSortie> Sortie;
    int64_t NextSortieStepTime = 0;
    std::vector<std::string> CouldPrepare;                   // real players who were here in time to set a defense
    IndexedDictionary<std::string, LateAttack> LateAttacks;  // by attacker, the latest

    std::shared_ptr<class WarHost> Host;  // not stored

    bool Involves(int32_t allianceId) const { return allianceId == Alliance1.Id || allianceId == Alliance2.Id; }

    MODEL(WarRecord)
};

// The wars of a world. An alliance with a real member is matched when its rest is over; those of made-up players fight
// when they are drawn as the enemy. Like Alliances, make one for the request, tick or command at hand: for as long, the
// rules read the world's clock.
class Wars {
public:
    static constexpr int64_t FirstWaitSeconds = 600;  // of an alliance that has not fought yet
    // Most of the time between two wars, so that whoever looks in once a day soon comes upon it.
    static constexpr int64_t PreparationSeconds = 12 * 3600 + 1800;
    static constexpr int64_t BattleSeconds = 86'400;
    static constexpr int64_t ResultShownSeconds = 2 * 3600;
    static constexpr int64_t RestSeconds = 3 * 3600 + 1800;  // from the end of a war to the next matching
    static constexpr int32_t MissesBeforeOptOut = 3;

    explicit Wars(World& world);

    WarRecord* Of(int32_t allianceId) const;
    WarRecord* Of(const ServerPlayer& player) const;  // of his alliance: he may only be watching
    WarRecord* WithAttackOf(const ServerPlayer& player) const;
    AllianceWarController& ControllerOf(WarRecord& war);
    int64_t NextMatchTime(const ServerPlayer& player) const;  // 0 when none is planned

    void Tick();  // also makes up for all that was due while the server was off
    void Advance(WarRecord& war);
    // None when no enemy is free. Without an id the rule is drawn.
    WarRecord* Match(const AllianceRecord& alliance, const std::string& ruleId = "");
    void Dissolve(WarRecord& war);

    void Connect(ServerPlayer& player);  // sends him the war of his alliance, or that there is none and when one is due
    void ConnectAll(const WarRecord& war);
    // Takes over who has come, and who has another look or another defense.
    void RefreshPlayers(WarRecord& war);
    // Into the running war, when he was ready for it before its start and the line has kept that back.
    void AdmitLate(WarRecord& war, ServerPlayer& player, int64_t readySince);
    void FinishAttack(const ServerPlayer& player, const AllianceWarBattleData& battle, AllianceWarBattleResult result);

    // ---- made-up attackers (sorties.cpp) ----

    // Of that alliance, or of either. False when nobody can attack, or somebody is at it.
    bool BeginSortie(WarRecord& war, std::optional<int32_t> allianceId = {});
    void StepSortie(WarRecord& war);  // reserved, fought, settled

private:
    bool TakesPart(ServerPlayer& player) const;
    bool CanFight(const AllianceRecord& alliance) const;
    bool HasRealMember(const AllianceRecord& alliance) const;
    int64_t StrengthOf(const AllianceRecord& alliance) const;
    const AllianceRecord* FindEnemy(const AllianceRecord& alliance);
    void NoteEnemy(const AllianceRecord& alliance, int32_t enemyId);
    void MatchIfDue(const AllianceRecord& alliance);
    AllianceWarTeamData DefenseOf(ServerPlayer& player) const;
    AllianceWarPlayer WarPlayerOf(const AllianceRecord& alliance, ServerPlayer& player) const;
    void CountLateAttacks(WarRecord& war);
    // Leaves in the result what has not been counted. None when nothing more counts.
    WarRecord* ReopenLateAttack(const ServerPlayer& player, const AllianceWarBattleData& battle,
                                AllianceWarBattleResult& result);
    void Settle(const WarRecord& war);

    int64_t PauseBetweenSorties(const WarRecord& war) const;
    void FightSortie(WarRecord& war, const WarSortie& sortie);

    World& _world;
    RulesClock _clock;
    Alliances _alliances;
    class WarDirectory& _directory;
};

// Gives every member his share of the chest, and begins the next.
void CompleteWarChest(World& world, AllianceRecord& alliance);

void AddWarAnswers(ServerTables& tables);
void AddWarCommands(ServerTables& tables);

}  // namespace morvik
