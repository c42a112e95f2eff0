/*
 * Shows what a player has lately gained and spent, page by page. Opening the dialog hands it to
 * the manager, which either reuses the entries it holds or asks the server, and in both cases
 * fills the dialog a moment later. The dialog turns the entries into rows of a pooled list, and
 * each row sorts its resources into a gained and a spent group. The last row may be a button that
 * leads back to the manager for the next older page. The entries live in the manager, so they can
 * outlast a dialog.
 */
#include "screens/social/profile/recent_activity.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "engine/scene/transform.h"
#include "net/messages/player_messages.h"
#include "rules/common/entity.h"
#include "rules/common/text_key.h"
#include "rules/social/profile/recent_activity_entry.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/reward_tiles.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(RecentActivityItem) = {FIELD(_info), FIELD(_noItems),     FIELD(_gainedLayout), FIELD(_spentLayout),
                                        FIELD(_time), FIELD(_description), FIELD(_moreButton)};
COMPONENT_FIELDS(RecentActivityDialog) = {FIELD(_noEntries),       FIELD(_error),  FIELD(_waitingIndicator),
                                          FIELD(_infoButton),      FIELD(_scroll), FIELD(_rowTemplate),
                                          INJECT(_activityManager)};
COMPONENT_FIELDS(RecentActivityManager) = {INJECT(_serverConnector)};

void ShowRecentActivityDialog(ActivityManager& screens) {
    RecentActivityDialog& dialog = screens.MakeDialog<RecentActivityDialog>();
    // Even kept entries arrive with a delay, so the indicator goes on first; ConfigureContent or
    // ShowError takes it off again.
    dialog.ShowLoadingIndicator(true);
    Registry::GetOnlyIfNoOtherWay<RecentActivityManager>().ConfigureDialog(dialog);
    screens.ShowDialogWithoutButtons("recent_activity.dialog.title", dialog, DialogType::Normal);
}

// ---- fetching ----

void RecentActivityManager::ConfigureDialog(RecentActivityDialog& dialog) {
    _recentActivityDialog = dialog;
    const int64_t now = GameTime::ServerTimeSeconds();
    // Entries fetched less than 30 seconds ago are shown again: after a refresh at 1000, opening
    // at 1029 reuses them and opening at 1030 asks the server. An empty list is never reused, so
    // an opening after an error asks at once.
    if (!_entries.empty() && now - _lastFullRefreshTime < RequestDelay) return FillDialogSoon(true);
    _entries.clear();
    // Counted from the request for the newest page, not from its answer; loading older pages
    // doesn't renew it.
    _lastFullRefreshTime = now;
    SendRequest(0);
}

void RecentActivityManager::SendGetMoreRecentActivityEntriesRequest() {
    // The smallest time held marks where the next page begins, whatever the order of the entries.
    // With nothing held, 0 asks for the newest page.
    SendRequest(
        _entries.empty() ? 0 : std::ranges::min_element(_entries, {}, &RecentActivityEntry::EpochTimeMs)->EpochTimeMs);
}

// The answer is for the dialog that has asked: another one has a request of its own.
void RecentActivityManager::SendRequest(int64_t oldestReceivedEntryEpochTs) {
    RecentActivityRequest request;
    request.OldestReceivedEntryEpochTs = oldestReceivedEntryEpochTs;
    // The answer may come when the manager or the dialog is gone, so the callbacks hold handles
    // and test both before they do anything.
    const engine::Handle self(*this);
    _serverConnector->SendMainServiceRequest<RecentActivityResponse>(
        request,
        [self, dialog = _recentActivityDialog](const RecentActivityResponse& response) {
            if (self && dialog) self->OnResponse(response);
        },
        [self, dialog = _recentActivityDialog](const std::string&) {
            if (self && dialog) self->OnError();
        });
}

