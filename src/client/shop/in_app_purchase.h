#pragma once

#include <string>

namespace morvik {

// A product for real money as the store tells it, in the player's language and currency.
struct InAppPurchase {
    std::string ProductId;
    std::string Title;
    std::string Description;
    std::string FormattedPrice;
    std::string CurrencyCode;
    double Price = 0;
};

}  // namespace morvik
