#include "net/messages/player_messages.h"
#include "net/messages/session_messages.h"
#include "server/server_tables.h"

namespace morvik {

void AddSmallAnswers(ServerTables& tables) {
    tables.OnRequest<ClientEventsRequest>([](RequestCall& call, const auto&) { call.Answer(ClientEventsResponse()); });

    for (const char* frame : {"LeaveAllianceRequest", "RemovePushDataRequest", "SetPushDataRequest",
                              "TrackActivityChangeRequest", "TrackAppTrackingTransparencyRequest",
                              "TrackConversionValueRequest", "TrackDeepLinkRequest", "TrackVideoAdsRequest"}) {
        tables.Ignore(frame);
    }
}

}  // namespace morvik
