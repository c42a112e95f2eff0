#include "net/messages/client_event.h"

#include "core/support/errors.h"

namespace morvik {

MODEL_MEMBERS(ClientEvent) = {
    MEMBER(_c), MEMBER(_t), MEMBER(_ts), MEMBER(_msg, Optional), MEMBER(_dt, Optional), MEMBER(_b, Optional),
};

ClientEvent::ClientEvent(std::string, std::string, int64_t, std::optional<std::string>, std::optional<Details>) {
    throw Exception("not built yet");
}

}  // namespace morvik
