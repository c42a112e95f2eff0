/*
 * Shows one shop product in a row: gem packs sold through the store, and goods sold for gems. Each
 * update starts from Reset, fills in the parts that suit the product type, and then asks
 * WhyUnavailable whether to show the buy button or a reason on a plate. Gem packs take a path of
 * their own, with art from a template, a store price and labels for bonus and value. An offer
 * dialog can borrow the same view through ConfigureFakeForOffer, which works from plain values
 * instead of a product definition.
 */
#include "screens/shop/rows/shop_item_view.h"

#include <cmath>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/entities/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ShopItemView) = {FIELD(_itemIcon),
                                  FIELD(_gemItemParent),
                                  FIELD(_refillPlus),
                                  FIELD(_buyButton),
                                  FIELD(_infoButton),
                                  FIELD(_itemName),
                                  FIELD(_pvpShieldTime),
                                  FIELD(_unavailableItemText),
                                  FIELD(_labelText),
                                  FIELD(_labelFirstTimePurchaseText),
                                  FIELD(_extraValueNumber),
                                  FIELD(_itemIconPosY),
                                  FIELD(_itemIconFirstTimePurchasePosY)};

namespace {

// None while it can be bought, or only gems are missing.
std::optional<TextKey> WhyUnavailable(const ProductDefinition& product) {
    using enum OperationResult;
    // Gem packs are judged by the store alone and return before the shop logic is asked. A pending
    // order is tested first, so that it wins even when the store lists the pack.
    const ProductType type = product.ProductType();
    if (type == ProductType::Gold) {
        if (Storefront::Store().IsOnOrder(product.Id)) return "piggybank.stash.ordered";
        if (Storefront::Store().GetInAppPurchase(product.Id)) return std::nullopt;
        return "shop.item_unavailable";
    }
    const OperationResult verdict = Storefront::Shop().CanPurchaseProduct(product, true, false);
    // The same verdict reads differently by type: for a refill ItemUnavailable means full, as
    // SoldOut does for a team slot.
    if ((type == ProductType::Refill && verdict == ItemUnavailable) ||
        (type == ProductType::TeamSlot && verdict == SoldOut))
        return "shop.item_full";
    const auto* const shield = product.TryAs<PvpShieldProductDefinition>();
    // For the remaining types no verdict blocks the button here; only shields go on to the reasons
    // below.
    if (!shield) return std::nullopt;
    switch (verdict) {
        case ItemUnavailable: return "shop.item_unavailable";
        case ShieldActive: return "shop.item_bought";
        case CooldownActive:
            return TextKey("shop.item_cooldown_active",
                           Language::GetFriendlyTime(Storefront::Shop().PvpShield().Timer().SecondsLeft(), 2));
        case TooManyTrophies: return TextKey("shop.too_many_trophies", shield->MaxTrophiesRestriction);
        // Verdicts not listed, such as one about missing gems, keep the shield's buy button
        // visible.
        default: return std::nullopt;
    }
}

// Hides the plate, which is the parent, and not just the text. Without a key the old text stays in
// place, unseen.
void ShowOnPlate(StyledText& text, const std::optional<TextKey>& key) {
    text.Owner().Parent()->SetActive(key.has_value());
    if (key) text.SetKey(*key);
}

}  // namespace

void ShopItemView::Configure(const ProductDefinition& product, std::function<void()> onClick) {
    // This copy has to come before the move in the next line, which may leave onClick empty.
    _buyButton->OnClick = onClick;
    _infoButton->OnClick = std::move(onClick);
    UpdateProduct(product);
}

// Takes back what an earlier update may have switched on, since the code after it mostly only
// turns things on. A label or plate added to this view needs to be listed here, or it stays
// visible on the next update.
void ShopItemView::Reset() {
    for (StyledText* text : {&*_unavailableItemText, &*_labelText, &*_labelFirstTimePurchaseText, &*_extraValueNumber})
        ShowOnPlate(*text, std::nullopt);
    _refillPlus->SetActive(false);
    _pvpShieldTime->Owner().SetActive(false);
    // ShowGemPack moves the art for a first-time pack, so the usual height is restored here.
    _gemItemParent->Transform().SetAnchoredPosition({0, _itemIconPosY});
    _itemName->SetFittingMode(TextFittingMode::MultilineBestFit);
}

void ShopItemView::UpdateProduct(const ProductDefinition& product) {
    Reset();
    // Battle items do not use this helper, as their picture and name come from the item and not
    // from the shop entry.
    const auto showAsProduct = [&] {
        UpdateStandardProduct(product, Storefront::ProductImage(product.Id), Language::GetShopItemKey(product.Id));
    };
    switch (product.ProductType()) {
        using enum ProductType;
        case Gold: ShowGemPack(product.As<GoldProductDefinition>()); break;
        case Refill: showAsProduct(); break;
        case BattleItem:
            UpdateStandardProduct(product, Storefront::ItemImage(product.Id), Language::GetItemNameKey(product.Id));
            break;
        case HeroCapIncrease:
        case WeaponCapIncrease:
        case TeamSlot:
            showAsProduct();
            _refillPlus->SetActive(true);
            break;
        case PvpShield:
            showAsProduct();
            _pvpShieldTime->Owner().SetActive(true);
            _pvpShieldTime->SetFriendlyTime(product.As<PvpShieldProductDefinition>().Duration, 1);
            break;
        default: Logging::LogWarning("Unknown shop product type: " + NameOf(product.ProductType()));
    }

    // Runs after the switch for each product type. The reason and the buy button exclude each
    // other: with a reason, the icon turns grey and the button disappears.
    const std::optional<TextKey> unavailable = WhyUnavailable(product);
    ShowOnPlate(*_unavailableItemText, unavailable);
    Storefront::SetGrey(*_itemIcon, unavailable.has_value());
    _buyButton->Owner().SetActive(!unavailable);
    _infoButton->Owner().SetActive(product.ProductType() != ProductType::Gold);
    _infoButton->SetInteractable(!unavailable);
}

