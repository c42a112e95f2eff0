/*
 * Fills the large offer dialogs, which differ in how they lay out the contents of a product. The
 * showcase dialogs share one ConfigureContent that hands the contents to AddDynamicContents, where
 * each layout places the dimmer and button, puts contents into prepared places through Fill, and
 * derives the guarantee and highlight texts. The full contents dialog lists tiles instead and may
 * add a gift for the alliance. The double value dialog sets the offer beside an ordinary pack of
 * gems.
 */
#include "screens/shop/offers/large_offer_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "screens/shop/rows/shop_item_view.h"
#include "screens/shop/storefront.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

FIELD_STRUCT_FIELDS(ShowcaseOfferDialog::Places) = {FIELD(Gold), FIELD(GoldImage), FIELD(Featured), FIELD(Further)};
COMPONENT_FIELDS(ShowcaseOfferDialog) = {FIELD(_fixed), FIELD(_extraText), FIELD(_guaranteedText)};
COMPONENT_FIELDS(LargeOfferDialog) = {FIELD(_dynamic), FIELD(_perma),      FIELD(_doubleGoldText),
                                      FIELD(_stars),   FIELD(_fixedGlows), FIELD(_disclaimerText)};
// Empty because this dialog works entirely with the fields of its base classes.
COMPONENT_FIELDS(LargeOfferDialogNew) = {};
COMPONENT_FIELDS(LargeFullContentsOfferDialog) = {FIELD(_infoButtonForYou), FIELD(_infoButtonForAlliance),
                                                  FIELD(_customGemButton),  FIELD(_customGemText),
                                                  FIELD(_yourItemsParent),  FIELD(_allianceItemsParent)};
COMPONENT_FIELDS(DoubleValueOfferDialog) = {FIELD(_normalGoldShopItem), FIELD(_discountedGoldShopItem)};

namespace {

constexpr float BottomElementsStandardPosition = 14;

// Gems are the entity type Gold throughout these dialogs.
bool IsGemContent(const EntityIdWithAmount& content) { return content.Type == EntityType::Gold; }
bool IsLotteryContent(const EntityIdWithAmount& content) {
    return content.Id.value_or("").find("lottery") != std::string::npos;
}

// Type and rarity must match on the same item. An entry of type Item has to carry an id, since it
// is looked up without a fallback.
bool HoldsItem(const std::vector<EntityIdWithAmount>& contents, ItemType type, int32_t rarity) {
    return std::ranges::any_of(contents, [&](const EntityIdWithAmount& content) {
        if (content.Type != EntityType::Item) return false;
        const ItemConfiguration& item = Storefront::Rules().Inventory->GetItem(content.Id.value());
        return item.ItemType() == type && item.Rarity == rarity;
    });
}

void SetHeightOf(engine::Transform& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }

// The smallest pack with so many, or else the smallest of all; none in a shop without gems.
const GoldProductDefinition* ClosestGemProduct(int32_t amount) {
    std::vector<const GoldProductDefinition*> packs;
    for (const auto& product : Storefront::Catalogue().Products.Values()) {
        if (const auto* pack = product->TryAs<GoldProductDefinition>()) packs.push_back(pack);
    }
    if (packs.empty()) return nullptr;
    // lower_bound needs this order. With packs of 100, 500 and 1200, a request for 300 finds 500
    // and one for 1300 falls back to 100. The stable sort leaves packs of equal size in catalogue
    // order.
    std::ranges::stable_sort(packs, {}, &GoldProductDefinition::Gold);
    const auto enough = std::ranges::lower_bound(packs, amount, {}, &GoldProductDefinition::Gold);
    return enough == packs.end() ? packs.front() : *enough;
}

}  // namespace

// ---- both showcases ----

void ShowcaseOfferDialog::ConfigureContent() {
    const OfferProductDefinition product = FirstProduct();
    OfferParts::ShowWorth(*_discountText, Looks(), product,
                          IsStarterOffer() ? OfferParts::Worth::Discount : OfferParts::Worth::Value);
    ShowStarterTitleIfNeeded();
    AddDynamicContents(product.Contents);
}

