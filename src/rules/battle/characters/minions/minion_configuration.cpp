/*
 * Ties the minion configurations to their serialized members, registers which classes stand behind
 * each kind, and answers the named values used in descriptions. AddMinionKinds has to run before a
 * configuration or instance is made by its tag. A minion refers to its effects by id only;
 * GetEffectConfigs looks them up in the battle configuration. GetParameterFormat answers the
 * minion's own values first and then asks its effects in order, where an empty DescribedValue
 * means that the name is not known there.
 */
#include "rules/battle/characters/minions/minion_configuration.h"

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

// The members that the effect kinds have in common; the lists below add only what is special to
// one kind.
MODEL_MEMBERS(MinionEffectConfiguration) = {TYPE_TAG(EffectType), MEMBER(Id), MEMBER(EffectTrigger, Optional),
                                            MEMBER(SideAffected, Optional), MEMBER(TurnsDuration, Optional)};
MODEL_MEMBERS(DamageMinionEffectConfiguration) = {
    MEMBER(AttackPerMil),
    MEMBER(AttackIncrementPerLevelPerMil, Optional),
    MEMBER(BossAttackPerMil, Optional),
    MEMBER(AbsorbDamagePerMil, Optional),
    MEMBER(AbsorbDamagePerLevelPerMil, Optional),
    MEMBER(AbsorbTargetType, Optional),
    MEMBER(DistributeAbsorbedDamage, Optional),
};
// Adds to the damage members, since this configuration derives from the damage one.
MODEL_MEMBERS(DelayedDamageMinionEffectConfiguration) = {MEMBER(KillMinion)};
MODEL_MEMBERS(HealMinionEffectConfiguration) = {MEMBER(HealPerMil), MEMBER(HealIncrementPerLevelPerMil, Optional),
                                                MEMBER(BossHealPerMil, Optional)};
MODEL_MEMBERS(AddManaMinionEffectConfiguration) = {
    MEMBER(AddManaPerMil), MEMBER(AddManaIncrementPerLevelPerMil, Optional), MEMBER(BossAddManaPerMil, Optional)};
MODEL_MEMBERS(AddStatusEffectsMinionEffectConfiguration) = {MEMBER(StatusEffects, Optional)};
MODEL_MEMBERS(ArmorMinionEffectConfiguration) = {MEMBER(ArmorPoints), MEMBER(ArmorPointsPerLevel)};
MODEL_MEMBERS(MinionEffectDefinition) = {MEMBER(Id)};
MODEL_MEMBERS(MinionConfiguration) = {
    TYPE_TAG(MinionType),
    MEMBER(Id),
    MEMBER(HealthPercentPerMil),
    MEMBER(HealthPercentIncrementPerLevelPerMil, Optional),
    MEMBER(BossHealthPercentPerMil, Optional),
    MEMBER(MaxHealthCap, Optional),
    MEMBER(ResistSpecialSkillManaDrain, Optional),
    MEMBER(PassiveHealStealMultiplierPerMil, Optional),
    MEMBER(Effects, Optional),
};

// Pairs each tag with a configuration class and an instance class. A new enum value needs an entry
// here as well.
void AddMinionKinds() {
    AddKind<MinionConfiguration, MinionInstance>(MinionType::Ally);
    AddKind<MinionConfiguration, MinionInstance>(MinionType::Fiends);

    using enum MinionEffectType;
    // These three tags share the damage classes, so a Taunt or None effect also has attack and
    // absorb values and is found by a search for damage effects.
    for (const MinionEffectType tag : {Damage, None, Taunt}) {
        MinionEffectConfiguration::Add<DamageMinionEffectConfiguration, DamageMinionEffectInstance>(tag, Damage);
    }
    AddKind<HealMinionEffectConfiguration, HealMinionEffectInstance>(Heal);
    AddKind<AddManaMinionEffectConfiguration, AddManaMinionEffectInstance>(AddMana);
    AddKind<AddStatusEffectsMinionEffectConfiguration, AddStatusEffectsMinionEffectInstance>(AddStatusEffects);
    AddKind<ArmorMinionEffectConfiguration, ArmorMinionEffectInstance>(Armor);
    AddKind<DelayedDamageMinionEffectConfiguration, DelayedDamageMinionEffectInstance>(DelayedDamage);
}

