/*
 * Fills the shop row of a rotating slot and a smaller HUD button from product definitions, client
 * looks and the events that are running. Once a row has its slot, it checks the slot's timer in
 * OnFrame and refreshes itself when the sale has ended or another has begun. A refresh first
 * decides whether the row is visible, then rebuilds name, art and contents if the product or the
 * rules changed, and last applies countdown and stock. That order matters: the stock step
 * recolours what the rebuild made and reads the glow colour it stored. Row and button both take
 * their colours and art from GetBundleLooks.
 */
#include "screens/shop/rows/bundle_rows.h"
#include "engine/drawing/palette.h"
#include "screens/events/event_client_data.h"

#include <cmath>

#include "client/content/localisation/language_keys.h"
#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/offers/rotation_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ShopItemWide) = {FIELD(_title),
                                  FIELD(_titleItem),
                                  FIELD(_guaranteedText),
                                  FIELD(_chanceText),
                                  FIELD(_rotationTimer),
                                  FIELD(_limitText),
                                  FIELD(_extraValueNumber),
                                  FIELD(_eventTitle),
                                  FIELD(_buyButton),
                                  FIELD(_infoButton),
                                  FIELD(_gridButton),
                                  FIELD(_artParent),
                                  FIELD(_soldOutText),
                                  FIELD(_warBanner),
                                  FIELD(_indicator),
                                  FIELD(_itemsGrid),
                                  FIELD(_itemsGridBig),
                                  FIELD(_itemsGridSemiBig),
                                  FIELD(_artGlow),
                                  FIELD(_andMoreImage),
                                  FIELD(_contentsBackground),
                                  FIELD(_stickerItem),
                                  FIELD(_eventBanner),
                                  FIELD(_titleBar),
                                  FIELD(_backgroundImage),
                                  FIELD(_frame),
                                  FIELD(_gridItem),
                                  FIELD(_defaultFrameSprite)};
COMPONENT_FIELDS(ShopBundleButton) = {FIELD(_artParent), FIELD(_mainText)};

namespace {

// Inclusive upper bounds: up to 4 entries get the big tiles, 5 or 6 the semi-big ones, and 7 or
// more the small ones. MostTiles caps the places in the small grid, including the one kept for the
// "and more" image.
constexpr size_t MostBigTiles = 4, MostSemiBigTiles = 6, MostTiles = 12;

bool IsMajorEvent(const GenericEventDefinition& event) { return EventTypeUtils::IsMajorEvent(event.Type); }

// The running event that sells the product to this player, or none. Two may sell the same at the same time: the start
// of the sale tells which it is.
const GenericEventDefinition* FindEventOfBundle(const std::string& productId, std::optional<int64_t> saleStart) {
    // Without a sale start, value_or compares the event's start with itself, so the time test
    // passes whatever the start is. With one, the two must be equal. A challenge event also needs
    // a state in the player's progress, or it does not count as selling the bundle.
    const auto sellsIt = [&](const GenericEventDefinition& event) {
        if (event.EventBundle != productId || !IsMajorEvent(event)) return false;
        if (event.StartTime() != saleStart.value_or(event.StartTime())) return false;
        return !EventTypeUtils::IsChallengeEvent(event.Type) ||
               Storefront::Progress().Events->GetChallengeEventState(event);
    };
    return Storefront::Rules().Events->GetMostRecentActiveEvent(sellsIt, GameTime::ServerTimeSeconds());
}

}  // namespace

// Starts from the product's own entry, or from "default", which the table must therefore hold. The
// result is a copy, so the event's colours can be written over it without changing the shared
// table.
ShopBundleItemClientData GetBundleLooks(const std::string& productId, std::optional<int64_t> saleStart) {
    const auto& table = Storefront::Looks().ShopBundleItemsClientData;
    const auto* const own = FindClientData(table, productId);
    if (!own) Logging::LogWarning("The shop has no looks for the bundle " + productId);
    ShopBundleItemClientData looks = own ? *own : table.at("default");
    // Only three colours and the icon come from the event. Art templates and a custom frame sprite
    // stay those of the bundle's entry.
    if (const GenericEventDefinition* const event = FindEventOfBundle(productId, saleStart)) {
        const auto ofEvent = EventsClientConfiguration::GetEventClientData(event->Id);
        looks.MainColor = ofEvent->ShopBundleMainColor;
        looks.FrameColor = ofEvent->FeaturedBannerTint;
        looks.LabelColor = ofEvent->ShopBundleLabelColor;
        looks.ItemSprite = ofEvent->BundleIcon;
    }
    return looks;
}

