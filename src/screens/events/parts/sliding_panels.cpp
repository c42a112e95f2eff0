/*
 * Fills scrolling panels with a column of views or a pooled leaderboard, and slides one panel out
 * while another comes in. A panel switches between the two by pointing its scroll view at the
 * column or at the board's rows, and the board is updated only while its rows are the target. For
 * a swap, BeginSwap() empties the hidden panel and hands it out, the caller fills it, and
 * SlideInNewContent() moves it into view. FinishSlide() then makes it the shown panel and clears
 * the other.
 */
#include "screens/events/parts/sliding_panels.h"

#include "client/runtime/engine_tools.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/events/event_scoring.h"
#include "screens/events/parts/event_rewards_tier_view.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

constexpr float SlideSeconds = 0.25f;
constexpr float GapBetweenPanels = 200;

using PlayerBoard = PooledScroll<LeaderboardItemConfig, LeaderboardItemView>;
using AllianceBoard = PooledScroll<AllianceEntryConfig, AlliancesLeaderboardEntry>;

// A board of the same kind is refilled, and keeps its views.
template <class Board>
void FillBoard(ScrollReferences& panel, std::shared_ptr<PooledScrollBase>& board,
               const typename Board::Configurations& rows, const engine::Template& row) {
    panel.LoadingIndicator->SetActive(false);
    // With no rows the scroll view keeps the column as its content, set by ClearLeaderboard() just
    // before. The notice sits in the header of that column, so it can be seen.
    if (rows.empty()) return panel.ShowNotice("events.leaderboard.empty");
    panel.HideNotice();
    panel.Scroll->Content = panel.Content;
    // The cast gives null both for a missing board and for one of the other kind; either way a new
    // board replaces it.
    if (auto* same = dynamic_cast<Board*>(board.get())) {
        same->UpdateConfigurations(rows);
    } else {
        board = std::make_shared<Board>(rows, row.Root(), *panel.Scroll, *panel.Content);
    }
    // The rows may still be displaced from the last scrolling, so they go back to the start before
    // the board is updated.
    panel.Content->Transform().SetAnchoredPosition({});
    board->Update();
}

}  // namespace

COMPONENT_FIELDS(ScrollReferences) = {FIELD(Scroll),           FIELD(VerticalLayout), FIELD(Content),
                                      FIELD(LoadingIndicator), FIELD(HeaderParent),   FIELD(_notice),
                                      FIELD(_playerRow),       FIELD(_allianceRow),   FIELD(_rewardsTier)};

void ScrollReferences::SetLeaderboardContent(const LeaderboardRows& rows) {
    ClearLeaderboard();
    FillBoard<PlayerBoard>(*this, _board, rows, *_playerRow);
}

void ScrollReferences::SetAllianceLeaderboardContent(const AllianceLeaderboardRows& rows) {
    ClearLeaderboard();
    FillBoard<AllianceBoard>(*this, _board, rows, *_allianceRow);
}

// The board object is kept for reuse, only without rows. A cast that doesn't fit, or a missing
// board, is passed over. Going back to the column also stops the updates in OnFrame().
void ScrollReferences::ClearLeaderboard() {
    if (auto* players = dynamic_cast<PlayerBoard*>(_board.get())) players->UpdateConfigurations({});
    if (auto* alliances = dynamic_cast<AllianceBoard*>(_board.get())) alliances->UpdateConfigurations({});
    Scroll->StopMovement();
    Scroll->Content = VerticalLayout;
}

EventRewardsTierView& ScrollReferences::AddRewardsTier() {
    return _rewardsTier->Instantiate<EventRewardsTierView>(VerticalLayout.Get());
}

void ScrollReferences::AddRankRewards(const RankRewards& rewards, int32_t rank) {
    using enum EventRewardsTierView::TierType;
    const std::vector<RankTier> tiers = GetRankTiers(rewards);
    // Runs from the last tier to the first because each view is added at the end of the column.
    // With three tiers the order is 2, 1, 0, and the index from GetCurrentTier() is compared with
    // the same numbering.
    for (auto i = static_cast<int32_t>(tiers.size()) - 1; i >= 0; i--) {
        AddRewardsTier().Configure(CommonUtils::GetUniqueEntitiesWithAmounts(rewards.GetRewards(tiers[i].Rank)),
                                   tiers[i].Label, i == rewards.GetCurrentTier(rank) ? YourRewards : Rank, false,
                                   false);
    }
}

