/*
 * Binds the five fields of an activity entry to its JSON model.
 */
#include "rules/social/profile/recent_activity_entry.h"

namespace morvik {

MODEL_MEMBERS(RecentActivityEntry) = {
    MEMBER(Time), MEMBER(EpochTimeMs), MEMBER(Source), MEMBER(Target), MEMBER(Resources),
};

}  // namespace morvik
