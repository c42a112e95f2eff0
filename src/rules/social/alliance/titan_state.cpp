/*
 * Keeps one member's view of a titan hunt. UpdatePlayerDamage takes in a battle: it settles the
 * armour's repair, splits the hit between armour and health, then ranks the player by the new
 * total. The armour depends on the server's clock, so the same stored numbers can give a different
 * CurrentArmor later.
 */
#include "rules/social/alliance/titan_state.h"

#include <algorithm>

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(DamageByPlayerId) = {MEMBER(PlayerId), MEMBER(Damage)};
MODEL_MEMBERS(DamageByPlayerData) = {MEMBER(PlayerData, Optional), MEMBER(Damage)};

MODEL_MEMBERS(TitanState) = {
    MEMBER(Id),
    MEMBER(EnemyConfigId),
    MEMBER(Level),
    MEMBER(Stars),
    MEMBER(MapPositionIndex),
    MEMBER(MaxHealth),
    MEMBER(MaxArmor, Optional),
    MEMBER(DamageReceived),
    MEMBER(_armorDamageReceived, Optional),
    MEMBER(EscapeTime),
    MEMBER(ArmorRepairTime, Optional),
    MEMBER(TopPlayers),
    MEMBER(PlayerDamage),
    MEMBER(Processed),
    MEMBER(_armorRepaired, Optional),
};

// The spawn time is not kept; it only serves to set the armour's repair time: spawn 1000 and
// escape 2000 give 1500.
TitanState::TitanState(std::string id, std::string enemyConfigId, int32_t level, int32_t stars,
                       int32_t mapPositionIndex, int32_t maxHealth, int32_t maxArmor, int32_t damageReceived,
                       int32_t armorDamageReceived, int64_t escapeTime, int64_t spawnTime,
                       std::vector<DamageByPlayerId> topPlayers, int32_t playerDamage, bool processed)
    : Id(std::move(id)),
      EnemyConfigId(std::move(enemyConfigId)),
      Level(level),
      Stars(stars),
      MapPositionIndex(mapPositionIndex),
      MaxHealth(maxHealth),
      MaxArmor(maxArmor),
      DamageReceived(damageReceived),
      EscapeTime(escapeTime),
      ArmorRepairTime(spawnTime + (escapeTime - spawnTime) / 2),
      TopPlayers(std::move(topPlayers)),
      PlayerDamage(playerDamage),
      Processed(processed),
      _armorDamageReceived(armorDamageReceived) {}

int32_t TitanState::CurrentHealth() const { return std::max(0, MaxHealth - DamageReceived); }
int32_t TitanState::CurrentArmor() const { return std::max(0, MaxArmor - ArmorDamageReceived()); }
// Nothing is written back here: after the repair the old damage stays stored but reads as 0 until
// the next hit clears it.
int32_t TitanState::ArmorDamageReceived() const { return ArmorDamageCounts() ? _armorDamageReceived : 0; }

// Not between the repair and the first hit after it.
bool TitanState::ArmorDamageCounts() const {
    // Broken armour is not repaired. With MaxArmor 0 this holds from the start, so armour hits go
    // through to health.
    const bool isBroken = MaxArmor - _armorDamageReceived <= 0;
    return GLH::ServerTimeSeconds() <= ArmorRepairTime || _armorRepaired || isBroken;
}

void TitanState::UpdatePlayerDamage(int32_t newHealthDamage, int32_t newArmorDamage, const std::string& playerId) {
    // This must come before the sums below, or the hit would be added to damage already repaired.
    // The flag keeps later hits from clearing it again.
    if (!ArmorDamageCounts()) {
        _armorRepaired = true;
        _armorDamageReceived = 0;
    }
    // Others may have broken the same armour meanwhile: what it cannot hold any more goes through.
    const int32_t passed = std::max(0, _armorDamageReceived + newArmorDamage - MaxArmor);
    // With MaxArmor 100, 80 already received and a hit of 50, 30 passes: the armour ends at 100
    // received and health takes 30 more.
    _armorDamageReceived += newArmorDamage - passed;
    DamageReceived += newHealthDamage + passed;
    // What passed is already part of newArmorDamage; adding it would count it twice.
    PlayerDamage += newHealthDamage + newArmorDamage;
    UpdateTopPlayers(playerId);
}

// Of equal damage, the newer comes first. A list that credits the player with more already is left alone.
void TitanState::UpdateTopPlayers(const std::string& playerId) {
    const auto isOwn = [&](const DamageByPlayerId& entry) { return entry.PlayerId == playerId; };
    const auto isPassed = [&](const DamageByPlayerId& entry) { return entry.Damage <= PlayerDamage; };
    const auto own = std::ranges::find_if(TopPlayers, isOwn);
    if (own == TopPlayers.end() || isPassed(*own)) {
        // Taking out the old entry first keeps the player from standing twice. With A 50, B 40, C
        // 30 and own damage 40, the new entry goes before B, and the cut to 3 drops C.
        std::erase_if(TopPlayers, isOwn);
        TopPlayers.insert(std::ranges::find_if(TopPlayers, isPassed), {playerId, PlayerDamage});
    }
    if (TopPlayers.size() > MaxTopPlayers) TopPlayers.resize(MaxTopPlayers);
}

}  // namespace morvik