// Puts gems in their own place, featured kinds in the numbered places from unusedFeatured on, and
// what no longer fits into Further as tiles. Returns the content in place 0, or null if that place
// stays empty. With unusedFeatured = 2 and three places, the first item lands in the last place,
// the others become tiles and the result is null. The pointer leads into contents and is valid no
// longer than they are.
const EntityIdWithAmount* ShowcaseOfferDialog::Fill(const Places& places, const Contents& contents,
                                                    size_t unusedFeatured) {
    using enum EntityType;
    constexpr EntityType FeaturedKinds[] = {Item, Hero, Weapon, HeroCapIncrease, WeaponCapIncrease, TeamSlot};
    const EntityIdWithAmount* first = nullptr;
    size_t next = unusedFeatured;
    for (const EntityIdWithAmount& content : contents) {
        if (IsGemContent(content)) {
            places.Gold->Owner().SetActive(true);
            places.Gold->Init(content);
            places.GoldImage->SetSprite(CommonIcons::GetIcon(IconType::GoldOfferItem));
        } else if (std::ranges::count(FeaturedKinds, content.Type) == 0) {
            // Kinds outside the list are left out of the showcase altogether.
            continue;
        } else if (next < places.Featured.size()) {
            if (next == 0) first = &content;
            places.Featured[next]->Owner().SetActive(true);
            places.Featured[next++]->Init(content, {.OfferItem = true});
        } else {
            OfferParts::AddTile(*places.Further, content);
        }
    }
    return first;
}

// A null content gives an empty key, which hides the plate. Callers use this to suppress the text.
void ShowcaseOfferDialog::ShowGuarantee(const EntityIdWithAmount* featured, Vector2 position) {
    const std::string key =
        featured ? InventoryConfiguration::GetGuaranteedTokenLocalizationKey(featured->Id.value_or("")) : "";
    engine::Object& plate = *_guaranteedText->Owner().Parent();
    plate.SetActive(!key.empty());
    plate.Transform().SetAnchoredPosition(position);
    _guaranteedText->SetKey(key);
}

// The first match wins, so ascension items outrank weapon parts, and these outrank summons. All
// contents are examined, not just the featured one. The result tells whether something precious
// was found; the fallback texts for pairs and other sizes return false.
bool ShowcaseOfferDialog::ShowHighlight(const Contents& contents, bool epicSummons) {
    const char* const best = HoldsItem(contents, ItemType::HeroCrafting, 5)   ? "shop.offers.ascension"
                             : HoldsItem(contents, ItemType::WeaponPart, 5)   ? "shop.offers.weaponpart"
                             : HoldsItem(contents, ItemType::LotteryToken, 5) ? "shop.offers.legendarysummon"
                             : epicSummons && HoldsItem(contents, ItemType::LotteryToken, 4) ? "shop.offers.epicsummon"
                                                                                             : nullptr;
    _extraText->SetKey(best ? best : contents.size() == 2 ? "starterpack.onetimeoffer" : "starterpack.limited");
    return best != nullptr;
}

// Changes just the vertical values and keeps x. The stock text gets the same height as the button,
// so both stay on one line.
void ShowcaseOfferDialog::PlaceDimmerAndButton(float dimmerTop, float buttonHeight) {
    engine::Transform& dimmer = _purchaseInProgress->Transform();
    dimmer.SetOffsetMax({dimmer.OffsetMax().x, dimmerTop});
    SetHeightOf(_buyButton->Transform(), buttonHeight);
    SetHeightOf(_stockText->Transform(), buttonHeight);
}

// The right margin is negative because OffsetMax counts from the opposite edge. The top set by
// PlaceDimmerAndButton is kept.
void ShowcaseOfferDialog::NarrowDimmer(float bottom) {
    constexpr float Margin = 73;
    engine::Transform& dimmer = _purchaseInProgress->Transform();
    dimmer.SetOffsetMin({Margin, bottom});
    dimmer.SetOffsetMax({-Margin, dimmer.OffsetMax().y});
}

// ---- three layouts ----

