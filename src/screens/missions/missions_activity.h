#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "rules/map/level_id.h"
#include "rules/missions/missions_configuration.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActiveMissionState;
class AnimatedRewardsList;
class GameProgress;
class MissionsViewController;
class StyledText;

// What a row knows of its mission; it outlasts the state that it was read from. Without a definition it stands for the
// player's way through a map of the campaign.
struct ListedMission {
    std::string TrackId;
    std::optional<MissionDefinition> Definition;
    bool Completed = false;
    int32_t ProgressAmount = 0, GoalAmount = 0;
    int32_t EstimatedDifficulty = 0;
    bool TracksSeasonProgress = true;
    bool ShouldUseMissionProgress = false;
    MapSeasons TrackedSeason = MapSeasons::Season1;
    LevelDifficultyMode TrackedLevelDifficulty = LevelDifficultyMode::Normal;

    static ListedMission Of(const ActiveMissionState& mission);

    bool IsHardProvince() const { return TrackId == MissionsConfiguration::CompleteHardModeAreasTrackId; }
    bool IsMapShortcut() const { return !Definition || IsHardProvince(); }
    LevelId CurrentLevel(const GameProgress& progress) const;    // on the tracked map
    int32_t ProvinceNumber(const GameProgress& progress) const;  // of a map shortcut, from 1
};

// The missions in the order of the list. Some steps of the onboarding hide completed ones.
std::vector<ListedMission> ListMissions(const GameProgress& progress, MapSeasons activeMapSeason,
                                        std::string_view tutorialStepId);

// The running missions: a completed one is claimed, the others lead to where they can be done.
class MissionsActivity : public Activity, public ITutorialHandler {
public:
    using Action = std::function<void()>;
    static constexpr float CollectRewardsAnimationDuration = 0.4f;

    bool IsCollectingRewards = false;  // from a claim until the list is built anew

    std::string Name() const override { return "Missions"; }
    bool IsFullScreen() const override { return true; }
    void Enter() override;
    void Leave() override;
    void CheckTutorials() override;

    const GameProgress& Progress();
    std::vector<ListedMission> GetActiveMissions();
    void ClaimReward(const ListedMission& mission, engine::Transform& animationSource);
    void CollectRewards(const std::string& trackId, const MissionDefinition& definition,
                        engine::Transform* animationSource);

    // ---- mission_shortcuts.cpp; both may be none ----
    Action GetMissionShortcutAction(const ListedMission& mission);
    Action GetMissionTutorialAction(const ListedMission& mission);
    void ShowMissionInformationDialog(const ListedMission& mission, Action action, engine::Transform& anchor);

private:
    void FinishCollecting();
    void ForceLastOnboardingTap();
    void FinishOnboarding();

    engine::Handle<MissionsViewController> _view;
    std::vector<Subscription> _subscriptions;

    COMPONENT(MissionsActivity, Activity)
};

class MissionCompletedDialog : public AbstractDialog, public ITutorialHandler {
public:
    std::string TrackingId() const override { return "MissionCompleted"; }
    void ConfigureContent(const ActiveMissionState& mission, MissionsActivity& missionsActivity,
                          engine::Transform& animationSource);
    void CheckTutorials() override;

protected:
    void OnEnabled() override;

private:
    void OnClaimReward();

    engine::Handle<StyledText> _missionName;
    engine::Handle<AnimatedRewardsList> _rewardsList;
    engine::Handle<GenericButton> _claimButton;
    std::string _collectSound;

    ListedMission _mission;
    engine::Handle<MissionsActivity> _missionsActivity;
    engine::Handle<engine::Object> _animationSource;

    COMPONENT(MissionCompletedDialog, AbstractDialog)
};

// The missions screen, the wanted board and the season's path.
void RegisterMissionTypes();

}  // namespace morvik
