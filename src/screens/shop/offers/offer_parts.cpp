/*
 * Helpers shared by the offer dialogs for products, tiles, prices, stock and worth, and a
 * component that makes objects swell one after another. The helpers keep no state of their own:
 * they read the catalogue, shop and store through Storefront and write into the widget they are
 * given. The component advances its own clock on each frame and derives every scale from it.
 */
#include "screens/shop/offers/offer_parts.h"

#include <algorithm>

#include "client/shop/in_app_purchases_manager.h"
#include "core/support/clock.h"
#include "engine/drawing/palette.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/presentation/entities/shop_texts.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace OfferParts {

// Works on a copy, so the catalogue's product stays as it is. Custom contents go behind its own:
// two of its own and three custom ones give five, in that order.
OfferProductDefinition ProductOnSale(const std::string& productId) {
    OfferProductDefinition product = Storefront::Catalogue().GetProduct(productId).As<OfferProductDefinition>();
    const std::optional<std::string> contentId = Storefront::Shop().GetActiveOfferProductContentId(productId);
    if (!IsNullOrEmpty(contentId))
        std::ranges::copy(Storefront::Catalogue().GetCustomContents(*contentId), std::back_inserter(product.Contents));
    return product;
}

GridItem& AddTile(engine::Object& parent, const EntityIdWithAmount& content, const GridItemOptions& options) {
    auto& tile = UiStyles::Instance().GridItem->Instantiate<GridItem>(&parent);
    tile.Init(content, options);
    return tile;
}

// Real money is asked first, then free, and what remains is priced in gems.
void ShowPrice(GenericButton& button, const ProductDefinition& product, const char* freeKey) {
    if (product.IsRealMoneyProduct()) return Storefront::ShowStorePrice(button, product.Id);
    if (product.IsFree()) return button.SetContents({TextKey(freeKey)});
    button.SetContents({Storefront::GemIcon(), TextKey::Literal(std::to_string(product.GoldPrice))});
}

void ShowStock(FreetypeText& text, int32_t availableItems) {
    // A count below zero is shown as 0.
    text.SetKey("shop.bundle.limit", std::max(availableItems, 0));
    text.SetHighlightColor(engine::Palette::Get(availableItems < 1 ? "orange" : "green-light"));
}

TextKey GetWorthKey(const OfferProductDefinition& product, Worth form) {
    const std::string& reference = Storefront::Looks().GemsReferenceProduct;
    const CommonUtils::OfferPrices prices{reference, Storefront::Store().GetPrice(reference),
                                          Storefront::Store().GetPrice(product.Id)};
    if (form == Worth::Multiplier)
        return CommonUtils::GetClosestWholeNumberValueKey(product, Storefront::Rules(), prices);
    return CommonUtils::GetDiscountPercentage(product, Storefront::Rules(), prices, form == Worth::Discount,
                                              form == Worth::Digital);
}

void ShowWorth(StyledText& text, const OfferClientData& looks, const OfferProductDefinition& product, Worth form) {
    // Without a worth to show, the empty key also hides the plate around the text.
    const TextKey worth = looks.ShowDiscountText ? GetWorthKey(product, form) : TextKey();
    text.Owner().Parent()->SetActive(!worth.Id.empty());
    text.SetForceUpperCase(true);
    text.SetKey(worth);
}

}  // namespace OfferParts

COMPONENT_FIELDS(PulseInTurn) = {FIELD(_curve)};

void PulseInTurn::OnEnabled() {
    constexpr float FirstDelay = 0.3f;
    // A negative time holds all phases at 0, so the first swelling waits 0.3 seconds after
    // enabling.
    _time = -FirstDelay;
}

// Old targets return to their normal size first, or one caught in mid-pulse would stay swollen.
// Those already destroyed are skipped.
void PulseInTurn::SetTargets(std::vector<engine::Handle<engine::Object>> targets) {
    for (const auto& target : _targets) {
        if (target) target->Transform().SetLocalScale(1);
    }
    _targets = std::move(targets);
}

void PulseInTurn::OnFrame() {
    constexpr float Duration = 0.4f, Step = 0.2f, Rest = 3, Swell = 0.4f;
    // Unscaled time keeps the pulse at its pace when the game's time is slowed or stopped.
    _time += Clock::Current().UnscaledDeltaTime();
    // Three targets make a round of 3 * 0.2 + 3 = 3.6 seconds. Later rounds start at 0, without
    // the first delay.
    if (_time > _targets.size() * Step + Rest) _time = 0;
    for (size_t i = 0; i < _targets.size(); i++) {
        // Neighbours overlap: the target at index 1 runs from 0.2 to 0.6 seconds, while the first
        // ends at 0.4.
        const float phase = std::clamp((_time - i * Step) / Duration, 0.0f, 1.0f);
        // The curve's value is held between 0 and 1, so the scale stays between 1 and 1.4.
        _targets[i]->Transform().SetLocalScale(1 + Swell * std::clamp(_curve.Evaluate(phase), 0.0f, 1.0f));
    }
}

}  // namespace morvik
