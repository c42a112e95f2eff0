#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties whose strength is a count: of kills, tiles, cleared status effects or minions.

// It applies also when the cast has cleared nothing.
class EffectPerClearedStatusEffectSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    SpecialEffectType EffectType = SpecialEffectType::None;
    morvik::TargetType TargetType = morvik::TargetType::All;
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    ByLevel EffectPowerPerClearedStatusEffectPerMil;

    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(EffectPerClearedStatusEffectSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class EffectPerClearedStatusEffectSpecialPropertyInstance
    : public SpecialPropertyOf<EffectPerClearedStatusEffectSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTotalPowerPerMil(int32_t clearedBuffCount) const {
        return clearedBuffCount * AtLevel(Configured().EffectPowerPerClearedStatusEffectPerMil);
    }
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// A kill is a direct-effect target who lived when the cast began.
class EffectPerKillSpecialPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    ByLevel EffectPowerPerKillPerMil;
    std::vector<StatusEffectDefinition> StatusEffects;  // given once, after any kill

    POLYMORPHIC_MODEL(EffectPerKillSpecialPropertyConfiguration, TargetedPropertyConfiguration)
};

class EffectPerKillSpecialPropertyInstance : public SpecialPropertyOf<EffectPerKillSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTotalPowerPerMil(int32_t enemyKillCount) const {
        return enemyKillCount * AtLevel(Configured().EffectPowerPerKillPerMil);
    }
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// The receivers are heroes, whoever casts it.
class SummonMinionPerKillSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::string MinionId;
    morvik::TargetType TargetType = morvik::TargetType::All;  // around the caster

    POLYMORPHIC_MODEL(SummonMinionPerKillSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class SummonMinionPerKillSpecialPropertyInstance
    : public SpecialPropertyOf<SummonMinionPerKillSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    std::string_view DescribedMinionId() const override { return Configured().MinionId; }
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
};

// Raises the special's damage by the tiles of one colour on the board.
class EffectPerTileSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    SpecialEffectType EffectType = SpecialEffectType::None;  // only Damage does anything
    ElementType Element = ElementType::None;
    ByLevel PowerPerTilePerMil;
    int32_t MaxAmountOfTiles = 0;

    POLYMORPHIC_MODEL(EffectPerTileSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class EffectPerTileSpecialPropertyInstance : public SpecialPropertyOf<EffectPerTileSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetPowerIncrement(int32_t numberOfTiles) const;
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Kills the fiends of its targets, and gives each of them armour for all that it killed.
class FixedEffectPerMinionKilledPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    morvik::TargetType Target = morvik::TargetType::All;
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    MinionType MinionsToKillType = MinionType::Ally;         // a target needs a minion of this type
    SpecialEffectType EffectType = SpecialEffectType::None;  // only Armor
    int32_t PowerPerKill = 0;

    POLYMORPHIC_MODEL(FixedEffectPerMinionKilledPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class FixedEffectPerMinionKilledPropertyInstance
    : public SpecialPropertyOf<FixedEffectPerMinionKilledPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    int32_t KillMinions(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                        const SpecialActions& actions) const;
};

// Before the direct effects it eats the minions of their targets, and turns each into power or a new minion.
class EatMinionsWithEffectPerEatenMinionConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t PowerPerEatenMinionPerMil = 0;
    SpecialEffectType EffectType = SpecialEffectType::None;
    morvik::TargetType TargetType = morvik::TargetType::All;
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    std::string MinionIdForSummon;  // with the effect type SummonMinion

    POLYMORPHIC_MODEL(EatMinionsWithEffectPerEatenMinionConfiguration, CharacterSpecialPropertyConfiguration)
};

class EatMinionsWithEffectPerEatenMinionInstance
    : public SpecialPropertyOf<EatMinionsWithEffectPerEatenMinionConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    std::string_view DescribedMinionId() const override { return Configured().MinionIdForSummon; }
    void ApplyBeforeDirectEffects(UseSpecialInfo& cast, BattleLogic& battle, const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    void ApplyEffectPerEatenMinion(UseSpecialInfo& cast, int32_t totalEatenMinions, BattleLogic& battle,
                                   const SpecialActions& actions) const;
};

void AddCountedEffectKinds();

}  // namespace morvik
