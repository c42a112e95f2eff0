/*
 * Shows one event as a set of tabs, filling the newest panel with levels, a leaderboard, rewards
 * or rules. The chosen tabs are kept as fields, and the builders read them to decide what to
 * request and which figures to show. Server answers come back through handlers that carry the
 * number of the build they were made for. Building the levels leaves behind a focus and a note of
 * whether the line was open, from which later steps work out the scroll position and whether the
 * rows must be built again.
 */
#pragma once

#include <functional>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "rules/common/text_key.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

// The underlying type is spelled out because an enum declared ahead like this has to agree with
// its definition.
enum class EventType : int32_t;
class AllianceEventLeaderboardResponse;
class AllianceEventRankingResponse;
class EventActivity;
class EventQuestLevel;
class EventScene;
class EventTitle;
class IconButton;
class QuestLineConfiguration;
class QuestLineProgress;
class RankRewards;
class ScrollReferences;
class SlidingPanels;

// After how many levels each chest of a line stands: ten levels and three chests give 4, 7, 10.
std::vector<int32_t> GetChestPositions(int32_t levels, int32_t chests);

// One of the icons at the bottom of the event screen.
class EventTabButton : public engine::Component, public ITabButton {
public:
    TabType TargetTabType() const override { return _targetTabType; }
    engine::Transform& RectTransform() override;
    void Init(Tabs& tabs, TabType targetTab) override;
    // Sets the highlight both ways: the button whose tab was chosen lights up and another goes
    // dark by the same call, so no button has to know which one was chosen before.
    void OnTabSwitched(TabType tabType) override { _selectedHighlight->SetActive(tabType == _targetTabType); }
    void SetIsEnabled(bool enabled) override;

private:
    engine::Handle<IconButton> _button;
    engine::Handle<engine::Object> _selectedHighlight;
    TabType _targetTabType{};

    COMPONENT(EventTabButton, engine::Component)
};

// Dresses the screen for its event, and builds what the tabs ask for. Each build has a number: an answer that comes
// after the next one is dropped.
class EventView : public engine::Component {
public:
    void Prepare(EventActivity& activity, QuestLineDifficulty initialTabDifficulty);
    void OfferDifficulties();  // those that there are lines of; shows the chosen one anew
    QuestLineDifficulty CurrentQuestLineDifficulty() const { return DifficultyOf(CurrentDifficultyTab()); }

protected:
    void OnEnabled() override;
    void OnDisabled() override { _whileShown.clear(); }

private:
    // event_view.cpp
    EventType Kind() const;
    bool IsSeasonalEvent() const;
    bool IsAllianceEvent() const;
    bool HasDifficultyTiers() const;
    QuestLineDifficulty DifficultyOf(TabType tab) const;
    // Seasonal events keep a difficulty tab of their own, so a choice made in one kind of event
    // leaves the other's alone.
    TabType CurrentDifficultyTab() const {
        return IsSeasonalEvent() ? _currentSeasonalDifficultyTab : _currentDifficultyTab;
    }
    // The same choice as CurrentDifficultyTab, but by reference, so that it can be written. The
    // two conditions must stay alike, or a tab would be stored in one field and read from the
    // other.
    TabType& ChosenDifficultyTab() { return IsSeasonalEvent() ? _currentSeasonalDifficultyTab : _currentDifficultyTab; }
    void Dress();
    void PrepareTabs(QuestLineDifficulty initialTabDifficulty);
    void PreparePools();
    void SlideTo(TabType& current, TabType tab);
    void UpdateTabVisibility();
    void UpdateStateText();
    // Goes the same way as a swap of tabs, with the animation off.
    void RefreshUi() { SwapContent(false, false); }
    void SwapContent(bool animateSwap, bool slideFromLeftSide);

    // event_view_levels.cpp
    void AddLevels();
    void AddChest(const QuestLineProgress& progress, int32_t chestIndex, bool isLast);
    void UpdateDifficultyLockedText(const QuestLineConfiguration& line);
    float GetNormalisedVerticalPosition() const;
    void ReturnToPools(ScrollReferences& panel);

    // event_view_scores.cpp
    template <class Answer, class Handler>
    std::function<void(const Answer&)> ForThisBuild(Handler handler);
    void UpdatePersonalScore();
    void UpdateAllianceEventScore();
    void OnAllianceRanking(const AllianceEventRankingResponse& ranking);
    bool ShowsPlayerStats() const;
    void AddLeaderboard();
    void OnAllianceLeaderboardLoaded(const AllianceEventLeaderboardResponse& boards);
    void AddRewards();
    const RankRewards* RankRewardsOf(const QuestLineConfiguration& line) const;
    void AddRules();
    TextKey RulesKey() const;

    template <class T>
    using Part = engine::Handle<T>;

    Part<engine::Image> _background;
    std::vector<Part<engine::Image>> _highlights;
    Part<EventScene> _scene;
    Part<EventTitle> _title;
    Part<StyledText> _subtitle, _timer, _aftermathLabel;
    std::vector<Part<engine::Image>> _seasonalTitleIcons;
    Part<CustomButton> _closeButton, _shopButton;
    Part<engine::Object> _scoreLine;
    Part<StyledText> _leftTitle, _leftNumber, _rightTitle, _rightNumber;
    Part<Tabs> _difficultyTabs, _contentTabs, _allianceLeaderboardTabs, _allianceRewardsTabs;
    std::vector<Part<TabButton>> _difficultyButtons;
    std::vector<Part<engine::Object>> _scoredOnlyButtons;
    Part<SlidingPanels> _panels;
    // The roots of the level and chest templates also name the pools: a row must go back under the
    // template it was taken with.
    TemplateRef _levelTemplate, _chestTemplate, _rulesTemplate, _scoringTemplate;

    Part<EventActivity> _activity;
    std::vector<Subscription> _whileShown;
    TabType _currentDifficultyTab = TabType::EventsEasy;
    TabType _currentSeasonalDifficultyTab = TabType::EventsEasy;
    TabType _currentContentTab = TabType::EventLevels;
    // Together with _currentContentTab this decides whether the score line tells of the player or
    // of the alliance.
    TabType _currentAllianceLeaderboardTab = TabType::AllianceEventAlliances;
    TabType _currentAllianceRewardsTab = TabType::AllianceEventAllianceRewards;
    // Copied into each handler that ForThisBuild wraps. A handler made while this was 3 does
    // nothing once it is 4.
    int32_t _build = 0;
    Part<engine::Object> _focus;  // the level or chest that the levels open on
    // Whether the line was open when its levels were built. OnAllianceRanking compares it with the
    // present state, and a difference makes it build them again.
    bool _builtUnlocked = false;
    // Both start at 0 and are filled in by the ranking answers. AddRewards uses whatever stands
    // here, which is why it runs again after an answer.
    int32_t _currentPlayerRank = 0, _currentAllianceRank = 0;

    COMPONENT(EventView, engine::Component)
};

}  // namespace morvik
