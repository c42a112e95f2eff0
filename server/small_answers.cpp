/*
 * Registers four tracking requests with the server's tables, by the names of their frames, as ones
 * to be ignored.
 */
#include "net/messages/player_messages.h"
#include "net/messages/session_messages.h"
#include "server/server_tables.h"

namespace morvik {

void AddSmallAnswers(ServerTables& tables) {
    for (const char* frame : {"TrackActivityChangeRequest", "TrackAppTrackingTransparencyRequest",
                              "TrackConversionValueRequest", "TrackDeepLinkRequest"}) {
        tables.Ignore(frame);
    }
}

}  // namespace morvik
