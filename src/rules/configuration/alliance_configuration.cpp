#include "rules/configuration/alliance_configuration.h"

namespace morvik {

MODEL_MEMBERS(AllianceConfiguration) = {MEMBER(MaxTitanEnergy), MEMBER(TitanEnergy)};

}  // namespace morvik
