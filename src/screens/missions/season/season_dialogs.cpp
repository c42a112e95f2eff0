/*
 * Builds the dialogs around a season: short news with one button, the claim of pending points, and
 * the reveal of rewards. QueueChallengeSeasonPopups decides on a visit which news and pass offers
 * to queue, and each is tested again when its turn comes. The reward dialogs share
 * SeasonRewardsDialog::Reveal, which fills the groups and holds amounts back in the visible
 * progress until the dialog is destroyed. For an earlier season the dialog opens first, and its
 * rewards are loaded into it later.
 */
#include "screens/missions/season/season_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/user_settings.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/openers.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/popups/popup_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(PathOfValorPopupDialog) = {FIELD(_messageText), FIELD(_goButton)};
COMPONENT_FIELDS(ClaimPendingChallengeSeasonPointsDialog) = {FIELD(_amountText), FIELD(_descriptionText)};
COMPONENT_FIELDS(SeasonRewardsDialog) = {FIELD(_groups), FIELD(_nothingText), INJECT(_gameProgressManager)};
// Adds no fields, as groups and text belong to SeasonRewardsDialog; the collected items and the
// _revealed flag are set in code.
COMPONENT_FIELDS(PathOfValorMilestoneClaimDialog) = {};
COMPONENT_FIELDS(ChallengeSeasonPreviousPathClaimDialog) = {FIELD(_progressIndicator), FIELD(_claimButton)};

namespace {

constexpr float RewardGroupMargins = 110;  // for its title, and around its tiles
constexpr float RoomForRewardGroups = 660;

// Reads the current progress at each call. Queued popups call it again when they are shown, and so
// do not judge by the state at the time of queueing.
const ChallengeSeasonState& SeasonOf(const ActivityManager& manager) {
    return *manager.ProgressManager().CurrentProgress().ChallengeSeason;
}

const ChallengeSeasonsConfiguration& SeasonRulesOf(const ActivityManager& manager) {
    return *manager.ProgressManager().CurrentProgress().Config->ChallengeSeasons;
}

void ShowSeasonPopup(ActivityManager& manager, const TextKey& title, const TextKey& message,
                     std::function<void()> onGo = {}) {
    PathOfValorPopupDialog& dialog = manager.MakeDialog<PathOfValorPopupDialog>();
    dialog.ConfigureContent(message, std::move(onGo));
    manager.ShowDialogWithoutButtons(title, dialog, DialogType::Normal);
}

// The action refers to the dialog that holds its button, so it must not be used apart from it.
// What follows is handed to Close instead of being called here.
std::function<void()> CloseAndCollect(AbstractDialog& dialog, std::function<void()> onConcluded) {
    return [&dialog, onConcluded] {
        dialog.Close(onConcluded);
        ZorAudio::PlaySound("ui_collect_valuable");
    };
}

}  // namespace

// ---- news ----

void PathOfValorPopupDialog::ConfigureContent(const TextKey& message, std::function<void()> onGo) {
    _messageText->SetKey(message);
    // Without an action there is nowhere to go, so the label changes to "ok"; either way the
    // button closes the dialog.
    _goButton->SetContents({onGo ? "common.go" : "common.ok"});
    _goButton->OnClick = [this, onGo] { Close(onGo); };
}

void ShowPathOfValorTeaserDialog(ActivityManager& screens) {
    const int64_t now = screens.ProgressManager().CurrentProgress().Time;
    const ChallengeSeasonsEntry* const next =
        SeasonRulesOf(screens).RecurringChallengeSeasons.GetActiveOrUpcomingChallengeSeason(now);
    // Without an entry in the calendar no time can be named, and the message falls back to the
    // plain title for a closed path.
    ShowSeasonPopup(screens, "view.challengeseason.title",
                    next ? TextKey::Lines({"view.challengeseason.closed.timer.title",
                                           Language::GetFriendlyTime(next->StartTime() - now, 2)})
                         : TextKey("view.challengeseason.closed.title"));
}

void ShowPathOfValorUnlocksAtDialog(ActivityManager& screens) {
    ShowSeasonPopup(
        screens, "challengeseason.dialog.unlocks.title",
        TextKey::Format("challengeseason.dialog.unlocks.message", SeasonRulesOf(screens).RequiredLevelToPlay));
}

void ShowPathOfValorStartedDialog(ActivityManager& screens) {
    // The action keeps a reference to the manager, which therefore has to outlive the dialog.
    ShowSeasonPopup(screens, "challengeseason.dialog.started.title", "challengeseason.dialog.started.message",
                    [&screens] { StartPathOfValorActivity(screens); });
}

void ShowPathOfValorEndedDialog(ActivityManager& screens) {
    ShowSeasonPopup(screens, "challengeseason.dialog.ended.title", "challengeseason.dialog.ended.message",
                    [&screens] { StartPathOfValorActivity(screens); });
}

void ShowValorPassMidPathAd(ActivityManager& screens, int32_t lastReachedMilestone) {
    ShowSeasonPopup(screens, "challengeseason.dialog.pass_mid_path_ad.title",
                    {"challengeseason.dialog.pass_mid_path_ad.message", lastReachedMilestone},
                    [&screens] { ShowSeasonPassDialog(screens, false); });
}

