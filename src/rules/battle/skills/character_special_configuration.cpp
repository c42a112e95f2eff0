/*
 * Maps the data of a special and its parts to their model fields and answers lookups in it.
 * Properties are stored as ids, so a question about them needs the battle configuration and
 * resolves the ids on the spot. A found property can then be asked whether it also handles targets
 * of its own or additional ones, which depends on its concrete class.
 */
#include "rules/battle/skills/character_special_configuration.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_property_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(DirectEffect) = {MEMBER(EffectType), MEMBER(BasePowerMultiplierPerMil),
                               MEMBER(PowerMultiplierIncrementPerLevelPerMil)};
MODEL_MEMBERS(StatusEffectDefinition) = {MEMBER(Id), MEMBER(SideAffected), MEMBER(StatusTargetType), MEMBER(Turns),
                                         MEMBER(MissChancePerMil, Optional)};
MODEL_MEMBERS(CharacterSpecialPropertyConfiguration) = {TYPE_TAG(PropertyType), MEMBER(Id)};
// Id, side, target and direct effects are required, while the rest may be missing from the data. A
// new member needs Optional too if existing data is to stay valid, and an initial value in the
// class that means the special lacks the feature.
MODEL_MEMBERS(CharacterSpecialConfiguration) = {
    MEMBER(Id),
    MEMBER(SideAffected),
    MEMBER(TypeOfTarget),
    MEMBER(DirectEffects),
    MEMBER(DirectSpecialEffectMissChancePerMil, Optional),
    MEMBER(DirectSpecialEffectMissChancePerLevelPerMil, Optional),
    MEMBER(StrongAttackElement, Optional),
    MEMBER(TargetManaIncrementPerMil, Optional),
    MEMBER(TargetManaIncrementPerLevelPerMil, Optional),
    MEMBER(TargetManaIncrementPerFamilyMemberPerMil, Optional),
    MEMBER(TargetManaIncrementMissChancePerMil, Optional),
    MEMBER(TargetManaIncrementMissChancePerLevelPerMil, Optional),
    MEMBER(AbsorbMana, Optional),
    MEMBER(DistributeAbsorbedMana, Optional),
    MEMBER(AbsorbTargetType, Optional),
    MEMBER(AbsorbDamagePerMil, Optional),
    MEMBER(AbsorbDamagePerLevelPerMil, Optional),
    MEMBER(AbsorbDamageAsArmor, Optional),
    MEMBER(ArmorDamageIncrementPerMil, Optional),
    MEMBER(ArmorDamageIncrementPerLevelPerMil, Optional),
    MEMBER(DistributeAbsorbedDamage, Optional),
    MEMBER(PropertyIds, Optional),
    MEMBER(SummonedMinionId, Optional),
    MEMBER(SummonedMinionTargetType, Optional),
    MEMBER(SummonedMinionSideAffected, Optional),
    MEMBER(BuffToRemove, Optional),
    MEMBER(BuffToRemoveSideAffected, Optional),
    MEMBER(BuffToRemoveTargetType, Optional),
    MEMBER(RemoveBuffsFirst, Optional),
    MEMBER(StatusEffects, Optional),
    MEMBER(EnemyDoesNotChooseMainTargetWithSameStatusEffect, Optional),
    MEMBER(ImmuneElement, Optional),
};

int32_t CharacterSpecialConfiguration::GetEffectPowerMultiplierPerMil(SpecialEffectType effectType,
                                                                      int32_t level) const {
    for (const DirectEffect& effect : DirectEffects) {
        // Effects of one type are not added up: with two Damage effects of 2000 and 500 the answer
        // is 2000, and their order in the data decides.
        if (effect.EffectType == effectType) return effect.GetPowerMultiplierPerMil(level);
    }
    return 0;
}

const CharacterSpecialPropertyConfiguration* CharacterSpecialConfiguration::GetSpecialProperty(
    SpecialProperty kind, const BattleConfiguration& battleConfig) const {
    // The list is optional and must not be dereferenced when the special has none.
    if (!PropertyIds) return nullptr;
    for (const std::string& id : *PropertyIds) {
        const auto& property = GLH::Resolve(id, battleConfig.SpecialProperties);
        // The caller gets a plain pointer to a property that the battle configuration owns, so it
        // must not be kept longer than that configuration or deleted.
        if (property->PropertyType() == kind) return property.get();
    }
    return nullptr;
}

const ISpecialPropertyWithTargets* CharacterSpecialPropertyConfiguration::WithTargets() const {
    // The interface is no base of this class, so a static cast would not do. The result is null
    // when the concrete property does not implement it, and callers have to check.
    return dynamic_cast<const ISpecialPropertyWithTargets*>(this);
}

const ISpecialPropertyWithAdditionalTargets* CharacterSpecialPropertyConfiguration::WithAdditionalTargets() const {
    return dynamic_cast<const ISpecialPropertyWithAdditionalTargets*>(this);
}

bool CharacterSpecialPropertyConfiguration::AppliesStatusEffectsOnAllTargets() const {
    const ISpecialPropertyWithAdditionalTargets* chain = WithAdditionalTargets();
    // A property without additional targets gives a null chain and so answers false.
    return chain && chain->GetApplyStatusEffectsOnAllTargets();
}

}  // namespace morvik
