#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "client/runtime/task.h"
#include "screens/events/leaderboards/leaderboard_rows.h"

namespace morvik {

class EventRewardsTierView;
class RankRewards;

// A scrolling panel that shows a column of things, or a board, or that it is loading: "templates/events/panel".
class ScrollReferences : public engine::Component {
public:
    engine::Handle<engine::ScrollView> Scroll;
    engine::Handle<engine::Object> VerticalLayout;  // the column; its children keep their heights
    engine::Handle<engine::Object> Content;         // of a board's rows
    engine::Handle<engine::Object> LoadingIndicator;
    engine::Handle<engine::Object> HeaderParent;  // the first of the column

    // These two hide the loading indicator; without rows they show a notice.
    void SetLeaderboardContent(const LeaderboardRows& rows);
    void SetAllianceLeaderboardContent(const AllianceLeaderboardRows& rows);
    // A tier view for each, the best on top, with that of `rank` marked.
    void AddRankRewards(const RankRewards& rewards, int32_t rank);
    EventRewardsTierView& AddRewardsTier();  // at the end of the column
    void ShowNotice(const TextKey& text);    // in the header, until the next Clear()
    void ShowFailure();                      // of the board that it waits for
    void HideNotice() { HeaderParent->SetActive(false); }

    void Clear();  // all of it
    void OnFrame() override;

private:
    void ClearLeaderboard();

    engine::Handle<StyledText> _notice;
    TemplateRef _playerRow, _allianceRow, _rewardsTier;
    std::shared_ptr<PooledScrollBase> _board;

    COMPONENT(ScrollReferences, engine::Component)
};

// Two panels of which one is seen: "templates/events/panels". Fill the hidden one, then slide it in.
//
//     ScrollReferences& panel = _panels->BeginSwap();
//     panel.AddRankRewards(rewards, rank);
//     _panels->SlideInNewContent(true, fromLeft);
class SlidingPanels : public engine::Component {
public:
    std::function<void(ScrollReferences& panel)> BeforeClearing;  // for what the owner has taken from pools

    ScrollReferences& BeginSwap();  // ends a running slide and empties the hidden panel
    // A frame later, when its layout stands. `scrollPosition` is asked then; without it the panel shows its top.
    void SlideInNewContent(bool animate, bool fromLeftSide, std::function<float()> scrollPosition = {});
    void Scroll(const std::function<float()>& scrollPosition);  // again, when a late answer has brought other content

    ScrollReferences& Newest() const { return *_panels.at(_newest); }  // of the last BeginSwap(): late answers go there
    void ClearReferences(ScrollReferences& panel);

protected:
    void OnDisabled() override { TaskManager::KillAllWithTag(_slideAnimationTag); }

private:
    Routine Slide(bool animate, bool fromLeftSide, std::function<float()> scrollPosition);
    void Place(float side, float phase);
    void FinishSlide();

    std::vector<engine::Handle<ScrollReferences>> _panels;
    size_t _shown = 0, _newest = 0;
    TaskTag _slideAnimationTag{"event_tabs_slide"};

    COMPONENT(SlidingPanels, engine::Component)
};

}  // namespace morvik
