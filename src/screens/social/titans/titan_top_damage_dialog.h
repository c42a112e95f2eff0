/*
 * Declares the top damage dialog together with its row data and row entry. The dialog owns a
 * pooled list that connects the two: each TopDamageItemConfig is drawn by a TitanTopDamageEntry
 * made from _entryTemplate. A caller shows the loading indicator first, and UpdateContent builds
 * the list and hides it again.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "screens/events/leaderboards/leaderboard_rows.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

class ActivityManager;
class DamageByPlayerData;

struct TopDamageItemConfig : LeaderboardItemConfig {
    int32_t Damage = 0;
};

class TitanTopDamageEntry : public CompositeView, public IScrollListItem<TopDamageItemConfig> {
public:
    void SetConfiguration(const TopDamageItemConfig& config) override;
    // The same for each row; with the spacing of 10 below, one row starts 110 units after the
    // previous one.
    int32_t Height(const TopDamageItemConfig&) override { return 100; }
    int32_t Spacing() const override { return 10; }

    COMPONENT(TitanTopDamageEntry, CompositeView)
};

// All who have hit the titan, in the server's order.
class TitanTopDamageDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "TitanTopDamage"; }
    void UpdateContent(const std::vector<DamageByPlayerData>& topPlayers, ActivityManager& screens);
    void ShowLoadingIndicator(bool shown) { _loadingIndicator->SetActive(shown); }
    void OnFrame() override;

private:
    using List = PooledScroll<TopDamageItemConfig, TitanTopDamageEntry>;

    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::Object> _loadingIndicator;
    TemplateRef _entryTemplate;
    // Null until UpdateContent has run, and replaced as a whole each time it runs again.
    std::unique_ptr<List> _pooledScroll;

    COMPONENT(TitanTopDamageDialog, AbstractDialog)
};

}  // namespace morvik
