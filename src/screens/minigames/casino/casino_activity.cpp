/*
 * Carries out the casino screen's picks against the player's casino state and leaves the drawing
 * to its view. A tap reaches PickCard, which checks the state and asks about the price.
 * CheckTimeAndPickCard then sends the operation, and the answer returns to the view as the index
 * of the picked card.
 */
#include "screens/minigames/casino/casino_activity.h"

#include "client/progress/game_progress_manager.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/minigames/casino_operations.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"
#include "screens/minigames/casino/casino_view_controller.h"
#include "screens/minigames/openers.h"
#include "screens/shop/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(CasinoActivity) = {};

void StartCasinoActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<CasinoActivity>()); }

const CasinoState& CasinoActivity::Casino() {
    const BuildingState* const casino =
        Manager().ProgressManager().CurrentProgress().Base->GetUniqueBuilding(BuildingType::Casino, false);
    GLH::Assert(casino != nullptr);
    return *casino->As<CasinoState>();
}

void CasinoActivity::ShowLightweightNotification(const char* message) {
    constexpr int32_t AboveTheTable = 350;
    Manager().ShowLightweightNotification(message, AboveTheTable);
}

void CasinoActivity::Enter() {
    InstantiateView(_view);
    Activity::Enter();
    _view->Prepare(*this);
}

void CasinoActivity::Resume() {
    _view->RefreshIfInterrupted();
    // Touches only the cards that are open to a pick, so it does no harm right after a full
    // refresh.
    _view->RefreshPrices();
}

void CasinoActivity::Leave() {
    StopAllRoutines();
    Activity::Leave();
}

void CasinoActivity::PickCard(bool firstDraw, std::function<void()> onConfirm) {
    switch (Casino().CanPickCard(firstDraw)) {
        case OperationResult::Ok: break;
        case OperationResult::OutOfTime: return DealAnew();
        case OperationResult::NotEnoughGems: return ShowOutOfGoldDialog(Manager());
        default: return ShowLightweightNotification("common.error.generic");
    }
    const int32_t price = Casino().GetCurrentPickCardGemsCost();
    if (price < 1) return CheckTimeAndPickCard(firstDraw, onConfirm);
    ShowConsumeGoldConfirmationDialog(Manager(), price, [=, this] { CheckTimeAndPickCard(firstDraw, onConfirm); });
}

// The deal may have run out under the question.
void CasinoActivity::CheckTimeAndPickCard(bool firstDraw, const std::function<void()>& onConfirm) {
    // A first draw has no running deal yet, so the timer is checked only for later picks.
    if (!firstDraw && !Casino().NextCardsTimer().Ticking()) return DealAnew();
    // Leaves before onConfirm, so the cards stay open to another tap.
    if (Manager().ProgressManager().MustWait()) return;
    // Must come before sending: the view puts up its loading indicator here, and ShowClaimedCard
    // takes it down again.
    onConfirm();
    Manager().ProgressManager().PickCasinoClassCard(firstDraw, [this](const PickCasinoClassCardOperation& operation) {
        // On an inactive screen nothing is revealed and the loading indicator stays on, by which
        // RefreshIfInterrupted can tell on Resume that the stored state has to be shown.
        if (Status == ActivityStatus::Active) _view->ShowClaimedCard(operation.PickedCardIndex);
    });
}

void CasinoActivity::DealAnew() {
    ShowLightweightNotification("casino.class_game.draw.out_of_time");
    // Reads the timer afresh, so with the deal run out the cards are laid out as for a first draw.
    _view->DrawCards();
}

}  // namespace morvik
