/*
 * Turns the missions that the activity reports into rows of a pooled scroll, each of which draws
 * itself from its configuration. Prepare stores the activity and has to come before a list is
 * built, because the missions are fetched through it. A row then goes one of two ways, as a
 * province with its levels or as a goal with its amount, and both end in the same progress bar.
 * While rewards are being collected the list is neither rebuilt nor updated, so the claimed row,
 * where the animation starts, stays as it is.
 */
#include "screens/missions/missions_view.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/missions_client_configuration.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

DATA_FILE_FIELDS(MissionsClientConfiguration) = {FIELD(MissionIcons)};
COMPONENT_FIELDS(MissionsViewController) = {FIELD(_activityLayout), FIELD(_scrollView), FIELD(_missionViewTemplate)};
COMPONENT_FIELDS(MissionsItemView) = {
    FIELD(_icons),
    FIELD(_picture),
    FIELD(_description),
    FIELD(_progressText),
    FIELD(_progressSlider),
    FIELD(_claimButton),
    FIELD(_infoButton),
    FIELD(_rewardsParent),
    FIELD(_newLabelIndicator),
    FIELD(_completedLook),
    FIELD(_rewardAnimationAnchor),
};

// The fallback is looked up only for an unknown id, and then the table has to hold a "default"
// entry.
SpriteRef MissionsClientConfiguration::GetImage(const std::string& iconId) const {
    const SpriteRef* image = FindClientData(MissionIcons, iconId);
    return CommonIcons::OrPlaceholder(image ? *image : MissionIcons.at("default"));
}

// ---- the list ----

void MissionsViewController::Prepare(MissionsActivity& activity) {
    _activity = activity;
    _activityLayout->SetCloseButtonAction([&activity] { activity.Close(); });
    _activityLayout->SetShopButtonAction([&activity] { activity.Manager().StartShopActivity(TabType::ShopGems); });
    // Scrolling left from an earlier visit is stopped first, or it could carry the list away from
    // the position set next.
    _scrollView->StopMovement();
    _scrollView->SetVerticalPosition(1);
    UpdateMissionsList();
}

void MissionsViewController::UpdateMissionsList() {
    if (_activity->IsCollectingRewards) return;
    std::vector<std::pair<std::string, MissionItemConfig>> rows;
    std::set<std::string> seen;
    for (const ListedMission& mission : _activity->GetActiveMissions()) {
        // New means absent from the list built just before. The first build marks no row, having
        // nothing to compare with: after a and b, a list of a and c marks only c, and the same
        // list once more marks none.
        const bool isNew = mission.Definition && _previouslySeenMissionIds &&
                           !_previouslySeenMissionIds->contains(mission.Definition->Id);
        if (mission.Definition) seen.insert(mission.Definition->Id);
        rows.push_back({"Mission", {mission, _activity, isNew}});
    }
    // Replaced whole and not merged, so a mission that drops out and returns later counts as new
    // again.
    _previouslySeenMissionIds = std::move(seen);

    if (_pooledScroll) {
        _pooledScroll->UpdateConfigurations(rows);
    } else {
        _pooledScroll = std::make_unique<PooledScroll<MissionItemConfig, MissionsItemView>>(
            rows, _missionViewTemplate->Root(), *_scrollView, *_scrollView->Content);
    }
    _pooledScroll->Update();
}

void MissionsViewController::OnFrame() {
    // The pool is tested first, since a frame may come before Prepare has set _activity.
    if (_pooledScroll && !_activity->IsCollectingRewards) _pooledScroll->Update();
}

// Updates the pool before searching, so that visibility fits the present scroll position. Needs a
// list built earlier. The test is a plain function pointer, so a lambda given here cannot capture.
GenericButton* MissionsViewController::FindButton(bool (*isWanted)(const ListedMission&)) {
    _pooledScroll->Update();
    for (const auto& row : _pooledScroll->Items()) {
        if (row.IsVisible() && isWanted(row.Configuration.Mission)) return &row.Component()->ClaimButton();
    }
    return nullptr;
}

GenericButton* MissionsViewController::GetCompletedMissionButton() {
    return FindButton([](const ListedMission& mission) { return mission.Completed; });
}

GenericButton* MissionsViewController::GetSeasonMissionButton() {
    return FindButton([](const ListedMission& mission) { return !mission.Definition; });
}

// ---- a row ----

void MissionsItemView::SetConfiguration(const MissionItemConfig& config) {
    const ListedMission& mission = config.Mission;
    const GameProgress& progress = config.Activity->Progress();
    const std::string mapIcon = mission.TrackedSeason == MapSeasons::Season1 ? "story" : "season2";
    _picture->SetSprite(_icons->GetImage(mission.Definition ? mission.Definition->Icon : mapIcon));
    _completedLook->SetActive(mission.Completed);
    _newLabelIndicator->SetActive(config.IsNew);
    BindButtons(mission, *config.Activity);
    // A hard province has a definition yet counts as a map shortcut, so it is drawn by its levels
    // and not by its goal.
    mission.IsMapShortcut() ? ShowProvince(mission, progress) : ShowGoal(mission, progress);
    ShowRewards(mission, progress);
}

