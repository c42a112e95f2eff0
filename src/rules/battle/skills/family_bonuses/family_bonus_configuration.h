#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "rules/battle/kind_configuration.h"

namespace morvik {

class BattleConfiguration;
class FamilyBonusInstance;

MORVIK_ENUM(FamilyBonusType, AttackMultiplier, DefenseMultiplier, ManaGenerationMultiplier,
            SpecialSupportChanceModifier, HealAndArmorReap, SpecialStatusEffects, DebuffReturn, IncreasedHealing,
            AlternatingBuff, ArmorOnBattleStart)

struct FamilyBonusArguments {
    const std::string& Family;
    const BattleConfiguration& BattleConfig;
    int32_t FamilyMembers;
};

// A bonus that grows with the number of different members of a family on one side.
class FamilyBonusConfiguration
    : public KindConfiguration<FamilyBonusType, FamilyBonusInstance, const FamilyBonusArguments&> {
public:
    std::string Id;
    int32_t IncrementFor2Members = 0;  // each adds to those before it
    int32_t IncrementFor3Members = 0;
    int32_t IncrementFor4Members = 0;
    int32_t IncrementFor5Members = 0;
    bool NoMinimumMemberCount = false;  // it works with a single member

    FamilyBonusType BonusType() const { return Kind(); }

    std::shared_ptr<FamilyBonusInstance> CreateInstance(const std::string& family,
                                                        const BattleConfiguration& battleConfig,
                                                        int32_t familyMembers) const {
        return MakeInstance({family, battleConfig, familyMembers});
    }

    POLYMORPHIC_MODEL(FamilyBonusConfiguration)
};

}  // namespace morvik
