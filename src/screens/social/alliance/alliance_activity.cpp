/*
 * Runs the alliance screen: it passes the player's wishes from the view to the alliance manager
 * and the manager's events back to the view. Prepare builds the view, Enter subscribes to the
 * events and Leave drops them again, noting how far the alliance chat was seen. Requests to found
 * an alliance or change its settings raise a processing indicator, which their callbacks take
 * down. The current alliance can change or vanish at any event, so steps that run after a dialog
 * or a reply look it up again.
 */
#include "screens/social/alliance/alliance_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/events/events_state.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/events/openers.h"
#include "screens/shop/openers.h"
#include "screens/social/alliance/alliance_view_controller.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/chat/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/social/titans/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

COMPONENT_FIELDS(AllianceActivity) = {INJECT(_progressManager), INJECT(_allianceManager), INJECT(_questManager),
                                      INJECT(_leaderboardManager)};

AllianceManager& AllianceActivity::Alliances() const { return *_allianceManager; }
GameProgressManager& AllianceActivity::ProgressManager() const { return *_progressManager; }
const GameProgress& AllianceActivity::Progress() const { return _progressManager->CurrentProgress(); }
// Null when the player has no alliance. The caller gets a share in the ownership, so data held in
// a local stays alive even if the manager moves on to another alliance.
std::shared_ptr<AllianceData> AllianceActivity::CurrentAlliance() const { return _allianceManager->CurrentAlliance; }
bool AllianceActivity::IsAllianceEnabled() const { return !_allianceManager->AllianceTemporarilyDisabled; }
// False without an alliance, so a true result also means that CurrentAlliance can be dereferenced.
bool AllianceActivity::CanEditSettings() const {
    return CurrentAlliance() && AllianceRankHelper::CanEditSettings(CurrentAlliance()->Rank);
}

// Holds for members who may edit the settings, until OpenSettings marks the tutorial as completed.
bool AllianceActivity::ShouldShowFeaturedAllianceMessageTutorial() const {
    return Alliances().Config().FeaturedAllianceMessageEnabled && CanEditSettings() &&
           !Progress().Tutorials->IsTutorialCompleted(SimpleTutorialType::FeaturedAllianceMessage);
}

// ---- moves ----

void ActivityManager::StartAllianceActivity(TabType initialTab) {
    AllianceActivity& screen = Screen<AllianceActivity>();
    // The lambda refers to the local initialTab, so PushActivity has to run it before this method
    // returns.
    PushActivity(screen, [&] { screen.Prepare(initialTab); });
}

void AllianceActivity::Initialize() {
    // Kept by the manager and not in _subscriptions, so it outlives Leave and can fire before the
    // view exists, hence the check. Both indicators are taken down because a reply lost with the
    // old connection would otherwise leave them up.
    Manager().Keep(Manager().OnReconnect.Subscribe([this] {
        if (!_view) return;
        _view->ShowLoadingAlliancesIndicator(false);
        _view->ShowProcessingIndicator(false);
    }));
    Activity::Initialize();
}

void AllianceActivity::Prepare(TabType initialTab) {
    InstantiateView(_view);
    // The view must exist before this, and it learns here whether to start in the member layout.
    // The list of alliances is loaded just for a player without one, and not while alliances are
    // disabled.
    _view->Prepare(*this, Alliances().AllianceJoined(), initialTab);
    if (!CurrentAlliance() && IsAllianceEnabled()) RefreshAlliances();
}

void AllianceActivity::Enter() {
    Activity::Enter();
    _view->ResetNameAndDescription();
    // Comes after the view's form was emptied; from here on events reach the view, which Prepare
    // must have created.
    Subscribe();
}

