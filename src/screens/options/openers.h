/*
 * Declares the functions that open the screens and dialogs of the options, so that callers need
 * not include the classes behind them. Each takes the ActivityManager to work on, and returns
 * nothing: where a caller must learn of an outcome, it passes a callback.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace morvik {

// Names are enough here, since these types appear only in references. A caller that builds such an
// argument must include its full definition.
class AccountOverview;
class ActivityManager;
class EntityIdWithAmount;
class TextKey;

void ShowFacebookConnectDialog(ActivityManager& screens);
void ShowFacebookRewardDialog(ActivityManager& screens);
void ShowFacebookLikeUsDialog(ActivityManager& screens);
void ShowValidInviteDetectedDialog(ActivityManager& screens, const std::string& inviteSenderUserName);
void ShowInvitesUnlockedDialog(ActivityManager& screens);
void ShowInviteReceiverRewardDialog(ActivityManager& screens, const std::vector<EntityIdWithAmount>& entities);
void ShowInviteErrorDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& titleKey,
                           const TextKey& messageKey, std::function<void()> onConfirmed);
// Shorter form for callers with no texts, tracking id or action of their own.
void ShowInviteErrorDialog(ActivityManager& screens);
void StartOptionsActivity(ActivityManager& screens);
void StartRateUsActivity(ActivityManager& screens);
void StartNotificationsActivity(ActivityManager& screens, bool firstTime);
void ShowColorBlindModeDialog(ActivityManager& screens);
// onConcluded is called once the answer is stored, and not when the player merely backs out of the
// confirmation.
void ShowGdprConsentDialog(ActivityManager& screens, std::function<void()> onConcluded);
void ShowCCPADialog(ActivityManager& screens);
void ShowLegalMigrationDialog(ActivityManager& screens);
void ShowUkAgeGateDialog(ActivityManager& screens);
void ShowSwitchAccountsDialog(ActivityManager& screens, const AccountOverview& otherAccount,
                              std::function<void()> onConfirmed);
void ShowLinkAccountDialog(ActivityManager& screens);
void ShowLinkBetweenOSDialog(ActivityManager& screens);
void ShowLinkBetweenOSCompareDialog(ActivityManager& screens, const AccountOverview& otherAccount,
                                    std::function<void()> onConfirmed);
void ShowImportProgressFromProductionDialog(ActivityManager& screens);

}  // namespace morvik
