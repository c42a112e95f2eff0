#include "net/messages/quest_messages.h"
#include "net/messages/session_messages.h"
#include "server/server_tables.h"

namespace morvik {

void AddSmallAnswers(ServerTables& tables) {
    tables.OnRequest<ClientEventsRequest>([](RequestCall& call, const auto&) { call.Answer(ClientEventsResponse()); });

    tables.OnRequest<GetActiveChallengeSeasonDailyMissionsRequest>([](RequestCall& call, const auto&) {
        constexpr int64_t day = 86'400;
        GetActiveChallengeSeasonDailyMissionsResponse response;
        response.DailiesExpirationTime = (call.World.Now() / day + 1) * day;
        call.Answer(response);
    });

    for (const char* frame : {"GetActiveQuestsRequest", "LeaveAllianceRequest", "RemovePushDataRequest",
                              "SetPushDataRequest", "TrackActivityChangeRequest", "TrackAppTrackingTransparencyRequest",
                              "TrackConversionValueRequest", "TrackDeepLinkRequest", "TrackVideoAdsRequest"}) {
        tables.Ignore(frame);
    }
}

}  // namespace morvik