void AllianceActivity::Subscribe() {
    AllianceManager& alliances = Alliances();
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    // Dropping the old subscriptions first keeps a second Enter from handling each event twice.
    // The callbacks hold the plain this pointer and count on Leave to end them.
    _subscriptions.clear();
    keep(alliances.OnCurrentAllianceChange.Subscribe([this](bool isDifferent) { OnAllianceDataChanged(isDifferent); }));
    keep(alliances.OnAllianceMembersUpdated.Subscribe(
        [this](const auto& members) { _view->OnAllianceMembersUpdated(members); }));
    keep(alliances.OnAllianceDisconnected.Subscribe([this] {
        // Tutorials are ended before the view changes its layout beneath them; the war's
        // disconnection follows the same order.
        AbortTutorialsIfNeeded();
        _view->OnAllianceDisconnected();
    }));
    keep(alliances.OnWarDisconnected.Subscribe([this] {
        AbortTutorialsIfNeeded();
        _view->OnWarDisconnected();
    }));
    keep(alliances.OnCurrentAllianceEvents.Subscribe([this](const auto& events, bool) {
        // One reload covers the whole batch: ten events of which three change members cause a
        // single request, and a batch without such an event causes none.
        if (std::ranges::any_of(events, &AllianceEvent::ChangesMembers)) Alliances().ReloadAllianceMembers();
    }));
    keep(alliances.OnWarEnemyAllianceChanged.Subscribe([this] { _view->UpdateWarTab(); }));
    keep(alliances.OnWarChanged.Subscribe([this] { OnWarChanged(); }));
    keep(alliances.OnWarStarted.Subscribe([this] { AbortTutorialsIfNeeded(); }));
    keep(alliances.OnWarFinished.Subscribe([this] { AbortTutorialsIfNeeded(); }));
    keep(alliances.OnPlayerOnlineStatusChanged.Subscribe(
        [this](const std::string& id, bool online) { _view->UpdatePlayerOnlineStatus(id, online); }));
}

void AllianceActivity::Resume() { _view->Resume(); }

// What arrives while the player browses other alliances stays unread.
void AllianceActivity::Leave() {
    // Events stop before the base class leaves, so none can reach the view halfway.
    _subscriptions.clear();
    Activity::Leave();
    // While browsing, the time noted by TabSwitched stands. If the last message was at 100 on the
    // switch to browsing and another came at 120, leaving from there stores 100, while leaving
    // from the members' tab stores 120.
    if (CurrentTabType != TabType::AllianceBrowse)
        _allianceChatLastSeenTime = FeatureStatus::Chat().LastAllianceMessageTime;
    UserSettings::Settings().LastAllianceChatSeenTime = _allianceChatLastSeenTime;
}

void AllianceActivity::OnAllianceDataChanged(bool isDifferent) {
    // At each login the server tells anew that there is none. Whoever founds or looks for one goes on with that.
    if (!isDifferent && _view->ShowsFreeLayout() && !CurrentAlliance()) return;
    AbortTutorialsIfNeeded();
    // While alliances are disabled the view is not updated; the dialog's button takes the player
    // back to the base.
    if (IsAllianceEnabled()) return _view->UpdateAllianceData();
    ShowAllianceSimpleDialog(Manager(), "alliance.info.temporarilyunavailable",
                             {{"common.ok", [this] { StartBaseActivity(Manager()); }}});
}

bool AllianceActivity::TabSwitched(TabType tab) {
    // A false result refuses the switch, and apart from the fallback on the next line
    // CurrentTabType then stays as it was. MayEnterWarTab is asked for the war tab alone.
    if (tab == TabType::AllianceWar && !MayEnterWarTab()) {
        if (CurrentTabType == tab) CurrentTabType = TabType::AllianceMembers;  // or the way back would be refused too
        return false;
    }
    // Marks the point up to which the chat counts as seen, for Leave to store if the player goes
    // from the browsing tab.
    if (tab == TabType::AllianceBrowse) _allianceChatLastSeenTime = FeatureStatus::Chat().LastAllianceMessageTime;
    CurrentTabType = tab;
    return true;
}

// ---- coming and going ----

void AllianceActivity::SearchAlliances(const std::string& text) {
    _view->ShowLoadingAlliancesIndicator(true);
    // The reply may come after the screen is gone. The handle is tested then, and the result is
    // dropped instead of reaching a dead object.
    const auto show = [self = engine::Handle(*this)](const std::vector<AllianceData>& alliances) {
        if (self) self->OnAlliancesReceived(alliances);
    };
    // An empty search asks for the recommended alliances; both ways end in the same callback.
    if (text.empty()) return Alliances().FetchRecommendedAlliances(show);
    Alliances().SearchAlliances(text, show);
}

