/*
 * Declares passive skills in three layers: the base holds owner, attack and configuration and
 * answers for texts, the middle one gives status effects, and the last decides by a turn counter
 * when they are given. That counter is the only state that changes after construction. Callers
 * drive the last layer through its update method, which reaches the middle layer when an effect is
 * due.
 */
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/skills/passives/passive_skill_configuration.h"

namespace morvik {

class StatusEffectConfiguration;

class PassiveSkillInstance {
public:
    // Both configurations are kept by reference and the owner as a bare pointer, so they must
    // outlive the skill; it frees none of them.
    PassiveSkillInstance(const PassiveSkillConfiguration& config, CharacterInstance* owner,
                         const BattleConfiguration& battleConfig, int32_t attack)
        : Attack(attack), Owner(owner), BattleConfig(battleConfig), _config(config) {}
    virtual ~PassiveSkillInstance() = default;

    const int32_t Attack;            // the owner's, when the skill was made
    CharacterInstance* const Owner;  // none in descriptions
    const BattleConfiguration& BattleConfig;

    const std::string& Id() const { return _config.Id; }
    // The method has the same name as the enum and hides it inside the class, hence the qualified
    // return type.
    morvik::PassiveSkillType PassiveSkillType() const { return _config.PassiveSkillType(); }

    virtual std::string GetLanguageKeySuffix(bool titleKey) const;
    virtual std::string GetTextParameter(std::string_view name) const;
    // The status effect's value of that name, or else the skill's own.
    std::string GetStatusEffectTextParameter(std::string_view name,
                                             const StatusEffectConfiguration& statusEffectConfig) const;

protected:
    const PassiveSkillConfiguration& _config;
};

// A skill that gives status effects.
class EffectPassiveSkillInstance : public PassiveSkillInstance {
public:
    EffectPassiveSkillInstance(const EffectPassiveSkillConfiguration& config, CharacterInstance* owner,
                               const BattleConfiguration& battleConfig, int32_t attack)
        : PassiveSkillInstance(config, owner, battleConfig, attack) {}

    std::span<const StatusEffectDefinition> StatusEffects() const;
    bool HasStatusEffects() const { return !StatusEffects().empty(); }

    void ApplyDirectEffectAndAddStatusEffects(BattleLogic& battleLogic, const SpecialActions& specialActions) const;
    void AddStatusEffectsIfNeeded(BattleLogic& battleLogic, const SpecialActions& specialActions) const;
    std::string GetLanguageKeySuffix(bool titleKey) const override;
};

// With two turns between its effects it fires on the third turn, the sixth, and so on.
class EffectOverTimePassiveSkillInstance : public EffectPassiveSkillInstance {
public:
    EffectOverTimePassiveSkillInstance(const EffectOverTimePassiveSkillConfiguration& config, CharacterInstance* owner,
                                       const BattleConfiguration& battleConfig, int32_t attack)
        : EffectPassiveSkillInstance(config, owner, battleConfig, attack),
          TurnsBetweenEffects(config.TurnsBetweenEffects) {}

    const int32_t TurnsBetweenEffects;

    // Not const, as each call moves the counter on. It should be called once per turn, or the
    // numbers in the texts no longer mean turns.
    void UpdateTurnsAndApplyEffectIfNeeded(BattleLogic& battleLogic, const SpecialActions& specialActions);
    std::string GetTextParameter(std::string_view name) const override;

private:
    // Calls since the last effect, from 0 to TurnsBetweenEffects; the call that finds it at the
    // upper end sets it back to 0.
    int32_t _turns = 0;
};

}  // namespace morvik
