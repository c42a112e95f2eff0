/*
 * Binds a catalogue weapon, its growth tables and one weapon's progress into a single object that
 * a battle can query. The short getters read the configuration or the definition, while stats and
 * passive effects combine them.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/model/weapons/weapon_configuration.h"

namespace morvik {

class BattleConfiguration;
class StatusEffectInstance;

// A weapon in a battle. It keeps a copy of the definition; the configuration must outlive it.
class WeaponInstance {
public:
    // The growth tables are kept by pointer as well, so they too must outlive the instance; a
    // temporary must not be passed for either.
    WeaponInstance(const WeaponConfiguration& configuration, WeaponDefinition definition,
                   const WeaponLevelUpConfiguration& levelUpConfiguration, ElementType overrideType = ElementType::None)
        : _configuration(&configuration),
          _levelUpConfiguration(&levelUpConfiguration),
          _definition(std::move(definition)),
          _overrideType(overrideType) {}

    const std::string& Id() const { return _configuration->Id; }
    const std::string& Family() const { return _configuration->Family; }
    // An override of None means no override; a green weapon given Blue reports Blue.
    ElementType Element() const { return _overrideType == ElementType::None ? _configuration->Element : _overrideType; }
    const WeaponConfiguration& Configuration() const { return *_configuration; }
    const WeaponDefinition& Definition() const { return _definition; }
    int32_t AscensionLevel() const { return _definition.AscensionLevel; }
    int32_t Level() const { return _definition.Level; }
    int32_t Rarity() const { return _configuration->Rarity; }
    // Looks at the catalogue element and not at Element(), so a weapon without an element still
    // counts as default when an override is given.
    bool IsDefault() const { return _configuration->Element == ElementType::None; }
    bool IsTrainer() const { return _configuration->IsTrainer; }

    int32_t GetStatValuePerMil(CharacterStat stat) const;
    bool HasPassive(WeaponPassiveType passiveType) const;
    // New instances at the weapon's ascension level; none for a weapon without a passive.
    std::optional<std::vector<std::shared_ptr<StatusEffectInstance>>> GetPassiveStatusEffects(
        const BattleConfiguration& configuration) const;

private:
    const WeaponConfiguration* _configuration;
    const WeaponLevelUpConfiguration* _levelUpConfiguration;
    WeaponDefinition _definition;
    ElementType _overrideType;
};

}  // namespace morvik
