/*
 * Finds the state object behind each slot and answers questions that span several of them: which
 * slot a product is sold from, how many products are unseen, and who must hear of a sale.
 * Counting, marking and selling share one list of slots, so adding a slot there changes all three.
 * Battle items are outside that list and are handled by separate calls.
 */
#include <array>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/bundle_states.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// The shop's view of all slots that show one product at a time.

namespace morvik {

namespace {

// Those behind the shop's badge. The featured summon and the battle items have marks of their own.
constexpr std::array SlotsOfTheBadge = {ProductRotationSlot::Slot1,
                                        ProductRotationSlot::Slot2,
                                        ProductRotationSlot::Slot3,
                                        ProductRotationSlot::EventBundle,
                                        ProductRotationSlot::SecondEventBundle,
                                        ProductRotationSlot::WarBundle,
                                        ProductRotationSlot::EmblemBundle,
                                        ProductRotationSlot::MonthlyOffer,
                                        ProductRotationSlot::WeeklyOffer};

}  // namespace

const IProductRotationState& ShopLogic::GetRotationState(ProductRotationSlot slot) const {
    switch (slot) {
        case ProductRotationSlot::Slot1: return *Slot1RotationState;
        case ProductRotationSlot::Slot2: return *Slot2RotationState;
        case ProductRotationSlot::Slot3: return *Slot3RotationState;
        case ProductRotationSlot::LotteryFeatured: return *LotteryFeaturedRotationState;
        case ProductRotationSlot::EventBundle: return *EventBundleState;
        case ProductRotationSlot::WarBundle: return *WarBundleState;
        case ProductRotationSlot::BattleItemBundle: return *BattleItemBundleState;
        case ProductRotationSlot::EmblemBundle: return *EmblemBundlesRotationState;
        case ProductRotationSlot::MonthlyOffer: return *MonthlyOfferRotationState;
        case ProductRotationSlot::WeeklyOffer: return *WeeklyOfferRotationState;
        case ProductRotationSlot::SecondEventBundle: return *SecondEventBundleState;
    }
    // Reached by a value without a case above. A new slot needs its own case there, and leaving
    // out a default lets compilers warn when it is missing.
    throw GameLogicException("Unhandled product rotation slot " + NameOf(slot));
}

// Reuses the switch of the const version so that the two cannot drift apart. This method is itself
// not const, so callers holding a const shop cannot get a changeable state through it.
IProductRotationState& ShopLogic::RotationState(ProductRotationSlot slot) {
    return const_cast<IProductRotationState&>(GetRotationState(slot));
}

// Several slots may hold it: the first that can sell it decides, or else the first that still runs. On other servers
// the first one's empty stock counts for all, but for the war's.
const IProductRotationState* ShopLogic::RotationStateHolding(const std::string& productId) const {
    using enum ProductRotationSlot;
    // The best match so far that cannot sell right now; it is returned if no later slot does
    // better.
    const IProductRotationState* holder = nullptr;
    for (const ProductRotationSlot slot : {Slot1, Slot2, Slot3, EventBundle, SecondEventBundle, BattleItemBundle,
                                           EmblemBundle, MonthlyOffer, WeeklyOffer, WarBundle}) {
        const ProductDefinition* product = GetRotationState(slot).CurrentProduct();
        if (!product || product->Id != productId) continue;
        const IProductRotationState& state = GetRotationState(slot);
        const bool runs = state.Timer().Ticking();
        // A running slot with stock ends the search at once, so the order of the list decides
        // between two that could both sell.
        if (runs && !state.SoldOut()) return &state;
        // Without HouseRules, a sold-out first match is returned even if a later slot has stock.
        // With them the search goes on: if Slot1 is sold out and WarBundle runs with stock,
        // WarBundle is returned.
        if (!_gameProgress->Config->HouseRules && !holder && state.SoldOut()) return &state;
        // A stopped holder gives way to a running one, but a running holder stays, so the earliest
        // running slot is kept. Null remains when no slot shows the product.
        if (!holder || (runs && !holder->Timer().Ticking())) holder = &state;
    }
    return holder;
}

// Each slot is told, not just the one that RotationStateHolding would pick, and has to compare the
// product id itself. If two rotations currently have the same product, one sale lowers the stock
// of both.
void ShopLogic::OnRotatingProductSold(const std::string& productId) {
    for (const ProductRotationSlot slot : SlotsOfTheBadge) RotationState(slot).OnProductSold(productId);
    BattleItemBundleState->OnProductSold(productId);
}

int32_t ShopLogic::UnseenRotatingProductsCount() const {
    return GLH::Count(SlotsOfTheBadge, [this](ProductRotationSlot slot) {
        const IProductRotationState& state = GetRotationState(slot);
        // An empty slot can still carry an unseen mark, so it is left out before the timer or the
        // switch is asked.
        if (state.NewProductSeen || !state.CurrentProduct()) return false;
        switch (slot) {
            case ProductRotationSlot::EventBundle:
            case ProductRotationSlot::SecondEventBundle:
            case ProductRotationSlot::WarBundle: return state.Timer().Ticking();
            case ProductRotationSlot::EmblemBundle: return _config->EmblemBundlesEnabled;
            default: return true;
        }
    });
}

// Marks the slots that the count skips as well. A product that appears later in such a slot counts
// as new only once the slot's state clears the mark again.
void ShopLogic::MarkRotatingProductsAsSeen() {
    for (const ProductRotationSlot slot : SlotsOfTheBadge) RotationState(slot).MarkAsSeen();
}

// Goes by the mark alone: unlike the count above, it does not ask whether there is a product to
// show.
int32_t ShopLogic::UnseenBattleItemProductsCount() const { return BattleItemBundleState->NewProductSeen ? 0 : 1; }

void ShopLogic::MarkBattleItemProductsAsSeen() { BattleItemBundleState->MarkAsSeen(); }

}  // namespace morvik
