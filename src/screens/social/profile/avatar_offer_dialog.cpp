/*
 * Runs the avatar shop: a featured tile and a row of daily tiles, each with its own countdown,
 * price, purchase and preview. ConfigureContent fills both groups from the shop's rotations, and
 * OnFrame fills a group again once its timer has run out. A tile only reports clicks; the dialog
 * asks for confirmation, checks the purchase and sends it. The purchase event then brings the
 * tiles up to date. AvatarShopButton shows the featured picture on the button for the shop.
 */
#include "screens/social/profile/avatar_offer_dialog.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/random/deterministic_random.h"
#include "core/time/client_timer.h"
#include "engine/drawing/graphic.h"
#include "engine/drawing/image.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/transform.h"
#include "rules/common/glh.h"
#include "rules/common/text_key.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/rotation_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"
#include "screens/shop/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(AvatarShopItem) = {FIELD(_frame),           FIELD(_background),    FIELD(_image),
                                    FIELD(_title),           FIELD(_type),          FIELD(_label),
                                    FIELD(_buyButton),       FIELD(_previewButton), INJECT(_configurationManager),
                                    INJECT(_progressManager)};
COMPONENT_FIELDS(AvatarOfferDialog) = {FIELD(_closeButton),       FIELD(_decorativeButton), FIELD(_decorativeAnimation),
                                       FIELD(_featuredCountdown), FIELD(_dailyCountdown),   FIELD(_featuredItem),
                                       FIELD(_dailyItems),        INJECT(_progressManager), INJECT(_activityManager)};
COMPONENT_FIELDS(AvatarShopButton) = {FIELD(_button), FIELD(_featuredAvatar), INJECT(_configurationManager),
                                      INJECT(_progressManager)};

namespace {

// Only the first active product is featured, even if the rotation gives more. With none active the
// result is an empty id.
std::string FeaturedAvatarProduct(const GameProgress& progress) {
    const std::vector<std::string> ids = progress.Config->Shop->AvatarShop.Featured.GetActiveProducts(progress.Time);
    return ids.empty() ? "" : ids.front();
}

// An empty result means that the catalogue has no such product; callers use that to hide a tile or
// skip a preview.
std::optional<ProductType> TypeOfAvatarProduct(const GameProgress& progress, const std::string& productId) {
    const auto* product = progress.Config->Shop->Products.TryGetValue(productId);
    return product ? std::optional((*product)->ProductType()) : std::nullopt;
}

}  // namespace

void ShowAvatarShopDialog(ActivityManager& screens) {
    AvatarOfferDialog& dialog = screens.MakeDialog<AvatarOfferDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons({}, dialog, DialogType::Normal);
}

void AvatarOfferDialog::ConfigureContent() {
    _closeButton->OnClick = [this] { Close(); };
    _decorativeButton->OnClick = [this] {
        // Clicks are ignored while the animation shows, so no second delayed hide can cut a later
        // run short.
        if (_decorativeAnimation->Active()) return;
        _decorativeAnimation->SetActive(true);
        BehaviourExtension::ExecuteDelayedAction(*this, 1, [this] { _decorativeAnimation->SetActive(false); });
    };
    _purchases =
        _progressManager->OnProductPurchased.Subscribe([self = engine::Handle(*this)](const ProductPurchasedEvent&) {
            // The event may arrive after the dialog is gone, hence the handle and this check
            // instead of a plain this.
            if (!self) return;
            // All tiles are refreshed, whichever product was bought, since each reads its own
            // state from the shop.
            self->_featuredItem->UpdateState();
            for (const auto& item : self->_dailyItems) item->UpdateState();
        });
    ConfigureFeaturedItem();
    ConfigureDailyItems();
}

// The two groups expire independently. Both timers are created by ConfigureContent, which must
// therefore have run before the first frame.
void AvatarOfferDialog::OnFrame() {
    if (!_featuredTimer->Ticking()) ConfigureFeaturedItem();
    if (!_dailyTimer->Ticking()) ConfigureDailyItems();
}