void AllianceActivity::OnAlliancesReceived(const std::vector<AllianceData>& alliances) {
    AllianceBrowser::Entries entries;
    for (const AllianceData& alliance : alliances) {
        // Entries are keyed by the alliance's id as text. The last value is true just while the
        // player has no alliance, and is read when the reply arrives, not when the search began.
        entries.emplace_back(std::to_string(alliance.Id),
                             AllianceEntryConfig{alliance, Alliances().Config().MaxMembers, !CurrentAlliance()});
    }
    // An empty result also replaces the list, so old hits don't stay beside the text that nothing
    // was found.
    _view->UpdateAlliancesList(entries);
    _view->ShowLoadingAlliancesIndicator(false);
    _view->ShowNoAllianceFoundText(alliances.empty());
}

void AllianceActivity::CreateAlliance(const AllianceData& draft) {
    // The checks run from the draft to the purse: name, gold, then consent. At a cost of 100, a
    // player with 99 is sent to the gold dialog and one with 100 is asked to confirm. At a cost of
    // 0 the request goes out at once, even with no gold.
    if (draft.Name.empty()) return ShowAllianceInfoDialog(Manager(), AllianceInfoType::EmptyName);
    const int32_t cost = Alliances().Config().CreateCostGold;
    if (Progress().Gold < cost) return ShowOutOfGoldDialog(Manager());
    if (cost < 1) return SendCreateRequest(draft);
    // The draft is copied into the callback, since the answer comes after this method has
    // returned.
    ShowConsumeGoldConfirmationDialog(Manager(), cost, [this, draft] { SendCreateRequest(draft); });
}

void AllianceActivity::SendCreateRequest(const AllianceData& draft) {
    _view->ShowProcessingIndicator(true);
    // The form is emptied and the member layout set before the message is shown, so closing it
    // reveals the new alliance. The sound goes with spending gold and is left out when founding is
    // free.
    const auto created = [this](const AllianceData&) {
        if (Alliances().Config().CreateCostGold > 0) ZorAudio::PlaySound("ui_collect_valuable");
        _view->ResetNameAndDescription();
        _view->ShowProcessingIndicator(false);
        _view->SetCurrentLayout(true, TabType::AllianceMembers);
        ShowAllianceInfoDialog(Manager(), AllianceInfoType::Created);
    };
    Alliances().CreateAlliance(draft, created, [this](const std::string& error) { OnRequestFailed(error); });
}

// The shared end of failed requests: it frees the view first and then shows the text for the
// error's key. Refusals decided on this side come here too, with an error string of their own.
void AllianceActivity::OnRequestFailed(const std::string& error) {
    _view->ShowProcessingIndicator(false);
    ShowAllianceSimpleDialog(Manager(), Language::GetAllianceErrorKey(error));
}

void AllianceActivity::LeaveAlliance() {
    const std::shared_ptr<AllianceData> alliance = CurrentAlliance();
    if (!alliance) return;
    AllianceInfoType type =
        alliance->MembersCount == 1 ? AllianceInfoType::ConfirmLeaveAndDisband : AllianceInfoType::ConfirmLeave;
    // Takes the place of the types above when leaving would come before the event's rewards are
    // collected. It counts just for an event that started after the player joined: joined at 100
    // and started at 200 warns, joined at 300 does not. Without such an event ops is null.
    const ChallengeEventState* ops = Progress().Events->GetChallengeEventState(EventType::AllianceOps);
    if (ops && !ops->RewardsCollected && ops->EventStartTime >= Alliances().GetCurrentPlayerJoinedAt())
        type = AllianceInfoType::ConfirmLeaveDuringAllianceOps;
    // The name was typed by a player, so its markup is disabled and tags in it don't format the
    // dialog.
    ShowAllianceConfirmationDialog(Manager(), type, alliance->Rank, [this] { OnLeaveConfirmed(); },
                                   {L(DisableMarkup(alliance->Name))});
}

