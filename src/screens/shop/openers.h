/*
 * Declares the functions through which other code opens the shop's dialogs and starts purchases,
 * without including the dialogs' own headers. Each takes the activity manager first, then what the
 * dialog is about, then the callbacks for its outcome. Callbacks and pointers that may be left out
 * stand last with an empty default.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "core/time/game_timer_interface.h"

namespace morvik {

namespace engine {
class Sprite;
}

// Forward declarations are enough, since these classes appear here only as references or inside
// shared pointers. A caller that builds or reads one needs its full header.
class ActivityManager;
class LotteryTokenItemConfiguration;
class OfferState;
class ProductDefinition;
class PurchasePayload;

bool ClaimChallengeSeasonAdditionalValorChestsIfNeeded(ActivityManager& screens, std::function<void()> onConcluded);
void ShowOutOfGoldDialog(ActivityManager& screens, bool hideOtherTabs = false,
                         std::function<void()> onChangeActivity = {});
// A number picks this overload and a callable the next one. With a callable, whatever it captures
// must live for as long as the price can be asked.
void ShowConsumeGoldConfirmationDialog(ActivityManager& screens, int32_t consumed, std::function<void()> onConfirmed);
void ShowConsumeGoldConfirmationDialog(ActivityManager& screens, std::function<int32_t()> price,
                                       std::function<void()> onConfirmed);  // a price that time changes
// The two values share a type, as do the two titles, so swapped arguments would still compile: the
// previous value goes first.
void ShowCapIncreasedDialog(ActivityManager& screens, int32_t previousValue, int32_t currentValue,
                            const std::string& title, std::shared_ptr<engine::Sprite> productSprite,
                            const std::string& itemTitle);
// Defaults go by position: to give updateState without a payload, pass {} for the payload.
void StartPurchaseIfPossible(ActivityManager& screens, const ProductDefinition& product,
                             std::shared_ptr<const PurchasePayload> payload = {},
                             std::function<void()> updateState = {});
void ShowShopConfirmationDialog(ActivityManager& screens, const ProductDefinition& productDefinition,
                                std::function<void()> onConfirmed);
// When left out, the timer arrives as a null pointer, so the definition has to test it before use.
void ShowBuyBundleDialog(ActivityManager& screens, const ProductDefinition& productDefinition,
                         std::function<void()> purchaseProductAction,
                         std::shared_ptr<const IGameTimer> rotationTimer = {});
void ShowBuyBattleItemDialog(ActivityManager& screens, const std::string& itemId);
void ShowBattleItemPurchaseCompleteDialog(ActivityManager& screens, const std::string& itemId, int32_t amount);
// Two flags in a row compile in either order: recurring comes before claimForFree.
void ShowGemPurchaseCompletedDialog(ActivityManager& screens, int32_t gemAmount, bool recurring, bool claimForFree);
void ShowProductSoldoutDialog(ActivityManager& screens);
void ShowOfferDialog(ActivityManager& screens, const OfferState& offerState, bool showInactive = false);
void ShowVipOfferDialogIfReady(ActivityManager& screens);
void ShowVipOfferDialog(ActivityManager& screens);
void ShowVipBoostOfferDialog(ActivityManager& screens);
void ShowVipAdvertDialog(ActivityManager& screens);
void ShowVipPassExpiredDialog(ActivityManager& screens);
void ShowVipBoostExpiredDialog(ActivityManager& screens);
void ShowPiggyBankDialog(ActivityManager& screens);
void ShowPiggyBankItemRevealDialog(ActivityManager& screens, int32_t bagIndex);
// Confirming needs a callback, while cancelling may go unanswered; the shield's dialog below
// follows the same pattern.
void ShowConfirmPiggyBankTrashBagDialog(ActivityManager& screens, std::function<void()> onConfirmed,
                                        std::function<void()> onCancelled = {});
void OnPiggyBankStashEmptied(ActivityManager& screens);
void ShowConfirmDisableShieldDialog(ActivityManager& screens, std::function<void()> onConfirmed,
                                    std::function<void()> onCancelled = {});
void ShowLotteryTokenConfirmationDialog(ActivityManager& screens, const LotteryTokenItemConfiguration& lotteryItem,
                                        int32_t ownedAmount, std::function<void()> onConfirm);

}  // namespace morvik
