/*
 * Registers the three dictionaries of InternalConfig with the JSON model, none marked Optional.
 */
#include "rules/configuration/internal_config.h"

namespace morvik {

MODEL_MEMBERS(InternalConfig) = {MEMBER(HeroGenders), MEMBER(EnemyGenders), MEMBER(OfferProductIdToApprovedValue)};

}  // namespace morvik