void AllianceActivity::OnLeaveConfirmed() {
    if (!CurrentAlliance()) return;  // kicked meanwhile: the view has followed already
    // The view goes to the layout without an alliance before the manager is told to leave, so
    // later events find it there already.
    _view->SetCurrentLayout(false, TabType::AllianceMembers);
    // Needs the alliance's id and so must come before LeaveAlliance, after which there may be no
    // current alliance to ask.
    UserSettings::SetLastFeaturedAllianceMessageSeenTime(CurrentAlliance()->Id, 0);
    Alliances().LeaveAlliance();
    RefreshAlliances();
}

// ---- as a member ----

void AllianceActivity::OpenSettings() {
    if (!CanEditSettings()) return;
    // Opening the settings is enough to complete the tutorial, whether or not anything is edited.
    // It is done before the view updates its notifications, so that they can take it into account.
    if (_progressManager->CanModifyProgress())
        _progressManager->CompleteSimpleTutorial(SimpleTutorialType::FeaturedAllianceMessage);
    _view->UpdateSettingsNotifications();
    ShowSettings();
}

// Callers must have checked CanEditSettings, as the current alliance is dereferenced here. The
// refused values belong to the caller and can be relied on just during this call; without them the
// form starts from the alliance as it is.
void AllianceActivity::ShowSettings(const AllianceData* refused) {
    ShowAllianceSettingsDialog(
        Manager(), *CurrentAlliance(), [this](const AllianceData& edited) { UpdateAllianceSettingsRequest(edited); },
        refused);
}

void AllianceActivity::UpdateAllianceSettingsRequest(const AllianceData& edited) {
    // The player may have been demoted or kicked while the form was open.
    if (!CanEditSettings() || CurrentAlliance()->Id != edited.Id) return OnRequestFailed("rank_too_low");
    _view->ShowProcessingIndicator(true);
    const auto saved = [this](const AllianceData&) {
        _view->ShowProcessingIndicator(false);
        _view->UpdateAllianceData();
    };
    // Puts the form up again with the rejected input, so it need not be typed anew, and then shows
    // the error over it. If the player has left the screen or lost the right to edit, just the
    // error appears. The edits are captured by copy because the reply comes later.
    const auto refused = [this, edited](const std::string& error) {
        if (Status == ActivityStatus::Active && CanEditSettings()) ShowSettings(&edited);
        OnRequestFailed(error);
    };
    Alliances().UpdateAllianceSettings(edited, saved, refused);
}

void AllianceActivity::OpenAllianceChat() { StartChatActivity(Manager(), ChatChannel::Alliance); }

LeaderboardManager& AllianceActivity::Leaderboards() const { return *_leaderboardManager; }

void AllianceActivity::OpenLeaderboard() {
    StartLeaderboardActivity(Manager(), TabType::TopAlliances, TabType::TopPlayersGlobal);
}

void AllianceActivity::ShowPlayerInfo(const AllianceMember& member) {
    StartPlayerInfoActivity(Manager(), member.Id, false, QuestLineDifficulty::None, false, member.IsOnline);
}

void AllianceActivity::ShowProcessingIndicator(bool show) {
    // May be called before Prepare has made the view; the wish is then dropped.
    if (_view) _view->ShowProcessingIndicator(show);
}

void AllianceActivity::AttackTitan(const TitanState& titan) {
    // Having no alliance and not being allowed to attack lead to the same dialog.
    if (CurrentAlliance() && CurrentAlliance()->CanAttackTitan) return StartTitanInfoActivity(Manager(), titan.Id);
    Manager().ShowSimpleDialog("CantAttackTitan", "alliance.error.cant_attack_titan.title",
                               "alliance.error.cant_attack_titan.message");
}

void AllianceActivity::GetTitanTopDamageList(const std::string& titanId) {
    ShowTitanTopDamageDialog(Manager(), titanId);
}

}  // namespace morvik
