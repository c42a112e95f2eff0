#pragma once

#include <string>

#include "core/json/model.h"

namespace morvik {

// A message travels as a JSON object that names its class under "frame". Those of a topic share a header and a .cpp;
// messages.h makes all known.
class Message {
public:
    virtual ~Message() = default;

    std::string Frame() const { return ActualModel().TypeName(); }
    // For the log; never tells a secret.
    virtual std::string ToString() const { return Frame(); }

    virtual const ModelInfo& ActualModel() const = 0;
};

class ClientToServerMessage : public Message {
    POLYMORPHIC_MODEL(ClientToServerMessage)
};

// Sent twice, it does no more than once: it may be sent again when its connection has ended before the answer.
class RepeatableRequest : public ClientToServerMessage {};

class ServerToClientMessage : public Message {
    POLYMORPHIC_MODEL(ServerToClientMessage)
};

}  // namespace morvik
