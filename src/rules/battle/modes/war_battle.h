#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/modes/mode_logic.h"
#include "rules/battle/modes/war_team.h"
#include "rules/social/alliance/war_rule_configuration.h"

namespace morvik {

class AllianceConfiguration;

// The rule by which a war goes on. Another stands in for one that has left the configuration since it began; without
// any the defenders have no support.
const WarRuleConfiguration& WarRuleOf(std::string_view id, const AllianceConfiguration& alliance);

class AllianceWarBattleData : public BattleData {
public:
    AllianceWarTeamData OpponentTeamData;
    std::string OpponentId;
    std::string WarConfigId;
    int64_t AllianceWarBattleStartTime = 0;  // the server's own

    morvik::BattleType BattleType() const override { return BattleType::AllianceWar; }
    std::optional<LevelId> BattleLevelId() const override { return {}; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) override;

    POLYMORPHIC_MODEL(AllianceWarBattleData, BattleData)
};

class AllianceWarBattleResult : public BattleResult {
public:
    std::vector<int32_t> DamageToEnemies;  // for each slot of the defender, the empty ones too
    int32_t RevengeHealthPoints = 0;       // that the revenge attacks have taken or given
    int32_t TotalDamageReceived = 0;
    double InitialEnemyHealthFraction = 0;

    int32_t TotalDamageDone() const;
    BattleType TypeOfBattle() const override { return BattleType::AllianceWar; }

    POLYMORPHIC_MODEL(AllianceWarBattleResult, BattleResult)
};

// The defenders begin with the health that earlier attacks have left them. A revenge attack charges in each of their
// turns, the faster the more of them are dead.
class AllianceWarBattleLogic : public ModeLogic {
public:
    static constexpr int32_t MaxRevengeAttackMana = 1000;

    using ModeLogic::ModeLogic;
    void Init(const AllianceWarBattleData& data, const WarRuleConfiguration& warRules);

    BattleType TypeOfBattle() const override { return BattleType::AllianceWar; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;

    const WarRuleConfiguration& WarRules() const { return _warRules; }
    WarEnemySupportType EnemySupportType() const { return _warRules.EnemySupportType; }
    int32_t CurrentRevengeAttackMana() const { return _currentRevengeAttackMana; }

private:
    void OnEnemyTurnStarts() override;
    void ChargeRevengeAttack();
    void ShootArrows(const SpecialActions& records);
    void HealDefenders(const SpecialActions& records);
    void BoostDefenders(const SpecialActions& records);

    AllianceWarTeamData _opponentTeamData;
    WarRuleConfiguration _warRules;
    int32_t _numRevengeAttacks = 0;
    int32_t _revengeHealthPoints = 0;
    int32_t _currentRevengeAttackMana = 0;
};

}  // namespace morvik
