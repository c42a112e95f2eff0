#include "engine/services/support.h"

namespace morvik::engine {

void SupportStandIn::RequestUnreadCount() {
    Record("RequestUnreadCount");
    Answer([this] {
        JsonNode data = JsonNode::Object();
        data.AddField("count", JsonNode(UnreadCount));
        EventReceived.Fire("receivedUnreadMessageCount", data);
    });
}

}  // namespace morvik::engine