// ---- the row ----

void ShopItemWide::ConfigureRotatingProduct(ProductRotationSlot slot, std::function<void()> onClick) {
    // The slot must be set before UpdateProduct, which finds the sale through it.
    _rotationSlot = slot;
    // The assignment runs from right to left: the grid button takes the moved handler and the
    // other two copy it from there, so all three do the same on a press.
    _buyButton->OnClick = _infoButton->OnClick = _gridButton->OnClick = std::move(onClick);
    UpdateProduct();
}

// The next sale may begin in the moment in which the last one ends.
void ShopItemWide::OnFrame() {
    if (!Storefront::Ready()) return;
    const IGameTimer& timer = Storefront::Shop().GetRotationState(_rotationSlot).Timer();
    // The ticking test alone would miss back-to-back sales: if the row shows a sale that began at
    // 1000 and the next starts at 2000 without a pause, the timer ticks before and after, and only
    // the start differs.
    if (!timer.Ticking() || timer.StartTime() != _shownSince) UpdateProduct();
}

bool ShopItemWide::IsEventSlot() const {
    return _rotationSlot == ProductRotationSlot::EventBundle || _rotationSlot == ProductRotationSlot::SecondEventBundle;
}

// Ties looks and banner to the event of this very sale. For the other slots the empty result lets
// FindEventOfBundle accept a major event with any start.
std::optional<int64_t> ShopItemWide::StartOfEvent() const {
    if (!IsEventSlot()) return std::nullopt;
    return Storefront::Shop().GetRotationState(_rotationSlot).Timer().StartTime();
}

// ShowProduct relies on this check: it dereferences the current product and treats whatever is not
// a bundle as a chest. A new product type must be handled there before it is let through here. The
// warning is reached only by a product whose sale is otherwise running.
bool ShopItemWide::IsOnSale(const IProductRotationState& state) const {
    const ProductDefinition* const product = state.CurrentProduct();
    if (!product || !state.Timer().Ticking()) return false;
    if (IsEventSlot() && !Storefront::Progress().Events->GetMostRecentActiveEvent(IsMajorEvent)) return false;
    if (product->TryAs<BundleProductDefinition>() || product->TryAs<ChestProductDefinition>()) return true;
    Logging::LogWarning("This item supports only bundles and chests!");
    return false;
}

void ShopItemWide::UpdateProduct() {
    const IProductRotationState& state = Storefront::Shop().GetRotationState(_rotationSlot);
    // Stored even if the row is about to be hidden, so that OnFrame compares against the sale seen
    // last.
    _shownSince = state.Timer().StartTime();
    Owner().SetActive(IsOnSale(state));
    if (!Owner().Active()) return;

    const ProductDefinition& product = *state.CurrentProduct();
    const ShownProduct current(product.Id, Storefront::Progress().Config);
    // exchange stores the new pair and hands back the old one for the comparison. The rules are
    // compared by pointer, and since _shown holds a shared_ptr, the old configuration stays alive
    // and its address cannot be reused by a new one. Countdown, mark and stock below are refreshed
    // on each visible update, as they change while the pair stays the same.
    if (std::exchange(_shown, current) != current) ShowProduct(product);
    _indicator->SetActive(state.NewProductUnseen() && _rotationSlot != ProductRotationSlot::EmblemBundle &&
                          _rotationSlot != ProductRotationSlot::LotteryFeatured);
    Storefront::ShowCountdown(*_rotationTimer, state.Timer());
    ShowStock(state);
}