void RecentActivityManager::OnResponse(const RecentActivityResponse& response) {
    // An error reported inside an answer ends the same way as a request that failed.
    if (response.ServerError) return OnError();
    // The answer repeats the time that was asked with, so 0 marks the newest page, which replaces
    // the entries; other pages are added to them.
    const bool isNewestPage = response.PreviousOldestReceivedEntryEpochTs == 0;
    if (isNewestPage) _entries.clear();
    for (const RecentActivityEntry& entry : response.Entries) {
        // "More" can be tapped again after scrolling, and the same page comes twice.
        if (isNewestPage || std::ranges::count(_entries, entry.EpochTimeMs, &RecentActivityEntry::EpochTimeMs) == 0)
            _entries.push_back(entry);
    }
    // An older page without entries means that there is nothing further, and the button goes away.
    // A page that brings only known entries keeps it.
    FillDialogSoon(isNewestPage || !response.Entries.empty());
}

void RecentActivityManager::OnError() {
    // Older pages are dropped as well, so the next opening starts from the newest page even within
    // the 30 seconds.
    _entries.clear();
    _recentActivityDialog->ShowError();
}

// After the dialog has popped up.
void RecentActivityManager::FillDialogSoon(bool showMoreButton) {
    // The dialog may close during the delay, hence the second test. The entries are read when the
    // delay ends, not when it starts.
    BehaviourExtension::ExecuteDelayedAction(*this, 0.2f, [this, dialog = _recentActivityDialog, showMoreButton] {
        if (dialog) dialog->ConfigureContent(_entries, showMoreButton);
    });
}

// ---- the dialog ----

void RecentActivityDialog::Enter() {
    _infoButton->OnClick = [this] {
        _activityManager->ShowInformationBox("recent_activity.dialog.title", "recent_activity.tooltip.description",
                                             _infoButton->Transform());
    };
}

void RecentActivityDialog::ShowError() {
    ShowLoadingIndicator(false);
    _error->SetActive(true);
    _noEntries->SetActive(false);
    _scroll->Owner().SetActive(false);
}

void RecentActivityDialog::ConfigureContent(const std::vector<RecentActivityEntry>& entries, bool showMoreButton) {
    ShowLoadingIndicator(false);
    _error->SetActive(false);
    _noEntries->SetActive(entries.empty());
    _scroll->Owner().SetActive(!entries.empty());
    // The scroll is hidden by now, so a list made earlier can keep its rows.
    if (entries.empty()) return;
    List::Configurations rows;
    // Rows are numbered by position: 20 entries are "0" to "19" and the button is "20", a number
    // that the first entry of the next page then takes over.
    for (const RecentActivityEntry& entry : entries)
        rows.emplace_back(std::to_string(rows.size()), RecentActivityItemConfig::Of(entry));
    if (showMoreButton) rows.emplace_back(std::to_string(rows.size()), RecentActivityItemConfig{{}, true, {}, {}});
    // The list is made with the first entries and only given new rows after that, as when an older
    // page comes in.
    if (_list) return _list->UpdateConfigurations(rows);
    _list = std::make_unique<List>(rows, _rowTemplate->Root(), *_scroll, *_scroll->Content);
}

void RecentActivityDialog::OnFrame() {
    // There is no list until the first entries have come.
    if (_list) _list->Update();
}

// ---- a row ----

RecentActivityItemConfig RecentActivityItemConfig::Of(RecentActivityEntry entry) {
    RecentActivityItemConfig config;
    for (EntityIdWithAmount entity : CommonUtils::GetUniqueEntitiesWithAmounts(entry.Resources)) {
        // The sign picks the group and is then dropped: -300 goes to Spent as 300, while 0 goes to
        // neither.
        if (entity.Amount == 0) continue;
        auto& group = entity.Amount > 0 ? config.Gained : config.Spent;
        entity.Amount = std::abs(entity.Amount);
        group.push_back(std::move(entity));
    }
    // Moved last, because the loop above still reads the entry's resources.
    config.Entry = std::move(entry);
    return config;
}

