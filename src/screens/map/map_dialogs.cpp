/*
 * Shows the dialogs that the map opens: what a province's chest holds, the start of the second
 * season and the end of a campaign. For the chest, one function takes either of two ways. A chest
 * that cannot be claimed gets a preview that changes no progress; otherwise the collect dialog
 * opens first, and the rewards are revealed in it when the progress manager calls back.
 */
#include "screens/map/map_dialogs.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/map/province_configuration.h"
#include "screens/map/map_activity.h"
#include "screens/map/openers.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

COMPONENT_FIELDS(ProvinceRewardsPreviewDialog) = {FIELD(_contents), FIELD(_message)};
COMPONENT_FIELDS(Season2BeginDialog) = {};

void ProvinceRewardsPreviewDialog::ConfigureContents(const std::vector<EntityIdWithAmount>& rewards) {
    constexpr size_t RewardsInSight = 4;  // more are scrolled, from the left
    // Only a short row is centred: with four rewards the pivot moves to the middle, with five it
    // stays as the template set it.
    if (rewards.size() <= RewardsInSight) _contents->Transform().SetPivot({0.5f, 0.5f});
    for (const EntityIdWithAmount& reward : rewards) {
        UiStyles::Instance().GridItem->Instantiate<GridItem>(_contents.Get()).Init(reward);
    }
    _message->SetKey("map.province_rewards_preview.message");
}

void ShowClaimProvinceCompletedRewardsDialog(ActivityManager& screens, const std::string& provinceId,
                                             std::vector<EntityIdWithAmount> rewards, std::function<void()> onConcluded,
                                             bool canClaimRewards) {
    // Sorted ahead of the branch, so the preview and the reveal list the rewards in one order. The
    // stable sort keeps the given order among rewards that compare as equal.
    std::ranges::stable_sort(rewards, MapActivity::OrderProvinceCompletionRewardItems);
    if (!canClaimRewards) {
        ProvinceRewardsPreviewDialog& preview = screens.MakeDialog<ProvinceRewardsPreviewDialog>();
        preview.ConfigureContents(rewards);
        return screens.ShowDialog("map.province_rewards_preview.title", preview, DialogType::Normal,
                                  {ButtonInfo("common.ok")});
    }
    const engine::Handle<CollectBundleItemsDialog> dialog =
        ShowCollectBundleItemsDialog(screens, "map.province_completed_title", {})
            .ComeFrom(IconType::ProvinceCompletionChest);
    // The dialog may be gone when the callback comes, so its handle is tested first. onConcluded
    // is fired either way.
    screens.ProgressManager().CollectProvinceCompletionRewards(provinceId, [dialog, rewards, onConcluded](const auto&) {
        if (dialog) dialog->RevealRewards(rewards, "common.empty");
        Fire(onConcluded);
    });
}

void ShowSeason2BeginDialog(ActivityManager& screens) {
    screens.ShowDialog("season.title.season2", screens.MakeDialog<Season2BeginDialog>(), DialogType::Normal);
}

void ShowCampaignCompletionDialog(ActivityManager& screens, LevelDifficultyMode levelDifficultyMode) {
    // The prefix picks both texts: normal mode reads "dialog.story_completed_normal.title" and the
    // matching "message", while a mode other than normal gets the hard pair.
    const std::string keys = levelDifficultyMode == LevelDifficultyMode::Normal ? "dialog.story_completed_normal."
                                                                                : "dialog.story_completed_hard.";
    screens.ShowSimpleDialog("campaignCompletionDialog", keys + "title", keys + "message", TextSize::Size40,
                             engine::Alignment::MiddleCenter, DialogType::Normal, DialogSize::Medium);
}

}  // namespace morvik
