/*
 * Draws the season screen from the state its activity exposes and turns button presses back into
 * calls on that activity. Prepare wires the buttons and tabs and ends in UpdateLayout, which
 * rebuilds the mission rows, the points bar, the timers and the path. Later changes can take a
 * narrower route through UpdateChallenges, UpdateRewards or a tab switch. The bar keeps its own
 * count in _pointsInBar, which may trail the points the player has been told of until
 * EmptyMainBarReserve lets it catch up. The path's list is made on the first refresh and is handed
 * new rows afterwards.
 */
#include "screens/missions/season/path_of_valor_view.h"

#include <algorithm>

#include "core/time/client_timer.h"
#include "engine/input/scroll_view.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/level_bars.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

// Lists the widgets and templates that no method here assigns. _activity, _tabSwitches,
// _rewardsPooledScroll and _pointsInBar are left out because Prepare and the update methods set
// them.
COMPONENT_FIELDS(PathOfValorViewController) = {
    FIELD(_activityLayout),
    FIELD(_infoButton),
    FIELD(_passButton),
    FIELD(_activateButton),
    FIELD(_claimAllButton),
    FIELD(_pointsIconButton),
    FIELD(_pointsBarButton),
    FIELD(_nextMilestoneButton),
    FIELD(_pointsIconAnimation),
    FIELD(_pointsBar),
    FIELD(_timerTitle),
    FIELD(_seasonTimer),
    FIELD(_closedTimer),
    FIELD(_dailyTimerTitle),
    FIELD(_dailyTimer),
    FIELD(_fixedWarningTimer),
    FIELD(_tabs),
    FIELD(_challengesTab),
    FIELD(_rewardsTab),
    FIELD(_challenges),
    FIELD(_rewards),
    FIELD(_dailyContainer),
    FIELD(_fixedContainer),
    FIELD(_fixedWarning),
    FIELD(_closedPath),
    FIELD(_closedCollectMessage),
    FIELD(_passGlow),
    FIELD(_challengesScroll),
    FIELD(_rewardsScroll),
    FIELD(_missionTemplate),
    FIELD(_milestoneTemplate),
};

namespace {

// Until the running season ends, or else until the next begins.
int64_t SecondsOnSeasonClock(const GameProgress& progress) {
    const int64_t now = GameTime::ServerTimeSeconds();
    if (progress.ChallengeSeason->IsChallengeSeasonActive())
        return progress.ChallengeSeason->CurrentChallengeSeasonEntry()->EndTime() - now;
    // Takes the first entry that starts after now, so it finds the nearest season only while the
    // entries are in order of their start. With now at 1000 and starts at 400, 900 and 1600 it
    // returns 600.
    for (const ChallengeSeasonsEntry& entry :
         progress.Config->ChallengeSeasons->RecurringChallengeSeasons.ChallengeSeasonsEntries) {
        if (entry.StartTime() > now) return entry.StartTime() - now;
    }
    // No season runs and none is planned: the clocks get zero rather than a negative time.
    return 0;
}

}  // namespace

// The activity is stored first, since UpdateLayout at the end and the button actions read it.
// Several actions also capture it by reference, so it has to outlive this view's buttons.
void PathOfValorViewController::Prepare(PathOfValorActivity& activity) {
    _activity = activity;
    _activityLayout->SetCloseButtonAction([&activity] { activity.Close(); });
    _infoButton->OnClick = [this] {
        _activity->Manager().ShowInformationBox("view.challengeseason.title", "view.challengeseason.info.message",
                                                _infoButton->Transform());
    };
    _passButton->OnClick = _activateButton->OnClick = [&activity] { activity.ShowSeasonPassPurchaseDialogInShop(); };
    _claimAllButton->OnClick = [&activity] { activity.ClaimAllMilestoneRewards(); };
    _pointsIconButton->OnClick = _pointsBarButton->OnClick = [this] {
        ShowPointsInformation(_pointsBar->Transform(), "view.challengeseason.points_icon.info.title",
                              "view.challengeseason.points_icon.info.message");
    };
    _nextMilestoneButton->OnClick = [this] {
        ShowPointsInformation(_nextMilestoneButton->Transform(), "view.challengeseason.next_milestone.info.title",
                              "milestone.challengeseason.milestone.info.message");
    };
    _tabs->Prepare({TabType::ChallengeSeasonChallenges, TabType::ChallengeSeasonRewards});
    // The subscription is kept in a member so that tab switches keep reaching OnTabSwitched after
    // Prepare returns.
    _tabSwitches = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); });
    UpdateLayout();
}

