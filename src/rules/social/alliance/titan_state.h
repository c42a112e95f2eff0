#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/player_data.h"

namespace morvik {

class DamageByPlayerId {
public:
    std::string PlayerId;
    int32_t Damage = 0;

    bool operator==(const DamageByPlayerId&) const = default;

    MODEL(DamageByPlayerId)
};

class DamageByPlayerData {
public:
    std::optional<morvik::PlayerData> PlayerData;
    int32_t Damage = 0;

    MODEL(DamageByPlayerData)
};

// The titan that an alliance hunts, as one member sees it. The server owns the hunt; between its pushes the client adds
// only the player's own battles.
class TitanState {
public:
    static constexpr size_t MaxTopPlayers = 3;

    TitanState() = default;
    TitanState(std::string id, std::string enemyConfigId, int32_t level, int32_t stars, int32_t mapPositionIndex,
               int32_t maxHealth, int32_t maxArmor, int32_t damageReceived, int32_t armorDamageReceived,
               int64_t escapeTime, int64_t spawnTime, std::vector<DamageByPlayerId> topPlayers, int32_t playerDamage,
               bool processed);

    std::string Id;
    std::string EnemyConfigId;
    int32_t Level = 0;
    int32_t Stars = 0;
    int32_t MapPositionIndex = 0;
    int32_t MaxHealth = 0;
    int32_t MaxArmor = 0;
    int32_t DamageReceived = 0;
    int64_t EscapeTime = 0;
    int64_t ArmorRepairTime = 0;               // halfway through its life, armour that is not broken is whole again
    std::vector<DamageByPlayerId> TopPlayers;  // the most damage first
    int32_t PlayerDamage = 0;                  // this member's, to health and armour
    bool Processed = false;                    // the server has settled the hunt

    int32_t CurrentHealth() const;
    bool IsHunted(int64_t now) const { return CurrentHealth() > 0 && now < EscapeTime; }
    int32_t ArmorDamageReceived() const;  // this and the next by the server's clock
    int32_t CurrentArmor() const;

    void UpdatePlayerDamage(int32_t newHealthDamage, int32_t newArmorDamage, const std::string& playerId);

private:
    bool ArmorDamageCounts() const;
    void UpdateTopPlayers(const std::string& playerId);

    int32_t _armorDamageReceived = 0;
    bool _armorRepaired = false;  // and hit again since

    MODEL(TitanState)
};

}  // namespace morvik
