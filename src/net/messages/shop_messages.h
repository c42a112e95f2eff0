#pragma once

#include <string>

#include "net/messages/message.h"

namespace morvik {

// Whether a purchase that the server has acknowledged would outlast it. Only the game's own server is asked: it goes on
// while the disk is full, and every other one acknowledges what it has stored.
class GetPurchaseStoredRequest : public ClientToServerMessage {
public:
    std::string TransactionId;

    POLYMORPHIC_MODEL(GetPurchaseStoredRequest, ClientToServerMessage)
};

class GetPurchaseStoredResponse : public ServerToClientMessage {
public:
    bool IsStored = false;

    POLYMORPHIC_MODEL(GetPurchaseStoredResponse, ServerToClientMessage)
};

void AddShopMessages();

}  // namespace morvik
