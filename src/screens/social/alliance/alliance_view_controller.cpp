/*
 * Shows the alliance screen in one of three layouts: for a player without an alliance, for a
 * member, or for when alliances are not enabled. Prepare binds the widgets once, then
 * SetCurrentLayout picks a layout and fills it; later changes arrive through UpdateAllianceData,
 * UpdateWarTab, Resume and the tick. Clicks and tab switches go on to AllianceActivity, which may
 * refuse a tab, and the state shown is read back from it. AllianceBrowser is the searchable list,
 * used both without an alliance and on a member's browse tab. The titan and war panels are reached
 * through interfaces and may be absent.
 */
#include "screens/social/alliance/alliance_view_controller.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "core/time/client_timer.h"
#include "core/time/game_time.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/active_quest_line.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/state/game_progress.h"
#include "screens/hud/overlay_parts.h"
#include "screens/social/alliance/alliance_activity.h"
#include "screens/social/alliance/alliance_panels.h"
#include "screens/social/alliance/banner/alliance_banner_creator.h"
#include "screens/social/alliance/openers.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(AllianceBrowser) = {FIELD(_searchInputField), FIELD(_searchButton),     FIELD(_scrollRect),
                                     FIELD(_loadingIndicator), FIELD(_noAlliancesFound), FIELD(_entryTemplate)};
COMPONENT_FIELDS(AllianceViewController) = {FIELD(_freeLayout),
                                            FIELD(_joinedLayout),
                                            FIELD(_statusUnknownLayout),
                                            FIELD(_processingIndicator),
                                            FIELD(_tabs),
                                            FIELD(_joinObjects),
                                            FIELD(_createObjects),
                                            FIELD(_createName),
                                            FIELD(_createDescription),
                                            FIELD(_createButton),
                                            FIELD(_contentTabs),
                                            FIELD(_titansTab),
                                            FIELD(_warTab),
                                            FIELD(_warIndicator),
                                            FIELD(_allianceContent),
                                            FIELD(_allianceTitans),
                                            FIELD(_warContent),
                                            FIELD(_allianceChatHistory),
                                            FIELD(_settingsButtonNotification),
                                            FIELD(_header),
                                            FIELD(_leaveButton),
                                            FIELD(_settingsButton),
                                            FIELD(_leaderboardButton),
                                            FIELD(_chatButton),
                                            FIELD(_allianceMembers),
                                            FIELD(_allianceBrowse),
                                            FIELD(_allianceQuestButton),
                                            FIELD(_allianceQuestTitle),
                                            FIELD(_allianceQuestTimer),
                                            FIELD(_allianceQuestCompletion),
                                            FIELD(_allianceQuestRanking),
                                            FIELD(_allianceQuestInfo)};

// ---- looking for alliances ----

void AllianceBrowser::Prepare(AllianceActivity& activity) {
    _activity = activity;
    _searchInputField->SetIgnoreEmoji(true);
    _searchInputField->Reset();
    _searchInputField->OnSubmit = [this](const std::string& text) { _activity->SearchAlliances(text); };
    _searchButton->OnClick = [this] {
        // Editing is ended before the text is read, so the search works on what the field finally
        // holds.
        _searchInputField->StopEdit();
        _activity->SearchAlliances(_searchInputField->Text());
    };
    // Also creates the pooled list, which HasNothingToShow reads without asking whether it exists.
    // Prepare therefore has to come before any use of the browser.
    ShowList({});
    ShowLoadingIndicator(false);
}

// Each result gets a new pool in place of the old one. The scroll position belongs to the content
// and would survive that, hence the return to the top.
void AllianceBrowser::ShowList(const Entries& entries) {
    _alliancesList = std::make_unique<PooledScroll<AllianceEntryConfig, AlliancesListEntry>>(
        entries, _entryTemplate->Root(), *_scrollRect, *_scrollRect->Content, false,
        [this](int32_t index) { OnCreateItem(index); });
    ScrollToTop();
}

