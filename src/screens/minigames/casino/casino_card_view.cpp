/*
 * Shows a casino card face up or face down and animates its turning, growing and shrinking. A
 * movement first ends the one held in _movement. The animated ones register a finalizer that puts
 * the card into its end state, so that one cut short does not leave it half turned or half grown.
 * Turning a card face down also clears CardIndex, so callers set the index only after they have
 * started a movement.
 */
#include "screens/minigames/casino/casino_card_view.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/resource_type.h"
#include "screens/minigames/casino/casino_activity.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(CasinoCardView) = {FIELD(_pickButton), FIELD(_pickOverlay), FIELD(_hiddenCard),  FIELD(_shownCard),
                                    FIELD(_cost),       FIELD(_reward),      FIELD(_rewardedText)};

void CasinoCardView::SetOnClick(std::function<void()> action) { _pickButton->OnClick = std::move(action); }

void CasinoCardView::SetContents(const CasinoClassCard& card, CasinoActivity& activity) {
    const std::string itemId = ItemsInventory::GetEmblemItemId(card.HeroClass);
    _reward->InitItem(itemId, card.Amount, 0, true, true);
    _reward->Get<engine::CanvasGroup>()->SetAlpha(card.Amount > 0 ? 1 : 0.35f);
    // The activity is captured by reference and has to outlive this handler.
    _reward->OnClick = [this, itemId, &activity] {
        activity.ShowInformationBox(Language::GetItemNameKey(itemId),
                                    activity.Manager().Configurations().GetItemDescription(itemId),
                                    _reward->Transform(), 0, engine::Alignment::MiddleCenter);
    };
}

void CasinoCardView::MarkAsClaimed(bool claimed, bool showAsEmpty) {
    _rewardedText->Owner().Parent()->SetActive(claimed);  // with its plate
    // The text and colour matter only while the plate is shown, so showAsEmpty has no visible
    // effect when claimed is false.
    _rewardedText->SetKey(showAsEmpty ? "casino.class_game.empty" : "common.claimed");
    _rewardedText->SetColor(showAsEmpty ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
}

void CasinoCardView::ShowPick(bool show, int32_t price) {
    // The overlay doubles as the record that CanBePicked reads.
    _pickOverlay->SetActive(show);
    _pickButton->SetInteractable(show);
    _cost->Owner().Parent()->SetActive(price > 0);  // with its plate
    if (price > 0) _cost->Configure(ResourceType::Gold, price, false, false, true);
}

bool CasinoCardView::CanBePicked() const { return _pickOverlay->Active(); }

void CasinoCardView::ShowCard(bool show) {
    _hiddenCard->SetActive(!show);
    _shownCard->SetActive(show);
    _isHidden = !show;
    // A card that lies face down stands for none of the deal's cards, even if it showed a claimed
    // one before.
    if (!show) CardIndex = -1;
}

// ---- movements ----

void CasinoCardView::FinishMovement() {
    if (_movement) _movement->Kill();
}

void CasinoCardView::FlipCard(bool show, float duration) {
    FinishMovement();
    _movement = BehaviourExtension::StartTask(*this, FlipCardAnimation(show, duration));
}

Routine CasinoCardView::FlipCardAnimation(bool show, float duration) {
    // At 0.5 quarters the card stands at 45 degrees and 1.1 times its size; at 1 or -1 it is
    // edge-on and 1.2 times its size.
    const auto turn = [this](float quarters) {
        Transform().SetLocalRotation({0, 90 * quarters, 0});
        Transform().SetLocalScale(1 + 0.2f * std::abs(quarters));
    };
    // The copied turn holds a bare pointer to the card, so the handle is tested before turn is
    // called.
    Task::Current().AddFinalizer([=, card = engine::Handle<CasinoCardView>(this)] {
        if (!card) return;
        card->ShowCard(show);
        turn(0);
    });
    co_yield Task::GenericTween(duration / 2, turn);
    // The sides change while the card is edge-on. The second half then runs from -90 back to 0
    // degrees, not on to 180, so the new side does not end up mirrored.
    ShowCard(show);
    co_yield Task::GenericTween(duration / 2, [turn](float phase) { turn(phase - 1); });
}

void CasinoCardView::Draw(float duration, bool showCard) {
    FinishMovement();
    ShowCard(showCard);
    Scale(duration, true);
}

void CasinoCardView::Undraw(float duration) {
    FinishMovement();
    // Turns the card face down at once, before it starts to shrink.
    ShowCard(false);
    Scale(duration, false);
}

void CasinoCardView::Scale(float duration, bool draw) {
    // The finalizer of DrawCardAnimation comes through here with a duration of 0: it sets the end
    // size and starts no new movement.
    if (duration < 0.01f) return Transform().SetLocalScale(draw ? 1 : 0);
    _movement = BehaviourExtension::StartTask(*this, DrawCardAnimation(duration, draw));
}

Routine CasinoCardView::DrawCardAnimation(float duration, bool draw) {
    Task::Current().AddFinalizer([draw, card = engine::Handle<CasinoCardView>(this)] {
        if (card) card->Scale(0, draw);
    });
    co_yield Task::GenericTween(duration,
                                [this, draw](float phase) { Transform().SetLocalScale(draw ? phase : 1 - phase); });
}

}  // namespace morvik
