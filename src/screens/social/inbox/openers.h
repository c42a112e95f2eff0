/*
 * Declares the calls that open the inbox, its read-only form and a single mail's dialog, with
 * forward declarations for the types involved.
 */
#pragma once

#include <memory>
#include <vector>

namespace morvik {

enum class TabType : int32_t;
class ActivityManager;
class Mail;

void StartInboxActivity(ActivityManager& screens, TabType initialTab);
void StartInboxActivityReadOnly(ActivityManager& screens,
                                const std::vector<std::shared_ptr<const Mail>>& additionalMails);
void ShowReadMailDialog(ActivityManager& screens, const Mail& mail, bool readOnlyMode);

}  // namespace morvik
