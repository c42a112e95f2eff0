/*
 * Holds the settings of passive skills and builds an instance from them for an owner, with a chain
 * of classes that adds first status effects and then a number of turns.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/battle/kind_configuration.h"
#include "rules/battle/skills/special_types.h"

namespace morvik {

class BattleConfiguration;
class CharacterInstance;
class PassiveSkillInstance;

MORVIK_ENUM(PassiveSkillType, None, EffectOverTime)

// A rule that a character carries through the whole battle without casting it.
class PassiveSkillConfiguration : public KindConfiguration<PassiveSkillType, PassiveSkillInstance, CharacterInstance*,
                                                           const BattleConfiguration&, int32_t> {
public:
    std::string Id;

    // The return type needs its namespace because inside the class this method's name hides that
    // of the enum.
    morvik::PassiveSkillType PassiveSkillType() const { return Kind(); }

    // A skill that is only described has no owner.
    std::shared_ptr<PassiveSkillInstance> CreateInstance(const BattleConfiguration& battleConfig, int32_t attack,
                                                         CharacterInstance* owner) const {
        // The order changes here to that of the KindConfiguration parameters above: owner, battle
        // configuration, attack.
        return MakeInstance(owner, battleConfig, attack);
    }

    POLYMORPHIC_MODEL(PassiveSkillConfiguration)
};

class EffectPassiveSkillConfiguration : public PassiveSkillConfiguration {
public:
    // A missing list and an empty one are different states, so check that there is a value before
    // reading it.
    std::optional<std::vector<StatusEffectDefinition>> StatusEffects;

    POLYMORPHIC_MODEL(EffectPassiveSkillConfiguration, PassiveSkillConfiguration)
};

class EffectOverTimePassiveSkillConfiguration : public EffectPassiveSkillConfiguration {
public:
    int32_t TurnsBetweenEffects = 0;

    POLYMORPHIC_MODEL(EffectOverTimePassiveSkillConfiguration, EffectPassiveSkillConfiguration)
};

void AddPassiveSkillKinds();

}  // namespace morvik
