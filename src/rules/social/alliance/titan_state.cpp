#include "rules/social/alliance/titan_state.h"

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(DamageByPlayerId) = {MEMBER(PlayerId), MEMBER(Damage)};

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

int32_t TitanState::ArmorDamageReceived() const {
    const bool isBroken = MaxArmor - _armorDamageReceived <= 0;
    return GLH::ServerTimeSeconds() <= ArmorRepairTime || _armorRepaired || isBroken ? _armorDamageReceived : 0;
}

}  // namespace morvik
