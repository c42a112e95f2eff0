/*
 * The outcome of one titan battle, whose damage covers this battle alone and stays at zero when
 * the result comes from fleeing.
 */
#pragma once

#include <cstdint>
#include <string>

#include "rules/battle/modes/battle_result.h"

namespace morvik {

class TitanBattleResult : public BattleResult {
public:
    std::string TitanId;
    bool TitanEscaped = false;
    int32_t HealthDamageDone = 0;
    int32_t ArmorDamageDone = 0;

    int32_t TotalDamage() const { return HealthDamageDone + ArmorDamageDone; }
    BattleType TypeOfBattle() const override { return BattleType::Titan; }
};

}  // namespace morvik
