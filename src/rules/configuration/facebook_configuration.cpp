/*
 * Lists both members of the Facebook settings for the model.
 */
#include "rules/configuration/facebook_configuration.h"

namespace morvik {

MODEL_MEMBERS(FacebookConfiguration) = {
    MEMBER(ConnectGoldReward),
    MEMBER(LikeUsPopupMinXpLevel),
};

}  // namespace morvik
