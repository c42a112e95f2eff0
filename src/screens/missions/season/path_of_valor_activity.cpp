/*
 * Runs the screen of the season's path. What it shows is read from the current progress through
 * Season(), and claims go to the progress manager, whose events come back through Subscribe and
 * refresh the view. Prepare has to create _view before Enter, which already uses it.
 * _challengeSeasonActive holds the season's state as last seen, so that OnTick can notice a start
 * or an end. Several answers arrive later, so the code checks Status or a handle before it touches
 * what may be gone.
 */
#include "screens/missions/season/path_of_valor_activity.h"

#include <algorithm>

#include "client/missions/challenge_season_mission_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/time/game_time.h"
#include "engine/device/engine_log.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/shop/shop_events.h"
#include "rules/state/game_progress.h"
#include "screens/missions/openers.h"
#include "screens/missions/season/path_of_valor_view.h"
#include "screens/missions/season/season_dialogs.h"
#include "screens/shop/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(PathOfValorActivity) = {INJECT(_gameProgressManager), INJECT_OPTIONAL(_inAppPurchasesManager),
                                         INJECT_OPTIONAL(_missionManager)};

void StartPathOfValorActivity(ActivityManager& screens) {
    PathOfValorActivity& screen = screens.Screen<PathOfValorActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(); });
}

void OnChallengeSeasonBundleReceived(ActivityManager& screens) {
    if (screens.CurrentActivity() == &screens.Screen<PathOfValorActivity>())
        screens.Screen<PathOfValorActivity>().EmptyPointsReserve();
}

// ---- what it shows ----

const GameProgress& PathOfValorActivity::Progress() const { return _gameProgressManager->CurrentProgress(); }

const ChallengeSeasonState& PathOfValorActivity::Season() const { return *Progress().ChallengeSeason; }

std::vector<PathOfValorActivity::Milestone> PathOfValorActivity::Milestones() const {
    std::vector<Milestone> milestones;
    // Without a current path the list stays empty, so no milestone counts as reached and claiming
    // them all ends at once.
    if (const ChallengeSeasonPathDefinition* path = Season().CurrentChallengeSeasonPath()) {
        for (const Milestone& milestone : path->Milestones.Values()) milestones.push_back(milestone);
    }
    return milestones;
}

// Pending points do not count until they are claimed: 120 earned with 30 pending gives 90.
int32_t PathOfValorActivity::PointsEarned() const { return Season().PointsEarned - Season().PointsPending; }

int32_t PathOfValorActivity::ReachedMilestones() const {
    // A milestone is reached at exactly its points. With milestones at 50, 100 and 150, 90 points
    // reach one and 100 reach two.
    return std::ranges::count_if(
        Milestones(), [this](const Milestone& milestone) { return milestone.RequiredPoints <= PointsEarned(); });
}

bool PathOfValorActivity::CanMakePurchases() const { return _inAppPurchasesManager->CanMakePurchases(); }

void PathOfValorActivity::EmptyPointsReserve() { _view->EmptyMainBarReserve(); }

void PathOfValorActivity::UpdateRewards() {
    // Claims call this when they are done, which may be after the screen was left.
    if (Status != ActivityStatus::Inactive) _view->UpdateRewards(true);
}

// ---- coming and going ----

void PathOfValorActivity::Prepare() {
    _view = &*InstantiateView().GetInDescendants<PathOfValorViewController>();
    // The starting value for the comparison in OnTick; without it the first tick could take the
    // present state for a change.
    _challengeSeasonActive = Season().IsChallengeSeasonActive();
    _view->Prepare(*this);
}

void PathOfValorActivity::Enter() {
    // Comes before the claims below, so that the events they raise already reach the view.
    Subscribe();
    Activity::Enter();
    _view->ShowChallenges();
    // After the season's end the points of fixed missions are collected without a click.
    if (!_challengeSeasonActive && _gameProgressManager->CanModifyProgress())
        _missionManager->AutoCollectPointsForAllMissions(ChallengeSeasonMissionType::Fixed);
    _missionManager->CheckForDisabledMissions();
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        // The screen may have been left during the delay.
        if (Status == ActivityStatus::Inactive) return;
        ClaimPendingPointsIfNeeded();
        if (!_challengeSeasonActive) ClaimAdditionalChestsIfNeeded();
    });
}

