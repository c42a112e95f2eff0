#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/skills/talents/talent_skill_configuration.h"

namespace morvik {

class MinionConfiguration;
class StatusEffectConfiguration;

// A hero's talent. The character calls it at the point that belongs to its type; when it fires, it appends a highlight
// record and then what it did. The two resisting talents use this class as it is.
class TalentSkillInstance {
public:
    TalentSkillInstance(const TalentSkillConfiguration& configuration, const TalentSkillArguments& arguments)
        : Configuration(configuration),
          Owner(arguments.Owner),
          ActivationPerMil(arguments.ActivationPerMil),
          Random(arguments.Random) {}
    virtual ~TalentSkillInstance() = default;

    const TalentSkillConfiguration& Configuration;
    CharacterInstance* const Owner;
    const int32_t ActivationPerMil;
    IRandom* const Random;

    const std::string& Id() const { return Configuration.Id; }
    morvik::TalentSkillType TalentSkillType() const { return Configuration.TalentSkill(); }
    std::string ToString() const { return Id(); }

    // One draw, but none for a dead owner or without a chance.
    bool IsActive();
    SpecialAction HighlightTalentAction(BattleLogic& battleLogic, bool isMainTarget) const;

    // For the talents that resist, dodge or bypass: true when it fires.
    virtual bool ActivateIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects, bool isMainTarget);
    // Before and after a blow of the owner; the first answers the damage to use.
    virtual int32_t ModifyDamage(BattleLogic&, CharacterInstance&, int32_t damage, const SpecialActions&) {
        return damage;
    }
    virtual void OnDamageDone(BattleLogic&, CharacterInstance&, int32_t, const SpecialActions&) {}
    // At the end of a turn in which the owner was damaged.
    virtual void OnDamaged(BattleLogic&, const SpecialActions&) {}

    virtual std::string GetTextParameter(std::string_view name) const;

protected:
    bool Roll();
    // IsActive(), and the highlight when it is.
    bool Fires(BattleLogic& battleLogic, const SpecialActions& sideEffects, bool isMainTarget);
};

template <class ItsConfiguration>
class TalentSkillOf : public TalentSkillInstance {
public:
    TalentSkillOf(const ItsConfiguration& configuration, const TalentSkillArguments& arguments)
        : TalentSkillInstance(configuration, arguments) {}

    const ItsConfiguration& Config() const { return static_cast<const ItsConfiguration&>(Configuration); }
};

class StatusEffectTalentSkillInstance : public TalentSkillOf<StatusEffectTalentSkillConfiguration> {
public:
    StatusEffectTalentSkillInstance(const StatusEffectTalentSkillConfiguration& configuration,
                                    const TalentSkillArguments& arguments);
    std::string GetTextParameter(std::string_view name) const override;

protected:
    const StatusEffectConfiguration& _statusEffectConfig;
};

// ---- when the owner deals damage ----

class BleedTalentSkillInstance : public StatusEffectTalentSkillInstance {
public:
    using StatusEffectTalentSkillInstance::StatusEffectTalentSkillInstance;
    void OnDamageDone(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                      const SpecialActions& sideEffects) override;
};

class ManaDecrementOnDamageDoneTalentSkillInstance
    : public TalentSkillOf<ManaDecrementOnDamageDoneTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;
    void OnDamageDone(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                      const SpecialActions& sideEffects) override;
    std::string GetTextParameter(std::string_view name) const override;
};

class DamageIncrementPerTargetBuffTalentSkillInstance
    : public TalentSkillOf<DamageIncrementPerTargetBuffTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;
    int32_t ModifyDamage(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                         const SpecialActions& sideEffects) override;
    std::string GetTextParameter(std::string_view name) const override;
};

class RemoveBuffsOnDamageDoneTalentSkillInstance
    : public TalentSkillOf<RemoveBuffsOnDamageDoneTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;
    int32_t ModifyDamage(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                         const SpecialActions& sideEffects) override;
    std::string GetTextParameter(std::string_view name) const override;
};

// Its state is that of the owner's last attack.
class BypassDefensiveBuffsTalentSkillInstance : public TalentSkillOf<BypassDefensiveBuffsTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;

    bool Active = false;
    int32_t CurrentArmorPiercingBonusPerMil = 0;

    bool ActivateIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects, bool isMainTarget) override;
    // Always on the attack's first target; each further one gets a draw of its own, once.
    bool IsActiveOnTarget(const CharacterInstance& target);
    std::string GetTextParameter(std::string_view name) const override;

private:
    std::vector<std::pair<const CharacterInstance*, bool>> _targetsToActiveEffect;
};

// ---- when the owner is attacked ----

class DodgeSpecialDirectAttacksTalentSkillInstance
    : public TalentSkillOf<DodgeSpecialDirectAttacksTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;
    bool ActivateIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects, bool isMainTarget) override;
    std::string GetTextParameter(std::string_view name) const override;
};

class ResistDeathTalentSkillInstance : public TalentSkillOf<ResistDeathTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;

    bool ShouldRevive = false;

    // True when it arms a revival.
    bool OnLethalHit(const HitResult& hitResult, BattleLogic& battleLogic, const SpecialActions& sideEffects,
                     bool wasAliveBeforeHit);
    bool ReviveIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects);
    std::string GetTextParameter(std::string_view name) const override;
};

// ---- at the end of a turn in which the owner was damaged ----

class GetBuffWhenDamagedTalentSkillInstance : public StatusEffectTalentSkillInstance {
public:
    using StatusEffectTalentSkillInstance::StatusEffectTalentSkillInstance;
    void OnDamaged(BattleLogic& battleLogic, const SpecialActions& sideEffects) override;
};

class SummonMinionWhenDamagedTalentSkillInstance
    : public TalentSkillOf<SummonMinionWhenDamagedTalentSkillConfiguration> {
public:
    SummonMinionWhenDamagedTalentSkillInstance(const SummonMinionWhenDamagedTalentSkillConfiguration& configuration,
                                               const TalentSkillArguments& arguments);
    void OnDamaged(BattleLogic& battleLogic, const SpecialActions& sideEffects) override;
    std::string GetTextParameter(std::string_view name) const override;

private:
    const MinionConfiguration& _minionConfiguration;
    const BattleConfiguration& _battleConfiguration;
};

class GiveInstantBuffWhenDamagedTalentSkillInstance
    : public TalentSkillOf<GiveInstantBuffWhenDamagedTalentSkillConfiguration> {
public:
    using TalentSkillOf::TalentSkillOf;
    void OnDamaged(BattleLogic& battleLogic, const SpecialActions& sideEffects) override;
    std::string GetTextParameter(std::string_view name) const override;
};

}  // namespace morvik