void LargeOfferDialog::Arrange(size_t count) {
    // These branches have to agree with the choice of places in AddDynamicContents: 6 or more use
    // _dynamic, 4 uses _perma, and the rest, 1, 2, 3 and 5, use _fixed.
    if (count >= 6) {
        PlaceDimmerAndButton(-705, BottomElementsStandardPosition);
        engine::GridGroup& grid = *_dynamic.Further->Get<engine::GridGroup>();
        grid.ConstraintCount = count == 11 ? 4 : 5;
        grid.Spacing = {count == 11 ? 100.0f : 40.0f, 90};
    } else if (count == 4) {
        PlaceDimmerAndButton(-800, 110);
        engine::Transform& dimmer = _purchaseInProgress->Transform();
        dimmer.SetOffsetMin({dimmer.OffsetMin().x, 115});
    } else if (count == 2) {
        PlaceDimmerAndButton(-912, BottomElementsStandardPosition);
        NarrowDimmer(176);
        _fixed.Gold->Owner().Parent()->Transform().SetAnchoredPosition({0, 70});
    } else {
        PlaceDimmerAndButton(-860, BottomElementsStandardPosition);
    }
}

void LargeOfferDialog::AddDynamicContents(const Contents& contents) {
    constexpr Vector2 GuaranteedTextDynamicPos{-50, -40}, GuaranteedTextFixedPos{85, -210},
        GuaranteedTextFixed2Pos{177, -250};
    const size_t count = contents.size();
    // A reference, not a copy: the glow condition further down compares its address with that of
    // _fixed.
    const Places& places = count >= 6 ? _dynamic : count == 4 ? _perma : _fixed;
    const bool onlyTokens = std::ranges::all_of(contents, IsLotteryContent);
    Arrange(count);
    // With nothing but lottery tokens the first two featured places stay free, so Fill returns
    // null and neither the guarantee nor the double gold text appears.
    const EntityIdWithAmount* const featured = Fill(places, contents, onlyTokens ? 2 : 0);
    if (onlyTokens) {
        // Sets the upper offset to 0, giving the tiles the height that the unused places leave.
        engine::Transform& area = places.Further->Parent()->Parent()->Transform();
        area.SetOffsetMax({area.OffsetMax().x, 0});
    }

    const bool doubleGems = _offerId.find("starterpack1_2021") != std::string::npos;
    _doubleGoldText->SetActive(featured && doubleGems);
    // The double gold text and the guarantee exclude each other, hence the null for such offers.
    ShowGuarantee(doubleGems ? nullptr : featured, count >= 6   ? GuaranteedTextDynamicPos
                                                   : count == 2 ? GuaranteedTextFixed2Pos
                                                                : GuaranteedTextFixedPos);
    const bool precious = ShowHighlight(contents, false);
    _stars->SetActive(precious);
    // A pair without anything precious gets no glows; other sizes in the fixed layout have them in
    // any case.
    _fixedGlows->SetActive(&places == &_fixed && (precious || count != 2));

    const std::string disclaimer = "shop.item." + _offerId + ".disclaimer";
    // The disclaimer is optional: its key is built from the offer id, and the label is hidden when
    // the current language has no such text.
    _disclaimerText->Owner().SetActive(Language::HasText(disclaimer));
    if (Language::HasText(disclaimer)) _disclaimerText->SetKey(disclaimer);
}

// ---- one layout ----

void LargeOfferDialogNew::AddDynamicContents(const Contents& contents) {
    constexpr Vector2 GuaranteedTextFixedPos{177, -150}, GuaranteedTextFixed2Pos{177, -320};
    const bool pair = contents.size() == 2;
    PlaceDimmerAndButton(pair ? -962 : -850, BottomElementsStandardPosition);
    if (pair) {
        NarrowDimmer(130);
        _fixed.Gold->Owner().Parent()->Transform().SetAnchoredPosition({0, -33});
        _extraText->Transform().SetAnchoredPosition({0, -160});
    }
    // Fill runs first, as an argument, and supplies the content whose guarantee is shown. Whatever
    // exceeds the fixed places goes to their Further tiles, for any number of contents.
    ShowGuarantee(Fill(_fixed, contents), pair ? GuaranteedTextFixed2Pos : GuaranteedTextFixedPos);
    // Unlike the other layout, this one also announces epic summons. The result is not needed, as
    // there are no stars to switch here.
    ShowHighlight(contents, true);
}

// ---- with a gift ----