// Wires the buttons of one row when the pool creates it. The id and the alliance are copied into
// the actions, which thus still work if the list's items have been replaced in the meantime.
void AllianceBrowser::OnCreateItem(int32_t index) {
    const auto& item = _alliancesList->Items().at(index);
    AlliancesListEntry& entry = *item.Component();
    entry.SetViewButtonAction([this, allianceId = item.Configuration.Data.Id] {
        _searchInputField->StopEdit();
        ShowInspectAllianceDialog(_activity->Manager(), allianceId);
    });
    entry.ScoreInfoButton().OnClick = [this, &entry, alliance = item.Configuration.Data] {
        ShowAllianceScoreInfo(_activity->Manager(), alliance, entry.ScoreInfoButton().Transform());
    };
}

void AllianceBrowser::ScrollToTop() {
    // Movement is stopped first, or the momentum of a flick would carry the content away from the
    // top again.
    _scrollRect->StopMovement();
    _scrollRect->Content->Transform().SetAnchoredPosition({});
}

// Hides the text for an empty result whichever way the indicator goes. Whoever ends the loading
// with no alliances found must show that text after this call, not before.
void AllianceBrowser::ShowLoadingIndicator(bool show) {
    _loadingIndicator->SetActive(show);
    ShowNoAllianceFoundText(false);
}

// True only when there are no rows, no search is running and no empty result is on display. A
// search that found nothing thus counts as something to show and is not repeated at each visit to
// the tab.
bool AllianceBrowser::HasNothingToShow() const {
    return _alliancesList->Items().empty() && !_loadingIndicator->Active() && !_noAlliancesFound->Active();
}

void AllianceBrowser::OnFrame() {
    // Frames may come before Prepare has made the list.
    if (_alliancesList) _alliancesList->Update();
}

// ---- the layouts ----

void AllianceViewController::Prepare(AllianceActivity& activity, bool joined, TabType initialTab) {
    // The tab handlers are subscribed for good, so binding a second time would have each switch
    // handled twice. Layout and indicator, in contrast, are set at every call.
    if (!_activity) {
        _activity = activity;
        BindOnce();
    }
    ShowProcessingIndicator(false);
    SetCurrentLayout(joined, initialTab);
}

void AllianceViewController::BindOnce() {
    using enum TabType;
    for (const auto& layout : {_freeLayout, _joinedLayout, _statusUnknownLayout})
        layout->SetCloseButtonAction([this] { _activity->Close(); });
    _tabs->Prepare({AllianceJoin, AllianceCreate});
    _tabs->OnTabSwitched.SubscribeForever([this](TabType tab) { OnFreeLayoutTabSwitched(tab); });
    _contentTabs->Prepare({AllianceMembers, AllianceTitans, AllianceWar, AllianceBrowse});
    _contentTabs->OnTabSwitched.SubscribeForever([this](TabType tab) { OnContentTabSwitched(tab); });
    // Two separate browsers, one for players without an alliance and one for the members' browse
    // tab. Preparing both here gives each its list, whichever layout is shown first.
    _joinObjects->Prepare(*_activity);
    _allianceBrowse->Prepare(*_activity);
    _createName->SetIgnoreEmoji(true);
    _createButton->OnClick = [this] { Create(); };
    _leaveButton->OnClick = [this] { _activity->LeaveAlliance(); };
    _settingsButton->OnClick = [this] { _activity->OpenSettings(); };
    _leaderboardButton->OnClick = [this] { _activity->OpenLeaderboard(); };
    _chatButton->OnClick = [this] { _activity->OpenAllianceChat(); };
    _allianceQuestButton->OnClick = [this] { _activity->OnAllianceQuestButtonClick(); };
}

// Needs the activity, so Prepare must come before the view is enabled. The tick is subscribed to
// here and held in _tick, unlike the handlers that BindOnce attaches for good.
void AllianceViewController::OnEnabled() {
    UpdateSettingsNotifications();
    _tick = _activity->ProgressManager().OnTick.Subscribe([this] { OnTick(); });
}