void MissionsItemView::BindButtons(const ListedMission& mission, MissionsActivity& activity) {
    const MissionsActivity::Action shortcut = activity.GetMissionShortcutAction(mission),
                                   tutorial = activity.GetMissionTutorialAction(mission);
    _claimButton->SetContents({mission.Completed ? "common.claim" : "common.go"});
    _claimButton->SetStyle(mission.Completed ? ButtonStyle::Claim : ButtonStyle::Normal);
    // A mission that is neither completed nor has a shortcut shows no button.
    _claimButton->Owner().SetActive(mission.Completed || shortcut);
    // Both click handlers hold their own copy of the mission, because the row may show another one
    // later.
    _claimButton->OnClick = !mission.Completed ? shortcut : [this, &activity, mission] {
        activity.ClaimReward(mission, _rewardAnimationAnchor->Transform());
    };
    // The tutorial goes before the shortcut; with neither, the dialog receives an empty action.
    _infoButton->OnClick = [this, &activity, mission, showMe = tutorial ? tutorial : shortcut] {
        activity.ShowMissionInformationDialog(mission, showMe, _infoButton->Transform());
    };
}

void MissionsItemView::ShowProvince(const ListedMission& mission, const GameProgress& progress) {
    const LevelDifficultyMode difficulty = mission.TrackedLevelDifficulty;
    // The definition of a hard province has the province's id as its own; the map row takes the
    // current level's province.
    const std::string provinceId =
        mission.Definition ? mission.Definition->Id : mission.CurrentLevel(progress).ProvinceId;
    _description->SetFormatKey(difficulty == LevelDifficultyMode::Normal ? "missions.goal.completemaplevels"
                                                                         : "missions.goal.completemaplevels.hard",
                               mission.ProvinceNumber(progress), TextKey(Language::GetProvinceNameKey(provinceId)));

    const int32_t completed = progress.Map->GetNumberOfLevelsInProvince(provinceId, true, difficulty);
    const int32_t all = progress.Map->GetNumberOfLevelsInProvince(provinceId, false, difficulty);
    ShowProgress(completed, all);
    // Only a map row with a finished province goes on: at 12 of 12 levels the count gives way to a
    // countdown to the next scheduled release. At 11 of 12, or with no release planned, it stays.
    if (mission.Definition || completed != all) return;
    if (const auto* release = progress.Config->Map->GetNextScheduledUnlockEntry(progress.Time, difficulty)) {
        _progressText->SetKey(std::make_shared<ClientTimer>(release->StartTime - progress.Time), 2);
    }
}

void MissionsItemView::ShowGoal(const ListedMission& mission, const GameProgress& progress) {
    _description->SetKey({Language::GetMissionGoalKey(*mission.Definition), mission.GoalAmount, true});
    if (!mission.TracksSeasonProgress || mission.ShouldUseMissionProgress)
        return ShowProgress(mission.ProgressAmount, mission.GoalAmount);

    const MapConfiguration& map = *progress.Config->Map;
    const LevelId level = mission.CurrentLevel(progress);
    // The index serves as the number of provinces already finished, so the last one needs an extra
    // step: of ten provinces, index 9 gives 9 of 10, and 10 of 10 once the player is past the last
    // level.
    ShowProgress(map.GetProvinceIndex(level.ProvinceId) + (level.IsAfterLast() ? 1 : 0),
                 map.Provinces(mission.TrackedSeason, mission.TrackedLevelDifficulty).Count());
}

void MissionsItemView::ShowProgress(int32_t value, int32_t maximum) {
    _progressText->SetFormatKey("common.value_and_max_spaces", L(Language::ShortenedNumber(value)),
                                L(Language::ShortenedNumber(maximum)));
    // Limits go first: a reused row may still hold another mission's smaller maximum, which could
    // cut the new value.
    _progressSlider->SetLimits(0, maximum);
    _progressSlider->SetValue(value);
}

// The row of the hard map shows what its present province is worth.
void MissionsItemView::ShowRewards(const ListedMission& mission, const GameProgress& progress) {
    // Points into the mission or the configuration without copying; it stays null for the normal
    // map's row or a province that the track lacks.
    const MissionDefinition* rewarded = mission.Definition ? &*mission.Definition : nullptr;
    if (!rewarded && mission.TrackedLevelDifficulty == LevelDifficultyMode::Hard) {
        const std::string present = mission.CurrentLevel(progress).ProvinceId;
        const auto* const track =
            progress.Config->Missions->MissionTracks.TryGetValue(MissionsConfiguration::CompleteHardModeAreasTrackId);
        if (track) {
            const auto province = std::ranges::find((*track)->Missions, present, &MissionDefinition::Id);
            if (province != (*track)->Missions.end()) rewarded = &*province;
        }
    }
    const std::vector<EntityIdWithAmount> rewards = CommonUtils::GetMissionRewards(rewarded);
    const std::vector<GridItem*> tiles = _rewardsParent->GetAllInDescendants<GridItem>();
    // Runs over the tiles and not the rewards: two rewards fill tiles 0 and 1 and switch off tile
    // 2, which may still hold an earlier mission's reward. A fourth reward is not shown.
    for (size_t i = 0; i < MaxRewardsShown; i++) {
        tiles.at(i)->Owner().SetActive(i < rewards.size());
        if (i < rewards.size()) tiles[i]->Init(rewards[i]);
    }
}

}  // namespace morvik
