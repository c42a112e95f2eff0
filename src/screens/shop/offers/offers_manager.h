#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class ConfigurationManager;
class GameProgress;
class GameProgressManager;
class InAppPurchasesManager;
class OfferDefinition;
enum class OfferType : int32_t;

// Starts the offers that are due, each as soon as its art is on the device, and looks for more when a running one ends.
// The rules say which may start; the base screen says when to look.
class OffersManager : public ZorBehaviour {
public:
    using Action = std::function<void()>;

    void InitActiveOffers();  // watches those that run now
    // `onOfferReady` comes once for every offer that starts: at once, or after its download.
    void PrepareOffersIfNeeded(const Action& onOfferReady);
    void RefreshOffersIfNeeded(const Action& onOfferReady);  // the same, but only when a watched offer has ended

private:
    struct Run {
        std::string OfferId;
        int64_t StartTime = 0;
        int32_t Duration = 0;
        std::optional<std::string> CustomContent;
    };

    const GameProgress& Progress() const;
    void ClaimFreeBonuses();
    void PrepareForcedOffers(OfferType type, const Action& onOfferReady);
    template <class Offer>
    void PrepareFirstProgressOffer(const Action& onOfferReady);
    bool PrepareBundlesAndStartOfferIfReady(const Run& run, const Action& offerReady);  // false when the rules refuse
    void StartOfferIfReady(const Run& run, const Action& offerReady);
    bool AllProductsCanBePurchased(const OfferDefinition& offer) const;
    bool ProductCanBePurchased(const std::string& productId) const;

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<InAppPurchasesManager> _inAppPurchasesManager;
    std::vector<OfferType> _watchedSlots;  // not their timers: the state may be replaced

    COMPONENT(OffersManager, ZorBehaviour)
};

// The manager, the dialogs and the HUD's button.
void RegisterOfferTypes();

}  // namespace morvik
