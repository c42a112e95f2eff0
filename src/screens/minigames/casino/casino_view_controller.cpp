/*
 * Lays out the casino's cards from the stored deal and runs the rounds of drawing, shuffling and
 * picking. Refresh rebuilds the table from the state, while DrawCards turns unclaimed cards down,
 * shuffles the views and opens them to a tap. The tap goes to the activity, which calls back
 * through OnPickConfirmed when the pick is sent and ShowClaimedCard when it is answered;
 * AnnounceClaim follows a second later and reveals the rest. After a pick, CardIndex and not the
 * place on the table tells which claimed card a view shows.
 */
#include "screens/minigames/casino/casino_view_controller.h"

#include <algorithm>
#include <numeric>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/time/client_timer.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/minigames/casino_state.h"
#include "rules/state/game_progress.h"
#include "screens/minigames/casino/casino_activity.h"
#include "screens/minigames/casino/casino_card_view.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(CasinoViewController) = {FIELD(_activityLayout), FIELD(_tabs), FIELD(_cardPositions),    FIELD(_cards),
                                          FIELD(_timerContainer), FIELD(_hint), FIELD(_loadingIndicator), FIELD(_timer),
                                          FIELD(_drawButton)};

namespace {

constexpr float RevealSeconds = 0.25f;

// Needs at least one item, since size() - 1 would wrap around for an empty list. With three items,
// a draw of 1.7 gives place 1, and a draw of exactly 3 is brought back to place 2.
size_t PickAndRemove(std::vector<size_t>& items) {
    const size_t place =
        std::min(static_cast<size_t>(UiMath::RandomRange(0, static_cast<float>(items.size()))), items.size() - 1);
    const size_t item = items[place];
    items.erase(items.begin() + place);
    return item;
}

}  // namespace

const CasinoState& CasinoViewController::Casino() const { return _activity->Casino(); }

bool CasinoViewController::DealRuns() const { return Casino().NextCardsTimer().Ticking(); }

bool CasinoViewController::AnswerIsAwaited() const {
    return _activity->Manager().ProgressManager().WaitsForContinuation();
}

// ---- showing the state ----

void CasinoViewController::Prepare(CasinoActivity& activity) {
    using enum TabType;
    _activity = activity;
    _activityLayout->SetCloseButtonAction([&activity] { activity.GoBack(); });
    _drawButton->OnClick = [this] { DrawCards(); };
    for (const auto& card : _cards) card->SetOnClick([this, card] { OnCardPicked(*card); });
    _tabs->Prepare({CasinoClassGame, CasinoComingSoon, CasinoComingSoon}, std::vector{CasinoClassGame});
    _tabs->SwitchTab(CasinoClassGame);
    _tick = activity.Manager().ProgressManager().OnTick.Subscribe([this] {
        if (IsActive()) OnTick();
    });
    Refresh();
}

void CasinoViewController::RefreshIfInterrupted() {
    // An indicator that is on while no answer is awaited means that the answer came without being
    // shown, so the table is rebuilt from the state.
    if (_wasHidden || (_loadingIndicator->Active() && !AnswerIsAwaited())) Refresh();
}

void CasinoViewController::Refresh() {
    StopAllRoutines();
    StopDrawing();
    _wasHidden = false;
    // Makes an answer that arrives after this refresh redraw the table instead of turning over a
    // card from an earlier layout.
    _lastCardPicked = nullptr;
    _firstDraw = !DealRuns();
    // OnPickConfirmed moves the indicator onto the tapped card; with no such card it goes back to
    // its own place.
    _loadingIndicator->Transform().SetAnchoredPosition({});
    _loadingIndicator->SetActive(AnswerIsAwaited());
    UpdateTimer();
    UpdateDrawButton();
    for (int32_t index = 0; index < std::ssize(_cards); index++) ShowStoredCard(index);
    // Without a running deal the first draw starts by itself after half a second, but not while an
    // answer is awaited, as that answer may bring the deal.
    if (!_firstDraw || AnswerIsAwaited()) return;
    // Keeps the player from starting the same draw by hand during the delay.
    _drawButton->SetInteractable(false);
    BehaviourExtension::ExecuteDelayedAction(*this, 0.5f, [this] { DrawCards(); });
}

