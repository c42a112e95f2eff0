/*
 * Lists the members that the quest and daily mission messages carry, then enters each class into
 * the family of its direction. The requests have no members, because the class alone says what is
 * asked.
 */
#include "net/messages/quest_messages.h"

namespace morvik {

MODEL_MEMBERS(GetActiveQuestsRequest) = {};
// The preview is the one member here that may be missing; the list of quest lines is expected even
// when it has no entries.
MODEL_MEMBERS(GetActiveQuestsResponse) = {MEMBER(ActiveQuestLines), MEMBER(SpecialQuestLinePreview, Optional)};
MODEL_MEMBERS(GetActiveChallengeSeasonDailyMissionsRequest) = {};
MODEL_MEMBERS(GetActiveChallengeSeasonDailyMissionsResponse) = {MEMBER(ActiveDailyMissionTracks),
                                                                MEMBER(DailiesExpirationTime)};

void AddQuestMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<GetActiveQuestsRequest>()
        .Add<GetActiveChallengeSeasonDailyMissionsRequest>();
    ModelFamilyOf<ServerToClientMessage>()
        .Add<GetActiveQuestsResponse>()
        .Add<GetActiveChallengeSeasonDailyMissionsResponse>();
}

}  // namespace morvik
