/*
 * Pairs each configuration, which holds the settings of one kind of property, with an instance
 * that reads them through Configured() and acts on them in a battle. Kinds built on
 * TargetedPropertyConfiguration work on the targets passed to Apply; the others ignore that list
 * and use the cast's direct-effect targets or search for themselves. Only the stealing kind also
 * acts before the direct effects, and it passes its findings on through the cast.
 * AddStatusPropertyKinds ties the pairs to their SpecialProperty values.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties that give, take or change status effects beyond the special's own.

class StatusEffectConfiguration;

// ModifyStatusEffectDurationPropertyInstance tests only for the opposite value, so a new value
// added here would act like Both there.
MORVIK_ENUM(AffectedStatusEffectType, Both, Buff, Debuff)

// Gives an effect to those direct-effect targets who have buffs.
class ApplyStatusEffectOnBuffedTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::string StatusEffectId;
    // The duration of each effect given, and the number shown for "turns".
    int32_t Turns = 0;

    // Fixed for this kind, whereas ModifyStatusEffectDurationPropertyConfiguration leaves the
    // answer to its settings.
    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(ApplyStatusEffectOnBuffedTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class ApplyStatusEffectOnBuffedTargetPropertyInstance
    : public SpecialPropertyOf<ApplyStatusEffectOnBuffedTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Removes the effects of one type.
class ClearStatusEffectsByTypePropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // Serves twice: a target without this type is passed over, and the removal is limited to it.
    StatusEffectType StatusEffect = StatusEffectType::None;
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    morvik::TargetType Target = morvik::TargetType::All;
    // Used in the search for targets and again on the record of each removal.
    SpecialEffectType EffectType = SpecialEffectType::None;
    // A second filter, passed to the removal together with StatusEffect.
    BuffRemovalType RemovalType = BuffRemovalType::None;

    POLYMORPHIC_MODEL(ClearStatusEffectsByTypePropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Unlike stealing, this leaves the cast's NumberOfRemovedStatusEffects as it was.
class ClearStatusEffectsByTypePropertyInstance
    : public SpecialPropertyOf<ClearStatusEffectsByTypePropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
};

// Takes effects off its targets and deals copies out among the receivers, with the turns that were left. What the
// targets bore before the direct effects counts too.
class StatusEffectStealPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // Says with StealToSideAffected who receives the copies; the inherited TargetType and
    // SideAffected say from whom the effects are taken.
    morvik::TargetType StealToTargetType = morvik::TargetType::All;
    SideAffectedType StealToSideAffected = SideAffectedType::Enemies;
    // A buff removal type and not a status effect type: it is matched against each effect's
    // Buff(), and applies even when a specific type is set below.
    BuffRemovalType StealStatusEffectType = BuffRemovalType::None;
    StatusEffectType SpecificStealStatusEffectType = StatusEffectType::None;  // None: any
    bool ShouldHaveExtraDescription = false;

    POLYMORPHIC_MODEL(StatusEffectStealPropertyConfiguration, TargetedPropertyConfiguration)
};

// Adds no fields of its own, so nothing is remembered here between the two calls of a cast.
class StatusEffectStealPropertyInstance : public SpecialPropertyOf<StatusEffectStealPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void ApplyBeforeDirectEffects(UseSpecialInfo& cast, BattleLogic& battle, const SpecialActions& actions) override;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;

private:
    using EffectOwners = IndexedDictionary<StatusEffectInstance*, CharacterInstance*>;

    // Writes into whichever map it is given: the cast's before the direct effects, a local one
    // while stripping. Sharing it keeps the filters of both passes the same.
    void AddStatusEffectsToStealToOriginalEffectOwners(CharacterInstance& target, EffectOwners& owners) const;
    EffectOwners Strip(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                       const SpecialActions& actions) const;
};

// Adds turns to its targets' buffs, debuffs or both.
class ModifyStatusEffectDurationPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // A choice among buffs, debuffs and both, not a yes or no.
    AffectedStatusEffectType ApplyToBuffs = AffectedStatusEffectType::Both;
    // One number for both: buffs and debuffs are changed by the same turns.
    int32_t Turns = 0;
    bool IsDelayed = false;

    bool IsDelayedProperty() const override { return IsDelayed; }

    POLYMORPHIC_MODEL(ModifyStatusEffectDurationPropertyConfiguration, TargetedPropertyConfiguration)
};

class ModifyStatusEffectDurationPropertyInstance
    : public SpecialPropertyOf<ModifyStatusEffectDurationPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Gives more effects around each direct-effect target who already bears one of a type.
class ExtraStatusEffectPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // What a direct-effect target must already bear for the effects below to be given around him.
    StatusEffectType RequiredStatusEffect = StatusEffectType::None;
    // Each definition brings its own side, target type and turns. The order matters for
    // descriptions, where the first effect that knows a placeholder answers.
    std::vector<StatusEffectDefinition> StatusEffects;

    POLYMORPHIC_MODEL(ExtraStatusEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class ExtraStatusEffectPropertyInstance : public SpecialPropertyOf<ExtraStatusEffectPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Draws one effect for each target.
class RandomStatusEffectsPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // Holds for whichever effect is drawn.
    int32_t Turns = 0;
    // An id listed twice takes two places in the draw, and an empty list makes Apply do nothing.
    std::vector<std::string> StatusEffectIds;

    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(RandomStatusEffectsPropertyConfiguration, TargetedPropertyConfiguration)
};

class RandomStatusEffectsPropertyInstance : public SpecialPropertyOf<RandomStatusEffectsPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    // Without the ids that the configuration lacks.
    std::vector<const StatusEffectConfiguration*> GetStatusEffects(
        const BattleConfiguration& battleConfiguration) const;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// A configuration and instance added above take effect as a kind only once they are registered in
// here.
void AddStatusPropertyKinds();

}  // namespace morvik
