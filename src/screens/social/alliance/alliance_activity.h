/*
 * Puts one screen between its view and the managers for alliances, progress, quests and
 * leaderboards. The view reports clicks, searches and tab switches through the public methods and
 * reads state such as CurrentTabType back from the same object. The private part holds the
 * handlers for changed data, failed requests and the war. The war and event methods are defined
 * apart from the rest, in alliance_activity_events.cpp.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class ActiveQuestLine;
class AllianceData;
class AllianceManager;
class AllianceMember;
class AllianceViewController;
class CollectBundleItemsDialog;
class GameProgress;
class GameProgressManager;
class LeaderboardManager;
class QuestManager;
class TitanState;

// The screen where a player finds, founds, runs and leaves an alliance. Its view calls what is public here.
class AllianceActivity : public Activity, public ITutorialHandler {
public:
    // The view goes back to it after a refused switch, and reads it to choose the header buttons
    // and to decide whether the war panel's information needs refreshing.
    TabType CurrentTabType = TabType::AllianceMembers;  // the last one accepted; it outlasts a visit

    std::string Name() const override { return "Alliance"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }

    void Prepare(TabType initialTab);
    void Enter() override;
    void Resume() override;
    void Leave() override;

    AllianceManager& Alliances() const;
    GameProgressManager& ProgressManager() const;
    const GameProgress& Progress() const;
    std::shared_ptr<AllianceData> CurrentAlliance() const;
    bool IsAllianceEnabled() const;
    bool CanEditSettings() const;
    bool ShouldShowFeaturedAllianceMessageTutorial() const;

    // ---- coming and going ----

    void RefreshAlliances() { SearchAlliances(""); }
    void SearchAlliances(const std::string& text);  // an empty one asks for recommendations
    void CreateAlliance(const AllianceData& draft);
    void LeaveAlliance();

    // ---- as a member ----

    bool TabSwitched(TabType tab);  // false: the view returns to CurrentTabType
    void OpenSettings();
    void UpdateAllianceSettingsRequest(const AllianceData& edited);
    void OpenAllianceChat();
    void OpenLeaderboard();
    LeaderboardManager& Leaderboards() const;
    void ShowPlayerInfo(const AllianceMember& member);
    void ShowProcessingIndicator(bool show);
    void AttackTitan(const TitanState& titan);
    void GetTitanTopDamageList(const std::string& titanId);

    // ---- the war and the alliance's event (alliance_activity_events.cpp) ----

    void CheckTutorials() override;
    bool IsPreparedForWar() const;
    void OpenWarMap();
    void SelectWarDefenseTeam();
    void AskConfirmationForWarOptOut(std::function<void()> onConfirm);
    void ShowTutorialInfoForWarOptOut();
    CollectBundleItemsDialog& ShowWarWantedChestRewards();  // still without the rewards

    // Gives a copy, so the caller may keep it while the quest manager's own list changes.
    std::unique_ptr<ActiveQuestLine> GetCurrentAllianceOpEventQuest() const;  // or none
    // A fraction, not a percentage: quests won divided by quests on offer, over the event's active
    // quest lines together, and 0 when there are none.
    float AllianceOpsEventQuestProgress() const;
    void OnAllianceQuestButtonClick();

protected:
    void Initialize() override;

private:
    void Subscribe();
    void OnAllianceDataChanged(bool isDifferent);
    void OnAlliancesReceived(const std::vector<AllianceData>& alliances);
    void SendCreateRequest(const AllianceData& draft);
    void OnLeaveConfirmed();
    void ShowSettings(const AllianceData* refused = nullptr);
    void OnRequestFailed(const std::string& error);

    // More than a query: a refusal can queue a dialog, and a permitted entry queues the check for
    // a lesson.
    bool MayEnterWarTab();
    // Returns false whatever the reason, so that a check can end in one line with it; the dialog
    // itself comes later.
    bool Refuse(const TextKey& reason);
    void OnWarChanged();
    void TeachWarSoon();
    // True only if this call has started a lesson, which CheckTutorials must then point out to the
    // player.
    bool StartWarPreparationTutorialIfNeeded();
    void AbortTutorialsIfNeeded();

    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<QuestManager> _questManager;
    engine::Handle<LeaderboardManager> _leaderboardManager;
    engine::Handle<AllianceViewController> _view;
    std::vector<Subscription> _subscriptions;
    int64_t _allianceChatLastSeenTime = 0;

    COMPONENT(AllianceActivity, Activity)
};

void RegisterAllianceTypes();

}  // namespace morvik