// One layout is active afterwards, never two: if alliances are not enabled, the one for an unknown
// status, whatever joined says. The flag is stored first, because filling the joined layout leads
// to methods that read it.
void AllianceViewController::SetCurrentLayout(bool joined, TabType initialTab) {
    _joined = joined;
    const bool enabled = _activity->IsAllianceEnabled();
    _statusUnknownLayout->Owner().SetActive(!enabled);
    _freeLayout->Owner().SetActive(enabled && !joined);
    _joinedLayout->Owner().SetActive(enabled && joined);
    // Filled only after it has been made active: UpdateAllianceData, called in there, takes an
    // inactive joined layout as a reason to call SetCurrentLayout again.
    if (enabled && joined) InitializeJoinedLayout(initialTab);
    if (enabled && !joined) InitializeFreeLayout();
}

bool AllianceViewController::ShowsFreeLayout() const { return _freeLayout->Owner().Active(); }

void AllianceViewController::Resume() {
    // Gold may have been won or spent on the screen above, so the colour of the price is worked
    // out again.
    if (!_joined) return ShowCreateCost();
    UpdateWarIndicators();
    // Runs the whole switch once more, with the activity's consent and a refresh of the war panel,
    // since the war may have changed while another screen was on top.
    if (_activity->CurrentAlliance() && _activity->CurrentTabType == TabType::AllianceWar)
        OnContentTabSwitched(TabType::AllianceWar);
}

// ---- without an alliance ----

void AllianceViewController::InitializeFreeLayout() {
    // The form for a new alliance starts with the colours of a default banner and the language the
    // game is set to.
    const AllianceBannerCreator::Choice banner;
    AllianceData blank;
    blank.ColorPrimaryIndex = banner.ColorLeftIndex;
    blank.ColorSecondaryIndex = banner.ColorRightIndex;
    blank.Language = Language::Current();
    _createObjects->Show(blank);
    ShowCreateCost();
    // Throws away the search text and rows of an earlier stay; the list remains empty until a
    // search is answered.
    _joinObjects->Prepare(*_activity);
    _tabs->SwitchTab(TabType::AllianceJoin);
}

void AllianceViewController::ShowCreateCost() {
    const int32_t cost = _activity->Alliances().Config().CreateCostGold;
    // A cost below 1 means that founding is free, and the button shows neither icon nor price.
    // Otherwise only the colour tells whether the gold is enough: at a cost of 100, 99 gold gives
    // the unavailable colour and 100 the default one. The button can still be pressed in both
    // cases.
    if (cost < 1) return _createButton->SetContents({"common.create"});
    const TextColor color = _activity->Progress().Gold < cost ? TextColor::ResourceUnavailable : TextColor::Default;
    _createButton->SetContents({"common.create", CommonIcons::GetResourceIcon(ResourceType::Gold), color, L(cost)});
}

void AllianceViewController::Create() {
    AllianceData draft;
    // Tags are taken out, so that the name cannot bring formatting of its own to the places where
    // it is shown.
    draft.Name = RemoveFormattingTags(_createName->Text());
    draft.Description = _createDescription->Text();
    _createObjects->CopyInto(draft);
    _activity->CreateAlliance(draft);
}

void AllianceViewController::ResetNameAndDescription() {
    _createName->Reset();
    _createDescription->Reset();
}

void AllianceViewController::OnFreeLayoutTabSwitched(TabType tab) {
    _joinObjects->Owner().SetActive(tab == TabType::AllianceJoin);
    _createObjects->Owner().SetActive(tab == TabType::AllianceCreate);
    if (tab == TabType::AllianceJoin) _joinObjects->ScrollToTop();
}

// ---- as a member ----

void AllianceViewController::InitializeJoinedLayout(TabType initialTab) {
    // Joined is passed in apart from the data, so the alliance may still be absent, and the steps
    // below need it.
    if (!_activity->CurrentAlliance()) return;
    AllianceManager& alliances = _activity->Alliances();
    // The war panel is prepared before UpdateAllianceData below, which already asks it to update
    // its tab and its chest.
    if (IAllianceWarPanel* war = WarPanel()) war->Prepare(*_activity);
    if (IRecentChatHistory* chat = _allianceChatHistory->Get<IRecentChatHistory>())
        chat->Prepare({}, ChatChannel::Alliance);
    _warTab->Owner().SetActive(HasWarTab() && WarPanel());
    _titansTab->Owner().SetActive(alliances.TitansEnabled() && _allianceTitans->Get<ITitansList>());
    UpdateWarIndicators();
    UpdateAllianceData();
    _allianceMembers->ShowWaitingIndicator();
    // The answer may come after the view is gone; the handle then tests false.
    // OnAllianceMembersUpdated asks again for the alliance, as the player may have left it while
    // waiting.
    alliances.GetMembersForCurrentAlliance([self = engine::Handle(*this)](const auto& members) {
        if (self) self->OnAllianceMembersUpdated(members);
    });
    _allianceBrowse->Prepare(*_activity);
    // Comes last because its handler shows and hides the parts set up above, and asks the browser
    // for the list that Prepare has just renewed.
    _contentTabs->SwitchTab(initialTab);
}

