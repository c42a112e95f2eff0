// What is asked before gems are spent, and what is said when they do not suffice.
#include "client/progress/game_progress_manager.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

void ActivityManager::ShowConsumeGoldConfirmationDialog(int32_t consumed, Action onConfirmed) {
    const ButtonInfo pay(CommonIcons::GetIcon(IconType::Gold), L(consumed), CloseThen(std::move(onConfirmed)),
                         ButtonStyle::Green);
    const TextKey message("dialog.consumegems.message_with_balance", ProgressManager().CurrentProgress().Gold);
    ShowSimpleDialog("ConsumeResource", "shop.bundledialog.title", message, DialogType::Normal, {pay});
}

void ActivityManager::ShowOutOfGoldDialog(bool, Action) {
    ShowSimpleDialog("NotEnoughGems", "shop.outofgems.title", "shop.outofgems.message");
}

}  // namespace morvik
