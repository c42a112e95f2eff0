#pragma once

#include <memory>
#include <vector>

#include "client/content/localisation/language.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace engine {
class Image;
class Template;
}  // namespace engine
enum class HexMapEventType : int32_t;
class ActivityManager;
class BlessingConfiguration;
class CustomButton;
class HexCellState;
class HexMapActivity;
class HexMapGridItem;
class HexMapState;
class HexMapViewController;
class RewardChest;
class SlidingPanels;
class StyledText;
class Tabs;
struct PointsByPlayer;

// Who found or beat what, and where.
struct HexMapHistoryLine {
    TextKey Text;
    HexMapEventType Type;
};

class HexMapHistoryEntry : public engine::Component, public IScrollListItem<HexMapHistoryLine> {
public:
    int32_t Spacing() const override { return 10; }
    int32_t Height(const HexMapHistoryLine&) override { return static_cast<int32_t>(Transform().Size().y); }
    void SetConfiguration(const HexMapHistoryLine& line) override;

private:
    engine::Handle<StyledText> _text;
    engine::Handle<engine::Object> _signs;  // a child for each kind of thing; the lines over the map have none

    COMPONENT(HexMapHistoryEntry, engine::Component)
};

// The expedition's history, and its members by their points.
class HexMapAllianceInfoDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "HexMapHistory"; }
    void UpdateContent(const std::vector<PointsByPlayer>& topPlayers, const HexMapState& hexMapState,
                       HexMapViewController& hexMapView);
    void OnFrame() override;

private:
    void ShowTab(TabType tab);

    engine::Handle<Tabs> _tabs;
    engine::Handle<engine::ScrollView> _topScroll, _historyScroll;
    engine::Handle<engine::Object> _noHistory;
    std::shared_ptr<engine::Template> _topPlayerTemplate, _historyTemplate;
    std::unique_ptr<PooledScrollBase> _topList, _historyList;
    Subscription _tabSwitches;

    COMPONENT(HexMapAllianceInfoDialog, AbstractDialog)
};

// One blessing; a tap lists all that the alliance has.
class BlessingOption : public engine::Component {
public:
    void Init(const BlessingConfiguration& blessing, bool showInfoButton, ActivityManager& manager);

private:
    engine::Handle<CustomButton> _button, _infoButton;
    engine::Handle<engine::Image> _icon, _iconBackground;
    engine::Handle<StyledText> _description;
    std::shared_ptr<engine::Template> _rowTemplate;

    COMPONENT(BlessingOption, engine::Component)
};

// What a relic chest held.
class HexMapChestDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "HexMapChest"; }
    void ConfigureContent(ActivityManager& manager, const std::string& blessingId);

private:
    engine::Handle<BlessingOption> _blessingOption;

    COMPONENT(HexMapChestDialog, AbstractDialog)
};

// A treasure chest opens; what it holds is shared out when the expedition ends.
class HexMapTreasureDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "Simplehexmap.chest"; }  // as statistics have always known it

protected:
    void OnEnabled() override;

private:
    engine::Handle<RewardChest> _chest;

    COMPONENT(HexMapTreasureDialog, AbstractDialog)
};

void ShowHexMapTreasureDialog(ActivityManager& screens);

// All that stands on one hex, to choose from.
class HexMapInvestigationDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "HexMapInvestigation"; }
    void ConfigureContent(HexMapActivity& screen, const HexMapGridItem& cell, const HexCellState& cellState);

protected:
    void OnEnabled() override;

private:
    engine::Handle<engine::ScrollView> _scroll;
    std::shared_ptr<engine::Template> _cellTemplate, _playerTemplate;
    float _enemyScale = 1;

    COMPONENT(HexMapInvestigationDialog, AbstractDialog)
};

// For each difficulty, either the best alliances or what their ranks win.
class HexMapLeaderboardDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "HexMapLeaderboard"; }
    void UpdateContent(HexMapActivity& screen, TabType contentTab);

protected:
    void OnEnabled() override;
    void OnDisabled() override { _tabSwitches = {}; }

private:
    int32_t ShownDifficulty() const;
    void OnDifficultySwitched(TabType tab);
    void SwapContent(bool animate, bool fromLeft);
    void RequestOwnRank(std::function<void(int32_t rank)> then);
    void AddLeaderboard();
    void AddRewards(int32_t ownRank);

    engine::Handle<Tabs> _tabs;
    engine::Handle<StyledText> _subtitle, _points, _rank;
    engine::Handle<SlidingPanels> _panels;
    engine::Handle<HexMapActivity> _activity;
    TabType _currentContentTab{}, _currentDifficultyTab{};
    int32_t _swaps = 0;  // an answer to an earlier one is dropped
    Subscription _tabSwitches;

    COMPONENT(HexMapLeaderboardDialog, AbstractDialog)
};

}  // namespace morvik