// Brings the view into line with the current alliance. Without one it changes to the free layout
// and asks for recommendations; with one but another layout on show it changes to the joined
// layout; otherwise it refreshes header, titan and war in place, and the player keeps his tab.
void AllianceViewController::UpdateAllianceData() {
    const std::shared_ptr<AllianceData> alliance = _activity->CurrentAlliance();
    if (!alliance) {
        // Art that is still loading would otherwise be delivered to a tab the player no longer
        // has.
        TaskManager::KillAllWithTag(_loadTitanTask);
        SetCurrentLayout(false, TabType::AllianceMembers);
        return _activity->RefreshAlliances();
    }
    // While alliances are enabled, SetCurrentLayout comes back to this method with the joined
    // layout active and does the refresh then, so nothing is left to do here.
    if (!_joined || !_joinedLayout->Owner().Active()) return SetCurrentLayout(true, TabType::AllianceMembers);
    _header->Show(*alliance);
    UpdateHeaderButtons();
    UpdateTitan();
    UpdateWarTab();
    if (IAllianceWarPanel* war = WarPanel()) war->UpdateWarChest();
}

// Leaving and settings are offered only on the members tab. The right to edit is asked for at each
// call, since it can change while the screen is open.
void AllianceViewController::UpdateHeaderButtons() {
    const bool onMembers = _activity->CurrentTabType == TabType::AllianceMembers;
    _leaveButton->Owner().SetActive(onMembers);
    _settingsButton->Owner().SetActive(onMembers && _activity->CanEditSettings());
    UpdateSettingsNotifications();
}

void AllianceViewController::UpdateSettingsNotifications() {
    _settingsButtonNotification->SetActive(_activity->ShouldShowFeaturedAllianceMessageTutorial());
}

void AllianceViewController::OnAllianceMembersUpdated(const std::vector<AllianceMember>& members) {
    if (!_activity->CurrentAlliance()) return;
    _allianceMembers->Populate(
        members, [this](const AllianceMember& member) { _activity->ShowPlayerInfo(member); }, true);
    if (IAllianceWarPanel* war = _joined ? WarPanel() : nullptr)
        war->UpdateWarChest();  // the player's share has come with them
}

void AllianceViewController::OnContentTabSwitched(TabType tab) {
    using enum TabType;
    // The activity is asked before a panel is touched, so after a refusal only the tab bar has to
    // go back. That waits for a delayed action, because the bar is still in the middle of
    // reporting this switch.
    if (!_activity->TabSwitched(tab)) {
        return BehaviourExtension::ExecuteDelayedAction(*_activity,
                                                        [this] { _contentTabs->SwitchTab(_activity->CurrentTabType); });
    }
    _allianceContent->SetActive(tab != AllianceBrowse);
    _allianceBrowse->Owner().SetActive(tab == AllianceBrowse);
    _allianceMembers->Owner().SetActive(tab == AllianceMembers);
    _allianceTitans->SetActive(tab == AllianceTitans);
    _warContent->SetActive(tab == AllianceWar);
    UpdateHeaderButtons();
    // The war tab shows war energy. The others show alliance energy as long as titans are enabled,
    // so the members tab has it too; without titans their bar is empty, except on the titans tab
    // itself.
    const bool titanEnergy = tab == AllianceTitans || _activity->Alliances().TitansEnabled();
    _joinedLayout->SetFirstLeftResourceBar(tab == AllianceWar ? ResourceType::WarEnergy
                                           : titanEnergy      ? ResourceType::AllianceEnergy
                                                              : ResourceType::None);
    if (tab == AllianceTitans) UpdateTitan();
    if (tab == AllianceWar && WarPanel()) {
        // UpdateWarTab does nothing when there is no war tab to offer, so the chest gets its own
        // call and does not depend on it.
        UpdateWarTab();
        WarPanel()->UpdateWarChest();
    }
    // Searches only if the browser is still blank. Results, a running search or a notice that
    // nothing was found are kept when the player comes back to the tab.
    if (tab == AllianceBrowse && _allianceBrowse->HasNothingToShow()) _activity->RefreshAlliances();
    UpdateAllianceQuestIndicator(tab != AllianceBrowse);
}

