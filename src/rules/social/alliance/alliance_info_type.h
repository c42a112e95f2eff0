#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// What an alliance's dialog tells or asks. Its text is "alliance.info." and the name in lower case.
MORVIK_ENUM(AllianceInfoType, Created, TemporarilyUnavailable, NotJoined = 4, ConfirmKick, ConfirmDemote, ConfirmPromote,
            ConfirmLeave, ConfirmLeaveAndDisband, ConfirmLeaveDuringAllianceOps, Generic)

}  // namespace morvik