void ShopItemView::UpdateStandardProduct(const ProductDefinition& product, SpriteRef sprite, const TextKey& name) {
    // ShowGems switches the icon off, so it has to be switched on again here.
    _itemIcon->Owner().SetActive(true);
    _itemIcon->SetSprite(std::move(sprite));
    _itemName->SetKey(name);
    _buyButton->SetContents({Storefront::GemIcon(), Storefront::GemPrice(product.Id)});
}

void ShopItemView::ShowGemPack(const GoldProductDefinition& pack) {
    // The helper returns whole percent while the formatter gets a fraction: 20 becomes 0.2. Zero
    // or a negative value leaves the plate hidden, as Reset set it.
    if (const int32_t extra = CalculateExtraValuePercentage(pack); extra > 0)
        ShowOnPlate(*_extraValueNumber,
                    TextKey::Literal(Language::FormattedPercentage(static_cast<float>(extra) / 100)));

    int32_t bonus = 0;
    if (pack.IsFirstTimeOverride()) {
        // The bonus is what this pack holds beyond the pack it replaces. With 1000 gems against
        // 500, the label shows a bonus of 500 and the name below shows 1000 - 500 = 500. The
        // target must be set and must itself be a gem pack.
        bonus = pack.Gold -
                Storefront::Catalogue().GetProduct(*pack.FirstTimeOverrideTarget).As<GoldProductDefinition>().Gold;
        ShowOnPlate(*_labelFirstTimePurchaseText, TextKey("shop.gemproductplus", bonus));
        _gemItemParent->Transform().SetAnchoredPosition({0, _itemIconFirstTimePurchasePosY});
    }

    if (const ShopItemLabel label = Storefront::Looks().GetItem(pack.Id).LabelType; label != ShopItemLabel::None) {
        const bool popular = label == ShopItemLabel::MostPopular;
        ShowOnPlate(*_labelText, popular ? "shop.mostpopular" : "shop.bestvalue");
        // Moves labelled packs to the front among their siblings: the most popular to index 0, one
        // with another label to index 1.
        Owner().SetSiblingIndex(popular ? 0 : 1);
    }
    ShowGems(pack.Id, pack.Gold - bonus);
    Storefront::ShowStorePrice(*_buyButton, pack.Id);
}

void ShopItemView::ShowGems(const std::string& productId, int32_t amount) {
    // Overrides the multiline mode from Reset, so Reset has to run before this.
    _itemName->SetFittingMode(TextFittingMode::SingleLineBestFit);
    _itemName->SetKey("shop.gemproduct", amount);
    _itemIcon->Owner().SetActive(false);
    const TemplateRef& art = Storefront::Looks().GetItem(productId).Template;
    // The art is created only while the parent is empty, so repeated updates do not stack copies.
    if (art && _gemItemParent->ChildCount() == 0) art->Instantiate(_gemItemParent.Get());
}

// Compares the pack with what its price would buy at the reference pack's rate. If the reference
// gives 500 gems for 5 and this pack 1200 for 10, then 1000 are expected and the result is 20. A
// worse rate gives a negative number.
int32_t ShopItemView::CalculateExtraValuePercentage(const GoldProductDefinition& pack) {
    const std::string& referenceId = Storefront::Looks().GemsReferenceProduct;
    const auto referencePrice = static_cast<float>(Storefront::Store().GetPrice(referenceId).value_or(0));
    const auto price = static_cast<float>(Storefront::Store().GetPrice(pack.Id).value_or(0));
    // A price the store does not know counts as 0 and ends here, before it can become a divisor.
    if (referencePrice <= 0 || price <= 0) return 0;
    const int32_t referenceGems = Storefront::Catalogue().GetProduct(referenceId).As<GoldProductDefinition>().Gold;
    const float expected = static_cast<float>(referenceGems) / referencePrice * price;
    return expected > 0
               ? static_cast<int32_t>(std::nearbyint((static_cast<float>(pack.Gold) - expected) / expected * 100))
               : 0;
}

void ShopItemView::ConfigureFakeForOffer(ProductType type, const std::string& productId,
                                         const std::string& formattedPrice, int32_t amount) {
    Reset();
    // Reset has already run by now, so an unsupported type leaves the plates hidden.
    if (type != ProductType::Gold) return Logging::LogWarning("Fake product type not supported: " + NameOf(type));
    ShowGems(productId, amount);
    _buyButton->Owner().SetActive(false);  // the dialog's own button is the one that buys
    // Borrows the plate for unavailable products to show the price, as there is no buy button to
    // carry it.
    ShowOnPlate(*_unavailableItemText, TextKey::Literal(formattedPrice));
    // The id is captured by value because the parameter is a reference that may be gone by the
    // time the button is pressed.
    _infoButton->OnClick = [this, productId, amount] {
        ShowEntityTooltip(Storefront::Screens(), EntityType::Gold, productId, amount, false, Transform(), false);
    };
}

}  // namespace morvik
