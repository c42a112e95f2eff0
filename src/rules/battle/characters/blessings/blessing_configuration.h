#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "rules/battle/kind_configuration.h"

namespace morvik {

class BattleConfiguration;
class BattleLogic;
class BlessingInstance;
class CharacterInstance;

MORVIK_ENUM(BlessingType, None = -1, AttackMultiplier, DefenseMultiplier, HpBonus, CriticalIncrement, HealingBonus,
            ManaGenerationMultiplier, HealOverTime, ManaOverTime, MinionOverTime)

struct BlessingArguments {
    CharacterInstance* Owner;
    int32_t Amount;
    BattleLogic* Battle;
    const BattleConfiguration& BattleConfig;
};

// A bonus that heroes take into a hex-map battle and keep to its end.
class BlessingConfiguration : public KindConfiguration<BlessingType, BlessingInstance, const BlessingArguments&> {
public:
    static constexpr int32_t BlessingTypes = 10;  // None included

    std::string Id;

    BlessingType Blessing() const { return Kind(); }

    // A blessing that is only described has neither owner nor battle.
    std::shared_ptr<BlessingInstance> CreateInstance(CharacterInstance* owner, int32_t amount, BattleLogic* battleLogic,
                                                     const BattleConfiguration& battleConfiguration) const {
        return MakeInstance({owner, amount, battleLogic, battleConfiguration});
    }

    POLYMORPHIC_MODEL(BlessingConfiguration)
};

}  // namespace morvik
