#pragma once

#include "screens/events/leaderboards/leaderboard_rows.h"
#include "screens/pvp/raids/pvp_dialog.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

class ApplyRaidSeasonRewardsPendingOperation;
class EntityIdWithAmount;
class LeaderboardManager;

// The player has just joined a season.
class RaidSeasonStartedDialog : public PvpDialog {
public:
    std::string TrackingId() const override { return "RaidSeasonStarted"; }
    void ConfigureContent();

protected:
    void OnDisabled() override;

private:
    engine::Handle<LeaderboardManager> _leaderboardManager;
    COMPONENT(RaidSeasonStartedDialog, PvpDialog)
};

// What a season has brought, and its last board.
class RaidSeasonEndedDialog : public PvpDialog {
public:
    std::string TrackingId() const override { return "RaidSeasonEnded"; }
    void ConfigureContent(const ApplyRaidSeasonRewardsPendingOperation& operation);  // once it is applied
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    void ShowRewards(const std::string& path, const std::vector<EntityIdWithAmount>& rewards);
    void ShowLeaderboard(const ApplyRaidSeasonRewardsPendingOperation& operation);

    TemplateRef _rowTemplate;
    std::shared_ptr<PooledScroll<LeaderboardItemConfig, LeaderboardItemView>> _pooledScroll;
    COMPONENT(RaidSeasonEndedDialog, PvpDialog)
};

// What each rank and each tier will bring, and the rules.
class RaidSeasonRewardsDialog : public PvpDialog {
public:
    static constexpr size_t MaxNumberExamples = 14;

    std::string TrackingId() const override { return "RaidSeasonRewards"; }
    void ConfigureContent();

    // "Rank 4 - 10" for that one of the worst ranks of all rows, which run from the widest to the best.
    static TextKey RanksText(const std::vector<int32_t>& rankRequirements, size_t index);

private:
    void OnTabSwitched(TabType tab) override { tab == TabType::RaidSeasonTierRewards ? StartShuffle() : StopShuffle(); }
    DynamicRewardsEntry& AddRowOnTop(std::string_view list);
    void ShowTierRewards();
    void ShowRankRewards(int32_t ownRank);

    TemplateRef _rowTemplate;
    COMPONENT(RaidSeasonRewardsDialog, PvpDialog)
};

}  // namespace morvik