void QueueChallengeSeasonPopups(ActivityManager& manager) {
    const ChallengeSeasonState& season = SeasonOf(manager);
    const ChallengeSeasonsEntry* const entry = season.CurrentChallengeSeasonEntry();
    // Without an entry there are no times to compare and no path to read, so nothing is queued.
    if (!entry) return;
    PopupManager& popups = manager.PopupManager();
    // Noted when it is shown: until then it is queued at each visit.
    const auto tell = [&](int64_t SettingsObject::*told, int64_t time, bool (ChallengeSeasonState::*isSo)() const,
                          void (*show)(ActivityManager&)) {
        // The start or end time itself serves as the mark of the season. If 5000 is stored and the
        // season ends at 5000, it has been told; the next one, ending at 9000, differs and is told
        // again.
        if (UserSettings::Settings().*told == time) return;
        // Runs after this function has returned, so it takes the member pointers, the time and the
        // function by value. Only the manager is held by reference.
        popups.TryEnqueue(PopupType::PathOfValorPopup, [=, &manager] {
            // Both tests are repeated: the season may have changed while the popup waited, or
            // another queued copy may have been shown already.
            if (!(SeasonOf(manager).*isSo)() || UserSettings::Settings().*told == time) return;
            UserSettings::Settings().*told = time;
            show(manager);
        });
    };
    // A player without points has nothing to collect, so the end of the season goes unmentioned.
    if (season.HasCurrentSeasonEnded() && season.PointsEarned > 0) {
        tell(&SettingsObject::PathOfValorEndedPopupShownTime, entry->EndTime(),
             &ChallengeSeasonState::HasCurrentSeasonEnded, ShowPathOfValorEndedDialog);
    }
    if (!season.IsChallengeSeasonActive()) return;
    tell(&SettingsObject::PathOfValorStartedPopupShownTime, entry->StartTime(),
         &ChallengeSeasonState::IsChallengeSeasonActive, ShowPathOfValorStartedDialog);
    // The bundle leaves nothing more to offer, so both pass popups below are skipped.
    if (season.SeasonBundlePurchased) return;

    // The keys of the path are the required points. With keys 100, 250 and 450 and 300 points, two
    // are reached; a limit of 1 then lets the advert through, a limit of 2 does not.
    const int32_t reached = std::ranges::count_if(season.CurrentChallengeSeasonPath()->Milestones.Keys(),
                                                  [&](int32_t points) { return points <= season.PointsEarned; });
    if (!season.PremiumRewardsUnlocked() && reached > SeasonRulesOf(manager).MidPathPassAdShownAfterMilestone) {
        popups.TryEnqueue(PopupType::ValorPassMidPathAd, [&manager, reached] {
            // The count is the one from queueing, but whether the pass can be bought is asked now,
            // as it may have been bought in the meantime.
            if (SeasonOf(manager).CanPurchaseSeasonPass()) ShowValorPassMidPathAd(manager, reached);
        });
    }
    // Queued also for owners of the pass without the bundle, and the dialog is told which of the
    // two cases it has.
    popups.TryEnqueue(PopupType::ValorPassOffer, [&manager] {
        if (SeasonOf(manager).CanPurchaseSeasonBundle())
            ShowSeasonPassDialog(manager, SeasonOf(manager).SeasonPassPurchased);
    });
}

// ---- points ----

void ClaimPendingChallengeSeasonPointsDialog::ConfigureContent(int32_t amount) {
    _descriptionText->SetFormatKey("challengeseason.dialog.unclaimed_points.description", amount);
    _amountText->SetKey("common.addition", amount);
}

void ShowPathOfValorClaimPendingPointsDialog(ActivityManager& screens, int32_t amount, std::function<void()> onClick) {
    auto& dialog = screens.MakeDialog<ClaimPendingChallengeSeasonPointsDialog>();
    dialog.ConfigureContent(amount);
    screens.ShowDialog("challengeseason.dialog.unclaimed_points.title", dialog, DialogType::DecisionNeeded,
                       {{"common.claim", std::move(onClick)}});
}

// ---- rewards ----