void ShopItemWide::ShowProduct(const ProductDefinition& product) {
    const GenericEventDefinition* const event = IsEventSlot() ? FindEventOfBundle(product.Id, StartOfEvent()) : nullptr;
    _eventBanner->Owner().SetActive(event != nullptr);
    if (event) _eventTitle->SetKey(Language::GetEventPackKey(event->Type));
    _warBanner->SetActive(_rotationSlot == ProductRotationSlot::WarBundle);
    _title->SetKey(Language::GetShopItemKey(product.Id));
    _buyButton->SetContents({Storefront::GemIcon(), L(Storefront::Shop().GetGoldPrice(product))});
    ShowLooks(product);

    const auto* const bundle = product.TryAs<BundleProductDefinition>();
    const auto* const chest = product.TryAs<ChestProductDefinition>();
    const bool longOffer =
        _rotationSlot == ProductRotationSlot::MonthlyOffer || _rotationSlot == ProductRotationSlot::WeeklyOffer;
    // Exactly one of bundle and chest is set here, so one of the two texts shows and the other
    // hides.
    _guaranteedText->Owner().SetActive(bundle != nullptr);
    _chanceText->Owner().SetActive(chest != nullptr);
    // The parent is switched because the plate has to vanish along with its number. A bundle
    // without a price is left out, as there is nothing to compare its worth with.
    _extraValueNumber->Owner().Parent()->SetActive(bundle && longOffer && bundle->GoldPrice > 0);
    // The key is set even where the plate was just hidden; for a bundle that costs nothing it is
    // empty.
    bundle ? _extraValueNumber->SetKey(GetExtraValueKey(*bundle))
           : _chanceText->SetKey("shop.bundle.goodchance", chest->GetLowestDrawCount());
    ShowContents(bundle ? bundle->Contents : chest->Contents);
}

void ShopItemWide::ShowLooks(const ProductDefinition& product) {
    const ShopBundleItemClientData own = GetBundleLooks(product.Id, StartOfEvent());
    // The emblem slot shares one set of art and colours under "bundle_emblem", while the sticker
    // still comes from the looks of the actual product.
    const ShopBundleItemClientData looks =
        _rotationSlot == ProductRotationSlot::EmblemBundle ? GetBundleLooks("bundle_emblem") : own;
    _stickerItem->SetSprite(own.ItemSprite);
    _stickerItem->Owner().SetActive(own.ItemSprite != nullptr);
    // Old art must go first, or each change of product would add another layer under the same
    // parent.
    _artParent->DestroyChildren();
    if (looks.ArtTemplate) looks.ArtTemplate->Instantiate(_artParent.Get());

    const Color main = looks.MainColor;
    // A colour with all four parts zero counts as not set, and the main colour stands in for it.
    const Color frame = looks.FrameColor == Color{0, 0, 0, 0} ? main : looks.FrameColor;
    _frame->SetSprite(looks.CustomFrameSprite ? looks.CustomFrameSprite : _defaultFrameSprite);
    // White leaves a custom frame in its own colours, while the default sprite is tinted.
    _frame->SetColor(looks.CustomFrameSprite ? Color::White : frame);
    _titleBar->SetColor(frame);
    _eventBanner->SetColor(frame);
    _andMoreImage->SetColor(frame);
    _backgroundImage->SetColor(main);
    // The contents lie on a darker shade of the main colour: a red of 0.5 becomes 0.4. Alpha is
    // fixed at 1 rather than taken from the main colour.
    _contentsBackground->SetColor({main.r * 0.8f, main.g * 0.8f, main.b * 0.8f, 1});
    _limitText->InnerText().SetColor(looks.LabelColor);
    // Only stored here; ShowStock puts it on the glow, or black when sold out.
    _glowColor = looks.LabelColor.WithAlpha(0.5f);
}

