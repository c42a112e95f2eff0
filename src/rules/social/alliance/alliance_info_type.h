#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// What an alliance's dialog tells or asks. Its text is "alliance.info." and the name in lower case.
MORVIK_ENUM(AllianceInfoType, Created, EmptyName, Joined, TemporarilyUnavailable, NotJoined, ConfirmKick, ConfirmDemote,
            ConfirmPromote, ConfirmLeave, ConfirmLeaveAndDisband, ConfirmLeaveDuringAllianceOps, Generic)

}  // namespace morvik