void AllianceViewController::OnTick() {
    if (!_joined || !_activity->CurrentAlliance()) return;
    if (auto titans = _allianceTitans->Get<ITitansList>()) titans->UpdateEntries();
    // Only the end of the event is noticed here, which hides the button and gives its room back to
    // the lists. A new event is picked up by the next tab switch.
    const bool eventWasOn = _allianceQuestButton->Owner().Active();
    if (eventWasOn && !_activity->GetCurrentAllianceOpEventQuest()) UpdateAllianceQuestIndicator(false);
    IAllianceWarPanel* war = WarPanel();
    if (!war) return;
    // Chest and marks are refreshed on whatever tab is current, because the marks sit on the tab
    // bar and are seen from all of them. The war's own information is refreshed only while its tab
    // is open.
    war->OnTickUpdate(CanCollectWarChest());
    UpdateWarIndicators();
    if (_activity->CurrentTabType == TabType::AllianceWar) war->UpdateWarInfo();
}

// ---- the alliance's event ----

void AllianceViewController::UpdateAllianceQuestIndicator(bool showInTab) {
    const GameProgress& progress = _activity->Progress();
    const std::unique_ptr<ActiveQuestLine> quest = _activity->GetCurrentAllianceOpEventQuest();
    const bool shown = quest && showInTab && progress.Quests->IsUnlocked();
    const auto placeTop = [](engine::Object& panel, float top) {
        panel.Transform().SetOffsetMax({panel.Transform().OffsetMax().x, top});
    };
    // The event's button needs room above the lists: members and titans move down by 115 units,
    // from -550 to -665, the war content by 110, from -690 to -800. Without an event the war
    // content starts 140 lower than the others, which is the space of the chest's bar.
    placeTop(_allianceMembers->Owner(), shown ? -665 : -550);
    placeTop(*_allianceTitans, shown ? -665 : -550);
    placeTop(*_warContent, shown ? -800 : -690);
    _allianceQuestButton->Owner().SetActive(shown);
    // Both lines stay hidden until the answer to the request below, so that no rank of an earlier
    // event is seen meanwhile.
    _allianceQuestRanking->Owner().SetActive(false);
    _allianceQuestInfo->Owner().SetActive(false);
    if (!shown) return;
    // The timer gets the seconds that are left by server time: an expiry at 5000 seen at 4400
    // makes 600.
    _allianceQuestTimer->SetKey(std::make_shared<ClientTimer>(quest->ExpirationTime - GameTime::ServerTimeSeconds()),
                                2);
    _allianceQuestTitle->SetKey(Language::GetQuestNameKey(quest->QuestLineId));
    _allianceQuestCompletion->SetText(Language::FormattedPercentage(_activity->AllianceOpsEventQuestProgress()));
    // By the time of the answer the view may be gone or the button hidden by another tab or the
    // event's end. Either way the ranking is dropped.
    const auto show = [self =
                           engine::Handle<AllianceViewController>(this)](const AllianceEventRankingResponse& ranking) {
        if (self && self->_allianceQuestButton->Owner().Active())
            self->ShowAllianceQuestRanking(ranking.CombinedScore, ranking.Rank);
    };
    // A failure is passed over in silence: the ranking and its explanation just remain hidden.
    _activity->Leaderboards().RequestAllianceEventRanking(show, [](const std::string&) {});
}

