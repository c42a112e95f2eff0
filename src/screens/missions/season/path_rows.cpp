/*
 * Fills the rows of the season screen: missions, milestones and the chests beyond the path. A
 * mission row looks up its track at each Refresh and derives from it whether it is running,
 * claimable or done. A path row gets a configuration, switches on the part that fits it and
 * replaces its button actions, because the same row may stand for something else later. Claims are
 * passed to the activity, and the rows themselves change no progress.
 */
#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/missions_client_configuration.h"
#include "screens/missions/season/path_of_valor_view.h"
#include "screens/missions/wanted_missions.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/level_bars.h"

namespace morvik {

// _activity, _type and _trackId are not listed, as Init sets them for each row.
COMPONENT_FIELDS(PathOfValorMissionEntry) = {
    FIELD(_icons),      FIELD(_dailyBackground), FIELD(_fixedBackground), FIELD(_background), FIELD(_icon),
    FIELD(_title),      FIELD(_description),     FIELD(_reward),          FIELD(_pointsBar),  FIELD(_claimButton),
    FIELD(_coinButton), FIELD(_dimmer),          FIELD(_claimAnimation),
};
COMPONENT_FIELDS(ValorChestEntry) = {
    FIELD(_button), FIELD(_slider),        FIELD(_sliderText), FIELD(_unclaimedText),
    FIELD(_chest),  FIELD(_lockedOverlay), FIELD(_borders),
};
// No field for a milestone is listed because a row keeps none: what its actions need later is
// captured in them.
COMPONENT_FIELDS(PathOfValorMilestoneEntry) = {
    FIELD(_advert),          FIELD(_milestone),          FIELD(_free),
    FIELD(_premium),         FIELD(_valorChest),         FIELD(_advertButton),
    FIELD(_milestoneButton), FIELD(_claimButton),        FIELD(_number),
    FIELD(_barBefore),       FIELD(_barAfter),           FIELD(_reachedLook),
    FIELD(_inactiveOverlay), FIELD(_lastUnlockedBorder), FIELD(_premiumLock),
    FIELD(_premiumEffect),
};

// ---- a mission ----

void PathOfValorMissionEntry::Init(PathOfValorActivity& activity, ChallengeSeasonMissionType type, std::string trackId,
                                   std::function<void()> onClaimed) {
    _activity = activity;
    _type = type;
    // Type and id have to be in place before Refresh below, which finds the track by them.
    _trackId = std::move(trackId);
    _background->SetSprite(type == ChallengeSeasonMissionType::Daily ? _dailyBackground : _fixedBackground);
    _claimButton->OnClick = [this, onClaimed] {
        // The activity may refuse, for example while a chest waits for the server; then the points
        // must not be seen flying.
        if (_activity->ClaimChallengeMissionPoints(_type, _trackId)) onClaimed();
    };
    Refresh();
}

void PathOfValorMissionEntry::Refresh() {
    // Gives null when progress no longer holds the track, and the row is hidden below.
    const auto* held =
        _activity->Progress().Missions->GetChallengeSeasonMissionTracksOfType(_type).TryGetValue(_trackId);
    const MissionTrackConfiguration* const config = held ? (*held)->Config() : nullptr;
    const bool hasMissions = config && !config->Missions.empty();
    // A held track without missions in its configuration is shown only until it is completed. So a
    // row that is shown and done surely has missions, which the call to back() further down
    // depends on, as it must not be made on an empty list.
    Owner().SetActive(hasMissions || (held && !(*held)->Completed()));  // what is done waits, also without its track
    if (!Owner().Active()) return;

    const ChallengeSeasonMissionTrackState& track = **held;
    const bool done = track.Completed();
    // A completed track has nothing left to collect. Otherwise either sign of a finished mission
    // is enough.
    const bool claimable = !done && (track.CanCollect() || track.HasCompletedMission());
    const MissionDefinition& mission = done ? config->Missions.back() : *track.ToBeCollectedMissionDefinition();
    // A finished mission shows its full goal, whatever its own counter says. With a goal of 20, a
    // running mission at 7 shows 7, a claimable one 20, and a track without an active mission 0.
    const int32_t progress = done || claimable     ? mission.GoalAmount
                             : track.ActiveMission ? track.ActiveMission->ProgressAmount()
                                                   : 0;
    const int32_t points = mission.ChallengeSeasonPointsReward;

    _icon->SetSprite(_icons->GetImage(mission.Icon));
    _title->SetKey(Language::GetSeasonMissionNameTextKey(mission.Id));
    _reward->SetFormatKey("common.addition", L(Language::ShortenedNumber(points)));
    // Without a subject amount the text takes just the goal; with one it takes the shortened goal
    // and the amount after it.
    if (mission.SubjectAmount < 1) {
        _description->SetKey(Language::GetMissionGoalKey(mission), mission.GoalAmount);
    } else {
        _description->SetFormatKey(Language::GetMissionGoalKey(mission),
                                   L(Language::ShortenedNumber(mission.GoalAmount)), mission.SubjectAmount);
    }
    _dimmer->SetActive(done);
    _claimButton->Owner().SetActive(claimable);
    // The description makes way for the claim button, so one of the two is visible at a time.
    _description->Owner().SetActive(!claimable);
    // The bar has a single level that is worth the goal. A done track is put at level 2, past that
    // level, where a running one is at level 1 with its progress.
    _pointsBar->Init(done ? 2 : 1, progress, {{1, mission.GoalAmount}}, "quests.completed", 0);
    // Replaced at each Refresh, because the points are copied into the action and belong to the
    // mission shown now.
    _coinButton->OnClick = [this, points] {
        _activity->Manager().ShowInformationBox(
            "view.challengeseason.points_icon.info.title",
            TextKey::Format("challenge.challengeseason.points_icon.info.message", points), PointsOrigin());
    };
}

void PathOfValorMissionEntry::RunClaimAnimations() { _claimAnimation->Play(); }

engine::Transform& PathOfValorMissionEntry::PointsOrigin() const { return _coinButton->Transform(); }

bool PathOfValorMissionEntry::IsClaimable() const { return _claimButton->Owner().Active(); }

// ---- a milestone ----

int32_t PathOfValorMilestoneEntry::Height(const Config& config) {
    // The list adds up these heights: an advert, 20 milestones and the chests take 180 + 20 * 300
    // + 500 = 6680.
    if (config.What == Config::Kind::Milestone) return EntryHeight;
    return config.What == Config::Kind::SeasonPassAd ? SeasonPassAdHeight : LastRowHeight;
}

// Each of the three parts is switched on or off explicitly, since the row may have had another
// role before. The advert and the chests return early; config.Milestone is used only after that.
void PathOfValorMilestoneEntry::SetConfiguration(const Config& config) {
    PathOfValorActivity& activity = *config.Activity;
    const ChallengeSeasonState& season = activity.Season();
    _advert->SetActive(config.What == Config::Kind::SeasonPassAd);
    _milestone->SetActive(config.What == Config::Kind::Milestone);
    _valorChest->Owner().SetActive(config.What == Config::Kind::ValorChest);
    if (config.What == Config::Kind::ValorChest) return _valorChest->Show(activity);
    if (config.What == Config::Kind::SeasonPassAd) {
        _advertButton->OnClick = [&activity] { activity.ShowSeasonPassPurchaseDialogInShop(); };
        return _advertButton->SetInteractable(season.CanPurchaseSeasonBundle() && activity.CanMakePurchases());
    }

    const int32_t required = config.Milestone.RequiredPoints;
    ShowWay(config);
    ShowReward(config, ChallengeSeasonRewardType::Free, *_free);
    ShowReward(config, ChallengeSeasonRewardType::Premium, *_premium);
    _premiumLock->SetActive(!season.PremiumRewardsUnlocked());
    _premiumEffect->SetActive(season.PremiumRewardsUnlocked());
    // One button claims both types, so it shows if either reward can be claimed.
    _claimButton->Owner().SetActive(season.CanClaimMilestoneReward(ChallengeSeasonRewardType::Free, required) ||
                                    season.CanClaimMilestoneReward(ChallengeSeasonRewardType::Premium, required));
    // Undoes the disabling that a claim may have left on this row, which could now stand for
    // another milestone.
    _claimButton->SetInteractable(true);
    // The milestone is copied, since config is only a reference for the length of this call and
    // the click comes later.
    _claimButton->OnClick = [&activity, &button = *_claimButton, milestone = config.Milestone] {
        activity.ClaimMilestone(milestone);
        button.SetInteractable(!activity.Manager().ProgressManager().WaitsForContinuation());  // for a chest
    };
}

// Each row has the half of the way before its milestone, and the half behind it.
void PathOfValorMilestoneEntry::ShowWay(const Config& config) {
    // Neighbouring halves meet at the same number. For totals of 100, 250 and 450 the middle row
    // covers 175 to 250 and then 250 to 350, and the next row starts at 350. Both sides use the
    // same integer division, so odd distances leave no gap either.
    PathOfValorActivity& activity = *config.Activity;
    const ChallengeSeasonState& season = activity.Season();
    // These are the season's own points, not the told ones that the main bar counts up to.
    const int32_t required = config.Milestone.RequiredPoints, earned = season.PointsEarned;
    const bool isLast = config.NextPoints < 0, reached = earned >= required;

    _number->SetText(std::to_string(config.MilestoneNumber));
    _barBefore->SetLimits(config.PreviousPoints + (required - config.PreviousPoints) / 2, required);
    _barBefore->SetValue(earned);
    // Behind the last milestone there is no next one to lead to; the bar appears there only once
    // points go beyond it.
    _barAfter->Owner().SetActive(!isLast || season.OverflowPoints() > 0);
    // For the last row the range is a single point, so the first point of overflow reaches its
    // end.
    _barAfter->SetLimits(required, required + (isLast ? 1 : (config.NextPoints - required) / 2));
    _barAfter->SetValue(earned);
    _reachedLook->SetActive(reached);
    _inactiveOverlay->SetActive(!reached);
    // Marks the milestone the player stands on, once its free reward no longer waits. With 300
    // points that is the one at 250 if the next is at 450.
    _lastUnlockedBorder->SetActive(reached && earned < config.NextPoints &&
                                   !season.CanClaimMilestoneReward(ChallengeSeasonRewardType::Free, required));

    // Before it is reached, the text names the missing points: 450 - 300 = 150. The message is
    // built here and copied into the action, which is set again with each configuration.
    const TextKey message = reached ? TextKey("milestone.challengeseason.milestone.info.message.reached")
                                    : TextKey("milestone.challengeseason.milestone.info.message", required - earned);
    _milestoneButton->OnClick = [this, &activity, message] {
        activity.Manager().ShowInformationBox("milestone.challengeseason.milestone.info.title", message,
                                              _milestoneButton->Transform());
    };
}

void PathOfValorMilestoneEntry::ShowReward(const Config& config, ChallengeSeasonRewardType type,
                                           engine::Object& place) {
    const EntityIdWithAmount* const reward = config.Milestone.GetRewardByType(type);
    // A milestone may lack a reward of this type. Returning here keeps the null pointer from being
    // read below.
    place.SetActive(reward != nullptr);
    if (!reward) return;
    const ChallengeSeasonState& season = config.Activity->Season();
    // Found by name, so the children "Claimed" and "Glow" must keep these names in the template.
    place.Find("Claimed")->SetActive(season.IsRewardClaimed(type, config.Milestone.RequiredPoints));
    place.Find("Glow")->SetActive(season.CanClaimMilestoneReward(type, config.Milestone.RequiredPoints));

    GridItem& tile = *place.GetInDescendants<GridItem>();
    tile.Init(*reward);
    // Only premium tiles get the tooltip with the premium note; a free tile keeps what Init gave
    // it.
    if (type != ChallengeSeasonRewardType::Premium) return;
    // The reward is copied because the pointer leads into config, which the action may outlive.
    tile.OnClick = [&manager = config.Activity->Manager(), &tile, entity = *reward] {
        CommonUtils::ShowEntityTooltip(entity, manager.Configurations(), manager, tile.Transform(), false, -1,
                                       "milestone.challengeseason.premium_item");
    };
}

// ---- the chests beyond the path ----

void ValorChestEntry::Show(PathOfValorActivity& activity) {
    const ChallengeSeasonState& season = activity.Season();
    const int32_t required = activity.Progress().Config->ChallengeSeasons->RequiredPointsForAdditionalValorChest;
    // After the season the bar shows no progress to another chest, while the overlay and borders
    // below still follow the real overflow.
    const int32_t overflow = season.IsChallengeSeasonActive() ? season.OverflowPoints() : 0;
    // Each full amount has earned a chest, so only the rest counts: with 500 required, an overflow
    // of 1200 shows 200/500. The test for zero avoids a division by zero.
    const int32_t towardsNext = required == 0 ? overflow : overflow % required;
    const int32_t unclaimed = season.UnclaimedAdditionalValorChests();

    _slider->SetLimits(0, required);
    _slider->SetValue(towardsNext);
    _sliderText->SetText(std::to_string(towardsNext) + "/" + std::to_string(required));
    // An empty key clears a count that an earlier call may have left.
    _unclaimedText->SetKey(unclaimed < 1 ? TextKey() : TextKey("common.amount.highlighted", unclaimed));
    _chest->SetReady(overflow >= required);
    _lockedOverlay->SetActive(season.OverflowPoints() < 1);
    _borders->SetActive(season.OverflowPoints() > 0);
    _button->OnClick = [this, &activity] { activity.OnValorChestButtonClick(_button->Transform()); };
}

}  // namespace morvik