void PathOfValorActivity::Leave() {
    Activity::Leave();
    // The handlers capture this and use _view, so they must not outlast the visit.
    _subscriptions.clear();
}

void PathOfValorActivity::Subscribe() {
    GameProgressManager& game = *_gameProgressManager;
    _subscriptions = {
        game.OnTick.Subscribe([this] { OnTick(); }),
        game.OnMissionsUpdated.Subscribe([this] { _view->UpdateChallenges(); }),
        game.OnChallengeSeasonPointsChanged.Subscribe(
            [this](const ChallengeSeasonPointsChangedEvent&) { _view->UpdateRewards(false); }),
        game.OnChallengeSeasonPendingPointsClaimed.Subscribe(
            [this](const ChallengeSeasonPendingPointsClaimedEvent& event) { OnPendingPointsClaimed(event.Points); }),
        game.OnChallengeSeasonRewardClaimed.Subscribe(
            [this](const ChallengeSeasonRewardClaimedEvent&) { _view->UpdateRewards(false); }),
        game.OnChallengeSeasonDailyChallengesUpdated.Subscribe([this] {
            _view->UpdateLayout();
            ClaimPendingPointsIfNeeded();
        }),
        game.OnNewChallengeSeasonStartedEvent.Subscribe([this] { _view->UpdateLayout(); }),
        game.OnContinuationEnded.Subscribe([this] { _view->UpdateRewards(false); }),
        game.OnRenewed.Subscribe([this] { _view->UpdateLayout(); }),
        game.OnProductPurchased.Subscribe([this](const ProductPurchasedEvent&) { _view->UpdateSeasonPassAds(); }),
        _inAppPurchasesManager->OnInAppPurchasesReceived.Subscribe([this] { _view->UpdateSeasonPassAds(); }),
    };
}

void PathOfValorActivity::OnTick() {
    ClaimPreviousSeasonIfNeeded();
    if (!_gameProgressManager->CanModifyProgress()) return;
    // The exchange stores the present state and returns the former one, so the branch runs once
    // for each change: true before and false now differ, and the next tick compares false with
    // false. It stands after the CanModifyProgress check, so a change during a locked time is not
    // used up but noticed later.
    if (std::exchange(_challengeSeasonActive, Season().IsChallengeSeasonActive()) !=
        Season().IsChallengeSeasonActive()) {
        _view->UpdateLayout();
        ClaimPendingPointsIfNeeded();
        // When chests are being claimed, a new season waits for a later tick.
        if (ClaimAdditionalChestsIfNeeded()) return;
    }
    // The current entry must still have time left: with an end at 1000, a season starts at 999 but
    // no longer at 1000.
    if (Season().CanStartNewChallengeSeason() &&
        Season().CurrentChallengeSeasonEntry()->EndTime() > GameTime::ServerTimeSeconds()) {
        _gameProgressManager->StartNewChallengeSeason();
    }
}

// ---- claims ----

void PathOfValorActivity::ClaimPendingPointsIfNeeded() {
    if (_gameProgressManager->CanModifyProgress() && Season().CanClaimPendingPoints())
        _gameProgressManager->ClaimChallengeSeasonPendingPoints();
}

// When the next season follows at once, they count for the last one: the new road does not have them.
void PathOfValorActivity::OnPendingPointsClaimed(int32_t points) {
    if (Season().CanStartNewChallengeSeason()) return;
    // The reserve in the main bar empties only after the player has closed the dialog.
    ShowPathOfValorClaimPendingPointsDialog(Manager(), points, Manager().CloseThen([this] { EmptyPointsReserve(); }));
}

bool PathOfValorActivity::ClaimAdditionalChestsIfNeeded() {
    return ClaimChallengeSeasonAdditionalValorChestsIfNeeded(Manager(), [this] { UpdateRewards(); });
}

void PathOfValorActivity::ClaimPreviousSeasonIfNeeded() {
    if (!Season().CanClaimPreviousSeasonRewards() || !_gameProgressManager->CanModifyProgress()) return;
    // The dialog opens before its rewards are known, and the answer fills it. The callback holds a
    // handle and not a reference, because the dialog may be closed by then.
    const engine::Handle<ChallengeSeasonPreviousPathClaimDialog> dialog =
        ShowChallengeSeasonPreviousPathClaimDialog(Manager(), {});
    _gameProgressManager->ClaimPreviousChallengeSeasonMilestoneRewards(
        Season().SeasonPassPurchased, [dialog](const ClaimPreviousChallengeSeasonRewardsOperation& claim) {
            if (dialog)
                dialog->LoadRewards(claim.FreeEntitiesReceived, claim.PremiumEntitiesReceived, claim.ChestRewards);
        });
}