void SeasonRewardsDialog::Reveal(const std::vector<Entities>& lists) {
    // Reveals the lists by position: the first goes to the first group and so on, so callers must
    // keep to the order of the groups. Only lists with content count here, and with none the text
    // for nothing is shown.
    const auto shown = std::ssize(lists) - std::ranges::count_if(lists, &Entities::empty);
    _nothingText->SetActive(shown == 0);
    VisibleProgress& visible = _gameProgressManager->VisibleProgress();
    for (size_t i = 0; i < lists.size(); i++) {
        // An empty list is skipped before its group is switched on. This also means that the
        // division by shown below is never reached with zero.
        if (lists[i].empty()) continue;
        _groups.at(i)->SetActive(true);
        AnimatedRewardsList& list = *_groups[i]->GetInDescendants<AnimatedRewardsList>();
        list.InitRewards(lists[i]);
        list.ToggleScrollRect(false);  // the groups scroll together
        // The groups share 660 evenly unless their rows need more. With three shown each gets at
        // least 220: rows of 80 make 190 and are raised to 220, rows of 150 make 260 and stay so.
        // HeightOfRows is asked after InitRewards, when the tiles are known.
        _groups[i]->Transform().SetSize(
            engine::Axis::Vertical, std::max(RewardGroupMargins + list.HeightOfRows(), RoomForRewardGroups / shown));
        list.AnimateRewards();
        // Sets the totals of this list aside in the visible progress, so the counters need not
        // jump ahead of the reveal; OnDestroyed releases them.
        visible.GetGemReserveSlot(CommonUtils::GetTotalEntityAmount(EntityType::Gold, lists[i]));
        visible.GetFoodReserveSlot(CommonUtils::GetTotalEntityAmount(EntityType::Food, lists[i]));
        visible.GetIronReserveSlot(CommonUtils::GetTotalEntityAmount(EntityType::Iron, lists[i]));
    }
    ZorAudio::PlaySound("ui_collect_valuable");
}

void SeasonRewardsDialog::OnDestroyed() {
    // Releases on destruction, so that the amounts come free however the dialog was closed.
    if (_gameProgressManager) _gameProgressManager->VisibleProgress().ReleaseAll();
}

bool PathOfValorMilestoneClaimDialog::Add(const Entities& freeItems, const Entities& premiumItems) {
    // After the reveal the tiles are laid out and the amounts reserved, so further items are
    // refused and the caller has to open a new dialog.
    if (_revealed) return false;
    _freeItems.insert(_freeItems.end(), freeItems.begin(), freeItems.end());
    _premiumItems.insert(_premiumItems.end(), premiumItems.begin(), premiumItems.end());
    return true;
}

void PathOfValorMilestoneClaimDialog::OnStart() {
    // Set before Reveal, so that from here on Add takes nothing more that would not be shown.
    _revealed = true;
    Reveal({_freeItems, _premiumItems});
}

void ShowPathOfValorMilestoneClaimDialog(ActivityManager& screens,
                                         const std::vector<EntityIdWithAmount>& freeItemsReceived,
                                         const std::vector<EntityIdWithAmount>& premiumItemsReceived,
                                         std::function<void()> onConcluded) {
    // Milestones that are claimed at once share one dialog.
    auto* const current = dynamic_cast<PathOfValorMilestoneClaimDialog*>(screens.CurrentDialog());
    // Joins the open dialog only if there is no callback, for that dialog already has its button
    // action and would drop a second one. No current dialog, one of another kind or one already
    // revealed leads to a new dialog.
    if (!onConcluded && current && current->Add(freeItemsReceived, premiumItemsReceived)) return;
    auto& dialog = screens.MakeDialog<PathOfValorMilestoneClaimDialog>();
    // Added before the dialog is shown, so that the items are there when OnStart reveals them.
    dialog.Add(freeItemsReceived, premiumItemsReceived);
    screens.ShowDialog("view.challengeseason.milestone.reward.title", dialog, DialogType::DecisionNeeded,
                       {{"common.claim", CloseAndCollect(dialog, std::move(onConcluded)), ButtonStyle::Claim}});
}

void ChallengeSeasonPreviousPathClaimDialog::ConfigureContent(std::function<void()> onClaimButtonClicked) {
    _claimButton->OnClick = std::move(onClaimButtonClicked);
    // Locked until LoadRewards, because there is nothing to collect yet. OnCreated's handler reads
    // the same state as the sign that rewards are still missing.
    _claimButton->SetInteractable(false);
}

void ChallengeSeasonPreviousPathClaimDialog::OnCreated() {
    SeasonRewardsDialog::OnCreated();
    // If the wait for the server ends while the button is still locked, no rewards came, and the
    // dialog closes without the collect action. LoadRewards must therefore be called before the
    // continuation ends.
    _continuationEnded = _gameProgressManager->OnContinuationEnded.Subscribe([this] {
        if (_claimButton && !_claimButton->IsInteractable()) Close();
    });
}

// Unlocks the button, which also keeps the handler above from closing the dialog. The order of
// free, premium and chest items matches the groups.
void ChallengeSeasonPreviousPathClaimDialog::LoadRewards(const Entities& freeItems, const Entities& premiumItems,
                                                         const Entities& chestItems) {
    _progressIndicator->SetActive(false);
    _claimButton->SetInteractable(true);
    Reveal({freeItems, premiumItems, chestItems});
}

ChallengeSeasonPreviousPathClaimDialog& ShowChallengeSeasonPreviousPathClaimDialog(ActivityManager& screens,
                                                                                   std::function<void()> onConcluded) {
    auto& dialog = screens.MakeDialog<ChallengeSeasonPreviousPathClaimDialog>();
    dialog.ConfigureContent(CloseAndCollect(dialog, std::move(onConcluded)));
    screens.ShowDialogWithoutButtons("challengeseason.dialog.previous_path.title", dialog, DialogType::DecisionNeeded);
    // Returned so that the caller can pass the rewards to LoadRewards once they are known.
    return dialog;
}

}  // namespace morvik
