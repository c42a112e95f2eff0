#pragma once

#include <string>

#include "engine/scene/object.h"
#include "rules/shop/offers/offer_definition.h"
#include "screens/hud/overlay_parts.h"

namespace morvik {

namespace engine {
class Image;
}
class CustomButton;
class OfferState;
class StyledText;

// On the HUD, while the offer of its slot runs: its icon and its time.
class OfferButton : public engine::Component, public IOfferButton {
public:
    void Init(OfferType slot) override;
    void Refresh() override;

private:
    const OfferState& Slot() const;
    bool ButtonActive() const;
    bool ShouldShowAfterSoldOut() const;

    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Image> _image;
    engine::Handle<StyledText> _timerText;
    OfferType _slot = OfferType::SpecialDay;
    std::string _activeOfferId;  // whose icon it shows

    COMPONENT(OfferButton, engine::Component)
};

}  // namespace morvik
