#include "net/messages/player_messages.h"
#include "net/messages/session_messages.h"
#include "server/server_tables.h"

namespace morvik {

void AddSmallAnswers(ServerTables& tables) {
    tables.OnRequest<ClientEventsRequest>([](RequestCall& call, const auto&) { call.Answer(ClientEventsResponse()); });
    // Among friends every name will do.
    tables.OnRequest<CheckNameRequest>([](RequestCall& call, const CheckNameRequest& request) {
        CheckNameResponse response;
        response.Name = request.Name;
        call.Answer(response);
    });

    for (const char* frame : {"LeaveAllianceRequest", "RemovePushDataRequest",
                              "SetPushDataRequest", "TrackActivityChangeRequest", "TrackAppTrackingTransparencyRequest",
                              "TrackConversionValueRequest", "TrackDeepLinkRequest", "TrackVideoAdsRequest"}) {
        tables.Ignore(frame);
    }
}

}  // namespace morvik