// Without a deal the view shrinks away at once. While an answer is awaited, or if the deal has
// fewer cards than the table, it lies face down. Otherwise it shows the deal's card of the same
// index, claimed or not.
void CasinoViewController::ShowStoredCard(int32_t index) {
    CasinoCardView& card = *_cards[index];
    card.Transform().SetAnchoredPosition(_cardPositions.at(index)->Transform().AnchoredPosition());
    card.ShowPick(false);
    if (!DealRuns()) return card.Undraw(0);
    if (AnswerIsAwaited() || index >= std::ssize(Casino().CurrentCards())) return card.Draw(0.5f, false);
    card.SetContents(Casino().CurrentCards()[index], *_activity);
    card.Draw(0.5f, true);
    // Set after Draw, which first ends a running movement; one that was turning the card down
    // would reset the index to -1. Unclaimed cards keep -1 although they lie face up.
    card.CardIndex = Casino().IsClaimed(index) ? index : -1;
    card.MarkAsClaimed(Casino().IsClaimed(index), false);
}

void CasinoViewController::OnTick() {
    RefreshIfInterrupted();
    // Past this line the deal has run out while its cards still lie on the table. The button then
    // offers a new draw and the hint replaces the timer, until DrawCards sets _firstDraw again.
    if (_firstDraw || DealRuns()) return;
    UpdateDrawButton();
    UpdateTimer();
}

void CasinoViewController::UpdateDrawButton() {
    const int32_t maxDraws = _activity->Manager().ProgressManager().CurrentProgress().Config->Casino->ClassGameMaxDraws;
    // Claims count only while their deal runs. With a maximum of 4 and 4 cards claimed, the button
    // is off and says that all are used; once the timer stops, the same count no longer blocks a
    // draw.
    const bool allUsed = DealRuns() && Casino().CardsClaimedCount() >= maxDraws;
    _drawButton->SetContents({allUsed      ? "casino.class_game.shuffle.all_used"
                              : DealRuns() ? "casino.class_game.shuffle"
                                           : "casino.class_game.draw"});
    _drawButton->SetInteractable(!allUsed && !AnswerIsAwaited());
}

void CasinoViewController::UpdateTimer() {
    _timerContainer->SetActive(DealRuns());
    _hint->SetActive(!DealRuns());
    if (DealRuns()) _timer->SetKey(std::make_shared<ClientTimer>(Casino().NextCardsTimer().SecondsLeft()), 2);
}

// ---- laying out ----

// Cards that are caught between two places go home.
void CasinoViewController::StopDrawing() {
    if (!_drawing || !_drawing->IsAlive()) return;
    _drawing->Kill();
    for (size_t i = 0; i < _cards.size(); i++)
        _cards[i]->Transform().SetAnchoredPosition(_cardPositions.at(i)->Transform().AnchoredPosition());
}

void CasinoViewController::DrawCards() {
    StopAllRoutines();
    StopDrawing();
    UpdateTimer();
    // Stays off through the shuffle and the pick, until UpdateDrawButton decides anew, as
    // AnnounceClaim has it do.
    _drawButton->SetInteractable(false);
    _drawing = BehaviourExtension::StartTask(*this, DrawCardsAnimation());
}

Routine CasinoViewController::DrawCardsAnimation() {
    // Taken again here, because the deal may have run out since the last refresh.
    _firstDraw = !DealRuns();
    ZorAudio::PlaySound("casino_flip");
    for (const auto& card : _cards) {
        card->ShowPick(false);
        if (_firstDraw) {
            // On a first draw the cards grow in face down, which also clears the indices left from
            // an earlier deal. Later draws turn down only unclaimed cards, whose index of -1 must
            // not count as claimed.
            card->Draw(0.2f, false);
        } else if (!Casino().IsClaimed(card->CardIndex)) {
            card->FlipCard(false, 0.2f);
        }
    }
    // Outlasts the movements of 0.2 seconds, so the shuffle starts with settled cards.
    co_yield Task::WaitForSeconds(0.5f);
    co_yield ShuffleCards(5);
    // Claimed cards can be tapped as well, since the tapped view does not decide which card is
    // picked.
    for (const auto& card : _cards) card->ShowPick(true, Casino().GetCurrentPickCardGemsCost());
}

void CasinoViewController::RefreshPrices() {
    for (const auto& card : _cards)
        if (card->CanBePicked()) card->ShowPick(true, Casino().GetCurrentPickCardGemsCost());
}

