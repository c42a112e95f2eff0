#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/social/alliance/war_state.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

class StyledText;
class Tabs;
class TextKey;

struct WarHistoryItemConfig {
    std::string AttackerName;  // both to be shown as they stand
    std::string DefenderName;
    int32_t Damage = 0;  // the points won
    bool IsAlly = false;

    static WarHistoryItemConfig Of(const WarBattleEntry& battle, const AllianceWarClientState& war);
};

// Who has attacked whom, for how many points: a line of the map's strip, and a larger one in the history.
class AllianceWarAttackEntry : public CompositeView, public IScrollListItem<WarHistoryItemConfig> {
public:
    void Init(const WarHistoryItemConfig& attack);
    void SetConfiguration(const WarHistoryItemConfig& config) override;
    int32_t Height(const WarHistoryItemConfig&) override { return 72; }
    int32_t Spacing() const override { return 10; }

    COMPONENT(AllianceWarAttackEntry, CompositeView)
};

struct WarTopDamageItemConfig {
    morvik::PlayerData PlayerData;
    int32_t RankingPosition = 0;
    int32_t Damage = 0;
    bool IsAlly = false;
};

class AllianceWarTopDamageEntry : public CompositeView, public IScrollListItem<WarTopDamageItemConfig> {
public:
    void SetConfiguration(const WarTopDamageItemConfig& config) override;
    int32_t Height(const WarTopDamageItemConfig&) override { return 100; }
    int32_t Spacing() const override { return 10; }

private:
    Color _allyColor, _enemyColor;

    COMPONENT(AllianceWarTopDamageEntry, CompositeView)
};

// Every battle of the war so far, and its players by their points.
class AllianceWarTopDamageDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "AllianceWarTopDamage"; }
    void UpdateContent(const std::vector<WarPointsByPlayer>& topPlayers, const AllianceWarClientState& warState);
    void OnFrame() override;

private:
    using TopList = PooledScroll<WarTopDamageItemConfig, AllianceWarTopDamageEntry>;
    using HistoryList = PooledScroll<WarHistoryItemConfig, AllianceWarAttackEntry>;

    engine::Handle<Tabs> _tabs;
    engine::Handle<engine::ScrollView> _scrollRectTop, _scrollRectHistory;
    TemplateRef _topEntryTemplate, _historyEntryTemplate;
    std::unique_ptr<TopList> _topPooledScroll;
    std::unique_ptr<HistoryList> _historyPooledScroll;
    Subscription _tabSwitch;

    COMPONENT(AllianceWarTopDamageDialog, AbstractDialog)
};

// The rules of all wars, and the help that defenders get in this one.
class AllianceWarInfoDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "AllianceWarInfo"; }
    void Prepare(const TextKey& supportText);

private:
    engine::Handle<Tabs> _tabs;
    engine::Handle<engine::Object> _scrollRectInfo, _scrollRectSupport;
    engine::Handle<StyledText> _contentSupport;
    Subscription _tabSwitch;

    COMPONENT(AllianceWarInfoDialog, AbstractDialog)
};

}  // namespace morvik