void AllianceViewController::ShowAllianceQuestRanking(int32_t combinedScore, int32_t rank) {
    _allianceQuestRanking->Owner().SetActive(true);
    // A rank below 1 means that there is none yet, and a dash takes its place.
    _allianceQuestRanking->SetFormatKey("events.alliance.score_and_rank", combinedScore, rank < 1 ? L("-") : L(rank));
    _allianceQuestInfo->Owner().SetActive(true);
    _allianceQuestInfo->SetKey("events.alliance.info");
}

// ---- titan and war ----

void AllianceViewController::UpdateTitan() {
    auto titans = _allianceTitans->Get<ITitansList>();
    if (!titans) return;
    TaskManager::KillAllWithTag(_loadTitanTask);  // the art of an earlier titan must not come last
    const std::shared_ptr<const TitanState> titan = _activity->Alliances().CurrentTitan();
    // Told to the panel at once, without art or actions, so that a titan that is gone does not
    // stay on display.
    if (!titan) return titans->SetTitan(nullptr, nullptr, {});
    // SetTitan waits for the art. The callback shares ownership of the titan, which therefore
    // outlives the loading even if the alliance has moved on to another.
    const auto show = [this, titan](const TemplateRef& art) {
        _allianceTitans->Get<ITitansList>()->SetTitan(
            titan, art,
            {.Attack = [this](const TitanState& target) { _activity->AttackTitan(target); },
             .ShowTopDamage = [this](const std::string& titanId) { _activity->GetTitanTopDamageList(titanId); },
             .ShowStarsInfo = [this](engine::Transform& rect) { ShowTitanStarsTooltip(_activity->Manager(), rect); },
             .ShowArmorInfo =
                 [this](engine::Transform& rect) {
                     _activity->Manager().ShowInformationBox("titan.info.armor.title", "titan.info.armor", rect);
                 }});
    };
    // The tag is what lets a later UpdateTitan, or the loss of the alliance, stop this loading.
    // The task itself belongs to the activity.
    BehaviourExtension::StartTask(*_activity, BundledEnemyData::LoadOrGetFromCache(titan->EnemyConfigId, show),
                                  {_loadTitanTask});
}

// Asked for anew at each call, and null when the tab has no such component, so callers have to
// test the result.
IAllianceWarPanel* AllianceViewController::WarPanel() const { return _warContent->Get<IAllianceWarPanel>(); }

// A chest that is ready is not enough: the player must also be in an alliance and have the level
// for wars. The tab's visibility, its count and the activity's entry check all rest on this one
// answer.
bool AllianceViewController::CanCollectWarChest() const {
    const GameProgress& progress = _activity->Progress();
    return progress.Missions->WarChestState().CanCollect && _activity->CurrentAlliance() &&
           progress.Progression->XpLevel >= _activity->Alliances().Config().PlayerLevelRequirementForWar;
}

// A chest that has been won is opened also after wars are switched off.
bool AllianceViewController::HasWarTab() const {
    return _activity->Alliances().WarsAvailable() || CanCollectWarChest();
}

// The two marks never show together. The count of 1 for a chest gives way to the war indicator,
// and appears once that is off.
void AllianceViewController::UpdateWarIndicators() {
    const bool needsAttention = _activity->Alliances().ShouldShowWarIndicator();
    _warIndicator->SetActive(needsAttention);
    _warTab->Indicator().SetCount(CanCollectWarChest() && !needsAttention ? 1 : 0);
}

void AllianceViewController::UpdateWarTab() {
    // Callers need not ask first: without an alliance, the joined layout or a war tab, the call
    // does nothing.
    if (!_joined || !_activity->CurrentAlliance() || !HasWarTab()) return;
    UpdateWarIndicators();
    if (IAllianceWarPanel* war = WarPanel()) war->UpdateWarTab();
}

void AllianceViewController::OnWarDisconnected() {
    // Only a player on the war tab is moved. The joined layout is set up anew and ends on the
    // members tab, while someone on another tab keeps his place.
    if (_joined && _activity->CurrentTabType == TabType::AllianceWar) SetCurrentLayout(true, TabType::AllianceMembers);
}

}  // namespace morvik
