/*
 * Describes the list of missions and its rows. The controller builds one MissionItemConfig for
 * each mission, and the pooled scroll works with these configurations through the IScrollListItem
 * interface of the row. A row keeps no mission as a member, so SetConfiguration has to set
 * everything that the mission before it may have left behind.
 */
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>

#include "screens/missions/missions_activity.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

class ActivityLayout;
class MissionsClientConfiguration;
namespace engine {
class Slider;
}

struct MissionItemConfig {
    // A copy, so the row does not depend on the mission state that it was read from.
    ListedMission Mission;
    engine::Handle<MissionsActivity> Activity;
    bool IsNew = false;
};

class MissionsItemView : public ZorBehaviour, public IScrollListItem<MissionItemConfig> {
public:
    // The row's template needs at least this many reward tiles, because they are fetched by index
    // with a checked at.
    static constexpr size_t MaxRewardsShown = 3;

    int32_t Height(const MissionItemConfig&) override { return 225; }
    int32_t Spacing() const override { return 50; }
    void SetConfiguration(const MissionItemConfig& config) override;
    // The same button claims a completed mission and leads to an unfinished one, so finding it
    // does not tell which of the two a click does.
    GenericButton& ClaimButton() const { return *_claimButton; }

private:
    void BindButtons(const ListedMission& mission, MissionsActivity& activity);
    void ShowProvince(const ListedMission& mission, const GameProgress& progress);
    void ShowGoal(const ListedMission& mission, const GameProgress& progress);
    void ShowProgress(int32_t value, int32_t maximum);
    void ShowRewards(const ListedMission& mission, const GameProgress& progress);

    std::shared_ptr<MissionsClientConfiguration> _icons;
    engine::Handle<engine::Image> _picture;
    engine::Handle<StyledText> _description, _progressText;
    engine::Handle<engine::Slider> _progressSlider;
    engine::Handle<GenericButton> _claimButton, _infoButton;
    engine::Handle<engine::Object> _rewardsParent, _newLabelIndicator, _completedLook, _rewardAnimationAnchor;

    COMPONENT(MissionsItemView, ZorBehaviour)
};

class MissionsViewController : public ZorBehaviour {
public:
    void Prepare(MissionsActivity& activity);
    void UpdateMissionsList();
    // Of the first such row in sight; or none.
    GenericButton* GetCompletedMissionButton();
    GenericButton* GetSeasonMissionButton();
    void OnFrame() override;

private:
    GenericButton* FindButton(bool (*isWanted)(const ListedMission&));

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::ScrollView> _scrollView;
    TemplateRef _missionViewTemplate;

    engine::Handle<MissionsActivity> _activity;
    // Null until the first list is built; the button getters need it, while OnFrame checks for it.
    std::unique_ptr<PooledScroll<MissionItemConfig, MissionsItemView>> _pooledScroll;
    std::optional<std::set<std::string>> _previouslySeenMissionIds;  // none before the first list

    COMPONENT(MissionsViewController, ZorBehaviour)
};

}  // namespace morvik
