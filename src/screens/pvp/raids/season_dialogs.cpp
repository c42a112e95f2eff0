/*
 * Fills the three dialogs of a raid season: its start, its end with prizes and final board, and
 * the overview of what can be won. Each opener makes a dialog, has ConfigureContent fill it from
 * the progress or from the finished season's operation, and then shows it. The start opener also
 * changes the progress, and does so before the texts are read. The overview is filled in two
 * steps: tier rows at once, rank rows when the leaderboard request has answered or failed.
 */
#include "screens/pvp/raids/season_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/ui_tools.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "net/messages/leaderboard_messages.h"
#include "rules/common/entity.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_scoring.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/events/leaderboards/leaderboard_rows.h"
#include "screens/events/parts/dynamic_rewards_entry.h"
#include "screens/pvp/openers.h"
#include "screens/pvp/parts/player_panels.h"
#include "screens/pvp/parts/pvp_view.h"
#include "screens/social/profile/openers.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(RaidSeasonStartedDialog) = {INJECT(_leaderboardManager)};
COMPONENT_FIELDS(RaidSeasonEndedDialog) = {FIELD(_rowTemplate)};
COMPONENT_FIELDS(RaidSeasonRewardsDialog) = {FIELD(_rowTemplate)};

// ---- the start ----

void RaidSeasonStartedDialog::ConfigureContent() {
    const RaidsConfiguration& raids = *Progress().Config->Raids;
    // The season has been started by the opener before this is read, so the title follows the
    // state after joining: under way in the battling phase, starting soon otherwise.
    Label("Title").SetKey(Progress().RaidSeasonState->InBattlingPhase() ? "raids.season_started.headline"
                                                                        : "raids.season_starts_soon.title");
    Part("Logo").Get<engine::Image>()->SetSprite(CommonIcons::GetRaidTierIcon(Progress().RaidTier()));
    // The disclaimer speaks of the reset of tiers, so without a reset it is hidden and its text is
    // left alone.
    if (!Show("Disclaimer", raids.SeasonResetEnabled)) return;
    Label("Disclaimer")
        .SetFormatKey("raids.season_started.message_tier_reset",
                      raids.GetRaidTierMinTrophies(Progress().SeasonTrophies()));
}

// A board that was asked for meanwhile may have overtaken the joining on its way to the server.
void RaidSeasonStartedDialog::OnDisabled() {
    // The opener has expired the board once already. This second time covers whatever was fetched
    // while the dialog stood open.
    if (_leaderboardManager) _leaderboardManager->ExpireSeasonLeaderboard();
}

// ---- the end ----

void RaidSeasonEndedDialog::ConfigureContent(const ApplyRaidSeasonRewardsPendingOperation& operation) {
    const RaidsConfiguration& raids = *Progress().Config->Raids;
    const std::string& tier = Progress().RaidSeasonState->CurrentRewardTier();
    Part("Loot/Logo").Get<engine::Image>()->SetSprite(CommonIcons::GetRaidTierIcon(tier));
    Label("Loot/Tier/Title").SetKey("raids.season_rewards", TextKey("raids.tiers." + tier));
    Label("Loot/Rank/Title").SetKey(PvpView::RankText("raids.season_rank_rewards", operation.Ranking));
    // The text is set in either case; ShowRewards decides whether it is seen.
    Label("Loot/Tier/Nothing")
        .SetFormatKey("raids.season_no_tier_rewards", PvpView::ColoredTierName(raids.RaidSeasonResetTier),
                      raids.RaidSeasonResetTierTrophies());
    ShowRewards("Loot/Tier", operation.TierRewardsReceived);
    ShowRewards("Loot/Rank", operation.RankingRewardsReceived);
    ShowLeaderboard(operation);
    // The tabs come last, when both pages are filled. Loot is named first and is therefore the
    // page the dialog opens on.
    PrepareTabs({{TabType::RaidSeasonLoot, "Loot"}, {TabType::RaidSeasonLeaderboard, "Board"}});
}

void RaidSeasonEndedDialog::ShowRewards(const std::string& path, const std::vector<EntityIdWithAmount>& rewards) {
    // Exactly one of the two is shown. An empty list is hidden but still initialised below, so it
    // holds no rewards.
    Show(path + "/Nothing", rewards.empty());
    Show(path + "/List", !rewards.empty());
    AnimatedRewardsList& list = *Part(path + "/List").Get<AnimatedRewardsList>();
    // Up to four rewards are centred; from five on the list is not.
    list.Centered = rewards.size() < 5;
    list.InitRewards(rewards);
}

