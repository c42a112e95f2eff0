/*
 * Holds the configured numbers and ids of the hero talents and turns a configuration into a live
 * talent for one hero. CreateInstance packs owner, battle configuration, chance and generator into
 * TalentSkillArguments, and the instance built from them reads its numbers back from here through
 * a reference. A configuration must therefore outlive its instances. Values named PerMil are
 * thousandths, so 250 stands for a quarter.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/kind_configuration.h"
#include "rules/battle/skills/special_types.h"

namespace morvik {

class BattleConfiguration;
class CharacterInstance;
class IRandom;
class TalentSkillInstance;

MORVIK_ENUM(TalentSkillType, Bleed, ResistDeath, DamageIncrementPerTargetBuff, ResistDebuffsAndManaDrain,
            DodgeSpecialDirectAttacks, GetBuffWhenDamaged, ResistDebuffs, BypassDefensiveBuffs,
            ManaDecrementOnDamageDone, SummonMinionWhenDamaged, GiveInstantBuffWhenDamaged, RemoveBuffsOnDamageDone)

struct TalentSkillArguments {
    CharacterInstance* Owner;
    // Some instances keep references to entries looked up here, and the summoning talent keeps the
    // whole object by reference, so it must outlive them.
    const BattleConfiguration& BattleConfig;
    int32_t ActivationPerMil;
    IRandom* Random;
};

// The chance-based reaction that a hero class gives its heroes. The two resisting talents use this class as it is.
class TalentSkillConfiguration
    : public KindConfiguration<TalentSkillType, TalentSkillInstance, const TalentSkillArguments&> {
public:
    std::string Id;

    TalentSkillType TalentSkill() const { return Kind(); }

    // A talent that is only described has neither owner nor generator.
    std::shared_ptr<TalentSkillInstance> CreateInstance(CharacterInstance* owner,
                                                        const BattleConfiguration& battleConfig,
                                                        int32_t activationPerMil, IRandom* random) const {
        // The braces fill TalentSkillArguments by position, so this list must follow the order of
        // its members.
        return MakeInstance({owner, battleConfig, activationPerMil, random});
    }

    POLYMORPHIC_MODEL(TalentSkillConfiguration)
};

// The talents that give a status effect.
class StatusEffectTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // Looked up in the battle configuration's StatusEffects while the instance is built, not when
    // the talent fires.
    std::string StatusEffectId;
    int32_t StatusEffectTurns = 0;

    POLYMORPHIC_MODEL(StatusEffectTalentSkillConfiguration, TalentSkillConfiguration)
};

class ResistDeathTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // Handed to Revive() unchanged and shown as a plain number, not per mil.
    int32_t HealthRecovery = 0;

    POLYMORPHIC_MODEL(ResistDeathTalentSkillConfiguration, TalentSkillConfiguration)
};

class DamageIncrementPerTargetBuffTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // Added once for each buff on the target: at 100, three buffs raise 200 damage to 260.
    int32_t DamageIncrementPerBuffPerMil = 0;

    POLYMORPHIC_MODEL(DamageIncrementPerTargetBuffTalentSkillConfiguration, TalentSkillConfiguration)
};

class DodgeSpecialDirectAttacksTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // A share of the owner's MaxMana: at 200, an owner with MaxMana 150 gains 30.
    int32_t ManaBonusPerMil = 0;

    POLYMORPHIC_MODEL(DodgeSpecialDirectAttacksTalentSkillConfiguration, TalentSkillConfiguration)
};

class BypassDefensiveBuffsTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // In force only for an attack on which the talent fired; otherwise the instance holds 0.
    int32_t ArmorPiercingBonusPerMil = 0;

    POLYMORPHIC_MODEL(BypassDefensiveBuffsTalentSkillConfiguration, TalentSkillConfiguration)
};

class ManaDecrementOnDamageDoneTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // Configured as a positive number; the instance turns the sign when it takes this share of the
    // target's MaxMana.
    int32_t ManaReductionPerMil = 0;

    POLYMORPHIC_MODEL(ManaDecrementOnDamageDoneTalentSkillConfiguration, TalentSkillConfiguration)
};

class SummonMinionWhenDamagedTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    std::string MinionId;

    POLYMORPHIC_MODEL(SummonMinionWhenDamagedTalentSkillConfiguration, TalentSkillConfiguration)
};

class GiveInstantBuffWhenDamagedTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    // Zero leaves the healing out and appends no record for it; the armour multiplier works the
    // same way.
    int32_t HealthPointsMultiplierPerMil = 0;
    int32_t ArmorPointsMultiplierPerMil = 0;
    TargetType Target = TargetType::All;

    POLYMORPHIC_MODEL(GiveInstantBuffWhenDamagedTalentSkillConfiguration, TalentSkillConfiguration)
};

class RemoveBuffsOnDamageDoneTalentSkillConfiguration : public TalentSkillConfiguration {
public:
    BuffRemovalType BuffRemoval = BuffRemovalType::None;
    // Counts only against a target that has at least one buff.
    int32_t BaseDamagePercentagePerMil = 0;
    // Per mil as well: added to the base share once for each buff counted before the removal.
    int32_t DamageMultiplierPerBuffRemoved = 0;

    POLYMORPHIC_MODEL(RemoveBuffsOnDamageDoneTalentSkillConfiguration, TalentSkillConfiguration)
};

void AddTalentSkillKinds();

}  // namespace morvik