void AvatarOfferDialog::ConfigureFeaturedItem() {
    const GameProgress& progress = _progressManager->CurrentProgress();
    // The time left and the product are taken from the same progress time, so the countdown
    // belongs to the product shown.
    _featuredTimer =
        std::make_shared<ClientTimer>(progress.Config->Shop->AvatarShop.Featured.GetTimeLeftSeconds(progress.Time));
    _featuredCountdown->SetKey(_featuredTimer, 2);
    ConfigureItem(*_featuredItem, FeaturedAvatarProduct(progress), "shop.avatars.featured");
}

void AvatarOfferDialog::ConfigureDailyItems() {
    const GameProgress& progress = _progressManager->CurrentProgress();
    const AvatarsRotationConfiguration& rotation = progress.Config->Shop->AvatarShop.Common;
    _dailyTimer = std::make_shared<ClientTimer>(rotation.GetTimeLeftSeconds(progress.Time));
    _dailyCountdown->SetKey(_dailyTimer, 2);
    // The same list of ids gives the same order, so reopening the dialog within a rotation does
    // not move the tiles about.
    const std::vector<std::string> products = Shuffle(rotation.GetActiveProducts(progress.Time));
    // The loop indexes _dailyItems by product, so the rotation must offer exactly as many products
    // as the dialog has tiles.
    GLH::Assert(products.size() == _dailyItems.size());
    // Titles count from 1: the tile at index 0 is daily offer 1.
    for (size_t i = 0; i < products.size(); i++)
        ConfigureItem(*_dailyItems[i], products[i], {"shop.avatars.daily", static_cast<int32_t>(i + 1)});
}

std::vector<std::string> AvatarOfferDialog::Shuffle(const std::vector<std::string>& productIds) {
    int32_t seed = 0;
    for (const std::string& id : productIds) {
        int32_t hash = 0;
        for (const char c : id) hash = hash * 31 + c;
        seed += hash;
    }
    DeterministicRandom random = DeterministicRandom::WithSeed(seed);
    // Sorting by the random draws makes the shuffle: draws of 7, -2 and 4 for a, b and c give b,
    // c, a. A multimap keeps both ids when two draws are equal, where a map would drop one.
    std::multimap<int32_t, std::string> byDraw;
    for (const std::string& id : productIds) byDraw.emplace(random.NextInt(), id);
    std::vector<std::string> shuffled;
    for (const auto& [draw, id] : byDraw) shuffled.push_back(id);
    return shuffled;
}

void AvatarOfferDialog::ConfigureItem(AvatarShopItem& item, const std::string& productId, const TextKey& titleKey) {
    // Both callbacks copy the id, because the caller's list of products is gone by the time of a
    // click.
    item.Configure(
        productId, titleKey, [this, productId] { StartPurchase(productId); },
        [this, productId](engine::Transform& rect) { ShowPreview(productId, rect); });
}

// Nothing is bought here. The confirmation may outlast this dialog, so its callback goes through a
// handle and does nothing if the dialog is gone.
void AvatarOfferDialog::StartPurchase(const std::string& productId) {
    ShowConsumeGoldConfirmationDialog(*_activityManager,
                                      _progressManager->CurrentProgress().Shop->GetGoldPrice(productId),
                                      [self = engine::Handle(*this), productId] {
                                          if (self) self->Purchase(productId);
                                      });
}

void AvatarOfferDialog::Purchase(const std::string& productId) {
    // Checked after the confirmation, against the progress as it is by then. Results other than
    // the two handled below end the attempt without a message.
    const OperationResult result = _progressManager->CurrentProgress().Shop->CanPurchaseProduct(productId, true, false);
    if (result == OperationResult::Ok) {
        ZorAudio::PlaySound("ui_collect_valuable");
        _progressManager->PurchaseProduct(productId);
    } else if (result == OperationResult::NotEnoughGems) {
        // The callback holds its own handle to the activity manager, so it does not depend on the
        // closing dialog.
        Close([screens = _activityManager] { ShowOutOfGoldDialog(*screens); });
    }
}