void RaidSeasonEndedDialog::ShowLeaderboard(const ApplyRaidSeasonRewardsPendingOperation& operation) {
    // The rows come from the operation, which carries the top players of the finished season, and
    // not from the running leaderboard.
    const LeaderboardRows rows =
        MakeTrophyRows(operation.SeasonTopPlayers, *Progress().Config->Raids,
                       [this](const std::string& id) { StartPlayerInfoActivity(Screens(), id); });
    engine::ScrollView& scroll = *Part("Board/List").Get<engine::ScrollView>();
    // The scroll builds its rows from the template and does nothing by itself afterwards: OnFrame
    // has to drive it.
    _pooledScroll =
        std::make_shared<decltype(_pooledScroll)::element_type>(rows, _rowTemplate->Root(), scroll, *scroll.Content);

    Part("Board/Own/Player").Get<PlayerProfileInfo>()->ShowOwnPlayer();
    // Rank and trophies are also those of the operation, since the progress may already hold the
    // values of another season. Trophies below zero are shown as 0.
    Label("Board/Own/Rank").SetKey(PvpView::RankText("raids.rankplayer.global", operation.Ranking));
    Part("Board/Own/Trophies")
        .Get<ResourceCount>()
        ->Configure(ResourceType::Trophies, std::max(0, operation.PlayerTrophies), false, false, true, true);
}

void RaidSeasonEndedDialog::OnEnabled() {
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        for (AnimatedRewardsList* list : Part("Loot").GetAllInDescendants<AnimatedRewardsList>()) {
            // A list that ShowRewards has hidden for lack of rewards is not active in the tree and
            // is passed over.
            if (list->Owner().ActiveInTree()) list->RevealAllItems(false);
        }
    });
}

void RaidSeasonEndedDialog::OnFrame() {
    // The pointer is empty until ShowLeaderboard has run, and frames may come before that. While
    // the loot page is open the board is hidden and its rows need no update.
    if (_pooledScroll && Part("Board").Active()) _pooledScroll->Update();
}

// ---- what there is to win ----

void RaidSeasonRewardsDialog::ConfigureContent() {
    const RaidsConfiguration& raids = *Progress().Config->Raids;
    Label("Info/Content/Text")
        .SetFormatKey("raids.seasons.rules", PvpView::ColoredTierName(raids.RaidSeasonResetTier),
                      raids.RaidSeasonResetTierTrophies(), Language::GetFriendlyTime(raids.RaidSeasonCooldownPeriod, 1),
                      PvpView::ColoredTierName(raids.MinimumTopTier));
    // The tier rows need nothing from the server, so they are ready before the tabs open. The rank
    // page waits for the request below.
    ShowTierRewards();
    PrepareTabs({{TabType::RaidSeasonRankRewards, "Ranks"},
                 {TabType::RaidSeasonTierRewards, "Tiers"},
                 {TabType::RaidSeasonInfo, "Info"}});

    // Without an answer the rows come all the same, and none of them is the player's.
    const engine::Handle<RaidSeasonRewardsDialog> dialog(*this);
    // The request may be answered after the dialog has been closed. The callbacks therefore hold a
    // handle instead of the bare object, and a late answer is dropped when the handle is empty.
    const auto show = [dialog](int32_t rank) {
        if (dialog) dialog->ShowRankRewards(rank);
    };
    // A failure is passed on as rank 0, which ShowRankRewards treats as no rank, so the loading
    // sign goes away in both cases.
    Leaderboards().RequestGlobalPlayersLeaderboard(
        [show](const LeaderboardResponse& board) { show(board.MyRankingPosition); },
        [show](const std::string&) { show(0); });
}

// Under the list's heading.
DynamicRewardsEntry& RaidSeasonRewardsDialog::AddRowOnTop(std::string_view list) {
    auto& row = _rowTemplate->Instantiate<DynamicRewardsEntry>(&Part(list));
    // Index 0 is the heading, and each new row goes straight below it, pushing earlier ones down.
    // Adding A, B and C gives heading, C, B, A, so callers must add the row meant for the top
    // last.
    row.Owner().SetSiblingIndex(1);
    return row;
}

void RaidSeasonRewardsDialog::ShowTierRewards() {
    const LogicConfiguration& rules = *Progress().Config;
    const std::string& own = Progress().RaidSeasonState->CurrentRewardTier();
    Label("Tiers/Content/Current").SetKey("raids.season_loot.tier.current_amount", PvpView::ColoredTierName(own));
    for (const RaidTierConfiguration& tier : rules.Raids->RaidTiers.Values()) {
        // Tiers that compare below the reset tier get no row; the reset tier itself compares as 0
        // and keeps its own.
        if (rules.Raids->CompareTiers(tier.Id, rules.Raids->RaidSeasonResetTier) < 0) continue;
        // The rewards are shuffled before they are cut, so the examples are a random choice and
        // differ from one opening to the next.
        auto examples = UiTools::Randomize(CommonUtils::GetPossibleRewards(rules, tier.SeasonLootTier, INT32_MAX));
        // The size is tested first, because begin() + MaxNumberExamples would lie beyond the end
        // of a shorter list.
        if (examples.size() > MaxNumberExamples) examples.erase(examples.begin() + MaxNumberExamples, examples.end());
        DynamicRewardsEntry& row = AddRowOnTop("Tiers/Content");
        row.Configure(tier.Id, {}, true, tier.Id == own, true, false, examples);
        // The loot is part of the current configuration, as AddExampleRow requires of what it is
        // given.
        AddExampleRow(row, tier.SeasonLootTier);
    }
}