void PathOfValorViewController::ShowChallenges() {
    _tabs->SwitchTab(TabType::ChallengeSeasonChallenges);
    _challengesScroll->SetVerticalPosition(1);
}

// Shows one of the two pages and brings the bar and the path up to date. UpdateRewards comes
// before the scrolling because it creates _rewardsPooledScroll if there is none yet.
void PathOfValorViewController::OnTabSwitched(TabType tab) {
    _challenges->SetActive(tab == TabType::ChallengeSeasonChallenges);
    _rewards->SetActive(tab == TabType::ChallengeSeasonRewards);
    EmptyMainBarReserve();
    UpdateRewards(false);
    if (!_rewards->Active()) return;
    // Keeps the last two reached milestones in view. With 5 of 20 reached, passed is 3 and the
    // position is 1 - 3/20 = 0.85; with two or fewer it stays at 1, the head of the path. It is a
    // float so that the division keeps its fraction, and the divisor is at least 1 for when there
    // are no milestones.
    const float passed = std::max(_activity->ReachedMilestones() - 2, 0);
    _rewardsPooledScroll->Update();
    _rewardsPooledScroll->SetNormalizedPosition(1 - passed / std::max<size_t>(_activity->Milestones().size(), 1));
}

void PathOfValorViewController::OnFrame() {
    // The list needs its update each frame only while its tab is visible, and it does not exist
    // before the first RefreshMilestones.
    if (_rewards->Active() && _rewardsPooledScroll) _rewardsPooledScroll->Update();
}

// Rebuilds everything that depends on whether a season runs. The mission rows must exist before
// UpdateChallenges, which refreshes the rows it finds, and the bar is set up before
// UpdateSeasonPassAds, which ends in UpdateRewards(true) and touches the bar's milestone object.
void PathOfValorViewController::UpdateLayout() {
    const bool active = _activity->Season().IsChallengeSeasonActive();
    _dailyContainer->DestroyChildren();
    _fixedContainer->DestroyChildren();
    if (active) {
        CreateMissionRows(ChallengeSeasonMissionType::Daily, *_dailyContainer);
        CreateMissionRows(ChallengeSeasonMissionType::Fixed, *_fixedContainer);
    }
    _challengesScroll->Owner().SetActive(active);
    _closedPath->SetActive(!active);
    // The hint to collect depends on points earned, not on whether anything is still unclaimed.
    _closedCollectMessage->SetActive(_activity->Season().PointsEarned > 0);

    InitMainPointsBar();
    RefreshTimers();
    UpdateChallenges();
    UpdateSeasonPassAds();
}

void PathOfValorViewController::RefreshTimers() {
    const GameProgress& progress = _activity->Progress();
    const ChallengeSeasonState& season = _activity->Season();
    // One timer serves both season labels, so the open and the closed page count down together.
    const auto seasonClock = std::make_shared<ClientTimer>(SecondsOnSeasonClock(progress));
    _timerTitle->SetKey(season.IsChallengeSeasonActive() ? "view.challengeseason.timer.title"
                                                         : "view.challengeseason.timer.title.over");
    _seasonTimer->SetKey(seasonClock, 2);
    _closedTimer->SetKey(seasonClock, 2);

    // Exactly 86400 seconds left already counts as the last day. From then on the daily title
    // carries the warning about the fixed missions instead of the next refresh.
    const bool lastDay = season.ChallengeTimeLeft() <= SecondsInDay;
    _dailyTimerTitle->SetKey(lastDay ? "view.challengeseason.challenges.fixed.warning"
                                     : "view.challengeseason.challenges.daily.refresh");
    _dailyTimer->SetKey(
        std::make_shared<ClientTimer>(progress.Missions->ChallengeSeasonDailyMissionsEndTime - progress.Time), 2);
    _fixedWarning->SetActive(lastDay);
    _fixedWarningTimer->SetKey(std::make_shared<ClientTimer>(season.ChallengeTimeLeft()), 2);
}

