/*
 * Two pairs of request and response let a client ask for the current quest lines and for the daily
 * missions of a challenge season. Neither request carries data, so the question is the same from
 * every client.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/message.h"
#include "rules/map/quests/active_quest_line.h"

// What the server has on offer now.

namespace morvik {

class GetActiveQuestsRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetActiveQuestsRequest, ClientToServerMessage)
};

class GetActiveQuestsResponse : public ServerToClientMessage {
public:
    std::vector<ActiveQuestLine> ActiveQuestLines;
    // Without a value there is no preview, which differs from one with empty contents.
    std::optional<QuestLinePreview> SpecialQuestLinePreview;

    POLYMORPHIC_MODEL(GetActiveQuestsResponse, ServerToClientMessage)
};

class GetActiveChallengeSeasonDailyMissionsRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetActiveChallengeSeasonDailyMissionsRequest, ClientToServerMessage)
};

class GetActiveChallengeSeasonDailyMissionsResponse : public ServerToClientMessage {
public:
    std::vector<std::string> ActiveDailyMissionTracks;
    // One time for all the tracks above together; 0 until it is set.
    int64_t DailiesExpirationTime = 0;

    POLYMORPHIC_MODEL(GetActiveChallengeSeasonDailyMissionsResponse, ServerToClientMessage)
};

void AddQuestMessages();

}  // namespace morvik
