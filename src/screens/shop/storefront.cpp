/*
 * Gives the shop's code one way to reach the screens, the game's progress and the store. Open
 * fills three handles, and the accessors build on them in a chain: Vip() goes through Shop(),
 * Progress() and Game(). Open therefore has to come first, and code that may run while the state
 * is unavailable asks Ready() before using the chain. The remaining functions are helpers on top
 * of it for prices, names, countdowns and buy buttons.
 */
#include "screens/shop/storefront.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/scene/world.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace Storefront {

namespace {

engine::Handle<ActivityManager> TheScreens;
engine::Handle<GameProgressManager> TheGame;
engine::Handle<InAppPurchasesManager> TheStore;

// Trainers differ only in colour and stars.
TextKey HeroName(const EntityIdWithAmount& hero) {
    const std::string& id = hero.Id.value();
    const TextKey name = Language::GetHeroNameKey(id);
    if (id.find("trainer") == std::string::npos) return name;
    // Ids without "trainer" have returned by now, so the hero's configuration is looked up just
    // for trainers.
    const TextKey element = "element." + Language::Lower(GLH::Resolve(id, Rules().Battle->Heroes)->Element);
    return TextKey::Format("common.trainer_and_stars", element, name, GetRarity(hero, Rules()));
}

TextKey RewardName(const EntityIdWithAmount& reward) {
    switch (reward.Type) {
        case EntityType::Hero: return HeroName(reward);
        case EntityType::Weapon: return Language::GetWeaponNameKey(reward.Id.value());
        case EntityType::Item: return Language::GetItemNameKey(reward.Id.value());
        // The other types are named by the type alone, and their id is not read.
        default: return "resources.name." + Language::Lower(reward.Type);
    }
}

}  // namespace

void Open(ActivityManager& manager) {
    TheScreens = &manager;
    TheGame = &manager.ProgressManager();
    // The store is searched for in the world rather than passed in. If none is found, Ready()
    // stays false.
    TheStore = engine::World::Current().FindFirst<InAppPurchasesManager>();
}

// The order matters: TheGame is tested before it is used.
bool Ready() { return TheScreens && TheStore && TheGame && TheGame->HasValidGameProgress(); }

ActivityManager& Screens() { return *TheScreens; }
GameProgressManager& Game() { return *TheGame; }
InAppPurchasesManager& Store() { return *TheStore; }

const GameProgress& Progress() { return Game().CurrentProgress(); }
const ShopLogic& Shop() { return *Progress().Shop; }
const VipPackageState& Vip() { return Shop().VipPackage(); }
const PiggyBankState& Piggy() { return Shop().PiggyBank(); }
const LogicConfiguration& Rules() { return *Progress().Config; }
const ShopConfiguration& Catalogue() { return *Rules().Shop; }
const ShopClientConfiguration& Looks() { return Screens().Configurations().ShopClientConfiguration(); }

SpriteRef ProductImage(const std::string& productId) { return Looks().GetItem(productId).GetImage(); }
SpriteRef ItemImage(const std::string& itemId) {
    return Screens().Configurations().ItemsConfiguration().GetImage(itemId);
}
SpriteRef GemIcon() { return CommonIcons::GetIcon(IconType::Gold); }
LivePrice Live(std::function<int32_t()> price) {
    // The last price lives inside the lambda, which is why it is mutable. If 120 was the last
    // answer, it stays 120 while Ready() is false; before the first successful call the answer is
    // 0.
    return {[price = std::move(price), last = 0]() mutable { return Ready() ? last = price() : last; }};
}
LivePrice GemPrice(const std::string& productId) {
    return Live([productId] {
        const auto* const product = Catalogue().Products.TryGetValue(productId);  // new rules may lack it
        return product ? Shop().GetGoldPrice(**product) : 0;
    });
}

void ShowStorePrice(GenericButton& buyButton, const std::string& productId) {
    // The store delivers finished text, not a key to look up, hence the literal.
    buyButton.SetContents({TextKey::Literal(Store().GetFormattedPrice(productId))});
    buyButton.SetCostly();
}

std::shared_ptr<const IGameTimer> Countdown(const IGameTimer& timer) {
    return std::make_shared<ClientTimer>(timer.SecondsLeft());
}

// The text gets a copy of the seconds left, so this has to be called again when the timer's end
// moves.
void ShowCountdown(StyledText& text, const IGameTimer& timer) { text.SetKey(Countdown(timer), 2); }

TextKey RewardLine(const EntityIdWithAmount& reward) {
    return TextKey::Format("$.", TextKey::Format("common.amount_and_name", reward.Amount, RewardName(reward)));
}

void SetGrey(engine::Image& image, bool grey) {
    image.SetMaterial(grey ? UiStyles::Instance().GrayscaleMaterial : nullptr);
}

// The line is a sibling of the button and is found again by its name. Two such buttons under one
// parent would share a single line, so each needs a parent of its own.
bool ShowIfOnOrder(GenericButton& buyButton, const std::string& productId) {
    static const UiTemplateReference Line("shop/on_order");
    engine::Object& button = buyButton.Owner();
    engine::Handle<engine::Object> line = button.Parent()->Find("OnOrder");
    const bool onOrder = Store().IsOnOrder(productId);
    if (onOrder && !line) {
        line = &Line->Instantiate(button.Parent());
        engine::Transform& place = line->Transform();
        line->SetName("OnOrder");
        // The place is copied once, when the line is created. If the button is moved or resized
        // later, the line does not follow.
        place.SetAnchors(button.Transform().AnchorMin(), button.Transform().AnchorMax());
        place.SetPivot(button.Transform().Pivot());
        place.SetAnchoredPosition(button.Transform().AnchoredPosition());
        place.SetSize({static_cast<float>(buyButton.MinimumWidth()), static_cast<float>(buyButton.Height())});
    }
    // The button is brought back only when the line changes state, for example when the order has
    // just ended. With no order and no visible line, the button's own state is left alone, so a
    // caller that hid it for another reason keeps it hidden.
    if (line && line->Active() != onOrder) {
        line->SetActive(onOrder);
        button.SetActive(true);
    }
    // Repeated on each call during an order, so a button that was shown again in the meantime does
    // not appear beside the line.
    if (onOrder) button.SetActive(false);
    return onOrder;
}

// Other results end without a purchase and without a message. The callback runs before this
// returns, so references it captured need to last no longer than the call.
void BuyIfPossible(const std::string& productId, const std::function<void()>& buy) {
    switch (Shop().CanPurchaseProduct(productId, true, false)) {
        case OperationResult::Ok: return buy();
        case OperationResult::NotEnoughGems: return ShowOutOfGoldDialog(Screens());
        case OperationResult::SoldOut: return ShowProductSoldoutDialog(Screens());
        default: return;
    }
}

}  // namespace Storefront

}  // namespace morvik