// Returns whether a claim was sent; a result other than Ok leaves the progress untouched.
bool PathOfValorActivity::ClaimChallengeMissionPoints(ChallengeSeasonMissionType type, const std::string& trackId) {
    if (Progress().Missions->CanCollectChallengeSeasonMissionPoints(type, trackId) != OperationResult::Ok) return false;
    _gameProgressManager->CollectChallengeSeasonMissionPoints(type, trackId, true);
    return true;
}

void PathOfValorActivity::ClaimMilestone(const Milestone& milestone, std::function<void()> onClaimed) {
    const int32_t points = milestone.RequiredPoints;
    const bool free = Season().CanClaimMilestoneReward(ChallengeSeasonRewardType::Free, points);
    const bool premium = Season().CanClaimMilestoneReward(ChallengeSeasonRewardType::Premium, points);
    // Nothing to claim still counts as done, or ClaimAllMilestoneRewards would stop at the first
    // such milestone.
    if (!free && !premium) return Fire(onClaimed);

    // A milestone may lack a free reward, which then does not count as a chest; the premium one is
    // always there.
    const bool freeChest = milestone.FreeReward && milestone.FreeReward->Type == EntityType::ValorChest;
    const bool premiumChest = milestone.PremiumReward.Type == EntityType::ValorChest;
    // Chests on both sides go in one request, and onClaimed waits for its answer. The other
    // branches reach onClaimed before this method returns.
    if (freeChest && premiumChest) {
        return _gameProgressManager->CollectMilestoneValorChestRewards(
            free, premium, points, [this, onClaimed](const ClaimChallengeSeasonMilestoneValorChestOperation& claim) {
                ShowPathOfValorMilestoneClaimDialog(Manager(), claim.FreeEntitiesReceived,
                                                    claim.PremiumEntitiesReceived, [this] { UpdateRewards(); });
                UpdateRewards();
                // Delayed, so that the next claim does not begin inside the answer to this one.
                BehaviourExtension::ExecuteDelayedAction(*this, [onClaimed] { Fire(onClaimed); });
            });
    }
    // With a chest on one side only, nothing is claimed; the error is logged and the chain goes
    // on.
    if (freeChest || premiumChest) {
        engine::EngineLog::Write(LogKind::Error,
                                 "Unsupported case for different free and premium entity reward types!");
    } else {
        _gameProgressManager->ClaimChallengeSeasonMilestoneReward(free, premium, points);
    }
    Fire(onClaimed);
}

// One after the other, since only one chest can wait for the server.
void PathOfValorActivity::ClaimAllMilestoneRewards(size_t from) {
    const std::vector<Milestone> milestones = Milestones();
    // Ends the chain after the last milestone or when the screen is left. With three milestones,
    // plain, chests and nothing claimable, step 0 goes straight on, step 1 waits for its answer,
    // step 2 passes at once and step 3 stops here.
    if (from >= milestones.size() || Status == ActivityStatus::Inactive) return;
    ClaimMilestone(milestones[from], [this, from] { ClaimAllMilestoneRewards(from + 1); });
}

void PathOfValorActivity::OnValorChestButtonClick(engine::Transform& rect) {
    // The explanation appears only when no chest could be claimed, so one button serves both
    // purposes.
    if (!ClaimAdditionalChestsIfNeeded()) ShowValorChestInformationBox(rect);
}

void PathOfValorActivity::ShowValorChestInformationBox(engine::Transform& rect) {
    const int32_t points = Progress().Config->ChallengeSeasons->RequiredPointsForAdditionalValorChest;
    Manager().ShowInformationBox("challengeseason.valor_chest.title",
                                 {"challengeseason.valor_chest.info.message", points}, rect);
}

void PathOfValorActivity::ShowSeasonPassPurchaseDialogInShop() {
    // Does nothing when the bundle cannot be bought, so callers need not check first.
    if (Season().CanPurchaseSeasonBundle()) ShowSeasonPassDialog(Manager(), Season().SeasonPassPurchased);
}

}  // namespace morvik
