#pragma once

#include <memory>
#include <string>

#include "rules/battle/kind_configuration.h"
#include "rules/battle/skills/special_property_type.h"
#include "rules/battle/skills/special_types.h"

namespace morvik {

class BattleConfiguration;
class CharacterSpecialInstance;
class CharacterSpecialPropertyInstance;

// A configuration that also derives from this has targets of its own around the cast's main target.
class ISpecialPropertyWithTargets {
public:
    virtual SpecialEffectType GetEffectType() const = 0;
    virtual TargetType GetTargetType() const = 0;
    virtual SideAffectedType GetSideAffected() const = 0;  // seen from the caster

protected:
    ~ISpecialPropertyWithTargets() = default;
};

// The chain strikes, which add targets to the direct effects.
class ISpecialPropertyWithAdditionalTargets {
public:
    virtual bool GetApplyStatusEffectsOnAllTargets() const = 0;
    virtual bool GetIsFullyRandom() const = 0;

protected:
    ~ISpecialPropertyWithAdditionalTargets() = default;
};

// An extra rule of a special. Kinds without values of their own use this class as it is.
class CharacterSpecialPropertyConfiguration
    : public KindConfiguration<SpecialProperty, CharacterSpecialPropertyInstance, CharacterSpecialInstance&> {
public:
    std::string Id;

    SpecialProperty PropertyType() const { return Kind(); }
    // It applies at the end of the cast, not right after the direct effects.
    virtual bool IsDelayedProperty() const { return false; }

    // None when the kind does not have the interface.
    const ISpecialPropertyWithTargets* WithTargets() const;
    const ISpecialPropertyWithAdditionalTargets* WithAdditionalTargets() const;
    bool AppliesStatusEffectsOnAllTargets() const;

    // The special already knows its level and its battle configuration.
    std::shared_ptr<CharacterSpecialPropertyInstance> CreateInstance(CharacterSpecialInstance& special) const {
        return MakeInstance(special);
    }

    POLYMORPHIC_MODEL(CharacterSpecialPropertyConfiguration)
};

}  // namespace morvik
