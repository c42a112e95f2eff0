/*
 * Runs the missions screen and the dialog that pays out a completed mission. ClaimReward opens the
 * dialog, whose claim button closes it and calls CollectRewards on the screen, which books the
 * rewards and then refreshes the list. IsCollectingRewards turns away new claims until that is
 * finished. While the screen is entered, its subscriptions also refresh the list whenever progress
 * reports a change.
 */
#include "screens/missions/missions_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/user_settings.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/missions/active_mission_state.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/missions_view.h"
#include "screens/missions/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(MissionsActivity) = {};
COMPONENT_FIELDS(MissionCompletedDialog) = {FIELD(_missionName), FIELD(_rewardsList), FIELD(_claimButton),
                                            FIELD(_collectSound)};

void StartMissionsActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<MissionsActivity>()); }

void ShowMissionCompletedDialog(ActivityManager& screens, const ActiveMissionState& mission,
                                MissionsActivity& missionsActivity, engine::Transform& animationSource) {
    MissionCompletedDialog& dialog = screens.MakeDialog<MissionCompletedDialog>();
    dialog.ConfigureContent(mission, missionsActivity, animationSource);
    screens.ShowDialogWithoutButtons("missions.completed", dialog, DialogType::DecisionNeeded);
}

// ---- the screen ----

void MissionsActivity::Enter() {
    InstantiateView(_view);
    // Starts clear, so that a collection cut short in an earlier visit can't block ClaimReward.
    IsCollectingRewards = false;
    Activity::Enter();
    // The view has to be ready before the subscriptions below, whose handlers update it.
    _view->Prepare(*this);
    GameProgressManager& game = Manager().ProgressManager();
    _subscriptions = {
        game.OnMissionsUpdated.Subscribe([this] { _view->UpdateMissionsList(); }),
        game.OnRenewed.Subscribe([this] { _view->UpdateMissionsList(); }),
    };
}

void MissionsActivity::Leave() {
    Activity::Leave();
    // Dropping the subscriptions ends the updates, which would otherwise go on reaching the view
    // of a screen that has been left.
    _subscriptions.clear();
}

const GameProgress& MissionsActivity::Progress() { return Manager().ProgressManager().CurrentProgress(); }

std::vector<ListedMission> MissionsActivity::GetActiveMissions() {
    return ListMissions(Progress(), UserSettings::Settings().ActiveMapSeason, TutorialTracker::Get().ActiveStepId());
}

void MissionsActivity::ClaimReward(const ListedMission& mission, engine::Transform& animationSource) {
    if (IsCollectingRewards) return;
    const MissionTrackState& track = *GLH::Resolve(mission.TrackId, Progress().Missions->MissionTracks);
    // The list offers a claim only for a completed mission; the track's mission is dereferenced
    // next.
    GLH::Assert(track.HasCompletedMission());
    ShowMissionCompletedDialog(Manager(), *track.ActiveMission, *this, animationSource);
}

void MissionsActivity::CollectRewards(const std::string& trackId, const MissionDefinition& definition,
                                      engine::Transform* animationSource) {
    // Worked out from the definition before the claim changes the track, so it still describes the
    // mission just completed.
    const std::vector<EntityIdWithAmount> rewards = CommonUtils::GetMissionRewards(&definition);
    // Set before progress changes and held until FinishCollecting, so that a second tap can't
    // claim in between.
    IsCollectingRewards = true;
    Manager().ProgressManager().CollectMissionRewards(trackId);
    // Only a single reward of gold flies from its source. Gold together with an item, or gold
    // without a source, gets the notification instead.
    if (rewards.size() == 1 && rewards[0].Type == EntityType::Gold && animationSource) {
        Manager().AnimateResource(ResourceType::Gold, rewards[0].Amount, nullptr, animationSource,
                                  0.8f * CollectRewardsAnimationDuration, 1);
        BehaviourExtension::ExecuteDelayedAction(*this, 0.05f, [this] { FinishCollecting(); });
    } else {
        Manager().ShowLightweightNotification("virality.invite_receiver.status.rewardscollected");
        FinishCollecting();
    }
}

void MissionsActivity::FinishCollecting() {
    IsCollectingRewards = false;
    _view->UpdateMissionsList();
}

// ---- the dialog ----

void MissionCompletedDialog::ConfigureContent(const ActiveMissionState& mission, MissionsActivity& missionsActivity,
                                              engine::Transform& animationSource) {
    _mission = ListedMission::Of(mission);
    _missionsActivity = missionsActivity;
    // Kept as the owning object, which OnClaimReward can test in case it is gone by then.
    _animationSource = animationSource.Owner();
    _missionName->SetKey(Language::GetMissionNameKey(_mission.Definition->Id));

    const std::vector<EntityIdWithAmount> rewards = CommonUtils::GetMissionRewards(&*_mission.Definition);
    // One to three rewards are centred; from four on they are not.
    _rewardsList->Centered = rewards.size() < 4;
    _rewardsList->InitRewards(rewards);
    AddButton(*_claimButton, false);
    _claimButton->OnClick = [this] { OnClaimReward(); };
}

void MissionCompletedDialog::OnEnabled() { _rewardsList->RevealAllItems(false); }

void MissionCompletedDialog::OnClaimReward() {
    // Progress may have moved on while the dialog was open, so it asks again; a reward no longer
    // due just closes the dialog.
    const bool due =
        _missionsActivity->Progress().Missions->CanCollectMissionRewards(_mission.TrackId) == OperationResult::Ok;
    if (!due) return Close();
    ZorAudio::PlaySound(_collectSound);
    // Everything is captured by value, as the dialog may be gone when the callback runs. If the
    // source is gone, CollectRewards gets null and shows the notification.
    Close([screen = _missionsActivity, mission = _mission, source = _animationSource] {
        screen->CollectRewards(mission.TrackId, *mission.Definition, source ? &source->Transform() : nullptr);
    });
}

}  // namespace morvik
