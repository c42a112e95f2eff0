#pragma once

#include <cstdint>
#include <functional>

// What the HUD asks of the widgets that features put into it. It looks for each interface among the components of that
// widget's place in "templates/hud/overlay", and does without those that are not there.

namespace morvik {

enum class ChatChannel : int32_t;
enum class OfferType : int32_t;
class ActivityManager;
class ProductDefinition;

// On the children of "Offers".
class IOfferButton {
public:
    virtual ~IOfferButton() = default;
    virtual void Init(OfferType slot) = 0;
    virtual void Refresh() = 0;  // shows or hides itself
};

// On "Adverts/Bundle".
class IShopBundleButton {
public:
    virtual ~IShopBundleButton() = default;
    virtual void UpdateProductIfNeeded(const ProductDefinition& product) = 0;
};

// On "ChatHistory".
class IRecentChatHistory {
public:
    virtual ~IRecentChatHistory() = default;
    virtual void Prepare(std::function<void()> closeAction, ChatChannel channel) = 0;
    virtual void ChangeChannel(ChatChannel channel) = 0;
};

// On "WantedMissions".
class IWantedMissions {
public:
    virtual ~IWantedMissions() = default;
    virtual void UpdateVisibility(bool visible) = 0;
};

// On "HexMap".
class IHexMapOverlayQuestSlot {
public:
    virtual ~IHexMapOverlayQuestSlot() = default;
    virtual void Configure(ActivityManager& manager, bool teaser) = 0;
};

// On "MiniGames".
class IMiniGameButton {
public:
    virtual ~IMiniGameButton() = default;
    virtual void UpdateMiniGameButtonIfNeeded() = 0;
};

}  // namespace morvik
