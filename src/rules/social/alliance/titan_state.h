#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"

namespace morvik {

class DamageByPlayerId {
public:
    std::string PlayerId;
    int32_t Damage = 0;

    MODEL(DamageByPlayerId)
};

// The titan that an alliance hunts. Times are the server's, in seconds.
class TitanState {
public:
    static constexpr int32_t MaxTopPlayers = 3;

    std::string Id;
    std::string EnemyConfigId;
    int32_t Level = 0;
    int32_t Stars = 0;
    int32_t MapPositionIndex = 0;
    int32_t MaxHealth = 0;
    int32_t MaxArmor = 0;
    int32_t DamageReceived = 0;
    int64_t EscapeTime = 0;
    int64_t ArmorRepairTime = 0;               // armour that is not broken by then is whole again
    std::vector<DamageByPlayerId> TopPlayers;  // the highest first
    int32_t PlayerDamage = 0;                  // of the player who sees this record
    bool Processed = false;                    // the server has settled the hunt

    int32_t CurrentHealth() const { return std::max(0, MaxHealth - DamageReceived); }
    int32_t ArmorDamageReceived() const;
    int32_t CurrentArmor() const { return std::max(0, MaxArmor - ArmorDamageReceived()); }

private:
    int32_t _armorDamageReceived = 0;
    bool _armorRepaired = false;

    MODEL(TitanState)
};

}  // namespace morvik