DescribedValue MinionEffectConfiguration::GetTextParameter(std::string_view name, int32_t, bool) const {
    // TurnsDuration is a count of turns, hence an integer and not a percentage.
    return name == "minionturns" ? DescribedValue::Integer(TurnsDuration) : DescribedValue();
}

DescribedValue DamageMinionEffectConfiguration::GetTextParameter(std::string_view name, int32_t specialLevel,
                                                                 bool isBoss) const {
    // For a boss this is the fixed boss value, and the level plays no part.
    if (name == "minionattack") return DescribedValue::Percent(AttackPerMilAt(specialLevel, isBoss));
    // Absorption has no boss value, so isBoss is left out here.
    if (name == "lifesteal") return DescribedValue::Percent(AbsorbPerMilAt(specialLevel));
    // Names that are not about damage go on to the base class, which knows the waiting turns.
    return MinionEffectConfiguration::GetTextParameter(name, specialLevel, isBoss);
}

DescribedValue HealMinionEffectConfiguration::GetTextParameter(std::string_view name, int32_t specialLevel,
                                                               bool isBoss) const {
    // With HealPerMil 200, an increment of 20 and level 3 this shows 260 per mil; for a boss it
    // shows BossHealPerMil alone.
    return name == "minionheal" ? DescribedValue::Percent(HealPerMilAt(specialLevel, isBoss)) : DescribedValue();
}

DescribedValue AddManaMinionEffectConfiguration::GetTextParameter(std::string_view name, int32_t specialLevel,
                                                                  bool isBoss) const {
    return name == "minionaddmana" ? DescribedValue::Percent(ManaPerMilAt(specialLevel, isBoss)) : DescribedValue();
}

DescribedValue ArmorMinionEffectConfiguration::GetTextParameter(std::string_view name, int32_t specialLevel,
                                                                bool) const {
    // Armour is given in points and not as a share of something, so it is no percentage.
    return name == "minionarmor" ? DescribedValue::Integer(ArmorPointsAt(specialLevel)) : DescribedValue();
}

std::vector<const MinionEffectConfiguration*> MinionConfiguration::GetEffectConfigs(
    const BattleConfiguration& battleConfig) const {
    std::vector<const MinionEffectConfiguration*> configs;
    // A minion without an effect list is valid and gets an empty vector.
    if (!Effects) return configs;
    for (const MinionEffectDefinition& effect : *Effects) {
        // The pointers own nothing. They lead into the battle configuration's effects and must not
        // be used after it is gone. The order of the definitions is kept, and the searches for a
        // first match depend on it.
        configs.push_back(GLH::Resolve(effect.Id, battleConfig.MinionEffects).get());
    }
    return configs;
}

DescribedValue MinionConfiguration::GetParameterFormat(std::string_view name, int32_t specialLevel, bool isBoss,
                                                       const BattleConfiguration& battleConfig) const {
    if (name == "minionhealth") {
        // For an ordinary summoner with 200 base, an increment of 20 and level 5 this gives 200 +
        // 5 * 20 = 300 per mil. The bonus health of a single summoning is not known here and is
        // not included.
        return DescribedValue::Percent(isBoss
                                           ? BossHealthPercentPerMil
                                           : HealthPercentPerMil + specialLevel * HealthPercentIncrementPerLevelPerMil);
    }
    if (name == "minionhealsteal") return DescribedValue::Percent(PassiveHealStealMultiplierPerMil);
    for (const MinionEffectConfiguration* effect : GetEffectConfigs(battleConfig)) {
        // The first effect with an answer wins: of two damage effects only the first one's attack
        // is described.
        if (DescribedValue value = effect->GetTextParameter(name, specialLevel, isBoss)) return value;
    }
    return {};
}

}  // namespace morvik
