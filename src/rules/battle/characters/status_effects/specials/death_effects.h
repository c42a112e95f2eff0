/*
 * Declares the classes for rising after death and for a mark that drains a weakened target. The
 * revive instance is a small state machine over _willRevive, _revivalAlreadyEvaluated and
 * TurnsToRevive: a draw at the lethal hit, then a judgement, then perhaps a wait. The mark keeps
 * one amount of damage per turn, which has to be set before ApplyEffect can do any harm.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

class AlternativeFormConfiguration;
class IRandom;

// Its bearer may rise again, once, as himself or in another form. He waits for it as a ghost.
class ReviveOnDeathStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ReviveChancePerMil = 0;
    int32_t ReviveChancePerLevelPerMil = 0;
    // Adjusted for level with ReviveChancePerLevelPerMil, which bosses share with everybody else.
    int32_t BossReviveChancePerMil = 0;
    int32_t HealthReturnedPerMil = 0;
    int32_t HealthReturnedPerLevelPerMil = 0;
    int32_t BossHealthReturnedPerMil = 0;
    // Copied into TurnsToRevive at the lethal hit and counted down there, so the configured value
    // stays as it is.
    int32_t TurnsDelay = 0;
    std::optional<std::string> AlternativeFormIdAfterDeath;
    // Read only when the bearer takes the alternative form. If absent, the form arrives without
    // extra effects from here.
    std::optional<std::vector<StatusEffectDefinition>> AlternativeFormStatusEffects;

    // An absent id and an empty one mean the same: the bearer returns as himself, with a share of
    // his health.
    bool HasAlternativeForm() const { return AlternativeFormIdAfterDeath && !AlternativeFormIdAfterDeath->empty(); }

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(ReviveOnDeathStatusConfiguration, StatusEffectConfiguration)
};

class ReviveOnDeathStatusInstance : public StatusEffectOf<ReviveOnDeathStatusConfiguration> {
public:
    int32_t ReviveChancePerMil() const {
        return AtLevel(Config().ReviveChancePerMil, Config().ReviveChancePerLevelPerMil);
    }
    int32_t BossReviveChancePerMil() const {
        return AtLevel(Config().BossReviveChancePerMil, Config().ReviveChancePerLevelPerMil);
    }
    int32_t HealthReturnedPerMil() const {
        return AtLevel(Config().HealthReturnedPerMil, Config().HealthReturnedPerLevelPerMil);
    }
    // _willRevive stays true after the revival, so the second half is what ends the promise. With
    // a delay of 2 this holds through the first ReviveIfNeeded call, which leaves 1 turn, and
    // turns false at the second, which leaves 0.
    bool WillRevive() const { return _willRevive && (!_revivalAlreadyEvaluated || TurnsToRevive > 0); }

    ReviveOnDeathStatusInstance(const ReviveOnDeathStatusConfiguration& configuration,
                                const StatusEffectArguments& arguments);

    // A value above 0 does not prove that he will rise, since SetWillRevive fills it after a
    // failed draw too. WillRevive gives the full answer.
    int32_t TurnsToRevive = 0;

    // At the lethal hit.
    void SetWillRevive(const CharacterInstance& character, IRandom& random);
    // After each turn of the other side; true when he has risen.
    bool ReviveIfNeeded(CharacterInstance& character, BattleLogic& battleLogic, const SpecialActions& sideEffects);
    void CancelRevive();
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    void TakeAlternativeForm(CharacterInstance& character, BattleLogic& battleLogic,
                             const SpecialActions& sideEffects) const;

    const AlternativeFormConfiguration* _alternativeFormConfiguration = nullptr;  // only descriptions know it
    // Set by the first ReviveIfNeeded call that finds the bearer dead, and never cleared again.
    bool _revivalAlreadyEvaluated = false;
    bool _willRevive = false;
};

// Lands only on a weakened target, and takes a share of his maximum health over its turns.
class DeathMarkStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t TargetHealthThresholdPerMil = 0;
    int32_t TargetHealthThresholdPerLevelPerMil = 0;
    int32_t MaxHealthDamagePerMil = 0;
    int32_t MaxHealthDamagePerLevelPerMil = 0;
    // Limits the damage of all turns together; at 0 the mark deals none.
    int32_t MaxDamage = 0;

    POLYMORPHIC_MODEL(DeathMarkStatusConfiguration, StatusEffectConfiguration)
};

class DeathMarkStatusInstance : public StatusEffectOf<DeathMarkStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t TargetHealthThresholdPerMil() const {
        return AtLevel(Config().TargetHealthThresholdPerMil, Config().TargetHealthThresholdPerLevelPerMil);
    }
    int32_t MaxHealthDamagePerMil() const {
        return AtLevel(Config().MaxHealthDamagePerMil, Config().MaxHealthDamagePerLevelPerMil);
    }
    // True when the mark lands.
    bool ActivateIfNeeded(const CharacterInstance& targetForHealthCheck,
                          const CharacterInstance& targetForHealthPercent);
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;
    void OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect) override;
    void SetupInternalValues(const StatusEffectInstance& other) override;
    std::string GetTextParameter(std::string_view name) const override;
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    void SizeDamageFor(const CharacterInstance& character);

    // Stays 0 until the mark is sized or takes over another's amount. ApplyEffect does not
    // recompute it, so a later change in the bearer's maximum health has no influence.
    int32_t _damagePerTurn = 0;
};

void AddDeathEffectKinds();

}  // namespace morvik
