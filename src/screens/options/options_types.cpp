/*
 * Connects the options area to the rest of the client at start-up. One registration call makes the
 * components, the data file, the screens and the dialogs known to their tables, ties the Facebook
 * reward operation to its dialog, and adds steps to the reconnect sequence. Beta builds get one
 * more step, which offers new players an import of their progress.
 */
#include "client/progress/game_progress_manager.h"
#include "client/services/links/deep_link_manager.h"
#include "client/services/support/helpshift_manager.h"
#include "core/support/build_info.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/options/accounts/account_dialogs.h"
#include "screens/options/accounts/facebook_login_helper.h"
#include "screens/options/accounts/facebook_views.h"
#include "screens/options/accounts/social_client_configuration.h"
#include "screens/options/accounts/social_login_helper.h"
#include "screens/options/accounts/transfer_dialogs.h"
#include "screens/options/color_blind_mode_dialog.h"
#include "screens/options/invites/virality_info_dialog.h"
#include "screens/options/notifications_activity.h"
#include "screens/options/openers.h"
#include "screens/options/options_activity.h"
#include "screens/startup/deep_link_step.h"
#include "screens/startup/reconnect_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

// Once in a run: closing the dialog starts the sequence anew, and a player who has nothing to import must get past it.
Routine OfferImportToNewPlayers(ReconnectActivity& screen) {
    // Static, so it outlives the coroutine and is shared by later runs of the sequence; it starts
    // as false again with a new process.
    static bool offered = false;
    const bool isNew = screen.Manager().ProgressManager().CurrentProgress().Progression->XpLevel == 1;
    // The order of the two tests matters. A player at level 5 fails the first, so the exchange is
    // skipped and the offer is not used up. At level 1 the first pass finds false, stores true and
    // opens the dialog; the next pass finds true and goes on.
    if (isNew && !std::exchange(offered, true)) ShowImportProgressFromProductionDialog(screen.Manager());
    // Makes the function a coroutine, as the step type requires. It does not wait for the dialog
    // to be answered.
    co_return;
}

}  // namespace

void RegisterOptionsTypes() {
    using engine::ComponentType;
    ComponentType::Register<AccountInfo>();
    ComponentType::Register<AndroidSocialLoginHelper>();
    ComponentType::Register<DeepLinkManager>();
    ComponentType::Register<FacebookButton>();
    ComponentType::Register<FacebookSocialLoginHelper>();
    ComponentType::Register<HelpshiftManager>();
    ComponentType::Register<NotificationsView>();
    ComponentType::Register<OptionsViewController>();
    ComponentType::Register<SocialLoginHelper>();
    // The configuration is a data file and not a component, hence its separate registry.
    engine::DataFile::Register<SocialClientConfiguration>();

    ScreenTable::AddScreen<NotificationsActivity>();
    ScreenTable::AddScreen<OptionsActivity>();
    ScreenTable::AddDialog<AccountCompareDialog>();
    ScreenTable::AddDialog<ColorBlindModeDialog>();
    ScreenTable::AddDialog<FacebookConnectDialog>();
    ScreenTable::AddDialog<FacebookLikeUsDialog>();
    ScreenTable::AddDialog<ImportProgressFromProductionDialog>();
    ScreenTable::AddDialog<LinkAccountDialog>();
    ScreenTable::AddDialog<LinkBetweenOsDialog>();
    ScreenTable::AddDialog<SwitchAccountsDialog>();
    ScreenTable::AddDialog<ViralityInfoDialog>();
    // The operation itself is ignored, since its type alone tells which dialog to show.
    ScreenTable::AddPendingOperation(
        PendingOperationType::FacebookReward,
        [](ActivityManager& manager, const PendingOperation&) { ShowFacebookRewardDialog(manager); });

    ReconnectActivity::AddStep(StartUpStage::DeepLink, &PrepareDeepLinkBehaviourIfNeeded);
    // Shares the DeepLink stage with the step added just above. The build check is made here, at
    // registration, so other builds do not carry the step at all.
    if (BuildInfo::IsBeta) ReconnectActivity::AddStep(StartUpStage::DeepLink, &OfferImportToNewPlayers);
}

}  // namespace morvik
