#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties that act on the fallen, at the end of the cast.

// The ghosts among the enemies do not rise again.
class ClearGhostsPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::string GhostEffectId;  // the one reviving effect that it cancels; empty for all

    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(ClearGhostsPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class ClearGhostsPropertyInstance : public SpecialPropertyOf<ClearGhostsPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    bool ShouldClearSpecificGhostsOnly() const { return !Configured().GhostEffectId.empty(); }
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
};

// The caster's fallen allies come back in another form.
class ReincarnationSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::string AlternativeFormId;
    morvik::TargetType TargetType = morvik::TargetType::All;  // around the caster
    ByLevel MissChancePerMil;

    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(ReincarnationSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class ReincarnationSpecialPropertyInstance : public SpecialPropertyOf<ReincarnationSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

void AddAfterlifeKinds();

}  // namespace morvik
