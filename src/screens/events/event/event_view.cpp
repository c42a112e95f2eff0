/*
 * Builds and switches the contents of the event screen. EventActivity calls Prepare, which sets up
 * the pools, the event's looks and the tabs; once the view is enabled, tab switches are handled by
 * storing the new choice and then changing the content. SwapContent builds levels, leaderboard,
 * rewards or rules for the stored tabs and slides them in. The activity supplies the event and its
 * quest lines, and asks the view in turn which difficulty is selected.
 */
#include "screens/events/event/event_view.h"

#include <array>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/active_quest_line.h"
#include "screens/events/event/event_activity.h"
#include "screens/events/event_client_data.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/events/parts/sliding_panels.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/pool_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"

namespace morvik {

namespace {

// The order matters: a tab's position here also picks its entry in DifficultyChoicesOf and its
// button in _difficultyButtons.
constexpr std::array DifficultyTabs = {TabType::EventsEasy, TabType::EventsMedium, TabType::EventsHard};

struct DifficultyChoice {
    QuestLineDifficulty Difficulty;
    // A localisation key, not the text itself.
    const char* Label;
};

std::array<DifficultyChoice, 3> DifficultyChoicesOf(EventType type) {
    using enum QuestLineDifficulty;
    if (type == EventType::Seasonal) {
        return {{{SeasonalEventEasy, "quests.difficulty.seasonaleventeasy"},
                 {SeasonalEventNormal, "quests.difficulty.seasonaleventnormal"},
                 {SeasonalEventAdvanced, "quests.difficulty.seasonaleventadvanced"}}};
    }
    if (type == EventType::AllianceOps) {
        return {{{AllianceRegular, "events.difficulty.alliance.1"},
                 {AllianceVeteran, "events.difficulty.alliance.2"},
                 {AllianceElite, "events.difficulty.alliance.3"}}};
    }
    // Every remaining type ends here, including those with a single difficulty, whose tiers
    // DifficultyOf does not use.
    return {
        {{EventEasy, "events.difficulty.1"}, {EventMedium, "events.difficulty.2"}, {EventHard, "events.difficulty.3"}}};
}

}  // namespace

COMPONENT_FIELDS(EventTabButton) = {FIELD(_button), FIELD(_selectedHighlight)};

engine::Transform& EventTabButton::RectTransform() { return _button->Transform(); }

void EventTabButton::Init(Tabs& tabs, TabType targetTab) {
    _targetTabType = targetTab;
    // The tabs are held by reference and must outlive this handler; the target is copied.
    _button->OnClick = [&tabs, targetTab] { tabs.SwitchTab(targetTab); };
}

// A disabled button stays visible but greyed out and does not react.
void EventTabButton::SetIsEnabled(bool enabled) {
    _button->SetInteractable(enabled);
    _button->SetGreyedOut(!enabled);
}

COMPONENT_FIELDS(EventView) = {FIELD(_background),
                               FIELD(_highlights),
                               FIELD(_scene),
                               FIELD(_title),
                               FIELD(_subtitle),
                               FIELD(_timer),
                               FIELD(_aftermathLabel),
                               FIELD(_seasonalTitleIcons),
                               FIELD(_closeButton),
                               FIELD(_shopButton),
                               FIELD(_scoreLine),
                               FIELD(_leftTitle),
                               FIELD(_leftNumber),
                               FIELD(_rightTitle),
                               FIELD(_rightNumber),
                               FIELD(_difficultyTabs),
                               FIELD(_contentTabs),
                               FIELD(_allianceLeaderboardTabs),
                               FIELD(_allianceRewardsTabs),
                               FIELD(_difficultyButtons),
                               FIELD(_scoredOnlyButtons),
                               FIELD(_panels),
                               FIELD(_levelTemplate),
                               FIELD(_chestTemplate),
                               FIELD(_rulesTemplate),
                               FIELD(_scoringTemplate)};

// ---- the kind of event ----

EventType EventView::Kind() const { return _activity->CurrentEvent().Type; }

bool EventView::IsSeasonalEvent() const { return Kind() == EventType::Seasonal; }

bool EventView::IsAllianceEvent() const { return Kind() == EventType::AllianceOps; }

// None from SingleDifficultyOf means that no one difficulty covers the event, so the player has to
// choose.
bool EventView::HasDifficultyTiers() const { return SingleDifficultyOf(Kind()) == QuestLineDifficulty::None; }

QuestLineDifficulty EventView::DifficultyOf(TabType tab) const {
    if (!HasDifficultyTiers()) return SingleDifficultyOf(Kind());
    // The tab's position picks the tier: EventsMedium is at 1, which is SeasonalEventNormal in a
    // seasonal event and AllianceVeteran in an alliance one. A tab outside DifficultyTabs gives
    // position 3, and at() throws.
    return DifficultyChoicesOf(Kind()).at(std::ranges::find(DifficultyTabs, tab) - DifficultyTabs.begin()).Difficulty;
}

// ---- preparing ----

void EventView::Prepare(EventActivity& activity, QuestLineDifficulty initialTabDifficulty) {
    // Must be set first, because Kind() and the steps below read the event through it.
    _activity = &activity;
    _closeButton->OnClick = [&activity] { activity.Close(); };
    _shopButton->OnClick = [&activity] { activity.Manager().StartShopActivity(TabType::ShopGems); };
    PreparePools();
    Dress();
    PrepareTabs(initialTabDifficulty);
}

void EventView::PreparePools() {
    PoolManager::CreatePool(_levelTemplate->Root(), 0);
    PoolManager::CreatePool(_chestTemplate->Root(), 0);
    // Set before the clearing below, so that what the last event left behind goes back to the
    // pools, which must exist by then.
    _panels->BeforeClearing = [this](ScrollReferences& panel) { ReturnToPools(panel); };
    _panels->ClearReferences(_panels->Newest());  // of the last event
}

void EventView::Dress() {
    const GenericEventDefinition& event = _activity->CurrentEvent();
    const auto looks = EventsClientConfiguration::GetEventClientData(event.Id);
    _background->SetSprite(looks->Background);
    for (const auto& highlight : _highlights) highlight->SetColor(looks->EventViewSubtleTint.WithAlpha(0.25f));
    _scene->Show(*looks);
    _title->Show(Language::GetEventNameKey(event.Id), *looks);
    // Hides the parent, so that whatever surrounds the text goes with it. The same is done for the
    // timer and the aftermath label.
    _subtitle->Owner().Parent()->SetActive(IsAllianceEvent());
    if (IsAllianceEvent()) _subtitle->SetKey(Language::GetEventSubtitleKey(event.Id));
    for (const auto& icon : _seasonalTitleIcons) {
        icon->Owner().SetActive(IsSeasonalEvent());
        icon->SetSprite(looks->Icon);
    }
    _scoreLine->SetActive(!IsSeasonalEvent());
    // The timer and the aftermath label hang on the same flag, so exactly one of them is switched
    // on.
    _timer->Owner().Parent()->SetActive(!_activity->InAftermathMode());
    _aftermathLabel->Owner().Parent()->SetActive(_activity->InAftermathMode());
}

void EventView::PrepareTabs(QuestLineDifficulty initialTabDifficulty) {
    using enum TabType;
    const auto choices = DifficultyChoicesOf(Kind());
    for (size_t i = 0; i < choices.size(); i++) {
        _difficultyButtons[i]->SetTextKey(choices[i].Label);
        // None matches no choice and so leaves the remembered tab alone, as does a difficulty that
        // belongs to another kind of event.
        if (choices[i].Difficulty == initialTabDifficulty) ChosenDifficultyTab() = DifficultyTabs[i];
    }
    for (const auto& button : _scoredOnlyButtons) button->SetActive(!IsSeasonalEvent());
    const bool aftermath = _activity->InAftermathMode();
    const std::vector contents = {EventLevels, EventLeaderboard, EventRewards, EventRules};
    // The content tab starts over at each Prepare, while the alliance tabs below return to their
    // last choice.
    _currentContentTab = aftermath ? EventLeaderboard : EventLevels;

    // The first list names the tabs, the second those that can be chosen: only the leaderboard in
    // the aftermath.
    _contentTabs->Prepare(contents, aftermath ? std::vector{EventLeaderboard} : contents);
    _allianceLeaderboardTabs->Prepare({AllianceEventAlliances, AllianceEventMembers, AllianceEventTopPlayers});
    _allianceRewardsTabs->Prepare({AllianceEventAllianceRewards, AllianceEventRankingRewards});
    // Comes before the content tab is switched, so that the content meets a difficulty that is on
    // offer.
    OfferDifficulties();
    _contentTabs->SwitchTab(_currentContentTab);
    _allianceLeaderboardTabs->SwitchTab(_currentAllianceLeaderboardTab);
    _allianceRewardsTabs->SwitchTab(_currentAllianceRewardsTab);
}

// The rules may lack a line for one of them. In the aftermath there are only boards.
void EventView::OfferDifficulties() {
    std::vector<TabType> tabs(DifficultyTabs.begin(), DifficultyTabs.end());
    std::vector<TabType> offered = tabs;
    // An event with one difficulty gives the same answer for all three tabs, so they are kept or
    // dropped together.
    if (!_activity->InAftermathMode())
        std::erase_if(offered, [this](TabType tab) { return !_activity->HasLine(DifficultyOf(tab)); });
    _difficultyTabs->Prepare(tabs, offered);
    // A reference, so the correction below changes the remembered choice itself.
    TabType& chosen = ChosenDifficultyTab();
    // If only easy and hard are offered while medium is chosen, the choice falls to easy. With
    // nothing on offer it stays.
    if (!offered.empty() && std::ranges::count(offered, chosen) == 0) chosen = offered.front();
    // The choice is already stored, so SlideTo finds no difference and swaps the content without a
    // slide.
    _difficultyTabs->SwitchTab(chosen);
}

// ---- while it is shown ----

void EventView::OnEnabled() {
    // The view can be enabled before Prepare has given it an activity; there is nothing to listen
    // to then.
    if (!_activity) return;
    const auto listen = [this](Tabs& tabs, std::function<void(TabType)> handler) {
        _whileShown.push_back(tabs.OnTabSwitched.Subscribe(std::move(handler)));
    };
    listen(*_difficultyTabs, [this](TabType tab) { SlideTo(ChosenDifficultyTab(), tab); });
    listen(*_allianceLeaderboardTabs, [this](TabType tab) { SlideTo(_currentAllianceLeaderboardTab, tab); });
    listen(*_allianceRewardsTabs, [this](TabType tab) { SlideTo(_currentAllianceRewardsTab, tab); });
    // Unlike the other tabs, a change of content does not go through SlideTo, so it has no
    // direction to slide in.
    listen(*_contentTabs, [this](TabType tab) {
        _currentContentTab = tab;
        RefreshUi();
    });
    // The end state can change when an earlier event finishes, so the label is renewed while the
    // view is open.
    _whileShown.push_back(_activity->Manager().ProgressManager().OnPreviousMajorEventFinished.Subscribe(
        [this](const auto&) { UpdateStateText(); }));
    UpdateStateText();
    RefreshUi();
}

void EventView::UpdateStateText() {
    _aftermathLabel->SetKey(GetEventEndStateKey(_activity->CurrentProgress(), _activity->CurrentEvent()));
}

// The rules are the same for all difficulties.
void EventView::SlideTo(TabType& current, TabType tab) {
    // The new tab is stored before the swap, because building the content reads it.
    const TabType old = std::exchange(current, tab);
    // A tab with a lower enum value comes in from the left. On the rules the content is still
    // swapped, but without a slide.
    SwapContent(tab != old && _currentContentTab != TabType::EventRules, tab < old);
}

void EventView::UpdateTabVisibility() {
    // Alliance events choose a difficulty only for the levels; their boards and rewards have tabs
    // of their own. Other events with tiers keep the choice on every content tab.
    _difficultyTabs->Owner().SetActive(HasDifficultyTiers() &&
                                       (_currentContentTab == TabType::EventLevels || !IsAllianceEvent()));
    _allianceLeaderboardTabs->Owner().SetActive(IsAllianceEvent() && _currentContentTab == TabType::EventLeaderboard);
    _allianceRewardsTabs->Owner().SetActive(IsAllianceEvent() && _currentContentTab == TabType::EventRewards);
}

// Without a line nothing is built: the screen is about to close.
void EventView::SwapContent(bool animateSwap, bool slideFromLeftSide) {
    _build++;
    _focus = nullptr;
    _panels->BeginSwap();
    UpdateTabVisibility();
    const ActiveQuestLine* line = _activity->SelectedLine();
    // A line that expires at 5000 when the server time is 4400 gets a timer of 600 seconds.
    // Without a line the timer keeps its old text.
    if (line) _timer->SetKey(std::make_shared<ClientTimer>(line->ExpirationTime - GameTime::ServerTimeSeconds()), 2);
    // In the aftermath the line may be gone, yet the board is still built.
    if (line || _activity->InAftermathMode()) {
        // Reset before the content is built, so that no rank of the former board lingers.
        _currentPlayerRank = _currentAllianceRank = 0;
        switch (_currentContentTab) {
            case TabType::EventLevels: AddLevels(); break;
            case TabType::EventLeaderboard: AddLeaderboard(); break;
            case TabType::EventRewards: AddRewards(); break;
            default: AddRules();
        }
        // Comes after the content and picks the alliance's score or the player's own; seasonal
        // events have neither, and Dress hides their score line.
        if (!IsSeasonalEvent()) IsAllianceEvent() ? UpdateAllianceEventScore() : UpdatePersonalScore();
    }
    // Reached even when nothing was built, so that the swap begun above is finished. The scroll
    // position is passed as a function and read when the panels ask for it.
    _panels->SlideInNewContent(animateSwap, slideFromLeftSide, [this] { return GetNormalisedVerticalPosition(); });
}

}  // namespace morvik
