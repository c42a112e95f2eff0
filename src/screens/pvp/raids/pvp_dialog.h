#pragma once

#include "client/runtime/task.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class ActivityManager;
class DynamicRewardsEntry;
class GameProgress;
class LootConfiguration;
class StyledText;

// Base of the dialogs of seasons and tournaments. Parts are found by their paths below the frame's contents.
class PvpDialog : public AbstractDialog {
protected:
    struct Page {
        TabType Tab;
        const char* Path;  // shown while that tab is
    };

    ActivityManager& Screens() { return *_activityManager; }
    const GameProgress& Progress();
    engine::Object& Part(std::string_view path);
    StyledText& Label(std::string_view path);
    bool Show(std::string_view path, bool shown);  // answers `shown`

    void PrepareTabs(const std::vector<Page>& pages);  // of the strip "Tabs"; the first is switched to
    virtual void OnTabSwitched(TabType) {}

    // A row whose examples are drawn from that loot, again and again while the shuffle runs.
    void AddExampleRow(DynamicRewardsEntry& row, const LootConfiguration& loot);
    void StartShuffle();
    void StopShuffle() { TaskManager::KillAllWithTag(_shuffleTag); }

private:
    Routine Shuffle();

    engine::Handle<ActivityManager> _activityManager;
    Subscription _tabSwitched;
    std::vector<std::pair<engine::Handle<DynamicRewardsEntry>, std::shared_ptr<const LootConfiguration>>> _exampleRows;
    TaskTag _shuffleTag{"raid_season_tier_loot_shuffle_dialog"};
    COMPONENT(PvpDialog, AbstractDialog)
};

}  // namespace morvik
