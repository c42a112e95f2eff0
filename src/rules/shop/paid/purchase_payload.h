#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"

namespace morvik {

// What the player saw and chose when a real-money purchase began. It waits in the state until the store has answered,
// which may be after a restart.
class PurchasePayload {
public:
    PurchasePayload() = default;
    PurchasePayload(std::string productId, int32_t userSelectedContentIndex, std::optional<std::string> contentId)
        : ProductId(std::move(productId)),
          ContentId(std::move(contentId)),
          _userSelectedContentIndex(userSelectedContentIndex + 1) {}

    static PurchasePayload Default(std::string productId) { return {std::move(productId), -1, std::nullopt}; }
    static PurchasePayload ForUserSelectableItemOffer(std::string productId, int32_t index) {
        return {std::move(productId), index, std::nullopt};
    }
    static PurchasePayload ForPayloadErrorFallback(std::string productId, int32_t index,
                                                   std::optional<std::string> customContentId) {
        return {std::move(productId), index, std::move(customContentId)};
    }

    std::string ProductId;
    std::optional<std::string> ContentId;                     // the custom content that the offer showed
    std::optional<std::vector<EntityIdWithAmount>> Contents;  // what the product was then

    int32_t UserSelectedContentIndex() const { return _userSelectedContentIndex - 1; }  // -1: nothing was chosen

private:
    int32_t _userSelectedContentIndex = 0;

    MODEL(PurchasePayload)
};

}  // namespace morvik