// Only a show: each time, the cards change places in pairs.
Routine CasinoViewController::ShuffleCards(int32_t times) {
    for (int32_t round = 0; round < times; round++) {
        std::vector<Vector2> from;
        for (const auto& card : _cards) from.push_back(card->Transform().AnchoredPosition());
        // Starts as a copy, so a card left without a partner stays where it is.
        std::vector<Vector2> to = from;
        std::vector<size_t> unpaired(_cards.size());
        std::iota(unpaired.begin(), unpaired.end(), 0);
        // With five cards, two pairs change places and one card rests. If 2 is drawn first and
        // then 0, the targets of cards 2 and 0 are swapped, and the loop goes on with 1, 3 and 4.
        while (unpaired.size() > 1) {
            const size_t first = PickAndRemove(unpaired);
            std::swap(to[first], to[PickAndRemove(unpaired)]);
        }
        ZorAudio::PlaySound("casino_shuffle");
        // The references stay valid because the routine, and with it both lists, is suspended here
        // until the tween is over.
        co_yield Task::GenericTween(0.3f, [&](float phase) {
            for (size_t i = 0; i < _cards.size(); i++)
                _cards[i]->Transform().SetAnchoredPosition(Lerp(from[i], to[i], phase));
        });
    }
}

// ---- picking ----

void CasinoViewController::OnCardPicked(CasinoCardView& cardPicked) {
    // Remembered before the call, since a pick that costs nothing can reach OnPickConfirmed within
    // it.
    _lastCardPicked = cardPicked;
    _activity->PickCard(_firstDraw, [this] { OnPickConfirmed(); });
}

void CasinoViewController::OnPickConfirmed() {
    // Closes all cards, so that no second pick can start while this one is under way.
    for (const auto& card : _cards) card->ShowPick(false);
    if (_lastCardPicked)
        _loadingIndicator->Transform().SetAnchoredPosition(_lastCardPicked->Transform().AnchoredPosition());
    _loadingIndicator->SetActive(true);
}

void CasinoViewController::ShowClaimedCard(int32_t cardIndex) {
    if (!_lastCardPicked) return Refresh();  // it was picked before the screen was last opened
    _loadingIndicator->SetActive(false);
    // A deal runs from now on, and OnTick needs this to notice when it ends.
    _firstDraw = false;
    const CasinoClassCard& card = Casino().CurrentCards().at(cardIndex);
    _lastCardPicked->SetContents(card, *_activity);
    // Hides the plate from an earlier claim until AnnounceClaim marks the new one.
    _lastCardPicked->MarkAsClaimed(false, false);
    _lastCardPicked->FlipCard(true, RevealSeconds);
    // Follows FlipCard for the same reason as in ShowStoredCard. If the view showed another
    // claimed card, that card now has no view, and ShowAllHiddenCards finds it a new one.
    _lastCardPicked->CardIndex = cardIndex;
    ZorAudio::PlaySound("casino_flip");
    // The amount is copied, as the reference into the state's list may no longer hold a second
    // later.
    BehaviourExtension::ExecuteDelayedAction(*this, 1, [this, amount = card.Amount] { AnnounceClaim(amount); });
}

void CasinoViewController::AnnounceClaim(int32_t amount) {
    _lastCardPicked->MarkAsClaimed(true, amount == 0);
    if (amount > 0) _activity->ShowLightweightNotification("casino.class_game.draw.claimed");
    ZorAudio::PlaySound(amount > 0 ? "ui_collect_valuable" : "casino_blank");
    ShowAllHiddenCards();
    UpdateTimer();
    UpdateDrawButton();
}

// Every card of the deal that is not on the table goes to a view that lies face down: those that are not claimed, and a
// claimed one whose own view was tapped again.
void CasinoViewController::ShowAllHiddenCards() {
    const std::vector<CasinoClassCard>& deal = Casino().CurrentCards();
    auto next = _cards.begin();
    // If the first of four views shows card 2 after the first pick, card 0 goes to the second
    // view, card 1 to the third, card 2 is skipped and card 3 goes to the fourth.
    for (int32_t index = 0; index < std::ssize(deal); index++) {
        if (std::ranges::any_of(_cards, [=](const auto& card) { return card->CardIndex == index; })) continue;
        next = std::find_if(next, _cards.end(), [](const auto& card) { return card->IsHidden(); });
        if (next == _cards.end()) return;
        // Moves on past the view just used: it still counts as hidden until its flip is half done,
        // so a search from the same place would find it again.
        CasinoCardView& card = **next++;
        card.SetContents(deal[index], *_activity);
        card.MarkAsClaimed(Casino().IsClaimed(index), false);
        card.FlipCard(true, RevealSeconds);
        // Unclaimed cards keep -1, by which the next draw knows to turn them down again.
        if (Casino().IsClaimed(index)) card.CardIndex = index;
    }
}

}  // namespace morvik