TextKey RaidSeasonRewardsDialog::RanksText(const std::vector<int32_t>& rankRequirements, size_t index) {
    // Each requirement is the worst rank of its row, and the next entry plus one is the best. With
    // {-1, 100, 10, 1}, index 0 gives 101 and lower, index 1 gives 11 - 100, index 2 gives 2 - 10
    // and index 3 gives rank 1. The last index is handled first, because it has no next entry to
    // read.
    const int32_t worst = rankRequirements.at(index);
    if (index + 1 == rankRequirements.size()) return TextKey::Format("events.rank", worst);
    const int32_t best = rankRequirements[index + 1] + 1;
    if (worst < 0) return TextKey::Format("events.ranks.lower", best);
    return TextKey::Format("events.ranks", L(std::to_string(best) + " - " + std::to_string(worst)));
}

void RaidSeasonRewardsDialog::ShowRankRewards(int32_t ownRank) {
    // Runs when the request is over, answered or not. It adds rows without removing earlier ones,
    // so it is meant to run once per dialog.
    Show("Ranks/Loading", false);
    Show("Ranks/Content/Current", true);
    Label("Ranks/Content/Current").SetKey(PvpView::RankText("raids.season_loot.rank.current_amount", ownRank));

    // Who has never joined a season is shown the running one's.
    const RaidSeasonState& season = *Progress().RaidSeasonState;
    // The player's own reward id goes first. If it is empty and no season is active either, the id
    // stays empty and the choice is left to EntryOrLast.
    const std::string id = season.SeasonRewardId.empty() && season.ActiveSeason() ? season.ActiveSeason()->RewardsIndex
                                                                                  : season.SeasonRewardId;
    const LogicConfiguration& rules = *Progress().Config;
    const RaidSeasonRankRewards* const ranks = EntryOrLast(rules.Raids->RaidSeasonRankingRewards, id);
    // Without an entry there is nothing to list, and the page keeps just the line with the
    // player's rank.
    if (!ranks) return;

    const RankRewards& byRank = ranks->Rewards;
    // A rank below 1 means none is known. Row -1 matches no index, so no row is marked as the
    // player's.
    const int32_t ownRow = ownRank < 1 ? -1 : byRank.GetCurrentTier(ownRank);
    // The requirements run from the worst rank to the best. As AddRowOnTop puts the newest row
    // first, the best ranks end up at the top.
    for (int32_t index = 0; index < std::ssize(byRank.RankRequirements); index++) {
        const int32_t worst = byRank.RankRequirements[index];
        // A negative requirement marks the row without a lower limit. Its rewards are looked up
        // with the largest possible rank, 2147483647, because a negative one is no rank.
        const auto rewards = CommonUtils::MergeAndRankRewards(byRank.GetRewards(worst < 0 ? INT32_MAX : worst), rules);
        AddRowOnTop("Ranks/Content")
            .Configure("", RanksText(byRank.RankRequirements, index), false, index == ownRow, false, false, rewards);
    }
}

// ---- openers ----

void ShowRaidSeasonStartedDialog(ActivityManager& screens) {
    // The season starts before the dialog is made, since ConfigureContent reads the state that
    // this changes. The board is expired next, as it was fetched before the player joined.
    screens.ProgressManager().StartRaidSeason();
    Leaderboards().ExpireSeasonLeaderboard();
    auto& dialog = screens.MakeDialog<RaidSeasonStartedDialog>();
    dialog.ConfigureContent();
    screens.ShowDialog("raids.season_started.title", dialog, DialogType::Normal, {ButtonInfo("common.ok")});
}

void ShowRaidSeasonEndedDialog(ActivityManager& screens, const ApplyRaidSeasonRewardsPendingOperation& operation) {
    auto& dialog = screens.MakeDialog<RaidSeasonEndedDialog>();
    // The operation is read here and while the pages are being filled; the dialog's callbacks
    // don't refer to it later.
    dialog.ConfigureContent(operation);
    screens.ShowDialog("raids.season_ended.title", dialog, DialogType::Normal);
    ZorAudio::PlaySound("ui_collect_valuable");
}

void ShowRaidSeasonRewardsDialog(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<RaidSeasonRewardsDialog>();
    // The dialog is shown without waiting for the leaderboard, so the rank page may still be
    // loading when it opens.
    dialog.ConfigureContent();
    screens.ShowDialog("raids.season_loot.title", dialog, DialogType::Normal, {ButtonInfo("common.ok")});
}

}  // namespace morvik