int32_t RecentActivityItem::RowCount(size_t itemCount) {
    // Rounds up: 0 items need no row, 8 need one and 9 need two.
    return (static_cast<int32_t>(itemCount) + MaximumItemLimitRow - 1) / MaximumItemLimitRow;
}

int32_t RecentActivityItem::Height(const RecentActivityItemConfig& config) {
    // What a row needs besides its item rows: the info part, 10 of padding for each group, the
    // margin between two groups, and some space below. One group with 9 items gives 130 * 2 + 170
    // = 430, of which SetConfiguration fills 125 + 270. Change these together with the constants
    // that FillGroup uses.
    constexpr int32_t AroundOneGroup = 170, AroundBothGroups = 215;
    if (config.IsRequestMoreButton) return ButtonHeight;
    const int32_t gained = RowCount(config.Gained.size()), spent = RowCount(config.Spent.size());
    if (gained + spent == 0) return NoItemsHeight;
    return ItemRowHeight * (gained + spent) + (gained > 0 && spent > 0 ? AroundBothGroups : AroundOneGroup);
}

// Rows are reused for other entries, so each part is switched on or off here, whatever it was
// before. A button row has empty groups, which hides both layouts.
void RecentActivityItem::SetConfiguration(const RecentActivityItemConfig& config) {
    const int32_t gainedHeight = FillGroup(*_gainedLayout, config.Gained, InfoHeight);
    // Spent items start right below the info part at 125 when nothing was gained; below one row of
    // gained items they start at 125 + 140 + 30 = 295.
    const int32_t spentHeight =
        FillGroup(*_spentLayout, config.Spent, InfoHeight + gainedHeight + (gainedHeight > 0 ? GroupMargin : 0));
    _info->SetActive(!config.IsRequestMoreButton);
    _noItems->SetActive(!config.IsRequestMoreButton && gainedHeight + spentHeight == 0);
    _moreButton->Owner().SetActive(config.IsRequestMoreButton);
    // A tap has disabled the button, and the row may be reused after that.
    _moreButton->SetInteractable(true);
    _moreButton->OnClick = [this] {
        _moreButton->SetInteractable(false);
        Registry::GetOnlyIfNoOtherWay<RecentActivityManager>().SendGetMoreRecentActivityEntriesRequest();
    };
    // A button row carries an empty entry, which has no time or source to show.
    if (config.IsRequestMoreButton) return;
    _time->SetKey(Language::GetFriendlyTimeAgo(config.Entry.Time));
    _description->SetKey(ResolveDescription(config.Entry));
}

int32_t RecentActivityItem::FillGroup(engine::Object& layout, const std::vector<EntityIdWithAmount>& entities,
                                      int32_t top) {
    // Also called for an empty group, to clear the tiles of the row's former entry. Entities that
    // get no tile still count towards the height below, just as they do in Height.
    RewardTiles::Fill(*layout.Find("Items"), entities);
    layout.SetActive(!entities.empty());
    if (entities.empty()) return 0;
    const int32_t height = RowCount(entities.size()) * ItemRowHeight + LayoutPadding;
    layout.Transform().SetInset(engine::Edge::Top, static_cast<float>(top), static_cast<float>(height));
    return height;
}

// The text of the source is used alone when there is no target. Otherwise the target's name goes
// into it, looked up under each prefix in turn, and the first that has a text wins: "gems" is
// tried as "gems", then as "shop.item.gems". A source without a text, or a target without a name,
// gives the default text.
TextKey RecentActivityItem::ResolveDescription(const RecentActivityEntry& entry) {
    constexpr const char* Prefixes[] = {"", "shop.item.", "promo.title1.", "com.zorvane.morvik.", "items.name."};
    const std::string source = "recent_activity.source." + Language::Lower(entry.Source);
    if (!Language::HasText(source)) return "recent_activity.default";
    if (entry.Target.empty()) return source;
    for (const char* prefix : Prefixes) {
        if (Language::HasSimpleText(prefix + entry.Target)) return {source, TextKey(prefix + entry.Target)};
    }
    return "recent_activity.default";
}

}  // namespace morvik