void ScrollReferences::ShowNotice(const TextKey& text) {
    _notice->SetKey(text);
    HeaderParent->SetActive(true);
}

void ScrollReferences::ShowFailure() {
    // The active indicator is the sign that the panel still waits, since filling it with a board
    // switches the indicator off.
    if (!LoadingIndicator->Active()) return;  // an old board is better than none
    LoadingIndicator->SetActive(false);
    ShowNotice("leaderboard.failed");
}

void ScrollReferences::Clear() {
    // The tier views are cleared while they still exist; the next line destroys them. The header
    // is passed along because it has to outlast this: HideNotice() uses it right after.
    for (EventRewardsTierView* tier : VerticalLayout->GetAllInDescendants<EventRewardsTierView>()) tier->Clear();
    VerticalLayout->DestroyChildren(HeaderParent.Get());
    HideNotice();
    LoadingIndicator->SetActive(false);
    ClearLeaderboard();
}

void ScrollReferences::OnFrame() {
    if (_board && Scroll->Content == Content) _board->Update();
}

// ---- two of them ----

COMPONENT_FIELDS(SlidingPanels) = {FIELD(_panels)};

void SlidingPanels::ClearReferences(ScrollReferences& panel) {
    Fire(BeforeClearing, panel);
    panel.Clear();
}

// The running slide is killed before the hidden panel is chosen, because its finalizer changes
// _shown. A second call without a slide in between picks the same panel again: with _shown at 0
// both calls give panel 1.
ScrollReferences& SlidingPanels::BeginSwap() {
    TaskManager::KillAllWithTag(_slideAnimationTag);
    _newest = 1 - _shown;
    Newest().Owner().SetActive(true);
    ClearReferences(Newest());
    // Phase 0 leaves the shown panel at 0 and parks the new one just outside, so it can be filled
    // without being seen.
    Place(1, 0);
    return Newest();
}

void SlidingPanels::SlideInNewContent(bool animate, bool fromLeftSide, std::function<float()> scrollPosition) {
    // In an inactive tree the swap is completed at once, without a task, and scrollPosition is not
    // asked.
    if (!Owner().ActiveInTree()) return FinishSlide();
    BehaviourExtension::StartTask(*this, Slide(animate, fromLeftSide, std::move(scrollPosition)), {_slideAnimationTag});
}

Routine SlidingPanels::Slide(bool animate, bool fromLeftSide, std::function<float()> scrollPosition) {
    // The end of the swap lives in a finalizer, so the unanimated case, which has no tween, gets
    // it too. The handle is tested because the panels may be gone by then.
    Task::Current().AddFinalizer([self = engine::Handle<SlidingPanels>(this)] {
        if (self) self->FinishSlide();
    });
    co_yield NextFrame();
    Scroll(scrollPosition);
    if (animate)
        co_yield Task::SoftTween(SlideSeconds,
                                 [this, fromLeftSide](float phase) { Place(fromLeftSide ? -1 : 1, phase); });
}

void SlidingPanels::Scroll(const std::function<float()>& scrollPosition) {
    // Both layouts are rebuilt first, so that scrollPosition() can measure the new content at its
    // final size. Without a function the position is 1, the top.
    engine::Layout::Rebuild(Transform());
    engine::Layout::Rebuild(Newest().VerticalLayout->Transform());
    Newest().Scroll->SetVerticalPosition(scrollPosition ? scrollPosition() : 1);
}

// Side 1 brings the new panel in from the right, -1 from the left. With a width of 1000 and side 1
// the distance is 1200: at phase 0.25 the new panel stands at 900 and the old one at -300, so they
// stay 1200 apart throughout.
void SlidingPanels::Place(float side, float phase) {
    const float distance = side * (Transform().Size().x + GapBetweenPanels);
    _panels[_newest]->Transform().SetAnchoredPosition({distance * (1 - phase), 0});
    _panels[1 - _newest]->Transform().SetAnchoredPosition({-distance * phase, 0});
}

void SlidingPanels::FinishSlide() {
    if (!_panels[0] || !_panels[1]) return;  // they are being destroyed
    Place(1, 1);
    // Must come before the clearing, since 1 - _shown now means the panel that has just left.
    _shown = _newest;
    ClearReferences(*_panels[1 - _shown]);
    _panels[1 - _shown]->Owner().SetActive(false);  // in a window that grows it would come back, and lie over the other
}

}  // namespace morvik