void AvatarOfferDialog::ShowPreview(const std::string& productId, engine::Transform& rect) {
    const GameProgress& progress = _progressManager->CurrentProgress();
    // The preview puts the offered part together with the two other parts that the player wears
    // now. For a background, that means the worn avatar and the worn pin.
    const ProfileState& worn = *progress.Profile;
    const std::optional<ProductType> type = TypeOfAvatarProduct(progress, productId);
    const bool isAvatar = type == ProductType::Avatar, isBackground = type == ProductType::AvatarBackground;
    const bool isPin = type == ProductType::AvatarPin;
    if (!isAvatar && !isBackground && !isPin) return;
    const std::string& pinId = isPin ? productId : worn.AvatarPinId;
    engine::Object& preview = AvatarFullPreview::Make(_activityManager->Configurations().AvatarsConfiguration(),
                                                      isAvatar ? productId : worn.AvatarId,
                                                      isBackground ? productId : worn.AvatarBackgroundId, pinId);
    // For the default pin id, the pin that Make was given is replaced by null.
    if (pinId == ProfileState::DefaultAvatarPinId) preview.Get<AvatarFullPreview>()->ConfigurePin(nullptr);
    _activityManager->ShowInformationBox("shop.avatars.avatar_preview", {}, rect, VerticalPosition::Auto, false, false,
                                         {&preview});
}

// ---- an item ----

void AvatarShopItem::Configure(const std::string& productId, const TextKey& titleKey, std::function<void()> onBuy,
                               std::function<void(engine::Transform&)> onPreview) {
    // Must come first, as the injected managers are used just below.
    EnsureInjection();
    _productId = productId;
    const std::optional<ProductType> type = TypeOfAvatarProduct(_progressManager->CurrentProgress(), productId);
    // An unknown product leaves the tile hidden and the rest untouched. A later Configure with a
    // known one shows it again, which matters because tiles are reused from one rotation to the
    // next.
    Owner().SetActive(type.has_value());
    if (!type) return;
    const AvatarsClientConfiguration& looks = _configurationManager->AvatarsConfiguration();
    const bool isPin = type == ProductType::AvatarPin, isBackground = type == ProductType::AvatarBackground;
    _frame->SetActive(!isPin);
    _background->Owner().SetActive(!isPin);
    // Avatars stand on the default background; a background product is itself the picture, and its
    // _image is hidden below.
    _background->SetSprite(looks.GetAvatarBackground(isBackground ? productId : "default"));
    _image->Owner().SetActive(!isBackground);
    if (!isBackground) _image->SetSprite(isPin ? looks.GetAvatarPin(productId) : looks.GetAvatarCharacter(productId));
    // Set for every type, not just for pins, because a tile that held a pin at 0.7 may next hold
    // an avatar at full size.
    const float scale = isPin ? 0.7f : 1;
    _image->Transform().SetLocalScale({scale, scale, 1});
    _image->Owner().Get<engine::Shadow>()->SetEnabled(isPin);
    _title->SetKey(titleKey);
    _type->SetKey(Language::GetAvatarElementTypeKey(*type));
    _label->SetKey(isPin          ? Language::GetAvatarPinNameKey(productId)
                   : isBackground ? Language::GetAvatarBackgroundNameKey(productId)
                                  : Language::GetAvatarNameKey(productId));
    _buyButton->OnClick = std::move(onBuy);
    // The preview button's own transform is passed along as the place for the information box.
    _previewButton->OnClick = [this, onPreview] { onPreview(_previewButton->Transform()); };
    // Comes last, since it needs the new _productId and an active tile.
    UpdateState();
}

void AvatarShopItem::UpdateState() {
    // A hidden tile may have no valid product, so the shop is not asked about its price.
    if (!Owner().Active()) return;
    const ShopLogic& shop = *_progressManager->CurrentProgress().Shop;
    // Only ownership disables the button. A player who cannot afford the item can still click, and
    // Purchase then leads to the out-of-gold dialog.
    const bool owned = shop.CanPurchaseProduct(_productId, true, false) == OperationResult::AlreadyOwned;
    _buyButton->SetInteractable(!owned);
    if (owned) return _buyButton->SetContents({"shop.avatars.owned"});
    _buyButton->SetContents({CommonIcons::GetResourceIcon(ResourceType::Gold), L(shop.GetGoldPrice(_productId))});
}

void AvatarShopButton::OnEnabled() {
    // The picture is looked up each time the button is enabled, so it follows the rotation without
    // a timer of its own.
    CustomButton::OnEnabled();
    _featuredAvatar->SetSprite(_configurationManager->AvatarsConfiguration().GetAvatarCharacter(
        FeaturedAvatarProduct(_progressManager->CurrentProgress())));
}

}  // namespace morvik