void ShopItemWide::ShowContents(const std::vector<EntityIdWithAmount>& contents) {
    // All three are emptied, since the previous product may have used a different grid from the
    // one chosen below.
    for (const auto& grid : {_itemsGrid, _itemsGridBig, _itemsGridSemiBig}) grid->DestroyChildren();
    const size_t count = contents.size();
    engine::Object& grid = count <= MostBigTiles       ? *_itemsGridBig
                           : count <= MostSemiBigTiles ? *_itemsGridSemiBig
                                                       : *_itemsGrid;
    _andMoreImage->Owner().SetActive(count > MostTiles);
    // With 12 entries all 12 get a tile. With 13 only the first 11 do, and the "and more" image
    // stands for the remaining two. first() must not be asked for more than the list holds, which
    // both branches respect.
    for (const EntityIdWithAmount& entry : std::span(contents).first(count > MostTiles ? MostTiles - 1 : count)) {
        auto& tile = _gridItem->Instantiate<GridItem>(&grid);
        tile.Owner().SetName(entry.Id.value_or(NameOf(entry.Type)));
        tile.Init(entry, {.OfferItem = count > 1});
    }
    // The count is tested first, so front() is not called on an empty list. The item's name is
    // shown only for a lone entry of type Item, which must carry an id.
    const bool single = count == 1 && contents.front().Type == EntityType::Item;
    _titleItem->Owner().SetActive(single);
    if (single) _titleItem->SetKey(Language::GetItemNameKey(contents.front().Id.value()));
}

// Sets both states of each part, so a row that was sold out gets its colours and buttons back when
// there is stock again. The info button is left alone and keeps working when sold out.
void ShopItemWide::ShowStock(const IProductRotationState& state) {
    const bool soldOut = state.SoldOut();
    _limitText->Owner().Parent()->SetActive(state.Limited() && !soldOut);
    _limitText->SetKey("shop.bundle.limit", state.ItemsInStock());
    _limitText->InnerText().SetHighlightColor(
        engine::Palette::Get(state.ItemsInStock() < 1 ? "orange" : "green-light"));
    _buyButton->Owner().SetActive(!soldOut);
    _gridButton->SetInteractable(!soldOut);
    _soldOutText->SetActive(soldOut);

    _artGlow->SetColor(soldOut ? Color::Black : _glowColor);
    _guaranteedText->SetColor(soldOut ? TextColor::FadedGrey : TextColor::Default);
    _titleItem->SetColor(soldOut ? TextColor::FadedGrey : TextColor::HeroCardRed);
    for (const auto& image : {_frame, _backgroundImage, _titleBar, _stickerItem, _contentsBackground})
        Storefront::SetGrey(*image, soldOut);
    // The art is looked up afresh because its images are created from a template and replaced with
    // the product.
    for (engine::Image* image : _artParent->GetAllInDescendants<engine::Image>()) Storefront::SetGrey(*image, soldOut);
}

// Gives the worth of the contents as a percentage of the price, not the surplus: contents worth
// 1000 at a price of 300 give 333.3, shown as 333. The early return also keeps the division from
// meeting a zero price.
TextKey ShopItemWide::GetExtraValueKey(const BundleProductDefinition& bundle) {
    if (bundle.GoldPrice < 1) return {};
    int64_t worth = 0;
    for (const EntityIdWithAmount& entry : bundle.Contents) worth += GetGoldValue(entry, Storefront::Rules(), true);
    return {"events.shop.value", static_cast<int32_t>(std::nearbyint(static_cast<float>(worth) /
                                                                     static_cast<float>(bundle.GoldPrice) * 100))};
}

// ---- the advert ----

void ShopBundleButton::UpdateProductIfNeeded(const ProductDefinition& product) {
    const ShownProduct current(product.Id, Storefront::Progress().Config);
    // Leaves art and text alone while product and rules are the same, so frequent calls do not
    // rebuild them.
    if (std::exchange(_shown, current) == current) return;
    // There is room for two lines, and the packs of emblems name two classes.
    const bool hasEmblems = product.Id.starts_with("bundle_emblem");
    _mainText->SetKey(Language::GetShopItemKey(hasEmblems ? "bundle_emblem" : product.Id));
    // Uses the real id, not the shared emblem name, and no sale start, so a running major event
    // that sells this product lends its colours and icon.
    const ShopBundleItemClientData looks = GetBundleLooks(product.Id);
    // A reference into looks, not a copy, so looks must outlive its last use below.
    const TemplateRef& art = looks.ButtonArtTemplate ? looks.ButtonArtTemplate : looks.ArtTemplate;
    _artParent->Owner().DestroyChildren();
    // Only the image is disabled, not its object, because that object is the parent of the art.
    _artParent->SetEnabled(!art);
    _artParent->SetSprite(looks.ItemSprite);
    if (art) art->Instantiate(&_artParent->Owner());
}

}  // namespace morvik
