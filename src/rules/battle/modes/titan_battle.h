#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "rules/battle/modes/mode_logic.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/model/items/item_data.h"

namespace morvik {

class BattleConfiguration;
class EnemyConfiguration;
class TitanState;

// What fights as a titan. The first one stands in for one that has left the configuration since it appeared.
const std::shared_ptr<EnemyConfiguration>& TitanOf(std::string_view id, const BattleConfiguration& battle);

class TitanBattleData : public BattleData {
public:
    BattleItems Items;
    std::string TitanEnemyConfigId;
    int32_t TitanStars = 0;
    int32_t TitanLevel = 0;
    int32_t TitanMaxHealth = 0;
    int32_t TitanMaxArmor = 0;
    int32_t TitanHealthDamageReceived = 0;  // before this battle
    int32_t TitanArmorDamageReceived = 0;

    void SetTitan(const TitanState& titan);  // all but its damage

    morvik::BattleType BattleType() const override { return BattleType::Titan; }
    std::optional<LevelId> BattleLevelId() const override { return {}; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;
    std::optional<std::string> TitanId() const override { return _titanId; }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) override;

    std::string _titanId;

    POLYMORPHIC_MODEL(TitanBattleData, BattleData)
};

// The titan alone, as the alliance has left it. It has no end of its own while both sides live: the clock ends it.
class TitanBattleLogic : public ModeLogic {
public:
    using ModeLogic::ModeLogic;
    void Init(const TitanBattleData& data);

    BattleType TypeOfBattle() const override { return BattleType::Titan; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;

private:
    std::string _titanId;
    int32_t _titanStartingHealth = 0;
    int32_t _titanStartingArmor = 0;
};

}  // namespace morvik
