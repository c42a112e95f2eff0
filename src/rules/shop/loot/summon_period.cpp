/*
 * Finds the end of a summon by asking one source after another: the started lottery periods, the
 * featured rotation, then the seasonal event it belongs to. The first that knows the summon
 * answers, and HasSummonEnded compares that end with the current time.
 */
#include "rules/shop/loot/summon_period.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

std::optional<int64_t> EndOfSummon(const GameProgress& progress, const LotteryProductDefinition& summon) {
    const ShopLogic& shop = *progress.Shop;
    // Schedule() is not null here, since a state without a period matches no product.
    if (const ScheduledLotteryState* state = shop.GetIScheduledLotteryStateByProduct(summon))
        return state->Schedule()->EndDate;

    const std::string& id = summon.SingleProductId();
    if (const int64_t end = shop.LotteryFeaturedRotationState->EndOfProduct(id); end > 0) return end;
    // In the rotation, but with no end known: the 0 makes HasSummonEnded say yes.
    if (GLH::Any(progress.Config->Shop->Lottery.FeaturedRotation,
                 [&](const RotationElement& element) { return element.ProductId == id; }))
        return 0;

    const std::string eventId = summon.AssociatedEvent.value_or("");
    if (eventId.empty() || progress.Config->Events->GetEventType(eventId) != EventType::Seasonal) return std::nullopt;
    const GenericEventDefinition* season = progress.Events->GetOngoingEvent(EventType::Seasonal, true);
    return season && season->Id == eventId ? season->EndTime() : 0;
}

bool HasSummonEnded(const GameProgress& progress, const LotteryProductDefinition& summon) {
    const std::optional<int64_t> end = EndOfSummon(progress, summon);
    // A summon without an end never counts as ended. The end itself is already outside the period.
    return end && *end <= progress.Time;
}

}  // namespace morvik
