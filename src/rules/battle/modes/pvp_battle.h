#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "rules/battle/modes/mode_logic.h"
#include "rules/battle/modes/opponent_data.h"

namespace morvik {

// A raid, or the fight for an outpost.
class PvpBattleData : public BattleData {
public:
    morvik::OpponentData Opponent;
    std::optional<morvik::LevelId> LevelId;  // of an outpost

    morvik::BattleType BattleType() const override { return BattleType::PvP; }
    std::optional<morvik::LevelId> BattleLevelId() const override { return LevelId; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;
    const morvik::OpponentData* OpponentData() const override { return &Opponent; }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) override;

    POLYMORPHIC_MODEL(PvpBattleData, BattleData)
};

// The same fight with the tournament's rule as its level property. Only the record tells the two apart.
class PvpEventBattleData : public PvpBattleData {
public:
    morvik::BattleType BattleType() const override { return BattleType::PvpEvent; }

    POLYMORPHIC_MODEL(PvpEventBattleData, PvpBattleData)
};

// Its rewards and trophies are not granted by the finish: they come from the server as a raid result.
class PvpBattleResult : public BattleResult {
public:
    bool IsDuringCooldown = false;
    int32_t SeasonTrophies = 0;
    int32_t AttackerTeamPower = 0;
    morvik::OpponentData OpponentData;

    bool IsOutpost() const { return LevelId.has_value(); }
    BattleType TypeOfBattle() const override { return BattleType::PvP; }
};

// One wave of the opponent's heroes; no items, no revives.
class PvpBattleLogic : public ModeLogic {
public:
    using ModeLogic::ModeLogic;
    void Init(const PvpBattleData& data);

    // The tie-breaker: in a long battle every blow grows from turn to turn.
    int32_t CurrentDamageMultiplierPerMil() const override;
    BattleType TypeOfBattle() const override { return BattleType::PvP; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;

private:
    OpponentData _opponent;
    int32_t _attackerTeamPower = 0;
};

}  // namespace morvik
