/*
 * Declares the view of the season screen and the rows it fills: one per mission track, and a
 * pooled row that serves as advert, milestone or chest row. For each row of the path the view
 * builds a ChallengeSeasonMilestoneEntryConfig, by which the pooled list sizes and fills a
 * PathOfValorMilestoneEntry. Mission rows are separate instances that Init binds to a track and
 * Refresh redraws from current progress. State is read from the activity, and claims go back
 * through it.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "screens/missions/season/path_of_valor_activity.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class ActivityLayout;
class AnimatedPointsBar;
class CustomButton;
class GenericButton;
class GridItem;
class MissionsClientConfiguration;
class ReadyChest;
class StyledText;
class TabButton;
class Tabs;
namespace engine {
class AnimationPlayer;
class Image;
class Slider;
}  // namespace engine

// ---- rows (path_rows.cpp) ----

// A track of the season: the mission that waits to be collected, or else the running one.
class PathOfValorMissionEntry : public engine::Component {
public:
    // Must come before the other calls, since Refresh looks up the track by the type and id stored
    // here. onClaimed runs only after a claim that the activity reports as done.
    void Init(PathOfValorActivity& activity, ChallengeSeasonMissionType type, std::string trackId,
              std::function<void()> onClaimed);
    // Hides the row when there is nothing to show for its track, and can be repeated whenever
    // progress changes.
    void Refresh();
    void RunClaimAnimations();
    engine::Transform& PointsOrigin() const;
    // Reads the visibility of the claim button, so it is only as current as the last Refresh.
    bool IsClaimable() const;

private:
    std::shared_ptr<MissionsClientConfiguration> _icons;
    SpriteRef _dailyBackground, _fixedBackground;
    engine::Handle<engine::Image> _background, _icon;
    engine::Handle<StyledText> _title, _description, _reward;
    engine::Handle<AnimatedPointsBar> _pointsBar;
    engine::Handle<CustomButton> _claimButton, _coinButton;
    engine::Handle<engine::Object> _dimmer;
    engine::Handle<engine::AnimationPlayer> _claimAnimation;

    engine::Handle<PathOfValorActivity> _activity;
    ChallengeSeasonMissionType _type = ChallengeSeasonMissionType::Fixed;
    // Looked up again at each Refresh rather than kept as a pointer, because the track may be gone
    // from progress by then.
    std::string _trackId;

    COMPONENT(PathOfValorMissionEntry, engine::Component)
};

// The chests that are earned beyond the last milestone.
class ValorChestEntry : public engine::Component {
public:
    // Sets all parts anew from the season, since the pooled row around it can be filled again.
    void Show(PathOfValorActivity& activity);

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<StyledText> _sliderText, _unclaimedText;
    engine::Handle<ReadyChest> _chest;
    engine::Handle<engine::Object> _lockedOverlay, _borders;

    COMPONENT(ValorChestEntry, engine::Component)
};

// What a path row needs to draw itself. Kind decides which fields count: the advert and the chests
// use only Activity, and the milestone fields keep their defaults.
struct ChallengeSeasonMilestoneEntryConfig {
    enum class Kind { SeasonPassAd, Milestone, ValorChest };

    Kind What;
    engine::Handle<PathOfValorActivity> Activity;
    ChallengeSeasonMilestoneConfiguration Milestone;
    int32_t MilestoneNumber = 0;  // from 1
    // Total points of the milestone before, or 0 for the first, so that the first half bar starts
    // from nothing.
    int32_t PreviousPoints = 0;
    int32_t NextPoints = -1;  // of the following milestone, if there is one
};

// A row of the path: the pass at its head, a milestone, or the chests at its end.
class PathOfValorMilestoneEntry : public engine::Component,
                                  public IScrollListItem<ChallengeSeasonMilestoneEntryConfig> {
public:
    using Config = ChallengeSeasonMilestoneEntryConfig;
    static constexpr int32_t SeasonPassAdHeight = 180, EntryHeight = 300;
    static constexpr int32_t LastRowHeight = 500;  // leaves room for the button that claims all

    // Depends on the configuration alone, not on what the row currently shows.
    int32_t Height(const Config& config) override;
    // Has to set or reset everything a former configuration may have left, as a pooled row changes
    // its role and milestone.
    void SetConfiguration(const Config& config) override;

private:
    void ShowWay(const Config& config);
    // Fills the place of one reward type, or hides it if the milestone has no such reward.
    void ShowReward(const Config& config, ChallengeSeasonRewardType type, engine::Object& place);

    // Of the advert, the milestone and the chest part, exactly one is active after
    // SetConfiguration; _free and _premium are the reward places of a milestone.
    engine::Handle<engine::Object> _advert, _milestone, _free, _premium;
    engine::Handle<ValorChestEntry> _valorChest;
    engine::Handle<CustomButton> _advertButton, _milestoneButton, _claimButton;
    engine::Handle<StyledText> _number;
    engine::Handle<engine::Slider> _barBefore, _barAfter;
    engine::Handle<engine::Object> _reachedLook, _inactiveOverlay, _lastUnlockedBorder, _premiumLock, _premiumEffect;

    COMPONENT(PathOfValorMilestoneEntry, engine::Component)
};

// ---- the screen's view ----

class PathOfValorViewController : public ZorBehaviour {
public:
    static constexpr int32_t SecondsInDay = 86400;

    // Call this first: the other methods read the activity it stores.
    void Prepare(PathOfValorActivity& activity);
    void ShowChallenges();
    void UpdateLayout();
    void UpdateChallenges();
    // The flag tells whether the chest count at the points bar is renewed too; the list, the tab's
    // count and the button for all are renewed either way.
    void UpdateRewards(bool refreshUnclaimedChestCount);
    void UpdateSeasonPassAds();
    void EmptyMainBarReserve();  // the bar counts up to the points of which the player has been told
    void OnFrame() override;

private:
    bool ValorChestsUnlocked() const;
    void OnTabSwitched(TabType tab);
    void CreateMissionRows(ChallengeSeasonMissionType type, engine::Object& container);
    void AnimateClaimPoints(PathOfValorMissionEntry& row);
    void InitMainPointsBar();
    void ShowPointsInformation(engine::Transform& rect, const char* title, const char* message);
    void RefreshTimers();
    void RefreshMilestones();

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<CustomButton> _infoButton, _passButton, _activateButton, _claimAllButton;
    engine::Handle<CustomButton> _pointsIconButton, _pointsBarButton, _nextMilestoneButton;
    engine::Handle<engine::AnimationPlayer> _pointsIconAnimation;
    engine::Handle<AnimatedPointsBar> _pointsBar;
    engine::Handle<StyledText> _timerTitle, _seasonTimer, _closedTimer, _dailyTimerTitle, _dailyTimer,
        _fixedWarningTimer;
    engine::Handle<Tabs> _tabs;
    engine::Handle<TabButton> _challengesTab, _rewardsTab;
    engine::Handle<engine::Object> _challenges, _rewards, _dailyContainer, _fixedContainer, _fixedWarning;
    engine::Handle<engine::Object> _closedPath, _closedCollectMessage, _passGlow;
    engine::Handle<engine::ScrollView> _challengesScroll, _rewardsScroll;
    TemplateRef _missionTemplate, _milestoneTemplate;

    engine::Handle<PathOfValorActivity> _activity;
    Subscription _tabSwitches;
    // Empty until RefreshMilestones runs for the first time, which is why OnFrame tests it.
    std::unique_ptr<PooledScroll<ChallengeSeasonMilestoneEntryConfig, PathOfValorMilestoneEntry>> _rewardsPooledScroll;
    // The total the bar shows or is counting up to. It must change together with the bar, or the
    // next gain would be wrong.
    int32_t _pointsInBar = 0;

    COMPONENT(PathOfValorViewController, ZorBehaviour)
};

}  // namespace morvik