void PathOfValorViewController::UpdateSeasonPassAds() {
    const ChallengeSeasonState& season = _activity->Season();
    _passButton->SetInteractable(_activity->CanMakePurchases());
    _passGlow->SetActive(season.PremiumRewardsUnlocked());
    _activateButton->Owner().SetActive(_activity->CanMakePurchases() && season.CanPurchaseSeasonPass());
    // Passing true also refreshes the chest count at the bar, which a mere tab switch leaves
    // alone.
    UpdateRewards(true);
}

// ---- missions ----

void PathOfValorViewController::CreateMissionRows(ChallengeSeasonMissionType type, engine::Object& container) {
    // Makes one row per track, named after the track. The callback captures the row by reference
    // and runs from that row's own claim button, after a claim that succeeded.
    for (const std::string& trackId :
         _activity->Progress().Missions->GetChallengeSeasonMissionTracksOfType(type).Keys()) {
        PathOfValorMissionEntry& row = _missionTemplate->Instantiate<PathOfValorMissionEntry>(&container);
        row.Owner().SetName(trackId);
        row.Init(*_activity, type, trackId, [this, &row] { AnimateClaimPoints(row); });
        // Claimable rows move to the top, a later one above an earlier one: if A and C of A, B, C
        // are claimable, the order becomes C, A, B. This happens only on creation; a later Refresh
        // does not sort.
        if (row.IsClaimable()) row.Owner().SetAsFirstSibling();
    }
}

void PathOfValorViewController::UpdateChallenges() {
    for (PathOfValorMissionEntry* row : _challenges->GetAllInDescendants<PathOfValorMissionEntry>()) row->Refresh();
    _challengesTab->Indicator().SetCount(_activity->Season().UnclaimedChallenges());
}

void PathOfValorViewController::AnimateClaimPoints(PathOfValorMissionEntry& row) {
    EmptyMainBarReserve();
    _activity->Manager().AnimateSprite(CommonIcons::GetIcon(IconType::ChallengeSeasonPoints), 25, 0.5f,
                                       row.PointsOrigin(), &_pointsIconButton->Transform());
    row.RunClaimAnimations();
    _pointsIconAnimation->Play();
    ZorAudio::PlaySound("ui_collect_valuable");
}

// ---- the bar of points ----

bool PathOfValorViewController::ValorChestsUnlocked() const {
    // Chests count as unlocked only when the configuration allows them, the season has not ended
    // and the last milestone is reached. UpdateRewards and ShowPointsInformation both rely on this
    // one test.
    const ChallengeSeasonState& season = _activity->Season();
    return _activity->Progress().Config->ChallengeSeasons->ValorChestEnabled && !season.HasCurrentSeasonEnded() &&
           season.LastMilestoneReached();
}

void PathOfValorViewController::InitMainPointsBar() {
    const std::vector<PathOfValorActivity::Milestone> milestones = _activity->Milestones();
    _pointsBar->Owner().SetActive(false);  // ends the gain that it still counts, which is in the new points already
    _pointsBar->Owner().SetActive(!milestones.empty());
    if (milestones.empty()) return;

    std::map<int32_t, int32_t> pointsOfMilestone;
    // The bar wants the points of each level by itself, while milestones hold running totals.
    // Totals of 100, 250 and 450 become 100, 150 and 200 under the keys 1, 2 and 3.
    for (size_t i = 0; i < milestones.size(); i++)
        pointsOfMilestone[i + 1] = milestones[i].RequiredPoints - (i > 0 ? milestones[i - 1].RequiredPoints : 0);
    const int32_t reached = _activity->ReachedMilestones();
    // Points inside the current level are counted from the last reached milestone. With those
    // totals and 300 points, two are reached, so the bar starts at level 3 with 300 - 250 = 50.
    const int32_t basePoints = reached > 0 ? milestones[reached - 1].RequiredPoints : 0;
    const ChallengeSeasonsConfiguration& config = *_activity->Progress().Config->ChallengeSeasons;
    const bool chests = config.ValorChestEnabled && !_activity->Season().HasCurrentSeasonEnded();

    _pointsInBar = _activity->PointsEarned();
    _pointsBar->Init(reached + 1, _pointsInBar - basePoints, pointsOfMilestone, "view.challengeseason.progress.max",
                     chests ? config.RequiredPointsForAdditionalValorChest : 0);
}

