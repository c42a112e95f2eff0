#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"

namespace morvik {

class WeaponConfiguration;
class WeaponLevelUpConfiguration;

// How far a weapon has come. A plain value.
class WeaponDefinition {
public:
    std::string Id;     // of the configuration
    int32_t Level = 0;  // within the ascension level; both count from 1
    int32_t AscensionLevel = 0;

    bool HasMaxAscensionLevel(const WeaponConfiguration& weapon, const WeaponLevelUpConfiguration& levelUp) const;
    bool HasMaxLevel(const WeaponConfiguration& weapon, const WeaponLevelUpConfiguration& levelUp) const;
    WeaponDefinition Copy() const { return *this; }

    void Ascend();

    bool operator==(const WeaponDefinition&) const = default;

    MODEL(WeaponDefinition)
};

// An owned weapon with its owned id.
class KeyWeaponDefinitionPair {
public:
    std::string Key;
    morvik::WeaponDefinition WeaponDefinition;

    MODEL(KeyWeaponDefinitionPair)
};

}  // namespace morvik
