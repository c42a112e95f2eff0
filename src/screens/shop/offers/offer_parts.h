#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/motion/curve.h"
#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "rules/shop/catalogue/product_definition.h"
#include "ui/presentation/tiles/grid_item.h"

namespace morvik {

class FreetypeText;
class GenericButton;
class OfferClientData;
class StyledText;

// What the dialogs of offers and their panels show alike.
namespace OfferParts {

// As it would be delivered now: with the custom content that its offer runs with.
OfferProductDefinition ProductOnSale(const std::string& productId);

GridItem& AddTile(engine::Object& parent, const EntityIdWithAmount& content,
                  const GridItemOptions& options = {.OfferItem = true});
void ShowPrice(GenericButton& button, const ProductDefinition& product, const char* freeKey = "common.claim");
void ShowStock(FreetypeText& text, int32_t availableItems);

enum class Worth { Value, Discount, Digital, Multiplier };  // "250% value", "60% off", "250%", "3x value"
TextKey GetWorthKey(const OfferProductDefinition& product, Worth form);
// The text's parent is its sticker, which hides when there is nothing to tell.
void ShowWorth(StyledText& text, const OfferClientData& looks, const OfferProductDefinition& product, Worth form);

}  // namespace OfferParts

// Lets things that wait for a tap swell one after the other, again and again.
class PulseInTurn : public engine::Component {
public:
    void SetTargets(std::vector<engine::Handle<engine::Object>> targets);  // those before come to rest
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    engine::Curve _curve;
    std::vector<engine::Handle<engine::Object>> _targets;
    float _time = 0;  // since the round began

    COMPONENT(PulseInTurn, engine::Component)
};

}  // namespace morvik