void LargeFullContentsOfferDialog::ConfigureContent() {
    const OfferProductDefinition product = FirstProduct();
    OfferParts::ShowWorth(*_discountText, Looks(), product, OfferParts::Worth::Value);
    const bool hasGift = !IsNullOrEmpty(product.AllianceGiftCustomContentId);
    _infoButtonForYou->Owner().SetActive(hasGift);
    _infoButtonForAlliance->Owner().Parent()->SetActive(hasGift);
    if (hasGift) ShowGift(product);
    // Beside a gift the gems stay among the tiles. The short circuit matters, because
    // ShowGemsApart does not merely ask but switches the gem button on.
    const bool gemsApart = !hasGift && ShowGemsApart(product);
    for (const EntityIdWithAmount& content : product.Contents) {
        if (!gemsApart || !IsGemContent(content)) OfferParts::AddTile(*_yourItemsParent, content);
    }
}

void LargeFullContentsOfferDialog::ShowGift(const OfferProductDefinition& product) {
    // The suffixes are copied into the handler, since the strings are gone when the button is
    // clicked. The button is held by reference and owns the handler itself.
    const auto explain = [](CustomButton& button, const std::string& title, const std::string& text) {
        button.OnClick = [&button, title, text] {
            Storefront::Screens().ShowInformationBox("shop.offers.alliance_gift.info_title" + title,
                                                     "shop.offers.alliance_gift.info_text" + text, button.Transform(),
                                                     0, engine::Alignment::MiddleCenter, VerticalPosition::Bottom);
        };
    };
    const std::vector<EntityIdWithAmount>& gift =
        Storefront::Catalogue().GetCustomContents(*product.AllianceGiftCustomContentId);
    // One suffix serves title and text alike. A gift of gems alone uses the plain keys, while a
    // single other item in it leads to the keys ending in ".items".
    const std::string giftKind = std::ranges::all_of(gift, IsGemContent) ? "" : ".items";
    explain(*_infoButtonForYou, ".foryou",
            std::ranges::all_of(product.Contents, IsGemContent) ? ".foryou" : ".foryou.items");
    explain(*_infoButtonForAlliance, giftKind, giftKind);
    for (const EntityIdWithAmount& content : gift) OfferParts::AddTile(*_allianceItemsParent, content);
}

// Shows the first gem content on its own button and returns true, upon which the caller must leave
// gems out of the tiles. Without gems nothing is changed.
bool LargeFullContentsOfferDialog::ShowGemsApart(const OfferProductDefinition& product) {
    const auto gems = std::ranges::find_if(product.Contents, IsGemContent);
    if (gems == product.Contents.end()) return false;
    _customGemButton->Owner().SetActive(true);
    _customGemText->SetKey("shop.gemproduct", gems->Amount);
    _customGemButton->OnClick = [this] {
        Storefront::Screens().ShowInformationBox("resources.name.gems", "resources.description.gems",
                                                 _customGemButton->Transform());
    };
    return true;
}

// ---- twice the gems ----

void DoubleValueOfferDialog::ConfigureContent() {
    const OfferProductDefinition product = FirstProduct();
    OfferParts::ShowWorth(*_discountText, Looks(), product, OfferParts::Worth::Multiplier);
    ShowStarterTitleIfNeeded();

    // The first content is taken to be the gems of the offer; its amount drives both halves of the
    // comparison.
    const int32_t gems = product.Contents.empty() ? 0 : product.Contents.front().Amount;
    const GoldProductDefinition* const half = ClosestGemProduct(gems / 2);
    // Null means that the catalogue has no pack at all. Past this line the second lookup below
    // must find one too, so its result is used unchecked.
    if (!half) return Logging::LogWarning("Offer " + _offerId + " has no pack of gems to stand beside");
    const InAppPurchasesManager& store = Storefront::Store();
    _normalGoldShopItem->ConfigureFakeForOffer(ProductType::Gold, half->Id, store.GetFormattedPrice(half->Id),
                                               half->Gold);
    // Just the id comes from a pack; amount and price are those of the offer. For 1000 gems and
    // packs of 100, 500 and 1200, the normal side shows the 500 pack at its own price, and this
    // side shows 1000 under the id of the 1200 pack.
    _discountedGoldShopItem->ConfigureFakeForOffer(ProductType::Gold, ClosestGemProduct(gems)->Id,
                                                   store.GetFormattedPrice(product.Id), gems);
}

}  // namespace morvik
