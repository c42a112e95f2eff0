#include "rules/configuration/alliance_configuration.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

MODEL_MEMBERS(AllianceConfiguration) = {MEMBER(MaxTitanEnergy),
                                        MEMBER(TitanEnergy), MEMBER(JoinAllianceRewards),
                                        MEMBER(PlayerLevelRequirementForWar),
                                        MEMBER(NumberOfBestHeroesForCalculatingWarScore),
                                        MEMBER(PrivateTemplateMessageExpirationTime),
                                        MEMBER(WarChestLootTiers, OrEmpty)};

}  // namespace morvik
