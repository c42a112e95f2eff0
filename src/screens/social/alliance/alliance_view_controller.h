/*
 * Declares the alliance screen: a search list that appears in two places, and a controller that
 * picks the layout around it. The controller holds one browser for players without an alliance and
 * one for members, and the _joined flag decides which of them receives list results, the loading
 * sign and the text for an empty search. Both classes keep a handle to the same kind of activity.
 * Calls about members and their online status go to the member list instead, whatever the flag
 * says.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

// Handles need only these names here; code that calls their members must include their own
// headers.
class ActivityLayout;
class AllianceActivity;
class GenericButton;
class IAllianceWarPanel;
class TabButton;
class Tabs;
class ZorInputField;

// A search field over a list of alliances: the join tab, and the browse tab of a member.
class AllianceBrowser : public engine::Component {
public:
    using Entries = std::vector<std::pair<std::string, AllianceEntryConfig>>;

    void Prepare(AllianceActivity& activity);  // with an empty field and list
    void ShowList(const Entries& entries);
    void ScrollToTop();
    void ShowLoadingIndicator(bool show);
    void ShowNoAllianceFoundText(bool show) { _noAlliancesFound->SetActive(show); }
    bool HasNothingToShow() const;
    void OnFrame() override;

private:
    void OnCreateItem(int32_t index);

    engine::Handle<ZorInputField> _searchInputField;
    engine::Handle<CustomButton> _searchButton;
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::Object> _loadingIndicator, _noAlliancesFound;
    TemplateRef _entryTemplate;
    engine::Handle<AllianceActivity> _activity;
    // Null until a list has been built, so code that touches it each frame or on scrolling has to
    // allow for that.
    std::unique_ptr<PooledScroll<AllianceEntryConfig, AlliancesListEntry>> _alliancesList;

    COMPONENT(AllianceBrowser, engine::Component)
};

// Shows one of three layouts: join and create, the player's alliance, or that alliances cannot be reached.
class AllianceViewController : public engine::Component {
public:
    void Prepare(AllianceActivity& activity, bool joined, TabType initialTab);
    void SetCurrentLayout(bool joined, TabType initialTab);
    void Resume();
    bool ShowsFreeLayout() const;

    // This and the next two calls land in the browser that _joined selects at that moment. Results
    // meant for another layout must therefore arrive after the flag has changed.
    void UpdateAlliancesList(const AllianceBrowser::Entries& entries) { Browser().ShowList(entries); }
    void ShowLoadingAlliancesIndicator(bool show) { Browser().ShowLoadingIndicator(show); }
    void ShowNoAllianceFoundText(bool show) { Browser().ShowNoAllianceFoundText(show); }
    // Belongs to the whole screen, so unlike the loading sign above it does not depend on _joined.
    void ShowProcessingIndicator(bool show) { _processingIndicator->SetActive(show); }
    void ResetNameAndDescription();

    void UpdateAllianceData();  // also moves between the layouts
    void OnAllianceMembersUpdated(const std::vector<AllianceMember>& members);
    // The member list ignores an id it does not hold, so a status message for a player who has
    // left does no harm to the rows.
    void UpdatePlayerOnlineStatus(const std::string& playerId, bool online) {
        _allianceMembers->RefreshOnlineStatus(playerId, online);
    }
    // Passes true for joined, so losing the connection does not ask for the join and create
    // layout; the members tab is requested as the starting point.
    void OnAllianceDisconnected() { SetCurrentLayout(true, TabType::AllianceMembers); }
    void OnWarDisconnected();
    void UpdateSettingsNotifications();
    void UpdateWarTab();
    void UpdateWarIndicators();
    void ShowAllianceQuestRanking(int32_t combinedScore, int32_t rank);
    IAllianceWarPanel* WarPanel() const;
    bool CanCollectWarChest() const;

protected:
    void OnEnabled() override;
    // The subscription ends with the screen's visibility, so OnTick gets no calls through it until
    // _tick is assigned again.
    void OnDisabled() override { _tick.Cancel(); }

private:
    // With _joined false, as it is at construction, this gives the join tab's browser. The chosen
    // handle is dereferenced directly, so both must be bound.
    AllianceBrowser& Browser() const { return _joined ? *_allianceBrowse : *_joinObjects; }
    void BindOnce();
    void InitializeFreeLayout();
    void ShowCreateCost();
    void Create();
    void OnFreeLayoutTabSwitched(TabType tab);
    void InitializeJoinedLayout(TabType initialTab);
    void OnContentTabSwitched(TabType tab);
    void UpdateHeaderButtons();
    void UpdateAllianceQuestIndicator(bool showInTab);
    void UpdateTitan();
    bool HasWarTab() const;
    void OnTick();

    engine::Handle<ActivityLayout> _freeLayout, _joinedLayout, _statusUnknownLayout;
    engine::Handle<engine::Object> _processingIndicator;

    engine::Handle<Tabs> _tabs;
    engine::Handle<AllianceBrowser> _joinObjects;
    engine::Handle<AllianceChoicesForm> _createObjects;
    engine::Handle<ZorInputField> _createName, _createDescription;
    engine::Handle<GenericButton> _createButton;

    engine::Handle<Tabs> _contentTabs;
    engine::Handle<TabButton> _titansTab, _warTab;
    engine::Handle<engine::Object> _warIndicator, _allianceContent, _allianceTitans, _warContent, _allianceChatHistory,
        _settingsButtonNotification;
    engine::Handle<AllianceHeader> _header;
    engine::Handle<CustomButton> _leaveButton, _settingsButton, _leaderboardButton, _chatButton;
    engine::Handle<AllianceMembersList> _allianceMembers;
    engine::Handle<AllianceBrowser> _allianceBrowse;

    engine::Handle<CustomButton> _allianceQuestButton;
    engine::Handle<StyledText> _allianceQuestTitle, _allianceQuestTimer, _allianceQuestCompletion,
        _allianceQuestRanking, _allianceQuestInfo;

    engine::Handle<AllianceActivity> _activity;
    bool _joined = false;  // which layout is built
    TaskTag _loadTitanTask{"load_titan_enemy"};
    Subscription _tick;

    COMPONENT(AllianceViewController, engine::Component)
};

}  // namespace morvik
