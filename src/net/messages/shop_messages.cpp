/*
 * Lists the members of the question whether a purchase is stored and of its answer, and enters
 * both into their families.
 */
#include "net/messages/shop_messages.h"

namespace morvik {

MODEL_MEMBERS(GetPurchaseStoredRequest) = {MEMBER(TransactionId)};
MODEL_MEMBERS(GetPurchaseStoredResponse) = {MEMBER(IsStored)};

void AddShopMessages() {
    ModelFamilyOf<ClientToServerMessage>().Add<GetPurchaseStoredRequest>();
    ModelFamilyOf<ServerToClientMessage>().Add<GetPurchaseStoredResponse>();
}

}  // namespace morvik
