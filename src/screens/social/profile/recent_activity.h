/*
 * Holds the three parts of the recent-activity dialog: the rows, the dialog with its list, and the
 * manager that talks to the server. Data goes from the manager's entries through ConfigureContent
 * into row configurations, and from there into pooled rows. The manager must be given a dialog by
 * ConfigureDialog before it can show anything, and it keeps only a handle to it.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "rules/common/entity.h"
#include "rules/common/text_key.h"
#include "rules/social/profile/recent_activity_entry.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class ActivityManager;
class CustomButton;
class RecentActivityResponse;
class ServerConnector;
class StyledText;

struct RecentActivityItemConfig {
    RecentActivityEntry Entry;
    // Makes this the button row at the end of the list; its entry and both groups are then empty.
    bool IsRequestMoreButton = false;
    std::vector<EntityIdWithAmount> Gained, Spent;  // merged by entity, with amounts above 0

    static RecentActivityItemConfig Of(RecentActivityEntry entry);
};

class RecentActivityItem : public engine::Component, public IScrollListItem<RecentActivityItemConfig> {
public:
    // Height, which tells the list how much room a row takes, and SetConfiguration, which places
    // the groups inside it, both build on these numbers, so a change must suit both.
    static constexpr int32_t NoItemsHeight = 185, ButtonHeight = 185, InfoHeight = 125, LayoutPadding = 10;
    static constexpr int32_t GroupMargin = 30, ItemRowHeight = 130, MaximumItemLimitRow = 8;

    // Rows of tiles for one group, with up to 8 tiles in each.
    static int32_t RowCount(size_t itemCount);
    static TextKey ResolveDescription(const RecentActivityEntry& entry);

    int32_t Spacing() const override { return 10; }
    int32_t Height(const RecentActivityItemConfig& config) override;
    void SetConfiguration(const RecentActivityItemConfig& config) override;

private:
    // Answers the group's height.
    int32_t FillGroup(engine::Object& layout, const std::vector<EntityIdWithAmount>& entities, int32_t top);

    engine::Handle<engine::Object> _info, _noItems, _gainedLayout, _spentLayout;
    engine::Handle<StyledText> _time, _description;
    engine::Handle<CustomButton> _moreButton;

    COMPONENT(RecentActivityItem, engine::Component)
};

// What the player has lately gained and spent, the newest first.
class RecentActivityDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "RecentActivity"; }

    void ShowLoadingIndicator(bool show) { _waitingIndicator->SetActive(show); }
    void ShowError();
    // Can be called again for the same dialog, and takes the whole list each time, not just the
    // new page.
    void ConfigureContent(const std::vector<RecentActivityEntry>& entries, bool showMoreButton);

    void Enter() override;
    void OnFrame() override;

private:
    using List = PooledScroll<RecentActivityItemConfig, RecentActivityItem>;

    engine::Handle<engine::Object> _noEntries, _error, _waitingIndicator;
    engine::Handle<CustomButton> _infoButton;
    engine::Handle<engine::ScrollView> _scroll;
    TemplateRef _rowTemplate;
    engine::Handle<ActivityManager> _activityManager;
    // Null until there are entries to show.
    std::unique_ptr<List> _list;

    COMPONENT(RecentActivityDialog, AbstractDialog)
};

// Fetches the dialog's pages, and keeps them for a short while.
class RecentActivityManager : public ZorBehaviour {
public:
    static constexpr int64_t RequestDelay = 30;  // seconds

    void ConfigureDialog(RecentActivityDialog& dialog);
    void SendGetMoreRecentActivityEntriesRequest();

private:
    void SendRequest(int64_t oldestReceivedEntryEpochTs);
    void OnResponse(const RecentActivityResponse& response);
    void OnError();
    void FillDialogSoon(bool showMoreButton);

    engine::Handle<ServerConnector> _serverConnector;
    // The dialog configured last; it may close while a request is under way.
    engine::Handle<RecentActivityDialog> _recentActivityDialog;
    // All pages fetched so far, in the order in which the server sent them; nothing sorts them
    // here.
    std::vector<RecentActivityEntry> _entries;
    // Server time in seconds, compared with RequestDelay when a dialog opens.
    int64_t _lastFullRefreshTime = 0;

    COMPONENT(RecentActivityManager, ZorBehaviour)
};

}  // namespace morvik
