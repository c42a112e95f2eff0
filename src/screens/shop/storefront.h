#pragma once

#include <functional>
#include <string>

#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

namespace engine {
class Image;
}

class ActivityManager;
class EntityIdWithAmount;
class GameProgress;
class GameProgressManager;
class GenericButton;
class IGameTimer;
class InAppPurchasesManager;
class LogicConfiguration;
class PiggyBankState;
class ShopClientConfiguration;
class ShopConfiguration;
class ShopLogic;
class StyledText;
class VipPackageState;
struct LivePrice;

// What all the shop's screens, rows and dialogs read. The state and the configuration can be replaced while one of them
// is open, so they keep ids and ask here every time.
namespace Storefront {

void Open(ActivityManager& manager);
bool Ready();  // the app runs, and its state takes operations

ActivityManager& Screens();
GameProgressManager& Game();
InAppPurchasesManager& Store();

const GameProgress& Progress();
const ShopLogic& Shop();
const VipPackageState& Vip();
const PiggyBankState& Piggy();
const LogicConfiguration& Rules();
const ShopConfiguration& Catalogue();
const ShopClientConfiguration& Looks();

SpriteRef ProductImage(const std::string& productId);  // the placeholder for one without looks
SpriteRef ItemImage(const std::string& itemId);
SpriteRef GemIcon();
LivePrice Live(std::function<int32_t()> price);  // asks the state, but not while it is being fetched anew
LivePrice GemPrice(const std::string& productId);
void ShowStorePrice(GenericButton& buyButton, const std::string& productId);  // which takes real money then

// Counts down from what the timer has left now, and holds nothing of the state.
std::shared_ptr<const IGameTimer> Countdown(const IGameTimer& timer);
void ShowCountdown(StyledText& text, const IGameTimer& timer);
TextKey RewardLine(const EntityIdWithAmount& reward);  // a bullet, the amount and the name
void SetGrey(engine::Image& image, bool grey);

// While the payment for the product is still on its way, a line that says so takes the place of the button that sells
// it. Answers whether it does.
bool ShowIfOnOrder(GenericButton& buyButton, const std::string& productId);

// Runs `buy` when the product can be bought with gems now, and else says that gems are missing or that it is sold out.
void BuyIfPossible(const std::string& productId, const std::function<void()>& buy);

}  // namespace Storefront

// The shop, its dialogs, the VIP pass, the piggy bank, and what is shown when a purchase arrives.
void RegisterShopTypes();

}  // namespace morvik