// Adds only what the bar does not show yet: at 300 in the bar and 340 told, the gain is 40.
// Raising _pointsInBar at once makes a second call find no gain, so nothing is counted twice.
void PathOfValorViewController::EmptyMainBarReserve() {
    const int32_t gain = _activity->PointsEarned() - _pointsInBar;
    if (gain <= 0) return;
    // A hidden bar is set straight to the new points instead of being given a gain to count up.
    if (!_pointsBar->Owner().ActiveInTree()) return InitMainPointsBar();
    _pointsInBar += gain;
    _pointsBar->SetTargetPoints(gain);
}

// Once the chests are unlocked no milestone is left to name, so the box about the chests replaces
// the given texts.
void PathOfValorViewController::ShowPointsInformation(engine::Transform& rect, const char* title, const char* message) {
    if (ValorChestsUnlocked()) return _activity->ShowValorChestInformationBox(rect);
    const std::vector<PathOfValorActivity::Milestone> milestones = _activity->Milestones();
    // The number of reached milestones is also the index of the next one. With milestones at 100
    // and 250 and 180 points, next is 1 and 70 points are missing; past the last one the result is
    // 0.
    const size_t next = _activity->ReachedMilestones();
    const int32_t missing = next < milestones.size() ? milestones[next].RequiredPoints - _activity->PointsEarned() : 0;
    _activity->Manager().ShowInformationBox(title, {message, missing}, rect);
}

// ---- the path ----

void PathOfValorViewController::UpdateRewards(bool refreshUnclaimedChestCount) {
    const ChallengeSeasonState& season = _activity->Season();
    RefreshMilestones();
    _rewardsTab->Indicator().SetCount(season.UnclaimedMilestoneRewards() + season.UnclaimedAdditionalValorChests());
    // One unclaimed reward can be claimed at its own row, so the button for all appears from two
    // onwards.
    _claimAllButton->Owner().SetActive(season.UnclaimedMilestoneRewards() > 1);
    if (refreshUnclaimedChestCount)
        _pointsBar->RefreshMilestoneObject(ValorChestsUnlocked(), season.UnclaimedAdditionalValorChests());
}

void PathOfValorViewController::RefreshMilestones() {
    using Entry = ChallengeSeasonMilestoneEntryConfig;
    const std::vector<PathOfValorActivity::Milestone> milestones = _activity->Milestones();
    const int32_t count = std::ssize(milestones);
    // The order here is the order on screen: the advert, the milestones, then the chests. The keys
    // tell the rows apart, "0" being the first milestone although its number is 1.
    std::vector<std::pair<std::string, Entry>> rows = {{"PassAd", {Entry::Kind::SeasonPassAd, _activity}}};
    // Each milestone also gets the totals of its neighbours for its bars. For 100, 250 and 450 the
    // second row has number 2, previous 100 and next 450; the first has previous 0, the last has
    // next -1.
    for (int32_t i = 0; i < count; i++) {
        rows.push_back(
            {std::to_string(i),
             {Entry::Kind::Milestone, _activity, milestones[i], i + 1, i > 0 ? milestones[i - 1].RequiredPoints : 0,
              i + 1 < count ? milestones[i + 1].RequiredPoints : -1}});
    }
    if (_activity->Progress().Config->ChallengeSeasons->ValorChestEnabled)
        rows.push_back({"ValorChest", {Entry::Kind::ValorChest, _activity}});

    // The existing list takes the new rows, so a refresh does not build a second list in the same
    // scroll view.
    if (_rewardsPooledScroll) return _rewardsPooledScroll->UpdateConfigurations(rows);
    _rewardsPooledScroll = std::make_unique<PooledScroll<Entry, PathOfValorMilestoneEntry>>(
        rows, _milestoneTemplate->Root(), *_rewardsScroll, *_rewardsScroll->Content);
}

}  // namespace morvik
